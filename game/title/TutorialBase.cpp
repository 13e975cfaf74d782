/*
 * Runs a tutorial step from the enabling of its object until it is completed and destroyed.
 * Initialize either cleans up a step that is already over or attaches its listeners and shows it
 * if allowed; from then on signals reach the Evaluate methods, which show or complete it.
 * Completion is kept in the save, while two static lists shared by all steps hold what is on the
 * screen and what has been shown. A step's own flag remembers that it should show even while its
 * object is off, so the flag and the shared list can differ.
 */
#include "game/title/TutorialBase.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "game/core/Guarded.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/title/TutorialExtensionMethods.h"

#include <algorithm>

REFLECT(UI::Tutorials::TutorialBase, Engine::Component)
    FIELD(_objectsToEnable)
    FIELD(_nextTutorialStep)
    OPERATION(CompleteTutorial)
    OPERATION(CompleteTutorialAndStartNext)
END

namespace UI::Tutorials {

using ::Core::SaveManager;

std::vector<TutorialID> TutorialBase::ShowingTutorials;
std::vector<TutorialID> TutorialBase::ShownTutorials;

static bool Contains(const std::vector<TutorialID>& steps, TutorialID step) { return std::ranges::find(steps, step) != steps.end(); }

void TutorialBase::Init() {
    ShowingTutorials.clear();
    ShownTutorials.clear();
}
// Constructing this object registers Init, so the shared lists are emptied in the wave of resets.
static const Engine::Startup reset(Engine::StartupWave::Resets, &TutorialBase::Init);

bool TutorialBase::IsShowingAny(std::initializer_list<::UI::Tutorials::TutorialID> steps) {
    return std::ranges::any_of(steps, [](auto step) { return Contains(ShowingTutorials, step); });
}
// Asks the shared list and not _isShowing: a step that was shown while its object is off isn't on
// the screen yet.
bool TutorialBase::IsShowing() const { return IsShowingAny({TutorialID()}); }

// --- its life ---

void TutorialBase::OnEnabled() {
    Component::OnEnabled();
    if (::Services::IsStarting) StartRoutine(InitializeWhenWorldHasStarted());
    else Initialize();
}

Engine::Routine TutorialBase::InitializeWhenWorldHasStarted() {
    co_await Engine::Until([] { return !::Services::IsStarting; });
    // The start has just ended here; five more frames pass before conditions are read.
    co_await Engine::Frames(5);
    Initialize();
}

void TutorialBase::Initialize() {
    // Marking comes first, so that the next line catches both a step finished earlier and one
    // whose goal is already met. Neither gets listeners.
    if (!IsCompleted() && AreCompletionConditionsMet()) MarkCompleted();
    if (IsCompleted()) return CleanUp();
    SetupListeners();
    ::Core::Signals::Signals::Get<::Core::Signals::OnCurrentPlayerChanged>().AddListener(
        Engine::Bind<&TutorialBase::OnCurrentPlayerChanged>(this));
    // The flag may be set from before: the step was on when its object was switched off, or it was
    // shown while off. It then comes back without asking its start conditions, unless it has to
    // rest now.
    if (_isShowing && RestsNow()) HideTutorial();
    if (_isShowing || AreStartConditionsMet()) ShowTutorial();
}

void TutorialBase::OnDisabled() {
    Component::OnDisabled();
    ::Core::Signals::Signals::Get<::Core::Signals::OnCurrentPlayerChanged>().RemoveListener(
        Engine::Bind<&TutorialBase::OnCurrentPlayerChanged>(this));
    // The flag _isShowing is left as it is, which is what lets Initialize bring the step back.
    CleanUpListeners();
    if (_isShowing) Unlist();
}

// --- conditions ---

bool TutorialBase::IsCompleted() const {
    // The list may not exist yet, which means that nothing is completed.
    const auto& completed = SaveManager::Instance->SaveDataDTO->completedTutorials;
    return completed && Contains(*completed, TutorialID());
}

bool TutorialBase::IsCharacterNewEnough() const {
    // The minimum itself is new enough, as equal versions compare as 0.
    return SaveManager::CompareVersions(SaveManager::Instance->SaveDataDTO->saveFirstCreatedVersion, MinimumSaveCreationVersion()) >= 0;
}

bool TutorialBase::AreStartConditionsMet() const {
    using TutorialExtensionMethods::GetTutorialType;
    // Steps may share the screen only within one lesson: EquipStep2 may join EquipStep1 but not
    // LevelUpStep1. An empty list lets all of them through.
    return IsCharacterNewEnough() && !RestsNow() &&
        std::ranges::all_of(ShowingTutorials, [this](auto step) { return GetTutorialType(step) == GetTutorialType(TutorialID()); });
}

bool TutorialBase::RestsNow() const { return RestsBelow() && ::Services::Instance->CurrentPlayer != ::Services::Instance->Player; }

void TutorialBase::OnCurrentPlayerChanged() {
    if (!RestsBelow()) return;
    // Back with his own character the start conditions are asked anew, which may also complete the
    // step.
    if (!RestsNow()) EvaluateStartConditions();
    else if (IsShowing()) HideTutorial();
}

void TutorialBase::EvaluateStartConditions() {
    // A character that is too old gets the step marked as completed, so it isn't asked again.
    if (AreCompletionConditionsMet() || !IsCharacterNewEnough()) CompleteTutorial();
    else if (AreStartConditionsMet()) ShowTutorial();
}

void TutorialBase::EvaluateCompletionConditions() {
    if (AreCompletionConditionsMet()) CompleteTutorialAndStartNext();
}

// --- showing ---

void TutorialBase::ShowTutorial() {
    // Keeps a second call from listing the step twice.
    if (IsShowing()) return;
    for (const auto& object : _objectsToEnable) object->SetActive(true);
    // Set before the test for an active object, so that Initialize can finish the work when the
    // page opens.
    _isShowing = true;
    if (!IsActiveAndEnabled()) return;  // its page is closed, and may never open
    if (BlocksWorldInput()) _worldInput.Block();
    ShowingTutorials.push_back(TutorialID());
    ShownTutorials.push_back(TutorialID());
    ::Core::Announce<::Core::Signals::OnShowingTutorialsChanged>();
}

void TutorialBase::HideTutorial() {
    for (const auto& object : _objectsToEnable) object->SetActive(false);
    _isShowing = false;
    Unlist();
}

void TutorialBase::Unlist() {
    _worldInput.Release();
    // The step may not be listed, for instance when it is completed unseen; the signal goes out
    // all the same.
    if (const auto found = std::ranges::find(ShowingTutorials, TutorialID()); found != ShowingTutorials.end())
        ShowingTutorials.erase(found);
    ::Core::Announce<::Core::Signals::OnShowingTutorialsChanged>();
}

// --- the end ---

void TutorialBase::MarkCompleted() {
    auto& completed = SaveManager::Instance->SaveDataDTO->completedTutorials;
    if (!completed) completed = NewSaveList<::UI::Tutorials::TutorialID>();
    // Keeps the saved list free of duplicates.
    if (!IsCompleted()) completed->push_back(TutorialID());
}

void TutorialBase::CompleteTutorial() {
    MarkCompleted();
    CleanUp();
}

void TutorialBase::CompleteTutorialAndStartNext() {
    // Copied first, because CompleteTutorial destroys the object that holds the link.
    const auto next = _nextTutorialStep;
    CompleteTutorial();
    if (next) next->ShowTutorial();
}

// Unlike HideTutorial this destroys the objects of the step and then its owner, so callers must
// not use the step afterwards.
void TutorialBase::CleanUp() {
    CleanUpListeners();
    _isShowing = false;
    Unlist();
    for (const auto& object : _objectsToEnable)
        if (object) object->Destroy();
    Owner().Destroy();
}

}
