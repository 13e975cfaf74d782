/*
 * Checks how a person is put together from pictures and how it turns, fights, drinks and fades.
 * The fixture makes one puppet from the Person template; tests ask it to load looks, wait for the
 * pictures to arrive, and read back through Seen and Shows which ones are visible. Loading takes
 * time, so many tests turn on what happens when a newer wish, a reset or a destruction comes
 * first. The last fixture also draws offscreen to count the calls that one dressed person costs.
 */
#include "engine/animate/AnimationClip.h"
#include "engine/animate/Animator.h"
#include "engine/animate/PuppetRig.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/object/Scene.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "game/battles/AttackAnimation.h"
#include "game/battles/AttackAnimationSettings.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/ClothingPiece.h"
#include "game/character/LookDirection.h"
#include "game/items/ItemVisuals.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/RigToCharacterRelay.h"
#include "game/presentation/rig/RigHolders.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Character::CharacterAppearanceData;
using Character::Gender;
using Character::HumanoidPuppetController;
using Character::LookDirection;
using Engine::AssetReference;

class HumanoidPuppetTests : public WorldTest {
protected:
    // The display can be chosen so that a derived fixture can draw; the tests here need none.
    explicit HumanoidPuppetTests(Engine::Display display = Engine::Display::None) : WorldTest(display) {}
    void SetUp() override {
        WorldTest::SetUp();
        Puppet = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("characters/Person"))->Get<HumanoidPuppetController>();
        Frames(2);
    }
    static Engine::Asset<ItemVisuals> Look(const std::string& name) { return Engine::LoadAsset<ItemVisuals>("items/looks/" + name); }
    static CharacterAppearanceData Person(const std::string& hair, float height = 170) {
        CharacterAppearanceData record;
        record._height = height;
        record._skinColor = record._hairColor = {1, 0.5f, 0.25f, 1};
        // An empty name leaves the hair unset, which gives a bald figure for tests where hair
        // would only get in the way.
        if (!hair.empty()) record._frontHair = AssetReference("characters/hair/" + hair);
        return record;
    }
    // What the front of the figure shows, switched on or not by whatever hides the whole rig: "bun", "front_torso".
    std::vector<std::string> Seen() const {
        std::vector<std::string> seen;
        const Engine::Object& rig = Puppet->Front()->Owner();
        for (const auto& picture : rig.FindAllBelow<Engine::SpriteRenderer>(true)) {
            bool isShown = static_cast<bool>(picture->Picture());
            // Walks up from the picture and stops below the rig, so every parent in between must
            // be active while the rig's own switch is left out.
            for (const Engine::Object* each = &picture->Owner(); each != &rig; each = each->Parent().Get())
                isShown = isShown && each->IsActive();
            if (isShown) seen.push_back(picture->Picture()->Key());
        }
        return seen;
    }
    bool Shows(const std::string& part) const {
        const auto seen = Seen();
        // Matches any part of a key, so "hair_" stands for every hairstyle and
        // "shield_common_inside" for one exact side.
        return std::any_of(seen.begin(), seen.end(), [&](const std::string& key) { return key.find(part) != std::string::npos; });
    }

    Engine::Ref<HumanoidPuppetController> Puppet;
};

TEST_F(HumanoidPuppetTests, AWeaponPointsAtWhomItStrikes) {
    const auto attacks = Engine::LoadAsset<Battles::AttackAnimationSettings>("characters/attacks");
    Puppet->LeftWeaponSheathed = Puppet->RightWeaponSheathed = false;
    for (const auto& [side, ahead] : {std::pair(LookDirection::SouthEast, 1.0f), {LookDirection::SouthWest, -1.0f}}) {
        Puppet->SetLookDirection(side);
        const bool isMirrored = Puppet->IsFlipped();
        for (const char* weapon : {"Dagger", "Rapier", "Spear", "Sword", "Katana", "Axe", "Mace", "Hammer"})
            for (const bool isLeft : {false, true}) {
                // A mirrored left hand moves as the right one does.
                const std::string blow = std::string(weapon) + (isLeft != isMirrored ? "Left" : "Right");
                const auto animation = static_cast<Battles::AttackAnimation>(*Engine::EnumTypeOf<Battles::AttackAnimation>().Parse(blow));
                // The clip starts at the moment of the hit, so a single frame is enough to pose
                // the hand as it strikes.
                Puppet->FrontAnimator()->Play(blow, 0, attacks->GetTimings(animation, {}).HitTime);
                Frames(1);
                const auto hand = isLeft ? (isMirrored ? Puppet->FrontLeftWeaponHolderFlipped() : Puppet->FrontLeftWeaponHolder())
                                         : (isMirrored ? Puppet->FrontRightWeaponHolderFlipped() : Puppet->FrontRightWeaponHolder());
                // One unit along the weapon, measured sideways towards the opponent. The sign of
                // ahead makes the same check serve both sides.
                const float reach = (hand->Owner().PointToWorld({0, 1, 0}) - hand->Owner().Position()).X * ahead;
                // More than 0.7 of the full length means that the weapon is within about 45
                // degrees of level. The scale is taken as an absolute value because a mirrored
                // hand may have a negative one.
                EXPECT_GT(reach, 0.7f * std::abs(hand->Owner().WorldScale().Y)) << blow << (isMirrored ? ", mirrored" : "");
            }
    }
}

