#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/scene/AssetStore.h"

#include <vector>

namespace Engine {
class Renderer;
class Sprite;
class SpriteRenderer;
class Texture;
}

// Something on a rig that differs between a man's body and a woman's. Whoever makes the rig stores both states with the Set
// operations.
class GenderSwitch : public Engine::Component {
public:
    virtual void ApplyMaleSpecific() {}
    virtual void ApplyFemaleSpecific() {}
    virtual void SetMaleSpecific() {}
    virtual void SetFemaleSpecific() {}
    virtual void CleanUp() {}

    REFLECTED
};

// At the root of a rig: tells all switches below it, also those that are switched off.
class GenderMainSwitch : public GenderSwitch {
public:
    // Found once.
    const std::vector<Engine::Ref<GenderSwitch>>& Switches();
    void ApplyMaleSpecific() override;
    void ApplyFemaleSpecific() override;
    void CleanUp() override;

private:
    std::vector<Engine::Ref<GenderSwitch>> _switches;

    REFLECTED
};

// An object that only one of them has.
class GenderChild : public GenderSwitch {
public:
    void ApplyMaleSpecific() override { Show(maleChild, femaleChild); }
    void ApplyFemaleSpecific() override { Show(femaleChild, maleChild); }

private:
    static void Show(const Engine::Ref<Engine::Object>& shown, const Engine::Ref<Engine::Object>& hidden);
    Engine::Ref<Engine::Object> maleChild, femaleChild;

    REFLECTED
};

// A joint that sits elsewhere. No movement may touch it: it would put the joint back where it was at first.
class GenderJoint : public GenderSwitch {
public:
    void ApplyMaleSpecific() override { Owner().SetLocalPosition(localMalePosition); }
    void ApplyFemaleSpecific() override { Owner().SetLocalPosition(localFemalePosition); }
    void SetMaleSpecific() override { localMalePosition = Owner().LocalPosition(); }
    void SetFemaleSpecific() override { localFemalePosition = Owner().LocalPosition(); }

private:
    Engine::Vector3 localMalePosition, localFemalePosition;

    REFLECTED
};

// The texture of a renderer's own material.
class GenderTexture : public GenderSwitch {
public:
    Engine::Ref<Engine::Renderer> Renderer();
    void ApplyMaleSpecific() override { ApplyTexture(maleTexture); }
    void ApplyFemaleSpecific() override { ApplyTexture(femaleTexture); }
    void SetMaleSpecific() override;
    void SetFemaleSpecific() override;

private:
    void ApplyTexture(const Engine::Asset<Engine::Texture>& texture);
    Engine::Asset<Engine::Texture> maleTexture, femaleTexture;
    Engine::Ref<Engine::Renderer> _renderer;  // left out: the one beside it

    REFLECTED
};

// A picture that is loaded when it is needed. Until somebody says which, it is the man's, or the only one.
class GenderAddressableSprite : public GenderSwitch {
public:
    Engine::Ref<Engine::SpriteRenderer> SpriteRenderer();
    void ApplyMaleSpecific() override { LoadSprite(maleSprite); }
    void ApplyFemaleSpecific() override { LoadSprite(femaleSprite); }
    void CleanUp() override;

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void LoadSprite(const Engine::AssetReference& reference);
    void ApplySprite(Engine::Asset<Engine::Sprite> sprite);

    Engine::AssetReference maleSprite, femaleSprite;
    Engine::Ref<Engine::SpriteRenderer> _spriteRenderer;  // left out: the one beside it
    Engine::AssetReference _shown;
    Engine::NewestAsset<Engine::Sprite> _currentHandle;

    REFLECTED
};
