/*
 * Makes small saved characters for tests and stores them: the name alone yields the guid,
 * SavedCharacter fills the document around it, and PutCharacter writes that into a local slot.
 */
#pragma once
#include "engine/object/Guid.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"

#include <gtest/gtest.h>

#include <string>

// That of a character: the letters of his name, which also gives their order.
inline std::string GuidOf(std::string name) {
    // Short names are filled up with zero bytes and long ones cut, so names alike in their first
    // 16 bytes share a guid.
    name.resize(16);
    const auto word = [&](std::size_t begin) {
        std::uint64_t letters = 0;
        // The first letter lands in the highest byte, so the numbers compare as the names do.
        // Without the cast a negative char would overwrite the letters before it.
        for (std::size_t i = begin; i < begin + 8; ++i) letters = letters << 8 | static_cast<unsigned char>(name[i]);
        return letters;
    };
    return Engine::Guid{word(0), word(8)}.ToText();
}

// A character as a save or the cloud holds it.
inline Engine::Shared<SaveDataDTO> SavedCharacter(const std::string& name, double playTime) {
    auto document = Engine::MakeShared<SaveDataDTO>();
    document->CreateMissingContainers();
    document->guid = GuidOf(name);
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
