#pragma once
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

#include <gtest/gtest.h>

#include <string>

// A character as a save or the cloud holds it. Its GUID follows from its name.
inline Engine::Shared<SaveDataDTO> SavedCharacter(const std::string& name, double playTime) {
    auto document = Engine::MakeShared<SaveDataDTO>();
    document->CreateMissingContainers();
    document->guid = "guid-of-" + name;
    document->name = name;
    (*document->YarnStrings)["$playerName"] = name;
    document->saveVersion = "1.5.0";
    document->createdBy = "somebody";
    document->appsFlyerID = "test";
    document->playTime = playTime;
    document->saveTime = 1;
    document->lineage = Character::Lineage::Radevizoz;
    return document;
}
inline void PutCharacter(int slot, const std::string& name, double playTime) {
    ASSERT_TRUE(Core::SaveManager::TryToSaveLocalSaveData(SavedCharacter(name, playTime), slot));
}
