#pragma once
#include "engine/dialogue/OptionsListView.h"

namespace UI {

// Shows the answers that the player may give, while his character prepares to speak.
class CustomOptionsListView : public Engine::OptionsListView {
public:
    static constexpr int MaxOptions = 4;

    bool RunOptions(const std::vector<Engine::DialogueOption>& options, Engine::Callback<void(int)> choose) override;
    void DialogueComplete() override;
    // The next talk begins with nothing said.
    void ResetLastLine() { SetLastSeenLine({}); }

protected:
    void OnStarted() override;

private:
    void OnOptionSelected() { SetIsTalking(false); }
    static void SetIsTalking(bool isTalking);

    REFLECTED
};

}
