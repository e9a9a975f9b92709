/*
 * Builds the menu on its canvas and keeps it going from frame to frame. InitializeMenuUI connects
 * the session's signals to the header, popups and notices and builds the battle page; EachFrame
 * then adds the missing pages, runs AllIsBuilt once when they are complete, and from then on ends
 * in ShowWhatWaits. Gains enter through HandOut, which animates them or keeps them until the menu
 * is visible again. After a battle, OnMenuSceneActivated leads the rewards to the page they belong
 * to. The shared ScrollLocks stop the pages from turning, and two of them also hold back
 * celebrations.
 */
#include "ui/menu/main_menu_ui.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/game_master.h"
#include "app/panels/purchase_popups.h"
#include "app/parts/animated.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/social_manager.h"
#include "app/sound/audio_manager.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/clan_page.h"
#include "ui/collection/cards/card_of_the_day_ui.h"
#include "ui/collection/cards/card_release_popup.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/collection/cards/level_celebrations.h"
#include "ui/collection/decks/deck_building_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "ui/menu/battle_screen_ui.h"
#include "ui/menu/battle_transition_ui.h"
#include "ui/menu/clan_news.h"
#include "ui/menu/goals_reached.h"
#include "ui/menu/header_stat_animation_ui.h"
#include "ui/menu/page_news.h"
#include "ui/menu/season/season_ui.h"
#include "ui/menu/shop/shop_ui.h"
#include "ui/menu/shop/special_offers.h"
#include "ui/rewards/chests/champion_chest_ui.h"
#include "ui/rewards/chests/chest_popup_ui.h"
#include "ui/rewards/chests/unlock_chest_popup.h"
#include "ui/runes_challenges/challenges/challenges_ui.h"
#include "ui/runes_challenges/runes/rune_selection_ui.h"
#include "webapi/daily_requests.h"

using kit::Tab;

namespace {
constexpr int PageCount = 5;
constexpr double StartDelay = 1;  // seconds during which a touch that began on the splash screen does not turn pages
}  // namespace

// ---- Startup

