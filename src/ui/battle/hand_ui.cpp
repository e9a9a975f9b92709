/*
 * Runs the player's hand from choosing a card to its arrival in the battle. DisplayedCardIndex
 * holds the selected slot, or -1, and staging, hint and zone follow it. DisplayCard selects;
 * BeginDrag, Aim and EndDrag only show where a drag points; PlayfieldClicked checks mana and
 * ground and passes on to PlayCard. That sends the command and animates the card without waiting
 * for an answer: CardPlayed confirms it later, and ComeBackIfRefused returns a card that has
 * waited too long.
 */
#include "ui/battle/hand_ui.h"

#include "app/battle_positions.h"
#include "app/screens.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"
#include "engine/ui/interface.h"
#include "session/tutorial_actions.h"
#include "shared_data/rules/battle_ruleset.h"
#include "ui/kit/parts.h"

namespace {

constexpr double MarkSeconds = 1;

}  // namespace

// ---- Binding and updates

void HandUI::Bind(const Seat& to) {
  seat = to;
  DisplayedCardIndex = -1;
  sentInFrame = {};
  for (const Ref<CardUI>& card : cards) card->ResetUI();
}

void HandUI::Unbind() {
  // The order matters: ending the drag and hiding the zone both use the marks, so these are
  // destroyed afterwards. They were made in the root of the camera's object, not in this widget,
  // and would otherwise stay behind. Marks() makes new ones when they are next needed.
  EndDrag(), CardUI::currentDragObject = {};
  CancelActivationUI();
  if (marks) marks->object.Destroy();
  seat = {};
}

void HandUI::UpdateCardUI() {
  if (!seat) return;
  for (int i = 0; i < int(cards.size()); ++i)
    if (const int card = seat.context->deckDealer->GetCardInSlot(seat.playerId, i); card != CardId::None)
      cards[size_t(i)]->LoadCardUI(FaceOf(seat, card, true));
}

void HandUI::CardEnteredHand(int cardId, int index) {
  CardUI& card = *cards.at(size_t(index));
  if (cardId == CardId::None) return;
  card.LoadCardUI(FaceOf(seat, cardId, true));
  card.HandOver();
}

void HandUI::CardPlayed(int index) {
  cards.at(size_t(index))->StartCardPlayingAnimation();  // does nothing if that has already started
  if (marks) marks->EndSent();
}

void HandUI::UpdateMana() {
  for (const Ref<CardUI>& card : cards) {
    if (card->face.card.id == 0) continue;
    const float missing = seat.Missing(card->face.card.mana);
    card->SetPortraitCooldownRadial(missing);
    if (card->isPlayable != (missing == 0)) card->SetIsPlayableVisuals(missing == 0);
  }
  // A card for the whole field shows a different zone once it becomes affordable, so this is
  // checked with each update; ShowZone returns early if nothing has changed.
  if (zone == Zone::WholeReady || zone == Zone::WholeTooDear) ShowZone();
  ComeBackIfRefused();
}

// No refusal is reported to the hand; a card counts as refused when it is still playing after the
// wait. sentInFrame holds the frame of the command, and 0 means that none is pending. With a wait
// of 20 frames, a card sent in frame 100 stays away through 120 and returns in 121.
void HandUI::ComeBackIfRefused() {
  const int64_t frame = seat.context->lockstepSimulation->SimulationFrame();
  for (size_t i = 0; i < cards.size(); ++i) {
    if (!cards[i]->isPlaying) sentInFrame[i] = 0;
    if (sentInFrame[i] == 0 || frame <= sentInFrame[i] + seat.PatienceFrames()) continue;
    sentInFrame[i] = 0;
    cards[i]->ComeBack();
  }
}

bool HandUI::CanPlay() const { return seat && Session::Now()->battle.kind != BattleKind::Replay; }

// ---- Selection

void HandUI::DisplayCard(int cardIndex) {
  if (!seat) return;
  DisplayedCardIndex = cardIndex;
  SetCardStaging(cardIndex);
  ShowHint(true);
  chosen.Raise();
  ShowZone();
}

void HandUI::SetCardStaging(int cardIndex) {
  for (const Ref<CardUI>& card : cards)
    card->cardIndex == cardIndex ? card->StartCardStagingAnimation() : card->StartCardHideAnim();
}

void HandUI::SetCardUnstaging() {
  HideZone();
  for (const Ref<CardUI>& card : cards)
    card->isStaged ? card->StartCardUnstagingAnimation() : card->StartCardUnhideAnim();
  ShowHint(false);
}

