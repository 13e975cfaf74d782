// What an enemy does in his turn, out of all that his skill set allows.
#include "tests/game/skills/SkillTest.h"

#include "engine/scene/AssetStore.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/world/characters/NPC.h"

#include <algorithm>

// Gives the wolf a skill set written as YAML, lets him take his turn and reads what he put into
// the fight's queue.
class NpcChoiceTests : public SkillTest {
protected:
    static Engine::Shared<Skills::Npc::NpcSkillSet> Read(const std::string& file) {
        return Engine::LoadAsset<Skills::Npc::NpcSkillSetScriptableObject>(file)->GetSkillSetCopy();
    }
    // Every set gets a file name of its own, so loading can't bring back an earlier one. Setup
    // must follow, as it prepares the new set for this wolf.
    void Teach(const std::string& set) {
        const std::string file = "test/Tricks" + std::to_string(++_files);
        AddContent(file + ".yaml", "type: Skills.Npc.NpcSkillSetScriptableObject\n_npcSkillSet: " + set + "\n");
        const auto wolf = Engine::RefCast<Character::NPC>(Wolf());
        wolf->SetSkillSet(Read(file));
        wolf->SkillSet()->Setup(wolf);
    }
    // In order of their names.
    std::string Choose(bool isCombo, int focus) {
        // Multiples of the interval serve as combo turns, and two turns later as a regular one.
        _turn += Battles::BattleTurnManager::ComboTurnInterval;  // none comes twice
        StartTurn(isCombo ? _turn : _turn + 2);
        // Set after the turn has started, so the choice is made with exactly this much.
        Wolf()->SetCharacterStat(Character::CharacterStat::Focus, static_cast<float>(focus));
        Fight->PerformOpponentTurn();
        std::vector<std::string> names;
        for (const auto& ability : Fight->AbilitiesQueue) names.push_back(Engine::EnumName(ability->SkillID()));
        // Sorted before RegularEmptyHand is shortened to "Blow", which is why "Evoke" stands in
        // front of the blows in the expected texts.
        std::ranges::sort(names);
        std::string all;
        for (const std::string& name : names) all += (all.empty() ? "" : " ") + (name == "RegularEmptyHand" ? "Blow" : name);
        return all;
    }

private:
    int _files = 0, _turn = 0;
};

TEST_F(NpcChoiceTests, FocusLimitsWeightsAndConditionsDecide) {
    constexpr bool Regular = false, Combo = true;
    const auto evoke = [](const std::string& more) {
        return "{_comboAbilities: [{_abilityData: {type: NpcPlayerAbilityData, _skillID: Evoke, _overrideFocusCost: true, _focusCost: "
               "30}, " +
            more + "}]}";
    };
    // So great a weight makes Evoke as good as certain whenever it is allowed, so the results
    // don't hang on chance.
    const std::string often = "_probability: 1000000";
    const auto wounded = often + ", _conditions: [{type: HealthCondition, _comparison: LessThan, _condition: 50, _isPercentage: true}]";
    // In a combo a blow costs 20 and Evoke 30. 45 pays for two blows, and 49 for Evoke with 19
    // left, too little for a blow. With 90, Evoke leaves 60 for three blows, and it isn't taken
    // twice. A _maxUses of 0 doesn't forbid it. The regular blow needs no focus.
    const struct {
        std::string Set;
        bool IsCombo;
        int Focus;
        const char* Chosen;
        float Health = 1;
        Skill Suffers = Skill::None;
    } cases[] = {
        {"{}", Combo, 45, "Blow Blow"},
        {"{}", Combo, 20, "Blow"},
        {"{}", Combo, 19, ""},
        {"{}", Regular, 0, "Blow"},
        {evoke(often), Combo, 49, "Evoke"},
        {evoke(often + ", _maxUses: 0"), Combo, 90, "Evoke Blow Blow Blow"},
        {evoke(often), Regular, 90, "Blow"},
        {evoke("_probability: 0"), Combo, 40, "Blow Blow"},
        {evoke(wounded), Combo, 40, "Blow Blow"},
        {evoke(wounded), Combo, 40, "Evoke", 0.4f},
        {evoke(often), Combo, 90, "Evoke", 1, Skill::Root},
        {"{}", Regular, 90, "", 1, Skill::Root},
        {evoke(often), Combo, 40, "Blow Blow", 1, Skill::Silence},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Set + " with " + std::to_string(c.Focus));
        Teach(c.Set);
        Wolf()->ClearAllSelfOwnedStatusEffects(true, false);
        Wolf()->SetHealth(static_cast<int>(c.Health * static_cast<float>(Wolf()->MaxHealth())));
        if (c.Suffers != Skill::None) Perform(Use(c.Suffers, Player));
        EXPECT_EQ(Choose(c.IsCombo, c.Focus), c.Chosen);
        // Blows from one case must not add up until the player dies in a later one.
        Player->SetHealth(Player->MaxHealth());
        ASSERT_TRUE(WaitForPlayersTurn());
    }

    // One use a fight, and the next fight begins anew.
    Teach(evoke(often));
    Wolf()->ClearAllSelfOwnedStatusEffects(true, false);
    // Both turns use the same set without a new Setup, so the single use is spent after the first.
    // 40 then goes into two blows.
    for (const char* chosen : {"Evoke", "Blow Blow"}) {
        EXPECT_EQ(Choose(Combo, 40), chosen);
        ASSERT_TRUE(WaitForPlayersTurn());
    }
    const auto wolf = Engine::RefCast<Character::NPC>(Wolf());
    wolf->SkillSet()->Setup(wolf);
    EXPECT_EQ(Choose(Combo, 40), "Evoke");
}

TEST_F(NpcChoiceTests, WhatOnlyPlayersHaveIsReportedWithItsPlace) {
    // The numbers are lines of the YAML below, whose first line is the one with "type:". Snowball
    // stands on its third and ConsumeConsumable on its fifth.
    ExpectError(":3: enemies can't have the passive Snowball");
    ExpectError(":5: enemies can't use ConsumeConsumable");
    AddContent("test/Wrong.yaml", R"(type: Skills.Npc.NpcSkillSetScriptableObject
_npcSkillSet:
  _passiveSkills: [{SkillID: Snowball, Level: 2}, {SkillID: Finisher, Level: 2}]
  _comboAbilities:
    - _abilityData: {type: NpcPlayerAbilityData, _skillID: ConsumeConsumable}
)");
    const auto set = Read("test/Wrong");
    EXPECT_EQ(set->PassiveSkills.back().Level, 2) << "the others hold";
}
