// What is bought with money and shards: the store, its relics, the exchange.
#include "engine/device/PhonePage.h"
#include "engine/device/Purchases.h"
#include "engine/object/Time.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/store/Files.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/economy/CurrencyExchangePopup.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopEntry.h"
#include "game/economy/IapShopRepository.h"
#include "game/economy/IapShopView.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/RelicShopEntry.h"
#include "game/economy/RelicShopPanel.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/LoadingWindow.h"
#include "game/world/characters/Enemy.h"
#include "game/world/objects/LootBag.h"
#include "tests/game/economy/TradeTest.h"

#include <set>

using Engine::LocalPurchases;
using Engine::Purchases;
using IAP::IapManager;

static const std::string Pouch = "com.brackenvaleworks.lodestar.shards.pouch", Wayfarer = "com.brackenvaleworks.lodestar.pack.wayfarer",
                         Duelist = "com.brackenvaleworks.lodestar.pack.duelist";

// Each test can end the game and start it again on the same files. Restart replaces the manager of
// purchases, while Open loads the world from a save slot, so a full new run needs both, in this
// order.
class StoreTests : public InterfaceTest {
protected:
    StoreTests() {
        Open(1);
        Store = Interface()->AccessView<UI::IapShopView>();
    }
    // The bags and pools are needed because paid goods are laid down in loot bags. The slot
    // decides whose save is loaded: 1 is the first character, 2 another.
    void Open(int slot) {
        StartWorldWithInterface(
            "  Bags: {template: templates/LootBags}\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n", "", slot);
        SettleWorld();
    }
    // The game ends without a word and is started anew.
    void Restart() {
        // The old manager goes before the store is reset and the new one is made, so that two of
        // them don't live side by side. The new one survives scene loads, or it would be lost when
        // Open brings up the world.
        IapManager::Instance->Owner().Destroy();
        Engine::PhonePage::IsOffline = false;
        Purchases::Set(nullptr);
        AddContent("templates/NextRun.yaml", "IapManager: {_iapShopRepository: store/products}\n");
        Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/NextRun"))->SurviveSceneLoads();
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static Engine::Ref<UIManager> Interface() { return ::UIManager::Current(); }
    static Engine::Shared<const IAP::IapShopEntryData> Pack(const std::string& id) {
        return IapManager::Instance->IapShopRepository()->TryGetDataForSKU(id);
    }
    // Goes straight to the manager, without the store's page or its checks.
    static void Buy(const std::string& id) { IapManager::Instance->PurchaseProduct(Pack(id)); }
    // His, or in bags beside him.
    static int Shards() {
        // A purchase arrives in a bag first and reaches his purse when he takes it. Counting both
        // makes the tests independent of whether he has.
        int shards = Player().PremiumCurrency();
        for (const auto& bag : Engine::FindAll<World::LootBags::LootBag>()) shards += bag->Content().Shards;
        return shards;
    }
    // The file holds purchases that aren't confirmed yet. A missing file means the same as an
    // empty one: nothing is open.
    static bool IsSettled() { return !Engine::Files::Exists("open-purchases.txt") || Engine::Files::ReadAll("open-purchases.txt").empty(); }
    // The last question or notice, which goes.
    static std::string Told() {
        // The text is fetched before the popup is reset. An empty string means that nobody said
        // anything, which some tests expect.
        const auto popup = Interface()->ConfirmPopup;
        const std::string text = popup->IsShown() ? popup->Text() : "";
        popup->ResetAndHide();
        return text;
    }
    Engine::Ref<UI::IapShopView> Store;
};

// --- what was paid for ---

TEST_F(StoreTests, WhatWasPaidForComesOnceWhateverHappens) {
    const auto save = [] { return ::Core::SaveManager::Instance->SaveData(true, false); };
    // Each case happens between the purchase and the restart. They share one save, so an error in
    // one of them carries over: after the six cases he must have 1500 shards more than at the
    // start, 250 from each.
    struct Case {
        const char* Name;
        std::function<void()> Happens;
    } cases[] = {
        {"nothing", [&] { Frames(10); }},
        {"the game ends before the store answers", [&] { Frames(1); }},
        {"it ends before a save",
            [&] {
                Services::StartedFrame = Engine::Time::FrameNumber();  // nothing is saved so early
                Frames(10);
                EXPECT_FALSE(IsSettled());
            }},
        {"it ends between the save and the confirmation",
            [&] {
                // After two frames the purchase stands in the file. Ten frames later the old text
                // is put back, as if the confirmation had not been written. Save and file then
                // both know the purchase, and it must still be given once.
                Frames(2);
                const std::string open = Engine::Files::ReadAll("open-purchases.txt");
                Frames(10);
                Engine::Files::WriteSafely("open-purchases.txt", open);
            }},
        {"the store tells of it twice",
            [&] {
                Frames(2);
                const std::string open = Engine::Files::ReadAll("open-purchases.txt");
                ASSERT_FALSE(open.empty());
                // The same purchase stands in the file twice, and yet one pouch may come of it.
                Engine::Files::WriteSafely("open-purchases.txt", open + open);
            }},
        {"the answer is late",
            [&] {
                Frames(10);
                // The late payment goes through two restarts, this one and the one in the loop. It
                // must be neither lost nor given at both.
                Restart();
                Frames(10);
            }},
    };
    int expected = Shards();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.Name);
        // The answer has to be chosen before the purchase, because it applies to the next one.
        Purchases::Local().NextAnswer =
            std::string(each.Name) == "the answer is late" ? LocalPurchases::Answer::PaidLate : LocalPurchases::Answer::Paid;
        Frames(5);
        Buy(Pouch);
        each.Happens();
        Restart();
        Open(1);
        expected += 250;
        EXPECT_EQ(Shards(), expected);
        EXPECT_TRUE(IsSettled());
    }
    // Another save and start without a purchase: whatever was left over from the cases would show
    // here as shards too many.
    save();
    Restart();
    Open(1);
    EXPECT_EQ(Shards(), expected);
}

