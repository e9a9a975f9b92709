/*
 * Lets the player pick a card to ask the clan for, and sends the request. AskForCards opens the
 * popup unless a waiting time still runs, and BuildCardRequest fills it with the cards that can be
 * requested and ties them to a CardRequest. A tap on a tile goes to Choose, which marks it and
 * calls Refresh for the buttons; Send passes the choice on. The contents are fixed when built, so
 * the popup closes once TermsOfRequests gives a different answer.
 */
#include "ui/clans/hall/card_request.h"

#include "app/clan_connection.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/hall/donations.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

class CardRequest final : public Widget {
 public:
  Ref<Popup> board;
  Ref<PushButton> ask, info;
  std::vector<Ref<CardTile>> tiles;
  // The id of the picked card, or 0 for none.
  int chosen = 0;

  // A second tap on the picked card takes the choice back.
  void Choose(int cardId) {
    chosen = chosen == cardId ? 0 : cardId;
    for (const Ref<CardTile>& tile : tiles) tile->state.picked = tile->Card()->id == chosen;
    Refresh();
  }

  void Send() {
    // Tested again at the moment of sending. The popup closes only when SayToClan takes the
    // message, so otherwise the choice remains.
    if (!Mine().HasCard(chosen)) return;
    ClanMessage request;
    request.messageType = ClanMessageType::DonationRequest;
    request.CardRequest = chosen, request.TotalAllowed = LimitOf(chosen);
    if (ClanConnection::Now()->SayToClan(request)) board->Close();
  }

  // A card without a rule gets 0.
  static int LimitOf(int cardId) {
    const MetaCardRule* rule = Rules().GetCardRule(cardId);
    return rule ? donations::MostRequested(rule->Rarity) : 0;
  }

  // The wait comes before the choice in the text, so a picked card still shows the countdown until
  // the time is up. The info button needs a choice but not the end of the wait.
  void Refresh() {
    const TimeSpan wait = donations::UntilMayRequest();
    ask->interactable = chosen && wait.ticks <= 0;
    info->interactable = chosen;
    ask->text = wait.ticks > 0 ? Localised("NextRequestAvailable", donations::InWords(wait))
                : chosen       ? Localised("AskForSoMany", LimitOf(chosen), SpriteManager::CardOf(chosen).name)
                               : Localised("ChooseACard");
  }

 private:
  void WhenCreated() override { Refresh(); }
  void EachFrame() override {
    // Once a second is enough for the countdown. Unscaled time keeps it running when game time is
    // slowed or stopped.
    if (Time().unscaled < nextSecond) return;
    nextSecond = Time().unscaled + 1;
    Refresh();
  }
  double nextSecond = 0;
};

bool HeroicToo() { return CanRequestHeroicCards(Rules().clanRuleset, Session::Now()->ClientTimeUTC()); }

// Troops before spells, each in the order of the rules.
std::vector<int> RequestableCards() {
  const Session& session = *Session::Now();
  // A card must be known to both rulesets, be open to requests at the current time, and belong to
  // the player.
  std::vector<int> cards;
  for (const CardType type : {CardType::Troop, CardType::Spell})
    for (const MetaCardRule& card : session.metaRuleset->Cards)
      if (card.CardType == type && session.battleRuleset->GetCardRule(card.CardId) &&
          CanRequest(card, *session.metaRuleset, session.ClientTimeUTC()) && session.player->HasCard(card.CardId))
        cards.push_back(card.CardId);
  return cards;
}

// How many copies of a card can be requested, by rarity.
void AddLimits(Site popup) {
  std::vector<Rarity> all{Rarity::Common, Rarity::Uncommon, Rarity::Rare, Rarity::Titan};
  if (HeroicToo()) all.push_back(Rarity::Heroic);
  // Shares a width of 640 among the columns: four rarities get 160 each, centred at -240, -80, 80
  // and 240, and five get 128 each.
  const float Step = 640 / float(all.size());
  for (size_t i = 0; i < all.size(); ++i) {
    const float x = (float(i) - float(all.size() - 1) / 2) * Step;
    AddRarity(popup, FromTop({x, 74}, {Step - 8, 34}), CardGrade(all[i]));
    AddText(popup, FromTop({x, 108}, {Step - 8, 30}), Grouped(donations::MostRequested(all[i])), Title(23));
  }
}

// All that the choice depends on: the clan, and each card with its limit. Midnight and new rules change it.
auto TermsOfRequests() {
  // The limits are compared along with the cards, so a new limit closes the popup even if the same
  // cards remain.
  std::vector<std::pair<int, int>> limits;
  for (const int card : RequestableCards()) limits.emplace_back(card, CardRequest::LimitOf(card));
  return std::tuple{std::string(Mine().ClanID), HeroicToo(), std::move(limits)};
}

Ref<Popup> BuildCardRequest(Site at) {
  auto popup = AddPopup(at, {.title = Localised("AskForCards"), .size = {680, 1060}});
  // `shown` is taken once, while the popup is built; each later check works the terms out anew and
  // compares.
  CloseWhen(*popup, [shown = TermsOfRequests()] { return TermsOfRequests() != shown; });
  const Ref<CardRequest> request = popup.AddComponent<CardRequest>();
  request->board = popup;
  AddLimits(popup);
  auto scroll = AddScroll(popup, All({28, 28, 130, 168}), 0, {0, 0, 22, 30});
  auto grid = AddCardGrid(scroll);
  for (const int card : RequestableCards()) {
    auto tile = AddCardTile(grid, SpriteManager::CardOf(card), SpriteManager::StateOf(Mine(), card));
    tile->Does([request, card] { request->Choose(card); });
    request->tiles.push_back(tile);
  }
  request->info = AddKnob(popup, FromBottom({-274, 92}, {84, 84}), "Sign Info");
  request->info->Does([request] {
    // Looked up at the tap, so the panel gets the card's present level. Without a matching card
    // nothing opens.
    const Card* card = Mine().GetCardById(request->chosen);
    if (card) InfoPanelUI::Open({request->chosen, card->Level}, false);
  });
  request->ask = AddButton(popup, FromBottom({46, 92}, {520, 108}), " ", Press::Call);
  request->ask->Does([request] { request->Send(); });
  return popup;
}

}  // namespace

void AskForCards(Engine& engine) {
  const TimeSpan wait = donations::UntilMayRequest();
  // During the wait a notice with the remaining time takes the place of the popup.
  if (wait.ticks > 0) return Say(engine, Localised("NextRequestAvailable", donations::InWords(wait)));
  OpenPopup(engine, BuildCardRequest);
}
