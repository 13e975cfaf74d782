#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/text/Localization.h"

#include <string>
#include <vector>

namespace UI::Noticeboard {
// The look of the button below a notice.
enum class NoticeboardEntryButtonType { Gray = 0, Red };
}
namespace World::Actions {
class CustomAction;
}
namespace World::ConditionalEvents {
class Condition;
}

namespace World::Noticeboards {

// Something that hangs on a noticeboard.
class NoticeboardData : public Engine::AssetObject {
public:
    virtual std::string GetTitle() const { return {}; }
    virtual std::string GetDescription() const { return {}; }
    // It hangs there now.
    virtual bool IsValid() const { return false; }

    REFLECTED
};

// News, and what can be done about them.
class NoticeboardNoticeData : public NoticeboardData {
public:
    std::string GetTitle() const override;
    std::string GetDescription() const override;
    bool IsValid() const override;

    const Engine::LocalizedString& ActionButtonText() const { return _actionButtonText; }
    ::UI::Noticeboard::NoticeboardEntryButtonType ActionButtonType() const { return _actionButtonType; }
    const Engine::Shared<::World::ConditionalEvents::Condition>& Condition() const { return _condition; }
    const std::vector<Engine::Shared<::World::Actions::CustomAction>>& Actions() const { return _actions; }

private:
    Engine::LocalizedString _title;
    std::vector<Engine::LocalizedString> _descriptions;  // a paragraph each
    Engine::LocalizedString _actionButtonText;
    ::UI::Noticeboard::NoticeboardEntryButtonType _actionButtonType{};
    Engine::Shared<::World::ConditionalEvents::Condition> _condition;
    std::vector<Engine::Shared<::World::Actions::CustomAction>> _actions;

    REFLECTED
};

// One of the player's challenges, with its reward.
class NoticeboardChallengeData : public NoticeboardData {
public:
    int ChallengeId = 0;

    std::string GetTitle() const override;
    std::string GetDescription() const override;
    bool IsValid() const override;

    REFLECTED
};

// A board of notices that the player reads.
class Noticeboard : public Engine::AssetObject {
public:
    void OpenNoticeboard() const;

private:
    std::vector<Engine::Asset<NoticeboardData>> _noticesData;  // as they hang
    bool _showTimer = false;                                   // until the next day's challenges
    bool _markChallengesAsSeenOnOpen = false;

    REFLECTED
};

}
