/*
 * Opens font files with FreeType, sets text with Pango and turns coloured glyphs into sprites.
 * Open hands out one face for each path, index and feature string; the constructor prepares a
 * Pango context that knows this single font, and Shape uses it to append glyphs measured in parts
 * of the font size. ShapeMissing and PictureOf work with FreeType alone. The FreeType face has one
 * current size and one glyph slot, shared with whoever takes it through File(), so what a call
 * loads there lasts only until the next load. FindBreaks needs no face and looks at a whole text.
 */
#include "engine/text/FontFace.h"

#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangofc-fontmap.h>
#include <pango/pangoft2.h>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <map>
#include <memory>
#include <tuple>

namespace Engine {

namespace {

// Letters are set once at this size and scaled from there.
constexpr int ShapingSize = 100;
// Turns Pango units into parts of the font size: an advance of 51200 becomes 51200 / (100 * 1024)
// = 0.5.
constexpr float Unit = 1.0f / (ShapingSize * PANGO_SCALE);

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// A list of fonts that holds nothing but this one: Pango would silently take missing letters from any other it knows.
FcConfig* MakeFontList(const std::string& path, int index) {
    FcConfig* config = FcConfigCreate();
    int count = 0;
    FcPattern* font = FcFreeTypeQuery(reinterpret_cast<const FcChar8*>(path.c_str()), static_cast<unsigned>(index), nullptr, &count);
    if (!font) {
        FcConfigDestroy(config);
        return nullptr;
    }
    // The list itself comes into being with the first file that is added, even if there is no such file.
    FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(""));
    // The set takes over the pattern, so it must not be destroyed here.
    FcFontSetAdd(FcConfigGetFonts(config, FcSetApplication), font);
    return config;
}

}

const FontFace& FontFace::Open(const std::string& path, int index, const std::string& features) {
    static auto& faces = *new std::map<std::tuple<std::string, int, std::string>, std::unique_ptr<FontFace>>();
    // A new key gets an empty entry, which the next line fills. A face whose file failed stays in
    // the map too, so the failure is reported once and not at each call.
    auto& face = faces[{path, index, features}];
    if (!face) face.reset(new FontFace(path, index, features));
    return *face;
}

FontFace::FontFace(const std::string& path, int index, const std::string& features) {
    FcConfig* config = nullptr;
    // The font list is made only after FreeType has opened the face. A null _file marks a face
    // without letters: Has, Shape, ShapeMissing and HasPictures test it before they touch anything
    // else.
    if (FT_New_Face(Library(), path.c_str(), index, &_file) != 0 || !(config = MakeFontList(path, index))) {
        _file = nullptr;
        Errors::Report(ArgumentError("the font file \"" + path + "\" can't be read"), "Font");
        return;
    }
    // Keeps Pango from reading the system's fonts when it starts.
    static const bool hasCurrent = FcConfigSetCurrent(config);
    (void)hasCurrent;

    PangoFontMap* map = pango_ft2_font_map_new();
    pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map), config);
    _context = pango_font_map_create_context(map);
    // Rounded to whole pixels at size 100, an advance could be off by 0.005 of the font size,
    // which would add up along a line.
    pango_context_set_round_glyph_positions(_context, FALSE);
    pango_context_set_language(_context, pango_language_from_string("en"));
    PangoFontDescription* description = pango_font_description_new();
    // An absolute size is in device units rather than points, so the map's resolution has no part
    // in it and Unit holds.
    pango_font_description_set_absolute_size(description, ShapingSize * PANGO_SCALE);
    pango_context_set_font_description(_context, description);
    // The context has made its own copy.
    pango_font_description_free(description);
    _attributes = pango_attr_list_new();
    // A new attribute covers the whole text, and the list takes it over.
    if (!features.empty()) pango_attr_list_insert(_attributes, pango_attr_font_features_new(features.c_str()));

    // Picture fonts keep the default measures: units_per_EM has a meaning only for scalable faces,
    // and the lines below divide by it.
    if (HasPictures()) return;
    const float em = _file->units_per_EM;
    const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(_file, FT_SFNT_OS2));
    // The OS/2 table has a capital height from version 2 on; without one the default stays.
    if (table && table->version >= 2 && table->sCapHeight > 0) _capitalHeight = table->sCapHeight / em;
    const float height = (_file->ascender - _file->descender) / em;
    // Shares out the line height so that capitals have equal room above and below. With a height
    // of 1.25 and capitals of 0.65, the ascent is 0.95 and the descent 0.3, which leaves 0.3 on
    // either side.
    _ascent = (height + _capitalHeight) / 2;
    _descent = height - _ascent;
}

