/*
 * Turns the messages of a clan's feed into rows: chat, notices, shared replays, duels and runes,
 * while requests for cards have a builder of their own elsewhere. AddFeedRows registers a builder
 * and a filler for each kind of row; the builder lays out an empty row, and the filler hands it
 * the message at an index through Show. A row can be filled again with another message, so tap
 * handlers are set once and read what Show last stored. HeightOf works from the message alone,
 * with the same texts, styles and edges as the builders, so the two must be changed together.
 */
#include "ui/clans/hall/feed_rows.h"

#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "app/replays.h"
#include "app/screens.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/record.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/hall/duels.h"
#include "ui/clans/hall/replay_info.h"
#include "ui/clans/hall/request_row.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/view.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

constexpr float TalkMargin = 32, TalkSide = 104, TextSide = 20, TalkHead = 40, TalkFoot = 16;
constexpr float RowSide = 24;  // of all other rows

TextStyle TalkText() { return Lines(Left(Inked(23))); }

// Words that a member has added to a replay or a duel. Their row is higher if they need more than one line.
struct AddedWords {
  TextStyle style;
  Edges room;       // within the row
  float rowHeight;  // with a single line
  Ref<Label> AddTo(Site row) const { return AddText(row, All(room), "", style); }
  // The words wrap at the width left inside the row, and the row grows only once they no longer
  // fit. For a replay in a list 700 wide that is 700 - 48 - 18 - 174 = 460. Words 30 high need 10
  // + 102 + 30 = 142, so the row stays at 146, while words 60 high make it 172.
  float RowHeight(Engine& engine, const std::string& words, float listWidth) const {
    const float wide = listWidth - 2 * RowSide - room.left - room.right;
    return std::max(rowHeight, room.top + room.bottom + SizeOf(engine, words, style, wide).y);
  }
};
AddedWords ReplayWords() { return {Lines(Left(Title(25))), {18, 174, 10, 102}, 146}; }
AddedWords DuelWords() { return {Lines(Left(Words(21))), {124, 234, 53, 49}, 130}; }

// The record that some messages carry as their text; an empty one if there is none.
template <class Card>
Card CardWith(const ClanMessage& message) {
  // Text that does not read as a Card gives one with default values, so callers use its fields
  // without a check. Nothing is cached: HeightOf and Show each parse the same message.
  Read<Card> card{std::string_view(message.MessageText)};
  return card ? std::move(*card) : Card();
}

// ---- Chat

class TalkRow final : public Widget {
 public:
  Ref<Image> rank;
  Ref<Label> name, age, text;
  // Kept for the tap on the rank sign, whose handler is set before any message is known.
  ClanRank speaker = ClanRank::Member;

  void Show(const ClanMessage& message, bool own) {
    speaker = message.InitiatingPlayerRank;
    const PictureRef sign = RankPicture(message.InitiatingPlayerRank);
    rank->object.SetActive(sign && !own);
    rank->picture = sign;
    // The sign reaches from 14 to 48, so the name moves from 20 to 56 when it is visible. Without
    // a sign, or in the player's own message, the name takes the free place.
    name->rect.position.x = TextSide + (sign && !own ? 36 : 0);
    SetName(*name, own ? Localised("YOU") : InOnePiece(NameToShow(message.PlayerName)));
    age->SetText(AgeOf(message));
    text->SetText(InOnePiece(message.MessageText));
  }
};

Ref<TalkRow> BuildTalk(Site list, bool own) {
  auto row = list.Add<TalkRow>("Talk", Across(80, 0));
  // The left edge comes first: the player's own paper keeps 104 free on the left and so stands to
  // the right, other people's the other way round. Both are equally wide, which lets HeightOf
  // treat them alike.
  const Edges sides = own ? Edges{TalkSide, TalkMargin, 0, 0} : Edges{TalkMargin, TalkSide, 0, 0};
  auto paper = AddPanel(row, All(sides), own ? Paper(Rgb(0xC4E4F8), Rgb(0x9CCBEA)) : Paper());
  const auto top = [](float x, Vec2 size) {
    return Placement{.anchor = Anchor::TopLeft, .size = size, .position = {x, -8}, .pivot = Pivot::TopLeft};
  };
  auto rank = AddPicture(paper, top(TextSide - 6, {34, 34}), {});
  MakeTappable(rank, [row = Ref<TalkRow>(*row)] { Say(row->engine, RankName(row->speaker)); });
  row->rank = rank;
  row->name = AddName(paper, top(TextSide, {340, 30}), " ", Left(Inked(21, own ? Rgb(0x1B5A96) : Rgb(0x8A4A2A))));
  row->age = AddText(
      paper, {.anchor = Anchor::TopRight, .size = {150, 28}, .position = {-TextSide, -8}, .pivot = Pivot::TopRight}, "",
      Right(Inked(18, tint::Faded)));
  // No edge is kept at the bottom, since HeightOf already adds TalkFoot there.
  row->text = AddText(paper, All({TextSide, TextSide, TalkHead, 0}), "", TalkText());
  return row;
}

