/*
 * Registers the stat passives of the header for reflection. Each class marked REFLECTED there has
 * its entry here, and a new one needs both. The entries list no fields, since these classes add no
 * data of their own: they differ only in their base and so in what their texts tell.
 */
#include "game/skills/passives/StatPassives.h"

#include "engine/object/Reflect.h"

// The base named in each entry is CharacterStatPassiveSkill, even where the class derives from it
// by way of PercentStatPassive, one of the Named variants or ItemPassive. Those classes in between
// carry no REFLECTED and have no entry, so they cannot be named as a base here. That costs nothing
// as long as they hold no fields; a reflected number added to one of them would need an entry of
// its own.
REFLECT(Skills::Passives::Physical::PreciseHitter, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::HunterOfBeasts, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::HunterOfMen, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::HunterOfSpecters, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::HunterOfVampires, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::SlashingExpert, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::PiercingExpert, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::BluntExpert, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Physical::CriticalImpact, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Magical::Elementalist, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Magical::FocusMastery, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Magical::MindMastery, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Defensive::Chunky, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Defensive::ToughSkin, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Defensive::Swift, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Defensive::ShieldMastery, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Tactical::GoldRush, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Tactical::XpRush, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::DivineFavour, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::IronBulwark, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::Power, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::Scavenger, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::WellBalanced, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::Mindful, Skills::Passives::CharacterStatPassiveSkill)
END
REFLECT(Skills::Passives::Items::Stocky, Skills::Passives::CharacterStatPassiveSkill)
END
