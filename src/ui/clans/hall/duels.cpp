/*
 * Offers and accepts friendly battles. Both paths go through WithRune, which either continues at
 * once or hands the remaining step to the rune selection, so that step must own whatever it needs.
 */
#include "ui/clans/hall/duels.h"

#include "app/clan_connection.h"
#include "app/parts/subject.h"
#include "app/screens.h"
#include "core/record.h"
#include "core/texts.h"
#include "replies/clan_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"

using namespace kit;

namespace {

// Players who have runes choose one first.
void WithRune(std::function<void()> fight) {
  const Session& session = *Session::Now();
  IRuneSelectionUI* runes = IRuneSelectionUI::Now();
  // Without a rune selection, or below the level that unlocks runes, the battle goes ahead
  // directly.
  if (!runes || session.player->PlayerProgress.Level < session.metaRuleset->RuneUnlockLevel) return fight();
  runes->Show(BattleKind::Friendly, std::move(fight));
  runes->HideWhen(ClanIsLeft());
}

void Offer(const std::string& words) {
  const PlayerProgress& progress = Mine().PlayerProgress;
  ClanConnection::Now()->CreateFriendlyBattle(WriteJson(FriendlyBattleMessagePayload{
      .ChallengeText = words, .InitiatorVictoryPoints = progress.VictoryPoints, .InitiatorTier = progress.Tier}));
}

}  // namespace

Ref<Popup> BuildDuelOffer(Site at) {
  constexpr float Raised = 180;  // above the keyboard
  constexpr size_t LongestWords = 80;
  auto popup = AddPopup(at, {.title = Localised("Duel"), .size = {640, 470}, .place = {0, Raised}});
  CloseWhen(*popup, ClanIsLeft());
  AddPicture(popup, FromTop({0, 116}, {130, 130}), Token("Swords"));
  auto field = AddField(popup, FromTop({0, 234}, {540, 84}), Localised("LetsFight"), LongestWords);
  // The field starts with the same words as its hint, so the offer can be sent without typing.
  field->input->SetText(Localised("LetsFight"));
  AddButton(popup, FromBottom({0, 84}, {440, 104}), Localised("OfferDuel"), Press::Call)
      ->Does([sheet = Ref<Popup>(*popup), input = field->input] {
        const std::string words = input->Text();
        // Checked before the popup closes, so that without a connection the player's words stay in
        // the field.
        if (!ClanConnection::Now()->ClanChatIsAvailable()) return Say(sheet->engine, Localised("ClanChatNotConnected"));
        sheet->Close();
        WithRune([words] { Offer(words); });
      });
  return popup;
}

void AcceptDuel(Engine& engine, const ClanMessage& offer) {
  if (Session::Now()->waitingForFriendlyBattle) return Say(engine, Localised("FriendlyBattleWaitingError"));
  // The offer is copied, because the rune may be chosen later and the referenced message may be
  // gone by then; Feed::Fill, for example, replaces its duels.
  WithRune([offer] { ClanConnection::Now()->JoinExistingFriendlyBattle(offer); });
}
