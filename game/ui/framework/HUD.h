/*
 * Declares the display as a set of canvas groups with bars, labels and buttons in them, and the
 * calls that other code uses to show, fade or operate it. Public methods are the way in for
 * scripts, shortcuts and button handlers, while the private ones answer signals. Most game and
 * engine types are only declared ahead here, so the sources that use this header include what they
 * need themselves.
 */
#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Tween.h"
#include "game/input/PriorityComponent.h"

class PersistentItem;
namespace Battles::UI {
class CharacterBar;
}
namespace Character {
// An enumeration declared ahead like this has int beneath it, so its full definition must not name
// another type. The same holds for ScreenChangeType.
enum class CharacterStat;
}
namespace Engine {
class Button;
class CanvasGroup;
class Image;
class RawImage;
class UiText;
}
namespace QuestSystem {
class Quest;
}
namespace Util {
enum class ScreenChangeType;
}

namespace UI {

namespace Crafting {
class CraftingPanel;
}
class XpBar;

// The world scene's display: bars, minimap, area name, buttons. It goes away for fights and full views, and fades for dialogues,
// rests and scripted moments. While it is there, the world hears the player's shortcuts.
class HUD : public ControllerSupport::PriorityComponent {
public:
    void UpdateHudVisibility();
    // Scripts that want the picture for themselves add 1, and take it back.
    int HideHudCounter() const { return _hideHudCounter; }
    // Sets the count itself rather than adding to it, so callers read the present value first, as
    // HiddenHud does.
    void SetHideHudCounter(int count);
    Engine::Tween DOFade(float endAlpha, float duration);
    void SetHudAlpha(float alpha);
    float GetHudAlpha() const;

    void TryOpenMap();
    // True only while the button takes input, not during its fade-out.
    bool IsLevelUpAvailable() const;
    void TryOpenLevelUp();
    void OnLevelUpButtonClicked();
    void OpenLevelUpPopup();
    void UpdateLevelUpButton();
    void TryShowBarrelAd();
    void OnShowAdResult(bool wasEarned);
    void UpdateBarrelAd();

    Engine::Ref<::Battles::UI::CharacterBar> PrimaryCurrencyBar() const { return _primaryCurrencyBar; }
    Engine::Ref<Engine::Button> BarrelAdButton() const { return _barrelAdButton; }
    Engine::Ref<Engine::Button> IapShopButton() const { return _iapShopButton; }
    Engine::Ref<Crafting::CraftingPanel> CraftingPanel() const { return _craftingPanel; }

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    // In seconds, shared by the fades that the display starts by itself; DOFade gets its length
    // from the caller.
    static constexpr float TweenDuration = 0.5f;

    // State of one button that asks for attention. Wait keeps a second routine from starting while
    // one is pending, and Shake is kept for replay.
    struct ShinePrompt {
        Engine::Ref<Engine::Image> Image;
        Engine::RoutineHandle Wait;
        Engine::Tween Shake;
    };

    void OnCurrentPlayerChanged();
    void OnPlayerAreaChanged();
    void OnPlayerStatChanged(::Character::CharacterStat stat);
    void FlashBarsInDialogue();
    void OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest);
    void OnPlayerItemAdded(Engine::Shared<::PersistentItem> item);
    void OnScreenChanged(::Util::ScreenChangeType change);
    void ListenToPlayers(bool isOn);
    void ShowGroup(const Engine::Ref<Engine::CanvasGroup>& group, bool isShown);
    // Takes a member pointer, so one routine serves both prompts.
    Engine::Routine ShineRoutine(ShinePrompt HUD::* which);
    void Shine(ShinePrompt& prompt);

    Engine::Ref<Engine::Image> _questButtonImage, _inventoryButtonImage;
    Engine::Ref<::Battles::UI::CharacterBar> _healthBar, _focusBar;
    Engine::Ref<XpBar> _xpBar;
    Engine::Ref<::Battles::UI::CharacterBar> _primaryCurrencyBar;
    Engine::Ref<Engine::Button> _barrelAdButton;
    Engine::Ref<Engine::UiText> _barrelFreeButtonText;
    Engine::Ref<Engine::Button> _iapShopButton, _levelUpButton, _chatButton;
    Engine::Ref<Engine::CanvasGroup> _levelUpButtonHolder;
    Engine::Ref<Engine::Object> _levelUpLabel, _newSkillLabel;  // what the button offers
    Engine::Ref<Crafting::CraftingPanel> _craftingPanel;
    Engine::Ref<Engine::UiText> _areaNotificationText;
    Engine::Ref<Engine::CanvasGroup> _areaNotificationGroup;
    Engine::Ref<Engine::RawImage> _minimapImage;
    Engine::Ref<Engine::CanvasGroup> _minimapArrows;
    Engine::Ref<Engine::Image> _minimapCaveImage;
    // Crafting and the unsorted rest are apart from the four corner and edge groups because
    // crafting follows a rule of its own at shrines and in dungeons.
    Engine::Ref<Engine::CanvasGroup> _topLeft, _topMiddle, _topRight, _bottomRight, _craftingGroup, _unsorted;

    ShinePrompt _questPrompt, _inventoryPrompt;
    // Above 0 the groups are hidden.
    int _hideHudCounter = 0;
    char _minimapId = 0;  // its address names the minimap's tweens

    REFLECTED
};

}
