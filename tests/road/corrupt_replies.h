// Corrupts the replies of a working server. The same seed always gives the same result.
#pragma once

#include <zlib.h>

#include "core/json.h"
#include "core/random.h"
#include "servers/http_server.h"

// Takes a finished reply and hands back either the same one or a damaged one. All draws come from
// one generator in sequence, so what happens to a reply depends on the seed and on the draws made
// before it: another order of requests gives other damage.
class CorruptReplies {
 public:
  explicit CorruptReplies(uint32_t seed) : random(seed), chance(random.Whole(5, 70)) {}

  // A reply that is small when compressed and 60 MB when unpacked. Creating it takes a while, so call this once before
  // the first run.
  static const std::string& Bomb() {
    static const std::string packed = Packed(Lists(60 << 20));
    return packed;
  }

  HttpServer::Reply operator()(HttpServer::Reply reply) {
    using Manner = HttpServer::Manner;
    // With a chance of 30, draws from 0 to 29 go on to the damage below, and higher ones leave the
    // reply as it is.
    if (random.Whole(0, 100) >= chance) return reply;
    switch (random.Whole(0, 11)) {
      case 0:
        return {.status = 404, .body = reply.body};
      case 1:
        return {.status = 500};
      case 2:
        return {.status = 503};
      case 3:
        reply.manner = Manner::Half;
        break;
      case 4:
        reply.manner = Manner::Garbage;
        break;
      case 5:
        reply.manner = Manner::Never;
        break;
      case 6:
        reply.afterSeconds = 0.3;
        break;
      case 7:
        reply.body.resize(reply.body.size() / 2);
        break;
      case 8:
        reply.body = "<html>Welcome to our hotel</html>";
        break;
      case 9:
        reply.body = Lists(3 << 20);
        break;
      case 10:
        // The encoding has to go with the body, as Packed writes the gzip format.
        reply.body = Bomb(), reply.encoding = "gzip";
        break;
      default:
        reply.body = WithWrongValues(reply.body);
    }
    return reply;
  }

 private:
  // The 0 follows the last comma, so the result is valid JSON. Lists(7) grows from 1 to 4 to 7
  // characters and ends as [[],[],0], which has 9.
  static std::string Lists(size_t size) {
    std::string text = "[";
    while (text.size() < size) text += "[],";
    return text + "0]";
  }
  static std::string Packed(const std::string& text) {
    z_stream stream{};
    // Adding 16 to MAX_WBITS makes zlib write a gzip header and trailer instead of its own.
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, MAX_WBITS + 16, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY);
    // Asked after deflateInit2, because the bound depends on its settings. With this much room a
    // single call with Z_FINISH can write everything.
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data())), stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data()), stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
  }

  // Rules are strings of JSON within a reply, and their values are corrupted as well.
  std::string WithWrongValues(const std::string& text) {
    Json json;
    std::string problem;
    return Json::Read(text, json, problem) ? Wrong(json, 4).Write() : text;
  }
  // Copies the value but follows one path down into it. In {"a":1,"b":[2,3]} a changed of 1 leads
  // into b, and a 0 there leads to the 2, which may be replaced; a and the 3 are copied as they
  // are.
  Json Wrong(const Json& json, int oneIn) {
    if (json.Count() == 0) {
      if (json.GetKind() == Json::Kind::Text && json.Text().starts_with('{')) return WithWrongValues(json.Text());
      return random.Whole(0, oneIn) == 0 ? Other() : json;
    }
    const bool record = json.GetKind() == Json::Kind::Record;
    Json out = record ? Json::Record() : Json::List();
    // Only one of them, so that some replies are nearly valid.
    const size_t changed = size_t(random.Whole(0, int(json.Count())));
    for (size_t i = 0; i < json.Count(); ++i) {
      const Json item = i == changed ? Wrong(json[i], oneIn) : json[i];
      record ? out.Set(json.KeyAt(i), item) : out.Add(item);
    }
    return out;
  }
  Json Other() {
    const Json others[] = {nullptr,
                           true,
                           -1,
                           0,
                           2147483647,
                           -2147483648LL,
                           1e300,
                           "",
                           "-7",
                           Json::List(),
                           Json::Record(),
                           std::string(10'000, 'W')};
    return others[size_t(random.Whole(0, int(std::size(others))))];
  }

  // Must stay above chance: members are initialised in the order of their declaration, and chance
  // is drawn from this one.
  Random random;
  int chance;  // percent
};
