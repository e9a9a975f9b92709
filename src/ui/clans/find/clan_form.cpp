/*
 * Builds the form that describes a clan, with a picker for its shield, and uses it to found a clan
 * or to change the player's own. AddClanForm fills the parts from a clan or from defaults, and
 * Filled reads them back into a NewClan. AddClanFounding checks the name and sends that as a
 * request, while BuildClanOptions copies its fields into a message to the clan. The picker works
 * on an emblem of its own and hands it to the form through ShowEmblem when the player accepts.
 */
#include "ui/clans/find/clan_form.h"

#include "app/clan_connection.h"
#include "app/panels/purchase_popups.h"
#include "app/parts/asks.h"
#include "app/parts/subject.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/find/clan_filters.h"
#include "ui/clans/people/standing.h"
#include "ui/kit/flow.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

// ---- Choosing the shield's shape, colour and sign

Ref<Popup> BuildEmblemPicker(Site at, const Ref<ClanForm>& form) {
  auto popup = AddPopup(at, {.title = Localised("ClanShield"), .size = {660, 850}});
  CloseWhen(*popup, [form] { return !form; });
  struct Choice {
    int ClanEmblem::*part;
    int count;
  };
  // The order here is also the order of the tiles: Show and the loop that builds them both walk
  // this table, so a running index means the same tile in both.
  static constexpr Choice Choices[] = {{&ClanEmblem::form, ClanEmblem::Forms},
                                       {&ClanEmblem::colour, ClanEmblem::Colours},
                                       {&ClanEmblem::sign, ClanEmblem::Signs}};
  struct Picker final : Widget {
    ClanEmblem now;
    Ref<Image> large;
    // Each tile with the emblem that a tap on it chooses: the current one with a single part
    // replaced.
    std::vector<std::pair<Ref<Image>, ClanEmblem>> tiles;
    std::vector<Ref<Image>> plates;
    void Show(const ClanEmblem& chosen) {
      // Copied first, because a tap passes an emblem that lies in `tiles`, and the loop below
      // overwrites those.
      now = chosen;
      large->picture = EmblemPicture(now);
      size_t tile = 0;
      for (const Choice& choice : Choices)
        for (int i = 0; i < choice.count; ++i, ++tile) {
          ClanEmblem one = now;
          // Parts count from 1, so the first tile of a row, with i = 0, stands for part 1.
          one.*choice.part = i + 1;
          tiles[tile] = {tiles[tile].first, one};
          tiles[tile].first->picture = EmblemPicture(one);
          // The tile that matches the current part gets the bright plate, so each row shows its
          // own choice.
          plates[tile]->picture = one.*choice.part == now.*choice.part
                                      ? Framed(Rgb(0xFFD46A), Rgb(0xD9902A), {16, 4}, 3)
                                      : Well(Rgb(0x4A2F30), 16);
        }
    }
  };
  const Ref<Picker> picker = popup.AddComponent<Picker>();
  picker->large = AddEmblem(popup, FromTop({0, 172}, {210, 210}), {});
  float down = 336;
  for (const Choice& choice : Choices) {
    for (int i = 0; i < choice.count; ++i) {
      // Centres the row around 0: five tiles would stand at -196, -98, 0, 98 and 196.
      const float x = (float(i) - float(choice.count - 1) / 2) * 98;
      auto plate = AddPlate(popup, FromTop({x, down}, {90, 100}), {});
      // The size before the new tile is added is that tile's index. The emblem is looked up at the
      // tap, since Show changes it with every choice.
      MakeTappable(plate, [picker, tile = picker->tiles.size()] { picker->Show(picker->tiles[tile].second); });
      picker->plates.push_back(plate);
      picker->tiles.emplace_back(AddPicture(plate, Middle({}, {78, 78}), {}), ClanEmblem{});
    }
    down += 116;
  }
  const auto randomBelow = [](int last) { return ThreadSafeRandom::GetRandom().Whole(1, last); };
  AddButton(popup, FromBottom({-180, 86}, {230, 96}), Localised("AnyShield"), Press::Offer)
      ->Does([picker, randomBelow] {
        picker->Show(
            {randomBelow(ClanEmblem::Forms), randomBelow(ClanEmblem::Colours), randomBelow(ClanEmblem::Signs)});
      });
  AddButton(popup, FromBottom({122, 86}, {330, 100}), Localised("TakeShield"), Press::Call)
      ->Does([picker, form, board = Ref<Popup>(*popup)] {
        // The form may be gone by now, hence the check. Until this point it keeps its old emblem,
        // so closing the popup in another way changes nothing.
        if (form) form->ShowEmblem(picker->now);
        board->Close();
      });
  // Has to follow the loop, because Show writes to every tile and plate, and they have no real
  // pictures before it.
  picker->Show(form->emblem);
  return popup;
}

