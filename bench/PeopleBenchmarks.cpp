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
#include "game/presentation/HumanoidPuppetController.h"
#include "game/util/AnimatorStrings.h"

#include <benchmark/benchmark.h>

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

struct Crowd {
    std::vector<Ref<::Character::HumanoidPuppetController>> People;
    std::vector<Ref<SpriteRenderer>> Pictures;  // that are seen

    explicit Crowd(int count) {
        StartQuietly();
        const auto person = LoadAsset<Template>("characters/Person");
        const char* looks[] = {"Agnes", "Bertram", "Ludwig", "Darmin", "Huur", "Tamsin"};
        for (int i = 0; i < count; ++i) {
            const Vector3 place{static_cast<float>(i % 10) * 2, static_cast<float>(i / 10) * 2};
            const auto puppet = Instantiate(person, place)->Get<::Character::HumanoidPuppetController>();
            const auto look = LoadAsset<::Character::CharacterAppearanceDataObject>(std::string("characters/people/") + looks[i % 6]);
            puppet->LoadCharacterAppearanceData(look->_characterAppearanceData);
            People.push_back(puppet);
        }
        for (int i = 0; i < 400; ++i) Loop::RunFrame();
        for (const auto& puppet : People) {
            puppet->FrontAnimator()->SetFloat(::Util::AnimatorStrings::MovementSpeed, 1.5f);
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
    state.counters["pictures"] = static_cast<double>(crowd.Pictures.size());
}
BENCHMARK(WalkingPeople)->Arg(50)->Arg(200)->Unit(benchmark::kMicrosecond);

void SamePicturesMovedByHand(benchmark::State& state) {
    std::vector<Asset<Sprite>> pictures;
    std::vector<Vector3> places;
    {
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
        for (const auto& sprite : sprites) sprite->SetPosition(sprite->Position() + Vector3{step, step});
        step = -step;
        Loop::RunFrame();
        list.Clear();
        SceneView::Draw(list, Area, LayerMask::Everything());
    }
    sprites.clear();
    StopEngine();
}
BENCHMARK(SamePicturesMovedByHand)->Arg(50)->Unit(benchmark::kMicrosecond);

}
