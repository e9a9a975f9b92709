/*
 * Shows the clan chest as a strip that folds in and out by scaling its height. Refresh redraws it
 * from a new ChestState at each session change and once a second for the countdown, and decides
 * there whether it is unfolded. Toggle only records the player's wish and leaves the rest to
 * Refresh.
 */
#include "ui/clans/chest/chest_banner.h"

#include "app/clan_connection.h"
#include "app/parts/asks.h"
#include "core/texts.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "ui/clans/chest/chest_state.h"
#include "ui/clans/clan_page.h"
#include "ui/clans/hall/donations.h"
#include "ui/kit/words.h"
#include "webapi/chest_requests.h"

using namespace kit;

namespace {
constexpr float High = 96, Gap = 6;
}

// Follows the folding: 102 when open, 51 halfway, 0 when closed.
float ChestBanner::Room() const { return (High + Gap) * rect.scale.y; }

void ChestBanner::WhenCreated() {
  Listen(Session::Now()->changed, &ChestBanner::Refresh);
  rect.scale.y = 0;
  Refresh();
}

void ChestBanner::EachFrame() {
  if (Time().unscaled < nextSecond) return;
  nextSecond = Time().unscaled + 1;
  Refresh();
  constexpr double Pause = 15;
  const ChestState now = ChestState::Now();
  // While the chest is filling, the time left is above zero, so this passes only once the next
  // reset time is reached. Until newer clan data moves that time, the request is repeated at most
  // every 15 seconds.
  if (!now.takesPart || now.left.ticks > 0 || Time().unscaled < asksAgain) return;
  asksAgain = Time().unscaled + Pause;
  ClanConnection::Now()->GetUpdatedClan(0);  // the next week has begun
}

void ChestBanner::Refresh() {
  const ChestState now = ChestState::Now();
  level->SetText(Localised("LevelDisplay", Format("{0}/{1}", now.level, now.levels)));
  bar->have = float(now.have), bar->need = float(std::max(now.need, 1));
  bar->fill = now.ready ? Fill::Ready : Fill::Plain;
  time->SetText(Localised(now.isFilling ? "EndsIn" : "StartsIn", donations::InWords(now.left)));
  time->object.SetActive(!now.ready);
  open->object.SetActive(now.ready);
  // Acts only on a change, because Refresh runs every second.
  if (now.ready != hops->playing) now.ready ? hops->Play() : hops->Reset();

  // This is the default; the player's own choice overrides it in both directions. Neither shows
  // the banner to a clan that does not take part.
  const bool worthIt = now.ready || (now.isFilling && now.playerCounts);
  if (std::exchange(shown, now.takesPart && wanted.value_or(worthIt)) == shown) return;
  unfolding.Kill();
  unfolding = Play(ScaleYTo(rect, shown ? 1 : 0, 0.25).Eased(Ease::OutCubic).RealTime());
}

Ref<ChestBanner> BuildChestBanner(Site at, float down, const Ref<ClanPage>& root) {
  auto banner = at.Add<ChestBanner>("Chest banner", Across(High, 6, down));
  auto row = AddRow(banner, All());
  row->Does([root] { root->ShowChest(); });
  auto chest = AddPicture(row, FromLeft({14, 0}, {84, 84}), Token("Clan chest"));
  MakeTappable(chest, [root] { root->PreviewChest(); });
  banner->hops = chest.AddComponent<UIScaler>();
  banner->hops->scaleSize = {1.12f, 1.12f}, banner->hops->time = 0.4, banner->hops->delay = 0;
  banner->hops->scriptEnabled = true;
  banner->level = AddText(row, FromLeft({112, 24}, {330, 30}), "", Left(Title(23, tint::Gold)));
  banner->bar = AddMeter(row, FromLeft({112, -16}, {330, 38}), 0, 1);
  banner->time = AddText(row, FromRight({20, 0}, {236, 40}), "", Right(Words(22)));
  banner->open = AddButton(row, FromRight({14, 0}, {232, 76}), Localised("OpenNow"), Press::Call);
  banner->open->Does([](PushButton& button) { OpenClanChestWebRequest::Send(Asks(button)); });
  return Ref<ChestBanner>(*banner);
}
