/*
 * Gives the scene's controls their handlers and leads them to a few private methods: the previous
 * and next handlers end in Step, SetHeight or StepLineage, the swatch handlers in ChooseColor.
 * Serialized references to puppets, images, options and locks come from the scene, while the plain
 * members hold the state of the visit. The choice leaves the view through static values, which
 * remain when the view is destroyed. Two enums index the tables that tie a feature or colour to
 * its members.
 */
#pragma once
#include "engine/text/Localization.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/Lineage.h"
#include "game/input/PriorityComponent.h"
#include "game/items/ItemVisuals.h"
#include "game/ui/framework/ScreenRecords.h"

#include <map>
#include <optional>
#include <string>

namespace Character {
class CharacterCameraController;
class HumanoidPuppetController;
}
namespace ControllerSupport {
class ControllerButtonPrompt;
}
namespace Engine {
class Button;
class Image;
class InputAction;
class RawImage;
class SoundEvent;
class Sprite;
class TextField;
class Toggle;
class UiText;
}

namespace UI {

// Ties a picture to a lineage. The first entry for a lineage counts, so a second one with the same
// value is never shown.
struct LineageIcon {
    ::Character::Lineage Lineage{};
    Engine::Asset<Engine::Sprite> Icon;
};

// Makes a new character: his body, face and hair, his bloodline and name. Two figures are dressed, one of each body; both keep their
// own features and share their colours. What the player chose waits in the static values for the world scene.
class CharacterCreatorView : public ControllerSupport::PriorityComponent {
public:
    // Holds the text as typed, which may be blank. HandOver fills it after the player has
    // confirmed.
    static inline std::string CharacterName;
    static std::string ChosenName();  // the same, and one for who gave none
    // Filled by HandOver, and emptied when the player confirms that he wants to leave without
    // starting.
    static inline std::optional<::Character::CharacterAppearanceData> CharacterAppearanceData;
    // Unlike the two values above, this one follows the page live: OnCreated sets it and each step
    // writes it. A value here doesn't mean that the player has confirmed.
    static inline std::optional<::Character::Lineage> Lineage;

    // Counted in UTF-16 units: an accented letter such as é in its single form is one, an emoji
    // outside the basic plane is two.
    static constexpr int MinNameLength = 3;
    // SetHeight holds the buttons to these limits, and chance draws between them.
    static constexpr float MinHeight = 145, MaxHeight = 200;  // centimetres
    static constexpr int ColorGridColumns = 5;
    static constexpr Engine::Color RowHighlightColor{0.6f, 0.5f, 0.2f, 1};

    // --- for the scene's controls ---
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Object> tabButton);
    void CloseButtonPressed();
    void TurnPuppetClockwise();
    void TurnPuppetCounterClockwise();
    void RandomizeAppearance();
    void ToggleBodyType();
    // May ask for a height beyond the limits; SetHeight clamps it.
    void PreviousHeight() { SetHeight(_look._height - HeightStep); }
    void NextHeight() { SetHeight(_look._height + HeightStep); }
    void PreviousFaceShape() { Step(FaceShape, false); }
    void NextFaceShape() { Step(FaceShape, true); }
    void PreviousEyes() { Step(Eyes, false); }
    void NextEyes() { Step(Eyes, true); }
    void PreviousNose() { Step(Nose, false); }
    void NextNose() { Step(Nose, true); }
    void PreviousMouth() { Step(Mouth, false); }
    void NextMouth() { Step(Mouth, true); }
    void PreviousScars() { Step(Scars, false); }
    void NextScars() { Step(Scars, true); }
    void PreviousHairStyle() { Step(HairStyle, false); }
    void NextHairStyle() { Step(HairStyle, true); }
    void PreviousFacialHairStyle() { Step(FacialHairStyle, false); }
    void NextFacialHairStyle() { Step(FacialHairStyle, true); }
    // Each with the swatch that was pressed.
    void SetSkinTone(Engine::Ref<Engine::Object> swatch) { ChooseColor(SkinTone, swatch); }
    void SetEyeColor(Engine::Ref<Engine::Object> swatch) { ChooseColor(EyeColor, swatch); }
    void SetHairColor(Engine::Ref<Engine::Object> swatch) { ChooseColor(HairColor, swatch); }
    void SetFacialHairColor(Engine::Ref<Engine::Object> swatch) { ChooseColor(FacialHairColor, swatch); }
    // Switching on copies from hair to beard, not the other way.
    void OnSynchronizeHairAndFacialHairColorToggleChanged(bool isOn);
    void PreviousLineage() { StepLineage(-1); }
    void NextLineage() { StepLineage(1); }
    void UpdateLineageUI();
    void TryStartGame();

