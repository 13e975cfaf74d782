/*
 * Draws letters as masks and packs them into shared texture pages. Find answers from a map, and
 * for a new key lets Draw render the letter and Keep copy it into a row with room. This changes
 * pixels in memory only; TextureOf sends them to the texture when a page is asked for. Clear drops
 * pages and letters together and raises the generation, by which holders of quads learn that their
 * page numbers and sources are void.
 */
#include "engine/text/GlyphPages.h"

#include "engine/draw/Texture.h"
#include "engine/text/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <memory>
#include <unordered_map>
#include <vector>

namespace Engine {

namespace {

constexpr int MostPages = 12;
constexpr int Padding = 1;  // keeps neighbours out of smoothed edges

struct KeyHash {
    std::size_t operator()(const GlyphKey& key) const {
        std::size_t hash = std::hash<const void*>()(key.Face);
        for (const std::size_t part : {std::size_t(key.Index), std::size_t(key.PixelSize), std::size_t(key.OutlineWidth),
                 std::size_t(key.IsThickened * 2 + key.IsSlanted)})
            hash = hash * 1000003 ^ part;
        return hash;
    }
};

// Letters stand in rows of about their height.
struct Row {
    // Y is the lower edge within the page and Used the width taken from the left. The height is
    // fixed by the letter that begins the row.
    int Y, Height, Used = 0;
};
struct Page {
    // The lowest row first.
    std::vector<std::uint8_t> Pixels = std::vector<std::uint8_t>(GlyphPages::Size * GlyphPages::Size);
    std::vector<Row> Rows;
    int Used = 0;
    Texture Card{GlyphPages::Size, GlyphPages::Size, TextureKind::Mask};
    int ChangedFrom = GlyphPages::Size, ChangedTo = 0;  // rows that the texture doesn't have yet
};

struct State {
    // Held by pointer, so that a texture handed out keeps its address when more pages are added.
    std::vector<std::unique_ptr<Page>> Pages;
    std::unordered_map<GlyphKey, Glyph, KeyHash> Glyphs;
    Glyph Spot;
    int Generation = 0;
};
State& Get() {
    static auto& state = *new State();
    return state;
}

// Takes the first row that is tall enough without wasting much: a height of 20 fits rows from 20
// to 20 + 5 + 2 = 27. Otherwise it begins a row above the last one, or returns null when the page
// is full. The pointer is good until the next row is added.
Row* FindRow(Page& page, int width, int height) {
    for (Row& row : page.Rows)
        if (height <= row.Height && row.Height <= height + height / 4 + 2 && row.Used + width <= GlyphPages::Size) return &row;
    if (page.Used + height > GlyphPages::Size) return nullptr;
    page.Rows.push_back({page.Used, height});
    page.Used += height;
    return &page.Rows.back();
}

// Copies a mask, its highest row first, into a page.
Glyph Keep(const std::uint8_t* mask, int width, int height, int pitch) {
    const int roomWidth = width + 2 * Padding, roomHeight = height + 2 * Padding;
    // A mask too large for a page comes back with page -1, like a blank.
    if (roomWidth > GlyphPages::Size || roomHeight > GlyphPages::Size) return {};
    auto& pages = Get().Pages;
    Row* row = nullptr;
    std::size_t number = 0;
    // The step still runs after a hit, so number ends one past the page that was found. The branch
    // below sets it the same way for a new page.
    for (; number < pages.size() && !row; ++number) row = FindRow(*pages[number], roomWidth, roomHeight);
    if (!row) {
        pages.push_back(std::make_unique<Page>());
        number = pages.size();
        row = FindRow(*pages.back(), roomWidth, roomHeight);
    }
    Page& page = *pages[number - 1];
    const int x = row->Used + Padding, y = row->Y + Padding;
    row->Used += roomWidth;
    for (int line = 0; line < height; ++line)
        std::copy_n(mask + (height - 1 - line) * pitch, width, page.Pixels.data() + (y + line) * GlyphPages::Size + x);
    // Widens the range of rows that TextureOf still has to send.
    page.ChangedFrom = std::min(page.ChangedFrom, y);
    page.ChangedTo = std::max(page.ChangedTo, y + height);
    constexpr float unit = 1.0f / GlyphPages::Size;
    Glyph glyph;
    glyph.Page = static_cast<int>(number) - 1;
    glyph.Source = {
        static_cast<float>(x) * unit, static_cast<float>(y) * unit, static_cast<float>(width) * unit, static_cast<float>(height) * unit};
    return glyph;
}

Glyph Draw(const GlyphKey& key) {
    FT_Face file = key.Face->File();
    // Sizes share one FreeType face, so the size must be set before each load. The width of 0
    // means the same as the height.
    if (!file || FT_Set_Pixel_Sizes(file, 0, key.PixelSize) != 0 ||
        FT_Load_Glyph(file, key.Index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
        return {};
    if (file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    FT_Outline& shape = file->glyph->outline;
    // In 1/64 pixels: size 56 gives 56 * 64 / 28 = 128, which is 2 pixels.
    if (key.IsThickened) FT_Outline_Embolden(&shape, key.PixelSize * 64 / 28);
    if (key.IsSlanted) {
        // In 16.16 fixed point, 0x3600 is about 0.21: points move right by that part of their
        // height above the baseline.
        const FT_Matrix slant{0x10000, 0x3600, 0, 0x10000};
        FT_Outline_Transform(&shape, &slant);
    }
    FT_Glyph drawn = nullptr;
    if (FT_Get_Glyph(file->glyph, &drawn) != 0) return {};
    // Looks at the variable when it runs, so it frees whichever glyph stands there last; stroking
    // and rendering both replace it.
    const std::shared_ptr<void> done(nullptr, [&](void*) { FT_Done_Glyph(drawn); });
    if (key.OutlineWidth > 0) {
        FT_Stroker pen = nullptr;
        if (FT_Stroker_New(file->glyph->library, &pen) != 0) return {};
        FT_Stroker_Set(pen, key.OutlineWidth, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border and frees the glyph it was made from.
        FT_Glyph_StrokeBorder(&drawn, pen, false, true);
        FT_Stroker_Done(pen);
    }
    if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, true) != 0) return {};
    const auto* picture = reinterpret_cast<FT_BitmapGlyph>(drawn);
    const int width = static_cast<int>(picture->bitmap.width), height = static_cast<int>(picture->bitmap.rows);
    if (width == 0 || height == 0) return {};
    Glyph glyph = Keep(picture->bitmap.buffer, width, height, picture->bitmap.pitch);
    // The bitmap's top is counted up from the baseline. With top 20 and height 26, the lower edge
    // lies at -6.
    glyph.Place = {static_cast<float>(picture->left), static_cast<float>(picture->top - height), static_cast<float>(width),
        static_cast<float>(height)};
    return glyph;
}

}

const Glyph& GlyphPages::Find(const GlyphKey& key) {
    auto& glyphs = Get().Glyphs;
    const auto found = glyphs.find(key);
    // Blanks and failures are kept too, so they aren't drawn again. References stay good when
    // letters are added, but not after Clear.
    return found != glyphs.end() ? found->second : glyphs.emplace(key, Draw(key)).first->second;
}

const Glyph& GlyphPages::Spot() {
    Glyph& spot = Get().Spot;
    // Made at first use and again after each Clear, which sets the page back to -1.
    if (spot.Page < 0) {
        constexpr int size = 4;
        const std::vector<std::uint8_t> filled(size * size, 255);
        spot = Keep(filled.data(), size, size, size);
        // Only its middle, whose neighbours are filled too.
        constexpr float unit = 1.0f / Size;
        spot.Source = {spot.Source.X + unit, spot.Source.Y + unit, spot.Source.Width - 2 * unit, spot.Source.Height - 2 * unit};
    }
    return spot;
}

const Texture& GlyphPages::TextureOf(int number) {
    // Throws for the -1 of a blank, so callers must leave out glyphs without a page.
    Page& page = *Get().Pages.at(static_cast<std::size_t>(number));
    if (page.ChangedFrom < page.ChangedTo) {
        page.Card.SetRows(page.ChangedFrom, page.ChangedTo - page.ChangedFrom, page.Pixels.data() + page.ChangedFrom * Size);
        page.ChangedFrom = Size;
        page.ChangedTo = 0;
    }
    return page.Card;
}

void GlyphPages::MakeRoom() {
    // Rows can't give back the room of single letters, so everything goes at once.
    if (Get().Pages.size() > MostPages) Clear();
}
int GlyphPages::Generation() { return Get().Generation; }

void GlyphPages::Clear() {
    State& state = Get();
    state.Pages.clear();
    state.Glyphs.clear();
    state.Spot = {};
    // Counts on and is never set back, so quads from before can't pass for current ones.
    ++state.Generation;
}

}
