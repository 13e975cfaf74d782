#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Event.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {

class Font;
class Label;
class Sprite;
class TextMaterial;

// What texts name by path: fonts, the outlines and pictures that go with them, and the settings of all texts.
enum class TextResource { Settings, Font, Material, Sprite };

// The game's typefaces, and what happens when one lacks a character.
class Fonts {
public:
    // By the name that texts use; none when there is none.
    static Asset<Font> Find(const std::string& name);
    static Asset<Font> Default();
    static Asset<TextMaterial> FindMaterial(const std::string& name);
    static Asset<Sprite> FindPicture(const std::string& name);
    // "Font/": where fonts are looked for by name.
    static const std::string& DefaultPath();

    // Asked in this order for characters that a text's own font lacks. There may be no list at all, and empty places in it.
    static std::optional<std::vector<Asset<Font>>>& Fallbacks();
    // No font has the character: the code point, and the label that wants it, if any.
    static Event<char32_t, Ref<Label>> CharacterMissing;

    // Every resource that texts name is loaded by this, in place of the engine's own look-up below content/typography. None: the
    // engine's own.
    using Loader = Asset<AssetObject> (*)(const std::string& path, TextResource kind);
    static void SetLoader(Loader loader);
    static Asset<AssetObject> Load(const std::string& path, TextResource kind);
    static Asset<AssetObject> LoadByEngine(const std::string& path, TextResource kind);

    static void Install();
    static void Uninstall();
};

}
