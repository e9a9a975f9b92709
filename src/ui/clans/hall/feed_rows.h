// What each kind of feed entry looks like. Messages are on paper, things to do on wood, duels on red; joining and
// leaving are shown as strips.
#pragma once

#include "ui/clans/hall/clan_feed.h"

float HeightOf(FeedEntry::Kind kind);  // for all kinds but chat
float HeightOfTalk(Engine& engine, const ClanMessage& message, float listWidth);
void AddFeedRows(kit::RowList& list, const Ref<ClanFeed>& feed);  // in the order of their kinds
std::string AgeOf(const ClanMessage& message);
