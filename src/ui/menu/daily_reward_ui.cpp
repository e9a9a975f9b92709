/*
 * Shows today's login gift, lets the player collect it, and then offers the shop's first deal in
 * its place. DailyReward::Show opens the popup if the inbox has an entry for today, and
 * BuildDailyReward lays it out and hands its parts to DailyRewardUI. Collect sends the request,
 * and OfferDeal follows from the reply. If the session changes and brings an entry with another
 * id, the popup is replaced by a new one.
 */
#include "ui/menu/daily_reward_ui.h"

#include <algorithm>

#include "app/parts/asks.h"
#include "app/screens.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/popup_frame.h"
#include "ui/kit/values.h"
#include "ui/kit/words.h"
#include "ui/menu/boards/ranking_progress_ui.h"
#include "ui/menu/boards/season_status.h"
#include "ui/menu/shop/goods.h"
#include "ui/rewards/gifts/gifts.h"
#include "webapi/daily_requests.h"

using namespace kit;

namespace {

constexpr Vec2 Board{692, 1026};
// The middle of the gifts lies 350 below the top, so they span 155 to 545, between the days, which
// end at 144, and the season strip, which begins at 564.
constexpr float GiftsDown = 350, GiftsHigh = 390;
const Placement ButtonPlace = FromBottom({0, 106}, {600, 116});

const Session& Now() { return *Session::Now(); }
// Null if there is no entry for today. The popup keeps the entry's id and not this pointer, and
// looks the entry up again when the session changes.
const PlayerInboxEntry* TodaysEntry() { return Now().player->Inbox.GetLoginEntryToday(Now().ClientTimeUTC()); }

// BuildDailyReward sets the public fields. `entry` is the id of the inbox entry, and `day` counts
// from 0.
class DailyRewardUI final : public Component {
 public:
  Ref<Popup> popup;
  Ref<Rect> days, gifts;
  Ref<PushButton> collect;
  std::string entry;
  int day = 0;

  void ShowDays(bool taken);

