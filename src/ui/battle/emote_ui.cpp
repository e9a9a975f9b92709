/*
 * Shows the emotes of both players as bubbles and lets the player pick one from a board. A press
 * on an EmoteButton sends the emote, shows it through ShowEmote and closes the board. Each bubble
 * then runs by itself: it drifts, fades and takes itself out of its row. EmoteUI holds these rows
 * by side, index 1 for the player and 0 for the opponent, while isOpen and isEndGame decide where
 * the button stands.
 */
#include "ui/battle/emote_ui.h"

#include <algorithm>

#include "app/sprite_manager.h"
#include "core/random.h"
#include "session/session.h"
#include "shared_data/rules/enums.h"
#include "ui/battle/hand_ui.h"
#include "ui/kit/panels.h"
#include "ui/kit/popup.h"

using namespace kit;

namespace {

constexpr double BubbleSeconds = 3.5;
constexpr float SelfDrift = 200, EnemyDrift = -220, Stray = 12, Spacing = 110;
constexpr float Sunk = -60;
constexpr float BoardHeight = Tray::Strip + 12;  // leaves room for the cards' costs, which stick out above the strip

}  // namespace

// ---- A bubble

void Emote::SetupEmote(bool fromYou, int emoteIndex) {
  isSelf = fromYou;
  static core::Random chance;
  // Own bubbles move up to between 188 and 212, the opponent's down to between -232 and -208.
  const float way = (fromYou ? SelfDrift : EnemyDrift) + chance.Real(-Stray, Stray);
  rect.scale = {};
  Play(ScaleTo(rect, 1, 0.24).Eased(Ease::OutBack));
  // Fading starts after 2.9 seconds, and the end of the drift removes the bubble.
  drift = Play(MoveYTo(rect, way, BubbleSeconds)
                   .Eased(Ease::OutCubic)
                   .At(BubbleSeconds - 0.6, FadeTo(fade, 0, 0.6))
                   .WhenDone([this] { Remove(); }));
  // Shakes only the face, since the drift moves the bubble itself.
  if (emoteIndex == int(EmoteEmotion::Angry))
    Play(Motion().Pause(1).Then(ShakePosition(face, {7, 7}, BubbleSeconds - 1, 10)));
}

void Emote::AlignHorizontally(int index) {
  row.Kill();
  // The third bubble, index 2, goes 220 to the right for the player and 220 to the left for the
  // opponent.
  row = Play(MoveXTo(rect, float(index) * (isSelf ? Spacing : -Spacing), 0.2));
}

void Emote::Remove() {
  drift.Kill(), row.Kill();
  // The row must let go of the bubble before its object is destroyed.
  if (owner) std::erase(owner->activeEmotes[isSelf], Ref<Emote>(*this));
  object.Destroy();
}

// ---- The board

void EmoteUI::PreloadFaces(Engine& engine) {
  std::vector<PictureRef> faces;
  for (int i = 0; i < Count; ++i) faces.push_back(Token(SpriteManager::EmoteToken(i)));
  TakePictures(engine, std::move(faces));
}

void EmoteUI::Bind(const Seat& to) {
  seat = to;
  SetMuted(false);
  isEndGame = false;
  toggle->object.SetActive(false);
  PlaceToggle();
}
void EmoteUI::Unbind() {
  Close();
  // Remove erases the bubble from this list, so the loop takes the first one until none is left
  // instead of iterating.
  for (std::vector<Ref<Emote>>& side : activeEmotes)
    while (!side.empty()) side.front()->Remove();
  toggle->object.SetActive(false);
  seat = {};
}

void EmoteUI::MoveToEndGame() {
  isEndGame = true;
  PlaceToggle();
}
// The button stays above the board while that is open.
void EmoteUI::PlaceToggle() {
  // During the battle the button follows the tray; on the end screen, with the board closed, it
  // stands at 60.
  const float height = !isEndGame ? hand->tray->Top() : isOpen ? Tray::Strip : 20;
  Play(MoveYTo(toggle->rect, height + 40, 0.16).RealTime());
  emoteDimmer->SetActive(isOpen && isEndGame);
}

void EmoteUI::ToggleDisplay() {
  if (isOpen) return Close();
  if (hand->DisplayedCardIndex >= 0) return;
  isOpen = true;
  // Reads isOpen, so it comes after the change.
  PlaceToggle();
  board->touchable = true, board->object.SetActive(true);
  // A closing that is still running would otherwise deactivate the board when it ends.
  moving.Kill();
  moving = Play(FadeTo(board, 1, 0.16).With(MoveYTo(board->rect, 0, 0.16).Eased(Ease::OutCubic)).RealTime());
}
void EmoteUI::Close() {
  if (!isOpen) return;
  isOpen = false;
  PlaceToggle();
  // Touches stop at once, while the board is deactivated only after it has faded.
  board->touchable = false;
  moving.Kill();
  moving = Play(FadeTo(board, 0, 0.16).With(MoveYTo(board->rect, Sunk, 0.16)).RealTime().WhenDone([this] {
    board->object.SetActive(false);
  }));
}

void EmoteUI::SetMuted(bool muted) {
  muteEmotes = muted;
  muteButton->normal = muted ? Color{1.5f, 0.75f, 0.7f, 1} : Colors::White;
  muteSign->picture = Token(muted ? "Sign Silent" : "Sign Sound");
}

