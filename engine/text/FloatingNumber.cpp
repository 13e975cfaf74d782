/*
 * Shows short-lived numbers in the world and reuses their objects where it can. Spawn takes a
 * resting one of the same template or instantiates it, and Begin resets it. Setters of the words
 * only store them and mark a change; OnFrame then builds the text, ages the number, pushes and
 * places it, and at the end switches it off and puts it back to rest. The pools, the newest of
 * each group and the random generator are shared by all instances.
 */
#include "engine/text/FloatingNumber.h"

#include "engine/object/Format.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "engine/text/TextRenderer.h"

#include <cmath>
#include <unordered_map>

REFLECT(Engine::FloatingNumber, Engine::Component)
    FIELD(_duration)
    FIELD(_popDuration)
    FIELD(_popScale)
    FIELD(_fadeDuration)
    FIELD(_rise)
    FIELD(_smallSize)
    FIELD(_leftText)
    FIELD(_rightText)
    FIELD(_topText)
    FIELD(_bottomText)
    FIELD(_hasLeftText)
    FIELD(_hasTopText)
    FIELD(_hasBottomText)
END

namespace Engine {

namespace {

// Those that are over, by their template.
std::unordered_map<const Template*, std::vector<Ref<FloatingNumber>>> resting;
// The newest of each group.
std::unordered_map<std::string, Ref<FloatingNumber>> newest;
// For the eye only: the game's own random numbers must not notice it.
RandomGenerator generator(11);

}

Ref<FloatingNumber> FloatingNumber::Spawn(const Asset<Template>& look, Vector3 place, std::optional<float> number) {
    Ref<FloatingNumber> made;
    // A caller that keeps its Ref past the end may find it showing another number, since resting
    // ones are handed out again here.
    auto& pool = resting[look.Get()];
    // The scene that they lived in may be gone.
    while (!made && !pool.empty()) {
        made = pool.back();
        pool.pop_back();
    }
    if (!made) made = Instantiate(look, place)->Get<FloatingNumber>();
    if (!made) throw InvalidOperationError("\"" + look->Key() + "\" is no template of a floating number");
    made->Begin(look, place);
    made->SetNumber(number);
    return made;
}

void FloatingNumber::OnCreated() {
    Component::OnCreated();
    _text = Get<TextRenderer>();
    // The designed opacity, which Place multiplies by the fade.
    _alpha = _text->Alpha();
}

void FloatingNumber::Begin(const Asset<Template>& look, Vector3 place) {
    // As designed, whatever the last one that was shown here said.
    for (const Component* component : look->Prototype().Components())
        if (const auto* const original = dynamic_cast<const FloatingNumber*>(component)) {
            _leftText = original->_leftText;
            _rightText = original->_rightText;
            _topText = original->_topText;
            _hasLeftText = original->_hasLeftText;
            _hasTopText = original->_hasTopText;
        }
    _look = look;
    _start = place;
    _numberColor.reset();
    _newer = nullptr;
    _spamGroup.clear();
    _drift = _pushOffset = _pushed = _age = 0;
    _scale = 1;
    _hasChanged = true;
    Owner().SetActive(true);
    Place();
}

void FloatingNumber::SetDrift(float least, float most) { _drift = generator.Range(least, most); }
void FloatingNumber::SetLayer(int layer) { Owner().SetLayerWithDescendants(layer); }

void FloatingNumber::SetSpamGroup(std::string group) {
    _spamGroup = std::move(group);
    if (_spamGroup.empty()) return;
    auto& latest = newest[_spamGroup];
    // The newest entry may have ended or been reused for another group since, so both are checked
    // before linking.
    if (latest && latest != this && latest->Owner().IsActive() && latest->_spamGroup == _spamGroup) latest->_newer = this;
    latest = this;
}

std::string FloatingNumber::Text() const {
    const auto small = [this](const std::string& text) { return Format("<size={0}%>{1}</size>", _smallSize, text); };
    std::string text;
    if (_hasTopText && !_topText.empty()) text += small(_topText) + "\n";
    if (_hasLeftText) text += _leftText;
    if (_number) {
        // Shown whole, with halves away from zero: 24.5 reads 25.
        const std::string digits = ToText(static_cast<std::int64_t>(std::lround(*_number)));
        text += _numberColor ? "<color=" + TextForm<Color>::ToText(*_numberColor) + ">" + digits + "</color>" : digits;
    }
    text += _rightText;
    if (_hasBottomText && !_bottomText.empty()) text += "\n" + small(_bottomText);
    return text;
}

void FloatingNumber::PushApart(float passed) {
    if (!_newer) return;
    if (!_newer->Owner().IsActive() || _newer->_spamGroup != _spamGroup) {
        _newer = nullptr;
        return;
    }
    // What stands still in its way pushes it at once, but not with a jerk.
    const float missing = _newer->_start.Y + _newer->_pushed + _newer->_pushOffset - (_start.Y + _pushed);
    if (missing > 0) _pushed += missing * std::min(passed * 14, 1.0f);
}

void FloatingNumber::Place() {
    // Fast at first, then slowing: halfway through its time it has covered 0.75 of the way.
    const float share = std::min(_age / _duration, 1.0f), eased = 1 - (1 - share) * (1 - share);
    // From 0 to 1 it grows to _popScale, from 1 to 2 it shrinks to 1. With no pop duration it has
    // its final size at once.
    const float pop = _popDuration > 0 ? std::min(_age / _popDuration, 2.0f) : 2;
    // It bursts out larger than it stays.
    const float size = pop < 1 ? pop * _popScale : _popScale + (1 - _popScale) * (pop - 1);
    Owner().SetPosition(_start + Vector3{_drift * eased, _rise * eased + _pushed, 0});
    // The size is 0 at age 0; the lower bound keeps the scale above zero.
    Owner().SetLocalScale(Vector3{1, 1, 1} * (_scale * std::max(size, 0.01f)));
    const float left = _duration - _age;
    _text->SetAlpha(_alpha * (left < _fadeDuration ? std::max(left / _fadeDuration, 0.0f) : 1));
}

void FloatingNumber::OnFrame() {
    // Built here and not in the setters, so several changes after a spawn cost one text.
    if (std::exchange(_hasChanged, false)) _text->SetText(Text());
    _age += Time::Delta();
    PushApart(Time::Delta());
    Place();
    if (_age < _duration) return;
    _newer = nullptr;
    Owner().SetActive(false);
    // Filed under the template that it was spawned from, where Spawn looks for it.
    resting[_look.Get()].push_back(this);
}

}
