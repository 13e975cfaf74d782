/*
 * Sorts the stat passives by how their descriptions are filled. Three small bases override Tells
 * to give a percentage, a stat name with a percentage, or a stat name with a plain number, and
 * PassiveSkill::GetDescription puts these into the text. The concrete classes below only pick a
 * base.
 */
#pragma once
#include "game/skills/passives/CharacterStatPassiveSkill.h"

// The passives that only change stats. Which ones, and by how much, stands in content/player/skills.yaml; here they differ in what their
// texts tell.
namespace Skills::Passives {

// The root of the three bases, for it also redirects GetDescription.
class PercentStatPassive : public CharacterStatPassiveSkill {
public:
    // Names PassiveSkill's version outright and so passes over that of CharacterStatPassiveSkill;
    // the text is then filled from Tells.
    std::string GetDescription(Engine::Ref<::Character::Character> character, int level) const override {
        return PassiveSkill::GetDescription(character, level);
    }

protected:
    // Value is a share here: 0.15 is told as 15.
    Numbers Tells(int level) const override { return {Value(level) * 100}; }
};
// The name becomes {0} and the percentage moves to {1}, so the texts must count on that order.
class NamedPercentStatPassive : public PercentStatPassive {
protected:
    Numbers Tells(int level) const override { return {StatName(), Value(level) * 100}; }
};
// Derives from PercentStatPassive only for its GetDescription. The value stays unscaled: 12 is
// told as 12.
class NamedStatPassive : public PercentStatPassive {
protected:
    Numbers Tells(int level) const override { return {StatName(), Value(level)}; }
};

namespace Physical {

class PreciseHitter : public PercentStatPassive {
    REFLECTED
};
class HunterOfBeasts : public PercentStatPassive {
    REFLECTED
};
class HunterOfMen : public PercentStatPassive {
    REFLECTED
};
class HunterOfSpecters : public PercentStatPassive {
    REFLECTED
};
class HunterOfVampires : public PercentStatPassive {
    REFLECTED
};
// Without one of the bases above, this one keeps the description of CharacterStatPassiveSkill.
class SlashingExpert : public CharacterStatPassiveSkill {
    REFLECTED
};
class PiercingExpert : public CharacterStatPassiveSkill {
    REFLECTED
};
class BluntExpert : public CharacterStatPassiveSkill {
    REFLECTED
};
class CriticalImpact : public CharacterStatPassiveSkill {
    REFLECTED
};

}

namespace Magical {

class Elementalist : public PercentStatPassive {
    REFLECTED
};
class FocusMastery : public CharacterStatPassiveSkill {
    REFLECTED
};
class MindMastery : public CharacterStatPassiveSkill {
    REFLECTED
};

}

namespace Defensive {

class Chunky : public NamedStatPassive {
    REFLECTED
};
class ToughSkin : public NamedStatPassive {
    REFLECTED
};
class Swift : public NamedPercentStatPassive {
    REFLECTED
};
class ShieldMastery : public PercentStatPassive {
    REFLECTED
};

}

namespace Tactical {

class GoldRush : public PercentStatPassive {
    REFLECTED
};
class XpRush : public PercentStatPassive {
    REFLECTED
};

}

namespace Items {

// ItemPassive adds only that it shows among the effects; what the text tells still comes from the
// base in the brackets.
class DivineFavour : public ItemPassive<PercentStatPassive> {
    REFLECTED
};
class IronBulwark : public ItemPassive<PercentStatPassive> {
    REFLECTED
};
class Power : public ItemPassive<PercentStatPassive> {
    REFLECTED
};
class Scavenger : public ItemPassive<PercentStatPassive> {
    REFLECTED
};
class WellBalanced : public ItemPassive<PercentStatPassive> {
    REFLECTED
};
class Mindful : public ItemPassive<NamedPercentStatPassive> {
    REFLECTED
};
class Stocky : public ItemPassive<NamedPercentStatPassive> {
    REFLECTED
};

}

}
