/*
 * Keeps the one card sheet in step with the player's data and carries out its buttons. Opening it
 * or a change in the session runs FillOut, which collects everything to be shown in `sheet`, and
 * then Dress, which throws the old parts away, builds new ones from `sheet` alone and connects
 * their buttons. The popup's handler calls Build when it needs the board, so `sheet` must be
 * filled before the popup is shown. Upgrades are sent as requests, and their result comes back
 * through the session.
 */
#include "ui/collection/cards/info_panel_ui.h"

#include <algorithm>

#include "app/client_settings.h"
#include "app/panels/purchase_popups.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "catalogue/catalogue.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/crafting_ui.h"
#include "ui/collection/cards/level_celebrations.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/popup_frame.h"
#include "webapi/card_requests.h"
#include "webapi/image_cache.h"

// The first part that the key contains decides.
std::string InfoPanelUI::FindInfoSprite(std::string_view key) {
  // Parts without their first letter match both spellings, as "amage" does "Damage" and "damage".
  // Special parts must stand before general ones: "damageTaken" gets the armour only because it
  // comes before "amage", and "healWindupDuration" gets the heart, not the hourglass.
  static constexpr struct {
    std::string_view part, token;
  } signs[] = {{"Building", "Woodlands castle"},
               {"Titan", "TolvarkGolem"},
               {"heal", "Heart"},
               {"Heal", "Heart"},
               {"hpPercent", "Heart"},
               {"freeze", "Ice"},
               {"Duration", "Hourglass"},
               {"Milliseconds", "Hourglass"},
               {"Delay", "Hourglass"},
               {"lifetime", "Hourglass"},
               {"damageTaken", "Armour"},
               {"rmor", "Armour"},
               {"peed", "Boot"},
               {"explosion", "Comet"},
               {"fireball", "Comet"},
               {"amage", "Swords"},
               {"adius", "Ring"},
               {"Width", "Ring"},
               {"Range", "Archer shot"},
               {"istance", "Archer shot"},
               {"Waves", "Archer shot"},
               {"missile", "Gyrocopter shot"},
               {"spawn", "Swordsman"},
               {"PerSpawn", "Swordsman"},
               {"Forks", "Bolt"},
               {"Chain", "Bolt"},
               {"Scale", "Mushrooms"},
               {"mana", "Mana drop"},
               {"Ticks", "Hourglass"}};
  for (const auto& sign : signs)
    if (key.find(sign.part) != key.npos) return std::string(sign.token);
  // A key that matches nothing still gets an icon, and the log tells which sign to add.
  LogError("Could not find sprite for key " + std::string(key));
  return "Cards";
}

void InfoPanelUI::Open(int cardId) {
  const Card* own = Mine().GetCardById(cardId);
  // A card that the player does not own opens at the lowest level, without progress.
  Open({cardId, own ? own->Level : 0}, own != nullptr);
}

void InfoPanelUI::WhenCreated() {
  handler = object.AddComponent<PopupHandler>();
  handler->board = [this](Site at) { return Build(at); };
  Session& session = *Session::Now();
  Listen(session.changed, &InfoPanelUI::RefreshUI);
  Listen(session.cardUpgraded, &InfoPanelUI::ShowUpgrade);
}

void InfoPanelUI::EachFrame() {
  // Set each frame because Dress replaces the button, and a new one would not know of a request
  // under way.
  if (parts.upgrade) parts.upgrade->busy = Session::Now()->cardLevelUpPending;
}

void InfoPanelUI::InitializeCardUI(const PublicCard& card, bool withProgress, bool boosted, bool withButtons) {
  if (!Rules().GetCardRule(card.CardId)) return kit::Say(engine, Localised("CardWithdrawn"));
  if (!Rules().IsCardPlayable(card.CardId)) return;
  // Compared before `theCard` is overwritten. If the same card is opened again, its film is kept
  // and not fetched a second time.
  const bool another = card.CardId != theCard.CardId;
  theCard = {card.CardId, std::clamp(card.Level, 0, SharedConstants::MaxCardLevel - 1)};
  showProgress = withProgress, forceShowBoosted = boosted, showButtons = withButtons;
  if (another) sheet.film = nullptr, videoURL.clear();
  FillOut();
  // Dress needs the ground that Build makes, so a closed sheet has to go through the handler.
  handler->IsDisplayed() ? Dress() : handler->Show();
}

