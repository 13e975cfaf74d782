#pragma once
#include "engine/object/Vector.h"

#include <string>
#include <utility>
#include <vector>

namespace Battles::StatusEffects {
enum class StatusEffectId;
}

// The fixed rules that describe characters as kinds. A value outside a table raises an out-of-range error.
namespace Character {

enum class CharacterArchetype;
enum class CharacterLevelUpImprovement;
enum class CharacterStat;
enum class Gender;
enum class Lineage;
enum class MovementSpeed;
struct CharacterStatModification;

namespace CharacterArchetypeExtensions {
std::string GetLocalizedName(CharacterArchetype characterArchetype);
// The stat with which an attacker hurts this kind more.
CharacterStat GetDamageStat(CharacterArchetype characterArchetype);
void AddCharacterStatModifications(
    CharacterArchetype characterArchetype, CharacterStat stat, std::vector<CharacterStatModification>& modifications);
bool IsImmuneTo(CharacterArchetype characterArchetype, ::Battles::StatusEffects::StatusEffectId statusEffectId);
}

namespace LineageExtensionMethods {
std::string GetLocalizedName(Lineage lineage);
std::string GetLocalizedDescription(Lineage lineage);
std::string GetLocalizedEffectString(Lineage lineage);
float GetEffectValue(Lineage lineage);
void AddLineageCharacterStatModifiers(Lineage lineage, CharacterStat stat, std::vector<CharacterStatModification>& modifications);
}

namespace CharacterLevelUpImprovementExtensionMethods {
float GetValue(CharacterLevelUpImprovement characterLevelUpImprovement);
int GetMaxAmount(CharacterLevelUpImprovement characterLevelUpImprovement);  // how often it can be chosen
bool IsPercent(CharacterLevelUpImprovement characterLevelUpImprovement);
std::string GetLocalizedTitle(CharacterLevelUpImprovement characterLevelUpImprovement, bool withValue);
std::string GetLocalizedDescription(CharacterLevelUpImprovement characterLevelUpImprovement);
}

namespace GenderExtensions {
std::string GetLocalizedString(Gender gender);
}

namespace MovementSpeedExtensions {
inline constexpr float ForceToVelocityMultiplier = 1.0f / 7000;
Engine::Vector2 GetForce(MovementSpeed movementSpeed);
Engine::Vector2 GetVelocity(MovementSpeed movementSpeed);
float TranslateForceToVelocity(float force);
}

// Totals of experience and the levels they make. Level 0 exists.
class Experience {
public:
    static constexpr int LevelCostPastTableBase = 750000, LevelCostPastTableGrowth = 250000;
    static constexpr int MaxTotalExperience = 1073741823;

    static int GetMaxLevel();
    static int GetLevelFromTotalExperience(int total, bool canGoPastMaxLevel);
    // The total at which a level begins; the largest int for one that nobody reaches.
    static int GetCumulativeXpForLevel(int level);
    static std::pair<int, int> GetLevelTotalExperienceRange(int level);
    static int GetLevelMaxExperience(int level);
    // What was gained within the current level.
    static int TranslateTotalExperienceToLevelExperience(int total, bool canGoPastMaxLevel);
    static int GetTotalSkillPointsFromLevel(int level) { return level * 4; }
};

}
