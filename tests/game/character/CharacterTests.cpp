/*
 * Tests a character's stats and the puppet that shows him. Stats are put together from a base
 * value and modifiers and then cached, so whoever changes a modifier has to clear the cache.
 * Direction, movement speed and disarmed hands belong to the character and are passed on to
 * whichever puppet he claims, while a puppet returned to the pool must forget its last owner. The
 * puppet tests therefore claim, release and claim again, with a few frames between so that the
 * return can take place.
 */
#include "engine/animate/Animator.h"
#include "engine/animate/PuppetRig.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatModification.h"
#include "game/character/LookDirection.h"
#include "game/character/ModificationType.h"
#include "game/items/HeldInHand.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/PuppetController.h"
#include "game/util/AnimatorStrings.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Character::CharacterStat;
using Character::LookDirection;
using Character::ModificationType;

namespace {

// Wears whatever the test gives him.
class Blessed : public Character::Character {
public:
    std::vector<::Character::CharacterStatModification> Blessings;
    // Hands out only the blessings for the stat that is asked for; the others must not leak into
    // its sum.
    void GetCharacterStatModifiers(CharacterStat stat, std::vector<::Character::CharacterStatModification>& modifications) const override {
        for (const auto& blessing : Blessings)
            if (blessing.CharacterStat == stat) modifications.push_back(blessing);
    }
    void Hear(CharacterStat stat) { Heard.push_back(stat); }
    // Keeps the stats in the order in which the listeners were told, so that a test can check
    // order and number of calls at once.
    std::vector<CharacterStat> Heard;
};

}

#include "engine/object/Reflect.h"
REFLECT(Blessed, Character::Character)
END

class CharacterTests : public WorldTest {
protected:
    CharacterTests() {
        // Somebody brings his puppet along as a child. Actor only names a template, so he has no
        // puppet until he claims one.
        AddContent("templates/Somebody.yaml", R"(
Character: {_puppetController: Figure}
children:
  Figure: {template: characters/Person}
)");
        AddContent("templates/Actor.yaml", "Character: {_puppetTemplate: characters/Person}");
    }
};

TEST_F(CharacterTests, StatsAddUpWhatChangesThem) {
    const auto blessed = Engine::Object::Create("Saint")->Add<Blessed>();
    Frames(2);
    const auto bless = [&](CharacterStat stat) {
        blessed->Blessings = {
            {stat, ModificationType::Additive, 5}, {stat, ModificationType::Percentage, 0.5f}, {stat, ModificationType::Multiplicative, 2}};
        // Without this the last value would be returned again, as the end of the test shows.
        blessed->ClearCachedCharacterStatModifications(stat);
        return blessed->GetCharacterStat(stat);
    };
    blessed->SetCharacterStat(CharacterStat::Armor, 10);
    // Additive changes come first, then the percentage, then the factor: (10 + 5) * 1.5 * 2 = 45.
    EXPECT_FLOAT_EQ(bless(CharacterStat::Armor), 45);
    EXPECT_FLOAT_EQ(bless(CharacterStat::CritDamage), 12);
    EXPECT_FLOAT_EQ(bless(CharacterStat::DodgeChance), 0.75f) << "nobody dodges everything";
    // The blessings go but the cache isn't cleared, so the old value has to stay.
    blessed->Blessings.clear();
    EXPECT_FLOAT_EQ(blessed->GetCharacterStat(CharacterStat::DodgeChance), 0.75f) << "remembered until somebody says that it changed";
}

TEST_F(CharacterTests, HealthStaysBelowItsMaximum) {
    const auto blessed = Engine::Object::Create("Saint")->Add<Blessed>();
    Frames(2);
    for (const auto stat : {CharacterStat::Health, CharacterStat::MaxHealth})
        blessed->AddListenerOnCharacterStatChanged(stat, Engine::Bind<&Blessed::Hear>(blessed.Get()));
    blessed->SetHealth(150);
    EXPECT_EQ(blessed->Health(), 100);
    // 150 is cut to the maximum of 100, which he already had, and a write that changes nothing
    // tells nobody.
    EXPECT_THAT(blessed->Heard, testing::IsEmpty());
    blessed->SetCharacterStat(CharacterStat::MaxHealth, 80);
    EXPECT_EQ(blessed->Health(), 80);
    // Lowering the maximum pulls the health down with it, and listeners hear of the health first,
    // once for each stat.
    EXPECT_THAT(blessed->Heard, testing::ElementsAre(CharacterStat::Health, CharacterStat::MaxHealth));
    // Health is stored whole. Halves go to the even neighbour, so 2.5 becomes 2 and 3.5 becomes 4,
    // and nothing goes below 0.
    for (const auto& [written, stored] : {std::pair(2.5f, 2), {3.5f, 4}, {-3.0f, 0}}) {
        blessed->SetCharacterStat(CharacterStat::Health, written);
        EXPECT_EQ(blessed->Health(), stored);
    }
    // Bleed can be read as a stat but not written like one; it only grows through buildup.
    EXPECT_THROW(blessed->SetCharacterStat(CharacterStat::Bleed, 1), Engine::InvalidOperationError);
}

