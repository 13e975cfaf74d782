// What each effect does at the ends of its carrier's turns, and what it outlives.
#include "tests/game/skills/SkillTest.h"

#include "engine/object/Enum.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/battles/statuseffects/BelltowerBuffStatusEffect.h"
#include "game/battles/statuseffects/ConsumableStatusEffects.h"
#include "game/battles/statuseffects/DungeonStatusEffect.h"
#include "game/battles/statuseffects/NpcStatusEffects.h"
#include "game/battles/statuseffects/PvpMaridsStatusEffects.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/battles/statuseffects/WeaponDamageStatusEffect.h"

#include <algorithm>
#include <functional>

using namespace Battles::StatusEffects;
using namespace Battles::StatusEffects::AbilityStatusEffects;
using namespace Battles::StatusEffects::NpcStatusEffects;

class StatusEffectTests : public SkillTest {
protected:
    StatusEffectTests() { Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Signs")); }
    // Puts the effect on the wolf, runs one way of ending it and looks for that same effect in his
    // list afterwards. A survivor is taken off by force, since some effects here withstand
    // RemoveStatusEffect and would otherwise still be on him at the next call.
    bool Outlives(const Engine::Shared<StatusEffect>& effect, const std::function<void()>& end) {
        Wolf()->AddStatusEffect(effect);
        end();
        const bool isThere = std::ranges::find(Wolf()->StatusEffects(), effect) != Wolf()->StatusEffects().end();
        if (isThere) effect->ForceRemoveStatusEffect();
        return isThere;
    }
};

TEST_F(StatusEffectTests, EachWorksInItsTimeAndGoesAsItShould) {
    const Engine::Ref<Character::Character> wolf = Wolf(), player = Player;
    // Bit flags, one for each way of ending that is tried below: Removal for RemoveStatusEffect,
    // Death for clearing with (true, true), End for clearing with (true, false). A row joins those
    // its effect withstands, so Removal | Death is 3 and fails only the End check.
    enum Outlived { Nothing = 0, Removal = 1, Death = 2, End = 4 };
    const auto none = Character::ModificationType::Percentage;
    // Both the health that each row starts from and the loss that the DeathStatusEffect row
    // expects on its third turn, which takes him from 50000 to exactly 0.
    constexpr int Healthy = 50000;
    const struct {
        // A factory and not a finished effect, because each row uses up five of them: one to tick
        // through its turns and one for each call of Outlives.
        std::function<Engine::Shared<StatusEffect>()> Make;
        int Turns;                // until it goes by itself; 0: never
        std::vector<int> Health;  // what each of them changes; nothing at all when empty
        int Outlives;
    } cases[] = {
        {[&] {
             return Engine::MakeShared<GenericDamageOverTimeStatusEffect>(
                 player, wolf, 2, StatusEffectId::GenericDamageOverTime, 10, DamageType::Holy);
         },
            2, {-10, -10}, Nothing},
        {[&] { return Engine::MakeShared<GenericHealOverTimeStatusEffect>(player, wolf, StatusEffectId::GenericHealOverTime, 7, 3); }, 3,
            {7, 7, 7}, Nothing},
        {[&] { return Engine::MakeShared<TrapStatusEffect>(player, wolf, 2, nullptr, nullptr, 50, DamageType::Holy); }, 2, {0, -50},
            Nothing},
        {[&] { return Engine::MakeShared<DeathStatusEffect>(player, wolf, 3, nullptr); }, 3, {0, 0, -Healthy}, Nothing},
        {[&] { return Engine::MakeShared<AbyssalAegisStatusEffect>(player, wolf, 1); }, 0, {}, Nothing},
        {[&] { return Engine::MakeShared<BiteStatusEffect>(wolf, wolf, 0.01f, 0, 2); }, 2, {1000, 1000}, Nothing},
        {[&] { return Engine::MakeShared<EtherealStatusEffect>(wolf, wolf, 0.2f, 1); }, 1, {}, Nothing},
        {[&] { return Engine::MakeShared<ThornsStatusEffect>(wolf, wolf, 0.3f, 2); }, 2, {}, Nothing},
        {[&] { return Engine::MakeShared<LinkHealthStatusEffect>(player, wolf, 0.5f, 2); }, 2, {}, Nothing},
        {[&] { return Engine::MakeShared<RootStatusEffect>(player, wolf, 2); }, 2, {}, Nothing},
        {[&] { return Engine::MakeShared<SilenceStatusEffect>(player, wolf, 0, 2); }, 2, {}, Nothing},
        {[&] { return Engine::MakeShared<SetupStatusEffect>(player, wolf, 0.5f); }, 0, {}, Nothing},
        {[&] { return Engine::MakeShared<AbyssalResonanceStatusEffect>(wolf, wolf, 0.5f, 2); }, 2, {}, Death},
        {[&] { return Engine::MakeShared<AfterlifeStatusEffect>(wolf, wolf, 2, 0.3f, nullptr); }, 2, {}, Death},
        {[&] { return Engine::MakeShared<RecallStatusEffect>(wolf, wolf, HeldInHand::Right, false, 2); }, 2, {}, Death},
        {[&] {
             return Engine::MakeShared<WeaponDamageStatusEffect>(
                 player, wolf, StatusEffectId::GenericWeaponDamageModification, none, -0.1f, 2);
         },
            2, {}, Nothing},
        {[&] { return Engine::MakeShared<StunnedStatusEffect>(player, wolf); }, 0, {}, Removal},
        {[&] { return Engine::MakeShared<BelltowerBuffStatusEffect>(wolf, wolf, World::BelltowerBuff::MaxHealth, true); }, 0, {},
            Removal | Death | End},
        {[&] { return Engine::MakeShared<BelltowerBuffStatusEffect>(wolf, wolf, World::BelltowerBuff::MaxHealth, false); }, 0, {},
            Removal | Death},
        {[&] { return Engine::MakeShared<DungeonStatusEffect>(wolf, wolf); }, 0, {}, Death | End},
    };
    for (const auto& c : cases) {
        const auto effect = c.Make();
        SCOPED_TRACE(Engine::EnumName(effect->StatusEffectId()));
        EXPECT_NE(effect->StatusEffectName(), "");
        EXPECT_TRUE(effect->StatusEffectIcon());
        // The lambda relies on new effects being appended: back() is the one that Outlives has
        // just added.
        EXPECT_EQ(Outlives(c.Make(), [&] { wolf->StatusEffects().back()->RemoveStatusEffect(); }), (c.Outlives & Removal) != 0);
        EXPECT_EQ(Outlives(c.Make(), [&] { wolf->ClearAllSelfOwnedStatusEffects(true, true); }), (c.Outlives & Death) != 0);
        EXPECT_EQ(Outlives(c.Make(), [&] { wolf->ClearAllSelfOwnedStatusEffects(true, false); }), (c.Outlives & End) != 0);
        // No effect in the table withstands this form, so the same call can clean up at the end of
        // each row.
        EXPECT_FALSE(Outlives(c.Make(), [&] { wolf->ClearAllSelfOwnedStatusEffects(false, false); }));

        // The row before may have left him at 0, as DeathStatusEffect does. SetHealth then fixes
        // the exact figure, whatever the healing came to, so that a loss of 50000 can be measured.
        wolf->Heal(Healthy, true, false);
        wolf->SetHealth(Healthy);
        wolf->AddStatusEffect(effect);
        // The longest timed rows last three turns, so the fourth shows that they are gone and
        // change nothing more.
        for (int turn = 1; turn <= 4; ++turn) {
            SCOPED_TRACE(turn);
            // Counted before the tick. With Turns = 2 the sizes are 1, 1, 0, 0; with Turns = 0 the
            // effect is there on all four turns. It also means that nothing else may be on the
            // wolf.
            EXPECT_EQ(wolf->StatusEffects().size(), c.Turns == 0 || turn <= c.Turns ? 1u : 0u);
            const int before = wolf->Health();
            Engine::StartRoutine(wolf->TickStatusEffects());
            // The tick is a routine that plays out over time, so his health is read only after it
            // has had time to finish.
            Seconds(1.6);
            // Turns past the end of the list must change nothing. For {-10, -10} the third turn
            // asks whether 3 <= 2 and expects 0, and an empty list expects 0 throughout.
            EXPECT_EQ(wolf->Health() - before,
                static_cast<std::size_t>(turn) <= c.Health.size() ? c.Health[static_cast<std::size_t>(turn) - 1] : 0);
        }
        wolf->ClearAllSelfOwnedStatusEffects(false, false);
    }
}

// The bars tell of each change, so he mustn't lose and win back anything on the way.
static Engine::Ref<Character::Character> watched;
// Static, like the character it belongs to, because the listener is bound as a plain function and
// can't capture. It keeps the lowest value seen, so a dip stays visible even after the health has
// come back.
static int lowestHealth;
static void NoteHealth(Character::CharacterStat) { lowestHealth = std::min(lowestHealth, watched->Health()); }
TEST_F(StatusEffectTests, WhoActedSecondKeepsHisHealthWhenItsExtraEnds) {
    const auto wolf = watched = Wolf();
    const auto times = [](float factor) {
        return PvpMaridsStatusEffect::Modifications{
            {Character::CharacterStat::MaxHealth, Character::ModificationType::Multiplicative, factor}};
    };
    wolf->AddStatusEffect(Engine::MakeShared<PvpMaridsGoingSecondStatusEffect>(wolf, wolf, times(0.3f), times(0.2f), nullptr, 1));
    // Half of the maximum as it stands with both modifications in force, which is why the effect
    // has to be added first.
    wolf->SetHealth(wolf->MaxHealth() / 2);
    // Set before the listener is added. A smaller value left here would fail the comparison at the
    // end although nothing was lost.
    const int before = lowestHealth = wolf->Health();
    wolf->AddListenerOnCharacterStatChanged(Character::CharacterStat::Health, Engine::Bind<&NoteHealth>());
    Engine::StartRoutine(wolf->TickStatusEffects());
    Seconds(1.6);
    EXPECT_EQ(wolf->StatusEffects().front()->StatusEffectId(), StatusEffectId::PvpMaridsEffects);
    // The first half compares where he ends, the second how low he went on the way. Losing 10 and
    // healing 10 would pass the first and fail the second.
    EXPECT_EQ(std::pair(wolf->Health(), lowestHealth), std::pair(before, before));
}

// A Setup, Thorns and the like answer a blow once, not each other for ever, and a shield counts blows only.
// Good or bad, it wakes nothing that waits until somebody is badly hurt.
TEST_F(StatusEffectTests, AnAppleLeavesHimHisShareOfHealth) {
    using ConsumableStatusEffects::CursedCandyAppleStatusEffect;
    // Without the skill the counts of LastStand below would be 0 whatever the apple did.
    Learn(Skill::LastStand);
    // Two fifths, so that the doubled health still fits under his usual maximum. With a maximum of
    // 1000 he starts at 400, should have 800 or 200 with the apple, and 400 again without it.
    const int before = Player->MaxHealth() * 2 / 5;
    for (const auto kind : {StatusEffectType::Positive, StatusEffectType::Negative}) {
        SCOPED_TRACE(Engine::EnumName(kind));
        Player->SetHealth(before);
        const auto apple = Engine::MakeShared<CursedCandyAppleStatusEffect>(Player, Player, nullptr, kind);
        Player->AddStatusEffect(apple);
        EXPECT_EQ(Player->Health(), kind == StatusEffectType::Positive ? before * 2 : before / 2);
        EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::LastStand), 0);
        apple->ForceRemoveStatusEffect();
        EXPECT_EQ(Player->Health(), before);
        // Asked a second time because the good apple takes health away when it ends, in that
        // example from 800 back to 400.
        EXPECT_EQ(Player->GetStatusEffectCount(StatusEffectId::LastStand), 0);
    }
}

