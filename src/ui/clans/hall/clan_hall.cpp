/*
 * Builds the hall page and keeps it current. HallColumns decides whether header and chest stand
 * beside the feed or above it. HallHead redraws when the session reports a change and requests
 * online and ranking data when the page comes into view, while HallShelf looks at the connection
 * and the waiting duel on each frame to pick one of its three panels. The Add functions create the
 * parts and then fill in the widgets' references; BuildClanHall makes feed and banner before the
 * parts that use them.
 */
#include "ui/clans/hall/clan_hall.h"

#include "app/clan_connection.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "replies/clan_payloads.h"
#include "shared_data/player/player.h"
#include "ui/clans/chest/chest_banner.h"
#include "ui/clans/chest/chest_state.h"
#include "ui/clans/clan_page.h"
#include "ui/clans/hall/card_request.h"
#include "ui/clans/hall/clan_feed.h"
#include "ui/clans/hall/donations.h"
#include "ui/clans/hall/duels.h"
#include "ui/clans/people/view.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"
#include "webapi/clan_requests.h"
#include "webapi/leaderboard_requests.h"

using namespace kit;

namespace {

// HeadFoot is the distance from the top of the page to the header's lower edge. Banner and feed
// are placed by it, so a change of HeadHeight moves them too.
constexpr float HeadHeight = 134, HeadFoot = HeaderHeight + 8 + HeadHeight, ShelfHeight = 104;

// ---- The header

class HallHead final : public Widget {
 public:
  Ref<Image> shield, ring;
  Ref<Label> name, score, rank, change, online;
  Ref<Rect> standing, waiting;  // `waiting` takes the place of the clan's score while the player's duel is on offer
  Ref<Rect> chestPlace;
  Ref<Badge> ready;

 private:
  void WhenCreated() override {
    Listen(Session::Now()->changed, &HallHead::Refresh);
    Listen(Session::Now()->clanUpdated, [this](const ClanInfoPayload& clan) {
      const int members = clan.clan.MemberCount();
      // The online count is capped at the number of members: 31 online among 30 members is shown
      // as 30 of 30.
      online->SetText(Localised("SoManyHere", std::min(clan.onlineCount, members), members));
    });
    Refresh();
  }

  // Each time the player opens the hall, the members' online status and the clan's ranking are requested.
  void EachFrame() override {
    // The exchange stores the new state and yields the old one, so the requests below go out only
    // in the frame in which the page comes into view.
    if (std::exchange(isSeen, IsOnSeenPage(object)) || !isSeen) return;
    ClanConnection::Now()->GetUpdatedClan(0);
    const Player& player = Mine();
    LeaderboardWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Global, player,
                                WhileAlive([this](const Json& board) { ShowRank(board); }), {.quiet = true});
  }

  void Refresh() {
    const Clan* clan = Session::Now()->playerClan.get();
    // Without a clan, the header keeps what it showed last.
    if (!clan) return;
    shield->picture = EmblemPicture(SpriteManager::ClanArt(clan));
    SetName(*name, clan->Name);
    score->SetText(Grouped(clan->Score));
    const ChestState now = ChestState::Now();
    chestPlace->SetActive(now.takesPart);
    ring->fill = now.Part();
    ready->count = now.ready ? -1 : 0;
    const bool waits = Session::Now()->waitingForFriendlyBattle;
    standing->SetActive(!waits), waiting->SetActive(waits);
  }

