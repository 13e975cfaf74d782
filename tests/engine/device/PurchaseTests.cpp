#include "engine/device/Purchases.h"
#include "engine/object/Enum.h"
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
        const auto products = Purchases::Get().Initialise({{_owner, [this](StoreProduct product) { _heard += "+" + product.Id; }},
            {_owner, [this](StoreProduct product, PurchaseFailure reason) { _heard += "-" + product.Id + ":" + EnumName(reason); }}});
        Frames(4);
        ASSERT_TRUE(products.IsDone());
        EXPECT_EQ(products.Result().size(), 2u);
    }
    std::string Buy(const std::string& id) {
        Purchases::Get().Buy(id);
        EXPECT_EQ(_heard, "") << "only in a later frame";
        Frames(3);
        return std::exchange(_heard, "");
    }
    Shared<SharedObject> _owner = MakeShared<SharedObject>();
    std::string _heard;
};

TEST_F(PurchaseTests, WhatIsNotConfirmedComesAgainAtEachStart) {
    EXPECT_EQ(Buy("pouch"), "+pouch");
    for (int start = 0; start < 2; ++start) {
        Purchases::Set(nullptr);
        Open();
        EXPECT_EQ(std::exchange(_heard, ""), "+pouch");
    }
    Purchases::Get().Confirm("pouch");
    Purchases::Get().Confirm("pouch");
    Purchases::Set(nullptr);
    Open();
    EXPECT_EQ(_heard, "");
}

TEST_F(PurchaseTests, EachFailureHasItsReason) {
    EXPECT_EQ(Buy("sold"), "-sold:ProductUnavailable");
    EXPECT_EQ(Buy("nothing"), "-nothing:ProductUnavailable");
    Purchases::Local().FailsPurchases = PurchaseFailure::UserCancelled;
    EXPECT_EQ(Buy("pouch"), "-pouch:UserCancelled");
}
