/*
 * Shows one player's rune as a stone that moves through the phases of a battle. Bind builds the
 * stone and enters the current phase without animation; Update then has to be called repeatedly.
 * PhaseOf derives the phase from the simulation each time, and Enter runs when it differs from the
 * stored one, resetting the effects of the last phase and starting the next animation. Between
 * changes, Update draws the countdown, the ring and the missing mana. Own and opponent's runes
 * share this code but have different parts, so several references are tested before use.
 */
#include "ui/battle/rune_activation_ui.h"

#include <algorithm>
#include <cmath>

#include "app/sprite_manager.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/spells/runes.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "session/session.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/team_plate.h"
#include "ui/battle/tray.h"
#include "ui/kit/emblems.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr double WindowWarning = 10, EffectWarning = 3;  // seconds before the end at which it starts to blink
// An immediate effect is shown for longer than the simulation counts: the stone is back for a moment before it blinks.
constexpr double ImmediateLingers = 2;
constexpr float StoneSize = 104, OpponentStoneSize = 70;

// 1 to 3, or 0 for a clan's rune. Runes that are not in the season's rules count as rank 1.
int RankOf(int runeId) {
  const Session* session = Session::Now();
  const SeasonRuneInfo* info =
      session && session->metaRuleset ? session->metaRuleset->SeasonRule.GetRuneInfo(runeId) : nullptr;
  return info ? int(info->Rank) : 1;
}

std::string Minutes(double seconds) {
  // Rounded up, so 0:00 does not appear while time is left: 61.2 seconds become 62 and are shown
  // as 1:02.
  const int whole = int(std::ceil(seconds));
  return Format("{0}:{1:00}", whole / 60, whole % 60);
}

}  // namespace

// ---- Binding and updates

void RuneActivationUI::Bind(const Seat& seat) {
  // Clears the previous stone and its tweens, which allows binding again without unbinding first.
  // It also leaves the phase at None, so Update does nothing if this player has no rune.
  Unbind();
  const PublicDeck& deck = seat.Profile(!isOpponentsUI).ActiveDeck;
  const RuneRule* rule = seat.Rune(!isOpponentsUI);
  rect.SetActive(rule);
  if (!rule) return;
  const std::string name = Localised("RuneName_" + std::to_string(deck.RuneId));
  runeName->SetText(name);
  // Only the opponent's layout creates the name beside the stone. Its plates and ring take the
  // team's colour here, while the player's own keep those of the layout.
  if (shownName) {
    const bool blue = seat.IsBlue(false);
    shownName->SetText(name);
    nameplate->rect.Find<Image>()->picture = TeamPlate(blue, 12);
    description->expandingContainer->Find<Image>()->picture = TeamPlate(blue, 18, 5);
    ring->color = TeamRing(blue);
  }
  if (manaCostText) {
    manaCostText->SetText(Format("{0:N0}", rule->ManaCost));
    // Hides the whole mana sign, not just the number, if the rune is free.
    manaCostText->rect.ParentRect()->SetActive(rule->ManaCost > 0);
  }
  benefitDescription->SetText(TolvarkRuneImplementation::GetRuneDescription(
      *seat.context->ruleset, seat.Profile(!isOpponentsUI).DisplayLevel(), deck.RuneLevel, deck.RuneId, isOpponentsUI));
  // Effects with a duration end with the simulation's count; the others get the extra time.
  lingers = rule->Stats.Has("duration") || rule->Stats.Has("effectDuration") ? 0 : ImmediateLingers;
  // The time that corresponds to a full ring. displayDuration is in milliseconds, and at least 1
  // is used so that Update cannot divide by zero. An immediate effect with 3000 gets 5 seconds.
  shownSeconds = std::max(1, rule->Stats.Or("displayDuration", deck.RuneLevel, 1)) / 1000.0 + lingers;
  // The level is shown one higher than it is stored. The opponent's stone shows no mana cost.
  stoneSite->Make([&](Site at) {
    AddRune(at, Middle({}, rect.size),
            {.name = SpriteManager::RuneName(deck.RuneId),
             .rank = RankOf(deck.RuneId),
             .level = deck.RuneLevel + 1,
             .mana = isOpponentsUI ? 0 : rule->ManaCost});
  });
  // Must come last, as it needs the widget in its final state. Entering at once means that a rune
  // which is already active does not fly to the lane again.
  Enter(PhaseOf(seat), true);
}

