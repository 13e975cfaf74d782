#pragma once
#include "engine/object/Reflected.h"

#include <functional>
#include <optional>
#include <string>

namespace Character {

enum class CharacterStat;

// The stored numbers of one character. What holds in play is the character's own answer, with everything that changes it.
class CharacterStats {
public:
    // Buildups are no stored numbers and raise an error.
    float GetValue(CharacterStat stat) const;
    // Whole numbers are rounded, half to even; health and focus stay below their maxima, for which the getter is asked if there is one.
    void SetValue(CharacterStat stat, float value, const std::function<float(CharacterStat)>& getCharacterStat = {});
    // Money, experience, health and the like, to the last one: a float has no room for large purses.
    static bool IsWhole(CharacterStat stat);
    int GetWholeValue(CharacterStat stat) const;
    void SetWholeValue(CharacterStat stat, int value, const std::function<float(CharacterStat)>& getCharacterStat = {});

    void ResetToDefault(CharacterStat stat);
    void ResetAllToDefault();

    // How a number of the player's works, for the character screen; none when the texts say nothing about it.
    static std::optional<std::string> GetArmorDescription(int armor);
    static std::optional<std::string> GetBlockDescription(float blockChance);
    static std::optional<std::string> GetDodgeDescription(float dodgeChance);
    static std::optional<std::string> GetCritChanceDescription(float critChance);
    static std::optional<std::string> GetDodgeModifierBasedOnBlockChanceDescription(float blockChance);

private:
    friend struct StoredStat;

    int _health = 100, _maxHealth = 100, _focus = 60, _maxFocus = 60, _focusRegen = 0, _reservedFocus = 0, _experience = 20;
    float _experienceBonus = 0;
    int _primaryCurrency = 20, _premiumCurrency = 0, _bloodStone = 0, _essence = 0;
    float _goldBonus = 0, _critChance = 0.1f, _critDamage = 0.5f, _dodgeChance = 0.05f, _blockChanceModifier = 1, _weaponDamageModifier = 1,
          _armor = 0;
    float _slashingResistance = 0, _piercingResistance = 0, _bluntResistance = 0, _arcaneResistance = 0, _darkResistance = 0,
          _holyResistance = 0;
    float _slashingDamage = 0, _piercingDamage = 0, _bluntDamage = 0, _arcaneDamage = 0, _darkDamage = 0, _holyDamage = 0;
    float _humanoidDamage = 0, _spectreDamage = 0, _beastDamage = 0, _vampireDamage = 0;

    REFLECTED
};

}
