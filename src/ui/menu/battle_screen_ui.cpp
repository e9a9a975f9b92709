/*
 * Draws the player's home page from the session and turns taps on it into server requests, popups
 * or a battle. RefreshUI redraws the page whenever the session reports a change, and EachFrame
 * renews once a second what depends on the clock. Most tap handlers check the player's current
 * state first, then send a request without altering the player data themselves, so the new state
 * appears through a later refresh. The way into battle runs from TryStartBattle through Fight,
 * with an optional rune choice, to GoIntoBattle, which waits for the swords before it loads
 * anything.
 */
#include "ui/menu/battle_screen_ui.h"

#include <algorithm>

#include "app/game_master.h"
#include "app/loading_ui.h"
#include "app/panels/options_ui.h"
#include "app/panels/purchase_popups.h"
#include "app/parts/info_popup_ui.h"
#include "app/player_model_coordinator.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/log.h"
#include "core/texts.h"
#include "replies/player_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/people/profile.h"
#include "ui/collection/cards/card_of_the_day_ui.h"
#include "ui/kit/emblems.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"
#include "ui/menu/battle_transition_ui.h"
#include "ui/menu/boards/leaderboard_ui.h"
#include "ui/menu/callout.h"
#include "ui/menu/header_stat_animation_ui.h"
#include "ui/menu/news/news_ui.h"
#include "ui/rewards/chests/champion_chest_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "ui/rewards/tiers/tier_ui.h"
#include "webapi/card_requests.h"
#include "webapi/chest_requests.h"

// Holds the number of the last tier whose callout was dismissed, not a yes or no. ShowTierUI
// writes it and AnnounceNextTier compares with it.
static constexpr const char* TierSeen = "NextTierSeen";

// ---- Drawing

void BattleScreenUI::WhenCreated() {
  Listen(Session::Now()->changed, &BattleScreenUI::RefreshUI);
  newsFeed = object.AddComponent<NewsFeed>();
  // The index is captured by value, because the handler runs long after the loop variable is gone.
  for (size_t i = 0; i < parts.chests.size(); ++i)
    Listen(parts.chests[i]->clicked, [this, i] { StartOpenChest(int(i)); });
}

// The fastest chest, to suggest that it is started first. -1 if one is being unlocked already, or if there is none.
int BattleScreenUI::ChestToSuggest() const {
  const auto& chests = Session::Now()->Seen().PlayerProgress.CurrentChests;
  int quickest = -1;
  for (int i = 0; i < int(chests.size()); ++i) {
    if (!chests[size_t(i)]) continue;
    // Ends the search even if an earlier slot has already been picked. The flag can still be set
    // on a chest whose time is up, which is why StartOpenChest also tests IsUnlocked.
    if (chests[size_t(i)]->IsUnlocking) return -1;
    const Session& session = *Session::Now();
    // The comparison is strict, so the lower slot wins a tie: with 3 h, 1 h and 1 h left in slots
    // 0 to 2, slot 1 is suggested.
    if (quickest < 0 || session.TimeToOpenChestSlot(i) < session.TimeToOpenChestSlot(quickest)) quickest = i;
  }
  return quickest;
}

// Shown until the player has started a chest outside the tutorial, and whenever the next victory would win no chest.
void BattleScreenUI::ExplainChests(int suggested) {
  constexpr const char* Known = "HasStartedChest";
  const Session& session = *Session::Now();
  const bool alone = session.guide.active == Tutorial::None;
  // Drawing also does the remembering here: the first refresh that sees an unlocking chest outside
  // the tutorial stores the flag, however that chest was started.
  for (const std::optional<::ChestSlot>& chest : Mine().PlayerProgress.CurrentChests)
    if (alone && chest && chest->IsUnlocking) session.TheStore().Set(Known, 1);
  const bool matters = session.TheStore().GetInt(Known) == 0 || Mine().EmptyChestSlots() == 0;
  const bool shown = alone && suggested >= 0 && matters;
  parts.startsChest->SetActive(shown);
  PlaceWordsOverChest(suggested);
}

// Called every second, because the available room depends on the shape of the window.
void BattleScreenUI::PlaceWordsOverChest(int suggested) {
  Rect& words = *parts.startsChest;
  // Without a suggestion the index is -1, which must not reach the array below.
  if (!words.Active() || suggested < 0) return;
  const Rect &room = *words.ParentRect(), &chest = parts.chests[size_t(suggested)]->rect;
  // How far the words may move from the middle and still fit: in a room 600 wide, words 400 wide
  // get 100 to either side. The lower bound of 0 keeps the limits of the clamp in order when the
  // words are wider than the room, since std::clamp is undefined with crossed limits.
  const float side = std::max((room.size.x - words.size.x) / 2, 0.0f);
  words.position.x = std::clamp(room.FromScreen(chest.ScreenMiddle()).x, -side, side);
}

