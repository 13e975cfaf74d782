#pragma once
#include "engine/object/Asset.h"
#include "engine/text/Localization.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/ui/framework/PadCursor.h"
#include "game/ui/framework/View.h"

#include <vector>

namespace Character {
class Player;
enum class CharacterStat;
}
namespace Engine {
class Button;
class CanvasGroup;
class ScrollView;
class SoundEvent;
class UiText;
}

namespace UI::Dungeon {

// One upgrade: what it does now and would do next, and what that costs.
class DungeonPermanentUpgradesEntry : public Engine::Component {
public:
    void UpdateState();
    void TryUpgrade();
    // Gives back all the essence, for some shards.
    void TryReset();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Not while a run is under way; he is told so.
    bool MayChange() const;
    void Reset();
    void OnEssenceChanged(::Character::CharacterStat) { UpdateState(); }
    void OnLevelChanged(::World::Dungeons::DungeonPermanentUpgrade) { UpdateState(); }

    ::World::Dungeons::DungeonPermanentUpgrade _dungeonPermanentUpgrade{};
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::UiText> _label, _upgradeAmountLabel, _upgradeCostLabel, _maxUpgradeCostLabel;
    Engine::Ref<Engine::Object> _noAmountMarker;
    Engine::Ref<Engine::Button> _upgradeButton, _resetButton;
    Engine::Asset<Engine::SoundEvent> _upgradeSound, _resetSound;
    Engine::LocalizedString _upgradeConfirmationLocalizedString, _resetConfirmationLocalizedString, _hasOngoingRunLocalizedString;
    Engine::Ref<::Character::Player> _player;  // whose essence it watches

    REFLECTED
};

// What essence buys for all runs to come.
class DungeonPermanentUpgradesView : public Views::View {
public:
    void OpenShardsToEssenceExchange();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void UpdateCurrencies();
    void OnEssenceChanged(::Character::CharacterStat) { UpdateCurrencies(); }

    Engine::Ref<Engine::UiText> _currenciesLabel;
    std::vector<Engine::Ref<DungeonPermanentUpgradesEntry>> _upgradesEntries;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::Ref<::Character::Player> _player;
    PadCursor _cursor{PadCursor::Column};

    REFLECTED
};

}
