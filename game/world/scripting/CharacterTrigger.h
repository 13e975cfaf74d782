/*
 * Declares a component that tells listeners and designers' actions which characters enter, stay in
 * or leave its collider. The physics callbacks feed three lists: those known to be inside, and
 * those whose entering or leaving is still to be told. The private methods move characters between
 * them, so that each enter is told once until the matching exit.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Character {
class Character;
}
namespace World::Actions {
class CustomAction;
}

// Notices who walks into the collider beside it, stays there and leaves. While the game is busy with a talk, a fight or a scene it
// keeps the news to itself: who came and left meanwhile was never there.
class CharacterTrigger : public Engine::Component {
public:
    using Who = Engine::Ref<::Character::Character>;
    using Handler = Engine::Handler<Who>;

    void SetOnlyTriggerByPlayer(bool onlyPlayer) { _onlyTriggerByPlayer = onlyPlayer; }
    // This is the live list: a loop over it needs a copy if its body could make somebody enter or
    // leave.
    const std::vector<Who>& CharactersInTrigger() const { return _charactersInTrigger; }
    // Stays true for somebody who left during a talk until his exit has been told.
    bool IsCharacterInTrigger(const Who& character) const;

    void AddListenerOnCharacterEnter(Handler handler) { _onCharacterEnter.Add(std::move(handler)); }
    void AddListenerOnCharacterStay(Handler handler) { _onCharacterStay.Add(std::move(handler)); }
    void AddListenerOnCharacterExit(Handler handler) { _onCharacterExit.Add(std::move(handler)); }
    // Finds the handler by comparison, so pass one equal to the one that was added.
    void RemoveListenerOnCharacterEnter(const Handler& handler) { _onCharacterEnter.Remove(handler); }
    void RemoveListenerOnCharacterStay(const Handler& handler) { _onCharacterStay.Remove(handler); }
    void RemoveListenerOnCharacterExit(const Handler& handler) { _onCharacterExit.Remove(handler); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnTriggerEnter(Engine::Ref<Engine::Collider> other) override;
    void OnTriggerStay(Engine::Ref<Engine::Collider> other) override;
    void OnTriggerExit(Engine::Ref<Engine::Collider> other) override;
    bool WaitsFor(const Engine::Collider& other) const override;

private:
    bool IsStarting() const;
    bool ShouldPreventTrigger() const;
    Who FindCharacter(const Engine::Ref<Engine::Collider>& other) const;  // none when he doesn't count
    // Stores the character in the given list and returns true, or returns false if he can be
    // announced now.
    bool Delay(const Who& character, std::vector<Who>& delayed);
    // False if he was inside already, in which case nobody is told.
    bool CharacterEnter(const Who& character);
    void CharacterExit(const Who& character);
    void TellDelayedExits();
    Engine::Routine DelayedEnterExit();

    using Actions = std::vector<Engine::Shared<::World::Actions::CustomAction>>;

    // The second switch lets news through even during talks, battles, scenes and popups.
    bool _onlyTriggerByPlayer = true, _bypassPreventTriggerChecks = false;
    Actions _enterActions, _exitActions;  // after the listeners
    Engine::Event<Who> _onCharacterEnter, _onCharacterStay, _onCharacterExit;
    // A character is never in both delayed lists: each contact erases him from the opposite one
    // first.
    std::vector<Who> _charactersInTrigger, _delayedEnterCharacters, _delayedExitCharacters;
    // One routine serves both delayed lists, and no second one starts while it runs.
    Engine::RoutineHandle _delayedEnterExitRoutine;
    int _enabledFrame = 0;

    REFLECTED
};