// Index 0 means that the file's character map lacks the character.
bool FontFace::Has(char32_t character) const { return _file && FT_Get_Char_Index(_file, character) != 0; }

// Pango sets what is read from the right as it will stand. The order of reading is wanted, in which lines are broken; the glyphs of one
// letter stay as they are.
static void PutInReadingOrder(std::vector<ShapedGlyph>::iterator first, std::vector<ShapedGlyph>::iterator last) {
    // Turning the whole run also turns the glyphs inside each letter, which the loop then turns
    // back. Glyphs a b c d at bytes 4 4 2 0 become d c b a, then d c a b.
    std::reverse(first, last);
    while (first != last) {
        const auto next = std::find_if(first, last, [&](const ShapedGlyph& glyph) { return glyph.Byte != first->Byte; });
        std::reverse(first, next);
        first = next;
    }
}

void FontFace::Shape(
    std::string_view text, std::size_t from, std::size_t length, bool isFromRight, std::vector<ShapedGlyph>& glyphs) const {
    if (!_file) return;
    GList* const items = pango_itemize_with_base_dir(_context, isFromRight ? PANGO_DIRECTION_RTL : PANGO_DIRECTION_LTR, text.data(),
        static_cast<int>(from), static_cast<int>(length), _attributes, nullptr);
    PangoGlyphString* const shaped = pango_glyph_string_new();
    for (GList* each = items; each; each = each->next) {
        auto* item = static_cast<PangoItem*>(each->data);
        // The whole text goes along as context, so that letters at the edge of a piece can take
        // the form their neighbours call for. Offsets therefore count from the start of the text,
        // not of the piece.
        pango_shape_with_flags(text.data() + item->offset, item->length, text.data(), static_cast<int>(text.size()), &item->analysis,
            shaped, PANGO_SHAPE_NONE);
        // An index, since push_back may move the storage. Glyphs before it belong to earlier items
        // or calls and must keep their order.
        const auto first = static_cast<std::ptrdiff_t>(glyphs.size());
        for (int i = 0; i < shaped->num_glyphs; ++i) {
            const PangoGlyphInfo& glyph = shaped->glyphs[i];
            // Glyphs that can't be seen stay in the list, because their advance and their place in
            // the text still count.
            const bool isInvisible = glyph.glyph == PANGO_GLYPH_EMPTY || (glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
            // Clusters count from the start of the item, so its offset is added. Pango's y grows
            // downwards; the minus turns it upwards.
            glyphs.push_back({isInvisible ? NoGlyph : glyph.glyph, static_cast<std::uint32_t>(item->offset + shaped->log_clusters[i]),
                glyph.geometry.width * Unit, glyph.geometry.x_offset * Unit, -glyph.geometry.y_offset * Unit});
        }
        // Odd levels are read from the right.
        if (item->analysis.level % 2 == 1) PutInReadingOrder(glyphs.begin() + first, glyphs.end());
        pango_item_free(item);
    }
    pango_glyph_string_free(shaped);
    g_list_free(items);
}

void FontFace::ShapeMissing(std::string_view text, std::size_t from, std::size_t length, std::vector<ShapedGlyph>& glyphs) const {
    if (!_file) return;
    const FT_UInt mark = FT_Get_Char_Index(_file, MissingMark);
    // Unscaled, the advance comes in font units, and dividing by units_per_EM gives parts of the
    // font size. A file without the mark yields index 0, its own sign for a missing glyph. If
    // loading fails, nothing is appended.
    if (FT_Load_Glyph(_file, mark, FT_LOAD_NO_SCALE) != 0) return;
    const float advance = static_cast<float>(_file->glyph->advance.x) / _file->units_per_EM;
    const char* const end = text.data() + from + length;
    for (const char* place = text.data() + from; place < end; place = g_utf8_next_char(place))
        glyphs.push_back({mark, static_cast<std::uint32_t>(place - text.data()), advance});
}

// --- smileys ---

bool FontFace::HasPictures() const { return _file && FT_HAS_FIXED_SIZES(_file) && !FT_IS_SCALABLE(_file); }

const Asset<Sprite>& FontFace::PictureOf(std::uint32_t glyph) const {
    // There are thousands, and strangers choose which ones are seen.
    constexpr std::size_t MostPictures = 200;
    if (const auto known = _pictures.find(glyph); known != _pictures.end()) return known->second;
    // Drops the sprites all at once, which also ends the references returned before. Whoever needs
    // a picture beyond the next call must copy the asset.
    if (_pictures.size() >= MostPictures) _pictures.clear();
    // The entry exists before drawing is tried, so a blank or failed glyph is remembered as an
    // empty asset and not tried again until the map is cleared.
    Asset<Sprite>& sprite = _pictures[glyph];
    if (FT_Select_Size(_file, 0) != 0 || FT_Load_Glyph(_file, glyph, FT_LOAD_COLOR) != 0) return sprite;
    const FT_Bitmap& drawn = _file->glyph->bitmap;
    if (drawn.pixel_mode != FT_PIXEL_MODE_BGRA || drawn.width == 0 || drawn.rows == 0) return sprite;
    const int width = static_cast<int>(drawn.width), height = static_cast<int>(drawn.rows);
    Picture picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // The bitmap begins with its highest row and the picture with its lowest, so row 0
            // takes the bitmap's last one.
            const std::uint8_t* const from = drawn.buffer + (height - 1 - y) * drawn.pitch + x * 4;
            std::uint8_t* const to = picture.At(x, y);
            // The file's colours are multiplied by their alpha already, a texture's are not.
            const int alpha = to[3] = from[3];
            // The index 2 - i turns blue, green, red into red, green, blue. A stored 64 at alpha
            // 128 becomes 64 * 255 / 128 = 127; the limit catches colours greater than their
            // alpha. Clear pixels are passed over, as they would divide by zero.
            for (int i = 0; i < 3 && alpha > 0; ++i) to[i] = static_cast<std::uint8_t>(std::min(from[2 - i] * 255 / alpha, 255));
        }
    const Vector2 size{static_cast<float>(width), static_cast<float>(height)};
    // The pen as seen from the lower left corner. With 128 rows of which 101 stand above the
    // baseline, it lies 27 pixels up.
    const Vector2 pen{static_cast<float>(-_file->glyph->bitmap_left), static_cast<float>(height - _file->glyph->bitmap_top)};
    sprite = std::make_shared<Sprite>(Asset<Texture>(std::make_shared<Texture>(std::move(picture))), Rect{0, 0, size.X, size.Y},
        Vector2{pen.X / size.X, pen.Y / size.Y}, static_cast<float>(_file->size->metrics.y_ppem));
    return sprite;
}

