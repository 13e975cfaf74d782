/*
 * Works out the range of damage or healing as a share of a character's full health, and tells the
 * reflection which fields the value sources have.
 */
#include "game/skills/npc/ValueSource.h"

#include "engine/object/Reflect.h"
#include "game/character/Character.h"
#include "game/util/FloatExtensions.h"

REFLECT_ENUM(Skills::Npc::Conditions::BattleConditionTarget, Self, Opponent)
REFLECT(Skills::Npc::Abilities::ValueSources::ValueSource, Engine::SharedObject)
END
REFLECT(Skills::Npc::Abilities::ValueSources::ConstantRangeValue, Skills::Npc::Abilities::ValueSources::ValueSource)
    FIELD(_min)
    FIELD(_max)
END
REFLECT(Skills::Npc::Abilities::ValueSources::PercentOfMaxHealth, Skills::Npc::Abilities::ValueSources::ValueSource)
    FIELD(_target)
    FIELD(_minPercentage)
    FIELD(_maxPercentage)
END

namespace Skills::Npc::Abilities::ValueSources {

std::pair<int, int> PercentOfMaxHealth::GetValueRange(const Who& self, const Who& opponent) const {
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    // Full health counts, not what is left of it. Any target but Opponent means himself.
    const auto health = static_cast<float>((_target == Conditions::BattleConditionTarget::Opponent ? opponent : self)->MaxHealth());
    // The percentages are whole numbers such as 15, not 0.15. With 10 to 15 percent of 200 health
    // the range is 20 to 30.
    return {RoundToInt(_minPercentage * health / 100), RoundToInt(_maxPercentage * health / 100)};
}

}
