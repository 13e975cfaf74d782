#include "engine/dialogue/DialogueView.h"
#include "engine/dialogue/OptionView.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/BattleView.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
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
#include "game/backend/FirebaseWrapper.h"
#include "game/world/areas/Noticeboard.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"
#include "tests/game/PlayerByHimself.h"

#include <cstdlib>
#include <map>

using namespace Engine;

// Every page, popup, talk and fight on a phone that is held upright in one hand: what answers a tap is as large as a thumb, and what must
// be read can be read. With LODESTAR_PAGES=folder a picture of each is saved there, with LODESTAR_LANGUAGE=de in that language.
class UprightTests : public PlayerByHimself {
protected:
    static constexpr float Thumb = 111.5f, Letters = 23.5f;  // of 1080 pixels
    static inline const char* const PictureFolder = std::getenv("LODESTAR_PAGES");

    UprightTests() : PlayerByHimself(PictureFolder ? Display::Offscreen : Display::None) {
        Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::LandscapeLeft});
        Instantiate(LoadAsset<Template>("templates/Backend"));
        if (const char* const language = std::getenv("LODESTAR_LANGUAGE")) Engine::Localization::Select(language);
        BeginAt(12);
        Screen::SetAllowedSides({});
        Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
        Frames(30);
    }

    static ::UIManager& Interface() { return *::Services::Instance->UIManager(); }
    static ::Character::Player& Self() { return *::Services::Instance->Player; }
    static Ref<Object> Part(std::string_view path) { return Interface().Owner().ChildByName("Scaled/" + std::string(path)); }

    static bool Answers(const Object& object) {
        return std::ranges::any_of(
            object.GetAll<Component>(), [](const auto& part) { return dynamic_cast<PointerClickHandler*>(part.Get()) != nullptr; });
    }
    static const Object* WhoAnswersAt(Vector2 point) {
        const auto hit = UiWalk::GraphicAt(point);
        for (const Object* object = hit ? &hit->Owner() : nullptr; object; object = object->Parent().Get())
            if (Answers(*object)) return object;
        return nullptr;
    }
    // How high the place is, around its middle, in which a tap reaches it.
    static float HeightOf(const Object& object, Vector2 middle) {
        float height = 0;
        for (const float way : {-1.0f, 1.0f})
            for (float step = 1; step < 2 * Thumb && WhoAnswersAt(middle + Vector2{0, way * step}) == &object; step += 2) height += 2;
        return height;
    }

    void Look(const std::string& page, const Ref<Object>& root) {
        Frames(30);
        if (PictureFolder) Screen::Read().Save(std::string(PictureFolder) + "/" + page + ".png");
        SCOPED_TRACE(page);
        int seen = 0;
        UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
            const auto isSmall = [&](const std::map<std::string_view, std::string_view>& exceptions) {
                const std::string path = graphic.Owner().Path();
                return std::ranges::none_of(exceptions, [&](const auto& each) { return path.find(each.first) != std::string::npos; });
            };
            const Rect place = RectTransform::Of(graphic.Owner())->WorldBounds();
            // What scrolls is there only in part.
            const bool isWhole = context.Clip.Contains(place.Center() + Vector2{0, Thumb / 2}) &&
                context.Clip.Contains(place.Center() - Vector2{0, Thumb / 2});
            if (!graphic.Owner().IsBelow(*root) || !isWhole || context.Alpha * graphic.Alpha() < 0.05f) return;
            ++seen;
            if (Answers(graphic.Owner()) && WhoAnswersAt(place.Center()) == &graphic.Owner() && isSmall(SmallByDesign))
                EXPECT_GE(HeightOf(graphic.Owner(), place.Center()), Thumb) << graphic.Owner().Path();
            if (auto* text = dynamic_cast<UiText*>(&graphic); text && !text->Text().empty()) {
                text->LayOutNow();
                const float size = text->FontSize() * graphic.Owner().WorldScale().X;
                if (size < Letters && isSmall(FinePrint)) ADD_FAILURE() << size << ": " << graphic.Owner().Path() << " " << text->Text();
            }
        });
        EXPECT_GT(seen, 0);
    }

    // What may be small, and why.
    static inline const std::map<std::string_view, std::string_view> SmallByDesign{
        {"Settings/About", "copies numbers for the support"},
        {"Facts/Lineage", "tells about his people, which is read once"},
        {" Tree/", "a tree of skills is seen whole, and a second tap learns"},
        {"Storage/Panels", "the bag and the shelves lie side by side, ten places wide"},
        {"Leaderboard/Frame/Page", "a board is read; a name is tapped now and then"},
        {"Other Player/Frame/Page/Worn", "what somebody else wears, all at once"},
    };
    static inline const std::map<std::string_view, std::string_view> FinePrint{
        {"Settings/About", "numbers for the support"},
    };
};

