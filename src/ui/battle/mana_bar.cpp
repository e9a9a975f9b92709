/*
 * Turns the mana a player can still spend into a number, crystals and a glow, and shows mana
 * boosts as crystals flying to either player's display. UpdateManaUI does this in each frame,
 * after Bind has reset the remembered values for a new battle. Number, sound and glow react when
 * the whole number changes, while the crystals follow the fraction. A low mana warning stores its
 * cost in requiredMana, so that the same update can end it early.
 */
#include "ui/battle/mana_bar.h"

#include <algorithm>
#include <cmath>

#include "app/battle_positions.h"
#include "battle/simulation/context/mana_manager.h"
#include "core/random.h"
#include "ui/kit/panels.h"

using namespace kit;

void ManaCrystal::Show(float part) {
  // Grows in steps, to avoid redrawing it in every frame.
  part = part >= 1 ? 1 : part <= 0 ? 0 : std::round((0.30f + 0.55f * part) * 20) / 20;
  // shown starts at -1, which no part can equal after the limits above, so the first call sets
  // everything.
  if (part == shown) return;
  shown = part;
  gem->object.SetActive(part > 0);
  gem->rect.scale = {part, part};
  gem->picture = part >= 1 ? whole : growing;
}

void ManaBar::Bind() {
  // -1 means that no value has been shown yet. The first update then writes the number without a
  // jump or the sound for full mana.
  lastMana = -1, boostsShownInFrame = -1;
  shine->Reset();
  full->alpha = 0;
  HideLowManaWarning();
}

void ManaBar::UpdateManaUI(const Seat& seat) {
  const float mana = seat.SpendableMana();
  const int whole = int(std::floor(mana));
  if (whole != lastMana) {
    currentManaText->SetText(std::to_string(std::max(whole, 0)));
    if (lastMana >= 0) Play(PunchScale(total, whole > lastMana ? 0.12f : -0.12f, 0.25, 1, 0));
    const bool isFull = whole >= int(crystals.size());
    full->alpha = isFull ? 1 : 0;
    if (isFull && lastMana >= 0) PlaySound(engine, "Mana full");
    isFull ? shine->Play() : shine->Reset();
    lastMana = whole;
  }
  for (size_t i = 0; i < crystals.size(); ++i) crystals[i]->Show(mana - float(i));
  // Compares the exact mana, not the rounded number: a warning for cost 4 goes at 4.0, not at 3.9.
  if (requiredMana && mana >= float(*requiredMana)) HideLowManaWarning();
  speedBoost->SetActive(seat.context->manaManager->GetActiveManaTowerCount(seat.playerId) > 0);
  ShowBoosts(seat);
}

// The simulation lists boosts until its next step, which may be several rendered frames away. Each is shown only once.
void ManaBar::ShowBoosts(const Seat& seat) {
  ManaManager& manager = *seat.context->manaManager;
  const int64_t frame = seat.context->lockstepSimulation->SimulationFrame();
  if (!manager.ManaBoostsArePending() || frame == boostsShownInFrame) return;
  // Remembered before the loop, and the list is cleared after it, even if there is no camera and
  // nothing could be shown.
  boostsShownInFrame = frame;
  // A generator of its own, which spreads the starts of the flights between 0.2 and 0.6 seconds.
  static core::Random chance;
  for (const bool own : {true, false})
    for (const Vector2Fixed from : manager.GetPendingManaBoosts(seat.Side(own)))
      if (seat.camera)
        ShowManaBoostEffect(*flights, seat.camera->ToScreen(ToVector3(from)), own ? total : opponentMana,
                            0.2 + double(chance.Real(0, 0.4f)));
  manager.ClearPendingManaBoosts();
}

void ManaBar::ShowLowManaWarning(int cost) {
  // Start from a clean state, so that a second attempt during the warning shows it again from the
  // beginning.
  HideLowManaWarning();
  requiredMana = cost;
  warning = Play(FadeTo(lowMana, 1, 0.25).Pause(1).Then(FadeTo(lowMana, 0, 0.25)));
  // The border fills the row from the left, and its right anchor is a share of the width. Each of
  // the ten crystals takes a tenth, so cost 4 gives 0.4.
  lowManaBorder->rect.anchorMax.x = float(cost) * 0.1f;
  border = Play(FadeTo(lowManaBorder, 1, 0.25).Loops(6, Loop::BackAndForth));
  PlaySound(engine, "Low mana");
}
void ManaBar::HideLowManaWarning() {
  // Kill the fades first, otherwise they would raise the alpha again after it is set to 0.
  warning.Kill(), border.Kill();
  requiredMana.reset();
  lowMana->alpha = lowManaBorder->alpha = 0;
}

// ---- Flying crystals

namespace {

Pieces Crystal(Vec2 size) {
  // The corners follow the width, about 23.5 for the 56 units in the bar and 18.5 for the 44 of a
  // flying crystal, so both have the same shape.
  const float corner = size.x * 0.42f;
  return Piece(Stuff::Enamel, Rgb(0xF6ABFF), tint::ManaDeep, {corner - 2, 5, true}) +
         Piece(Stuff::Paper, Rgb(0xFFFFFF, 0.85f), Rgb(0xFFFFFF, 0.15f), {size.x * 0.1f, 0, true},
               {size.x * 0.2f, size.x * 0.46f, 3, size.y * 0.5f});
}

}  // namespace

