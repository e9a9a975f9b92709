// What the townsfolk do in their clans: answer when spoken to, give and request cards, pay for runes, and accept
// friendly battles. Those without a clan accept invitations, and join the clans that players found. They do all this
// after a natural delay.
#pragma once

#include "servers/clan_chat_server.h"
#include "servers/small_talk.h"

class ClanLife {
 public:
  ClanLife(RealmState& realm, ClanChatServer& chat);
  void Process();  // call regularly

  double pace = 1;  // all delays are multiplied by this

 private:
  struct Plan {
    double when;
    std::string member;  // by public profile id, since the player may have left by then
    std::function<void(Account&)> act;
    bool isMember = true;  // or else in no clan; the plan is dropped if that has changed
  };
  void React(const ClanMessage& message);
  void Greet(const Account& newcomer);
  void AskForCards();
  void GiveForRunes();
  void SeekClans();
  void JoinSoon(const Account& newcomer, const Clan& clan);
  // Lets a random townsperson of the clan act after `from` to `to` seconds, if there is one who is not in a battle.
  void Somebody(
      const std::string& clanId, int from, int to, std::function<void(Account&)> act,
      const std::function<bool(const Account&)>& suits = [](auto&) { return true; });
  void Answer(Account& member, const std::string& messageId, const std::string& to);
  void Say(Account& member, Topic topic, const std::string& to);
  void Give(Account& member, const std::string& requestId);
  void Fight(Account& member, const std::string& offerId);

  RealmState& realm;
  ClanChatServer& chat;
  std::vector<Plan> plans;
  double nextRequest, nextSearch = 0, nextGift = 0;
};
