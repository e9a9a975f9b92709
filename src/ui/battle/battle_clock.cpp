/*
 * Shows the time left in a battle and announces its faster last part and overtime. Bind resets the
 * clock for a seat and ends with a first Update; from then on, Update works everything out from
 * the seat's time and the flags for what has already begun. Because it compares that time with the
 * previous one, a player who joins late gets the right state without outdated ribbons and sounds.
 * The rules count in thousandths of a second, the clock in seconds.
 */
#include "ui/battle/battle_clock.h"

#include <algorithm>

#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "core/texts.h"
#include "shared_data/rules/match_ruleset.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr double WarningSeconds = 10;
constexpr double Leap = 1;  // seconds between two pictures, if the player comes late or was away
constexpr Color WarningColor = Rgb(0xFF7B66), WarningOnRed = tint::Gold;  // the clock is red during overtime

}  // namespace

// ---- Ribbons

void Ribbon::Show(const std::string& newTitle, const std::string& newLine, bool isHostile) {
  title->SetText(newTitle), line->SetText(newLine);
  cloth->picture = MakePlate(Piece(Stuff::Brass, tint::Brass, tint::BrassDark, {2, 2, false, 10}) +
                             Piece(Stuff::Enamel, isHostile ? Rgb(0xC8363C) : Rgb(0x4F9FDE),
                                   isHostile ? Rgb(0x7A1526) : Rgb(0x1F4F92), {1, 6}, {-8, -8, 5, 5}));
  // The earlier run has to stop first, or its fade-out would go on and switch the ribbon off in
  // the middle of the new message.
  sequence.Kill();
  object.SetActive(true);
  fade->alpha = 0, rect.scale = {1, 0.3f};
  sequence = Play(
      FadeTo(fade, 1, 0.3).With(ScaleYTo(rect, 1, 0.3).Eased(Ease::OutBack)).At(4, FadeTo(fade, 0, 1)).WhenDone([this] {
        object.SetActive(false);
      }));
}
void Ribbon::Hide() {
  sequence.Kill();
  object.SetActive(false);
}

// ---- The clock

void GameplayTimerUI::Bind(const Seat& seat) {
  const MatchRuleset& rules = seat.Rules();
  // With zero as the last time seen, joining more than a second into the battle counts as a leap,
  // so the Update below catches up quietly.
  limit = rules.TimeLimit / 1000, shown = -1, seen = 0;
  endGameSpeedUpBegun = doTimerBlink = false;
  draining.Kill();
  ribbon->Hide();
  ApplyLook(false);
  const float length = float(std::max<int64_t>(limit, 1));
  // Each notch sits at its share of the regular time: with a limit of 180 seconds, one at 120
  // stands two thirds along the bar.
  startGameEndMark->anchorMin.x = startGameEndMark->anchorMax.x = float(rules.StartGameEndTime / 1000) / length;
  endGameStartMark->anchorMin.x = endGameStartMark->anchorMax.x = float(rules.EndGameStartTime / 1000) / length;
  Update(seat);
}

void GameplayTimerUI::ApplyLook(bool overtime) {
  isOvertime = overtime;
  face->picture = overtime ? Framed(Rgb(0xC8363C), Rgb(0x7A1526), {16, 5, false, 4}, 5)
                           : Framed(Rgb(0x4A2F33), Rgb(0x2A1A22), {16, 4, false, 4}, 5);
  bar->color = overtime ? tint::Red : tint::Gold;
  gameTime->color = tint::Cream;
  for (const Ref<Rect>& mark : {startGameEndMark, endGameStartMark}) mark->SetActive(!overtime);
}