void ShowManaBoostEffect(Rect& over, Vec2 fromScreen, const Ref<Rect>& target, double delay) {
  // Without a display to fly to, such as an opponentMana that is not set, there is no effect.
  if (!target) return;
  const Vec2 from = over.FromScreen(fromScreen), to = over.FromScreen(target->ScreenPosition());
  const Ref<Image> crystal = over.Make([&](Site at) -> Ref<Image> {
    constexpr Vec2 Size{44, 25};
    auto flying =
        AddPlate(at, Middle(from, Size), MakePlate(Glow(tint::Mana.WithAlpha(0.9f), 14, 16, -8) + Crystal(Size)));
    return flying;
  });
  const Ref<Rect> rect(crystal->rect);
  rect->scale = {};
  // Both moves start at delay but are eased differently, which bends the path. The delay should be
  // at least the 0.2 seconds of growing, as it is in ShowBoosts. The target is tested again at the
  // end, because it may have gone during the flight.
  crystal->Play(ScaleTo(rect, 1.2f, 0.2)
                    .Eased(Ease::OutBack)
                    .At(delay, MoveXTo(rect, to.x, 1).Eased(Ease::InOutCubic))
                    .At(delay, MoveYTo(rect, to.y, 1).Eased(Ease::OutQuad))
                    .Then(ScaleTo(rect, 0, 0.15))
                    .WhenDone([crystal, target] {
                      if (target) PlaySound(crystal->engine, "Gain", 0.4f);
                      crystal->object.Destroy();
                    }));
}

// ---- Layout

Ref<ManaBar> BuildManaBar(Site tray) {
  constexpr Vec2 Size{56, 31};
  auto bar =
      tray.Add<ManaBar>("Mana", {.anchor = Anchor::Top, .size = {704, 44}, .position = {0, -8}, .pivot = Pivot::Top});
  auto well = AddWell(bar, Middle({32, 0}, {628, 38}), Rgb(0x4A2C2C), 16);
  auto glow = AddPlate(well, All(), MakePlate(Glow(tint::Mana.WithAlpha(0.34f), 16, 16, -4)));
  bar->full = glow.AddComponent<Fade>(0.0f, false);
  const PictureRef seat = MakePlate(Piece(Stuff::Paper, Rgb(0x2C1A2A), Rgb(0x6A4560), {Size.x * 0.42f, 0, true}));
  const PictureRef growing =
      MakePlate(Piece(Stuff::Enamel, Rgb(0xA878C8), Rgb(0x5A2E86), {Size.x * 0.42f - 2, 5, true}));
  const PictureRef whole = MakePlate(Crystal(Size));
  auto row = well.Add("Crystals", All({4, 4, 0, 0}));
  for (int i = 0; i < 10; ++i) {
    // Centres ten crystals around 0, from -276.75 to 276.75. A step of 61.5 leaves 5.5 units
    // between crystals 56 wide.
    auto crystal = row.Add<ManaCrystal>("Crystal", Middle({(float(i) - 4.5f) * 61.5f, 0}, Size));
    crystal.AddComponent<Image>(seat)->touchable = false;
    crystal->gem = AddPlate(crystal, All(2), whole);
    crystal->whole = whole, crystal->growing = growing;
    bar->crystals.push_back(crystal);
  }
  auto window = well.Add("Light", All(4));
  // The mask cuts the light off at the window's edges, so it is out of sight where it starts, 60
  // units to the left.
  window.AddComponent<Mask>();
  auto shine = AddPlate(window, FromLeft({-60, 0}, {26, 70}), Flat(Rgb(0xFFFFFF, 0.30f)));
  shine->rect.angle = -18;
  bar->shine = shine.AddComponent<UISlider>();
  bar->shine->scriptEnabled = true, bar->shine->inRealTime = false;
  bar->shine->bounceHeight = 740, bar->shine->time = 1.5, bar->shine->loop = Loop::Restart;
  auto border = AddPlate(row, {.anchor = Anchor::Fill}, MakePlate(Glow(tint::Red.WithAlpha(0.95f), 14, 12, -2)));
  bar->lowManaBorder = border.AddComponent<Fade>(0.0f, false);
  auto disc = AddPlate(bar, Middle({-326, 0}, {60, 60}), Disc(60, Rgb(0xE3A2FF), tint::ManaDeep, true));
  bar->total = disc;
  bar->currentManaText = AddText(disc, All(), "", Title(36));
  auto boost = AddPlate(disc, OnCorner(Anchor::TopRight, {30, 30}, {-4, -4}), Disc(30, Rgb(0x7CE0CC), Rgb(0x1F7C7A)));
  AddPicture(boost, All(5), Token("Sign Fast"));
  bar->speedBoost = boost;
  bar->speedBoost->SetActive(false);
  // lowMana, flights and opponentMana are not set here. The caller must set lowMana before Bind,
  // which writes its alpha, and flights before a boost is shown.
  return bar;
}