// Shown when the next tier is about one victory away and has new cards, until the player opens the tier page.
void BattleScreenUI::AnnounceNextTier() {
  constexpr int Victory = 30;
  const MetaRuleset& rules = Rules();
  const PlayerProgress& has = Session::Now()->Seen().PlayerProgress;
  const int next = has.HighestTier + 1;
  // Null when the rules have no such tier, so at the top of the road nothing is announced.
  // Otherwise a tier that begins at 400 is near from 370 points on.
  const int* begins = EntryAt(rules.TierRules, next);
  const auto brings = [next, now = Session::Now()->ClientTimeUTC()](const MetaCardRule& card) {
    return card.AvailableTier == next && card.ReleaseDate <= now;
  };
  // Reads whether the chest callout is up, so that the two never compete for attention.
  // ExplainChests must therefore have run first, as it does in RefreshUI.
  const bool near = !parts.startsChest->Active() && begins && *begins - has.VictoryPoints <= Victory &&
                    Session::Now()->guide.active == Tutorial::None &&
                    Session::Now()->TheStore().GetInt(TierSeen) < next && std::ranges::any_of(rules.Cards, brings);
  // The old callout goes before the new one is made, so repeated calls neither stack callouts nor
  // leave one that no longer applies.
  parts.nextTier->DestroyChildren();
  if (near)
    parts.nextTier->Make([&](Site at) {
      // Tiers are numbered from zero in the data but from one for the player: tier 3 is announced
      // as 4.
      AddCallout(at, {.anchor = Anchor::Right, .pivot = Pivot::Right}, Localised("NearTier", next + 1));
    });
}

// Draws the whole page anew and may be called at any time. Chests and rune points come from
// Seen(), while kingdoms, tier and free chests come from Mine(); keep each part on its own source.
// The order matters where one step reads what another has set, as with the two callouts.
void BattleScreenUI::RefreshUI() {
  const Player& player = Mine();
  const PlayerProgress& has = player.PlayerProgress;
  const Player& seen = Session::Now()->Seen();
  const auto& chests = seen.PlayerProgress.CurrentChests;
  const int suggested = ChestToSuggest();
  // The layout has a fixed number of slots. Those beyond the end of the player's list are drawn as
  // empty.
  for (size_t i = 0; i < parts.chests.size(); ++i)
    parts.chests[i]->suggested = int(i) == suggested,
    parts.chests[i]->Initialize(i < chests.size() ? chests[i] : std::nullopt, int(i));
  ExplainChests(suggested);
  AnnounceNextTier();
  ShowKingdom(int(player.CurrentKingdom));
  for (const Ref<kit::PushButton>& arrow : parts.kingdomButtons) arrow->interactable = has.AwardedKingdoms.size() > 1;
  parts.tier->picture = kit::TierPicture(has.Tier);
  ShowChampionChest();
  parts.runePoints->value = seen.RunePoints();
  const auto& info = Session::Now()->cardOfTheDayInfo;
  info ? CardOfTheDayRefreshed(*info) : parts.cotdCard->object.SetActive(false);
  // A default date means that no free chest is due. With two waiting, the button takes taps, its
  // badge shows 2 and the countdown is hidden. With none waiting but one due, the button is shown
  // without taking taps, and the countdown runs. With neither, the button disappears.
  const bool waits = player.FreeChestCount > 0, comes = player.NextFreeChest != DateTime();
  parts.freeChest->object.SetActive(waits || comes);
  parts.freeChest->interactable = waits;
  parts.freeChest->badge->count = player.FreeChestCount;
  // The parent is switched rather than the label, so whatever surrounds the time goes with it.
  parts.freeChestTimeLeft->rect.ParentRect()->SetActive(comes && !waits);
  ShowClan();
}

void BattleScreenUI::ShowClan() {
  // Null for a player without a clan; the name, emblem and width of the sign each have a form for
  // that.
  const Clan* clan = Session::Now()->playerClan.get();
  kit::SetName(*parts.playerClanName, clan ? clan->Name : Localised("No Clan"));
  parts.clanEmblem->picture = kit::EmblemPicture(SpriteManager::ClanArt(clan));
  parts.clanSign->size.x = clan ? 310 : 216;
}

