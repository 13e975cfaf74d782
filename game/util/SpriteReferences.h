/*
 * Declares pairs of a key and its sprite, and the component that holds a list of each kind
 * together with a material. Enums and asset types are only declared ahead, which spares those who
 * include this their full definitions.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <vector>

// A scoped enum is int wide unless it says otherwise, so this is enough to hold one by value
// below.
enum class DamageType;
enum class HandHeldMechanicType;
namespace Character {
enum class Lineage;
}
namespace Engine {
class Material;
class Sprite;
}

namespace Util {

// The member bears the name of its type, so the enum needs the leading colons.
struct DamageTypeSpriteReference {
    ::DamageType DamageType{};
    Engine::Asset<Engine::Sprite> Sprite;
};
struct HandHeldMechanicTypeSpriteReference {
    ::HandHeldMechanicType HandHeldMechanicType{};
    Engine::Asset<Engine::Sprite> Sprite;
};
struct StatusEffectSpriteReference {
    int StatusEffectId = 0;
    Engine::Asset<Engine::Sprite> Sprite;
};
struct LineageSpriteReference {
    ::Character::Lineage Lineage{};
    Engine::Asset<Engine::Sprite> Sprite;
};

// The small signs that panels and texts put beside damage, effects and bloodlines; none for what has no sign.
class SpriteReferences : public Engine::Component {
public:
    // The newest; none outside scenes that have one.
    static Engine::Ref<SpriteReferences> Instance;

    Engine::Asset<Engine::Sprite> GetDamageTypeSprite(::DamageType damageType) const;
    Engine::Asset<Engine::Sprite> GetHandHeldMechanicTypeSprite(::HandHeldMechanicType mechanicType) const;
    Engine::Asset<Engine::Sprite> GetStatusEffectSprite(int statusEffectId) const;
    Engine::Asset<Engine::Sprite> GetLineageSprite(::Character::Lineage lineage) const;
    // Refers to the component's own field; copy it to keep it longer than the component.
    const Engine::Asset<Engine::Material>& SpriteMaterial() const { return _spriteMaterial; }

protected:
    void OnCreated() override;

private:
    // Order matters only for duplicate keys: the first entry is used.
    std::vector<DamageTypeSpriteReference> _damageTypeSpriteReferences;
    std::vector<HandHeldMechanicTypeSpriteReference> _handHeldMechanicTypeSpriteReferences;
    std::vector<StatusEffectSpriteReference> _statusEffectSpriteReferences;
    std::vector<LineageSpriteReference> _lineageSpriteReferences;
    Engine::Asset<Engine::Material> _spriteMaterial;

    REFLECTED
};

}