void RuneActivationUI::Unbind() {
  // Stop everything before the resets below, or a running tween would overwrite them.
  for (Tween* tween : {&sequence, &glowPulse, &timeoutFade, &pop}) tween->Kill();
  stoneSite->DestroyChildren();
  description->Reset();
  contentRoot->position = {}, contentRoot->scale = {1, 1};
  blink->alpha = 1, glow->color.a = burst->color.a = 0;
  if (nameplate) nameplate->alpha = 0;
  isBlinking = wasAffordable = false;
  // PhaseOf compares this with the battle's clock; a value from the last battle could make the
  // next rune look active.
  shownUntil = 0;
  phase = Phase::None;
}

RuneActivationUI::Phase RuneActivationUI::PhaseOf(const Seat& seat) const {
  const bool own = !isOpponentsUI;
  if (!seat.Rune(own)) return Phase::None;
  // The order of these tests decides. The effect comes first, because a rune that lingers on the
  // screen has already been played and would otherwise count as used.
  if (seat.RuneActive(own) || seat.Seconds() < shownUntil) return Phase::Active;
  if (seat.RuneAvailable(own)) return Phase::Ready;
  if (seat.context->runeFactory->runePlayed[size_t(seat.Side(own))]) return Phase::Used;
  // Neither available nor played: before the start of the window it is still resting, afterwards
  // the chance has gone.
  return seat.Seconds() < seat.Rules().StartRunePlayableTime / 1000 ? Phase::Resting : Phase::Missed;
}

void RuneActivationUI::Update(const Seat& seat) {
  if (phase == Phase::None) return;
  const Phase now = PhaseOf(seat);
  // Change the phase first, so that the code below already draws the new one in this frame.
  if (now != phase) Enter(now, false);
  const bool own = !isOpponentsUI;
  const double seconds = seat.Seconds();
  if (phase == Phase::Resting) {
    shade->fill = 1;
    ShowState(Minutes(seat.Rules().StartRunePlayableTime / 1000 - seconds));
  } else if (phase == Phase::Ready) {
    const double left = seat.Rules().EndRunePlayableTime / 1000 - seconds;
    BlinkIfEnding(left, WindowWarning);
    // The ring and the arrow belong to the last 10 seconds of the window. With 4 seconds left the
    // ring is filled to 0.4.
    ring->object.SetActive(left < WindowWarning);
    ring->fill = float(std::clamp(left / WindowWarning, 0.0, 1.0));
    if (timeoutArrow) timeoutArrow->SetActive(left < WindowWarning);
    ShowState(left < WindowWarning ? Minutes(left) : Localised("Rune"));
    if (!own) return;
    const float missing = seat.Missing(seat.Rune(true)->ManaCost);
    // Moves in 24 steps instead of changing in each frame. Rounding up keeps a sliver of shade
    // until nothing is missing: 0.3 gives 7.2, so 8/24 is covered.
    shade->fill = std::ceil(missing * 24) / 24;
    // Pop and glow start when the rune becomes affordable, not in each frame. If mana is spent
    // again, the glow stops and the next time counts as new.
    if ((missing == 0) == wasAffordable) return;
    wasAffordable = missing == 0;
    glowPulse.Kill();
    glow->color.a = 0;
    if (!wasAffordable) return;
    pop = Play(PunchScale(contentRoot, 0.12f, 0.2, 1, 0));
    glowPulse = Play(FadeTo(glow, 0.95f, 0.7).Eased(Ease::InOutSine).Loops(Forever, Loop::BackAndForth));
  } else if (phase == Phase::Active) {
    const int remaining = seat.context->runeFactory->runeActivationMsRemaining[size_t(seat.Side(own))];
    // Moved on while the simulation counts, then left alone, so that the extra time runs down
    // after the effect. With 1500 ms remaining at second 100 and 2 seconds extra, it is 103.5.
    // PhaseOf keeps the phase active until then.
    if (remaining > 0) shownUntil = seconds + remaining / 1000.0 + lingers;
    const double left = shownUntil - seconds;
    ring->fill = float(std::clamp(left / shownSeconds, 0.0, 1.0));
    // Wait until the stone is back from its flight before it blinks.
    if (!sequence.Playing()) BlinkIfEnding(left, EffectWarning);
    ShowState(Localised("CountdownSeconds", int(std::ceil(left))));
  }
}

