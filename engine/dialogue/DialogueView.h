#pragma once
#include "engine/dialogue/DialogueLine.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/text/Localization.h"

namespace Engine {

// Shows a talk, or a part of it. The runner goes on when all its views have called `done`; each must do so at some time, at once if it
// shows nothing. One that is switched off isn't waited for.
class DialogueView : public Component {
public:
    using Done = Callback<void()>;

    virtual void RunLine(const DialogueLine& line, Done done);
    // The line is broken off, since the talk ends in the middle of it.
    virtual void InterruptLine(const DialogueLine& line, Done done);
    // Takes the line off the screen.
    virtual void DismissLine(Done done);
    // `choose` takes the answer's index. False from a view that doesn't show answers.
    virtual bool RunOptions(const std::vector<DialogueOption>& options, Callback<void(int)> choose);
    virtual void DialogueComplete() {}
    // The player wants to go on.
    virtual void UserRequestedAdvance() {}

protected:
    // Whoever speaks, by the name that the player knows.
    std::string SpeakerName(const DialogueLine& line) const;

private:
    LocalizedString _names;  // how the keys of names begin, "Game/Names/"; who has none there is called as the script does

    REFLECTED
};

}