// The visible page is built first, the others one per frame while the player looks at it.
Routine MainMenuUI::InitializeMenuUI() {
  Session& session = *Session::Now();
  session.loading.Raise(0.56f, "Main menu");
  const PlayerProgress& has = session.player->PlayerProgress;
  seenTier = has.Tier;
  // The pager starts with builders that do nothing, because BuildPage fills the pages later. The
  // card shows the stored level plus one: a stored 4 reads 5.
  menu = rect.Make(kit::BuildMenu,
                   kit::PlayerCard{.name = "",
                                   .face = SpriteManager::FaceOf(session.player->PublicProfileID),
                                   .level = has.Level + 1,
                                   .points = has.VictoryPoints},
                   currentTierPage, std::vector<std::function<void(Site)>>(PageCount, [](Site) {}));
  menu->mayGo = [this](Tab) { return !RefusedForFriendlyBattle(); };
  Listen(menu->pager->turned, &MainMenuUI::OnCanvasScrollComplete);
  headerUI = menu->header->object.AddComponent<HeaderStatAnimationUI>();
  headerUI->header = menu->header;
  Listen(menu->header->opensProfile, [this] { battleScreen->OpenMyProfile(); });
  // Each purse leads to its own part of the shop. ScrollToPage only starts the turn; EachFrame
  // hands scrollTo to the shop once the pager rests.
  for (const auto& [purse, part] : {std::pair{menu->header->gold, "GOLD"}, {menu->header->gems, "GEMS"}})
    Listen(purse->wantsMore, [this, part = part] { scrollTo = part, ScrollToPage(Tab::Shop); });
  // Missing gems open a popup of their own; for any other currency a line with the missing amount
  // and the currency's name is enough.
  Listen(engine.Use<kit::Purse>().lacks, [this](kit::Price missing) {
    if (missing.currency == kit::Currency::Gems) return void(kit::OpenPopup(engine, BuildNoGems, missing.amount));
    kit::Say(engine, Localised("MoreNeeded", kit::Grouped(missing.amount) + " " + kit::NameOf(missing.currency)));
  });
  Listen(session.lacksGems, [this] { kit::OpenPopup(engine, BuildNoGems, 0); });
  Listen(session.notices, [this](const std::string& text) { kit::Say(engine, text); });
  Listen(session.gained, &MainMenuUI::HandOut);
  Listen(session.changed, [this] { headerUI->RefreshHeaderStats(); });
  Listen(SocialManager::Now()->changed, [this] { headerUI->RefreshHeaderStats(); });
  infoPanel = object.AddComponent<InfoPanelUI>();
  object.AddComponent<UnlockChestPopup>();
  object.AddComponent<RuneSelectionUI>();
  object.AddComponent<ChampionChestUI>();
  chestPopup = object.AddComponent<ChestPopupUI>();
  if (!session.offlineMode) offers = object.AddComponent<SpecialOffers>();
  object.AddComponent<PageNews>(menu);
  arrivals = object.AddComponent<Arrivals>();
  arrivals->greetings = Greetings();
  SeasonReset::NoteFirstVisit();
  if (offers)
    Listen(offers->changed, [this] {  // an offer's picture may arrive late
      // While the first round of arrivals is unfinished, or something is on display, the change is
      // ignored here, so that an offer does not push itself in front of another greeting.
      if (arrivals->finishedFirstLoadSequence && arrivals->NothingShows() && OffersGreet()) offers->Greet();
    });
  object.AddComponent<GoalsReached>(headerUI, arrivals);
  object.AddComponent<ClanNews>(menu);
  object.AddComponent<CardReleasePopup>();
  // A change during the first round of arrivals does not set the flag. Only a later one makes
  // ShowWhatWaits queue the new card.
  Listen(session.cardOfTheDayChanged,
         [this](const CardOfTheDayPayload&) { cardOfTheDayWaits = arrivals->finishedFirstLoadSequence; });
  Listen(object.AddComponent<kit::BackKey>()->pressed, [this] { AskWhetherToClose(); });
  headerUI->RefreshHeaderStats();
  // The battle page is needed whichever page is visible: the header's profile button, challenge
  // fights and returning replays all go through battleScreen. If it is also the visible page, the
  // second call does nothing.
  BuildPage(Tab::Battle);
  BuildPage(currentTierPage);
  Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
  session.loading.Raise(0.99f, "Main menu");
  // Taken at the end, so that the StartDelay in EachFrame counts from the finished page and is not
  // used up by building it.
  startTime = Time().unscaled;
  co_return;
}

void MainMenuUI::BuildPage(Tab page) {
  // A page is built at most once, however often it is asked for. InitializeMenuUI, EachFrame and
  // BringHome can all ask for the same one.
  if (std::exchange(built[size_t(page)], true)) return;
  Rect& at = *menu->pager->pages[size_t(page)];
  switch (page) {
    case Tab::Battle:
      battleScreen = at.Make(BuildBattleScreen);
      return battleScreen->RefreshUI();
    case Tab::Shop:
      return void(shop = at.Make(BuildShop));
    case Tab::Decks:
      deckBuilder = at.Make(BuildDeckPage);
      return deckBuilder->Initialize();
    case Tab::Clan:
      clanPage = at.Make(BuildClanPage);
      return Listen(clanPage->previewsChest, [](int tier) {
        const int chest = Rules().GetChestIDByName("Clan");
        UnlockChestPopup::Now()->Show({.name = Localised("ClanChest"), .id = chest, .tier = tier});
      });
    case Tab::Challenges:
      challenges = at.Make(BuildChallenges);
      Listen(challenges->fights, [this](const Ref<Rect>& from, bool withRune) {
        battleScreen->Fight(BattleKind::Challenge, from, withRune);
      });
      return Listen(challenges->previewsChest, [](int chest, int tier) {
        Tell(&UnlockChestPopup::Show,
             UnlockChestPopup::Chest{.name = SpriteManager::ChestName(chest), .id = chest, .tier = tier});
      });
  }
}