void InfoPanelUI::RefreshUI() {
  if (!handler->IsDisplayed()) return;
  // The card can be withdrawn by new rules while its sheet is open. FillOut must not run for it.
  if (!Rules().IsCardPlayable(theCard.CardId)) return OnClosePress(), kit::Say(engine, Localised("CardWithdrawn"));
  const Card* card = Mine().GetCardById(theCard.CardId);
  if (card && showProgress) theCard.Level = card->Level;  // without progress it may belong to another player
  FillOut();
  Dress();
}

// ---- Content

void InfoPanelUI::FillOut() {
  const Session& session = *Session::Now();
  const MetaRuleset& rules = *session.metaRuleset;
  const Player& player = *session.player;
  const MetaCardRule& meta = *rules.GetCardRule(theCard.CardId);
  const Card* owned = player.GetCardById(theCard.CardId);

  // Starts from a fresh Sheet, so a button or cost of the previous card cannot linger. Only the
  // film is carried over, moved out before the old sheet is overwritten.
  sheet = {.card = &SpriteManager::CardOf(theCard.CardId),
           .state = SpriteManager::StateOf(player, theCard.CardId),
           .level = theCard.DisplayLevel(),
           .film = std::move(sheet.film)};
  if (forceShowBoosted) sheet.state.boost = session.battleRuleset->MatchRuleset.CardOfTheDayLevelBoost;
  // Without progress but with buttons, the card is shown to a player who may not have it yet, so
  // the sheet tells where it is found.
  if (!showProgress && showButtons && !owned)
    sheet.foundFrom = Localised("NewCardTierUnlock", UIStringUtils::TierName(meta.AvailableTier));
  if (!showProgress && !showButtons) sheet.state.found = kit::Found::Owned;  // belongs to another player
  // Upgrades are cleared unless the player's own card can still rise, even where the rules list a
  // next level.
  const bool grows = showProgress && theCard.DisplayLevel() < SharedConstants::MaxCardLevel;
  if (const CardRule* battle = session.battleRuleset->GetCardRule(theCard.CardId)) try {
      sheet.stats = InfoGenerator::GetCardStats(*session.battleRuleset, meta, *battle, theCard.Level);
      for (auto* rows : {&sheet.stats.stats, &sheet.stats.popupStats})
        for (StatDisplayDetail& row : *rows)
          if (!grows) row.upgrade.clear();
    } catch (const std::exception& problem) {  // the card is shown without its values
      // The rows are assigned only when all of them are made, so after an error there are none,
      // not half of them.
      LogError("card " + std::to_string(theCard.CardId) + ": " + problem.what());
    }
  // FetchFilm sets the address at once, so repeated refreshes start one fetch for each card
  // opened, even before the picture arrives.
  if (videoURL.empty() && !meta.VideoLink.empty()) FetchFilm(meta.VideoLink);
  if (!showProgress || !owned) return;

  sheet.progress = true;
  if (owned->IsMaxLevel()) sheet.state.complete = owned->ProgressBarDisplayText(rules);  // includes the copies
  const int next = owned->DisplayLevel() + 1;
  if (!owned->IsMaxLevel() && size_t(next) < rules.CardLevelsRule.size()) {
    sheet.experience = rules.CardLevelsRule[size_t(next)].XPForUpgrade;
    // The cost stays at -1 without buttons or at the last level, and then no upgrade button is
    // built. Copies never count as negative: of 20 needed, 13 leave 7 missing, and 25 leave 0.
    if (showButtons)
      sheet.upgradeCost = rules.GetNextCardUpgradeCost(theCard.CardId, next),
      sheet.copiesMissing = std::max(sheet.state.needed - sheet.state.copies, 0);
  }
  if (!showButtons) return;
  sheet.craft = rules.CraftingRules.CraftingEnabled;
  sheet.craftOpen = player.PlayerProgress.Level >= rules.CraftingRules.UnlockLevel;
  const IMainMenu* menu = IMainMenu::Now();
  // Offered only on the page of decks. The menu is tested first, since there may be none.
  sheet.use =
      menu && menu->currentTierPage == kit::Tab::Decks && !ChosenDeck().ContainsCard(theCard.CardId, meta.CardType);
}

