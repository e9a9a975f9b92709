// The server's current special offers, one for each track. An offer is shown with its picture, or not at all. When one
// expires, the server is asked for new ones. The launch offer opens on arrival, the others are in the shop.
#pragma once

#include <set>

#include "core/only_one.h"
#include "engine/object/component.h"
#include "engine/ui/image.h"
#include "shared_data/player/store.h"

class SpecialOffers final : public Component, public OnlyOne<SpecialOffers> {
 public:
  static constexpr const char* LaunchTrack = "launch";
  struct Shown {
    CurrentOffer offer;
    PictureRef picture;
    std::optional<DateTime> CountsTo() const;
    DateTime Ends() const;
  };
  std::vector<Shown> shown;
  Event<> changed;

  const Shown* Find(std::string_view offer) const;  // null once it is over
  bool OneEndsSoon() const;

  // The launch offer opens by itself, once. Others draw attention to the shop, once each.
  bool Greets() const { return LaunchOffer() || CallToShop(); }
  void Greet();

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void UpdateSpecialOffers();
  void GotPicture(const CurrentOffer& offer, const PictureRef& picture);
  const Shown* LaunchOffer() const;  // null if there is no unseen one
  const Shown* CallToShop() const;
  std::set<std::string> fetching;
  bool launchShown = false;  // since the start
  double nextCheck = 0;
};

// The text of the second button, and where it leads.
struct OfferLink {
  std::string text, target;
  static OfferLink Of(const CurrentOffer& offer);
  void Follow(Engine& engine) const;
};
