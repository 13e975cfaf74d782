/*
 * Runs the character creation page, where features, colours, height and bloodline are stepped
 * through or rolled and shown at once on two puppets. _look is the working record of the body
 * shown, and two stored records keep what was chosen for each body until ToggleBodyType swaps
 * them. Buttons and chance meet in SetFeature and ChooseColor, which read the Features and Colors
 * tables to find the right member, text and puppet call. Input is claimed after ShowWhenLoaded has
 * waited for both puppets. HandOver copies the outcome into the static values, saves it and loads
 * the intro scene.
 */
#include "game/title/CharacterCreatorView.h"

#include "engine/draw/Sprite.h"
#include "engine/input/InputAction.h"
#include "engine/input/InputActionMap.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/SoundEvent.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/CharacterTables.h"
#include "game/character/LookDirection.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/core/Analytics.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveManager.h"
#include "game/input/ButtonPrompts.h"
#include "game/input/GameInput.h"
#include "game/presentation/CharacterCameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/util/FloatExtensions.h"
#include "game/util/RuntimeRenderTexture.h"
#include "game/util/StringExtensions.h"

// The macros take members by name, so a field or handler that is renamed in its class must be
// renamed in these lists too.
REFLECT(UI::LineageIcon)
    FIELD(Lineage)
    FIELD(Icon)
END
REFLECT(UI::CharacterCreatorView, ControllerSupport::PriorityComponent)
    FIELD(_startScene)
    FIELD(_introScene)
    FIELD(_music)
    FIELD(_musicPriority)
    FIELD(_tabs)
    FIELD(_malePuppetController)
    FIELD(_femalePuppetController)
    FIELD(_malePuppetImage)
    FIELD(_femalePuppetImage)
    FIELD(_malePuppetCameraController)
    FIELD(_femalePuppetCameraController)
    FIELD(_maleAppearanceData)
    FIELD(_femaleAppearanceData)
    FIELD(_blocker)
    FIELD(_confirmExitLocalizedString)
    FIELD(_nameLengthLocalizedString)
    FIELD(_invalidNameCharacterLocalizedString)
    FIELD(_confirmStartGameLocalizedString)
    FIELD(_bodyTypeValue)
    FIELD(_heightValue)
    FIELD(_faceShapeValue)
    FIELD(_eyesValue)
    FIELD(_noseValue)
    FIELD(_mouthValue)
    FIELD(_scarsValue)
    FIELD(_hairStyleValue)
    FIELD(_facialHairStyleValue)
    FIELD(_faceShapes)
    FIELD(_eyes)
    FIELD(_noses)
    FIELD(_mouths)
    FIELD(_scars)
    FIELD(_hairs)
    FIELD(_beards)
    FIELD(_skinTones)
    FIELD(_eyeColors)
    FIELD(_hairColors)
    FIELD(_facialHairColors)
    FIELD(_bodyTypeLock)
    FIELD(_heightLock)
    FIELD(_faceShapeLock)
    FIELD(_eyesLock)
    FIELD(_noseLock)
    FIELD(_mouthLock)
    FIELD(_scarsLock)
    FIELD(_skinToneLock)
    FIELD(_eyeColorLock)
    FIELD(_hairStyleLock)
    FIELD(_facialHairStyleLock)
    FIELD(_hairColorLock)
    FIELD(_facialHairColorLock)
    FIELD(_synchronizeHairAndFacialHairColorToggle)
    FIELD(_characterNameInputField)
    FIELD(_lineageIcon)
    FIELD(_lineageHeader)
    FIELD(_lineageDescription)
    FIELD(_lineageEffect)
    FIELD(_lineageIcons)
    FIELD(_lockGlyph)
    FIELD(_faceBodyRows)
    FIELD(_hairRows)
    FIELD(_finalizeRows)
    OPERATION(ButtonForSubMenuPressed)
    OPERATION(CloseButtonPressed)
    OPERATION(TurnPuppetClockwise)
    OPERATION(TurnPuppetCounterClockwise)
    OPERATION(RandomizeAppearance)
    OPERATION(ToggleBodyType)
    OPERATION(PreviousHeight)
    OPERATION(NextHeight)
    OPERATION(PreviousFaceShape)
    OPERATION(NextFaceShape)
    OPERATION(PreviousEyes)
    OPERATION(NextEyes)
    OPERATION(PreviousNose)
    OPERATION(NextNose)
    OPERATION(PreviousMouth)
    OPERATION(NextMouth)
    OPERATION(PreviousScars)
    OPERATION(NextScars)
    OPERATION(PreviousHairStyle)
    OPERATION(NextHairStyle)
    OPERATION(PreviousFacialHairStyle)
    OPERATION(NextFacialHairStyle)
    OPERATION(SetSkinTone)
    OPERATION(SetEyeColor)
    OPERATION(SetHairColor)
    OPERATION(SetFacialHairColor)
    OPERATION(OnSynchronizeHairAndFacialHairColorToggleChanged)
    OPERATION(PreviousLineage)
    OPERATION(NextLineage)
    OPERATION(UpdateLineageUI)
    OPERATION(TryStartGame)
