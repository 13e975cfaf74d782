/*
 * Plays a dice roll from the question to the callback, on a popup that starts inactive inside a
 * canvas of its own. The constructor starts the world, builds that canvas and hands the popup to
 * the UIManager; the tests then call the static OpenRoll and follow the popup's parts by path
 * while time passes.
 */
#include "game/ui/framework/DiceRollPopup.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "game/core/Services.h"
#include "game/presentation/UIManager.h"
#include "tests/game/WorldTest.h"

using namespace Engine;

// The popup as designers made it.
class DiceRollPopupTests : public WorldTest {
protected:
    DiceRollPopupTests() {
        StartWorld();
        SettleWorld();
        AddContent("templates/Table.yaml", R"(
Canvas:
CanvasScaler:
children:
  Dice: {template: templates/DiceRollPopup, active: false}
)");
        const Ref<Object> table = Instantiate(LoadAsset<Template>("templates/Table"));
        _popup = table->ChildByName("Dice");
        // Has to happen before OpenRoll, which is static and is given the popup only along with
        // the callback.
        Services::Instance->UIManager()->DiceRollPopup = _popup->Get<UI::DiceRollPopup>();
    }
    Ref<Object> Part(std::string_view path) { return _popup->ChildByName(path); }

    Ref<Object> _popup;
};

TEST_F(DiceRollPopupTests, ATapThrowsTheDieToItsResult) {
    int calls = 0;
    UI::DiceRollPopup::OpenRoll(17, true, {_popup.Get(), [&] { ++calls; }});
    Seconds(1);
    EXPECT_TRUE(Part("Question")->IsActive()) << "it waits for the player";

    // Measured once and used twice: as the place to tap and as the spot where the die must come to
    // rest.
    const Vector2 middle = Part("Board")->Get<RectTransform>()->WorldBounds().Center();
    Tap(middle);
    Seconds(0.5f);
    EXPECT_FALSE(Part("Question")->IsActive());
    EXPECT_GT(Vector2::Distance(Part("Board/Die")->Get<RectTransform>()->WorldBounds().Center(), middle), 10) << "it is on its way";
    // A second tap in mid-flight must not change the outcome: face 17, at the centre.
    Tap(middle);
    Seconds(1);
    EXPECT_EQ(Part("Board/Die")->Get<Image>()->Picture(), LoadAsset<Sprite>("dice/face_17"));
    EXPECT_LT(Vector2::Distance(Part("Board/Die")->Get<RectTransform>()->WorldBounds().Center(), middle), 1);
    EXPECT_TRUE(Part("Loot/Result")->IsActive());
    // The result is shown for a while before the caller hears of it, and by then the popup has
    // closed.
    EXPECT_EQ(calls, 0);

    Seconds(2);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(_popup->IsActive());
}

TEST_F(DiceRollPopupTests, AResultThatNoDieHasIsAnsweredAtOnce) {
    int calls = 0;
    UI::DiceRollPopup::OpenRoll(21, false, {_popup.Get(), [&] { ++calls; }});
    // No time passes between the call and this check, so the callback must run inside OpenRoll
    // itself.
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(_popup->IsActive());
}