TEST_F(UprightTests, EveryPageFitsAThumb) {
    ::UIManager& interface = Interface();
    const auto close = [&] {
        while (interface.HasOpenView()) interface.CloseTopView();
        Frames(5);
    };
    const auto click = [this](const Ref<Object>& button) {
        button->Get<Button>()->Click();
        Frames(3);
    };
    Look("Display", Part("Safe/HUD"));
    const auto book = interface.AccessView<::CharacterView>();
    for (const std::string tab : {"Inventory", "Character", "Skills", "Quests", "Relics", "Settings"}) {
        interface.OpenView(book);
        const auto page = Part("Safe/Character Menu/Pages/" + tab);
        book->OpenView(page);
        Look(tab, Part("Safe/Character Menu"));
        if (tab == "Character")
            for (const char* part : {"Details", "Effects"}) {
                click(page->ChildByName("Panels/Facts/Pages/" + std::string(part)));
                Look(tab + " " + part, page);
            }
        if (tab == "Relics") {
            click(page->ChildByName("Panels/Shelf/Kinds/Hair"));
            click(page->ChildByName("Panels/Shelf/Colors/Beard"));
            Look(tab + " Hair", page->ChildByName("Panels/Shelf/Colors"));
        }
        if (tab == "Settings")
            for (const char* part : {"Audio", "Graphics", "Gameplay"}) {
                click(page->ChildByName("Tabs/" + std::string(part)));
                Look(tab + " " + part, page);
            }
        close();
    }
    interface.AccessView<::UI::ShopView>()->OpenShop("VillageShop");
    Look("Shop", Part("Safe/Shop"));
    close();
    for (const std::string name : {"Storage", "Store", "Forge", "Cauldron", "Map View", "Dungeon Portal", "Dungeon Upgrades", "Brutals"}) {
        const auto view = Part("Safe/" + name);
        interface.OpenView(view->Get<::UI::Views::View>());
        if (name == "Store")
            for (const int tab : {1, 2, 3}) {
                interface.AccessView<::UI::IapShopView>()->OpenTab(tab);
                Look(name + std::to_string(tab), view);
            }
        Look(name, view);
        if (name == "Brutals") {
            interface.AccessView<::UI::Brutals::BrutalsView>()->OpenTab(0);
            Look(name + " World", view);
        }
        if (name == "Forge") {
            click(view->ChildByName("Purse/Exchange"));
            Look(name + " Exchange", view->ChildByName("Offers"));
            click(view->ChildByName("Purse/Exchange"));
            click(view->ChildByName("Anvil/Cards/Left/Choose"));
            Look(name + " Choice", view->ChildByName("Choice"));
            interface.AccessView<::UI::Bloodstone_Crafting::BloodstoneCraftingView>()->ItemSelected(
                Self().GetInventoryItemInSlot(ItemSlotType::HandHeldRight));
            Look(name + " Sword", view);
        }
        close();
    }
    ::UI::Dungeon::DungeonEndScreenData end;
    interface.OpenView<::UI::Dungeon::DungeonEndScreen>(&end);
    Look("Dungeon End", Part("Safe/Dungeon End"));
    close();
    LoadAsset<::World::Noticeboards::Noticeboard>("boards/boards/Village")->OpenNoticeboard();
    Look("Noticeboard", Part("Safe/Noticeboard"));
    close();
    interface.ChatView->OpenTab(0);
    Frames(5);
    ::UI::GlobalCanvas::Instance->ConfirmPopup()->FinishInput(true);  // its rules
    Look("Chat", &interface.ChatView->Owner());
    interface.ChatView->OpenTab(1);
    Look("Duels", &interface.ChatView->Owner());
}