END

namespace UI {

using ::Character::Gender;
using ::Character::HumanoidPuppetController;
using ::Character::LookDirection;
using ::ControllerSupport::GameInput;
using ::Util::Analytics;
using Engine::Color;
using Record = ::Character::CharacterAppearanceData;
using Reference = Record::Reference;
using Figure = Engine::Ref<HumanoidPuppetController>;

// The action paths in OnCreated begin with this same name, so the two must change together.
// ShowWhenLoaded enables the map and OnDestroyed disables it.
static constexpr const char* InputMap = "Character Creation";

// --- what can be chosen ---

struct CharacterCreatorView::FeatureRow {
    // Pointers to members let one static table serve any instance of the view. They are bound at
    // the place of use, with this->* for the view and .* for a look.
    Options CharacterCreatorView::* All;
    Reference Record::* Front;
    Reference Record::* Back;  // none for what is only seen from the front
    Engine::Ref<Engine::UiText> CharacterCreatorView::* Value;
    Engine::Ref<Engine::Toggle> CharacterCreatorView::* Lock;
    // Decides two things: whether stepping past the end gives none instead of wrapping, and
    // whether chance may pick none.
    bool MayBeNone;
    // Takes the whole look, because a part is dressed together with the colours in the record. The
    // new reference must therefore be in the look before this is called.
    void (*Show)(HumanoidPuppetController& puppet, const Record& look);
};
struct CharacterCreatorView::ColorRow {
    Swatches CharacterCreatorView::* All;
    Color Record::* Shade;
    Engine::Ref<Engine::Toggle> CharacterCreatorView::* Lock;
    // Needs the colour alone, so ApplyColor can call it on both figures, whichever body is shown.
    void (HumanoidPuppetController::*Show)(const Color& color);
};

using View = CharacterCreatorView;
// Indexed by Feature, so the rows must stand in the order of that enum. A row out of place would
// make the buttons for the eyes change another part, and a missing last row would still compile,
// as a row of null pointers.
const View::FeatureRow View::Features[FeatureCount] = {
    {&View::_faceShapes, &Record::_frontFace, nullptr, &View::_faceShapeValue, &View::_faceShapeLock, false,
        [](auto& puppet, auto& look) { puppet.SetFaceAsset(look._frontFace, look._skinColor, true); }},
    {&View::_eyes, &Record::_frontEyes, nullptr, &View::_eyesValue, &View::_eyesLock, false,
        [](auto& puppet, auto& look) { puppet.SetEyesAsset(look._frontEyes, look._skinColor, look._irisColor, true); }},
    {&View::_noses, &Record::_frontNose, nullptr, &View::_noseValue, &View::_noseLock, false,
        [](auto& puppet, auto& look) { puppet.SetNoseAsset(look._frontNose, look._skinColor, true); }},
    {&View::_mouths, &Record::_frontMouth, nullptr, &View::_mouthValue, &View::_mouthLock, false,
        [](auto& puppet, auto& look) { puppet.SetMouthAsset(look._frontMouth, look._skinColor, true); }},
    {&View::_scars, &Record::_frontScar, nullptr, &View::_scarsValue, &View::_scarsLock, true,
        [](auto& puppet, auto& look) { puppet.SetScarAsset(look._frontScar, look._skinColor, true); }},
    {&View::_hairs, &Record::_frontHair, &Record::_backHair, &View::_hairStyleValue, &View::_hairStyleLock, true,
        [](auto& puppet, auto& look) {
            // Both halves are dressed on each change, even if one of them is none, so that nothing
            // of the former style stays on the figure.
            puppet.SetFrontHairAsset(look._frontHair, look._hairColor, true);
            puppet.SetBackHairAsset(look._backHair, look._hairColor, true);
        }},
    {&View::_beards, &Record::_frontBeard, &Record::_backBeard, &View::_facialHairStyleValue, &View::_facialHairStyleLock, true,
        [](auto& puppet, auto& look) {
            puppet.SetFrontBeardAsset(look._frontBeard, look._beardColor, true);
            puppet.SetBackBeardAsset(look._backBeard, look._beardColor, true);
        }},
};
// Stands in the order of ColorKind, which is used as the index directly.
const View::ColorRow View::Colors[ColorKindCount] = {
    {&View::_skinTones, &Record::_skinColor, &View::_skinToneLock, &HumanoidPuppetController::SetSkinColor},
    {&View::_eyeColors, &Record::_irisColor, &View::_eyeColorLock, &HumanoidPuppetController::SetEyesIrisColor},
    {&View::_hairColors, &Record::_hairColor, &View::_hairColorLock, &HumanoidPuppetController::SetHairColor},
    {&View::_facialHairColors, &Record::_beardColor, &View::_facialHairColorLock, &HumanoidPuppetController::SetBeardColor},
};

// --- its life ---

void CharacterCreatorView::OnCreated() {
    PriorityComponent::OnCreated();
    // The page opens on the male body with a working copy. Edits go to _look and reach the stored
    // record through ToggleBodyType, SetHeight or ChangeLooks.
    _look = _maleAppearanceData;
    // The static value outlives the view, so a choice from an earlier visit is overwritten here.
    Lineage = ::Character::Lineage::Radevizoz;
    CacheRowColors();
    _toggleLockAction = GameInput::FindAction("Character Creation/Toggle Lock");
    _randomizeAction = GameInput::FindAction("Character Creation/Randomize");
    _rotateAction = GameInput::FindAction("Character Creation/Rotate");
}

void CharacterCreatorView::OnStarted() {
    PriorityComponent::OnStarted();
    // The waiting is done in the routine, so OnStarted returns before the figures are loaded.
    StartRoutine(ShowWhenLoaded());
}

void CharacterCreatorView::OnDestroyed() {
    // The manager may already be gone when the scene is torn down, hence the check. Music and
    // priority are the same pair that was given to PlayMusic.
    if (const auto music = ::Audio::MusicManager::Instance) music->StopMusic(_music, _musicPriority);
    if (const auto map = GameInput::FindMap(InputMap)) map->Disable();
    PriorityComponent::OnDestroyed();
}

// Asks both figures to load, fills texts and images, and fades in when both loads are done, so
// that no half-dressed figure is seen. The input map and the claim on input also come after the
// wait, when there is a figure to change.
Engine::Routine CharacterCreatorView::ShowWhenLoaded() {
    // Both tasks are made before the wait, so the figures can load side by side.
    const std::vector<Engine::Task<>> loads = {_malePuppetController->LoadCharacterAppearanceData(_maleAppearanceData),
        _femalePuppetController->LoadCharacterAppearanceData(_femaleAppearanceData)};
    UpdateAllValues();
    // Lays what is drawn of a figure on its image. The render texture is looked up below the
    // puppet's own object and has to exist there.
    const auto show = [](const Figure& puppet, Engine::RawImage& image) {
        ::Util::RuntimeRenderTexture::ApplyTo(image, puppet->Owner().FindBelow<::Util::RuntimeRenderTexture>(true)->RenderTexture());
    };
    show(_malePuppetController, *_malePuppetImage);
    show(_femalePuppetController, *_femalePuppetImage);
    UpdateLineageUI();
    // The cameras jump here, still before the fade-in, so the player doesn't see them travel.
    MoveCameraDefault(true);
    co_await Engine::WhenAll(loads);

    GlobalCanvas::Instance->FadeIn(1, 1);
    if (const auto music = ::Audio::MusicManager::Instance) music->PlayMusic(_music, _musicPriority);
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_CharacterCreationWaiting);
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&CharacterCreatorView::OnLocaleChanged>(this));
    if (const auto map = GameInput::FindMap(InputMap)) map->Enable();
    // Must be set before UpdateClaim, because ClaimsInput answers with this flag.
    _isReady = true;
    UpdateClaim();
}

