/*
 * Fills the skill's description with the discount at a given level; at 0.02 per point, level 5
 * reads 10.
 */
#include "game/skills/passives/Negotiator.h"

#include "engine/object/Reflect.h"

REFLECT(Skills::Passives::Negotiator, Skills::Skill)
    FIELD(_shopDiscountPerPoint)
END

namespace Skills::Passives {

std::string Negotiator::GetDescription(Engine::Ref<::Character::Character>, int level) const {
    return Description().Get(_shopDiscountPerPoint * static_cast<float>(level) * 100);
}

}
