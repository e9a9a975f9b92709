/*
 * Runs clan searches and lists the replies, beside a sheet of filters and, for players without a
 * clan, a form to found one. The steppers and `filters` mirror each other: a step goes through
 * TakeFilters into `filters`, typed text goes through the setters of ClanFilters, and ShowFilters
 * writes the result back with fresh limits. Default, filtered and name searches meet in Ask, which
 * numbers them, shows placeholders, and passes a reply to Show or a failure to OfferRetry.
 * BuildClanBrowser has to fill in the parts before WhenCreated runs, because that listens to them.
 */
#include "ui/clans/find/clan_browser.h"

#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "replies/clan_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/clans/find/clan_form.h"
#include "ui/clans/people/view.h"
#include "ui/kit/notices.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

// Gives a region key as ClanRegion::Of reads it: "Country_FR" for the code FR, or "_Any" while the
// country is unknown.
std::string HomeOf(const Player& player) {
  const std::string& country = player.Info.CountryCode;
  return country.empty() ? "_Any" : "Country_" + country;
}

}  // namespace

void ClanBrowser::WhenCreated() {
  filters.region = HomeOf(Mine());
  Listen(tabs->chosen, &ClanBrowser::ShowTab);
  // While filters are being changed, no search starts until the player says so.
  Listen(search->searched, [this](bool decided) {
    if (decided || !sheet->Active()) Search();
  });
  // One handler serves all of them and rereads them all, because the limits of one stepper can
  // depend on the value of another.
  for (const Ref<Stepper>* stepper : {&steppers.entry, &steppers.order, &steppers.region, &steppers.minMembers,
                                      &steppers.maxMembers, &steppers.minScore, &steppers.maxScore})
    Listen((*stepper)->changed, [this](int) { TakeFilters(); });
  // Typed text does not pass through TakeFilters: the setter parses it into `filters`, and
  // ShowFilters then moves the stepper there.
  const auto type = [this](const Ref<Stepper>& stepper, void (ClanFilters::*set)(std::string_view)) {
    LetType(*stepper, [this, set](const std::string& typed) { (filters.*set)(typed), ShowFilters(); });
  };
  type(steppers.minMembers, &ClanFilters::SetMinMembers), type(steppers.maxMembers, &ClanFilters::SetMaxMembers);
  type(steppers.minScore, &ClanFilters::SetMinScore), type(steppers.maxScore, &ClanFilters::SetMaxScore);
  ShowFilters();
  Unfold(false);
  ShowTab(0);
}

void ClanBrowser::EachFrame() {
  // Ask raises `searches`, so this starts one search at most, once the page is seen, and none if
  // the player has already searched.
  if (searches == 0 && IsOnSeenPage(object)) RunDefaultSearch();
}

void ClanBrowser::ShowTab(int tab) {
  // Members leave before anything is switched, so the founding part, which stays empty for them,
  // is not shown.
  if (tab == 1 && goBack) return goBack();
  const bool founds = tab == 1;
  founding->SetActive(founds);
  // Changing tabs closes the filters. Their values stay in `filters`, but count again only once
  // the sheet is open, since Search checks that.
  sheet->SetActive(false);
  for (Object* part : {&search->object, &sentence->object, static_cast<Object*>(found.Get())}) part->SetActive(!founds);
}

// ---- The filters

void ClanBrowser::ShowFilters() {
  // The two ends of a range bound each other: with 10 to 40 members, the lower stepper runs from 1
  // to 40 and the upper one from 10 to MaxClanSize. A change to one end must therefore renew the
  // limits of the other.
  const auto put = [](const Ref<Stepper>& stepper, int value, int least, int most) {
    stepper->value = value, stepper->least = least, stepper->most = most;
  };
  // The stepper holds an index while the filter holds a key, so the key is looked up here. A key
  // that the list lacks is shown as the first entry.
  const auto region = std::ranges::find(regions, filters.region, &Regions::value_type::first);
  put(steppers.entry, int(filters.recruitment), 0, int(ClanRecruitmentSearch::MAX) - 1);
  put(steppers.order, int(filters.sorting), 0, int(ClanSearchSortOrder::MAX) - 1);
  put(steppers.region, region == regions.end() ? 0 : int(region - regions.begin()), 0, int(regions.size()) - 1);
  put(steppers.minMembers, filters.minMembers, 1, filters.maxMembers);
  put(steppers.maxMembers, filters.maxMembers, filters.minMembers, SharedConstants::MaxClanSize);
  put(steppers.minScore, filters.minScoreIndex, 0, filters.maxScoreIndex);
  put(steppers.maxScore, filters.maxScoreIndex, filters.minScoreIndex, ClanFilters::LastScore);
}

