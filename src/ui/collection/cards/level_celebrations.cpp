/*
 * Builds the popups for a card's new level, the player's new level and a new kingdom. Each builder
 * opens a celebration, lays out the words, puts a figure or card on the stage's ground, and
 * meanwhile gathers timed steps in one Motion. Steps run in the order in which they are added, so
 * moving layout code that adds a step also moves its moment. The finished motion plays in real
 * time and is kept as `presentation`; the continue button comes last. Values are read from the
 * current session, which must exist.
 */
#include "ui/collection/cards/level_celebrations.h"

#include <algorithm>
#include <functional>

#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "art/models.h"
#include "catalogue/cards.h"
#include "core/log.h"
#include "core/texts.h"
#include "engine/draw/portraits.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/collection/cards/growth.h"
#include "ui/collection/cards/info_generator.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/panels.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

// The text: below the figure, and on wide screens beside it.
Built<Rect> AddWords(Built<Celebration>& celebration, float high, float feet = 0) {
  // The words' top edge lies 24 below the middle: with `high` 430 their centre is at -24 - 215 =
  // -239. `feet` raises the ground on narrow screens; wide ones give it a fixed place on the left.
  constexpr float BelowFeet = 24;
  auto words = celebration.Add("Words", Middle({0, -BelowFeet - high / 2}, {700, high}));
  PlaceOnWide(*words, Middle({300, 50}, {700, high}));
  celebration->stage->lamp->position.y += 50;  // room for tall figures
  MovePrizeAside(*celebration->stage);
  celebration->stage->ground->position = {0, feet};
  PlaceOnWide(*celebration->stage->ground, Middle({-360, -200}, {}));
  return words;
}

// The figure's head stays below the lamp. What reaches lower than `lowest`, from the middle of the ground, would be
// hidden: then it stands further back.
void PlaceFigure(Celebration& celebration, const std::string& token, float lowest) {
  constexpr float Size = 550, Tallest = 480, Widest = 520;
  // A copy, because the radius is changed below and the picture from LargeToken must keep its own.
  // The cast is not checked at run time, so `token` has to name a picture that is a Portrait.
  const auto portrait = std::make_shared<Portrait>(static_cast<const Portrait&>(*LargeToken(token)));
  const Box cut = OutlineOf(*portrait);
  // The farthest reach from the centre of the unit square, doubled, with one percent to spare. An
  // outline up to 1.1 gives 2.02 * 0.6 = 1.212; one within the square gives 1.01.
  const float wider = 2.02f * std::max({0.5f, 0.5f - cut.min.x, 0.5f - cut.min.y, cut.max.x - 0.5f, cut.max.y - 0.5f});
  portrait->radius *= wider;
  // Measured again, since the new radius changes the outline. `Size * wider` makes up for that
  // radius, so the figure keeps its scale unless it would be too tall or too wide.
  const Box outline = OutlineOf(*portrait);
  const float size = std::min({Size * wider, Tallest / outline.Size().y, Widest / outline.Size().x});
  celebration.stage->Drop(portrait, size);
  // With `lowest` -20, a size of 500 and a part 0.1 below the feet, that part reaches -50, so
  // `back` is 30. The pivot drops by 30 / 500 = 0.06, which lifts the figure by 30, and the shadow
  // moves up with it.
  const float feet = PlaceIn(*portrait, {}).y, back = std::max(0.0f, lowest - (outline.min.y - feet) * size);
  celebration.stage->thing->rect.pivot.y = feet - back / size;
  Rect& shadow = celebration.stage->shadow->rect;
  shadow.position.y = back, shadow.size = {270, 50};
}

// Changes the number on a disc, with sparks.
void ChangeNumber(Motion& motion, const Ref<Label>& number, int to, const std::string& sound) {
  // Captured by value, since this step runs after the function has returned. The punch goes to the
  // label's parent, the disc, so the label must have one.
  motion.Call([number, to, sound] {
    PlaySound(number->engine, sound);
    number->SetText(std::to_string(to));
    ShowSparks(number->rect, number->rect.ScreenPosition(), tint::Gold, 1);
  });
  motion.Then(PunchScale(*number->rect.ParentRect(), 0.25f, 0.35, 2, 0.3f));
}

