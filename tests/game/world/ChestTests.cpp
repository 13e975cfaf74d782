/*
 * Opens chests and checks what the player gains, what he is told and what the save remembers.
 * Enter builds a small world around one chest whose rewards are given as text, so each case starts
 * with a closed chest. Other tests load a world with the full interface, to see when bags and
 * questions block input, and the square, to open a chest through the interaction a player would
 * use. That last one saves and enters again, since an opened chest has to stay open.
 */
#include "engine/object/Scene.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/objects/Chest.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/scripting/InteractableAction.h"
#include "tests/game/ui/InterfaceTest.h"

using Character::CharacterStat;
using Core::SaveManager;

class ChestTests : public InterfaceTest {
protected:
    // The text is pasted into the chest's reward list, so it may hold several entries separated by
    // commas. The chest has a fixed GUID, by which the save can know it.
    void Enter(const std::string& rewards) {
        StartWorld(1,
            "  Notices: {NotificationsManager: {_notificationEntries: [{type: Rewards, notificationEntry: Canvas/Notice}]}}\n"
            "  Canvas: {Canvas: , children: {Notice: {active: false, CanvasGroup: , NotificationEntry: {titleText: Notice, canvasGroup: "
            "Notice}, UiText: }}}\n"
            "  Chest:\n    template: world/Chest\n    PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b21}\n    World.Chest: "
            "{_rewards: [" +
                rewards + "]}\n");
        // Set before the world settles, and anew for each world, as the manager of the previous
        // one is of no use here.
        Services::Instance->NotificationsManager = Find<UI::NotificationsManager>();
        SettleWorld();
        // Found anew after each start; a reference from an earlier Enter would point to the chest
        // of the old world.
        Chest = Find<World::Chest>();
    }
    // What the player reads now.
    static std::string Notice() { return Thing("Notice")->IsActive() ? Find<Engine::UiText>("Notice")->Text() : ""; }
    Character::Player& Player() { return *Services::Instance->CurrentPlayer; }

    Engine::Ref<World::Chest> Chest;
};

TEST_F(ChestTests, EachRewardReachesThePlayer) {
    // Turns a stat into a function that reads it, so the table below can treat stats, items and
    // variables alike.
    const auto stat = [](CharacterStat one) { return [one](Character::Player& player) { return player.GetCharacterStat(one); }; };
    const auto owns = [](int id) {
        return [id](Character::Player& player) {
            return static_cast<float>(
                std::count_if(player.Inventory.begin(), player.Inventory.end(), [id](const auto& item) { return item->item->ID == id; }));
        };
    };
    // A variable that was never set leaves the value at 0, which is then the starting point for
    // the gain.
    const auto remembers = [](Character::Player&) {
        float value = 0;
        SaveManager::Instance->TryGetValue("$luck", value);
        return value;
    };
    // Each row is a reward as written in a world file, how to measure it, the expected change and
    // the notice. An item filter that matches nothing gives no item and shows no notice.
    const struct {
        const char* Reward;
        std::function<float(Character::Player&)> Value;
        float Gain;
        const char* Notice;
    } cases[] = {
        {"{rewardType: PrimaryCurrency, amount: 30}", stat(CharacterStat::PrimaryCurrency), 30, "+30 Gold"},
        {"{rewardType: Essence, amount: 4}", stat(CharacterStat::Essence), 4, "+4 Essence"},
        {"{rewardType: SkillPoint, amount: 2}", [](Character::Player& player) { return static_cast<float>(player.ExtraSkillPoints); }, 2,
            "+2 skill points"},
        {"{rewardType: Item, itemId: 6, amount: 3}", owns(6), 3, "+3 Herb Dagger"},
        {"{rewardType: Item, amount: 2, useItemFilter: true, itemFilter: {UseItemId: true, ItemId: 12}}", owns(12), 2, "+2 Watch Spear"},
        {"{rewardType: Item, amount: 2, useItemFilter: true, itemFilter: {UseName: true, Name: nothing of the kind}}", owns(12), 0, ""},
        {"{rewardType: YarnFloat, _yarnVariable: $luck, _yarnFloatRewardType: Remove, _yarnFloatValue: 3}", remembers, 3, ""},
        {"{rewardType: YarnFloat, _yarnVariable: $luck, _yarnFloatRewardType: Add, _yarnFloatValue: 3}", remembers, 3, ""},
    };
    for (const auto& c : cases) {
        Enter(c.Reward);
        const float before = c.Value(Player());
        Chest->Open();
        // The second call must do nothing. With 30 gold, a chest that paid twice would show a gain
        // of 60.
        Chest->Open();
        EXPECT_EQ(c.Value(Player()) - before, c.Gain) << c.Reward;
        // The notice is not read at once; it gets two frames to appear.
        Frames(2);
        EXPECT_EQ(Notice(), c.Notice) << c.Reward;
    }
    Enter("{amount: 1}");
    // Called on the reward itself rather than through Open, which carries on after a reward that
    // fails, as the next test shows.
    EXPECT_THROW(Chest->Rewards.at(0).GiveReward(&Player()), Engine::OutOfRangeError) << "a reward must say what it is";
}