 private:
  void WhenCreated() override;
  void Collect();
  void OfferDeal();
  void GoToShop();
};

// ---- Layout

void AddChestInfo(Site panel, const Gift& gift, Vec2 fromCorner) {
  // Other gifts have no contents to look into, so callers need not check.
  if (gift.chest)
    AddKnob(panel, OnCorner(Anchor::TopRight, {60, 60}, fromCorner), "Sign Info")->Does([gift] { LookInto(gift); });
}

void AddToday(Site gifts, const std::vector<Gift>& today) {
  auto panel = AddPanel(gifts, Middle({-106, 0}, {412, GiftsHigh}), Framed(Rgb(0xFFD468), Rgb(0xB86A24), {22, 6}, 5));
  AddText(panel, FromTop({0, 40}, {360, 44}), Localised("Today"), Title(34));
  if (today.empty()) return;
  constexpr size_t InARow = 3;
  // The first gift is shown large and the others below it. The list must not be empty here, or the
  // subtraction would wrap around.
  const size_t others = today.size() - 1;
  const bool alone = others == 0;
  // More than three others need a second row. Then the large gift shrinks from 180 to 152 and the
  // rows move up by 28, to 314 and 360.
  const float lift = others > InARow ? 28.0f : 0;
  AddGift(panel, FromTop({0, (alone ? 190.0f : 164) - lift / 2}, Vec2{1, 1} * (alone ? 220.0f : 180 - lift)), today[0]);
  AddText(panel, FromTop({0, (alone ? 336.0f : 282) - lift}, {370, 40}), today[0].InWords(), Title(alone ? 32 : 27));
  AddChestInfo(panel, today[0], {-40, -40});
  for (size_t i = 0; i < others; ++i) {
    const size_t row = i / InARow, inIt = std::min(others - row * InARow, InARow);
    // Centres each row. Three amounts stand at -1, 0 and 1 times 126, two at -0.5 and 0.5. Of five
    // others, the second row holds the last two.
    const float side = float(i % InARow) - float(inIt - 1) / 2, down = 342 - lift + 46 * float(row);
    AddAmount(panel, FromTop({side * 126, down}, {118, 44}), today[i + 1].token, "x" + Grouped(today[i + 1].amount));
  }
}

void AddTomorrow(Site gifts, const std::vector<Gift>& tomorrow) {
  auto panel = AddPanel(gifts, Middle({210, 0}, {196, GiftsHigh}), Well(Rgb(0x4E3229), 20));
  AddText(panel, FromTop({0, 40}, {176, 36}), Localised("Tomorrow"), Words(25));
  if (!tomorrow.empty()) {
    AddGift(panel, FromTop({0, 142}, {136, 136}), tomorrow[0]);
    std::string words;
    // One line for each gift, though only the first has a picture.
    for (const Gift& gift : tomorrow) words += (words.empty() ? "" : "\n") + gift.InWords();
    AddText(panel, FromTop({0, 260}, {176, 96}), words, Lines(Title(22)))->align = {0.5f, 0.5f};
    AddChestInfo(panel, tomorrow[0], {-34, -92});
  }
  // Counts down to the next midnight in UTC, the same clock by which TodaysEntry picks the day.
  AddCountdown(panel, FromBottom({0, 46}, {172, 50}), Now().ClientTimeUTC().Date() + TimeSpan::Days(1));
}

void AddDeal(Site gifts, const Goods& goods) {
  auto panel = AddBoard(gifts, Middle({0, 0}, {632, GiftsHigh}));
  AddGoods(panel, Middle({-180, 0}, goods.card ? Vec2{200, TileHeight(200)} : Vec2{220, 220}), goods);
  // Wrapped as a gift because AddChestInfo expects one. Goods without a chest get no info button.
  AddChestInfo(panel, {.name = goods.name, .chest = goods.chest, .tier = Now().player->PlayerProgress.Tier},
               {-40, -40});
  auto words = panel.Add("Words", Middle({120, 0}, {340, 300}));
  AddText(words, FromTop({0, 40}, {330, 80}), Localised("DailyDealAvailable"), Lines(Title(26, tint::Gold)))->align = {
      0.5f, 0.5f};
  AddText(words, FromTop({0, 124}, {330, 44}), goods.name, Title(30));
  AddText(words, FromTop({0, 170}, {330, 40}), goods.count > 1 ? "x" + Grouped(goods.count) : "", Title(28));
  AddCountdown(words, FromTop({0, 244}, {220, 54}), Now().player->StoreContents.NextStoreRotation);
}

Ref<Popup> BuildDailyReward(Site at, const PlayerInboxEntry& entry) {
  auto popup =
      AddPopup(at, {.title = Localised("LoginRewardHeading", entry.DayAward + 1), .size = Board, .closable = false});
  auto days = popup.Add("Days", FromTop({0, 104}, {620, 80}));
  auto gifts = popup.Add("Gifts", FromTop({0, GiftsDown}, {620, GiftsHigh}));
  AddToday(gifts, GiftsOf(entry));
  AddTomorrow(gifts, GiftsOfNextDay(entry));
  AddSeasonStatus(popup, FromTop({0, 602}, {636, 76}));
  AddRankingProgress(popup, FromTop({0, 738}, {636, 164}));
  auto self = popup.AddComponent<DailyRewardUI>();
  self->popup = popup, self->days = days, self->gifts = gifts;
  self->entry = entry.id, self->day = entry.DayAward;
  self->collect = AddButton(popup, ButtonPlace, Localised("Collect"), Press::Call);
  // Needs `days` and `day` from the lines above.
  self->ShowDays(false);
  return popup;
}

}  // namespace

// ---- Behaviour

