// The player's accounts outside the game: the platform's games service with its achievements, and the network where
// their friends are. It also decides when to ask for a rating. It lives as long as the process, so its counters survive
// a restart of the client.
#pragma once

#include <map>
#include <string>

#include "core/event.h"
#include "core/only_one.h"
#include "engine/object/component.h"
#include "engine/services/services.h"
#include "engine/ui/image.h"

struct AchievementReportPayload;

class SocialManager final : public Component, public OnlyOne<SocialManager> {
 public:
  Event<> changed;    // the player has signed in or out somewhere; or there are new pictures of friends
  void Initialize();  // at each start. Signs the player in automatically, once, unless the player has signed out

  // ---- The games service
  void DoSocialAuthentication();
  void LogOutSocial();
  void ShowAchievementsUI();
  void ReportAchievement(const AchievementReportPayload& report);

  // ---- The friends' network
  bool ShowsFacebook() const;
  void CallFBLogin();
  void CallFBLogout();
  PictureRef GetFriendSprite(const std::string& id) const;  // null: none, or not loaded yet
  PictureRef OwnPicture() const { return GetFriendSprite(ServiceOf("FB").Self().id); }

  // ---- An account that belongs to another player of this game; `platform` is "FB" or "GP"
  void AssociateDeviceUsingSocialID(const std::string& platform);  // this device switches to the other player
  void MoveSocialIDToPlayer(const std::string& platform);          // the account is moved to this player

  // ---- Rating
  int GamesWonThisSession = 0;  // not counting battles against bots
  void OnMainMenuLoaded();
  bool isReadyForRatingPrompt = false;
  void DoAppRating();

 private:
  void WhenCreated() override { TellActivation(); }
  void WhenAppPaused(bool paused) override {
    if (!paused) TellActivation();
  }
  void TellActivation() { ServiceOf("FB").TellEvent("fb_mobile_activate_app", ""); }
  ISocialService& ServiceOf(const std::string& platform) const;
  void SignedIn(const std::string& platform);
  void LoadFriends(const std::string& platform, int tries);
  void LoadPictures(const std::vector<std::string>& ids);
  void SyncAchievements();
  bool MayRate() const;
  void Rated(bool now);

  void TellFriends() const;

  std::map<std::string, PictureRef> myFriends;  // by id, including the player's own
  bool socialActivated = false, hasRatedApp = false;
  int activateCount = 0;  // arrivals in the menu
};