void HandUI::ShowHint(bool shown) {
  shown &= Session::Now()->guide.active != Tutorial::TutorialFirstMatch;  // there the guide explains it
  hintFade.Kill();
  // Set at once and not after the fade, so that a vanishing hint no longer takes touches. `shown`
  // doubles as the target opacity, 1 or 0.
  hint->touchable = shown;
  hintFade = Play(FadeTo(hint, shown, 0.2).RealTime());
}

void HandUI::CancelActivationUI() {
  if (DisplayedCardIndex < 0) return;
  DisplayedCardIndex = -1;
  SetCardUnstaging();
}

// ---- Placement

float HandUI::Border() const {
  // The table is in thousandths and indexed by the opponent's standing towers. The field is
  // mirrored for the other player: an entry of 4500 gives 4.5 for player 0 and -4.5 otherwise. A
  // count beyond the table throws.
  const auto& byTowers = seat.Rules().FieldSpawnMaximumZByTowerCount;
  const int towers = seat.playerId == 0 ? seat.context->blueTowerCount : seat.context->redTowerCount;
  const float z = float(byTowers.at(size_t(towers))) / 1000;
  return seat.playerId == 0 ? z : -z;
}

const ::CardRule& HandUI::RuleOf(const CardUI& card) const {
  const ::CardRule* rule = seat.context->ruleset->GetCardRule(card.face.card.id);
  if (!rule) throw std::runtime_error("a card in hand has no rule: " + std::to_string(card.face.card.id));
  return *rule;
}

bool HandUI::IsOutside(const ::CardRule& rule, Vec3 place) const {
  if (rule.Bounds != CardBounds::TowerLimited) return false;
  return seat.playerId == 0 ? place.z > Border() : place.z < Border();
}

FieldMarks& HandUI::Marks() {
  if (!marks) marks = seat.camera->object.Root().Make(BuildFieldMarks);
  return *marks;
}

void HandUI::ShowZone() {
  if (DisplayedCardIndex < 0 || !seat.camera) return;
  const CardUI& card = *cards[size_t(DisplayedCardIndex)];
  const CardBounds bounds = RuleOf(card).Bounds;
  const Zone wanted = bounds == CardBounds::TowerLimited ? Zone::OwnSide
                      : bounds != CardBounds::Everywhere ? Zone::None
                      : card.isPlayable                  ? Zone::WholeReady
                                                         : Zone::WholeTooDear;
  // A zone that is already shown is left alone, except for the own side, which is drawn again
  // because its border moves when a tower falls.
  if (wanted == zone && wanted != Zone::OwnSide) return;
  HideZone();
  zone = wanted;
  if (wanted == Zone::OwnSide) Marks().playableZone->TurnOnZoneRestriction(Border(), seat.playerId);
  if (wanted == Zone::WholeReady || wanted == Zone::WholeTooDear)
    Marks().playableZone->TurnOnWholeMap(wanted == Zone::WholeReady);
}

void HandUI::HideZone() {
  if (marks) marks->playableZone->Hide();
  zone = Zone::None;
}

std::optional<Vec3> HandUI::OnGround(Vec2 screen) const {
  return seat.camera ? seat.camera->Through(screen).AtHeight(0) : std::nullopt;
}

// The radius of the spell's area (for a rectangle, half its width) at the card's level in the player's deck.
CardDragReticle::Reach HandUI::ReachOf(const CardFace& face) const {
  CardDragReticle::Reach reach{.unitId = face.unitId};
  const ::CardRule* rule = seat.context->ruleset->GetCardRule(face.card.id);
  // Levels start at 1 and the columns of the stats at 0, so level 3 reads column 2. A level of 0
  // gives -1, and no radius is read. Lengths are in thousandths: a spellRadius of 2500 gives 2.5,
  // and a rectWidth of 3000 gives 1.5, as dividing by 2000 also halves it.
  const int level = face.level - 1;
  if (rule && level >= 0 && rule->Stats.Has("spellRadius"))
    reach.radius = float(rule->Stats.At("spellRadius", level)) / 1000;
  else if (rule && level >= 0 && rule->Stats.Has("rectWidth"))
    reach.radius = float(rule->Stats.At("rectWidth", level)) / 2000;
  if (face.card.id == CardId::AntiAirBuilding)
    reach.range =
        float(seat.context->unitFactory->GetUnitStats(face.unitId, seat.playerId).attackStat->attackRange) / 1000;
  return reach;
}

// ---- Aiming

void HandUI::BeginDrag(bool mayPutBack) {
  ShowHint(false);
  if (mayPutBack) tray->Show(Tray::Face::PutBack);
  if (DisplayedCardIndex < 0) return;
  const CardFace& face = cards[size_t(DisplayedCardIndex)]->face;
  kit::SetName(*aimName, face.card.name);
  aimCost->SetText(std::to_string(face.card.mana));
}