// The texts for body and lineage are fetched in the language of the moment, so they are set again.
// The looks themselves stay as they are.
void CharacterCreatorView::OnLocaleChanged() {
    UpdateAllValues();
    UpdateLineageUI();
}

// --- the figures ---

Figure CharacterCreatorView::Puppet() const { return _look._gender == Gender::Male ? _malePuppetController : _femalePuppetController; }
// Both figures, for what they share: colours and facing. Puppet gives the shown one alone, for
// features and height.
std::vector<Figure> CharacterCreatorView::Puppets() const { return {_malePuppetController, _femalePuppetController}; }
// Each stored record must carry its own gender. After a switch _look takes its gender from the
// record, and Puppet and this method choose by it.
Record& CharacterCreatorView::StoredLook(Gender gender) {
    return gender == Gender::Male ? static_cast<Record&>(_maleAppearanceData) : _femaleAppearanceData;
}

// Writes to the working look and both stored ones. If _look alone were changed, ToggleBodyType
// would bring back the old colour from the other body's record.
template <class Change>
void CharacterCreatorView::ChangeLooks(Change change) {
    for (Record* look : {&_look, &StoredLook(Gender::Male), &StoredLook(Gender::Female)}) change(*look);
}

// Heights come from the stored records and not from _look. Both cameras move, so the hidden figure
// is already framed when the body is switched.
void CharacterCreatorView::MoveCameraDefault(bool instant) {
    // A random roll passes through many setters that would each send the cameras somewhere else.
    // The flag holds them still for the whole roll.
    if (_isRandomizing) return;
    _malePuppetCameraController->MoveCameraDefault(StoredLook(Gender::Male)._height, instant);
    _femalePuppetCameraController->MoveCameraDefault(StoredLook(Gender::Female)._height, instant);
}
void CharacterCreatorView::MoveCameraFace() {
    if (_isRandomizing) return;
    _malePuppetCameraController->MoveCameraFace(StoredLook(Gender::Male)._height, false);
    _femalePuppetCameraController->MoveCameraFace(StoredLook(Gender::Female)._height, false);
}

