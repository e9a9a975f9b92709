// Reads the values of a rule at one level. Records use it to initialise their fields by key:
//
//   int64_t maxHealth = Read("maxHealth");
//   int64_t enterPlayfieldMaxOffset = Read("enterPlayfieldMaxOffset", 0);  // default if the rule has no such value
#pragma once

#include <string_view>

class StatTable;

namespace battle {

class StatReader {
 protected:
  StatReader() = default;  // reads 0, for records whose values are set by their creator
  StatReader(const StatTable& table, const char* kind, int id, int level)
      : table(&table), kind(kind), id(id), level(level) {}

  int Read(std::string_view key) const;  // raises an error with the rule and key if the value is missing
  int Read(std::string_view key, int otherwise) const { return Has(key) ? Read(key) : otherwise; }
  int ReadWithin(std::string_view key, int min, int max) const;  // also raises an error if the value is out of range
  static constexpr int MostAtOnce = 1000;                        // units, attacks or projectiles
  bool Is(std::string_view key) const { return Read(key) != 0; }
  bool Is(std::string_view key, bool otherwise) const { return Has(key) ? Is(key) : otherwise; }
  bool Has(std::string_view key) const;

 private:
  const StatTable* table = nullptr;
  const char* kind = "Rule";
  int id = 0;
  int level = 0;
};

}  // namespace battle
