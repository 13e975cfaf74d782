/*
 * Plays one session on the widget gallery scene and checks that taps and typing reach the widget
 * they should. The single test is a chain, so its order matters: the first tap opens a popup that
 * must be closed before the widgets under it can react, and the text field is still taking text
 * when the dropdown is tapped.
 */
#include "engine/object/Scene.h"
#include "engine/scene/SceneLoader.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

// The widget templates as designers made them, used with a finger.
class WidgetTemplateTests : public GameTest {
protected:
    WidgetTemplateTests() {
        SceneLoader::Load("WidgetGallery");
        // The load has to be complete before frames run and objects are looked up by name.
        SceneLoader::FinishAll();
        Frames(2);
    }
    static Ref<Object> Find(std::string_view name) { return FindActiveByName(name); }
    void TapOn(Ref<Object> object) { Tap(object->Get<RectTransform>()->WorldBounds().Center()); }
};

TEST_F(WidgetTemplateTests, EachDoesItsWork) {
    TapOn(Find("Button"));
    ASSERT_TRUE(Find("Question"));
    TapOn(Find("Toggle On"));
    EXPECT_TRUE(Find("Toggle On")->Get<Toggle>()->IsOn()) << "the popup lies over it";
    TapOn(Find("No"));
    EXPECT_FALSE(Find("Question"));

    const auto toggle = Find("Toggle On");
    EXPECT_TRUE(toggle->ChildByName("Box/Mark")->IsActive());
    TapOn(toggle);
    EXPECT_FALSE(toggle->ChildByName("Box/Mark")->IsActive());

    const auto slider = Find("Slider")->Get<Slider>();
    const Rect track = slider->Rectangle().WorldBounds();
    // A quarter of the width from the left end must read as 0.25.
    Tap({track.X + track.Width * 0.25f, track.Center().Y});
    EXPECT_NEAR(slider->Value(), 0.25f, 0.01f);

    const auto field = Find("Text Field")->Get<TextField>();
    TapOn(&field->Owner());
    field->Type("Milena");
    Frames(1);
    EXPECT_TRUE(field->Owner().ChildByName("Window/Text/Caret")->IsActive());
    EXPECT_FALSE(field->Owner().ChildByName("Window/Placeholder")->IsActive());

    const auto dropdown = Find("Dropdown")->Get<Dropdown>();
    TapOn(&dropdown->Owner());
    // Tapping another widget ends the typing; nothing else in the test does.
    EXPECT_FALSE(field->IsTyping());
    TapOn(dropdown->Owner().ChildByName("Dropdown List/Content/Item 2"));
    EXPECT_EQ(dropdown->Value(), 2);
}
