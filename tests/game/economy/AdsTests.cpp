/*
 * Tests advertisements against the engine's local ad service, whose flags decide beforehand
 * whether starts, loads and showings fail. The first tests use the ad component alone: it waits
 * for the terms, repeats failed loads and holds the game still while an ad is open. The later ones
 * put the manager on top of it in a small world and check what the asker is told and how views
 * count against the day. Time has to be let pass after a request, since results come only with the
 * frames.
 */
#include "engine/device/CrashReports.h"
#include "engine/device/RewardedAds.h"
#include "engine/object/Object.h"
#include "engine/object/Startup.h"
#include "engine/object/Time.h"
#include "game/core/CustomPrefs.h"
#include "game/core/InputBlocking.h"
#include "game/core/save/DailyStats.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/AdManager.h"
#include "game/economy/Yodo1Ads.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "tests/game/WorldTest.h"

using Ads::AdManager;
using Ads::AdPlacement;
using Ads::Yodo1Ads;
using Engine::RewardedAds;
using Util::CustomPrefs;

class AdsTests : public GameTest {
protected:
    AdsTests() {
        Engine::CrashReports::Set(nullptr);
        Engine::Startup::Run(Engine::StartupWave::Resets);
        Service = Engine::Object::Create("Advertisements")->Add<Yodo1Ads>();
    }
    // The cast is unchecked and holds only while the local crash reports are in use.
    static std::string State() { return static_cast<Engine::LocalCrashReports&>(Engine::CrashReports::Get()).Key("Ad State"); }
    void Accept() { Util::CustomPrefs::SetBool("Accepted Terms", true); }

    Engine::Ref<Yodo1Ads> Service;
};

TEST_F(AdsTests, NothingIsToldBeforeTheTermsAreAccepted) {
    // Initialize only waits here. Once the terms are accepted the start goes on by itself, without
    // a second call; after a failed start it has to be called again.
    Service->Initialize();
    Seconds(20);
    EXPECT_EQ(State(), "Waiting for ToS");
    EXPECT_FALSE(Service->Initialized());
    RewardedAds::Local().FailsStarts = true;
    Accept();
    Seconds(1);
    EXPECT_EQ(State(), "Initialization Failed");
    RewardedAds::Local().FailsStarts = false;
    Service->Initialize();
    Seconds(1);
    EXPECT_TRUE(Service->Initialized());
    EXPECT_FALSE(Service->IsRewardedAdLoaded());
    Seconds(4);
    EXPECT_TRUE(Service->IsRewardedAdLoaded());
}

TEST_F(AdsTests, FailedLoadsAreRepeatedMoreAndMoreSeldom) {
    struct Counter : Engine::SharedObject {
        std::vector<int> Seconds;
        // Time moves in frames, so it is rounded to whole seconds before the waits are compared.
        void Add() { Seconds.push_back(static_cast<int>(std::lround(Engine::Time::Now()))); }
    };
    const auto failures = std::make_shared<Counter>();
    Accept();
    RewardedAds::Local().FailsLoads = true;
    RewardedAds::Get().LoadFailed.Add(Engine::Bind<&Counter::Add>(failures.get()));
    Service->Initialize();
    // The expected waits add up to 254 seconds. 270 leaves some room for the first load and ends
    // well before a ninth wait of 64 could be over.
    Seconds(270);
    std::vector<int> waits;
    for (std::size_t i = 1; i < failures->Seconds.size(); ++i) waits.push_back(failures->Seconds[i] - failures->Seconds[i - 1]);
    EXPECT_EQ(waits, (std::vector{2, 4, 8, 16, 32, 64, 64, 64}));
}

TEST_F(AdsTests, TheGameStandsStillBehindAnAdvertisement) {
    Accept();
    Service->Initialize();
    Seconds(5);
    for (const bool fails : {false, true}) {
        using enum Engine::LocalRewardedAds::Answer;
        RewardedAds::Local().NextAnswer = fails ? FailsToOpen : Watched;
        Service->ShowRewardedAds("barrel");
        bool wasPaused = false;
        for (int i = 0; i < 500 && State() != "Closed ad" && State() != "Open ad failed"; ++i) {
            Frames(1);
            // Only frames in which the service is paused are checked. The flag shows afterwards
            // that a watched ad had at least one; one that fails to open may have none.
            if (!Service->IsPaused()) continue;
            wasPaused = true;
            EXPECT_EQ(Engine::Time::Scale(), 0.0001f);
            EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 1);
        }
        EXPECT_TRUE(wasPaused || fails);
        EXPECT_FALSE(Service->IsPaused());
        EXPECT_EQ(Engine::Time::Scale(), 1);
        EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 0);
        Seconds(2);
        EXPECT_TRUE(Service->IsRewardedAdLoaded()) << "the next one is ready";
    }
}

