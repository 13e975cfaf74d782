/*
 * Declares a card that knows its entry and whom to tell when it is clicked. The panel calls Setup
 * right after making the card, and the card hands the same entry back through the callback, so it
 * needs no knowledge of the panel.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "game/progression/BrutalPortrait.h"
#include "game/ui/framework/Highlight.h"

#include <vector>

namespace Engine {
class UiEffect;
class UiText;
}
namespace World {
struct WorldBrutal;
}

namespace UI::Brutals {

// One of the world's Brutals: dark and nameless until the player has met him, red once he fell.
class WorldBrutalsPanelCard : public Engine::Component {
public:
    using OnInspect = Engine::Callback<void(const ::World::WorldBrutal*)>;

    // Not owned, and null until Setup; the entry has to outlive the card's use of it.
    const ::World::WorldBrutal* WorldBrutal = nullptr;
    OnInspect ClickCallback;

    void Setup(const ::World::WorldBrutal& brutal, OnInspect clickCallback);
    // Setup must have stored the callback before a click can arrive.
    void OnClick() { ClickCallback(WorldBrutal); }
    void SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected); }
    Engine::Ref<Engine::UiText> NameLabel() const { return _nameLabel; }

protected:
    void OnDisabled() override;

private:
    Engine::Asset<Engine::Sprite> _normalFrame, _godFrame;
    Engine::Ref<Engine::Image> _frame, _background;
    // Setup picks among these tints; the background has no third one for a kill, which the red
    // overlay shows instead.
    Engine::Color _backgroundUndiscoveredTint, _backgroundDiscoveredTint;
    std::vector<Engine::Ref<Engine::Image>> _backgroundFillers;
    Engine::Color _backgroundFillerUndiscoveredTint, _backgroundFillerDiscoveredTint, _backgroundFillerKilledTint;
    Engine::Ref<Engine::Image> _portrait;
    Engine::Color _portraitUndiscoveredTint, _portraitDiscoveredTint, _portraitKilledTint;
    Engine::Ref<Engine::UiEffect> _effect;
    Engine::Ref<Engine::Object> _redOverlay;
    std::vector<Engine::Ref<Engine::Object>> _redFillers;
    Engine::Ref<Engine::Object> _outline, _cross;
    Engine::Ref<Engine::UiText> _nameLabel;
    BrutalPortrait _currentHandle;

    REFLECTED
};

}