void RuneActivationUI::ShowState(const std::string& text) {
  // Update calls this repeatedly, so an unchanged text is not set again. The opponent's rune has
  // no state label.
  if (state && state->Text() != text) state->SetText(text);
}

void RuneActivationUI::BlinkIfEnding(double secondsLeft, double from) {
  // isBlinking lets the endless tween start once per phase; Enter and Unbind clear it.
  if (isBlinking || secondsLeft > from) return;
  isBlinking = true;
  timeoutFade = Play(FadeTo(blink, 0.35f, 0.4).Eased(Ease::InOutSine).Loops(Forever, Loop::BackAndForth));
}

// ---- Phases

void RuneActivationUI::Enter(Phase next, bool atOnce) {
  const Phase before = std::exchange(phase, next);
  // The player sees the own stone while it rests, but the opponent's appears only when it can be
  // used.
  const bool isThere = next == Phase::Ready || next == Phase::Active || (next == Phase::Resting && !isOpponentsUI);
  timeoutFade.Kill(), glowPulse.Kill();
  blink->alpha = 1, glow->color.a = 0, isBlinking = wasAffordable = false;
  shade->fill = 0;
  ring->object.SetActive(next == Phase::Active);
  if (timeoutArrow) timeoutArrow->SetActive(false);
  // ActivateEffect turns touches off and its last step turns them on again. This covers a flight
  // that is cut short by another phase.
  reach->touchable = true;
  if (next != Phase::Ready) description->Retract();
  // The button stays visible but disabled while the rune cannot be used yet, and disappears during
  // the effect.
  if (useButton) useButton->interactable = next == Phase::Ready, useButton->rect.SetActive(next != Phase::Active);
  if (next == Phase::Used) ShowState(Localised("RuneUsed"));
  if (next == Phase::Missed) ShowState(Localised("RuneMissed"));
  if (atOnce) return contentRoot->SetActive(isThere);
  if (next == Phase::Active) return ActivateEffect();
  if (isThere) {
    // After an effect the stone is already in its place and needs no entrance.
    if (before != Phase::Active) ShowEntrance();
    return;
  }
  sequence.Kill();
  // Deactivated once it has shrunk; ShowEntrance and ActivateEffect kill this tween, activate the
  // stone and set its scale again.
  sequence = Play(ScaleTo(contentRoot, 0, 0.4).Eased(Ease::InBack).WhenDone([this] { contentRoot->SetActive(false); }));
  if (nameplate) nameplate->Play(FadeTo(nameplate, 0, 0.3));
}

void RuneActivationUI::ShowEntrance() {
  sequence.Kill();
  contentRoot->SetActive(true);
  // The opponent's stone grows into its place from a fifth of its size, the player's own drops in
  // from above full size.
  contentRoot->position = {}, contentRoot->scale = isOpponentsUI ? Vec2{0.2f, 0.2f} : Vec2{1.4f, 1.4f};
  burst->color.a = 0.9f, burst->rect.scale = {0.6f, 0.6f};
  sequence = Play(ScaleTo(contentRoot, 1, isOpponentsUI ? 0.6 : 0.35)
                      .Eased(Ease::OutBack)
                      .With(ScaleTo(burst->rect, 1.7f, 0.5))
                      .With(FadeTo(burst, 0, 0.5)));
  PlaySound(engine, "runeAvailableSound");
}