// A change of the face can't be seen from behind.
void CharacterCreatorView::TurnToFront(bool always) {
    using ::Character::LookDirectionExtensionMethods::GetNorthSouthComponent;
    if (_isRandomizing) return;
    // The shown figure's facing stands for both, because they turn together. With always set, a
    // figure that already faces the front is brought to south-east too.
    if (always || GetNorthSouthComponent(Puppet()->GetLookDirection()) == LookDirection::North)
        for (const auto& puppet : Puppets()) puppet->SetLookDirection(LookDirection::SouthEast);
}

void CharacterCreatorView::TurnPuppetClockwise() {
    for (const auto& puppet : Puppets()) puppet->TurnClockwise();
}
void CharacterCreatorView::TurnPuppetCounterClockwise() {
    for (const auto& puppet : Puppets()) puppet->TurnCounterClockwise();
}

// --- pages ---

void CharacterCreatorView::ButtonForSubMenuPressed(Engine::Ref<Engine::Object> tabButton) {
    for (std::size_t i = 0; i < _tabs.size(); ++i) {
        // The control passes its object, so the tab is found by comparing addresses. The pressed
        // tab can't be pressed again while its page is open.
        const bool isPressed = &_tabs[i].button->Owner() == tabButton.Get();
        _tabs[i].button->SetInteractable(!isPressed);
        if (_tabs[i].selected) _tabs[i].selected->SetActive(isPressed);
        if (_tabs[i].unselected) _tabs[i].unselected->SetActive(isPressed);
        if (!isPressed) continue;
        _currentTabIndex = static_cast<int>(i);
        // Row and grid position belong to the page that was left, so they start over before the
        // glyph is placed.
        _currentRowIndex = _colorGridIndex = 0;
        PlaceLockGlyph();
        // The tab at index 1 is the one that brings the cameras to the face, so the order of _tabs
        // in the scene matters.
        if (i == 1) MoveCameraFace();
        else MoveCameraDefault();
        TurnToFront(false);
    }
}

// Writes the texts anew from _look, so callers must change _look first. A switch of body changes
// several of them at once, which is why they aren't updated singly.
void CharacterCreatorView::UpdateAllValues() {
    using ::Util::ExtensionMethods::FloatExtensions::RoundToInt;
    _bodyTypeValue->SetText(::Character::GenderExtensions::GetLocalizedString(_look._gender));
    _heightValue->SetText(std::to_string(RoundToInt(_look._height)) + " cm");
    for (int i = 0; i < FeatureCount; ++i) {
        const auto feature = static_cast<Feature>(i);
        (this->*Features[i].Value)->SetText(std::to_string(GetCurrentIndex(feature)));
    }
}

