/*
 * Drives the open map, the small map in the corner, the fog, fast travel and the quest signs in a
 * simulated world, and compares what they show with what was done. Some tests build a small meadow
 * with Enter; others load the whole game world with EnterWorld, because they check its real
 * quests, people and shrines. The helpers look their objects up at each call, so they need a
 * started world and still work after a second Enter. Taps and opened views get a few frames to
 * take effect before the checks.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/FogOfWar.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/Texture.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/text/TextRenderer.h"
#include "engine/ui/RawImage.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/presentation/MinimapArrowTracker.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/progression/QuestsInGame.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/characters/NPC.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/GenericMapMarker.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapView.h"
#include "game/world/map/QuestMapMarkerManager.h"
#include "tests/game/ui/InterfaceTest.h"

#include <gmock/gmock.h>

using Core::SaveManager;
using Engine::Vector2, Engine::Vector3;
using Map::MapManager, Map::MapMode;

// A meadow from the Forest to the Village, with a shrine at each end.
class MapTests : public InterfaceTest {
protected:
    // May be called twice in one test: the world is then built anew, and what is still there comes
    // from the save. The player ends one unit below East, so East is the shrine where he stands.
    void Enter() {
        // The meadow is 120 wide around -22 and so reaches from -82 to 38, with both shrines
        // inside; that is why West is offered under the area's name. The guids are written out
        // because the quests further down point to the shrines by them: the one ending in 21 is
        // West, the one in 22 is East.
        StartWorldWithInterface(R"(
  Pools: {PoolManager: {_parentlessTransform: Pools}}
  Map:
    template: map/Map
    position: 0 2000
    Map.QuestMinimapMarkerManager: {_sideQuestMinimapArrowParent: Interface/Scaled/Safe/HUD/Top Right/Map/Arrows}
    children: {Large Camera: {Map.MapOverFogCamera: {_rawImage: Interface/Scaled/Map Names}}}
  Eye: {Camera: , CameraController: {_virtualCamera: View, _cameraPresets: [{cameraPresetId: Main}]}}
  View: {VirtualCamera: {_target: Player}}
  Meadow: {position: -22 0, BoxCollider: {_isTrigger: true, _size: 120 40}, Area: {_areaID: Forest, _name: The Forest}}
  West: {template: world/Shrine, position: -60 0, PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b21}}
  East: {template: world/Shrine, position: 20 0, PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b22}}
)");
        // No ground is built here, so with gravity the player would sink away from the places
        // where the tests put him.
        Player().GetOrAdd<Engine::Body>()->SetGravityScale(0);
        Player().GetOrAdd<Engine::CircleCollider>();
        SettleWorld();
        Player().SetPosition({20, -1, 0});
        Frames(2);
    }
    static Engine::Object& Player() { return Services::Instance->Player->Owner(); }
    static Engine::Ref<MapManager> Map() { return MapManager::Instance; }
    // The mode is set before the view opens, so that the map comes up in it already.
    void Open(MapMode mode = MapMode::Normal) {
        Map()->MapMode = mode;
        Services::Instance->UIManager()->OpenView<UI::MapView>();
        Frames(2);
    }
    void Close() {
        Services::Instance->UIManager()->CloseView<UI::MapView>();
        Frames(2);
    }
    // A place in the world is turned into one on the map first, and then into one on the screen by
    // the open map's camera. The map has to be open for that.
    void TapOn(Vector2 world) {
        Tap(Map()->_mapViewCamera->WorldToScreen(Map()->WorldToMapWorldPosition(world)));
        Frames(3);
    }
    // All that only the map in the corner shows.
    static std::map<std::string, Vector2> SmallSigns() {
        // Keyed by path, so that the sizes before and after a journey can be compared as a whole.
        // Layer 0 is left out even if the small map's camera draws it.
        std::map<std::string, Vector2> sizes;
        for (const auto& sprite : Engine::FindAll<Engine::SpriteRenderer>())
            if (const int layer = sprite->Owner().Layer(); layer != 0 && Map()->_minimapCamera->Layers().Contains(layer))
                sizes[sprite->Owner().Path()] = {sprite->Bounds().Width, sprite->Bounds().Height};
        return sizes;
    }
    // A marker that was taken away keeps its object, so being active decides, not being found.
    static std::string Marker() {
        const auto marker = Thing("Own Marker");
        return marker->IsActive() ? Find<Engine::TextRenderer>("Label")->Text() : "none";
    }
};

TEST_F(MapTests, ATapSetsAMarkerAndAnotherTakesItAway) {
    Enter();
    Open();
    TapOn({11, 0});
    EXPECT_EQ(Marker(), "(620,500)");
    Close();
    // Without a written save the second Enter would prove nothing, so the test stops here if
    // saving fails.
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    Enter();
    EXPECT_EQ(Marker(), "(620,500)") << "the save keeps it";
    Open();
    // One unit beside the first tap, and still on the marker's sign. The same touch must not count
    // as a tap on the map as well, or a new marker would stand there at once.
    TapOn({11, 1});
    EXPECT_EQ(Marker(), "none") << "one touch takes it away and sets no new one";
}

TEST_F(MapTests, WhereThePlayerWasTheMapIsClear) {
    Enter();
    // The fog lies over the map and not over the world, so the place is converted first. It is
    // looked up at each call because the second Enter brings a new one.
    const auto isClear = [](float x) { return Find<Engine::FogTeam>()->IsClear(Map()->WorldToMapWorldPosition({x, 0, 0})); };
    EXPECT_TRUE(isClear(20));
    EXPECT_FALSE(isClear(-40));
    // Steps of 4 from 20 down to -56 make twenty places, and the sixteenth is exactly -40. The two
    // frames at each let the fog notice him.
    for (float x = 20; x > -60; x -= 4) {
        Player().SetPosition({x, 0, 0});
        Frames(2);
    }
    EXPECT_TRUE(isClear(-40));
    EXPECT_FALSE(isClear(60)) << "there is nothing";
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    Enter();
    EXPECT_TRUE(isClear(-40));
}

TEST_F(MapTests, TravellersChooseAShrine) {
    Enter();
    // Both are unlocked, so if one is missing from the offer, it is because he stands there.
    for (const char* name : {"West", "East"}) Find<World::MaridMonument>(name)->Unlock();
    Open(MapMode::FastTravel);
    const auto& offered = Find<Map::FastTravelMapManager>()->_showing;
    ASSERT_EQ(offered.size(), 1u) << "not the one where he stands";
    EXPECT_EQ(offered[0]->FindBelow<Engine::TextRenderer>()->Text(), "The Forest");
    // About 51 units from West and 32 from East, so it hits neither sign. Such a tap must neither
    // start a journey nor end the choosing.
    TapOn({-10, 10});
    EXPECT_EQ(Map()->MapMode, MapMode::FastTravel);
    // Kept for the comparison after the journey: whatever the open map does to the size of its own
    // signs must not carry over to the small map.
    const auto smallSigns = SmallSigns();
    EXPECT_GE(smallSigns.size(), 3u) << "two shrines and he himself";
    // Eighteen units to the right of West and six above it, which still has to hit its sign.
    TapOn({-42, 6});  // the sign is as wide as a finger, however far he looks
    Seconds(4);
    // The shrine itself is at (-60, 0). He has to arrive one unit below it, and 0.1 is close
    // enough to tell the two apart.
    EXPECT_LT(Vector2::Distance(Player().Position(), {-60, -1}), 0.1f);
    EXPECT_EQ(Map()->MapMode, MapMode::Normal);
    EXPECT_EQ(SmallSigns(), smallSigns) << "the small map's signs stay as they are";
    EXPECT_FALSE(Map()->_mapViewCamera->IsActiveAndEnabled());
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument, Find<World::MaridMonument>("West")->ID());
    // Twice, and the second time before it is light again.
    for (int journey = 0; journey < 2; ++journey) {
        // Back beside East, or West would be the shrine where he stands and would not be offered.
        Player().SetPosition({20, -1, 0});
        Open(MapMode::FastTravel);
        const Vector3 west = Map()->WorldToMapWorldPosition({-60, 0, 0});
        Map()->OnMapClick(west.X, west.Y);  // no finger reaches it through the dark, but a pad does
        // Enough to arrive, but less than the four seconds that a whole journey gets elsewhere, so
        // the second round begins while the first is still ending.
        Seconds(1.5);
        EXPECT_LT(Vector2::Distance(Player().Position(), {-60, -1}), 0.1f) << journey;
    }
    Seconds(4);
    // Asked once both journeys have had time to end; with a damping left at zero the camera would
    // be tied rigidly to him.
    EXPECT_GT(Find<Engine::VirtualCamera>()->Damping().X, 0) << "the camera follows softly";
}

TEST_F(MapTests, NamesLieAboveTheFog) {
    Enter();
    const auto names = Find<Engine::RawImage>("Map Names");
    // The third round shows that the names come back after a close, and it leaves the map open for
    // the check of the picture.
    for (const bool isOpen : {true, false, true}) {
        isOpen ? Open() : Close();
        EXPECT_EQ(names->IsEnabled(), isOpen);
    }
    EXPECT_EQ(names->Picture()->Size(), (Vector2{720, 720})) << "in the map's shape, and no larger than a phone can bear";
}

TEST_F(MapTests, QuestsAreMarkedWhereTheyLead) {
    // Added before Enter, so that the world starts with these quests. The first part of quest 10
    // leads to West for $a and to East for both $b and $c, and its second part has no marker.
    // Quest 20 has its marker on the part itself, so both ways of giving one are tried.
    AddContent("quests/all.yaml", R"(
type: QuestsInGame
quests:
  - id: 10
    title: A Bell for Three Doors
    questType: Side
    questParts:
      - id: 1
        progressMechanic: Automatic
        questPartRequirements:
          - {Type: YarnVariableValue, questPartRequirementData1: $a, questPartRequirementData2: 1, hasQuestMarker: true, guidMarker: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b21}
          - {Type: YarnVariableValue, questPartRequirementData1: $b, questPartRequirementData2: 1, hasQuestMarker: true, guidMarker: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b22}
          - {Type: YarnVariableValue, questPartRequirementData1: $c, questPartRequirementData2: 1, hasQuestMarker: true, guidMarker: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b22}
      - {id: 2}
  - id: 20
    title: A Door
    questType: Side
    questParts: [{id: 1, hasQuestMarker: true, guidMarker: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b22}]
)");
    Enter();
    const auto quests = Services::Instance->QuestManager;
    const auto arrows = [] { return Engine::FindAll<MinimapArrowTracker>().size(); };
    const auto signs = [] { return Engine::FindAll<Map::QuestMapMarkerTracker>().size(); };
    // Met before the quest starts, so West gets no arrow. The two that remain, for $b and $c, lead
    // to the same shrine and still count as two.
    SaveManager::Instance->SetValue("$a", 1.0f);
    quests->StartQuest(10);
    EXPECT_EQ(arrows(), 2u) << "one of the three is done";
    // No frame passes before the count, so the arrow has to go with the change of the variable
    // itself.
    SaveManager::Instance->SetValue("$b", 1.0f);
    EXPECT_EQ(arrows(), 1u);
    quests->StartQuest(20);
    EXPECT_EQ(arrows(), 1u) << "nobody follows it";
    EXPECT_EQ(signs(), 1u);
    Open();
    EXPECT_EQ(signs(), 3u) << "the open map shows both quests";
    // Two here against three counted above: one of the three signs is not among those that the
    // open map lists.
    const auto& shown = Map()->QuestMapMarkerManager()->Shown();
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_FALSE(shown[0]->Title()->Bounds().Overlaps(shown[1]->Title()->Bounds())) << "they lead to one place, and both can be read";
    Close();
    EXPECT_EQ(signs(), 1u);
    EXPECT_EQ(arrows(), 1u) << "they come back with the small map";
    // Quest 10 still waits for $c and quest 20 has a marker, so following both would give two
    // arrows. A single one means that the newly followed quest has taken the other's place.
    quests->AddQuestToTracked(quests->GetQuest(20));
    EXPECT_EQ(arrows(), 1u);
    quests->CompleteQuest(20, QuestSystem::QuestSolutionQuality::Common);
    EXPECT_EQ(arrows(), 1u) << "the other one is followed again";
    // This meets the last requirement of part 1, and part 2 leads nowhere. Quest 20 is complete,
    // so nothing is left to point at; the counts are unsigned, so a sum of zero means that both
    // are zero.
    SaveManager::Instance->SetValue("$c", 1.0f);
    EXPECT_EQ(arrows() + signs(), 0u);
}

TEST_F(MapTests, QuestsLeadToPlacesThatExist) {
    EnterWorld();
    EXPECT_EQ(Engine::FindAll<MinimapArrowTracker>().size(), 1u) << "to the first person of the story";
    for (const auto& quest : Engine::LoadAsset<QuestSystem::QuestsInGame>("quests/all")->Quests())
        for (const auto& part : quest->questParts) {
            // The expectations below show no more than a boolean, so this names the quest and the
            // part in a failure.
            SCOPED_TRACE(testing::Message() << quest->id << ", part " << part->id);
            // Without a marker a part passes. With one, its guid has to find an object in the
            // loaded world, so a mistyped guid in the quest data fails here.
            EXPECT_TRUE(!part->hasQuestMarker || part->guidMarker.Get());
            for (const auto& requirement : part->questPartRequirements)
                EXPECT_TRUE(!requirement->hasQuestMarker || requirement->guidMarker.Get());
        }
}

TEST_F(MapTests, TravellersSeeAllShrines) {
    EnterWorld();
    Engine::Screen::SetAllowedSides({});  // he may hold it upright
    const auto shrines = Engine::FindAll<World::MaridMonument>();
    for (const auto& shrine : shrines) shrine->Unlock();
    const auto map = Map::MapManager::Instance;
    struct Shape {
        Engine::Screen::Device Device;
        Engine::Rect Map;  // what the chat leaves of it
    };
    using enum Engine::DeviceOrientation;
    // Each shape is tried from each shrine, because the signs that must fit into the picture
    // change with the one left out. The second rectangle is x, y, width and height as shares of
    // the screen: the last shape leaves the map 60 percent of the width and the middle 80 percent
    // of the height.
    for (const Shape& shape : {Shape{{1080, 2400, {}, LandscapeLeft}, {0, 0, 1, 1}}, Shape{{1080, 2400, {}, Portrait}, {0, 0, 1, 0.34f}},
             Shape{{1200, 1600, {}, LandscapeLeft}, {0, 0.1f, 0.6f, 0.8f}}})
        for (const auto& shrine : shrines) {
            // Screen, viewport, place and mode are set before OnMapViewOpened, so that opening
            // finds them ready. It is called directly and not through the view, so OnMapViewClosed
            // has to end each round.
            Engine::Screen::Simulate(shape.Device);
            map->_mapViewCamera->SetViewport(shape.Map);
            Services::Instance->Player->Owner().SetPosition(shrine->SpawnPosition());
            map->MapMode = Map::MapMode::FastTravel;
            map->OnMapViewOpened();
            Frames(1);
            EXPECT_EQ(map->_fastTravelMapManager->_showing.size(), shrines.size() - 1);
            for (const auto& sign : map->_fastTravelMapManager->_showing) {
                const auto camera = map->_mapViewCamera;
                const Engine::Vector2 place = camera->WorldToViewport(sign->Position());
                // 0.02 plus 0.96 ends at 0.98, so a sign keeps two percent away from each edge.
                EXPECT_TRUE((Engine::Rect{0.02f, 0.02f, 0.96f, 0.96f}).Contains(place)) << place.X << ", " << place.Y;
                const Engine::Rect touched = sign->Get<Engine::Collider>()->Bounds();
                // The share of the visible width times the pixels gives the width on the screen: a
                // collider 10 wide in a view of 100 that fills 1120 pixels is 112 pixels wide.
                EXPECT_GE(touched.Width / camera->WorldArea().Width * static_cast<float>(camera->PixelWidth()), 112) << "a finger's width";
                const Engine::Rect name = sign->FindBelow<Engine::TextRenderer>()->Bounds(), seen = camera->WorldArea();
                // A long name can reach over the edge though its sign is well inside, so the ends
                // of the text itself are compared with what the camera sees.
                EXPECT_TRUE(name.X > seen.X && name.Right() < seen.Right()) << "its name is read whole";
            }
            map->OnMapViewClosed();
        }
    // The simulated screen is shared state and must not stay for later tests. The loops use EXPECT
    // and not ASSERT, so this is reached after a failure too.
    Engine::Screen::Simulate({});
}

TEST_F(MapTests, WhoeverHasWorkIsOnTheMapUntilHeHasGivenIt) {
    EnterWorld();
    // The set sorts the names, which ElementsAre needs because it compares in order, and it counts
    // a giver with two signs once. A sign of these two kinds has to hang below an NPC, whose name
    // is read here.
    const auto givers = [] {
        std::set<std::string> names;
        for (const auto& sign : Engine::FindAll<Map::GenericMapMarker>())
            if (sign->MarkerType() == Map::GenericMapMarkerType::SideQuestAvailable ||
                sign->MarkerType() == Map::GenericMapMarkerType::DungeonSideQuestAvailable)
                names.insert(sign->Owner().FindAbove<Character::NPC>()->Name());
        return names;
    };
    EXPECT_THAT(givers(), testing::ElementsAre("Darmin", "Huur"));
    // Bertram and Pelle have work only after these variables are set, so their signs must appear
    // while the world is running.
    for (const char* variable : {"$hasLitGrave", "$heardOfFrog"}) SaveManager::Instance->SetValue(variable, true);
    Frames(2);
    EXPECT_THAT(givers(), testing::ElementsAre("Bertram", "Darmin", "Huur", "Pelle"));
    // Starting is enough to take the signs away; none of the four quests is completed here.
    for (const int quest : {2001, 2002, 2003, 2004}) Services::Instance->QuestManager->StartQuest(quest);
    Frames(2);
    EXPECT_THAT(givers(), testing::IsEmpty());
}
