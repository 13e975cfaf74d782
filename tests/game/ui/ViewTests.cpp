/*
 * Checks how views replace one another, when the world's HUD shows, and how the screen's fader and
 * interact button behave. The view tests work on a log: the noted views and their manager append a
 * line to one shared list as they are called, and a test takes the list and compares the exact
 * order. The HUD tests bring about one situation after another, wait for the fades and read the
 * alpha of the groups. The last tests run a UIManager in a scene of its own, with little more than
 * a fader and a button.
 */
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/character/CharacterStat.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/ViewManager.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"
#include "game/world/scripting/InteractableAction.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "tests/game/ui/InterfaceTest.h"

using namespace UI;
using Texts = std::vector<std::string>;

namespace {
// Shared by the whole file, because the scene creates the views and they are given no list of
// their own. HudTests writes to it as well, through its menu, but doesn't read it.
Texts heard;
}

// Writes down what happens to it.
class NotedView : public Views::View {
public:
    bool ClosesItself = false;
    // Must be set before a view with ClosesItself is enabled, as OnEnabled calls it without a
    // check.
    Engine::Ref<Views::ViewManager> Manager;

    void LoadData(const Views::ViewData* data) override { heard.push_back("load " + Owner().Name() + (data ? " data" : "")); }
    void Open() override {
        // Noted before the base class runs, so that whatever the base sets off comes later in the
        // list.
        heard.push_back("open " + Owner().Name());
        View::Open();
    }
    void Close() override {
        heard.push_back("close " + Owner().Name());
        View::Close();
    }

protected:
    void OnEnabled() override {
        View::OnEnabled();
        // Asks to be closed while the manager may still be in the middle of opening it.
        if (ClosesItself) Manager->CloseView(this);
    }

    REFLECTED
};
REFLECT(NotedView, UI::Views::View)
END

class OtherView : public NotedView {
public:
    // A type of its own, so that OpenView<OtherView> finds B and not A.
    REFLECTED
};
REFLECT(OtherView, NotedView)
END

class BrokenView : public Views::View {
public:
    // Throws at the loading, which comes before the opening, so this view never gets as far as
    // Open.
    void LoadData(const Views::ViewData*) override { throw Engine::FormatError("nothing to show"); }

    REFLECTED
};
REFLECT(BrokenView, UI::Views::View)
END

class NotedManager : public Views::ViewManager {
protected:
    // The manager's own hooks go into the same list, which shows whether they come before or after
    // the calls to the views.
    void OnViewOpened() override { heard.push_back("opened"); }
    void OnViewClosed() override { heard.push_back("closed"); }

    REFLECTED
};
REFLECT(NotedManager, UI::Views::ViewManager)
END

class ViewTests : public InterfaceTest {
protected:
    ViewTests() {
        OpenScene(R"(
objects:
  Manager:
    NotedManager: {_views: [A, B]}
  A: {active: false, NotedView: }
  B: {active: false, OtherView: }
)");
        Manager = Find<NotedManager>();
        A = Find<NotedView>("A");
        B = Find<OtherView>("B");
        // Drops whatever was noted while the scene was built.
        heard.clear();
    }
    // Hands the list over and leaves it empty, so the next comparison sees just what happened
    // since.
    static Texts Take() { return std::exchange(heard, {}); }

    Engine::Ref<NotedManager> Manager;
    Engine::Ref<NotedView> A, B;
};

