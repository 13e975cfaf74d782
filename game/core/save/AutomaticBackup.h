#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <vector>

namespace Backend {
struct CharacterBackupSummaryDTO;
}

namespace Core {

// Keeps the account's copy of the character in play up to date, so that the player can go on with another phone. What was saved is sent at
// most once in some minutes, and the rest when the game goes to the background or ends. Who returns to the title is served there; who only wakes
// the game, or left it open, is asked here whether he goes on from what he has played with another phone since.
class AutomaticBackup : public Engine::Component {
public:
    static Engine::Ref<AutomaticBackup> Instance;

    // Ends once all is there or can't be sent; at once when there is nothing to send. That may take long: whoever waits sets the limit.
    Engine::Routine SendBeforeEnd();
    // For what can't be had again, such as a purchase, and when he asks for it: the next minutes don't count.
    void SendSoon() { _nextSend = _nextLook = 0; }
    // Whether he is being asked where he goes on, or leaves for the other phone's way. Nothing is saved by itself then.
    bool IsChoicePending() const { return _playTimeElsewhere.has_value(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnApplicationPaused(bool paused) override;
    void OnApplicationQuit() override;

private:
    void Listen(bool isOn);
    void OnGameSaved();
    void OnReturningToMainMenu() { _isUnsent = false; }
    bool HasAccount() const;
    bool HasSomethingToSend() const { return _isUnsent && HasAccount(); }
    bool IsBusy() const;
    // Sends the last save unless he has played on with another phone.
    void LookAndSend();
    void Compare(const std::vector<::Backend::CharacterBackupSummaryDTO>& backups);
    void Send();
    bool MayAskPlayer() const;
    void AskWhereToGoOn();
    void StayHere();
    // Decides how long the title takes it to be played.
    void WeighLastSave();

    bool _isUnsent = false, _isAsking = false;
    double _nextSend = 0;                      // not before, since a save is large
    double _nextLook = 0;                      // when it asks whether another phone was played on
    std::optional<double> _playTimeElsewhere;  // of what was played on with another phone, until he stays with this one or has left
    // Of the account's copy, as this phone last sent or saw it. What it has beyond that was played elsewhere, however long this game lay open.
    double _knownPlayTime = 0;
    std::vector<double> _sentPlayTimes;  // of all copies sent from here: one may have arrived though no answer came

    REFLECTED
};

}