TEST_F(HumanoidPuppetTests, AWeaponThatFallsLiesDown) {
    Engine::Object::Create("Floor")->Add<Engine::BoxCollider>()->SetSize({20, 1});
    for (const char* look : {"axe_common", "hammer_common", "mace_common", "sword_common", "spear_common"}) {
        const auto weapon = Engine::Instantiate(Engine::LoadAsset<Engine::Template>(std::string("characters/held/") + look));
        weapon->SetPosition({0, 3, 0});
        // Three degrees off upside down, so that the weapon does not start out perfectly balanced
        // on its head.
        weapon->SetRotation(Engine::Quaternion::AboutZ(183));  // head down
        weapon->Get<Rig::WeaponVisual>()->SetPhysicsEnabled(true, 2);
        Seconds(4);
        const auto along = weapon->PointToWorld({0, 1, 0}) - weapon->Position();
        // Above 0.9 the weapon lies within about 26 degrees of level, pointing either way.
        EXPECT_GT(std::abs(along.X), 0.9f) << look;
        // The floor is centred on zero, so a weapon below that has fallen through it.
        EXPECT_GT(weapon->Position().Y, 0) << look;

        // Whoever runs past neither stumbles nor kicks it away.
        const auto place = weapon->Position();
        const auto passer = Engine::Object::Create("Passer");
        passer->SetPosition({-4, 1.1f, 0});
        passer->Add<Engine::BoxCollider>();
        const auto body = passer->Add<Engine::Body>();
        body->SetGravityScale(0);
        // Without gravity he keeps his height, and at 8 units a second he gets from -4 to 4 in one
        // second. Ending short of 3.9 means that something slowed him.
        body->SetVelocity({8, 0});
        Seconds(1);
        EXPECT_GT(passer->Position().X, 3.9f) << look;
        EXPECT_EQ(weapon->Position(), place) << look;
        // Both are removed so that the next weapon falls on an empty floor.
        passer->Destroy();
        weapon->Destroy();
    }
}

TEST_F(HumanoidPuppetTests, OfManyRecordsTheLastOneIsShownAlone) {
    // All three are asked for without a frame in between, so the later ones arrive while the first
    // is still loading.
    for (const char* hair : {"bun", "long", "short"}) Puppet->LoadCharacterAppearanceData(Person(hair));
    Seconds(1.5);
    EXPECT_TRUE(Shows("hair_short"));
    EXPECT_FALSE(Shows("hair_bun"));
    EXPECT_FALSE(Shows("hair_long"));

    // One that waits while the figure goes into the pool is no business of its next owner.
    Puppet->LoadCharacterAppearanceData(Person("bun"));
    Puppet->LoadCharacterAppearanceData(Person("long"));
    Puppet->LoadEquipmentItemVisuals(EquipmentType::HeadArmor, Look("helmet_rare"), Gender::Male, true);
    // The reset must finish although loads are still under way, and none of them may put hair or a
    // helmet on the figure afterwards.
    const auto reset = Puppet->ResetPuppet();
    Seconds(1.5);
    EXPECT_TRUE(reset.IsDone());
    EXPECT_FALSE(Shows("hair_"));
    EXPECT_FALSE(Shows("helmet"));
    // A figure that was reset must still accept a new record, and the hair dropped before must not
    // turn up with it.
    Puppet->LoadCharacterAppearanceData(Person("crown"));
    Seconds(1.5);
    EXPECT_TRUE(Shows("hair_crown"));
    EXPECT_FALSE(Shows("hair_long"));
}

