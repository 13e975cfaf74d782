/*
 * Searches the game's world for places where the player would not be seen, or could walk out of
 * it. Reach flood-fills a half-unit grid by collider casts. ShareSeen draws paper figures at many
 * of those steps at once, and FindHidden puts the real player at the doubtful ones, so that things
 * get their chance to fade. FindBelowSigns compares reached steps with the rectangles of the
 * interface. Scenery or a room must have finished loading, and people be gone, before Reach runs.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Format.h"
#include "engine/object/Loop.h"
#include "engine/object/Scene.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/AssetStore.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/SettingsView.h"
#include "game/ui/online/ChatView.h"
#include "game/world/areas/Area.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "tests/game/WorldTest.h"

#include <functional>
#include <map>
#include <set>

using Engine::Rect, Engine::Vector2;
using World::Dungeons::DungeonManager;

// Wherever a player can walk he sees himself: nothing hides him that doesn't fade, and no sign of the interface. And he can't walk out of
// the world. With LODESTAR_PAGES=folder a picture of each place that is wrong is saved there; places are in units.
class SightTests : public WorldTest {
protected:
    SightTests() : WorldTest(Engine::Display::Offscreen) {}
    // The simulated phone is global state; setting an empty device keeps the side chosen by
    // HoldPhone from reaching the next test.
    ~SightTests() override { Engine::Screen::Simulate({}); }

    // Half a unit wide: he gets through every gap that is meant for him.
    struct Step {
        int X, Y;
        auto operator<=>(const Step&) const = default;
        Step operator+(Step way) const { return {X + way.X, Y + way.Y}; }
        Vector2 Place() const { return Vector2{static_cast<float>(X), static_cast<float>(Y)} * 0.5f; }
    };
    static constexpr Step Sides[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    using Steps = std::set<Step>;
    using Places = std::map<Step, Vector2>;  // where he stands, near the steps

    static Engine::Object& Hero() { return Services::Instance->CurrentPlayer->Owner(); }

    // Long frames: nobody looks.
    void Pass(double seconds) {
        constexpr double Longest = 0.25;
        for (; seconds > 0; seconds -= Longest) {
            Clock.Advance(std::min(seconds, Longest));
            Engine::Loop::RunFrame();
        }
    }
    void Enter() {
        EnterWorld();
        // Maps and mirrors would be drawn anew with each picture.
        for (const auto& camera : Engine::FindAll<Engine::Camera>())
            if (camera->Target()) camera->SetEnabled(false);
    }
    // A person could stop the casts of IsWayFree or cover a paper figure. Only those the manager
    // knows at this moment are turned off, so it is called after loading.
    static void SendEverybodyAway() {
        for (const auto& npc : Character::NPCManager::Instance->AllNpcs()) npc->Owner().SetActive(false);
    }

    // --- where he can stand ---
    static bool IsWayFree(Vector2 from, Vector2 to) {
        static std::vector<Engine::CastHit> hits;
        const float length = Vector2::Distance(from, to);
        // If both places are the same there is no direction, so any unit vector will do: a cast of
        // length 0 only asks whether he fits there, which is how FreeStepNear uses it.
        Engine::PhysicsQueries::CastCapsule(from + Vector2{0, 0.1f}, {0.6f, 0.4f}, Engine::CapsuleDirection::Horizontal,
            length > 0 ? (to - from) * (1 / length) : Vector2{1, 0}, length, {.WithTriggers = false}, hits);
        // The real player stands somewhere about while this runs, so his own colliders don't
        // count. No hit at all leaves the way free.
        return std::ranges::all_of(
            hits, [](const Engine::CastHit& hit) { return static_cast<bool>(hit.Collider->Owner().FindAbove<Character::Player>()); });
    }
    static Step FreeStepNear(Vector2 place) {
        // Doubled and rounded to the grid: (3.3, 1.2) becomes step {7, 2}. That step is tried
        // first, then wider and wider rows below and above it.
        const Step middle{static_cast<int>(std::lround(place.X * 2)), static_cast<int>(std::lround(place.Y * 2))};
        for (int far = 0; far < 20; ++far)
            for (int x = -far; x <= far; ++x)
                for (const int y : {-far, far})
                    if (const Step step = middle + Step{x, y}; IsWayFree(step.Place(), step.Place())) return step;
        throw Engine::InvalidOperationError("nobody can stand there");
    }
    // From this place on, inside the area.
    static Steps Reach(const Rect& area, Vector2 start, const std::function<bool(Vector2)>& isInWorld) {
        // A flood fill with the vector as a stack. A step enters reached when it is pushed, so it
        // is pushed only once.
        std::vector<Step> front{FreeStepNear(start)};
        Steps reached(front.begin(), front.end());
        while (!front.empty()) {
            const Step at = front.back();
            front.pop_back();
            for (const Step side : Sides) {
                const Step next = at + side;
                // The whole way between two steps is cast, not just its end, so a thin wall
                // between two free places still stops him.
                if (reached.contains(next) || !IsWayFree(at.Place(), next.Place())) continue;
                // A step inside the area is taken and walked on from. One outside it but in the
                // world is left to another place. One in neither is a hole in the border and ends
                // the search with a single message.
                if (area.Contains(next.Place())) {
                    reached.insert(next);
                    front.push_back(next);
                } else if (!isInWorld(next.Place())) {
                    ADD_FAILURE() << "he walks out of the world at " << next.Place().X << " " << next.Place().Y;
                    return reached;
                }
            }
        }
        return reached;
    }

    // --- what stands before him ---
    static constexpr float Width = 0.7f, Height = 1.7f;
    // Paper figures stand in for him, drawn black and then white: how much of each can be told apart, 0..1.
    static std::map<Step, float> ShareSeen(const Places& places, const Rect& area, float pixels) {
        Engine::Picture white(4, 4);
        std::ranges::fill(white.Pixels, 255);
        const auto paper = std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(white), Rect{0, 0, 4, 4}, Vector2{0.5f, 0});
        const auto stage = Engine::Object::Create("Stage");
        std::vector<Engine::Ref<Engine::SpriteRenderer>> figures;
        for (const auto& [step, place] : places) {
            const auto figure = Engine::Object::Create("Figure", stage)->Add<Engine::SpriteRenderer>();
            figure->SetPicture(paper);
            figure->SetSize({Width, Height});
            figure->Owner().SetPosition(place - Vector2{0, 0.01f});  // he himself may stand there
            figures.push_back(figure);
        }
        const auto eye = Engine::Object::Create("Eye", stage)->Add<Engine::Camera>();
        eye->SetEnabled(false);
        eye->Owner().SetPosition({area.Center().X, area.Center().Y, -10});
        // Half the height, as an orthographic size is counted from the middle. The width follows
        // from the target's shape: 44 by 32 units at 8 pixels give 352 by 256.
        eye->SetOrthographicSize(area.Height / 2);
        const auto target =
            std::make_shared<Engine::RenderTexture>(static_cast<int>(area.Width * pixels), static_cast<int>(area.Height * pixels));
        eye->SetTarget(target);
        // No frame passes between the two pictures, so the scenery is the same in both and cancels
        // out. What differs is the part of a figure that shows.
        const auto draw = [&](const Engine::Color& color) {
            for (const auto& figure : figures) figure->SetColor(color);
            eye->Render();
            return Engine::Graphics::Read(*target);
        };
        const Engine::Picture dark = draw(Engine::Color::Black), light = draw(Engine::Color::White);
        std::map<Step, float> seen;
        for (const auto& [step, place] : places) {
            const Vector2 feet = (place - Vector2{area.X, area.Y}) * pixels;
            int seenOfHim = 0, count = 0;
            // Edges are left out, as the figure may cover those pixels only in part. At 16 pixels
            // per unit and feet at (16, 0), columns 11 to 20 and rows 1 to 25 are counted.
            // Something half transparent shrinks the difference; more than 20 of 255 still counts
            // as seen.
            for (int x = static_cast<int>(feet.X - Width / 2 * pixels) + 1; x < static_cast<int>(feet.X + Width / 2 * pixels); ++x)
                for (int y = static_cast<int>(feet.Y) + 1; y < static_cast<int>(feet.Y + Height * pixels) - 1; ++y)
                    if (x >= 0 && x < dark.Width && y < dark.Height) ++count, seenOfHim += light.At(x, y)[1] - dark.At(x, y)[1] > 20;
            // A figure with no pixel in the picture counts as fully seen, so being cut off by the
            // edge isn't taken for being hidden.
            seen[step] = count > 0 ? static_cast<float>(seenOfHim) / static_cast<float>(count) : 1;
        }
        stage->Destroy();
        return seen;
    }
    // He walks on to this side; whether something stops him within two steps, and he leans on it.
    static bool LeansOn(Step side, Vector2& place) {
        // Two steps are one unit, walked in parts of 0.1. With a stop after 0.35 he gets three
        // parts on, place ends there and the result is true. False means that he is stopped at
        // once, and so stands where the step itself is looked at anyway, or that nothing stops
        // him.
        constexpr int Parts = 10;
        const Vector2 part = side.Place() * 2 * (1.0f / Parts);
        for (int i = 0; i < Parts; ++i, place += part)
            if (!IsWayFree(place, place + part)) return i > 0;
        return false;
    }
    // Everywhere at once, as long as nothing fades for him; then he goes to where he was hidden.
    Places FindHidden(const Steps& reached, const Rect& area) {
        // The quick look at 8 pixels per unit is coarse, so it already suspects a step below 0.4;
        // IsHiddenAt then decides with 0.3, at 16 pixels and with the hero there.
        constexpr float Least = 0.3f;
        std::vector<std::pair<Step, Vector2>> suspects;
        // What stops him above hides nobody.
        for (const Step side : {Step{0, 0}, Step{1, 0}, Step{-1, 0}, Step{0, -1}})
            for (const int row : {0, 2}) {  // the figures must not hide each other
                Places places;
                // Even columns are one unit apart and the rows of one round two units, more than a
                // figure's 0.7 by 1.7. The mask works below zero too: -2 & 3 is 2, -4 & 3 is 0.
                for (const Step step : reached)
                    if (Vector2 place = step.Place();
                        step.X % 2 == 0 && (step.Y & 3) == row && (side == Step{0, 0} || LeansOn(side, place)))
                        places[step] = place;
                for (const auto& [step, seen] : ShareSeen(places, area, 8))
                    if (seen < Least + 0.1f) suspects.emplace_back(step, places[step]);
            }
        // A step suspected from several sides is kept once, under its grid step even if he leant
        // away from it, because ExpectNone looks for neighbours on the grid.
        Places hidden;
        for (const auto& [step, place] : suspects)
            if (IsHiddenAt(place, Least)) hidden[step] = place;
        return hidden;
    }
    bool IsHiddenAt(Vector2 place, float least) {
        // He has to be there himself, with time passing, before anything fades for him. The
        // picture is two units wide and high from his feet up, enough for the figure's 1.7.
        Hero().SetPosition(place);
        Frames(1);
        Pass(0.5);
        return ShareSeen({{Step{}, place}}, {place.X - 1, place.Y, 2, 2}, 16).at(Step{}) < least;
    }

    // --- what lies over him ---
    // Whoever holds the phone this way.
    void HoldPhone(Engine::DeviceOrientation side) {
        Engine::Screen::SetAllowedSides({});
        Engine::Screen::Simulate(Engine::Screen::Device{.Held = side});
        Pass(1);
        const auto chat = Services::Instance->UIManager()->ChatView;
        if (side != Engine::DeviceOrientation::Portrait && chat->Owner().IsActive()) chat->Close();  // it stays from upright
    }
    Vector2 OnScreen(Vector2 place) {
        const auto cameras = CameraStuff::CameraController::Instance;
        Hero().SetPosition(place);
        // Without this the view might glide over from his last place, and the point would be
        // measured on the way.
        cameras->VirtualCamera()->ForgetPrevious();
        Frames(1);
        return cameras->RealCamera()->WorldToScreen(place);
    }
    // Measures one place for each column and one for each row instead of every step, which holds
    // as long as the view's move across depends on X alone and its move up on Y alone. Ten columns
    // and eight rows need 18 frames, not 80.
    Places FindBelowSigns(const Steps& reached) {
        // The view moves to the side and upwards for itself.
        std::map<int, float> across, up;
        for (const Step step : reached) {
            if (step.X % 2 != 0 || step.Y % 2 != 0) continue;
            if (!across.contains(step.X)) across[step.X] = OnScreen(step.Place()).X;
            if (!up.contains(step.Y)) up[step.Y] = OnScreen(step.Place()).Y;
        }
        std::vector<Rect> signs;
        Engine::UiWalk::Visit([&](Engine::Graphic& graphic, const Engine::UiContext& context) {
            const bool isSeen = dynamic_cast<Engine::Image*>(&graphic) || dynamic_cast<Engine::RawImage*>(&graphic) ||
                dynamic_cast<Engine::UiText*>(&graphic);
            if (isSeen && context.Alpha * graphic.Alpha() >= 0.5f && graphic.Owner().FindAbove<UI::HUD>())
                signs.push_back(Engine::RectTransform::Of(graphic.Owner())->WorldBounds());
        });
        const auto eye = CameraStuff::CameraController::Instance->RealCamera();
        // Pixels per unit of the world: a screen 1080 high at an orthographic size of 5 shows ten
        // units and gives 108.
        const float pixels = static_cast<float>(eye->PixelHeight()) / (2 * eye->OrthographicSize());
        Places hidden;
        for (const Step step : reached) {
            if (step.X % 2 != 0 || step.Y % 2 != 0) continue;
            const auto isBelowSign = [&](Vector2 part) {
                const Vector2 at = Vector2{across[step.X], up[step.Y]} + part * pixels;
                return std::ranges::any_of(signs, [&](const Rect& sign) { return sign.Contains(at); });
            };
            // Two points at the feet, one in the middle, two at the head. Each must lie below some
            // sign, not necessarily the same one.
            const auto parts = {Vector2{-0.2f, 0.1f}, {0.2f, 0.1f}, {0, 0.8f}, {-0.2f, 1.6f}, {0.2f, 1.6f}};
            if (std::ranges::all_of(parts, isBelowSign)) hidden[step] = step.Place();
        }
        return hidden;
    }

    // Every second step was looked at. Single places may stay.
    void ExpectNone(const Places& hidden, const char* what) {
        std::string list;
        int count = 0;
        // Neighbours are looked for two steps away, since odd steps were left out: {4, 6} counts
        // if, for example, {6, 6} is hidden as well.
        for (const auto& [step, place] : hidden)
            if (std::ranges::any_of(Sides, [&](const Step side) { return hidden.contains(step + side + side); })) {
                ++count;
                list += Engine::Format(" {0},{1}", place.X, place.Y);
                if (SavesPictures()) {
                    OnScreen(place);
                    Seconds(0.5);
                    SavePicture(Engine::Format("{0} {1},{2}", what, place.X, place.Y));
                }
            }
        EXPECT_EQ(count, 0) << what << ":" << list;
    }
    void ExpectNoneBelowSigns(const Steps& reached) {
        using ::UI::SettingsView;
        for (const float zoom : {SettingsView::MinCameraZoomOffset, SettingsView::MaxCameraZoomOffset}) {
            SettingsView::SetCameraZoomOffset(zoom);
            HoldPhone(Engine::DeviceOrientation::LandscapeLeft);
            ExpectNone(FindBelowSigns(reached), "below a sign, lying");
            HoldPhone(Engine::DeviceOrientation::Portrait);
            ExpectNone(FindBelowSigns(reached), "below a sign, upright");
        }
    }
};

TEST_F(SightTests, InEachPlaceAndHouseOfTheValley) {
    Enter();
    struct Place {
        std::string Name;
        Rect Area;
        bool IsHouse;
    };
    std::vector<Place> places;
    const Vector2 size{44, 32};  // of a place
    for (const auto& area : World::Area::Areas()) {
        const auto place = area->Owner().Parent();
        const bool isHouse = place->Parent()->Name() == "Rooms";
        const Vector2 middle = place->Position();
        const Rect whole{middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y};
        places.push_back({place->Name(), isHouse ? area->Owner().Get<Engine::Collider>()->Bounds() : whole, isHouse});
    }
    const auto isInWorld = [&](Vector2 place) {
        return std::ranges::any_of(places, [&](const Place& one) { return one.Area.Contains(place); });
    };
    ASSERT_GE(places.size(), 20u);
    for (const auto& [name, area, isHouse] : places) {
        SCOPED_TRACE(name);
        Hero().SetPosition(area.Center());
        Seconds(0.6);
        // At most ten seconds of game time. The hero must have been moved first, as scenery is
        // streamed in around him.
        for (int i = 0; i < 100 && World::DecorationGridStreamer::IsBusy(); ++i) Pass(0.1);  // its scenery comes
        SendEverybodyAway();
        const Steps reached = Reach(area, area.Center(), isInWorld);
        // A start that is walled in would find nothing hidden and pass. 400 steps make 100 square
        // units.
        EXPECT_GT(reached.size(), 400u);
        ExpectNone(FindHidden(reached, area), "hidden");
        if (isHouse) ExpectNoneBelowSigns(reached);  // outside he is always in the middle
    }
}

class SightBelowTests : public SightTests, public testing::WithParamInterface<const char*> {};

TEST_P(SightBelowTests, InEachRoom) {
    using enum World::Dungeons::DungeonRoomType;
    Enter();
    const auto biome = Engine::LoadAsset<World::Dungeons::DungeonBiome>(std::string("dungeons/biomes/") + GetParam());
    DungeonManager& dungeons = *DungeonManager::Instance;
    dungeons.EnterDungeon();
    for (const auto kind : {Normal, Treasure, Boss, Safe})
        for (const std::string& scene : biome->ScenesOf(kind)) {
            SCOPED_TRACE(scene);
            for (int i = 0; i < 200 && DungeonManager::IsLoadingOrUnloadingDungeon(); ++i) Pass(0.25);
            dungeons.LoadDungeon(3, scene);
            for (int i = 0; i < 200 && DungeonManager::IsLoadingOrUnloadingDungeon(); ++i) Pass(0.25);
            ASSERT_TRUE(DungeonManager::IsInDungeon());
            Services::Instance->UIManager()->DungeonLootPopup->Close();
            SendEverybodyAway();
            // At worst all comes that may come.
            const auto& room = dungeons.CurrentDungeon->Owner();
            for (const auto& piece : room.Children())
                if (piece->Name().starts_with("Piece ")) piece->SetActive(true);
            // The pieces just turned on get their frames before Reach casts against them.
            Frames(2);
            const Rect area = room.ChildByName("Place")->Get<Engine::Collider>()->Bounds();
            // Nothing beyond the room counts as world here, so the first free step out of its
            // bounds is a failure. He starts wherever loading has put him.
            const Steps reached = Reach(area, Hero().Position(), [](Vector2) { return false; });
            EXPECT_GT(reached.size(), 400u);
            ExpectNone(FindHidden(reached, area), "hidden");
            ExpectNoneBelowSigns(reached);
        }
}
INSTANTIATE_TEST_SUITE_P(
    Of, SightBelowTests, testing::Values("Cellars", "NightBelow"), [](const auto& biome) { return std::string(biome.param); });
