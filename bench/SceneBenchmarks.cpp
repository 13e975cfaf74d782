// Loading a scene of 5,000 objects beside parsing its file alone.
#include "engine/Engine.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentNode.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"

#include <benchmark/benchmark.h>

#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace Benchmarks {

// Has a field of each of several kinds, whole and broken numbers, text, a colour, a reference and
// a list, so that loading has to convert them all.
class Crate : public Engine::Component {
    int _gold = 0;
    float _weight = 1;
    std::string _label;
    Engine::Color _tint;
    Engine::Ref<Engine::Object> _lid;
    std::vector<int> _wares;

    REFLECTED
};

// Writes a scene file into a folder of its own and starts the engine on it. The destructor stops
// the engine before it deletes the folder.
class Village {
public:
    Village() {
        std::filesystem::create_directories(_folder / "scenes");
        Text = "objects:\n";
        // 50 rows of 50 crates with a lid each make 50 + 2,500 + 2,500 = 5,050 objects.
        for (int row = 0; row < 50; ++row) {
            Text += "  Row " + std::to_string(row) + ":\n    children:\n";
            for (int i = 0; i < 50; ++i) {
                const std::string number = std::to_string(i);
                // The spaces are part of the format: a crate stands at 6, its keys at 8 and the
                // fields of its component at 10. Crate 7 in row 3 gets the position "7 3". The
                // reference to the lid comes before the lid itself in the text.
                Text += "      Crate " + number + ":\n        position: " + number + " " + std::to_string(row) +
                    "\n        layer: Default\n        Crate:\n          _gold: " + number +
                    "\n          _weight: 2.5\n          _label: A crate of apples\n          _tint: \"#C04020\"\n          _lid: Lid\n" +
                    "          _wares: [1, 2, 3]\n        children:\n          Lid: {position: 0 0.5}\n";
            }
        }
        // The stream is a temporary, so the file is written and closed by the end of this line,
        // before the engine starts.
        std::ofstream(_folder / "scenes/Village.yaml") << Text;
        Engine::StartEngine({Engine::Display::None, _folder.string(), {_folder.string()}});
    }
    ~Village() {
        Engine::StopEngine();
        std::filesystem::remove_all(_folder);
    }

    std::string Text;

private:
    std::filesystem::path _folder = std::filesystem::temp_directory_path() / ("lodestar-bench-" + std::to_string(getpid()));
};

static void ParseSceneFile(benchmark::State& state) {
    const Village village;
    // Parses from memory, so no reading of the file is included.
    for (auto _ : state) benchmark::DoNotOptimize(Engine::ParseContent(village.Text, "Village.yaml"));
}
BENCHMARK(ParseSceneFile)->Unit(benchmark::kMillisecond);

static void LoadScene(benchmark::State& state) {
    const Village village;
    for (auto _ : state) {
        Engine::SceneLoader::Load("Village");
        // Load alone need not have finished the scene, so both calls belong to the time.
        Engine::SceneLoader::FinishAll();
        state.PauseTiming();
        // Untimed, and needed so that scenes don't pile up from one iteration to the next.
        Engine::Scene::CloseAll();
        state.ResumeTiming();
    }
}
BENCHMARK(LoadScene)->Unit(benchmark::kMillisecond);

static void CopyScene(benchmark::State& state) {
    const Village village;
    Engine::SceneLoader::Load("Village");
    Engine::SceneLoader::FinishAll();
    // Taken while the village is the active scene. Inside the loop the active one is the scene for
    // the copies.
    const auto rows = Engine::Scene::Active().Roots();
    for (auto _ : state) {
        // Made active before the copying, so that the copies gather there and can be closed
        // together without touching the originals.
        Engine::Scene::SetActive(*Engine::Scene::Add("Copies"));
        for (const auto& row : rows) Engine::Instantiate(*row);
        state.PauseTiming();
        Engine::Scene::Close(*Engine::Scene::Find("Copies"));
        state.ResumeTiming();
    }
}
BENCHMARK(CopyScene)->Unit(benchmark::kMillisecond);

}

// These names are also the keys that Village writes under each crate, so a field has to be renamed
// in both places.
REFLECT(Benchmarks::Crate, Engine::Component)
    FIELD(_gold)
    FIELD(_weight)
    FIELD(_label)
    FIELD(_tint)
    FIELD(_lid)
    FIELD(_wares)
END
