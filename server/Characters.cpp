/*
 * Decides whether a character that a game sends can be read by other games, and stores and hands
 * out characters. A table of known fields pairs each name with a check and, for maps and lists of
 * maps, with the fields inside. HasFields walks a value along that table and adds up the bytes
 * that it doesn't know. Read and Get both go through IsReadable, so a character is judged on its
 * way in and again on its way out. Keep stores what it is given without a look, so its caller must
 * have it from Read.
 */
#include "server/Characters.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Server {

namespace {

constexpr std::size_t MostUnknown = 10'000;  // bytes in fields that the town doesn't know

// Nothing at all fits everywhere: games then keep what they have.
struct Field {
    const char* Name;
    // Runs before Members are looked at. Where these are empty, it alone decides, and nothing
    // inside the value is checked any further.
    bool (*Fits)(const Value&);
    std::vector<Field> Members = {};  // of a map, or of each map in a list
};

bool IsText(const Value& value) { return value.Text() && value.Text()->size() <= 1000; }
bool IsFlag(const Value& value) { return value.Bool(); }
bool IsWhole(const Value& value) { return value.Integer(); }
// Negative numbers pass as well; the only limit is that the value fits in 32 signed bits.
bool IsCount(const Value& value) { return value.Integer() && std::in_range<std::int32_t>(*value.Integer()); }
bool IsNumber(const Value& value) {
    // A double may be finite and still too large for a float: 1e39 is refused. NaN fails too,
    // since no comparison with it is true.
    return (value.Integer() || value.Double()) && std::abs(value.Number()) <= std::numeric_limits<float>::max();
}

bool IsGuid(const Value& value) {
    static constexpr std::string_view Pattern = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
    // The comparison covers the length too, so exactly 36 characters pass, with hex digits in
    // either case.
    return value.Text() && std::ranges::equal(*value.Text(), Pattern, [](unsigned char c, char wanted) {
        return wanted == '-' ? c == '-' : std::isxdigit(c) != 0;
    });
}

// Games find a member whatever the case of its name, so there must be no other one beside it.
bool IsSameName(std::string_view one, std::string_view other) {
    // The characters are taken as unsigned because tolower is undefined for negative values, which
    // bytes above 127 may have as plain char.
    return std::ranges::equal(one, other, [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

// Adds to `unknown` how long all is that stands in no such field.
bool HasFields(const Value& value, const std::vector<Field>& fields, std::size_t& unknown) {
    // The field's own check comes first, so a list that is too long is refused before its entries
    // are walked. Each entry of a list must itself be a map with fitting members; a null among
    // them is refused, though the whole field may be null.
    const auto fits = [&](const Field& field, const Value& member) {
        if (!field.Fits(member)) return false;
        if (field.Members.empty()) return true;
        const auto hasMembers = [&](const Value& one) { return HasFields(one, field.Members, unknown); };
        return member.AsList() ? std::ranges::all_of(*member.AsList(), hasMembers) : hasMembers(member);
    };
    return value.IsMap() && std::ranges::all_of(value.EntriesOfMap(), [&](const auto& entry) {
        const auto& [name, member] = entry;
        // The search ignores case but the test below doesn't. "gold" finds the field "Gold",
        // differs from it and makes the whole character unreadable, instead of passing as unknown.
        const auto field = std::ranges::find_if(fields, [&](const Field& one) { return IsSameName(one.Name, name); });
        // An unknown member "Pet" with the value true adds 3 + 4 = 7 bytes. It is never refused
        // here; only the sum counts, and that is judged by IsReadable.
        if (field == fields.end()) unknown += name.size() + member.ToJson().size();
        return field == fields.end() || (name == field->Name && (member.IsNull() || fits(*field, member)));
    });
}

// How often, by name.
bool AreCounts(const Value& value) {
    // Any name will do, but each value must be a count. Null is no count, so it is refused inside
    // such a map.
    return value.IsMap() && std::ranges::all_of(value.EntriesOfMap(), [](const auto& entry) { return IsCount(entry.second); });
}

bool IsMap(const Value& value) { return value.IsMap(); }
bool IsShortList(const Value& value) { return value.AsList() && value.AsList()->size() <= 50; }

// Built once, at the first call. Each Field holds its own copy of its members, so the inner tables
// must stand before those that use them. A new field belongs here with its exact spelling, or it
// counts as unknown.
const std::vector<Field>& Fields() {
    static const std::vector<Field> color{{"r", IsNumber}, {"g", IsNumber}, {"b", IsNumber}, {"a", IsNumber}};
    static const std::vector<Field> picture{{"guid", IsText}};
    static const std::vector<Field> look{{"_gender", IsCount}, {"_skinColor", IsMap, color}, {"_height", IsNumber},
        {"_frontHair", IsMap, picture}, {"_backHair", IsMap, picture}, {"_frontBeard", IsMap, picture}, {"_backBeard", IsMap, picture},
        {"_frontFace", IsMap, picture}, {"_frontFaceTattoo", IsMap, picture}, {"_backFaceTattoo", IsMap, picture},
        {"_frontScar", IsMap, picture}, {"_frontEyes", IsMap, picture}, {"_frontNose", IsMap, picture}, {"_frontMouth", IsMap, picture},
        {"_hairColor", IsMap, color}, {"_beardColor", IsMap, color}, {"_irisColor", IsMap, color}, {"_tattooColor", IsMap, color}};
    static const std::vector<Field> item{{"Guid", IsGuid}, {"ItemID", IsCount}, {"index", IsCount}, {"equippedInSlot", IsCount},
        {"ItemUpgradeLevel", IsCount}, {"StackCount", IsCount}, {"Flags", IsCount}};
    static const std::vector<Field> fields{{"Version", IsText}, {"Name", IsText}, {"Lineage", IsCount}, {"guid", IsText},
        {"createdBy", IsText}, {"appsFlyerID", IsText}, {"CharacterArchetype", IsCount}, {"CharacterCreatedAt", IsWhole},
        {"CharacterAppearanceData", IsMap, look}, {"LevelUpImprovements", AreCounts}, {"Skills", AreCounts},
        {"Equipment", IsShortList, item}, {"Relics", IsShortList, item}, {"HideHelmet", IsFlag}, {"BelltowerBuff", IsCount},
        {"GearScore", IsCount}, {"Level", IsCount}, {"Experience", IsCount}, {"Gold", IsCount}, {"Shards", IsCount},
        {"Bloodstones", IsCount}, {"Essence", IsCount}, {"TotalEssenceFromDungeon", IsCount}, {"TotalEssenceFromPaidIAP", IsCount},
        {"TotalEssenceFromFreeIAP", IsCount}, {"TotalEssenceFromExchange", IsCount}, {"TotalShardsSpentOnEssenceExchange", IsCount},
        {"TotalDungeonEntries", IsCount}, {"TotalDungeonKills", IsCount}, {"DeepestDungeonDepth", IsCount},
        {"PermanentUpgrades", AreCounts}, {"TotalSetChestsOpened", IsCount}, {"ForgeUnlocked", IsFlag}, {"Playtime", IsNumber}};
    return fields;
}

}

// The outermost names only, in the order of the table, without those inside the appearance or the
// items.
std::vector<std::string> Characters::FieldNames() {
    std::vector<std::string> names;
    for (const Field& field : Fields()) names.emplace_back(field.Name);
    return names;
}

bool Characters::IsReadable(const Value& character) {
    // One sum for all levels: what is unknown inside an item or a colour uses up the same 10,000
    // bytes as what is unknown at the top.
    std::size_t unknown = 0;
    return HasFields(character, Fields(), unknown) && unknown <= MostUnknown;
}

Value Characters::Read(const Request& request) {
    static constexpr std::string_view Member = "characterDataJson";
    const Value character = ReadMap(request, Member, Largest);
    if (!IsReadable(character)) throw Refusal("The character can't be read.");
    return character;
}

void Characters::Keep(const Request& request, const std::string& userId, const Value& character) {
    request.Data.Set("Characters", userId, character);
}

Value Characters::Get(const Request& request, const std::string& userId) {
    const Value character = request.Data.Get("Characters", userId);
    // A player without a character gives null, which is no map and so isn't readable. Hence
    // nothing stored and something unreadable look the same to callers: both are null.
    return IsReadable(character) ? character : Value();
}

Value Characters::WithoutPrivateFields(Value character) {
    // Only members that exist are overwritten, so a character that lacks them doesn't gain them.
    for (const char* key : {"appsFlyerID", "createdBy"})
        if (character.Find(key)) character[key] = "";
    return character;
}

}
