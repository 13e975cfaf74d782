/*
 * Shows a header, a message and one card per option, and answers with the index of the chosen
 * card. A click, a number key and the gamepad's cursor all end in the card's OnClick, which calls
 * back into OnEntrySelected; that clears the cards, hides the popup and answers. _entries is in
 * the order of the options, so a card's place in it is the answer.
 */
#include "game/ui/framework/MultiOptionPopup.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "game/core/CoroutineManager.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/UniformTextAutoSize.h"

REFLECT(UI::MultiOptionPopupEntry, Engine::Component)
    FIELD(_title)
    FIELD(_body)
    OPERATION(OnClick)
END
REFLECT(UI::MultiOptionPopup, ControllerSupport::PriorityComponent)
    FIELD(_header)
    FIELD(_text)
    FIELD(_entryTemplate)
    FIELD(_entriesParent)
    FIELD(_layoutGroup)
    FIELD(_frame)
    FIELD(_titleAutoSize)
    FIELD(_bodyAutoSize)
END

namespace UI {

using ControllerSupport::GameInput;

void MultiOptionPopupEntry::Setup(const MultiOptionPopupData& data, Engine::Callback<void(Engine::Ref<MultiOptionPopupEntry>)> callback) {
    _title->SetText(data.Title);
    _body->SetText(data.Body);
    _callback = std::move(callback);
}

void MultiOptionPopupEntry::OnClick() { _callback(this); }

void MultiOptionPopup::QueryInput(const std::string& header, const std::string& message, const std::vector<MultiOptionPopupData>& options,
    Engine::Callback<void(int)> callback) {
    // Without a card nobody could ever close it.
    if (options.empty()) return;
    // A question still open is dropped here: its cards go and its callback is never called.
    Reset();
    _header->SetText(header);
    _text->SetText(message);
    _callback = std::move(callback);
    for (const MultiOptionPopupData& option : options) {
        const auto entry = Engine::Instantiate(_entryTemplate, _entriesParent)->Get<MultiOptionPopupEntry>();
        _entries.push_back(entry);
        entry->Setup(option, {this, &MultiOptionPopup::OnEntrySelected});
        entry->Owner().SetActive(true);
        if (_titleAutoSize) _titleAutoSize->AddText(entry->Title());
        if (_bodyAutoSize) _bodyAutoSize->AddText(entry->Body());
    }
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(FitTextsRoutine());
    // Counted up before showing, so the first question is number 1 and 0 stays free for none.
    ++_query;
    Owner().SetActive(true);
    FitFrame();
}

// Many cards take as much of the screen as there is, before their letters shrink.
void MultiOptionPopup::FitFrame() {
    if (!_frame) return;
    Engine::Layout::RebuildNow(*_layoutGroup);
    // Kept from the first time only, because SetWidth below overwrites the frame's width and later
    // questions must start from the designed one.
    if (_designedWidth == 0) _designedWidth = _frame->Width();
    // With a frame of 800, a group of 700 and a popup of 1920, the margins are 100 and the room is
    // 1870. Cards that prefer 500 leave the frame at 800, 1000 makes it 1100, and 2000 would need
    // 2100 but is held at 1870.
    const float margins = _frame->Width() - _layoutGroup->Width(), room = Get<Engine::RectTransform>()->Width() - margins / 2;
    _frame->SetWidth(std::min(std::max(_designedWidth, _layoutGroup->PreferredSize(Engine::Axis::Horizontal) + margins), room));
}

// The cards' places settle over two frames.
Engine::Routine MultiOptionPopup::FitTextsRoutine() {
    for (int i = 0; i < 2; ++i) {
        co_await Engine::NextFrame();
        for (const auto& group : {_titleAutoSize, _bodyAutoSize})
            if (group) group->SetFontSizeToOptimum();
    }
}

void MultiOptionPopup::OnEntrySelected(Engine::Ref<MultiOptionPopupEntry> entry) {
    const auto place = std::find(_entries.begin(), _entries.end(), entry);
    // A card that no longer belongs to the present question gives no answer.
    if (place == _entries.end()) return;
    const int index = static_cast<int>(place - _entries.begin());
    // Index and callback are saved first because Reset empties both sources. The call comes last,
    // so that it may ask the next question without having it cleared or hidden.
    const auto callback = _callback;
    Reset();
    Owner().SetActive(false);
    callback(index);
}

void MultiOptionPopup::Reset() {
    _callback = {};
    _cursor.Leave();
    for (const auto& entry : _entries) {
        // A card may have been destroyed by other means; its reference is then empty and there is
        // nothing to take back.
        if (!entry) continue;
        if (_titleAutoSize) _titleAutoSize->RemoveText(entry->Title());
        if (_bodyAutoSize) _bodyAutoSize->RemoveText(entry->Body());
        entry->Owner().Destroy();
    }
    _entries.clear();
}

// With the same keys as an answer in a talk.
void MultiOptionPopup::ChooseByNumber() {
    for (std::size_t i = 0; i < _entries.size(); ++i) {
        // Actions count from 1 and cards from 0, so "Select Option 1" chooses the card at place 0.
        const auto action = GameInput::FindAction("Dialogue/Select Option " + std::to_string(i + 1));
        // Returning at once matters: the click empties _entries, over which this loop runs.
        if (action && action->WasPressed()) return _entries[i]->OnClick();
    }
}

void MultiOptionPopup::OnFrame() {
    if (!GameInput::Instance || !HasInput()) return;
    const auto chosen = _cursor.Navigate(_entries);
    if (!GameInput::IsUsingGamepad()) return ChooseByNumber();
    Engine::UiEvents::Select(nullptr);
    if (chosen) chosen->OnClick();
}

}
