#pragma once
#include "engine/draw/Renderer.h"
#include "engine/object/Ref.h"

#include <span>
#include <vector>

namespace Engine {

class Sprite;
class SpriteRenderer;

// Where particles begin.
enum class ParticleShape { Point, Circle, Box };

struct Particle {
    Vector2 Position, Velocity;
    float Angle = 0, Spin = 0;  // degrees, degrees a second
    float Size = 1;
    float Age = 0, Lifetime = 1;
    Color StartColor;
    int Picture = 0;
};

// Particles that begin together.
struct ParticleBurst {
    float Time = 0;  // within the system's duration
    int Count = 10;
};

// Smoke, sparks, blood, rain. It lives in game time, while its object is active. Ranges are "from to"; each particle draws its own
// value. Switched off as a component it is neither shown nor moved, and goes on later.
class ParticleSystem : public Renderer {
public:
    // Each with the systems below it, or alone.
    void Play(bool withChildren = true);  // also goes on after a pause
    void Pause(bool withChildren = true);
    void StopEmitting(bool withChildren = true);  // those that live play out
    void Clear(bool withChildren = true);         // stops, and takes away those that live
    void Emit(int count);                         // now, and whether it plays or not

    bool IsPlaying() const { return _state == State::Playing; }  // emits, or some still live
    bool IsPaused() const { return _state == State::Paused; }
    bool IsStopped() const { return _state == State::Stopped; }
    bool IsEmitting() const { return _state == State::Playing && _isEmitting; }

    int LiveCount() const { return static_cast<int>(_particles.size()); }
    // Those that live; their colours may be changed.
    std::span<Particle> Particles() { return _particles; }
    int MaxParticles() const { return _maxParticles; }
    void SetMaxParticles(int count) { _maxParticles = count; }
    // A second.
    float EmissionRate() const { return _emissionRate; }
    void SetEmissionRate(float rate) { _emissionRate = rate; }
    Engine::Color StartColor() const { return _startColor; }
    void SetStartColor(const Engine::Color& color) { _startColor = color; }
    void SetPlaysOnAwake(bool plays) { _playsOnAwake = plays; }
    // Begins as if it had played for its duration.
    void SetPrewarmed(bool isPrewarmed) { _isPrewarmed = isPrewarmed; }
    // Particles begin on the visible parts of its picture; none: in the shape.
    void SetSource(Ref<SpriteRenderer> source) { _source = source; }

    Rect Bounds() const override { return _bounds; }

    // Itself first; only those on active objects.
    static std::vector<Ref<ParticleSystem>> ActiveBelow(const Object& object);
    static void Install();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDeactivating() override;
    void Paint(DrawList& list, const Engine::Color& color) const override;

private:
    enum class State { Stopped, Playing, Paused };
    static void MoveAll();
    void ForEach(bool withChildren, void (ParticleSystem::*action)());
    void PlayAlone();
    void PauseAlone();
    void StopAlone();
    void ClearAlone();
    void Step(float seconds);
    void EmitDue(float seconds);
    void Move(float seconds);
    void UpdateBounds();
    Vector2 StartPoint() const;  // in the object's own space

    std::vector<Asset<Sprite>> _sprites;  // one of them for each particle; none: a soft dot
    float _duration = 5;
    bool _loops = true;
    float _emissionRate = 10;
    std::vector<ParticleBurst> _bursts;
    int _maxParticles = 1000;
    Vector2 _lifetime{1, 1}, _speed{1, 1}, _particleSize{0.2f, 0.2f}, _angle, _spin;
    ParticleShape _shape = ParticleShape::Point;
    Vector2 _shapeSize{1, 1};
    float _direction = 90, _spread = 360;  // degrees; 90 is up
    Vector2 _gravity;
    float _drag = 0;                       // the share of the speed that is lost in a second
    Engine::Color _startColor, _endColor;  // the end colour multiplies the first one
    float _fadeIn = 0, _fadeOut = 0.3f;    // shares of the lifetime
    float _endSize = 1;                    // of the size at the start
    float _glow = 0;                       // 1: light that adds to what lies behind
    bool _movesWithObject = false;
    bool _playsOnAwake = true;
    bool _isPrewarmed = false;
    Ref<SpriteRenderer> _source;

    State _state = State::Stopped;
    bool _isEmitting = false, _isAwake = false;
    float _time = 0, _due = 0;
    std::vector<Particle> _particles;
    Rect _bounds;

    REFLECTED
};

}
