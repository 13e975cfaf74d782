#pragma once
#include "engine/object/Asset.h"

#include <string>

namespace Engine {

class ContentNode;

// The looks that all scenes and templates share: the families of content/ui/style.yaml. A `like: name` means one of them when its
// own file has no family of that name.
class ContentStyle : public AssetObject {
public:
    struct Family {
        const ContentNode* Fields = nullptr;
        const std::string* File = nullptr;  // none for one of the own file
    };
    // On any thread.
    static Family Find(const ContentNode* ownFamilies, const std::string& name);
    // Only before anything is loaded, since threads keep reading in it. The file is read when it is first needed.
    static void Reset();
};

}
