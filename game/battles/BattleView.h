#pragma once
#include "engine/routine/Tween.h"
#include "engine/ui/Toggle.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleStatusEffectPanel.h"
#include "game/battles/CharacterPopup.h"
#include "game/ui/framework/View.h"

#include <string>
#include <vector>

enum class HandHeldMechanicType;
namespace Battles {
class BattleController;
}
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class CanvasGroup;
class Image;
class UiText;
}

namespace UI {
class TimedLabel;
}

namespace Battles::UI {

class BattleQueueIndicatorManager;
class BattleTurnIndicator;
class CharacterBar;
class FloatingBuildup;

// How long each part of the picture takes that opens a duel, in seconds.
struct VersusGraphicTimings {
    float FadeInCanvasGroupDuration = 0.5f, DelayBeforePlayerTween = 0.5f, TweenPlayerDuration = 1, DelayBeforeVersusPunch = 0.5f,
          VersusPunchDuration = 0.5f, DelayBeforeFadeCanvasGroupOut = 2, FadeOutCanvasGroupDuration = 0.5f;
};

// The sign of one mechanic that flies to its bar.
struct FloatingBuildupData {
    HandHeldMechanicType BuildUp{};
    Engine::Ref<UI::FloatingBuildup> FloatingBuildup;
};

// The battle screen. It decides nothing: the fight tells it what to show.
class BattleView : public ::UI::Views::View {
public:
    bool BelongsToWorld() const override { return false; }

    Engine::Ref<BattlePlayerRegularTurnPanel> _playerRegularTurnPanel;
    Engine::Ref<BattlePlayerComboTurnPanel> _playerComboTurnPanel;
    Engine::Ref<Engine::Toggle> _autoBattleToggle;
    Engine::Ref<BattleStatusEffectPanel> StatusEffectPanel() const { return _statusEffectPanel; }

    // --- told by the fight (BattleView.cpp) ---
    // For the fighters of this fight: bars, names, round, queue, the icons of effects that they bring along.
    void Setup(Engine::Ref<BattleController> fight);
    // As if no fight had been.
    void ResetView();
    void SetupPlayerBars(Engine::Ref<::Character::Character> player);
    void SetupOpponentBars(Engine::Ref<::Character::Character> opponent);
    void ShowCharacterBars(bool isShown);
    void ShowTurnIndicator(bool isShown);
    void MarkOpponentBeaten(int number);  // 1 is the first
    // They wait for the end of a talk, except in duels.
    void ShowPlayerTurnPanel(bool isShown) { ShowPanel(false, isShown); }
    void ShowComboTurnPanel(bool isShown) { ShowPanel(true, isShown); }
    // The first bar of this character that shows this stat; none is fine.
    Engine::Ref<CharacterBar> GetCharacterBar(const Engine::Ref<::Character::Character>& character, ::Character::CharacterStat stat) const;
    void ShowBuildupEffectsAt(Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic);

    // --- words on the screen (BattleMessages.cpp) ---
    // What was held or tapped, for a while.
    void Explain(const std::string& text);
    // The line at the top. With a duration it goes by itself.
    void SetTopLabel(const std::string& text, bool autoEnable, bool shake, float duration = 0);
    void ShowTopLabel(bool isShown, bool shake = false);
    // The same line, to be read within a second: large, above all numbers, and alone up there.
    void SetLastWord(const std::string& text);
    // A duel's countdown, which doesn't depend on this view being open.
    void SetupTimer(float seconds);
    void ClearTimer();
    // What the opponent does, where the choices lie in the player's own turn. Empty: nothing.
    void ShowOpponentsTurn(const std::string& text);
    void ShowComboTurnNotification();
    void ShowBrutalSlainNotification();
    void ShowGreatEnemySlainNotification();
    // The picture that opens a duel; wait until it is complete.
    Engine::Tween DOVersusGraphic(const std::string& playerName, int playerLevel, int playerRank, const std::string& opponentName,
        int opponentLevel, int opponentRank);
    const UI::VersusGraphicTimings& VersusGraphicTimings() const { return _versusGraphicTimings; }

    // --- who the fighters are ---
    // None for who isn't one of the two.
    Engine::Ref<CharacterPopup> GetPopupForCharacter(const Engine::Ref<::Character::Character>& character) const;
    void ShowPlayerPopup();
    void ShowOpponentPopup();
    virtual void TogglePlayerPopup();
    virtual void ToggleOpponentPopup();
    virtual void CloseCharacterPopups();
    virtual bool IsAnyCharacterPopupOpen() const;
    virtual Engine::Ref<CharacterPopup> OpenCharacterPopup() const;

    // --- settings and the fight that fights itself ---
    virtual void ShowMenu(bool isShown);
    virtual bool IsSettingsMenuOpen() const;
    virtual bool IsAutoBattleToggleVisible() const;
    void UpdateAutoBattleToggle(Engine::Ref<BattleController> fight);

protected:
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    using Bars = std::vector<Engine::Ref<CharacterBar>>;
    static bool IsOpen(const Engine::Ref<CharacterPopup>& popup);
    void ShowPanel(bool isCombo, bool isShown);
    void ShowPanelNow(bool isCombo, bool isShown);
    Engine::Routine ShowPanelAfterTalk(bool isCombo, bool isShown);
    void OnAutoBattleToggleValueChanged(bool isOn);
    Engine::Routine SpawnBuildupEffects(Engine::Ref<::Character::Character> target, ::HandHeldMechanicType mechanic);
    Engine::Routine HideTopLabelLater(float seconds);
    Engine::Routine CountDown(float seconds);
    static void Announce(const Engine::Ref<Engine::CanvasGroup>& group, float in, float stay, float out);

    Engine::Ref<BattleStatusEffectPanel> _statusEffectPanel;
    Engine::Ref<Engine::Object> _characterBars;
    Bars _playerBars, _opponentBars;
    Engine::Ref<BattleTurnIndicator> _turnIndicator;
    Engine::Ref<BattleQueueIndicatorManager> _battleQueueIndicatorManager;
    Engine::Ref<Engine::UiText> _playerNameLabel, _opponentNameLabel, _topLabel, _timerLabel, _opponentsTurnLabel;
    Engine::Ref<Engine::CanvasGroup> _comboTurnNotification, _brutalSlainNotification, _greatEnemySlainNotification;
    Engine::Ref<CharacterPopup> _playerPopup, _opponentPopup;
    Engine::Ref<Engine::Object> _settings;
    Engine::Ref<::UI::TimedLabel> _description;

    Engine::Ref<Engine::CanvasGroup> _versusCanvasGroup;
    Engine::Ref<Engine::UiText> _versusPlayerNameLabel, _versusPlayerRankLabel, _versusOpponentNameLabel, _versusOpponentRankLabel;
    // Where each of the four slides in from.
    Engine::Ref<Engine::Object> _versusPlayerNameOriginTransform, _versusPlayerRankOriginTransform, _versusOpponentNameOriginTransform,
        _versusOpponentRankOriginTransform;
    Engine::Ref<Engine::Image> _versusImage;
    Engine::Ref<Engine::ShineEffect> _versusShiny;
    UI::VersusGraphicTimings _versusGraphicTimings;

    Engine::Ref<Engine::RectTransform> _floatingTipParent;
    std::vector<FloatingBuildupData> _floatingBuildups;
    int _buildupEffectSpawnCount = 8;
    float _buildupEffectRadius = 1;  // in world units

    Engine::RoutineHandle _delayedPlayerPanelRoutine, _topLabelRoutine, _timerRoutine;

    REFLECTED
};

}
