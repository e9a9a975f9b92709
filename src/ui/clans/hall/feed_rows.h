// How each kind of entry looks in the feed. Talk is paper, what can be done is wood, a duel red; comings and goings are
// strips.
#pragma once

#include "ui/clans/hall/clan_feed.h"

float HeightOf(FeedEntry::Kind kind);  // of all but talk
float HeightOfTalk(Engine& engine, const ClanMessage& message, float listWidth);
void AddFeedRows(kit::RowList& list, const Ref<ClanFeed>& feed);  // in the order of their kinds
std::string AgeOf(const ClanMessage& message);
