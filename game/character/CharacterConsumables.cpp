// What potions and other things do to who takes them.
#include "game/battles/BattleController.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/ConsumeConsumableState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

namespace Character {

using ::Battles::DamageNumbersManager;
using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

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
    switch (type) {
        case ConsumableType::HealthPotion: Heal(share(MaxHealth()), false, true); break;
        case ConsumableType::FocusPotion: {
            const int before = Focus();
            SetCharacterStat(CharacterStat::Focus, static_cast<float>(before + share(MaxFocus())));
            if (Focus() > before)
                DamageNumbersManager::DoFocusNumber(static_cast<float>(Focus() - before), GetTransform(PuppetTransform::Above)->Position());
            break;
        }
        default: break;
    }
}

}
