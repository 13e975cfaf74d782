/*
 * Goes through the whole skill table and checks rules that hold across skills, not the numbers of
 * single ones. The fixture starts a world first, because descriptions are worked out for a current
 * player, and then takes the list that the tests walk. They look at texts and pictures in each
 * language, at whether the locks between skills can be opened, and at which abilities use the
 * attack position.
 */
#include "engine/draw/Sprite.h"
#include "engine/object/Enum.h"
#include "engine/text/Localization.h"
#include "game/character/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "tests/game/WorldTest.h"

#include <set>

// All skills as designers made them.
class SkillTableTests : public WorldTest {
protected:
    SkillTableTests() {
        StartWorld(1, "  Fights: {template: templates/Fights}\n");
        Frames(1);
        All = Skills::SkillRepository::GetInstance()->Skills();
    }
    std::vector<Engine::Asset<Skills::Skill>> All;
};

TEST_F(SkillTableTests, EachHasNamePictureAndATextThatFollowsItsLevel) {
    EXPECT_GT(All.size(), 150u);
    const auto player = Character::Player::Current();
    for (const auto& language : Engine::Localization::Locales()) {
        Engine::Localization::Select(language.Code);
        for (const auto& skill : All) {
            const std::string id = Engine::EnumName(skill->SkillID());
            SCOPED_TRACE(id + " in " + language.Code);
            EXPECT_TRUE(Engine::Localization::TryGet("Game", "Skills/Name/" + id));
            // The first and the last level are enough to show whether the text follows its level.
            // Skills with a single level are left out of that comparison below, since both texts
            // are then the same.
            const std::string first = skill->GetDescription(player, 1), last = skill->GetDescription(player, skill->MaxLevel());
            EXPECT_FALSE(first.empty() || first.find("Skills/") != std::string::npos) << first;
            if (skill->MaxLevel() > 1 && skill->SkillID() != Skills::SkillID::Brewer) EXPECT_NE(first, last);
            // Ten is the length of "chance of ", so atoi starts at the digits and stops at the
            // first other character: "chance of 35%" gives 35.
            if (const auto chance = last.find("chance of "); chance != std::string::npos)
                EXPECT_LE(std::atoi(last.c_str() + chance + 10), 100) << last;
            if (skill->SkillID() > Skills::SkillID::RegularKatana) EXPECT_TRUE(skill->Icon());
            const auto* ability = dynamic_cast<const Skills::Abilities::Ability*>(skill.Get());
            const std::string inFight = ability ? ability->GetBattleDescription(player, 1) : "";
            if (skill->Icon())
                EXPECT_TRUE(inFight.find("Skills/") == std::string::npos && inFight.find('{') == std::string::npos) << inFight;
        }
    }
    // Select is static, so the last language of the loop would otherwise stay chosen after this
    // test.
    Engine::Localization::Select("en");
}

TEST_F(SkillTableTests, EverySkillCanBeReached) {
    std::set<Skills::SkillID> reached;
    // Repeats until a whole pass adds nothing, because a skill may stand in the list before those
    // that unlock it. Starting from All.size() lets the first pass run while reached is still
    // empty.
    for (std::size_t before = All.size(); before != reached.size();) {
        before = reached.size();
        for (const auto& skill : All) {
            // Counts locking skills at their highest level, the best a player can do. Two reached
            // ones with 3 and 5 levels give 8, which opens a lock of 8 but not of 9. Skills that
            // only unlock each other are never reached.
            int levels = 0;
            for (const auto locking : skill->LockingSkills())
                if (reached.contains(locking)) levels += Skills::SkillRepository::GetInstance()->GetSkill(locking)->MaxLevel();
            if (skill->LockingSkills().empty() || levels >= skill->RequiredLockingLevels()) reached.insert(skill->SkillID());
        }
    }
    for (const auto& skill : All) EXPECT_TRUE(reached.contains(skill->SkillID())) << Engine::EnumName(skill->SkillID());
}

// Who walks up first has no way left for a leap, nor a reason to throw.
TEST_F(SkillTableTests, OnlyPlainBlowsAndSmiteAreStruckFromNear) {
    for (const auto& skill : All)
        if (const auto* ability = dynamic_cast<const Skills::Abilities::Ability*>(skill.Get()))
            EXPECT_EQ(ability->UseAttackPosition(),
                skill->SkillID() == Skills::SkillID::Smite || dynamic_cast<const Skills::Abilities::RegularWeaponAttackAbility*>(ability))
                << Engine::EnumName(skill->SkillID());
}
