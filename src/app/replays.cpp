/*
 * Keeps the watched replays in the session's store as JSON, from match id to the time of the first
 * viewing, and prepares what is needed to show a replay or share it with the clan. Watch refuses
 * while a friendly battle is awaited; otherwise it updates the list and then starts the replay.
 * Nothing is cached: Known reads the store anew on each call.
 */
#include "app/replays.h"

#include <algorithm>
#include <map>

#include "app/game_master.h"
#include "core/texts.h"
#include "replies/clan_payloads.h"
#include "session/session.h"
#include "shared_data/json.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "ui/kit/notices.h"

namespace {

constexpr const char* ViewedKey = "viewedBattles";
constexpr double DaysKept = 7;
using Viewed = std::map<std::string, DateTime>;  // when the player first watched it

// Text that cannot be read as such a map counts as an empty list, so damaged data costs the marks
// but does not keep a replay from starting.
Viewed Known() {
  Read<Viewed> read(Session::Now()->TheStore().GetText(ViewedKey, "{}"));
  return read ? *read : Viewed{};
}

}  // namespace

bool Replays::Watched(const std::string& matchGUID) { return Known().contains(matchGUID); }

void Replays::Watch(Engine& engine, const std::string& matchGUID, int viewpoint) {
  Session& session = *Session::Now();
  if (session.waitingForFriendlyBattle) return kit::Say(engine, Localised("FriendlyBattleWaitingError"));
  const DateTime now = session.ClientTimeUTC();
  Viewed viewed = Known();
  // An existing date is kept, so a second viewing does not extend the seven days. Dropping older
  // entries here keeps the stored text from growing without end.
  viewed.try_emplace(matchGUID, now);
  std::erase_if(viewed, [&](const auto& battle) { return battle.second < now - TimeSpan::Days(DaysKept); });
  session.TheStore().Set(ViewedKey, WriteJson(viewed));
  GameMaster::Now()->PlayReplay(matchGUID, viewpoint);
}

std::vector<PublicCard> Replays::CardsOf(const PlayerProfile& player) {
  std::vector<PublicCard> cards = player.ActiveDeck.TroopCards;
  cards.insert(cards.end(), player.ActiveDeck.SpellCards.begin(), player.ActiveDeck.SpellCards.end());
  // Entries with CardId 0 stand for no card, so the result can be shorter than the deck. Troops
  // come before spells.
  std::erase_if(cards, [](const PublicCard& card) { return card.CardId == 0; });
  return cards;
}

// The level limit is taken from the rules valid now, not from those at the time of the battle.
bool Replays::WasBoosted(const PublicCard& card, const PlayerProfile& player, int boostedCard) {
  return card.CardId == boostedCard &&
         player.DisplayLevel() >= Session::Now()->battleRuleset->MatchRuleset.CardOfTheDayMinPlayerDisplayLevel;
}

ClanMessage Replays::ForClan(const std::string& matchGUID, const std::array<PlayerProfile, 2>& players,
                             const std::string& words) {
  const auto& [first, second] = players;
  ClanMessage message;
  message.messageType = ClanMessageType::ShareReplay;
  message.ReplayID = matchGUID;
  // The text is JSON rather than plain words: it holds the sender's words with the names and clan
  // emblems of both players. ClanHas recognises the message by its type and ReplayID alone.
  message.MessageText = WriteJson(ReplayDisplayPayload{.ShareMessage = words,
                                                       .P1DisplayName = first.DisplayName,
                                                       .P1ClanName = first.ClanName,
                                                       .P2DisplayName = second.DisplayName,
                                                       .P2ClanName = second.ClanName,
                                                       .P1ClanBackground = first.ClanBackground,
                                                       .P1ClanBorder = first.ClanBorder,
                                                       .P1ClanIcon = first.ClanIcon,
                                                       .P2ClanBackground = second.ClanBackground,
                                                       .P2ClanBorder = second.ClanBorder,
                                                       .P2ClanIcon = second.ClanIcon});
  return message;
}

bool Replays::ClanHas(const std::string& matchGUID) {
  return std::ranges::any_of(Session::Now()->clanTalk.GetMessageHistory(), [&](const ClanMessage& message) {
    return message.messageType == ClanMessageType::ShareReplay && message.ReplayID == matchGUID;
  });
}