TEST_F(UprightTests, EveryPopupFitsAThumb) {
    ::UIManager& interface = Interface();
    const std::string question = "Do you really want to sell the last candle of the village?";
    const auto player = ::Services::Instance->Player;
    const auto worn = Self().GetInventoryItemInSlot(ItemSlotType::Head);
    const auto helmet = Self().AddItemToInventory(100, ItemSlotType::None), sword = Self().AddItemToInventory(103, ItemSlotType::None);
    const auto context = ::UI::CompareEntryContext::InventoryNotEquipped;
    const auto bag = ::World::LootBags::LootBagManager::Instance->SpawnLootBag(
        Self().Owner().Position(), {.Gold = 7, .Shards = 3, .Loot = {worn, helmet, sword}});
    Frames(5);
    const struct {
        Ref<Object> Popup;
        std::function<void()> Open;
        std::string Name = {};
    } popups[] = {
        {&interface.ConfirmPopup->Owner(), [&] { interface.ConfirmPopup->QueryInput(question, {}); }},
        {&::UI::GlobalCanvas::Instance->ConfirmPopup()->Owner(),
            [&] { ::UI::GlobalCanvas::Instance->ConfirmPopup()->QueryInput(question, {}); }, "Question Everywhere"},
        {&interface.InputPopup->Owner(), [&] { interface.InputPopup->QueryInput({}, CharacterValidation::None, 20, "", question); }},
        {&interface.SliderPopup->Owner(), [&] { interface.SliderPopup->QueryInput({}, 1, 9, 4, true, "How many?"); }},
        {&interface.MultiOptionPopup->Owner(),
            [&] { interface.MultiOptionPopup->QueryInput("Where?", "", {{"Left", "It is dark"}, {"Right", "It is light"}}, {}); }},
        {&interface.LevelUpPopup->Owner(), [&] { interface.LevelUpPopup->Open(); }},
        {&interface.NoticePopup->Owner(), [&] { ::UI::Noticeboard::NoticePopup::Open({question, question}, {player, [] {}}, {}, "Claim"); }},
        {&interface.CompareItemPopup->Owner(), [&] { interface.CompareItemPopup->InspectItem(sword, player, context, {}, true); }},
        {&interface.LootBagPopup->Owner(), [&] { interface.LootBagPopup->OpenLootBag(bag); }},
        {&interface.PremiumChestPopup->Owner(),
            [&] { interface.PremiumChestPopup->OpenChest(::World::PremiumChestType::Bloodstone); }},
        {&interface.CurrencyExchangePopup->Owner(),
            [&] { interface.CurrencyExchangePopup->Open(ResourceType::Shards, ResourceType::Essence); }},
        {&interface.DungeonLootPopup->Owner(),
            [&] { interface.DungeonLootPopup->Open(helmet, sword, worn, 5, {}, "Take one", context, true); }},
        {&interface.DiceRollPopup->Owner(), [] { ::UI::DiceRollPopup::OpenRoll(7, true, {}); }},
        {&interface.Leaderboard->Owner(), [&] { interface.Leaderboard->OpenTab(::UI::LeaderboardType{}); }},
        {&interface.InspectOnlineCharacter->Owner(),
            [&] { interface.InspectOnlineCharacter->OpenUserId(::Backend::FirebaseWrapper::Instance->UserID(), true, false); }},
        {Part("Popups/New Content Popup"), [] { Part("Popups/New Content Popup")->SetActive(true); }},
        {Part("Safe/Shrine Menu"), [] { Part("Safe/Shrine Menu")->SetActive(true); }},
        {&interface.HUD->CraftingPanel()->Owner(),
            [&] {
                interface.HUD->CraftingPanel()->Open();
                interface.HUD->CraftingPanel()->GetSelectedEntry()->Click();
            }},
    };
    for (const auto& [popup, open, name] : popups) {
        open();
        Seconds(1);
        Look(name.empty() ? popup->Name() : name, popup);
        popup->SetActive(false);
        Frames(3);
    }
}

TEST_F(UprightTests, EveryTalkFitsAThumb) {
    const auto talks = ::Services::Instance->DialogueRunner;
    talks->StartDialogue("Milena-Door");
    for (const char* moment : {"Words", "Answers"}) {
        Seconds(2);
        Look(moment, &talks->Owner());
        const auto isAsked = [&] {
            return std::ranges::any_of(talks->Owner().FindAllBelow<OptionView>(),
                [](const auto& option) { return option->IsInteractable() && option->Owner().IsActiveInHierarchy(); });
        };
        while (!isAsked()) {
            for (const auto& view : talks->Views()) view->UserRequestedAdvance();
            Frames(10);
        }
    }
}

TEST_F(UprightTests, EveryFightFitsAThumb) {
    ::Util::CustomPrefs::SetBool(::Battles::AutoBattler::SwitchKey, false);
    const auto fight = ::Battles::BattleController::PVEInstance;
    fight->StartFight(::Services::Instance->Player, FindFirst<::Character::Enemy>());
    for (int i = 0; i < 400 && fight->BattlePhase() != ::Battles::BattlePhase::Decision; ++i) Frames(5);
    const auto view = ::Battles::BattleController::View();
    Look("Fight", &view->Owner());
    view->ShowMenu(true);
    Look("Fight Settings", view->Owner().ChildByName("Settings"));
    view->ShowMenu(false);
    view->TogglePlayerPopup();
    Look("Fighter", view->Owner().ChildByName("Player Popup"));
    view->CloseCharacterPopups();
    view->ShowPlayerTurnPanel(false);
    Frames(30);
    view->ShowComboTurnPanel(true);
    Look("Combo", &view->Owner());
}
