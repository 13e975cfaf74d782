// Ten thousand dungeon runs as a table: change content/dungeons/tables.yaml, play them again, and compare the two with diff.
#include "bench/dungeons/DungeonRuns.h"

#include "engine/Engine.h"
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/object/Log.h"
#include "engine/object/Loop.h"
#include "engine/object/Startup.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"
#include "game/core/DeploymentKeys.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sstream>

using namespace World::Dungeons;

static constexpr const char* Help = R"(Plays dungeon runs over the game's tables and prints how they went. Run it from the project's folder.
  --runs N            how many, else 10000
  --seed N            the first one's seed, else 1
  --upgrade NAME=N    the level of a permanent upgrade, such as MaxHealth=3; `--upgrade all` has bought everything
  --modifier NAME=N   the level of a difficulty setting, such as EnemyDamage=1
  --sets 205,206,207  item ids that he wears on the way down
)";

// The text is split at the first equals sign. A name that the enum doesn't know and a missing sign
// end in the same error, and a name given twice keeps the later level.
template <class Kind>
static void ReadLevel(const std::string& text, std::map<Kind, int>& levels) {
    const auto sign = text.find('=');
    const auto kind = Engine::ParseEnum<Kind>(text.substr(0, sign));
    if (sign == std::string::npos || !kind) throw Engine::ArgumentError(text + " is no NAME=LEVEL");
    levels[*kind] = std::atoi(text.c_str() + sign + 1);
}

// Options come in pairs of name and value, read from left to right, so later ones win: `--upgrade
// all --upgrade MaxHealth=0` buys everything except MaxHealth. A repeated --sets adds to the list
// instead.
static DungeonRuns::Options ReadOptions(int count, char** arguments) {
    DungeonRuns::Options options;
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (i + 1 >= count) throw Engine::ArgumentError(name + " needs a value");
        const std::string value = arguments[++i];
        // At least one run is played, also when the value is 0, negative or no number, which atoi
        // reads as 0.
        if (name == "--runs") options.Runs = std::max(std::atoi(value.c_str()), 1);
        else if (name == "--seed") options.FirstSeed = std::atoi(value.c_str());
        else if (name == "--upgrade" && value == "all") {
            // This counts through the enum's numbers from 1 to AbyssalWeapons, so an upgrade
            // placed after that one is left out until the bound is moved.
            for (int upgrade = 1; upgrade <= static_cast<int>(DungeonPermanentUpgrade::AbyssalWeapons); ++upgrade)
                options.Upgrades[static_cast<DungeonPermanentUpgrade>(upgrade)] =
                    DungeonPermanentUpgradeExtensions::GetMaxLevel(static_cast<DungeonPermanentUpgrade>(upgrade));
        } else if (name == "--upgrade") ReadLevel(value, options.Upgrades);
        else if (name == "--modifier") ReadLevel(value, options.Modifiers);
        else if (name == "--sets") {
            std::istringstream ids(value);
            for (std::string id; std::getline(ids, id, ',');) options.Sets.push_back(std::atoi(id.c_str()));
        } else throw Engine::ArgumentError("there is no option " + name);
    }
    return options;
}

int main(int count, char** arguments) {
    // Help is answered before any folder is made or the engine starts. The exit code is 0 if the
    // text could be written, else 1.
    if (count == 2 && std::string(arguments[1]) == "--help") return std::fputs(Help, stdout) < 0;
    // The process id in the name gives runs that go on side by side a data folder each, apart from
    // a player's saves.
    const auto data = std::filesystem::temp_directory_path() / ("lodestar-runs-" + std::to_string(getpid()));
    int result = 0;
    try {
        const auto options = ReadOptions(count, arguments);
        std::filesystem::create_directories(data);
        Engine::Log::SetQuiet(true);
        // The built content is looked for beside the program itself, wherever it is called from.
        // The other two folders are relative, which is why the tool must start in the project's
        // folder.
        const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content";
        // The order of the folders matters, as the first that has a file gives it: the bench's own
        // files come before the game's, and those before built ones. Display::None also leaves the
        // worker threads off, which keeps runs repeatable.
        Engine::StartEngine({Engine::Display::None, data.string(), {"bench/dungeons", "content", built.string()}});
        Engine::Startup::Run(Engine::StartupWave::Resets);
        Core::DeploymentKeys::CreateMissing();
        // What the template makes is marked to outlive scene loads before EmptyWorld is loaded,
        // since the runs need it afterwards.
        Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/WholeRun"))->SurviveSceneLoads();
        Engine::SceneLoader::Load("EmptyWorld");
        Engine::SceneLoader::FinishAll();
        // A few frames pass so that work which waits for a frame can happen before the first run.
        for (int frame = 0; frame < 10; ++frame) Engine::Loop::RunFrame();
        {
            // The block ends the life of the runs, and of the references they hold to objects,
            // before the engine is taken down.
            DungeonRuns runs(options);
            runs.Play();
            std::fputs(runs.Report().c_str(), stdout);
        }
        Engine::StopEngine();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "dungeon_runs: %s\n", Engine::Describe(error).c_str());
        result = 1;
    }
    std::error_code ignored;
    // The folder goes after failures too. The error code keeps a failed removal from throwing
    // here, outside the try, and the result stays as it was.
    std::filesystem::remove_all(data, ignored);
    return result;
}