void BattleScreenUI::ResetUI() { parts.kingdomBonusUI->Retract(); }

void BattleScreenUI::EachFrame() {
  // Lets the rest run about once a second, on unscaled time so that a slowed or paused game does
  // not hold it up. The first frame passes, as nextSecond starts at 0.
  if (Time().unscaled < nextSecond) return;
  nextSecond = Time().unscaled + 1;
  PlaceWordsOverChest(ChestToSuggest());
  if (!CardOfTheDay::Open()) parts.cotdCard->object.SetActive(false);  // its day has ended
  parts.newsNotif->count = newsFeed->HasUnread() || Inbox::HasUnread() ? -1 : 0;
  parts.supportNotif->count = OptionsUI::Now()->SupportMessages() > 0 ? -1 : 0;
  const DateTime now = Session::Now()->ClientTimeUTC();
  // One side says "available" and the other "rests", so equality means that the drawing is out of
  // date. Drawn as available (true) while the chest now rests (true) calls for a redraw; true
  // against false does not.
  if (championChestAvailableDisplayed == Session::Now()->Seen().ChampionChestRests(now)) ShowChampionChest();
  parts.championChestTimeLeft->SetText(UIStringUtils::TimeStringForSeconds(Mine().NextChampionChest - now, true, true));
  WaitForFreeChest();
}

// ---- Into battle

void BattleScreenUI::TryStartBattle() {
  // Kept as one callable, since it either runs at once or is handed to the warning popup, which
  // may call it much later.
  const auto fight = WhileAlive([this] {
    Fight(BattleKind::Relay, parts.battleButton->rect, Mine().PlayerProgress.Level >= Rules().RuneUnlockLevel);
  });
  if (Mine().EmptyChestSlots() > 0 || !Rules().ShowChestFullWarning) return fight();
  // With all slots full, ChestToSuggest gives -1 only if a chest is being unlocked, so the
  // comparison tells the popup whether none is.
  kit::OpenPopup(engine, BuildChestSlotsFull, ChestToSuggest() >= 0, fight);
}

// Every way into battle passes these checks. While a load is running or the game is not ready to
// join, the tap is dropped without a message, so a double tap cannot start two battles.
void BattleScreenUI::Fight(BattleKind kind, const Ref<Rect>& button, bool withRune) {
  const GameMaster& root = *GameMaster::Now();
  if (!IBattleSetup::Now()) return kit::Say(engine, Localised("ComingSoon"));
  if (root.loadInProgress || !root.ReadyToJoinBattle()) return;
  IRuneSelectionUI* runes = IRuneSelectionUI::Now();
  Session::Now()->selectedRuneId = 0;  // one may be left from a duel that never took place
  if (!runes || !withRune) return void(Start(GoIntoBattle(kind, button, false)));
  // The choice of a rune may take any length of time, in which the button can vanish. It is tested
  // again before use, because the swords start from its position.
  runes->Show(kind, WhileAlive([this, kind, button] {
                if (button) Start(GoIntoBattle(kind, button, true));
              }));
  runes->HideWhen([button] { return !button || !button->ActiveInScene(); });  // its challenge has changed or is over
}

// The button is taken by value: the routine is suspended during the animation and would outlive a
// reference to the caller's variable.
Routine BattleScreenUI::GoIntoBattle(BattleKind kind, Ref<Rect> button, bool fromRuneUI) {
  if (BattleTransitionUI* swords = BattleTransitionUI::Now())
    co_await RealSeconds(swords->TransitionToLoading(button->ScreenPosition(), fromRuneUI));
  GameMaster& root = *GameMaster::Now();
  // Asked only after the wait, so a press of the back key during the animation counts. The
  // tutorial comes first, and its match starts whether or not back was pressed.
  if (Session::Now()->guide.active == Tutorial::TutorialSecondMatch) {
    root.PlayTutorial(1);
  } else if (LoadingUI::Now()->backButtonHit) {  // a search could find a waiting opponent before it is cancelled
    LoadingUI::Now()->CloseUI();
  } else {
    root.LoadBattleRelayScene(kind);
  }
}

// ---- Chests