TEST_F(CharacterTests, ThePuppetTurnsWithHim) {
    const auto somebody = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Somebody"))->Get<Character::Character>();
    Frames(2);
    const auto puppet = somebody->PuppetController();
    struct Case {
        LookDirection Asked, Seen;
        bool IsFront, IsFlipped;
    };
    using enum LookDirection;
    // Only diagonals are ever seen here. South shows the front, north the back, and west is the
    // flipped picture. In each straight row the half that wasn't asked for equals that of the row
    // before, so another order of rows may need other expectations.
    for (const Case& each : {Case{SouthWest, SouthWest, true, true}, {North, NorthWest, false, true}, {East, NorthEast, false, false},
             {South, SouthEast, true, false}}) {
        somebody->SetLookDirection(each.Asked);
        EXPECT_EQ(somebody->GetLookDirection(), each.Seen);
        EXPECT_EQ(puppet->Front()->Owner().IsActive(), each.IsFront);
        EXPECT_EQ(puppet->Back()->Owner().IsActive(), !each.IsFront);
        EXPECT_EQ(puppet->IsFlipped(), each.IsFlipped);
    }
    // An unknown name leaves him at SouthEast, where the last row put him. Numbers and lower case
    // count as unknown, too.
    for (const char* nonsense : {"nowhere", "42", "northwest", ""}) {
        somebody->SetLookDirection(std::string(nonsense));
        EXPECT_EQ(somebody->GetLookDirection(), SouthEast) << nonsense;
    }
}

TEST_F(CharacterTests, ANewPuppetGoesOnWhereTheLastOneStopped) {
    StartWorld(1, R"(
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose:
)");
    const auto actor = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Actor"))->Get<Character::Character>();
    Frames(2);
    EXPECT_FALSE(actor->PuppetController());
    // He has no puppet yet, so he has to remember direction and speed himself until one is
    // claimed.
    actor->SetLookDirection(LookDirection::NorthWest);
    actor->SetAnimatorMovementSpeed(3);
    actor->ClaimPuppet();
    const auto first = actor->PuppetController();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetLookDirection(), LookDirection::NorthWest);
    EXPECT_EQ(first->GetActiveAnimator()->GetFloat(Util::AnimatorStrings::MovementSpeed), 3);

    actor->ReleasePuppet();
    Frames(3);
    EXPECT_FALSE(first->Owner().IsActive());
    EXPECT_FALSE(first->IsFlipped()) << "as new for the next one";
    // Keeping a puppet by force fetches one without a claim, and the release that follows must not
    // take it away.
    actor->SetForceKeepPuppet(true);
    EXPECT_EQ(actor->PuppetController(), first) << "from the pool";
    actor->ReleasePuppet();
    EXPECT_TRUE(actor->PuppetController());

    // Whoever comes next has his own hands and helmet; whoever was disarmed is so with another puppet, too.
    const auto figure = Engine::RefCast<Character::HumanoidPuppetController>(first);
    // The hand is disabled on the character and must stay so with his next puppet. The helmet is
    // hidden on the puppet itself and must be shown again for its next owner.
    actor->SetHandHeldEnabled(HeldInHand::Left, false);
    figure->HideHelmet = true;
    actor->SetForceKeepPuppet(false);
    // Switching him off gives his puppet back even without a release, which lets the next actor
    // draw the same one.
    actor->Owner().SetActive(false);
    Frames(3);
    const auto other = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Actor"))->Get<Character::Character>();
    Frames(2);
    other->ClaimPuppet();
    ASSERT_EQ(other->PuppetController(), first);
    EXPECT_FALSE(figure->LeftWeaponHidden);
    EXPECT_FALSE(figure->HideHelmet);
    actor->Owner().SetActive(true);
    actor->ClaimPuppet();
    EXPECT_TRUE(Engine::RefCast<Character::HumanoidPuppetController>(actor->PuppetController())->LeftWeaponHidden);
}

TEST_F(CharacterTests, WhoeverWasNeverToldWhereToLookShowsHisFace) {
    StartWorld(1, R"(
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose:
)");
    const auto make = [this](const char* who) {
        const auto person = Engine::Instantiate(Engine::LoadAsset<Engine::Template>(who))->Get<Character::Character>();
        Frames(2);
        person->ClaimPuppet();
        return person;
    };
    const auto actor = make("templates/Actor");
    const auto figure = actor->PuppetController();
    // Leaves the puppet flipped and turned away before it goes back, so that a direction left over
    // from him would be noticed on her.
    actor->SetLookDirection(LookDirection::NorthWest);
    actor->Owner().SetActive(false);
    Frames(3);
    const auto milena = make("characters/Milena");
    ASSERT_EQ(milena->PuppetController(), figure) << "from the pool";
    EXPECT_EQ(milena->GetLookDirection(), LookDirection::SouthEast);
    milena->SetLookDirection(LookDirection::NorthEast);
    Seconds(1);
    EXPECT_EQ(milena->GetLookDirection(), LookDirection::NorthEast) << "her clothes came later than the turn";
}