    // Refers to the working look, which changes with later choices and takes on the other record
    // when the body is switched. A caller who wants to keep a state must copy it.
    const ::Character::CharacterAppearanceData& Look() const { return _look; }

protected:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    // Stays false until ShowWhenLoaded has waited for both figures.
    bool ClaimsInput() const override { return _isReady; }

private:
    using Options = std::vector<::Character::GenderedFrontBackAssetReferenceData>;
    using Option = std::optional<::Character::GenderedFrontBackAssetReferenceData>;
    using Swatches = std::vector<Engine::Ref<Engine::Button>>;
    // The order is used: the values index Features, and HairStyle divides the parts of the face
    // from the hair. A new part of the face belongs before HairStyle, with its table row in the
    // same place.
    enum Feature { FaceShape, Eyes, Nose, Mouth, Scars, HairStyle, FacialHairStyle, FeatureCount };
    enum ColorKind { SkinTone, EyeColor, HairColor, FacialHairColor, ColorKindCount };
    struct FeatureRow;
    struct ColorRow;
    // An array of a type that is still incomplete may be declared here. The source file completes
    // the row types before it defines the tables.
    static const FeatureRow Features[FeatureCount];
    static const ColorRow Colors[ColorKindCount];
    // From 145 to 200 takes 11 presses. Chance ignores the step, so a height of 163.7 is possible;
    // it reads 164 and one press makes it 168.7.
    static constexpr float HeightStep = 5;

    Engine::Routine ShowWhenLoaded();
    Engine::Ref<::Character::HumanoidPuppetController> Puppet() const;
    std::vector<Engine::Ref<::Character::HumanoidPuppetController>> Puppets() const;
    ::Character::CharacterAppearanceData& StoredLook(::Character::Gender gender);
    // The template's body is in the source file, so it can be used there alone.
    template <class Change>
    void ChangeLooks(Change change);  // of both bodies
    void SetHeight(float height);
    void UpdateAllValues();
    void OnLocaleChanged();

    // --- features and colours ---
    void Step(Feature feature, bool isForward);
    void SetFeature(Feature feature, const Option& option);
    Option FindNextData(const Options& options, const std::string& key, bool isForward, bool mustHaveValue) const;
    // Gives none if no option suits the shown body, even for a part that everybody has.
    Option FindRandomData(const Options& options) const;
    int GetCurrentIndex(Feature feature) const;
    void RandomizeFeature(Feature feature);
    void RandomizeColor(ColorKind kind);
    void ChooseColor(ColorKind kind, const Engine::Ref<Engine::Object>& swatch);
    void ApplyColor(ColorKind kind, const Engine::Color& color);
    void MarkSwatch(ColorKind kind, std::size_t chosen);
    bool IsLocked(const Engine::Ref<Engine::Toggle>& lock) const;
    // Meant for 1 or -1. A jump back of more than a full round would leave a negative remainder.
    void StepLineage(int direction);

    // --- the figure ---
    void MoveCameraDefault(bool instant = false);
    void MoveCameraFace();
    void TurnToFront(bool always);

    // --- leaving ---
    void HandOver();

