#pragma once
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/util/ValueComparison.h"
#include "game/world/scripting/SignalCondition.h"

#include <string>
#include <vector>

enum class AppearanceType;
enum class EquipmentType;
namespace Backend {
enum class EventID;
}
namespace UI::Tutorials {
enum class TutorialID;
}

namespace World::ConditionalEvents {

// Something new waits for the player there: these switch the signs on the way to it.
template <class Signal>
class BadgeCondition : public SignalCondition<Signal> {
protected:
    bool IsConditionMetInternal() override { return HasNews() == _condition; }
    virtual bool HasNews() const = 0;

    bool _condition = false;

    REFLECTED
};
class HasUnseenChallengesCondition : public BadgeCondition<::Core::Signals::OnHasUnseenChallengesChanged> {
    bool HasNews() const override;
};
class HasUnseenDailyBrutalUpdatesCondition : public BadgeCondition<::Core::Signals::OnHasUnseenDailyBrutalUpdatesChanged> {
    bool HasNews() const override;
};
class HasUnseenWorldBrutalUpdatesCondition : public BadgeCondition<::Core::Signals::OnHasUnseenWorldBrutalUpdatesChanged> {
    bool HasNews() const override;
};
class HasUnseenTransmogItemsCondition : public BadgeCondition<::Core::Signals::OnHasUnseenTransmogItemsChanged> {
    bool HasNews() const override;
};

// The relic shop has something new of one of these kinds.
class HasUnseenRelicShopItemCondition : public SignalCondition<::Core::Signals::OnHasUnseenRelicShopItemsChanged> {
protected:
    bool IsConditionMetInternal() override;

private:
    std::vector<EquipmentType> _equipmentTypesToCheck;
    std::vector<AppearanceType> _appearanceTypesToCheck;

    REFLECTED
};

// A live event is on.
class EventActiveCondition : public SignalCondition<::Core::Signals::OnEventStateChanged> {
public:
    EventActiveCondition();

protected:
    bool IsConditionMetInternal() override;
    bool Concerns(Engine::Shared<::Backend::EventEntry> event) override;

private:
    ::Backend::EventID _eventId;

    REFLECTED
};

// The version that wrote the character, as it was loaded; a new one has none.
class SaveVersionCondition : public Condition {
protected:
    bool IsConditionMetInternal() override;

private:
    bool _fallbackToCurrentVersionIfNull = false;
    ::Util::ValueComparison _comparison{};
    std::string _condition;  // "1.2.103"

    REFLECTED
};

// A step of a first lesson is on the screen.
class ShowingTutorialCondition : public SignalCondition<::Core::Signals::OnShowingTutorialsChanged> {
public:
    ShowingTutorialCondition();

protected:
    bool IsConditionMetInternal() override;

private:
    ::UI::Tutorials::TutorialID _tutorialID;

    REFLECTED
};

// A flag that lasts until the player returns to the title.
class TempBoolCondition : public SignalCondition<::Core::Signals::OnTempBoolChanged> {
protected:
    bool IsConditionMetInternal() override;
    bool Concerns(std::string key) override { return key == _key; }

private:
    std::string _key;
    bool _condition = false;

    REFLECTED
};

// A setting of this device, for all characters. "{YEAR}" in the key is the year in which it was asked first.
class CustomPrefsBoolCondition : public SignalCondition<::Core::Signals::OnCustomPrefsBoolChanged> {
protected:
    bool IsConditionMetInternal() override;
    bool Concerns(std::string key) override { return key == CachedKey(); }

private:
    const std::string& CachedKey();

    std::string _key, _cachedKey;
    bool _defaultValue = false, _condition = false;

    REFLECTED
};

// The key with this year in place of each "{YEAR}".
std::string WithYear(std::string key);

}