// Compares the stats at `oldLevel`, counted from 0, with those one level higher. The result is
// empty if either rule is unknown.
std::vector<Growth> GrowthOf(int cardId, int oldLevel) {
  std::vector<Growth> all;
  const ::CardRule* battle = Session::Now()->battleRuleset->GetCardRule(cardId);
  const MetaCardRule* meta = Rules().GetCardRule(cardId);
  if (battle && meta) try {
      const auto before = InfoGenerator::GetCardStats(*Session::Now()->battleRuleset, *meta, *battle, oldLevel).stats;
      const auto after =
          InfoGenerator::GetCardStats(*Session::Now()->battleRuleset, *meta, *battle, oldLevel + 1).stats;
      // Rows of the two levels are matched by position, up to the end of the shorter list. Stats
      // without an upgrade text are left out. "12" becomes "+12", while "-5" keeps its own sign.
      for (size_t i = 0; i < std::min(before.size(), after.size()); ++i)
        if (const StatDisplayDetail& row = before[i]; !row.upgrade.empty())
          all.push_back({InfoPanelUI::FindInfoSprite(row.key), row.title, row.value,
                         (row.upgrade.starts_with('-') ? "" : "+") + row.upgrade, after[i].value});
    } catch (const std::exception& problem) {  // the new level is celebrated without its values
      LogError("card " + std::to_string(cardId) + ": " + problem.what());
    }
  return all;
}

}  // namespace

CardLevelUpUI BuildCardLevelUp(Site at, int cardId, int experience) {
  const Card* card = Mine().GetCardById(cardId);
  // A card missing from the record is shown rising from 1 to 2, the lowest step for which `level -
  // 2` below is still a valid level.
  const int level = card ? card->DisplayLevel() : 2, copies = Rules().CopiesToReach(cardId, level).value_or(0);
  auto celebration = AddCelebration(at, "cardLevelUpAmbienceSfx");
  celebration->back->onceSeen = false;  // the player has just asked for it
  auto words = AddWords(celebration, 430);
  const kit::CardLook& look = SpriteManager::CardOf(cardId);
  const std::string figure(CardId::NameOf(cardId));
  // Stays empty when a model is shown, so that the motion can call it in either case.
  std::function<void(int)> showLevel = [](int) {};
  if (art::HasModel(figure)) {
    // On narrow screens the words begin at -24, so a figure that reaches no lower than -20 stays
    // clear of them.
    PlaceFigure(*celebration, figure, -20);
    AddNamePlate(words, FromTop({0, 36}, {440, 72}), look.name);
  } else {  // the card itself shows its name and level
    const Ref<Rect> place = celebration->stage->ground->Make([](Site ground) -> Ref<Rect> {
      return ground.Add("Card", {.size = {330, 475}, .position = {0, -66}, .pivot = Pivot::Bottom});
    });
    // The level is part of the card, so the card is built anew. Without clearing the place first,
    // the old one would remain underneath.
    showLevel = [place, &look](int shown) {
      place->DestroyChildren();
      place->Make([&](Site card) { return AddFullCard(card, Middle({}, {330, 475}), look, shown); });
    };
    showLevel(level - 1);
  }

  // Starts full and is emptied by the motion. If the number of copies is unknown or zero, it
  // stands at 0 of 1, so the total is never zero.
  auto used = AddMeter(words, FromTop({0, 124}, {300, 40}), float(copies), float(std::max(copies, 1)));
  AddDisc(words, FromTop({-196, 124}, {62, 62}), std::to_string(level - 1), tint::Blue, tint::BlueDeep);
  // Begins at the old level as well; the motion changes this disc while the left one keeps its
  // number.
  auto disc = AddDisc(words, FromTop({204, 124}, {86, 86}), std::to_string(level - 1), tint::Blue, tint::BlueDeep);
  const Ref<Label> number = disc->rect.FindBelow<Label>();

  Motion all = Motion()
                   .Pause(0.7)
                   .Call([used = Ref<Meter>(*used)] {
                     PlaySound(used->engine, "barFillUpSfx");
                     used->have = 0;
                   })
                   .Pause(0.5);
  ChangeNumber(all, number, level, "levelUpSounds " + std::to_string(int(look.rarity)));
  all.Call([showLevel, level] { showLevel(level); });
  // Shown levels count from 1, those of the stats from 0. A card that now shows 5 came from 4, so
  // levels 3 and 4 are compared.
  std::vector<Growth> growths = GrowthOf(cardId, level - 2);
  constexpr size_t MostRows = 6;
  if (growths.size() > MostRows) growths.resize(MostRows);
  const bool pairs = growths.size() > 3;
  for (size_t i = 0; i < growths.size(); ++i) {
    const size_t line = pairs ? i / 2 : i;
    const float side = pairs ? (i % 2 ? 176.0f : -176.0f) : 0;
    auto row = AddGrowth(words, FromTop({side, 212 + 76 * float(line)}, {pairs ? 344.0f : 640, 68}), growths[i]);
    all.Call([row = Ref<GrowthRow>(*row)] { row->Grow(); }).Pause(0.25);
  }
  celebration->presentation = celebration->Play(std::move(all).RealTime());
  AddContinueButton(celebration, Localised("Continue"));
  CardLevelUpUI made{celebration, {}};
  // Without experience `star` stays empty, so the caller must test it before use.
  if (experience > 0) {
    auto star =
        AddValue(celebration, FromBottom({290, 120}, {130, 44}), "Star", Gained(experience), Title(24, tint::Gain));
    PlaceOnWide(star->rect, FromBottom({600, 90}, {130, 44}));
    made.star = star->rect;
  }
  return made;
}

