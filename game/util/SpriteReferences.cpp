/*
 * Finds the sprite for a damage type, a mechanic type, a status effect or a lineage in lists that
 * are reflected fields of one component. The getters share a single search and differ only in the
 * list and the member they compare. OnCreated makes the component reachable through Instance.
 */
#include "game/util/SpriteReferences.h"

#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "game/character/Lineage.h"
#include "game/items/DamageType.h"
#include "game/items/HandHeldMechanicType.h"

REFLECT(Util::DamageTypeSpriteReference)
    FIELD(DamageType)
    FIELD(Sprite)
END
REFLECT(Util::HandHeldMechanicTypeSpriteReference)
    FIELD(HandHeldMechanicType)
    FIELD(Sprite)
END
REFLECT(Util::StatusEffectSpriteReference)
    FIELD(StatusEffectId)
    FIELD(Sprite)
END
REFLECT(Util::LineageSpriteReference)
    FIELD(Lineage)
    FIELD(Sprite)
END
REFLECT(Util::SpriteReferences, Engine::Component)
    FIELD(_damageTypeSpriteReferences)
    FIELD(_handHeldMechanicTypeSpriteReferences)
    FIELD(_statusEffectSpriteReferences)
    FIELD(_lineageSpriteReferences)
    FIELD(_spriteMaterial)
END

namespace Util {

using Sprite = Engine::Asset<Engine::Sprite>;

Engine::Ref<SpriteReferences> SpriteReferences::Instance;

void SpriteReferences::OnCreated() {
    Component::OnCreated();
    // Set without a check, so with two components the one created last answers.
    Instance = this;
}

// The pointer to a member lets one search serve four unrelated structs. It goes from the front, so
// of two entries with the same key the earlier one wins.
template <class Reference, class Key>
static Sprite FirstOf(const std::vector<Reference>& references, Key Reference::* member, Key key) {
    for (const Reference& reference : references)
        if (reference.*member == key) return reference.Sprite;
    // To the caller, a missing entry looks the same as an entry whose sprite is empty.
    return {};
}

Sprite SpriteReferences::GetDamageTypeSprite(::DamageType damageType) const {
    return FirstOf(_damageTypeSpriteReferences, &DamageTypeSpriteReference::DamageType, damageType);
}
Sprite SpriteReferences::GetHandHeldMechanicTypeSprite(::HandHeldMechanicType mechanicType) const {
    return FirstOf(_handHeldMechanicTypeSpriteReferences, &HandHeldMechanicTypeSpriteReference::HandHeldMechanicType, mechanicType);
}
Sprite SpriteReferences::GetStatusEffectSprite(int statusEffectId) const {
    // An entry whose id was left at its default is found under 0.
    return FirstOf(_statusEffectSpriteReferences, &StatusEffectSpriteReference::StatusEffectId, statusEffectId);
}
Sprite SpriteReferences::GetLineageSprite(::Character::Lineage lineage) const {
    return FirstOf(_lineageSpriteReferences, &LineageSpriteReference::Lineage, lineage);
}

}
