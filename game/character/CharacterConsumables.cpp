// What potions and other things do to who takes them.
#include "engine/object/Random.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/ConsumableStatusEffects.h"
#include "game/battles/statuseffects/PassiveSkillStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/ConsumeConsumableState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/HelperMethods.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

namespace Character {

using ::Battles::BattleController, ::Battles::DamageNumbersManager;
using namespace ::Battles::StatusEffects::ConsumableStatusEffects;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// Whom the character fights; none in peace.
static Who OpponentOf(const Who& character) {
    // Gives an empty reference when no fight runs or the character isn't part of it. ConsumeItem
    // tests for that before it lays an effect on the opponent.
    const auto fight = BattleController::Instance;
    return fight && fight->IsCharacterPartOfBattle(character, false) ? fight->GetOpponentTo(character) : Who();
}

// The lookup goes by the type Effect on the target, whoever put it there. So a second item raises
// the stack of the effect that is already present, and its own source and item go unused.
template <class Effect>
static void AddOrStack(const Who& source, const Who& target, const Consumable& item) {
    if (const auto present = target->GetStatusEffect<Effect>()) present->IncreaseStack();
    else target->AddStatusEffect(Engine::MakeShared<Effect>(source, target, item));
}

// A second potion sets the remaining turns to DefaultTurns instead of adding to them, so potions
// drunk in a row don't pile up their turns.
static void DrinkPrismaticPotion(const Who& character, const Consumable& item) {
    if (const auto present = character->GetStatusEffect<PrismaticPotionStatusEffect>())
        present->SetTurnsLeft(PrismaticPotionStatusEffect::DefaultTurns);
    else character->AddStatusEffect(Engine::MakeShared<PrismaticPotionStatusEffect>(character, character, item));
}

static void EatCursedCandyApple(const Who& character, const Consumable& item) {
    using ::Battles::StatusEffects::StatusEffectType;
    // The lambda ends the Scope right after this one roll, so the effect below is made and added
    // outside of it.
    const bool isGood = [] {
        const ::Battles::BattleRandom::Scope random;
        return ::Util::HelperMethods::RollChance(0.5f);
    }();
    // No earlier effect is looked for here: each apple brings one of its own, good or bad by its
    // own roll.
    character->AddStatusEffect(Engine::MakeShared<CursedCandyAppleStatusEffect>(
        character, character, item, isGood ? StatusEffectType::Positive : StatusEffectType::Negative));
}

// Shows what was really gained, not what the potion offers. If a write of 45 + 20 reads back as
// 50, the number is 5, and if nothing was gained no number appears.
static void DrinkFocusPotion(const Who& character, int amount) {
    const int before = character->Focus();
    character->SetCharacterStat(CharacterStat::Focus, static_cast<float>(before + amount));
    const int gained = character->Focus() - before;
    if (gained > 0)
        DamageNumbersManager::DoFocusNumber(static_cast<float>(gained), character->GetTransform(PuppetTransform::Above)->Position());
}

// --- what skills add to a potion ---

using namespace ::Battles::StatusEffects::PassiveSkillStatusEffects;
using namespace ::Skills::Passives;
using ::Battles::StatusEffects::StatusEffectId;
using ::Skills::SkillID;

// None for who hasn't learned it.
template <class Passive>
static Engine::Asset<Passive> Learned(const Who& character, SkillID skill) {
    // The plain Character answers 0 for every skill, so these additions need a type that gives
    // skill levels of its own.
    return character->GetSkillLevel(skill) > 0 ? ::Skills::SkillRepository::GetInstance()->GetSkill<Passive>(skill)
                                               : Engine::Asset<Passive>();
}

// Each use of AddOrProlong below stands behind this test, as the effects it adds are counted in
// turns.
static bool IsFighting(const Who& character) {
    const auto fight = BattleController::Instance;
    return fight && fight->IsCharacterPartOfBattle(character, false);
}

// A further potion makes it last longer.
template <class Effect, class Value>
static void AddOrProlong(const Who& character, Value value, int turns) {
    // Prolong gets only the id and the turns. An effect that is already there therefore isn't
    // handed the new value, even if the skill has been raised since.
    if (!::Battles::StatusEffects::Prolong(character, Effect::Id, turns))
        character->AddStatusEffect(Engine::MakeShared<Effect>(character, character, value, turns));
}

// The two skills are looked up apart from each other, so one potion can start or lengthen both
// effects.
static void AfterHealthPotion(const Who& character) {
    if (!IsFighting(character)) return;
    if (const auto skill = Learned<Defensive::HpPotionEfficiency>(character, SkillID::HpPotionEfficiency))
        AddOrProlong<HpPotionEfficiencyStatusEffect>(character, PassiveBonus(character, SkillID::HpPotionEfficiency), skill->_turns);
    if (const auto skill = Learned<Items::HeartyBrew>(character, SkillID::HeartyBrew))
        AddOrProlong<HeartyBrewStatusEffect>(character, skill->_focusRegenPerTurn, skill->_turns);
}

static void AfterFocusPotion(const Who& character) {
    if (const auto skill = Learned<Defensive::FpPotionEfficiency>(character, SkillID::FpPotionEfficiency); skill && IsFighting(character))
        AddOrProlong<FpPotionEfficiencyStatusEffect>(character, PassiveBonus(character, SkillID::FpPotionEfficiency), skill->_turns);
    // Unlike the skill above, this one also works outside of a fight.
    if (const auto skill = Learned<Items::EnchantedBrew>(character, SkillID::EnchantedBrew)) {
        const int before = character->Health();
        // A _healPercent of 0.1 with a maximum of 250 asks for 25 health. The name is shown only
        // if health really rose, so a potion drunk at full health stays silent.
        character->Heal(RoundToInt(skill->_healPercent * static_cast<float>(character->MaxHealth())), false, true);
        if (character->Health() > before) DamageNumbersManager::DoNameMiddle(skill->GetName());
    }
}

// Takes one bad effect away, whichever it is.
static bool Purify(const Who& character) {
    // Buildups are in this list too, as long as they are negative and removable, since
    // GetAllStatusEffectsOfType gathers both kinds.
    const auto effects = character->GetAllStatusEffectsOfType(::Battles::StatusEffects::StatusEffectType::Negative, true);
    if (character->GetSkillLevel(SkillID::Purify) <= 0 || effects.empty()) return false;
    const int chosen = [&] {
        const ::Battles::BattleRandom::Scope random;
        // The result serves as an index, so the empty list must have been turned away before this
        // roll.
        return Engine::Random::Range(0, static_cast<int>(effects.size()));
    }();
    effects[static_cast<std::size_t>(chosen)]->RemoveStatusEffect();
    return true;
}

// Pure Armor and the longer Afterlife are rewards for a removed effect: without the skill Purify,
// or with nothing to remove, neither of them happens.
static void AfterPlayersPotion(const Who& player) {
    if (Purify(player)) {
        if (const auto skill = Learned<Defensive::PureArmor>(player, SkillID::PureArmor); skill && IsFighting(player))
            AddOrProlong<PureArmorStatusEffect>(player, PassiveBonus(player, SkillID::PureArmor), skill->_turns);
        const auto afterlife = player->GetStatusEffect(StatusEffectId::Afterlife);
        const float turns = PassiveBonus(player, SkillID::ExtendedAfterlife);
        // Only an Afterlife with at least one turn left is lengthened. With 2 turns left and a
        // bonus of 1 it gets 3.
        if (afterlife && afterlife->TurnsLeft() >= 1 && turns > 0) {
            afterlife->SetTurnsLeft(afterlife->TurnsLeft() + RoundToInt(turns));
            DamageNumbersManager::DoNameMiddle(afterlife->StatusEffectName());
        }
    }
    // Stands outside of the branch above, so it works whether or not an effect was removed. Higher
    // levels add no more than the first: one turn for each Ethereal effect.
    if (player->GetSkillLevel(SkillID::EtherealPotions) >= 1)
        for (const auto& effect : player->StatusEffects())
            if (effect->StatusEffectId() == StatusEffectId::Ethereal) effect->SetTurnsLeft(effect->TurnsLeft() + 1);
}

// --- all of it ---

void Character::ConsumeItem(const Engine::Shared<PersistentItem>& item, bool doAnimation) {
    // Anything but a consumable is ignored without a word.
    if (!item || !item->item || item->item->ItemType != ItemType::Consumable) return;
    const ConsumableType type = item->item->GetConsumableType();
    if (doAnimation && ConsumableTypeExtensions::GetAnimationType(type) != ConsumableAnimationType::None &&
        ConsumableTypeExtensions::ShouldUseAnimation(type)) {
        // On this way nothing is applied here. The routine gets the item and the call returns, so
        // a caller can't count on the effect being there already.
        StartRoutine(StateMachine::ConsumeConsumableState::Consume(this, item));
        return;
    }
    // Turns the potion's percentage into points of a maximum: 0.3 of 150 gives 45.
    const auto share = [&](int maximum) {
        return RoundToInt(static_cast<float>(maximum) * ::Util::Formulas::GetPotionPercentage(this, item));
    };
    const Who opponent = OpponentOf(this);
    switch (type) {
        case ConsumableType::HealthPotion:
            // The first flag forbids revival, so a health potion does nothing for a character at 0
            // health.
            Heal(share(MaxHealth()), false, true);
            AfterHealthPotion(this);
            break;
        case ConsumableType::FocusPotion:
            DrinkFocusPotion(this, share(MaxFocus()));
            AfterFocusPotion(this);
            break;
        case ConsumableType::PrismaticPotion: DrinkPrismaticPotion(this, item); break;
        case ConsumableType::WatchersEye:
            // In peace there is no opponent, and the item passes without effect.
            if (opponent) AddOrStack<WatchersEyeStatusEffect>(this, opponent, item);
            break;
        case ConsumableType::WitchFinger:
            // A second finger does nothing while the first still works: it neither stacks nor
            // renews it.
            if (opponent && !opponent->GetStatusEffect<WitchFingerStatusEffect>())
                opponent->AddStatusEffect(Engine::MakeShared<WitchFingerStatusEffect>(this, opponent, item));
            break;
        case ConsumableType::MoonfangCandy: AddOrStack<MoonfangCandyStatusEffect>(this, this, item); break;
        case ConsumableType::CursedCandyApple: EatCursedCandyApple(this, item); break;
        default: break;
    }
    // Comes after the switch, so the potion's own effect is in place before Purify picks one to
    // remove. It covers every type that counts as a potion, also those without a follow-up of
    // their own above.
    if (Engine::RefCast<Player>(Who(this)) && ConsumableTypeExtensions::IsPotion(type)) AfterPlayersPotion(this);
}

}
