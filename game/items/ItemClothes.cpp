// How a look finds its pictures by their names, see content/characters/README.md.
#include "engine/draw/Sprite.h"
#include "game/items/ItemVisuals.h"

#include <set>

using ::Character::ClothingPiece;
using ::Character::Gender;
using ::Character::RigPart;

namespace {

// One picture that a kind of equipment may have. A look needn't have them all; FindClothes tries
// each row of its kind.
struct PieceRow {
    EquipmentType Kind;
    ClothingPiece Piece;
    const char* Picture;
    RigPart Covers = RigPart::None;  // of the body: below the piece its edge would show
};
// The order here is the order in which pieces are added. Hand-held things, rings and necklaces
// have no row, so the search through the wear folder adds nothing for them.
constexpr PieceRow Pieces[] = {
    // clang-format off
    {EquipmentType::HeadArmor,  ClothingPiece::Head,          "head"},
    {EquipmentType::HeadArmor,  ClothingPiece::HeadGlow,      "head_glow"},
    {EquipmentType::HeadArmor,  ClothingPiece::HeadSmoke,     "head_smoke"},
    {EquipmentType::ChestArmor, ClothingPiece::Torso,         "torso",         RigPart::SkinTorso},
    {EquipmentType::ChestArmor, ClothingPiece::ArmLeft,       "arm_left"},
    {EquipmentType::ChestArmor, ClothingPiece::ArmRight,      "arm_right"},
    {EquipmentType::ChestArmor, ClothingPiece::TorsoGlow,     "torso_glow"},
    {EquipmentType::ChestArmor, ClothingPiece::ArmLeftGlow,   "arm_left_glow"},
    {EquipmentType::ChestArmor, ClothingPiece::ArmRightGlow,  "arm_right_glow"},
    {EquipmentType::ChestArmor, ClothingPiece::TorsoSmoke,    "torso_smoke"},
    {EquipmentType::HandArmor,  ClothingPiece::GloveLeft,     "glove_left"},
    {EquipmentType::HandArmor,  ClothingPiece::GloveRight,    "glove_right"},
    {EquipmentType::HandArmor,  ClothingPiece::FingersLeft,   "fingers_left",  RigPart::SkinFingersLeft},
    {EquipmentType::HandArmor,  ClothingPiece::FingersRight,  "fingers_right", RigPart::SkinFingersRight},
    {EquipmentType::HandArmor,  ClothingPiece::HandLeftGlow,  "glove_left_glow"},
    {EquipmentType::HandArmor,  ClothingPiece::HandRightGlow, "glove_right_glow"},
    {EquipmentType::LegArmor,   ClothingPiece::LegLeft,       "leg_left"},
    {EquipmentType::LegArmor,   ClothingPiece::LegRight,      "leg_right"},
    {EquipmentType::LegArmor,   ClothingPiece::Skirt,         "skirt"},
    {EquipmentType::LegArmor,   ClothingPiece::SkirtGlow,     "skirt_glow"},
    {EquipmentType::FeetArmor,  ClothingPiece::BootLeft,      "boot_left"},
    {EquipmentType::FeetArmor,  ClothingPiece::BootRight,     "boot_right"},
    {EquipmentType::FeetArmor,  ClothingPiece::FeetLeftGlow,  "boot_left_glow"},
    {EquipmentType::FeetArmor,  ClothingPiece::FeetRightGlow, "boot_right_glow"},
    {EquipmentType::Cape,       ClothingPiece::Cape,          "cape"},
    {EquipmentType::Cape,       ClothingPiece::CapeLong,      "cape_long"},
    {EquipmentType::Wings,      ClothingPiece::WingsLeft,     "wings_left"},
    {EquipmentType::Wings,      ClothingPiece::WingsRight,    "wings_right"},
    {EquipmentType::Talisman,   ClothingPiece::Talisman,      "talisman"},
    // clang-format on
};

// None without such a picture.
Engine::AssetReference Picture(const std::string& key) {
    // Gathered at the first call and kept for the whole run, so sprites that the store learns of
    // later are not found. A missing picture is normal and gives an empty reference, which add
    // then leaves out.
    static const std::set<std::string> all = [] {
        const auto keys = Engine::AssetStore::Keys(typeid(Engine::Sprite));
        return std::set<std::string>(keys.begin(), keys.end());
    }();
    return all.contains(key) ? Engine::AssetReference(key) : Engine::AssetReference();
}

}