// Pictures take a while to come.
TEST_F(HumanoidPuppetTests, ALatePictureFollowsWhatWasChosenMeanwhile) {
    CharacterAppearanceData record = Person("bun");
    Puppet->LoadCharacterAppearanceData(record);
    Seconds(1);
    const Engine::Color green{0, 1, 0, 1};
    Puppet->SetFrontHairAsset(AssetReference("characters/hair/long"), record._hairColor, true);
    Puppet->SetNoseAsset(AssetReference("characters/noses/hooked"), record._skinColor, true);
    // The colours change before the new hair and nose have arrived. Both were requested with the
    // old colour, so they must take the current one when they appear.
    Puppet->SetHairColor(green);
    Puppet->SetSkinColor(green);
    Seconds(1);
    int painted = 0;
    for (const auto& picture : Puppet->Front()->Owner().FindAllBelow<Engine::SpriteRenderer>()) {
        const std::string key = picture->Picture() ? picture->Picture()->Key() : "";
        // Only the two late pictures matter here; the count below makes sure that both were found
        // and the loop did not pass by checking nothing.
        if (!key.ends_with("hair_long") && !key.ends_with("nose_hooked")) continue;
        EXPECT_EQ(picture->Color(), green) << key;
        ++painted;
    }
    EXPECT_EQ(painted, 2);
    EXPECT_EQ(Puppet->GetAppearanceData(false, false)._hairColor, green);

    Puppet->LoadEquipmentItemVisuals(EquipmentType::ChestArmor, Look("armor_common"), Gender::Male, true);
    // The record lists no equipment, so loading it cancels the armour that was asked for just
    // before.
    Puppet->LoadCharacterAppearanceData(record);
    Seconds(0.5);
    EXPECT_FALSE(Shows("cloth_common")) << "taken off before it came";
}

TEST_F(HumanoidPuppetTests, WhatCannotBeWornCostsOnlyItself) {
    CharacterAppearanceData record = Person("bun");
    record._frontNose = AssetReference("characters/noses/of-nobody");
    record._frontFace = AssetReference("world/Chest");  // another player may send any name
    record._equipmentItemVisuals = std::make_shared<std::vector<Engine::Asset<ItemVisuals>>>();
    // An empty entry in the list must be passed over without keeping the armour after it from
    // loading.
    record._equipmentItemVisuals->assign({nullptr, Look("armor_common")});
    // Both complaints are announced before the load, since the bad references are meant to be
    // reported and not to stop the rest.
    ExpectError("of-nobody");
    ExpectError("world/Chest");
    const auto load = Puppet->LoadCharacterAppearanceData(record);
    Seconds(1);
    EXPECT_TRUE(load.IsDone()) << "whoever waits for him goes on";
    EXPECT_TRUE(Shows("hair_bun"));
    EXPECT_TRUE(Shows("front_torso"));
    EXPECT_FALSE(Shows("chest"));
}

TEST_F(HumanoidPuppetTests, TheSwordStaysOnItsSideOfThePicture) {
    Puppet->LoadCharacterAppearanceData(Person(""));
    Puppet->LoadLeftHandHeldItemVisuals(Look("sword_common"), Gender::Male);
    Seconds(1);
    struct Case {
        LookDirection Direction;
        bool IsSheathed, IsHidden;
        const char* Shown;
    };
    using enum LookDirection;
    for (const Case& each :
        {Case{SouthEast, false, false, "drawn"}, {SouthWest, false, false, "mirrored"}, {SouthEast, true, false, "sheathed"},
            {SouthWest, true, false, "sheathed, mirrored"}, {SouthWest, false, true, ""}, {SouthEast, true, true, ""}}) {
        Puppet->LeftWeaponSheathed = each.IsSheathed;
        Puppet->LeftWeaponHidden = each.IsHidden;
        Puppet->SetLookDirection(each.Direction);
        std::string shown;
        for (const auto& [holder, name] : {std::pair(Puppet->FrontLeftWeaponHolder(), "drawn"),
                 {Puppet->FrontLeftWeaponHolderFlipped(), "mirrored"}, {Puppet->FrontLeftWeaponHolderSheathed(), "sheathed"},
                 {Puppet->FrontLeftWeaponHolderSheathedFlipped(), "sheathed, mirrored"}}) {
            EXPECT_TRUE(holder->Component()) << "nothing loads when he turns";
            // The names are joined, so two holders active at once would give a text that matches
            // no case.
            if (holder->ActiveSelf()) shown += name;
        }
        EXPECT_EQ(shown, each.Shown);
    }
    const float hand = Puppet->FrontLeftWeaponHolder()->Owner().Position().X;
    Puppet->SetLookDirection(SouthWest);
    // The product is positive only if both positions lie on the same side of the middle, so the
    // sword does not jump across when he turns.
    EXPECT_GT(hand * Puppet->FrontLeftWeaponHolderFlipped()->Owner().Position().X, 0);
}

