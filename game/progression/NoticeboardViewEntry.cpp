/*
 * Fills one paper of the noticeboard from its data and carries out what a tap on it asks for.
 * Setup draws background and place from a seed and then lets UpdateUI write the paper; signals
 * about challenges and a change of language lead back to UpdateUI, which always writes the paper
 * afresh. The data is either a challenge or a notice, told apart by dynamic_cast at each question,
 * so no second copy of that choice can go stale. Button, popup and controller all end in
 * CustomAction.
 */
#include "game/progression/NoticeboardViewEntry.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/RandomStateScope.h"
#include "game/core/signals/WorldSignals.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Challenge.h"
#include "game/progression/ChallengeManager.h"
#include "game/progression/NoticePopup.h"
#include "game/progression/NoticeboardView.h"
#include "game/ui/framework/Highlight.h"
#include "game/world/areas/Noticeboard.h"
#include "game/world/objects/Reward.h"
#include "game/world/scripting/CustomAction.h"

REFLECT(UI::Noticeboard::NoticeboardViewEntry, Engine::Component)
    FIELD(_backgrounds)
    FIELD(_background)
    FIELD(_simpleTaskRoot)
    FIELD(_headerAndBodyLabel)
    FIELD(_rewards)
    FIELD(_complexTaskRoot)
    FIELD(_headerLabel)
    FIELD(_buttonTypes)
    FIELD(_customButton)
    FIELD(_customButtonLabel)
    FIELD(_claimedIcon)
    FIELD(_anchorSize)
    FIELD(_controllerSubmitIcon)
    FIELD(_controllerReadIcon)
    OPERATION(Read)
    OPERATION(CustomAction)
END

namespace UI::Noticeboard {

using ::Challenges::ChallengeState;
using ::ControllerSupport::ControllerSelectableState;
using ::ControllerSupport::ControllerSelectableStateExtensions;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::World::RewardType;
using ::World::Noticeboards::NoticeboardChallengeData;
using ::World::Noticeboards::NoticeboardNoticeData;

// --- what hangs here ---

void NoticeboardViewEntry::OnEnabled() {
    // The signals come for any challenge, not just the one on this paper, and UpdateUI simply
    // reads its own state again. Each listener added here needs its counterpart in OnDisabled, or
    // a disabled entry would still be called and a second enabling would add it twice.
    Component::OnEnabled();
    Signals::Get<::Core::Signals::OnChallengeStateChanged>().AddListener(
        Engine::Bind<&NoticeboardViewEntry::OnChallengeStateChanged>(this));
    Signals::Get<::Core::Signals::OnChallengeRewardsChanged>().AddListener(
        Engine::Bind<&NoticeboardViewEntry::OnChallengeRewardsChanged>(this));
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&NoticeboardViewEntry::UpdateUI>(this));
}
void NoticeboardViewEntry::OnDisabled() {
    Signals::Get<::Core::Signals::OnChallengeStateChanged>().RemoveListener(
        Engine::Bind<&NoticeboardViewEntry::OnChallengeStateChanged>(this));
    Signals::Get<::Core::Signals::OnChallengeRewardsChanged>().RemoveListener(
        Engine::Bind<&NoticeboardViewEntry::OnChallengeRewardsChanged>(this));
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&NoticeboardViewEntry::UpdateUI>(this));
    Component::OnDisabled();
}

// The same seed gives the same paper in the same place, so hanging the board up again doesn't
// shuffle it. That rests on the order of the draws: background, then x, then y. Another draw in
// between, or an empty list of backgrounds, which leaves one out, changes the place too.
void NoticeboardViewEntry::Setup(Engine::Asset<::World::Noticeboards::NoticeboardData> data, int seed) {
    _noticeboardData = std::move(data);
    {
        ::Util::RandomStateScope scope(seed);
        if (!_backgrounds.empty())
            _background->SetPicture(
                _backgrounds[static_cast<std::size_t>(Engine::Random::Range(0, static_cast<int>(_backgrounds.size())))]);
        // The middle keeps half a paper's size away from each edge, so the whole paper stays on
        // the board. With a size of 0.2 by 0.3, x lies between 0.1 and 0.9 and y between 0.15 and
        // 0.85; at x = 0.1 the anchors run from 0 to 0.2. A size of 1 leaves only the centre. More
        // than 1 would turn the range round.
        const Engine::Vector2 half = _anchorSize * 0.5f;
        const float x = Engine::Random::Range(half.X, 1 - half.X);
        const Engine::Vector2 middle{x, Engine::Random::Range(half.Y, 1 - half.Y)};
        const auto rectangle = Owner().Get<Engine::RectTransform>();
        rectangle->SetAnchors(middle - half, middle + half);
        // The anchors alone give the place; an offset left from before would push the paper away
        // from it.
        rectangle->SetAnchoredPosition({});
    }
    UpdateUI();
}