// The stone flies to the middle of the lane, hits the ground, and flies back. Meanwhile touches reach the lane.
void RuneActivationUI::ActivateEffect() {
  sequence.Kill();
  contentRoot->SetActive(true);
  contentRoot->position = {}, contentRoot->scale = {1, 1};
  const Vec2 screen = engine.interface.screen.size;
  // Positions are relative to the parent, so the point on the screen has to be converted. This
  // works for either player's corner.
  const Vec2 middle = contentRoot->ParentRect()->FromScreen({screen.x * 0.5f, screen.y * 0.58f});
  const float large = isOpponentsUI ? 2.6f : 2;
  reach->touchable = false;
  // Takes 1.5 seconds: 0.4 to fly, 0.1 to wait, 0.35 for the impact, 0.25 to rest and 0.4 to
  // return. The burst runs as a separate tween and so does not delay the return. Update checks
  // this sequence to hold back the blinking.
  sequence = Play(MoveTo(contentRoot, middle, 0.4)
                      .Eased(Ease::InOutCubic)
                      .With(ScaleTo(contentRoot, large, 0.4))
                      .Pause(0.1)
                      .Call([this] {
                        burst->color.a = 1, burst->rect.scale = {0.5f, 0.5f};
                        Play(ScaleTo(burst->rect, 3, 0.5).With(FadeTo(burst, 0, 0.5)));
                        PlaySound(engine, "activationHitSound");
                      })
                      .Then(PunchScale(contentRoot, 0.5f, 0.35, 5, 0.25f))
                      .Pause(0.25)
                      .Then(MoveTo(contentRoot, {}, 0.4).Eased(Ease::InOutCubic))
                      .With(ScaleTo(contentRoot, 1, 0.4))
                      .WhenDone([this] { reach->touchable = true; }));
  // The opponent's rune is named from its activation until the stone leaves.
  if (nameplate) nameplate->Play(FadeTo(nameplate, 1, 0.3));
}

void RuneActivationUI::ToggleDisplay() {
  if (phase == Phase::Resting || phase == Phase::Ready || phase == Phase::Active) description->ToggleDisplay();
}

// ---- Layout