TEST_F(HumanoidPuppetTests, ALockKeepsHisSideAndTurnsLeadAround) {
    using enum LookDirection;
    struct Case {
        const char* Lock;
        LookDirection Asked, Seen;
    };
    // Each puppet first looks West, so asking for plain South or North keeps the west side. A lock
    // replaces only the vertical part: South turns NorthEast into SouthEast. The lock East names
    // no north and counts as south, and its own east is ignored, which gives SouthWest.
    for (const Case& each : {Case{"None", NorthWest, NorthWest}, {"None", South, SouthWest}, {"South", NorthEast, SouthEast},
             {"NorthWest", South, NorthWest}, {"East", North, SouthWest}}) {
        AddContent("characters/Locked" + std::string(each.Lock) + ".yaml",
            "template: characters/Person\nHumanoidPuppetController: {_lockToVerticalLookDirection: " + std::string(each.Lock) + "}");
        const auto puppet = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("characters/Locked" + std::string(each.Lock)))
                                ->Get<HumanoidPuppetController>();
        puppet->SetLookDirection(West);
        puppet->SetLookDirection(each.Asked);
        EXPECT_EQ(puppet->GetLookDirection(), each.Seen) << each.Lock;
        // Exactly one of the two rigs may be active, whichever direction came out.
        EXPECT_NE(puppet->Front()->Owner().IsActive(), puppet->Back()->Owner().IsActive());
    }
    Puppet->SetLookDirection(NorthEast);
    for (const auto next : {SouthEast, SouthWest, NorthWest, NorthEast}) {
        Puppet->TurnClockwise();
        EXPECT_EQ(Puppet->GetLookDirection(), next);
    }
    Puppet->TurnCounterClockwise();
    EXPECT_EQ(Puppet->GetLookDirection(), NorthWest);
}

TEST_F(HumanoidPuppetTests, SomeAreSeenFromOneSideOnly) {
    // This controller has no back, and its front starts switched off. Finding Front among the
    // active objects shows that the controller turned it on by itself.
    OpenScene("objects: {Ghost: {PuppetController: {_front: Ghost/Front}, children: {Front: {active: false, PuppetRig: }}}}");
    Frames(2);
    EXPECT_TRUE(Engine::FindActiveByName("Front"));
}

// The movement of a block turns it round; movements that name a side of the picture move the hand that is there.
TEST_F(HumanoidPuppetTests, AShieldShowsItsFaceWhileItBlocks) {
    Puppet->LoadCharacterAppearanceData(Person(""));
    Puppet->LoadLeftHandHeldItemVisuals(Look("shield_common"), Gender::Male);
    Seconds(1);
    Puppet->LeftWeaponSheathed = false;
    Puppet->SetLookDirection(LookDirection::SouthEast);
    EXPECT_TRUE(Shows("shield_common_inside"));
    const auto* block = Engine::LoadAsset<Engine::AnimationClip>("characters/person/fight/BlockLeft").Get();
    // The clip calls the method by its name as text, so renaming the method without the clip would
    // break the block. The test calls it directly below.
    EXPECT_TRUE(std::ranges::any_of(block->Events(), [](const auto& event) { return event.Call == "SwapToFrontFacingLeftShield"; }));
    const auto relay = Puppet->Front()->Owner().FindBelow<RigToCharacterRelay>(true);
    relay->SwapToFrontFacingLeftShield();
    EXPECT_FALSE(Shows("shield_common_inside"));
    // The swap lasts only while something keeps asking for it. With no block running, the shield
    // shows its inside again within three frames.
    Frames(3);
    EXPECT_TRUE(Shows("shield_common_inside")) << "nobody blocks any longer";

    for (const auto& [direction, isLeft] : {std::pair(LookDirection::SouthEast, true), {LookDirection::SouthWest, false}}) {
        Puppet->SetLookDirection(direction);
        relay->UnsheatheWeapons();
        // Left here means left in the picture. Facing SouthWest the figure is mirrored, so the
        // weapon in the right hand is the one put away. Drawing both first clears what the earlier
        // round left.
        relay->SheatheLeftWeapon();
        EXPECT_EQ(Puppet->LeftWeaponSheathed, isLeft);
        EXPECT_EQ(Puppet->RightWeaponSheathed, !isLeft);
    }
}

