/*
 * Loads the gallery scene without a window, draws it in each language and checks in the saved
 * picture that the cards really show something. The screen starts with a provisional height and is
 * then made as tall as the sheet, so that each card lies within the picture. After that the test
 * selects a language, takes a picture through Look, and uses Count to look for dark texels in
 * icons and light ones in texts.
 */
#include "engine/draw/Picture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Sprite.h"
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/text/Fonts.h"
#include "engine/text/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// The sheet of all items as designers look at it, at half its size.
class ItemGalleryTests : public GameTest {
protected:
    ItemGalleryTests() : GameTest(Display::Offscreen) {
        // Just a height to begin with; the real one is known only after the scene has been laid
        // out.
        LookAt(1000);
        // The game does so when a text needs it.
        Fonts::Fallbacks()->push_back(Fonts::Find("NotoSerifJP-Regular SDF"));
        SceneLoader::Load("ItemGallery");
        SceneLoader::FinishAll();
        Frames(2);
        // The cast cuts off the fraction, so one more line is added: a height of 5000.4 gives
        // 5001.
        for (const auto& list : FindAll<VerticalLayoutGroup>())  // the sheet grows with every new item
            if (list->Owner().Name() == "Content") LookAt(static_cast<int>(list->Owner().Get<RectTransform>()->WorldBounds().Height) + 1);
    }
    static void LookAt(int height) { Screen::Simulate(Screen::Device{1440, height, {}, DeviceOrientation::Portrait}); }
    // Runs two frames before saving, so that the picture shows the language just selected and not
    // the one before.
    Picture Look() {
        Frames(2);
        const std::string file = (DataFolder / "sheet.png").string();
        Screen::Save(file);
        return Picture::Load(file);
    }
    // How many texels of an element answer yes to a question about their brightest channel.
    template <class Question>
    static int Count(const Picture& picture, const Ref<Object>& element, Question question) {
        const Rect area = element->Get<RectTransform>()->WorldBounds();
        int count = 0;
        for (int y = static_cast<int>(area.Y); y < static_cast<int>(area.Top()); ++y)
            for (int x = static_cast<int>(area.X); x < static_cast<int>(area.Right()); ++x) {
                const std::uint8_t* texel = picture.At(x, y);
                count += question(std::max({texel[0], texel[1], texel[2]}));
            }
        return count;
    }
};

TEST_F(ItemGalleryTests, EveryItemHasItsPictureAndTextsInEachLanguage) {
    for (const Locale& language : Localization::Locales()) {
        Localization::Select(language.Code);
        const Picture picture = Look();
        int cards = 0;
        for (const auto& icon : FindAll<Image>()) {
            if (icon->Owner().Name() != "Icon") continue;
            ++cards;
            // The icon sits two levels below its card, which holds the texts as direct children.
            const auto card = icon->Owner().Parent()->Parent();
            SCOPED_TRACE(card->Name() + " in " + language.Code);
            EXPECT_NE(icon->Picture()->Name(), "missing");
            EXPECT_GT(Count(picture, &icon->Owner(), [](int light) { return light < 45; }), 20) << "the icon's dark edge";
            for (const char* part : {"Name", "Kind", "Price", "Story", "Bonuses"}) {
                const auto text = card->ChildByName(part)->Get<UiText>();
                // Bonuses is the one part that may be empty; the others must show at least 11
                // light texels.
                if (part == std::string("Bonuses") && text->Text().empty()) continue;
                EXPECT_GT(Count(picture, &text->Owner(), [](int light) { return light > 90; }), 10) << part;
                EXPECT_EQ(text->Text().find("Items/"), std::string::npos) << part << " is not translated";
            }
            const auto story = card->ChildByName("Story")->Get<UiText>(), bonuses = card->ChildByName("Bonuses")->Get<UiText>();
            // The bonuses share the rectangle of the story, so both heights together have to fit
            // in it. Without bonuses their height counts as 0.
            const float bonusHeight = bonuses->Text().empty() ? 0 : bonuses->TextArea().Height;
            EXPECT_LE(story->TextArea().Height + bonusHeight, story->Rectangle().Height()) << "the story is too long";
        }
        // At least 99. Without this floor a sheet with no icons would pass, since the loop would
        // have nothing to check.
        EXPECT_GE(cards, 75 + 3 * 8);
    }
}
