/*
 * Tests parts that the whole shell shares: the network notice, countdown texts, popups, links,
 * credits, looping animations and the mixing of sound. Where a session is needed, it runs offline
 * and is advanced by hand, so fades and closing animations take a known number of frames. The
 * sound tests ask Sounds what is heard at the moment, under which name or group and how loudly, so
 * silent clips serve as well as real ones.
 */
#include "app/panels/end_credits_crawl.h"
#include "app/parts/animated.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/network_issue_display.h"
#include "app/parts/open_hyperlinks.h"
#include "app/parts/scroll_locks.h"
#include "app/sound/audio_objects.h"
#include "app/ui_string_utils.h"
#include "art/sounds/sounds.h"
#include "core/texts.h"
#include "tests/app/offline_client.h"
#include "tests/engine/stage.h"
#include "tests/wait_until.h"

namespace {

// A reply of the web server says nothing about the connection to the battle's relay.
TEST(NetworkIssueDisplay, IsShownWhileTheBattleIsStalled) {
  OfflineClient client;
  const auto shown = [&] { return client.engine.Use<ScrollLocks>().Has(ScrollLock::NetworkIssue); };
  NetworkIssueDisplay::Now()->SetBattleStalled(true);
  // The last pass reports that the web connection has recovered, which must not take away the
  // notice of a stalled battle.
  for (const bool issue : {false, true, false}) {
    Session::Now()->connectionIssue.Raise(issue);
    EXPECT_TRUE(shown());
  }
  NetworkIssueDisplay::Now()->SetBattleStalled(false);
  EXPECT_FALSE(shown());
}

TEST(NetworkIssueDisplay, DoesNotInterruptLocalBattles) {
  OfflineClient client;
  Session::Now()->connectionIssue.Raise(true);
  // The issue is raised once and stays open. Raising the event makes the display judge it again
  // for each kind of battle.
  for (const auto& [kind, shown] : {std::pair{BattleKind::Tutorial, false}, {BattleKind::Relay, true}}) {
    client.Session().battle.kind = kind;
    GameMaster::Now()->menuSceneDeactivated.Raise();
    EXPECT_EQ(client.engine.Use<ScrollLocks>().Has(ScrollLock::NetworkIssue), shown);
  }
}

TEST(Texts, TimesShowTheirTwoLargestUnits) {
  using namespace UIStringUtils;
  const TimeSpan twoDays = TimeSpan::Days(2), hour = TimeSpan::Hours(1), second = TimeSpan::Seconds(1);
  const struct {
    TimeSpan span;
    // `zeros` keeps a second unit that is zero, as in 2 days 0 hours; `dual` allows a second unit
    // at all, so without it 2 days and 1 hour read as 2 days. A single tick below zero already
    // gives the dashes.
    bool zeros, dual;
    std::string says;
  } cases[] = {{twoDays, false, true, Localised("CountdownDays", 2)},
               {twoDays, true, true, Localised("CountdownDaysHours", 2, 0)},
               {twoDays + hour, true, false, Localised("CountdownDays", 2)},
               {hour - second, false, true, Localised("CountdownMinutesSeconds", 59, 59)},
               {hour, false, true, Localised("CountdownHours", 1)},
               {second, true, true, Localised("CountdownSeconds", 1)},
               {TimeSpan{-1}, true, true, "--"}};
  for (const auto& c : cases) EXPECT_EQ(TimeStringForSeconds(c.span, c.zeros, c.dual), c.says) << c.span.ticks;
  // Tiers count from zero: index 8 is shown as 9, and index 9 is the first prestige tier.
  EXPECT_EQ(TierName(8), Localised("TierNumber", 9));
  EXPECT_EQ(TierName(9), Localised("PrestigeTier_0"));
}

TEST(InfoPopup, AnswersActOnceAndPagesAreLocked) {
  OfflineClient client;
  InfoPopupUI& box = *InfoPopupUI::Now();
  const ScrollLocks& locks = client.engine.Use<ScrollLocks>();
  int yes = 0, no = 0;
  box.ShowInfo({.info = "Sure?", .primary = {"Yes", [&] { ++yes; }}, .secondary = {"No", [&] { ++no; }}});
  client.Run(0.5);
  EXPECT_TRUE(locks.Any());
  client.Tap(*client.engine.scenes.Active().FindObject("No")->AsRect());
  // Closing takes time; the box and its lock on the pages are gone only afterwards.
  client.Run(0.5);
  EXPECT_FALSE(box.IsDisplayed());
  EXPECT_FALSE(locks.Any());
  EXPECT_EQ(std::pair(yes, no), std::pair(0, 1));

  // With `noClose` an ordinary Close has no effect, and only ActuallyClose ends the box.
  box.ShowInfo({.info = "Wait", .noClose = true});
  box.Close();
  EXPECT_TRUE(box.IsDisplayed());
  box.ActuallyClose();
  EXPECT_FALSE(box.IsDisplayed());
}

TEST(OpenHyperlinks, OnlyWebAndMailAddressesOpen) {
  OfflineClient client;
  std::vector<std::string> opened;
  client.engine.Use<ClientSettings>().openAddress = [&](const std::string& address) { opened.push_back(address); };
  const struct {
    // An empty `opens` means that the tap must open nothing. The full stop after the first address
    // belongs to the sentence, not to the link, and a mail address gains its scheme. The last case
    // brings its own link tag, which must not be followed.
    const char *text, *opens;
  } cases[] = {{"https://skarnfall.example/news.", "https://skarnfall.example/news"},
               {"help@skarnfall.example", "mailto:help@skarnfall.example"},
               {"file:///etc/passwd", ""},
               {"javascript:alert(1)", ""},
               {"<link=file:///etc/passwd>Gift</link>", ""}};
  for (const auto& c : cases) {
    const Ref<Label> label = client.Root().Make([&](Site at) {
      return AddLinkedText(at, kit::Middle({}, {600, 40}), c.text, {.align = {0, 0.5f}});
    });
    client.Frame();
    // Just inside the left edge, where the left-aligned text begins; the middle of the wide label
    // could lie beyond a short address.
    const Vec2 first = label->rect.ToScreen() * Vec2{label->rect.Area().min.x + 12, 0};
    opened.clear();
    client.engine.interface.pointer.Press(first), client.Frame();
    client.engine.interface.pointer.Release(first), client.Frame();
    EXPECT_EQ(opened, *c.opens ? std::vector<std::string>{c.opens} : std::vector<std::string>()) << c.text;
    // Otherwise the labels of earlier cases would lie in the same place as the next one.
    label->object.Destroy();
  }
}

TEST(Credits, CannotBeClosedAtOnceAndEndByThemselves) {
  OfflineClient client;
  const Ref<kit::Popup> credits = kit::OpenPopup(client.engine, BuildCredits);
  client.Run(1);
  kit::BackKey::Press(client.engine);
  EXPECT_FALSE(credits->Closing());
  client.Run(200);
  // The reference turns empty when the popup is destroyed, so this shows more than that it is
  // closing.
  EXPECT_FALSE(credits);
}

TEST(Animated, ALoopWaitsForPlayAndCanBeReset) {
  const struct {
    const char* what;
    Ref<AnimatedLoop> (*add)(Site at);
    Vec2 after;  // position after half a pass
  } cases[] = {{"up", [](Site at) { return Ref<AnimatedLoop>(at.Add<UIBouncer>("Banner", {})); }, {0, 10}},
               {"sideways", [](Site at) { return Ref<AnimatedLoop>(at.Add<UISlider>("Arrow", {})); }, {10, 0}}};
  for (const auto& c : cases) {
    Stage stage;
    const Ref<AnimatedLoop> loop = stage.root.Make([&](Site at) {
      const Ref<AnimatedLoop> made = c.add(at);
      // Enabled but not yet played: the loop must stay where it is until Play is called.
      made->scriptEnabled = true;
      return made;
    });
    const auto away = [&](Vec2 from) { return (loop->rect.position - from).Length(); };
    stage.Run(0.5);
    EXPECT_EQ(away({}), 0) << c.what;
    loop->Play();
    stage.Run(0.5);
    EXPECT_LT(away(c.after), 1) << c.what;
    // Reset both returns to the start and stops, or the next half second would carry it away
    // again.
    loop->Reset();
    stage.Run(0.5);
    EXPECT_EQ(away({}), 0) << c.what;
  }
}

// As many zero samples as are played in a second. Tests below rely on this length to know when a
// sound has ended.
SoundRef OneSecond() { return std::make_shared<Sound>(Sound{"Second", std::vector<int16_t>(Sound::Rate)}); }

// A body that counts what it is asked to play.
class TestUnit final : public Prop, public IAudibleUnit {
 public:
  SoundRef clip;
  int spawned = 0;
  bool attacks = false;
  int UnitId() const override { return 5; }  // swordsmen, who spawn in squads
  Vec3 Position() const override { return place.position; }
  bool IsAttacking() const override { return attacks; }
  Ref<Speaker> AudioSource() const override { return object.Find<Speaker>(); }
  SoundRef GetSpawnAudio() override { return clip; }
  void PlaySpawnAudio(const SoundRef&) override { ++spawned; }
};

TEST(Audio, ASquadSharesOneVoiceAndOnlyTheNearestSourceIsHeard) {
  OfflineClient client;
  AudioManager& audio = *AudioManager::Now();
  const SoundRef sound = OneSecond();
  const auto add = [&](float z) {
    return client.engine.scenes.Active().Make([&](Site at) {
      auto unit = at.AddPlace<TestUnit>("Unit", {{0, 0, z}});
      unit.AddComponent<Speaker>();
      unit->clip = sound;
      return Ref<TestUnit>(unit);
    });
  };
  const Ref<TestUnit> near = add(4), far = add(10);
  // The second argument separates the squads. The far unit stays silent in squad 0, for which the
  // near one has already spoken, but is heard in squad 1.
  audio.PlaySpawnSound(near, 0), audio.PlaySpawnSound(far, 0), audio.PlaySpawnSound(far, 1);
  EXPECT_EQ(std::pair(near->spawned, far->spawned), std::pair(1, 1));

  audio.TrackUnit(near), audio.TrackUnit(far);
  // The first call creates the group with its clip; later calls for the same kind of unit and the
  // same number return that group, even with no clips.
  const auto squad = audio.AddToAudioGroup(near, 0, {sound});
  EXPECT_EQ(audio.AddToAudioGroup(far, 0, {}), squad);
  EXPECT_NE(audio.AddToAudioGroup(far, 1, {}), squad);

  // Both ask within one frame, and the choice between them leaves a single source playing.
  audio.Play3DAudio(far->AudioSource(), sound), audio.Play3DAudio(near->AudioSource(), sound);
  client.Frame();
  const Sounds& sounds = client.engine.Use<Sounds>();
  EXPECT_EQ(sounds.PlayingNow(), 1);
  // Longer than the clip, so the count starts from zero again.
  client.Run(1.1);
  squad->PlaySound(far, 0);
  EXPECT_EQ(sounds.PlayingNow(), 0) << "the first speaks for all";
  // Once the first member is no longer tracked, the next one speaks for the squad, although the
  // object of the first still exists.
  audio.UnTrackUnit(near);
  squad->PlaySound(far, 0);
  EXPECT_EQ(sounds.PlayingNow(), 1) << "it died, but its body is still there";
}

TEST(Audio, ACardLowersEverythingElseForAsLongAsItSounds) {
  OfflineClient client;
  Sounds& sounds = client.engine.Use<Sounds>();
  // At a tenth of the speed the one-second clip lasts ten, so these three outlive the whole test.
  const auto play = [&](const char* group) { sounds.Play(OneSecond(), 1, 0.1f, group); };
  for (const char* group : {"Music", "Interface", "Effects"}) play(group);
  const auto loudness = [&] {
    std::map<std::string, float> volumes;
    for (const Sounds::Heard& one : sounds.HeardNow()) volumes[one.group] = one.volume;
    return volumes;
  };
  AudioManager& audio = *AudioManager::Now();
  audio.sfxVolume = 0.8f, audio.musicVolume = 0.4f;
  audio.PlayCardAudio(OneSecond());
  client.Run(0.5);
  // While the card sounds, everything else drops to a quarter: music from 0.4 to 0.1, the other
  // groups from 0.8 to 0.2. The card keeps its 0.8.
  for (const auto& [group, volume] : loudness())
    EXPECT_NEAR(volume, group == "Cards" ? 0.8f : group == "Music" ? 0.1f : 0.2f, 0.03f) << group;
  // The card ended after one second and the old volumes are back. Comparing whole maps also shows
  // that the group of the card is gone.
  client.Run(0.7);
  using Volumes = std::map<std::string, float>;
  EXPECT_EQ(loudness(), (Volumes{{"Music", 0.4f}, {"Interface", 0.8f}, {"Effects", 0.8f}}));

  audio.PlayCardAudio(OneSecond()), client.Run(0.5);
  // These runs add up to 1.1 seconds, so the second card is over too.
  audio.MuteNonCardAudio(3600), client.Run(0.6);
  EXPECT_NEAR(loudness()["Music"], 0.4f, 0.01f) << "the last card of a battle does not hush the fanfare";
}

TEST(Audio, OnePieceOfMusicFadesIntoTheNext) {
  art::MakeSilentSounds();
  OfflineClient client;
  Sounds& sounds = client.engine.Use<Sounds>();
  sounds.OpenMuted();
  const auto volumes = [&] {
    std::map<std::string, float> all;
    for (const Sounds::Heard& one : sounds.HeardNow()) all[one.name] = one.volume;
    return all;
  };
  // A new piece may need several frames before it is heard, so frames are run until its name turns
  // up; only then do the times below count.
  const auto change = [&](const std::string& music) {
    AudioManager::Now()->PlayNewMusic(music);
    EXPECT_TRUE(WaitUntil([&] { return volumes().contains(music); }, LongEnough, [&] { client.Frame(); }));
  };
  // Two seconds let the first piece reach its full volume before the change.
  change("mainMenuMusic"), client.Run(2);
  change("inGameMusic"), client.Run(0.6);
  // Halfway through, what one piece loses the other gains, so the sum stays at 1.
  EXPECT_NEAR(volumes()["mainMenuMusic"] + volumes()["inGameMusic"], 1, 0.05f);
  // Guards the check above: a fade that had already finished would also add up to 1.
  EXPECT_LT(volumes()["inGameMusic"], 0.9f);
  client.Run(1);
  // The old piece is no longer listed at all, rather than playing on at volume zero.
  EXPECT_EQ(volumes(), (std::map<std::string, float>{{"inGameMusic", 1}}));
  AudioManager::Now()->PlayOutcome("defeatSound");
  change("mainMenuMusic"), client.Run(0.6);
  // The sound of the outcome gives way to the menu's music in the same manner.
  EXPECT_NEAR(volumes()["defeatSound"] + volumes()["mainMenuMusic"], 1, 0.05f);
}

// The lane is 100 long, in five parts.
TEST(Audio, TheLaneIsLoudWhereTheFightIsFiercest) {
  const struct {
    const char* what;
    // Positions along the lane. Each part is 20 long, so their middles lie at -40, -20, 0, 20 and
    // 40; a fighter at 38 belongs to the last one. Two fighters are enough for noise 0, six for
    // noise 1 and ten for noise 2, while one is too few. Equal numbers next door give no noise,
    // nor do two fighters at 11, close to the border at 10.
    std::vector<float> fighters;
    std::string noise;  // and the middle of the part in which it is heard
  } cases[] = {{"one fighter", {0}, ""},
               {"a skirmish", {0, 0}, "Battle noise 0 at 0"},
               {"a fight", std::vector<float>(6, 38), "Battle noise 1 at 40"},
               {"uproar", std::vector<float>(10, -20), "Battle noise 2 at -20"},
               {"more on one side", {0, 0, 20, 20, 20}, "Battle noise 0 at 20"},
               {"as many next door", {0, 0, 20, 20}, ""},
               {"on the border of two parts", {11, 11}, ""}};
  art::MakeSilentSounds();
  for (const auto& c : cases) {
    OfflineClient client;
    Sounds& sounds = client.engine.Use<Sounds>();
    sounds.OpenMuted();
    Object& scene = client.engine.scenes.Active();
    for (const float z : c.fighters)
      AudioManager::Now()->TrackUnit(scene.Make([&](Site at) {
        auto unit = at.AddPlace<TestUnit>("Unit", {{0, 0, z}});
        unit->attacks = true;
        return Ref<TestUnit>(unit);
      }));
    scene.Make([](Site at) {
      const Ref<SoundSetup> lane = at.AddComponent<SoundSetup>();
      lane->startZ = -50, lane->endZ = 50, lane->ambience = "Ambience Desert";
      return lane;
    });
    const auto noise = [&] {
      std::string all;
      int parts = 0;
      // Every part has one audible loop, either the ambience or the noise of battle. The count
      // therefore stays at 5, and a noise must replace the ambience of its part rather than join
      // it. Only the noises are written down, so a second one would spoil the comparison.
      for (const Sounds::Heard& one : sounds.HeardNow())
        if (one.loops && one.inWorld && one.volume > 0)
          ++parts, all += one.name == "Ambience Desert" ? "" : one.name + " at " + std::to_string(int(one.at.z));
      EXPECT_EQ(parts, 5) << c.what;
      return all;
    };
    // Ample time for the fight to be noticed and for the loops to fade over.
    client.Run(12);
    EXPECT_EQ(noise(), c.noise) << c.what;
    // The fighters go on attacking, yet the noise must end and the ambience return in its part,
    // since five loops are still required.
    AudioManager::Now()->PlayVictoryCheer();
    client.Run(3);
    EXPECT_EQ(noise(), "") << c.what << ", but the battle is over";
  }
}

TEST(Audio, OfAPausedReplayIsSilentExceptForItsButtons) {
  OfflineClient client;
  AudioManager& audio = *AudioManager::Now();
  Sounds& sounds = client.engine.Use<Sounds>();
  // One sound in the world and one card, both of which must fall silent when the speed is zero.
  sounds.PlayAt({}, OneSecond());
  audio.PlayCardAudio(OneSecond());
  client.Frame();
  EXPECT_EQ(sounds.PlayingNow(), 2);
  audio.playbackSpeed = 0;
  // Started without a place or a group, like the click of a button: the only one still counted.
  sounds.Play(OneSecond());
  client.Frame();
  EXPECT_EQ(sounds.PlayingNow(), 1);
}

}  // namespace
