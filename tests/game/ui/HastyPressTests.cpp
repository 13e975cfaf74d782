// Whoever presses twice by accident has read nothing of what his first press brought up, and must not have agreed to it.
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/IapShopView.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CauldronView.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/RelicsPanel.h"
#include "tests/game/FirstLesson.h"
#include "tests/game/ui/InterfaceTest.h"

using Engine::PadControl;
using UI::Bloodstone_Crafting::BloodstoneCraftingView;

// By finger and by pad.
class HastyPressTests : public InterfaceTest, public testing::WithParamInterface<bool> {
protected:
    static constexpr int Ring = 64, Mythic = 140, Crown = 130;

    // The order matters: there is no player before the world runs, and the pad is taken last, when
    // nothing else is left to prepare. The money lets him afford what is offered, so a press
    // without effect is not for lack of it.
    HastyPressTests() {
        StartWorldWithInterface();
        SettleWorld();
        FinishFirstLesson();
        for (const auto money : {ResourceType::Gold, ResourceType::Shards, ResourceType::BloodStone})
            Self().AddResource(money, 10000, "Test");
        if (GetParam()) TakeGamepad();
    }
    static Character::Player& Self() { return *Character::Player::Current(); }
    static UIManager& Interface() { return *::UIManager::Current(); }
    static Engine::Shared<PersistentItem> Give(int item) { return Self().AddItemToInventory(item, ItemSlotType::None); }
    template <class View>
    Engine::Ref<View> Open() {
        // The frames let the view come up before anything in it is looked for or pressed.
        Interface().OpenView<View>();
        Frames(3);
        return Interface().AccessView<View>();
    }
    // What is shown under this name; a pad has chosen it already.
    void PressOn(const std::string& name) {
        // The name is not used for a pad: A goes to whatever is selected, so each offer must have
        // its button selected by itself.
        if (GetParam()) return Press(PadControl::A);
        for (const auto& place : Engine::FindAll<Engine::RectTransform>())
            if (place->Owner().Name() == name) return Tap(place->WorldBounds().Center());
        // Fails the test but goes on, so the checks after it still tell what happened.
        ADD_FAILURE() << "there is no " << name;
    }
};

INSTANTIATE_TEST_SUITE_P(Both, HastyPressTests, testing::Bool(), [](const auto& info) { return info.param ? "Pad" : "Finger"; });

TEST_P(HastyPressTests, GiveNothingAwayThatCantBeHadBack) {
    struct Offer {
        const char* Name;
        std::function<void()> ComeUp;
        const char* Button;
        // Must fall when the offer is taken and stay the same until then; the loop below compares
        // nothing else.
        std::function<int()> Left;  // of what he would lose
    };
    const Offer offers[] = {
        {"a question",
            [&] {
                Self().SetEssence(1);
                Interface().ConfirmPopup->QueryInput("Your last drop?", {&Self(), [](bool yes) { Self().SetEssence(yes ? 0 : 1); }});
            },
            "Confirm", [] { return Self().Essence(); }},
        {"one of three finds",
            [&] {
                Self().SetEssence(1);
                Interface().DungeonLootPopup->Open(Give(Ring), Give(Crown), Give(Ring), 0,
                    {&Self(), [](auto, const auto&) { Self().SetEssence(0); }}, "", UI::CompareEntryContext::DungeonRollLoot, false);
                Frames(3);
                PressOn("First");
            },
            "Equip", [] { return Self().Essence(); }},
        {"a relic",
            [&] {
                Interface().AccessView<UI::IapShopView>()->OpenTab(UI::IapShopView::Relics);
                Open<UI::IapShopView>();
                // The press that brings up the question about the relic belongs to the
                // preparation. With a pad the step down reaches the relic, and the A that opens it
                // is then the first of the hasty presses.
                if (GetParam()) Press(PadControl::DPadDown);
                else PressOn("RelicEntry");
            },
            "Buy", [] { return Self().PremiumCurrency(); }},
        {"a look for gold",
            [&] {
                Interface().AccessView<CharacterView>()->OpenView(&Interface().AccessView<CharacterView>()->RelicsPanel()->Owner());
                const auto wardrobe = Open<CharacterView>()->RelicsPanel();
                for (const auto& tab : wardrobe->Owner().FindAllBelow<Engine::Button>())
                    if (tab->Owner().Name() == "Heads") wardrobe->ButtonForSubMenuPressed(tab);
                Frames(2);
                wardrobe->OnClickItem(wardrobe->Owner().FindBelow<UI::InventoryGridItem>()->InventoryItem());
            },
            "Pay", [] { return Self().PrimaryCurrency(); }},
        {"what the cauldron boils down", [&] { Open<UI::CauldronView>()->ItemSelected(Give(Mythic)); }, "Extract",
            [] { return static_cast<int>(Self().HasItemInInventory(Mythic)); }},
        {"what the forge is given", [&] { Open<BloodstoneCraftingView>()->ItemSelected(Give(Ring)); }, "Strike",
            [] { return Self().Bloodstones(); }},
        {"the second of two new levels",
            [&] {
                // Enough for two improvements. The first is spent here, so the count starts at 1,
                // and the cards of the second level come up where the finger or the pad already
                // is.
                Self().SetXP(Character::Experience::GetCumulativeXpForLevel(2));
                Interface().LevelUpPopup->Open();
                Seconds(0.6);
                PressOn("First");
                Seconds(1);
            },
            "First", [] { return Self().UnspentLevelUpImprovements(); }},
    };
    for (const Offer& offer : offers) {
        SCOPED_TRACE(offer.Name);
        offer.ComeUp();
        Frames(2);
        // Taken after the offer has come up, so what the preparation itself has spent does not
        // count.
        const int before = offer.Left();
        // Both presses come within a few frames of the offer, too soon for anyone to have read it.
        for (int i = 0; i < 2; ++i) PressOn(offer.Button);
        EXPECT_EQ(offer.Left(), before);
        // After this half second the same button has to work, which shows that the presses before
        // were held back and did not simply miss.
        Seconds(0.5);
        PressOn(offer.Button);
        EXPECT_LT(offer.Left(), before) << "he has read it by now";
        // Leaves time for whatever follows the purchase or choice to end before the way back.
        Seconds(6);
        // Goes back at most three times, since one offer may have opened several views on top of
        // each other.
        for (int i = 0; i < 3 && Interface().HasOpenView(); ++i) GetParam() ? Press(PadControl::B) : Press(Engine::Key::Escape);
        // Stops here rather than go on, because a view left open would cover the next offer and
        // spoil its result.
        ASSERT_FALSE(Interface().HasOpenView());
    }
}
