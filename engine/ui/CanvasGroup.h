#pragma once
#include "engine/ui/UiComponent.h"

namespace Engine {

// Fades, locks or opens a whole part of the interface. The three are separate things: an invisible group still takes hits, and
// one that is not interactable doesn't let them through to what lies behind.
class CanvasGroup : public UiComponent {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = std::clamp(alpha, 0.0f, 1.0f); }
    // The group's own flag; groups above may still forbid it.
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool BlocksHits() const { return _blocksHits; }
    void SetBlocksHits(bool blocks) { _blocksHits = blocks; }

protected:
    void OnEnabled() override { TellContextChanged(); }
    void OnDisabled() override { TellContextChanged(); }
    void Narrow(UiContext& context) const override;

private:
    float _alpha = 1;
    bool _interactable = true, _blocksHits = true;

    REFLECTED
};

}
