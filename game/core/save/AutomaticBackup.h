#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Backend {
struct CharacterBackupSummaryDTO;
}

namespace Core {

// Keeps the account's copy of the character in play up to date, so that the player can go on with another phone. What was saved is sent at
// most once in some minutes, and the rest when the game goes to the background or ends. Who returns to the title is served there; who only wakes
// the game is asked here whether he goes on from what he has played with another phone since.
class AutomaticBackup : public Engine::Component {
public:
    static Engine::Ref<AutomaticBackup> Instance;

    // Ends once all is there or can't be sent; at once when there is nothing to send. That may take long: whoever waits sets the limit.
    Engine::Routine SendBeforeEnd();
    // For what can't be had again, such as a purchase: the next minutes don't count.
    void SendSoon() { _nextTime = 0; }
    // Whether he is being asked where he goes on, or leaves for the other phone's way. Nothing is saved by itself then.
    bool IsChoicePending() const { return _elsewhere == Elsewhere::Found || _elsewhere == Elsewhere::Chosen; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationQuit() override;

private:
    // What was played longer with another phone, and whether he has chosen it.
    enum class Elsewhere { Nothing, Found, Chosen };

    void Listen(bool isOn);
    void OnGameSaved() { _isUnsent = true; }
    void OnReturningToMainMenu() { _isUnsent = false; }
    bool HasAccount() const;
    bool HasSomethingToSend() const { return _isUnsent && HasAccount(); }
    bool IsBusy() const;
    void AskAndSend();
    // Sends the last save unless the account has a copy that was played as long.
    void Compare(const std::vector<::Backend::CharacterBackupSummaryDTO>& backups);
    void Send();
    bool MayAskPlayer() const;
    void AskWhereToGoOn();

    bool _isUnsent = false, _isAsking = false;
    bool _mustLook = false;  // whether another phone was played on
    double _nextTime = 0;
    Elsewhere _elsewhere = Elsewhere::Nothing;
    // Of the other phone's copy. A "no" to it holds until the next title, but not for what he plays there later.
    double _knownPlayTime = 0;

    REFLECTED
};

}