  // The arrow compares with the player's last visit.
  void ShowRank(const Json& board) {
    // The place is the clan's index in the reply, counted from 0, or -1 if it is not listed. Index
    // 4 is shown as #5.
    int place = -1;
    for (size_t i = 0; i < board.Count() && place < 0; ++i)
      if (board[i]["id"].Text() == Mine().ClanID) place = int(i);
    rank->SetText(place < 0 ? "" : "#" + Grouped(place + 1));
    if (place < 0) return change->SetText("");  // the last known place is kept
    Preferences& store = Session::Now()->TheStore();
    // The old place must be read before it is overwritten. It is -1 before the first visit and
    // after a change of clan, when NoteCurrentClan resets it; no arrow is shown then.
    const int previous = store.GetInt("ClanHubRank", -1);
    store.Set("ClanHubRank", place);
    if (previous < 0 || previous == place) return;
    // A smaller index is better, so moving from 9 to 6 gives a gain of 3.
    change->SetText(Gained(previous - place));
    change->color = place < previous ? tint::Gain : tint::Short;
  }
  bool isSeen = false;
};

void AddHead(Site at, const Ref<ClanPage>& root, const Ref<ChestBanner>& banner) {
  auto board = AddPanel(
      at,
      {.anchor = Anchor::AcrossTop, .size = {-12, HeadHeight}, .position = {0, -HeaderHeight - 8}, .pivot = Pivot::Top},
      Board());
  const Ref<HallHead> head = board.AddComponent<HallHead>();
  head->shield = AddEmblem(board, FromLeft({24, 0}, {106, 106}), {});
  head->name = AddName(board, FromLeft({144, 36}, {330, 40}), " ", Left(Title(32)));
  auto line = AddValue(board, FromLeft({144, -4}, {330, 36}), "Cup", "0", Title(23, tint::Gold), 0);
  // Rank and change are added to this same line below, so hiding `standing` hides them together
  // with the score.
  head->standing = line->rect;
  head->score = line->rect.FindBelow<Label>();
  line->spacing = 14;
  head->rank = AddText(line, {}, "", Title(22, tint::Muted)),
  head->change = AddText(line, {}, "", Title(20, tint::Gain));
  head->waiting =
      AddText(board, FromLeft({144, -4}, {344, 32}), Localised("WaitsForDuel"), Left(Title(23, tint::Gold)))->rect;
  AddPlate(board, FromLeft({148, -42}, {16, 16}), Flat(Rgb(0x7CE0B0), 8));
  head->online = AddText(board, FromLeft({174, -42}, {300, 28}), "", Left(Words(21, tint::Muted)));
  auto chest = board.Add("Chest", FromRight({122, 0}, {98, 98}));
  // Ring, button and badge are all inside this place, so Refresh hides them at once when the clan
  // takes no part.
  head->chestPlace = chest;
  head->ring = AddRing(chest, Middle({}, {94, 94}), 0);
  AddKnob(chest, Middle({}, {82, 82}), "Clan chest")->Does([banner] { banner->Toggle(); });
  head->ready = AddBadge(chest, OnCorner(Anchor::TopRight, {30, 30}, {-12, -12}));
  AddKnob(board, FromRight({24, 0}, {86, 86}), "Sign Info")->Does([root](PushButton& info) {
    ViewClan(info, Mine().ClanID, [root] { root->BrowseClans(); });
  });
}

// On a wide screen, header and chest are beside the feed and the shelf, in columns that are each as wide as a phone.
// Otherwise they are above the feed, which fills the room that they leave.
class HallColumns final : public Widget {
 public:
  Ref<Rect> side;  // header and chest
  Ref<Rect> talk;  // feed and shelf
  Ref<ClanFeed> feed;
  Ref<ChestBanner> banner;

 private:
  void Arrange() override {
    constexpr float Phone = 720, Widest = 900;  // a single column of text is hard to read if it is wider
    const float room = rect.ParentRect()->Width();
    const bool wide = room >= TwoPhones;
    // In two columns, a room of 2000 gives a width of 1440 and a half of 720; a single column
    // stops at 900. With a half of 0, both parts cover the full width, and only the feed's upper
    // inset keeps it clear of the header.
    rect.SetWidth(std::min(wide ? 2 * Phone : Widest, room));
    const float half = wide ? rect.Width() / 2 : 0;
    side->Set(All({0, half, 0, 0})), talk->Set(All({half, 0, 0, 0}));
    // In a single column the feed also makes way for the banner's current room, so the layout has
    // to run again whenever that room changes.
    feed->rect.Set(
        All({0, 0, wide ? HeaderHeight + 2 : HeadFoot + 6 + banner->Room(), FooterHeight + ShelfHeight + 8}));
  }
};

