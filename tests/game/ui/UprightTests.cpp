/*
 * Lays out the game on a simulated upright phone and checks every graphic found there for the
 * height of its tap area and the size of its letters. The fixture starts the world and turns the
 * screen, then the tests open one place after another and hand its root to Measure. Measure waits
 * for the layout to settle, walks the drawn graphics and keeps those below that root that can be
 * seen. Two lists of path fragments excuse what is meant to be small, one for taps and one for
 * letters.
 */
#include "engine/dialogue/DialogueView.h"
#include "engine/dialogue/OptionView.h"
#include "engine/draw/Screen.h"
#include "engine/text/Localization.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiWalk.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "tests/game/ui/PageTour.h"

#include <cstdlib>
#include <map>

using namespace Engine;

// Every page, popup, talk and fight on a phone that is held upright in one hand: what answers a tap is as large as a thumb, and what must
// be read can be read. With LODESTAR_PAGES=folder a picture of each is saved there, with LODESTAR_LANGUAGE=de in that language.
class UprightTests : public PageTour {
protected:
    // Both are compared with world sizes, so they hold for the simulated width of 1080. HeightOf
    // counts in twos, which makes 112 the smallest height that passes.
    static constexpr float Thumb = 111.5f, Letters = 23.5f;  // of 1080 pixels

    // The measuring needs no display; one is opened offscreen just for pictures. The frames at the
    // end let the layout follow the new screen size.
    UprightTests() : PageTour(SavesPictures() ? Display::Offscreen : Display::None) {
        if (const char* const language = std::getenv("LODESTAR_LANGUAGE")) Engine::Localization::Select(language);
        Util::LocaleFontFallbacks::Register();
        BeginAt(12);
        Screen::SetAllowedSides({});
        Screen::Simulate(Screen::Device{1080, 2400, {}, DeviceOrientation::Portrait});
        Frames(30);
    }

    // How high the place is, around its middle, in which a tap reaches it.
    static float HeightOf(const Object& object, Vector2 middle) {
        // Probes upwards, then downwards, at 1, 3, 5 pixels and so on, and lets each hit stand for
        // two. A button 100 high is hit 25 times each way and gives 100, which is too little. The
        // first probe that something else answers ends that way, so a neighbour lying over the
        // edge makes the place smaller.
        float height = 0;
        for (const float way : {-1.0f, 1.0f})
            for (float step = 1; step < 2 * Thumb && WhoAnswersAt(middle + Vector2{0, way * step}) == &object; step += 2) height += 2;
        return height;
    }

    void Measure(const std::string& page, const Ref<Object>& root) {
        Frames(30);
        SavePicture(page);
        SCOPED_TRACE(page);
        int seen = 0;
        UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
            // Just the first half of an entry is compared, and anywhere in the path, so one entry
            // excuses everything beneath it. The second half is the reason, for the reader.
            const auto isSmall = [&](const std::map<std::string_view, std::string_view>& exceptions) {
                const std::string path = graphic.Owner().Path();
                return std::ranges::none_of(exceptions, [&](const auto& each) { return path.find(each.first) != std::string::npos; });
            };
            const Rect place = RectTransform::Of(graphic.Owner())->WorldBounds();
            // What scrolls is there only in part.
            const bool isWhole = context.Clip.Contains(place.Center() + Vector2{0, Thumb / 2}) &&
                context.Clip.Contains(place.Center() - Vector2{0, Thumb / 2});
            // Half a thumb above and below the centre must lie inside the clip, or a row cut off
            // by scrolling would count as too small. What is almost transparent is skipped too.
            if (!graphic.Owner().IsBelow(*root) || !isWhole || context.Alpha * graphic.Alpha() < 0.05f) return;
            ++seen;
            // Something covered at its centre is passed over, because the tap there belongs to
            // whatever lies on top.
            if (Answers(graphic.Owner()) && WhoAnswersAt(place.Center()) == &graphic.Owner() && isSmall(SmallByDesign))
                EXPECT_GE(HeightOf(graphic.Owner(), place.Center()), Thumb) << graphic.Owner().Path();
            if (auto* text = dynamic_cast<UiText*>(&graphic); text && !text->Text().empty()) {
                // Laid out first, so that the size read is the one after layout. It is then
                // scaled: 30 at a scale of 0.5 is 15 on the screen and fails.
                text->LayOutNow();
                const float size = text->FontSize() * graphic.Owner().WorldScale().X;
                if (size < Letters && isSmall(FinePrint)) ADD_FAILURE() << size << ": " << graphic.Owner().Path() << " " << text->Text();
            }
        });
        // Without this a root that shows nothing would pass.
        EXPECT_GT(seen, 0);
    }

    // What may be small, and why.
    static inline const std::map<std::string_view, std::string_view> SmallByDesign{
        {"Settings/About", "copies numbers for the support"},
        {"Facts/Lineage", "tells about his people, which is read once"},
        {"Battle/Fighters", "tells what a bar means, which is read once"},
        {" Tree/", "a tree of skills is seen whole, and a second tap learns"},
        {"Storage/Panels", "the bag and the shelves lie side by side, ten places wide"},
        {"Leaderboard/Frame/Page", "a board is read; a name is tapped now and then"},
        {"Other Player/Frame/Page/Worn", "what somebody else wears, all at once"},
    };
    static inline const std::map<std::string_view, std::string_view> FinePrint{
        {"Settings/About", "numbers for the support"},
    };
};

TEST_F(UprightTests, EveryPageFitsAThumb) {
    VisitPages([this](const auto& page, const auto& root) { Measure(page, root); });
}

TEST_F(UprightTests, EveryPopupFitsAThumb) {
    VisitPopups([this](const auto& popup, const auto& root) { Measure(popup, root); });
}

// The first round measures the spoken words and then advances until an answer can be chosen; the
// second measures those answers and finds the inner loop already done. The talk must lead to a
// question, since nothing else ends that loop.
TEST_F(UprightTests, EveryTalkFitsAThumb) {
    const auto talks = ::Services::Instance->DialogueRunner;
    talks->StartDialogue("Milena-Door");
    for (const char* moment : {"Words", "Answers"}) {
        Seconds(2);
        Measure(moment, &talks->Owner());
        const auto isAsked = [&] {
            return std::ranges::any_of(talks->Owner().FindAllBelow<OptionView>(),
                [](const auto& option) { return option->IsInteractable() && option->Owner().IsActiveInHierarchy(); });
        };
        while (!isAsked()) {
            for (const auto& view : talks->Views()) view->UserRequestedAdvance();
            Frames(10);
        }
    }
}

TEST_F(UprightTests, EveryFightFitsAThumb) {
    BeginFight();
    const auto view = ::Battles::BattleController::View();
    Measure("Fight", &view->Owner());
    view->ShowMenu(true);
    Measure("Fight Settings", view->Owner().ChildByName("Settings"));
    // The settings are closed before the popup opens, as whatever they covered would be left out
    // of the measuring.
    view->ShowMenu(false);
    view->TogglePlayerPopup();
    Measure("Fighter", view->Owner().ChildByName("Player Popup"));
    view->CloseCharacterPopups();
    view->ShowPlayerTurnPanel(false);
    Frames(30);
    view->ShowComboTurnPanel(true);
    Measure("Combo", &view->Owner());
}
