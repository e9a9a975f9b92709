/*
 * Shows two character cards and sends the player's choice to SocialManager. Tapping a card goes
 * through Choose(), which redraws both and enables the button; the button confirms and closes the
 * popup. Closing leads to Leave(), which answers for the current player unless an answer was
 * already given. So one answer goes out whichever way the popup closes.
 */
#include "app/panels/associate_device_ui.h"

#include <algorithm>

#include "app/social_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/emblems.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

struct Character {
  std::string name;
  int tier, level;  // the tier from 0, the level from 1
};

class AssociateDeviceUI final : public Component {
 public:
  std::string platform;
  Ref<Image> cards[2];  // the current player, the other player
  Ref<PushButton> confirm;

  void Choose(int choice) {
    // The choice is the index of the card: 0 is the current player, 1 the other one.
    currentChoice = choice;
    confirm->interactable = true;
    for (int i = 0; i < 2; ++i) Show(i);
  }
  void Show(int card) {
    const bool chosen = card == currentChoice;
    cards[card]->picture = chosen ? Framed(Rgb(0xFFD468), Rgb(0xD98A2A), {18, 5}, 4)
                                  : Framed(tint::Wood, tint::WoodDark, {18, 5, false, 6}, 3);
  }
  void Confirm() {
    // Set before the popup closes, because closing calls Leave(), which would otherwise send a
    // second and perhaps different answer.
    confirmed = true;
    SocialManager& social = *SocialManager::Now();
    // Choice 1 gives this device to the other player; choice 0 moves the social account to the
    // current one.
    currentChoice == 1 ? social.AssociateDeviceUsingSocialID(platform) : social.MoveSocialIDToPlayer(platform);
  }
  // Closing it without an answer keeps the current player.
  void Leave() {
    if (confirmed) return;
    currentChoice = 0;
    Confirm();
  }

 private:
  // -1 matches neither card, so both start without the golden frame.
  int currentChoice = -1;
  bool confirmed = false;
};

Ref<Image> AddCharacter(Site at, float x, const Character& character) {
  auto card = AddPanel(at, FromTop({x, 344}, {288, 300}), {});
  card.AddComponent<Springy>();
  AddPicture(card, FromTop({0, 102}, {160, 160}), TierPicture(character.tier));
  AddName(card, FromTop({0, 212}, {256, 44}), character.name, Title(28));
  AddText(card, FromTop({0, 256}, {256, 36}), Localised("LevelDisplay", character.level), Words(24));
  return card;
}

}  // namespace

Ref<Popup> BuildAssociateDevice(Site at, const AssociateSocialIDPayload& other, const std::string& platform) {
  const Player& player = Mine();
  auto popup = AddPopup(at, {.title = Localised("ChooseCharacter"), .size = {664, 660}});
  AddText(popup, FromTop({0, 128}, {580, 80}), Localised("ChooseCharacter" + platform), Lines(Words(24)));
  const Ref<AssociateDeviceUI> self = popup.AddComponent<AssociateDeviceUI>();
  self->platform = platform;
  // It opens by itself, and leaving it is an answer, so a stray tap beside it must not close it.
  popup->lasts = true, popup->closable = false;
  // The back button counts as no answer: closing runs Leave().
  popup->Listen(popup->back->pressed, [popup = Ref<Popup>(*popup)] { popup->Close(); });
  // The other player's tier is counted from 1 and is shifted to count from 0, so 3 becomes 2; a
  // tier of 0 stays 0 instead of becoming -1.
  const Character characters[] = {
      {player.DisplayName, player.PlayerProgress.Tier, player.DisplayLevel()},
      {other.OtherPlayerName, std::max(other.OtherPlayerTier - 1, 0), other.OtherPlayerLevel}};
  for (int i = 0; i < 2; ++i) {
    // The centres are 304 units apart and a card is 288 wide, which leaves a gap of 16.
    self->cards[i] = AddCharacter(popup, i ? 152 : -152, characters[i]);
    const Ref<Button> button = self->cards[i]->rect.AddComponent<Button>();
    button->Listen(button->clicked, [self, i] { self->Choose(i); });
    self->Show(i);
  }
  self->confirm = AddButton(popup, FromBottom({0, 84}, {360, 100}), Localised("Ok"), Press::Call);
  self->confirm->interactable = false;
  self->confirm->Does([self, popup = Ref<Popup>(*popup)] { self->Confirm(), popup->Close(); });
  self->Listen(popup->closed, [self] { self->Leave(); });
  return popup;
}
