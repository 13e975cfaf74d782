// What potions and other things do to who takes them.
// To be built: what skills add to a potion.
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/statuseffects/ConsumableStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/ConsumeConsumableState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/HelperMethods.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

namespace Character {

using ::Battles::BattleController, ::Battles::DamageNumbersManager;
using namespace ::Battles::StatusEffects::ConsumableStatusEffects;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// Whom the character fights; none in peace.
static Who OpponentOf(const Who& character) {
    const auto fight = BattleController::Instance;
    return fight && fight->IsCharacterPartOfBattle(character, false) ? fight->GetOpponentTo(character) : Who();
}

template <class Effect>
static void AddOrStack(const Who& source, const Who& target, const Consumable& item) {
    if (const auto present = target->GetStatusEffect<Effect>()) present->IncreaseStack();
    else target->AddStatusEffect(Engine::MakeShared<Effect>(source, target, item));
}

static void DrinkPrismaticPotion(const Who& character, const Consumable& item) {
    if (const auto present = character->GetStatusEffect<PrismaticPotionStatusEffect>())
        present->SetTurnsLeft(PrismaticPotionStatusEffect::DefaultTurns);
    else character->AddStatusEffect(Engine::MakeShared<PrismaticPotionStatusEffect>(character, character, item));
}

static void EatCursedCandyApple(const Who& character, const Consumable& item) {
    using ::Battles::StatusEffects::StatusEffectType;
    const bool isGood = [] {
        const ::Battles::BattleRandom::Scope random;
        return ::Util::HelperMethods::RollChance(0.5f);
    }();
    character->AddStatusEffect(Engine::MakeShared<CursedCandyAppleStatusEffect>(
        character, character, item, isGood ? StatusEffectType::Positive : StatusEffectType::Negative));
}

static void DrinkFocusPotion(const Who& character, int amount) {
    const int before = character->Focus();
    character->SetCharacterStat(CharacterStat::Focus, static_cast<float>(before + amount));
    const int gained = character->Focus() - before;
    if (gained > 0)
        DamageNumbersManager::DoFocusNumber(static_cast<float>(gained), character->GetTransform(PuppetTransform::Above)->Position());
}

void Character::ConsumeItem(const Engine::Shared<PersistentItem>& item, bool doAnimation) {
    if (!item || !item->item || item->item->ItemType != ItemType::Consumable) return;
    const ConsumableType type = item->item->GetConsumableType();
    if (doAnimation && ConsumableTypeExtensions::GetAnimationType(type) != ConsumableAnimationType::None &&
        ConsumableTypeExtensions::ShouldUseAnimation(type)) {
        StartRoutine(StateMachine::ConsumeConsumableState::Consume(this, item));
        return;
    }
    const auto share = [&](int maximum) {
        return RoundToInt(static_cast<float>(maximum) * ::Util::Formulas::GetPotionPercentage(this, item));
    };
    const Who opponent = OpponentOf(this);
    switch (type) {
        case ConsumableType::HealthPotion: Heal(share(MaxHealth()), false, true); break;
        case ConsumableType::FocusPotion: DrinkFocusPotion(this, share(MaxFocus())); break;
        case ConsumableType::PrismaticPotion: DrinkPrismaticPotion(this, item); break;
        case ConsumableType::WatchersEye:
            if (opponent) AddOrStack<WatchersEyeStatusEffect>(this, opponent, item);
            break;
        case ConsumableType::WitchFinger:
            if (opponent && !opponent->GetStatusEffect<WitchFingerStatusEffect>())
                opponent->AddStatusEffect(Engine::MakeShared<WitchFingerStatusEffect>(this, opponent, item));
            break;
        case ConsumableType::MoonfangCandy: AddOrStack<MoonfangCandyStatusEffect>(this, this, item); break;
        case ConsumableType::CursedCandyApple: EatCursedCandyApple(this, item); break;
        default: break;
    }
}

}
