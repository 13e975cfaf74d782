/*
 * Asks the game's tables about the members of their enumerations and fails where a row, a text or
 * a picture is missing. A test hands Ask an enumeration and some functions; Ask goes through the
 * members, and AskOne puts a single question and judges the answer by its type. An error thrown by
 * a table becomes a failure that names the member, and the asking goes on, so one run can show
 * several gaps. One test stands apart: it compares the experience in the backend's season file
 * with the levels of the game.
 */
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/store/Value.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterStats.h"
#include "game/character/CharacterTables.h"
#include "game/character/Gender.h"
#include "game/character/Lineage.h"
#include "game/character/MovementSpeed.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/dungeons/DungeonModifierExtensions.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/items/TypeTables.h"
#include "game/util/SpriteReferences.h"
#include "tests/fixture/GameTest.h"

#include <fstream>

using namespace Character;

// A new member of an enumeration needs its row in each table that is asked here; a forgotten one would show in the middle of the game.
class TableTests : public GameTest {
protected:
    TableTests() { Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Signs")); }

    // Questions that have an answer for each member but None.
    template <class E, class... Questions>
    static void Ask(Questions... questions) {
        // The member named None is passed over, as many tables have nothing to say about it. The
        // others get all questions in the order in which they were handed over.
        for (const E member : Engine::EnumValues<E>())
            if (Engine::EnumName(member) != "None") (AskOne(member, questions), ...);
    }

private:
    template <class E, class Question>
    static void AskOne(E member, Question question) {
        const std::string name = Engine::EnumTypeOf<E>().FullName() + "." + Engine::EnumName(member);
        try {
            const auto answer = question(member);
            // The type of the answer decides what is checked. A text must not be empty nor still
            // contain "/Name/", so "" and "a/Name/b" both fail. Whatever has a Pointer() must
            // point to something. For any other type, such as a number, it is enough that the
            // table answers without an error.
            if constexpr (std::is_convertible_v<decltype(answer), std::string>) {
                EXPECT_NE(answer, "") << "no text for " << name;
                EXPECT_EQ(answer.find("/Name/"), std::string::npos) << "no text for " << name << ": " << answer;
            } else if constexpr (requires { static_cast<bool>(answer.Pointer()); }) EXPECT_TRUE(answer) << "no picture for " << name;
        } catch (const Engine::Error& error) {
            // Only the engine's own errors count as a missing row. The failure is noted without
            // leaving the loop, and the next question follows.
            ADD_FAILURE() << "no row for " << name << ": " << error.what();
        }
    }
};

TEST_F(TableTests, EveryStatHasItsRows) {
    using namespace CharacterStatExtensions;
    const CharacterStats stats;
    // GetLocalizedName has overloads, and the template can't tell which one is meant; the cast
    // picks the one that takes a stat alone. Stats that belong to a hand-held mechanic aren't
    // asked of CharacterStats: for them the last question simply answers 0.
    Ask<CharacterStat>(&GetValidRange, &GetDefaultValue, static_cast<std::string (*)(CharacterStat)>(&GetLocalizedName),
        [&](CharacterStat stat) { return GetHandHeldMechanicType(stat) == HandHeldMechanicType::None ? stats.GetValue(stat) : 0; });
}

// The town knows experience only.
TEST_F(TableTests, HealthInDuelsFollowsTheLevelsOfTheGame) {
    std::ifstream file(Engine::AssetStore::FindFile("backend/season.json"));
    const auto season = Engine::Value::FromJson(std::string(std::istreambuf_iterator<char>(file), {}));
    // Each row names a level and the experience that it takes in all. The row for level 5, say,
    // must hold exactly what GetCumulativeXpForLevel(5) gives, so whoever changes the game's curve
    // has to change the season file with it.
    for (const Engine::Value& step : *season.Find("HealthByLevel")->AsList())
        EXPECT_EQ(
            *step.Find("experience")->Integer(), Experience::GetCumulativeXpForLevel(static_cast<int>(*step.Find("level")->Integer())));
}

TEST_F(TableTests, EveryKindOfCharacterHasItsRows) {
    Ask<CharacterArchetype>(&CharacterArchetypeExtensions::GetLocalizedName, &CharacterArchetypeExtensions::GetDamageStat);
    // The sprite is asked for through a lambda, because GetLineageSprite belongs to an object and
    // can't be called with the lineage alone. Its answer is judged as a picture, the three before
    // it as texts.
    Ask<Lineage>(&LineageExtensionMethods::GetLocalizedName, &LineageExtensionMethods::GetLocalizedDescription,
        &LineageExtensionMethods::GetLocalizedEffectString,
        [](Lineage lineage) { return ::Util::SpriteReferences::Instance->GetLineageSprite(lineage); });
    Ask<CharacterLevelUpImprovement>(&CharacterLevelUpImprovementExtensionMethods::GetValue,
        &CharacterLevelUpImprovementExtensionMethods::GetMaxAmount, &CharacterLevelUpImprovementExtensionMethods::GetLocalizedDescription);
    Ask<MovementSpeed>(&MovementSpeedExtensions::GetForce, &MovementSpeedExtensions::GetVelocity);
}

TEST_F(TableTests, EveryKindOfItemHasItsRows) {
    Ask<Rarity>(&RarityExtensions::GetLocalizedName, &RarityExtensions::GetRarityOffset, &RarityExtensions::GetRarityColor);
    Ask<DamageType>(&DamageTypeExtensions::GetLocalizedName, &DamageTypeExtensions::GetResistanceStat, &DamageTypeExtensions::GetDamageStat,
        &DamageTypeExtensions::GetCharacterSoundType, &DamageTypeExtensions::GetSprite);
    // When a kind of weapon is added, each function named here needs an answer for it, not just
    // the name. The same goes for the mechanics below.
    Ask<HandHeldType>(&HandHeldTypeExtensions::GetLocalizedName, &HandHeldTypeExtensions::GetDamageType,
        &HandHeldTypeExtensions::GetAttackPercentageModifier, &HandHeldTypeExtensions::GetAbility, &HandHeldTypeExtensions::GetMechanicType,
        &HandHeldTypeExtensions::GetDefaultMass);
    Ask<HandHeldMechanicType>(&HandHeldMechanicTypeExtensions::GetLocalizedName, &HandHeldMechanicTypeExtensions::GetStatusEffectId,
        &HandHeldMechanicTypeExtensions::GetHandHeldType, &HandHeldMechanicTypeExtensions::GetDefaultBuildupAmount,
        &HandHeldMechanicTypeExtensions::GetSprite);
    // Only the number of slots is handed on, so it is the existence of the row that is asked for
    // and not which slots it names.
    Ask<EquipmentType>(
        &EquipmentTypeExtensions::GetLocalizedName,
        [](EquipmentType type) { return EquipmentTypeExtensions::GetValidItemSlots(type).size(); },
        &EquipmentTypeExtensions::GetTypeScalar);
    Ask<ItemType>(&ItemTypeExtensions::GetLocalizedName);
    Ask<ConsumableType>(&ConsumableTypeExtensions::GetStackSize, &ConsumableTypeExtensions::GetAnimationType);
}

TEST_F(TableTests, WhatDungeonsCanBeSetToHasItsRows) {
    namespace Upgrades = ::World::Dungeons::DungeonPermanentUpgradeExtensions;
    namespace Modifiers = ::World::Dungeons::DungeonModifierExtensions;
    // Functions can be handed over by their bare names only as long as they have no overloads;
    // otherwise they need a cast, as in EveryStatHasItsRows.
    Ask<::World::Dungeons::DungeonPermanentUpgrade>(
        &Upgrades::GetLocalizedName, &Upgrades::GetLocalizedDescription, &Upgrades::GetMaxLevel);
    Ask<::World::Dungeons::DungeonModifier>(&Modifiers::GetLocalizedName, &Modifiers::GetMaxLevel);
}
