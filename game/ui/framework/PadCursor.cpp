/*
 * Keeps one selected choice for the gamepad and moves it with the stick. Navigate drops hidden
 * choices and calls Move, which finds the earlier selection again, asks Neighbour for the next
 * index, passes on the highlight and reports a press. Without a gamepad or choices, Leave clears
 * the selection and returns to _first.
 */
#include "game/ui/framework/PadCursor.h"

#include "engine/ui/RectTransform.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/UiExtensions.h"

#include <algorithm>

namespace UI {

using ControllerSupport::GameInput;

void PadCursor::Leave() {
    Highlight::Show(std::exchange(_selected, {}), false);
    _index = _first;
}

// A short last row is reached from each column above it.
int PadCursor::Neighbour(const std::vector<Engine::Ref<Engine::Object>>& choices) const {
    Engine::Vector2 direction;
    if (!GameInput::Instance->TryGetNavigationDirection(direction)) return _index;
    // Needs at least one choice, which Move ensures. Row and Ring shrink to the count here, so all
    // choices form row 0.
    const int count = static_cast<int>(choices.size()), columns = std::min(_columns, count), row = _index / columns, last = count - 1;
    // Left from 0 among 5: (0 + 4) % 5 = 4.
    if (_columns == Ring && std::abs(direction.X) > 0.5f) return (_index + (direction.X > 0 ? 1 : last)) % count;
    if (_columns == Column && std::abs(direction.X) > 0.5f) {
        for (const int next : {_index + 1, _index - 1}) {
            if (next < 0 || next > last) continue;
            const Engine::Vector3 way =
                choices[static_cast<std::size_t>(next)]->Position() - choices[static_cast<std::size_t>(_index)]->Position();
            // The neighbour must lie on the stick's side and more beside than above or below: with
            // the stick fully right, (100, 20) counts and (20, 100) doesn't.
            if (way.X * direction.X > std::abs(way.Y)) return next;
        }
        return _index;
    }
    if (columns > 1 && std::abs(direction.X) > 0.5f)
        return std::clamp(_index + (direction.X > 0 ? 1 : -1), row * columns, std::min((row + 1) * columns - 1, last));
    if (direction.Y > 0.5f && row > 0) return _index - columns;
    // With 7 choices in 3 columns, down from 5 would be 8 and becomes 6.
    if (direction.Y < -0.5f && row < last / columns) return std::min(_index + columns, last);
    return _index;
}

bool PadCursor::Move(const std::vector<Engine::Ref<Engine::Object>>& choices, const Engine::Ref<Engine::ScrollView>& view) {
    if (!GameInput::Instance || !GameInput::IsUsingGamepad() || choices.empty()) {
        Leave();
        return false;
    }
    const int count = static_cast<int>(choices.size());
    const auto before = std::ranges::find(choices, _selected);
    // If the selected choice is gone, its index now holds the one that followed, or the last one
    // is taken.
    _index = before == choices.end() ? std::min(_index, count - 1) : static_cast<int>(before - choices.begin());
    // The press that opened the page may still be held.
    const int next = Neighbour(choices);
    // Without a selection the step is dropped, so the choice at _index is highlighted first.
    if (_selected) _index = next;
    if (const auto& chosen = choices[static_cast<std::size_t>(_index)]; chosen != _selected) {
        Highlight::Show(std::exchange(_selected, chosen), false);
        Highlight::Show(chosen, true, _selectedScale);
        if (view) ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToElement(view, chosen->Get<Engine::RectTransform>());
    }
    return GameInput::WasSubmitted();
}

}