std::vector<std::string> Numbered(const std::string& stem, int count) {
  std::vector<std::string> words;
  for (int i = 0; i < count; ++i) words.push_back(Localised(stem + std::to_string(i)));
  return words;
}

// A clan keeps its own place. A new one starts in the player's country, or as international if
// that is unknown, because the form's list is made without "Anywhere".
std::string HomeOf(const Clan* clan) {
  if (clan) return ClanRegion{clan->LocationType, clan->Location}.Key();
  const std::string& country = Mine().Info.CountryCode;
  return country.empty() ? "_International" : "Country_" + country;
}

}  // namespace

// Writes to `shield`, so that has to be set before the first call.
void ClanForm::ShowEmblem(const ClanEmblem& chosen) {
  emblem = {std::max(chosen.form, 1), std::max(chosen.colour, 1), std::max(chosen.sign, 1)};  // 0 would be none
  shield->picture = EmblemPicture(emblem);
}

// `region` holds an index into `regions`, and the tier is shown from 1 but sent from 0. An
// existing clan has no name field, so its name comes out empty here, and BuildClanOptions takes it
// from the clan instead. It does the same with the days until demotion, for which this gives the
// default.
NewClan ClanForm::Filled() const {
  const ClanRegion home = ClanRegion::Of(regions[size_t(region->value)].first);
  return {.name = name ? name->input->Text() : "",
          .locationType = home.type,
          .location = home.code,
          .description = description->input->Text(),
          .icon = emblem.sign,
          .background = emblem.colour,
          .border = emblem.form,
          .minTier = tier->value - 1,
          .recruitment = ClanRecruitmentType(recruitment->value),
          .inactiveDaysAutoKick = daysAway->value,
          .inactiveDaysAutoDemote = SharedConstants::DefaultInactiveDaysAutoDemote};
}

Ref<ClanForm> AddClanForm(Site flow, const Clan* clan) {
  constexpr float High = 72, Side = 26;
  auto head = flow.Add("Shield and words", Across(236, Side));
  const Ref<ClanForm> form = head.AddComponent<ClanForm>();
  form->regions = RegionsOfClans(false);
  auto shield = AddEmblem(head, FromLeft({10, 10}, {150, 150}), {});
  form->shield = shield;
  form->ShowEmblem(SpriteManager::ClanArt(clan));
  const auto pick = [form] { OpenPopup(form->engine, BuildEmblemPicker, form); };
  MakeTappable(shield, pick);
  AddKnob(head, FromLeft({104, -52}, {78, 78}), "Paint pot")->Does(pick);
  // Leaves room for the shield: a line is 204 narrower than the head and moved right by half of
  // that, 102, so the space opens on the left and the right end stays at the edge.
  const auto line = [](float up, float high) {
    return Placement{.anchor = Anchor::AcrossMiddle, .size = {-204, high}, .position = {102, up}};
  };
  // The name can be typed only for a new clan. Otherwise `form->name` stays null, which the code
  // below and Filled test for.
  if (clan)
    AddName(head, line(72, 78), clan->Name, Left(Title(32)));
  else
    form->name = AddField(head, line(72, 78), Localised("ClanNameHint"));
  form->description = AddField(head, line(-56, 108), Localised("ClanWordsHint"));
  if (form->name) form->name->input->limit = SharedConstants::ClanNameCharacterLimit;
  form->description->input->limit = SharedConstants::ClanDescriptionCharacterLimit;
  form->description->text->wraps = true, form->description->text->size = 22;
  if (clan) form->description->input->SetText(clan->Description);

  const auto step = [&](const char* name, int value, int least, int most) {
    auto stepper = AddStepper(flow, Across(High, Side), Localised(name), value, least, most);
    stepper->endless = true;
    stepper.AddComponent<SharesLine>();
    return stepper;
  };
  constexpr int Recruitments = int(ClanRecruitmentType::MAX);
  auto recruitment = step("ClanEntry", clan ? int(clan->Recruitment) : 0, 0, Recruitments - 1);
  recruitment->words = Numbered("ClanRecruitment", Recruitments);
  // MinimumTier counts from 0 and the stepper from 1; Filled takes the 1 off again.
  auto tier = step("LowestTier", clan ? clan->MinimumTier + 1 : 1, 1, SharedConstants::MaxEffectiveGameTier);
  auto region = AddRegion(flow, Across(High, Side), form->regions, HomeOf(clan));
  auto away = step("DaysUntilRemoved", clan ? clan->InactiveDaysAutoKick : SharedConstants::DefaultInactiveDaysAutoKick,
                   0, SharedConstants::MaxInactiveDaysAutoKick);
  // The single word belongs to the value 0, which therefore reads "-".
  away->words = {"-"};
  // atoi gives 0 for text that does not begin with a number, and that is the value behind the
  // dash.
  LetType(*away, [stepper = Ref<Stepper>(*away)](const std::string& typed) { stepper->Set(std::atoi(typed.c_str())); });
  form->recruitment = recruitment, form->tier = tier, form->region = region, form->daysAway = away;
  return form;
}

