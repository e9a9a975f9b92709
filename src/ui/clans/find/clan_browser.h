// Finds clans: first those of the player's country, then any by name or by filters. The button above the list says what
// it shows. Players without a clan can found one here; members can look around and go back.
#pragma once

#include "ui/clans/find/choices.h"
#include "ui/clans/find/clan_filters.h"
#include "ui/kit/page.h"

class ClanBrowser final : public Widget {
 public:
  ClanFilters filters;
  std::function<void()> goBack;  // set for members: the second tab then leads back, instead of founding a clan

  Ref<kit::Tabs> tabs;
  Ref<kit::SearchField> search;
  Ref<kit::PushButton> sentence;  // says what the list shows, and opens the filters
  Ref<Rect> sheet, founding, found;
  struct {
    Ref<kit::Stepper> entry, order, region, minMembers, maxMembers, minScore, maxScore;
  } steppers;
  Regions regions;

  void ShowTab(int tab);
  void Unfold(bool open);
  void RunDefaultSearch();
  void Search();
  void SearchEverywhere();  // without the filters

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void TakeFilters();
  void ShowFilters();
  using Question = std::function<void(Got<std::vector<Clan>>, Asker)>;
  void Ask(std::string says, Question send, bool everywhere = false);
  void OfferRetry(std::function<void()> again);
  void Show(const std::vector<Clan>& clans);
  int searches = 0;  // only the latest one counts
  bool isEverywhere = false;
};
Ref<ClanBrowser> BuildClanBrowser(Site page, std::function<void()> goBack);

// A clan as a row of a list: shield, number of members, points, and whether the player can join.
Built<kit::ListRow> AddClanRow(Site at, const Clan& clan);