// Chests take no tap while a reply is awaited, since it may change them.
void BattleScreenUI::StartOpenChest(int chestIndex) {
  if (GameMaster::Now()->WaitsForServer()) return;
  const Session& session = *Session::Now();
  const auto& chests = session.player->PlayerProgress.CurrentChests;
  if (size_t(chestIndex) >= chests.size() || !chests[size_t(chestIndex)])
    return kit::Say(engine, Localised("ChestSlotInfo"));
  const ::ChestSlot& chest = *chests[size_t(chestIndex)];
  const MetaRuleset& rules = Rules();
  const DateTime now = session.ClientTimeUTC();
  const bool withdrawn = !rules.GetChestById(chest.Rarity);  // the server says so, and frees its slot
  // A chest that is ready needs no popup. The false says that no gems are to be spent;
  // OpenChestWithGems passes true.
  if (withdrawn || chest.IsUnlocked(rules, *session.player, now))
    return OpenChestWebRequest::Send(chestIndex, false, {});

  // Captures nothing and reads the session on each call, because the popup goes on using it after
  // the references of this method are gone.
  const auto anyUnlocks = [] {
    return std::ranges::any_of(Mine().PlayerProgress.CurrentChests, [](const std::optional<::ChestSlot>& other) {
      return other && other->IsUnlocking && !other->IsUnlocked(Rules(), Mine(), Session::Now()->ClientTimeUTC());
    });
  };
  const bool unlocking = anyUnlocks();
  // True once the popup no longer fits the slot: the chest has gone, one with another id has taken
  // its place, or unlocking has begun or ended somewhere. If nothing was unlocking when the popup
  // opened and another chest is started meanwhile, anyUnlocks() turns true, differs from the
  // stored false, and the popup is outdated.
  const auto outdated = [=, id = chest.Rarity] {
    const auto* slot = EntryAt(Mine().PlayerProgress.CurrentChests, chestIndex);
    return !slot || !*slot || (*slot)->Rarity != id || anyUnlocks() != unlocking;
  };
  const int tier = rules.IsPrestigeChest(chest.Rarity) ? UnlockChestPopup::GetPrestigeTierByChestId(chest.Rarity, rules)
                                                       : chest.Tier;
  // The callbacks hold just the slot index and look the chest up again when called. The gem price
  // is the one at opening, so OpenChestNow works it out afresh before anything is spent.
  Tell(&UnlockChestPopup::Show,
       UnlockChestPopup::Chest{.name = SpriteManager::ChestName(chest.Rarity),
                               .id = chest.Rarity,
                               .tier = tier,
                               .gemsToOpen = chest.GemsToOpen(rules, *session.player, now),
                               .somethingUnlocking = unlocking,
                               .unlockable = true,
                               .startOpen = [chestIndex] { StartUnlockChestWebRequest::Send(chestIndex, {}); },
                               .openNow = WhileAlive([this, chestIndex] { OpenChestNow(chestIndex); }),
                               .timeLeft = [chestIndex] { return Session::Now()->TimeToOpenChestSlot(chestIndex); },
                               .outdated = outdated});
}

void BattleScreenUI::OpenChestNow(int chestIndex) {
  const Player& player = Mine();
  const auto& chest = player.PlayerProgress.CurrentChests[size_t(chestIndex)];
  if (!chest) return;
  const int price = chest->GemsToOpen(Rules(), player, Session::Now()->ClientTimeUTC());
  // With a price of 12 and 10 gems, the popup is told that 2 are missing. The chest popup is not
  // hidden in that case, only after a request to open.
  if (const int missing = price - player.PlayerProgress.Gems; missing > 0)
    return void(kit::OpenPopup(engine, BuildNoGems, missing));
  OpenChestWithGems(chestIndex);
  Tell(&UnlockChestPopup::Hide);
}

void BattleScreenUI::OpenChestWithGems(int chestIndex) {
  // If the time has run out since the price was shown, nothing is sent, so no gems go on a chest
  // that is ready by itself.
  if (Session::Now()->TimeToOpenChestSlot(chestIndex).ticks > 0) OpenChestWebRequest::Send(chestIndex, true, {});
}

// ---- The champion's chest

