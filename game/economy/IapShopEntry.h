#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/Highlight.h"

namespace Engine {
class Image;
class UiText;
}
namespace IAP {
class IapShopEntryData;
}

namespace UI {

// A pack on the store's shelves, with its price.
class IapShopEntry : public Engine::Component {
public:
    using OnPressed = Engine::Callback<void(Engine::Ref<IapShopEntry>)>;

    // It hides itself when the phone's store doesn't sell it, or when it was taken today and comes once a day.
    void Setup(Engine::Shared<const IAP::IapShopEntryData> data, OnPressed onPurchase, OnPressed onInspect);
    const Engine::Shared<const IAP::IapShopEntryData>& Data() const { return _data; }
    bool IsInspectable() const { return _inspectButton->IsActive(); }
    const Engine::Ref<Engine::Object>& Card() const { return _card; }

    void Purchase() { _onPurchaseCallback(this); }
    void Inspect() { _onInspectCallback(this); }
    void SetSelected(bool isSelected) { Highlight::Show(_card, isSelected); }

protected:
    void OnFrame() override;

private:
    bool ShowPrice();
    void ShowContents();

    Engine::Ref<Engine::Object> _card;  // grows while a gamepad stands on it
    Engine::Ref<Engine::Image> _background;
    Engine::Ref<Engine::UiText> _costLabel, _innerContentLabel;
    Engine::Ref<Engine::Object> _outerContentRoot;
    Engine::Ref<Engine::UiText> _outerContentLabel;
    Engine::Ref<Engine::Object> _timerRoot;
    Engine::Ref<Engine::UiText> _timerLabel;
    Engine::Ref<Engine::Object> _inspectButton;
    Engine::LocalizedString _freeLocalizedString;

    Engine::Shared<const IAP::IapShopEntryData> _data;
    OnPressed _onPurchaseCallback, _onInspectCallback;

    REFLECTED
};

}
