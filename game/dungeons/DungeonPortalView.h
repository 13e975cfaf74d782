#pragma once
#include "engine/object/Callback.h"
#include "game/dungeons/DungeonModifier.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/View.h"

#include <vector>

namespace Engine {
class Button;
class Graphic;
class ScrollView;
class UiEffect;
class UiText;
}

namespace UI::Dungeon {

// One difficulty setting, with its two buttons.
class DungeonPortalModifierEntry : public Engine::Component {
public:
    Engine::Callback<void()> OnLevelChangedCallback;

    void Increase() { ChangeLevel(1); }
    void Decrease() { ChangeLevel(-1); }
    void UpdateState();

protected:
    void OnEnabled() override;

private:
    void ChangeLevel(int step);

    Engine::Ref<Engine::UiText> _header, _valueLabel;
    Engine::Ref<Engine::Button> _minusButton, _plusButton;
    ::World::Dungeons::DungeonModifier _dungeonModifier = ::World::Dungeons::DungeonModifier::None;

    REFLECTED
};

// More essence for who dares more: one of three stages.
class DungeonPortalRewardBonusEntry : public Engine::Component {
public:
    void Setup(bool isActive, float value);

private:
    Engine::Ref<Engine::Object> _indicatorDisabled, _indicatorEnabled;
    Engine::Ref<Engine::Graphic> _essenceIcon;
    Engine::Ref<Engine::UiEffect> _essenceGrayscaleEffect;
    Engine::Ref<Engine::UiText> _label;

    REFLECTED
};

// The gate before a run: how hard it will be, what that earns, and how the last one went.
class DungeonPortalView : public Views::View {
public:
    // Once in five seconds, whatever he presses.
    void TryEnter();
    void OpenLeaderboard();

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void UpdateState();
    void HandleControllerInput();

    std::vector<Engine::Ref<DungeonPortalModifierEntry>> _modifierEntries;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Ref<Engine::Object> _portalTransform, _lightningTransform;
    float _portalRotationSpeed = 0, _lightningRotationSpeed = 0;  // degrees a second
    std::vector<Engine::Ref<DungeonPortalRewardBonusEntry>> _rewardBonusEntries;
    Engine::Ref<Engine::UiText> _lastDecentDepthLabel, _lastDescentKillsLabel;
    PadCursor _cursor{PadCursor::Column, 1.2f};
    double _enterDungeonTime = 0;

    REFLECTED
};

}
