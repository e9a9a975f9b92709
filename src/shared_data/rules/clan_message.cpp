/*
 * Writes messages and clan options as JSON, and decides which messages are kept in the history.
 */
#include "shared_data/rules/clan_message.h"

#include "core/record.h"

std::string ClanOptions::ToString() const { return WriteJson(*this); }

bool ClanMessage::IsPersistentMessage(const ClanMessage& message) {
  // Relies on the order of the enum: the range covers its first four types.
  return (message.messageType >= ClanMessageType::Chat && message.messageType <= ClanMessageType::SystemNotification) ||
         message.messageType == ClanMessageType::RuneUpgraded;
}

std::string ClanMessage::ToString() const { return WriteJson(*this); }

std::string ClanMessage::ForLog() const {
  // Works on a copy, so the original keeps its token and can still be sent.
  ClanMessage message = *this;
  if (!sessionToken.empty()) message.sessionToken = "...";
  return message.ToString();
}
