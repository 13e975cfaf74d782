// A rest at a shrine, and where it leads.
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/economy/ShrineMenu.h"
#include "game/economy/StorageView.h"
#include "game/world/areas/AreaID.h"
#include "tests/game/economy/TradeTest.h"

class ShrineMenuTests : public TradeTest {
protected:
    static UI::ShrineMenu& Menu() { return *Interface()->ShrineMenu; }
    void Rest() {
        // Activating the menu's object is what begins the rest. The second gives healing and
        // saving time to happen.
        Menu().Owner().SetActive(true);
        Seconds(1);
    }
    // Nothing is left of the rest, and the world hears.
    void ExpectToBeFree() {
        // Long enough for the menu to close, or for a journey begun from it to end.
        Seconds(4);
        EXPECT_FALSE(Menu().Owner().IsActive());
        EXPECT_FALSE(Player().IsRestingAtShrine());
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
    }
};

TEST_F(ShrineMenuTests, HeIsHealedAndSavedIfHeWantsThat) {
    for (const bool saves : {true, false}) {
        Util::CustomPrefs::SetBool("AutoSave", saves);
        Player().SetHealth(10);
        // Read before the rest, so that one comparison serves both rounds: the count must rise
        // with AutoSave on and must not rise with it off.
        const auto before = ::Core::SaveManager::Instance->SaveDataDTO->saveCount;
        Rest();
        EXPECT_EQ(Player().Health(), Player().MaxHealth());
        EXPECT_TRUE(Player().IsRestingAtShrine());
        EXPECT_EQ(::Core::SaveManager::Instance->SaveDataDTO->saveCount > before, saves);
        Press(Engine::Key::Escape);
        ExpectToBeFree();
    }
}

TEST_F(ShrineMenuTests, TwoFingersChooseOneWay) {
    Player().DiscoveredAreas.push_back(World::AreaID::AbyssalGate);
    const auto home = Player().Owner().Position();
    Rest();
    // Both ways are chosen before a frame passes, and the first call wins: he stays where he is
    // and the shelves open.
    Menu().OpenStorage();
    Menu().TeleportToDungeon();
    Seconds(4);
    EXPECT_EQ(Player().Owner().Position(), home);
    const auto shelves = Interface()->AccessView<UI::StorageView>();
    ASSERT_TRUE(shelves->IsOpen());
    shelves->CloseViaViewManager();
    ExpectToBeFree();

    Rest();
    // The same two calls in the other order: now he travels, and the shelves stay closed.
    Menu().TeleportToDungeon();
    Menu().OpenStorage();
    ExpectToBeFree();
    EXPECT_FALSE(shelves->IsOpen());
    EXPECT_GT((Player().Owner().Position() - home).Length(), 5);
}