Ref<RuneActivationUI> BuildRune(Site at, Site screen, bool isOpponents) {
  const float size = isOpponents ? OpponentStoneSize : StoneSize;
  auto rune = at.Add<RuneActivationUI>(
      isOpponents ? "Opponent's rune" : "Rune",
      isOpponents
          ? Placement{.anchor = Anchor::TopLeft, .size = {size, size}, .position = {46, -240}, .pivot = Pivot::Center}
          : FromTop({}, {size, size}));
  const Ref<RuneActivationUI> self(*rune);
  rune->isOpponentsUI = isOpponents;
  // The two branches create different parts. Code that uses nameplate, shownName, state,
  // timeoutArrow, useButton or manaCostText must allow for a missing one.
  if (isOpponents) {
    auto plate =
        AddPlate(rune, {.anchor = Anchor::Right, .size = {190, 44}, .position = {10, 0}, .pivot = Pivot::Left}, {});
    rune->nameplate = plate.AddComponent<Fade>(0.0f, false);
    rune->shownName = AddText(plate, All({10, 10, 0, 2}), "", Title(21));
  } else {
    AddPlate(rune, All(), Well(Rgb(0x3A2624), size / 2));  // an empty socket, visible once the stone has gone
    rune->state = AddText(rune, Middle({0, -size / 2 - 18}, {124, 30}), "", Title(21));
  }
  auto content = rune.Add("Stone", All());
  rune->contentRoot = content;
  // This fade is there to switch touches on and off for the whole stone, not to change its alpha.
  rune->reach = content.AddComponent<Fade>();
  auto burst =
      AddPlate(content, All(-size * 0.3f), MakePlate(Glow(Rgb(0x9CFFE4), size * 0.6f, size * 0.5f, size * 0.2f)));
  burst->color.a = 0;
  rune->burst = burst;
  auto disc = content.Add<Button>("Disc", All());
  disc.AddComponent<Springy>();
  auto ring = AddPlate(disc, All(-6), Flat(isOpponents ? Colors::White : Rgb(0xC9FFF0), size / 2 + 6));
  ring->fillKind = Image::Fill::Radial;
  rune->ring = ring;
  // A child of the ring, so it is shown and hidden with it. It leaves a rim 8 units wide.
  AddPlate(ring, All(8), Flat(Rgb(0x2A1A1E), size / 2 - 2));  // hides the ring while the stone blinks
  // Glow, stone and shade lie below this rect and blink together, while the ring stays steady.
  auto stone = disc.Add("Blinking", All());
  rune->blink = stone.AddComponent<Fade>();
  auto glow = AddPlate(stone, All(-16), MakePlate(Glow(Rgb(0x7CFFD8), size * 0.55f, 18, 8)));
  glow->color.a = 0;
  rune->glow = glow;
  // A place of its own, so that Bind and Unbind can exchange the stone without disturbing the glow
  // beneath it or the shade above.
  rune->stoneSite = stone.Add("Site", All());
  auto shade = AddPlate(stone, All(4), Flat(Rgb(0x20121F, 0.62f), size / 2 - 4));
  shade->fillKind = Image::Fill::FromTop, shade->fill = 0;
  rune->shade = shade;
  disc.Add<TouchArea>("Reach", All(isOpponents ? -8 : 0));
  if (!isOpponents) {
    auto arrow = rune.Add("Last chance", Middle({0, size / 2 + 16}, {34, 18}));
    AddArrow(arrow, Middle({}, {36, 36}), -90, tint::Gold);
    rune->timeoutArrow = arrow;
    // Runs from the start, even while the arrow is hidden; Update merely switches the arrow on and
    // off.
    rune->Play(MoveBy(rune->timeoutArrow, {0, -7}, 0.35).Eased(Ease::InOutSine).Loops(Forever, Loop::BackAndForth));
  }
  rune->Listen(disc->clicked, [self] { self->ToggleDisplay(); });

  // The description belongs to the screen and not to the stone, so it does not move or grow with
  // it. The opponent's starts at 90, just right of the stone, which ends at 81.
  auto text = AddUnfolding(
      screen,
      isOpponents
          ? Placement{.anchor = Anchor::TopLeft, .size = {540, 92}, .position = {90, -240}, .pivot = Pivot::Left}
          : Placement{.anchor = Anchor::BottomLeft,
                      .size = {602, 142},
                      .position = {14, Tray::Height + 84},
                      .pivot = Pivot::Left},
      isOpponents ? nullptr : Framed(Rgb(0x3F9AA4), Rgb(0x1B4A62), {24, 5, false, 6}, 5));
  rune->description = text;
  const Ref<Rect> words(text->fadeCanvasGroup->rect);
  words->Make([&](Site on) {
    // The player's own text leaves 212 units free on the right for the button, which takes 184 and
    // a margin of 16.
    const float right = isOpponents ? 14 : 212;
    rune->runeName = AddText(on, {.fill = true, .inset = {24, right, 10, isOpponents ? 54.0f : 92}}, "",
                             Left(Title(isOpponents ? 22 : 28)));
    rune->benefitDescription =
        AddText(on, {.fill = true, .inset = {24, right, isOpponents ? 38.0f : 50, isOpponents ? 8.0f : 26}}, "",
                Left(Lines(Words(20))));
    if (isOpponents) return;
    auto use = AddButton(on, FromRight({16, 0}, {184, 100}), Localised("Use"), Press::Call);
    // The button closes the description and passes the request on. The stone itself reacts later,
    // when Update finds a new phase in the simulation.
    use->Does([self] {
      self->description->Retract();
      self->used.Raise();
    });
    rune->useButton = use;
    rune->manaCostText = AddMana(use, {-86, 42}, 46, 0)->rect.FindBelow<Label>();
  });
  return rune;
}
