// The line to the clan's chat server, as the session uses it. ui/clans implements it; the program hands over how one is
// made (UIFactory::clanChat).
#pragma once

#include <string>
#include <vector>

struct ClanMessage;

class IClanChatEventHandler {
 public:
  virtual void ConnectionFailed() = 0;
  virtual void ConnectionError(const std::string& error) = 0;
  virtual void ConnectionLogMessage(const std::string& message) = 0;
  virtual void HandleClanMessage(const ClanMessage& message) = 0;

 protected:
  ~IClanChatEventHandler() = default;
};

class IClanChatConnector {
 public:
  enum class State { StartingUp, Connecting, Connected, Disconnected };
  virtual ~IClanChatConnector() = default;
  virtual State ConnectionState() const = 0;
  virtual void StartConnectionProcess(IClanChatEventHandler& handler, const std::string& clanChatToken,
                                      const std::string& sessionToken, const std::string& publicProfileId) = 0;
  virtual void Process() = 0;  // once a frame: hands over what has come
  virtual void SendMessage(const ClanMessage& message) = 0;
  virtual void CarefulDisconnect() = 0;  // what is under way still goes out
  virtual std::vector<ClanMessage> GetMessageHistory() const = 0;
};
