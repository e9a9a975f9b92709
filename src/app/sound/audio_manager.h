// Everything that is heard. Sounds and music are named as in art/sounds. One instance serves menu and battles for the
// whole run.
//
// Volume is set for the engine's groups: "Music", "Interface", "Effects" (everything in the lane) and "Cards". So code
// that plays a sound in one of them need not care about the options, or about lowering the others while a card sounds.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/only_one.h"
#include "engine/sound/speaker.h"
#include "engine/time/tween.h"

struct AudioSourceGroup;

// A unit in the lane, as a source of sound.
class IAudibleUnit {
 public:
  virtual ~IAudibleUnit() = default;
  virtual int UnitId() const = 0;
  virtual Vec3 Position() const = 0;
  virtual bool IsAttacking() const = 0;
  virtual Ref<Speaker> AudioSource() const = 0;
  virtual SoundRef GetSpawnAudio() = 0;  // null if it has none
  virtual void PlaySpawnAudio(const SoundRef& clip) = 0;
};

// Units from the same card share one voice: that of the first that is still alive.
struct AudioSourceGroup {
  std::vector<Ref<IAudibleUnit>> sources;
  std::vector<SoundRef> clips;
  int awaited = 1;  // units that have yet to join
  void PlaySound(const Ref<IAudibleUnit>& source, size_t clip);
};

class AudioManager final : public Component, public OnlyOne<AudioManager> {
 public:
  // From 0 to 1, as set by the player. Written by the options; stored as "sfxVolume" and "musicVolume".
  float sfxVolume = 1, musicVolume = 1;

  // Crossfades from the current music; if it is the same, nothing changes. An unknown name fades to silence.
  void PlayNewMusic(std::string_view name);
  // With `playIfPlaying` off it only plays when the last one of its kind has ended: for events in quick succession.
  void PlayUISound(std::string_view name, float pitch = 1, bool playIfPlaying = true);
  void PlayOutcome(std::string_view name);  // victory, defeat or draw: fades as the next music begins
  void PlayVictoryCheer();
  bool playingVictoryCheer = false;  // until the battle is left: silences the crowd
  void ForgetBattle();

  // A card or spell, which lowers all other sounds.
  void PlayCardAudio(const SoundRef& clip, bool muteNonCardAudio = true);
  void MuteNonCardAudio(double seconds);
  void FadeBattleIn();  // from silence

  SoundRef FindAudioClipByName(std::string_view name);  // null, and a line in the log, if there is none

  // In the lane. If several sources request the same sound in one frame, only the nearest is heard.
  void Play3DAudio(const Ref<Speaker>& source, const SoundRef& clip);
  // Varies the volume and pitch of hits, so that no two sound alike.
  struct Blow {
    float volume, pitch;
  };
  static Blow NextBlow();
  void PlaySpawnSound(const Ref<IAudibleUnit>& unit, int playerIndex);
  std::shared_ptr<AudioSourceGroup> AddToAudioGroup(const Ref<IAudibleUnit>& unit, int playerIndex,
                                                    std::vector<SoundRef> clips);
  void TrackUnit(const Ref<IAudibleUnit>& unit) { units.push_back(unit); }
  void UnTrackUnit(const Ref<IAudibleUnit>& unit) { std::erase(units, unit); }
  std::vector<Ref<IAudibleUnit>> units;
  static int GetCardIdFromUnitId(int unitId);  // 0 if no card spawns it

  float playbackSpeed = 1;  // of all sounds of a battle, which changes their pitch; 0 pauses them

 private:
  struct AudioRequest {
    SoundRef clip;
    Ref<Speaker> source;
    float distanceToCamera;
  };
  struct SpawnSound {
    int playerIndex;
    SoundRef clip;
    double until;
  };
  void WhenCreated() override;
  void EachFrameLate() override;
  void WhenAppPaused(bool paused) override { engine.Use<Sounds>().Pause(paused); }

  Ref<Speaker> music[2], ui, outcome, cards, cheer;
  int current = 0;     // index of the current one in `music`
  int64_t wanted = 0;  // counts requests for music: a slow one must not replace a later one
  std::string wantedMusic;
  float others = 1;  // volume of everything but cards
  float battle = 1;  // volume of everything but music
  Tween hush, battleFade;
  std::vector<AudioRequest> audioRequests;
  std::vector<SpawnSound> spawning;
  std::map<std::pair<int, int>, std::shared_ptr<AudioSourceGroup>> unfilledAudioGroups;  // by player and unit
};
