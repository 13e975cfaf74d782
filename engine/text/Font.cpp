/*
 * Lists a font's stored fields for reflection and opens its file the first time the face or one of
 * its characters is asked for.
 */
#include "engine/text/Font.h"

#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/FontFace.h"

REFLECT(Engine::Font, Engine::AssetObject)
    FIELD(_file)
    FIELD(_index)
    FIELD(_features)
    FIELD(_bold)
    FIELD(_italic)
    FIELD(_fallbacks)
    FIELD(_scale)
    FIELD(_outlineWidth)
END

namespace Engine {

const FontFace& Font::Face() const {
    if (!_face) {
        const std::string path = AssetStore::FindFile("fonts/" + _file);
        // A file not found below fonts/ is opened by its name as it stands.
        _face = &FontFace::Open(path.empty() ? _file : path, _index, _features);
    }
    return *_face;
}

bool Font::Has(char32_t character) const { return Face().Has(character); }

}