void EmoteButton::OnPress() {
  const LatestBattle& battle = Session::Now()->battle;
  const GameSimulationContext* context = owner->seat.context;
  // Unless the battle is online or against the trainer, the emote only appears here.
  if (context && (battle.Online() || battle.kind == BattleKind::Trainer))
    context->networkMessenger->SendEmoteMessage(context->lockstepSimulation->LockStepTurnID(), emoteIndex);
  owner->ShowEmote(true, emoteIndex);
  owner->Close();
}

void EmoteUI::ShowEmote(bool fromYou, int emoteIndex) {
  // Muting hides only the opponent's emotes; the player's own still appear.
  if (emoteIndex < 0 || emoteIndex >= Count || (!fromYou && muteEmotes)) return;
  const Ref<Emote> emote = origins[fromYou]->Make([&](Site at) -> Ref<Emote> {
    auto bubble = at.Add<Emote>("Emote", Middle({}, {104, 104}));
    bubble->fade = bubble.AddComponent<Fade>(1.0f, false);
    AddPlate(bubble, Middle({fromYou ? -34.0f : 30, fromYou ? -44.0f : 46}, {26, 26}), Paper());
    AddPlate(bubble, All(), Framed(Rgb(0xFFF6E0), Rgb(0xF0DDB4), {52, 3, false, 5}, 5));
    bubble->face = AddPicture(bubble, All(12), Token(SpriteManager::EmoteToken(emoteIndex)));
    return bubble;
  });
  emote->owner = *this;
  // Sets isSelf, which Remove and AlignHorizontally need, so it comes before them.
  emote->SetupEmote(fromYou, emoteIndex);
  std::vector<Ref<Emote>>& row = activeEmotes[fromYou];
  // A fifth bubble pushes out the oldest, which erases itself from row; the others then move up
  // one place.
  if (row.size() >= MaxActiveEmotes) row.front()->Remove();
  row.push_back(emote);
  for (size_t i = 0; i < row.size(); ++i) row[i]->AlignHorizontally(int(i));
  if (!fromYou) PlaySound(engine, "UI_Emote " + std::to_string(emoteIndex));
}

// ---- Layout

Ref<EmoteUI> BuildEmotes(Site screen) {
  auto emotes = screen.Add<EmoteUI>("Emotes", {.fill = true});
  const Ref<EmoteUI> self(*emotes);
  emotes.AddComponent<SafeArea>();
  // Reaches 200 beyond the safe area, to cover the edges of the screen.
  auto dimmer = emotes.Add<Button>("Dimmer", All(-200));
  dimmer.AddComponent<Image>();
  dimmer->normal = dimmer->held = Colors::Black.WithAlpha(0.45f);
  emotes->Listen(dimmer->clicked, [self] { self->Close(); });
  emotes->Listen(dimmer.AddComponent<BackKey>()->pressed, [self] { self->Close(); });
  emotes->emoteDimmer = dimmer;
  emotes->origins[1] = emotes.Add("Own", {.anchor = Anchor::BottomLeft, .position = {74, Tray::Height + 130}});
  emotes->origins[0] = emotes.Add("Opponent's", {.anchor = Anchor::TopRight, .position = {-70, -190}});

  auto board = AddPlate(emotes, {.anchor = Anchor::AcrossBottom, .size = {0, BoardHeight}, .position = {0, Sunk}},
                        Board(20), true);
  emotes->board = board.AddComponent<Fade>(0.0f, false);
  board->rect.SetActive(false);
  const auto cell = [&](int index) {
    constexpr Vec2 Size{112, 86};
    // Six to a row: index 0 is at -292.5, 45 and index 11 at 292.5, -45.
    const Vec2 place{(float(index % 6) - 2.5f) * 117, index < 6 ? 45.0f : -45};
    auto button = board.Add("Emote " + std::to_string(index), Middle(place, Size));
    button.AddComponent<Image>(Well(Rgb(0x5A3B2C), 16));
    button.AddComponent<Springy>();
    return button;
  };
  for (int i = 0; i < EmoteUI::Count; ++i) {
    auto button = cell(i);
    const Ref<EmoteButton> emote = button.AddComponent<EmoteButton>();
    emote->owner = self, emote->emoteIndex = i;
    AddPicture(button, Middle({}, {76, 76}), Token(SpriteManager::EmoteToken(i)));
  }
  // The eleven emotes fill cells 0 to 10, which leaves the twelfth for muting.
  auto mute = cell(EmoteUI::Count);
  mute->name = "Mute";
  emotes->muteButton = mute.AddComponent<Button>();
  emotes->muteSign = AddPicture(mute, Middle({}, {64, 64}), {});
  emotes->Listen(emotes->muteButton->clicked, [self] { self->OnEmoteMutePress(); });

  auto knob = AddKnob(
      emotes,
      {.anchor = Anchor::BottomRight, .size = {66, 66}, .position = {-40, Tray::Height + 40}, .pivot = Pivot::Center},
      "Face Laugh");
  knob->rect.name = "Show emotes";
  knob->Does([self] { self->ToggleDisplay(); });
  emotes->toggle = knob;
  return emotes;
}
