/*
 * Leads a visitor through the interface of a running game. Pages and Popups build lists of stops,
 * each with a name, a root object and a function that opens it; VisitPages and VisitPopups open
 * them in turn, hand name and root to the visitor's look and clear up before the next one.
 * VisitPartsOf goes deeper into the pages that have tabs or choices of their own while they are
 * still open. Building the popup list already changes the player, since it puts items into his
 * inventory.
 */
#include "tests/game/ui/PageTour.h"

#include "engine/draw/Screen.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiWalk.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePhase.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonEndScreen.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/economy/BloodstoneCraftingView.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/CurrencyExchangePopup.h"
#include "game/economy/IapShopView.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/ShopView.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/BrutalsView.h"
#include "game/progression/NoticePopup.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/world/areas/Noticeboard.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"

using namespace Engine;

// Starts with a tall phone's screen. A derived test may simulate another device afterwards, as
// long as it lets some frames pass before it measures.
PageTour::PageTour(Display display) : PlayerByHimself(display) {
    Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::LandscapeLeft});
    Instantiate(LoadAsset<Template>("templates/Backend"));
}

::UIManager& PageTour::Interface() { return *::Services::Instance->UIManager(); }
::Character::Player& PageTour::Self() { return *::Services::Instance->Player; }
Ref<Object> PageTour::Part(std::string_view path) { return Interface().Owner().ChildByName("Scaled/" + std::string(path)); }

// Looks for a component that handles pointer clicks by its type, so it holds for buttons and for
// whatever else implements the handler.
bool PageTour::Answers(const Object& object) {
    return std::ranges::any_of(
        object.GetAll<Component>(), [](const auto& part) { return dynamic_cast<PointerClickHandler*>(part.Get()) != nullptr; });
}
// Takes the graphic hit at the point and climbs from its object through the parents to the first
// that answers. A hit on a button's label thus gives the button. The result is null when no
// graphic is hit or when neither its object nor a parent answers.
const Object* PageTour::WhoAnswersAt(Vector2 point) {
    const auto hit = UiWalk::GraphicAt(point);
    for (const Object* object = hit ? &hit->Owner() : nullptr; object; object = object->Parent().Get())
        if (Answers(*object)) return object;
    return nullptr;
}

// Closing one view can leave another open beneath it, so this goes on until none is left and then
// gives the interface five frames.
void PageTour::ClosePages() {
    while (Interface().HasOpenView()) Interface().CloseTopView();
    Frames(5);
}

// The automatic fighter is switched off first, or it could make the choice that the caller wants
// to find open. The wait ends after at most 400 rounds of 5 frames, 2000 in all, and does not
// report whether the decision phase was reached.
void PageTour::BeginFight() {
    ::Util::CustomPrefs::SetBool(::Battles::AutoBattler::SwitchKey, false);
    const auto fight = ::Battles::BattleController::PVEInstance;
    fight->StartFight(::Services::Instance->Player, FindFirst<::Character::Enemy>());
    for (int i = 0; i < 400 && fight->BattlePhase() != ::Battles::BattlePhase::Decision; ++i) Frames(5);
}

// The openers outlive this method, so they hold tab names and views by copy. The interface is a
// reference to the manager itself, which is why capturing it by reference is enough.
std::vector<PageTour::Stop> PageTour::Pages() {
    ::UIManager& interface = Interface();
    // The display needs no opening, so its opener is empty.
    std::vector<Stop> pages = {{"Display", Part("Safe/HUD"), [] {}}};
    // Six stops share the character menu as their root and differ in the page that the book turns
    // to.
    for (const std::string tab : {"Inventory", "Character", "Skills", "Quests", "Relics", "Settings"})
        pages.push_back({tab, Part("Safe/Character Menu"), [&interface, tab] {
                             const auto book = interface.AccessView<::CharacterView>();
                             interface.OpenView(book);
                             book->OpenView(Part("Safe/Character Menu/Pages/" + tab));
                         }});
    pages.push_back({"Shop", Part("Safe/Shop"), [&] { interface.AccessView<::UI::ShopView>()->OpenShop("VillageShop"); }});
    for (const std::string name : {"Storage", "Store", "Forge", "Cauldron", "Map View", "Dungeon Portal", "Dungeon Upgrades", "Brutals"}) {
        const auto view = Part("Safe/" + name);
        pages.push_back({name, view, [&interface, view] { interface.OpenView(view->Get<::UI::Views::View>()); }});
    }
    // Default results are enough to lay out the screen. They live on the opener's stack and are
    // gone when it returns.
    pages.push_back({"Dungeon End", Part("Safe/Dungeon End"), [&] {
                         ::UI::Dungeon::DungeonEndScreenData end;
                         interface.OpenView<::UI::Dungeon::DungeonEndScreen>(&end);
                     }});
    pages.push_back({"Noticeboard", Part("Safe/Noticeboard"),
        [] { LoadAsset<::World::Noticeboards::Noticeboard>("boards/boards/Village")->OpenNoticeboard(); }});
    pages.push_back({"Chat", &interface.ChatView->Owner(), [this, &interface] {
                         interface.ChatView->OpenTab(0);
                         Frames(5);
                         // The chat may ask for its rules to be accepted when a tab opens. The
                         // question would lie over the page, so it is answered if it is there; on
                         // a later visit it may be missing.
                         const auto rules = ::UI::GlobalCanvas::Instance->ConfirmPopup();
                         if (rules->IsShown()) rules->FinishInput(true);
                     }});
    return pages;
}