TEST_F(StoreTests, ItIsInTheAccountThoughThePhoneEndsAtOnce) {
    const auto client = Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
    Engine::Object::Create("Backup")->Add<Core::AutomaticBackup>();
    Frames(4);
    client->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
    // The character has to be saved and copied to the account before he buys, so that the copy
    // looked at later can be told from this one by the purchase in it.
    ASSERT_TRUE(Core::SaveManager::Instance->SaveData(true, false));
    Frames(20);  // the account has this; the next copy follows in some minutes
    Buy(Pouch);
    // Far less time than the regular copy needs, so a copy that holds the purchase must have been
    // made because of it.
    Frames(20);
    // Filled by the callback within the frames below. It stays null if no copy comes, which the
    // assertion catches before it is used.
    Engine::Shared<SaveDataDTO> kept;
    client->GetCharacterBackup(
        Core::SaveManager::Instance->SaveDataDTO->guid, {client, [&](Engine::Shared<SaveDataDTO> document) { kept = document; }}, {});
    Frames(4);
    ASSERT_TRUE(kept);
    // The copy must also know that the purchase was given, and know it once, so that a phone
    // restored from it doesn't give the pouch again.
    EXPECT_EQ(kept->GetIapShopEntry(Pouch).GivenPurchases.size(), 1u);
}

TEST_F(StoreTests, TheNextCharacterGetsWhatTheFirstCouldNotSave) {
    Frames(5);
    Buy(Pouch);
    // One frame is too short for the goods to get into the first save, so the purchase is still
    // open when the game ends.
    Frames(1);
    Restart();
    // An open purchase belongs to no character yet: whoever is loaded next gets it. The first one,
    // loaded afterwards, must find nothing, or it would be given twice.
    Open(2);
    EXPECT_EQ(Shards(), 250);
    Open(1);
    EXPECT_EQ(Shards(), 0);
}

