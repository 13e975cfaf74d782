#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

#include <string>
#include <vector>

namespace Engine {

class FontFace;

// A typeface under the name that texts use: `<font="Merriweather-Regular SDF">`. Its definition lies in content/typography/Font;
// the file with the letters comes from a package and is opened when the first of them is needed.
class Font : public AssetObject {
public:
    // Whether the file has this character, its fallbacks left aside.
    bool Has(char32_t character) const;

    // --- for the text module ---
    const FontFace& Face() const;
    const Asset<Font>& Bold() const { return _bold; }
    const Asset<Font>& Italic() const { return _italic; }
    // Asked for what this font lacks, before the fallbacks that all fonts share.
    const std::vector<Asset<Font>>& Fallbacks() const { return _fallbacks; }
    float Scale() const { return _scale; }
    float OutlineWidth() const { return _outlineWidth; }

private:
    std::string _file;           // in content/fonts
    int _index = 0;              // of a file that holds several
    std::string _features;       // of the typeface, such as "lnum": figures as tall as letters
    Asset<Font> _bold, _italic;  // without one, letters are thickened or slanted
    std::vector<Asset<Font>> _fallbacks;
    float _scale = 1;             // makes typefaces of one size look equally large
    float _outlineWidth = 0.06f;  // of the font size
    mutable const FontFace* _face = nullptr;

    REFLECTED
};

}
