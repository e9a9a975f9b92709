/*
 * Fills a page whose content is still to come with a wall and one centred notice: a token, a title
 * and a hint.
 */
#include "ui/menu/later_pages.h"

#include "core/texts.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"

using namespace kit;

namespace {

void AddLater(Site page, const char* token, const std::string& title, const std::string& hint) {
  AddWall(page);
  AddEmpty(page, Middle({}, {700, 400}), token, title, hint);
}

}  // namespace

void BuildChallengesLater(Site page) { AddLater(page, "Cup", Localised("Challenges"), Localised("ChallengesLater")); }
