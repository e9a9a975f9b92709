#include "webapi/web_address.h"

// Colons are not escaped, since battle tokens contain them. Segments of only dots are, as they would lead up the path.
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
