// Emotes that the players send each other, during a battle and after it: a board to choose from, and the bubbles that
// rise on either side.
#pragma once

#include <array>
#include <vector>

#include "engine/ui/motions.h"
#include "ui/battle/seat.h"
#include "ui/kit/buttons.h"

class EmoteUI;
class HandUI;

class Emote final : public Widget {
 public:
  void SetupEmote(bool fromYou, int emoteIndex);
  void AlignHorizontally(int index);  // index in its row, oldest first
  void Remove();

  Ref<EmoteUI> owner;
  Ref<Fade> fade;
  Ref<Rect> face;
  bool isSelf = false;

 private:
  Tween drift, row;
};

class EmoteButton final : public Control, public IPressable {
 public:
  int emoteIndex = 0;
  Ref<EmoteUI> owner;
  void OnPress();  // sends it to the opponent, and shows it here immediately

 private:
  void Tapped(const Touch&) override { OnPress(); }
};

class EmoteUI final : public Widget {
 public:
  static constexpr int Count = 11;
  static constexpr size_t MaxActiveEmotes = 4;  // per player

  // Loads the pictures while the gates are closed, so that the board opens without a delay.
  static void PreloadFaces(Engine& engine);
  void Bind(const Seat& seat);  // remains bound after the battle, when players can still send emotes
  void Unbind();
  void MoveToEndGame();  // moves the button down to where the tray was
  void PlaceToggle();    // puts it on the tray, or above the board while that is open
  void ToggleDisplay();
  void Close();
  bool IsOpen() const { return isOpen; }

  void ShowEmote(bool fromYou, int emoteIndex);  // ignores emotes that this client does not know
  void OnEmoteMutePress() { SetMuted(!muteEmotes); }

  // Set by the layout.
  Ref<HandUI> hand;  // covered by the board, which stays closed while a card is selected
  Ref<Fade> board;
  Ref<Rect> emoteDimmer;  // behind the board on the end screen; a tap on it closes the board
  Ref<Button> muteButton;
  Ref<Image> muteSign;
  Ref<kit::PushButton> toggle;
  std::array<Ref<Rect>, 2> origins;  // where bubbles start: the opponent's, the player's own

 private:
  friend class Emote;
  friend class EmoteButton;
  void SetMuted(bool muted);
  Seat seat;
  std::array<std::vector<Ref<Emote>>, 2> activeEmotes;  // oldest first
  bool isOpen = false, muteEmotes = false, isEndGame = false;
  Tween moving;
};

Ref<EmoteUI> BuildEmotes(Site screen);
