#include "game/util/NewContentData.h"

#include "engine/object/Reflect.h"

REFLECT_ENUM(Util::NewContentType, NewContent, ContentUnlocked, Event)
REFLECT(Util::NewContentData, Engine::Component)
    FIELD(_contentType)
    FIELD(_title)
    FIELD(_body)
    FIELD(_featureAssetReference)
END
