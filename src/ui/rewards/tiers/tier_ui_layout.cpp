/*
 * Builds the whole road once, from the rules and the player's progress, and hands TierUI the parts
 * that it will scroll, colour and animate. BuildTierRoad walks from the highest tier to the first
 * and puts a season marker wherever the points after a reset change. AddEntry works out the height
 * of a row before it fills it, and gathers the shield, pictures, cards and padlock of the tier;
 * for prestige tiers AddPrestige adds the chests, the luck and the bonus cards. The page starts
 * transparent and is made visible by TierUI.
 */
#include <algorithm>

#include "app/parts/animated.h"
#include "app/parts/info_popup_ui.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/emblems.h"
#include "ui/kit/page.h"
#include "ui/kit/panels.h"
#include "ui/kit/small_cards.h"
#include "ui/kit/words.h"
#include "ui/rewards/chests/chest_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "ui/rewards/tiers/tier_ui.h"

using namespace kit;

namespace {

// Tiers run from 0 to 17 and prestige counts from 0 as well, so prestige 3 is tier 12.
constexpr int Tiers = 18, FirstPrestige = 9, CardsInRow = 4;
constexpr float Rail = 150, Head = 62, Gap = 12, NoteHeight = 22, PrestigeHeight = 214, BonusHeight = 96,
                MarkerHeight = 60;
constexpr size_t MostBonusCards = 3;
const Vec2 Cell{120, TileHeight(120) - 22};

// In the order of the rules. Cards that have not been released yet come last, in the order of their release.
std::vector<int> CardsOf(int tier, const std::vector<int>& upcoming) {
  std::vector<int> cards;
  // A card that the player already has counts as released, even if it is in `upcoming`. The second
  // loop leaves such cards out, so they are not listed twice.
  for (const MetaCardRule& rule : Rules().Cards)
    if (rule.AvailableTier == tier && Rules().IsCardPlayable(rule.CardId) &&
        (Mine().HasCard(rule.CardId) || std::ranges::find(upcoming, rule.CardId) == upcoming.end()))
      cards.push_back(rule.CardId);
  for (const int card : upcoming)
    if (const MetaCardRule* rule = Rules().GetCardRule(card);
        rule && rule->AvailableTier == tier && !Mine().HasCard(card))
      cards.push_back(card);
  // AddEntry relies on this order: it looks at the last card alone to see whether any is still to
  // come.
  return cards;
}

// The reverse of UnlockChestPopup::GetPrestigeTierByChestId, with the same need for consecutive
// ids: prestige 0 is GuardianBattle3 itself.
int BattleChestOf(int prestige) { return Rules().GetChestIDByName("GuardianBattle3") + prestige; }
std::vector<BonusCardAward> BonusOf(int prestige) {
  // Without a rule for the chest there are no bonus cards, and AddEntry then reserves no space for
  // them.
  const ChestContentsRarityRule* rule = Rules().GetChestById(BattleChestOf(prestige));
  if (rule) return rule->BonusCardAwards;
  return {};
}

// `opensInTier` is the tier for which the popup works out the rare cards, which may differ from
// the tier of the row. The picture is returned so that the caller decides when it is grey.
Ref<Image> AddChestToLookAt(Site panel, Vec2 place, int chest, int prestige, int opensInTier, const std::string& name) {
  auto well = panel.Add(name, FromTop(place, {124, 124}));
  AddWell(well, All(), Rgb(0x3A2626, 0.8f), 14);
  const Ref<Image> seen =
      AddPicture(well, Middle({0, 8}, {104, 96}), SpriteManager::ChestPicture(chest, false, prestige));
  AddText(well, FromBottom({0, 14}, {120, 24}), name, Title(17));
  const Ref<Button> button = well.AddComponent<Button>();
  // Copies the values, because the press comes long after this function has returned.
  button->Listen(button->clicked, [=] {
    Tell(&UnlockChestPopup::Show,
         UnlockChestPopup::Chest{
             .name = SpriteManager::ChestName(chest), .id = chest, .tier = prestige, .opensInTier = opensInTier});
  });
  return seen;
}

// A card that the battle chest may contain.
void AddBonusCard(Site panel, int place, const BonusCardAward& award, TierEntryUI& made) {
  // Places 0, 1 and 2 have their middles at -174, 0 and 174, which fills the row; MostBonusCards
  // keeps to that.
  auto well = AddPanel(panel, FromBottom({-174 + 174 * float(place), 58}, {166, 84}), Well(Rgb(0x3A2626, 0.8f), 14));
  auto card = AddSmallCard(well, FromLeft({8, 0}, {58, 68}));
  card->Show(&SpriteManager::CardOf(award.CardId));
  // Frame and art are handed over separately, so that TierUI can turn both grey together with the
  // shield.
  made.pictures.insert(made.pictures.end(), {card->frame, card->art});
  AddText(well, FromLeft({74, 15}, {86, 32}), "x" + Grouped(award.CardQuantity), Left(Title(24)));
  AddText(well, FromLeft({74, -16}, {86, 26}),
          award.IntChance >= 100 ? Localised("Guaranteed") : Localised("PercentChance", award.IntChance),
          Left(Words(18)));
  MakeTappable(well, [id = award.CardId] { InfoPanelUI::Open(id); });
}

// The benefits of the prestige tiers: a chest at the end of the season, one in battles, and luck.
void AddPrestige(Site panel, int prestige, TierEntryUI& made) {
  const int season = Rules().GetChestIDByName("Prestige"), battle = BattleChestOf(prestige);
  // The season chest is opened after the reset, so its contents are worked out for the tier that
  // belongs to the points left by then. The battle chest is opened in the tier of its own row.
  const int tier = prestige + FirstPrestige,
            nextSeason = PlayerProgress::CalculateTier(Rules(), ValueAt(Rules().TierResetRules, tier), 0);
  const Ref<Image> seasonChest =
      AddChestToLookAt(panel, {-196, 128}, season, prestige, nextSeason, Localised("SeasonChest"));
  // Just one season chest is in colour, that of the best tier of the season. If the player is in
  // that tier now, the chest joins the pictures and lights up with a promotion. Otherwise its
  // colour is fixed here, as TierUI would colour it by the present tier: with a best tier of 12
  // and a present one of 10, the chest in row 12 stays in colour while the row is grey.
  const bool best = tier == Mine().PlayerProgress.CurrentSeasonBestTier;
  if (best && made.tier == Mine().PlayerProgress.Tier)
    made.pictures.push_back(seasonChest);
  else
    seasonChest->material = best ? "" : "grey";
  made.pictures.push_back(AddChestToLookAt(panel, {-62, 128}, battle, prestige, tier, Localised("BattleChest")));
  AddText(panel, FromTop({140, 86}, {220, 30}), Localised("Luck"), Title(22));
  // Nine studs, one for each prestige tier. Prestige 0 lights one and prestige 8 all of them.
  for (int stud = 0; stud < Tiers - FirstPrestige; ++stud)
    AddPlate(panel, FromTop({36 + 26 * float(stud), 122}, {20, 20}),
             stud <= prestige ? Framed(Rgb(0xFFE08A), Rgb(0xD98A2A), {10, 2}, 2) : Well(Rgb(0x3A2626), 10));
  AddKnob(panel, FromTop({236, 78}, {48, 48}), "Sign Info")->Does([] {
    InfoPopupUI::Now()->ShowInfo({.info = Localised("BattleChestInfo"), .title = Localised("BattleChests")});
  });
  const std::vector<BonusCardAward> bonus = BonusOf(prestige);
  for (size_t i = 0; i < std::min(bonus.size(), MostBonusCards); ++i) AddBonusCard(panel, int(i), bonus[i], made);
}

// The rail that connects the shields. It is golden up to the player's tier.
void AddRail(Site row, bool reached) {
  AddPlate(row, {.anchor = Anchor::DownLeft, .size = {14, Gap}, .position = {Rail / 2, 0}, .pivot = Pivot::Center},
           Flat(reached ? Rgb(0xD9A24A) : Rgb(0x6E6468)));
}

TierEntryUI AddEntry(Site road, int tier, int playerTier, bool risen, const std::vector<int>& upcoming) {
  const std::vector<int> cards = CardsOf(tier, upcoming);
  // Rounds up: five cards take (5 + 3) / 4 = 2 rows.
  const int rows = (int(cards.size()) + CardsInRow - 1) / CardsInRow;
  const bool prestige = tier >= FirstPrestige, own = tier == playerTier, reached = tier <= playerTier;
  const float bonus = prestige && !BonusOf(tier - FirstPrestige).empty() ? BonusHeight : 0;
  const bool coming = !cards.empty() && std::ranges::find(upcoming, cards.back()) != upcoming.end();
  // The height of a prestige row is fixed, 214 or 310 with bonus cards. The others grow with their
  // rows of cards but keep at least 40 for them, so a tier without cards is 62 + 40 + 8 = 110
  // high.
  const float high = prestige ? PrestigeHeight + bonus
                              : Head + std::max(float(rows) * (Cell.y + Gap), 40.0f) + (coming ? NoteHeight : 0) + 8;
  auto entry = road.Add(UIStringUtils::TierName(tier), Across(high));
  TierEntryUI made{.tier = tier, .entry = entry};

  AddRail(entry, reached);
  // The player's own shield is larger, and the cups below it move along with its size: their
  // middle is at -72 instead of -61.
  const float size = own ? 132 : 110;
  const Placement onRail{
      .anchor = Anchor::Left, .size = {size, size}, .position = {Rail / 2, 14}, .pivot = Pivot::Center};
  if (own) AddPlate(entry, onRail, MakePlate(Glow(Rgb(0xFFC04A, 0.9f), 50, 26, 16)));
  auto shield = AddPicture(entry, onRail, TierPicture(tier));
  made.shield = shield->rect;
  made.pictures.push_back(shield);
  AddAmount(entry,
            {.anchor = Anchor::Left, .size = {130, 38}, .position = {Rail / 2, -size / 2 - 6}, .pivot = Pivot::Center},
            "Cup", Grouped(ValueAt(Rules().TierRules, tier)));

  auto panel = AddPanel(entry, All({Rail, 8, 4, 4}),
                        own       ? Framed(tint::Blue, tint::BlueDeep, {20, 5, false, 6}, 4)
                        : reached ? Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3)
                                  : Framed(Rgb(0x6B6166), Rgb(0x4A4246), {20, 5, false, 6}, 3));
  AddText(panel, {.anchor = Anchor::TopLeft, .size = {300, 40}, .position = {24, -32}, .pivot = Pivot::Left},
          UIStringUtils::TierName(tier), Left(Title(26)));
  // Null at the highest tier, which has no further goal to show.
  const int* next = EntryAt(Rules().TierRules, tier + 1);
  const auto released = [&](int card) { return Mine().HasCard(card) || !std::ranges::count(upcoming, card); };
  // True only after a promotion, and only if at least one card of the tier can already be found.
  // This message then takes the place of the cups that are still missing.
  const bool brings = risen && std::ranges::any_of(cards, released);
  if (own && (brings || next))
    AddText(
        panel, {.anchor = Anchor::TopRight, .size = {300, 30}, .position = {-24, -32}, .pivot = Pivot::Right},
        brings ? Localised("NowInChests") : Localised("CupsToGo", Grouped(*next - Mine().PlayerProgress.VictoryPoints)),
        Right(Title(20)));
  if (own) AddSweep(panel, {720 - Rail, high}, Rgb(0xFFFFFF, 0.16f), 0.7, 4);
  // Reached tiers get a padlock as well; TierUI::Colour hides or shows it. The player's own row
  // has the text in this corner instead.
  if (!own)
    made.lock = AddPicture(
        panel, {.anchor = Anchor::TopRight, .size = {44, 44}, .position = {-32, -30}, .pivot = Pivot::Center},
        Token("Padlock"));
  if (prestige) AddPrestige(panel, tier - FirstPrestige, made);
  for (size_t i = 0; i < cards.size(); ++i) {
    // The four columns have their middles at -198, -66, 66 and 198. The added half row turns the
    // upper edge of a row into its middle.
    const Vec2 at{(float(i % CardsInRow) - 1.5f) * (Cell.x + Gap),
                  Head + (float(i / CardsInRow) + 0.5f) * (Cell.y + Gap)};
    const Ref<DeckBuildingCardUI> card = panel->rect.Make(BuildCollectionCard, FromTop(at, Cell), cards[i],
                                                          DeckBuildingCardUI::DisplayLocation::TierUI, -1);
    card->RefreshUI(cards[i]);
    made.cards.push_back(card);
  }
  return made;
}