void ItemVisuals::FindClothes() {
    // Pieces that are filled in already, by hand or by an earlier call, stay. Without this a
    // second call would list the pieces and the hidden body parts twice.
    if (!clothingPieces.empty()) return;
    // Without a name of its own the look takes the last part of its first icon's key:
    // icons/iron_helm gives iron_helm. A key without a slash is taken whole, since npos + 1 is 0.
    std::string name = clothes;
    if (name.empty() && !icon.empty()) {
        const std::string& key = icon.front().asset.RuntimeKey();
        name = key.substr(key.rfind('/') + 1);
    }
    // One side is enough, front or back. Calls for the same piece must follow each other, since
    // only the last entry is compared; then the variants for both, male and female share one
    // piece. The result tells whether anything was added.
    const auto add = [&](ClothingPiece piece, Gender gender, Engine::AssetReference front, Engine::AssetReference back) {
        if (!front.IsValid() && !back.IsValid()) return false;
        if (clothingPieces.empty() || clothingPieces.back().clothingPiece != piece) clothingPieces.push_back({piece, {}});
        clothingPieces.back().assets.push_back({gender, std::move(front), std::move(back)});
        return true;
    };

    // What a hand holds, and what grows on a head, are templates.
    if (equipmentType == EquipmentType::HandHeld || consumableType != ConsumableType::None) {
        // The held template is passed on without a look into the store. The carried one is
        // optional, so the sheathed pieces are added only if the store can locate it.
        const Engine::AssetReference held("characters/held/" + name), carried(held.RuntimeKey() + "_carried");
        // The item may go into either hand, so both get the same template, in front and behind.
        for (const ClothingPiece piece : {ClothingPiece::HandHeldLeft, ClothingPiece::HandHeldRight}) add(piece, Gender::Both, held, held);
        if (!Engine::AssetStore::Locations(carried.RuntimeKey()).empty())
            for (const ClothingPiece piece : {ClothingPiece::SheathedLeft, ClothingPiece::SheathedRight})
                add(piece, Gender::Both, carried, carried);
    }
    // The back is named after the front and not looked up here, unlike the pictures of worn
    // pieces. A beard goes without a back.
    const auto grown = [&](ClothingPiece piece, const std::string& key) {
        add(piece, Gender::Both, Engine::AssetReference(key), Engine::AssetReference(key + "_back"));
    };
    if (appearanceType == AppearanceType::Hair) grown(ClothingPiece::Hair, "characters/hair/" + name);
    if (appearanceType == AppearanceType::FaceTattoo) grown(ClothingPiece::FaceTattoo, "characters/tattoos/" + name);
    if (appearanceType == AppearanceType::Beard)
        add(ClothingPiece::Beard, Gender::Both, Engine::AssetReference("characters/beards/" + name), {});

    // For iron_helm as head armor the loop asks for characters/wear/iron_helm/front_head and
    // back_head, then for the same two with _male and with _female.
    const std::string folder = "characters/wear/" + name + "/";
    for (const PieceRow& row : Pieces) {
        if (row.Kind != equipmentType) continue;
        // The variants are independent: a piece may have a picture for both, for one gender, or
        // all three.
        for (const auto& [gender, ending] : {std::pair(Gender::Both, ""), {Gender::Male, "_male"}, {Gender::Female, "_female"}}) {
            const std::string picture = row.Picture + std::string(ending);
            const bool isThere = add(row.Piece, gender, Picture(folder + "front_" + picture), Picture(folder + "back_" + picture));
            // Skin is hidden only where a picture really covers it, else a missing one would leave
            // a hole in the body.
            if (!isThere || row.Covers == RigPart::None) continue;
            // Hidden in front and behind even if only one side has a picture, but just for the
            // gender of that picture: front_torso_female alone hides SkinTorso in both rigs for
            // her, and his stays.
            frontRigPartsToHide.push_back({gender, row.Covers});
            backRigPartsToHide.push_back({gender, row.Covers});
        }
    }
}
