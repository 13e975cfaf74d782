#pragma once
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

enum class ResourceType;
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class UiText;
}

namespace UI {

// Changes shards into essence or into bloodstones, at three fixed rates each.
class CurrencyExchangePopup : public ControllerSupport::PriorityComponent {
public:
    CurrencyExchangePopup();

    // Other pairs are ignored.
    void Open(ResourceType from, ResourceType to);
    void Close();
    // Asks first. Rows count from 0.
    void TryExchange(int row);

    struct ExchangeRate {
        int Cost = 0, Gain = 0;
    };
    // Nothing for nothing where there is no offer.
    static ExchangeRate GetExchangeRate(ResourceType from, ResourceType to, int row);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void Receive(int cost, int gain);
    void ListenToCurrencies(bool isOn);
    void Refresh(::Character::CharacterStat stat);
    void UpdateCurrencies();
    void UpdateLabels();

    Engine::Ref<Engine::UiText> _currenciesLabel;
    std::vector<Engine::Ref<Engine::Object>> _entries;
    std::vector<Engine::Ref<Engine::UiText>> _fromLabels, _toLabels;
    ResourceType _from, _to;
    PadCursor _cursor{PadCursor::Column};

    REFLECTED
};

}
