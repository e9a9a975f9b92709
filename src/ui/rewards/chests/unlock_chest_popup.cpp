/*
 * Shows a single chest in a popup: its picture, the ranges of its contents, and a lower part that
 * depends on whether it is being opened, can be opened, is for sale or is only looked at. Show
 * stores the chest before it calls the handler, because the handler's board callback runs Build,
 * which reads the stored chest. The buttons, the countdown and EachFrame also read it later,
 * through the functions that the chest brings along. The heights are added up before the popup is
 * made, and the sections are then placed downwards in the same order.
 */
#include "ui/rewards/chests/unlock_chest_popup.h"

#include <ranges>

#include "app/parts/subject.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/words.h"
#include "ui/rewards/chests/chest_popup_card.h"
#include "ui/rewards/chests/chest_ui.h"

using namespace kit;

namespace {

constexpr float Wide = 640, Line = 560, Rim = 12;

constexpr float TitleHigh = 32;  // of a title that stands above its section's contents

// `down` is the distance from the top of the board to the upper edge of the section. FromTop takes
// the middle, hence the added half of the height. With `above`, the title gets a strip of its own
// at the top; otherwise it stands at the left, beside the contents.
Built<Rect> AddSection(Site board, float down, float high, const std::string& title, bool above = false) {
  auto line = board.Add(title, FromTop({0, down + high / 2}, {Line, high}));
  AddWell(line, All({0, 0, 3, 3}), Rgb(0x5A3A2E));
  AddText(line, above ? FromTop({0, TitleHigh / 2 + 4}, {Line - 44, TitleHigh}) : FromLeft({22, 0}, {160, 40}), title,
          Left(Title(above ? 22 : 26)));
  return line;
}

std::string InWords(TimeSpan time) { return UIStringUtils::TimeStringForSeconds(time, false, true); }

}  // namespace

// Relies on battle chests having consecutive ids in the order of their tiers: the id of
// GuardianBattle3 gives 0, the next one 1. Lower ids give negative numbers.
int UnlockChestPopup::GetPrestigeTierByChestId(int chestId, const MetaRuleset& rules) {
  return chestId - rules.GetChestIDByName("GuardianBattle3");
}

std::vector<UnlockChestPopup::RareCards> UnlockChestPopup::RareCardsIn(const Chest& chest, const MetaRuleset& rules,
                                                                       const Player& player) {
  const ChestRewardRuleset& chests = rules.ChestRewardRuleset;
  const int opensIn = chest.opensInTier >= 0 ? chest.opensInTier : player.PlayerProgress.Tier;
  const int unlockTier =
      rules.IsPrestigeChest(chest.id) ? ChestContentsRarityRule::Capped(opensIn) : -1;  // the chest's own tier
  std::vector<RareCards> rare;
  // This is the order on the screen from left to right. Build goes through the list backwards,
  // since it places the entries from the right edge.
  for (const ::Rarity rarity : {::Rarity::Uncommon, ::Rarity::Titan, ::Rarity::Rare, ::Rarity::Heroic}) {
    const int least = chests.MinimumCardCountForRarity(chest.id, rarity, chest.tier, rules, &player, unlockTier),
              most = chests.MaximumCardCountForRarity(chest.id, rarity, chest.tier, rules, unlockTier);
    // A rarity that may be absent still counts: a least number of 0 with a most of 2 is listed,
    // while 0 and 0 is left out.
    if (std::max(least, most) > 0) rare.push_back({rarity, least, most});
  }
  return rare;
}

void UnlockChestPopup::WhenCreated() {
  handler = object.AddComponent<PopupHandler>();
  handler->board = [this](Site at) { return Build(at); };
  Listen(Session::Now()->cardUpgraded, [this](int) { Hide(); });  // a card opened from here
}

// The popup is hidden before `shown` is replaced, because its buttons and its countdown read
// `shown` when they run and would otherwise act on the new chest.
void UnlockChestPopup::Show(Chest chest) {
  handler->Hide();
  shown = std::move(chest);
  handler->Show();
}

// Asked on each frame, but only while the popup is displayed and the chest has such a function.
void UnlockChestPopup::EachFrame() {
  if (handler->IsDisplayed() && shown.outdated && shown.outdated()) Hide();
}

