/*
 * Emits, moves and paints short-lived particles. Systems that are switched on stand in one shared
 * list, which MoveAll walks in the culling phase: each playing one takes a Step, which moves the
 * old particles and then emits new ones, and refreshes its bounds. Emitting is tracked apart from
 * the state, so a system that has stopped emitting plays on until its last particle is gone.
 * Positions are local or in world space depending on _movesWithObject, and Emit, UpdateBounds and
 * Paint have to agree on that.
 */
#include "engine/draw/ParticleSystem.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Loop.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT_ENUM(Engine::ParticleShape, Point, Circle, Box)
REFLECT(Engine::ParticleBurst)
    FIELD(Time)
    FIELD(Count)
END
REFLECT(Engine::ParticleSystem, Engine::Renderer)
    FIELD(_sprites)
    FIELD(_duration)
    FIELD(_loops)
    FIELD(_emissionRate)
    FIELD(_bursts)
    FIELD(_maxParticles)
    FIELD(_lifetime)
    FIELD(_speed)
    FIELD_AS(_particleSize, "_size")
    FIELD(_angle)
    FIELD(_spin)
    FIELD(_shape)
    FIELD(_shapeSize)
    FIELD(_direction)
    FIELD(_spread)
    FIELD(_gravity)
    FIELD(_drag)
    FIELD(_startColor)
    FIELD(_endColor)
    FIELD(_fadeIn)
    FIELD(_fadeOut)
    FIELD(_endSize)
    FIELD(_glow)
    FIELD(_movesWithObject)
    FIELD(_playsOnAwake)
    FIELD(_isPrewarmed)
    FIELD(_source)
    OPERATION(Play)
    OPERATION(Pause)
    OPERATION(StopEmitting)
    OPERATION(Emit)
END

namespace Engine {

namespace {

std::vector<ParticleSystem*> systems;  // those switched on

// Particles are for the eye only: the game's own random numbers must not notice them.
RandomGenerator generator(7);

// Equal ends take no random number, so a fixed value leaves the sequence where it was.
float Within(Vector2 range) { return range.X == range.Y ? range.X : generator.Range(range.X, range.Y); }

Vector2 Direction(float degrees) {
    const float angle = degrees * RadiansPerDegree;
    return {std::cos(angle), std::sin(angle)};
}

const Sprite& SoftDot() {
    static const Sprite dot = [] {
        constexpr int Size = 32;
        Picture picture(Size, Size);
        for (int y = 0; y < Size; ++y)
            for (int x = 0; x < Size; ++x) {
                // Distance of the texel's middle from the picture's middle, in radii. The corner
                // texel gets about 1.37, which the clamp below turns into no light.
                const float distance = Vector2{x + 0.5f - Size / 2.0f, y + 0.5f - Size / 2.0f}.Length() / (Size / 2.0f);
                const float light = std::clamp(1 - distance, 0.0f, 1.0f);
                std::uint8_t* texel = picture.At(x, y);
                texel[0] = texel[1] = texel[2] = 255;
                // A smooth curve instead of a straight slope: light 0.5 gives alpha 127, and both
                // ends run out flat.
                texel[3] = static_cast<std::uint8_t>(255 * light * light * (3 - 2 * light));
            }
        return Sprite(std::make_shared<Texture>(std::move(picture)), {0, 0, Size, Size}, {0.5f, 0.5f}, Size);
    }();
    return dot;
}

}

// --- control ---

std::vector<Ref<ParticleSystem>> ParticleSystem::ActiveBelow(const Object& object) { return object.FindAllBelow<ParticleSystem>(); }

void ParticleSystem::ForEach(bool withChildren, void (ParticleSystem::*action)()) {
    (this->*action)();
    if (!withChildren) return;
    // Skipping this system keeps the action from running on it twice, should the search return it
    // too.
    for (const auto& system : Owner().FindAllBelow<ParticleSystem>(true))
        if (system != this) (system.Get()->*action)();
}

void ParticleSystem::Play(bool withChildren) { ForEach(withChildren, &ParticleSystem::PlayAlone); }
void ParticleSystem::Pause(bool withChildren) { ForEach(withChildren, &ParticleSystem::PauseAlone); }
void ParticleSystem::StopEmitting(bool withChildren) { ForEach(withChildren, &ParticleSystem::StopAlone); }
void ParticleSystem::Clear(bool withChildren) { ForEach(withChildren, &ParticleSystem::ClearAlone); }

void ParticleSystem::PlayAlone() {
    // Resuming leaves the clock and the particles as they were, and doesn't turn emission back on
    // if it was stopped before.
    if (_state == State::Paused) {
        _state = State::Playing;
        return;
    }
    if (IsEmitting()) return;
    _state = State::Playing;
    _isEmitting = true;
    _time = _due = 0;
    if (!_isPrewarmed || !_loops) return;
    constexpr float StepLength = 0.05f;
    // Runs through one whole duration at once, so a looping effect appears already filled. A
    // duration of 5 takes about 100 steps.
    for (float passed = 0; passed < _duration; passed += StepLength) Step(StepLength);
}

void ParticleSystem::PauseAlone() {
    if (_state == State::Playing) _state = State::Paused;
}

void ParticleSystem::StopAlone() {
    _isEmitting = false;
    // With particles left the state stays, and Step sets it to stopped after the last one.
    if (_particles.empty()) _state = State::Stopped;
}

void ParticleSystem::ClearAlone() {
    _isEmitting = false;
    _state = State::Stopped;
    _particles.clear();
    // MoveAll passes over a stopped system, so the old bounds would otherwise remain.
    UpdateBounds();
}

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    systems.push_back(this);
    // Only the first switching on starts the effect. Later ones let it go on where it rested,
    // until OnDeactivating clears the flag.
    if (std::exchange(_isAwake, true) || !_playsOnAwake) return;
    PlayAlone();
}

