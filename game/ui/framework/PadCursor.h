#pragma once
#include "engine/object/Object.h"

#include <limits>
#include <vector>

namespace Engine {
class ScrollView;
}

namespace UI {

// Where the gamepad stands among the choices of a page. That choice grows a little and is scrolled into view; hidden ones don't count, and
// whoever took one away stands on the next. Fingers have no place: with the pad in his hand again the player begins at the first choice.
//
//     PadCursor _cursor{PadCursor::Column};                                                     // a member
//
//     if (const auto offer = _cursor.Navigate(_offers, _scrollRect)) offer->Buy();              // in OnFrame, while the page has input
//     _cursor.Leave();                                                                          // in OnDisabled
class PadCursor {
public:
    // How many choices stand side by side: one of these, or the columns of a grid. Where the next one of a column stands beside it, the
    // stick goes there sideways, too. A ring is a row whose ends meet.
    static constexpr int Column = 1, Row = std::numeric_limits<int>::max(), Ring = Row - 1;
    explicit PadCursor(int columns, float selectedScale = 1.05f, int first = 0)
        : _columns(columns), _first(first), _index(first), _selectedScale(selectedScale) {}

    // Goes where the stick points, and answers the choice that he presses; mostly none.
    template <class Choice>
    Engine::Ref<Choice> Navigate(std::vector<Engine::Ref<Choice>> choices, const Engine::Ref<Engine::ScrollView>& view = {}) {
        std::erase_if(choices, [](const auto& choice) { return !choice || !ObjectOf(*choice).IsActiveInHierarchy(); });
        std::vector<Engine::Ref<Engine::Object>> objects;
        for (const auto& choice : choices) objects.push_back(&ObjectOf(*choice));
        return Move(objects, view) ? choices[static_cast<std::size_t>(_index)] : Engine::Ref<Choice>();
    }
    void Leave();

    // None while he uses his fingers.
    const Engine::Ref<Engine::Object>& Selected() const { return _selected; }
    // Among those that are shown; -1: none.
    int Index() const { return _selected ? _index : -1; }

private:
    static Engine::Object& ObjectOf(Engine::Object& object) { return object; }
    static Engine::Object& ObjectOf(const Engine::Component& component) { return component.Owner(); }
    bool Move(const std::vector<Engine::Ref<Engine::Object>>& choices, const Engine::Ref<Engine::ScrollView>& view);
    int Neighbour(const std::vector<Engine::Ref<Engine::Object>>& choices) const;

    int _columns, _first, _index;
    float _selectedScale;
    Engine::Ref<Engine::Object> _selected;
};

}