// Runs once, in the frame after the last page was built. An activation that came before that was
// only noted in arrivedEarly, so its arrivals begin here.
void MainMenuUI::AllIsBuilt() {
  Start(PrepareCards());
  GetCardOfTheDayWebRequest::Send(true);
  Session::Now()->CheckForNewCards();
  if (arrivedEarly) arrivals->Begin(true);
  chestPopup->BringBack();
}

// The pictures on cards are prepared before they are first shown: the player's own at once, the others gradually, and
// never while the player is touching something. Otherwise the first visit to the decks would stutter.
Routine MainMenuUI::PrepareCards() {
  std::vector<int> cards;
  const Player& player = Mine();
  for (const Deck& deck : player.Decks)
    for (const std::vector<int>* part : {&deck.SpellCards, &deck.TroopCards})
      cards.insert(cards.end(), part->begin(), part->end());
  for (const Card& card : player.PlayerProgress.Cards) cards.push_back(card.CardId);
  // Cards before this index are in the player's decks or collection and follow each other after
  // 0.03 seconds, the rest after 0.13. All ids are copied before the first wait, so a later change
  // to the player does not disturb the loop.
  const size_t own = cards.size();
  for (const MetaCardRule& rule : Rules().Cards) cards.push_back(rule.CardId);
  const Ref<Image> film = menu->rect.Make([](Site at) {
    return kit::AddPicture(at, {.anchor = Anchor::BottomLeft, .size = {1, 1}}, {});  // under the footer
  });
  film->object.SetOrder(0);
  std::set<int> taken;
  for (size_t i = 0; i < cards.size(); ++i) {
    // A card can be in several decks, in the collection and in the rules. It is prepared at its
    // first place only, which also gives it the shorter wait if the player owns it.
    if (!taken.insert(cards[i]).second) continue;
    film->picture = kit::CardPicture(cards[i]);
    co_await RealSeconds(i < own ? 0.03 : 0.13);
    co_await Until([this] { return !engine.interface.pointer.down; });
  }
  film->object.Destroy();
}

void MainMenuUI::EachFrame() {
  if (!menu) return;
  // Set before Any() is read below, so that waiting for a friendly battle locks the pages in the
  // same frame.
  engine.Use<ScrollLocks>().Set(Session::Now()->waitingForFriendlyBattle, ScrollLock::FriendlyBattle);
  menu->pager->locked = Time().unscaled < startTime + StartDelay || engine.Use<ScrollLocks>().Any() ||
                        PlayerModelCoordinator::Now()->IsGuided() || Session::Now()->battle.oneTimeReward;
  currentTierPage = Tab(menu->pager->PageIndex());
  // One page per frame, in tab order. The return also keeps everything below from running too
  // early: ShowWhatWaits, for example, relies on the challenges page being there.
  for (int i = 0; i < PageCount; ++i)
    if (!built[size_t(i)]) return BuildPage(Tab(i));
  if (!std::exchange(complete, true)) AllIsBuilt();
  // A wish for a part of the shop is taken as soon as the pager rests, whichever page is visible
  // then. If the turn to the shop was refused, the wish is dropped and cannot scroll the shop on a
  // later visit.
  if (!menu->pager->Turning())
    if (const std::string part = std::exchange(scrollTo, ""); shop && !part.empty() && currentTierPage == Tab::Shop)
      shop->ScrollTo(part);
  ShowWhatWaits();
  if (engine.Use<ClientSettings>().DeveloperPressed('K')) AnnounceNewestCard();
}

