// What is given away by the day or by the hour, the phone's clock alone can't bring.
#include "engine/cloud/Cloud.h"
#include "game/character/Player.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/CraftingEntry.h"
#include "game/economy/CraftingOption.h"
#include "game/economy/CraftingPanel.h"
#include "game/economy/IapManager.h"
#include "game/economy/IapShopRepository.h"
#include "game/economy/LootBagPopup.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/HUD.h"
#include "tests/game/ui/InterfaceTest.h"

using IAP::IapManager;
using UI::Crafting::CraftingEntry;
using UI::Crafting::CraftingOption;
using UI::Crafting::CraftingType;

// Checks that the daily free pack and the crafting of bloodstones hold only while the phone's
// clock and the simulated server's roughly agree. SetTownAhead moves the server against the phone,
// a claim or a craft is tried, and the player's currency, the slot and the save show whether it
// went through. Gaps of six minutes either way are refused, and four minutes pass. The constructor
// has to settle the world and put the player in a safe area before any of this.
class TownClockTests : public InterfaceTest {
protected:
    TownClockTests() {
        StartWorldWithInterface(
            "  Bags: {template: templates/LootBags}\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n"
            "  Backend: {template: templates/Backend}\n  Everywhere: {template: templates/GlobalCanvas}\n");
        SettleWorld();
        Player().IsInSafeArea = true;
    }
    static Character::Player& Player() { return *Character::Player::Current(); }
    static const SaveDataDTO& Save() { return *Core::SaveManager::Instance->SaveDataDTO; }
    // Minutes become milliseconds: 6 gives 360000 ahead, and a negative number puts the server
    // behind the phone.
    static void SetTownAhead(int minutes) { Engine::Cloud::Simulated.ServerAhead = minutes * 60'000LL; }
    // Whether he was told something instead.
    static bool IsRefused() {
        // Reading the popup also puts it away, so a second call tells only of a refusal that came
        // after the first.
        const auto popup = UI::GlobalCanvas::Instance->ConfirmPopup();
        const bool isShown = popup->IsShown();
        popup->ResetAndHide();
        return isShown;
    }
};

TEST_F(TownClockTests, TheFreePackComesOnceADay) {
    // Returns the gain, not the total. A refused purchase opens no bag, so nothing is taken and
    // the difference stays 0.
    const auto claim = [this] {
        const int before = Player().PremiumCurrency();
        const auto offer = IapManager::Instance->IapShopRepository();
        IapManager::Instance->PurchaseProduct(offer->TryGetDataForSKU(IAP::IapShopRepository::FreeShardsId));
        Seconds(1);
        if (const auto bag = ::UIManager::Current()->LootBagPopup; bag->IsOpen()) bag->TakeAll();
        return Player().PremiumCurrency() - before;
    };
    for (const int minutes : {6, -6}) {
        SetTownAhead(minutes);
        EXPECT_EQ(claim(), 0) << minutes;
    }
    // Four minutes behind is still near enough. The pack's size varies, hence a range of 20 to 22.
    SetTownAhead(-4);
    const int shards = claim();
    EXPECT_TRUE(shards >= 20 && shards <= 22) << shards;
    Frames(3);
    EXPECT_EQ(Core::SaveManager::Instance->LastSavedDataDTO()->playerPremiumCurrency, Player().PremiumCurrency())
        << "a phone may end the game now";
    EXPECT_EQ(claim(), 0) << "he had it";
    const auto today = Clock.UtcTicks();
    // One day is 86400 seconds in ticks. Today's ticks are kept so that the clock can be turned
    // back afterwards.
    Clock.SetUtcTicks(today + 86400 * Engine::TimeSpan::TicksPerSecond);
    EXPECT_GE(claim(), 20);
    Clock.SetUtcTicks(today);
    EXPECT_EQ(claim(), 0) << "and tomorrow's too";
    // Of the six claims only the one at -4 minutes and the one a day later are counted; refusals
    // leave no trace in the save.
    EXPECT_EQ(Save().GetIapShopEntry(IAP::IapShopRepository::FreeShardsId).Purchases, 2);
}

TEST_F(TownClockTests, BloodstonesGrowAndAreTakenByTheTownsClock) {
    const auto slot = ::UIManager::Current()->HUD->CraftingPanel()->Owner().FindAllBelow<CraftingEntry>(true).front();
    const auto options = slot->Owner().FindAllBelow<CraftingOption>(true);
    const auto stones = std::ranges::find(options, CraftingType::BloodStone, [](const auto& o) { return o->CraftingData().CraftingType; });
    ASSERT_NE(stones, options.end());
    const int amount = (*stones)->CraftingData().Amount;
    const auto begin = [&] {
        slot->CraftingOptionSelected(*stones);
        Seconds(1);
        return slot->GetCraftingType() == CraftingType::BloodStone;
    };
    // Returns the total he owns, not the gain, so the count is set to 0 before the take that
    // should succeed.
    const auto take = [&] {
        slot->Take();
        Seconds(1);
        return Player().Bloodstones();
    };
    SetTownAhead(6);
    EXPECT_FALSE(begin());
    EXPECT_TRUE(IsRefused());
    SetTownAhead(0);
    EXPECT_TRUE(begin());
    slot->ForceComplete();
    SetTownAhead(-6);
    EXPECT_EQ(take(), 0);
    EXPECT_TRUE(IsRefused());
    EXPECT_TRUE(slot->IsFinishedAndUnclaimed()) << "it waits for him";
    SetTownAhead(0);
    Player().SetBloodstones(0);
    EXPECT_EQ(take(), amount);
    // The second take finds the slot empty: the total stays at one amount, and no popup appears
    // either.
    EXPECT_EQ(take(), amount);
    EXPECT_FALSE(IsRefused());
    EXPECT_EQ(slot->GetCraftingType(), CraftingType::None);
}