// --- body ---

void CharacterCreatorView::ToggleBodyType() {
    // The order matters: the edited look is put away under its own gender before the other record
    // is taken out. Otherwise the features chosen for the body that is left would be lost.
    // Starting from male, this writes the male record and the next line reads the female one; a
    // second toggle brings the male features back.
    StoredLook(_look._gender) = _look;
    _look = StoredLook(_look._gender == Gender::Male ? Gender::Female : Gender::Male);
    UpdateAllValues();
    MoveCameraDefault();
    TurnToFront(true);
    // Stays up for the half second of the cross-fade, while both images are partly visible. The
    // callback at the end of the sequence takes it down.
    _blocker->SetActive(true);
    Engine::Sequence fade;
    fade.Append(Engine::FadeTo(*_malePuppetImage, _look._gender == Gender::Male ? 1 : 0, 0.5f));
    fade.Join(Engine::FadeTo(*_femalePuppetImage, _look._gender == Gender::Female ? 1 : 0, 0.5f));
    fade.AppendCallback({this, [this] { _blocker->SetActive(false); }});
}

// Clamps first, so the buttons simply stop at the ends: 198 and a step of 5 give 203, which
// becomes 200. The stored height is written at once, unlike a feature, because MoveCameraDefault
// reads it there.
void CharacterCreatorView::SetHeight(float height) {
    _look._height = std::clamp(height, MinHeight, MaxHeight);
    StoredLook(_look._gender)._height = _look._height;
    Puppet()->SetHeight(_look._height);
    UpdateAllValues();
    const auto& camera = _look._gender == Gender::Male ? _malePuppetCameraController : _femalePuppetCameraController;
    MoveCameraDefault(camera->CameraState() == 0);
}

// --- features ---

static bool Fits(const ::Character::GenderedFrontBackAssetReferenceData& option, Gender gender) {
    // An option for Both suits either body, so it is counted in the numbering of each.
    return option.gender == gender || option.gender == Gender::Both;
}
// No reference gives an empty key, which FindNextData reads as nothing chosen.
static std::string KeyOf(const Reference& reference) { return reference ? reference->RuntimeKey() : std::string(); }

// Finds the neighbour of what is worn now by its front key. MayBeNone is turned round on the way:
// a part that may be none need not have a value.
void CharacterCreatorView::Step(Feature feature, bool isForward) {
    const FeatureRow& row = Features[feature];
    SetFeature(feature, FindNextData(this->*row.All, KeyOf(_look.*row.Front), isForward, !row.MayBeNone));
}

// The common end of stepping and chance. It writes the option into _look and then dresses the
// shown figure from it; the stored record follows at the next ToggleBodyType. An empty option
// clears the part.
void CharacterCreatorView::SetFeature(Feature feature, const Option& option) {
    const FeatureRow& row = Features[feature];
    const auto set = [&](Reference& reference, const Engine::AssetReference& art) {
        // An invalid asset is kept as no reference at all, so that it is later taken for none and
        // not for an unknown key.
        reference = art.IsValid() ? Reference(art) : std::nullopt;
    };
    set(_look.*row.Front, option ? option->front : Engine::AssetReference());
    // Written even if the option has no back art; otherwise a style without a back would keep the
    // back of the one before.
    if (row.Back) set(_look.*row.Back, option ? option->back : Engine::AssetReference());
    row.Show(*Puppet(), _look);
    UpdateAllValues();
    MoveCameraFace();
    // Relies on the order of the enum: the parts before HairStyle lie on the face. Hair and beard
    // have back parts as well and leave the facing alone.
    if (feature < HairStyle) TurnToFront(false);
}

