// People on the screen, dressed from head to foot, all walking: movement, sorting and listing, without the graphics card. Beside them stands
// what as many pictures cost as loose sprites that are moved by hand.
#include "engine/Engine.h"
#include "engine/animate/Animator.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Loop.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/util/AnimatorStrings.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <span>

using namespace Engine;

namespace {

constexpr Rect Area{-100, -100, 200, 200};

// Run from the project's folder, since people are content.
void StartQuietly() {
    EngineOptions options;
    options.Screen = Display::None;
    options.ContentFolders = {"content", "build/play/content"};
    StartEngine(options);
}

// The order counts: the engine starts, people are made and dressed, frames run, and only then are
// the pictures gathered. The destructor stops the engine, so whoever needs something for longer
// has to copy it out first.
struct Crowd {
    std::vector<Ref<::Character::HumanoidPuppetController>> People;
    std::vector<Ref<SpriteRenderer>> Pictures;  // that are seen

    explicit Crowd(int count) {
        StartQuietly();
        const auto person = LoadAsset<Template>("characters/Person");
        const char* looks[] = {"Agnes", "Bertram", "Ludwig", "Darmin", "Huur", "Tamsin"};
        for (int i = 0; i < count; ++i) {
            // Ten to a row, two units apart: number 23 stands at (6, 4). Even 200 people reach no
            // further than (18, 38), well within the area that is listed.
            const Vector3 place{static_cast<float>(i % 10) * 2, static_cast<float>(i / 10) * 2};
            const auto puppet = Instantiate(person, place)->Get<::Character::HumanoidPuppetController>();
            const auto look = LoadAsset<::Character::CharacterAppearanceDataObject>(std::string("characters/people/") + looks[i % 6]);
            puppet->LoadCharacterAppearanceData(look->_characterAppearanceData);
            People.push_back(puppet);
        }
        // What dressing and the first animation frames set off is over before the pictures are
        // gathered and anything is timed.
        for (int i = 0; i < 400; ++i) Loop::RunFrame();
        for (const auto& puppet : People) {
            // Walking is a matter of the animator here: nothing in these benchmarks changes a
            // person's place.
            puppet->FrontAnimator()->SetFloat(::Util::AnimatorStrings::MovementSpeed, 1.5f);
            // Renderers without a picture are left out, so the number reported and the sprites
            // moved by hand match what shows something.
            for (const auto& picture : puppet->Owner().FindAllBelow<SpriteRenderer>())
                if (picture->Picture()) Pictures.push_back(picture);
        }
    }
    ~Crowd() { StopEngine(); }
};

void WalkingPeople(benchmark::State& state) {
    const Crowd crowd(static_cast<int>(state.range(0)));
    DrawList list;
    for (auto _ : state) {
        Loop::RunFrame();
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
    }
    // Lets the time be divided by pictures and set beside SamePicturesMovedByHand, which takes its
    // sprites from the same list.
    state.counters["pictures"] = static_cast<double>(crowd.Pictures.size());
}
BENCHMARK(WalkingPeople)->Arg(50)->Arg(200)->Unit(benchmark::kMicrosecond);

// Out of the pool, with a weapon in each hand: by how much the dearest frame is longer than usual.
void ArmedOnesComeIntoView(benchmark::State& state) {
    const Crowd crowd(50);
    // A view of the first people in the crowd, valid as long as the vector isn't changed. With 20
    // newcomers the other 30 stay in view as the usual load.
    const std::span newcomers(crowd.People.data(), static_cast<std::size_t>(state.range(0)));
    // A copy, so the weapons set below don't get into the loaded asset that others share.
    auto look = LoadAsset<::Character::CharacterAppearanceDataObject>("characters/people/Ludwig")->_characterAppearanceData;
    look._leftHandHeldItemVisuals = LoadAsset<::ItemVisuals>("items/looks/shield_common");
    look._rightHandHeldItemVisuals = LoadAsset<::ItemVisuals>("items/looks/sword_common");
    // Times the work together with the frame after it, so that what the work only puts off until
    // that frame is counted too.
    const auto secondsOf = [](const auto& work) {
        const auto began = std::chrono::steady_clock::now();
        work();
        Loop::RunFrame();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count();
    };
    for (auto _ : state) {
        for (const auto& puppet : newcomers) {
            // Switched off and reset before the usual frames are measured, so these are frames
            // without the newcomers.
            puppet->Owner().SetActive(false);
            puppet->ResetPuppet();
        }
        std::vector<double> usual;
        for (int i = 0; i < 61; ++i) usual.push_back(secondsOf([] {}));
        // The median: of 61 times, 30 are no longer and 30 no shorter than the one at index 30. A
        // single slow frame can't shift it much.
        std::ranges::nth_element(usual, usual.begin() + 30);
        double dearest = secondsOf([&] {
            for (const auto& puppet : newcomers) {
                puppet->Owner().SetActive(true);
                puppet->LoadCharacterAppearanceData(look);
            }
        });
        // The costly frame may come later than the first, so the 60 that follow are looked at as
        // well.
        for (int i = 0; i < 60; ++i) dearest = std::max(dearest, secondsOf([] {}));
        // If a frame usually takes 2 ms and the dearest took 5, 3 ms are reported. The lower limit
        // of 0 prevents a negative time when no frame was longer than usual.
        state.SetIterationTime(std::max(dearest - usual[30], 0.0));
    }
}
// Each iteration runs 122 frames but reports one difference, hence the manual time and the fixed
// number of iterations.
BENCHMARK(ArmedOnesComeIntoView)->Arg(20)->UseManualTime()->Iterations(10)->Unit(benchmark::kMicrosecond);

void SamePicturesMovedByHand(benchmark::State& state) {
    std::vector<Asset<Sprite>> pictures;
    std::vector<Vector3> places;
    {
        // This crowd is only a source of pictures and places. Its engine stops at the closing
        // brace, before the next one starts; the Asset handles are kept beyond that.
        const Crowd crowd(static_cast<int>(state.range(0)));
        for (const auto& picture : crowd.Pictures) {
            pictures.push_back(picture->Picture());
            places.push_back(picture->Owner().Position());
        }
    }
    StartQuietly();
    std::vector<Ref<Object>> sprites;
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const auto sprite = Object::Create("Sprite")->Add<SpriteRenderer>();
        sprite->SetPicture(pictures[i]);
        sprite->Owner().SetPosition(places[i]);
        sprites.emplace_back(&sprite->Owner());
    }
    DrawList list;
    float step = 0.01f;
    for (auto _ : state) {
        // Timed on purpose, unlike the setup: it stands in for what animation does to the pictures
        // in WalkingPeople.
        for (const auto& sprite : sprites) sprite->SetPosition(sprite->Position() + Vector3{step, step});
        step = -step;
        Loop::RunFrame();
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
    }
    // The Refs are let go while the engine that owns their objects still runs.
    sprites.clear();
    StopEngine();
}
BENCHMARK(SamePicturesMovedByHand)->Arg(50)->Unit(benchmark::kMicrosecond);

}
