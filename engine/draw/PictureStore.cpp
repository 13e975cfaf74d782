/*
 * Makes sprites and textures from the pages that art/art.txt lists, and shaders from .glsl files,
 * through loaders that it registers with the AssetStore. A key leads to an Entry of the index;
 * sprites share the texture of their page, while a texture gets its own cut from it. All this
 * rests on one State, in which Mutex guards the index and the open pages, and CuttingMutex the
 * decoded pages for cutting. The index is read at the first request, and anew after Uninstall has
 * emptied it.
 */
#include "engine/draw/PictureStore.h"

#include "engine/draw/Graphics.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Shader.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/scene/AssetStore.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <sstream>

namespace Engine {

namespace {

// A line of art.txt: where a picture stands on its page, measured from the upper left corner.
struct Entry {
    std::string Page;
    int X = 0, Y = 0, Width = 0, Height = 0;
    Vector2 Pivot;
    float PixelsPerUnit = 100;
    PictureBorder Border;
};

struct State {
    std::mutex Mutex;  // loads ask on other threads
    bool IsRead = false;
    std::map<std::string, Entry> Entries;
    // Weak, so that the store by itself keeps no page alive; PageOf opens one that has expired
    // again.
    std::map<std::string, std::weak_ptr<Texture>> Pages;

