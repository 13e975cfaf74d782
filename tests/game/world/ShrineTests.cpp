/*
 * Checks how shrines are found, remembered and rested at, and what the interact button offers.
 * ShrineTests puts two shrines into a small world, moves the player and reads the result from the
 * save data, the notice and the look of the shrines; a second Enter stands for loading the game
 * again. One of its tests goes through the quests of the whole world instead. RestTests works in
 * the square through the interface: press the button, rest, and leave by key or by teleport.
 */
#include "engine/draw/Camera.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/ShrineMenu.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestsInGame.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/scripting/ActionAction.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/InteractableAction.h"
#include "game/world/scripting/InteractionOverlaps.h"
#include "tests/game/ui/InterfaceTest.h"

#include <gmock/gmock.h>

using Core::SaveManager;
using World::MaridMonument;

class ShrineTests : public InterfaceTest {
protected:
    // The guids are written out, so that the save knows the same shrines again after a second
    // Enter. The walker has a body and a collider as the player does, but is an NPC.
    void Enter() {
        StartWorld(1, R"(
  Notices: {NotificationsManager: {_notificationEntries: [{type: Normal, notificationEntry: Canvas/Notice}]}}
  Canvas: {Canvas: , children: {Notice: {active: false, CanvasGroup: , NotificationEntry: {titleText: Notice, canvasGroup: Notice}, UiText: }}}
  West: {template: world/Shrine, position: -20 0, PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b21}}
  East: {template: world/Shrine, position: 20 0, PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b22}}
  Walker:
    position: 0 30
    NPC:
    Body: {_gravityScale: 0}
    CircleCollider: {_radius: 0.3}
)");
        // This world brings its own notices, so the service is set by hand, before the world
        // settles.
        Services::Instance->NotificationsManager = Find<UI::NotificationsManager>();
        Services::Instance->Player->Owner().GetOrAdd<Engine::Body>()->SetGravityScale(0);
        Services::Instance->Player->Owner().GetOrAdd<Engine::CircleCollider>();
        SettleWorld();
    }
    static Engine::Ref<MaridMonument> Shrine(const char* name) { return Find<MaridMonument>(name); }
    // Joins the names of the active children: both at once give "AsleepAwake" and neither gives an
    // empty text, so a comparison with one name also rules out the other.
    static std::string Look(const char* name) {
        std::string shown;
        for (const char* look : {"Asleep", "Awake"})
            if (Shrine(name)->Owner().ChildByName(look)->IsActive()) shown += look;
        return shown;
    }
    // Leads into the save data itself, so it is fetched at each call and not kept across a second
    // Enter.
    static std::vector<Engine::Guid>& Unlocked() { return *SaveManager::Instance->SaveDataDTO->unlockedMaridMonuments; }
};

TEST_F(ShrineTests, OnlyThePlayerWakesIt) {
    Enter();
    // The list need not be empty in a new game, so its growth is measured and not its size.
    const std::size_t known = Unlocked().size();
    // The same offset from the shrine as the player has at West below, so that only the kind of
    // visitor makes the difference.
    Thing("Walker")->SetPosition({20, -1.2f, 0});
    Seconds(0.2);
    EXPECT_EQ(Look("East"), "Asleep");

    // He comes twice, but the list may grow by one in all: a shrine that is already known is not
    // added again.
    for (int visit = 0; visit < 2; ++visit) {
        Services::Instance->Player->Owner().SetPosition({-20, -1.2f, 0});
        Seconds(0.2);
        Services::Instance->Player->Owner().SetPosition({0, 0, 0});
        Seconds(0.2);
    }
    EXPECT_EQ(Look("West"), "Awake");
    EXPECT_EQ(Find<Engine::UiText>("Notice")->Text(), "You have found a shrine.");
    EXPECT_EQ(Unlocked().size(), known + 1);
    EXPECT_EQ(Unlocked().back(), Shrine("West")->ID());

    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    Enter();
    // He has not been there since the loading, so West can be awake only because of the save.
    EXPECT_EQ(Look("West"), "Awake");
    EXPECT_EQ(Look("East"), "Asleep");
}

