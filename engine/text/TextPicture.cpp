#include "engine/text/TextPicture.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::TextPicture, Engine::AssetObject)
    FIELD(_sprite)
    FIELD(_scale)
    FIELD(_rise)
END

namespace Engine {

float TextPicture::Proportion() const { return 1; }

}
