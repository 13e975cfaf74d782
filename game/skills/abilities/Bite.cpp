/*
 * Carries a fighter through his enemy and back. The routine sheathes his weapons, starts the
 * movement and awaits Leap, which moves him frame by frame and calls Connect once to deal the
 * damage and start the healing. Leap reports through a shared flag whether the enemy was hit and
 * is dragged along. Afterwards the enemy runs home by himself while the biter returns to his start
 * in smoke. Flight objects keep both without colliders and gravity in between, so they must be
 * landed before either is put back to normal movement.
 */
#include "game/skills/abilities/Bite.h"

#include "engine/animate/Animator.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/statuseffects/AbilityStatusEffects.h"
#include "game/character/PuppetTransform.h"
#include "game/core/CoroutineManager.h"
#include "game/core/signals/AttackSignals.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/CastAbility.h"
#include "game/skills/abilities/RunHome.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

REFLECT(Skills::Abilities::Defensive::Bite, Skills::Abilities::AttackAbility)
    FIELD(_weaponDamageModifier)
    FIELD(_healPercent)
    FIELD(_healTurns)
    FIELD(_waitTimeAfterSheatheBeforeAttackAnimation)
    FIELD(_waitTimeAfterAttackAnimationStartBeforeMovement)
    FIELD(_timeToHit)
    FIELD(_horizontalOffsetLandingPos)
    FIELD(_smokeParticles)
    FIELD(_timeToWaitAfterSmokeToTeleport)
    FIELD(_timeAfterTeleportBackToToUnsheathe)
    FIELD(_timeToWaitAfterUnsheathe)
END