TEST_F(ViewTests, ViewsCoverOneAnother) {
    const Views::ViewData data;
    Manager->OpenView(A);
    Manager->OpenView<OtherView>(&data);
    // The old view is closed before the new one loads, so the two are not open together and input
    // is blocked once, not twice.
    EXPECT_EQ(Take(), (Texts{"load A", "open A", "opened", "close A", "closed", "load B data", "open B", "opened"}));
    EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 1);
    Manager->CloseView(B);
    EXPECT_EQ(Take(), (Texts{"close B", "closed", "open A", "opened"})) << "what comes back keeps its data";
    Manager->OpenView(B);
    Take();
    // Here the manager reports "closed" after A is back, while CloseView above reports it before.
    Manager->CloseTopView(true);
    EXPECT_EQ(Take(), (Texts{"close B", "open A", "opened", "closed"}));
    Manager->OpenView(B);
    Take();
    // A lies covered under B at this point. Closing it takes it off the stack without bringing
    // anything up or down.
    Manager->CloseView(A);
    EXPECT_EQ(Take(), (Texts{"close A", "closed"})) << "the top one stays";
    Manager->CloseView(A);
    EXPECT_EQ(Take(), Texts{});
    Manager->CloseTopView(false);
    // HasOpenView speaks of the stack and not of what is seen: with false, B is closed but keeps
    // its place, so nothing blocks input any more.
    EXPECT_TRUE(Manager->HasOpenView());
    EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 0);
}

TEST_F(ViewTests, NothingClosesForAViewThatDoesNotExist) {
    Manager->OpenView(A);
    Take();
    // An empty reference must be turned away before the current view is closed, or A would be gone
    // with nothing in its place.
    Manager->OpenView(Engine::Ref<Views::View>());
    Manager->CloseView(Engine::Ref<Views::View>());
    EXPECT_EQ(Take(), Texts{});
    EXPECT_TRUE(A->IsOpen());
}

TEST_F(ViewTests, APageThatCantBeFilledGivesItsPlaceBack) {
    const auto broken = Engine::Object::Create("Broken")->Add<BrokenView>();
    Manager->OpenView(A);
    Take();
    EXPECT_THROW(Manager->OpenView(broken), Engine::FormatError);
    EXPECT_TRUE(A->IsOpen());
    // A makes way first, then the loading throws. The second "closed" is for the broken view,
    // which writes nothing itself, and after it A is opened again without a new load. The
    // exception still reaches the caller.
    EXPECT_EQ(Take(), (Texts{"close A", "closed", "closed", "open A", "opened"}));
    Manager->CloseTopView();
    // One close empties the stack, so the broken view has left nothing behind on it.
    EXPECT_FALSE(Manager->HasOpenView());
}

TEST_F(ViewTests, AViewMayCloseItselfWhileItOpens) {
    A->ClosesItself = true;
    A->Manager = Manager;
    Manager->OpenView(B);
    Manager->OpenView(A);
    EXPECT_FALSE(A->IsOpen());
    EXPECT_TRUE(B->IsOpen());
    // B has to be back and counted once. A count of 0 or 2 would mean that the nested close and
    // the opening around it had got out of step.
    EXPECT_EQ(Util::InputBlocking::BlockingUiCount(), 1);
}

TEST_F(ViewTests, APlainOpenerKeepsNoStack) {
    Manager->UseViewStack = false;
    Manager->OpenView(A);
    Manager->OpenView(B);
    EXPECT_TRUE(A->IsOpen() && B->IsOpen());
    EXPECT_FALSE(Manager->HasOpenView());
    Take();
    Manager->CloseView(A);
    Manager->CloseView(A);
    // Without a stack nothing remembers that A is already closed, so the second call goes through
    // as well. With a stack it was silent.
    EXPECT_EQ(Take(), (Texts{"close A", "closed", "close A", "closed"}));
}

// --- the world's interface ---

