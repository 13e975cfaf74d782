#pragma once
#include "engine/object/Component.h"
#include "game/core/InputBlocking.h"
#include "game/title/TutorialID.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace UI::Tutorials {

// One step of a first lesson: it points at something, and waits until the player has done it. It shows when its start conditions
// hold, and is over for good, for this character, when its completion conditions do. A kind of step says what it listens to and what
// these conditions are:
//
//     void SetupListeners() override { Signals::Get<OnMapViewOpened>().AddListener(Bind<&MyStep::EvaluateCompletionConditions>(this)); }
//
// Its words, arrows and buttons are objects of the scene; the buttons call CompleteTutorial or CompleteTutorialAndStartNext.
class TutorialBase : public Engine::Component {
public:
    // The steps on the screen now, in their order. Menus let through only what these teach.
    static std::vector<TutorialID> ShowingTutorials;
    // Those of this run of the game, over or not, each as often as it showed.
    static std::vector<TutorialID> ShownTutorials;
    static bool IsShowingAny(std::initializer_list<TutorialID> steps);
    static void Init();

    void CompleteTutorial();
    // The linked step shows whatever its own conditions say.
    void CompleteTutorialAndStartNext();
    virtual ::UI::Tutorials::TutorialID TutorialID() const = 0;

protected:
    // Characters that were made by an older version know all this already.
    virtual std::string MinimumSaveCreationVersion() const { return "1.2.103"; }
    virtual bool BlocksWorldInput() const { return false; }
    // Below the gate he is somebody else, who can't do what it waits for.
    virtual bool RestsBelow() const { return BlocksWorldInput(); }
    virtual void SetupListeners() = 0;
    virtual void CleanUpListeners() = 0;
    virtual bool AreStartConditionsMet() const;  // a derived class asks its base first
    virtual bool AreCompletionConditionsMet() const = 0;
    virtual void ShowTutorial();

    // For listeners.
    void EvaluateStartConditions();
    void EvaluateCompletionConditions();
    // Not over: it may show again.
    void HideTutorial();
    bool IsCompleted() const;
    bool IsShowing() const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    Engine::Routine InitializeWhenWorldHasStarted();
    void Initialize();
    bool IsCharacterNewEnough() const;
    bool RestsNow() const;
    void OnCurrentPlayerChanged();
    void MarkCompleted();
    void CleanUp();
    void Unlist();

    std::vector<Engine::Ref<Engine::Object>> _objectsToEnable;
    Engine::Ref<TutorialBase> _nextTutorialStep;
    // While its object is off a step neither blocks nor is it listed; on again it goes on.
    bool _isShowing = false;
    ::Util::InputBlocking::Scope _worldInput;

    REFLECTED
};

}
