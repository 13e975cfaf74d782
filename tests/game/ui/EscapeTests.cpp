/*
 * Walks through the game's pages and popups to check what the keyboard does to them and which
 * sounds it makes. PageTour supplies the visits, and a callback judges each page by its active
 * state and by the sound log, which is emptied just before a key is pressed.
 */
#include "engine/sound/Sound.h"
#include "game/presentation/UIManager.h"
#include "tests/game/ui/PageTour.h"

#include <algorithm>
#include <set>

using namespace Engine;

class EscapeTests : public PageTour {};

// As the cross beside it: one press closes a page, and is heard once.
TEST_F(EscapeTests, ClosesWhatIsOpenAndIsHeard) {
    BeginAt(12);
    // These popups want an answer, so Escape must leave them open and silent.
    const std::set<std::string> staysUntilAnswered = {"Multi Option Popup", "Dungeon Loot Popup", "Dice Roll Popup", "New Content Popup"};
    int closed = 0;
    const auto look = [&](const std::string& page, const Ref<Object>& root) {
        if (page == "Display" || page == "Crafting" || !root->IsActiveInHierarchy()) return;
        Sound::TakeLog();
        Press(Key::Escape);
        Seconds(0.6);  // some fade
        const bool stays = staysUntilAnswered.contains(page);
        EXPECT_EQ(root->IsActiveInHierarchy(), stays) << page;
        // The flag serves as the expected count: one sound for a page that closes, none for one
        // that stays.
        EXPECT_EQ(std::ranges::count(Sound::TakeLog(), "play sounds/Back"), !stays) << page;
        closed += !stays;
        while (Interface().HasOpenView()) Interface().CloseTopView();  // what some lead on to
        Frames(3);
    };
    VisitPages(look);
    VisitPopups(look);
    // Guards against a tour that skips nearly everything and so passes without testing.
    EXPECT_GT(closed, 25);
}

TEST_F(EscapeTests, KeysOpenPagesAsLoudAsTheirButtons) {
    BeginAt(12);
    for (const Key key : {Key::I, Key::J, Key::K, Key::M, Key::P}) {
        Sound::TakeLog();
        Press(key);
        Seconds(0.6);
        ASSERT_TRUE(Interface().HasOpenView());
        EXPECT_EQ(std::ranges::count(Sound::TakeLog(), "play sounds/Click"), 1);
        while (Interface().HasOpenView()) Interface().CloseTopView();
        Seconds(0.6);
    }
}