TEST_F(HumanoidPuppetTests, NothingIsLeftOfWhoFades) {
    Puppet->LoadCharacterAppearanceData(
        Engine::LoadAsset<Character::CharacterAppearanceDataObject>("characters/people/Bertram")->_characterAppearanceData);
    Seconds(1);
    Puppet->SetAlpha(0);
    std::vector<std::string> left;
    // Pictures under inactive objects are searched too, since one that missed the fade would show
    // up as soon as its object is switched on. Collecting names lets a failure say which ones
    // stayed.
    for (const auto& picture : Puppet->Owner().FindAllBelow<Engine::SpriteRenderer>(true))
        if (picture->Picture() && picture->Alpha() > 0) left.push_back(picture->Owner().Name() + ": " + picture->Picture()->Key());
    EXPECT_THAT(left, testing::IsEmpty());
}

TEST_F(HumanoidPuppetTests, AHelmetCoversTheHairUnlessItIsHidden) {
    Puppet->LoadCharacterAppearanceData(Person("bun"));
    Seconds(1);
    const auto scarf = Engine::LoadAsset<ItemVisuals>("characters/clothes/headscarf_madder_head");
    Puppet->LoadEquipmentItemVisuals(EquipmentType::HeadArmor, scarf, Gender::Male, true);
    Seconds(1);
    EXPECT_TRUE(Shows("headscarf"));
    EXPECT_FALSE(Shows("hair_bun"));
    Puppet->HideHelmet = true;
    // Setting the flag changes nothing until this call. The hair returns without a new load, so it
    // was only covered and not thrown away.
    Puppet->UpdateHelmetVisibility();
    EXPECT_FALSE(Shows("headscarf"));
    EXPECT_TRUE(Shows("hair_bun"));
}

TEST_F(HumanoidPuppetTests, APotionIsDrunkExactlyOnceWhateverHappens) {
    const auto potion = Look("potion_health");
    const auto record = Person("");
    struct Counter {
        int Drunk = 0, Done = 0;
    };
    const auto drink = [&](const Engine::Ref<HumanoidPuppetController>& puppet, const std::shared_ptr<Counter>& count) {
        // The counter is handed over as the owner of each callback, while the function itself
        // holds a plain pointer. The test keeps the counters until the end, so the pointer stays
        // valid even after a puppet is gone.
        puppet->PerformConsumeAnimation(
            potion, Gender::Male, {count, [count = count.get()] { ++count->Drunk; }}, {count, [count = count.get()] { ++count->Done; }});
    };
    const auto another = [&] {
        const auto puppet = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("characters/Person"))->Get<HumanoidPuppetController>();
        puppet->LoadCharacterAppearanceData(record);
        // Gives the record time to load, so that the drink does not compete with it.
        Seconds(0.5);
        return puppet;
    };
    const auto finished = std::make_shared<Counter>(), pooled = std::make_shared<Counter>(), destroyed = std::make_shared<Counter>();
    const auto first = another();
    drink(first, finished);
    Seconds(0.1);
    EXPECT_EQ(finished->Drunk, 0) << "it takes a moment";
    Seconds(3);
    EXPECT_TRUE(first->RightWeaponSheathed);

    const auto second = another();
    drink(second, pooled);
    // At a tenth of a second the potion has not been drunk yet, as the first puppet showed, so
    // this break falls in the middle of the animation.
    Seconds(0.1);
    second->Owner().SetActive(false);
    second->ResetPuppet();

    const auto third = another();
    drink(third, destroyed);
    Seconds(0.1);
    third->Owner().Destroy();

    const auto spoilt = std::make_shared<Counter>();
    ExpectError("it was poison");
    another()->PerformConsumeAnimation(potion, Gender::Male,
        {spoilt,
            [count = spoilt.get()] {
                ++count->Drunk;
                // Even when the effect of the drink throws, the second callback must still run, or
                // whoever waits for the end would wait forever.
                throw Engine::InvalidOperationError("it was poison");
            }},
        {spoilt, [count = spoilt.get()] { ++count->Done; }});
    Seconds(3);
    // One way to the end is normal, one goes into the pool, one is destroyed and one fails, yet
    // each callback runs once: never lost, never doubled.
    for (const auto& count : {finished, pooled, destroyed, spoilt}) {
        EXPECT_EQ(count->Drunk, 1);
        EXPECT_EQ(count->Done, 1);
    }
}

