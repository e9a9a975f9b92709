/*
 * Plays music, interface sounds, card voices and the sounds of units. Volumes are not set on each
 * speaker: every frame, the group levels are multiplied together from the player's settings and
 * two factors, one lowered while a card is heard and one raised as a battle begins. Sounds from
 * the lane are first collected and then played late in the frame, each clip once. Units that spawn
 * together share an AudioSourceGroup, so that they sound as one. ForgetBattle clears what belongs
 * to a battle and must run when one is left.
 */
#include "app/sound/audio_manager.h"

#include <algorithm>
#include <set>

#include "app/client_settings.h"
#include "art/sounds/sounds.h"
#include "core/log.h"
#include "core/random.h"
#include "session/session.h"
#include "shared_data/rules/battle_ruleset.h"

namespace {

constexpr double CrossfadeLength = 1.2;
constexpr float CardMuteLevel = 0.25f;  // volume of everything else while a card is heard

}  // namespace

// Only the group's first living unit is heard; calls from the others do nothing. When the first
// one is gone from the manager's list, it is removed here and the next in line takes over. A clip
// index out of range is ignored.
void AudioSourceGroup::PlaySound(const Ref<IAudibleUnit>& source, size_t clip) {
  const std::vector<Ref<IAudibleUnit>>& living = AudioManager::Now()->units;
  std::erase_if(sources,
                [&](const Ref<IAudibleUnit>& unit) { return std::ranges::find(living, unit) == living.end(); });
  if (sources.empty() || !(sources.front() == source) || clip >= clips.size()) return;
  const auto [volume, pitch] = AudioManager::NextBlow();
  if (const Ref<Speaker> speaker = source->AudioSource()) speaker->PlayOnce(clips[clip], volume, pitch);
}

void AudioManager::WhenCreated() {
  const Preferences& stored = engine.Use<ClientSettings>().Store();
  sfxVolume = stored.GetFloat("sfxVolume", 1), musicVolume = stored.GetFloat("musicVolume", 1);
  const auto add = [this](const char* group) {
    const Ref<Speaker> speaker = object.AddComponent<Speaker>();
    speaker->spatial = 0, speaker->group = group;
    return speaker;
  };
  // Two looping speakers, both silent at first: one plays while the other waits to be faded in.
  for (Ref<Speaker>& one : music) one = add("Music"), one->loops = true, one->volume = 0;
  ui = add("Interface"), outcome = add("Interface"), cards = add("Cards"), cheer = add("Effects");
}

void AudioManager::EachFrameLate() {
  Sounds& sounds = engine.Use<Sounds>();
  // Music has no battle factor, so it isn't silenced when a battle fades in. Cards lack the factor
  // `others`, so they stay loud while the rest is lowered: with sfxVolume 0.8 and `others` at
  // 0.25, effects play at 0.2 and cards at 0.8.
  sounds.SetGroup("Music", {musicVolume * others});
  sounds.SetGroup("Interface", {sfxVolume * others * battle});
  sounds.SetGroup("Effects", {sfxVolume * others * battle, playbackSpeed});
  sounds.SetGroup("Cards", {sfxVolume * battle, playbackSpeed});
  std::vector<AudioRequest> requests = std::exchange(audioRequests, {});
  // A source may have been destroyed since it made its request.
  std::erase_if(requests, [](const AudioRequest& request) { return !request.source; });
  // Nearest first, so the set below keeps the closest source of each clip: of three requests at
  // distances 12, 3 and 7, only the one at 3 is played.
  std::ranges::stable_sort(requests, {}, &AudioRequest::distanceToCamera);
  std::set<SoundRef> played;
  for (const AudioRequest& request : requests) {
    if (!played.insert(request.clip).second) continue;
    const auto [volume, pitch] = NextBlow();
    request.source->PlayOnce(request.clip, volume, pitch);
  }
}

// ---- Music, interface, cards

