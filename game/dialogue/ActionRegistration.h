#pragma once

namespace Engine {
class DialogueActions;
}

// Names everything that dialogue scripts may call.
class ActionRegistration {
public:
    static void RegisterActions(Engine::DialogueActions& target);
    // At the start of the program.
    static void AddRegisterFunction();
};
