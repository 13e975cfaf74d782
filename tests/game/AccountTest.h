/*
 * Gives tests a backend client linked to an account, with helpers that upload a character and read
 * back what is kept. The constructor makes the client and links it first. Answers come over later
 * frames, so each step runs four before the next relies on it.
 */
#pragma once
#include "engine/cloud/Cloud.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/backend/FirebaseWrapper.h"
#include "tests/game/SavedCharacters.h"
#include "tests/game/WorldTest.h"

#include <algorithm>

// Somebody with an account, against the embedded backend.
class AccountTest : public WorldTest {
protected:
    AccountTest() {
        Client = Engine::Object::Create("Backend")->Add<Backend::FirebaseWrapper>();
        Client->Owner().SurviveSceneLoads();
        Frames(4);
        Client->Auth()->CurrentUser()->Link("ann@example.org", "123456", {});
        Frames(4);
    }
    void Upload(const char* name, double playTime) {
        Client->SaveCharacterBackup(SavedCharacter(name, playTime), {}, {});
        Frames(4);
    }
    // What the account keeps: "Ann 50, Bob 7"
    std::string Backups() {
        std::vector<std::string> lines;
        const auto owner = std::make_shared<int>();
        Client->ListCharacterBackups({owner,
                                         [&](std::vector<Backend::CharacterBackupSummaryDTO> summaries) {
                                             for (const auto& summary : summaries)
                                                 lines.push_back(summary.name + " " + std::to_string(static_cast<int>(summary.playTime)));
                                         }},
            {});
        Frames(4);
        // Sorted, so the text doesn't depend on the order in which the summaries come. The
        // playTime was cut, not rounded: 7.9 reads as 7. With no backups the text is empty.
        std::sort(lines.begin(), lines.end());
        std::string text;
        for (const std::string& line : lines) text += (text.empty() ? "" : ", ") + line;
        return text;
    }

    Engine::Ref<Backend::FirebaseWrapper> Client;
};
