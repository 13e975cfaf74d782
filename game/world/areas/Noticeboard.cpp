/*
 * Supplies the texts of notices, decides whether they hang, and opens the view that shows a board.
 * A plain notice joins its own localized paragraphs and asks its condition. A challenge notice
 * holds just an id and looks the challenge up at each call, so its answers follow the challenge's
 * current state. Noticeboard passes its settings and entries on in the view data.
 */
#include "game/world/areas/Noticeboard.h"

#include "engine/object/Reflect.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Challenge.h"
#include "game/progression/ChallengeManager.h"
#include "game/progression/NoticeboardView.h"
#include "game/world/scripting/Condition.h"
#include "game/world/scripting/CustomAction.h"

REFLECT_ENUM(UI::Noticeboard::NoticeboardEntryButtonType, Gray, Red)
REFLECT(World::Noticeboards::NoticeboardData, Engine::AssetObject)
END
REFLECT(World::Noticeboards::NoticeboardNoticeData, World::Noticeboards::NoticeboardData)
    FIELD(_title)
    FIELD(_descriptions)
    FIELD(_actionButtonText)
    FIELD(_actionButtonType)
    FIELD(_condition)
    FIELD(_actions)
END
REFLECT(World::Noticeboards::NoticeboardChallengeData, World::Noticeboards::NoticeboardData)
    FIELD(ChallengeId)
END
REFLECT(World::Noticeboards::Noticeboard, Engine::AssetObject)
    FIELD(_noticesData)
    FIELD(_showTimer)
    FIELD(_markChallengesAsSeenOnOpen)
END

namespace World::Noticeboards {

std::string NoticeboardNoticeData::GetTitle() const { return _title.Get(); }

// The board's letters have no slanted form.
static std::string WithoutItalics(std::string text) {
    for (const std::string_view tag : {"<i>", "</i>"})
        for (std::size_t at = 0; at + tag.size() <= text.size();) {
            const bool isTag = std::equal(tag.begin(), tag.end(), text.begin() + static_cast<std::ptrdiff_t>(at),
                [](char wanted, char found) { return wanted == (found == 'I' ? 'i' : found); });
            // After an erasure the position stays, because the text behind the tag has moved up to
            // it and may begin with another tag.
            if (isTag) text.erase(at, tag.size());
            else ++at;
        }
    return text;
}

std::string NoticeboardNoticeData::GetDescription() const {
    std::string text;
    for (const Engine::LocalizedString& paragraph : _descriptions) {
        // Compares addresses, not texts, so two equal paragraphs still get a blank line between
        // them.
        if (&paragraph != &_descriptions.front()) text += "\n\n";
        text += WithoutItalics(paragraph.Get());
    }
    return text;
}

bool NoticeboardNoticeData::IsValid() const { return !_condition || _condition->IsConditionMet(); }

static Engine::Shared<::Challenges::Challenge> FindChallenge(int id) {
    const auto challenges = ::Challenges::ChallengeManager::Instance;
    // Null also while there is no manager; callers then give empty texts and count the notice as
    // not valid.
    return challenges ? challenges->GetChallenge(id) : nullptr;
}

std::string NoticeboardChallengeData::GetTitle() const {
    const auto challenge = FindChallenge(ChallengeId);
    return challenge ? challenge->GetTitle() : "";
}
std::string NoticeboardChallengeData::GetDescription() const {
    const auto challenge = FindChallenge(ChallengeId);
    return challenge ? challenge->GetDescription() : "";
}
bool NoticeboardChallengeData::IsValid() const {
    const auto challenge = FindChallenge(ChallengeId);
    return challenge && challenge->State != ::Challenges::ChallengeState::Inactive;
}

void Noticeboard::OpenNoticeboard() const {
    ::UI::Noticeboard::NoticeboardViewData data;
    data.showTimer = _showTimer;
    data.markChallengesAsSeenOnOpen = _markChallengesAsSeenOnOpen;
    // Entries go over unfiltered; IsValid isn't asked here.
    data.noticesData = _noticesData;
    ::UIManager::Current()->OpenView<::UI::Noticeboard::NoticeboardView>(&data);
}

}