// For testing (key K): announces the newest card again.
void MainMenuUI::AnnounceNewestCard() {
  // Pairs compare by release date first and by id second, so the higher id wins among cards
  // released at the same moment. An id of 0 means that no card was found.
  std::pair<DateTime, int> newest;
  for (const MetaCardRule& card : Rules().Cards)
    if (Rules().DoesCardDropInChest(card.CardId, Session::Now()->ClientTimeUTC()))
      newest = std::max(newest, {card.ReleaseDate, card.CardId});
  if (newest.second) Session::Now()->cardReleased.Raise(newest.second);
}

// ---- Navigation

bool MainMenuUI::RefusedForFriendlyBattle() {
  if (!Session::Now()->waitingForFriendlyBattle) return false;
  kit::Say(engine, Localised("FriendlyBattleWaitingError"));
  return true;
}

// Only starts the turn. Pages are reset when it has ended, in OnCanvasScrollComplete.
void MainMenuUI::ScrollToPage(Tab page) {
  if (RefusedForFriendlyBattle()) return;
  infoPanel->OnClosePress();
  menu->pager->TurnTo(int(page));
}

// Pages are reset when the player leaves them.
void MainMenuUI::OnCanvasScrollComplete(int page) {
  // lastPage changes only here, so it still names the page that was left although EachFrame has
  // already moved currentTierPage on. A swipe that ends where it began resets nothing.
  if (Tab(page) == lastPage) return;
  const Tab left = std::exchange(lastPage, Tab(page));
  if (deckBuilder && left == Tab::Decks) deckBuilder->ResetUI();
  if (battleScreen && left == Tab::Battle) battleScreen->ResetUI();
  if (clanPage && left == Tab::Clan) clanPage->GoBack();
  if (shop && left == Tab::Shop) shop->ResetUI();
  if (shop && lastPage == Tab::Shop) shop->OnScrollToComplete();
  infoPanel->OnClosePress();
}

void MainMenuUI::DoAppNavigation(std::string_view location) {
  // The branches below use the pages directly. Before all of them are built, or while the menu is
  // hidden, the location is therefore only stored.
  if (!complete || !rect.Active()) return void(Session::Now()->battle.leadsTo = location);  // after the battle
  const size_t colon = location.find(':');
  // Only the first colon separates: "SHOP:GOLD" gives "SHOP" and "GOLD", "SHOP" alone gives an
  // empty part, and "DECK:SPELLS:COMINGSOON" gives "DECK" and "SPELLS:COMINGSOON". Places with a
  // fixed name are compared as a whole.
  const std::string_view page = location.substr(0, colon),
                         part = colon == location.npos ? std::string_view() : location.substr(colon + 1);
  if (page == "SHOP" && (part.empty() || part == "CARDS" || part == "CHESTS" || part == "GOLD")) {
    scrollTo = part;
    ScrollToPage(Tab::Shop);
  } else if (location == "DECK") {
    ScrollToPage(Tab::Decks);
  } else if (location == "DECK:SPELLS:COMINGSOON" || location == "DECK:WARRIORS:COMINGSOON") {
    ScrollToPage(Tab::Decks);
    if (!deckBuilder) return;
    location == "DECK:WARRIORS:COMINGSOON" ? deckBuilder->ShowUnitScreen() : deckBuilder->ShowCardScreen();
    deckBuilder->AdjustScrollToComingSoon();
  } else if (location == "LEADERBOARDS") {
    ScrollToPage(Tab::Battle);
    battleScreen->OpenLeaderboard();
  } else if (location == "REPLAYS:FEATURED" || location == "REPLAYS:PLAYER") {
    ScrollToPage(Tab::Battle);
    battleScreen->OpenReplays({part == "PLAYER" ? ReplayPlace::Mine : ReplayPlace::Featured});
  } else if (page == "CARD") {
    // Text that is not a number becomes 0 and, like any other id, opens the panel only if the
    // rules call it playable.
    if (const int card = std::atoi(std::string(part).c_str()); Rules().IsCardPlayable(card)) InfoPanelUI::Open(card);
  } else if (location == "TRAINER") {
    deckBuilder->FightTrainer();
  } else if (location == "CLANS") {
    ScrollToPage(Tab::Clan);
  } else if (location == "CHALLENGES") {
    ScrollToPage(Tab::Challenges);
  }
}

