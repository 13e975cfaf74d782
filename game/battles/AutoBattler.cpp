/*
 * Chooses and carries out the player's turns when automatic play is on. A panel hands over its
 * fight and itself; a regular turn ends in one potion, attack or skip, while a combo turn fills
 * the panel's queue step by step and then has the panel perform it. Both entry points ask
 * IsEnabled first, so a switch turned off takes effect at the next turn. Choices mix fixed
 * thresholds of health and focus with random picks.
 */
#include "game/battles/AutoBattler.h"

#include "engine/object/Random.h"
#include "game/backend/RemoteConfigManager.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePlayerComboTurnPanel.h"
#include "game/battles/BattlePlayerRegularTurnPanel.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/behaviours/BattleTutorial.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Settings.h"
#include "game/skills/SkillID.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

#include <algorithm>

namespace Battles {

using ::Skills::SkillID;
using ::Skills::Abilities::Ability, ::Skills::Abilities::AbilityType, ::Skills::Abilities::RegularWeaponAttackAbility;
using ::Util::Analytics, ::Util::CustomPrefs;
using Engine::Random;
using StatusEffects::StatusEffectId;
using Fight = Engine::Ref<BattleController>;
using Choice = Engine::Ref<UI::BattlePlayerComboAbilityPanel>;

// A fight counts as a tutorial when one of its loaded behaviours can be cast to BattleTutorial,
// and only while it is active.
bool AutoBattler::IsTutorialBattle() {
    const auto fight = BattleController::PVEInstance;
    return fight && fight->IsBattleActive() && std::ranges::any_of(fight->LoadedBattleBehaviours, [](const auto& behaviour) {
        return static_cast<bool>(Engine::SharedCast<Behaviours::BattleTutorial>(behaviour));
    });
}

bool AutoBattler::IsPvpBattle() { return BattleController::PVPInstance && BattleController::PVPInstance->IsBattleActive(); }

bool AutoBattler::IsEnabled() {
    const auto config = ::Backend::RemoteConfigManager::Instance;
    // As long as nothing has been chosen, the remote default is written into the setting, but not
    // before the config is initialized; until then the setting is read as it stands.
    if (!::Settings::AutoBattle.IsChosen() && config && config->IsInitialized())
        ::Settings::AutoBattle.Set(config->GetDefaultAutoBattleEnabled());
    // Two switches must agree: the setting that offers automatic play and the stored one under
    // SwitchKey, which counts as off when it was not saved.
    return ::Settings::AutoBattle.IsOn() && CustomPrefs::GetBool(SwitchKey, false) && !IsTutorialBattle() && !IsPvpBattle();
}

// Runs from 0 to 100 rather than 0 to 1: 30 of 120 health gives 25. The max with 1 keeps a maximum
// of zero from dividing by zero.
static float HealthPercent(const Fight& fight) {
    return 100.0f * static_cast<float>(fight->Player->Health()) / static_cast<float>(std::max(1, fight->Player->MaxHealth()));
}
static bool Carries(const Fight& fight, StatusEffectId effect) { return fight->Player->GetStatusEffectCount(effect) > 0; }

// --- a regular turn ---

// Earlier when the next turn is a combo, in which nobody drinks.
static bool WantsPotion(const Fight& fight) {
    // With 100 maximum health he drinks at 40 or less if the turn two further on is a combo,
    // otherwise at 20 or less. Under Afterlife he doesn't drink at all.
    const bool comboIsNext = BattleTurnManager::IsComboTurn(fight->TurnManager()->CurrentTurn + 2);
    return !Carries(fight, StatusEffectId::Afterlife) && HealthPercent(fight) <= (comboIsNext ? 40 : 20);
}

static ::HeldInHand ChooseHand(const Fight& fight) {
    const bool left = static_cast<bool>(fight->Player->GetHandHeld(::HeldInHand::Left));
    const bool right = static_cast<bool>(fight->Player->GetHandHeld(::HeldInHand::Right));
    // If just one hand holds something, that hand strikes. With both full or both empty, chance
    // decides evenly, so a hand is returned even when he carries nothing.
    if (left != right) return left ? ::HeldInHand::Left : ::HeldInHand::Right;
    return Random::Range(0.0f, 1.0f) < 0.5f ? ::HeldInHand::Left : ::HeldInHand::Right;
}

void AutoBattler::HandleRegularTurn(const Fight& fight, const Engine::Ref<UI::BattlePlayerRegularTurnPanel>& panel) {
    if (!IsEnabled()) return;
    Analytics::LogToCrashlytics("AutoBattler: HandleRegularTurn");
    const auto potion = std::ranges::find_if(panel->_consumablePanels,
        [](const auto& consumable) { return consumable && consumable->ConsumableType == ConsumableType::HealthPotion; });
    // The potion goes before everything else, even when he is rooted or ethereal, and the return
    // keeps a second action from being chosen in the same call.
    if (potion != panel->_consumablePanels.end() && WantsPotion(fight)) return (*potion)->Consume();
    if (fight->Player->IsRooted() || Carries(fight, StatusEffectId::Ethereal)) fight->ChooseToSkip();
    else fight->ChooseAttack(ChooseHand(fight), 0);
}

// --- a combo turn ---

namespace {

// Fills the queue, one thing after the other, as long as the focus lasts.
class ComboChoice {
public:
    ComboChoice(Fight fight, Engine::Ref<UI::BattlePlayerComboTurnPanel> panel)
        : _fight(std::move(fight)),
          _panel(std::move(panel)),
          _isEthereal(Carries(_fight, StatusEffectId::Ethereal)),
          _hasBitten(Carries(_fight, StatusEffectId::Bite)) {
        // A first sieve by cost, done once. AddOne tests the survivors again, because the focus
        // left may change with each queued ability.
        for (const Choice& choice : _panel->_abilityPanels)
            if (choice && choice->Ability && IsAffordable(*choice->Ability)) _choices.push_back(choice);
    }

