/*
 * Turns a layer mask into text that people can edit, and back. Names come from Layers; a layer
 * without one is written as its number, which Layers::Find takes as well.
 */
#include "engine/scene/LayerMask.h"

#include "engine/object/Error.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"

namespace Engine {

std::string TextForm<LayerMask>::ToText(const LayerMask& mask) {
    if (mask == LayerMask::Everything()) return "Everything";
    std::string text;
    // With bits 0 and 2 set, and only layer 0 named, as "Default", this gives "Default, 2".
    for (int layer = 0; layer < 32; ++layer) {
        if (!mask.Contains(layer)) continue;
        const std::string& name = Layers::NameOf(layer);
        text += (text.empty() ? "" : ", ") + (name.empty() ? std::to_string(layer) : name);
    }
    return text.empty() ? "Nothing" : text;
}

LayerMask TextForm<LayerMask>::FromText(std::string_view text) {
    if (text == "Everything") return LayerMask::Everything();
    if (text.empty() || text == "Nothing") return {};
    LayerMask mask;
    while (true) {
        const auto comma = text.find(',');
        // Without a comma the length is npos, which takes all that is left.
        std::string_view name = text.substr(0, comma);
        while (name.starts_with(' ')) name.remove_prefix(1);
        while (name.ends_with(' ')) name.remove_suffix(1);
        const int layer = Layers::Find(name);
        // An empty piece fails too, so "Default," is refused.
        if (layer < 0) throw FormatError("there is no layer \"" + std::string(name) + "\"");
        mask.Bits |= LayerMask::Of(layer).Bits;
        if (comma == std::string_view::npos) return mask;
        text.remove_prefix(comma + 1);
    }
}

}
