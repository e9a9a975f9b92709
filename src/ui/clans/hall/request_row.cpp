/*
 * Shows a member's request for cards and lets the player donate to it, one card at a time. Show
 * stores the message and sets texts, meter and buttons from it; Now works out whether a donation
 * is possible at this moment, and Give and TellWhyNot both rely on it. A tap, a refused press and
 * a long hold all end in Give, which sends nothing while the session still has a donation
 * outstanding.
 */
#include "ui/clans/hall/request_row.h"

#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "session/session.h"
#include "shared_data/player/device.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/hall/clan_feed.h"
#include "ui/clans/hall/donations.h"
#include "ui/clans/hall/feed_rows.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"
#include "webapi/clan_requests.h"

using namespace kit;

void RequestRow::WhenCreated() {
  // The reward flies from here.
  Listen(Session::Now()->donated, [this](const ProcessedAction& thanks) {
    // Every request row listens for donations, so the id picks the one that was given to, and a
    // row that is not on screen stays silent.
    if (thanks.donationRequestID == request.id && rect.ActiveInScene())
      Session::Now()->gained.Raise(
          {.gold = thanks.donationGoldReward, .xp = thanks.donationXPReward, .from = give->rect});
  });
}

void RequestRow::Show(const ClanMessage& message) {
  // Must be compared before the new message overwrites the old one.
  const bool another = request.id != message.id;
  request = message;
  const Session& session = *Session::Now();
  const bool over = message.TotalAllowed <= 0, own = session.IsMine(message);
  const kit::CardLook& rule = SpriteManager::CardOf(message.CardRequest);
  card->picture = CardPicture(message.CardRequest);
  card->material = over ? "grey" : "";
  SetName(*who, Localised("DonationRequestHeader", InOnePiece(NameToShow(message.PlayerName)), rule.name));
  age->SetText(AgeOf(message));
  // The need is kept at 1 or more, so a finished request with nothing allowed shows a full meter,
  // 1 of 1. An open one with 4 of 10 cards donated shows 4 of 10.
  received->need = float(std::max(message.TotalAllowed, 1));
  received->have = over ? received->need : float(message.TotalDonated);
  received->text = over ? Localised("ThankYou") : "";
  // A row taken over by another request should not start from the old one's amount; an update of
  // the same request leaves the change to the meter.
  if (another) received->ShowAtOnce();
  const Card* mine = session.player->GetCardById(message.CardRequest);
  have->SetText(over   ? Localised("CardsReceived", message.TotalDonated)
                : own  ? ""
                : mine ? Localised("YouHave",
                                   mine->IsMaxLevel() ? Grouped(mine->Quantity) : mine->ProgressBarDisplayText(Rules()))
                       : Localised("NotUnlocked", rule.name));
  // The player's own open request has neither button; a finished one has the tick, whoever asked.
  give->object.SetActive(!own && !over);
  tick->object.SetActive(over);
  give->interactable = Now() == Donation::Possible;
}

// ---- Giving

RequestRow::Donation RequestRow::Now() const {
  const Session& session = *Session::Now();
  const MetaCardRule* rule = session.metaRuleset->GetCardRule(request.CardRequest);
  // The order of these checks decides which reason the player is told. A card without a rule
  // counts as over, too.
  if (!rule || request.TotalAllowed <= 0) return Donation::Over;
  if (donations::UntilMayDonate().ticks > 0) return Donation::Newcomer;
  if (!session.player->CanDonateCard(*session.metaRuleset, rule->Rarity)) return Donation::DayIsFull;
  const Card* mine = session.player->GetCardById(request.CardRequest);
  return mine && mine->Quantity > 0 ? Donation::Possible : Donation::NoCards;
}