// --- what the player gets for it ---

class AdManagerTests : public WorldTest {
protected:
    // Terms and service come before the world, and three seconds are given for the first ad to
    // load.
    AdManagerTests() {
        CustomPrefs::SetBool("Accepted Terms", true);
        Engine::Object::Create("Advertisements")->Add<Yodo1Ads>()->Initialize();
        StartWorld(1, "  Ads: {Ads.AdManager: {_errorLoadingAd: Game/Ads/ErrorLoading, _errorShowingAd: Game/Ads/ErrorShowing}}\n");
        SettleWorld();
        Seconds(3);
    }
    // What the one who asked was told, and how often.
    std::string Show(AdPlacement placement) {
        // Answers are appended, so a second call would show as yesyes and a missing one as an
        // empty text.
        std::string told;
        const auto asker = Engine::MakeShared<Engine::SharedObject>();
        AdManager::Instance->TryShowAd(placement, {asker, [&told](bool wasWatched) { told += wasWatched ? "yes" : "no"; }});
        Seconds(12);
        EXPECT_FALSE(AdManager::Instance->IsShowingAd());
        EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 0);
        return told;
    }
};

TEST_F(AdManagerTests, WhoeverAsksHearsHowItWent) {
    using enum Engine::LocalRewardedAds::Answer;
    const auto notice = UI::GlobalCanvas::Instance->ConfirmPopup();
    struct {
        Engine::LocalRewardedAds::Answer Answer;
        bool FailsLoads;
        const char* Told;
        bool HasNotice;
    } cases[] = {{Watched, false, "yes", false}, {LeftEarly, false, "no", false}, {FailsToOpen, true, "no", true},
        {Watched, true, "no", true}, {Watched, false, "yes", false}};
    for (const auto& each : cases) {
        RewardedAds::Local().NextAnswer = each.Answer;
        RewardedAds::Local().FailsLoads = each.FailsLoads;
        EXPECT_EQ(Show(AdPlacement::FarseerBarrel), each.Told);
        EXPECT_EQ(notice->IsShown(), each.HasNotice);
        // A notice left open would be taken for one of the next case.
        notice->ResetAndHide();
    }
    const auto& today = *::Core::SaveManager::Instance->SaveDataDTO->dailyStats;
    EXPECT_EQ(today.GetAdsWatched(AdPlacement::FarseerBarrel), 2) << "only those that were watched count";
}

TEST_F(AdManagerTests, EveryPlaceHasItsDailyMeasure) {
    AdManager::IncreaseAdsWatched(AdPlacement::FarseerBarrel, 3);
    AdManager::IncreaseAdsWatched(AdPlacement::FarseerBarrelHUD, 2);
    EXPECT_FALSE(AdManager::MayPlayAdToday(AdPlacement::FarseerBarrel));
    // This place allows 5 a day, and 2 are used.
    EXPECT_EQ(AdManager::GetAdsLeftToday(AdPlacement::FarseerBarrelHUD), 3);
    EXPECT_EQ(Show(AdPlacement::FarseerBarrel), "no");
    for (int i = 0; i < 9; ++i) AdManager::IncreaseAdsWatched(AdPlacement::ShopGoldDungeon, 1);
    EXPECT_TRUE(AdManager::MayPlayAdToday(AdPlacement::ForgeBoost));
    // ForgeBoost has shown no ad itself. The tenth view at another place closes it, so there is a
    // common limit beside that of each place.
    AdManager::IncreaseAdsWatched(AdPlacement::ShopGoldDungeon, 1);
    EXPECT_FALSE(AdManager::MayPlayAdToday(AdPlacement::ForgeBoost)) << "twelve a day, wherever";
}