TEST_F(StoreTests, AFullDiskOnlyDelaysTheConfirmation) {
    Frames(5);
    // A folder under the name of the temporary file makes saving fail, while the save that exists
    // can still be read.
    const std::string blocker = ::Core::SaveManager::GetLocalSaveSlotPath(1) + "_tmp";
    Engine::Files::CreateFolder(blocker);  // no file can be written there
    Buy(Pouch);
    Frames(30);
    EXPECT_EQ(Shards(), 250);
    // He has the shards already, but as long as no save holds them the purchase must stay open. If
    // the game ended now, it would have to be given again.
    EXPECT_FALSE(IsSettled());
    std::filesystem::remove(Engine::Files::FullPath(blocker));
    ASSERT_TRUE(::Core::SaveManager::Instance->SaveData(true, false));
    Frames(3);
    EXPECT_TRUE(IsSettled());
    // Confirmed after the save that succeeded, the purchase isn't given again: 250 and not 500.
    Restart();
    Open(1);
    EXPECT_EQ(Shards(), 250);
}

TEST_F(StoreTests, NothingIsGivenIntoADungeon) {
    using World::Dungeons::DungeonManager;
    const auto dungeons = Engine::Object::Create("Dungeons")->Add<DungeonManager>();
    dungeons->CurrentRunData = Engine::MakeShared<World::Dungeons::DungeonRunData>();
    // A run in this state is enough to hold the goods back; no dungeon has to be loaded for it.
    dungeons->CurrentRunData->State = World::Dungeons::DungeonState::InDungeon;  // it is about to be resumed
    Frames(5);
    Buy(Pouch);
    Frames(20);
    EXPECT_EQ(Shards(), 0);
    // Once the run is gone the same purchase arrives by itself, without being asked for again.
    dungeons->CurrentRunData = nullptr;
    Frames(10);
    EXPECT_EQ(Shards(), 250);
}

TEST_F(StoreTests, PaidGoodsLieThereForEver) {
    Frames(5);
    Buy(Pouch);
    Frames(10);
    // He closes the popup without taking anything, so the goods stay in the bag in the world.
    Interface()->LootBagPopup->Close();
    const auto bags = Engine::FindAll<World::LootBags::LootBag>();
    ASSERT_EQ(bags.size(), 1u);
    // A million seconds, more than eleven days, pass for the bag at once.
    bags.front()->TickTime(1e6f);
    EXPECT_TRUE(bags.front()->LastsForEver());
    ::Core::SaveManager::Instance->SaveData(true, false);
    // Loaded from the save, the bag must still be one that lasts. Were that mark not saved, paid
    // goods could vanish after a restart.
    Open(1);
    EXPECT_TRUE(Engine::FindAll<World::LootBags::LootBag>().front()->LastsForEver());
}

// --- the store's page ---

TEST_F(StoreTests, NobodyWaitsWithoutAWord) {
    using enum LocalPurchases::Answer;
    // Refusals are told within a second. Where no answer comes, 61 seconds let a wait of one
    // minute run out. Word is a part of the notice that he must read then.
    struct {
        LocalPurchases::Answer Answer;
        double SecondsToWait;
        const char* Word;
    } cases[] = {{Cancelled, 1, "User Cancelled"}, {Declined, 1, "Payment Declined"}, {PaidLate, 61, "hasn't answered"},
        {NoConnection, 61, "hasn't answered"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Word);
        Interface()->OpenView<UI::IapShopView>();
        Frames(3);
        const auto slots = Store->Owner().FindAllBelow<UI::IapShopEntry>();
        ASSERT_EQ(slots.size(), 4u);
        Purchases::Local().NextAnswer = each.Answer;
        slots.front()->Purchase();
        // A second purchase while the first is running is ignored without a notice, so the answer
        // that is read below belongs to the first.
        slots.back()->Purchase();  // the first one is still asked for
        EXPECT_EQ(Told(), "");
        Seconds(each.SecondsToWait);
        EXPECT_NE(Told().find(each.Word), std::string::npos);
        Frames(2);
        // With the notice gone the page must react again. A lock left over from waiting would stop
        // him here.
        EXPECT_TRUE(Store->HasInput());
        Store->CloseViaViewManager();
        Frames(2);
    }
    // More than two further minutes bring nothing, neither for the late payment nor for the one
    // without a connection.
    Seconds(130);
    EXPECT_EQ(Shards(), 0) << "there is no connection";
    Restart();
    Seconds(1);
    // 250 and not 500: the payment that was late is made up for, the one without a connection
    // never took place.
    EXPECT_EQ(Shards(), 250) << "the late one comes with the next start";
}