void ParticleSystem::OnDisabled() {
    std::erase(systems, this);
    Renderer::OnDisabled();
}

void ParticleSystem::OnDeactivating() {
    if (Owner().IsActiveInHierarchy()) return;  // switched off alone, it only rests
    _isAwake = false;
    ClearAlone();
}

// --- movement ---

Vector2 ParticleSystem::StartPoint() const {
    if (_source && _source->Picture()) {
        const Vector2 point = _source->Picture()->RandomPoint(generator);
        // From the source's space through the world into this object's, because Emit expects a
        // local point whichever way it was chosen.
        return Owner().PointToLocal(_source->Owner().PointToWorld({_source->FlipX() ? -point.X : point.X, point.Y}));
    }
    switch (_shape) {
        // Halved because the unit circle is two wide, which makes _shapeSize the full width and
        // height, as for the box.
        case ParticleShape::Circle: return generator.InsideUnitCircle() * _shapeSize * 0.5f;
        case ParticleShape::Box: {
            const float x = generator.Range(-0.5f, 0.5f);
            return {x * _shapeSize.X, generator.Range(-0.5f, 0.5f) * _shapeSize.Y};
        }
        default: return {};
    }
}

void ParticleSystem::Emit(int count) {
    if (_state == State::Stopped) _state = State::Playing;
    // With 95 alive and room for 100, a call for 20 makes 5. Without room the count is zero or
    // less and the loop doesn't run.
    count = std::min(count, _maxParticles - LiveCount());
    for (int i = 0; i < count; ++i) {
        Particle particle;
        float scale = 1;
        particle.Position = StartPoint();
        // The spread is the full angle: direction 90 and spread 30 give 75 to 105 degrees.
        particle.Velocity = Direction(_direction + generator.Range(-0.5f, 0.5f) * _spread) * Within(_speed);
        // From here on such a particle no longer follows the object, so the object's place, turn
        // and scale are worked in once, at birth.
        if (!_movesWithObject) {
            particle.Position = Owner().PointToWorld(particle.Position);
            particle.Velocity = Owner().LocalToWorld().Direction(particle.Velocity);
            scale = std::abs(Owner().WorldScale().Y);
        }
        particle.Angle = Within(_angle);
        particle.Spin = Within(_spin);
        particle.Size = Within(_particleSize) * scale;
        // Paint divides by the lifetime, so it must not be zero.
        particle.Lifetime = std::max(Within(_lifetime), 1e-3f);
        particle.StartColor = _startColor;
        if (_sprites.size() > 1) particle.Picture = generator.Range(0, static_cast<int>(_sprites.size()));
        _particles.push_back(particle);
    }
}

void ParticleSystem::EmitDue(float seconds) {
    const float before = _time;
    _time += seconds;
    for (const ParticleBurst& burst : _bursts)
        if (burst.Time >= before && burst.Time < _time) Emit(burst.Count);
    // Fractions are carried over: at 30 a second, a step of 0.05 makes 1.5 due, so one is emitted
    // now and two in the next step.
    _due += _emissionRate * seconds;
    const float whole = std::floor(_due);
    _due -= whole;
    Emit(static_cast<int>(whole));
    if (_time < _duration) return;
    if (_loops) _time = 0;
    else _isEmitting = false;
}