// Beyond the last one comes none, or the first one again for what everybody has.
CharacterCreatorView::Option CharacterCreatorView::FindNextData(
    const Options& options, const std::string& key, bool isForward, bool mustHaveValue) const {
    // Pointers spare copies of the options, and turning the list round lets one forward search
    // serve both directions.
    std::vector<const Options::value_type*> order;
    for (const auto& option : options) order.push_back(&option);
    if (!isForward) std::reverse(order.begin(), order.end());
    const auto fits = [this](const auto* option) { return Fits(*option, _look._gender); };
    // Gives the first option from a place onwards that suits the shown body, or none.
    const auto answer = [&](auto from) {
        const auto found = std::find_if(from, order.end(), fits);
        return found != order.end() ? Option(**found) : Option();
    };
    // With nothing worn, forward gives the first fitting option and backward the last, since the
    // list is turned round by then.
    if (key.empty()) return answer(order.begin());
    const auto now = std::find_if(order.begin(), order.end(),
        [&](const auto* option) { return option->front.RuntimeKey() == key || option->back.RuntimeKey() == key; });
    // Take three fitting options A, B and C. Forward from B gives C. Forward from C finds nothing
    // more, so a scar becomes none and the next press gives A, while a nose goes straight to A. A
    // key that isn't in the list ends like C.
    if (now != order.end())
        if (const Option next = answer(now + 1)) return next;
    return mustHaveValue ? answer(order.begin()) : Option();
}

// Counts the options for the shown body alone, starting at 1. With options for male, female and
// both, in that order, the third reads 2 on either figure. 0 stands for none and for a key that
// isn't in the list.
int CharacterCreatorView::GetCurrentIndex(Feature feature) const {
    const FeatureRow& row = Features[feature];
    const std::string key = KeyOf(_look.*row.Front);
    int index = 0;
    for (const auto& option : this->*row.All) {
        if (!Fits(option, _look._gender)) continue;
        ++index;
        // An option without front art could match an empty key, and that must still read 0.
        if (option.front.RuntimeKey() == key) return key.empty() ? 0 : index;
    }
    return 0;
}

// --- colours ---

void CharacterCreatorView::MarkSwatch(ColorKind kind, std::size_t chosen) {
    const Swatches& swatches = this->*Colors[kind].All;
    for (std::size_t i = 0; i < swatches.size(); ++i) {
        // This is also the only record of which swatch was chosen: the synchronize toggle later
        // finds the hair swatch by its not being interactable.
        swatches[i]->SetInteractable(i != chosen);
        // A swatch may do without a child of this name; it then shows its state by the button
        // alone.
        if (const auto frame = swatches[i]->Owner().ChildByName("Chosen")) frame->SetActive(i == chosen);
    }
}

// Colours are shared, so unlike SetFeature this reaches the hidden figure as well.
void CharacterCreatorView::ApplyColor(ColorKind kind, const Color& color) {
    ChangeLooks([&](Record& look) { look.*Colors[kind].Shade = color; });
    for (const auto& puppet : Puppets()) ((*puppet).*Colors[kind].Show)(color);
}

// Pressed and random swatches both come here. An object that isn't among the swatches of this kind
// changes nothing.
void CharacterCreatorView::ChooseColor(ColorKind kind, const Engine::Ref<Engine::Object>& swatch) {
    const Swatches& swatches = this->*Colors[kind].All;
    const auto found = std::find_if(swatches.begin(), swatches.end(), [&](const auto& each) { return &each->Owner() == swatch.Get(); });
    if (found == swatches.end()) return;
    const auto index = static_cast<std::size_t>(found - swatches.begin());
    // The colour is read from the swatch's own picture, so the player gets what he sees and no
    // second list of colours has to be kept in step.
    const Color color = swatch->Get<Engine::Image>()->Color();
    MarkSwatch(kind, index);
    ApplyColor(kind, color);
    // While the toggle is on, hair and beard follow each other. The other kind is marked and
    // applied directly, because ChooseColor with the other's own swatch would come back here and
    // go on without end.
    if ((kind == HairColor || kind == FacialHairColor) && _synchronizeHairAndFacialHairColorToggle->IsOn()) {
        const ColorKind other = kind == HairColor ? FacialHairColor : HairColor;
        MarkSwatch(other, index);
        ApplyColor(other, color);
    }
    if (kind == SkinTone) MoveCameraDefault();
    if (kind != EyeColor) return;
    MoveCameraFace();
    TurnToFront(false);
}