class HudTests : public InterfaceTest {
protected:
    HudTests() {
        StartWorld();
        AddContent("templates/Hud.yaml", R"(
HUD: {_topLeft: TopLeft, _topMiddle: TopMiddle, _topRight: TopRight, _bottomRight: BottomRight, _craftingGroup: Crafting, _unsorted: Rest}
children:
  TopLeft: {CanvasGroup: }
  TopMiddle: {CanvasGroup: }
  TopRight: {CanvasGroup: }
  BottomRight: {CanvasGroup: }
  Crafting: {CanvasGroup: }
  Rest: {CanvasGroup: }
)");
        Hud = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("templates/Hud"))->Get<HUD>();
        Services::Instance->UIManager()->HUD = Hud;
        // The talk is nothing but a long wait, so it stays open until a test ends it.
        AddContent("dialogue/Chatter.dialogue", "node: Chatter\n<<wait_frames 100000>>\n");
        Runner = Engine::Object::Create("Runner")->Add<GameDialogueRunner>();
        Services::Instance->DialogueRunner = Runner;
        SettleWorld();
    }
    float Alpha(const char* group) { return Find<Engine::CanvasGroup>(group)->Alpha(); }

    Engine::Ref<HUD> Hud;
    Engine::Ref<GameDialogueRunner> Runner;
};

TEST_F(HudTests, EachSituationShowsItsPart) {
    const auto player = Services::Instance->CurrentPlayer;
    const auto battle = Engine::Object::Create("Battle")->Add<Battles::BattleController>();
    const auto interface = Services::Instance->UIManager();
    const auto view = Engine::Object::Create("Menu")->Add<NotedView>();
    view->Owner().SetActive(false);
    const auto spawn = Engine::Object::Create("Spawn")->Add<World::Cutscenes::GenericEnemySpawnCutscene>();
    // HasObject tells whether the HUD's object stays active, Groups and Crafting which alpha is
    // expected. Where the whole object is switched off the groups needn't fade, and so those rows
    // still expect 1.
    struct Case {
        const char* Name;
        std::function<void()> Begin, End;
        bool HasObject;
        float Groups, Crafting;
    };
    const Case cases[] = {
        {"walking", [] {}, [] {}, true, 1, 1},
        {"a fight",
            [&] {
                battle->SetBattlePhase(Battles::BattlePhase::Decision);
                Hud->UpdateHudVisibility();
            },
            [&] {
                battle->SetBattlePhase(Battles::BattlePhase::None);
                Hud->UpdateHudVisibility();
            },
            false, 1, 1},
        {"a full view", [&] { interface->OpenView(view); }, [&] { interface->CloseView(view); }, false, 1, 1},
        {"an enemy appears",
            [&] {
                spawn->IsAboutToPerform = true;
                Hud->UpdateHudVisibility();
            },
            [&] {
                spawn->IsAboutToPerform = false;
                Hud->UpdateHudVisibility();
            },
            false, 1, 1},
        {"a talk",
            [&] {
                Runner->StartDialogue("Chatter");
                interface->OnConversationStart();
            },
            [&] {
                // The talk would go on waiting by itself, so the runner is switched off and on to
                // cut it short before the interface is told.
                Runner->SetEnabled(false);
                Runner->SetEnabled(true);
                interface->OnConversationEnd();
            },
            true, 0, 0},
        {"a rest", [&] { player->SetIsRestingAtShrine(true); }, [&] { player->SetIsRestingAtShrine(false); }, true, 0, 1},
        {"a script", [&] { Hud->SetHideHudCounter(1); }, [&] { Hud->SetHideHudCounter(0); }, true, 0, 0},
    };
    for (const Case& c : cases) {
        c.Begin();
        // The alphas are compared exactly, so the fade must be over by then.
        Seconds(0.6);
        EXPECT_EQ(Hud->Owner().IsActive(), c.HasObject) << c.Name;
        EXPECT_EQ(Alpha("TopMiddle"), c.Groups) << c.Name;
        EXPECT_EQ(Alpha("Crafting"), c.Crafting) << c.Name;
        c.End();
        Seconds(0.6);
        // The cases share one world. Each has to undo itself, or the next would start from a HUD
        // that is still hidden.
        EXPECT_EQ(Alpha("TopLeft"), 1) << "after " << c.Name;
        EXPECT_TRUE(Hud->Owner().IsActive());
    }
}