// The casts and the lookup in `regions` rely on the ranges that ShowFilters gave the steppers.
// Calling it again at the end renews those ranges for the new values.
void ClanBrowser::TakeFilters() {
  filters.recruitment = ClanRecruitmentSearch(steppers.entry->value);
  filters.sorting = ClanSearchSortOrder(steppers.order->value);
  filters.region = regions[size_t(steppers.region->value)].first;
  filters.minMembers = steppers.minMembers->value, filters.maxMembers = steppers.maxMembers->value;
  filters.minScoreIndex = steppers.minScore->value, filters.maxScoreIndex = steppers.maxScore->value;
  ShowFilters();
}

// The sheet and the list take turns: after this, one is active and the other is not.
void ClanBrowser::Unfold(bool open) {
  sheet->SetActive(open);
  found->SetActive(!open);
  if (open) PlaySound(engine, "Open");
}

// ---- Searches

void ClanBrowser::RunDefaultSearch() {
  const PlayerInformation& info = Mine().Info;
  // Without a country code the search covers all places, and the sentence names no country.
  const bool known = !info.CountryCode.empty();
  Ask(known ? Localised("ClansOf", Localised("Country_" + info.CountryCode)) : Localised("RecruitmentSearch0"),
      [known, info](auto got, Asker asker) {
        // `info` is a copy, since a retry may send this again after the player's data has changed.
        SearchClansDefaultWebRequest::Send(known ? ClanLocationType::Country : ClanLocationType::All, info.CountryCode,
                                           info.ContinentCode, ClanSearchSortOrder::Score, std::move(got),
                                           std::move(asker));
      });
}

// While the filters are closed, they do not apply.
void ClanBrowser::Search() {
  const std::string& text = search->field->input->Text();
  if (!sheet->Active()) return text.empty() ? RunDefaultSearch() : SearchEverywhere();
  // The region's key doubles as the key of its text. `wanted` is fixed at this point, so a retry
  // repeats the same search even if the filters or the name have changed since.
  Ask(Localised("ClanFilters", Localised("RecruitmentSearch" + std::to_string(int(filters.recruitment))),
                Localised(filters.region), filters.minMembers, filters.maxMembers),
      [wanted = filters.For(text)](auto got, Asker asker) {
        SearchClansWebRequest::Send(wanted, std::move(got), std::move(asker));
      });
  // Closing comes last, because the check at the top takes a closed sheet to mean that no filters
  // apply.
  Unfold(false);
}

// Also serves the button under an empty list, where the search field may be blank. The `true` for
// Ask keeps an empty reply from offering this same search again.
void ClanBrowser::SearchEverywhere() {
  const std::string& text = search->field->input->Text();
  Ask(
      text.empty() ? Localised("RecruitmentSearch0") : Localised("ClansNamed", text),
      [text](auto got, Asker asker) {
        SearchClansWebRequest::Send(ClanFilters::Everywhere(text), std::move(got), std::move(asker));
      },
      true);
}

