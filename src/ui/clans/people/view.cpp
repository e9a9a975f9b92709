/*
 * Each function sends a request by id and opens the popup from the reply, which IfStillWanted
 * drops once it is outdated.
 */
#include "ui/clans/people/view.h"

#include "ui/clans/people/clan_info.h"
#include "ui/clans/people/profile.h"
#include "webapi/clan_requests.h"
#include "webapi/replay_requests.h"

using namespace kit;

void ViewProfile(Component& from, const std::string& publicProfileId) {
  const auto show = [&engine = from.engine](const PlayerProfile& player) { OpenPopup(engine, BuildProfile, player); };
  PublicProfileWebRequest::Send(publicProfileId, IfStillWanted<PlayerProfile>(from, show), {});
}

void ViewClan(Component& from, const std::string& clanId, std::function<void()> browse) {
  // `browse` is stored in the handler because the reply arrives after this call has returned.
  const auto show = [&engine = from.engine, browse = std::move(browse)](const ClanInfoPayload& clan) {
    OpenPopup(engine, BuildClanInfo, clan, browse);
  };
  ClanInfoWebRequest::Send(clanId, IfStillWanted<ClanInfoPayload>(from, show), {});
}