void GameplayTimerUI::Update(const Seat& seat) {
  const MatchRuleset& rules = seat.Rules();
  const double now = seat.Seconds();
  const bool isFirstLesson = Session::Now()->guide.active == Tutorial::TutorialFirstMatch;
  // The exchange stores the new time while the old one is compared: after 50, a picture at 51.5 is
  // a leap, one at 50.02 is not.
  const bool hasLeapt = now > std::exchange(seen, now) + Leap;
  if (hasLeapt) ribbon->Hide();  // what it says is no longer true
  if (!endGameSpeedUpBegun && now > rules.EndGameStartTime / 1000 && !isFirstLesson) {
    // Set even after a leap, so that the ribbon doesn't turn up late in the next frame.
    endGameSpeedUpBegun = true;
    if (!hasLeapt) {
      const int left = (rules.TimeLimit - rules.EndGameStartTime) / 1000;
      ribbon->Show(Localised("SpeedUp"), Localised("SecondsRemaining", left), false);
      PlaySound(engine, "Last minute");
    }
    Tell(&AudioManager::PlayNewMusic, "inGameMusic last minute");
  }
  if (now > double(limit) && !isOvertime && !isFirstLesson) BeginOvertime(rules, !hasLeapt);
  // Has to follow BeginOvertime, which moves the limit: with 180 seconds and 60 of overtime, 180.5
  // leaves 59.5 and not -0.5.
  const double left = double(limit) - now;
  const bool nearlyOver = now != 0 && left <= WarningSeconds && !doTimerBlink;
  if (nearlyOver) gameTime->color = isOvertime ? WarningOnRed : WarningColor;
  // ShowTime stands first because the text needs it in every frame. It is true only when the whole
  // second changes, which gives one beat per second; 9.98 counts as 9.
  if (ShowTime(int(left)) && nearlyOver && left >= 0) Beat();
  // The short drain at the start of overtime owns the bar until it ends; setting the fill here
  // would undo it.
  if (draining.Playing()) return;
  const double length = rules.TimeLimit / 1000, more = rules.OvertimeTimeLimit / 1000;
  // In overtime the bar starts again from empty: 195 seconds into a battle of 180 with 60 of
  // overtime, it is filled to 15 / 60 = 0.25.
  const double part = isOvertime ? (now - length) / std::max(more, 1.0) : now / std::max(length, 1.0);
  bar->fill = float(std::clamp(part, 0.0, 1.0));
}

// There is only overtime when the score is tied.
void GameplayTimerUI::BeginOvertime(const MatchRuleset& rules, bool isNews) {
  limit = (rules.TimeLimit + rules.OvertimeTimeLimit) / 1000;
  ApplyLook(true);
  if (!isNews) return;
  ribbon->Show(Localised("Overtime"), Localised("OvertimeLine", rules.OvertimeTimeLimit / 1000), true);
  PlaySound(engine, "Overtime");
  draining = Play(FillTo(bar, 0, 0.5).Eased(Ease::Linear));
}

bool GameplayTimerUI::ShowTime(int seconds) {
  if (seconds == shown) return false;
  shown = seconds;
  gameTime->SetText(Format("{0:00}:{1:00}", seconds / 60 % 60, seconds % 60));
  return true;
}

// The clock pulses with each of the last seconds.
void GameplayTimerUI::Beat() {
  Play(PunchScale(face->rect, 0.22f, 0.35, 1, 0));
  PlaySound(engine, "Countdown " + std::to_string(shown));
}

void GameplayTimerUI::StartTimerBlinking() {
  doTimerBlink = true;
  Start(DoTimerBlink());
}
// The flag is looked at only between two rounds, so after it is cleared the blinking can go on for
// up to 0.75 seconds.
Routine GameplayTimerUI::DoTimerBlink() {
  while (doTimerBlink) {
    gameTime->color = tint::Red;
    co_await Seconds(0.15);
    gameTime->color = Colors::White;
    co_await Seconds(0.6);
  }
}

// ---- Layout

Ref<GameplayTimerUI> BuildTimer(Site screen) {
  auto board = AddPlate(
      screen, {.anchor = Anchor::TopLeft, .size = {150, 106}, .position = {-2, 2}, .pivot = Pivot::TopLeft}, Board(22));
  // The ribbon is not made here. It has to be set before Bind, which hides it.
  const Ref<GameplayTimerUI> timer = board.AddComponent<GameplayTimerUI>();
  auto face = AddPlate(board, FromTop({0, 42}, {122, 58}), {});
  timer->face = face;
  timer->gameTime = AddText(face, All({8, 8, 0, 2}), "", Title(36));
  auto well = AddWell(board, FromTop({0, 87}, {120, 15}), Rgb(0x3A2426), 7);
  auto bar = AddPlate(well, All(3), Flat(Colors::White, 5));
  bar->fillKind = Image::Fill::FromLeft, bar->fill = 0;
  timer->bar = bar;
  for (Ref<Rect>* mark : {&timer->startGameEndMark, &timer->endGameStartMark})
    *mark =
        AddPlate(well, {.anchor = Anchor::DownLeft, .size = {4, 0}, .pivot = Pivot::Center}, Flat(Rgb(0x1E1216), 1));
  return timer;
}

Ref<Ribbon> BuildRibbon(Site screen) {
  auto ribbon = screen.Add<Ribbon>(
      "Ribbon",
      {.anchor = Anchor::AcrossTop, .size = {0, 104}, .position = {0, -164}, .pivot = Pivot::Center, .active = false});
  ribbon->fade = ribbon.AddComponent<Fade>(1.0f, false);
  auto cloth = AddPlate(ribbon, All(), {});
  ribbon->cloth = cloth;
  ribbon->title = AddText(cloth, Middle({0, 14}, {680, 56}), "", Title(46));
  ribbon->line = AddText(cloth, Middle({0, -28}, {680, 32}), "", Words(23));
  return ribbon;
}
