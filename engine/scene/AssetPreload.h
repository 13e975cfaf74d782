#pragma once
#include "engine/scene/AssetNeeds.h"

#include <memory>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

namespace Engine {

// Reads and decodes assets on other threads, then those that they name in turn, and keeps what it has until the store makes
// assets of it. Without threads there is nothing to gain, and it is done at once.
class AssetPreload : public std::enable_shared_from_this<AssetPreload> {
public:
    static std::shared_ptr<AssetPreload> Begin(const std::vector<AssetNeed>& needs);
    bool IsDone() const { return _running == 0; }
    // Makes one more of the assets; false when all are made. They stay in the store, so that nothing waits for them later.
    bool MakeNext();
    std::size_t Count() const { return _needs.size(); }
    std::size_t MadeCount() const { return _made; }

private:
    void Add(const AssetNeed& need);

    std::set<std::pair<std::type_index, std::string>> _known;
    std::vector<AssetNeed> _needs;
    std::vector<std::shared_ptr<void>> _decoded;
    std::size_t _made = 0;
    int _running = 0;
};

}
