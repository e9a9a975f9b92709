// What each kind of feed entry looks like. Messages are on paper, things to do on wood, duels on red; joining and
// leaving are shown as strips.
#pragma once

#include "ui/clans/hall/clan_feed.h"

float HeightOf(Engine& engine, const FeedEntry& entry, float listWidth);
void AddFeedRows(kit::RowList& list, const Ref<ClanFeed>& feed);  // in the order of their kinds
std::string AgeOf(const ClanMessage& message);