namespace Skills::Abilities::Defensive {

using namespace Passives;
using ::Battles::BattleController;
using ::Battles::StatusEffects::AbilityStatusEffects::BiteStatusEffect;
using ::Character::CharacterCollisionPreset;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

struct BiteInstanceDataOverride : AbilityInstanceDataOverride {
    ::Skills::SkillID ValidSkill() const override { return ::Skills::SkillID::Bite; }
    float _weaponDamageModifier = 0.05f, _healPercent = 0.05f;
    int _healTurns = 5;
};

// --- its numbers ---

float Bite::GetWeaponDamageModifier(const Who& character) const {
    // The passive is added, not multiplied: 0.5 with a bonus of 0.1 gives 0.6 of the weapon's
    // damage.
    return _weaponDamageModifier + PassiveBonus(character, ::Skills::SkillID::DeeperBite);
}

float Bite::GetHealPercent(const Who& character) const {
    // Sweet Blood replaces the share instead of adding to it. The listeners come after that, and
    // each gets both the unchanged share and the running value: from 0.05, a step that adds 0.02
    // hands 0.07 to the next.
    float share = _healPercent;
    if (character->GetSkillLevel(::Skills::SkillID::SweetBlood) > 0)
        share = SkillRepository::GetInstance()->GetSkill<Passives::Defensive::SweetBlood>(::Skills::SkillID::SweetBlood)->_healPercent;
    return Core::Signals::RunPipeline<Core::Signals::OnModifyBiteHealPercent>(
        share, [&](const auto& step, float current) { return step(character, share, current); });
}

std::pair<int, int> Bite::GetBaseDamageRange(Who character) const {
    const auto weapon = character->GetHandHeld(HeldInHand::Right);
    return ::Util::Formulas::GetCharacterAttackDamageRangeWithHandHeld(
        character, weapon.Get(), 0, 0, GetWeaponDamageModifier(character), _damageType);
}

::Util::AttackResult Bite::GenerateAttackResultFromInstanceData() const {
    const auto& data = InstanceData();
    // Must be there before the first draw, and covers GetAttackResult as well.
    const ::Battles::BattleRandom::Scope random;
    const auto [min, max] = GetBaseDamageRange(data->Source);
    const int damage = Engine::Random::Range(min, max + 1);
    return ::Util::Formulas::GetAttackResult(data->Source, data->Target,
        {.SkillID = SkillID(),
            .AbilityType = AbilityType(),
            .Weapon = {},
            .BaseDamage = static_cast<float>(damage),
            .DamageType = _damageType,
            .CanDodge = false,
            .CanBlock = false,
            .CanCrit = false});
}

std::string Bite::GetDescription(Who character, int) const {
    return Description().Get(
        GetWeaponDamageModifier(character) * 100, DamageTypeExtensions::GetLocalizedName(_damageType), _healPercent * 100, _healTurns);
}

std::string Bite::GetBattleDescription(Who character, int) const {
    // The healing is shown in points of health here, not in percent: 0.05 of 240 is 12.
    return BattleDescription().Get(DescribeDamage(character, GetBaseDamageRange(character), _damageType),
        DamageTypeExtensions::GetLocalizedName(_damageType),
        RoundToInt(GetHealPercent(character) * static_cast<float>(character->MaxHealth())), _healTurns);
}

// --- the leap ---

// Nothing holds the two while they fly. However the leap ends, they are solid and heavy again.
class Bite::Flight {
public:
    // Needs a living fighter. His gravity is remembered before it is set to 0, so that Land can
    // give back the same value.
    explicit Flight(Who fighter) : _fighter(std::move(fighter)) {
        if (const auto body = _fighter->Rigidbody2D()) {
            _gravity = body->GravityScale();
            body->SetGravityScale(0);
        }
        _fighter->SetCollidersPreset(CharacterCollisionPreset::Disabled);
    }
    // Also runs when the routine is destroyed halfway, since the flights are locals of its frame.
    ~Flight() { Land(); }
    // A copy would land the same fighter a second time, perhaps while the other still flies.
    Flight(const Flight&) = delete;
    Flight& operator=(const Flight&) = delete;
    void Land() {
        // Emptying the member first makes a second call do nothing, so an early Land and the
        // destructor do not get in each other's way. A fighter who is gone by now is skipped.
        const Who fighter = std::exchange(_fighter, {});
        if (!fighter) return;
        fighter->SetCollidersPreset(CharacterCollisionPreset::Battle);
        if (const auto body = fighter->Rigidbody2D()) body->SetGravityScale(_gravity);
    }

private:
    Who _fighter;
    float _gravity = 0;
};

// Returns whether the enemy is to be dragged. Without a hit there is only the reaction to show,
// and no healing begins.
bool Bite::Connect(const Who& source, const Who& target) {
    const auto fight = BattleController::Instance;
    const auto result = GenerateAttackResultFromInstanceData();
    if (!result.IsHit()) {
        fight->PerformDodgeOrBlockFromAttackResult(source, target, result);
        return false;
    }
    fight->PerformAttackFromAttackResult(source, target, result);
    // A bite that still works is only given more turns. The heal share and the extra damage are
    // worked out just for a new effect.
    if (!::Battles::StatusEffects::Prolong(source, BiteStatusEffect::Id, _healTurns)) {
        using Frenzy = Npc::Passives::BloodFrenzy;
        // The passive exists under two IDs, and the higher level counts. The amount per level
        // comes from the first ID in either case: level 3 at 0.1 makes 0.3.
        const int level =
            std::max(source->GetSkillLevel(::Skills::SkillID::BloodFrenzy), source->GetSkillLevel(::Skills::SkillID::BloodFrenzyPlayer));
        const float extra = level > 0
            ? SkillRepository::GetInstance()->GetSkill<Frenzy>(::Skills::SkillID::BloodFrenzy)->_extraDirectDamagePercentPerPoint
            : 0;
        // Source and bearer are the same, because it is the biter who is healed.
        source->AddStatusEffect(
            Engine::MakeShared<BiteStatusEffect>(source, source, GetHealPercent(source), extra * static_cast<float>(level), _healTurns));
    }
    return true;
}

Engine::Routine Bite::Leap(Who source, Who target, std::shared_ptr<bool> isDragged) {
    constexpr float LongestLeap = 2;
    const Engine::Vector2 start = source->Owner().Position(), goal = target->Owner().Position();
    // Side is the direction of the leap, 1 to the right and -1 to the left. Equal positions count
    // as left.
    const float side = goal.X > start.X ? 1.0f : -1.0f, offset = GetAttackPositionOffset();
    // The hit point lies before the enemy and the end behind him. From 0 to an enemy at 6, with an
    // offset of 1 and a landing offset of 2, he bites at 5 and lands at 8.
    const Engine::Vector2 hit(goal.X - side * offset, goal.Y), end(goal.X + side * _horizontalOffsetLandingPos, goal.Y);
    // Who stands at the hit point already needs no run-up.
    const float toHit = (hit - start).Length();
    // The time to the hit is stretched to the whole way: 8 units against 5 at 0.5 seconds make 0.8
    // seconds. The cap matters when he starts very near the hit point, where the quotient grows
    // huge.
    const float duration = std::min(toHit > 0 ? (end - start).Length() / toHit * _timeToHit : _timeToHit, LongestLeap);

    bool hasConnected = false;
    for (float elapsed = 0; elapsed < duration && source && target; elapsed += Engine::Time::Delta()) {
        const Engine::Vector2 now = source->Owner().Position();
        // Each frame covers a share of the way still left, not of the whole way. With 8 units left
        // and a quarter of the time gone, this frame moves 2. The first frame moves nothing.
        const Engine::Vector2 next = now + (end - now) * std::clamp(elapsed / duration, 0.0f, 1.0f);
        source->Owner().SetPosition({next.X, next.Y, 0});
        if (*isDragged) target->Owner().SetPosition({next.X + side * offset, next.Y, 0});
        // Multiplying by side makes one test serve both directions: leftwards, with the hit point
        // at 1 and him at 0.5, it gives 0.5 and he is past it. Who starts beyond the point bites
        // in the first frame.
        if (!hasConnected && (next.X - hit.X) * side > 0) {
            hasConnected = true;
            *isDragged = Connect(source, target);
        }
        co_await Engine::NextFrame();
    }
    // On a slow machine the leap may be over first. It bites all the same: both players of a duel count on it.
    if (!hasConnected && source && target) *isDragged = Connect(source, target);
}

Engine::Routine Bite::PerformAbilityRoutine() {
    // Kept as locals, because both are needed after many waits.
    const Who source = InstanceData()->Source, target = InstanceData()->Target;
    const auto fight = BattleController::Instance;
    source->CharacterSheatheWeaponsStart();
    co_await Engine::Seconds(_waitTimeAfterSheatheBeforeAttackAnimation);
    PlayMovement(source, GetAttackAnimation());
    PlayAbilityAudio();
    co_await Engine::Seconds(_waitTimeAfterAttackAnimationStartBeforeMovement);
    // The enemy may be gone after the waits. No flight has begun yet, so drawing the weapons again
    // is all there is to undo.
    if (!target) co_return source->CharacterUnsheatheWeaponsStart();

    // Both places are taken before the leap: the smoke rises where he left, and he comes back to
    // the same spot.
    const Engine::Vector3 start = source->Owner().Position();
    const Engine::Vector3 smoke = source->GetTransform(::Character::PuppetTransform::Center)->Position();
    Flight flying(source), dragged(target);
    const auto wasDragged = std::make_shared<bool>(false);
    co_await Leap(source, target, wasDragged);
    // The enemy needs his colliders and weight back before he runs home. The biter stays
    // weightless until he is back at his start.
    dragged.Land();
    Engine::RoutineHandle wayHome;
    // Only a dragged enemy who survived has a way to go. He runs in a routine of his own, so the
    // biter's return does not wait for him.
    if (*wasDragged && target && target->Health() > 0) {
        Engine::Vector3 home = fight->PositionController()->GetBasePosition(target, true);
        wayHome = ::Util::CoroutineManager::CoroutineManager::StartRoutine(RunHome(target, home, Engine::Vector2(start - home)));
    }

    ::Skills::SkillVisual::Show(_smokeParticles, source, target, smoke);
    source->PlayAnimation(::Util::AnimatorStrings::BattleIdle);
    co_await Engine::Seconds(_timeToWaitAfterSmokeToTeleport);
    flying.Land();
    source->Owner().SetPosition(start);
    co_await Engine::Seconds(_timeAfterTeleportBackToToUnsheathe);
    // When the battle is decided, the weapons stay sheathed and the last wait is skipped.
    if (!fight->AreBattleEndConditionsMet()) {
        source->CharacterUnsheatheWeaponsStart();
        co_await Engine::Seconds(_timeToWaitAfterUnsheathe);
    }
    // The deed is not over before the enemy stands in his place again, however long his run takes.
    co_await Engine::Until([wayHome] { return !wayHome.IsRunning(); });
}

}

REFLECT(Skills::Abilities::Defensive::BiteInstanceDataOverride, Skills::Abilities::AbilityInstanceDataOverride)
    FIELD(_weaponDamageModifier)
    FIELD(_healPercent)
    FIELD(_healTurns)
END
