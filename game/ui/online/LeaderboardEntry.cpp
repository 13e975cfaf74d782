/*
 * Fills one row of a board and opens a player's page when his name is tapped. SetData writes the
 * uid into the name as a link, and OnPointerClick reads it back from the tapped spot.
 */
#include "game/ui/online/LeaderboardEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/UserData.h"
#include "game/presentation/UIManager.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/util/Formulas.h"
#include "game/util/StringExtensions.h"

REFLECT(UI::LeaderboardEntry, Engine::Component)
    FIELD(_number)
    FIELD(_name)
    FIELD(_ownNameColor)
    FIELD(_wins)
    FIELD(_totalWins)
    FIELD(_rank)
    FIELD(_reincarnateEnemyRecord)
    FIELD(_dungeonDepthRecord)
    FIELD(_highlight)
END

namespace UI {

static bool IsOwn(const std::string& uid) { return uid == ::Backend::FirebaseWrapper::Instance->UserID(); }

void LeaderboardEntry::SetData(int number, Engine::Shared<::Backend::UserData> user) {
    // The same component serves boards with different columns, so a text that a board doesn't have
    // is simply skipped.
    const auto show = [](const Engine::Ref<Engine::UiText>& text, int value) {
        if (text) text->SetText(std::to_string(value));
    };
    _user = user;
    // LeaderboardTab::NumberRecords gives -1 to a player outside the fetched rows.
    _number->SetText(number < 0 ? "???" : std::to_string(number));
    _name->SetText("<link=\"" + user->uid + "\">" + ::Util::ExtensionMethods::StringExtensions::NoParse(user->displayName) + "</link>");
    show(_wins, user->wins);
    show(_totalWins, user->totalWins);
    show(_rank, ::Util::Formulas::GetSeasonRank(user->rating));
    show(_reincarnateEnemyRecord, user->reincarnateEnemyRecord);
    show(_dungeonDepthRecord, user->ClearedDepth);
    // The colour is never set back, which suffices because LeaderboardTab makes new entries for
    // each showing.
    if (IsOwn(user->uid)) _name->SetColor(_ownNameColor);
    // Players who share first place are all highlighted.
    _highlight->SetActive(number == 1 || IsOwn(user->uid));
}

void LeaderboardEntry::OnPointerClick(const Engine::PointerEvent& event) {
    const auto interface = ::UIManager::Current();
    // A tap beside the name finds no link and does nothing.
    const auto player = _name->LinkAtScreenPoint(event.Position);
    if (player && interface && interface->InspectOnlineCharacter)
        interface->InspectOnlineCharacter->OpenUserId(*player, IsOwn(*player), false);
}

}