// Null for a challenge or where no data is set, as dynamic_cast passes a null pointer through.
const NoticeboardNoticeData* NoticeboardViewEntry::Notice() const {
    return dynamic_cast<const NoticeboardNoticeData*>(_noticeboardData.Pointer().get());
}
// Null if the paper isn't a challenge, if there is no manager or if the manager finds none with
// this id. Callers take all three as a paper without a challenge.
Engine::Shared<::Challenges::Challenge> NoticeboardViewEntry::Challenge() const {
    const auto* paper = dynamic_cast<const NoticeboardChallengeData*>(_noticeboardData.Pointer().get());
    const auto challenges = ::Challenges::ChallengeManager::Instance;
    return paper && challenges ? challenges->GetChallenge(paper->ChallengeId) : nullptr;
}

// --- what is written on it ---

static std::string RewardText(const ::World::Reward& reward) {
    // An empty text means that the reward isn't shown, and RewardLines leaves it out. None and
    // values outside the list raise an error, so a new type of reward needs a case here before it
    // can stand on a paper.
    switch (reward.Type()) {
        case RewardType::PrimaryCurrency: return LocalizationHelper::GetLocalizedString("Redeem/Gold", reward.Amount());
        case RewardType::Item: return LocalizationHelper::GetLocalizedString("Challenges/Reward/AnItem");
        case RewardType::PremiumCurrency: return LocalizationHelper::GetLocalizedString("Redeem/Shards", reward.Amount());
        case RewardType::BloodStone: return LocalizationHelper::GetLocalizedString("Redeem/Bloodstones", reward.Amount());
        case RewardType::Essence: return LocalizationHelper::GetLocalizedString("Redeem/Essence", reward.Amount());
        case RewardType::YarnBool:
        case RewardType::YarnFloat:
        case RewardType::YarnString:
        case RewardType::Health:
        case RewardType::SkillPoint: return {};
        case RewardType::None: break;
    }
    throw Engine::OutOfRangeError("rewardType", static_cast<int>(reward.Type()));
}

// Money shows itself, all else is written on a paper.
static const char* SignOf(RewardType type) {
    switch (type) {
        case RewardType::PrimaryCurrency: return "Gold";
        case RewardType::PremiumCurrency: return "Shards";
        case RewardType::BloodStone: return "BloodStone";
        case RewardType::Essence: return "Essence";
        default: return "BulletPointNoticeboard";
    }
}

// Only the opening goes through Format, where {0} becomes the name of the sprite; the translated
// text is appended as it is, so braces in it do no harm. Line breaks stand between lines only: two
// rewards give one break, none give an empty string.
std::string NoticeboardViewEntry::RewardLines(const char* before, const char* behind) const {
    const auto challenge = Challenge();
    std::string lines;
    if (!challenge) return lines;
    for (const ::World::Reward& reward : challenge->GetRewards())
        if (const std::string text = RewardText(reward); !text.empty())
            lines += (lines.empty() ? "" : "\n") + Engine::Format(before, SignOf(reward.Type())) + text + behind;
    return lines;
}

// UpdateUI and Read both ask here, so the button on the paper and the one in the popup agree. A
// completed challenge comes first; in any other state it has nothing to claim. An empty caption
// stands for no offer, so a notice with actions but without a caption shows no button either.
NoticeboardViewEntry::Offer NoticeboardViewEntry::CurrentOffer() const {
    if (const auto challenge = Challenge(); challenge && challenge->State == ChallengeState::Completed)
        return {LocalizationHelper::GetLocalizedString("Challenges/Claim"), NoticeboardEntryButtonType::Red};
    if (const auto* notice = Notice(); notice && !notice->Actions().empty())
        return {notice->ActionButtonText().Get(), notice->ActionButtonType()};
    return {};
}

