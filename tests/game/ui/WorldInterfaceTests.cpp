/*
 * Checks the game's interface in a running world: what taps open and close, how a fight holds back
 * other views, and whether controls keep their size and place on simulated phones. The fixture
 * starts the world and lets it settle; tests then look up pages by path and tap the centre of
 * their bounds, so the tap meets whatever lies there. Screen tests simulate a device first, then
 * announce the chat's share, then let frames pass before they measure. The last test needs no
 * world and reads the style file by itself.
 */
#include "engine/draw/Screen.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentNode.h"
#include "engine/ui/Button.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/util/ScreenChecker.h"
#include "game/world/map/MapView.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/WorldTest.h"

#include <fstream>
#include <map>
#include <set>
#include <sstream>

using namespace Engine;

// The world's interface as designers made it, in a running world.
class WorldInterfaceTests : public WorldTest {
protected:
    WorldInterfaceTests() {
        StartWorldWithInterface();
        SettleWorld();
    }

    static Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }
    // Paths start below Scaled/Safe: "HUD/Top Left/Quests" becomes "Scaled/Safe/HUD/Top
    // Left/Quests". Popups hang under Scaled/Popups instead and have to be looked up from the
    // owner.
    static Ref<Object> Part(std::string_view path) { return Interface()->Owner().ChildByName("Scaled/Safe/" + std::string(path)); }
    void TapOn(Ref<Object> object) {
        Tap(object->Get<RectTransform>()->WorldBounds().Center());
        Frames(2);
    }
    // Static, so that callbacks can write it without capturing the test. It outlives a test, so a
    // check has to follow a fresh answer.
    static inline std::string answer;
};

TEST_F(WorldInterfaceTests, TheButtonsOfTheDisplayOpenTheMenuOnTheirTab) {
    const auto menu = Interface()->AccessView<::CharacterView>();
    const auto display = Interface()->HUD;
    for (const char* tab : {"Inventory", "Quests", "Character"}) {
        TapOn(Part("HUD/Top Left/" + std::string(tab)));
        ASSERT_TRUE(menu->IsOpen()) << tab;
        EXPECT_TRUE(Part("Character Menu/Pages/" + std::string(tab))->IsActive()) << tab;
        EXPECT_TRUE(Part("Character Menu/Tabs/" + std::string(tab) + "/Selected")->IsActive()) << tab;
        EXPECT_FALSE(display->Owner().IsActive()) << "a full view stands alone";
        // The display with its buttons is off while the menu is open, so the menu must be closed
        // before the next round can tap one of them.
        TapOn(Part("Character Menu/Close"));
        EXPECT_FALSE(menu->IsOpen());
        EXPECT_TRUE(display->Owner().IsActive());
    }
}

TEST_F(WorldInterfaceTests, EachPageOfTheSettingsHoldsWhatAGamepadCounts) {
    TapOn(Part("HUD/Top Left/Inventory"));
    TapOn(Part("Character Menu/Tabs/Settings"));
    const auto settings = Interface()->AccessView<::CharacterView>()->SettingsView();
    const char* const pages[] = {"General", "Audio", "Graphics", "Gameplay"};
    for (const char* page : pages) {
        TapOn(settings->Owner().ChildByName("Tabs/" + std::string(page)));
        const auto shown = settings->Owner().ChildByName("Pages/" + std::string(page));
        ASSERT_TRUE(shown->IsActive()) << page;
        std::map<int, int> rows;  // by height, the upper one first
        // Controls whose height is the same after the cut to a whole number share a row. The sign
        // is turned because a map sorts upwards: heights 300, 300 and 200 become the keys -300 and
        // -200 and give the counts 2, 1.
        for (const auto& control : shown->FindAllBelow<Selectable>()) ++rows[static_cast<int>(-control->Owner().Position().Y)];
        std::vector<int> counts;
        for (const auto& [row, count] : rows) counts.push_back(count);
        EXPECT_EQ(counts, *settings->GetCurrentGrid()) << page;
    }
    // Gameplay was the last page of the loop and is still shown, so its controls can be tapped
    // without going back to a tab.
    TapOn(settings->Owner().ChildByName("Pages/Gameplay/Walking/Joystick"));
    EXPECT_EQ(Joystick::SavedMode(), JoystickMode::Fixed);
}