    // Pages that pictures were cut from just now: their neighbours are wanted next, perhaps by another thread.
    std::mutex CuttingMutex;
    // Held strongly, unlike Pages: otherwise the texels would go after each cut and the next one
    // would read the file again.
    std::map<std::string, std::shared_ptr<const Picture>> CutPages;
};
// The state is never deleted, so it can still be used while the program's other statics are being
// destroyed.
State& Get() {
    static auto& state = *new State();
    return state;
}

// Pages lie beside the list that knows them: another content folder may have others of the same name.
std::string PathOf(const std::string& page) {
    const auto folder = std::filesystem::path(AssetStore::FindFile("art/art.txt")).parent_path();
    // With an error code, is_regular_file answers false instead of throwing, and the next ending
    // is tried. The packed file wins when both are there.
    std::error_code ignored;
    for (const char* extension : {".texels", ".png"})
        if (const auto file = folder / (page + extension); std::filesystem::is_regular_file(file, ignored)) return file.string();
    throw Error("the build has made no picture " + page);
}

// The lock covers the reading, so other threads wait for the full list. Callers then use the
// reference without a lock, which works because the map doesn't change again until Uninstall.
const std::map<std::string, Entry>& Entries() {
    State& state = Get();
    const std::lock_guard lock(state.Mutex);
    // Marked before the reading, so bad lines are reported once and not at every request.
    if (std::exchange(state.IsRead, true)) return state.Entries;
    std::ifstream file(AssetStore::FindFile("art/art.txt"));
    std::string line;
    while (std::getline(file, line)) {
        if (line.empty() || line[0] == '#') continue;
        std::istringstream words(line);
        std::string key;
        Entry entry;
        // Thirteen words, parted by blanks, so neither a key nor a page name can contain one. If a
        // word is missing or a number is malformed, the stream fails and the line is refused
        // below.
        words >> key >> entry.Page >> entry.X >> entry.Y >> entry.Width >> entry.Height >> entry.Pivot.X >> entry.Pivot.Y >>
            entry.PixelsPerUnit >> entry.Border.Left >> entry.Border.Bottom >> entry.Border.Right >> entry.Border.Top;
        const bool hasSize = entry.Width > 0 && entry.Height > 0 && entry.PixelsPerUnit > 0;
        // A later line with the same key replaces the earlier one.
        if (words && hasSize) state.Entries[key] = entry;
        else Errors::Report(FormatError("art.txt has a line that can't be read: " + line), "the list of pictures");
    }
    return state.Entries;
}

const Entry& EntryOf(const std::string& key) {
    const auto found = Entries().find(key);
    if (found == Entries().end()) throw ArgumentError("there is no picture \"" + key + "\"");
    return found->second;
}

std::vector<std::string> Keys() {
    std::vector<std::string> keys;
    for (const auto& [key, entry] : Entries()) keys.push_back(key);
    return keys;
}

// One that is missing or damaged is as large as what the index puts on it, and empty. The index is in use meanwhile.
std::shared_ptr<Texture> OpenPage(const std::string& name) {
    std::shared_ptr<Texture> page;
    try {
        page = std::make_shared<Texture>(PathOf(name));
    } catch (const std::exception& error) {
        Errors::Report(error, "the pictures of " + name + ", which stay empty");
        int width = 0, height = 0;
        // Takes the map directly, because PageOf holds the mutex that Entries() would lock a
        // second time. Entries at X 0 and 64 with widths of 64 and 32 make the page 96 wide.
        for (const auto& [key, entry] : Get().Entries)
            if (entry.Page == name) width = std::max(width, entry.X + entry.Width), height = std::max(height, entry.Y + entry.Height);
        page = std::make_shared<Texture>(width, height, [=] { return Picture(width, height); });
    }
    page->SetIdentity(name);
    return page;
}

std::shared_ptr<Texture> PageOf(const Entry& entry) {
    State& state = Get();
    std::shared_ptr<Texture> page;
    {
        // Held while the page is opened, so that two loads that want the same page at once end up
        // with one texture.
        const std::lock_guard lock(state.Mutex);
        auto& known = state.Pages[entry.Page];
        page = known.lock();
        if (!page) known = page = OpenPage(entry.Page);
    }
    // Outside the lock, so that others who ask for pages don't wait for it.
    if (Graphics::IsUp()) page->ReadAhead();
    return page;
}

// From the lower left corner, as everything else.
Rect AreaOf(const Entry& entry, const Texture& page) {
    // The index counts Y downwards: on a page 256 high, an entry at Y 10 with a height of 46
    // starts at 256 - 10 - 46 = 200 from below.
    return {static_cast<float>(entry.X), static_cast<float>(page.Height() - entry.Y - entry.Height), static_cast<float>(entry.Width),
        static_cast<float>(entry.Height)};
}

std::shared_ptr<AssetObject> MakeSprite(const std::string& key, std::shared_ptr<void> decoded) {
    const Entry& entry = EntryOf(key);
    // The cast must name the type that the loader's first step, PageOf, has put behind the void
    // pointer.
    const auto page = std::static_pointer_cast<Texture>(decoded);
    return std::make_shared<Sprite>(Asset<Texture>(page), AreaOf(entry, *page), entry.Pivot, entry.PixelsPerUnit, entry.Border);
}

std::shared_ptr<const Picture> TexelsToCut(const std::string& page) {
    State& state = Get();
    // Stays locked during the load, so a second thread waits for the page instead of decoding it
    // too. If the load throws, the null pointer remains and the next call tries again.
    const std::lock_guard lock(state.CuttingMutex);
    std::shared_ptr<const Picture>& texels = state.CutPages[page];
    if (!texels) texels = std::make_shared<Picture>(Picture::Load(PathOf(page)));
    return texels;
}

// Whoever wants a whole texture gets the picture without its neighbours.
std::shared_ptr<void> CutOut(const std::string& key) {
    const Entry& entry = EntryOf(key);
    // The function holds a copy of the entry, so it doesn't depend on the index if it is called
    // after Uninstall. It asks for the page each time, and TexelsToCut reads that again if it was
    // forgotten.
    const auto texture = std::make_shared<Texture>(entry.Width, entry.Height, [entry] {
        const auto page = TexelsToCut(entry.Page);
        return page->Part(entry.X, page->Height - entry.Y - entry.Height, entry.Width, entry.Height);
    });
    texture->SetIdentity(key);
    if (Graphics::IsUp()) texture->ReadAhead();
    return texture;
}

std::shared_ptr<AssetObject> MakeTexture(const std::string&, std::shared_ptr<void> decoded) {
    return std::static_pointer_cast<Texture>(decoded);
}

std::shared_ptr<std::string> ReadCode(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return std::make_shared<std::string>(std::move(text).str());
}

std::shared_ptr<Shader> MakeShader(std::shared_ptr<std::string> code) { return std::make_shared<Shader>(std::move(*code)); }

}

void PictureStore::Install() {
    // Empties the store first, so that a second Install reads the list anew instead of keeping old
    // entries.
    Uninstall();
    const auto has = [](const std::string& key) { return Entries().contains(key); };
    // Sprites and textures answer to the same keys; the type that is asked for decides between a
    // place on the shared page and a cut of its own.
    AssetStore::AddLoader(typeid(Sprite),
        {[](const std::string& key) -> std::shared_ptr<void> { return PageOf(EntryOf(key)); }, &MakeSprite, has, &Keys, true});
    AssetStore::AddLoader(typeid(Texture), {&CutOut, &MakeTexture, has, &Keys});
    AssetStore::AddFiles<Shader, std::string>(".glsl", &ReadCode, &MakeShader);
}

void PictureStore::ForgetCutPages() {
    // Whoever cuts at this moment is in nobody's way.
    const std::unique_lock lock(Get().CuttingMutex, std::try_to_lock);
    // A cut that is already past the lock holds its page by a shared pointer of its own, so
    // clearing the map doesn't take it away.
    if (lock) Get().CutPages.clear();
}

void PictureStore::ForgetUndrawn() {
    State& state = Get();
    const std::lock_guard lock(state.Mutex);
    for (const auto& [name, weak] : state.Pages)
        if (const auto page = weak.lock()) page->ForgetReadAhead();
}

// Ends the references that Entries and EntryOf have given out, so no load may be using them.
// Textures that others hold live on.
void PictureStore::Uninstall() {
    ForgetCutPages();
    State& state = Get();
    const std::lock_guard lock(state.Mutex);
    state.IsRead = false;
    state.Entries.clear();
    state.Pages.clear();
}

}
