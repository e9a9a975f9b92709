// News and letters, behind two tabs.
#pragma once

#include "ui/menu/news/inbox.h"
#include "ui/menu/news/news_feed.h"

Ref<kit::Popup> BuildNews(Site at, const Ref<NewsFeed>& feed);