TEST_F(WorldInterfaceTests, AsksForNumbersAndChoices) {
    Interface()->SliderPopup->QueryInput(
        [](::UI::SliderPopupResponse response) { answer = std::to_string(static_cast<int>(response.value)); }, 1, 9, 4, true);
    Frames(1);
    const auto slider = Interface()->SliderPopup->Owner().ChildByName("Frame/Page");
    const Rect track = slider->ChildByName("Slider")->Get<RectTransform>()->WorldBounds();
    // A tap two pixels inside the right end must already give the upper limit, 9.
    Tap({track.Right() - 2, track.Center().Y});
    EXPECT_EQ(slider->ChildByName("Chosen")->Get<UiText>()->Text(), "9");
    TapOn(slider->ChildByName("Answers/Confirm"));
    EXPECT_EQ(answer, "9");

    Interface()->MultiOptionPopup->QueryInput(
        "Where?", "", {{"Left", ""}, {"Right", ""}}, [](int index) { answer = "card " + std::to_string(index); });
    Frames(3);
    TapOn(Interface()->MultiOptionPopup->Owner().ChildByName("Frame/Page")->Child(1));
    EXPECT_EQ(answer, "card 1");
}

TEST_F(WorldInterfaceTests, ItLeavesRoomForTheChat) {
    using namespace ::Core::Signals;
    // Rest is what the chat leaves, in pixels. On a wide screen the chat takes its share of the
    // width: 1920 * (1 - 0.3) = 1344. With a half, 960 by 1080 would remain, but a square of 960
    // is expected, with bars of (1080 - 960) / 2 = 60 above and below. On an upright screen the
    // share comes off the height: 1920 * 0.5 = 960.
    const struct {
        Vector2 Screen;
        float Chat;
        Rect Rest;
        bool HasBars;
    } cases[] = {
        {{1920, 1080}, 0.3f, {0, 0, 1344, 1080}, false},
        {{1920, 1080}, 0.5f, {0, 60, 960, 960}, true},
        {{1080, 1920}, 0.5f, {0, 0, 1080, 960}, false},
        {{1080, 1920}, 0, {0, 0, 1080, 1920}, false},
    };
    for (const auto& c : cases) {
        Screen::SetAllowedSides({});
        // The device is given by its upright size and the orientation turns it, so the wide cases
        // use 1080 by 1920 as well.
        Screen::Simulate(
            Screen::Device{1080, 1920, {}, c.Screen.X > c.Screen.Y ? DeviceOrientation::LandscapeLeft : DeviceOrientation::Portrait});
        Frames(1);
        Signals::Get<OnChatViewportSpaceChanged>().Dispatch(c.Chat);
        Frames(2);
        const auto& room = *Interface()->ScaledWithChatRoot;
        // These bounds are screen pixels, while the room's own Width and Height below are in its
        // scaled units: 960 pixels must still offer about 1080 of them.
        const Rect rest = room.WorldBounds();
        for (const auto& [is, should] :
            {std::pair{rest.X, c.Rest.X}, {rest.Y, c.Rest.Y}, {rest.Width, c.Rest.Width}, {rest.Height, c.Rest.Height}})
            EXPECT_NEAR(is, should, 1) << c.Chat;
        EXPECT_EQ(Interface()->Owner().ChildByName("Top Bar")->IsActive(), c.HasBars);
        // What is left shows as much as a whole screen does.
        EXPECT_GE(std::min(room.Width(), room.Height()), 1079) << c.Chat;
    }
}

