/*
 * Drives the level-up popup and the skill trees through a running interface, then reads the
 * player's own counts and the state of the views to see whether they still agree. The fixture
 * starts a world and gives the player enough experience for two improvements, so the popup has
 * something to deal. Popup, player and cards are looked up again at each use, since a choice or a
 * reopening may change what is shown. Time passes only through the frame and second helpers, so
 * two calls in a row stand for two presses within one frame.
 */
#include "engine/object/Enum.h"
#include "engine/object/Random.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/PassiveSkill.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/PanelFitter.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/SkillsView.h"
#include "game/ui/menus/SkillsViewEntry.h"
#include "game/ui/menus/SkillsViewInspector.h"
#include "tests/game/ui/InterfaceTest.h"

#include <set>

class GrowthPageTests : public InterfaceTest {
protected:
    // The world has to run first, because Player() dereferences the current player without a
    // check.
    GrowthPageTests() {
        StartWorldWithInterface();
        SettleWorld();
        Player().SetXP(Character::Experience::GetCumulativeXpForLevel(2));
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static UI::LevelUpPopup& Popup() { return *Services::Instance->UIManager()->LevelUpPopup; }
    static auto Cards() { return Popup().Owner().FindAllBelow<UI::LevelUpPopupEntry>(true); }
    // Keeps the order of the cards, so comparing two results also compares their places.
    static std::vector<Character::CharacterLevelUpImprovement> Dealt() {
        std::vector<Character::CharacterLevelUpImprovement> dealt;
        for (const auto& card : Cards()) dealt.push_back(card->CharacterLevelUpImprovement());
        return dealt;
    }
};

TEST_F(GrowthPageTests, WhoHesitatesFindsTheSameCardsAgain) {
    Popup().Open();
    const auto first = Dealt();
    // The set drops duplicates, so three equal cards would give 1. It also rules out an empty
    // hand, with which the comparison below would pass for nothing.
    ASSERT_EQ(std::set(first.begin(), first.end()).size(), 3u) << "three different ones";
    Popup().Close();
    Popup().Open();
    EXPECT_EQ(Dealt(), first);
}

TEST_F(GrowthPageTests, TwoFingersTakeOneCardAndTheLastChoiceLeadsToTheSkills) {
    Popup().Open();
    Frames(2);
    Cards()[0]->OnClick();
    // No frame lies between the two clicks, so the second comes while the first choice is still
    // being carried out.
    Cards()[1]->OnClick();
    // Cancelling now must not close the popup either, as a choice is under way.
    Popup().Cancel();
    EXPECT_TRUE(Popup().Owner().IsActive());
    // Two improvements less one is 1; if both clicks had counted it would be 0.
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 1);
    // Gives the first choice time to play out, so that the next click falls on the cards of the
    // second level.
    Seconds(1.5);
    EXPECT_TRUE(Popup().Owner().IsActive()) << "the second level has its own cards";
    Cards()[1]->OnClick();
    Seconds(1.5);
    EXPECT_EQ(Player().UnspentLevelUpImprovements(), 0);
    EXPECT_FALSE(Popup().Owner().IsActive());
    EXPECT_TRUE(Services::Instance->UIManager()->AccessView<CharacterView>()->IsOpen());
}

// Then only health, damage and armour are left.
TEST_F(GrowthPageTests, WhoHasAllOfTheRestChoosesAmongTheThreeMainOnes) {
    using enum Character::CharacterLevelUpImprovement;
    const std::set<Character::CharacterLevelUpImprovement> main{MaxHealth, MaxDamage, Armor};
    // With these six at their maximum, a hand of three can only be made of the main ones.
    for (const auto kind : {PrimaryCurrencyDrop, ExperienceDrop, MaxFocus, DodgeChance, CritChance, FocusRegen})
        Player().LevelUpImprovements[kind] = Character::CharacterLevelUpImprovementExtensionMethods::GetMaxAmount(kind);
    Popup().Open();
    auto dealt = Dealt();
    // Compared as sets, because the order of the three is not fixed.
    EXPECT_EQ(std::set(dealt.begin(), dealt.end()), main);
    // One step below its maximum, this kind can be dealt again; the next opening has to take that
    // into account and not show the former hand.
    --Player().LevelUpImprovements[MaxFocus];
    Popup().Open();
    dealt = Dealt();
    EXPECT_EQ(dealt[1], MaxFocus);
    EXPECT_TRUE(main.contains(dealt[2]) && dealt[2] != dealt[0]);
}