TEST_F(StoreTests, WhatCameLateIsNotSoldASecondTime) {
    Frames(5);
    UI::IapShopView::OpenAt(UI::IapShopView::Specials);
    Frames(3);
    // Looks for the pack among the cards on the page at each call, and gives null once it isn't
    // offered any more.
    const auto offer = [this] {
        const auto entries = Store->Owner().FindAllBelow<UI::IapShopEntry>();
        const auto found = std::ranges::find(entries, Wayfarer, [](const auto& entry) { return entry->Data()->Id; });
        return found == entries.end() ? nullptr : *found;
    };
    Purchases::Local().NextAnswer = LocalPurchases::Answer::PaidLate;
    ASSERT_TRUE(offer());
    offer()->Purchase();
    Seconds(61);
    EXPECT_NE(Told(), "");
    // He has been told that there is no answer, and the pack may stand there as before, because
    // nothing has been paid yet.
    EXPECT_TRUE(offer());
    // In this minute the late payment arrives. The page stays open all the while, so the card must
    // go without the page being opened anew.
    Seconds(61);
    EXPECT_TRUE(Store->IsOpen());
    EXPECT_FALSE(offer());
}

TEST_F(StoreTests, PacksFollowTheirConditions) {
    Frames(5);
    // The conditions are asked again at each call, so the same question can have another answer
    // after a purchase.
    const auto offers = [](const std::string& id) { return Pack(id)->AreConditionsMet(); };
    EXPECT_TRUE(offers(Wayfarer));
    EXPECT_FALSE(offers(Duelist));
    Buy(Wayfarer);
    Frames(10);
    EXPECT_FALSE(offers(Wayfarer));
    // The second pack depends on the first: it was not offered before, and is now that the first
    // is bought.
    EXPECT_TRUE(offers(Duelist));
    EXPECT_FALSE(offers("com.brackenvaleworks.lodestar.pack.lanterns"));
    const auto popup = Interface()->LootBagPopup;
    ASSERT_TRUE(popup->IsOpen());
    // The gold of the pack lies in the bag until he takes it, and counts as his after that.
    popup->TakeAll();
    EXPECT_EQ(Player().GetResource(ResourceType::Gold), 400);
}

TEST_F(StoreTests, EveryProductHasAPackOfThingsThatFit) {
    const auto products = Engine::LoadAsset<Engine::ProductCatalogue>("store/catalogue");
    const auto offer = IapManager::Instance->IapShopRepository();
    // The catalogue and the game's list of packs are kept apart and must agree. This direction
    // finds products that could be paid for without giving anything.
    for (const auto& product : products->Products()) EXPECT_TRUE(offer->TryGetDataForSKU(product.Id)) << product.Id;
    for (const auto* const tab : {&offer->ShardsTabEntries, &offer->SpecialTabEntries, &offer->DailyTabEntries})
        for (const auto& pack : *tab) {
            SCOPED_TRACE(pack->Id);
            // The other direction: a pack is free exactly if no product bears its ID. One marked
            // wrongly could not be bought, or would be given away.
            EXPECT_EQ(
                pack->IsFree, std::ranges::find(products->Products(), pack->Id, &Engine::StoreProduct::Id) == products->Products().end());
            EXPECT_NE(pack->GetLocalizedContentString(), "");
            int things = 0;
            for (const auto& reward : pack->Rewards) {
                if (reward.Type() != World::RewardType::Item) continue;
                // Pieces are counted and not kinds: 3 of one thing and 2 of another make 5, which
                // is the most a pack may hold. Resources don't count.
                things += reward.Amount();
                const auto item = Services::Instance->ItemRepository()->GetItem(reward.ItemId());
                ASSERT_TRUE(item);
                EXPECT_NE(item->ItemType, ItemType::Relic);
            }
            EXPECT_LE(things, 5);
        }
    // Relics aren't allowed in packs, as checked above, and have a list of their own. Each entry
    // must be a known relic with a price from 150 to 900.
    for (const auto& relic : offer->RelicShopEntries) {
        const auto item = Services::Instance->ItemRepository()->GetItem(relic.ItemId);
        ASSERT_TRUE(item) << relic.ItemId;
        EXPECT_EQ(item->ItemType, ItemType::Relic);
        EXPECT_GE(relic.Cost, 150);
        EXPECT_LE(relic.Cost, 900);
    }
}

