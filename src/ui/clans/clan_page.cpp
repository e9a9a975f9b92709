/*
 * Chooses what the clan page shows and keeps two layers: home, which follows the session, and
 * over, which holds at most one page opened on top of it. Refresh runs at each session change but
 * rebuilds home only when the view or the clan differs, so that ordinary changes leave the
 * player's page alone.
 */
#include "ui/clans/clan_page.h"

#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/clans/chest/chest_state.h"
#include "ui/clans/chest/clan_chest.h"
#include "ui/clans/find/clan_browser.h"
#include "ui/clans/hall/clan_hall.h"
#include "ui/kit/notices.h"
#include "ui/kit/popup.h"

using namespace kit;

void ClanPage::WhenCreated() {
  Listen(Session::Now()->changed, &ClanPage::Refresh);
  Refresh();
}

ClanPage::View ClanPage::Wanted() const {
  const Session& session = *Session::Now();
  // The order decides: offline hides all else, then the level is checked, and only then whether
  // there is a clan.
  if (session.offlineMode) return View::Offline;
  if (session.player->PlayerProgress.Level < SharedConstants::MinClanPlayerLevel) return View::Locked;
  return session.player->ClanID.empty() ? View::Browser : View::Hall;
}

void ClanPage::Refresh() {
  const View wanted = Wanted();
  const std::string& clan = Mine().ClanID;
  // The clan is compared too, because moving from one clan to another leaves the view at Hall.
  if (wanted == view && clan == clanId) return;
  view = wanted, clanId = clan;
  // A page opened over the old home belongs to the previous clan or view, so it goes first.
  GoBack();
  if (home) home->Destroy();
  home = rect.Make([this](Site at) {
    auto page = at.Add("Home", All());
    if (view == View::Browser) {
      BuildClanBrowser(page, nullptr);
    } else if (view == View::Hall) {
      BuildClanHall(page, Ref<ClanPage>(*this));
    } else {
      AddWall(page);
      AddEmpty(page, Middle({}, {700, 400}), "Banner", Localised("Clan"),
               view == View::Offline ? Localised("NeedsServer")
                                     : Localised("UnlockClans", SharedConstants::MinClanPlayerLevel + 1));
    }
    return page;
  });
}

// ---- Opened over the hall

void ClanPage::Open(std::function<void(Site)> layout) {
  GoBack();
  over = rect.Make([&](Site at) {
    auto page = at.Add("Over", All());
    // Sits on the opened page itself, so it listens only while that page exists.
    auto back = page.AddComponent<BackKey>();
    back->Listen(back->pressed, [this] { GoBack(); });
    layout(page);
    return page;
  });
}

void ClanPage::GoBack() {
  if (over) over->Destroy();
}

void ClanPage::BrowseClans() {
  Open([this](Site page) { BuildClanBrowser(page, [this] { GoBack(); }); });
}
void ClanPage::ShowChest() {
  Open([this](Site page) {
    BuildClanChest(
        page, [this] { GoBack(); }, [this] { PreviewChest(); });
  });
}
void ClanPage::PreviewChest() {
  const ChestState now = ChestState::Now();
  // While filling, this is the level being worked towards, afterwards the one reached, counted
  // from 0. With 5 levels, level 2 gives 2 while filling and 1 afterwards; level 5 gives 4 in both
  // cases, and level 0 never goes below 0.
  previewsChest.Raise(std::max(now.isFilling ? std::min(now.level, now.levels - 1) : now.level - 1, 0));
}

Ref<ClanPage> BuildClanPage(Site page) { return page.Add<ClanPage>("Clan page", All()); }
