#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <vector>

namespace Engine {

class Font;

// What holds for all texts of the game: content/settings/texts.yaml.
class TextSettings : public AssetObject {
public:
    std::string FontPath;    // where fonts are looked for by name, and outlines beside them
    std::string SpritePath;  // pictures in texts
    Asset<Font> DefaultFont;
    std::vector<Asset<Font>> Fallbacks;  // for characters that a text's own font lacks

    REFLECTED
};

}
