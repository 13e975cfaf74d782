#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <vector>

namespace Engine {

// Something that the phone's store sells for the game.
struct StoreProduct {
    std::string Id;
    std::string Price;  // as the store shows it
    bool IsAvailable = true;
};

// What stands in the store, for the stand-in of it: content/store/catalogue.yaml.
class ProductCatalogue : public AssetObject {
public:
    const std::vector<StoreProduct>& Products() const { return _products; }

private:
    std::vector<StoreProduct> _products;

    REFLECTED
};

}