// Whoever adds an item gives it a look: only rings and necklaces show nothing.
TEST_F(HumanoidPuppetTests, EverythingThatCanBeWornHasItsPictures) {
    std::vector<std::string> missing;
    for (const std::string& key : Engine::AssetStore::Keys()) {
        if (!key.starts_with("items/looks/") && !key.starts_with("characters/clothes/")) continue;
        const auto look = Engine::LoadAsset<ItemVisuals>(key);
        // A look without an equipment type is excused only if it has no appearance type either;
        // one that has an appearance must bring pictures.
        const bool isPlain = look->equipmentType == EquipmentType::Ring || look->equipmentType == EquipmentType::Necklace ||
            (look->equipmentType == EquipmentType::None && look->appearanceType == AppearanceType::None);
        for (const Gender gender : {Gender::Male, Gender::Female})
            if (!isPlain && !look->HasClothesForGender(gender, false)) missing.push_back(key);
        for (const auto& piece : look->clothingPieces)
            for (const auto& art : piece.assets)
                for (const AssetReference& side : {art.front, art.back})
                    if (side.IsValid() && Engine::AssetStore::Locations(side.RuntimeKey()).empty()) missing.push_back(side.RuntimeKey());
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

class DrawnPersonTests : public HumanoidPuppetTests {
protected:
    DrawnPersonTests() : HumanoidPuppetTests(Engine::Display::Offscreen) {}
    static int CallsToTheCard() {
        Engine::DrawList list;
        Engine::SceneView::Draw(list, {-5, -5, 10, 10}, Engine::LayerMask::Everything());
        // Without this check an empty scene would pass with no calls at all.
        EXPECT_GT(list.Vertices().size(), 40u) << "there is somebody to see";
        const Engine::RenderTexture target(16, 16);
        const int before = Engine::Graphics::DrawCallCount();
        // The area drawn reaches 5 units each way, and the factor 0.2 brings that to the range
        // from -1 to 1 that fills the target.
        Engine::Graphics::Draw(list, {{0.2f, 0}, {0, 0.2f}}, target, {0, 0, 16, 16});
        // The counter keeps running across draws, so only the difference belongs to this one.
        return Engine::Graphics::DrawCallCount() - before;
    }
};

// A crowd is drawn quickly only while the pictures of one person lie on few pages and share their material.
TEST_F(DrawnPersonTests, WhateverHeWearsCostsAFewCallsToTheCard) {
    auto record = Person("bun");
    record._frontFace = AssetReference("characters/faces/round");
    record._frontEyes = AssetReference("characters/eyes/round");
    record._frontNose = AssetReference("characters/noses/button");
    record._frontMouth = AssetReference("characters/mouths/smile");
    Puppet->LoadCharacterAppearanceData(record);
    std::map<EquipmentType, std::vector<Engine::Asset<ItemVisuals>>> wardrobe;
    std::size_t most = 0;
    for (const std::string& key : Engine::AssetStore::Keys()) {
        if (!key.starts_with("items/looks/") && !key.starts_with("characters/clothes/")) continue;
        const auto look = Engine::LoadAsset<ItemVisuals>(key);
        auto& drawer = wardrobe[look->equipmentType];
        drawer.push_back(look);
        // The fullest drawer sets the number of rounds, so that every look is worn at least once.
        most = std::max(most, drawer.size());
    }
    Puppet->LeftWeaponSheathed = Puppet->RightWeaponSheathed = false;
    for (std::size_t i = 0; i < most; ++i) {
        std::string worn;
        for (const auto& [type, looks] : wardrobe) {
            // Smaller drawers start over: with three looks and five rounds the picks are 0, 1, 2,
            // 0, 1.
            const auto& look = looks[i % looks.size()];
            if (type == EquipmentType::HandHeld) {
                Puppet->LoadLeftHandHeldItemVisuals(look, Gender::Male);
                // The right hand takes the next look, so the two hands hold different things
                // wherever the drawer has more than one.
                Puppet->LoadRightHandHeldItemVisuals(looks[(i + 1) % looks.size()], Gender::Male);
            } else Puppet->LoadEquipmentItemVisuals(type, look, Gender::Male, true);
            worn += look->Key() + " ";
        }
        Seconds(0.3);
        // One direction shows the front rig and the other the back, and each has pictures of its
        // own to keep within the limit.
        for (const auto side : {LookDirection::SouthEast, LookDirection::NorthWest}) {
            Puppet->SetLookDirection(side);
            EXPECT_LE(CallsToTheCard(), 8) << worn;
        }
    }
}
