#pragma once
#include "engine/object/Event.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"
#include "engine/text/Label.h"
#include "game/ui/framework/ViewManager.h"

#include <string>
#include <vector>

namespace Engine {
class Image;
class Joystick;
class RectTransform;
class UiText;
enum class JoystickMode;
}
namespace Battles {
class BattleController;
enum class BattlePhase;
}
namespace Character {
class HumanoidPuppetController;
}
namespace UI {
class CompareItemPopup;
class ConfirmPopup;
class CurrencyExchangePopup;
class DiceRollPopup;
class HUD;
class InputPopup;
class InspectOnlineCharacter;
class Leaderboard;
class LevelUpPopup;
class LootBagPopup;
class MultiOptionPopup;
class NewContentPopup;
class PremiumChestPopup;
class ShrineMenu;
class SliderPopup;
namespace Chat {
class ChatView;
}
namespace Dungeon {
class DungeonLootPopup;
}
namespace Noticeboard {
class NoticePopup;
}
}
namespace World {
class InteractableAction;
}

// The root of the world scene's interface: its views, its popups, the fader and the interact button.
class UIManager : public UI::Views::ViewManager {
public:
    // That of the world which is open; none elsewhere.
    static Engine::Ref<UIManager> Current();

    Engine::Ref<::UI::HUD> HUD;
    Engine::Ref<Engine::Object> InteractButton;
    Engine::Ref<Engine::Object> InteractButtonKey;
    Engine::Ref<Engine::UiText> InteractButtonText;
    Engine::Ref<Engine::Joystick> Joystick;
    Engine::Ref<::UI::SliderPopup> SliderPopup;
    Engine::Ref<::UI::InputPopup> InputPopup;
    Engine::Ref<::UI::ConfirmPopup> ConfirmPopup;
    Engine::Ref<::UI::MultiOptionPopup> MultiOptionPopup;
    Engine::Ref<::UI::LevelUpPopup> LevelUpPopup;
    Engine::Ref<::UI::CompareItemPopup> CompareItemPopup;
    Engine::Ref<::UI::LootBagPopup> LootBagPopup;
    Engine::Ref<::UI::PremiumChestPopup> PremiumChestPopup;
    Engine::Ref<::UI::Dungeon::DungeonLootPopup> DungeonLootPopup;
    Engine::Ref<::UI::DiceRollPopup> DiceRollPopup;
    Engine::Ref<::UI::Noticeboard::NoticePopup> NoticePopup;
    Engine::Ref<::UI::InspectOnlineCharacter> InspectOnlineCharacter;
    Engine::Ref<::UI::ShrineMenu> ShrineMenu;
    Engine::Ref<Engine::RectTransform> ScaledWithChatRoot;
    Engine::Ref<::UI::NewContentPopup> GenericNewContentPopup;
    Engine::Ref<::UI::CurrencyExchangePopup> CurrencyExchangePopup;
    Engine::Ref<::UI::Leaderboard> Leaderboard;
    Engine::Ref<Engine::UiText> Text;
    Engine::Ref<::UI::Chat::ChatView> ChatView;
    // The player's picture in the menus: a figure that stands far from the world, before a camera of its own.
    Engine::Ref<::Character::HumanoidPuppetController> UiPlayerPuppet;

    // The fader covers the picture, and uncovers it. Of two that overlap the later one has the last word.
    Engine::Tween FadeOut(float duration = 0.5f);
    Engine::Tween FadeIn(float duration = 0.5f);
    // From the first shade to the last. No finger finds anything below it, so no key should.
    bool IsDark() const;
    // The picture while a dungeon room loads, and the title in the middle of the screen.
    Engine::Tween FadeInDungeonSplash(float duration);
    Engine::Tween FadeOutDungeonSplash(float duration);
    Engine::Tween FadeInText(const std::string& text, float duration, Engine::VerticalTextAlignment alignment);
    Engine::Tween FadeOutText(float duration);

    // What can be done where the player stands; the button offers what came last.
    void AddInteractableAction(Engine::Shared<::World::InteractableAction> action);
    void RemoveInteractableAction(Engine::Shared<::World::InteractableAction> action);
    // Not in the dark, nor with the press that ended a talk.
    bool CanInteract() const;
    void InteractPressed();
    const std::vector<Engine::Shared<::World::InteractableAction>>& InteractableActions() const { return _interactableActions; }

    // The stage belongs to whoever fights or travels between worlds. Meanwhile no view of the world opens, and its pages make way: see
    // UI::WorldPage.
    bool IsStageTaken() const { return _isStageTaken; }
    void UpdateStage();
    Engine::Event<bool> StageChanged;

    void UpdateHUDVisibility();
    void ForceShowHUD(bool show);
    // Bound to the dialogue runner in the scene.
    void OnConversationStart() { OnConversationChanged(); }
    void OnConversationEnd() { OnConversationChanged(); }

protected:
    void OnStarted() override;
    bool MayOpen(const UI::Views::View& view) const override { return !_isStageTaken || !view.BelongsToWorld(); }
    void OnViewOpened() override;
    void OnViewClosed() override;

private:
    Engine::Tween Fade(const Engine::Ref<Engine::Image>& image, int& lastFade, float alpha, float duration);
    void UpdateInteractButton();
    void OnConversationChanged();
    void OnBattlePhaseChanged(Engine::Ref<Battles::BattleController> fight, Battles::BattlePhase phase);
    void OnJoystickTypeChanged(Engine::JoystickMode mode);

    Engine::Ref<Engine::Image> _faderImage, _dungeonSplashImage;
    std::vector<Engine::Shared<::World::InteractableAction>> _interactableActions;  // the last one is on top
    int _lastFaderFade = 0, _lastSplashFade = 0;                                    // who owns the picture
    bool _isStageTaken = false;

    REFLECTED
};