void MainMenuUI::OnMenuSceneActivated(bool isFirstActivation) {
  if (!isFirstActivation) BringHome();
  if (Session::Now()->battle.kind == BattleKind::Replay) battleScreen->ComeBackFromReplay();
  if (!PlayerModelCoordinator::Now()->IsGuided()) SocialManager::Now()->OnMainMenuLoaded();
  if (complete) arrivals->Begin(isFirstActivation);
  arrivedEarly = !complete;
}

// Rewards of a battle land on the visible page. If nothing there waits for them, the battle is considered seen.
void MainMenuUI::BringHome() {
  // A battle that was rejoined after a restart also counts for its challenge.
  const ChallengeState &before = Session::Now()->Seen().ChallengeState, &now = Mine().ChallengeState;
  // The kind alone is not enough. If the player has last seen 2 wins and now has 3, the battle was
  // a challenge even if the session does not say so.
  const bool challenge =
      Session::Now()->battle.kind == BattleKind::Challenge || before.Wins != now.Wins || before.Losses != now.Losses;
  if (challenge) {
    // The menu may return before EachFrame has reached this page, and its Landing() is needed
    // below. If the page exists already, the call does nothing.
    BuildPage(Tab::Challenges);
    currentTierPage = Tab::Challenges;
    menu->pager->JumpTo(int(currentTierPage));
    challenges->ShowProgress();
  }
  VictoryRewardUI* rewards = VictoryRewardUI::Now();
  rewards && rewards->Shown() ? rewards->AnimateRewards(challenge ? challenges->Landing() : battleScreen->Landing())
                              : Session::Now()->BattleIsSeen();
}

// What the player has won, or must answer, is held until the battle's own rewards have landed.
void MainMenuUI::SetShown(bool shown) {
  if (!shown) {
    kit::ClosePopups(engine);
    Tell(&IRuneSelectionUI::Hide);
    headerUI->LowerMedal();
    // Held only after the open ones have been closed. ShowWhatWaits lets popups through again, in
    // the first frame without the VictoryReward lock.
    kit::HoldPopups(engine, true);
  }
  // HandOut asks for this state: while the menu is inactive, gains are collected in
  // gainsDuringBattle.
  rect.SetActive(shown);
  if (shown) Tell(&AudioManager::PlayNewMusic, "mainMenuMusic");
}

void MainMenuUI::AskWhetherToClose() {
  if (PlayerModelCoordinator::Now()->IsGuided() || BattleTransitionUI::Now()->Shown()) return;
  InfoPopupUI::Now()->ShowInfo({.info = Localised("Close_Application_Message"),
                                .title = Localised("Close_Application_Title"),
                                .primary = {Localised("Yes"), [] { GameMaster::Now()->CloseApp(); }},
                                .secondary = {Localised("No")}});
}

// ---- Gains

// Currencies fly into the header; then cards and chests are revealed. In between, the pages stay locked.
void MainMenuUI::HandOut(const Gain& gain) {
  if (!rect.Active()) return gainsDuringBattle.push_back(gain);  // it is shown after the battle
  // Only a gain that both flies and reveals something has a gap to bridge between landing and
  // reveal; others leave the pages free.
  const bool holds = gain.Flies() && gain.Reveals();
  if (holds) HoldMenu(true);
  // Gold and gems from chests don't fly, and are not counted until the rest has landed.
  const std::array inside{kit::Price{kit::Currency::Gold, gain.GoldInAll() - gain.gold},
                          kit::Price{kit::Currency::Gems, gain.GemsInAll() - gain.gems}};
  // If 100 of 150 gold fly, the other 50 are held out of the header here. The callback owns a copy
  // of these amounts, so exactly the same sums are released again.
  for (const kit::Price& part : inside) headerUI->AddDiff(part);
  headerUI->AnimateRewards(gain, [this, gain, holds, inside] {
    for (const kit::Price& part : inside) headerUI->RemoveDiff(part);
    if (holds) HoldMenu(false);
    chestPopup->QueueRewards(gain);
  });
}

