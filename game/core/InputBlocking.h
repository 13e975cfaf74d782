#pragma once

namespace Util {

// Whether the world must ignore the player's input: a menu is open, a cutscene runs, he types.
class InputBlocking {
public:
    // Whoever blocks the world holds one of these; it gives back when its owner goes, so nobody can forget to.
    class Scope {
    public:
        Scope() = default;
        Scope(Scope&& other) noexcept : _blocks(other._blocks) { other._blocks = false; }
        Scope& operator=(Scope&& other) noexcept;
        ~Scope() { Release(); }
        void Block();  // once, however often it is called
        void Release();

    private:
        bool _blocks = false;
    };

    static int BlockingUiCount();
    static bool IsInInputField;
    // With the check, also true while the pointer or a finger is over the interface.
    static bool ShouldBlockInput(bool includeMouseOverUiCheck = false);
    static void Init();
};

}
