#pragma once
#include "engine/object/Reflected.h"
#include "engine/object/Shared.h"
#include "game/util/ValueComparison.h"

#include <string>

namespace Backend {
enum class EventID;
}

namespace IAP {

// Whether the store offers an entry now. Products have the ids of the phone's store.
class IapCondition : public Engine::SharedObject {
public:
    virtual bool EvaluateCondition(const std::string& /*productId*/) const { return true; }
};

// It can be bought this many times.
class IapMaxPurchasesCondition : public IapCondition {
public:
    bool EvaluateCondition(const std::string& productId) const override;

private:
    int _maxPurchases = 0;

    REFLECTED
};

// How often another product was bought.
class IapProductPurchasedCondition : public IapCondition {
public:
    bool EvaluateCondition(const std::string& productId) const override;

private:
    std::string _productId;
    ::Util::ValueComparison _comparison{};
    int _condition = 0;

    REFLECTED
};

// How often the player went down into the dungeon.
class IapDungeonEnteredCountCondition : public IapCondition {
public:
    bool EvaluateCondition(const std::string& productId) const override;

private:
    ::Util::ValueComparison _comparison{};
    int _condition = 0;

    REFLECTED
};

// During a live event.
class IapEventActiveCondition : public IapCondition {
public:
    bool EvaluateCondition(const std::string& productId) const override;

private:
    ::Backend::EventID _eventId{};

    REFLECTED
};

}