void PageTour::VisitPages(const Look& look) {
    // The page is looked at as it opens, then its parts, and only then is it closed, because
    // VisitPartsOf clicks on things inside the open page.
    for (const Stop& page : Pages()) {
        page.Open();
        look(page.Name, page.Root);
        VisitPartsOf(page, look);
        ClosePages();
    }
}

// Chooses further looks by the stop's name, so renaming a stop in Pages silently drops its parts
// from the tour. The page must be open, and it is left in the state of the last click.
void PageTour::VisitPartsOf(const Stop& page, const Look& look) {
    ::UIManager& interface = Interface();
    const auto& [name, root, open] = page;
    // Clicks the button directly instead of sending a tap to a place, so it works even if
    // something lies over the button.
    const auto click = [this](const Ref<Object>& button) {
        button->Get<Button>()->Click();
        Frames(3);
    };
    // Meant for the four stops that are pages of the character menu: Character, Skills, Relics and
    // Settings. The other branches use root.
    const auto tab = Part("Safe/Character Menu/Pages/" + name);
    if (name == "Character")
        for (const char* part : {"Details", "Effects"}) {
            click(tab->ChildByName("Panels/Facts/Pages/" + std::string(part)));
            look(name + " " + part, tab);
        }
    if (name == "Skills") {
        click(tab->ChildByName("Panels/Trees/Physical Tree/Ambush"));
        look(name + " Ambush", tab);
    }
    if (name == "Relics") {
        // The kind is chosen before the colour. Only the colours are then handed to look, since
        // the rest of the page has been seen already.
        click(tab->ChildByName("Panels/Shelf/Kinds/Hair"));
        click(tab->ChildByName("Panels/Shelf/Colors/Beard"));
        look(name + " Hair", tab->ChildByName("Panels/Shelf/Colors"));
    }
    if (name == "Settings")
        for (const char* part : {"Audio", "Graphics", "Gameplay"}) {
            click(tab->ChildByName("Tabs/" + std::string(part)));
            look(name + " " + part, tab);
        }
    // The names have no space here: Store1, Store2 and Store3.
    if (name == "Store")
        for (const int shelf : {1, 2, 3}) {
            interface.AccessView<::UI::IapShopView>()->OpenTab(shelf);
            look(name + std::to_string(shelf), root);
        }
    if (name == "Brutals") {
        interface.AccessView<::UI::Brutals::BrutalsView>()->OpenTab(0);
        look(name + " World", root);
    }
    if (name == "Forge") {
        // Exchange is clicked once before the look at the offers and again after it, so that
        // button has had both clicks before Choose is tried.
        click(root->ChildByName("Purse/Exchange"));
        look(name + " Exchange", root->ChildByName("Offers"));
        click(root->ChildByName("Purse/Exchange"));
        click(root->ChildByName("Anvil/Cards/Left/Choose"));
        look(name + " Choice", root->ChildByName("Choice"));
        // The item in the right hand is handed to the view directly, without picking it from the
        // choice, to show the forge with something on the anvil.
        interface.AccessView<::UI::Bloodstone_Crafting::BloodstoneCraftingView>()->ItemSelected(
            Self().GetInventoryItemInSlot(ItemSlotType::HandHeldRight));
        look(name + " Sword", root);
    }
    if (name == "Chat") {
        // The second tab is reported as a page of its own, Duels, with the same root as the chat.
        interface.ChatView->OpenTab(1);
        look("Duels", root);
    }
}

