// One player on several devices: by a code typed on the new one, or by an identity of a social service. `platform` is
// "FB" or "GP".
#pragma once

#include <string>

struct GenerateDeviceLinkWebRequest {
  static void Send();
};

struct LinkDeviceWebRequest {
  static void Send(const std::string& deviceLinkCode);
};

struct LinkDeviceSocialWebRequest {
  static void Send(const std::string& platform, const std::string& socialId);
};

struct AssociateSocialIDWebRequest {
  static void Send(const std::string& platform, const std::string& socialId);  // nothing if it is not to be offered
};

struct MoveSocialIDToPlayerWebRequest {
  static void Send(const std::string& platform, const std::string& socialId);
};

// Social ids that are never offered for association again on this device.
struct DontAskToLink {
  static bool Has(const std::string& socialId);
  static void Add(const std::string& socialId);
};
