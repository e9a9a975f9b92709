// The version of this client. Servers demand an update when it is too old.
#pragma once

constexpr const char* GameVersion = "1.19.230";