void AddClanFounding(Site flow) {
  const Ref<ClanForm> form = AddClanForm(flow, nullptr);
  auto foot = flow.Add("Foot", Across(140, 26));
  const int cost = Rules().clanRuleset.creationGoldCost;
  auto found = AddPrice(foot, Middle({}, {600, 112}), Localised("FoundClan"), {Currency::Gold, cost});
  // The price follows the rules when the session changes, so `cost` is just its starting value.
  found->Listen(Session::Now()->changed,
                [&price = found->price] { price->amount = Rules().clanRuleset.creationGoldCost; });
  // A name made of spaces alone counts as missing. `form->name` is set here, since the form was
  // made without a clan.
  const auto hasName = [form] {
    const std::string name = form->Filled().name;
    const bool given = name.find_first_not_of(' ') != name.npos;
    if (!given) form->name->Refuse(Localised("EmptyClanNameWarning"));
    return given;
  };
  // The form is read when the purchase goes through, not when the button is made, so the name is
  // checked again at that moment.
  const auto send = [form, hasName, button = Ref<PushButton>(*found)](bool useGems) {
    if (!hasName()) return;
    NewClan clan = form->Filled();
    clan.useGems = useGems;
    CreateClanWebRequest::Send(clan, Asks(*button));
  };
  SellForGold(*found, found->WhileAlive(send));
  // Checks the name before the old handler runs, so a founder without a name is not offered gems
  // first. The old handler is copied into `offerGems` before the assignment replaces it; reading
  // the button's member inside the lambda would make it call itself without end.
  found->whenUnaffordable = [hasName, offerGems = found->whenUnaffordable] {
    if (hasName()) offerGems();
  };
}

Ref<Popup> BuildClanOptions(Site at) {
  // The save button holds this pointer too, so the clan stays alive while the popup is open, even
  // if the session moves on to another.
  const std::shared_ptr<Clan> clan = Session::Now()->playerClan;
  auto popup = AddPopup(at, {.title = Localised("ClanOptions"), .size = {690, 820}});
  CloseUnlessOfficer(*popup);
  auto flow = AddScroll(popup, All({24, 24, 56, 160}), 14, {0, 0, 16, 24});
  const Ref<ClanForm> form = AddClanForm(flow, clan.get());
  AddButton(popup, FromBottom({0, 92}, {460, 106}), Localised("Save"), Press::Call)
      ->Does([form, clan, board = Ref<Popup>(*popup)] {
        const NewClan now = form->Filled();
        ClanMessage message;
        message.messageType = ClanMessageType::ChangeClanOptions;
        // The form changes neither the name nor the days until demotion, so both go back as the
        // clan has them.
        message.newClanOptions = ClanOptions{.Name = clan->Name,
                                             .Description = now.description,
                                             .Icon = now.icon,
                                             .Background = now.background,
                                             .Border = now.border,
                                             .MinimumTier = now.minTier,
                                             .LocationType = now.locationType,
                                             .Location = now.location,
                                             .Recruitment = now.recruitment,
                                             .InactiveDaysAutoKick = now.inactiveDaysAutoKick,
                                             .InactiveDaysAutoDemote = clan->InactiveDaysAutoDemote};
        // If the message is not taken, the popup stays open with what the player filled in.
        if (ClanConnection::Now()->SayToClan(message)) board->Close();
      });
  return popup;
}
