#pragma once
#include "engine/object/Component.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Localization.h"

namespace Util {

enum class NewContentType { NewContent = 0, ContentUnlocked, Event };

// Something new that a designer announces to the player.
class NewContentData : public Engine::Component {
public:
    NewContentType _contentType = NewContentType::NewContent;
    Engine::LocalizedString _title, _body;
    Engine::AssetReference _featureAssetReference;  // its picture

    REFLECTED
};

}
