// Calls a web server as clients do, and reads its replies.
#pragma once

#include "engine/web/http.h"
#include "replies/session_payloads.h"
#include "servers/web_server.h"
#include "shared_data/json.h"
#include "tests/engine/stage.h"
#include "tests/wait_until.h"

// Sends HTTP requests to a server and turns its replies into payloads for the tests. GetAs and
// both logins come down to Ask, which starts a request and turns the client's frames and Serve
// until the reply is done. A derived stage supplies the address, which must end with a slash since
// paths are appended as they are, and may leave Serve empty if its server runs by itself.
struct Caller : Stage {
  using Form = std::vector<std::pair<std::string, std::string>>;

  virtual std::string Address() const = 0;
  virtual void Serve() = 0;

  HttpReply Ask(HttpMethod method, const std::string& path, Form form = {}) {
    const auto reply = engine.Use<Http>().Ask({.address = Address() + path, .method = method, .form = std::move(form)});
    // Client and server take turns here, so one thread is enough for both. A timeout is reported
    // with the path.
    EXPECT_TRUE(WaitUntil([&] { return reply->done; }, LongEnough, [this] { Frame(), Serve(); }, 0.0001)) << path;
    return *reply;
  }
  HttpReply Get(const std::string& path) { return Ask(HttpMethod::Get, path); }
  template <class Payload>
  Payload GetAs(const std::string& path) {
    Read<Payload> payload{std::string_view(Get(path).body)};
    EXPECT_TRUE(payload) << path << ": " << payload.Problem();
    return std::move(*payload);
  }
  // `seat` and `doorKey` are for a realm at home.
  LoginPayload LogIn(const std::string& device, const std::string& seat = "", const std::string& doorKey = "open") {
    const HttpReply reply = Ask(HttpMethod::Post, "authenticate",
                                {{"deviceID", device},
                                 {"platform", "x"},
                                 {"build", "x"},
                                 {"language", "en"},
                                 {"buildRegion", "global"},
                                 {"seat", seat},
                                 {"doorKey", doorKey}});
    // A refused login is no failure here: the payload stays empty, and a test can check that
    // `Player` is missing.
    if (!reply.Good()) return {};
    Read<LoginPayload> login{std::string_view(reply.body)};
    EXPECT_TRUE(login) << login.Problem();
    return std::move(*login);
  }
  std::string Login(const std::string& device) { return LogIn(device).sessionToken; }
};
