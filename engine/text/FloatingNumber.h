#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <optional>
#include <string>

namespace Engine {

class Template;
class TextRenderer;

// A number or a few words that pop up in the world, rise and fade: what a blow took, what was found. Letters, size and times are the
// template's; what it says is set after it was spawned, in the same frame:
//
//     const auto number = FloatingNumber::Spawn(_damage, place, 25);
//     number->SetTopText("Critical");
//     number->SetSpamGroup("Left");          // these push each other apart, so that all can be read
//
// Its own time is the game's. When it is over it waits for the next spawn of its template.
class FloatingNumber : public Component {
public:
    static Ref<FloatingNumber> Spawn(const Asset<Template>& look, Vector3 place, std::optional<float> number = {});

    // Texts may hold signs and other tags. An empty one takes no room.
    void SetNumber(std::optional<float> number) { Change(_number, number); }
    void SetLeftText(std::string text) { Change(_leftText, std::move(text)); }
    void SetRightText(std::string text) { Change(_rightText, std::move(text)); }
    void SetTopText(std::string text) { Change(_topText, std::move(text)); }
    void EnableLeftText(bool isOn) { Change(_hasLeftText, isOn); }
    void EnableTopText(bool isOn) { Change(_hasTopText, isOn); }
    bool IsTopTextEnabled() const { return _hasTopText; }
    bool IsBottomTextEnabled() const { return _hasBottomText; }
    // Of the number alone; none: the template's.
    void SetColor(std::optional<Color> color) { Change(_numberColor, color); }
    // How far it drifts sideways, picked between these.
    void SetDrift(float least, float most);
    float Drift() const { return _drift; }
    void SetSpamGroup(std::string group);
    // The room that it keeps above itself in its group.
    void SetPushOffset(float offset) { _pushOffset = offset; }
    void SetScale(float scale) { _scale = scale; }
    void SetLayer(int layer);

    // What it shows, with its tags.
    std::string Text() const;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    template <class T, class Value>
    void Change(T& field, Value&& value) {
        field = std::forward<Value>(value);
        _hasChanged = true;
    }
    void Begin(const Asset<Template>& look, Vector3 place);
    void PushApart(float passed);
    void Place();

    // The template's.
    float _duration = 1.2f, _popDuration = 0.12f, _popScale = 1.35f, _fadeDuration = 0.4f, _rise = 1;
    float _smallSize = 60;  // of the texts above and below the number, in hundredths
    std::string _bottomText;
    bool _hasLeftText = true, _hasTopText = false, _hasBottomText = false;

    std::optional<float> _number;
    std::string _leftText, _rightText, _topText, _spamGroup;
    std::optional<Color> _numberColor;
    Ref<TextRenderer> _text;
    Ref<FloatingNumber> _newer;  // the next one of its group, which pushes it up
    Vector3 _start;
    float _drift = 0, _pushOffset = 0, _pushed = 0, _scale = 1, _alpha = 1, _age = 0;
    Asset<Template> _look;
    bool _hasChanged = true;

    REFLECTED
};

}
