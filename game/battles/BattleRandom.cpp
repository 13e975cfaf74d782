/*
 * Lends the fight's random stream to the engine's global generator for a while. LoadBattleState
 * puts the global state aside and sets the fight's, and Restore keeps the advanced fight state and
 * puts the global one back. A counter tracks the nesting, so only the outermost pair swaps and
 * each load needs its Restore.
 */
#include "game/battles/BattleRandom.h"

#include "engine/object/Format.h"
#include "engine/object/Startup.h"
#include "game/core/Analytics.h"

namespace Battles {

using ::Util::Analytics;
using Engine::Random;
using Engine::RandomState;

static int battleSeed = 0;
static RandomState battleState, previousState;
static int counter = 0;

void BattleRandom::Init() {
    battleSeed = 0;
    battleState = previousState = {};
    counter = 0;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &BattleRandom::Init);

int BattleRandom::BattleSeed() { return battleSeed; }

void BattleRandom::SetSeed(int seed) {
    battleSeed = seed;
    // Belongs outside a Scope, since the outermost Restore overwrites this state with the
    // generator's.
    battleState = RandomState::FromSeed(seed);
    Analytics::LogToCrashlytics("Battle Seed set to " + std::to_string(seed));
}

void BattleRandom::LoadBattleState() {
    if (counter == 0) {
        previousState = Random::State();
        Random::SetState(battleState);
        Analytics::LogToCrashlytics("Battle Random State loaded with state: " + StateToString(battleState));
    }
    Analytics::LogToCrashlytics("Battle Random Counter increased to " + std::to_string(++counter));
}

void BattleRandom::Restore() {
    // Going from 2 to 1 swaps nothing, so the outer scope goes on drawing from the fight's stream.
    if (counter == 1) {
        battleState = Random::State();
        Random::SetState(previousState);
    }
    Analytics::LogToCrashlytics("Battle Random Counter decreased to " + std::to_string(--counter));
    if (counter >= 0) return;
    Analytics::LogErrorToCrashlytics("Battle Random Counter somehow less than 0! (More removals than additions!)");
    // Back at 0, the next load swaps the states again; at -1 it wouldn't.
    counter = 0;
}

std::string BattleRandom::StateToString(const RandomState& state) {
    return Engine::Format("{0} {1} {2} {3}", state.Words[0], state.Words[1], state.Words[2], state.Words[3]);
}

}