// Without one its id would stand on the screen, which is English in every language.
TEST_F(StatusEffectTests, EachHasAName) {
    Engine::Localization::Select("ja");
    // Goes through the enum itself, so an id that is added later is checked without a change here.
    for (const StatusEffectId id : Engine::EnumValues<StatusEffectId>()) {
        // Wounds are named after the number that they fill, and what was eaten after the dish.
        if (id <= StatusEffectId::Weaken || (id >= StatusEffectId::CursedCandyApple && id <= StatusEffectId::WitchFinger)) continue;
        const std::string name = StatusEffectIdExtensions::GetLocalizedName(id);
        // In UTF-8 a Japanese character begins with a byte of 0x80 or more, while an English name
        // or a bare id begins below that. The cast is needed because char may be signed, which
        // would make such a byte negative.
        EXPECT_TRUE(!name.empty() && static_cast<unsigned char>(name[0]) >= 0x80) << name;
    }
    Engine::Localization::Select("en");
}

TEST_F(StatusEffectTests, AnswersToABlowEnd) {
    // Gives the health that the wolf loses to one blow from the player. It is measured on him, so
    // damage coming back from the player's own Thorns would show in it too.
    const auto hit = [&](int damage, Character::DamageSourceType type = Character::DamageSourceType::Direct) {
        const int before = Wolf()->Health();
        Wolf()->TakeDamage({type, DamageType::Holy, damage, Player, Wolf()});
        return before - Wolf()->Health();
    };
    SetupStatusEffect::AddTo(Wolf(), Player, 0.5f);
    // The second call adds a charge and doesn't strengthen the first: two blows of 100 each cost
    // 150, and neither costs 200.
    SetupStatusEffect::AddTo(Wolf(), Player, 0.5f);
    for (const auto& who : {Who(Player), Who(Wolf())}) who->AddStatusEffect(Engine::MakeShared<ThornsStatusEffect>(who, who, 0.3f, -1));
    const int before = Player->Health();
    // Damage from a status uses up no charge, and the two blows that follow still find both.
    EXPECT_EQ(hit(100, Character::DamageSourceType::Status), 100);
    EXPECT_EQ(hit(100), 150);
    // Counted from before both hits. Thorns returns 0.3 of the plain 100, not of the raised 150,
    // which would be 45, and gives nothing for the status damage, which would make it 60.
    EXPECT_NEAR(before - Player->Health(), 30, 5) << "a little stays in his clothes";
    EXPECT_EQ(hit(100), 150);
    EXPECT_EQ(hit(100), 100) << "both charges are used up";

    Wolf()->AddStatusEffect(Engine::MakeShared<AbyssalAegisStatusEffect>(Wolf(), Wolf(), 1));
    EXPECT_EQ(hit(100, Character::DamageSourceType::Status), 100);
    // A blow of 0 doesn't use up the shield, as the next one, of 100, is still stopped whole.
    EXPECT_EQ(hit(0), 0);
    EXPECT_EQ(hit(100), 0);
    EXPECT_EQ(hit(100), 100);
}

TEST_F(StatusEffectTests, AnAfterlifeBringsHimBackBeforeTheFightIsLost) {
    Player->AddStatusEffect(Engine::MakeShared<AfterlifeStatusEffect>(Player, Player, 3, 0.5f, nullptr));
    Player->SetHealth(0);
    Fight->SkipTurn();
    ASSERT_TRUE(WaitForPlayersTurn());
    EXPECT_GT(Player->Health(), 40000);
    EXPECT_LE(Player->Health(), 50000);
    EXPECT_EQ(Fight->TriggeredAfterlifeCharacters[Player], 1);
    // It was given three turns but goes as soon as it has brought him back.
    EXPECT_TRUE(Player->StatusEffects().empty()) << "once";
}
