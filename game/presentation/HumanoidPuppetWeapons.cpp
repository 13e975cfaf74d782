/*
 * Chooses which weapon holders of the two rigs are seen, fills them with the art of held items,
 * fades the puppet and plays eating and drinking. A hand has four holders on each rig, for drawn
 * or sheathed and plain or mirrored, and SetCorrectWeaponHolderActive shows at most one of them
 * from the rig's flip and the sheathed and hidden flags. Whatever changes one of these has to call
 * it afterwards. Methods that wait remember _owner first and compare it on waking, because the
 * puppet may have changed hands by then.
 */
#include "engine/animate/Animator.h"
#include "engine/animate/PuppetRig.h"
#include "engine/draw/Renderer.h"
#include "engine/object/Guard.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "game/character/ClothingPiece.h"
#include "game/character/LookDirectionExtensionMethods.h"
#include "game/core/CoroutineManager.h"
#include "game/items/ConsumableAnimationType.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/rig/RigHolders.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/FloatExtensions.h"
#include "game/util/PoolManager.h"
#include "game/util/RigidbodyExtensions.h"

namespace Character {

using Task = HumanoidPuppetController::Task;
using Holder = Engine::Ref<Rig::WeaponHolder>;

// --- which holder is seen ---

// On one rig. A mirrored picture shows the mirrored ones, which hang on the other side: so a sword stays where it was seen.
struct HumanoidPuppetController::HandHolders {
    // The order counts: HoldersOf fills these by position. A new field in the middle would shift
    // the ones behind it without an error, as they share one type.
    Holder Drawn, Flipped, Sheathed, SheathedFlipped;
};

HumanoidPuppetController::HandHolders HumanoidPuppetController::HoldersOf(bool isFront, bool isLeft) const {
    if (isFront && isLeft)
        return {
            _frontLeftWeaponHolder, _frontLeftWeaponHolderFlipped, _frontLeftWeaponHolderSheathed, _frontLeftWeaponHolderSheathedFlipped};
    if (isFront)
        return {_frontRightWeaponHolder, _frontRightWeaponHolderFlipped, _frontRightWeaponHolderSheathed,
            _frontRightWeaponHolderSheathedFlipped};
    if (isLeft)
        return {_backLeftWeaponHolder, _backLeftWeaponHolderFlipped, _backLeftWeaponHolderSheathed, _backLeftWeaponHolderSheathedFlipped};
    // What is left after the three tests is the right hand of the back rig. A rig may lack some of
    // the holders, so callers have to expect empty references in the result.
    return {_backRightWeaponHolder, _backRightWeaponHolderFlipped, _backRightWeaponHolderSheathed, _backRightWeaponHolderSheathedFlipped};
}

std::vector<Holder> HumanoidPuppetController::AllWeaponHolders() const {
    // Two rigs, two hands and four holders make 16, and the consumable holder makes 17 at most.
    std::vector<Holder> all;
    for (const bool isFront : {true, false})
        for (const bool isLeft : {true, false}) {
            const HandHolders hand = HoldersOf(isFront, isLeft);
            all.insert(all.end(), {hand.Drawn, hand.Flipped, hand.Sheathed, hand.SheathedFlipped});
        }
    all.push_back(_frontRightConsumableHolder);
    // Holders that aren't set are taken out, so callers can use what they get without testing it.
    std::erase(all, Holder());
    return all;
}

// Each rig goes by its own flip. If a rig is flipped and LeftWeaponSheathed is set, its left hand
// shows SheathedFlipped, and Drawn, Flipped and Sheathed go off. With LeftWeaponHidden set, all
// four go off.
void HumanoidPuppetController::SetCorrectWeaponHolderActive() {
    for (const bool isFront : {true, false}) {
        const auto& rig = isFront ? Front() : Back();
        const bool isFlipped = rig && rig->Flip();
        for (const bool isLeft : {true, false}) {
            const bool isSheathed = isLeft ? LeftWeaponSheathed : RightWeaponSheathed;
            const bool isHidden = isLeft ? LeftWeaponHidden : RightWeaponHidden;
            const HandHolders hand = HoldersOf(isFront, isLeft);
            const Holder& shown = isSheathed ? (isFlipped ? hand.SheathedFlipped : hand.Sheathed) : (isFlipped ? hand.Flipped : hand.Drawn);
            for (const Holder& holder : {hand.Drawn, hand.Flipped, hand.Sheathed, hand.SheathedFlipped})
                if (holder) holder->SetActive(!isHidden && holder == shown);
        }
    }
}

// The base has to turn the rigs first, since the choice of holder reads their flip.
void HumanoidPuppetController::SetLookDirection(LookDirection direction) {
    PuppetController::SetLookDirection(direction);
    SetCorrectWeaponHolderActive();
}

// --- what he holds ---

Task HumanoidPuppetController::LoadLeftHandHeldItemVisuals(Visuals itemVisuals, ::Character::Gender gender) {
    return LoadHandHeldItemVisuals(true, itemVisuals, gender);
}
Task HumanoidPuppetController::LoadRightHandHeldItemVisuals(Visuals itemVisuals, ::Character::Gender gender) {
    return LoadHandHeldItemVisuals(false, itemVisuals, gender);
}

// The art of one side is that of the plain picture for the hand of this side, and that of the mirrored one for the other hand. What has
// no art of its own for the belt hangs there as it is held.
Task HumanoidPuppetController::LoadHandHeldItemVisuals(bool isLeft, Visuals itemVisuals, ::Character::Gender gender) {
    const HandHolders front = HoldersOf(true, isLeft), back = HoldersOf(false, isLeft);
    // Taken before the wait. If the puppet belongs to somebody else when the art has come, the
    // routine leaves the holders and the alpha to him.
    const int owner = _owner;
    std::vector<Task> loads;
    // Starts with all four places; each one that gets art is struck off. What remains is loaded
    // with empty references at the end. That loop runs over a copy, because load itself erases
    // from this list.
    std::vector empty = {&HandHolders::Drawn, &HandHolders::Flipped, &HandHolders::Sheathed, &HandHolders::SheathedFlipped};
    const auto load = [&](Holder HandHolders::* place, const Engine::AssetReference& frontArt, const Engine::AssetReference& backArt) {
        std::erase(empty, place);
        // Which of them is seen is decided when all have come.
        for (const auto& [holder, art] : {std::pair(front.*place, frontArt), {back.*place, backArt}})
            if (holder) loads.push_back(holder->LoadAssetReference(art, holder->ActiveSelf()));
    };
    if (itemVisuals)
        for (const auto& piece : itemVisuals->clothingPieces) {
            const bool isLeftPiece =
                piece.clothingPiece == ClothingPiece::HandHeldLeft || piece.clothingPiece == ClothingPiece::SheathedLeft;
            const bool isRightPiece =
                piece.clothingPiece == ClothingPiece::HandHeldRight || piece.clothingPiece == ClothingPiece::SheathedRight;
            if (!isLeftPiece && !isRightPiece) continue;
            // Loading the left hand, a HandHeldLeft piece goes to Drawn, since its side is that of
            // the hand. A HandHeldRight piece goes to Flipped, the holder seen when the rig is
            // mirrored.
            const bool isFlipped = isLeftPiece != isLeft;
            const auto drawn = isFlipped ? &HandHolders::Flipped : &HandHolders::Drawn;
            const auto sheathed = isFlipped ? &HandHolders::SheathedFlipped : &HandHolders::Sheathed;
            const ClothingPiece sheathedPiece = isLeftPiece ? ClothingPiece::SheathedLeft : ClothingPiece::SheathedRight;
            for (const auto& art : piece.assets) {
                if (art.gender != gender && art.gender != Gender::Both) continue;
                const bool isSheathedArt = piece.clothingPiece == sheathedPiece;
                if (!isSheathedArt) load(drawn, art.front, art.back);
                // A sword with HandHeldLeft art alone fills both Drawn and Sheathed with it. If
                // there is SheathedLeft art for this gender too, the held piece fills Drawn, and
                // Sheathed is left to the piece made for it.
                if (isSheathedArt || !itemVisuals->HasClothingPiece(sheathedPiece, gender, false)) load(sheathed, art.front, art.back);
            }
        }
    // Nothing of what he held before stays where this one isn't shown.
    for (const auto place : std::vector(empty)) load(place, {}, {});
    // Front and back, drawn and sheathed are awaited together, so the weapon doesn't change in one
    // holder after another.
    co_await Engine::WhenAll(loads);
    if (!IsStillOwnedBy(owner)) co_return;
    // Each load kept the active state its holder had when the load began. Flags or look direction
    // may have changed since, so the choice is made anew.
    SetCorrectWeaponHolderActive();
    if (Alpha < 1) SetAlpha(Alpha);
}

Task HumanoidPuppetController::LoadRightConsumableItemVisuals(Visuals itemVisuals, ::Character::Gender gender) {
    if (!_frontRightConsumableHolder) co_return;
    if (!itemVisuals) {
        // An empty reference takes away what the hand held before.
        co_await _frontRightConsumableHolder->LoadAssetReference({}, true);
        co_return;
    }
    const auto [front, back] = itemVisuals->GetFrontAndBackAssetReferencesForClothingPiece(ClothingPiece::HandHeldRight, gender);
    // The front art is the one that goes in, as the consumable holder is on the front rig. That is
    // why PerformConsumeRoutine turns him to the south first.
    co_await _frontRightConsumableHolder->LoadAssetReference(front, true);
}

// --- fading ---

void HumanoidPuppetController::SetAlpha(float alpha) {
    // Kept so that art which arrives later can be given the same alpha at the end of its load.
    Alpha = alpha;
    for (const auto* parts : {&_frontRigParts, &_backRigParts})
        for (const RigPartData& part : *parts)
            if (part.addressableRigPart) part.addressableRigPart->SetAlpha(alpha);
    for (const auto* renderers : {&_frontUnderwearTops, &_frontUnderwearBottoms, &_backUnderwearTops, &_backUnderwearBottoms,
             &_extraFrontRenderers, &_extraBackRenderers})
        for (const auto& renderer : *renderers)
            if (renderer) renderer->SetAlpha(alpha);
    // No test for null is needed here, as AllWeaponHolders leaves empty references out.
    for (const Holder& holder : AllWeaponHolders()) holder->SetAlpha(alpha);
    SetShadowsAlpha(alpha);
}

// --- eating and drinking ---

void HumanoidPuppetController::PerformConsumeAnimation(
    Visuals consumableVisuals, ::Character::Gender gender, Engine::Callback<void()> onConsume, Engine::Callback<void()> onDone) {
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(
        PerformConsumeRoutine(std::move(consumableVisuals), gender, std::move(onConsume), std::move(onDone)));
}

// Turns him to the front, puts away the weapon that is in the way, plays the movement and calls
// onConsume at its set moment. Then it brings the weapon back and throws the leftover away. Losing
// the owner ends the movement early, but both callbacks are still called, onConsume before onDone.
// The parameters are taken by value because the routine outlives the call that started it.
Engine::Routine HumanoidPuppetController::PerformConsumeRoutine(
    Visuals consumableVisuals, ::Character::Gender gender, Engine::Callback<void()> onConsume, Engine::Callback<void()> onDone) {
    using namespace ConsumableAnimationTypeExtensions;
    using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo;
    const int owner = _owner;
    bool performed = false;
    // Whatever goes wrong in it, he puts the bottle away, and whoever waits for him goes on.
    const auto consume = [&] {
        // The flag is set before the callback runs, so neither the call after the loop nor one
        // made from within can perform it twice.
        if (!std::exchange(performed, true)) Engine::Guard([&] { onConsume(); }, [] { return "what a consumable does"; });
    };
    SetLookDirection(LookDirectionExtensionMethods::ForceSouth(GetLookDirection()));
    co_await Engine::NextFrame();
    if (IsStillOwnedBy(owner)) {
        const bool isMirrored = IsFlipped(), isInBattle = FrontAnimator()->GetBool(::Util::AnimatorStrings::InBattle);
        // The consumable is held on the right of the front rig. In a mirrored picture the left
        // weapon hangs there, on its flipped holder, so that is the one to put away.
        bool HumanoidPuppetController::* const isSheathed =
            isMirrored ? &HumanoidPuppetController::LeftWeaponSheathed : &HumanoidPuppetController::RightWeaponSheathed;
        // The old value is kept, as the weapon may have been sheathed already and then has to stay
        // so.
        const bool wasSheathed = std::exchange(this->*isSheathed, true);
        SetCorrectWeaponHolderActive();
        const ConsumableAnimationType type = ConsumableTypeExtensions::GetAnimationType(consumableVisuals->consumableType);
        const int state = GetAnimationStateHash(type, isInBattle);
        FrontAnimator()->Play(state);
        LoadRightConsumableItemVisuals(consumableVisuals, gender);
        // Gives the animator a frame to enter the state; the loop compares its hash right away.
        co_await Engine::NextFrame();

        while (IsStillOwnedBy(owner)) {
            const auto now = FrontAnimator()->CurrentState();
            // Without such a movement it is done at once.
            if (now.Hash != state && !performed) break;
            // If the moment were 0.6, the first frame at or past 0.6 would perform it, and later
            // frames pass by because performed is set. A long frame that skips the exact value
            // does no harm.
            if (!performed && ApproximatelyGreaterThanOrEqualTo(now.NormalizedTime, GetConsumeNormalizedTime(type))) {
                consume();
                if (type == ConsumableAnimationType::Eat && IsStillOwnedBy(owner)) LoadRightConsumableItemVisuals({}, gender);
            }
            // Ownership is tested again because onConsume has run code from elsewhere. A rig that
            // is switched off would not move on to the finish time, and the loop would wait for it
            // without end.
            if (!IsStillOwnedBy(owner) || !FrontAnimator()->Owner().IsActiveInHierarchy()) break;
            if (ApproximatelyGreaterThanOrEqualTo(now.NormalizedTime, GetFinishNormalizedTime(type, isInBattle))) break;
            co_await Engine::NextFrame();
        }
        if (IsStillOwnedBy(owner)) {
            // Flag first, then holders, as these are chosen by the flag. Another owner's flags are
            // left alone.
            this->*isSheathed = wasSheathed;
            SetCorrectWeaponHolderActive();
            // Has to come before the hand is emptied in the next step, as the leftover is copied
            // from what it holds.
            ThrowLeftoverAway(*consumableVisuals, isMirrored, isInBattle);
            LoadRightConsumableItemVisuals({}, gender);
        }
    }
    // Catches the cases in which the moment was not reached: no such movement, a rig switched off,
    // or an owner lost on the way.
    consume();
    onDone();
}

// To the side that he turns his back to. In a fight it lies there for a moment.
void HumanoidPuppetController::ThrowLeftoverAway(const ItemVisuals& consumableVisuals, bool isMirrored, bool isInBattle) {
    const auto held = _frontRightConsumableHolder ? _frontRightConsumableHolder->Component() : nullptr;
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    if (!held || !pools) return;
    // The copy is made beside the original, so it starts in the hand. After that it moves to a
    // parent outside the puppet and no longer follows him.
    const auto leftover = Engine::Instantiate(held->Owner(), held->Owner().Parent());
    leftover->SetParent(pools->ParentlessTransform());
    if (const int layer = Engine::Layers::Find("Battle"); layer >= 0) leftover->SetLayerWithDescendants(layer);
    const auto visual = leftover->Get<Rig::WeaponVisual>();
    visual->SetPhysicsEnabled(true, consumableVisuals.GetMass());
    const Engine::Vector2 place = Owner().Position();
    ::Util::ExtensionMethods::RigidbodyExtensions::ThrowAtTarget(
        *visual->GetRigidbody2D(), place + Engine::Vector2{isMirrored ? 1.0f : -1.0f, 0}, 0.3f);
    // Fading takes half a second, after which the copy is destroyed. In a fight two seconds pass
    // first, which makes 2.5 in all.
    Engine::Sequence sequence;
    if (isInBattle) sequence.AppendInterval(2);
    sequence.Append(Engine::Tween::Progress(visual, [visual](float progress) { visual->SetAlpha(1 - progress); }, 0.5f));
    sequence.AppendCallback({leftover, [leftover] { leftover->Destroy(); }});
    sequence.SetLink(leftover);
}

}
