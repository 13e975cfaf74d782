/*
 * Checks the lookup tables behind characters against numbers worked out by hand: experience
 * borders, stat changes by archetype and lineage, level-up texts and voices. The experience test
 * needs no fixture, while the others run on GameTest and read localized texts and a voice asset.
 * The stat methods append to a list that the caller owns, so one list can gather the answers of
 * several calls.
 */
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/scene/AssetStore.h"
#include "engine/sound/SoundEvent.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/CharacterTables.h"
#include "game/character/Gender.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/Lineage.h"
#include "tests/fixture/GameTest.h"

using namespace Character;

TEST(CharacterTables, ExperienceAtEveryBorder) {
    const struct {
        int Total;
        // Lets the level rise beyond 50. Level 50 begins at 5209932 and takes 750000 more, so a
        // total of 5959932 is level 51 with it and still 50 without.
        bool Past;
        int Level;
    } cases[] = {{0, false, 0}, {24, false, 0}, {25, false, 1}, {5209931, true, 49}, {5209932, false, 50}, {5209932, true, 50},
        {5959931, true, 50}, {5959932, true, 51}, {5959932, false, 50}, {6959932, true, 52}};
    for (const auto& [total, past, level] : cases) EXPECT_EQ(Experience::GetLevelFromTotalExperience(total, past), level) << total;
    // Walks the borders below the maximum total: the start of a level already belongs to it, and
    // one point less still belongs to the level before.
    for (int level = 1; Experience::GetCumulativeXpForLevel(level) < Experience::MaxTotalExperience; ++level) {
        const int start = Experience::GetCumulativeXpForLevel(level);
        ASSERT_EQ(Experience::GetLevelFromTotalExperience(start, true), level);
        ASSERT_EQ(Experience::GetLevelFromTotalExperience(start - 1, true), level - 1);
    }
    // A level far too high stops at the largest int instead of wrapping round, and a negative one
    // costs nothing.
    EXPECT_EQ(Experience::GetCumulativeXpForLevel(2147483647), 2147483647);
    EXPECT_EQ(Experience::GetCumulativeXpForLevel(-3), 0);
    EXPECT_EQ(Experience::GetLevelMaxExperience(50), 750000);
    // Level 1 begins at 25, which leaves 5 of the 30 points.
    EXPECT_EQ(Experience::TranslateTotalExperienceToLevelExperience(30, false), 5);
}

class CharacterTableTests : public GameTest {};

TEST_F(CharacterTableTests, KindsAndLineages) {
    std::vector<CharacterStatModification> modifications;
    CharacterArchetypeExtensions::AddCharacterStatModifications(CharacterArchetype::Spectre, CharacterStat::DarkResistance, modifications);
    CharacterArchetypeExtensions::AddCharacterStatModifications(CharacterArchetype::Spectre, CharacterStat::HolyResistance, modifications);
    LineageExtensionMethods::AddLineageCharacterStatModifiers(Lineage::Magistrav, CharacterStat::HolyDamage, modifications);
    // Three calls but two entries: a stat that a kind or lineage doesn't touch adds nothing to the
    // list, not even a zero.
    ASSERT_EQ(modifications.size(), 2u);
    EXPECT_EQ(modifications[0].Value, 0.5f);
    EXPECT_EQ(modifications[1].Value, 0.05f);
    EXPECT_EQ(LineageExtensionMethods::GetLocalizedEffectString(Lineage::Radevizoz), "+8% gold from enemies");
    EXPECT_EQ(LineageExtensionMethods::GetLocalizedEffectString(Lineage::Leontari), "No gift but the name");
    EXPECT_EQ(CharacterLevelUpImprovementExtensionMethods::GetLocalizedTitle(CharacterLevelUpImprovement::PrimaryCurrencyDrop, true),
        "+10% Gold Drops");
    EXPECT_EQ(
        CharacterLevelUpImprovementExtensionMethods::GetLocalizedTitle(CharacterLevelUpImprovement::MaxHealth, true), "+20 Max Health");
    EXPECT_THROW(CharacterLevelUpImprovementExtensionMethods::GetValue(CharacterLevelUpImprovement::None), Engine::OutOfRangeError);
}

TEST_F(CharacterTableTests, PeopleHaveAVoiceForEveryOccasion) {
    const auto people = Engine::LoadAsset<GenderedCharacterSounds>("characters/voices/People");
    const auto sounds = [&](Gender gender, CharacterSoundType type) {
        std::vector<Engine::Asset<Engine::SoundEvent>> events;
        people->GetSoundEvent(gender, type, events);
        return events;
    };
    // Runs over the enum itself, so a new sound type without a male voice fails here.
    for (const auto type : Engine::EnumValues<CharacterSoundType>())
        if (type != CharacterSoundType::None) EXPECT_FALSE(sounds(Gender::Male, type).empty()) << Engine::EnumName(type);
    EXPECT_NE(sounds(Gender::Female, CharacterSoundType::Death), sounds(Gender::Male, CharacterSoundType::Death));
    // Where she has no sound of her own she gets his list, which is why his has to be complete.
    EXPECT_EQ(sounds(Gender::Female, CharacterSoundType::TakeFlight), sounds(Gender::Male, CharacterSoundType::TakeFlight))
        << "hers are silent there";
}
