// Of this client. Servers ask for another one when it is too old for them.
#pragma once

constexpr const char* GameVersion = "1.19.230";