TEST_F(ShrineTests, TheClosestIsOneThatThePlayerFoundAndThatStillStands) {
    Enter();
    const auto closest = [](float x) {
        const auto shrine = MaridMonument::GetClosestUnlockedMaridMonument({x, 0});
        return shrine ? shrine->Owner().Name() : "none";
    };
    EXPECT_EQ(closest(0), "none") << "the one that every character knows isn't in this world";
    Shrine("East")->Unlock();
    // West is 5 away and East 35, but West has not been found yet.
    EXPECT_EQ(closest(-15), "East");
    Shrine("West")->Unlock();
    EXPECT_EQ(closest(-15), "West");
    // Both are 20 away, so the order of unlocking decides.
    EXPECT_EQ(closest(0), "East") << "of two as near, the one he found first";

    // Written straight into the save data, so that the lookup by guid is tried without a rest.
    SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument = Shrine("East")->ID();
    EXPECT_EQ(MaridMonument::GetLastVisitedMaridMonument(), Shrine("East"));
    // East is still in the list and still the last one visited, and just 5 away from 15. Once it
    // is switched off, neither search may return it.
    Shrine("East")->Owner().SetActive(false);
    EXPECT_EQ(closest(15), "West");
    EXPECT_FALSE(MaridMonument::GetLastVisitedMaridMonument());
}

TEST_F(ShrineTests, TheInteractButtonOffersTheLastThingWhoseConditionHolds) {
    // A world without shrines. The bell's reach has a radius of 2, so the player is outside at 9
    // and inside at 1.
    StartWorld(1, R"(
  Bell:
    CircleCollider: {_radius: 2, _isTrigger: true}
    World.Interactable:
      _conditionalActions:
        - _interactableAction: {_label: Open}
        - {_condition: {type: YarnBoolCondition, _variableName: $rings, _condition: true}, _interactableAction: {_label: Talk}}
)");
    auto& player = Services::Instance->Player->Owner();
    player.GetOrAdd<Engine::Body>()->SetGravityScale(0);
    player.GetOrAdd<Engine::CircleCollider>();
    player.SetPosition({9, 0, 0});
    SettleWorld();
    const auto offers = [] {
        std::string all;
        for (const auto& action : Services::Instance->UIManager()->InteractableActions()) all += action->GetLabel() + " ";
        return all;
    };
    EXPECT_EQ(offers(), "");
    player.SetPosition({1, 0, 0});
    Seconds(0.2);
    EXPECT_EQ(offers(), "Open ");
    // No time passes before the next check: the offer has to follow the variable itself while he
    // stands there, not the next time he comes in.
    SaveManager::Instance->SetValue("$rings", true);
    EXPECT_EQ(offers(), "Open Talk ");
    SaveManager::Instance->SetValue("$rings", false);
    EXPECT_EQ(offers(), "Open ");
    player.SetPosition({9, 0, 0});
    Seconds(0.2);
    // The condition holds again, but he is out of reach, so the change alone must not bring the
    // offers back.
    SaveManager::Instance->SetValue("$rings", true);
    EXPECT_EQ(offers(), "");
}

TEST_F(ShrineTests, WhereverHeStandsTheButtonMeansOneThing) {
    EnterWorld();
    EXPECT_THAT(World::FindInteractionOverlaps(), testing::IsEmpty());
    const auto quests = Services::Instance->QuestManager;
    // The quests run one after another in the same world, so the later ones are tried on top of
    // what the earlier ones have left behind.
    for (const auto& quest : Engine::LoadAsset<QuestSystem::QuestsInGame>("quests/all")->Quests()) {
        const auto expectOneThing = [&](const std::string& moment) {
            // The world gets a moment to follow the quest before the overlaps are looked for.
            Seconds(0.3);
            EXPECT_THAT(World::FindInteractionOverlaps(), testing::IsEmpty()) << quest->id << ", " << moment;
        };
        quests->StartQuest(quest->id);
        for (const auto& part : quest->questParts) {
            quests->ProgressQuest(quest->id, QuestSystem::QuestSolutionQuality::NotAnEnding, part->id);
            expectOneThing("part " + std::to_string(part->id));
        }
        quests->CompleteQuest(quest->id, QuestSystem::QuestSolutionQuality::Common);
        expectOneThing("the end");
    }
}

class RestTests : public WorldTest {};