// Whatever is open makes way for a fight; nothing lies over it until it is over.
TEST_F(WorldInterfaceTests, TheStageBelongsToTheFight) {
    const auto fight = Object::Create("Fight")->Add<::Battles::BattleController>();
    const auto popup = [](const char* name) { return Interface()->Owner().ChildByName("Scaled/Popups/" + std::string(name)); };
    const auto menu = Interface()->AccessView<::CharacterView>();
    Interface()->OpenView(menu);
    Interface()->LevelUpPopup->Open();
    Interface()->ConfirmPopup->QueryInput("Ring the bell?", {}, 5);
    for (const char* name : {"Notice Popup", "Item Popup", "Slider Popup"}) popup(name)->SetActive(true);

    fight->SetBattlePhase(::Battles::BattlePhase::Setup);
    Interface()->OpenView<::Battles::UI::BattleView>();
    for (const auto& page : Interface()->Owner().ChildByName("Scaled/Popups")->Children()) EXPECT_FALSE(page->IsActive()) << page->Name();
    // These three requests arrive during the fight. The battle has to stay on the stage, and the
    // chest is kept rather than dropped: it appears once the phase is None.
    Interface()->OpenView<::UI::MapView>();
    ::CharacterView::OpenSkillTree();
    Interface()->PremiumChestPopup->OpenChest(::World::PremiumChestType::Common);
    EXPECT_TRUE(Part("Battle")->IsActive());
    EXPECT_FALSE(Interface()->PremiumChestPopup->Owner().IsActive());
    Interface()->ConfirmPopup->QueryInput("Flee?", {});
    EXPECT_TRUE(Interface()->ConfirmPopup->IsShown()) << "the fight asks, too";
    Interface()->ConfirmPopup->Cancel();

    // Closing the battle view changes nothing for the others while the phase is still Setup; it is
    // the phase going to None that brings them back.
    Interface()->CloseView<::Battles::UI::BattleView>();
    EXPECT_FALSE(menu->IsOpen()) << "the fight isn't over yet";
    fight->SetBattlePhase(::Battles::BattlePhase::None);
    EXPECT_TRUE(menu->IsOpen());
    EXPECT_TRUE(Interface()->PremiumChestPopup->Owner().IsActive()) << "what was offered is offered now";
    EXPECT_TRUE(popup("Level Up Popup")->IsActive());
    // This popup was merely switched on above, not opened through a call of its own, and is
    // expected to stay closed, unlike the one for the level.
    EXPECT_FALSE(popup("Item Popup")->IsActive());
}

// Doors and people keep quiet while something is offered to him: he mustn't walk on behind it.
TEST_F(WorldInterfaceTests, WhoIsOfferedSomethingStandsStill) {
    const auto interface = Interface();
    // Pairs the page to look at with the way to open it. CompareItemPopup is switched on directly,
    // so an active page has to be enough to block.
    const std::pair<Ref<Object>, std::function<void()>> offers[] = {
        {&interface->PremiumChestPopup->Owner(), [&] { interface->PremiumChestPopup->OpenChest(::World::PremiumChestType::Rare); }},
        {&interface->LevelUpPopup->Owner(), [&] { interface->LevelUpPopup->Open(); }},
        {&interface->CompareItemPopup->Owner(), [&] { interface->CompareItemPopup->Owner().SetActive(true); }},
    };
    for (const auto& [page, open] : offers) {
        SCOPED_TRACE(page->Name());
        open();
        EXPECT_TRUE(::Util::InputBlocking::ShouldBlockInput(false));
        // Closing the page must lift the block at once, with no frame between. The next offer also
        // needs this, as a block left over from here would make its check pass for the wrong
        // reason.
        page->SetActive(false);
        EXPECT_FALSE(::Util::InputBlocking::ShouldBlockInput(false));
    }
}

// A phone of 6.5 inches; the chat takes a share of the screen.
class PhoneTests : public WorldInterfaceTests {
protected:
    // The diagonal of 1080 by 2400 pixels is about 2632. Over 6.5 inches that makes 405 pixels to
    // the inch, and 7 / 25.4 * 405 is a little over 111.
    static constexpr float Finger = 111;  // 7 millimetres
    PhoneTests() { Object::Create("Screen Checker")->Add<::Util::ScreenChecker>(); }
    // The order counts: the new screen gets a frame before the chat's share is announced, and the
    // canvases are told to adjust after that, when both are known. Bounds are to be read after the
    // frames at the end.
    void Hold(DeviceOrientation side, float chat, Screen::Device::Edges notches = {}) {
        Screen::SetAllowedSides({});
        Screen::Simulate(Screen::Device{1080, 2400, notches, side});
        Frames(1);
        ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().Dispatch(chat);
        ::Core::Signals::Signals::Get<::Core::Signals::OnForceAdjustCanvases>().Dispatch();
        Frames(4);
    }
};