void AudioManager::PlayNewMusic(std::string_view name) {
  // Asking for the current music again changes nothing, so it doesn't start over.
  if (name == std::exchange(wantedMusic, std::string(name))) return;
  // Music is prepared in the background and may be ready after the player has moved on. If a
  // second wish is made meanwhile, the first finds 1 instead of 2 in `wanted` and is dropped.
  const int64_t wish = ++wanted;
  const auto fadeTo = [this, wish](SoundRef sound) {
    if (wish != wanted) return;
    // The order within this line matters: `previous` is read before `current` flips between 0 and
    // 1.
    const Ref<Speaker> previous = music[current], next = music[current = 1 - current];
    next->sound = std::move(sound), next->volume = 0;
    next->Play();
    if (outcome->IsPlaying()) Play(Change(outcome, &Speaker::volume, 0, CrossfadeLength).RealTime());
    Play(Change(next, &Speaker::volume, 1, CrossfadeLength)
             .With(Change(previous, &Speaker::volume, 0, CrossfadeLength))
             .RealTime()
             .WhenDone([previous, this] {
               // If the music changed again during the fade, this speaker is the current one once
               // more and must not be stopped.
               if (music[current] == previous || !previous->sound) return;
               previous->Stop();  // music needs as much memory as all other sounds, and is quick to generate again
               art::ForgetSound(std::exchange(previous->sound, nullptr)->name);
             }));
  };
  Sounds& sounds = engine.Use<Sounds>();
  if (!sounds.IsOpen()) return fadeTo(nullptr);  // don't prepare sounds that nobody will hear
  sounds.Later([name = std::string(name)] { return art::SoundNamed(name); }, WhileAlive(fadeTo));
}

// An empty name means no sound and is not an error; an unknown name is logged. Both return null.
SoundRef AudioManager::FindAudioClipByName(std::string_view name) {
  if (name.empty()) return nullptr;
  SoundRef clip = art::SoundNamed(name);
  if (!clip) LogError("AudioManager: Tried to look up clip " + std::string(name) + " but it was not found");
  return clip;
}

// With playIfPlaying the sound is laid over whatever is heard; without it, the request is dropped
// while the speaker is busy.
void AudioManager::PlayUISound(std::string_view name, float pitch, bool playIfPlaying) {
  if (!engine.Use<Sounds>().IsOpen()) return;
  ui->pitch = pitch;
  if (playIfPlaying) return ui->PlayOnce(FindAudioClipByName(name));
  if (ui->IsPlaying()) return;
  ui->sound = FindAudioClipByName(name);
  ui->Play();
}

void AudioManager::PlayVictoryCheer() {
  // Set even when nothing is heard, because the sound is off or a cheer is still running.
  // ForgetBattle resets it.
  playingVictoryCheer = true;
  if (cheer->IsPlaying() || !engine.Use<Sounds>().IsOpen()) return;
  cheer->sound = FindAudioClipByName("victoryCheer");
  cheer->Play();
}

void AudioManager::PlayOutcome(std::string_view name) {
  if (!engine.Use<Sounds>().IsOpen()) return;
  // The volume has to be restored, as PlayNewMusic fades this speaker down to 0.
  outcome->sound = FindAudioClipByName(name), outcome->volume = 1;
  outcome->Play();
}

void AudioManager::ForgetBattle() {
  playingVictoryCheer = false;
  // Groups still held by units lose all their sources at their next PlaySound, since the list of
  // living units is now empty.
  units.clear(), spawning.clear(), unfilledAudioGroups.clear();
  // The motion is stopped first, or it would go on changing the level that is reset here.
  hush.Kill(), others = 1;
  playbackSpeed = 1;
}

void AudioManager::PlayCardAudio(const SoundRef& clip, bool muteNonCardAudio) {
  if (!clip) return;
  cards->PlayOnce(clip);
  if (muteNonCardAudio) MuteNonCardAudio(clip->Seconds());
}

// Lowers everything but cards for the given time, half of it falling and half returning: for a
// card of 4 seconds, 2 down to 0.25 and 2 back up to 1. A new card ends the motion of the one
// before, so that two never pull at the same level.
void AudioManager::MuteNonCardAudio(double seconds) {
  constexpr double LongestCard = 60, Return = 0.5;
  hush.Kill();
  const Ref<AudioManager> self(*this);
  Motion way;
  // After a battle the others are lowered so slowly that the level left by its last card would stay.
  if (seconds > LongestCard) way.Then(Change(self, &AudioManager::others, 1, Return));
  way.Then(Change(self, &AudioManager::others, CardMuteLevel, seconds / 2).Eased(Ease::OutCubic));
  way.Then(Change(self, &AudioManager::others, 1, seconds / 2).Eased(Ease::InCubic));
  hush = Play(std::move(way).RealTime());
}

