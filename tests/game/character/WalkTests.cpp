/*
 * Checks how villagers and the player move: to a place in a given time or at a pace, along a
 * patrol, behind the player, round a wall, and by keys or taps. Most tests call Begin for a bare
 * field with one villager, give his state machine a state with data from a pool, let time pass and
 * compare his place with distance and speed. Others use a scene of their own or the square of the
 * game. They also check that he turns and shows his name near the player, and rests far off the
 * screen.
 */
#include "engine/draw/Camera.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/text/TextRenderer.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/MoveToPositionOverTimeState.h"
#include "game/character/statemachine/MoveToPositionWithSpeedState.h"
#include "game/character/statemachine/Pathing.h"
#include "game/character/statemachine/PatrolState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Services.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/ItemSlotType.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using namespace Character::StateMachine;
using Character::CharacterCollisionPreset;
using Character::LookDirection;
using Character::MovementSpeed;
using Engine::Shared;
using Engine::Vector2;

// A bare field with one villager and the player.
class WalkTests : public WorldTest {
protected:
    // The text is placed inside the braces of the NPC, behind its last value, so it must begin
    // with a comma. Villager and Machine are empty until this has run.
    void Begin(const std::string& villager = {}) {
        StartWorld(1,
            R"(
  Camera: {position: 0 0 -10, Camera: {_orthographicSize: 6}}
  Sight: {CullingManager: {_camera: Camera}, NPCManager: }
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose:
  Way: {PatrolRoute: {_patrolRoutine: Yoyo, _newPatrolData: [{position: 0 0, waitMax: 0}, {position: 1 0, waitMax: 0}, {position: 1 1, waitMin: 1, waitMax: 1}]}}
  Villager:
    Body: {_mass: 350, _linearDamping: 20, _gravityScale: 0, _freezeRotation: true}
    CircleCollider: {_radius: 0.3}
    NPC: {_puppetTemplate: characters/Person, _startLookDirection: SouthWest)" +
                villager + R"(}
  Name: {TextRenderer: }
  Near: {BoxCollider: {_isTrigger: true, _size: 4 4}, CharacterTrigger: }
)");
        SettleWorld();
        // The scene holds a single NPC, so the loop finds just him.
        for (const auto& npc : Engine::FindAll<Character::NPC>()) Villager = npc;
        Machine = Villager->StateMachine();
    }
    Vector2 Place() const { return Villager->Owner().Position(); }

    Engine::Ref<Character::NPC> Villager;
    Engine::Ref<Character::StateMachine::StateMachine> Machine;
};

TEST_F(WalkTests, ArrivesAfterAGivenTime) {
    Begin();
    const auto walk = Machine->GetState<MoveToPositionOverTimeState>(true);
    const auto to = [&](Vector2 place, float seconds) {
        walk->SetData(StateDataPool<MoveToPositionOverTimeStateData>::Get()->SetData(place, seconds, CharacterCollisionPreset::Battle));
        Machine->SetState(Shared<State>(walk));
    };
    to({2, 0}, 0.5f);
    // Half of the time brings him half of the way, from 0 to 1 of 2.
    Seconds(0.25);
    EXPECT_NEAR(Place().X, 1, 0.1f);
    // A walk due east is shown with the diagonal SouthEast.
    EXPECT_EQ(Villager->GetLookDirection(), LookDirection::SouthEast);
    Seconds(0.4);
    EXPECT_NEAR(Place().X, 2, 0.01f);
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState()));

    // With no time to spend he is there as soon as the state is set, before a frame has passed,
    // and is idle again.
    to({-1, 1}, 0);
    EXPECT_EQ(Place(), Vector2(-1, 1));
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState())) << "at once";

    // Told something else on the way, he doesn't come back to it.
    to({3, 1}, 1);
    // Four units in one second bring him from -1 to about -0.2 by now. Had the broken-off walk
    // gone on, he would stand at 3 after the next two seconds.
    Seconds(0.2);
    Machine->SetState<IdleState>(true);
    Seconds(2);
    EXPECT_LT(Place().X, 1);
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState()));
}

TEST_F(WalkTests, WalksSomewhereAtHisPace) {
    Begin();
    // About 1.43 units per second, the pace of NormalWalk. The goal lies two seconds away.
    const float speed = 10000.0f / 7000;
    Machine->SetState<MoveToPositionWithSpeedState>(StateDataPool<MoveToPositionWithSpeedStateData>::Get()->SetData({0, speed * 2, 0},
                                                        MovementSpeed::NormalWalk, CharacterCollisionPreset::Pathing, true),
        true);
    Seconds(1);
    EXPECT_NEAR(Place().Y, speed, 0.1f) << "without known ways he goes straight";
    EXPECT_EQ(Villager->GetLookDirection(), LookDirection::NorthWest);
    // 2.1 seconds in all, a little more than the way needs, so he has arrived and stopped.
    Seconds(1.1);
    EXPECT_NEAR(Place().Y, speed * 2, 0.01f);
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState()));
}

