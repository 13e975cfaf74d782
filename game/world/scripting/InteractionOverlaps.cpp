/*
 * Gathers the trigger bounds of all active interactables and dialogue starters that offer
 * something right now, then tests them pair by pair and names those that overlap.
 */
#include "game/world/scripting/InteractionOverlaps.h"

#include "engine/object/Object.h"
#include "engine/object/Scene.h"
#include "engine/physics/Collider.h"
#include "game/dialogue/DialogueStarter.h"
#include "game/world/objects/Interactable.h"
#include "game/world/scripting/CharacterTrigger.h"

namespace World {

namespace {

struct Place {
    std::string Name;
    Engine::Rect Bounds;

    bool IsRound() const { return std::abs(Bounds.Width - Bounds.Height) < 0.01f; }
    // Bounds as wide as they are high count as a circle, and two circles need a closer look than
    // their boxes. With widths of 2 and centres at (0, 0) and (1.5, 1.5) the boxes overlap, but
    // the distance of about 2.12 exceeds the radii's sum of 2.
    bool Overlaps(const Place& other) const {
        if (!Bounds.Overlaps(other.Bounds)) return false;
        return !IsRound() || !other.IsRound() ||
            Engine::Vector2::Distance(Bounds.Center(), other.Bounds.Center()) < (Bounds.Width + other.Bounds.Width) / 2;
    }
};

template <class Component>
void AddPlaces(std::vector<Place>& places, bool (Component::*offersSomething)() const) {
    for (const auto& component : Engine::FindAll<Component>()) {
        if (!component->IsActiveAndEnabled() || !(component.Get()->*offersSomething)()) continue;
        const auto trigger = component->Trigger();
        // A component without a trigger, or a trigger without a collider, takes up no place.
        const auto collider = trigger ? trigger->template Get<Engine::Collider>() : nullptr;
        if (collider) places.push_back({component->Owner().Name(), collider->Bounds()});
    }
}

}

std::vector<std::string> FindInteractionOverlaps() {
    std::vector<Place> places;
    AddPlaces(places, &Interactable::HasSomethingToDo);
    AddPlaces(places, &DialogueStarter::HasSomethingToSay);
    std::vector<std::string> overlaps;
    // The inner loop starts behind i, so a pair is reported once and no place is compared with
    // itself.
    for (std::size_t i = 0; i < places.size(); ++i)
        for (std::size_t other = i + 1; other < places.size(); ++other)
            if (places[i].Overlaps(places[other])) overlaps.push_back(places[i].Name + " and " + places[other].Name);
    return overlaps;
}

}
