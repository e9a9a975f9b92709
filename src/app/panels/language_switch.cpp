/*
 * Keeps the chosen language in the store and applies it when the client starts. A tap on a tab
 * stores the new code and restarts the client; UseChosenLanguage() then reads that code, loads the
 * matching texts and fills in the words that ui/kit needs.
 */
#include "app/panels/language_switch.h"

#include "app/client_settings.h"
#include "core/texts.h"
#include "session/session.h"
#include "ui/kit/words.h"

namespace {

constexpr const char* Key = "Language";
// The order is that of the tabs, whose index is used to look up the code here.
constexpr struct {
  const char *code, *name;  // in the language itself
} Languages[] = {{"en", "English"}, {"de", "Deutsch"}};

// ui/kit does not read the text tables, so it is given its few texts.
void SetKitTexts() {
  kit::OwnWords& words = kit::Wording();
  words.decimal = Localised("DecimalMark");
  words.days = Localised("CountdownDays"), words.hours = Localised("CountdownHours");
  words.minutes = Localised("countdownMinutes"), words.seconds = Localised("CountdownSeconds");
  words.tabs = {Localised("Shop"), Localised("Decks"), Localised("Battle"), Localised("Clan"), Localised("Challenges")};
  words.currencies = {Localised("Gold"), Localised("Gems"), Localised("Dust"), Localised("RunePoints")};
  for (size_t i = 0; i < words.rarities.size(); ++i) words.rarities[i] = Localised("Rarity_" + std::to_string(i));
  words.troop = Localised("CardType_Troop"), words.spell = Localised("CardType_Spell");
  // Titan takes the name of rarity 4 instead of a text of its own.
  words.titan = Localised("Rarity_4"), words.level = Localised("LevelDisplay"), words.isNew = Localised("New");
  words.connectionSlow = Localised("ConnectionSlow"), words.connectionLost = Localised("ConnectionLost");
  words.tap = Localised("Tap"), words.tapOn = Localised("TapToGoOn");
  words.more = Localised("MoreOfThem"), words.readyToGrow = Localised("ReadyToUpgrade");
}

}  // namespace

void LanguageSwitch::UseChosenLanguage(Engine& engine) {
  ClientSettings& settings = engine.Use<ClientSettings>();
  // Until the player has chosen, the language from the client settings applies.
  Texts::Instance().SetLanguage(settings.Store().GetText(Key, settings.language));
  // "Shop" stands for the whole table: if it is missing, the kit keeps the words it has.
  if (Texts::Instance().Has("Shop")) SetKitTexts();
}

void LanguageSwitch::WhenCreated() {
  Listen(tabs->chosen, [this](int index) { LanguageToggleChange(Languages[index].code); });
}

void LanguageSwitch::LanguageToggleChange(const std::string& language) {
  Session& session = *Session::Now();
  // Tapping the language already in use must not restart the client.
  if (language == Texts::Instance().Language()) return;
  session.TheStore().Set(Key, language);
  // Saved before the restart, as the new start reads the choice from the store.
  session.TheStore().Save();
  session.loading.Raise(0.01f, "Restarting due to language change");
  session.restart();
}

Ref<LanguageSwitch> BuildLanguageSwitch(Site at, const Placement& placement) {
  std::vector<std::string> names;
  int here = 0;
  for (const auto& language : Languages) {
    // The size of the list so far is the index of this language: with "de" in use, one name is
    // already there and here becomes 1. Without a match the first tab is selected.
    if (language.code == Texts::Instance().Language()) here = int(names.size());
    names.push_back(language.name);
  }
  auto tabs = kit::AddTabs(at, placement, names, here);
  const Ref<LanguageSwitch> languages = tabs.AddComponent<LanguageSwitch>();
  languages->tabs = tabs;
  return languages;
}