// Starts a search and makes earlier ones stale. If search 2 starts while search 1 is pending, the
// reply to 1 still carries the number 1, which differs from `searches`, so its clans or its
// failure are ignored.
void ClanBrowser::Ask(std::string says, Question send, bool everywhere) {
  sentence->text = says;
  isEverywhere = everywhere;
  const int number = ++searches;
  found->DestroyChildren();
  found->Make([](Site at) {  // placeholders until the reply arrives
    for (int i = 0; i < 3; ++i) {
      auto row = AddRow(at, Across(116, 24));
      const Ref<Fade> fade = row.AddComponent<Fade>(0.5f);
      // Delays of 0, 0.1 and 0.2 seconds make the three rows pulse one after another.
      row->Play(FadeTo(fade, 0.2f, 0.7).Loops(Forever, Loop::BackAndForth).After(0.1 * i).RealTime());
    }
  });
  send(WhileAlive([this, number](const std::vector<Clan>& clans) {
         if (number == searches) Show(clans);
       }),
       {.answered = WhileAlive([=, this](bool good) {
          // The retry keeps copies of the sentence, the question and the flag. It goes through Ask
          // again, so it gets a number of its own and the placeholders return.
          if (!good && number == searches) OfferRetry([=, this] { Ask(says, send, everywhere); });
        })});
}

void ClanBrowser::OfferRetry(std::function<void()> again) {
  found->DestroyChildren();
  found->Make([&](Site at) {
    AddButton(at.Add("Foot", Across(420)), Middle({}, {440, 104}), Localised("TryAgain"), Press::Call)->Does(again);
  });
}

// Clears the list first, so the placeholders also go when no clan was found. An empty result
// offers the wider search unless this one was already everywhere.
void ClanBrowser::Show(const std::vector<Clan>& clans) {
  found->DestroyChildren();
  found->Make([&](Site at) {
    if (clans.empty()) {
      AddEmpty(at, Across(420), "Banner", Localised("NoClansFound"), Localised("NoClansFoundHint"));
      if (!isEverywhere)
        AddButton(at.Add("Foot", Across(110)), Middle({}, {440, 104}), Localised("SearchEverywhere"), Press::Call)
            ->Does([this] { SearchEverywhere(); });
    }
    for (const Clan& clan : clans) {
      auto row = AddClanRow(at, clan);
      // The id is copied because `clans` is only lent for this call, while the tap comes later.
      row->Does([this, id = std::string(clan.id)] { ViewClan(*this, id); });
    }
  });
}

// ---- Layout

Built<ListRow> AddClanRow(Site at, const Clan& clan) {
  auto row = AddRow(at, Across(116, 24));
  AddEmblem(row, FromLeft({18, 0}, {92, 92}), SpriteManager::ClanArt(&clan));
  AddName(row, FromLeft({124, 24}, {370, 36}), clan.Name, Left(Title(27)));
  AddText(row, FromLeft({124, -22}, {150, 30}), Localised("CountOf", clan.MemberCount(), SharedConstants::MaxClanSize),
          Left(Words(21, tint::Muted)));
  AddValue(row, FromLeft({262, -22}, {200, 34}), "Cup", Grouped(clan.Score), Title(23, tint::Gold), 0);
  const bool full = clan.MemberCount() >= SharedConstants::MaxClanSize;
  // Clamped because it picks the colours and the text below: a value outside the enum falls back
  // to the nearest known kind.
  const auto kind = std::clamp(int(clan.Recruitment), 0, int(ClanRecruitmentType::MAX) - 1);
  static constexpr Color Tops[] = {Rgb(0x4FA89A), Rgb(0xB08A48), Rgb(0x6A5A58)},
                         Lows[] = {Rgb(0x2A6A64), Rgb(0x745526), Rgb(0x443838)};
  // Tiers count from 0 but are shown from 1: a MinimumTier of 4 reads as 5, and a player whose
  // Tier is 3 is too low for it. Closed clans skip the test, so they show their own text instead
  // of a tier.
  const bool tooHigh = kind != int(ClanRecruitmentType::Closed) && Mine().PlayerProgress.Tier < clan.MinimumTier;
  // Full clans and those beyond the player's tier share the third look. If both apply, the text
  // says that the clan is full.
  const size_t look = full || tooHigh ? 2 : size_t(kind);
  auto door = AddPlate(row, FromRight({18, 0}, {156, 54}), Framed(Tops[look], Lows[look], {26, 4}, 4));
  AddText(door, All({14, 14, 0, 2}),
          full      ? Localised("ClanFullTitle")
          : tooHigh ? Localised("ClanFromTier", clan.MinimumTier + 1)
                    : Localised("Recruitment" + std::to_string(kind)),
          Title(21));
  return row;
}

