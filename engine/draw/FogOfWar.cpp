/*
 * Keeps a grid of fog, one byte for each texel, that units wear holes into. UpdateAll gathers the
 * teams of the enabled units and calls UpdateNow on them; there a unit whose circle has changed
 * goes through Paint to Clear, which lowers the bytes and widens the range of changed rows. Only
 * that range is sent to the texture afterwards. Units enter the shared list when they are enabled
 * and leave it when they are disabled.
 */
#include "engine/draw/FogOfWar.h"

#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Loop.h"
#include "engine/object/Reflect.h"

#include <algorithm>
#include <cmath>

REFLECT(Engine::FogTeam, Engine::Component)
    FIELD(UpdatesUnits)
    FIELD(OutputsToTexture)
    FIELD(UpdatesAutomatically)
    FIELD(_size)
    FIELD(_texelsPerUnit)
    FIELD(_softness)
END
REFLECT(Engine::FogUnit, Engine::Component)
    FIELD(_team)
    FIELD(_radius)
END

namespace Engine {

static std::vector<FogUnit*> units;  // those that are on

// --- the fog ---

void FogTeam::OnBuilt() {
    // Sizes are rounded to whole texels, at least one each way. The sprite's scale comes from the
    // rounded width, so that the picture still spans _size.X.
    Component::OnBuilt();
    _width = std::max(1, static_cast<int>(std::lround(_size.X * _texelsPerUnit)));
    _height = std::max(1, static_cast<int>(std::lround(_size.Y * _texelsPerUnit)));
    _fog.assign(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height), 255);
    _picture = MakeShared<Texture>(_width, _height, TextureKind::Mask);
    _picture->SetRows(0, _height, _fog.data());
    if (const auto renderer = Get<SpriteRenderer>())
        renderer->SetPicture(
            std::make_shared<Sprite>(_picture.Pointer(), Rect(0, 0, static_cast<float>(_width), static_cast<float>(_height)),
                Vector2(0.5f, 0.5f), static_cast<float>(_width) / _size.X));
}

// Teams are found through their units, so one without an enabled unit isn't updated here.
void FogTeam::UpdateAll() {
    // Few games have more than one.
    std::vector<Ref<FogTeam>> teams;
    for (const FogUnit* unit : units)
        if (unit->_team && unit->_team->UpdatesAutomatically && std::find(teams.begin(), teams.end(), unit->_team) == teams.end())
            teams.push_back(unit->_team);
    for (const auto& team : teams) team->UpdateNow();
}

void FogTeam::UpdateNow() {
    if (UpdatesUnits)
        for (FogUnit* unit : units)
            if (unit->_team == this) unit->Paint();
    if (!OutputsToTexture || _lastChanged < _firstChanged) return;
    _picture->SetRows(
        _firstChanged, _lastChanged - _firstChanged + 1, &_fog[static_cast<std::size_t>(_firstChanged) * static_cast<std::size_t>(_width)]);
    _firstChanged = _height;
    _lastChanged = -1;
}

// With a radius of 5, a softness of 0.3 and one texel to a unit, the edge is 1.5 texels wide: no
// fog is left up to 3.5 from the middle, at most 204 of 255 at 4.7, and from 5 on it stays as it
// was.
void FogTeam::Clear(Vector2 center, float radius) {
    const Vector2 corner = Vector2(Owner().Position()) - _size * 0.5f;
    const Vector2 middle = (center - corner) * _texelsPerUnit;
    // The lower limit prevents a division by zero when the softness or the radius is 0.
    const float outer = radius * _texelsPerUnit, edge = std::max(outer * _softness, 1e-3f);
    const int left = std::max(0, static_cast<int>(std::floor(middle.X - outer)));
    const int right = std::min(_width - 1, static_cast<int>(std::ceil(middle.X + outer)));
    const int bottom = std::max(0, static_cast<int>(std::floor(middle.Y - outer)));
    const int top = std::min(_height - 1, static_cast<int>(std::ceil(middle.Y + outer)));
    if (left > right || bottom > top) return;
    for (int y = bottom; y <= top; ++y)
        for (int x = left; x <= right; ++x) {
            const Vector2 texel(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            const float thickness = std::clamp((Vector2::Distance(texel, middle) - (outer - edge)) / edge, 0.0f, 1.0f);
            std::uint8_t& fog = _fog[static_cast<std::size_t>(y) * static_cast<std::size_t>(_width) + static_cast<std::size_t>(x)];
            fog = std::min(fog, static_cast<std::uint8_t>(std::lround(thickness * 255)));
        }
    // A negative _lastChanged marks an empty range. _firstChanged can't be compared then: it
    // starts as 0 and would pull in all rows from there.
    _firstChanged = _lastChanged < 0 ? bottom : std::min(_firstChanged, bottom);
    _lastChanged = std::max(_lastChanged, top);
}

bool FogTeam::IsClear(Vector2 point) const {
    const Vector2 texel = (point - Vector2(Owner().Position()) + _size * 0.5f) * _texelsPerUnit;
    const int x = static_cast<int>(std::floor(texel.X)), y = static_cast<int>(std::floor(texel.Y));
    if (x < 0 || y < 0 || x >= _width || y >= _height) return true;
    return _fog[static_cast<std::size_t>(y) * static_cast<std::size_t>(_width) + static_cast<std::size_t>(x)] < 128;
}

void FogTeam::Install() { Loop::AddStep(Phase::Culling, &UpdateAll); }

// --- who clears it ---

void FogUnit::OnEnabled() {
    Component::OnEnabled();
    if (!_team) _team = Owner().FindAbove<FogTeam>();
    // No real radius equals -1, so the first Paint after enabling does its work.
    _paintedRadius = -1;
    _place = units.size();
    units.push_back(this);
}

void FogUnit::OnDisabled() {
    // Somebody may be on for less than a frame.
    if (_team && _team->UpdatesUnits && _paintedRadius < 0) Paint();
    // The last unit fills the gap and learns its new place. This needs no search, but changes the
    // order of the list.
    units[_place] = units.back();
    units[_place]->_place = _place;
    units.pop_back();
    Component::OnDisabled();
}

void FogUnit::Paint() {
    const Vector2 center = Owner().Position();
    if (center == _paintedCenter && _radius == _paintedRadius) return;
    _team->Clear(center, _radius);
    _paintedCenter = center;
    _paintedRadius = _radius;
}

}
