/*
 * Checks which fonts back up the main one and when they are loaded. A text with characters that
 * the chain can't show brings in a further font some frames later, and Restore takes the chain
 * back to its start. The lookup from characters and locales to font paths is tested on its own,
 * and so is the preloading after which a font request no longer looks on the disk.
 */
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Font.h"
#include "engine/text/Fonts.h"
#include "engine/ui/UiText.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/TextRendererResourcesAPI.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Engine::Fonts;
using testing::ElementsAre;
using Util::LocaleFontFallbacks;

class FontTests : public WorldTest {
protected:
    FontTests() { LocaleFontFallbacks::Register(); }
    static std::vector<std::string> Chain() {
        // Reads the live chain by name, so that a test can compare membership and order in one
        // step.
        std::vector<std::string> names;
        for (const auto& font : *Fonts::Fallbacks()) names.push_back(font->Name());
        return names;
    }
};

TEST_F(FontTests, ACharacterBringsItsFont) {
    const std::string reading = "Merriweather-Regular SDF", hebrew = "NotoSerifHebrew-Regular SDF", arabic = "NotoNaskhArabic-Regular SDF",
                      symbols = "Symbols SDF", smileys = "Smileys SDF", chinese = "NotoSerifSC-Regular SDF",
                      thai = "NotoSerifThai-Regular SDF";
    ASSERT_THAT(Chain(), ElementsAre(reading, hebrew, arabic, symbols, smileys));
    OpenScene("objects:\n  Canvas:\n    Canvas:\n    children:\n      Name: {UiText: {_text: Ann}}\n");
    const auto text = Engine::FindFirst<Engine::UiText>();
    text->SetText("สมชาย");
    // Measured before the Thai font has arrived, as the width to compare with once the text has
    // been laid out again.
    const float empty = text->PreferredSize().X;
    Frames(20);
    // The Thai font goes in before the smileys rather than at the end, so its place comes from a
    // fixed order.
    EXPECT_THAT(Chain(), ElementsAre(reading, hebrew, arabic, symbols, thai, smileys));
    EXPECT_NE(text->PreferredSize().X, empty) << "the text was set anew";
    text->SetText("สมชาย 李");
    text->LayOutNow();
    Frames(20);
    // Chinese was asked for after Thai and still stands before it.
    EXPECT_THAT(Chain(), ElementsAre(reading, hebrew, arabic, symbols, chinese, thai, smileys))
        << "whichever came first, the order is the same";
    LocaleFontFallbacks::Restore();
    EXPECT_THAT(Chain(), ElementsAre(reading, hebrew, arabic, symbols, smileys));
}

TEST_F(FontTests, ScriptsAndLanguagesKnowTheirFonts) {
    // The two halfwidth characters lie in the same Unicode block but belong to different scripts,
    // so the block alone can't decide the font.
    const struct {
        char32_t Character;
        const char* Font;
    } cases[] = {{U'ぁ', "JP"}, {U'一', "SC"}, {U'ก', "Thai"}, {U'가', "KR"}, {U'ﾡ', "KR"}, {U'･', "JP"}, {U'A', ""}};
    for (const auto& [character, font] : cases)
        EXPECT_THAT(LocaleFontFallbacks::GetCharacterFontPath(character), testing::HasSubstr(font)) << static_cast<int>(character);
    // The empty text in the table is a part of every string, so the loop proves nothing for A.
    // This line does.
    EXPECT_EQ(LocaleFontFallbacks::GetCharacterFontPath(U'A'), "");
    EXPECT_EQ(LocaleFontFallbacks::GetLocaleFontPath("zh-Hant"), LocaleFontFallbacks::CanonicalOrder[0]);
    EXPECT_EQ(LocaleFontFallbacks::GetLocaleFontPath("en"), "");
}

TEST_F(FontTests, AfterTheBootTextsNeverWaitForTheDisk) {
    const auto resources = Engine::MakeShared<Util::TextRendererResourcesAPI>();
    const auto font = [&](const char* name) { return resources->Load(std::string("Font/") + name, Engine::TextResource::Font); };
    const auto preload = Engine::StartRoutine(resources->PreloadAssets());
    // The limit of 200 frames makes a preload that hangs fail at the next line instead of blocking
    // the run.
    for (int i = 0; i < 200 && preload.IsRunning(); ++i) Frames(1);
    ASSERT_TRUE(resources->IsPreloaded());
    EXPECT_TRUE(font("Exocet SDF"));
    EXPECT_TRUE(font("NotoSerifThai-Regular SDF")) << "the large ones come when they are asked for";
    AddContent("typography/Font/Late SDF.yaml", "type: Font\n_file: Vollkorn-Regular.ttf\n");
    // Shows that the asset store does know the late font. The failed load below therefore comes
    // from the preloaded state and not from a missing file.
    ASSERT_FALSE(Engine::AssetStore::Locations("typography/Font/Late SDF").empty());
    EXPECT_FALSE(font("Late SDF"));
}
