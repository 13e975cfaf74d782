/*
 * Loads large fonts on demand and puts them into the fallback list that all texts share. A change
 * of locale and a missing character both lead to EnsureLoaded, which requests a path once and
 * starts WaitForFont. When the font has come, the list is rebuilt and the texts that lacked a
 * character are laid out again in a later frame. Register has to run first, because
 * RebuildFallbacks and Restore work from the configured list it records.
 */
#include "game/core/LocaleFontFallbacks.h"

#include "engine/object/Startup.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "game/core/CoroutineManager.h"
#include "game/core/TextRendererResourcesAPI.h"

#include <map>

namespace Util {

using Engine::Fonts;

namespace {

// A path enters RequestedFonts when its loading starts and LoadedFonts when it ends, even in
// failure. A path found only in the first is still on its way.
struct State {
    std::map<std::string, Engine::Asset<Engine::Font>> LoadedFonts;  // none for one that failed
    std::map<std::string, Engine::AssetHandle<Engine::Font>> RequestedFonts;
    std::vector<Engine::Ref<Engine::Label>> PendingRefresh;
    bool IsRefreshQueued = false;
    std::vector<Engine::Asset<Engine::Font>> BaseFallbacks;
} state;

// The last configured fallback stays the last.
void RebuildFallbacks() {
    auto& fallbacks = Fonts::Fallbacks();
    if (!fallbacks) return;
    fallbacks->clear();
    const auto& base = state.BaseFallbacks;
    // With A and B configured and the Korean and Japanese fonts loaded, the list becomes A,
    // Korean, Japanese, B, whichever arrived first.
    if (!base.empty()) fallbacks->assign(base.begin(), base.end() - 1);
    for (const char* const path : LocaleFontFallbacks::CanonicalOrder)
        if (const auto font = state.LoadedFonts.find(path); font != state.LoadedFonts.end() && font->second)
            fallbacks->push_back(font->second);
    if (!base.empty()) fallbacks->push_back(base.back());
}

void Refresh() {
    state.IsRefreshQueued = false;
    // The labels are taken out before the walk, so one reported during the layout joins a fresh
    // list, and a new refresh can be queued for it.
    for (const auto& label : std::exchange(state.PendingRefresh, {}))
        if (label) label->LayOutAnew();
}

Engine::Routine WaitForFont(std::string path) {
    const auto handle = state.RequestedFonts[path];
    co_await handle;
    // A failure is stored as an empty font. That ends the wait in WaitForLocaleFont and keeps
    // OnCharacterMissing from asking again.
    state.LoadedFonts[path] = handle.HasSucceeded() ? handle.Result() : Engine::Asset<Engine::Font>();
    if (!handle.HasSucceeded()) co_return;
    RebuildFallbacks();
    if (!std::exchange(state.IsRefreshQueued, true)) CoroutineManager::CoroutineManager::ExecuteInFrames(&Refresh);
}

void OnCharacterMissing(char32_t character, Engine::Ref<Engine::Label> label) {
    const std::string path = LocaleFontFallbacks::GetCharacterFontPath(character);
    // A font in LoadedFonts is either among the fallbacks already or has failed, so another layout
    // would gain nothing.
    if (path.empty() || state.LoadedFonts.contains(path)) return;
    if (label && std::find(state.PendingRefresh.begin(), state.PendingRefresh.end(), label) == state.PendingRefresh.end())
        state.PendingRefresh.push_back(label);
    LocaleFontFallbacks::EnsureLoaded(path);
}

void OnLocaleChanged() {
    const std::string path = LocaleFontFallbacks::GetLocaleFontPath(Engine::Localization::SelectedLocale().Code);
    if (!path.empty()) LocaleFontFallbacks::EnsureLoaded(path);
}

}

std::string LocaleFontFallbacks::GetLocaleFontPath(const std::string& localeCode) {
    static constexpr std::pair<const char*, int> Languages[] = {{"zh", 0}, {"ko", 1}, {"ja", 2}, {"th", 3}};
    // Only the beginning counts, so "zh-Hans" and "zh-TW" get the same font.
    for (const auto& [language, font] : Languages)
        if (localeCode.starts_with(language)) return CanonicalOrder[static_cast<std::size_t>(font)];
    return "";
}

std::string LocaleFontFallbacks::GetCharacterFontPath(char32_t character) {
    struct Range {
        char32_t From, To;
        int Font;
    };
    // The first that fits: some ranges lie inside others.
    static constexpr Range Ranges[] = {
        {0x0E00, 0x0E7F, 3},
        {0xFFA0, 0xFFDC, 1},
        {0xAC00, 0xD7AF, 1},
        {0x1100, 0x11FF, 1},
        {0x3130, 0x318F, 1},
        {0xFF65, 0xFF9F, 2},
        {0x3040, 0x30FF, 2},
        {0x31F0, 0x31FF, 2},
        {0x2E80, 0x9FFF, 0},
        {0xF900, 0xFAFF, 0},
    };
    // U+3042 lies in 0x3040 to 0x30FF and also in 0x2E80 to 0x9FFF; the Japanese range stands
    // earlier and wins.
    for (const Range& range : Ranges)
        if (character >= range.From && character <= range.To) return CanonicalOrder[static_cast<std::size_t>(range.Font)];
    return "";
}

bool LocaleFontFallbacks::IsOnDemandFont(const std::string& address) {
    return std::any_of(CanonicalOrder.begin(), CanonicalOrder.end(),
        [&](const char* path) { return address == std::string(TextRendererResourcesAPI::Root) + path; });
}

void LocaleFontFallbacks::Register() {
    state = {};
    if (auto& fallbacks = Fonts::Fallbacks()) {
        // On-demand fonts already in the list must not count as configured, or RebuildFallbacks
        // would add them a second time.
        std::erase_if(*fallbacks, [](const auto& font) {
            return font && std::any_of(CanonicalOrder.begin(), CanonicalOrder.end(), [&](const char* path) {
                return std::string_view(path).ends_with(font->Name());
            });
        });
        state.BaseFallbacks = *fallbacks;
    }
    Fonts::CharacterMissing.AddAfterRemoving(Engine::Bind<&OnCharacterMissing>());
    Engine::Localization::SelectedLocaleChanged.AddAfterRemoving(Engine::Bind<&OnLocaleChanged>());
}
static const Engine::Startup start(Engine::StartupWave::AfterFirstScene, &LocaleFontFallbacks::Register);

void LocaleFontFallbacks::EnsureLoaded(const std::string& path) {
    if (state.RequestedFonts.contains(path)) return;
    // The request must be in the map before the routine starts, since WaitForFont reads it from
    // there.
    state.RequestedFonts[path] = Engine::RequestAsset<Engine::Font>(TextRendererResourcesAPI::Root + path);
    CoroutineManager::CoroutineManager::StartRoutine(WaitForFont(path));
}

Engine::Routine LocaleFontFallbacks::WaitForLocaleFont(std::string localeCode) {
    const std::string path = GetLocaleFontPath(localeCode);
    if (path.empty()) co_return;
    EnsureLoaded(path);
    // Waits for the outcome, not for its own request, so it also works when someone else asked for
    // the font first.
    co_await Engine::Until([path] { return state.LoadedFonts.contains(path); });
}

void LocaleFontFallbacks::Restore() {
    if (auto& fallbacks = Fonts::Fallbacks()) *fallbacks = state.BaseFallbacks;
}

}
