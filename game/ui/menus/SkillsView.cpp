/*
 * Shows the skill trees, one tab at a time, together with the inspector that tells about a single
 * skill. OnStarted grows the twigs and presses the first tab; a press shows the tree, drops the
 * selection and caches the entries among which the gamepad walk in OnFrame chooses. Selecting an
 * entry scrolls it into view and may inspect it, which goes through the entry and back to Inspect.
 * While enabled, the page listens for changed skill levels to renew the number of points.
 */
#include "game/ui/menus/SkillsView.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/input/GameInput.h"
#include "game/skills/Skill.h"
#include "game/ui/framework/PanelFitter.h"
#include "game/ui/framework/View.h"
#include "game/ui/menus/SkillsViewEntry.h"
#include "game/ui/menus/SkillsViewEntryConnection.h"
#include "game/ui/menus/SkillsViewInspector.h"
#include "game/util/InputExtensions.h"
#include "game/util/ScreenChecker.h"
#include "game/util/UiExtensions.h"

#include <algorithm>
#include <cmath>

REFLECT(UI::SkillsView, Engine::Component)
    FIELD(_buttonAndViewConnections)
    FIELD(_connectionTemplate)
    FIELD(_skillsViewInspector)
    FIELD(_skillPointsLabel)
    FIELD(_skillPointsBesideTree)
    FIELD(_skillPointsNames)
    FIELD(_panels)
    FIELD(_trees)
    FIELD(_book)
    FIELD(_onlyOneByOne)
    OPERATION(ButtonForSubMenuPressed)
END

namespace UI {

using ::Character::Player;
using ::ControllerSupport::GameInput;
using ::Core::Signals::OnPlayerSkillLevelChanged;
using ::Core::Signals::Signals;
using ::Util::ExtensionMethods::InputExtensions;

// --- the trees ---

void SkillsView::OnCreated() {
    Component::OnCreated();
    // Taken before anything recolours the label. UpdateSkillPointsLabel, which OnEnabled already
    // calls, gives these colours to both labels.
    _defaultSkillPointsLabelColor = _skillPointsLabel->Color();
    _defaultSkillPointsLabelOutlineColor = _skillPointsLabel->OutlineColor();
    _levelUpAction = GameInput::FindAction("Skills/Level Up");
    _levelDownAction = GameInput::FindAction("Skills/Level Down");
}

void SkillsView::OnStarted() {
    Component::OnStarted();
    for (const auto& tab : _buttonAndViewConnections) GrowTwigs(tab.view->Owner());
    if (_buttonAndViewConnections.empty()) return;
    ButtonForSubMenuPressed(_buttonAndViewConnections.front().button);
    if (GameInput::IsUsingGamepad()) SelectLeftmostEntry(false);
}

void SkillsView::GrowTwigs(Engine::Object& tree) const {
    // The entries must have their skills by now, which they get in their own OnCreated; no twig
    // leads to one without. A skill locked by two others of this tree gets two twigs, one from
    // each, and a locking skill that has no entry here gets none.
    const auto entries = tree.FindAllBelow<SkillsViewEntry>(true);
    for (const auto& entry : entries) {
        if (!entry->Skill()) continue;
        for (const auto& locking : entries) {
            if (std::ranges::find(entry->Skill()->LockingSkills(), locking->SkillID()) == entry->Skill()->LockingSkills().end()) continue;
            // The twig is placed by the anchored positions of both entries, so it has to share
            // their parent.
            const auto twig = Engine::Instantiate(_connectionTemplate, entry->Owner().Parent())->Get<SkillsViewEntryConnection>();
            twig->Owner().SetFirstSibling();
            twig->Setup(locking, entry);
        }
    }
}

void SkillsView::ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button) {
    // ShowTab has to come first, because CacheCurrentTabEntries finds the tab by its active view.
    ShowTab(_buttonAndViewConnections, button);
    if (_skillsViewInspector->IsOpen()) _skillsViewInspector->Close();
    SelectEntry(nullptr, false);
    CacheCurrentTabEntries();
}

void SkillsView::CacheCurrentTabEntries() {
    const auto shown = std::ranges::find_if(_buttonAndViewConnections, [](const auto& tab) { return tab.view->Owner().IsActive(); });
    _currentTabEntries.clear();
    _treeScrollRect = {};
    _currentTabIndex = shown == _buttonAndViewConnections.end() ? 0 : static_cast<int>(shown - _buttonAndViewConnections.begin());
    if (_buttonAndViewConnections.empty()) return;
    const Engine::Object& tree = _buttonAndViewConnections[static_cast<std::size_t>(_currentTabIndex)].view->Owner();
    _currentTabEntries = tree.FindAllBelow<SkillsViewEntry>();
    // Places without a skill are dropped, so the gamepad walk never stops on one.
    std::erase_if(_currentTabEntries, [](const auto& entry) { return !entry->Skill(); });
    _treeScrollRect = tree.FindBelow<Engine::ScrollView>(true);
    if (_treeScrollRect) _treeScrollRect->SetWheelSensitivity(0);
}

