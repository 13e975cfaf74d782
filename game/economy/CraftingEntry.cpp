#include "game/economy/CraftingEntry.h"

#include "engine/object/Reflect.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/util/FloatExtensions.h"

REFLECT(UI::Crafting::CraftingEntry, Engine::Component)
    FIELD(_slot)
END

namespace UI::Crafting {

Engine::TimeSpan CraftingEntry::GetTimeLeft() const {
    const auto duration = static_cast<float>(_craftingData.CraftDurationInSeconds);
    if (_craftingData.CraftingType == CraftingType::None ||
        ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo(_craftingData.ElapsedTime, duration))
        return {};
    return Engine::TimeSpan::FromSeconds(duration - _craftingData.ElapsedTime);
}

void CraftingEntry::LoadSaveData(const SaveDataDTO& document) { _craftingData = document.crafting.at(static_cast<std::size_t>(_slot)); }

}
