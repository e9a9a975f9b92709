// The addresses of the servers. Services without an address are disabled.
#pragma once

#include <string>

#include "core/field.h"

// Defined by the build's settings, which are read before the first request.
struct ServerSettings {
  std::string APIUrl = {};         // must end in "/"
  std::string statusUrl = {};      // address of the status document
  std::string newsUrl = {};        // address of the news document
  std::string supportEmail = {};   // used until the rules are loaded, which contain another address
  std::string videoPage = {};      // the start of links to videos, followed by the video's id
  std::string videoPictures = {};  // address of the videos' thumbnails
  std::string friendsPage = {};    // the game's page on the social network where players find their friends
  std::string pushSender = {};     // sender id for push notifications
  std::string trackerKey = {};     // key for the attribution service
  std::string replayKey = {};      // allows developers to download replays
  std::string doorKey = {};        // required for logging in to a realm on this machine
  std::string seat = {};           // identifies the window within that realm

  static constexpr auto Fields =
      FieldList(Field("APIUrl", &ServerSettings::APIUrl), Field("statusUrl", &ServerSettings::statusUrl),
                Field("newsUrl", &ServerSettings::newsUrl), Field("supportEmail", &ServerSettings::supportEmail),
                Field("videoPage", &ServerSettings::videoPage), Field("videoPictures", &ServerSettings::videoPictures),
                Field("friendsPage", &ServerSettings::friendsPage), Field("pushSender", &ServerSettings::pushSender),
                Field("trackerKey", &ServerSettings::trackerKey), Field("replayKey", &ServerSettings::replayKey),
                Field("doorKey", &ServerSettings::doorKey), Field("seat", &ServerSettings::seat));
};