namespace {

// The range of 0 to 1 that `add` gives is just a start; ShowFilters sets the real ones.
void AddFilters(Site sheet, ClanBrowser& browser) {
  constexpr float High = 72, Side = 26;
  const auto add = [&](const char* name) {
    auto stepper = AddStepper(sheet, Across(High, Side), Localised(name), 0, 0, 1);
    stepper->endless = true;
    stepper.AddComponent<SharesLine>();
    return Ref<Stepper>(*stepper);
  };
  // A stepper's value is the index of its word, so the texts must be numbered from 0 in the order
  // of the enum.
  const auto named = [](const Ref<Stepper>& stepper, const char* stem, int count) {
    for (int i = 0; i < count; ++i) stepper->words.push_back(Localised(stem + std::to_string(i)));
  };
  auto& steppers = browser.steppers;
  named(steppers.entry = add("ClanEntry"), "RecruitmentSearch", int(ClanRecruitmentSearch::MAX));
  named(steppers.order = add("SortedBy"), "SortOrder", int(ClanSearchSortOrder::MAX));
  // The browser keeps the list because TakeFilters uses it to turn the stepper's index back into a
  // key.
  browser.regions = RegionsOfClans(true);
  steppers.region = AddRegion(sheet, Across(High, Side), browser.regions, "");
  steppers.minMembers = add("MembersFrom"), steppers.maxMembers = add("MembersUpTo");
  steppers.minScore = add("PointsFrom"), steppers.maxScore = add("PointsUpTo");
  // The end is included, as LastScore is itself a valid index.
  for (const Ref<Stepper>& scores : {steppers.minScore, steppers.maxScore})
    for (int i = 0; i <= ClanFilters::LastScore; ++i) scores->words.push_back(ClanFilters::ScoreText(i));
  auto foot = sheet.Add("Foot", Across(124, Side));
  AddButton(foot, Middle({}, {600, 108}), Localised("Search"), Press::Call)->Does([self = Ref<ClanBrowser>(browser)] {
    self->Search();
  });
}

}  // namespace

Ref<ClanBrowser> BuildClanBrowser(Site at, std::function<void()> goBack) {
  auto page = AddPage(at, 10);
  const Ref<ClanBrowser> browser = page.AddComponent<ClanBrowser>();
  // Tests `goBack` before it is moved into the browser; the code below has to ask the browser's
  // own copy.
  const std::string& second = goBack ? Localised("MyClan") : Localised("ClanCreation");
  browser->goBack = std::move(goBack);
  browser->tabs = AddTabs(page, Across(72, 14), {Localised("FindClan"), second});
  browser->search = AddSearch(page, Across(88, 24), Localised("ClanNameHint"));
  browser->sentence = AddButton(page, Across(80, 24), " ", Press::Quiet, Token("Sign Gear"));
  browser->sentence->rect.name = "Filters";
  browser->sentence->Does([self = browser] { self->Unfold(!self->sheet->Active()); });
  auto sheet = page.Add<Flow>("Filters", Fitted(8), 14.0f, Edges{0, 0, 20, 10});
  AddUnder(sheet, Board(24));
  AddFilters(sheet, *browser);
  browser->sheet = sheet;
  // This part exists for members too, because ShowTab switches it, but the form is added only for
  // players without a clan.
  auto founding = page.Add<Flow>("Founding", Fitted(8), 20.0f, Edges{0, 0, 20, 10});
  AddUnder(founding, Board(24));
  if (!browser->goBack) AddClanFounding(founding);
  browser->founding = founding;
  browser->found = page.Add<Flow>("Found", Fitted(), 8.0f);
  return browser;
}
