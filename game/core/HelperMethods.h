#pragma once
#include "engine/routine/Task.h"

#include <string>
#include <utility>
#include <vector>

namespace Engine {
class Type;
}

namespace Util {

// Small rules and services that the whole game uses.
class HelperMethods {
public:
    // Draws exactly once, whatever the chance. With a name for the roll the makers can read how it went.
    static bool RollChance(float chance, const std::string& log = "");
    // That at least one of these happens.
    static float GetCumulativeProbability(const std::vector<float>& probabilities);
    static int GetHpPerLevel(int level);
    static float CalculateTotalLevelHpGain(int level);
    // "[Duelist] ", as it stands before a player's name.
    static std::string FormatTitleForDisplay(const std::string& title);
    static float InverseLerpUnclamped(float a, float b, float value);
    // "3 - 7", or one number when both are equal.
    static std::string GetRangeString(std::pair<int, int> range);
    // This installation's own id, made at the first question.
    static std::string GetDeviceId();
    static std::vector<const Engine::Type*> GetTypesEndingWith(const std::string& name);

    // Letting go of art that nothing shows: asked for now, done at a quieter moment.
    static void QueueUnloadUnusedAssets();
    static Engine::Task<> ConsumeUnloadUnusedAssets();
    static Engine::Task<> UnloadUnusedAssets();

    // Ends the process at once. Settings are on disk, but nothing is saved; callers do that first.
    static void ExitGame();
    static void Init();
};

}