void MainMenuUI::HoldMenu(bool held) { engine.Use<ScrollLocks>().Set(held, ScrollLock::RewardOnItsWay); }

// Shown once, on reaching the level that unlocks it, after any kingdom unlocked by the same level.
Routine MainMenuUI::CelebrateFirstCardOfTheDay() {
  const Session& session = *Session::Now();
  // Tested for equality, so that players who are already beyond this level don't get the card at
  // each further level.
  if (session.player->DisplayLevel() != session.battleRuleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel)
    co_return;
  co_await Until([] { return !Celebration::Now(); });
  if (CardOfTheDay::IsNew()) CardOfTheDay::Show(engine);
}

// Gains that arrived during a battle, a new season, tier or card of the day, and a new level.
void MainMenuUI::ShowWhatWaits() {
  Session& session = *Session::Now();
  const ScrollLocks& locks = engine.Use<ScrollLocks>();
  // While the rewards of a battle are landing, nothing else may start, and the popups held by
  // SetShown stay held.
  if (locks.Has(ScrollLock::VictoryReward)) return;
  kit::HoldPopups(engine, false);
  if (!Celebration::Now()) challenges->OfferReward();
  // The list is emptied before the loop, because HandOut itself may append to it.
  for (const Gain& gain : std::exchange(gainsDuringBattle, {})) HandOut(gain);
  if (arrivals->AllSeen() && SeasonReset::Due()) arrivals->Begin(false);  // a season has ended during this session
  if (!Mine().PendingDraftRewards.empty() && arrivals->NothingShows()) chestPopup->OfferDrafts();
  // The condition is passed along as a function, so it can be tested again after the entry has
  // been queued, when a season reset may have become due.
  if (arrivals->AllSeen() && TierIsNew())
    arrivals->Add({[this](const Arrival&) { return TierIsNew() && !SeasonReset::Due(); }, [this] { ShowNewTier(); }});
  // The exchange stands last on purpose: the flag is cleared only if the other two conditions
  // hold. Otherwise it stays set for a later frame.
  if (arrivals->AllSeen() && !SeasonReset::OnItsWay() && std::exchange(cardOfTheDayWaits, false))
    arrivals->Add({[](const Arrival&) { return CardOfTheDay::IsNew() && !CardOfTheDay::ChangesSoon(); },
                   [this] { CardOfTheDay::Show(engine); }});
  // A level-up gives way to everything that is still moving or on display. levelUpPending stays
  // set meanwhile, so each frame tries again.
  if (!session.levelUpPending || session.cardLevelUpPending || tierRoad || headerUI->ExperienceArrives() ||
      locks.Has(ScrollLock::RewardOnItsWay) || chestPopup->IsDisplayed() || Celebration::Now())
    return;
  // Cleared before the popup opens, so that the next frame does not open a second one. The change
  // raised at the end makes the header refresh itself.
  session.levelUpPending = false;
  infoPanel->OnClosePress();
  headerUI->LowerMedal();
  const Ref<Celebration> celebration = kit::OpenPopup(engine, BuildLevelUp, session.player->PlayerProgress.Level);
  Listen(celebration->closed, [this] { Start(CelebrateFirstCardOfTheDay()); });
  session.changed.Raise();
}

Ref<IGameUI> BuildMainMenu(Site scene) {
  // Made in the scene and not below the menu's canvas, so that SetShown can hide the menu without
  // hiding the transition to the battle.
  scene->Make(BuildBattleTransition);
  auto canvas = kit::AddCanvas(scene, "Main menu");
  canvas.AddComponent<UIHider>();
  return canvas.AddComponent<MainMenuUI>();
}
