// A small HTTP server for tests and local play. It can also misbehave, as real servers and connections do.
//
//   HttpServer server(engine, 0, [](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; });
//   server.Process();   // in each frame
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/web/sockets.h"

class HttpServer {
 public:
  struct Request {
    std::string method;                  // "GET"
    std::string target;                  // as received: "/api/player/TOKEN/setname"
    std::vector<std::string> path = {};  // the same, unescaped: {"api", "player", "TOKEN", "setname"}
    std::vector<std::pair<std::string, std::string>> form = {};

    const std::string& Field(std::string_view name) const;  // empty if it is not there
  };

  enum class Manner { Whole, Half, Twice, Garbage, Never };
  struct Reply {
    int status = 200;
    std::string body = {};
    Manner manner = Manner::Whole;
    double afterSeconds = 0;
    std::string encoding = {};  // "gzip": the body is compressed
  };
  using Answer = std::function<Reply(const Request&)>;

  HttpServer(Engine& engine, uint16_t port, Answer answer);  // port 0: any free one
  ~HttpServer();
  std::string Address() const;  // "http://127.0.0.1:8080/"
  void Process();

  enum class Found { Part, Whole, Nonsense };
  // Reads the request at the beginning of the text, and its length.
  static Found Parse(std::string_view text, Request& out, size_t& length);

 private:
  struct Client;
  Answer answer;
  std::vector<std::unique_ptr<Client>> clients;
  TcpListener listener;
};
