// The address of a request in two forms: the one that is sent, and one that may appear in a log.
//
//   WebAddress(base, "player/{0}/pushtokenupdate/{1}/{2}", Secret{token}, platform, Secret{pushToken})
//
// Arguments are escaped, so each remains a single path segment, whatever it contains.
#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "core/format.h"

struct Secret {
  std::string_view text;
};

class WebAddress {
 public:
  WebAddress() = default;
  template <class... Parts>
  WebAddress(std::string_view base, std::string_view pattern, const Parts&... parts)
      : url(std::string(base) + FormatAll(pattern, {Escaped(parts)...})),
        shown(std::string(base) + FormatAll(pattern, {Shown(parts)...})) {}

  std::string url;
  std::string shown;  // with "***" for secrets

  static std::string Escape(std::string_view text);

 private:
  static std::string Escaped(std::string_view text) { return Escape(text); }
  static std::string Escaped(std::integral auto number) {
    if constexpr (std::is_same_v<decltype(number), bool>) return number ? "True" : "False";
    return std::to_string(number);
  }
  static std::string Escaped(Secret secret) { return Escape(secret.text); }
  static std::string Shown(const auto& part) { return Escaped(part); }
  static std::string Shown(Secret) { return "***"; }
};
