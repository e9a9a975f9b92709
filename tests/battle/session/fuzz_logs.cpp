// Fuzzes battle logs, which servers send for replays.
#include <cstddef>
#include <cstdint>

#include "battle/session/battle_log.h"
#include "shared_data/json.h"

// A log that parses must be written as text that parses again and yields identical text; otherwise
// the trap stops the fuzzer. IsPlayable is merely exercised, its result ignored.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Read<battle::BattleLog> log{std::string_view(reinterpret_cast<const char*>(data), size)};
  if (!log) return 0;
  log->IsPlayable();
  const std::string written = log->ToString();
  Read<battle::BattleLog> again{std::string_view(written)};
  if (!again || again->ToString() != written) __builtin_trap();
  return 0;
}
