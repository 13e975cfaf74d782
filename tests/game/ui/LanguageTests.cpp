/*
 * Reads the texts of pages and popups three times: in English, after a change to German in the
 * running game, and in a game begun anew in German. The new game shows which texts have a
 * translation at all. Each of those must also have changed in the running game.
 */
#include "engine/object/Scene.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "tests/game/ui/PageTour.h"

#include <algorithm>
#include <cctype>
#include <map>

using namespace Engine;

class LanguageTests : public PageTour {
protected:
    // By the place where they stand; of several in one place all.
    using Texts = std::map<std::string, std::string>;

    Texts Read() {
        Texts texts;
        const auto look = [&](const std::string& page, const auto&) {
            Frames(10);
            UiWalk::Visit([&](Graphic& graphic, const UiContext&) {
                if (const auto* text = dynamic_cast<UiText*>(&graphic)) texts[page + ": " + graphic.Owner().Path()] += text->Text() + "\n";
            });
        };
        VisitPages(look);
        VisitPopups(look);
        return texts;
    }
};

TEST_F(LanguageTests, NothingStaysInTheOldLanguage) {
    BeginAt(12);
    const Texts english = Read();
    Localization::Select("de");
    const Texts changed = Read();
    BeginAt(12);
    const Texts german = Read();
    int translated = 0;
    for (const auto& [place, text] : english) {
        const auto now = changed.find(place), fresh = german.find(place);
        // The letter is taken as unsigned because isalpha isn't defined for negative values, which
        // bytes of accented letters can be.
        const bool hasWords = std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); });
        // A place missing from a later reading, or a text that is equal in both languages, tells
        // nothing about the change.
        if (!hasWords || now == changed.end() || fresh == german.end() || fresh->second == text) continue;
        ++translated;
        EXPECT_NE(now->second, text) << place << ", in a fresh game: " << fresh->second;
    }
    // Keeps the test from passing when hardly a text was compared.
    EXPECT_GT(translated, 300);
}
