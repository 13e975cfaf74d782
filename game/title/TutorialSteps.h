/*
 * Declares the steps of the tutorial lessons. Concrete classes name their TutorialID, and through
 * overrides they say when they may start, when they are done and whether they block world input.
 * News reaches a step through Listen, which both subscribes and unsubscribes; handlers such as
 * OnItemEquipped then have the completion conditions evaluated anew. Classes in between hold what
 * the steps of one lesson share, so a change there reaches all steps below that do not override
 * it. Steps that answer false to a condition for good depend on a direct call instead.
 */
#pragma once
#include "engine/routine/Routine.h"
#include "game/core/signals/Signals.h"
#include "game/title/TutorialBase.h"

class PersistentItem;
namespace Skills {
enum class SkillID;
}
namespace UI {
class SkillsViewInspector;
}

// What a newcomer is shown, lesson by lesson. Where a step stands in the interface, its words and arrows, and which one follows it, is
// content's.
namespace UI::Tutorials {

// Hears its news from the start to the end.
class TutorialStep : public TutorialBase {
protected:
    // One method for both directions: true comes from SetupListeners, false from CleanUpListeners.
    // An override has to treat the same handlers in both cases, or one of them stays attached
    // after the end. It also replaces the version of its parent class, whose signals arrive only
    // if the override calls that version too.
    virtual void Listen(bool /*starts*/) {}
    void SetupListeners() override { Listen(true); }
    void CleanUpListeners() override { Listen(false); }
    // A step that keeps this answer cannot end by an evaluation of its conditions, however often
    // one is asked for. Something has to call CompleteTutorial for it.
    bool AreCompletionConditionsMet() const override { return false; }

    // Takes the same flag as Listen, so that a step can pass it straight on together with its own
    // handler.
    static void HearEndOfTalks(bool starts, const Engine::Handler<>& handler);
    // Off the screen as soon as the player has opened what it points at; it may come back.
    void HideOnce(std::function<bool()> isOpen);

private:
    // Takes the function by value: the routine outlives the call that starts it, and a reference
    // could dangle after the first wait. Whatever the function itself captures by reference must
    // live as long as the routine.
    Engine::Routine HideWhen(std::function<bool()> isOpen);
};

// --- gear: the first quest hands over something for each hand ---

// Rests while there is nothing left to take up: whoever has thrown it away must be free to ask for more.
class EquipTutorialStep : public TutorialStep {
protected:
    void OnFrame() override;
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;
    // The one question that steps 1 to 3 must each answer for themselves; being pure, it cannot be
    // forgotten in a further step. EquipTutorialStep4 is no EquipTutorialStep and has none of
    // this.
    virtual bool IsDone() const = 0;
    // Which item it was does not matter here, as the conditions are evaluated as a whole. An
    // override that still wants this must call it or evaluate the conditions itself.
    virtual void OnItemEquipped(Engine::Shared<::PersistentItem>) { EvaluateCompletionConditions(); }

    REFLECTED
};
class EquipTutorialStep1 : public EquipTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::EquipStep1; }

protected:
    // Steps 2 and 3 do not repeat this, so they keep the answer of TutorialBase.
    bool BlocksWorldInput() const override { return true; }
    // Stands in front of EquipTutorialStep::Listen, which brings the news about items. That one
    // has to be called from here with the same flag.
    void Listen(bool starts) override;
    bool IsDone() const override;
};
class EquipTutorialStep2 : public EquipTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::EquipStep2; }

protected:
    bool IsDone() const override;
};
class EquipTutorialStep3 : public EquipTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::EquipStep3; }

protected:
    // Steps 1 and 2 start on the shared conditions; this step has its own, and changes to the
    // shared ones reach it only if it asks for them.
    bool AreStartConditionsMet() const override;
    bool IsDone() const override;
    // Unlike the version above, this one names the item, so it can tell one piece of gear from
    // another.
    void OnItemEquipped(Engine::Shared<::PersistentItem> item) override;
};
// Until he closes the menu.
class EquipTutorialStep4 : public TutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::EquipStep4; }

protected:
    // No check of conditions can start this step; it has to be started directly.
    bool AreStartConditionsMet() const override { return false; }
    void ShowTutorial() override;

private:
    // Completion conditions stay at the inherited false, so the end has to come from here and not
    // from a signal that evaluates them.
    Engine::Routine EndWithTheMenu();
};

// --- levels ---

class LevelUpTutorialStep : public TutorialStep {
protected:
    void Listen(bool starts) override;
    // Holds for level steps 1 and 2 only. Steps 3 and 4 come from SkillPointTutorialStep, which
    // leaves the answer to TutorialBase.
    bool BlocksWorldInput() const override { return true; }
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;
};
class LevelUpTutorialStep1 : public LevelUpTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::LevelUpStep1; }

protected:
    // Replaces the listening that step 2 uses unchanged; what both need must still be asked of the
    // parent class.
    void Listen(bool starts) override;
    void ShowTutorial() override;
};
// Differs from its parent class in nothing but the ID: every change to LevelUpTutorialStep is a
// change to this step.
class LevelUpTutorialStep2 : public LevelUpTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::LevelUpStep2; }
};

