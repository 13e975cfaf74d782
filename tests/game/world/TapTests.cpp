/*
 * Checks that tapping a usable thing or person sends the player to a spot where he can use it and
 * is visible. For each target that Collect finds in an area, TapOn taps its picture at three
 * heights, from below and from above, reads the end of the walk from the pathing marker and calls
 * the walk off. Then it puts the player at each different end and asks the target's trigger.
 * Pixels are counted only where something might cover him.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/SortingGroup.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/Joystick.h"
#include "game/character/Player.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Services.h"
#include "game/dialogue/DialogueStarter.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "game/world/objects/Interactable.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "tests/game/WorldTest.h"

#include <limits>
#include <optional>

using Engine::Object;
using Engine::Rect;
using Engine::Ref;
using Engine::Vector2;

namespace {

struct Place {
    const char* Name;
    Rect Area;
};

// Something or somebody to be used, and from where.
struct Use {
    Ref<Object> Thing;
    Ref<CharacterTrigger> Reach;
};

// Outdoors only pictures on the Default layer count; in rooms any layer does, except for names
// with "ight", which fits "Light" as well as "light". Puppets are left out because PictureOf
// measures people by their puppet controller.
bool CanBeTapped(const Engine::SpriteRenderer& picture) {
    // The way out of a room lies on its floor, as light does.
    const bool isInRoom = picture.Owner().Path().starts_with("Rooms/") && picture.Owner().Name().find("ight") == std::string::npos;
    return (isInRoom || picture.GetSortingLayer() == Engine::SortingLayer::Default) && picture.Picture() &&
        picture.Owner().IsActiveInHierarchy() && !picture.Owner().FindAbove<Character::PuppetController>();
}

Rect PictureOf(const Object& thing) {
    if (const auto person = thing.Get<Character::Character>(); person && person->PuppetController())
        return person->PuppetController()->GetBounds(false);
    if (const auto own = thing.Get<Engine::SpriteRenderer>(); own && CanBeTapped(*own)) return own->Bounds();
    // The scenery has the picture, or it is a door of a house.
    const Vector2 place = thing.Position();
    // The fallback if no picture is near enough: a box of about a person's size, standing on the
    // place.
    Rect nearest{place.X - 0.4f, place.Y, 0.8f, 1.9f};
    float least = 1.3f;
    for (const auto& picture : Engine::FindAll<Engine::SpriteRenderer>()) {
        const float distance = Vector2::Distance(picture->Owner().Position(), place);
        const Rect bounds = picture->Bounds();
        // Sorts out what is near by chance: 0.5 by 0.5 makes 0.25 and is too small, a front six
        // units wide is too big.
        const bool isOfItsSize = bounds.Width < 3.5f && bounds.Height < 4 && bounds.Width * bounds.Height > 0.3f;
        if (distance >= least || !isOfItsSize || !CanBeTapped(*picture)) continue;
        least = distance;
        nearest = bounds;
        if (picture->GetSortingLayer() != Engine::SortingLayer::Default) nearest.Height *= 0.6f;  // behind it lies its light
    }
    return nearest;
}

Character::Player& ThePlayer() { return *Services::Instance->Player; }

// Drawing takes long, and most often he stands in front of everything.
bool IsBehindSomething() {
    // A cheap guess in favour of drawing: bounds overlap even where a picture is transparent, so
    // true only means that SeenOfHero has to look.
    const Vector2 feet = ThePlayer().Owner().Position();
    const Rect body{feet.X - 0.4f, feet.Y, 0.8f, 1.7f};
    return std::ranges::any_of(Engine::FindAll<Engine::SpriteRenderer>(), [&](const auto& picture) {
        if (picture->GetSortingLayer() != Engine::SortingLayer::Default || !picture->Bounds().Overlaps(body)) return false;
        const auto group = picture->Owner().template FindAbove<Engine::SortingGroup>();
        // Whatever stands lower is taken to be in front. Pictures in a sorting group are ordered
        // together, so the group's place decides.
        return (group ? group->Owner() : picture->Owner()).Position().Y < feet.Y;
    });
}

// How many pixels of him the picture of the world shows.
int SeenOfHero() {
    constexpr int Width = 32, Height = 48;
    const Vector2 feet = ThePlayer().Owner().Position();
    // 1.3 by 1.95 units has the same shape as 32 by 48 pixels, so he isn't stretched.
    const Rect area{feet.X - 0.65f, feet.Y - 0.05f, 1.3f, 1.95f};
    const auto draw = [&] {
        Engine::DrawList list;
        Engine::SceneView::Draw(list, area, Engine::LayerMask::Everything());
        const Engine::RenderTexture target(Width, Height);
        Engine::Graphics::Clear(target, {0, 0, Width, Height}, Engine::Color::Black);
        const Vector2 scale{2 / area.Width, 2 / area.Height}, middle = area.Center();
        const Engine::Matrix view{{scale.X, 0}, {0, scale.Y}, {0, 0, 1}, {-middle.X * scale.X, -middle.Y * scale.Y}};
        Engine::Graphics::Draw(list, view, target, {0, 0, Width, Height});
        return Engine::Graphics::Read(target);
    };
    const Engine::Picture with = draw();
    // Drawn with him and without him, with no frame in between, so that the difference is his own
    // pixels. He must be turned on again, as the test goes on with him.
    ThePlayer().PuppetController()->Owner().SetActive(false);
    const Engine::Picture without = draw();
    ThePlayer().PuppetController()->Owner().SetActive(true);
    int seen = 0;
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            int difference = 0;
            for (int i = 0; i < 3; ++i) difference = std::max(difference, std::abs(with.At(x, y)[i] - without.At(x, y)[i]));
            seen += difference > 12 ? 1 : 0;
        }
    return seen;
}

}

// Whoever taps on a thing or a person stands before it afterwards, sees himself, and can use it: wherever he comes from, and whichever part
// of the picture his thumb has hit.
class TapTests : public WorldTest, public testing::WithParamInterface<Place> {
protected:
    TapTests() : WorldTest(Engine::Display::Offscreen) {
        EnterWorld();
        Character::StateMachine::StateMachine::SetGlobalPause(true);  // nobody walks on meanwhile
        for (const auto& enemy : Engine::FindAll<Character::Enemy>()) enemy->Owner().SetActive(false);
    }

    void StandAt(Vector2 place) {
        ThePlayer().Owner().SetPosition(place);
        Frames(2);
        // Scenes still loading are finished by force, then a frame lets the streamer notice; after
        // 100 rounds it gives up waiting.
        for (int i = 0; i < 100 && World::DecorationGridStreamer::PlayerInLoadingCell; ++i) {
            Engine::SceneLoader::FinishAll();
            Frames(1);
        }
    }

    // Where he is on his way to; he stays where he is.
    static Vector2 CallOffWalk() {
        // Read before the walk is stopped, because the marker belongs to that walk.
        const Vector2 end = ThePlayer().PathingMarker()->Position();
        ThePlayer().StateMachine()->GetState<Character::StateMachine::PlayerMovementState>(false)->StopMoveWithPathing();
        return end;
    }

    // At a place from where one can walk to the thing. False when there is none, or something else can be done there.
    bool BeginNear(Vector2 place, Vector2 thing) {
        // The way is looked for backwards, from the thing to the place. Where that walk would end
        // he can be put down, even if the place itself is blocked.
        StandAt(thing);
        const auto walk = ThePlayer().StateMachine()->GetState<Character::StateMachine::PlayerMovementState>(false);
        if (!walk->MoveWithPathing(place, true, true, std::numeric_limits<float>::max())) return false;
        StandAt(CallOffWalk());
        return UIManager::Current()->InteractableActions().empty();
    }

    static std::optional<Vector2> WayAfterTap(Vector2 place) {
        const auto camera = CameraStuff::CameraController::Instance->RealCamera();
        // The tap goes in where the joystick reports it, as a point on the screen, so the game
        // itself has to find the target. No active marker means that no walk came of it.
        Engine::FindFirst<Engine::Joystick>()->Tapped.Invoke(camera->WorldToScreen(place));
        if (!ThePlayer().PathingMarker()->IsActive()) return {};
        return CallOffWalk();
    }

    template <class T>
    static void Collect(std::vector<Use>& uses) {
        for (const auto& each : Engine::FindAll<T>(true))
            if (each->Trigger() && each->IsEnabled() && GetParam().Area.Contains(each->Owner().Position()))
                uses.push_back({&each->Owner(), each->Trigger()});
    }

    void TapOn(const Use& use, int wholeHero) {
        const Vector2 place = use.Thing->Position();
        StandAt(place + Vector2{0, -2});
        Frames(20);  // people get their figures
        const Rect picture = PictureOf(*use.Thing), reach = use.Reach->Get<Engine::Collider>()->Bounds();
        std::vector<Vector2> ends;
        // One start lies 0.6 below the reach, the other 0.6 above whichever is higher, reach or
        // picture. A side where BeginNear finds no fit place is skipped.
        for (const float start : {reach.Y - 0.6f, std::max(reach.Top(), picture.Top()) + 0.6f}) {
            if (!BeginNear({place.X, start}, reach.Center())) continue;
            for (const float height : {0.1f, 0.5f, 0.9f}) {
                const auto end = WayAfterTap({picture.Center().X, picture.Y + picture.Height * height});
                EXPECT_TRUE(end) << "a tap " << height << " up its picture does nothing";
                // Ends closer than 0.2 count as the same, which saves looking at a spot twice. The
                // line below tests end first, so an empty one isn't read here.
                const auto isEnd = [&](Vector2 known) { return Vector2::Distance(known, *end) < 0.2f; };
                if (end && std::ranges::none_of(ends, isEnd)) ends.push_back(*end);
            }
        }
        for (const Vector2 end : ends) {
            StandAt(end);
            EXPECT_TRUE(use.Reach->IsCharacterInTrigger(&ThePlayer())) << "from " << end.X << " " << end.Y << " he can't reach it";
            if (!IsBehindSomething()) continue;
            Frames(20);  // houses fade before him
            // If wholeHero is 300, more than 180 pixels must show.
            EXPECT_GT(SeenOfHero(), wholeHero * 0.6f) << "at " << end.X << " " << end.Y << " he is hidden";
        }
    }
};

TEST_P(TapTests, LeadToWhereThingsAreUsed) {
    // Taken once, before the loop moves him, as the measure for every later count.
    StandAt({0, -1.2f});
    const int wholeHero = SeenOfHero();
    ASSERT_GT(wholeHero, 200);
    std::vector<Use> uses;
    Collect<World::Interactable>(uses);
    Collect<DialogueStarter>(uses);
    ASSERT_FALSE(uses.empty());
    for (const Use& use : uses) {
        SCOPED_TRACE(use.Thing->Path());
        // The thing may be active below a parent that isn't, so the whole chain is gone through.
        // Only what was off is turned on, and it is turned off again afterwards, so that one
        // target's story doesn't stand about while the next is tested.
        std::vector<Ref<Object>> hidden;  // what comes only with a story
        for (Ref<Object> each = use.Thing; each; each = each->Parent())
            if (!each->IsActive()) hidden.push_back(each);
        for (const auto& each : hidden) each->SetActive(true);
        TapOn(use, wholeHero);
        for (const auto& each : hidden) each->SetActive(false);
    }
}

INSTANTIATE_TEST_SUITE_P(Valley, TapTests,
    testing::Values(Place{"Village", {-22, -16, 44, 32}}, Place{"West", {-154, -16, 132, 64}}, Place{"South", {-66, -48, 132, 32}},
        Place{"East", {22, -16, 88, 64}}, Place{"Rooms", {580, -20, 300, 40}}),
    [](const auto& place) { return place.param.Name; });