void HandUI::Aim(Vec2 screen, bool overTray) {
  tray->SetOver(overTray);
  const std::optional<Vec3> place = OnGround(screen);
  // There is no point on the ground without a camera, or when the finger points past the ground.
  // In these cases, and over the tray, reticle and label vanish.
  const bool aims = DisplayedCardIndex >= 0 && seat && !overTray && place;
  aimLabel->SetActive(aims);
  cancelDragSprite->object.SetActive(overTray);
  cancelDragSprite->rect.SetScreenPosition(screen);
  if (!aims) {
    if (marks) marks->EndDragReticle();
    return;
  }
  const CardUI& card = *cards[size_t(DisplayedCardIndex)];
  const ::CardRule& rule = RuleOf(card);
  if (rule.Bounds != CardBounds::Everywhere) {
    // Mana reserved for cards that have been sent is still counted here. Otherwise the mark would flicker.
    const auto aim = seat.Mana() <= float(card.face.card.mana) ? CardDragReticle::Aim::TooDear
                     : IsOutside(rule, *place)                 ? CardDragReticle::Aim::Outside
                                                               : CardDragReticle::Aim::Ready;
    Marks().ShowDragReticle(*place, ReachOf(card.face), aim, seat.playerId);
  }
  const Vec2 top =
      seat.camera->ToScreen(*place + Vec3{0, marks && marks->dragReticle ? marks->dragReticle->Height() : 0, 0});
  // Pixels for one unit of the layout, so the distances below scale with the display. With 2
  // pixels for a unit, a height of 2000 and 100 unsafe at the top, the label stops at 1820: above
  // a mark at 1750 it would otherwise reach 1870.
  const float unit = rect.ToScreen().up.y;
  const Screen& display = engine.interface.screen;
  const float highest = display.size.y - display.unsafe.top - 40 * unit;  // keeps the label on the screen
  aimLabel->SetScreenPosition({top.x, std::min(top.y + 60 * unit, highest)});
}

// Undoes what BeginDrag and Aim have shown, but leaves the card selected. It uses no seat and can
// be called without a drag, as Unbind does.
void HandUI::EndDrag() {
  if (marks) marks->EndDragReticle();
  aimLabel->SetActive(false);
  cancelDragSprite->object.SetActive(false);
  tray->SetOver(false);
  if (tray->Shown() == Tray::Face::PutBack) tray->Show(Tray::Face::Cards);
}

// ---- Playing

void HandUI::PlayfieldClicked(Vec2 screen) {
  if (!CanPlay() || !seat.context->gameRunning) return CancelActivationUI();
  laneTouched.Raise();
  if (DisplayedCardIndex < 0) return;
  const CardUI& card = *cards[size_t(DisplayedCardIndex)];
  if (seat.Missing(card.face.card.mana) > 0) {  // the card stays selected until there is enough
    ShowHint(true);
    return tooExpensive.Raise(card.face.card.mana);
  }
  const std::optional<Vec3> place = OnGround(screen);
  place ? PlayCard(card, *place) : CancelActivationUI();
}

void HandUI::PlayCard(const CardUI& card, Vec3 place) {
  const int id = card.face.card.id, index = card.cardIndex;
  if (id == CardId::Fireball) TriggerTutorialEvent(TutorialAction::PlayFireball);
  if (id == CardId::OrcThrasher) TriggerTutorialEvent(TutorialAction::PlayOrcThrasher);
  // The point is brought into the card's bounds before it is sent, so a tap beyond them still
  // plays the card, at the corrected place.
  const Vector2Fixed clamped =
      seat.context->cardFactory->RestrictCardToPlayableBounds(id, seat.playerId, ToVector2Fixed(place));
  sentInFrame[size_t(index)] = seat.context->lockstepSimulation->SimulationFrame();
  seat.commandForwarder->PlayerActionPlayCard(index, clamped);

  // A copy, because `card` refers to the live widget, whose face may change once the animation has
  // started or a new card is dealt.
  const CardFace face = card.face;
  DisplayedCardIndex = -1;
  played.Raise();
  cards[size_t(index)]->StartCardPlayingAnimation();
  SetCardUnstaging();
  const bool isTroop = face.unitId != 0;
  const Vec3 landing = ToVector3(clamped);
  // For a troop the mark stays until the battle plays the card; for a spell it is shown briefly.
  const double patience = double(seat.PatienceFrames()) / GameConstants::GameFramesPerSecond;
  Marks().ShowSent(place, isTroop ? landing : place, ReachOf(face), seat.playerId, isTroop ? patience : MarkSeconds);
  previewCardUI->LoadCardUI(face, seat.camera->ToScreen(isTroop ? landing : place));
  if (TolvarkCameraControl* eye = TolvarkCameraControl::Of(seat.playerId); eye && isTroop)
    eye->SetChaseObjectPosition(landing);
}
