#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Localization.h"
#include "game/economy/IapShopRepository.h"

namespace Engine {
class Button;
class Image;
class UiText;
}

namespace UI {

// A relic on the shelf. The first tap tries it on; then its price can be paid.
class RelicShopEntry : public Engine::Component {
public:
    using OnPressed = Engine::Callback<void(Engine::Ref<RelicShopEntry>)>;

    void Setup(const IAP::RelicShopEntryData& data, OnPressed onPurchase, OnPressed onSelect, OnPressed onInspect);
    const IAP::RelicShopEntryData& Data() const { return _data; }
    void SetSelected(bool isSelected);

    const Engine::Ref<Engine::Button>& BuyButton() const { return _buyButton; }
    void Purchase() { _onPurchase(this); }
    void Select() { _onSelect(this); }
    void Inspect() { _onInspect(this); }

protected:
    void OnDisabled() override;

private:
    void ShowIcon(Engine::Asset<Engine::Sprite> picture);

    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::Object> _highlight, _newIcon;
    Engine::Ref<Engine::UiText> _costLabel, _innerContentLabel;
    Engine::Ref<Engine::Object> _outerContentRoot;  // how much faster it makes him
    Engine::Ref<Engine::UiText> _outerContentLabel;
    Engine::Ref<Engine::Object> _inspectButton;
    Engine::Ref<Engine::Button> _buyButton;  // comes up below the finger that chose it
    Engine::LocalizedString _movementSpeedLocalizedString;

    IAP::RelicShopEntryData _data;
    Engine::NewestAsset<Engine::Sprite> _iconRequest;
    std::string _outerContent;
    OnPressed _onPurchase, _onSelect, _onInspect;

    REFLECTED
};

}
