#pragma once
#include "engine/scene/ContentNode.h"

#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

namespace Engine {

class Type;
class ValueType;

// An asset that a content file names.
struct AssetNeed {
    const std::type_info* Type;
    std::string Key;
};

// What reading these nodes will load, found without making anything, so that other threads can decode it beforehand.
// Mistakes are passed over: the reader reports them.
class AssetNeeds {
public:
    // `families`: those of the file itself, or none.
    static std::vector<AssetNeed> OfObjects(const ContentNode& children, const ContentNode* families);
    static std::vector<AssetNeed> OfObject(const ContentNode& object, const ContentNode* families);
    static std::vector<AssetNeed> OfFields(const Type& type, const ContentNode& fields, const ContentNode* families);
    // A list of assets may be written as `{in: items}`: all of its kind in that folder. None for other lists.
    static std::optional<std::vector<std::string>> KeysOfFolders(const ValueType& list, const ContentNode& node);
};

}
