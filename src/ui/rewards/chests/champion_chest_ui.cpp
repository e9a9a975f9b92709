/*
 * Builds the popup for the champion's chest from the player's record and the rules, whenever the
 * handler asks for its board. BuildChampionChest draws the current size and, if there is a larger
 * one, that size beside it and a meter of the points towards it. The button sends the request to
 * open the chest and hides the popup; the reward itself is not handled here.
 */
#include "ui/rewards/chests/champion_chest_ui.h"

#include "app/parts/subject.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/values.h"
#include "ui/rewards/chests/chest_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "webapi/chest_requests.h"

using namespace kit;

namespace {

void AddContents(Site board, Vec2 place, const std::string& title, int chest, int tier, bool own) {
  const ChestRewardRuleset& chests = Rules().ChestRewardRuleset;
  auto panel = AddPanel(board, FromTop(place, {own ? 292.0f : 272, own ? 500.0f : 470}),
                        own ? Framed(Rgb(0xFFD468), Rgb(0xB86A24), {22, 6}, 5) : Well(Rgb(0x4E3229), 20));
  AddText(panel, FromTop({0, 36}, {240, 40}), title, Title(28, own ? tint::Cream : tint::Muted));
  const float size = own ? 230 : 180;
  AddChest(panel, FromTop({0, 160}, {size, size * 0.92f}), chest);
  // Shows its guaranteed contents.
  AddKnob(board, FromTop(place + Vec2{own ? 104.0f : 94, own ? -208.0f : -196}, {64, 64}), "Sign Info")
      ->Does([chest, tier] {
        Tell(&UnlockChestPopup::Show,
             UnlockChestPopup::Chest{.name = Localised("Champion_Name"), .id = chest, .tier = tier});
      });
  float up = 190;
  const auto holds = [&](const char* token, const std::string& text) {
    if (text.empty()) return;
    AddAmount(panel, FromBottom({0, up}, {214, 48}), token, text);
    // The rows sit at 190, 124 and 58 from the bottom. An empty text returns before this step and
    // so leaves no gap: without cards, coins take 190 and gems 124.
    up -= 66;
  };
  holds("Cards", chests.PotentialCardStringForChest(chest, tier));
  holds("Coin", chests.PotentialCoinStringForChest(chest, tier));
  holds("Gem", chests.PotentialGemStringForChest(chest, tier));
}

Ref<Popup> BuildChampionChest(Site at, const Ref<ChampionChestUI>& self) {
  const MetaRuleset& rules = Rules();
  const Player& player = Mine();
  const ChestRewardRuleset& chests = rules.ChestRewardRuleset;
  const int id = player.CurrentChampionChestRarity(rules), bump = player.ChampionChestRarityBump;
  // A next size needs both a threshold for the present bump and a chest with the following id.
  // With three thresholds, bumps 0 to 2 can have one and bump 3 cannot. This also guards the index
  // into the thresholds further down.
  const bool next = size_t(bump) < chests.ChampionUpgradePointsRequired.size() && chests.GetChestById(id + 1);
  auto popup = AddPopup(at, {.title = Localised("Champion_Name"), .size = {660, next ? 860.0f : 760}});
  CloseWhen(*popup, RulesChange());
  const int tier = player.PlayerProgress.Tier;
  // If the rules have no chest with this id, its panel is left out, but the button stays.
  if (chests.GetChestById(id)) AddContents(popup, {next ? -150.0f : 0, 320}, Localised("YourChest"), id, tier, true);
  if (next) {
    AddContents(popup, {152, 320}, Localised("NextChest"), id + 1, tier, false);
    auto way = AddDisc(popup, FromTop({6, 320}, {64, 64}), "", tint::Blue, tint::BlueDeep);
    AddArrow(way, Middle({2, 0}, {24, 24}), 0);
    AddPicture(popup, FromTop({-262, 622}, {60, 60}), Token("Armour"));
    AddMeter(popup, FromTop({30, 622}, {500, 46}), float(player.ChampionChestPoints),
             float(chests.ChampionUpgradePointsRequired[size_t(bump)]));
    AddText(popup, FromTop({0, 672}, {560, 34}), Localised("ChampionChestGrows"), Words(22, tint::Muted));
  }
  AddButton(popup, FromBottom({0, 100}, {560, 108}), Localised("OpenChest"), Press::Call)->Does([self] {
    self->OnOpenNowPress();
  });
  return popup;
}

}  // namespace

void ChampionChestUI::WhenCreated() {
  handler = object.AddComponent<PopupHandler>();
  handler->board = [self = Ref<ChampionChestUI>(*this)](Site at) { return BuildChampionChest(at, self); };
}

void ChampionChestUI::OnOpenNowPress() {
  OpenChampionChestWebRequest::Send({});
  // Does not wait for the reply.
  Hide();
}
