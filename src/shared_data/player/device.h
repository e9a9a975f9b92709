// Information about the device for the server, and replies about linked devices and clan actions.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/field.h"
#include "core/or_null.h"

// Describes the device inside UserData. The memory sizes start at 0, so an unfilled size can't be
// told from a real 0.
struct DeviceDetails {
  OrNull<std::string> Type;
  OrNull<std::string> Model;
  OrNull<std::string> OS;
  int SystemMem = 0;  // in megabytes
  int GraphicsMem = 0;

  static constexpr auto Fields = FieldList(
      Field("Type", &DeviceDetails::Type), Field("Model", &DeviceDetails::Model), Field("OS", &DeviceDetails::OS),
      Field("SystemMem", &DeviceDetails::SystemMem), Field("GraphicsMem", &DeviceDetails::GraphicsMem));
};

struct PlayerDetails {
  OrNull<std::string> PublicProfileID;

  static constexpr auto Fields = FieldList(Field("PublicProfileID", &PlayerDetails::PublicProfileID));
};

// Either half can be null on its own, so a reader has to check Device and Player separately.
struct UserData {
  OrNull<DeviceDetails> Device;
  OrNull<PlayerDetails> Player;

  static constexpr auto Fields = FieldList(Field("Device", &UserData::Device), Field("Player", &UserData::Player));
};

struct DeviceEvent {
  OrNull<std::string> DeviceIDHash;
  std::optional<float> Seconds;  // since the start; empty if the time is unreliable
  int RunNumber = 0;
  OrNull<std::string> EventName;
  OrNull<std::string> Build;
  // The leading :: names the struct, since the member of the same name would otherwise clash with
  // it inside DeviceEvent.
  OrNull<::UserData> UserData;

  // The quoted names are separate from the member names: renaming a member leaves its quoted name
  // as it was, and a new member is missing from the list until it gets an entry.
  static constexpr auto Fields =
      FieldList(Field("DeviceIDHash", &DeviceEvent::DeviceIDHash), Field("Seconds", &DeviceEvent::Seconds),
                Field("RunNumber", &DeviceEvent::RunNumber), Field("EventName", &DeviceEvent::EventName),
                Field("Build", &DeviceEvent::Build), Field("UserData", &DeviceEvent::UserData));
};

struct DeviceAssociation {
  OrNull<std::string> DeviceModel, PlatformName, OSVersion;

  static constexpr auto Fields = FieldList(Field("DeviceModel", &DeviceAssociation::DeviceModel),
                                           Field("PlatformName", &DeviceAssociation::PlatformName),
                                           Field("OSVersion", &DeviceAssociation::OSVersion));
};

// The rewards start at 0 and the request id is a separate nullable text, so a result without a
// reward can still carry its request.
struct ProcessedAction {
  int donationGoldReward = 0;
  int donationXPReward = 0;
  OrNull<std::string> donationRequestID;

  static constexpr auto Fields = FieldList(Field("donationGoldReward", &ProcessedAction::donationGoldReward),
                                           Field("donationXPReward", &ProcessedAction::donationXPReward),
                                           Field("donationRequestID", &ProcessedAction::donationRequestID));
};

// Keys and values are both text, so a number has to be converted before it goes into Diffs. The
// map holds one value per key and iterates in key order.
struct ResourceDeltas {
  OrNull<std::string> Type;
  OrNull<std::map<std::string, std::string>> Diffs;

  static constexpr auto Fields =
      FieldList(Field("Type", &ResourceDeltas::Type), Field("Diffs", &ResourceDeltas::Diffs));
};