// Used for the markers on the road and for the footer. It returns the label with the points
// because TierUI::ShowNextReset rewrites the one in the footer.
Ref<Label> AddReset(Site strip, int points) {
  strip.AddComponent<Image>(Framed(Rgb(0x3C9C8E), Rgb(0x1F5F5C), {14, 4}, 3))->touchable = false;
  AddPicture(strip, FromLeft({14, 0}, {38, 38}), Token("Hourglass"));
  AddText(strip, All({64, 170, 8, 8}), Localised("SeasonResetTo"), Left(Words(22)));
  AddPicture(strip, FromRight({112, 0}, {34, 34}), Token("Cup"));
  return AddText(strip, FromRight({16, 0}, {92, 36}), Grouped(points), Left(Title(24)));
}

}  // namespace

Ref<TierUI> BuildTierRoad(Site at, std::optional<int> formerTier) {
  auto road = at.Add<TierUI>("Tier road", All());
  road->playerTier = Mine().PlayerProgress.Tier;
  road->formerTier = formerTier;
  auto page = AddPage(road, Gap);
  page->widest = 760;
  road->scroll = page->rect.FindAbove<ScrollView>();
  // Starts at 0, so that the player does not see the road before TierUI::StandAt has scrolled it.
  road->fade = page.AddComponent<Fade>(0.0f);

  const std::vector<int> upcoming = Card::GetUpcomingCards(Rules(), Session::Now()->ClientTimeUTC(), CardType::Any);
  // Without a former tier the two sides are equal, so nothing counts as a promotion.
  const bool risen = formerTier.value_or(road->playerTier) < road->playerTier;
  const auto resets = [](int tier) { return ValueAt(Rules().TierResetRules, tier); };
  // Holds the points to which the tiers just passed are reset.
  int running = resets(Tiers - 1);
  for (int tier = Tiers - 1; tier >= 0; --tier) {
    // The marker goes below the tiers that share a reset and shows their points. With resets of
    // 1200, 1200 and 900, the third tier first places a marker with 1200, then 900 becomes the
    // running value. The border between prestige and ordinary tiers gets a marker even if the
    // points are equal; the lowest group has none below it.
    if (tier == FirstPrestige - 1 || resets(tier) < running) {
      auto marker = page.Add("Season reset", Across(MarkerHeight));
      // The marker stands above this tier, so its rail is golden only if the tier above it has
      // been reached too.
      AddRail(marker, tier < road->playerTier);
      AddReset(marker.Add("Strip", All({8, 8, 0, 0})), running);
      road->seasonResetMarkers.push_back({marker, running});
      running = resets(tier);
    }
    // Added from the top down, the order that TierUI counts on when it looks for a fallback entry
    // or for lost tiers.
    road->tierEntries.push_back(AddEntry(page, tier, road->playerTier, risen, upcoming));
  }

  auto top = AddPanel(road, {.anchor = Anchor::AcrossTop, .size = {0, HeaderHeight}, .pivot = Pivot::Top},
                      Framed(tint::Wood, tint::WoodDark, {0, 4}, 3));
  AddNamePlate(top, Middle({0, -4}, {400, 64}), Localised("TierRoad"));
  auto low = AddPanel(road, {.anchor = Anchor::AcrossBottom, .size = {0, FooterHeight}, .pivot = Pivot::Bottom},
                      Framed(tint::Wood, tint::WoodDark, {0, 4}, 3));
  AddButton(low, Middle({0, 0}, {420, 84}), Localised("Back"), Press::Offer)->Does([self = Ref<TierUI>(*road)] {
    self->Close();
  });
  // Half of its own height and a gap of 4 lift it just above the lower bar.
  auto footer = road.Add("Next reset", FromBottom({0, FooterHeight + 34}, {700, MarkerHeight}));
  // The 0 is never seen: ShowNextReset sets the points in the same call that makes the footer
  // visible.
  road->footerPoints = AddReset(footer, 0);
  road->seasonResetFooter = footer;
  footer->SetActive(false);  // until the page has been scrolled into place
  return road;
}
