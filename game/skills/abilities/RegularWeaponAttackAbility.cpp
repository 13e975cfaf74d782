/*
 * Carries out a single blow with whatever one hand holds, from the numbers to the animation. The
 * details of a blow travel as instance data, made from a WeaponAttack; PerformAbilityRoutine reads
 * them, rolls the result, strikes, and may follow up with the other hand under Rage. The data
 * names the hand and not the item, so each step looks up the held item anew, and the kind of item
 * picks the ability that supplies sound and animation.
 */
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/Character.h"
#include "game/items/Item.h"
#include "game/items/ItemVisuals.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

REFLECT(Skills::Abilities::RegularWeaponAttackAbility, Skills::Abilities::AttackAbility)
    FIELD(_leftHandAttackAnimation)
END

namespace Skills::Abilities {

using ::Battles::AttackAnimation, ::Battles::BattleController;
using ::Battles::StatusEffects::StatusEffectId;
using ::Util::Formulas;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
using Item = Engine::Shared<PersistentItem>;
using Who = Engine::Ref<::Character::Character>;

// --- a use ---

Engine::Shared<AbilityData> RegularWeaponAttackAbility::GenerateAbilityData(Who) const {
    // A source alone doesn't tell which hand strikes or with what modifier, so this inherited form
    // always throws. The overload with a WeaponAttack is the one to call.
    throw Engine::NotImplementedError("Invalid method call, use overload instead!");
}

// Copies the attack field by field. A field added to WeaponAttack reaches the blow only if it is
// copied here too.
Engine::Shared<RegularWeaponAttackAbilityData> RegularWeaponAttackAbility::GenerateAbilityData(const WeaponAttack& attack) const {
    const auto data = Engine::MakeShared<RegularWeaponAttackAbilityData>();
    data->SkillID = SkillID();
    data->Source = attack.Source;
    data->Target = attack.Target;
    data->FocusCost = attack.FocusCost;
    data->Hand = attack.Hand;
    data->ChargeFocus = attack.ChargeFocus;
    data->WeaponDamageModifier = attack.WeaponDamageModifier;
    data->CanDodge = attack.CanDodge;
    data->CanBlock = attack.CanBlock;
    data->CanCrit = attack.CanCrit;
    data->CanTriggerRage = attack.CanTriggerRage;
    return data;
}

// Maps the held item to the skill of its blow. This is the one place where an empty hand becomes
// RegularEmptyHand, and the lookups below rely on it.
static ::Skills::SkillID BlowWith(const Item& item) {
    return item ? HandHeldTypeExtensions::GetAbility(item->item->GetHandHeldType()) : ::Skills::SkillID::RegularEmptyHand;
}

Engine::Asset<RegularWeaponAttackAbility> RegularWeaponAttackAbility::GetProperAbilityBasedOnPersistentItem(const Item& item) {
    return SkillRepository::GetInstance()->GetSkill<RegularWeaponAttackAbility>(BlowWith(item));
}

Engine::Asset<RegularWeaponAttackAbility> RegularWeaponAttackAbility::Find(::Skills::SkillID blow) {
    const auto skill = SkillRepository::GetInstance()->GetSkill(blow);
    // The skill is fetched untyped and cast afterwards, so a skill that exists but is no weapon
    // blow gives none, just like a missing one.
    return Engine::Asset<RegularWeaponAttackAbility>(std::dynamic_pointer_cast<const RegularWeaponAttackAbility>(skill.Pointer()));
}

Engine::Asset<RegularWeaponAttackAbility> RegularWeaponAttackAbility::Find(const Who& character, ::HeldInHand hand) {
    return Find(BlowWith(character->GetHandHeld(hand)));
}

// The strict form of Find: it throws instead of returning none, so callers may use the result
// without a check.
Engine::Asset<RegularWeaponAttackAbility> BlowOf(const Who& character, ::HeldInHand hand) {
    const auto blow = RegularWeaponAttackAbility::Find(character, hand);
    if (!blow) throw Engine::InvalidOperationError("Invalid ability.");
    return blow;
}

// Callers must check the result: GenerateAttackResultFromInstanceData and GetAttackAnimation throw
// without data, while PerformAbilityRoutine just ends.
Engine::Shared<RegularWeaponAttackAbilityData> RegularWeaponAttackAbility::WeaponAttackData() const {
    return Engine::SharedCast<RegularWeaponAttackAbilityData>(InstanceData());
}

// --- how hard it strikes ---

std::pair<int, int> RegularWeaponAttackAbility::GetBaseDamageRange(Who) const {
    // The range depends on the item, the focus spent and the modifier, none of which fit this
    // signature. GetDamageRange takes them all.
    throw Engine::InvalidOperationError("Invalid method on RegularAttackAbility");
}

std::pair<int, int> RegularWeaponAttackAbility::GetDamageRange(
    Who character, const Item& item, int chargeFocus, int comboFocus, float weaponDamageModifier) {
    using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
    const auto base = Formulas::GetCharacterAttackDamageRangeWithHandHeld(
        character, item.Get(), chargeFocus, comboFocus, weaponDamageModifier, ::DamageType::None);
    // Bonuses are always taken from the untouched base, so they add up and don't compound, and
    // their order doesn't matter. With a base of 10 to 20 and two effects of 0.1 and 0.2, the
    // range becomes 10+1+2=13 to 20+2+4=26. Each share is rounded on its own before it is added.
    auto range = base;
    const auto raise = [&](float share) {
        range.first += RoundToInt(share * static_cast<float>(base.first));
        range.second += RoundToInt(share * static_cast<float>(base.second));
    };
    for (const auto& effect : character->GetStatusEffects<OutnumberedStatusEffect>()) raise(effect->Value());
    for (const auto& effect : character->GetStatusEffects<GoodStartStatusEffect>()) raise(effect->Value());
    return range;
}

::Util::AttackResult RegularWeaponAttackAbility::GenerateAttackResultFromInstanceData() const {
    const auto data = WeaponAttackData();
    if (!data)
        throw Engine::InvalidOperationError(
            "Couldn't generate attack result for regular weapon attack ability: " + std::string(Engine::EnumName(SkillID())));
    // Lives until the method returns, so the damage roll, GetAttackResult and AddMechanic all run
    // while it exists. Declared any later, it would miss the roll.
    const ::Battles::BattleRandom::Scope random;
    const Item item = data->Source->GetHandHeld(data->Hand);
    const bool isCombo = BattleController::Instance->TurnManager()->IsComboTurn();
    // On a combo turn 20 combo focus goes into the range, otherwise 0.
    const auto [min, max] = GetDamageRange(data->Source, item, data->ChargeFocus, isCombo ? ComboFocusCost : 0, data->WeaponDamageModifier);
    // The upper bound goes in as max + 1, so that max itself can be rolled although the bound is
    // excluded: 8 to 12 is passed as 8 and 13.
    const int damage = Engine::Random::Range(min, max + 1);
    auto result = Formulas::GetAttackResult(data->Source, data->Target,
        {.SkillID = SkillID(),
            .AbilityType = AbilityType(),
            .Weapon = item,
            .BaseDamage = static_cast<float>(damage),
            .DamageType = item ? item->GetDamageType() : data->Source->GetFistDamageType(),
            .CanDodge = data->CanDodge,
            .CanBlock = data->CanBlock,
            .CanCrit = data->CanCrit});
    // AddMechanic dereferences the held item, so a fist must not get there.
    if (item) AddMechanic(result, data->Source, data->Target, data->Hand);
    return result;
}

// Fills the mechanic fields of a result that already has its damage. The hand must hold an item.
// Nothing here touches the damage, even when a shield stands in for the sword.
void RegularWeaponAttackAbility::AddMechanic(::Util::AttackResult& result, const Who& source, const Who& target, ::HeldInHand hand) {
    const Item item = source->GetHandHeld(hand);
    // Who learned it weakens with the shield in his other hand when he strikes with the sword.
    Item builder = item;
    // All of it must hold: a sword in the striking hand, the skill learned, and a shield in the
    // opposite hand. Then type, value and buildup come from the shield; a blow struck with the
    // shield itself keeps its own.
    if (item->item->GetHandHeldType() == HandHeldType::Sword && source->GetSkillLevel(::Skills::SkillID::SwordAndShield) > 0) {
        const Item other = source->GetHandHeld(HeldInHandExtensions::GetOppositeHand(hand));
        if (other && other->item->GetHandHeldType() == HandHeldType::Shield) builder = other;
    }
    const auto mechanic = HandHeldTypeExtensions::GetMechanicType(builder->item->GetHandHeldType());
    result.handHeldMechanicType = mechanic;
    result.handHeldMechanicEffectValue = builder->GetWeaponDamage();
    // Cleared before the early return, so a weapon without a mechanic leaves no buildup behind.
    result.baseHandHeldMechanicBuildup = result.handHeldMechanicBuildup = 0;
    if (mechanic == HandHeldMechanicType::None) return;
    // Both numbers are kept: the base is the buildup before the target's resistances, the other
    // one after them.
    result.baseHandHeldMechanicBuildup = Formulas::GetHandHeldMechanicBuildup(builder.Get());
    result.handHeldMechanicBuildup =
        Formulas::GetHandHeldMechanicBuildupWithResistances(mechanic, result.baseHandHeldMechanicBuildup, target);
}

// --- how it looks ---

AttackAnimation RegularWeaponAttackAbility::GetAttackAnimation(std::optional<bool> isFlipped) const {
    const auto data = WeaponAttackData();
    if (!data)
        throw Engine::InvalidOperationError(
            "Couldn't get attack animation for regular weapon attack ability: " + std::string(Engine::EnumName(SkillID())));
    // Asks the ability that fits the item held now, which need not be this one, since the
    // animation fields belong to each ability.
    return GetProperAbilityBasedOnPersistentItem(data->Source->GetHandHeld(data->Hand))
        ->GetAttackAnimationFromAbilityData(*data, isFlipped);
}

AttackAnimation RegularWeaponAttackAbility::GetAttackAnimationFromAbilityData(
    const RegularWeaponAttackAbilityData& data, std::optional<bool> isFlipped) const {
    const Item item = data.Source->GetHandHeld(data.Hand);
    // Later choices win: first the animation for the hand, then the character's own fist animation
    // for an empty-hand blow, and last the item's override unless it is None. Mirroring comes
    // after all of them, so an override goes through it as well.
    AttackAnimation animation = data.Hand == ::HeldInHand::Left ? _leftHandAttackAnimation : _attackAnimation;
    if (SkillID() == ::Skills::SkillID::RegularEmptyHand) animation = data.Source->GetFistAttackAnimation(data.Hand);
    const auto visuals = item ? item->item->ItemVisuals : Engine::Asset<ItemVisuals>();
    if (visuals && visuals->overrideAttackAnimation != AttackAnimation::None) animation = visuals->overrideAttackAnimation;
    return Mirrored(animation, &data, isFlipped);
}

Engine::Routine RegularWeaponAttackAbility::PerformAbilityRoutine() {
    const auto data = WeaponAttackData();
    if (!data) co_return;
    GetProperAbilityBasedOnPersistentItem(data->Source->GetHandHeld(data->Hand))->PlayAbilityAudio(*data);
    // Result and animation are both settled before the strike begins, so the outcome is known
    // while the blow is still being shown.
    co_await Strike(GenerateAttackResultFromInstanceData(), GetAttackAnimation());

    // Checked only after the first blow, as either fighter may be dead or gone by then. A missing
    // source makes isEnraged false, which ends the condition before its health is read; the target
    // is likewise tested before use.
    const bool isEnraged = data->Source && data->Source->GetStatusEffectCount(StatusEffectId::Rage) > 0;
    if (!data->CanTriggerRage || !isEnraged || data->Source->Health() <= 0 || !data->Target || data->Target->Health() <= 0) co_return;
    // Once more, with the other hand.
    const ::HeldInHand other = HeldInHandExtensions::GetOppositeHand(data->Hand);
    // A copy, so the data of the first blow stays as it was.
    const auto next = Engine::MakeShared<RegularWeaponAttackAbilityData>(*data);
    next->Hand = other;
    next->FocusCost = 0;
    // Without this the second blow would trigger a third, and so on for as long as both live and
    // Rage lasts.
    next->CanTriggerRage = false;
    // Find and not BlowOf: if the other hand has no blow, the follow-up is silently left out
    // instead of raising an error.
    if (const auto blow = Find(data->Source, other)) co_await blow->GetInstance(next)->PerformAbilityRoutine();
}

std::pair<std::string, std::string> DescribeBlow(const Who& character, ::HeldInHand hand, float weaponDamageModifier) {
    const Item item = character->GetHandHeld(hand);
    const ::DamageType type = item ? item->GetDamageType() : character->GetFistDamageType();
    // Charge and combo focus are passed as 0, so the text shows the plain blow without either.
    const auto range =
        Formulas::GetCharacterAttackDamageRangeWithHandHeld(character, item.Get(), 0, 0, weaponDamageModifier, ::DamageType::None);
    return {Ability::DescribeDamage(character, range, type), DamageTypeExtensions::GetLocalizedName(type)};
}

}