TEST_F(WalkTests, FindsTheWayRoundAWallThatLeavesTheKnownGround) {
    // The wall reaches from -6 to 6, while an area of 10 by 10 round the origin ends at 5. The way
    // round its end therefore lies outside that ground.
    StartWorld(1, R"(
  Ways:
    NavMeshHelper: {_navMeshArea: Area, _navMeshSurface: Ways}
    NavigationSurface: {_area: Area}
    children: {Area: {BoxCollider: {_isTrigger: true, _size: 10 10}}}
  Wall: {position: 4 0, BoxCollider: {_size: 0.2 12}}
)");
    Engine::NavigationPath path;
    ASSERT_TRUE(FindPath({-1, 0}, {1, 0}, path));  // known is what lies around him
    EXPECT_TRUE(FindPath({3, 4}, {4.9f, 4}, path));
    // A straight path has only its two ends as corners, so more of them mean that it bends round
    // the wall.
    EXPECT_GT(path.Corners.size(), 2u);
}

TEST_F(WalkTests, FollowsThePlayerUntilHeIsSuddenlyGone) {
    Begin();
    auto& player = Character::Player::Current()->Owner();
    player.SetPosition({6, 0, 0});
    Villager->IsFollowingPlayer = true;
    // Makes him take up the following, now that the flag is set.
    Villager->EnterInitialState();
    Seconds(3);
    // He stays about two units behind the player, who stands at 6.
    EXPECT_NEAR(Place().X, 4, 0.4f);
    // A leap this far isn't walked after. The following ends and he falls back to idling.
    player.SetPosition({100, 0, 0});
    Seconds(0.1);
    EXPECT_FALSE(Villager->IsFollowingPlayer);
    EXPECT_TRUE(Engine::SharedCast<IdleState>(Machine->CurrentState()));
}

TEST_F(WalkTests, PatrolsToAndFro) {
    Begin();
    const auto route = Engine::FindAll<Character::PatrolRoute>().front();
    Machine->SetState<NPCPatrolState>(StateDataPool<PatrolStateData>::Get()->SetData(route, MovementSpeed::NormalWalk), true);
    const float speed = 10000.0f / 7000;
    // Time for half a unit. He already stands on the first point of the route, so he is on his way
    // to the second.
    Seconds(0.5 / speed);
    EXPECT_NEAR(Place().X, 0.5f, 0.1f);
    // One and a half units in all, so he is past the corner at (1, 0) and halfway up to (1, 1).
    Seconds(1 / speed);
    EXPECT_NEAR(Place().X, 1, 0.01f);
    EXPECT_NEAR(Place().Y, 0.5f, 0.1f) << "nobody stops at a place without a wait";
    // The last half unit, and then half of the second that he waits at the end.
    Seconds(0.5 / speed + 0.5);
    EXPECT_EQ(Place(), Vector2(1, 1));
    // The rest of the wait and 1.5 units back, one down to (1, 0) and half of the next.
    Seconds(0.5 + 1.5 / speed);
    EXPECT_NEAR(Place().X, 0.5f, 0.15f) << "and back";
    EXPECT_NEAR(Place().Y, 0, 0.01f);

    // Far off the screen everything stands still.
    Engine::FindAll<Engine::Camera>().front()->Owner().SetPosition({500, 0, -10});
    // Gives the culling time to notice, before his place is taken for comparison.
    Seconds(1);
    EXPECT_FALSE(Villager->PuppetController());
    const Vector2 place = Place();
    Seconds(5);
    EXPECT_EQ(Place(), place);
}

TEST_F(WalkTests, TurnsToThePlayerNearHim) {
    Begin(", _shouldTurnToPlayer: true, _turnToPlayerTrigger: Near");
    auto& player = *Character::Player::Current();
    // The trigger needs a body and a collider to notice the player, and without gravity he stays
    // where he is put.
    player.Owner().Add<Engine::Body>()->SetGravityScale(0);
    player.Owner().Add<Engine::CircleCollider>();
    // Near is 4 by 4 round the origin and so reaches to 2: (1, 1) lies within, and (9, 9) outside.
    player.Owner().SetPosition({1, 1, 0});
    Seconds(0.2);
    EXPECT_EQ(Villager->GetLookDirection(), LookDirection::NorthEast);
    player.Owner().SetPosition({9, 9, 0});
    // He keeps looking that way for a time after the player has left. At 2.8 seconds he still
    // does, and at 3.3 he is back at the direction from which he started.
    Seconds(2.8);
    EXPECT_EQ(Villager->GetLookDirection(), LookDirection::NorthEast);
    Seconds(0.5);
    EXPECT_EQ(Villager->GetLookDirection(), LookDirection::SouthWest);
}