TEST_F(RestTests, ThePlayerRestsAtTheShrineUntilHeRises) {
    for (const bool savesByItself : {true, false}) {
        // Set before the square is entered, so that the world starts with it.
        Util::CustomPrefs::SetBool("AutoSave", savesByItself);
        EnterSquare();
        const auto interface = Services::Instance->UIManager();
        const auto player = Services::Instance->Player;
        const auto shrine = Engine::FindActiveByName("Shrine")->Get<World::MaridMonument>();
        player->Owner().SetPosition(shrine->SpawnPosition());
        // Hurt first, so that full health afterwards shows that the rest has healed him.
        player->SetHealth(7);
        Seconds(0.5);
        ASSERT_FALSE(interface->InteractableActions().empty());
        EXPECT_EQ(interface->InteractableActions().back()->GetLocalizedLabel(), "Rest");
        const int saves = SaveManager::Instance->SaveDataDTO->saveCount;
        interface->InteractPressed();
        // One comparison serves both rounds: the count has to rise when he saves by itself and
        // must stay the same when he doesn't.
        EXPECT_EQ(SaveManager::Instance->SaveDataDTO->saveCount > saves, savesByItself);
        EXPECT_EQ(player->Health(), player->MaxHealth());
        EXPECT_TRUE(player->IsRestingAtShrine());
        EXPECT_EQ(World::MaridMonument::GetLastVisitedMaridMonument(), shrine) << "where he comes back to";
        Seconds(1);
        EXPECT_FALSE(interface->InteractButton->IsActive());
        // Taken after a second of rest, when he has settled, so that the comparison after holding
        // S can be exact.
        const Engine::Vector3 place = player->Owner().Position();
        Hold(Engine::Key::S);
        Seconds(0.3);
        Hold(Engine::Key::S, 0);
        EXPECT_EQ(player->Owner().Position(), place);
        // A trap: an action in the shrine's reach that fails the test when it runs. He stands
        // within that reach, so it is the rest that has to keep the tap on him from starting it.
        const auto talk = Engine::MakeShared<World::InteractableAction>();
        talk->SetCharacterTrigger(shrine->Owner().ChildByName("Reach")->Get<CharacterTrigger>());
        talk->AddAction(Engine::MakeShared<World::Actions::ActionAction>(
            Engine::Callback<void()>{player, [] { ADD_FAILURE() << "who rests does nothing else"; }}));
        interface->AddInteractableAction(talk);
        Tap(Engine::Camera::Main()->WorldToScreen(place));
        // Taken out before he rises, or the button would offer the trap from then on.
        interface->RemoveInteractableAction(talk);

        Press(Engine::Key::Escape);
        EXPECT_FALSE(player->IsRestingAtShrine());
        Seconds(1);
        EXPECT_FALSE(interface->ShrineMenu->Owner().IsActive());
        EXPECT_TRUE(interface->InteractButton->IsActive());
        EXPECT_FALSE(interface->HasOpenView()) << "the same key opens the menu";
        // The same key for the same time as during the rest. That it moves him now shows that he
        // stood still before because he rested.
        Hold(Engine::Key::S);
        Seconds(0.3);
        EXPECT_LT(player->Owner().Position().Y, place.Y);
        // Let go before the next round, which would otherwise begin with the key still held.
        Hold(Engine::Key::S, 0);
    }
}

TEST_F(RestTests, WhoIsOnHisWayNoLongerRests) {
    EnterSquare();
    const auto interface = Services::Instance->UIManager();
    const auto player = Services::Instance->Player;
    player->Owner().SetPosition(Engine::FindActiveByName("Shrine")->Get<World::MaridMonument>()->SpawnPosition());
    Seconds(0.5);
    interface->InteractPressed();
    Seconds(1);
    const Engine::Vector3 home = player->Owner().Position();
    // Called while he still rests. No key ends the rest here, so the journey itself has to close
    // the menu.
    interface->ShrineMenu->TeleportToMaridsSanctum();
    for (int i = 0; i < 24; ++i) {  // until it is light
        Press(Engine::Key::F);
        Seconds(0.1);
    }
    Seconds(1);
    // Checks the distance and not the place, so the sanctum may move as long as it stays more than
    // five units from the shrine.
    EXPECT_GT((player->Owner().Position() - home).Length(), 5);
    EXPECT_FALSE(interface->ShrineMenu->Owner().IsActive()) << "from there it would lead to where he is, and so would the way out";
}
