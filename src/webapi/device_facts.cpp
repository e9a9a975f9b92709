/*
 * Supplies the device's login, platform and run number, and the list of places for clans. The
 * login and the run number live in the session's preferences, so both need a running session and
 * give an empty text or 0 without one. Each is saved as soon as it changes.
 */
#include "webapi/device_facts.h"

#include <algorithm>
#include <sstream>

#include "core/log.h"
#include "core/random.h"
#include "core/texts.h"
#include "engine/time/clock.h"
#include "engine/window/device.h"
#include "session/session.h"

namespace {

// In the order of their English names.
constexpr const char* Continents = "AF AS EU NA OC SA";
// Each piece ends with a space because neighbouring literals are joined as they stand: without it
// "KH" and "CM" would become the single code "KHCM".
constexpr const char* Countries =
    "AF AX AL DZ AS AD AO AI AQ AG AR AM AW AU AT AZ BS BH BD BB BY BE BZ BJ BM BT BO BA BW BV BR IO VG BN BG BF BI KH "
    "CM CA CV KY CF TD CL CN CX CC CO KM CG CD CK CR CI HR CU CY CZ DK DJ DM DO EC EG SV GQ ER EE ET FK FO FJ FI FR GF "
    "PF TF GA GM GE DE GH GI GR GL GD GP GU GT GG GN GW GY HT HM HN HK HU IS IN ID IR IQ IE IM IL IT JM JP JE JO KZ KE "
    "KI KW KG LA LV LB LS LR LY LI LT LU MK MO MG MW MY MV ML MT MH MQ MR MU YT MX FM MD MC MN ME MS MA MZ MM NA NR NP "
    "NL AN NC NZ NI NE NG NU NF KP MP NO OM PK PW PS PA PG PY PE PH PN PL PT PR QA RE RO RU RW BL SH KN LC MF PM VC WS "
    "SM ST SA SN RS SC SL SG SK SI SB SO ZA KR SS ES LK SD SR SJ SZ SE CH SY TW TJ TZ TH TL TG TK TO TT TN TR TM TC TV "
    "UG UA AE GB US UM VI UY UZ VU VA VE VN WF EH YE ZM ZW";

}  // namespace

std::string DeviceIdentifier() {
  constexpr const char* Key = "DeviceIdentifier";
  const Session* session = Session::Now();
  if (!session) return "";
  Preferences& store = session->TheStore();
  if (!store.Has(Key)) {
    // Made only when missing and saved at once. If it were lost before the next save, the next run
    // would make another one and the device would have a different login.
    store.Set(Key, SecretGuid());
    store.Save();
  }
  return store.GetText(Key);
}

std::string GetPlatform() {
  const std::string system = Device::Facts().system;
  // "Windows 10" gives "Windows". Without a space `find` returns npos, and the whole text is kept.
  return system.substr(0, system.find(' '));
}

int GetAppRunNumber() {
  static int appRunNumber = 0;
  // Counts once for each run of the program: with 4 stored, the first call stores and returns 5,
  // and later calls return 5 again. Without a session it stays 0, and a later call tries again.
  if (appRunNumber == 0 && Session::Now()) {
    Preferences& store = Session::Now()->TheStore();
    appRunNumber = store.GetInt("AppRunNumber") + 1;
    store.Set("AppRunNumber", appRunNumber);
    store.Save();
  }
  return appRunNumber;
}

std::vector<std::pair<std::string, std::string>> GetLocationCodeStrings() {
  std::vector<std::pair<std::string, std::string>> names;
  const auto add = [&](const std::string& key) { names.emplace_back(key, Localised(key)); };
  add("_International");
  // The order is fixed: first the international entry, then the continents, then the countries.
  // Each code becomes both a key and the text to look up, so "Country_" and "DE" need a text for
  // "Country_DE".
  for (const auto& [prefix, codes] : {std::pair{"Continent_", Continents}, {"Country_", Countries}}) {
    std::istringstream list(codes);
    for (std::string code; list >> code;) add(prefix + code);
  }
  return names;
}