void DailyRewardUI::WhenCreated() {
  Listen(collect->clicked, &DailyRewardUI::Collect);
  // A new day has begun, with a new gift.
  Listen(Session::Now()->changed, [this] {
    const PlayerInboxEntry* today = TodaysEntry();
    // Nothing happens if there is no entry for today, if the popup already shows it, or if the
    // popup is closing.
    if (!today || today->id == entry || popup->Closing()) return;
    popup->Close();
    DailyReward::Show(engine);
  });
}

// Shows seven days, with today at the end except in the first week.
void DailyRewardUI::ShowDays(bool taken) {
  days->DestroyChildren();
  constexpr int Shown = 7;
  // On day 9, counted from 0, the first plate is day 3, and the plates read 4 to 10. On day 2 they
  // read 1 to 7, with today in third place.
  const int first = std::max(day - Shown + 1, 0);
  days->Make([&](Site row) {
    for (int i = 0; i < Shown; ++i) {
      const Placement place = Beside(i, Shown, {70, 70}, 18);
      // Earlier days get a tick, and so does today once its gift is taken.
      const bool over = first + i < day || (first + i == day && taken);
      auto plate = AddPlate(row, place,
                            over               ? Well(Rgb(0x3D6B3A), 16)
                            : first + i == day ? Framed(Rgb(0xFFD468), Rgb(0xD98A2A), {16, 5}, 4)
                                               : Well(Rgb(0x4E3229), 16));
      if (over)
        AddPicture(plate, Middle({}, {54, 54}), Token("Sign Tick"));
      else
        AddText(plate, All(), std::to_string(first + i + 1), Title(27));
    }
  });
}

// The popup can be closed from now on: the reply may take a while, and the gift arrives on any page.
void DailyRewardUI::Collect() {
  Asker asker = Asks(*collect, WhileAlive([this] { OfferDeal(); }));
  asker.from = gifts;
  // The exchange adds the cross on the first press; another press finds the popup closable and
  // adds no second one.
  if (!std::exchange(popup->closable, true))
    popup->frame->head->Make([this](Site head) {
      AddCross(head, OnCorner(Anchor::TopRight, {66, 66}, {-30, -6}))->Does([popup = popup] { popup->Close(); });
    });
  RemoveInboxMessageRequest::Send(entry, std::move(asker));
}

// The first deal of the shop, which is free, takes the gift's place.
void DailyRewardUI::OfferDeal() {
  // Builds the row of days again, now with a tick on today.
  ShowDays(true);
  const DailyDeal* deal = EntryAt(Now().player->StoreContents.DailyDeals, 0);
  // Without a first deal, or if it is purchased or has no price, there is nothing to offer and the
  // popup closes.
  if (!deal || deal->Purchased || !GoodsOf(*deal).price) return popup->Close();
  // The shop button takes the same place, so the old one has to go first.
  collect->object.Destroy();
  popup->object.Make(
      [this](Site at) { AddButton(at, ButtonPlace, Localised("Shop"), Press::Call)->Does([this] { GoToShop(); }); });
  // The content is exchanged while the width is 0, so the change itself is not seen. The goods are
  // captured by value, so the delayed step does not depend on `deal`, which points into the
  // player's data.
  Play(ScaleTo(gifts, {0, 1}, 0.15)
           .Eased(Ease::InQuad)
           .Call([this, goods = GoodsOf(*deal)] {
             gifts->DestroyChildren();
             gifts->Make([&](Site at) { AddDeal(at, goods); });
           })
           .Then(ScaleTo(gifts, 1, 0.25).Eased(Ease::OutBack))
           .RealTime());
}

void DailyRewardUI::GoToShop() {
  popup->Close();
  Tell(&IMainMenu::DoAppNavigation, "SHOP:CARDS");
}

namespace DailyReward {

bool Due() { return TodaysEntry() != nullptr; }
void Show(Engine& engine) {
  // Looks the entry up itself, so a call without a gift for today does nothing.
  if (const PlayerInboxEntry* entry = TodaysEntry()) OpenPopup(engine, BuildDailyReward, *entry);
}

}  // namespace DailyReward