TEST_F(ChestTests, ARewardThatFailsTakesNothingElseAway) {
    // The unknown item comes first, so the gold can only arrive if the chest goes on after the
    // failure.
    Enter("{rewardType: Item, itemId: 99999, amount: 1}, {rewardType: PrimaryCurrency, amount: 30}");
    ExpectError("none was used");
    Chest->Open();
    EXPECT_EQ(Player().GetCharacterStat(CharacterStat::PrimaryCurrency), 30);
    // The chest counts as opened even though one of its rewards could not be given.
    EXPECT_TRUE(SaveManager::Instance->SaveDataDTO->IsChestOpened(Chest->ID()));
}

TEST_F(ChestTests, TheWorldWaitsBehindBagsAndQuestions) {
    StartWorldWithInterface("  Pools: {PoolManager: {_parentlessTransform: Pools}}\n  Bags: {template: templates/LootBags}\n");
    SettleWorld();
    const auto interface = Services::Instance->UIManager();
    // Asked again after each step: input is blocked while a question or a bag is open and must be
    // free once it closes, however it was closed.
    const auto waits = [] { return Util::InputBlocking::ShouldBlockInput(); };
    EXPECT_FALSE(waits());
    interface->ConfirmPopup->QueryInput("Sure?", {});
    EXPECT_TRUE(waits());
    interface->ConfirmPopup->Cancel();
    EXPECT_FALSE(waits());
    World::LootBags::LootBagContent shard;
    shard.Shards = 1;
    World::LootBags::LootBagManager::Instance->SpawnLootBag({}, shard)->OpenInPopup();
    EXPECT_TRUE(waits());
    interface->LootBagPopup->Close();
    EXPECT_FALSE(waits());
}

TEST_F(ChestTests, AChestOpensOnceForWhoStandsBeforeIt) {
    // Looks the chest up at each call, because the square is loaded twice and the first chest is
    // gone by then.
    const auto chest = [] { return Engine::FindActiveByName("Sexton's Chest")->Get<World::Chest>(); };
    EnterSquare();
    const auto interface = Services::Instance->UIManager();
    const auto player = Services::Instance->Player;
    player->Owner().SetPosition(chest()->Owner().Position() + Engine::Vector3{0, -0.8f, 0});
    // Gives the game time to notice who stands there before the offered actions are counted.
    Seconds(0.5);
    ASSERT_EQ(interface->InteractableActions().size(), 1u);
    EXPECT_EQ(interface->InteractableActions()[0]->GetLocalizedLabel(), "Open");
    interface->InteractPressed();
    Seconds(0.5);
    EXPECT_EQ(player->GetCharacterStat(Character::CharacterStat::PrimaryCurrency), 35);
    EXPECT_TRUE(player->HasItemInInventory(6));
    EXPECT_TRUE(interface->InteractableActions().empty());
    // Written to the save before the square is entered again, so the checks below rest on what was
    // stored.
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));

    EnterSquare();
    EXPECT_TRUE(chest()->HasBeenOpened()) << "for the character's whole life";
    // The state has to be visible too: one child shows the open chest, the other the closed one,
    // and just one of them is active.
    EXPECT_TRUE(chest()->Owner().ChildByName("Opened")->IsActive());
    EXPECT_FALSE(chest()->Owner().ChildByName("Closed")->IsActive());
}