void BattleScreenUI::ShowChampionChest() {
  const Player& player = Session::Now()->Seen();
  const ChestRewardRuleset& chests = Rules().ChestRewardRuleset;
  const int bump = player.ChampionChestRarityBump;
  // Past the last upgrade there is nothing left to collect for, so the meter is drawn full. With
  // three entries in the list, that holds from a bump of 3 on.
  const bool beyond = size_t(bump) >= chests.ChampionUpgradePointsRequired.size();
  parts.championProgress->need = float(chests.ChampionPointsNeeded(bump));
  parts.championProgress->have = beyond ? parts.championProgress->need : float(player.ChampionChestPoints);

  const bool available = !player.ChampionChestRests(Session::Now()->ClientTimeUTC());
  // Remembers what was drawn, for the comparison in EachFrame that notices when the chest starts
  // or stops resting.
  championChestAvailableDisplayed = available;
  parts.championPlate->picture = available ? kit::Framed(kit::Rgb(0xFFD468), kit::Rgb(0xD98A2A), {18, 5}, 4)
                                           : kit::Framed(kit::tint::Wood, kit::tint::WoodDark, {18, 5, false, 6}, 3);
  parts.championChest->Show(player.CurrentChampionChestRarity(Rules()));
  for (Rect* meter : {&parts.championProgress->rect, &*parts.championChestShield}) meter->SetActive(available);
  parts.championChestTimeLeft->object.SetActive(!available);
}

void BattleScreenUI::OpenFreeChestButtonClick() {
  if (Mine().FreeChestCount > 0) OpenFreeChestWebRequest::Send({});
}

// The server is asked for it at once, not only by the next ping.
void BattleScreenUI::WaitForFreeChest() {
  const Player& player = Mine();
  const TimeSpan left = player.NextFreeChest - Session::Now()->ClientTimeUTC();
  parts.freeChestTimeLeft->SetText(UIStringUtils::TimeStringForSeconds(std::max(left, TimeSpan{0}), true, true));
  constexpr TimeSpan ClocksDiffer{TimeSpan::Second};
  // Waits until a full second after the due time, in case this clock runs ahead of the server's:
  // half a second late, -0.5 + 1 is still above zero and nothing is asked.
  if (left + ClocksDiffer > TimeSpan{0} || player.FreeChestCount > 0 || player.NextFreeChest == DateTime()) return;
  // Storing the due time limits this to one request for each due time, although the method runs
  // every second. A new due time differs from the stored one and allows the next request.
  if (std::exchange(freeChestAskedFor, player.NextFreeChest) != player.NextFreeChest)
    ProcessFreeChestsWebRequest::Send();
}

void BattleScreenUI::TellWhenFreeChestComes() {
  const TimeSpan left = Mine().NextFreeChest - Session::Now()->ClientTimeUTC();
  if (left.ticks > 0)
    kit::Say(engine, Localised("FreeChestComes", UIStringUtils::TimeStringForSeconds(left, false, true)));
}

void BattleScreenUI::OpenChampionChestButtonClick() {
  if (GameMaster::Now()->WaitsForServer()) return;
  if (Mine().ChampionChestRests(Session::Now()->ClientTimeUTC()))
    return kit::Say(engine, Localised("ChampionChestRests",
                                      UIStringUtils::TimeStringForSeconds(
                                          Mine().NextChampionChest - Session::Now()->ClientTimeUTC(), false, true)));
  Tell(&ChampionChestUI::Show);
}

// ---- Kingdoms

void BattleScreenUI::ShowKingdom(int kingdomId) {
  std::vector<int> awarded;
  for (const KingdomId kingdom : Mine().PlayerProgress.AwardedKingdoms) awarded.push_back(int(kingdom));
  parts.table->Show(kingdomId, awarded);
  parts.kingdomName->SetText(SpriteManager::KingdomName(kingdomId));
  // A kingdom without a known benefit must not stop the page: an exception leaving here would cut
  // RefreshUI short and leave everything after the kingdom undrawn.
  try {
    parts.kingdomBenefit->SetText(UIStringUtils::KingdomBenefit(*Session::Now()->battleRuleset, kingdomId));
  } catch (const std::exception& problem) {  // newer than this client
    parts.kingdomBenefit->SetText("");
    LogWarning(problem.what());
  }
}

void BattleScreenUI::ExplainKingdoms() {
  if (Mine().PlayerProgress.AwardedKingdoms.size() < 2) kit::Say(engine, Localised("UnlockMoreKingdomsWarning"));
}