// ---- Notices

class NoticeRow final : public Widget {
 public:
  Ref<Image> strip;
  Ref<Label> text;
  std::string about;  // the affected member

  void Show(const ClanMessage& message) {
    struct Look {
      const char *event, *words;
      Color color;
    };
    // The order carries meaning: the first two wordings take only the affected member, the third
    // also the one who acted, and the last two the affected member's rank as well.
    // ClanKickPlayerMsg, at index 2, therefore names two people but no rank. A new event must go
    // into the right group.
    static constexpr Look Looks[] = {{"ClanJoinPlayerMsg", "ClanJoinedMessage", Rgb(0x3F7A50)},
                                     {"ClanLeavePlayerMsg", "ClanLeaveMessage", Rgb(0x6E5648)},
                                     {"ClanKickPlayerMsg", "ClanKickedMessage", Rgb(0x8A3A40)},
                                     {"ClanPromotePlayerMsg", "ClanPromotedMessage", Rgb(0x94692A)},
                                     {"ClanDemotePlayerMsg", "ClanDemotedMessage", Rgb(0x5A5470)}};
    about = message.affectedPlayerId;
    const std::string actor = InOnePiece(NameToShow(message.PlayerName)),
                      affected = InOnePiece(NameToShow(message.affectedPlayerName)),
                      rank = RankName(message.affectedPlayerRank);
    const auto look = std::ranges::find(Looks, std::string_view(message.MessageText), &Look::event);
    const bool known = look != std::end(Looks);
    // An unknown event still gets a strip, in the first entry's colour, but without words.
    strip->picture = Flat(known ? look->color : Looks[0].color, 22);
    if (!known) return text->SetText("");
    const bool alone = look - Looks < 2;
    text->SetText(alone               ? Localised(look->words, affected)
                  : look - Looks == 2 ? Localised(look->words, actor, affected)
                                      : Localised(look->words, actor, affected, rank));
  }

  void OpenProfile() {
    if (!about.empty()) ViewProfile(*this, about);
  }
};

Ref<NoticeRow> BuildNotice(Site list) {
  auto row = list.Add<NoticeRow>("Notice", Across(44));
  const Ref<NoticeRow> self = row;
  auto strip = AddPanel(row, All({RowSide, RowSide, 0, 0}), Flat(Rgb(0x3F7A50), 22));
  row->strip = strip;
  row->text = AddText(strip, All({18, 18, 0, 1}), "", Words(22));
  MakeTappable(strip, [self] { self->OpenProfile(); });
  return self;
}

// ---- Shared replays

std::string WordsWith(const ClanMessage& message, const ReplayDisplayPayload& card) {
  // Show draws this string and HeightOf measures it, so a change made here reaches both.
  return InOnePiece(NameToShow(message.PlayerName)) + ": " + InOnePiece(card.ShareMessage);
}

class ReplayRow final : public Widget {
 public:
  Ref<Label> words, age;
  Ref<PushButton> watch;
  struct {
    Ref<Image> shield;
    Ref<Label> name, clan;
  } sides[2];
  std::string match;

  void Show(const ClanMessage& message) {
    match = message.ReplayID;
    const auto card = CardWith<ReplayDisplayPayload>(message);
    words->SetText(WordsWith(message, card));
    age->SetText(AgeOf(message));
    watch->press = Session::Now()->waitingForFriendlyBattle ? Press::Quiet : Press::Offer;
    const auto show = [](auto& side, const std::string& name, const std::string& clan, const ClanEmblem& art) {
      side.shield->picture = EmblemPicture(art);
      SetName(*side.name, InOnePiece(NameToShow(name)));
      SetName(*side.clan, clan.empty() ? Localised("NoClan") : InOnePiece(clan));
    };
    show(sides[0], card.P1DisplayName, card.P1ClanName,
         SpriteManager::ClanArt(card.P1ClanBorder, card.P1ClanBackground, card.P1ClanIcon));
    show(sides[1], card.P2DisplayName, card.P2ClanName,
         SpriteManager::ClanArt(card.P2ClanBorder, card.P2ClanBackground, card.P2ClanIcon));
  }
};

