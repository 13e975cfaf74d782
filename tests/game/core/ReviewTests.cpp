/*
 * Follows the request for a store review through the log of the simulated store. A review can be
 * fetched ahead with RequestReviewFlow and is used up by one LaunchReviewFlow, which fetches its
 * own if there is none. If either step fails, the store's page is opened instead, and in both
 * cases the flow counts as done.
 */
#include "engine/device/Reviews.h"
#include "engine/device/ServiceLog.h"
#include "engine/object/Application.h"
#include "engine/object/Object.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/save/SaveManager.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Engine::Application;
using Engine::ServiceLog;
using testing::ElementsAre;
using Util::CrossPlatformReviewManager;

class ReviewTests : public WorldTest {
protected:
    ReviewTests() : _reviews(Engine::Object::Create("Reviews")->Add<CrossPlatformReviewManager>()) {
        Frames(5);  // the store opens meanwhile
        // Discards what the opening of the store logged, so the tests see their own entries alone.
        ServiceLog::Take();
    }
    void Launch() {
        _reviews->StartRoutine(_reviews->LaunchReviewFlow());
        Frames(8);
    }
    Engine::Ref<CrossPlatformReviewManager> _reviews;
};

TEST_F(ReviewTests, WhatWasFetchedServesOneLaunch) {
    _reviews->StartRoutine(_reviews->RequestReviewFlow());
    Frames(3);
    EXPECT_THAT(ServiceLog::Take(), ElementsAre("review request"));
    Launch();
    // No second request is logged, because the review fetched above was used.
    EXPECT_THAT(ServiceLog::Take(), ElementsAre("review launch with a review"));
    EXPECT_TRUE(CrossPlatformReviewManager::HasDoneReviewFlow());
    EXPECT_TRUE(Application::OpenedAddresses().empty());
    Launch();
    // That review is spent, so this launch has to ask for a new one first.
    EXPECT_THAT(ServiceLog::Take(), ElementsAre("review request", "review launch with a review"));

    // The dialogues of the next world know.
    StartWorld();
    SettleWorld();
    bool isDone = false;
    EXPECT_TRUE(Core::SaveManager::Instance->TryGetValue("$hasDoneReviewFlow", isDone) && isDone);
}

TEST_F(ReviewTests, WithoutTheStoresQuestionItsPageOpens) {
    Engine::Reviews::Local().FailsRequests = true;
    Launch();
    EXPECT_EQ(Application::OpenedAddresses().size(), 1u);
    EXPECT_TRUE(CrossPlatformReviewManager::HasDoneReviewFlow());
    // Requests work again, so the second launch gets as far as the launch itself and fails there.
    Engine::Reviews::Local().FailsRequests = false;
    Engine::Reviews::Local().FailsLaunches = true;
    Launch();
    EXPECT_EQ(Application::OpenedAddresses().size(), 2u);
}
