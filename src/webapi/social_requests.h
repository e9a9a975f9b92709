// One player on several devices: by a code typed on the new one, or by an identity of a social service. `platform` is
// "FB" or "GP".
#pragma once

#include <functional>
#include <string>

struct AssociateSocialIDPayload;

struct GenerateDeviceLinkWebRequest {
  static void Send(std::function<void(const std::string& deviceLink)> got);  // to be typed on the new device
};

struct LinkDeviceWebRequest {
  static void Send(const std::string& deviceLinkCode, std::function<void()> refused);
};

struct LinkDeviceSocialWebRequest {
  static void Send(const std::string& platform, const std::string& socialId);
};

struct AssociateSocialIDWebRequest {
  // Nothing if it is not to be offered.
  static void Send(const std::string& platform, const std::string& socialId,
                   std::function<void(const AssociateSocialIDPayload&)> answered);
};

struct MoveSocialIDToPlayerWebRequest {
  static void Send(const std::string& platform, const std::string& socialId);
};

// Social ids that are never offered for association again on this device.
struct DontAskToLink {
  static bool Has(const std::string& socialId);
  static void Add(const std::string& socialId);
};
