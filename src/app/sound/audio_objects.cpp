/*
 * Gives each stretch of the lane its own loop, chosen by how many units attack there. SoundSetup
 * cuts the lane into equal territories with an AudioCleanUp at each centre, and Watch() repeats
 * Refresh() at a fixed interval. Refresh() counts the attackers of all territories before it
 * chooses a sound, since each choice depends on the neighbours' counts. AudioCleanUp then blends
 * the old loop into the new one.
 */
#include "app/sound/audio_objects.h"

#include "art/sounds/sounds.h"
#include "engine/time/routine.h"

// ---- One object

void AudioCleanUp::Crossfade(const SoundRef& loop) {
  constexpr double Length = 1;
  const Ref<Speaker> previous = loops[current];
  Ref<Speaker>& next = loops[current = 1 - current];
  if (!next) next = object.AddComponent<Speaker>(), next->loops = true;
  next->sound = loop, next->volume = 0;
  next->Play();
  Play(Change(next, &Speaker::volume, 1, Length));
  if (previous)
    Play(Change(previous, &Speaker::volume, 0, Length).WhenDone([this, previous] {
      // A later call may have made this speaker the current one again, and then it must go on
      // playing.
      if (!(loops[current] == previous)) previous->Stop();
    }));
}

// ---- The whole lane

void SoundSetup::WhenCreated() {
  constexpr double After = 2.3;  // seconds
  const float range = (endZ - startZ) / float(numberOfSoundTerritory);
  for (int i = 0; i < numberOfSoundTerritory; ++i) {
    const float z = startZ + range * float(i);
    const Ref<AudioCleanUp> audio = object.Make([&](Site at) {
      return at.AddPlace<AudioCleanUp>("Sound territory", {{0, Y, z + range / 2}});
    });
    territories.push_back({z, z + range, audio, Time().game + After * i, 0, {}});
  }
  Refresh();
  Start(Watch());
}

Routine SoundSetup::Watch() {
  for (;;) {
    co_await Seconds(refreshRateInSeconds);
    Refresh();
  }
}

void SoundSetup::Refresh() {
  AudioManager* const manager = AudioManager::Now();
  if (!manager || !engine.Use<Sounds>().IsOpen()) return;
  for (Territory& territory : territories) {
    territory.unitsAttacking = 0;
    if (manager->playingVictoryCheer) continue;
    for (const Ref<IAudibleUnit>& unit : manager->units) {
      if (!unit || !unit->IsAttacking()) continue;
      const float z = unit->Position().z;
      // With an overlap of 3, a territory from 10 to 20 counts units between 7 and 23, so one near
      // a border counts in both.
      if (z > territory.zStart - soundTerritoryOverlap && z < territory.zEnd + soundTerritoryOverlap)
        ++territory.unitsAttacking;
    }
  }
  // For i = 0, i - 1 wraps to the largest size_t and so gives -1 too: an end territory has only
  // one neighbour to beat. On a tie neither is the fiercest.
  const auto attacking = [this](size_t i) { return i < territories.size() ? territories[i].unitsAttacking : -1; };
  for (size_t i = 0; i < territories.size(); ++i)
    ChooseSound(territories[i], attacking(i) > attacking(i - 1) && attacking(i) > attacking(i + 1));
}

void SoundSetup::ChooseSound(Territory& territory, bool fiercest) {
  // Highest first, as the first match wins: 10 or more attackers, 6 to 9, then 2 to 5. A single
  // one leaves the ambience.
  static constexpr struct {
    int moreThan;
    const char* noise;
  } noises[] = {{9, "Battle noise 2"}, {5, "Battle noise 1"}, {1, "Battle noise 0"}};
  std::string next = ambience;
  if (fiercest)
    for (const auto& [moreThan, noise] : noises)
      if (territory.unitsAttacking > moreThan) {
        next = noise;
        break;
      }
  if (next == territory.playing || Time().game < territory.silentUntil) return;
  territory.playing = next;
  territory.audio->Crossfade(art::SoundNamed(next));
}
