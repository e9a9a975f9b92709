// Draws attention to a page: a short text that bounces above its entry in the footer, optionally on gold.
#pragma once

#include "ui/kit/page.h"

// A short text on paper that bounces beside something to do.
float CalloutWidth(Engine& engine, std::string_view text);
Built<Image> AddCallout(Site at, Placement place, std::string_view text);  // as wide as its text

class Callout {
 public:
  Callout(kit::Tab tab, const char* textKey, bool golden) : tab(tab), textKey(textKey), golden(golden) {}
  void Show(kit::Menu& menu, bool shown);

 private:
  bool Shown() const { return bool(sign); }
  void Make(kit::Menu& menu, bool shown);
  kit::Tab tab;
  const char* textKey;
  bool golden;
  Ref<Rect> sign, gold;
};