Ref<ReplayRow> BuildReplay(Site list) {
  auto root = list.Add<ReplayRow>("Replay", Across(146));
  const Ref<ReplayRow> self = root;
  auto row = AddRow(root, All({RowSide, RowSide, 0, 0}));
  root->words = ReplayWords().AddTo(row);
  root->age = AddText(row, OnCorner(Anchor::TopRight, {120, 26}, {-74, -26}), "", Right(Words(18, tint::Muted)));
  // Fixed to the bottom at the height of a single-line row, so longer words make the row taller
  // above it and leave shields, names and button in place.
  auto battle = row.Add("Sides", {.anchor = Anchor::AcrossBottom, .size = {0, 146}, .pivot = Pivot::Bottom});
  for (int i = 0; i < 2; ++i) {
    const float up = i ? -42 : 2;
    root->sides[i].shield = AddEmblem(battle, FromLeft({16, up}, {40, 40}), {});
    root->sides[i].name =
        AddName(battle, FromLeft({68, up}, {158, 32}), " ", Left(Title(24, i ? Rgb(0xFFC0B4) : tint::Sky)));
    root->sides[i].clan = AddName(battle, FromLeft({232, up}, {192, 28}), " ", Left(Words(19, tint::Muted)));
  }
  row->Does([self] { OpenReplayInfo(*self, self->match); });
  root->watch =
      AddButton(battle, FromRight({20, -16}, {206, 86}), Localised("Watch"), Press::Offer, Token("Sign Play"));
  root->watch->Does([self] { Replays::Watch(self->engine, self->match, 0); });
  return self;
}

// ---- Duels

class DuelRow final : public Widget {
 public:
  Ref<Label> who, words, points, age;
  Ref<Image> tier;
  Ref<PushButton> accept;
  // A whole copy, because AcceptDuel takes the message and the press comes after Show has
  // returned.
  ClanMessage offer;

  void Show(const ClanMessage& message) {
    offer = message;
    const auto duel = CardWith<FriendlyBattleMessagePayload>(message);
    SetName(*who, Localised("WantsADuel", InOnePiece(NameToShow(message.PlayerName))));
    words->SetText(InOnePiece(duel.ChallengeText));
    points->SetText(Grouped(duel.InitiatorVictoryPoints) + " · " + RankName(message.InitiatingPlayerRank));
    tier->picture = TierPicture(duel.InitiatorTier);
    age->SetText(AgeOf(message));
    accept->object.SetActive(!Session::Now()->IsMine(message));
    accept->press = Session::Now()->waitingForFriendlyBattle ? Press::Quiet : Press::Call;
  }
};

Ref<DuelRow> BuildDuel(Site list) {
  auto root = list.Add<DuelRow>("Duel", Across(130));
  const Ref<DuelRow> self = root;
  auto row = AddPanel(root, All({RowSide, RowSide, 0, 0}), Framed(Rgb(0xB0485A), Rgb(0x5A1C30), {28, 4, true, 6}, 5));
  AddPicture(row, FromLeft({10, 0}, {108, 108}), Token("Swords"));
  root->tier = AddTier(row, FromLeft({74, -32}, {48, 48}), 0);
  root->who =
      AddName(row, {.anchor = Anchor::TopLeft, .size = {314, 36}, .position = {124, -13}}, " ", Left(Title(26)));
  root->words = DuelWords().AddTo(row);
  const auto below = [](float x, Vec2 size) {
    // Points and age hang from the bottom edge and the name from the top, so the words between
    // them can take more lines.
    return Placement{.anchor = Anchor::BottomLeft, .size = size, .position = {x, 10}};
  };
  root->points = AddValue(row, below(124, {200, 34}), "Cup", "0", Title(22, tint::Gold), 0)->rect.FindBelow<Label>();
  root->age = AddText(row, below(330, {110, 26}), "", Right(Words(18, tint::Muted)));
  root->accept = AddButton(row, FromRight({22, 0}, {188, 88}), Localised("Accept"), Press::Call);
  root->accept->Does([self] { AcceptDuel(self->engine, self->offer); });
  return self;
}

// ---- Upgraded runes

class RuneRow final : public Widget {
 public:
  Ref<Label> text;
  Ref<Rect> place;
  // No message matches the starting pair, as the level kept here is between 1 and 5; the first
  // Show therefore always goes on to draw.
  std::pair<int, int> shown{-1, -1};  // the rune's id and its level