TEST_F(PhoneTests, UprightFingersFindWhatTheyTapOftenInTheBook) {
    Hold(DeviceOrientation::Portrait, 0.6625f);
    const auto book = Interface()->AccessView<::CharacterView>();
    Interface()->OpenView(book);
    Frames(2);
    // Parts are paths below the page's Panels. Settings has none here because its pieces are
    // reached through its own view and measured after the loop.
    const struct {
        const char* Page;
        std::vector<const char*> Parts;
    } pages[] = {
        {"Inventory",
            {"Worn/Right Hand", "Worn/Head", "Worn/Finger 4", "Carried/Bag/Row 1/Cell", "Carried/Bag/Row 4/Cell", "Carried/Belt/Place 5"}},
        {"Character", {"Worn/Talisman", "Facts/Pages/Overview", "Facts/Pages/Effects", "Facts/Page/Overview/Armour"}},
        {"Skills", {"Trees/Tabs/Physical", "Trees/Tabs/Tactical"}},
        {"Quests", {"Quests/Lists/Active", "Quests/Lists/Completed", "Details/Quest/Track"}},
        {"Relics", {"Shelf/Kinds/Backs", "Shelf/Kinds/Weapons", "Shelf/Looks/Window/Content/WardrobeCell", "Figure/Turn Left"}},
        {"Settings", {}},
    };
    const Rect cross = Part("Character Menu/Close")->Get<RectTransform>()->WorldBounds();
    EXPECT_GT(cross.Height, Finger);
    for (const auto& [name, parts] : pages) {
        const auto tab = Part("Character Menu/Tabs/" + std::string(name));
        const Rect bounds = tab->Get<RectTransform>()->WorldBounds(),
                   paper = Part("Character Menu/Page")->Get<RectTransform>()->WorldBounds();
        EXPECT_GT(bounds.Height, Finger) << name;
        EXPECT_GT(bounds.X, 0) << name;
        EXPECT_LT(bounds.Right(), cross.X) << name;
        // A tab stands on the upper edge of the paper and may overlap it by 4 pixels at most.
        EXPECT_GE(bounds.Y, paper.Top() - 4) << name;
        TapOn(tab);
        const auto page = Part("Character Menu/Pages/" + std::string(name));
        for (const char* part : parts)
            EXPECT_GT(page->ChildByName("Panels/" + std::string(part))->Get<RectTransform>()->WorldBounds().Height, Finger)
                << name << "/" << part;
        for (const auto& control : page->FindAllBelow<Selectable>()) {
            if (control->Owner().FindAbove<Mask>()) continue;  // it scrolls
            const Rect place = control->Get<RectTransform>()->WorldBounds();
            EXPECT_TRUE(place.X >= paper.X && place.Right() <= paper.Right() && place.Y >= paper.Y && place.Top() <= paper.Top())
                << name << ": " << control->Owner().Name() << " stands beside the page";
        }
    }
    for (const char* part : {"Tabs/General", "Pages/General/Save and Title/Save", "Pages/General/Exit and Unstuck/Exit"})
        EXPECT_GT(book->SettingsView()->Owner().ChildByName(part)->Get<RectTransform>()->WorldBounds().Height, Finger) << part;
    // Switched on by hand, parent and choice both, since a child stays hidden while its parent is
    // off. The frames let the layout follow before it is measured.
    Part("Forge")->SetActive(true);
    Part("Forge/Choice")->SetActive(true);
    Frames(2);
    for (const char* part : {"Worn/Legs", "Carried/Bag/Row 4/Cell"})
        EXPECT_GT(Part("Forge/Choice/Panels/" + std::string(part))->Get<RectTransform>()->WorldBounds().Height, Finger) << part;
}

