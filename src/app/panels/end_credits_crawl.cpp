#include "app/panels/end_credits_crawl.h"

#include <algorithm>

#include "art/models.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "shared_data/rules/meta_ruleset.h"
#include "shared_data/rules/names.h"
#include "ui/kit/flow.h"
#include "webapi/shell.h"

using namespace kit;

void EndCreditsCrawl::BeforeFirstFrame() { allowExitTime = Time().unscaled + disallowExitForSeconds; }

void EndCreditsCrawl::EachFrame() {
  const bool mayExit = Time().unscaled >= allowExitTime;
  popup->closable = mayExit;
  cross->SetActive(mayExit);
  if (!held) credits->position.y += Speed * Time().unscaledStep;
  if (credits->position.y > credits->Height() + rect.Height()) ExitCredits();
}

void EndCreditsCrawl::Dragged(const Touch& touch) {
  const float moved = touch.step.y / rect.ToScreen().up.y;
  credits->position.y = std::clamp(credits->position.y + moved, rect.Height() / 4, credits->Height() + rect.Height());
}

void EndCreditsCrawl::ExitCredits() {
  if (Time().unscaled >= allowExitTime) popup->Close();
}

// ---- The layout

namespace {

constexpr int Abreast = 3;

void AddCast(Site page) {
  std::vector<std::string> cast;
  for (const MetaCardRule& card : IGameMaster::Now()->metaRuleset->Cards) {
    const std::string key(
        card.CardId > 0 && card.CardId < int(std::size(Names::CardNames)) ? Names::CardNames[card.CardId] : "");
    if (card.CardType == CardType::Troop && art::HasModel(key)) cast.push_back(key);
  }
  for (size_t first = 0; first < cast.size(); first += Abreast) {
    const size_t count = std::min(cast.size() - first, size_t(Abreast));
    auto line = page.Add("Cast", Across(200, 0));
    for (size_t i = 0; i < count; ++i) {
      const float x = (float(i) - float(count - 1) / 2) * 180;
      AddPicture(line, FromTop({x, 74}, {150, 150}), Token(cast[first + i]));
      AddText(line, FromTop({x, 168}, {172, 30}), Localised(cast[first + i] + "_Name"), Words(22));
    }
  }
}

}  // namespace

Ref<Popup> BuildCredits(Site at) {
  auto popup = AddPopup(at, {.title = Localised("Credits"), .size = {632, 1000}, .closable = false});
  auto window = popup.Add<EndCreditsCrawl>("Window", All({34, 34, 56, 34}));
  window.AddComponent<Mask>();
  window.AddComponent<TouchArea>();
  window->popup = popup;
  window->cross =
      AddCross(popup, {.anchor = Anchor::TopRight, .size = {66, 66}, .position = {-30, -6}, .pivot = Pivot::Center});
  popup->Listen(window->cross->Find<PushButton>()->clicked,
                [crawl = Ref<EndCreditsCrawl>(*window)] { crawl->ExitCredits(); });

  auto page = window.Add<Flow>("Credits", {.anchor = Anchor::AcrossBottom, .pivot = Pivot::Top, .fitsHeight = true},
                               28.0f, Edges{0, 0, 0, 0});
  window->credits = page;
  page->rect.position.y = 360;  // it has begun already
  const auto say = [&](float side, const std::string& text, const TextStyle& style) {
    AddLines(page, side, text, style)->align.x = 0.5f;
  };
  AddPicture(page, FromTop({}, {190, 190}), Token("Makers mark"));
  say(0, "Tolvark: Skarnfall", Title(48, tint::Gold));
  say(20, Localised("CreditsText"), Words(25));
  say(0, Localised("CreditsCast"), Title(36, tint::Gold));
  AddCast(page);
  say(0, Localised("CreditsEnd"), Title(36, tint::Gold));
  return popup;
}