// The mouse wheel scrolls the messages from anywhere on the page.
class WheelForTalk final : public Component, public IDraggable {
 public:
  Ref<ScrollView> talk;

 private:
  // Drags are declined, so this component acts on the wheel alone.
  bool WantsDrag(const Touch&) override { return false; }
  bool Wheel(float lines) override { return talk->Wheel(lines); }
};

// ---- The shelf: requests, duels, chat; or the reason why these are unavailable

class HallShelf final : public Widget {
 public:
  Ref<Rect> buttons, typing, disconnected;
  Ref<PushButton> cards, duel, cancel, send;
  Ref<kit::TextField> field;
  Ref<BackKey> back;

  // Sets the state, the back key and the focus together. The panels themselves are switched by
  // EachFrame.
  void SetTyping(bool on) {
    isTyping = on;
    back->SetEnabled(on);
    on ? field->input->Focus() : field->input->Unfocus();
  }

  void Send() {
    const std::string text = field->input->Text();
    // Text that is empty or consists only of blanks is not sent; typing just ends.
    if (text.find_first_not_of(" \t\n") != text.npos) {
      ClanMessage words;
      words.messageType = ClanMessageType::Chat;
      words.MessageText = text;
      // If sending fails, the text stays in the field and typing goes on, so that the player can
      // try again.
      if (!ClanConnection::Now()->SayToClan(words)) return field->input->Focus();
      field->input->SetText("");
    }
    SetTyping(false);
  }

 private:
  void WhenCreated() override { SetTyping(false); }
  void EachFrame() override {
    const Session& session = *Session::Now();
    const bool connected = ClanConnection::Now()->ClanChatIsAvailable();
    // While a pointer is down, a lost focus does not end typing. Otherwise a press on the send
    // button that takes the focus could hide the button before it is released.
    if (isTyping && !field->input->Focused() && !engine.interface.pointer.down) SetTyping(false);
    // Text that has been typed is kept while the connection is down.
    const bool waits = session.waitingForFriendlyBattle;
    // Typing comes first, even without a connection. A waiting duel also keeps the buttons visible
    // then, because the one for cancelling is among them.
    const Ref<Rect>& shown = isTyping ? typing : connected || waits ? buttons : disconnected;
    for (const Ref<Rect>& part : {buttons, typing, disconnected})
      if (part->Active() != (part == shown)) part->SetActive(part == shown);
    if (cancel->object.Active() != waits) cancel->object.SetActive(waits), duel->object.SetActive(!waits);
    send->busy = !connected;
    // The remaining wait is checked once a second, beginning with the first frame.
    if (Time().unscaled < nextSecond) return;
    nextSecond = Time().unscaled + 1;
    const bool mayAsk = donations::UntilMayRequest().ticks <= 0;
    cards->press = mayAsk ? Press::Offer : Press::Quiet;
    // Only a change starts or stops the motion; calling Wiggle each second would restart it during
    // its opening pause of two seconds.
    if (mayAsk != wiggling.Playing()) Wiggle(mayAsk);
  }
  // The cards move while the player may request some.
  void Wiggle(bool on) {
    Rect& sign = cards->icon->rect;
    // Stopping the motion may leave the icon tilted, so its angle is reset before anything else
    // happens.
    wiggling.Kill();
    sign.angle = 0;
    if (!on) return;
    wiggling = Play(Motion()
                        .Pause(2)
                        .Then(TurnTo(sign, 12, 0.12))
                        .Then(TurnTo(sign, -12, 0.2))
                        .Then(TurnTo(sign, 0, 0.12))
                        .Loops(Forever)
                        .RealTime());
  }
  bool isTyping = false;
  double nextSecond = 0;
  Tween wiggling;
};

