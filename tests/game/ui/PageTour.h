#pragma once
#include "tests/game/PlayerByHimself.h"

namespace Character {
class Player;
}
class UIManager;

// Opens every page and popup of a world in which somebody has come some way, one after the other.
class PageTour : public PlayerByHimself {
protected:
    explicit PageTour(Engine::Display display = Engine::Display::None);

    // Gets the name of what is open, and the object below which it stands.
    using Look = std::function<void(const std::string& page, const Engine::Ref<Engine::Object>& root)>;
    void VisitPages(const Look& look);
    void VisitPopups(const Look& look);

    // For whoever does more there than look: each can be opened again and again.
    struct Stop {
        std::string Name;
        Engine::Ref<Engine::Object> Root;
        std::function<void()> Open;
    };
    std::vector<Stop> Pages();
    std::vector<Stop> Popups();
    void ClosePages();
    // Against anybody, until it is his turn.
    void BeginFight();

    // Whether a tap does something there, and who hears one at this place.
    static bool Answers(const Engine::Object& object);
    static const Engine::Object* WhoAnswersAt(Engine::Vector2 point);

    static ::UIManager& Interface();
    static ::Character::Player& Self();
    // Below the interface's scaled part: Part("Safe/HUD").
    static Engine::Ref<Engine::Object> Part(std::string_view path);

private:
    void VisitPartsOf(const Stop& page, const Look& look);
};
