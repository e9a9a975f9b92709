// Fuzzes the reading of replies, as each of the records that the client reads.
#include <cstddef>
#include <cstdint>

#include "replies/battle_payloads.h"
#include "replies/clan_payloads.h"
#include "replies/player_payloads.h"
#include "replies/ruleset_payloads.h"
#include "replies/session_payloads.h"
#include "replies/store_payloads.h"
#include "shared_data/json.h"
#include "webapi/localized_message.h"

namespace {

// A record that could be read must survive being written and read again.
template <class Payload>
void Try(std::string_view text) {
  Read<Payload> payload(text);
  if (!payload) return;
  // The text is kept in a named string because the second reading gets just a view of it.
  const std::string written = WriteJson(*payload);
  Read<Payload> again{std::string_view(written)};
  // The two written texts are compared, not the input, whose spacing or unknown fields may rightly
  // be lost on the first reading.
  if (!again || WriteJson(*again) != written) __builtin_trap();
}

// Reads the text as one of the listed types, chosen by remainder: with 30 types, 33 picks index 3,
// the fourth. The comma fold runs from left to right, so index counts the types in the order they
// are listed.
template <class... Payloads>
void TryOne(size_t which, std::string_view text) {
  size_t index = 0;
  ((index++ == which % sizeof...(Payloads) ? Try<Payloads>(text) : void()), ...);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // The first byte selects the type, so at least one is needed; a single byte leaves an empty
  // text, which is worth trying too.
  if (size == 0) return 0;
  const std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
  ExtractLocalizedMessage::Extract(text);
  // A saved input finds its type by position, so inserting, removing or reordering types changes
  // what it tests.
  TryOne<Player, LoginPayload, ServerPingPayload, VersionCheckPayload, SetNamePayload, MetaRulesPayload,
         CurrentChallengesPayload, CurrentHintsPayload, UpgradeCardPayload, CraftingPayload, ChestOpenPayload,
         PurchaseDailyDealPayload, PurchaseGoldPayload, StoreContentsPayload, RemoveInboxMessagePayload,
         TutorialGemsPayload, CardOfTheDayPayload, ProcessActionQueuePayload, BattleTokenPayload, PlayerProfile,
         PlayerBattleRewardPayload, SearchClanPayload, JoinClanPayload, ClanInfoPayload, CardDonationPayload,
         StatTranslationPayload, AssociateSocialIDPayload, JoinChallengePayload, MetaRuleset, BattleRuleset>(data[0],
                                                                                                             text);
  return 0;
}