void CharacterCreatorView::OnSynchronizeHairAndFacialHairColorToggleChanged(bool isOn) {
    // Switching off leaves the beard in its present colour; from then on the two may differ.
    if (!isOn) return;
    ApplyColor(FacialHairColor, _look._hairColor);
    // Hair leads here, whichever of the two was changed last. If no hair swatch was chosen yet,
    // the position past the end is passed on, and with rows of equal length no beard swatch is
    // marked.
    const auto chosen = std::find_if(_hairColors.begin(), _hairColors.end(), [](const auto& swatch) { return !swatch->Interactable(); });
    MarkSwatch(FacialHairColor, static_cast<std::size_t>(chosen - _hairColors.begin()));
}

// --- by chance ---

bool CharacterCreatorView::IsLocked(const Engine::Ref<Engine::Toggle>& lock) const { return lock && lock->IsOn(); }

CharacterCreatorView::Option CharacterCreatorView::FindRandomData(const Options& options) const {
    // Draws from a copy and removes each misfit, so the search ends even if nothing suits the
    // body, and misfits don't favour one fitting option over another.
    Options rest = options;
    while (!rest.empty()) {
        const auto picked = rest.begin() + Engine::Random::Range(0, static_cast<int>(rest.size()));
        if (Fits(*picked, _look._gender)) return *picked;
        rest.erase(picked);
    }
    return {};
}

void CharacterCreatorView::RandomizeFeature(Feature feature) {
    const FeatureRow& row = Features[feature];
    if (IsLocked(this->*row.Lock)) return;
    const Options& options = this->*row.All;
    // None gets about the chance of one option: with 10 options, a value below 0.1. The divisor is
    // at least 1, so an empty list doesn't divide by zero.
    const bool isNone = row.MayBeNone && Engine::Random::Value() < 1 / static_cast<float>(std::max<std::size_t>(options.size(), 1));
    SetFeature(feature, isNone ? Option() : FindRandomData(options));
}

void CharacterCreatorView::RandomizeColor(ColorKind kind) {
    const Swatches& swatches = this->*Colors[kind].All;
    // An empty row leaves nothing to pick, and the index below would point past its end.
    if (IsLocked(this->*Colors[kind].Lock) || swatches.empty()) return;
    const int picked = Engine::Random::Range(0, static_cast<int>(swatches.size()));
    // Takes the same way as a pressed swatch, so the mark, the stored looks and the paired colour
    // follow.
    ChooseColor(kind, &swatches[static_cast<std::size_t>(picked)]->Owner());
}

// The order matters. The body is settled before the features, because FindRandomData picks for its
// gender. The colours come before them too, because SetFeature dresses the parts with the colours
// in _look.
void CharacterCreatorView::RandomizeAppearance() {
    _isRandomizing = true;
    RandomizeColor(SkinTone);
    if (!IsLocked(_bodyTypeLock) && Engine::Random::Value() > 0.5f) ToggleBodyType();
    if (!IsLocked(_heightLock)) SetHeight(Engine::Random::Range(MinHeight, MaxHeight));
    RandomizeColor(EyeColor);
    const bool isPaired = _synchronizeHairAndFacialHairColorToggle->IsOn();
    // While paired, either colour drags the other along. If the beard is locked, a roll for the
    // hair would change it too, so the hair is left out, and the next line does the same for a
    // locked hair. With neither locked both are rolled, and the second colour stays on both.
    if (!isPaired || !IsLocked(_facialHairColorLock)) RandomizeColor(HairColor);
    if (!isPaired || !IsLocked(_hairColorLock)) RandomizeColor(FacialHairColor);
    for (int feature = 0; feature < FeatureCount; ++feature) RandomizeFeature(static_cast<Feature>(feature));
    _isRandomizing = false;
}

// --- his house ---

void CharacterCreatorView::StepLineage(int direction) {
    const int first = static_cast<int>(::Character::Lineage::Radevizoz), count = static_cast<int>(::Character::Lineage::Leontari);
    const int now = static_cast<int>(Lineage.value_or(::Character::Lineage::Radevizoz));
    // Places are counted from the first lineage. A step back from it gives -1, and the remainder
    // in C++ would keep that sign, so count is added first: with a count of 5, (0 - 1 + 5) % 5 is
    // 4, the last place.
    Lineage = static_cast<::Character::Lineage>((now - first + direction + count) % count + first);
    UpdateLineageUI();
}

