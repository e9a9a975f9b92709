// Linking several devices to one player: by a code typed on the new device, or by an account of a social service.
// `platform` is "FB" or "GP".
#pragma once

#include <string>

#include "session/gains.h"

struct AssociateSocialIDPayload;

struct GenerateDeviceLinkWebRequest {
  static void Send(Got<std::string> gotCode, Asker asker);  // the code is typed on the new device
};

struct LinkDeviceWebRequest {
  static void Send(const std::string& deviceLinkCode, Asker asker);  // ends in a restart
};

struct LinkDeviceSocialWebRequest {
  static void Send(const std::string& platform, const std::string& socialId, Asker asker);  // ends in a restart
};

struct AssociateSocialIDWebRequest {
  // Refused without a message if this social id must not be offered.
  static void Send(const std::string& platform, const std::string& socialId, Got<AssociateSocialIDPayload> got,
                   Asker asker);
};

struct MoveSocialIDToPlayerWebRequest {
  static void Send(const std::string& platform, const std::string& socialId, Asker asker);
};

// Social ids that are never again offered for linking on this device.
struct DontAskToLink {
  static bool Has(const std::string& socialId);
  static void Add(const std::string& socialId);
};
