// The addresses of the servers. Services without one stay off.
#pragma once

#include <string>

#include "core/field.h"

// Of this build; read from its settings before the first request.
struct ServerSettings {
  std::string APIUrl = {};         // ends in "/"
  std::string statusUrl = {};      // the status document
  std::string newsUrl = {};        // the news document
  std::string supportEmail = {};   // until the rules have come, which name one
  std::string videoPage = {};      // how links to films begin; the rest is the film's id
  std::string videoPictures = {};  // where the pictures of those films are
  std::string friendsPage = {};    // the game's own page where its players' friends are
  std::string pushSender = {};     // the number under which push messages are sent
  std::string trackerKey = {};     // of the service that knows how players have found the game
  std::string replayKey = {};      // lets developers request battles
  std::string doorKey = {};        // of a realm on this machine; required for logging in
  std::string seat = {};           // there: from which of its windows

  static constexpr auto Fields =
      FieldList(Field("APIUrl", &ServerSettings::APIUrl), Field("statusUrl", &ServerSettings::statusUrl),
                Field("newsUrl", &ServerSettings::newsUrl), Field("supportEmail", &ServerSettings::supportEmail),
                Field("videoPage", &ServerSettings::videoPage), Field("videoPictures", &ServerSettings::videoPictures),
                Field("friendsPage", &ServerSettings::friendsPage), Field("pushSender", &ServerSettings::pushSender),
                Field("trackerKey", &ServerSettings::trackerKey), Field("replayKey", &ServerSettings::replayKey),
                Field("doorKey", &ServerSettings::doorKey), Field("seat", &ServerSettings::seat));
};