    // --- pads (CharacterCreatorNavigation.cpp) ---
    struct NavigationRow;
    int FirstGridRow() const;
    const Swatches* CurrentGrid() const;
    const NavigationRow* CurrentRow() const;
    void SwitchTab(int tab);
    void MoveToRow(int row, int gridIndex);
    void NavigateVertically(bool isUp);
    void NavigateSideways(bool isRight);
    void Submit();
    void ClickSynchronize();
    void PlaceLockGlyph();
    void UpdateHighlights();
    void ResetHighlights();
    void CacheRowColors();
    const std::vector<Engine::Ref<Engine::Object>>& RowsOf(int tab) const;

    std::string _startScene, _introScene;
    Engine::Asset<Engine::SoundEvent> _music;
    int _musicPriority = 0;
    std::vector<ButtonAndViewConnection> _tabs;
    Engine::Ref<::Character::HumanoidPuppetController> _malePuppetController, _femalePuppetController;
    // The figures are drawn into textures that these images show, so the body is switched by
    // fading the images and not by hiding a puppet.
    Engine::Ref<Engine::RawImage> _malePuppetImage, _femalePuppetImage;
    Engine::Ref<::Character::CharacterCameraController> _malePuppetCameraController, _femalePuppetCameraController;
    ::Character::CharacterAppearanceDataObject::WholeRecord _maleAppearanceData, _femaleAppearanceData;
    Engine::Ref<Engine::Object> _blocker;
    Engine::LocalizedString _confirmExitLocalizedString, _nameLengthLocalizedString, _invalidNameCharacterLocalizedString,
        _confirmStartGameLocalizedString;
    Engine::Ref<Engine::UiText> _bodyTypeValue, _heightValue, _faceShapeValue, _eyesValue, _noseValue, _mouthValue, _scarsValue,
        _hairStyleValue, _facialHairStyleValue;
    // Their order is the order of stepping and gives the numbers the player reads.
    Options _faceShapes, _eyes, _noses, _mouths, _scars, _hairs, _beards;
    // Hair and facial hair swatches must match place by place, because a synchronized choice marks
    // the same index in both rows.
    Swatches _skinTones, _eyeColors, _hairColors, _facialHairColors;
    // They hold back RandomizeAppearance alone; a locked part can still be changed by hand. A lock
    // that isn't set counts as open.
    Engine::Ref<Engine::Toggle> _bodyTypeLock, _heightLock, _faceShapeLock, _eyesLock, _noseLock, _mouthLock, _scarsLock, _skinToneLock,
        _eyeColorLock, _hairStyleLock, _facialHairStyleLock, _hairColorLock, _facialHairColorLock;
    Engine::Ref<Engine::Toggle> _synchronizeHairAndFacialHairColorToggle;
    Engine::Ref<Engine::TextField> _characterNameInputField;
    Engine::Ref<Engine::Image> _lineageIcon;
    Engine::Ref<Engine::UiText> _lineageHeader, _lineageDescription, _lineageEffect;
    std::vector<LineageIcon> _lineageIcons;
    Engine::Ref<ControllerSupport::ControllerButtonPrompt> _lockGlyph;
    std::vector<Engine::Ref<Engine::Object>> _faceBodyRows, _hairRows, _finalizeRows;

    ::Character::CharacterAppearanceData _look;  // of the body that is shown
    // _isLoadingIntroScene is set for the way back to the start scene as well, so it really tells
    // that some change of scene has begun.
    bool _isRandomizing = false, _isLoadingIntroScene = false, _isReady = false;

    Engine::Shared<Engine::InputAction> _toggleLockAction, _randomizeAction, _rotateAction;
    // Opening a tab sets the row and the grid place back to 0.
    int _currentTabIndex = 0, _currentRowIndex = 0, _colorGridIndex = 0;
    bool _glyphPositionInitialized = false, _rotatedThisFrame = false;
    // The keys are bare addresses and don't own the images, so an entry has a meaning only while
    // its image lives.
    std::map<const Engine::Image*, Engine::Color> _originalRowColors;

    REFLECTED
};

}
