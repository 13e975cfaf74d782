#pragma once
#include "game/presentation/rig/AddressableRigPart.h"
#include "game/util/LoadTurns.h"

namespace Engine {
class Template;
}

namespace Rig {

// A place on the rig for a small template: hair, a nose, a sword. The old one goes once the new one stands there.
class PrefabHolder : public AddressableRigPart {
public:
    Engine::Task<> LoadAssetReference(Reference assetReference, bool enableAfterLoad) override;
    Engine::Task<> UnloadAsset(bool hide) override;

protected:
    // Whether a template is made for this place. Hair and faces of other players are names out of their data: nothing else may wake
    // up on their heads.
    virtual bool Fits(const Engine::Object& prototype) const = 0;
    virtual void SetVisual(const Engine::Ref<Engine::Object>& visual) = 0;
    void OnAssetLoaded() override;

private:
    Engine::Ref<Engine::Object> MakeInstance(const Engine::Asset<Engine::Template>& original) const;

    Engine::Ref<Engine::Object> _instance;
    ::Util::LoadTurns _loads;
};

// The same for one kind of visual. All that a holder is told goes to what it holds, and is lost while it holds nothing.
template <class T>
class AddressablePrefabHolder : public PrefabHolder {
public:
    Engine::Ref<T> Component() const { return _component; }
    // Draws what it holds at the holder's depth within the figure.
    void SetupSorting() {
        if (_component) Sort(*_component);
    }
    void SetColor(const Engine::Color& color) {
        if (_component) _component->SetColor(color);
    }
    void SetAlpha(float alpha) override {
        if (_component) _component->SetAlpha(alpha);
    }

protected:
    bool Fits(const Engine::Object& prototype) const override { return static_cast<bool>(prototype.template Get<T>()); }
    void SetVisual(const Engine::Ref<Engine::Object>& visual) override { _component = visual ? visual->template Get<T>() : nullptr; }
    void OnAssetLoaded() override {
        PrefabHolder::OnAssetLoaded();
        SetupSorting();
    }

private:
    virtual void Sort(T& visual) const = 0;

    Engine::Ref<T> _component;
};

}
