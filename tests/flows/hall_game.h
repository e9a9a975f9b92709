// A game for flows in and around clans: what the other members do, and the ways to the clan's screens.
#pragma once

#include "tests/flows/game.h"

class HallGame : public Game {
 public:
  // Without a rank the player has no clan, and Ben leads "Testers".
  explicit HallGame(std::optional<ClanRank> rank, const GameSetup& setup = {})
      : Game(setup), clan(PutInClan(rank.value_or(ClanRank::Member))) {
    if (!rank) Leaves(Me());
    Forgive("ClanChat connection");  // it ends when the player leaves
  }

  Clan& clan;  // the server's
  Account &ben = Person("Ben"), &cleo = Person("Cleo");
  ClanRank& RankOf(const Account& member) { return clan.Members.at(member.player->PublicProfileID); }

  // ---- What members do
  void Orders(Account& officer, ClanMessageType order, const Account& member) {
    ClanMessage message;
    message.messageType = order, message.affectedPlayerId = member.player->PublicProfileID;
    realm.chat.Act(officer, message);
  }
  void Leaves(Account& member) { Orders(member, ClanMessageType::LeaveClan, member); }
  void Says(Account& member, const std::string& text) {
    ClanMessage message;
    message.messageType = ClanMessageType::Chat, message.MessageText = text;
    realm.chat.Act(member, message);
  }
  using Game::Says;
  void Asks(Account& member, int card) {
    member.player->GetCardById(card, true);
    ClanMessage message;
    message.messageType = ClanMessageType::DonationRequest, message.CardRequest = card, message.TotalAllowed = 10;
    realm.chat.Act(member, message);
  }

  // ---- Records
  static int& Copies(Account& person, int card) { return person.player->GetCardById(card, true)->Quantity; }
  std::vector<int> CommonCards() {  // the player's
    std::vector<int> cards;
    for (const Card& card : Record().PlayerProgress.Cards)
      if (realm.state.meta.GetCardRule(card.CardId)->Rarity == Rarity::Common) cards.push_back(card.CardId);
    return cards;
  }
  static const PlayerInboxEntry* LetterOf(const Account& person, InboxEntryType type) {
    const auto& letters = person.player->Inbox.entries;
    const auto found = std::ranges::find(letters, type, &PlayerInboxEntry::EntryType);
    return found == letters.end() ? nullptr : &*found;
  }
  void FillClanChest() {  // for a player who has been a member for weeks
    Record().ClanJoinDate = clan.CreationDate = DateTime::UtcNow() - TimeSpan::Days(30);
    clan.ClanChestProgress[cleo.player->PublicProfileID] = realm.state.meta.clanRuleset.GetMaxShields();
  }

  // ---- The player
  void Taps(std::initializer_list<const char*> things) {
    for (const char* thing : things) Tap(thing);
  }
  void Fill(const std::string& hint, const std::string& text) { Tap(hint), Type(text); }
  void Hold(const std::string& thing, const std::string& within) { Press(finger = Reach(thing, within)); }
  void LetGo() { Release(finger), Run(1); }

 private:
  Vec2 finger;
};