// ---- A new level of the player

namespace {

// One board of the level-up: its picture, the key of its title and the unit whose values it shows.
struct Walls {
  const char *token, *titleKey;
  int unit;
};

// Paints the grey model from left to right.
void Paint(Motion& motion, Site ground, const std::string& token, float size) {
  const Placement whole{.size = {size, size}, .pivot = Pivot::Bottom};
  auto casting = AddPicture(ground, whole, LargeToken(token));
  casting->material = "grey";
  // A mask of no width at the left edge of the grey picture. It widens to the right and uncovers
  // the coloured picture inside.
  auto brush = ground.Add("Brush", {.size = {0, size}, .position = {-size / 2, 0}, .pivot = Pivot::BottomLeft});
  brush.AddComponent<Mask>();
  // Tied to the brush's lower left corner, so it stays exactly over the grey picture while the
  // brush widens. Both need the same size.
  AddPicture(brush, {.anchor = Anchor::BottomLeft, .size = {size, size}, .pivot = Pivot::BottomLeft},
             LargeToken(token));
  motion.Then(Change(Ref<Rect>(*brush), &Rect::size, Vec2{size, size}, 0.8).Eased(Ease::InOutSine));
}

Ref<Celebration> BuildNewKingdom(Site at, KingdomId kingdom) {
  auto celebration = AddCelebration(at);
  auto words = AddWords(celebration, 330);
  AddText(words, FromTop({0, 20}, {500, 40}), Localised("NewKingdom"), Title(26, tint::Gold));
  AddNamePlate(words, FromTop({0, 78}, {440, 76}), SpriteManager::KingdomName(int(kingdom)));
  auto board = AddPanel(words, FromTop({0, 220}, {640, 150}), Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3));
  try {
    AddText(board, Middle({}, {580, 120}), UIStringUtils::KingdomBenefit(*Session::Now()->battleRuleset, int(kingdom)),
            [] {
              TextStyle style = Lines(Words(26));
              return style.align.y = 0.5f, style;
            }());
  } catch (const std::exception& problem) {  // newer than this client
    // The benefit is worked out before AddText runs, so a failure leaves an empty board, which is
    // then hidden. The rest of the celebration goes on.
    LogWarning(problem.what());
    board->rect.SetActive(false);
  }
  // The words stay invisible until the painting is done. The continue button is not among them and
  // does not fade.
  const Ref<Fade> textFade = words.AddComponent<Fade>();
  textFade->alpha = 0;
  Motion all = Motion().Pause(0.4).Call(
      [self = Ref<Celebration>(*celebration)] { PlaySound(self->engine, "kingdomUnlockSound"); });
  celebration->stage->ground->Make([&](Site ground) {
    Paint(all, ground, SpriteManager::KingdomToken(int(kingdom)), 470);
    return 0;
  });
  all.Then(FadeTo(textFade, 1, 0.3));
  celebration->presentation = celebration->Play(std::move(all).RealTime());
  AddContinueButton(celebration, Localised("Continue"));
  return celebration;
}

}  // namespace