// A skill point, spent in the skill tree.
class SkillPointTutorialStep : public TutorialStep {
protected:
    bool RestsBelow() const override { return true; }
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;
    // What he touched in the tree can be learned now.
    bool IsInspectorReady() const;

private:
    // The skill is ignored on purpose: any change of level leads to a fresh evaluation, and
    // AreCompletionConditionsMet alone decides whether it counts.
    void OnSkillLevelChanged(::Skills::SkillID) { EvaluateCompletionConditions(); }

    // Private, so steps 3 and 4 cannot reach the inspector themselves and have to ask
    // IsInspectorReady.
    Engine::Ref<SkillsViewInspector> _inspector;

    REFLECTED
};
class LevelUpTutorialStep3 : public SkillPointTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::LevelUpStep3; }

protected:
    void ShowTutorial() override;
};
class LevelUpTutorialStep4 : public SkillPointTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::LevelUpStep4; }

protected:
    void OnFrame() override;
    void Listen(bool starts) override;
    // Replaces the start conditions that step 3 takes over unchanged.
    bool AreStartConditionsMet() const override;

private:
    Engine::Routine StartWhenReady();

    // A member, because the routine goes on after the method that starts it has returned; a local
    // handle would be gone by then.
    Engine::RoutineHandle _wait;

    REFLECTED
};

// --- crafting ---

class CraftingTutorialStep : public TutorialStep {
protected:
    bool AreStartConditionsMet() const override;
    // Serves steps 1 to 3. Step 4 answers false again and is ended by direct calls.
    bool AreCompletionConditionsMet() const override;
};
class CraftingTutorialStep1 : public CraftingTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::CraftingStep1; }

protected:
    bool BlocksWorldInput() const override { return true; }
    void Listen(bool starts) override;
    void ShowTutorial() override;
};
// They lie on the open drawer, and rest while it is shut.
class DrawerTutorialStep : public CraftingTutorialStep {
protected:
    void OnFrame() override;
    bool AreStartConditionsMet() const override;
    // Shutting the drawer only hides the step and does not complete it, so it can come back when
    // the drawer opens. Step 4 overrides this because for it a shut drawer is the end.
    virtual void OnDrawerShut() { HideTutorial(); }
    // What it points at, for whoever has neither a pad nor a pointer.
    virtual void DoAsTold() = 0;

    REFLECTED
};
class CraftingTutorialStep2 : public DrawerTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::CraftingStep2; }

protected:
    void Listen(bool starts) override;
    void ShowTutorial() override;
    void DoAsTold() override;
};
class CraftingTutorialStep3 : public DrawerTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::CraftingStep3; }

protected:
    void Listen(bool starts) override;
    // Third in a row of overrides, after CraftingTutorialStep and DrawerTutorialStep. Each
    // replaces the one above it, so a condition from there holds here only if it is called.
    bool AreStartConditionsMet() const override;
    void DoAsTold() override;
};
class CraftingTutorialStep4 : public DrawerTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::CraftingStep4; }

protected:
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    // Cancels the crafting conditions of the parent class. Without this line, meeting them would
    // end the step, whereas it should last until CompleteTutorial is called, as by OnDrawerShut or
    // DoAsTold.
    bool AreCompletionConditionsMet() const override { return false; }
    void OnFrame() override;
    void OnDrawerShut() override { CompleteTutorial(); }
    void DoAsTold() override { CompleteTutorial(); }

private:
    bool _canBeHeard = false;

    REFLECTED
};

// --- others, and the map ---

class OnlineTutorialStep1 : public TutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::OnlineStep1; }

protected:
    // The two online steps have no class of their own in common: what is changed in one must be
    // changed in the other by hand.
    bool BlocksWorldInput() const override { return true; }
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;
};
class OnlineTutorialStep2 : public TutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::OnlineStep2; }

protected:
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;
};
class OpenMapTutorialStep1 : public TutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::OpenMapTutorialStep1; }

protected:
    bool BlocksWorldInput() const override { return true; }
    void Listen(bool starts) override;
    bool AreStartConditionsMet() const override;
    bool AreCompletionConditionsMet() const override;

private:
    void FollowPlayer();
};

// --- premium chests: hints, one after another ---

class PremiumChestTutorialStep : public TutorialStep {
protected:
    std::string MinimumSaveCreationVersion() const override { return "1.3.103"; }
    // Steps 2 to 4 keep this false, so their conditions never start them. Only step 1 overrides it
    // and opens the chain.
    bool AreStartConditionsMet() const override { return false; }
    void OnFrame() override;  // pads and keys have no button on the screen to press

    REFLECTED
};
class PremiumChestTutorialStep1 : public PremiumChestTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::PremiumChestTutorialStep1; }

protected:
    bool AreStartConditionsMet() const override;
};
// Takes everything but its ID from the parent class, as step 3 does.
class PremiumChestTutorialStep2 : public PremiumChestTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::PremiumChestTutorialStep2; }
};
class PremiumChestTutorialStep3 : public PremiumChestTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::PremiumChestTutorialStep3; }
};
// Over with the page that it lies on.
class PremiumChestTutorialStep4 : public PremiumChestTutorialStep {
public:
    ::UI::Tutorials::TutorialID TutorialID() const override { return ::UI::Tutorials::TutorialID::PremiumChestTutorialStep4; }

protected:
    // Empty on purpose: it switches off the handling of pads and keys that steps 1 to 3 inherit.
    // Removing the line would bring that back.
    void OnFrame() override {}
    void OnDisabled() override;

    REFLECTED
};

}
