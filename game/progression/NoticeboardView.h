#pragma once
#include "engine/object/Asset.h"
#include "game/ui/framework/View.h"

#include <vector>

namespace World::Noticeboards {
class NoticeboardData;
}

namespace UI::Noticeboard {

// What a board of the world opens the view with.
class NoticeboardViewData : public Views::ViewData {
public:
    bool showTimer = false;  // until the next day
    bool markChallengesAsSeenOnOpen = false;
    std::vector<Engine::Asset<::World::Noticeboards::NoticeboardData>> noticesData;
};

// To be built: the papers on a noticeboard, some a page.
class NoticeboardView : public Views::View {
public:
    REFLECTED
};

}
