/*
 * Turns physics contacts into enter, stay and exit news about characters. Each contact passes
 * FindCharacter, which drops it while the game is starting, and then Delay, which stores it while
 * a talk, battle, scene or popup is going on. Stored news is told by a routine once the game is
 * free, or by the next contact that comes before it. _charactersInTrigger holds those whose
 * entering was told, and it decides whether an enter or exit is news at all.
 */
#include "game/world/scripting/CharacterTrigger.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/physics/Collider.h"
#include "game/battles/BattleController.h"
#include "game/character/Character.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/presentation/UIManager.h"
#include "game/world/scripting/CustomAction.h"
#include "game/world/scripting/Cutscene.h"

#include <algorithm>

REFLECT(CharacterTrigger, Engine::Component)
    FIELD(_onlyTriggerByPlayer)
    FIELD(_bypassPreventTriggerChecks)
    FIELD(_enterActions)
    FIELD(_exitActions)
END

static bool Holds(const std::vector<CharacterTrigger::Who>& characters, const CharacterTrigger::Who& character) {
    return std::find(characters.begin(), characters.end(), character) != characters.end();
}

void CharacterTrigger::OnEnabled() {
    Component::OnEnabled();
    _enabledFrame = Engine::Time::FrameNumber();
}

void CharacterTrigger::OnDisabled() {
    Component::OnDisabled();
    // Nobody would ever tell of those who left meanwhile; who came can come again.
    _delayedEnterCharacters.clear();
    // CharacterExit still removes each of them from the list, so a later return counts as entering
    // again.
    TellDelayedExits();
}

bool CharacterTrigger::IsCharacterInTrigger(const Who& character) const { return Holds(_charactersInTrigger, character); }

bool CharacterTrigger::IsStarting() const {
    const int frame = Engine::Time::FrameNumber();
    // The frame of being enabled counts as starting, and so do the first two after the game's
    // start: with StartedFrame 100, frames 100 and 101 are skipped and 102 is the first to count.
    return Services::IsStarting || frame == _enabledFrame || frame - Services::StartedFrame < 2;
}

bool CharacterTrigger::ShouldPreventTrigger() const {
    if (_bypassPreventTriggerChecks) return false;
    const auto services = Services::Instance;
    if (!services) return false;
    if (services->DialogueRunner && (GameDialogueRunner::IsDialogueScheduledOrRunning() || services->DialogueRunner->IsDialogueRunning()))
        return true;
    using ::Battles::BattleController;
    if (BattleController::IsAnyBattleActive() || BattleController::IsAnyBattleScheduled() ||
        ::World::Cutscenes::Cutscene::AnyCutsceneRunning())
        return true;
    const auto interface = services->UIManager();
    // A popup may exist while it is closed, so its owner has to be active too.
    const auto isOpen = [](const auto& popup) { return popup && popup->Owner().IsActive(); };
    return interface && (isOpen(interface->LootBagPopup) || isOpen(interface->PremiumChestPopup));
}

CharacterTrigger::Who CharacterTrigger::FindCharacter(const Engine::Ref<Engine::Collider>& other) const {
    // Somebody who stood inside from the outset isn't lost: OnTriggerStay reports him as entering
    // once the start is over.
    return IsStarting() ? Who{} : other->Get<::Character::Character>();
}

// True when the news have to wait.
bool CharacterTrigger::Delay(const Who& character, std::vector<Who>& delayed) {
    // With an inactive owner the news isn't put off, since the waiting is done by a routine of
    // this component.
    if (!ShouldPreventTrigger() || !Owner().IsActiveInHierarchy()) return false;
    // Stay contacts keep coming during the wait; without this check they would fill the list with
    // the same character.
    if (!Holds(delayed, character)) delayed.push_back(character);
    if (!_delayedEnterExitRoutine.IsRunning()) _delayedEnterExitRoutine = StartRoutine(DelayedEnterExit());
    return true;
}

bool CharacterTrigger::WaitsFor(const Engine::Collider& other) const { return !_onlyTriggerByPlayer || other.Owner().Tag() == "Player"; }

void CharacterTrigger::OnTriggerEnter(Engine::Ref<Engine::Collider> other) {
    const Who character = FindCharacter(other);
    if (!character) return;
    // Coming back cancels an exit not yet told. Whoever leaves and returns during a talk is still
    // in _charactersInTrigger, so the later CharacterEnter finds him there and stays silent.
    std::erase(_delayedExitCharacters, character);
    if (Delay(character, _delayedEnterCharacters)) return;
    // The game can be free before the routine has noticed; older exits are then told first, so
    // that news keeps its order.
    TellDelayedExits();
    CharacterEnter(character);
}

void CharacterTrigger::OnTriggerStay(Engine::Ref<Engine::Collider> other) {
    const Who character = FindCharacter(other);
    if (!character) return;
    std::erase(_delayedExitCharacters, character);
    if (Delay(character, _delayedEnterCharacters)) return;
    TellDelayedExits();
    // The contact that makes somebody enter isn't reported as a stay as well.
    if (!CharacterEnter(character)) _onCharacterStay.Invoke(character);
}

void CharacterTrigger::OnTriggerExit(Engine::Ref<Engine::Collider> other) {
    const Who character = FindCharacter(other);
    if (!character) return;
    // Whoever came and left during the wait is struck off here; his exit is stored, but
    // CharacterExit doesn't find him in the list and tells nobody.
    std::erase(_delayedEnterCharacters, character);
    if (!Delay(character, _delayedExitCharacters)) CharacterExit(character);
}

bool CharacterTrigger::CharacterEnter(const Who& character) {
    if (Holds(_charactersInTrigger, character)) return false;
    // Listed before anybody is told, so that listeners already see him inside.
    _charactersInTrigger.push_back(character);
    _onCharacterEnter.Invoke(character);
    for (const auto& action : _enterActions)
        if (action) action->Invoke();
    return true;
}

void CharacterTrigger::CharacterExit(const Who& character) {
    // Taken off the list before the listeners hear of it; a character whose entering was never
    // told ends here.
    if (std::erase(_charactersInTrigger, character) == 0) return;
    _onCharacterExit.Invoke(character);
    for (const auto& action : _exitActions)
        if (action) action->Invoke();
}

void CharacterTrigger::TellDelayedExits() {
    // The list is emptied before the calls, so that a listener who causes new delays doesn't
    // disturb the loop. Characters that vanished meanwhile are skipped.
    for (const Who& character : std::exchange(_delayedExitCharacters, {}))
        if (character) CharacterExit(character);
}

Engine::Routine CharacterTrigger::DelayedEnterExit() {
    // Exits go before enters, so that those who left are out of the list when the newcomers are
    // announced.
    co_await Engine::Until([this] { return !ShouldPreventTrigger(); });
    TellDelayedExits();
    for (const Who& character : std::exchange(_delayedEnterCharacters, {}))
        if (character) CharacterEnter(character);
}
