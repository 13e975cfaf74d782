#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Backend {
struct CharacterBackupSummaryDTO;
}

namespace Core {

// Keeps the account's copy of the character in play up to date, so that the player can go on with another phone. What was saved is sent at
// most once in some minutes, and the rest when the game goes to the background or ends. Who returns to the title is served there.
class AutomaticBackup : public Engine::Component {
public:
    static Engine::Ref<AutomaticBackup> Instance;

    // Ends once all is there or can't be sent; at once when there is nothing to send. That may take long: whoever waits sets the limit.
    Engine::Routine SendBeforeEnd();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationQuit() override;

private:
    void Listen(bool isOn);
    void OnGameSaved() { _isUnsent = true; }
    void OnReturningToMainMenu() { _isUnsent = false; }
    bool HasSomethingToSend() const;
    bool IsBusy() const;
    void AskAndSend();
    // Nothing where the account has a copy that was played as long.
    void Send(const std::vector<::Backend::CharacterBackupSummaryDTO>& backups);

    bool _isUnsent = false, _isAsking = false;
    double _nextTime = 0;

    REFLECTED
};

}
