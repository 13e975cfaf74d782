#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/backend/EventID.h"
#include "game/backend/EventModifierType.h"

#include <string>

namespace Backend {

// A live event: a time in which something in the world is different. Between Setup and CleanUp it tells the game of each
// start and end by OnEventStateChanged.
class EventEntry : public Engine::SharedObject {
public:
    void Setup();
    void CleanUp();
    bool IsEventActive() const;
    // What players read: the game's own text, if there is one in their language, else the server's.
    std::string ShownName() const;

    std::string Id, Name, Description;
    std::string StartDateUTC, EndDateUTC;  // the end is exclusive
    std::string EventTypeModifier;
    float ModifierValue = 0;
    bool RepeatsYearly = false;
    // Set up from the texts.
    ::Backend::EventID EventID{};
    ::Backend::EventModifierType EventModifierType{};

private:
    static Engine::DateTime RebaseToYear(const Engine::DateTime& date, int year);
    Engine::Routine StateCheckRoutine();

    Engine::RoutineHandle _stateRoutine;
    Engine::DateTime _start, _end;
    bool _datesValid = false;
};

}