Ref<Celebration> BuildLevelUp(Site at, int newLevel) {
  // At least 1, because the values of `level - 1` are looked up below. For a new level 4 the disc
  // goes from 4 to 5, while the boards compare levels 3 and 4.
  const int level = std::max(newLevel, 1);
  const BattleRuleset& rules = *Session::Now()->battleRuleset;
  auto celebration = AddCelebration(at, "levelUpAmbienceSfx");
  auto words = AddWords(celebration, 430, 70);  // the disc hides the castle's foot
  // The ground is raised by 70 here, so a castle may reach 70 below it and still end above the
  // words.
  PlaceFigure(*celebration, SpriteManager::KingdomToken(int(Mine().CurrentKingdom)), -70);
  auto disc = AddDisc(words, FromTop({0, 10}, {184, 184}), std::to_string(level), tint::Blue, tint::BlueDeep);
  AddText(words, FromTop({0, 130}, {600, 44}), Localised("WallsGrow"), Title(30));

  Motion all = Motion().Pause(0.8);
  ChangeNumber(all, disc->rect.FindBelow<Label>(), level + 1, "levelUpSound");
  all.Pause(0.3);
  const Walls walls[] = {{"Woodlands castle", "Castle", rules.MatchRuleset.CastleUnit},
                         {"Woodlands tower", "Towers", rules.MatchRuleset.TowerUnit}};
  for (int side = 0; side < 2; ++side) {
    const UnitRule* unit = rules.GetUnitRule(walls[side].unit);
    auto board = AddPanel(words, FromTop({side ? 172.0f : -172, 290}, {332, 236}),
                          Framed(tint::Wood, tint::WoodDark, {20, 5, false, 6}, 3));
    AddValue(board, FromTop({0, 44}, {290, 60}), walls[side].token, Localised(walls[side].titleKey), Title(26));
    float down = 110;
    for (const auto& [token, key] : {std::pair{"Heart", "maxHealth"}, {"Swords", "damage"}}) {
      // Both values are cut to whole thousands before the gain is taken, so the row adds up: 1600
      // and 2400 show as 1 and 2 with a gain of 1, not 0.
      const int before = InfoGenerator::ValueOf(unit, key, level - 1) / 1000,
                after = InfoGenerator::ValueOf(unit, key, level) / 1000;
      auto row = AddGrowth(board, FromTop({0, down}, {300, 62}),
                           {token, "", Grouped(before), Gained(after - before), Grouped(after)});
      all.Call([row = Ref<GrowthRow>(*row)] { row->Grow(); }).Pause(0.3);
      down += 70;
    }
  }
  celebration->presentation = celebration->Play(std::move(all).RealTime());
  AddContinueButton(celebration, Localised("Continue"));
  const KingdomId* award = EntryAt(Rules().KingdomAwards, level);
  // Opened once this celebration is closed, so the two do not overlap. The kingdom is captured by
  // value and no longer depends on the rules.
  if (award && *award != KingdomId::None)
    celebration->Listen(celebration->closed,
                        [&engine = at->engine, kingdom = *award] { OpenPopup(engine, BuildNewKingdom, kingdom); });
  return celebration;
}