Ref<Popup> UnlockChestPopup::Build(Site at) {
  const MetaRuleset& rules = Rules();
  const Player& player = Mine();
  const ChestRewardRuleset& chests = rules.ChestRewardRuleset;
  const std::vector<RareCards> rare = RareCardsIn(shown, rules, player);
  const ChestContentsRarityRule* rule = chests.GetChestById(shown.id);  // null: newer than this client
  const std::vector<BonusCardAward> bonus = rule ? rule->BonusCardAwards : OrNull<std::vector<BonusCardAward>>();
  const bool opens = shown.somethingUnlocking || shown.unlockable || shown.addSale;
  constexpr float Top = 330, BonusHigh = 206, ButtonHigh = 168, TimeHigh = 78, PriceHigh = 34;
  const bool manyRare = rare.size() > 2;  // too many to stand beside their title
  // One or two rarities fit beside the title in a height of 110. From three on, the title moves
  // above them and the section becomes 142 high.
  const float rareHigh = rare.empty() ? 0 : manyRare ? 110 + TitleHigh : 110;
  constexpr size_t BonusInARow = 3;
  // Rounds up to whole rows: four bonus cards make (4 + 2) / 3 = 2 rows and a height of 412; none
  // make 0.
  const float bonusHigh = BonusHigh * float((bonus.size() + BonusInARow - 1) / BonusInARow);
  // The sections hang from the top and the buttons stand on the bottom, so each part needs its
  // share here or the two would overlap. A chest that is being opened, with two rarities and no
  // bonus cards or reduced price, gets 330 + 110 + 78 + 168 = 686.
  const float high = Top + rareHigh + bonusHigh + (shown.somethingUnlocking ? TimeHigh : 0) +
                     (opens ? ButtonHigh : 20) + (shown.fullPrice ? PriceHigh : 0);
  auto popup = AddPopup(at, {.title = shown.name, .size = {Wide, high}});
  // The contents are worked out from the rules just once, so the popup cannot stay open when they
  // change.
  CloseWhen(*popup, RulesChange());

  auto chest = AddChest(popup, FromTop({-146, 170}, {250, 226}), shown.id, shown.tier);
  chest->rect.angle = 25, chest->rect.scale = {0.5f, 0.5f};
  chest->Play(TurnTo(chest->rect, 0, 0.35).Eased(Ease::OutBack).With(ScaleTo(chest->rect, 1, 0.35)).RealTime());
  // Tiers are counted from 0 but shown from 1: an ordinary chest of tier 4 is labelled with 5.
  const std::string tier = rules.IsPrestigeChest(shown.id) ? Localised("PrestigeTier_" + std::to_string(shown.tier))
                                                           : Localised("TierNumber", shown.tier + 1);
  AddText(popup, FromTop({-146, 292}, {240, 30}), tier, Words(22, tint::Muted));
  const std::string gems = chests.PotentialGemStringForChest(shown.id, shown.tier);
  // With gems the rows stand at 100, 174 and 248. Without them the first one starts lower, at 134,
  // so that the remaining two stay near the middle of the chest.
  float down = gems.empty() ? 134 : 100;
  // An empty text adds no row and leaves `down` as it is, so the next row moves up into its place.
  const auto holds = [&](const char* token, const std::string& text) {
    if (text.empty()) return;
    AddAmount(popup, FromTop({152, down}, {256, 52}), token, text);
    down += 74;
  };
  holds("Cards", chests.PotentialCardStringForChest(shown.id, shown.tier));
  holds("Coin", chests.PotentialCoinStringForChest(shown.id, shown.tier));
  holds("Gem", gems);

  down = Top;
  if (!rare.empty()) {
    auto line = AddSection(popup, down, rareHigh, Localised("AmongThem"), manyRare);
    // Three or more share the width inside the rims. The gap of 8 is added once because the last
    // entry needs none: four rarities get (560 - 24 + 8) / 4 - 8 = 128 each.
    const float wide = manyRare ? (Line - 2 * Rim + 8) / float(rare.size()) - 8 : 150;
    float right = Rim;
    for (const RareCards& cards : std::views::reverse(rare)) {
      auto place = line.Add("Rare", FromRight({right, manyRare ? -TitleHigh / 2 : 0}, {wide, 110}));
      // Shows a range such as "2-5", or a single number if the most is not above the least.
      const std::string more = cards.most > cards.least ? "-" + Grouped(cards.most) : "";
      AddText(place, Middle({0, 22}, {wide, 44}), Grouped(cards.least) + more, Title(34));
      AddRarity(place, Middle({0, -18}, {wide, 36}), kit::CardGrade(cards.rarity));
      right += wide + 8;
    }
    down += rareHigh;
  }
  if (!bonus.empty()) {
    auto line = AddSection(popup, down, bonusHigh, Localised("BonusCards"));
    // Fills each row from the right. Heights are measured from the middle of the section: with two
    // rows the first is at 103 and the second at -103.
    for (size_t i = 0; i < bonus.size(); ++i)
      AddChestCard(line, FromRight({Rim + 124 * float(i % BonusInARow),
                                    (bonusHigh - BonusHigh) / 2 - BonusHigh * float(i / BonusInARow)},
                                   {112, TileHeight(112)}))
          ->Initialize(bonus[i].CardId, bonus[i].CardQuantity, bonus[i].IntChance);
    down += bonusHigh;
  }
  // An opening that already runs goes before the start button, and that before the sale. If none
  // of the three applies, the popup has no button.
  if (shown.somethingUnlocking) {
    auto left = AddAmount(popup, FromTop({0, down + TimeHigh / 2}, {260, 52}), "Hourglass", InWords(shown.timeLeft()));
    left->Start(UnlockCountdown(left->rect.FindBelow<Label>()));
    // Unlike the start button, this one leaves the popup open after the press.
    AddPrice(popup, FromBottom({0, 100}, {520, 108}), Localised("OpenNow"), {Currency::Gems, shown.gemsToOpen})
        ->Does([this] { shown.openNow(); });
  } else if (shown.unlockable) {
    AddButton(popup, FromBottom({0, 100}, {520, 108}), Localised("StartOpening", InWords(shown.timeLeft())),
              Press::Call, Token("Hourglass"))
        ->Does([this] {
          shown.startOpen();
          Hide();
        });
  } else if (shown.addSale) {
    if (shown.fullPrice)
      AddText(popup, FromBottom({0, 180}, {500, 30}), Localised("InsteadOf", Grouped(shown.fullPrice)),
              Words(22, tint::Muted));
    shown.addSale(popup, FromBottom({0, 100}, {520, 108}));
  }
  return popup;
}

// Closes the popup at the end: the player then opens the chest from its slot.
Routine UnlockChestPopup::UnlockCountdown(Ref<Label> timeLeftToUnlockText) {
  // Asks for the time left on each round instead of counting down itself, so waits that take too
  // long do not add up and a changed time shows at the next round. If the time is already over,
  // the popup closes without a wait.
  while (shown.timeLeft().ticks > 0) {
    timeLeftToUnlockText->SetText(InWords(shown.timeLeft()));
    co_await RealSeconds(1);
  }
  Hide();
}