void ParticleSystem::Move(float seconds) {
    // Drag is the share of speed lost in a second, whatever the step length: 0.75 keeps a quarter
    // after one second and half after half a second.
    const float kept = std::pow(std::clamp(1 - _drag, 0.0f, 1.0f), seconds);
    for (Particle& particle : _particles) {
        particle.Age += seconds;
        particle.Velocity = (particle.Velocity + _gravity * seconds) * kept;
        particle.Position += particle.Velocity * seconds;
        particle.Angle += particle.Spin * seconds;
    }
    std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
}

void ParticleSystem::Step(float seconds) {
    // Moving comes first, so new particles are first shown at their starting point with age zero.
    Move(seconds);
    if (_isEmitting) EmitDue(seconds);
    if (!_isEmitting && _particles.empty()) _state = State::Stopped;
}

void ParticleSystem::UpdateBounds() {
    BoundsChanged();
    _bounds = {};
    if (_particles.empty()) return;
    Vector2 low = _particles[0].Position, high = low;
    float margin = 0;
    for (const Particle& particle : _particles) {
        low = {std::min(low.X, particle.Position.X), std::min(low.Y, particle.Position.Y)};
        high = {std::max(high.X, particle.Position.X), std::max(high.Y, particle.Position.Y)};
        margin = std::max(margin, particle.Size);
    }
    // The full size on each side covers a particle at any angle, as its corners lie at most 0.71
    // sizes from its middle. Growth is included: size 2 with _endSize 1.5 gives 3.
    margin *= std::max(_endSize, 1.0f);
    _bounds = {low.X - margin, low.Y - margin, high.X - low.X + 2 * margin, high.Y - low.Y + 2 * margin};
    if (_movesWithObject) _bounds = ToWorld(Owner(), _bounds);
}

void ParticleSystem::MoveAll() {
    for (ParticleSystem* system : systems) {
        if (!system->IsPlaying()) continue;
        system->Step(Time::Delta());
        system->UpdateBounds();
    }
}

void ParticleSystem::Install() {
    generator.Seed(7);
    Loop::AddStep(Phase::Culling, &MoveAll);
}

// --- drawing ---

void ParticleSystem::Paint(DrawList& list, const Engine::Color& color) const {
    if (_movesWithObject) list.SetTransform(Owner().LocalToWorld());
    const Vertex::Bytes look{0, 0, 0, static_cast<std::uint8_t>(std::clamp(_glow, 0.0f, 1.0f) * 255)};
    for (const Particle& particle : _particles) {
        const Sprite& sprite = _sprites.empty() || !_sprites[static_cast<std::size_t>(particle.Picture)]
            ? SoftDot()
            : *_sprites[static_cast<std::size_t>(particle.Picture)];
        const float life = particle.Age / particle.Lifetime;
        // The end colour is a factor on the start colour, reached gradually, and not a replacement
        // for it.
        Engine::Color tint = particle.StartColor * Engine::Color::Lerp(Engine::Color::White, _endColor, life) * color;
        // A fade of 0.2 at life 0.05 leaves a quarter of the alpha. A fade of zero fails the test,
        // so nothing is divided by it.
        if (life < _fadeIn) tint.A *= life / _fadeIn;
        if (1 - life < _fadeOut) tint.A *= (1 - life) / _fadeOut;
        // The size is that of the longer side.
        const Vector2 pixels = sprite.PixelSize();
        // A sprite of 64 by 32 pixels at size 2 becomes 2 by 1. With _endSize 3 it is twice that
        // halfway through its life.
        const float scale = particle.Size * (1 + (_endSize - 1) * life) / std::max(pixels.X, pixels.Y);
        const Vector2 right = Direction(particle.Angle), up{-right.Y, right.X};
        const Vector2 x = right * (pixels.X * scale / 2), y = up * (pixels.Y * scale / 2);
        const Vertex::Bytes bytes = Vertex::ToBytes(tint);
        const Rect& source = sprite.Source();
        const Vector2 at = particle.Position;
        list.AddQuad(sprite.Texture().Get(),
            {{{at - x - y, {source.X, source.Y}, bytes, look}, {at + x - y, {source.Right(), source.Y}, bytes, look},
                {at + x + y, {source.Right(), source.Top()}, bytes, look}, {at - x + y, {source.X, source.Top()}, bytes, look}}});
    }
    // What is added to the list afterwards must not inherit this object's transform.
    list.ResetTransform();
}

}