void NoticeboardViewEntry::UpdateUI() {
    if (!_noticeboardData) return;
    if (!_noticeboardData->IsValid()) return Owner().SetActive(false);
    const std::string title = "<b><uppercase>" + _noticeboardData->GetTitle() + "</uppercase></b>";
    const std::string all = title + "<line-height=120%>\n</line-height><font=\"Merriweather-Regular SDF\"><size=85%>" +
        _noticeboardData->GetDescription() + "</size></font>";
    // Title and description are measured together, without the rewards, which have a label of
    // their own. The small margin forgives rounding: in a room of 200 a text of 200.0005 still
    // fits, one of 200.01 doesn't and leaves only the title.
    const float room = _headerAndBodyLabel->Owner().Get<Engine::RectTransform>()->Height();
    const bool fits = _headerAndBodyLabel->PreferredHeight(all) <= room + 0.001f;
    _simpleTaskRoot->SetActive(fits);
    _complexTaskRoot->SetActive(!fits);
    if (fits) {
        _headerAndBodyLabel->SetText(all);
        _rewards->SetText(RewardLines("<sprite=\"{0}\" index=0><voffset=0.1e><size=70%><cspace=-0.15e> ", "</cspace></size></voffset>"));
    } else _headerLabel->SetText(title);

    const Offer offer = CurrentOffer();
    // Whether this button is active is also what TryCustomAction goes by.
    _customButton->Owner().SetActive(!offer.Caption.empty());
    _customButtonLabel->SetText(offer.Caption);
    // The picture is set for a hidden button too, with the look of value 0. The list therefore
    // needs a sprite for each look, since at() raises an error beyond its end.
    if (const auto face = Engine::RefCast<Engine::Image>(_customButton->TargetGraphic()))
        face->SetPicture(_buttonTypes.at(static_cast<std::size_t>(offer.Look)));
    const auto challenge = Challenge();
    _claimedIcon->Owner().SetActive(challenge && challenge->State == ChallengeState::Claimed);
}

// --- what can be done about it ---

void NoticeboardViewEntry::Read() {
    // Each text is an entry of its own for the popup, the rewards following the paper. Needs data
    // from Setup, which is used here without a check for null.
    std::vector<std::string> texts = {"<b><uppercase>" + _noticeboardData->GetTitle() +
        "</uppercase></b>\n\n<font=\"Merriweather-Italic SDF\"><size=80%>" + _noticeboardData->GetDescription() + "</size></font>"};
    std::string rewards = RewardLines(
        "<align=\"left\"><space=5e><size=120%><sprite=\"{0}\" index=0><voffset=0.1e>"
        "<size=90%> <b><uppercase>",
        "</uppercase></b></size></voffset></size>");
    if (!rewards.empty()) texts.push_back(std::move(rewards));
    const Offer offer = CurrentOffer();
    if (offer.Caption.empty()) NoticePopup::Open(texts);
    else NoticePopup::Open(texts, {this, &NoticeboardViewEntry::CustomAction}, offer.Look, offer.Caption);
}

void NoticeboardViewEntry::TryCustomAction() {
    if (_customButton->Owner().IsActive()) CustomAction();
}

// Challenges go first, as in CurrentOffer, and never reach the actions of a notice. The state
// isn't asked here: callers come this way through an offer.
void NoticeboardViewEntry::CustomAction() {
    if (const auto challenge = Challenge()) return challenge->Claim(false);
    // An action may take this paper away, or the whole board.
    const auto paper = _noticeboardData;
    // This pointer leads into the data that the copy above holds. LoadEntries may give this entry
    // another paper during the loop, and the remaining actions still come from the old one.
    const auto* notice = Notice();
    if (!notice) return;
    for (const auto& action : notice->Actions()) {
        if (!action) continue;
        action->Invoke();
        // The board is looked up again after each action, because the action may have closed it.
        // An open one is hung up anew at once, before the next action runs.
        if (const auto interface = ::UIManager::Current())
            if (const auto board = interface->AccessView<NoticeboardView>(); board && board->IsOpen()) board->LoadEntries();
    }
}

void NoticeboardViewEntry::SetSelectableState(ControllerSelectableState state, bool instant) {
    const bool isSelected = ControllerSelectableStateExtensions::HasAnyFlag(state, ControllerSelectableState::Selected);
    if (instant) Highlight::ShowAtOnce(&Owner(), isSelected);
    else Highlight::Show(&Owner(), isSelected);
    _controllerSubmitIcon->SetActive(isSelected);
    _controllerReadIcon->SetActive(isSelected);
}

}