TEST_F(HudTests, ATalkShowsWhatItGives) {
    Runner->StartDialogue("Chatter");
    Hud->UpdateHudVisibility();
    Seconds(0.6);
    const auto player = Services::Instance->Player;
    // Raised from what he has, so that it's a gain of 5 whatever he began with.
    player->SetCharacterStat(
        Character::CharacterStat::PrimaryCurrency, player->GetCharacterStat(Character::CharacterStat::PrimaryCurrency) + 5);
    Seconds(1);
    // The group with the gain comes up alone in the middle of the talk. It is still there after 1
    // second and gone again after 3.2.
    EXPECT_EQ(Alpha("TopMiddle"), 1);
    EXPECT_EQ(Alpha("TopLeft"), 0);
    Seconds(2.2);
    EXPECT_EQ(Alpha("TopMiddle"), 0);
}

class UIManagerTests : public InterfaceTest {
protected:
    UIManagerTests() {
        OpenScene(R"(
objects:
  Canvas:
    Canvas:
    UIManager: {_faderImage: Fader, InteractButton: Button, InteractButtonText: Button/Label}
    children:
      Fader: {active: false, Image: {_color: 0 0 0 0}}
      Button:
        RectTransform:
        children: {Label: {UiText: }}
)");
        Interface = Find<UIManager>();
        // The scene leaves the button active; after this frame it is expected to be off, as
        // nothing is on offer yet.
        Frames(1);
    }
    Engine::Ref<UIManager> Interface;
};

TEST_F(UIManagerTests, TheLaterFadeHasTheLastWord) {
    const auto fader = Find<Engine::Image>("Fader");
    Interface->FadeOut(0);
    EXPECT_EQ(fader->Alpha(), 1) << "dark before this frame is drawn";
    Interface->FadeIn(1);
    Seconds(0.5);
    bool hasEnded = false;
    const auto owner = Engine::MakeShared<Engine::SharedObject>();
    Interface->FadeOut(0.5f).OnComplete({owner, [&] { hasEnded = true; }});
    // The fade-in of one second is half done when the fade-out begins. The wait runs past the end
    // of both, so if the older one still finished, it would show here.
    Seconds(1.1);
    EXPECT_TRUE(hasEnded);
    EXPECT_EQ(fader->Alpha(), 1);
    EXPECT_TRUE(fader->Owner().IsActive()) << "the older fade-in must not take the cover away";

    // A teleport builds both at once.
    Engine::Sequence sequence;
    // All three exist before the first one plays, so building a fade must not stop those built
    // earlier. Dark is reached at 0.4 seconds, light again at 0.6; the checks at 0.4 and 0.7 leave
    // a little room for the length of a frame.
    sequence.Append(Interface->FadeIn(0.2f));
    sequence.Append(Interface->FadeOut(0.2f));
    sequence.Append(Interface->FadeIn(0.2f));
    Seconds(0.4);
    EXPECT_GT(fader->Alpha(), 0.85f);
    Seconds(0.3);
    EXPECT_FALSE(fader->Owner().IsActive());
}

TEST_F(UIManagerTests, TheButtonOffersWhatCameLast) {
    const auto chest = Engine::MakeShared<World::InteractableAction>(), door = Engine::MakeShared<World::InteractableAction>();
    EXPECT_FALSE(Thing("Button")->IsActive());
    Interface->AddInteractableAction(chest);
    Interface->AddInteractableAction(door);
    // Adding the chest again moves it to the end and doesn't list it twice, so {chest, door}
    // becomes {door, chest}.
    Interface->AddInteractableAction(chest);
    EXPECT_EQ(Interface->InteractableActions(), (std::vector{door, chest}));
    Interface->RemoveInteractableAction(chest);
    EXPECT_EQ(Interface->InteractableActions(), std::vector{door});
    EXPECT_TRUE(Thing("Button")->IsActive());
    Interface->RemoveInteractableAction(door);
    // Removing what is no longer there must do no harm, and neither must a press below with
    // nothing on offer.
    Interface->RemoveInteractableAction(door);
    EXPECT_FALSE(Thing("Button")->IsActive());
    Interface->InteractPressed();
}
