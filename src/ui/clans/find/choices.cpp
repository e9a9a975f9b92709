/*
 * Adds quicker ways to set a Stepper: tapping its value opens a popup, either to type a number or
 * to pick from the list of its words. A popup can outlast the stepper it was opened for, so each
 * holds a Ref to it and closes when it is gone. The region functions build on this, with positions
 * in a Regions list as the stepper's values.
 */
#include "ui/clans/find/choices.h"

#include <algorithm>

#include "app/parts/subject.h"
#include "core/alphabet.h"
#include "core/texts.h"
#include "ui/kit/flow.h"
#include "ui/kit/popup.h"
#include "webapi/device_facts.h"

using namespace kit;

namespace {

void WhenValueTapped(Stepper& stepper, std::function<void()> action) {
  const Ref<Button> value = stepper.label->object.AddComponent<Button>();
  value->Listen(value->clicked, std::move(action));
}

Ref<Popup> BuildNumberEntry(Site at, const Ref<Stepper>& stepper, std::function<void(const std::string&)> typed) {
  constexpr float Raised = 200;  // above the keyboard
  auto popup = AddPopup(at, {.title = stepper->rect.name, .size = {600, 330}, .place = {0, Raised}});
  CloseWhen(*popup, [stepper] { return !stepper; });
  auto field = AddField(popup, FromTop({0, 120}, {480, 84}), Localised("NumberHint"), 9);
  // Shared by the keyboard's enter and the OK button. The text goes to the caller as typed, so
  // checking and converting it is his task, and it is read before the popup closes.
  const auto done = [popup = Ref<Popup>(*popup), input = field->input, typed = std::move(typed)] {
    typed(input->Text());
    popup->Close();
  };
  popup->Listen(field->input->entered, [done](const std::string&) { done(); });
  AddButton(popup, FromBottom({0, 86}, {360, 100}), Localised("OK"), Press::Call)->Does(done);
  field->input->Focus();
  return popup;
}

class ChoiceRow final : public Widget {
 public:
  Ref<ListRow> row;
  Ref<Label> name;
  int index = 0;
};

Ref<Popup> BuildChoice(Site at, const std::string& title, const Ref<Stepper>& stepper) {
  auto popup = AddPopup(at, {.title = title, .size = {640, 1000}});
  CloseWhen(*popup, [stepper] { return !stepper; });
  const Ref<Popup> board = popup;
  auto list = AddList<ChoiceRow>(
      popup, All({32, 32, 54, 32}), 76,
      [stepper, board](Site window) {
        auto row = AddRow(window, Across(76, 4));
        auto choice = row.AddComponent<ChoiceRow>();
        choice->row = row;
        choice->name = AddText(row, All({24, 24, 0, 2}), "", Left(Title(25)));
        // The index is read when the row is tapped, not when it is built, because the list's
        // second function assigns it later and may do so again.
        row->Does([stepper, board, choice] {
          if (stepper) stepper->Set(choice->index);
          board->Close();
        });
        return choice;
      },
      [stepper](ChoiceRow& choice, int index) {
        choice.index = index;
        choice.row->own = stepper && stepper->value == index;
        choice.name->SetText(stepper ? stepper->words[size_t(index)] : "");
      });
  // Rows match the stepper's words one to one, so a row's index is also the stepper's value. The
  // words must be filled in before the popup opens.
  list->SetCount(int(stepper->words.size()));
  constexpr float Middle = 0.5f;
  list->ShowRow(stepper->value, Middle);
  return popup;
}

}  // namespace

void LetType(Stepper& stepper, std::function<void(const std::string&)> typed) {
  WhenValueTapped(stepper, [&stepper, typed = std::move(typed)] {
    OpenPopup(stepper.engine, BuildNumberEntry, Ref<Stepper>(stepper), stepper.WhileAlive(typed));
  });
}

void LetPick(Stepper& stepper, const std::string& title) {
  WhenValueTapped(stepper, [&stepper, title] { OpenPopup(stepper.engine, BuildChoice, title, Ref<Stepper>(stepper)); });
}

Regions RegionsOfClans(bool withAnywhere) {
  Regions all = GetLocationCodeStrings();
  const auto isCountry = [](const auto& region) { return region.first.starts_with("Country_"); };
  // Only the part from the first country on is sorted, by its displayed name in plain letters;
  // what stands before it keeps its order. Without a country the range is empty and nothing moves.
  std::ranges::sort(std::ranges::find_if(all, isCountry), all.end(), {},
                    [](const auto& region) { return PlainLetters(region.second); });
  // Inserted after sorting, so that it is always at index 0.
  if (withAnywhere) all.insert(all.begin(), {"_Any", Localised("_Any")});
  return all;
}

Built<Stepper> AddRegion(Site at, const Placement& placement, const Regions& regions, const std::string& key) {
  // An unknown key selects the first entry, which is "_Any" if the list was made with it.
  const auto here = std::ranges::find(regions, key, &Regions::value_type::first);
  auto stepper = AddStepper(at, placement, Localised("Region"), here == regions.end() ? 0 : int(here - regions.begin()),
                            0, int(regions.size()) - 1);
  // The words keep the order of the regions, so the caller can turn the stepper's value back into
  // a code only with the same list.
  for (const auto& [code, name] : regions) stepper->words.push_back(name);
  stepper->endless = true;
  stepper.AddComponent<SharesLine>();
  LetPick(*stepper, Localised("SelectRegion"));
  return stepper;
}
