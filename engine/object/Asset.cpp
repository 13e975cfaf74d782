/*
 * Stores an asset's key and derives its short name from it.
 */
#include "engine/object/Asset.h"

namespace Engine {

void AssetObject::SetIdentity(std::string key) {
    // Without a slash, rfind's npos plus 1 wraps to 0, so the whole key is the name.
    _name = key.substr(key.rfind('/') + 1);
    _key = std::move(key);
}

}