TEST_F(PhoneTests, NothingToTapLiesUnderANotchAndUprightWhatIsTappedOftenIsAsLargeAsAFinger) {
    // What they are opened for is missing.
    const std::pair<const char*, int> missing[] = {
        {"DungeonSaveData", 7}, {"ShopInventory", 1}, {"type = 0", 1}, {"FirebaseWrapper", 1}, {"NPCManager", 1}};
    // One call announces one error, so seven of a kind take seven calls, eleven in all. They come
    // before the first page is switched on, as the errors may start there.
    for (const auto& [what, count] : missing)
        for (int i = 0; i < count; ++i) ExpectError(what);
    // These pages stay active together through the phones below. That they cover one another does
    // no harm, because bounds are read and nothing is tapped.
    std::vector<Ref<Object>> pages;
    for (const char* group : {"Safe", "Popups"})
        for (const auto& page : Interface()->ScaledWithChatRoot->Owner().ChildByName(group)->Children()) {
            page->SetActive(true);
            pages.push_back(page);
        }
    const auto store = Part("Store/Shelves");
    for (const auto& shelf : store->Children()) shelf->SetActive(true);
    for (const auto& pack : store->ChildByName("Specials/Packs")->Children()) pack->SetActive(true);  // the most that stand side by side
    for (const auto& relic : store->ChildByName("Relics/Panels/Shelf/Relics/Window/Content")->Children())
        relic->ChildByName("Buy")->SetActive(true);
    Part("Storage/Panels/Shelves/Locked")->SetActive(true);
    Interface()->ScaledWithChatRoot->Owner().ChildByName("Popups/Item Popup/Cards/Inspected/Card/Buttons/Hands/Choices")->SetActive(true);
    // There are two kinds of entries: a plain name has to equal the control's own name, one with a
    // slash that of its parent. A control Confirm below Answers counts through "Answers/", though
    // "Confirm" isn't listed. The match is exact, so a name that merely contains Buy doesn't
    // count.
    const std::set<std::string> often = {"Close", "Answers/", "Options/", "Interact", "Store", "Price", "Buy", "Kinds/", "Less", "More",
        "Actions/", "Choices/", "Slots/", "Open", "Destroy"};
    const struct {
        DeviceOrientation Side;
        float Chat;
    } phones[] = {{DeviceOrientation::Portrait, 0.6625f}, {DeviceOrientation::Portrait, 0},
        {DeviceOrientation::PortraitUpsideDown, 0.6625f}, {DeviceOrientation::LandscapeLeft, 0.3f}, {DeviceOrientation::LandscapeLeft, 0},
        {DeviceOrientation::LandscapeRight, 0.3f}, {DeviceOrientation::LandscapeRight, 0}};
    for (const auto& [side, chat] : phones) {
        Hold(side, chat, {.Top = 100});
        const Rect safe = Screen::SafeArea();
        for (const auto& page : pages)
            for (const auto& control : page->FindAllBelow<Selectable>()) {
                const Rect place = control->Get<RectTransform>()->WorldBounds();
                const std::string &name = control->Owner().Name(), &group = control->Owner().Parent()->Name();
                // Size comes before the check for a Mask because scrolled buttons must be large
                // enough too; it is their place that is exempt. Phones held in other ways have to
                // keep the rule about place but not this one.
                if (side == DeviceOrientation::Portrait && (often.contains(name) || often.contains(group + "/")))
                    EXPECT_GT(place.Height, Finger) << page->Name() << "/" << group << "/" << name << ", chat " << chat;
                if (control->Owner().FindAbove<Mask>()) continue;  // it scrolls
                // Both conditions must hold: with a safe width of 1080, a button 900 wide but flat
                // is still checked, while one that also takes more than a quarter of the height is
                // left out.
                if (place.Width > safe.Width / 2 && place.Height > safe.Height / 4)
                    continue;  // what closes a page when it is tapped anywhere
                EXPECT_TRUE(
                    place.X >= safe.X - 1 && place.Right() <= safe.Right() + 1 && place.Y >= safe.Y - 1 && place.Top() <= safe.Top() + 1)
                    << page->Name() << "/" << control->Owner().Name() << " held " << static_cast<int>(side) << ", chat " << chat << ": "
                    << place.X << " " << place.Y << " " << place.Right() << " " << place.Top();
            }
    }
}

// Also where the chat covers the screen, and names and boards are tapped in it.
TEST_F(WorldInterfaceTests, UprightTheCrossOfAPopupIsOnTheScreen) {
    Screen::SetAllowedSides({});
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
    Frames(1);
    for (const float chat : {0.6625f, 0.0f})
        for (const char* popup : {"Other Player", "Level Up Popup", "New Content Popup"}) {
            ::Core::Signals::Signals::Get<::Core::Signals::OnChatViewportSpaceChanged>().Dispatch(chat);
            const auto page = Interface()->Owner().ChildByName("Scaled/Popups/" + std::string(popup));
            page->SetActive(true);
            Frames(2);
            const Rect frame = RectTransform::Of(*page->ChildByName("Frame"))->WorldBounds();
            EXPECT_GE(frame.X, 0) << popup;
            EXPECT_LE(frame.Right(), 1080) << popup;
            page->SetActive(false);
        }
}

TEST(InputPriorityTests, NoNumberStandsTwice) {
    const std::string path = "content/ui/style.yaml";
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    const ContentNode style = ParseContent(text.str(), path);
    std::map<std::string, std::string> owners;
    for (const auto& [name, family] : style.Find("families")->Entries()) {
        const ContentNode* priority = family.Find("_inputPriority");
        if (!priority) continue;
        // emplace leaves an existing entry alone and hands it back, so on a duplicate
        // other->second is the family that had the number first. Keys are compared as text: 5 and
        // 05 would pass as different.
        const auto [other, isNew] = owners.emplace(priority->Text(), name);
        EXPECT_TRUE(isNew) << name << " and " << other->second;
    }
    // Guards against an empty pass: if the key were renamed, no family would be collected and the
    // loop would find no duplicates.
    EXPECT_GT(owners.size(), 30u);
}
