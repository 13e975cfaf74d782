/*
 * Takes the local store through purchases that are paid, paid late, refused or cut off, and checks
 * what the game hears and when. Open registers two callbacks that append "+id" or "-id:reason" to
 * _heard; the first also keeps the purchase's id for Confirm. A purchase that is not confirmed is
 * told again after each Restart.
 */
#include "engine/device/PhonePage.h"
#include "engine/device/Purchases.h"
#include "engine/object/Enum.h"
#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

class PurchaseTests : public GameTest {
protected:
    PurchaseTests() {
        AddContent("store/catalogue.yaml",
            "type: ProductCatalogue\nProducts: [{Id: pouch, Price: $1}, {Id: sold, Price: $2, IsAvailable: false}]\n");
        Open();
    }
    void Open() {
        const auto products = Purchases::Get().Initialise({{_owner,
                                                               [this](StoreProduct product, std::string id) {
                                                                   _heard += "+" + product.Id;
                                                                   _purchase = id;
                                                               }},
            {_owner, [this](StoreProduct product, PurchaseFailure reason) { _heard += "-" + product.Id + ":" + EnumName(reason); }}});
        // Unconfirmed purchases are told again within these frames, so _heard may be filled when
        // Open returns.
        Frames(4);
        ASSERT_TRUE(products.IsDone());
        EXPECT_EQ(products.Result().size(), 2u);
    }
    std::string Buy(const std::string& id, LocalPurchases::Answer answer = LocalPurchases::Answer::Paid) {
        Purchases::Local().NextAnswer = answer;
        Purchases::Get().Buy(id);
        // Also requires that a test has taken out what was heard before it buys again.
        EXPECT_EQ(_heard, "") << "only in a later frame";
        Frames(5);
        return std::exchange(_heard, "");
    }
    // Drops the store, so that Open works with a new one that knows only what was saved, and ends
    // the offline state.
    void Restart() {
        PhonePage::IsOffline = false;
        Purchases::Set(nullptr);
        Open();
    }
    Shared<SharedObject> _owner = MakeShared<SharedObject>();
    std::string _heard, _purchase;
};

TEST_F(PurchaseTests, WhatIsNotConfirmedComesAgainAtEachStart) {
    EXPECT_EQ(Buy("pouch"), "+pouch");
    const std::string first = _purchase;
    for (int start = 0; start < 2; ++start) {
        Restart();
        EXPECT_EQ(std::exchange(_heard, ""), "+pouch");
        EXPECT_EQ(_purchase, first) << "the same one";
    }
    EXPECT_EQ(Buy("pouch"), "+pouch");
    Purchases::Get().Confirm(first);
    // The repeated Confirm must not use up the second pouch, which is still open.
    Purchases::Get().Confirm(first);
    Restart();
    EXPECT_EQ(std::exchange(_heard, ""), "+pouch") << "the second one is another purchase";
    Purchases::Get().Confirm(_purchase);
    Restart();
    EXPECT_EQ(_heard, "");
}

TEST_F(PurchaseTests, EachAnswerIsHeardInItsTime) {
    using enum LocalPurchases::Answer;
    EXPECT_EQ(Buy("sold"), "-sold:ProductUnavailable");
    EXPECT_EQ(Buy("nothing"), "-nothing:ProductUnavailable");
    EXPECT_EQ(Buy("pouch", Cancelled), "-pouch:UserCancelled");
    EXPECT_EQ(Buy("pouch", Declined), "-pouch:PaymentDeclined");
    // Nothing is heard within Buy's five frames; the payment comes through during the two minutes
    // that follow.
    EXPECT_EQ(Buy("pouch", PaidLate), "");
    Seconds(121);
    EXPECT_EQ(std::exchange(_heard, ""), "+pouch");
    // Otherwise this pouch would come again at the restart below, where just one is expected.
    Purchases::Get().Confirm(_purchase);

    EXPECT_EQ(Buy("pouch", PaidLate), "");
    // The lost connection also holds back the late payment of the purchase before it.
    EXPECT_EQ(Buy("pouch", NoConnection), "");
    Seconds(130);
    EXPECT_EQ(_heard, "") << "nothing comes through any more";
    Restart();
    EXPECT_EQ(_heard, "+pouch") << "what was paid for comes with the next start";
}

TEST_F(PurchaseTests, ATesterChoosesTheAnswer) {
    AddContent("phone/Store.yaml", "PhonePage: {_facts: Facts, _answerOfBack: 2}\nCanvas:\nchildren:\n  Facts: {UiText: }\n");
    PhonePage::AsksTester = true;
    Purchases::Get().Buy("pouch");
    // With AsksTester set, no amount of time answers; the purchase waits for the page.
    Seconds(60);
    EXPECT_EQ(_heard, "");
    const auto pages = FindAll<PhonePage>();
    ASSERT_EQ(pages.size(), 1u);
    pages.front()->Choose(static_cast<int>(LocalPurchases::Answer::Cancelled));
    Frames(3);
    EXPECT_EQ(_heard, "-pouch:UserCancelled");
    EXPECT_TRUE(FindAll<PhonePage>().empty());

    Purchases::Get().Buy("pouch");
    Frames(3);
    // Escape gives the page's _answerOfBack, which arrives as a cancelled purchase.
    Press(Key::Escape);
    Frames(3);
    EXPECT_EQ(_heard, "-pouch:UserCancelled-pouch:UserCancelled") << "without a finger, too";
}