Ref<kit::Popup> InfoPanelUI::Build(Site at) {
  // The height is provisional: Dress sets it from the parts it has built.
  auto popup = kit::AddPopup(at, {.size = {690, 1140}});
  board = popup;
  ground = popup.Add("Sheet", kit::All());
  popup->frame->parts = ground;
  Dress();
  return popup;
}

// The parts are destroyed and made anew, so every handler has to be connected here each time. A
// Ref to a part must not be expected to survive a refresh.
void InfoPanelUI::Dress() {
  ground->DestroyChildren();
  parts = ground->Make(BuildCardSheet, sheet);
  board->rect.SetHeight(parts.height);
  if (parts.upgrade) SellForGold(*parts.upgrade, WhileAlive([this](bool useGems) { UpgradeCard(useGems); }));
  if (parts.craft) {
    // A press and a refused press share one handler, which itself decides between crafting and the
    // notice.
    parts.craft->Does([this] { OnCraftPress(); });
    parts.craft->Listen(parts.craft->refused, [this] { OnCraftPress(); });  // tells from which level on
  }
  if (parts.use) parts.use->Does([this] { OnUsePress(); });
  if (parts.film) parts.film->Does([this] { VideoButtonPress(); });
  for (const Ref<Button>& row : parts.popupRows) row->Listen(row->clicked, [this] { ShowWarriorStatsPopup(); });
}

void InfoPanelUI::ShowWarriorStatsPopup() {
  // A unit without a name gets a blank title instead of a lookup of "_Name".
  const std::string name(UnitId::NameOf(sheet.stats.unitId));
  kit::OpenPopup(engine, BuildStats, name.empty() ? " " : Localised(name + "_Name"), sheet.stats.popupStats);
}

// ---- Upgrades

void InfoPanelUI::UpgradeCard(bool useGems) {
  const Session& session = *Session::Now();
  // One level-up at a time, of the player or of a card. A second press is logged and dropped.
  if (session.levelUpPending || session.cardLevelUpPending)
    return LogInfo(Format("upgrade ignored while another level-up is pending (player: {0}, card: {1})",
                          session.levelUpPending, session.cardLevelUpPending));
  // Remembered apart from `theCard`, because ShowUpgrade needs it when the result arrives.
  upgraded = theCard.CardId;
  LevelUpCardWebRequest::Send(upgraded, useGems, {});
}

// After the celebration the experience flies into the header.
void InfoPanelUI::ShowUpgrade(int xpEarned) {
  const CardLevelUpUI shown = kit::OpenPopup(engine, BuildCardLevelUp, upgraded, xpEarned);
  Listen(shown.celebration->closed, [xpEarned, star = shown.star] {
    // The star is where the flight begins, so it is hidden only after the event is raised.
    Session::Now()->gained.Raise({.xp = xpEarned, .from = star});
    if (star) star->SetActive(false);  // its number has left it, too
  });
}

// ---- Other buttons

void InfoPanelUI::OnUsePress() {
  const int card = theCard.CardId;
  OnClosePress();
  Tell(&DeckBuildingUI::OnUseButtonPress, card);
}

void InfoPanelUI::OnCraftPress() {
  const int level = Rules().CraftingRules.UnlockLevel;
  const Card* card = Mine().GetCardById(theCard.CardId);
  // Levels count from 0 but are shown from 1: an UnlockLevel of 4 is announced as 5. A card that
  // the player does not own gets the same notice.
  if (!sheet.craftOpen || !card) return kit::Say(engine, Localised("CantCraft", level + 1));
  kit::OpenPopup(engine, BuildCrafting, theCard.CardId);
}

void InfoPanelUI::VideoButtonPress() {
  // An address of another kind, or an empty one, does nothing.
  if (videoURL.starts_with("https://") || videoURL.starts_with("http://"))
    engine.Use<ClientSettings>().openAddress(videoURL);
}

void InfoPanelUI::FetchFilm(const std::string& link) {
  // Set before the fetch, because the callback compares its own copy of the link with this one to
  // drop a late picture. If the sheet is closed by then, the film waits in `sheet` for the next
  // opening.
  videoURL = link;
  ImageCache::FetchOfVideo(link, WhileAlive([this, link](PictureRef film) {
                             if (!film || link != videoURL) return;  // by now another card is shown
                             sheet.film = film;
                             if (handler->IsDisplayed()) Dress();
                           }));
}
