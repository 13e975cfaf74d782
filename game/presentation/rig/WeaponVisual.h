#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <vector>

enum class DamageType;
namespace Engine {
class Body;
class ParticleSystem;
class SpriteRenderer;
class Template;
}

namespace Rig {

// Where a piece of a weapon lies: behind the hand, in it, before it, or before even the helmet.
enum class WeaponVisualSorting { BehindHand = 0, InHand, AboveHand, AboveHelmet };

struct WeaponVisualSpriteRendererSorting {
    Engine::Ref<Engine::SpriteRenderer> _renderer;
    WeaponVisualSorting _sorting{};
    int _sortingOffset = 0;
};
struct WeaponVisualParticleSystemSorting {
    Engine::Ref<Engine::ParticleSystem> _particleSystem;
    WeaponVisualSorting _sorting{};
    int _sortingOffset = 0;
};

// What somebody holds, as a thing of its own: it can be thrown, fall and glow. A shield has an inside and a face.
class WeaponVisual : public Engine::Component {
public:
    // The depth of each layer within the figure. A shield shows its inside from then on.
    void SetupSorting(int behindHand, int inHand, int aboveHand, int aboveHelmet);
    // These do nothing without both sides.
    void SwapToBackFacing() { ShowSide(true); }
    void SwapToFrontFacing() { ShowSide(false); }
    void SetAlpha(float alpha);

    // From the first time on it has a body, whose mass stays. It touches nothing until it is clear of whoever held it, after so many seconds,
    // and lies there for good once it has come to rest: nobody stumbles over it or kicks it away.
    void SetPhysicsEnabled(bool enabled, float mass, float secondsUntilClear = 0.2f);
    Engine::Ref<Engine::Body> GetRigidbody2D() const { return _rigidbody2D; }
    // Its own picture, else the widest below it.
    Engine::Ref<Engine::SpriteRenderer> GetMainSpriteRenderer() const;

    void EnableAbyssalResonanceParticles(DamageType damageType);
    void DisableAbyssalResonanceParticles() { StopParticles(_abyssalResonanceParticleSystem); }
    void EnablePrismaticPotionParticles();
    void DisablePrismaticPotionParticles() { StopParticles(_prismaticPotionParticleSystem); }

protected:
    void OnBuilt() override;

private:
    void ShowSide(bool isBack);
    void SetCollidersEnabled(bool enabled);
    Engine::Routine Fall(float secondsUntilClear);
    // The four layers that are there, then its two sides.
    std::vector<Engine::Ref<Engine::SpriteRenderer>> Layers() const;
    std::vector<Engine::Ref<WeaponVisual>> Sides() const;
    Engine::Ref<Engine::ParticleSystem> MakeParticles(const Engine::Asset<Engine::Template>& original) const;
    void PlayParticles(Engine::ParticleSystem& particles) const;
    static void StopParticles(const Engine::Ref<Engine::ParticleSystem>& particles);

    Engine::Ref<Engine::SpriteRenderer> _behindHand, _inHand, _aboveHand,
        _aboveHelmet;  // all left out: the picture beside it is in the hand
    std::vector<WeaponVisualSpriteRendererSorting> _customSpriteSorting;
    std::vector<WeaponVisualParticleSystemSorting> _customParticleSystemSorting;
    Engine::Ref<Engine::Body> _rigidbody2D;
    Engine::Ref<WeaponVisual> _backFacing, _frontFacing;
    Engine::Ref<Engine::ParticleSystem> _abyssalResonanceParticleSystem, _prismaticPotionParticleSystem;

    REFLECTED
};

}
