/*
 * Plays the inventory as a player would, with taps, two fingers, keys and a gamepad, and then
 * looks at the items themselves. Give hands out an item, OpenBag shows the menu, and Cell, Slot
 * and Card find the places to tap. The tests follow an item from the bag to the body, to the
 * ground, into the saved game and back. Items are shared handles, so a test can still ask one for
 * its index or slot after it has moved. The last test needs no world and loads a small scene with
 * one popup.
 */
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/QuestManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/InventoryView.h"
#include "game/ui/menus/LabelValueTextCollectionPopup.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "tests/game/FirstLesson.h"
#include "tests/game/ui/InterfaceTest.h"

using enum ItemSlotType;
using Owned = Engine::Shared<PersistentItem>;

// The player's bag in the world as players get it, with some things in it.
class InventoryTests : public InterfaceTest {
protected:
    InventoryTests() {
        EnterWorld();
        FinishFirstLesson();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    // The result is empty when the bag has no room left; the item then lies on the ground, which
    // some tests below rely on.
    static Owned Give(int id) { return Player().AddItemToInventory(id, None); }
    static Engine::Ref<UIManager> Interface() { return ::Services::Instance->UIManager(); }
    static Engine::Ref<CharacterView> Menu() { return Interface()->AccessView<CharacterView>(); }
    void OpenBag() {
        Menu()->OpenInventoryTab();
        Interface()->OpenView<CharacterView>();
        Frames(3);
    }
    static Engine::Ref<UI::InventoryGridItem> Cell(int index) {
        // GridIndex counts as an item's index does, so Cell(item->index) is the place where that
        // item lies.
        for (const auto& cell : Menu()->Owner().FindAllBelow<UI::InventoryGridItem>())
            if (cell->GridIndex == index) return cell;
        throw Engine::ArgumentError("no such cell");
    }
    static Engine::Ref<UI::InventoryEquipmentSlot> Slot(ItemSlotType type) {
        // Goes through the slots on the body, which are found by their type instead of a number.
        for (const auto& slot : Menu()->Owner().FindAllBelow<UI::InventoryEquipmentSlot>())
            if (slot->ItemSlotType() == type) return slot;
        throw Engine::ArgumentError("no such slot");
    }
    static Engine::Ref<Engine::Object> Card(const char* path) {
        // Paths start at the card of the inspected item. The card of what is worn lies under
        // Cards/Worn and has to be named in full.
        return Interface()->CompareItemPopup->Owner().ChildByName("Cards/Inspected/Card/" + std::string(path));
    }

    static constexpr int Sword = 0, Shield = 60, Ring = 64, BetterRing = 65, Helmet = 61;
};

TEST_F(InventoryTests, WhatOneThumbThrowsAwayTheOtherDoesntPutBack) {
    const Owned helmet = Give(Helmet);
    OpenBag();
    // Both places are measured before the drag starts, so they don't depend on what the drag does
    // to the cells.
    const auto from = PlaceOf(&Cell(helmet->index)->Owner()), to = PlaceOf(&Cell(12)->Owner());
    auto& screen = static_cast<Engine::Touchscreen&>(Engine::Input::Connect(std::make_unique<Engine::Touchscreen>()));
    // A whole tap of the second finger, number 1, while finger 0 stays down. The 30 frames
    // afterwards leave time for a card to open or close.
    const auto tapBeside = [&](Engine::Vector2 place) {
        screen.PutDown(1, place);
        Frames(2);
        screen.Lift(1, place);
        Frames(30);
    };
    // This finger isn't lifted before the helmet is gone, so the drag is still under way during
    // both taps.
    screen.PutDown(0, from);
    Frames(2);
    // The finger travels in stages: from x = 100 to x = 200 it would stop at 130, 160 and 200.
    for (const float part : {0.3f, 0.6f, 1.0f}) {
        screen.Move(0, from + (to - from) * part);
        Frames(2);
    }
    // The second finger opens the card at the cell where the drag began, and then presses Drop on
    // it.
    tapBeside(from);
    tapBeside(PlaceOf(Card("Buttons/Drop")));
    // If the helmet were still there, lifting the finger would be an ordinary move and the rest
    // would prove nothing.
    ASSERT_FALSE(Player().HasItemInInventory(Helmet));
    // Ends the drag over an empty cell, which would take the helmet if the drag still carried it.
    screen.Lift(0, to);
    Frames(5);
    EXPECT_FALSE(Player().HasItemInInventory(Helmet)) << "it lies at his feet";
}

TEST_F(InventoryTests, TheCardEquipsWhereThePlayerCompares) {
    const Owned ring = Give(Ring), better = Give(BetterRing);
    OpenBag();
    TapOn(&Cell(ring->index)->Owner());
    TapOn(Card("Buttons/Equip"));
    // No slot was chosen, so the first ring goes on the first finger.
    EXPECT_EQ(ring->equippedInSlot, Finger1);
    EXPECT_FALSE(Interface()->CompareItemPopup->Owner().IsActive());

    TapOn(&Cell(better->index)->Owner());
    // With one ring worn, a second one is compared with it, and the worn ring's card appears
    // beside the inspected one.
    EXPECT_EQ(UI::CompareItemPopup::GetCurrentComparisonSlot(), Finger1);
    EXPECT_TRUE(Interface()->CompareItemPopup->Owner().ChildByName("Cards/Worn/Card")->IsActiveInHierarchy());
    // Choosing another slot changes where Equip puts the ring: the third finger takes it, not the
    // first one it was compared with at the start.
    TapOn(Interface()->CompareItemPopup->Owner().ChildByName("Slots/Third"));
    TapOn(Card("Buttons/Equip"));
    EXPECT_EQ(better->equippedInSlot, Finger3);
    EXPECT_EQ(Slot(Finger3)->GetItem(), better);

    // What is worn itself has nothing to be compared with, so the comparison slot goes back to
    // None.
    TapOn(&Slot(Finger3)->Owner());
    EXPECT_EQ(UI::CompareItemPopup::GetCurrentComparisonSlot(), None);
}

TEST_F(InventoryTests, PlacesTakeOnlyWhatFits) {
    const Owned sword = Give(Sword), helmet = Give(Helmet), ring = Give(Ring);
    OpenBag();
    // CanDrop merely asks; nothing moves until Drop is called.
    EXPECT_TRUE(Slot(HandHeldLeft)->CanDrop(sword));
    EXPECT_FALSE(Slot(Head)->CanDrop(sword));
    Slot(Head)->Drop(helmet);
    EXPECT_EQ(Slot(Head)->GetItem(), helmet);
    // Dropping a worn thing on a filled cell is an exchange, so the thing in that cell must fit
    // the slot as well.
    EXPECT_FALSE(Cell(ring->index)->CanDrop(helmet)) << "a ring can't go on the head in its place";
    // Cell 17 is empty, so the helmet comes off the head without an exchange.
    Cell(17)->Drop(helmet);
    EXPECT_EQ(helmet->index, 17);
    // The sword was given first and lies at 0. Dropped on the helmet at 17, it takes 17 and the
    // helmet gets 0.
    Cell(17)->Drop(sword);
    EXPECT_EQ(sword->index, 17);
    EXPECT_EQ(Cell(0)->GetItem(), helmet) << "two things in the bag change places";
}

TEST_F(InventoryTests, AGamepadCarriesThingsToWhereTheyFit) {
    const Owned shield = Give(Shield), helmet = Give(Helmet);
    OpenBag();
    TakeGamepad();
    // The pad starts on the first cell, where the shield lies, and X picks it up.
    Press(Engine::PadControl::X);
    EXPECT_TRUE(Menu()->InventoryView()->IsHoldingItem());
    // B has two meanings: with something in hand it lets go, with empty hands it closes the menu.
    // The end of this test presses it again for the second one.
    Press(Engine::PadControl::B);
    EXPECT_FALSE(Menu()->InventoryView()->IsHoldingItem());
    EXPECT_TRUE(Menu()->IsOpen()) << "the press only let go of the shield";
    EXPECT_EQ(shield->index, 0);

    Press(Engine::PadControl::X);
    Press(Engine::PadControl::DPadLeft);  // the first slot that takes it
    // A cell that has no PadFrame child counts as not framed.
    const auto isFramed = [](const auto& cell) {
        const auto frame = cell->Owner().ChildByName("PadFrame");
        return frame && frame->IsActive();
    };
    // Exactly one frame may be lit over bag and body together, so the cell where the shield was
    // picked up must have lost its own.
    EXPECT_EQ(std::ranges::count_if(Menu()->Owner().FindAllBelow<UI::InventoryCell>(), isFramed), 1) << "where he stands, not where it lay";
    Press(Engine::PadControl::X);
    // Any slot will do here; which one comes first to the left is left open.
    EXPECT_NE(shield->equippedInSlot, None);
    // Once the shield is put down, moving on carries nothing along, and the helmet stays where it
    // is.
    Press(Engine::PadControl::DPadRight);
    EXPECT_EQ(helmet->equippedInSlot, None);
    Press(Engine::PadControl::B);
    EXPECT_FALSE(Menu()->IsOpen());
}

TEST_F(InventoryTests, APadTakenUpInTheLessonStandsOnWhatIsTaught) {
    using UI::Tutorials::TutorialBase, UI::Tutorials::TutorialID;
    const Owned sword = Give(Sword), shield = Give(Shield);
    OpenBag();
    // ShowingTutorials is static and outlives the test. It is set by hand to stand in the middle
    // of a lesson, and cleared at the end so that later tests don't begin in one.
    TutorialBase::ShowingTutorials = {TutorialID::EquipStep2};
    // During this step Return equips the sword, though nothing has been selected before.
    Press(Engine::Key::Return);
    EXPECT_EQ(sword->equippedInSlot, HandHeldRight);
    TutorialBase::ShowingTutorials = {TutorialID::EquipStep3};
    // The pad is taken up while the next step is already showing. A must then act on the shield
    // without a move towards it.
    TakeGamepad();
    Press(Engine::PadControl::A);
    EXPECT_EQ(shield->equippedInSlot, HandHeldLeft);
    TutorialBase::ShowingTutorials.clear();
}

TEST_F(InventoryTests, AListOfCardsIsMadeAnewEachTime) {
    const auto popup = Interface()->CompareItemPopup;
    const auto cards = popup->Owner().ChildByName("List/Window/Content");
    Player().UnequipItem(Player().GetInventoryItemInSlot(Body), false, false);
    popup->InspectItems({Give(Sword), Give(Ring), Give(Helmet)}, &Player(), UI::CompareEntryContext::GenericInspect, {});
    Frames(1);
    EXPECT_EQ(cards->ChildCount(), 3);
    // The popup is still open with three cards. One card must remain, not four.
    popup->InspectItems({Give(Shield)}, &Player(), UI::CompareEntryContext::GenericInspect, {});
    Frames(1);
    // The next line reads the first child, so there has to be one.
    ASSERT_EQ(cards->ChildCount(), 1);
    EXPECT_EQ(cards->Child(0)->ChildByName("Body/Window/Content/Block")->IsActive(), true);
}

TEST_F(InventoryTests, AGamepadReadsACardThatHasNoButtons) {
    const auto popup = Interface()->CompareItemPopup;
    popup->InspectItem(Give(Sword), &Player(), UI::CompareEntryContext::GenericInspect, {}, false);
    Frames(2);
    const auto body = popup->Owner().FindBelow<UI::CompareItemPopupEntry>()->Owner().ChildByName("Body")->Get<Engine::ScrollView>();
    // Makes the window so low that the text doesn't fit and there is something to scroll.
    body->Rectangle().SetHeight(30);
    Frames(1);
    // The right stick is held down for 0.3 seconds, which must bring the position below 0.9.
    Hold(Engine::PadControl::RightY, -1);
    Seconds(0.3);
    EXPECT_LT(body->VerticalPosition(), 0.9f);
}

TEST_F(InventoryTests, WhatIsDroppedLiesInABagUntilItIsTaken) {
    using ::World::LootBags::LootBagManager;
    const Owned sword = Give(Sword);
    OpenBag();
    TapOn(&Cell(sword->index)->Owner());
    TapOn(Card("Buttons/Drop"));
    Interface()->CloseView<CharacterView>();
    while (Player().GetFreeInventorySlotsCount() > 0) Give(Ring);
    // The bag is full of rings, so the helmet falls to the ground, where the sword already lies.
    EXPECT_FALSE(Give(Helmet)) << "there is no room";
    const Engine::Vector2 feet = LootBagManager::Instance->GetSuggestedLootBagSpawnPosition();
    const auto bag = LootBagManager::Instance->GetLootBagCloseToPosition(feet, false);
    ASSERT_TRUE(bag);
    // Things dropped at the same place are gathered: the sword by the button and the helmet for
    // want of room give one bag with two things.
    EXPECT_EQ(bag->Content().Loot.size(), 2u) << "both in one bag";

    // Saved and loaded it is the same.
    ASSERT_TRUE(::Core::SaveManager::Instance->SaveData(false, false));
    // The saved list counts bags, not the things in them.
    EXPECT_EQ(::Core::SaveManager::Instance->SaveDataDTO->lootBagSaveData->size(), 1u);

    Frames(5);
    Interface()->InteractPressed();
    Frames(3);
    const auto popup = Interface()->LootBagPopup;
    ASSERT_TRUE(popup->IsOpen());
    // One ring less makes room for one of the two things. TakeAll takes that one and asks about
    // the other.
    Player().RemoveItemFromInventory(Ring);
    popup->TakeAll();
    EXPECT_EQ(bag->Content().Loot.size(), 1u);
    EXPECT_TRUE(Interface()->ConfirmPopup->IsShown()) << "the bag is full again";
    // Cancel leaves the rest in the bag, so that it can be taken at the next try.
    Interface()->ConfirmPopup->Cancel();
    Player().RemoveItemFromInventory(Ring);
    popup->TakeAll();
    Frames(2);
    EXPECT_FALSE(popup->IsOpen());
    // The reference turns false when the bag's object is destroyed, which happens once it is
    // empty.
    EXPECT_FALSE(bag) << "nothing is left";
    EXPECT_TRUE(Player().HasItemInInventory(Sword));
    EXPECT_TRUE(Player().HasItemInInventory(Helmet));
}

TEST_F(InventoryTests, WhatHeDrinksWorksAlsoWhenTheMenuIsShutBeforeHeHasSwallowed) {
    constexpr int Potion = 34;
    const Owned potion = Give(Potion);
    // With one point of health left, it is plain to see when the drink takes effect.
    Player().SetHealth(1);
    OpenBag();
    // A potion goes into a slot as soon as it is given, so it is tapped there and its card is the
    // worn one.
    TapOn(&Slot(potion->equippedInSlot)->Owner());
    TapOn(Interface()->CompareItemPopup->Owner().ChildByName("Cards/Worn/Card/Buttons/Drink"));
    // Between the button and the swallow the potion is neither in the inventory nor has it healed:
    // health is still 1.
    EXPECT_FALSE(Player().HasItemInInventory(Potion)) << "he holds it in his hand";
    EXPECT_TRUE(Player().IsConsuming());
    EXPECT_EQ(Player().Health(), 1);
    // Writes a saved game and searches its inventory by id, since the player's own inventory no
    // longer tells about the potion in his hand.
    const auto isSaved = [] {
        ::Core::SaveManager::Instance->SaveData(true, false);
        return std::ranges::any_of(
            *::Core::SaveManager::Instance->LastSavedDataDTO()->inventory, [](const Owned& item) { return item->ItemID == Potion; });
    };
    // A game that ends at this moment gives the potion back when it is loaded.
    EXPECT_TRUE(isSaved()) << "should the game end now";
    // Shutting the menu must finish the drink, not cancel it: three frames later health is full.
    Interface()->CloseView<CharacterView>();
    Frames(3);
    EXPECT_EQ(Player().Health(), Player().MaxHealth());
    EXPECT_FALSE(Player().IsConsuming());
    // After it has worked it may not be saved any more, or loading would give a second drink.
    EXPECT_FALSE(isSaved());
}

TEST_F(InventoryTests, HeKeepsWhatAQuestStillWaitsFor) {
    using ::World::LootBags::LootBagManager;
    constexpr int Mirror = 460, Frog = 2001;
    const Owned mirror = Give(Mirror);
    // The rule is asked directly first; the card's missing Drop button must then agree with it.
    EXPECT_FALSE(UI::InventoryView::MayPartWith(*mirror));
    OpenBag();
    TapOn(&Cell(mirror->index)->Owner());
    EXPECT_FALSE(Card("Buttons/Drop")->IsActive());
    Interface()->CompareItemPopup->Close();

    // Taken away by code, since the player can't drop it himself. The handle keeps the item alive
    // for the question at the end.
    Player().RemoveItemFromInventory(mirror);
    while (Player().GetFreeInventorySlotsCount() > 0) Give(Ring);
    EXPECT_FALSE(Give(Mirror)) << "there is no room";
    const Engine::Vector2 feet = LootBagManager::Instance->GetSuggestedLootBagSpawnPosition();
    // The second mirror found no room and lies on the ground. A bag with something a quest needs
    // may not vanish with time.
    EXPECT_TRUE(LootBagManager::Instance->GetLootBagCloseToPosition(feet, false)->LastsForEver());

    ::Services::Instance->QuestManager->AbandonQuest(Frog);
    // Without the quest the same item is an ordinary one again.
    EXPECT_TRUE(UI::InventoryView::MayPartWith(*mirror));
}

TEST_F(InventoryTests, APieceOfASetIsNotThrownAwayInADungeon) {
    constexpr int PieceOfSet = 200;
    const Owned piece = Give(PieceOfSet), ring = Give(Ring);
    // Outside a dungeon the piece can go, so the refusal below comes from the dungeon and not from
    // the item alone.
    EXPECT_TRUE(UI::InventoryView::MayPartWith(*piece));
    const auto dungeons = Engine::Object::Create("Dungeons")->Add<World::Dungeons::DungeonManager>();
    // A current dungeon is all the rule looks for, so an empty room is enough.
    dungeons->CurrentDungeon = Engine::Object::Create("Room")->Add<World::Dungeons::Dungeon>();
    EXPECT_FALSE(UI::InventoryView::MayPartWith(*piece));
    // In the dungeon other things may still be thrown away.
    EXPECT_TRUE(UI::InventoryView::MayPartWith(*ring));
}

TEST_F(InventoryTests, UprightTheBagGrowsWhereAPadHadItsButtons) {
    Engine::Screen::SetOrientation(Engine::ScreenOrientation::Portrait);
    // The square screen of the base class gives way to a tall one, where the bag and its panels
    // stand upright.
    Engine::Screen::Simulate(Engine::Screen::Device{1080, 2400, {}, Engine::DeviceOrientation::Portrait});
    // The pad comes before the bag is opened, so the first height is measured with the pad's
    // buttons showing.
    TakeGamepad();
    OpenBag();
    const Engine::Object& bag = Find<UI::InventoryView>()->Owner();
    const auto* const panels = Engine::RectTransform::Of(*bag.ChildByName("Panels"));
    const float above = panels->LocalRect().Height;
    // A tap means that the player has gone back to touch. The pad's buttons go away and the panels
    // take their room.
    TapOn(bag.ChildByName("Panels/Carried/Purse"));
    EXPECT_GT(panels->LocalRect().Height, above);
}

class ValuesPopupTests : public InterfaceTest {};

TEST_F(ValuesPopupTests, HidingItEmptiesItAndItsRowsServeAgain) {
    OpenScene("objects: {Canvas: {Canvas: , children: {Values: {template: templates/ValuesPopup}}}}");
    const auto popup = Find<UI::LabelValueTextCollectionPopup>();
    const auto rows = popup->Owner().ChildByName("Frame/Page/List/Window/Content");
    const auto show = [&](std::vector<std::string> names) {
        // Old entries go first and the popup is shown last, so each call starts from an empty
        // list.
        popup->ClearEntries();
        for (const std::string& name : names) popup->AddEntry(name, "1");
        popup->Owner().SetActive(true);
        Frames(2);
    };
    show({"Wins", "Losses", "Rank"});
    // Escape hides the popup; the rows it has made stay as children to be filled again.
    Press(Engine::Key::Escape);
    EXPECT_FALSE(popup->Owner().IsActive());
    show({"Bonus"});
    // The first list made three rows below the remark, four children in all. The second fills row
    // 1 and leaves rows 2 and 3 inactive, so the count is still 4, not 5.
    ASSERT_EQ(rows->ChildCount(), 4);  // the first is a remark above them
    EXPECT_EQ(rows->Child(1)->FindBelow<Engine::UiText>()->Text(), "Bonus");
    EXPECT_FALSE(rows->Child(2)->IsActive());
}
