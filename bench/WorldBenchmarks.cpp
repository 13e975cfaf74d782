// What the world costs while nobody looks closely: a frame with more and more people in it, a reset of all enemies, and the dearest frame
// of a run through scenery that comes and goes. Nothing is drawn. Run from the project's folder, since people are content.
#include "bench/GameRun.h"
#include "engine/Engine.h"
#include "engine/dialogue/DialogueScripts.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/SceneView.h"
#include "engine/object/Enum.h"
#include "engine/object/Format.h"
#include "engine/object/JobPool.h"
#include "engine/object/Loop.h"
#include "engine/object/Random.h"
#include "engine/object/Scene.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/NpcStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/Damage.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/DungeonManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/InstancePassive.h"
#include "game/util/Formulas.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NPCManager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <fstream>
#include <optional>
#include <thread>

using namespace Engine;
using Benchmarks::GameRun;

namespace {

// The valley as players know it, with so many more in it: ten around the player, the others anywhere.
class Valley {
public:
    Valley(const char* kind, int count, const std::string& skills = {}) {
        if (!skills.empty()) _run.Write("player/skills.yaml", skills);
        _run.Write(
            "bench/Idler.yaml", "template: characters/Villager\nNPC: {_name: Idler, _humanoidAppearanceData: characters/people/Bertram}\n");
        _run.Write("bench/Walker.yaml", R"(template: characters/Villager
NPC: {_name: Walker, _humanoidAppearanceData: characters/people/Agnes}
StateMachine: {_states: [{type: NPCPatrolState, _data: {patrolRoute: Round, movementSpeed: SlowWalk}}]}
children:
  Round: {PatrolRoute: {_newPatrolData: [{position: 0 0, waitMax: 1}, {position: 2 1, waitMax: 1}, {position: 2 -1, waitMax: 1}]}}
)");
        _run.OpenWorld();
        const Vector2 here = ::Services::Instance->Player->Owner().Position();
        RandomGenerator dice(1);
        for (int i = 0; i < count; ++i) {
            constexpr float OutOfSight = 30;
            Vector2 place = here + Vector2{dice.Range(-8.0f, 8.0f), dice.Range(-4.0f, 4.0f)};
            if (i >= 10) do
                    place = {dice.Range(-150.0f, 110.0f), dice.Range(-46.0f, 46.0f)};
                while (Vector2::Distance(place, here) < OutOfSight);
            Instantiate(LoadAsset<Template>(kind ? kind : i % 2 == 0 ? "bench/Idler" : "bench/Walker"), Vector3(place, 0));
        }
        for (int i = 0; i < 200; ++i) Frame();
    }
    void Frame() { _run.Frame(); }
    void Add(const std::string& text) {
        _run.Write("bench/More.yaml", text);
        Instantiate(LoadAsset<Template>("bench/More"));
        Frame();
    }
    // Until the player may choose his first blow.
    Ref<::Character::Enemy> FightRat() {
        const auto player = ::Services::Instance->Player;
        const auto rat =
            Instantiate(LoadAsset<Template>("enemies/Rat"), player->Owner().Position() + Vector3{2, 0})->Get<::Character::Enemy>();
        Frame();
        ::Battles::BattleController::PVEInstance->StartFight(player, rat);
        for (int i = 0; i < 400; ++i) Frame();
        return rat;
    }

private:
    GameRun _run;
};

// With 500 it takes less than 2 ms. Who is far away costs next to nothing.
void FrameOfTheWorld(benchmark::State& state) {
    Valley valley(nullptr, static_cast<int>(state.range(0)));
    for (auto _ : state) valley.Frame();
}
BENCHMARK(FrameOfTheWorld)->Arg(0)->Arg(10)->Arg(100)->Arg(500)->Arg(2000)->Iterations(500)->Unit(benchmark::kMicrosecond);

// At most one and a half times what it costs before.
void FrameOfAFight(benchmark::State& state) {
    Valley valley(nullptr, 0);
    valley.FightRat();
    for (auto _ : state) valley.Frame();
}
BENCHMARK(FrameOfAFight)->Iterations(500)->Unit(benchmark::kMicrosecond);

// With so many passives and effects around it: grows with their number, not faster.
void OneAttack(benchmark::State& state) {
    Valley valley(nullptr, 0);
    const auto rat = valley.FightRat();
    const auto player = ::Services::Instance->Player;
    int passives = 0;
    for (const auto& skill : ::Skills::SkillRepository::GetInstance()->Skills())
        if (passives < state.range(0) && dynamic_cast<const ::Skills::Passives::InstancePassive*>(skill.Get())) {
            player->ItemSkills[skill->SkillID()] = 1;
            ++passives;
        }
    player->CheckPassiveSkillInstances();
    for (int i = 0; i < state.range(0); ++i)
        rat->AddStatusEffect(MakeShared<::Battles::StatusEffects::NpcStatusEffects::AbyssalAegisStatusEffect>(rat, rat, 1'000'000));
    for (auto _ : state) {
        auto attack =
            ::Util::Formulas::GetAttackResult(player, rat, {.BaseDamage = 0, .DamageSourceType = ::Character::DamageSourceType::Direct});
        attack.damage = 0;
        rat->TakeDamage(::Character::Damage(attack, player, rat));
    }
}
BENCHMARK(OneAttack)->Arg(0)->Arg(10)->Arg(40)->Iterations(2000)->Unit(benchmark::kMicrosecond);

// Grows with their number, not with its square.
void ResetOfAllEnemies(benchmark::State& state) {
    Valley valley("enemies/Wolf", static_cast<int>(state.range(0)));
    for (auto _ : state) {
        ::Character::NPCManager::Instance->ResetEnemiesImmediately(false);
        state.PauseTiming();
        for (int i = 0; i < 10; ++i) valley.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(ResetOfAllEnemies)->Arg(100)->Arg(500)->Arg(2000)->Iterations(10)->Unit(benchmark::kMicrosecond);

// All stats of a player, gathered anew, who has learned so many skills of a game that has so many times the usual ones. With 120 they cost
// at most four times what they cost with 30, whatever the game has.
void GatherStats(benchmark::State& state) {
    std::ifstream file("content/player/skills.yaml");
    std::string skills(std::istreambuf_iterator<char>(file), {});
    const std::string list = skills.substr(skills.find("\n_skills:\n") + std::string_view("\n_skills:\n").size());
    for (int i = 1; i < state.range(1); ++i) skills += list;
    const Valley valley(nullptr, 0, skills);
    const auto player = ::Services::Instance->Player;
    for (const auto& skill : ::Skills::SkillRepository::GetInstance()->Skills())
        if (static_cast<int>(player->Skills.size()) < state.range(0)) player->Skills[skill->SkillID()] = 1;
    const auto stats = EnumValues<::Character::CharacterStat>();
    for (auto _ : state) {
        player->ClearAllCachedCharacterStatModifications();
        for (const auto stat : stats) benchmark::DoNotOptimize(player->GetCharacterStat(stat));
    }
}
BENCHMARK(GatherStats)->Args({30, 1})->Args({120, 1})->Args({120, 10})->Unit(benchmark::kMicrosecond);

// So many lines of talk, and whether the names in them are checked. Ten times as many take at most twelve times as long to read, and with all
// checks at most one and a half times as long as without.
void ReadTalks(benchmark::State& state) {
    const GameRun run(false);
    std::string script;
    for (int i = 0; i < state.range(0) / 10; ++i)
        script += Format(
            "node: Talk {0}\n<<declare $heard{0} = false>>\nThe {0}th stone says nothing.  #a{0}\n<<if has_item(6) and "
            "$heard{0}>>\n    You have {get_player_gold()} coins.  #b{0}\n    <<add_item 60>>\n-> Who are you?  #c{0}\n    "
            "Nobody.  #d{0}\n-> Leave  #e{0}\n<<jump Talk {0}>>\n",
            i);
    run.Write("talks/All.dialogue", script);
    run.Start();
    const auto actions = DialogueActions::Create();
    for (auto _ : state) {
        std::optional<ContentNames::Check> check;
        if (state.range(1) == 1) check.emplace();
        DialogueScripts scripts(actions);
        scripts.LoadAll("talks");
        if (check) check->Report();
    }
}
BENCHMARK(ReadTalks)->Args({1000, 0})->Args({10000, 0})->Args({10000, 1})->Unit(benchmark::kMillisecond);

// While so many conditional events wait for others: with 1,000 at most twice what it costs with 10.
void WriteVariable(benchmark::State& state) {
    Valley valley(nullptr, 0);
    std::string lamps = "children:\n";
    for (int i = 0; i < state.range(0); ++i) {
        const std::string number = std::to_string(i);
        lamps +=
            "  Lamp " + number + ":\n    ConditionalEvent: {_condition: {type: YarnBoolCondition, _variableName: $lamp" + number + "}}\n";
    }
    valley.Add(lamps);
    bool value = false;
    for (auto _ : state) ::Core::SaveManager::Instance->SetValue("$mine", value = !value);
}
BENCHMARK(WriteVariable)->Arg(10)->Arg(1000);

// By this thread: other programs don't count.
double SpentMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// Below the gate, alone (0) or with the whole valley above: that costs at most one and a half times as much. Once he sees the room, the
// dearest frame is at most 2 ms above the usual one.
void FrameOfADungeon(benchmark::State& state) {
    using ::World::Dungeons::DungeonManager;
    Valley valley(nullptr, 0);
    if (state.range(0) == 0)
        for (const auto& root : Scene::Active().Roots())
            for (const char* const name : {"Places", "Stories", "Rooms", "Doors", "Scenery", "Small Things", "Terrain"})
                if (root->Name() == name) root->Destroy();
    DungeonManager::Instance->EnterDungeon();
    constexpr std::size_t SplashFades = 50, Seen = 500;
    std::vector<double> costs;
    DrawList pictures;
    const auto frame = [&] {
        const double before = SpentMilliseconds();
        valley.Frame();
        const Vector2 here = ::Services::Instance->CurrentPlayer->Owner().Position();
        pictures.Clear();
        SceneView::Draw(pictures, {here.X - 11, here.Y - 5, 22, 10}, LayerMask::Everything());
        costs.push_back(SpentMilliseconds() - before);
    };
    while (DungeonManager::IsLoadingOrUnloadingDungeon()) frame();
    costs.erase(costs.begin(), costs.end() - SplashFades);
    while (costs.size() < Seen) frame();
    std::ranges::sort(costs);
    state.counters["usual_ms"] = costs[costs.size() / 2];
    state.counters["dearest_ms"] = costs.back();
    for (auto _ : state) frame();
}
BENCHMARK(FrameOfADungeon)->Arg(0)->Arg(1)->Iterations(500)->Unit(benchmark::kMicrosecond);

// Cells with so many things each, which the player runs through at 60 frames a second, with the threads that he has. Of the dearest frame
// and the usual one.
void RunThroughScenery(benchmark::State& state) {
    constexpr int Cells = 8;
    const int things = static_cast<int>(state.range(0));
    const GameRun run(false);
    std::string populated;
    for (int cell = 0; cell < Cells; ++cell) {
        std::string scene = "objects:\n";
        for (int i = 0; i < things; ++i)
            scene += Format("  - {name: Thing {0}, active: false, position: {1} {2}, SpriteRenderer: {_sprite: world/woods/thicket_{3}", i,
                         cell * 50 - 50 + i % 50, i / 50 % 50, i % 3 + 1) +
                "}, BoxCollider: {_size: 1 0.5}, children: {Top: {position: 0 1, SpriteRenderer: {_sprite: world/woods/thicket_1}}}}\n";
        run.Write(Format("scenes/cells/WorldCell_{0}_5.yaml", cell + 15), scene);
        populated += Format("{0}{1} 5", cell == 0 ? "" : ", ", cell + 15);
    }
    run.Write("bench/cells.yaml", "type: DecorationGridConfig\nPopulatedCells: [" + populated + "]\n");
    run.Write("scenes/Run.yaml",
        "objects:\n  Eye: {tag: MainCamera, position: -30 25 -10, Camera: }\n  Scenery: {DecorationGridStreamer: {_config: "
        "bench/cells}}\n");
    run.Start();
    JobPool::Start(2);
    SceneLoader::Load("Run");
    SceneLoader::FinishAll();
    const auto eye = Scene::Active().Roots().at(0);
    DrawList pictures;
    const auto frame = [&] {
        const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(16'667);
        const double before = SpentMilliseconds();
        Loop::RunFrame();
        pictures.Clear();
        SceneView::Draw(pictures, {eye->Position().X - 11, 20, 22, 10}, LayerMask::Everything());
        const double cost = SpentMilliseconds() - before;
        std::this_thread::sleep_until(end);
        return cost;
    };
    for (int i = 0; i < 200; ++i) frame();
    std::vector<double> costs;
    for (auto _ : state)
        for (float x = -30; x < 250; x += 0.2f) {  // twelve units a second
            eye->SetPosition({x, 25, -10});
            costs.push_back(frame());
        }
    std::ranges::sort(costs);
    state.counters["usual_ms"] = costs[costs.size() / 2];
    state.counters["dearest_ms"] = costs.back();
    JobPool::Stop();
}
BENCHMARK(RunThroughScenery)->Arg(100)->Arg(500)->Arg(2000)->Iterations(1)->Unit(benchmark::kMillisecond);

}
