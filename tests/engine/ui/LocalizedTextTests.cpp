/*
 * Checks that a text filled from a language file follows both the chosen language and the field of
 * the component it names. The language files are laid down before Localization::Install, and then
 * a scene is opened in which Sign takes {_tier} from Contest. The shown text is read back after a
 * change of language, after a Refresh and after a spell of being inactive.
 */
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/object/Scene.h"
#include "engine/text/Localization.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/UiText.h"
#include "tests/fixture/GameTest.h"

using namespace Engine;

namespace {
class Contest : public Component {
public:
    int _tier = 3;

    REFLECTED
};
}
REFLECT(Contest, Engine::Component)
    FIELD(_tier)
END

class LocalizedTextTests : public GameTest {};

TEST_F(LocalizedTextTests, FollowsTheLanguageAndItsSource) {
    AddContent("texts/languages.yaml", "[en, de]");
    AddContent("texts/en/Game.yaml", "Tier: Tier {_tier}\n");
    AddContent("texts/de/Game.yaml", "Tier: Stufe {_tier}\n");
    Localization::Install();
    OpenScene(R"(
objects:
  Contest: {UiText: , Contest: }
  Sign:
    UiText: {_text: "?"}
    LocalizedText: {_text: Game/Tier, _source: Contest}
)");
    const auto sign = Scene::Active().Roots()[1];
    const auto text = sign->Get<UiText>();
    EXPECT_EQ(text->Text(), "Tier 3");
    Localization::Select("de");
    EXPECT_EQ(text->Text(), "Stufe 3");
    Scene::Active().Roots()[0]->Get<Contest>()->_tier = 4;
    // A plain field tells nobody that it changed, so the text has to be asked to read it again.
    sign->Get<LocalizedText>()->Refresh();
    EXPECT_EQ(text->Text(), "Stufe 4");
    sign->SetActive(false);
    Localization::Select("en");
    sign->SetActive(true);
    EXPECT_EQ(text->Text(), "Tier 4");
}
