#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <string>
#include <vector>

class ItemRepository;
class PersistentItem;
class ShopInventory;

// Shows every item as a card, and what a merchant puts out on three days, in the player's language. For those who make items: open
// the scene ItemGallery after a change of the repository, its texts or icons.
class ItemGallery : public Engine::Component {
public:
    void NextLanguage();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Show();
    void AddPage(const std::string& heading, const std::vector<Engine::Shared<PersistentItem>>& items);
    void AddCard(const PersistentItem& owned, Engine::Ref<Engine::Object> cards);

    Engine::Asset<ItemRepository> _repository;
    Engine::Asset<ShopInventory> _shop;
    Engine::Ref<Engine::Object> _sheet;
    Engine::Ref<Engine::Object> _page, _card;  // what the sheet's pages and cards are copied from

    REFLECTED
};
