/*
 * Fetches the rows of one board and builds an entry for each. Being enabled starts a request if
 * CanRefresh allows it, and the loading text stands in until ShowRows replaces it. Boards of
 * records pass through NumberRecords on the way, while the two PvP boards show their rows as they
 * arrive.
 */
#include "game/ui/online/LeaderboardTab.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/UserData.h"
#include "game/core/LocalizationHelper.h"
#include "game/ui/online/LeaderboardData.h"
#include "game/ui/online/LeaderboardEntry.h"
#include "game/ui/online/LeaderboardType.h"

#include <algorithm>

REFLECT(UI::LeaderboardTab, Engine::Component)
    FIELD(_leaderboardType)
    FIELD(_entryTemplate)
    FIELD(_leaderboardEntriesParent)
    FIELD(_loadingText)
END

namespace UI {

using ::Backend::FirebaseWrapper;
using ::Backend::UserData;
using Rows = std::vector<LeaderboardData>;

void LeaderboardTab::OnEnabled() {
    Component::OnEnabled();
    TryRefresh();
}

void LeaderboardTab::TryRefresh() {
    if (!CanRefresh) return;
    // Cleared before the request, so going to another tab and back doesn't ask twice, even while
    // the answer is still under way. Leaderboard::OnDisabled sets it again.
    CanRefresh = false;
    RemoveRows();  // the last visit's would lie below the text
    _loadingText->Owner().SetActive(true);
    switch (_leaderboardType) {
        case LeaderboardType::SoloPvpSeasonal:
        case LeaderboardType::SoloPvpAllTime:
            return FirebaseWrapper::Instance->FetchLeaderboardData(
                _leaderboardType, FirebaseWrapper::OnSuccess<Rows>(this, [this](const Rows& rows) { ShowRows(rows); }), {});
        case LeaderboardType::ReincarnateEnemy:
        case LeaderboardType::Dungeon: {
            const auto onAnswer = [this](Rows rows, const Engine::Shared<UserData>& player) {
                NumberRecords(_leaderboardType, rows, player);
                ShowRows(rows);
            };
            return FirebaseWrapper::Instance->FetchLeaderboardData(
                _leaderboardType, FirebaseWrapper::OnSuccess<Rows, Engine::Shared<UserData>>(this, onAnswer), {});
        }
        // Nothing is fetched here, so the loading text stays and carries the message.
        case LeaderboardType::Clans:
            return _loadingText->SetText(::Localization::LocalizationHelper::GetLocalizedString("Leaderboard/ClansComingSoon"));
    }
    // Each case above returns, so only a value without a case gets here.
    throw Engine::OutOfRangeError("leaderboardType", static_cast<int>(_leaderboardType));
}

void LeaderboardTab::NumberRecords(LeaderboardType type, Rows& rows, const Engine::Shared<UserData>& player) {
    const auto record = [type](const LeaderboardData& row) {
        return type == LeaderboardType::Dungeon ? row.UserData->ClearedDepth : row.UserData->reincarnateEnemyRecord;
    };
    // Without rows there is no first place to count from, and the player isn't added either.
    if (rows.empty()) return;
    rows.front().Number = 1;
    // Only neighbours are compared, so the rows must already be sorted. Records of 9, 9, 7 and 5
    // get the places 1, 1, 2 and 3: no place is left out after a tie.
    for (std::size_t i = 1; i < rows.size(); ++i) rows[i].Number = rows[i - 1].Number + (record(rows[i]) == record(rows[i - 1]) ? 0 : 1);
    if (std::none_of(rows.begin(), rows.end(), [&](const auto& row) { return row.UserData->uid == player->uid; }))
        rows.push_back({-1, player});
}

void LeaderboardTab::RemoveRows() {
    for (const auto& row : _leaderboardEntriesParent->FindAllBelow<LeaderboardEntry>(true)) row->Owner().Destroy();
}

void LeaderboardTab::ShowRows(const Rows& rows) {
    // If the window is closed and reopened before an answer comes, two requests may be running.
    // Clearing here makes the later answer replace the earlier rows instead of adding to them.
    RemoveRows();
    for (const LeaderboardData& row : rows)
        Engine::Instantiate(_entryTemplate, _leaderboardEntriesParent)->Get<LeaderboardEntry>()->SetData(row.Number, row.UserData);
    _loadingText->Owner().SetActive(false);
}

}
