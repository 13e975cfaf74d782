// What a player's belongings cost: an item's card beside its texts alone, and a character and his chests in a game with so many times the
// usual items.
#include "bench/GameRun.h"
#include "engine/object/Object.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/PremiumChestType.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <regex>

using namespace Engine;
using Benchmarks::GameRun;
using OwnedItem = Shared<PersistentItem>;

namespace {

// Gear of each quality, from a smith's sword to pieces of sets.
std::vector<OwnedItem> Gear() {
    std::vector<OwnedItem> gear;
    const auto& items = ::Services::Instance->ItemRepository()->Items();
    for (std::size_t i = 0; i < items.size(); i += 12)
        if (items[i]->ItemType == ItemType::Equipment) gear.push_back(MakeShared<PersistentItem>(items[i]));
    return gear;
}

// Until all letters have their places. It costs at most one and a half times what it costs to write the same words into the same boxes.
void FillItemCard(benchmark::State& state) {
    GameRun game;
    game.OpenWorld();
    const auto popup = ::UIManager::Current()->CompareItemPopup;
    const auto player = ::Services::Instance->Player;
    const auto gear = Gear();
    popup->InspectItem(gear.front(), player, UI::CompareEntryContext::GenericInspect, {}, false);
    const auto card = popup->Owner().FindBelow<UI::CompareItemPopupEntry>();
    const auto paint = [](const UiText& text) { benchmark::DoNotOptimize(text.Mesh(Color::White, 1)); };
    const auto fill = [&](const OwnedItem& item) {
        card->InspectItem(item, player, UI::CompareEntryContext::GenericInspect, {});
        Layout::RebuildNow(*card->Owner().Get<RectTransform>());
    };
    std::vector<std::vector<std::pair<Ref<UiText>, std::string>>> words;
    for (const auto& item : gear) {
        fill(item);
        words.emplace_back();
        for (const auto& text : card->Owner().FindAllBelow<UiText>()) words.back().emplace_back(text, text->Text());
    }
    std::size_t next = 0;
    for (auto _ : state) {
        const std::size_t item = next++ % gear.size();
        if (state.range(0) == 0)
            for (const auto& [text, word] : words[item]) text->SetText(word);
        else fill(gear[item]);
        for (const auto& [text, word] : words[item]) paint(*text);
    }
}
BENCHMARK(FillItemCard)->ArgName("card")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// All items again and again, under other numbers.
void MultiplyItems(const GameRun& game, int times) {
    for (const char* const file : {"common", "heirlooms", "set-pieces", "relics", "wardrobe"}) {
        std::ifstream list(std::string("content/items/") + file + ".yaml");
        const std::string text(std::istreambuf_iterator<char>(list), {});
        for (int copy = 1; copy < times; ++copy)
            game.Write("items/" + std::string(file) + std::to_string(copy) + ".yaml",
                std::regex_replace(text, std::regex(R"(\bID: (\d+))"), "ID: " + std::to_string(copy) + "0$1"));
    }
}

struct LoadedPlayer : ::Character::Player {
    using Player::LoadSaveData;
};

// A full bag and full shelves cost hardly more in the larger game.
void LoadBelongings(benchmark::State& state) {
    GameRun game;
    MultiplyItems(game, static_cast<int>(state.range(0)));
    game.OpenWorld();
    const auto player = ::Services::Instance->Player;
    const auto save = ::Core::SaveManager::Instance->SaveDataDTO;
    const auto& items = ::Services::Instance->ItemRepository()->Items();
    state.counters["items"] = static_cast<double>(items.size());
    const auto fill = [&](std::vector<OwnedItem>& belongings, int count) {
        belongings.clear();
        for (int i = 0; i < count; ++i) {
            belongings.push_back(MakeShared<PersistentItem>(items[items.size() - 1 - static_cast<std::size_t>(i)]));
            belongings.back()->index = i;
        }
    };
    fill(*save->inventory, ::Character::Player::MaxInventorySize);
    fill(*save->storage, ::Character::Player::MaxStorageSlots);
    save->unlockedStorageRows = 1;
    for (auto _ : state) (player.Get()->*&LoadedPlayer::LoadSaveData)(save);
}
BENCHMARK(LoadBelongings)->ArgName("times")->Arg(1)->Arg(10)->Unit(benchmark::kMicrosecond);

// At most as many times as dear as there are items.
void RollPremiumChest(benchmark::State& state) {
    GameRun game;
    MultiplyItems(game, static_cast<int>(state.range(0)));
    game.OpenWorld();
    for (auto _ : state) benchmark::DoNotOptimize(UI::PremiumChestPopup::GetLoot(::World::PremiumChestType::Mythic));
}
BENCHMARK(RollPremiumChest)->ArgName("times")->Arg(1)->Arg(10)->Unit(benchmark::kMicrosecond);

}