void AudioManager::FadeBattleIn() {
  // Interface, effects and cards start from silence and reach their level after 2 seconds of real
  // time.
  battle = 0;
  battleFade.Kill();
  battleFade = Play(Change(Ref(*this), &AudioManager::battle, 1, 2).Eased(Ease::InCubic).RealTime());
}

// ---- In the lane

void AudioManager::Play3DAudio(const Ref<Speaker>& source, const SoundRef& clip) {
  if (!source || !clip) return;
  const Sounds& sounds = engine.Use<Sounds>();
  const Place* place = source->object.AsPlace();
  // A source without a place in the world counts as distance 0, and so comes before the more
  // distant ones.
  const float distance = place ? (place->WorldPosition() - sounds.listener).Length() : 0;
  audioRequests.push_back({clip, source, distance});
}

AudioManager::Blow AudioManager::NextBlow() {
  // One generator serves all calls. Each sound gets a volume between 0.75 and 1 and a pitch within
  // 5% of normal, so repeated clips differ slightly.
  static core::Random chance;
  return {chance.Real(0.75f, 1), chance.Real(0.95f, 1.05f)};
}

void AudioManager::PlaySpawnSound(const Ref<IAudibleUnit>& unit, int playerIndex) {
  const SoundRef clip = unit->GetSpawnAudio();
  if (!clip) return;
  const double now = Time().unscaled;
  // An entry blocks the same clip for the same player until it has ended: a clip of 2 seconds
  // started at 10 drops a repeat at 11, but lets one at 12 through. The other player's units are
  // not affected.
  std::erase_if(spawning, [now](const SpawnSound& sound) { return sound.until <= now; });
  for (const SpawnSound& sound : spawning)
    if (sound.playerIndex == playerIndex && sound.clip == clip) return;
  unit->PlaySpawnAudio(clip);
  spawning.push_back({playerIndex, clip, now + clip->Seconds()});
}

std::shared_ptr<AudioSourceGroup> AudioManager::AddToAudioGroup(const Ref<IAudibleUnit>& unit, int playerIndex,
                                                                std::vector<SoundRef> clips) {
  const Session* session = Session::Now();
  if (!unit || !session) return nullptr;
  const int unitId = unit->UnitId();
  // A reference into the map: a missing entry is created here as null and filled just below.
  std::shared_ptr<AudioSourceGroup>& open = unfilledAudioGroups[{playerIndex, unitId}];
  if (!open) {
    open = std::make_shared<AudioSourceGroup>();
    // The clips come from the unit that opens the group; those passed by later members are not
    // used.
    open->clips = std::move(clips);
    const BattleRuleset* rules = session->battleRuleset.get();
    if (const CardRule* card = rules ? rules->GetCardRule(GetCardIdFromUnitId(unitId)) : nullptr)
      open->awaited = std::max(1, card->Stats.Or("spawnCount", 0, 1));
  }
  open->sources.push_back(unit);
  // Copied before the erase, which destroys the entry that `open` refers to.
  const std::shared_ptr<AudioSourceGroup> joined = open;
  // With a spawnCount of 3, the third unit brings the count to 0 and closes the group; a fourth
  // opens a new one.
  if (--open->awaited == 0) unfilledAudioGroups.erase({playerIndex, unitId});
  return joined;
}

int AudioManager::GetCardIdFromUnitId(int unitId) {
  // The position in the table is the unit's id, so entries must not be moved. Several units may
  // share a card: 25 and 26 both give 41.
  static constexpr int cards[] = {0,  16, 30, 21, 28, 1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 35,
                                  22, 0,  0,  36, 37, 40, 41, 41, 42, 25, 45, 0,  47, 47, 0,  49, 51, 52, 53,
                                  54, 55, 56, 57, 58, 59, 60, 61, 62, 63, 67, 70, 0,  79, 79, 81, 82, 83};
  // Ids outside the table give 0, like the empty places within it.
  return unitId > 0 && unitId < int(std::size(cards)) ? cards[unitId] : 0;
}