// Whatever he touches on the four trees: each level has its point, its lock and, where it needs one, its instance.
TEST_F(GrowthPageTests, NoPointIsLostOrWon) {
    Player().SetXP(Character::Experience::GetCumulativeXpForLevel(20));
    // Taken once before the first move; whatever is learned, unlearned or reset, the sum must come
    // back to this number.
    const int total = Player().GetTotalSkillPoints();
    const auto menu = Services::Instance->UIManager()->AccessView<CharacterView>();
    menu->OpenSkillsTab();
    menu->Open();
    Frames(2);
    const auto question = Services::Instance->UIManager()->ConfirmPopup;
    const auto gloves = Player().AddItemToInventory(205, ItemSlotType::None);
    // A fixed seed makes each run play the same moves, so a failure can be repeated.
    Engine::RandomGenerator random(1);
    const auto page = Find<UI::SkillsView>();
    const auto entries = page->Owner().FindAllBelow<UI::SkillsViewEntry>(true);
    for (int move = 0; move < 600; ++move) {
        page->Inspect(entries[static_cast<std::size_t>(random.Range(0, static_cast<int>(entries.size())))]);
        const auto inspector = page->Inspector();
        // Out of a hundred: 45 learn, 15 learn what locks the skill, 35 unlearn, 3 change the
        // gloves, 1 resets the points, and 99 does nothing but check again.
        const int choice = random.Range(0, 100);
        if (choice < 45) inspector->LevelUpSkill();
        else if (choice < 60) {
            // Called twice without a frame between, so the second call meets whatever the first
            // has left.
            inspector->LevelUpSkillsLockingThisSkill();
            inspector->LevelUpSkillsLockingThisSkill();
        } else if (choice < 95) {
            inspector->LevelDownSkill();
            // An open question is answered before the next move, two times out of three with yes.
            if (question->IsShown()) question->FinishInput(random.Range(0, 3) > 0);
        } else if (choice < 98) {
            if (gloves->equippedInSlot == ItemSlotType::None) Player().EquipItem(gloves, ItemSlotType::Hands, false);
            else Player().UnequipItem(gloves, false, false);
        } else if (choice < 99) Player().ResetSkillPoints();

        ASSERT_EQ(Player().GetTotalSkillPoints(), total);
        ASSERT_GE(Player().GetAvailableSkillPoints(), 0);
        // A set, because one skill can stand in both maps and still counts as one instance.
        std::set<Skills::SkillID> instances;
        for (const auto* skills : {&Player().Skills, &Player().ItemSkills})
            for (const auto& [id, level] : *skills) {
                const auto skill = Skills::SkillRepository::GetInstance()->GetSkill(id);
                // An entry at level 0 must not stay behind. Unlock conditions bind only the skills
                // of the player's own map, not those that come from items.
                ASSERT_TRUE(level > 0 && level <= skill->MaxLevel() && (skills != &Player().Skills || skill->AreUnlockConditionsMet()))
                    << Engine::EnumName(id);
                const auto* passive = dynamic_cast<const Skills::Passives::PassiveSkill*>(skill.Get());
                if (passive && passive->NeedsInstance()) instances.insert(id);
            }
        ASSERT_EQ(Player().PassiveSkillInstances.size(), instances.size());
    }
}

TEST_F(GrowthPageTests, UprightTheTreeAndWhatItTellsTakeTurns) {
    Engine::Screen::SetOrientation(Engine::ScreenOrientation::Portrait);
    Engine::Screen::Simulate(Engine::Screen::Device{1080, 2400, {}, Engine::DeviceOrientation::Portrait});
    const auto menu = Services::Instance->UIManager()->AccessView<CharacterView>();
    menu->OpenSkillsTab();
    menu->Open();
    Frames(2);
    const auto page = Find<UI::SkillsView>();
    const auto panels = page->Owner().FindBelow<UI::Util::PanelFitter>()->Owner().Children();
    // Checks both panels together: the first child is the tree, the second the text, and upright
    // only one of them may show without a pad.
    const auto shows = [&](bool tree, bool text) { return panels.at(0)->IsActive() == tree && panels.at(1)->IsActive() == text; };
    EXPECT_TRUE(shows(true, false));
    panels.at(0)->FindBelow<UI::SkillsViewEntry>()->InspectSkill();
    Seconds(0.5);
    EXPECT_TRUE(shows(false, true));
    page->Inspector()->Close();
    Seconds(0.5);
    EXPECT_TRUE(shows(true, false));
    TakeGamepad();
    Frames(1);
    EXPECT_TRUE(shows(true, true)) << "a pad walks from skill to skill and reads on the way";
    page->ButtonForSubMenuPressed(Find<Engine::Button>("Magical"));
    EXPECT_TRUE(page->Owner().FindBelow<UI::SkillsViewEntry>()->Sprite()) << "it reads about the first one at once";
}

// Below the gate that is the first thing to do: one press opens the trees, A tells, and X learns.
TEST_F(GrowthPageTests, APadOpensEachTreeAtASkillThatCanBeLearned) {
    while (Player().UnspentLevelUpImprovements() > 0) Player().AddLevelUpImprovement(Character::CharacterLevelUpImprovement{1});
    // Starting from unlearned trees, the four extra points are enough to learn one skill in each
    // of the four trees below.
    Player().ResetSkillPoints();
    Player().AddExtraSkillPoints(4);
    TakeGamepad();
    Hold(Engine::PadControl::DPadUp);
    Frames(5);
    Hold(Engine::PadControl::DPadUp, 0);
    Frames(2);
    const auto page = Find<UI::SkillsView>();
    ASSERT_TRUE(page->Owner().IsActiveInHierarchy());
    Press(Engine::PadControl::A);
    for (int tree = 0; tree < 4; ++tree) {
        Seconds(0.5);
        // Read anew for each tree, so each press of X must cost exactly one point, whatever the
        // trees before have cost.
        const int points = Player().GetAvailableSkillPoints();
        Press(Engine::PadControl::X);
        EXPECT_EQ(Player().GetAvailableSkillPoints(), points - 1) << "tree " << tree;
        Press(Engine::PadControl::RightTrigger);
    }
}
