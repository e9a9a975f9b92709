// A sheet of paper with text: a letter to the player, or a news item.
#pragma once

#include "core/datetime.h"
#include "ui/kit/buttons.h"
#include "ui/kit/flow.h"
#include "ui/rewards/gifts/gifts.h"

struct Letter {
  struct Answer {
    std::string text;
    kit::Press press = kit::Press::Offer;
    std::function<void(const Ref<Rect>& from)> does;
  };
  std::string id = {};
  std::string token = {};  // a small picture beside it
  std::string headline = {}, text = {};
  DateTime date = {};
  bool linked = false;  // web addresses in its text can be tapped; only for texts from the server
  std::vector<Gift> gifts = {};
  std::vector<Answer> answers = {};  // two at most
  std::function<void()> opens = {};  // shows the sender when the small picture is tapped

  // A large picture above it, from the web; fetched when it is first seen.
  std::string image = {}, film = {};
  PictureRef picture = {};
  bool plays = false;  // it is the preview of a video

  bool busy = false;  // waits for the server
  float folded = 0;   // 1: it is gone
  float high = 0;     // measured height
};
using LetterRef = std::shared_ptr<Letter>;

// A list of letters. Those that are removed fold up.
class LetterList final : public Widget {
 public:
  void Show(std::vector<LetterRef> letters);
  void SetBusy(const std::string& id, bool busy);

  Ref<kit::RowList> rows;
  Ref<Rect> empty;

 private:
  void EachFrame() override;
  void Count();
  void Redraw() { stale = true; }  // after a letter has changed
  void FetchPicture(const LetterRef& letter);
  std::vector<LetterRef> letters, withoutPicture;
  bool stale = false;
  friend Ref<LetterList> AddLetters(Site at, const Placement& placement, const std::string& none,
                                    const std::string& hint);
};
Ref<LetterList> AddLetters(Site at, const Placement& placement, const std::string& none, const std::string& hint);
