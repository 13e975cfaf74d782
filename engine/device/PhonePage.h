#pragma once
#include "engine/object/Component.h"

#include <string>

namespace Engine {

class UiText;

// What a phone lays over the game: the sheet of its store, an advertisement. While services have stand-ins, these open one of the
// templates of content/phone, and whoever tries the game chooses there what the service answers.
class PhonePage : public Component {
public:
    // In the running game. Tests answer for themselves.
    static inline bool AsksTester = false;
    // Neither store nor advertisements answer any more, until the next start.
    static inline bool IsOffline = false;

    // Above everything, in every scene, until it is closed.
    static Ref<PhonePage> Open(const std::string& name);
    void Close();
    void ShowFacts(const std::string& facts);

    static constexpr int NoAnswer = -1;
    int Answer() const { return _answer; }
    void Choose(int answer) { _answer = answer; }  // for its buttons

protected:
    void OnFrame() override;

private:
    Ref<UiText> _facts;
    int _answerOfBack = NoAnswer;  // of Escape and a pad's B
    int _answer = NoAnswer;

    REFLECTED
};

}