// --- the page ---

void SkillsView::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<OnPlayerSkillLevelChanged>().AddListener(Engine::Bind<&SkillsView::OnSkillLevelChanged>(this));
    ShowTreeOrBook();
    // Only opening the page draws attention to the points; a changed level renews them quietly.
    UpdateSkillPointsLabel(true);
    CacheCurrentTabEntries();
    if (GameInput::IsUsingGamepad()) SelectLeftmostEntry(false);
    if (const auto map = GameInput::FindMap("Skills")) map->Enable();
}

void SkillsView::OnDisabled() {
    Signals::Get<OnPlayerSkillLevelChanged>().RemoveListener(Engine::Bind<&SkillsView::OnSkillLevelChanged>(this));
    if (_skillsViewInspector) _skillsViewInspector->CloseImmediate();
    SelectEntry(nullptr, false);
    if (const auto map = GameInput::FindMap("Skills")) map->Disable();
    Component::OnDisabled();
}

void SkillsView::ShowTreeOrBook() {
    if (!_panels) return;
    // A pad walks from skill to skill and reads on the way: it needs both.
    const bool isOneByOne =
        ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait && !GameInput::IsUsingGamepad();
    // Every state but Closed counts as reading, not just Open, so the tree returns only once the
    // inspector is fully closed.
    const bool isReading = _skillsViewInspector->UiState() != UiState::Closed;
    const bool showsTrees = !isOneByOne || !isReading, showsBook = !isOneByOne || isReading;
    for (const auto& sign : _onlyOneByOne) sign->SetActive(isOneByOne);
    // This is asked each frame, so the panels are fitted only when one of them has to appear or
    // vanish.
    if (_trees->IsActive() == showsTrees && _book->IsActive() == showsBook) return;
    _trees->SetActive(showsTrees);
    _book->SetActive(showsBook);
    _panels->Fit();
}

void SkillsView::UpdateSkillPointsLabel(bool drawAttention) {
    const int points = Player::Current()->GetAvailableSkillPoints();
    for (const auto& name : _skillPointsNames)
        name->SetText(::Localization::LocalizationHelper::GetLocalizedString("Skills/SkillPoints", points));
    for (const auto& label : {_skillPointsLabel, _skillPointsBesideTree}) {
        if (!label) continue;
        // DrawAttention makes the label the target of its sequence. That has to stop before the
        // colours are set back, or it would go on painting over them.
        Engine::Tween::KillAll(label.Get(), true);
        label->SetText(std::to_string(points));
        label->SetColor(_defaultSkillPointsLabelColor);
        label->SetOutlineColor(_defaultSkillPointsLabelOutlineColor);
        if (points > 0 && drawAttention) DrawAttention(*label);
    }
}

void SkillsView::DrawAttention(Engine::UiText& label) const {
    static constexpr float Delay = 1.5f, Duration = 0.5f;
    static constexpr Engine::Color Yellow{1, 1, 0, 1};
    // After a delay of 1.5 seconds the shake, the yellow and the white outline run together for
    // 0.5, then both colours return in another 0.5, so all is over after 2.5 seconds.
    Engine::Sequence attention;
    attention.Append(Engine::ShakeAnchoredPosition(
        *label.Get<Engine::RectTransform>(), {.Duration = Duration, .Strength = {10, 0, 0}, .Vibrato = 20, .Randomness = 0}));
    attention.Join(Engine::ColorTo(label, Yellow, Duration));
    attention.Join(Engine::OutlineColorTo(label, Engine::Color::White, Duration));
    attention.Append(Engine::ColorTo(label, _defaultSkillPointsLabelColor, Duration));
    attention.Join(Engine::OutlineColorTo(label, _defaultSkillPointsLabelOutlineColor, Duration));
    attention.SetDelay(Delay).SetTarget(&label).SetLink(&label.Owner());
}

// This only answers; the closing itself happens in OnFrame, which also consumes the cancel.
bool SkillsView::ConsumeCloseButton() const { return _skillsViewInspector && _skillsViewInspector->IsOpen(); }

void SkillsView::Inspect(Engine::Ref<SkillsViewEntry> entry) { _skillsViewInspector->InspectSkill(entry); }

// --- keys and pads ---