// The three panels fill the same place, and HallShelf shows one of them at a time.
void AddHallShelf(Site at) {
  auto place = at.Add("Shelf", {.anchor = Anchor::AcrossBottom,
                                .size = {0, ShelfHeight},
                                .position = {0, FooterHeight - 4},
                                .pivot = Pivot::Bottom});
  const Ref<HallShelf> shelf = place.AddComponent<HallShelf>();
  auto buttons = place.Add("Buttons", All());
  shelf->buttons = buttons;
  shelf->cards = AddButton(buttons, Middle({-204, 2}, {278, 88}), Localised("NeedCards"), Press::Offer, Token("Cards"));
  shelf->cards->Does([shelf] { AskForCards(shelf->engine); });
  // Duel and cancel share this placement, since one replaces the other while a duel is on offer.
  const Placement duels = Middle({56, 2}, {218, 88});
  shelf->duel = AddButton(buttons, duels, Localised("Duel"), Press::Offer, Token("Swords"));
  shelf->duel->Does([shelf] { OpenPopup(shelf->engine, BuildDuelOffer); });
  shelf->cancel = AddButton(buttons, duels, Localised("Cancel"), Press::Quiet);
  shelf->cancel->Does([] { ClanConnection::Now()->CancelFriendlyBattle(); });
  AddButton(buttons, Middle({264, 2}, {176, 88}), Localised("Chat"), Press::Offer, Token("Sign Speech"))->Does([shelf] {
    shelf->SetTyping(true);
  });

  auto typing = place.Add("Typing", All());
  shelf->typing = typing;
  auto field = AddField(
      typing, {.anchor = Anchor::AcrossBottom, .size = {-140, 86}, .position = {-52, 11}, .pivot = Pivot::Bottom},
      Localised("ChatHint"));
  field->tallest = 239, field->text->size = 26;  // seven lines
  shelf->field = field;
  shelf->send = AddKnob(typing, FromRight({18, 2}, {86, 86}), "Sign Play", Press::Call);
  shelf->send->Does([shelf] { shelf->Send(); });
  // The enter key takes the same path as the send button, including the check for blank text.
  field->Listen(field->input->entered, [shelf](const std::string&) { shelf->Send(); });
  shelf->back = typing.AddComponent<BackKey>();
  shelf->back->Listen(shelf->back->pressed, [shelf] { shelf->SetTyping(false); });

  auto disconnected = place.Add("No connection", All());
  shelf->disconnected = disconnected;
  auto words = AddInline(disconnected, All({20, 20, 0, 0}));
  AddPicture(words, Middle({}, {44, 44}), Token("Hourglass"));
  AddText(words, {}, Localised("ClanChatNotConnected"), Words(23));
}

}  // namespace

void BuildClanHall(Site page, const Ref<ClanPage>& root) {
  // This comes before the parts are built: a change of clan must restart the waiting time that the
  // shelf reads and clear the old rank that the header compares with.
  donations::NoteCurrentClan();
  AddWall(page);
  AddShelf(page, ShelfHeight);
  auto middle = page.Add<HallColumns>("Middle", {.anchor = Anchor::DownMiddle});
  auto talk = middle.Add("Talk", All());
  middle->talk = talk;
  middle->feed = BuildClanFeed(talk, All());
  page.AddComponent<WheelForTalk>()->talk = middle->feed->window;
  auto side = middle.Add("Side", All());
  middle->side = side;
  middle->banner = BuildChestBanner(side, HeadFoot + 6, root);
  AddHead(side, root, middle->banner);
  // The shelf belongs to the same column as the feed, so both move together when the layout
  // changes.
  AddHallShelf(talk);
}