void BattleScreenUI::ChangeKingdom(bool changeForward) {
  const auto& awarded = Mine().PlayerProgress.AwardedKingdoms;
  const int count = int(awarded.size());
  if (count < 2) return ExplainKingdoms();
  const auto now = std::ranges::find(awarded, Mine().CurrentKingdom);
  // If the current kingdom is not among the awarded ones, counting starts from the first.
  const int at = now == awarded.end() ? 0 : int(now - awarded.begin());
  // Adding count - 1 steps back by one without going negative. With three kingdoms, back from 0
  // gives (0 + 2) % 3 = 2, and forward from 2 gives (2 + 1) % 3 = 0.
  const int next = int(awarded[size_t((at + (changeForward ? 1 : count - 1)) % count)]);
  // Drawn before the request is sent, so the tap is answered at once. The next refresh draws
  // whatever kingdom the player data holds.
  ShowKingdom(next);
  parts.kingdomBonusUI->Open();
  Play(PunchScale(parts.kingdomName->rect, 0.1f, 0.3, 1, 0).RealTime());
  SetKingdomWebRequest::Send(next, {});
}

// ---- Card of the day, runes

void BattleScreenUI::CardOfTheDayRefreshed(const CardOfTheDayPayload& payload) {
  // The session may still hold the card after its day, so having the payload is not enough to show
  // it.
  const bool shown = CardOfTheDay::Open();
  parts.cotdCard->object.SetActive(shown);
  if (!shown) return;
  parts.cotdCard->Show(SpriteManager::CardOf(payload.CardOfTheDay));
  parts.cotdCard->state = {.boost = Session::Now()->battleRuleset->MatchRuleset.CardOfTheDayLevelBoost,
                           .note = Localised("CardOfTheDay")};
}

void BattleScreenUI::OnCardOfTheDayPress() { CardOfTheDay::Show(engine); }

void BattleScreenUI::OnRuneSelectionPress() {
  const int level = Rules().RuneUnlockLevel;
  if (Mine().PlayerProgress.Level < level) return kit::Say(engine, Localised("UnlockRunes", level + 1));
  // No battle follows from here, hence no kind and no callback; Fight passes both.
  Tell(&IRuneSelectionUI::Show, BattleKind::None, nullptr);
}

// ---- Links to other screens

void BattleScreenUI::OpenClan() { Tell(&IMainMenu::ScrollToPage, kit::Tab::Clan); }
void BattleScreenUI::OpenMyProfile() {
  PlayerProfile profile = Session::Now()->GetPlayerProfile();
  // The clan's look is copied from the session's clan into this copy of the profile, so that the
  // popup can draw the emblem.
  if (const Clan* clan = Session::Now()->playerClan.get())
    profile.ClanBackground = clan->Background, profile.ClanBorder = clan->Border, profile.ClanIcon = clan->Icon;
  const HeaderStatAnimationUI* header = HeaderStatAnimationUI::Now();
  kit::OpenPopup(engine, BuildOwnProfile, profile, header ? header->XpText() : "");
}
void BattleScreenUI::OpenReplays(const ReplayPlace& place) {
  // The browser reports the place from which a replay is watched. It is kept until
  // ComeBackFromReplay takes it out, so the browser reopens once and not on every later return.
  kit::OpenPopup(engine, BuildReplayBrowser, place,
                 WhileAlive([this](const ReplayPlace& from) { watchesFrom = from; }));
}
void BattleScreenUI::ComeBackFromReplay() {
  if (const auto from = std::exchange(watchesFrom, {})) OpenReplays(*from);
}
void BattleScreenUI::OpenLeaderboard() { kit::OpenPopup(engine, BuildLeaderboard); }
void BattleScreenUI::ShowTierUI() {
  // Must be stored before AnnounceNextTier reads it, or the callout would stay. With highest tier
  // 3 it stores 4, which silences tier 4; once tier 4 is reached, 5 is above the stored 4 and can
  // be announced.
  Session::Now()->TheStore().Set(TierSeen, Mine().PlayerProgress.HighestTier + 1);
  AnnounceNextTier();
  kit::OpenPopup(engine, BuildTierRoad, std::nullopt);
}
void BattleScreenUI::ShowNewsUI() { kit::OpenPopup(engine, BuildNews, newsFeed); }

// A new chest takes the first free slot.
VictoryRewardUI::Landing BattleScreenUI::Landing() const {
  const auto& chests = Session::Now()->Seen().PlayerProgress.CurrentChests;
  // Without a free slot the search ends at the size of the list, and the check below then gives an
  // empty Ref instead of a slot. For chest, free, chest the place is 1.
  const size_t place = size_t(std::find(chests.begin(), chests.end(), std::nullopt) - chests.begin());
  return {.shields = parts.championChestShield,
          .runePoints = parts.runePointIcon,
          .chest = place < std::min(chests.size(), parts.chests.size()) ? parts.chests[place]->parts.chestParent
                                                                        : Ref<Rect>(),
          .gold = parts.battleButton->rect};
}
