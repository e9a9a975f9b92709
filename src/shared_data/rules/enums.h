// Enums shared by servers, menus and battles. They are sent as numbers. The ids of cards, units and runes are plain
// ints in records and rules, so that ids unknown to this client can be passed on (see catalogue/catalogue.h).
#pragma once

#include <array>

#include "core/field.h"

enum class Rarity : int { Common, Uncommon, Rare, Heroic, Titan, MAX };
constexpr auto NamesOf(Rarity) {
  return std::array{Named{"Common", Rarity::Common}, Named{"Uncommon", Rarity::Uncommon}, Named{"Rare", Rarity::Rare},
                    Named{"Heroic", Rarity::Heroic}, Named{"Titan", Rarity::Titan}};
}
// The order of rarities in chest rules, and for sorting rewards.
enum class RarityPriority : int { Common, Uncommon, Titan, Rare, Heroic, MAX };
enum class CardType : int { Troop, Spell, Universal, Any, Unplayable };
// The purpose of a card, used by bots to find a target for it.
enum class CardStyle : int { Hurt, Heal, Buff, Titan, BuffBuilding, BuildingAttack, BuildingDefend, BuildingSafe };
// Where a card can be played. TowerLimited applies the spawn limits of the match rules.
enum class CardBounds : int { Untargeted, Anywhere, TowerLimited, Everywhere };
enum class KingdomId : int { None = -1, AncientRuins, Desert, Necropolis, Woodlands, Volcano, MAX };
enum class Tutorial : int {
  None,
  TutorialFirstMatch,
  TutorialSecondMatch,
  TutorialFirstMetagame,
  TutorialSecondMetagame
};
enum class ActionType : int { PlayCard, PlayEmote, PlayRune, SetBoostedCard };
enum class WinningPlayer : int { Draw, Player0, Player1 };
enum class BattleCompletedReason : int { GameComplete, LostConnection, BadState };
enum class EmoteEmotion : int { Grin, Laugh, Tongue, ThumbsUp, Wink, Cool, Sleeping, Meh, Shocked, Cry, Angry };
enum class EmoteEvent : int { EmoteReceived, MatchBegin, MatchEnd, LostOwnTower, DestroyedEnemyTower };
// The formation of a card's units.
enum class WavePattern : int { AtCastleEdge, Single, Footman, Archer, Horseman, Tolvark, Ninjutsu, Bramble, Landmine };
enum class ClanRank : int { Leader, Moderator, Veteran, Member };
enum class ClanLocationType : int { International, Continent, Country, All };
enum class ClanRecruitmentType : int { Public, Private, Closed, MAX };
enum class ClanRecruitmentSearch : int { All, OnlyPublic, OnlyClosed, OnlyPrivate, MAX };
enum class ClanSearchSortOrder : int { NameAZ, NameZA, Members, Score, MAX };
enum class ClanActivityMessageType : int { Join, Leave, Kick, Promote, Demote };
enum class JoinClanRequestResult : int { Success, ClanFull, ClanClosed, RequestPending, NotMinimumTier };
enum class InboxEntryType : int {
  JoinClanRequest,
  ClanInvite,
  ClanMessage,
  CustomerServiceMessage,
  KickNotification,
  PrestigeAward,
  ClanMessageDirect,
  DailyLoginBonus
};
enum class AwardType : int { Gold, Gems, Dust, Card, Chest, Experience, VictoryPoints, RunePoints };
enum class DailyDealType : int {
  RandomCard,
  SpecificCard,
  Dust,
  Gems,
  Gold,
  Chest,
  UniversalCard,
  MysteryCard,
  CardOfTheDay,
  Runes
};
enum class PurchaseType : int { Gold, Gems, Free = 3, AdFree };
enum class GoldStoreItemId : int { None, GoldStoreItem1, GoldStoreItem2, GoldStoreItem3 };
enum class CraftingType : int { Dust, UniversalCard, Salvage };
enum class RuneRank : int { Clan, RankOne, RankTwo, RankThree };
enum class AchievementId : int {
  WinA,
  WinB,
  WinC,
  TierA,
  TierB,
  TierC,
  UpgradeA,
  UpgradeB,
  UpgradeC,
  ChestsA,
  ChestsB,
  ChestsC,
  LevelA,
  LevelB,
  LevelC
};
enum class LeaderboardFilter : int { Global, Regional, Country };
enum class LeaderboardView : int { Player, Clans, Friends, LastSeason };
enum class SocialSource : int { Facebook, GameCenter, GooglePlay };
enum class VersionCheckStatus : int {
  OKAY,
  CAN_UPDATE,
  MUST_UPDATE,
  VERSION_AHEAD,
  PASSCODE_FAIL,
  ERROR_CONFIG_STRINGS,
  ERROR_CLIENT_STRING
};