// Each amount stands on its card in every language, and each thing under its name.
TEST_F(StoreTests, WhoeverBuysAPackReadsAllOfItFirst) {
    Store->OpenTab(UI::IapShopView::Specials);
    Interface()->OpenView<UI::IapShopView>();
    Frames(3);
    // One card is enough: Setup fills it with each pack in turn, in the language selected before.
    const auto card = Store->Owner().FindAllBelow<UI::IapShopEntry>().front();
    const auto offer = IapManager::Instance->IapShopRepository();
    for (const char* language : {"en", "de", "ja"}) {
        Engine::Localization::Select(language);
        for (const auto* const tab : {&offer->ShardsTabEntries, &offer->SpecialTabEntries, &offer->DailyTabEntries})
            for (const auto& pack : *tab) {
                SCOPED_TRACE(std::string(language) + " " + pack->Id);
                card->Setup(pack, {}, {});
                // Gathers what stands on the card except the price, whose digits could otherwise
                // pass for an amount that is missing.
                std::string read;
                for (const auto& text : card->Owner().FindAllBelow<Engine::UiText>())
                    if (text->Owner().Path().find("/Price") == std::string::npos) read += text->Text() + "\n";
                for (const auto& reward : pack->Rewards) {
                    // A single thing may stand there without a number. From 2 on the amount has to
                    // be written out.
                    const bool isOne = reward.Amount() == 1;
                    EXPECT_TRUE(isOne || read.find(std::to_string(reward.Amount())) != std::string::npos) << read;
                    // Names are compared in English alone. For the other languages the check ends
                    // with the amounts.
                    if (reward.Type() != World::RewardType::Item || language != std::string_view("en")) continue;
                    const auto item = Services::Instance->ItemRepository()->GetItem(reward.ItemId());
                    // "Moonfang candies"
                    const auto& words = Engine::Culture::Invariant();
                    // The last letter is cut off, so that a plural with another ending still fits:
                    // "Moonfang candy" becomes "moonfang cand", which is found in "moonfang
                    // candies".
                    const std::string name = words.ToLower(item->Name.substr(0, item->Name.size() - 1));
                    EXPECT_NE(words.ToLower(read).find(name), std::string::npos) << item->Name << ": " << read;
                }
            }
    }
}

// A duel opens over whatever is open, and what he began there comes to nothing.
TEST_F(StoreTests, WhatIsLeftInTheMiddleBlocksNothing) {
    Player().AddResource(ResourceType::Shards, 1000, "Test");
    const auto exchange = Interface()->CurrencyExchangePopup;
    const auto question = Interface()->ConfirmPopup;
    const auto openStore = [&](UI::IapShopView::Tab tab) {
        UI::IapShopView::OpenAt(tab);
        Frames(3);
    };
    // Each step leaves something half done: a purchase without its answer, a relic tried on but
    // not bought, an exchange with its question still open.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"a purchase",
            [&] {
                Purchases::Local().NextAnswer = LocalPurchases::Answer::Cancelled;
                openStore(UI::IapShopView::Shards);
                Store->Owner().FindAllBelow<UI::IapShopEntry>().front()->Purchase();
            }},
        {"a relic that he tries on",
            [&] {
                openStore(UI::IapShopView::Relics);
                Store->Owner().FindAllBelow<UI::RelicShopEntry>().front()->Select();
            }},
        {"an exchange",
            [&] {
                exchange->Open(ResourceType::Shards, ResourceType::Essence);
                exchange->TryExchange(0);
                EXPECT_TRUE(question->IsShown());
            }},
    };
    for (const auto& [what, begin] : steps)
        for (const bool isInterrupted : {true, false}) {
            SCOPED_TRACE(what);
            begin();
            if (isInterrupted) {
                const auto other = Interface()->AccessView<CharacterView>();
                other->OpenViaViewManager();
                Frames(3);
                // The other page must not lie under the window that waits for the store, or he
                // couldn't use it.
                EXPECT_FALSE(UI::GlobalCanvas::Instance->Owner().FindBelow<UI::LoadingWindow>());
                other->CloseViaViewManager();
            }
            const auto isAnyOpen = [&] { return Store->IsOpen() || exchange->Owner().IsActive() || question->IsShown(); };
            // He gets four tries to find his way out: a question is declined, anything else is
            // closed with Escape. The limit makes a page that won't close fail the check below
            // instead of running for ever.
            for (int i = 0; i < 4 && isAnyOpen(); ++i) {
                Seconds(1);  // the store answers
                if (question->IsShown()) question->Cancel();
                else Press(Engine::Key::Escape);
            }
            EXPECT_FALSE(isAnyOpen());
            EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
        }
    // Nothing was agreed to, so nothing may have been paid.
    EXPECT_EQ(Player().PremiumCurrency(), 1000);
}