// Builds the stops with sample content. The openers copy the items, the player and the question,
// so they can run long after this method has returned; callbacks are mostly left empty because
// nobody waits for an answer.
std::vector<PageTour::Stop> PageTour::Popups() {
    ::UIManager& interface = Interface();
    const std::string question = "Do you really want to sell the last candle of the village?";
    const auto player = ::Services::Instance->Player;
    const auto worn = Self().GetInventoryItemInSlot(ItemSlotType::Head);
    // Each call adds two more items to the inventory. Together with what is worn on the head they
    // serve the comparison, the loot bag and the dungeon loot.
    const auto helmet = Self().AddItemToInventory(100, ItemSlotType::None), sword = Self().AddItemToInventory(103, ItemSlotType::None);
    const auto context = ::UI::CompareEntryContext::InventoryNotEquipped;
    const std::pair<Ref<Object>, std::function<void()>> popups[] = {
        {&interface.ConfirmPopup->Owner(), [=, &interface] { interface.ConfirmPopup->QueryInput(question, {}); }},
        {&::UI::GlobalCanvas::Instance->ConfirmPopup()->Owner(),
            [=] { ::UI::GlobalCanvas::Instance->ConfirmPopup()->QueryInput(question, {}); }},
        {&interface.InputPopup->Owner(),
            [=, &interface] { interface.InputPopup->QueryInput({}, CharacterValidation::None, 20, "", question); }},
        {&interface.SliderPopup->Owner(), [&] { interface.SliderPopup->QueryInput({}, 1, 9, 4, true, "How many?"); }},
        {&interface.MultiOptionPopup->Owner(),
            [&] { interface.MultiOptionPopup->QueryInput("Where?", "", {{"Left", "It is dark"}, {"Right", "It is light"}}, {}); }},
        {&interface.LevelUpPopup->Owner(), [&] { interface.LevelUpPopup->Open(); }},
        {&interface.NoticePopup->Owner(),
            [=] { ::UI::Noticeboard::NoticePopup::Open({question, question}, {player, [] {}}, {}, "Claim"); }},
        {&interface.CompareItemPopup->Owner(),
            [=, &interface] { interface.CompareItemPopup->InspectItem(sword, player, context, {}, true); }},
        {&interface.LootBagPopup->Owner(),
            [=, this, &interface] {
                // A new bag is dropped at the player's feet on each opening, and it gets five
                // frames in the world before the popup asks for its contents.
                const auto bag = ::World::LootBags::LootBagManager::Instance->SpawnLootBag(
                    Self().Owner().Position(), {.Gold = 7, .Shards = 3, .Loot = {worn, helmet, sword}});
                Frames(5);
                interface.LootBagPopup->OpenLootBag(bag);
            }},
        {&interface.PremiumChestPopup->Owner(), [&] { interface.PremiumChestPopup->OpenChest(::World::PremiumChestType::Bloodstone); }},
        {&interface.CurrencyExchangePopup->Owner(),
            [&] { interface.CurrencyExchangePopup->Open(ResourceType::Shards, ResourceType::Essence); }},
        {&interface.DungeonLootPopup->Owner(),
            [=, &interface] { interface.DungeonLootPopup->Open(helmet, sword, worn, 5, {}, "Take one", context, true); }},
        {&interface.DiceRollPopup->Owner(), [] { ::UI::DiceRollPopup::OpenRoll(7, true, {}); }},
        {&interface.Leaderboard->Owner(), [&] { interface.Leaderboard->OpenTab(::UI::LeaderboardType{}); }},
        {&interface.InspectOnlineCharacter->Owner(),
            [&] { interface.InspectOnlineCharacter->OpenUserId(::Backend::FirebaseWrapper::Instance->UserID(), true, false); }},
        {Part("Popups/New Content Popup"), [] { Part("Popups/New Content Popup")->SetActive(true); }},
        {Part("Safe/Shrine Menu"), [] { Part("Safe/Shrine Menu")->SetActive(true); }},
        {Part("Safe/HUD/Crafting"),
            [&] {
                // The panel is opened first and its selected entry clicked afterwards, so the stop
                // shows the crafting with an entry chosen.
                interface.HUD->CraftingPanel()->Open();
                interface.HUD->CraftingPanel()->GetSelectedEntry()->Click();
            }},
    };
    std::vector<Stop> stops;
    // A stop is named after its root object.
    for (const auto& [root, open] : popups) stops.push_back({root->Name(), root, open});
    // The second entry of the list is the global canvas's question, which needs a name apart from
    // the interface's own. The index follows the order of the list above: a popup inserted before
    // it would get this name instead.
    stops[1].Name = "Question Everywhere";
    return stops;
}

void PageTour::VisitPopups(const Look& look) {
    for (const auto& [name, root, open] : Popups()) {
        open();
        Seconds(1);
        look(name, root);
        // The root is switched off directly, without pressing a button of the popup, so no answer
        // is given. One second before the look leaves time for opening, and three frames after it
        // for the change to take effect.
        root->SetActive(false);
        Frames(3);
    }
}