TEST_F(WalkTests, HisNameIsReadByWhoStandsNearHim) {
    Begin(", _name: Old Bertram, _nameLabel: Name, _characterTrigger: Near");
    // Inactive ones are searched too, because the label is hidden while nobody is near.
    const auto label = Engine::FindAll<Engine::TextRenderer>(true).at(0);
    // The tags surround single words, so a line may break between them but not within one.
    EXPECT_EQ(label->Text(), "<nobr>Old</nobr> <nobr>Bertram</nobr>");
    auto& player = *Character::Player::Current();
    player.Owner().Add<Engine::Body>()->SetGravityScale(0);
    player.Owner().Add<Engine::CircleCollider>();
    for (const float away : {9.0f, 1.0f, 9.0f}) {
        player.Owner().SetPosition({away, away, 0});
        Seconds(0.5);
        EXPECT_EQ(label->IsActiveAndEnabled(), away < 2) << away;
    }
    player.Owner().SetPosition({1, 1, 0});
    Seconds(0.5);
    // The villager leaves the picture while the player stays inside the trigger, so being near
    // doesn't keep the puppet with him.
    Villager->Owner().SetPosition({60, 0, 0});
    Seconds(0.5);
    EXPECT_FALSE(Villager->PuppetController()) << "lent only while somebody can see him";
}

TEST_F(WalkTests, ThePlayerWalksByKeysUntilSomethingIsInHisWay) {
    EnterSquare();
    const auto& player = Services::Instance->Player->Owner();
    const Engine::Vector3 start = player.Position();
    Hold(Engine::Key::D);
    Seconds(0.5);
    // Releases the key. The half second after it lets him come to rest before his place is
    // measured.
    Hold(Engine::Key::D, 0);
    Seconds(0.5);
    EXPECT_GT(player.Position().X, start.X + 1.5f);
    EXPECT_LT(player.Position().X, start.X + 4);
    EXPECT_NEAR(player.Position().Y, start.Y, 0.1f);

    // The well stands above this place, and nobody walks through it.
    Services::Instance->Player->Owner().SetPosition({3.2f, 0, 0});
    Hold(Engine::Key::W);
    // Looks after every frame, since a player who had slipped through would be clear of the well
    // again at the end.
    for (int i = 0; i < 100; ++i) {
        Frames(1);
        EXPECT_GT(std::hypot(player.Position().X - 3.2f, player.Position().Y - 1.8f), 0.3f);
    }
    Hold(Engine::Key::W, 0);
}

TEST_F(WalkTests, ThePlayerGoesWhereATapSendsHim) {
    EnterSquare();
    const auto& player = Services::Instance->Player->Owner();
    const Engine::Vector3 goal(-2.5f, 1.5f, 0);
    Tap(Engine::Camera::Main()->WorldToScreen(goal));
    Seconds(0.3);
    // He is still on the way after 0.3 seconds, so the tap makes him walk and doesn't put him
    // there.
    EXPECT_GT((player.Position() - goal).Length(), 0.5f);
    Seconds(2);
    EXPECT_LT((player.Position() - goal).Length(), 0.3f);
}

// Also where she was the last to offer something, and where a door would take every tap on its picture.
TEST_F(WalkTests, ATapOpensTheBagAtSomebodysFeet) {
    EnterSquare();
    const auto interface = ::UIManager::Current();
    const auto player = Services::Instance->Player;
    // Each place is given by a thing in the square and the step from it to where the player
    // stands.
    for (const auto& [thing, before] : {std::pair("Agnes", Vector2{-0.75f, -0.45f}), {"Way Out", {0, 0.1f}}}) {
        SCOPED_TRACE(thing);
        const Vector2 place = Vector2(Engine::FindActiveByName(thing)->Position()) + before;
        player->Owner().SetPosition(place);
        Seconds(1);
        Character::Player::DropInLootBag(player->AddItemToInventory(64, ItemSlotType::None));
        Seconds(1);
        // Both the thing beside him and the bag offer an action.
        ASSERT_EQ(interface->InteractableActions().size(), 2u);
        // Offers the first action again, so that the bag's is no longer the latest. The tap must
        // still open the bag.
        interface->AddInteractableAction(interface->InteractableActions().front());
        Tap(Engine::Camera::Main()->WorldToScreen(place + Vector2{0, 0.2f}));
        Frames(2);
        EXPECT_TRUE(interface->LootBagPopup->IsOpen());
        // Closed before the next round, which would otherwise begin with an open popup.
        if (interface->LootBagPopup->IsOpen()) interface->LootBagPopup->Close();
        Seconds(1);
    }
}