// --- the whole text ---

// Each paragraph is read in the direction of its first letter that has one.
static void FindDirections(std::string_view text, std::vector<TextBreak>& breaks) {
    // No letter before the Hebrew ones is read from the right.
    constexpr std::uint8_t FirstHebrewByte = 0xD6;
    // In UTF-8 the first byte grows with the code point and later bytes stay below 0xC0, so this
    // test can't miss a letter from the right. Texts without such a byte keep level 0.
    if (std::ranges::none_of(text, [](char byte) { return static_cast<std::uint8_t>(byte) >= FirstHebrewByte; })) return;
    std::size_t letter = 0;
    for (std::size_t from = 0, to; from < text.size(); from = to) {
        // One past the line feed, or the end of the text if there is none. "ab\nc" gives bytes 0
        // to 3, then 3 to 4.
        to = std::min(text.find('\n', from), text.size() - 1) + 1;
        PangoDirection direction = PANGO_DIRECTION_WEAK_LTR;
        guint8* const levels = pango_log2vis_get_embedding_levels(text.data() + from, static_cast<int>(to - from), &direction);
        // Both lists have one entry per character, so they advance together; letter runs on from
        // one paragraph to the next.
        for (const guint8* level = levels; letter < breaks.size() && breaks[letter].Byte < to; ++letter) breaks[letter].Level = *level++;
        g_free(levels);
    }
}

std::vector<TextBreak> FontFace::FindBreaks(std::string_view text) {
    const auto count = static_cast<std::size_t>(g_utf8_strlen(text.data(), static_cast<gssize>(text.size())));
    // Pango also describes the position after the last character, hence one more than the count.
    std::vector<PangoLogAttr> attributes(count + 1);
    pango_get_log_attrs(
        text.data(), static_cast<int>(text.size()), -1, pango_language_from_string("en"), attributes.data(), static_cast<int>(count + 1));
    std::vector<TextBreak> breaks;
    breaks.reserve(count);
    const char* place = text.data();
    for (std::size_t i = 0; i < count; ++i, place = g_utf8_next_char(place))
        breaks.push_back({static_cast<std::uint32_t>(place - text.data()), attributes[i].is_line_break != 0,
            attributes[i].is_cursor_position != 0, attributes[i].is_white != 0});
    FindDirections(text, breaks);
    return breaks;
}

}