    void Fill() {
        // Bounds the loop even if focus should not run down; normally AddOne ends it by returning
        // false.
        constexpr int Most = 50;
        for (int i = 0; i < Most && AddOne(); ++i) {}
    }

private:
    // Abilities cheaper than this, free ones included, are not considered. With 60 focus and 25
    // reserved, 35 are left: a cost of 30 passes, 40 and 10 do not.
    static constexpr int LeastCost = 19;

    int FocusLeft() const { return _fight->Player->Focus() - _fight->Player->ReservedFocus(); }
    bool IsAffordable(const Ability& ability) const {
        const int cost = ability.GetFocusCost(_fight->Player);
        return cost >= LeastCost && cost <= FocusLeft();
    }
    bool CanStrike(::HeldInHand hand) const {
        const auto& button = hand == ::HeldInHand::Left ? _panel->_leftHandAttackPanel : _panel->_rightHandAttackPanel;
        return button && button->_interactable && button->Ability && _fight->Player->GetHandHeld(hand) &&
            FocusLeft() >= RegularWeaponAttackAbility::ComboFocusCost && !_fight->Player->IsRooted();
    }
    // What the rules permit. IsSensible narrows this by taste, and AddOne may set that taste
    // aside, so hard conditions belong here.
    bool IsAllowed(const Ability& ability) const { return IsAffordable(ability) && ability.CanUseAbility(_fight->Player); }
    bool IsSensible(const Ability& ability) const {
        using enum SkillID;
        // These are not wanted twice in one combo. _queued remembers what was picked, since
        // nothing is performed until the queue is full.
        static constexpr SkillID once[] = {Setup, Ethereal, Throw, Bite, Afterlife, Root, Silence};
        const SkillID id = ability.SkillID();
        if (_isEthereal && ability.HasAllFlags(AbilityType::Attack)) return false;
        if (_hasBitten && id == Bite) return false;
        // Afterlife waits until health is at 25 percent or below, Ethereal until 50 or below.
        if ((id == Afterlife && HealthPercent(_fight) > 25) || (id == Ethereal && HealthPercent(_fight) > 50)) return false;
        return std::ranges::find(once, id) == std::end(once) || std::ranges::find(_queued, id) == _queued.end();
    }

    bool AddOne() {
        const bool left = CanStrike(::HeldInHand::Left), right = CanStrike(::HeldInHand::Right);
        std::vector<Choice> possible, sensible;
        std::ranges::copy_if(_choices, std::back_inserter(possible), [this](const Choice& choice) { return IsAllowed(*choice->Ability); });
        std::ranges::copy_if(possible, std::back_inserter(sensible), [this](const Choice& choice) { return IsSensible(*choice->Ability); });
        if (possible.empty() && !left && !right) return false;
        const bool strikes = !_isEthereal && Random::Range(0.0f, 1.0f) < 0.3f && (left || right);
        if (strikes) {
            // With both hands able this is an even toss; with one able, that one is taken, as a
            // missing right hand forces left and a missing left fails the first half.
            Strike((left && Random::Range(0.0f, 1.0f) < 0.5f) || !right ? ::HeldInHand::Left : ::HeldInHand::Right);
            return true;
        }
        // When nothing sensible remains he takes whatever is allowed, except while ethereal, when
        // an empty list ends the combo.
        const auto& pool = sensible.empty() && !_isEthereal ? possible : sensible;
        if (pool.empty()) return false;
        const Choice chosen = pool[static_cast<std::size_t>(Random::Range(0, static_cast<int>(pool.size())))];
        const SkillID id = chosen->Ability->SkillID();
        _queued.push_back(id);
        // The status effects themselves arrive only when the queue is performed, so the flags run
        // ahead of them to guide the next picks.
        _isEthereal |= id == SkillID::Ethereal;
        _hasBitten |= id == SkillID::Bite;
        _panel->QueueAbility(chosen);
        return true;
    }

    void Strike(::HeldInHand hand) {
        const auto& button = hand == ::HeldInHand::Left ? _panel->_leftHandAttackPanel : _panel->_rightHandAttackPanel;
        _panel->QueueAbility(button->Ability->GenerateAbilityData(
            {.Source = _fight->Player, .Target = _fight->Opponent, .Hand = hand, .FocusCost = RegularWeaponAttackAbility::ComboFocusCost}));
    }

    // Must stay declared before _isEthereal and _hasBitten: members are initialized in declaration
    // order, and those two read the fight from here.
    Fight _fight;
    Engine::Ref<UI::BattlePlayerComboTurnPanel> _panel;
    std::vector<Choice> _choices;
    std::vector<SkillID> _queued;
    bool _isEthereal, _hasBitten;
};

}

void AutoBattler::HandleComboTurn(const Fight& fight, const Engine::Ref<UI::BattlePlayerComboTurnPanel>& panel) {
    if (!IsEnabled()) return;
    Analytics::LogToCrashlytics("AutoBattler: HandleComboTurn");
    ComboChoice(fight, panel).Fill();
    panel->PerformQueuedAbilities();  // none: he skips
}

}