// --- relics ---

TEST_F(StoreTests, ARelicIsTriedOnThenBought) {
    Store->OpenTab(UI::IapShopView::Relics);
    Interface()->OpenView<UI::IapShopView>();
    Frames(3);
    // Looked up at each call, since a bought relic leaves the shelf and the others move up.
    const auto shelf = [&] { return Store->Owner().FindAllBelow<UI::RelicShopEntry>(); };
    const std::size_t offered = shelf().size();
    ASSERT_GT(offered, 0u);
    // A copy, so the relic's ID and price can still be used after its entry has left the shelf.
    const auto relic = shelf().front()->Data();
    Player().AddResource(ResourceType::Shards, relic.Cost - 1, "Test");
    shelf().front()->Purchase();
    EXPECT_FALSE(Player().HasRelic(relic.ItemId));
    // With one shard too few he is led to another tab, so no panel of relics may be left on the
    // page.
    EXPECT_FALSE(Store->Owner().FindBelow<UI::RelicShopPanel>()) << "he is shown the shards";
    Player().AddResource(ResourceType::Shards, 1, "Test");
    Store->OpenTab(UI::IapShopView::Relics);
    Frames(2);
    const auto entry = shelf().front();
    // Two purchases without a frame between them. He has the price once, so 0 shards must remain
    // and a single entry be gone.
    entry->Purchase();
    entry->Purchase();
    Frames(2);
    EXPECT_TRUE(Player().HasRelic(relic.ItemId));
    EXPECT_EQ(Player().PremiumCurrency(), 0);
    EXPECT_EQ(shelf().size(), offered - 1);

    // By pad he looks on from where he bought something.
    Player().AddResource(ResourceType::Shards, 100'000, "Test");
    TakeGamepad();
    // Both IDs are read before anything is bought, because the entries change their places
    // afterwards.
    const int second = shelf().at(1)->Data().ItemId, third = shelf().at(2)->Data().ItemId;
    // After the two steps the pad presses nothing but A, and still both relics are his in the end.
    // So the choice has to move on to the next relic by itself after the first purchase.
    for (const auto control : {Engine::PadControl::DPadDown, Engine::PadControl::DPadRight, Engine::PadControl::A, Engine::PadControl::A,
             Engine::PadControl::A}) {
        Press(control);
        Seconds(0.6);
    }
    EXPECT_TRUE(Player().HasRelic(second));
    EXPECT_TRUE(Player().HasRelic(third));
}

// --- the exchange ---

TEST_F(StoreTests, ShardsAreChangedAtFixedRates) {
    const auto exchange = Interface()->CurrencyExchangePopup;
    // Gold can't be changed into essence, so the popup doesn't even open.
    exchange->Open(ResourceType::Gold, ResourceType::Essence);
    EXPECT_FALSE(exchange->Owner().IsActive());
    exchange->Open(ResourceType::Shards, ResourceType::Essence);
    // The offer at index 2 costs 375 shards and gives 500 essence. He has 374 and is refused with
    // a notice, which Told takes away again before the next try.
    Player().AddResource(ResourceType::Shards, 374, "Test");
    exchange->TryExchange(2);
    EXPECT_NE(Told(), "") << "one too few";
    Player().AddResource(ResourceType::Shards, 1, "Test");
    exchange->TryExchange(2);
    Interface()->ConfirmPopup->Confirm();
    EXPECT_EQ(Player().Essence(), 500);
    EXPECT_EQ(Player().PremiumCurrency(), 0);
    // The save keeps running totals of both sides of the exchange, the essence he got and the
    // shards he gave.
    const auto& save = *::Core::SaveManager::Instance->SaveDataDTO;
    EXPECT_EQ(save.playerTotalEssenceGottenFromCurrencyExchange, 500);
    EXPECT_EQ(save.playerTotalShardsSpentOnEssenceExchange, 375);
}

// --- while the player does something else ---

class LatePurchaseTests : public TradeTest {};

TEST_F(LatePurchaseTests, WhatIsPaidInATalkOrAFightIsHisAndSavedAfterIt) {
    using ::Battles::BattleController;
    // A talk that does nothing but wait for 200 frames, so it still runs when the purchase arrives
    // and ends without an answer from him.
    AddContent("dialogue/Pause.dialogue", "node: Pause\n<<wait_frames 200>>\n");
    LoadWorld();
    Engine::Ref<::Character::Enemy> rat;
    struct {
        const char* Name;
        // Begin starts what he is busy with, GoOn is called once a second until it ends, and
        // IsOver tells when that is. IsOver is a plain function pointer, so the lambdas given for
        // it can't capture anything.
        std::function<void()> Begin, GoOn;
        bool (*IsOver)();
    } cases[] = {
        {"a talk", [] { Services::Instance->DialogueRunner->StartDialogue("Pause"); }, [] {},
            [] { return !GameDialogueRunner::IsDialogueScheduledOrRunning(); }},
        {"a fight",
            [&] {
                rat = Engine::Instantiate(
                    Engine::LoadAsset<Engine::Template>("enemies/Rat"), Player().Owner().Position() + Engine::Vector3{2, 0, 0})
                          ->Get<::Character::Enemy>();
                Frames(10);
                BattleController::PVEInstance->StartFight(&Player(), rat);
                Seconds(5);
                // The rat has no health left, but the fight is still going on: it ends through the
                // turns skipped in GoOn. So the purchase falls into a fight that is about to be
                // won.
                rat->SetHealth(0);
            },
            [] { BattleController::PVEInstance->SkipTurn(); }, [] { return !BattleController::IsAnyBattleActive(); }},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Name);
        // Read in each round, because the second one starts with the shards of the first.
        const int before = Player().PremiumCurrency();
        each.Begin();
        Frames(10);
        ASSERT_FALSE(each.IsOver());
        IapManager::Instance->PurchaseProduct(IapManager::Instance->IapShopRepository()->TryGetDataForSKU(Pouch));
        Frames(20);
        const auto bag = Interface()->LootBagPopup;
        // Goods are handed over even during a talk or a fight, and he can take them at once.
        // Saving has to wait until it is over.
        ASSERT_TRUE(bag->IsOpen());
        Interface()->LootBagPopup->TakeAll();
        EXPECT_FALSE(Engine::Files::ReadAll("open-purchases.txt").empty()) << "no save holds it yet";
        // Sixty rounds of a second at most, so something that doesn't end fails the assertion
        // below instead of hanging the test.
        for (int i = 0; i < 60 && !each.IsOver(); ++i) {
            each.GoOn();
            Seconds(1);
        }
        ASSERT_TRUE(each.IsOver());
        // Nothing here asks for a save. In these five seconds the game has to make one by itself
        // and confirm the purchase, which empties the file.
        Seconds(5);
        EXPECT_TRUE(Engine::Files::ReadAll("open-purchases.txt").empty());
        EXPECT_FALSE(Util::InputBlocking::ShouldBlockInput(false));
        ::Core::SaveManager::Instance->CurrentSaveSlot = 1;
        // Loaded from the save, so the shards are there if that save really held them, and once
        // only: 250 more than before this round.
        LoadWorld();
        EXPECT_EQ(Player().PremiumCurrency(), before + 250);
    }
}
