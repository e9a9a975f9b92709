#include "webapi/web_address.h"

// Colons stay: battle tokens are made of them. A segment of dots alone would be taken for a step up the path.
std::string WebAddress::Escape(std::string_view text) {
  static constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_~.:";
  const bool onlyDots = text.find_first_not_of('.') == text.npos;
  std::string out;
  for (const char letter : text) {
    if (Plain.find(letter) != Plain.npos && !onlyDots) {
      out += letter;
    } else {
      static constexpr char Digits[] = "0123456789ABCDEF";
      const auto byte = static_cast<unsigned char>(letter);
      out += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
  }
  return out;
}