  void Show(const ClanMessage& message) {
    const std::string name = Localised("RuneName_" + std::to_string(message.RuneId));
    // Levels count from zero: 0 reports an unlocked rune, and 2 is announced as level 3. The sum
    // is made in 64 bits so that the largest int does not overflow.
    text->SetText(message.RuneLevel < 1 ? Localised("ChestUnlocked", name)
                                        : Localised("RuneUpgradeMessage", name, int64_t(message.RuneLevel) + 1));
    // Only the drawing is limited: a stored level of 7 is drawn as 5, though the text says 8.
    const std::pair look{message.RuneId, std::clamp(message.RuneLevel, 0, 4) + 1};
    // The rune is torn down and built again only if its id or drawn level differs. The new pair is
    // stored even when the rune turns out to have no info below; its place then stays empty.
    if (std::exchange(shown, look) == look) return;
    place->DestroyChildren();
    const SeasonRuneInfo* info = Rules().SeasonRule.GetRuneInfo(message.RuneId);
    if (!info) return;
    place->Make([&](Site at) {
      AddRune(at, Middle({}, {72, 72}),
              {.name = SpriteManager::RuneName(message.RuneId), .rank = int(info->Rank), .level = shown.second});
    });
  }
};

void OpenRunes(Engine& engine) {
  const Session& session = *Session::Now();
  const int needed = session.metaRuleset->RuneUnlockLevel;
  if (session.waitingForFriendlyBattle) return Say(engine, Localised("FriendlyBattleWaitingError"));
  // Levels count from zero but are told from one: with 4 needed, a player at 3 is refused and
  // reads 5. A pending friendly battle is reported first.
  if (session.player->PlayerProgress.Level < needed) return Say(engine, Localised("UnlockRunes", needed + 1));
  Tell(&IRuneSelectionUI::Show, BattleKind::None, nullptr);
}

Ref<RuneRow> BuildRuneNotice(Site list) {
  auto root = list.Add<RuneRow>("Rune", Across(92));
  auto row = AddRow(root, All({RowSide, RowSide, 0, 0}));
  root->place = row.Add("Rune", FromLeft({12, 0}, {76, 76}));
  root->text = AddText(row, All({104, 20, 0, 2}), "", Left(Title(24)));
  row->Does([&engine = root->engine] { OpenRunes(engine); });
  return root;
}

}  // namespace

// The fixed numbers repeat the heights given in the builders, so a row that changes there must
// change here. The entry must have a message, which is dereferenced before the kind is looked at.
float HeightOf(Engine& engine, const FeedEntry& entry, float listWidth) {
  using enum FeedEntry::Kind;
  const ClanMessage& message = *entry.message;
  switch (entry.kind) {
    case Notice:
      return 44;
    case Request:
      return 146;
    case Replay:
      return ReplayWords().RowHeight(engine, WordsWith(message, CardWith<ReplayDisplayPayload>(message)), listWidth);
    case Duel:
      return DuelWords().RowHeight(engine, InOnePiece(CardWith<FriendlyBattleMessagePayload>(message).ChallengeText),
                                   listWidth);
    case Rune:
      return 92;
    case Talk:
    case OwnTalk:
      break;
  }
  // In a list 700 wide this is 700 - 32 - 104 - 40 = 524. Text that is 56 high at that width then
  // needs a row of 40 + 56 + 16 = 112.
  const float widest = listWidth - TalkMargin - TalkSide - 2 * TextSide;
  return TalkHead + SizeOf(engine, InOnePiece(message.MessageText), TalkText(), widest).y + TalkFoot;
}

// Measured against the client's clock at the time of the call, so a label keeps its wording until
// its row is shown again.
std::string AgeOf(const ClanMessage& message) {
  const TimeSpan age = Session::Now()->ClientTimeUTC() - message.Date;
  // The absolute value lets a message dated less than a minute ahead count as just sent.
  if (std::abs(age.ticks) < TimeSpan::Minute) return Localised("JustNow");  // clocks differ a little
  return UIStringUtils::TimeStringForSeconds(age, true, age.ticks >= TimeSpan::Hour);
}

// The position in list.kinds stands for the kind, so the order must hold: other people's chat, own
// chat, notice, request, replay, duel, rune.
void AddFeedRows(RowList& list, const Ref<ClanFeed>& feed) {
  // Row is deduced from the builder's return type, so the cast in the filler fits the widget that
  // the same entry has built.
  const auto add = [&]<class Row>(Ref<Row> (*build)(Site)) {
    list.kinds.push_back({[build](Site site) -> Ref<Widget> { return build(site); },
                          [feed](Widget& row, int index) { static_cast<Row&>(row).Show(*feed->At(index).message); }});
  };
  // Chat must know while it is being built whose it is, and `add` takes only builders without such
  // an argument.
  for (const bool own : {false, true})
    list.kinds.push_back(
        {[own](Site site) -> Ref<Widget> { return BuildTalk(site, own); },
         [feed, own](Widget& row, int index) { static_cast<TalkRow&>(row).Show(*feed->At(index).message, own); }});
  // The comma operator runs these from left to right, which keeps the order.
  add(BuildNotice), add(BuildRequestRow), add(BuildReplay), add(BuildDuel), add(BuildRuneNotice);
}
