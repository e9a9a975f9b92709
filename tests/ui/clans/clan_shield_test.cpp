// Clans' shields, in which 0 means none.
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "servers/realm.h"
#include "tests/app/offline_client.h"
#include "tests/temporary_folder.h"
#include "ui/clans/find/clan_form.h"

namespace {

// The picture shown for a clan, or for having none when given null.
PictureRef ShieldOf(const Clan* clan) { return kit::EmblemPicture(SpriteManager::ClanArt(clan)); }

TEST(ClanShield, IsNeverNoneWhenChosen) {
  OfflineClient client;
  const Ref<ClanForm> form = client.Root().Make([](Site at) { return AddClanForm(at, nullptr); });
  const auto chosen = [&] {
    const NewClan clan = form->Filled();
    return std::array{clan.border, clan.background, clan.icon};
  };
  EXPECT_EQ(chosen(), (std::array{1, 1, 1}));

  // Takes each tile of the picker in turn.
  std::set<PictureRef> shields;
  // The 15 tiles are 3 borders, 6 colours and 6 signs. The picker is opened anew for each, and the
  // choice is taken over before the next.
  for (size_t tile = 0; tile < 15; ++tile) {
    form->shield->object.Find<Button>()->Click(), client.Run(0.5);
    const Ref<kit::Popup> picker = kit::TopPopup(client.engine);
    std::vector<Ref<Button>> tiles = picker->object.FindAllBelow<Button>();
    // Tiles are told from the picker's other buttons by their size alone, so a change of that size
    // has to be made here too.
    std::erase_if(tiles, [](const Ref<Button>& button) { return button->rect.size != Vec2{90, 100}; });
    client.Tap(tiles.at(tile)->rect);
    client.Tap(*picker->object.FindObject(Localised("TakeShield"))->AsRect()), client.Run(0.5);
    EXPECT_GE(std::ranges::min(chosen()), 1) << tile;
    shields.insert(form->shield->picture);
  }
  // The last tile of each kind stays chosen. Distinct shields are 3 borders, then 5 new colours
  // and 5 new signs, 13 in all.
  EXPECT_EQ(chosen(), (std::array{3, 6, 6}));
  EXPECT_EQ(shields.size(), 13u);  // the first colour and the first sign were chosen already
  EXPECT_FALSE(shields.contains(ShieldOf(nullptr)));
}

TEST(ClanShield, IsKeptByClansOfOldSaves) {
  const TemporaryFolder folder;
  Engine engine;
  {
    // The block ends this realm before another one reads the same folder.
    Realm realm(engine, {.folder = folder.path});
    for (const auto& [id, clan] : realm.state.clans)
      EXPECT_TRUE(clan.Border && clan.Background && clan.Icon) << std::string(clan.Name);
    realm.state.AccountOf("a");
    realm.state.clans["plain"].id = "plain";
    // Only the colour is set. The zeros beside it have to come back as zeros and not be replaced
    // by a default.
    realm.state.clans["owls"].id = "owls", realm.state.clans["owls"].Background = 2;
  }
  Realm realm(engine, {.folder = folder.path});
  EXPECT_EQ(ShieldOf(&realm.state.clans["plain"]), skin::Token("Emblem 0 0 0"));
  EXPECT_EQ(ShieldOf(&realm.state.clans["owls"]), skin::Token("Emblem 0 2 0"));
  // Having no clan looks different from a clan whose parts are all 0.
  EXPECT_NE(ShieldOf(nullptr), skin::Token("Emblem 0 0 0"));
}

}  // namespace