void RequestRow::Give() {
  // Give also runs on each frame of a long hold, so it has to return silently while an answer is
  // due.
  if (Session::Now()->donationOutstanding) return;
  if (Now() != Donation::Possible) return TellWhyNot();
  // All cards have been given, but the request is not yet marked as over.
  if (request.TotalDonated >= request.TotalAllowed) return;
  const auto answered = [this](bool given) {
    if (!given && heldSince != 0) engine.interface.pointer.Forget();  // or the held button would ask again and again
  };
  DonateCardWebRequest::Send(request.id, 1, {.from = give->rect, .answered = WhileAlive(answered)});
}

void RequestRow::TellWhyNot() {
  switch (Now()) {
    case Donation::Over:
      return Say(engine, Localised("DonationExpired"));
    case Donation::Newcomer:
      return Say(engine, Localised("ClanChangeDonationWarning", donations::InWords(donations::UntilMayDonate())));
    case Donation::DayIsFull:
      return Say(engine, Localised("DonationGoldLimit"));
    case Donation::NoCards:
      return Say(engine, Localised("NoCardsToDonate", SpriteManager::CardOf(request.CardRequest).name));
    case Donation::Possible:
      return;
  }
}

// Removes it from this player's feed only.
void RequestRow::PutAway() { rect.FindAbove<ClanFeed>()->PutAway(std::string(request.id)); }

void RequestRow::TellGoldLeftToday() {
  const Session& session = *Session::Now();
  const int most = ValueAt(session.metaRuleset->clanRuleset.donationLimitByTier, session.player->PlayerProgress.Tier);
  // Earnings beyond the limit count as nothing left: 520 earned of 500 gives 0, not -20.
  Say(engine,
      Localised("DonationGoldRemaining", std::max(most - session.player->Stats.DonationGoldEarnedToday, 0), most));
}

// After the button has been held for a second, cards are donated one after the other, each as soon as the server has
// accepted the one before.
void RequestRow::EachFrame() {
  constexpr double HoldSeconds = 1;
  constexpr float Pressed = 0.96f;
  // A hold is read from the button having shrunk below 0.96 of its size while the pointer is down.
  const bool held = give->interactable && give->rect.scale.x < Pressed && engine.interface.pointer.down;
  // A hold that begins at 12.0 starts giving after 13.0. From then on Give is called each frame,
  // and its check for an outstanding donation spaces the cards out. Letting go resets the clock.
  if (!held)
    heldSince = 0;
  else if (heldSince == 0)
    heldSince = Time().unscaled;
  else if (Time().unscaled > heldSince + HoldSeconds)
    Give();
  give->busy = Session::Now()->donationOutstanding;
}

// The height must equal the one that HeightOf returns for a request.
Ref<RequestRow> BuildRequestRow(Site list) {
  auto root = list.Add<RequestRow>("Request", Across(146));
  const Ref<RequestRow> self = root;
  auto row = AddRow(root, All({24, 24, 0, 0}));
  row->Does([self] { self->TellGoldLeftToday(); });
  auto frame = AddPlate(row, FromLeft({8, 0}, {108, 108}), Framed(Rgb(0x7CC0E0), Rgb(0xB8D8C0), {20, 3, true, 3}, 5));
  root->card = AddPicture(frame, All(6), {});
  root->who = AddName(row, FromLeft({124, 46}, {410, 34}), " ", Left(Title(25)));
  root->age = AddText(row, OnCorner(Anchor::TopRight, {120, 26}, {-74, -26}), "", Right(Words(18, tint::Muted)));
  root->received = AddMeter(row, FromLeft({124, -4}, {320, 38}), 0, 1, Fill::Time);
  root->have = AddText(row, FromLeft({124, -46}, {320, 28}), "", Left(Words(21, tint::Muted)));
  root->give = AddButton(row, FromRight({20, -16}, {182, 86}), Localised("GiveOne"));
  root->give->Does([self] { self->Give(); });
  // It may still be grey although the player's time as a newcomer has just ended.
  root->give->Listen(root->give->refused, [self] { self->Give(); });
  root->tick = AddKnob(row, FromRight({20, -16}, {70, 70}), "Sign Tick");
  root->tick->Does([self] { self->PutAway(); });
  return self;
}
