// One endpoint of the web API. For this room only.
#pragma once

#include <algorithm>
#include <charconv>

#include "core/censor.h"
#include "servers/refused.h"
#include "servers/web_server.h"
#include "shared_data/json.h"

struct WebCallToServer {
  WebServer& server;
  RealmState& realm;
  const HttpServer::Request& request;
  std::vector<std::string> arguments = {};  // the parts of the path that match each "*"
  Account* account = nullptr;               // the account of the session that matches "$"

  Player& player() const { return *account->player; }
  int Number(size_t argument) const { return ToNumber(arguments.at(argument)); }
  bool Truth(size_t argument) const { return arguments.at(argument) == "True"; }
  int NumberField(std::string_view name) const { return ToNumber(request.Field(name)); }
  const std::string& Field(std::string_view name) const { return request.Field(name); }
  template <class T>
  T JsonField(std::string_view name) const {
    Read<T> value{std::string_view(request.Field(name))};
    if (!value) throw Refused(400, value.Problem());
    return std::move(*value);
  }
  std::string PlayerRecord() const { return WriteJson(player()); }

  static int ToNumber(const std::string& text) {
    int number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc() || read.ptr != text.data() + text.size()) throw Refused(400, "not a number: " + text);
    return number;
  }
};

struct WebEndpoint {
  const char *method, *path;
  std::string (*answer)(WebCallToServer&);
};
extern const std::vector<WebEndpoint> SessionEndpoints, BattleEndpoints, ClanEndpoints, CollectionEndpoints,
    ChestEndpoints, ShopEndpoints, OfferEndpoints, LessonEndpoints, WorldEndpoints;

// Whether others can read the name: it is not blank, has no control characters, and contains no banned words.
inline bool IsName(std::string_view text) {
  return text.find_first_not_of(' ') != text.npos && !ContainsBannedWords(text) &&
         std::ranges::none_of(text, [](char letter) { return uint8_t(letter) < ' '; });
}

// The entry of the list with an index that comes from the client.
template <class List>
auto& At(List& list, int index) {
  if (index < 0 || size_t(index) >= list.size())
    throw Refused(400, "no entry with the number " + std::to_string(index));
  return list[size_t(index)];
}

// Refuses a call that was made before the season's end, and arrives after it.
inline void MustKnowSeason(const WebCallToServer& call, const char* reasonKey = "SeasonIsTurning") {
  if (call.account->missedSeasonEnd) throw Declined(reasonKey);
}

// These take a price from the player. If the player has too little, they refuse with the key of a text that says so.
void Pay(int& purse, int price, const char* otherwise = "NotEnoughGems");
struct PaidGold {
  int gold = 0, gems = 0;
};
PaidGold PayGold(WebCallToServer& call, int price, bool gemsForMissing);

void RenewOffers(WebServer& server, Account& account);  // replaces those that have ended
