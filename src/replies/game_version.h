// The version of this client. If it is too old, servers require an update.
#pragma once

constexpr const char* GameVersion = "1.19.230";