void CharacterCreatorView::UpdateLineageUI() {
    using namespace ::Character::LineageExtensionMethods;
    // The value may be empty, and the lines below dereference it.
    if (!Lineage) Lineage = ::Character::Lineage::Radevizoz;
    _lineageHeader->SetText(GetLocalizedName(*Lineage));
    _lineageDescription->SetText(GetLocalizedDescription(*Lineage));
    _lineageEffect->SetText(GetLocalizedEffectString(*Lineage));
    const auto icon = std::find_if(_lineageIcons.begin(), _lineageIcons.end(), [](const auto& each) { return each.Lineage == *Lineage; });
    // A lineage without an entry keeps the picture that was shown before.
    if (icon != _lineageIcons.end()) _lineageIcon->SetPicture(icon->Icon);
}

// --- leaving ---

void CharacterCreatorView::TryStartGame() {
    // Once a fade to another scene has begun, no new question may be asked.
    if (_isLoadingIntroScene) return;
    const std::string& name = _characterNameInputField->Text();
    if (Engine::Utf16Length(name) < MinNameLength)
        return ConfirmPopup::ShowNotice(_nameLengthLocalizedString.Get(), ConfirmPopupTextStyle::Exocet);
    if (name.find('"') != std::string::npos)
        return ConfirmPopup::ShowNotice(
            _invalidNameCharacterLocalizedString.Get(::Util::ExtensionMethods::StringExtensions::AddHighlight("\"")),
            ConfirmPopupTextStyle::Exocet);
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(_confirmStartGameLocalizedString.Get(), {this, [this](bool isSure) {
                                                                                                    if (isSure) HandOver();
                                                                                                }});
}

std::string CharacterCreatorView::ChosenName() { return Engine::IsBlank(CharacterName) ? "Player" : CharacterName; }

void CharacterCreatorView::HandOver() {
    // exchange sets the flag and gives its old value in one step. A second confirmation ends here
    // and can't save the newcomer twice.
    if (std::exchange(_isLoadingIntroScene, true)) return;
    Analytics::SendStartFunnelEvent(Analytics::StartFunnelEvents::SF_CharacterCreationFinished);
    Analytics::LineageSelected(Lineage.value_or(::Character::Lineage::Radevizoz));
    // Written before the copy below, or the character handed over would lack it.
    _look._tattooColor = Record::UsualTattooColor;
    // The clothes belong to the picture, not to him.
    CharacterAppearanceData = _look.DeepCopy(false);
    // Only the copy loses what is in the hands; _look stays as the figure wears it.
    CharacterAppearanceData->_leftHandHeldItemVisuals = CharacterAppearanceData->_rightHandHeldItemVisuals = nullptr;
    // Set before ChosenName is called, since that method reads this static value and not the
    // field.
    CharacterName = _characterNameInputField->Text();
    // Saved before the fade, so the newcomer is handed to the manager before the intro scene
    // loads. Without a manager the static values alone carry him over.
    if (const auto saves = ::Core::SaveManager::Instance)
        saves->SaveNewcomer(ChosenName(), *CharacterAppearanceData, Lineage.value_or(::Character::Lineage::Radevizoz));
    Analytics::OnTutorialBegin();
    // The scene is loaded when the fade is complete, so the change happens out of sight.
    GlobalCanvas::Instance->FadeOut(0.5f, 0.5f).OnComplete({this, [this] {
                                                                Analytics::LogToCrashlytics("Loading scene: intro");
                                                                Engine::SceneLoader::Load(_introScene);
                                                            }});
}

void CharacterCreatorView::CloseButtonPressed() {
    if (_isLoadingIntroScene) return;
    // The key that leaves the page also leaves the field, which may have heard it first.
    if (Engine::TextField::TypedInThisFrame() == _characterNameInputField) return _characterNameInputField->StopTyping();
    const auto leave = [this](bool isSure) {
        // Shares its flag with HandOver, so starting and leaving exclude each other: what is
        // confirmed first wins.
        if (!isSure || std::exchange(_isLoadingIntroScene, true)) return;
        // Emptied so that no later reader takes an abandoned character for a finished one.
        CharacterAppearanceData.reset();
        Lineage.reset();
        GlobalCanvas::Instance->FadeOut(0.5f, 0.5f).OnComplete({this, [this] {
                                                                    Analytics::LogToCrashlytics("Loading scene: start");
                                                                    Engine::SceneLoader::Load(_startScene);
                                                                }});
    };
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(
        _confirmExitLocalizedString.Get(), {this, leave}, 0, ConfirmPopupTextStyle::Merriweather);
}

}
