#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <cstdint>
#include <vector>

namespace Engine {

class FogUnit;
class Texture;

// Fog over a rectangle of the world, about its object. Units clear it, and what was cleared stays clear. The fog is a texture, white
// where it lies, that any renderer can show; a SpriteRenderer beside it does so by itself, in its own colour.
class FogTeam : public Component {
public:
    // With all three off it does no work.
    bool UpdatesUnits = false;          // units that are on clear their circles
    bool OutputsToTexture = false;      // the picture shows it
    bool UpdatesAutomatically = false;  // in each frame, after the world has moved and before it is drawn; else only UpdateNow does it
    void SetUpdating(bool isOn) { UpdatesUnits = OutputsToTexture = UpdatesAutomatically = isOn; }
    void UpdateNow();

    const Shared<Texture>& Picture() const { return _picture; }
    // More than half; also outside its rectangle.
    bool IsClear(Vector2 point) const;

    static void Install();

protected:
    void OnBuilt() override;

private:
    friend class FogUnit;
    static void UpdateAll();
    void Clear(Vector2 center, float radius);

    Vector2 _size{100, 100};
    float _texelsPerUnit = 1;
    float _softness = 0.3f;  // the share of a circle that is its edge
    int _width = 0, _height = 0;
    std::vector<std::uint8_t> _fog;  // 255: thick
    Shared<Texture> _picture;
    int _firstChanged = 0, _lastChanged = -1;  // rows that the picture doesn't show yet

    REFLECTED
};

// Clears a circle of fog wherever it is, while it is switched on.
class FogUnit : public Component {
public:
    float Radius() const { return _radius; }
    void SetRadius(float radius) { _radius = radius; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class FogTeam;
    void Paint();

    Ref<FogTeam> _team;
    float _radius = 5;
    // The circle that was cleared last: who stands still is painted once.
    Vector2 _paintedCenter;
    float _paintedRadius = -1;
    std::size_t _place = 0;

    REFLECTED
};

}
