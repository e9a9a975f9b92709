/*
 * Splits a text at spaces and line breaks and wraps each word that Window::Openable accepts in
 * link and colour tags; other words go through WithoutMarkup. The label shows the result, and its
 * component looks up the link under a tap and hands the address to the client settings.
 */
#include "app/parts/open_hyperlinks.h"

#include "app/client_settings.h"
#include "engine/window/window.h"

void OpenHyperlinks::Tapped(const Touch& touch) {
  if (const std::string address = object.Find<Label>()->LinkAt(touch.position); !address.empty())
    engine.Use<ClientSettings>().openAddress(address);
}

// Colours the addresses and makes them links. Markup in the rest of the text is shown as it is.
static std::string WithHyperlinks(std::string_view text, std::string_view color) {
  std::string linked;
  while (!text.empty()) {
    const size_t gap = std::min(text.find_first_of(" \n"), text.size());
    std::string_view word = text.substr(0, gap);
    // Punctuation that ends a sentence is kept out of the address and put back after the link. For
    // a word of punctuation alone, npos + 1 wraps to 0 and leaves it empty.
    word = word.substr(0, word.find_last_not_of(".,;:!?)") + 1);
    const bool plain = word.find_first_of("<>\"") == word.npos;
    const std::string address = plain ? Window::Openable(std::string(word)) : "";
    if (address.empty())
      linked += WithoutMarkup(text.substr(0, gap));
    else
      linked += "<link=" + address + "><color=" + std::string(color) + ">" + std::string(word) + "</color></link>" +
                std::string(text.substr(word.size(), gap - word.size()));
    linked += text.substr(gap, 1);
    // The last word has no separator after it, so gap + 1 would pass the end.
    text.remove_prefix(std::min(gap + 1, text.size()));
  }
  return linked;
}

Built<Label> AddLinkedText(Site at, const Placement& placement, std::string_view text, const TextStyle& style) {
  auto label = kit::AddText(at, placement, "", style);
  const bool onPaper = style.color.r + style.color.g + style.color.b < 1.5f;
  label->SetMarkup(WithHyperlinks(text, onPaper ? "#1E5FA8" : "#A9DCFF"));
  label->touchable = true;
  label.AddComponent<OpenHyperlinks>();
  return label;
}