void SkillsView::OnFrame() {
    // Comes before the test for input, so the layout follows a turned screen or a changed device
    // even while the page doesn't hear.
    ShowTreeOrBook();
    if (!GameInput::Hears(*this)) return;
    if (_skillsViewInspector->IsOpen() && GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return _skillsViewInspector->Close();
    }
    // Not bound to a gamepad, as the test for one comes later. If both actions are triggered in
    // one frame, levelling up wins.
    if (_skillsViewInspector->UiState() == UiState::Open) {
        if (InputExtensions::Triggered(_levelUpAction)) _skillsViewInspector->LevelUpSkill();
        else if (InputExtensions::Triggered(_levelDownAction)) _skillsViewInspector->LevelDownSkill();
    }
    if (!GameInput::IsUsingGamepad()) return;
    if (_selectedEntry && !_skillsViewInspector->IsOpen() && GameInput::WasSubmitted()) _selectedEntry->InspectSkill();
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) SwitchTab(-1);
    else if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) SwitchTab(1);
    Engine::Vector2 direction;
    if (GameInput::Instance->TryGetNavigationDirection(direction)) {
        // Whoever used his fingers until now begins at the edge.
        if (!_selectedEntry) SelectLeftmostEntry(true);
        else if (const auto entry = FindNearestInDirection(direction)) SelectEntry(entry, true);
    }
    const Engine::Vector2 scroll = GameInput::Instance->ScrollInput();
    // Only a sideways push beyond 0.1 scrolls. A full push in a frame of 0.02 seconds gives 1 *
    // 1000 * 0.02 = 20. Unscaled time keeps this working while the game's time stands still.
    if (_treeScrollRect && std::abs(scroll.X) > 0.1f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_treeScrollRect, scroll * (ScrollSpeed * Engine::Time::UnscaledDelta()));
}

void SkillsView::SwitchTab(int step) {
    const int count = static_cast<int>(_buttonAndViewConnections.size());
    if (count == 0) return;
    // With 3 tabs, -1 from tab 0 gives (0 - 1 + 3) % 3 = 2. The press also renews the cached
    // entries, from which the leftmost is then chosen.
    ButtonForSubMenuPressed(_buttonAndViewConnections[static_cast<std::size_t>((_currentTabIndex + step + count) % count)].button);
    SelectLeftmostEntry(true);
}

void SkillsView::SelectEntry(Engine::Ref<SkillsViewEntry> entry, bool autoInspect) {
    // The old entry loses its mark before the new one gets it, so two are never marked together.
    // Passing null just unselects.
    if (_selectedEntry) _selectedEntry->SetSelected(false);
    _selectedEntry = entry;
    if (!entry) return;
    entry->SetSelected(true);
    ScrollToEntry(*entry);
    if (autoInspect) entry->InspectSkill();
}

void SkillsView::SelectLeftmostEntry(bool autoInspect) {
    // An empty tree changes nothing. Of entries equally far left the first in the list wins.
    const auto leftmost = std::ranges::min_element(_currentTabEntries, {}, [](const auto& entry) { return entry->Owner().Position().X; });
    if (leftmost != _currentTabEntries.end()) SelectEntry(*leftmost, autoInspect);
}

void SkillsView::ScrollToEntry(const SkillsViewEntry& entry) {
    static constexpr float Margin = 50, Duration = 0.2f;
    const auto window = _treeScrollRect ? _treeScrollRect->Viewport() : Engine::Ref<Engine::RectTransform>();
    if (!window) return;
    const float x = window->Owner().PointToLocal(entry.Owner().Position()).X;
    const Engine::Rect room = window->LocalRect();
    // If the window reaches from -400 to 400, x is kept between -350 and 350. An entry at 500
    // gives 400 - 50 - 500 = -150, so the content moves left; one at -380 gives 30, to the right.
    const float shift = x < room.X + Margin ? room.X + Margin - x : x > room.Right() - Margin ? room.Right() - Margin - x : 0;
    if (std::abs(shift) < 1) return;
    Engine::RectTransform& content = *_treeScrollRect->Content();
    // Ends the move before, or two would pull at the content when someone walks on quickly. The
    // new one starts where the content stands now, which is also where x was measured.
    Engine::Tween::KillAll(&content);
    Engine::AnchoredMoveTo(content, content.AnchoredPosition() + Engine::Vector2{shift, 0}, Duration).SetEase(Engine::Ease::OutQuad);
}

Engine::Ref<SkillsViewEntry> SkillsView::FindNearestInDirection(Engine::Vector2 direction) const {
    static constexpr float SmallestStep = 20;
    Engine::Ref<SkillsViewEntry> nearest;
    if (!_selectedEntry) return nearest;
    float smallest = 0;
    for (const auto& entry : _currentTabEntries) {
        const Engine::Vector3 way = entry->Owner().Position() - _selectedEntry->Owner().Position();
        // One matching axis is enough, and the straight distance decides. For direction (1, 0) an
        // entry 30 to the right and 400 up counts, but at about 401 it loses to one 100 straight
        // to the right. With no match the result is empty and OnFrame keeps the selection.
        const bool isThere = (way.X > SmallestStep && direction.X > 0.5f) || (way.X < -SmallestStep && direction.X < -0.5f) ||
            (way.Y > SmallestStep && direction.Y > 0.5f) || (way.Y < -SmallestStep && direction.Y < -0.5f);
        const float distance = std::hypot(way.X, way.Y);
        if (entry == _selectedEntry || !isThere || (nearest && distance >= smallest)) continue;
        nearest = entry;
        smallest = distance;
    }
    return nearest;
}

}
