#pragma once

namespace Character {

// Every number that describes a character in play. The last six are the fills of its buildups.
enum class CharacterStat {
    None = 0, Health, MaxHealth, Focus, MaxFocus, ReservedFocus, CritChance = 7, Armor, SlashingResistance,
    PiercingResistance, BluntResistance, ArcaneResistance, DarkResistance, HolyResistance, DodgeChance, Experience,
    PrimaryCurrency, PremiumCurrency, FocusRegen, BloodStone, SlashingDamage, PiercingDamage, BluntDamage,
    ArcaneDamage, DarkDamage, HolyDamage, CritDamage, ExperienceBonus, GoldBonus, BlockChanceModifier,
    WeaponDamageModifier, HumanoidDamage, SpectreDamage, BeastDamage, VampireDamage, Essence, Bleed = 50, Stun,
    Penetrate, Poison, Rend, Weaken,
};

}
