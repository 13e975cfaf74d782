#include "game/backend/GiftQuestion.h"

#include "engine/object/Guid.h"
#include "game/core/CustomPrefs.h"

namespace Backend {

using ::Util::CustomPrefs;

bool GiftQuestion::IsOpen() const { return CustomPrefs::HasKey(_key); }

// Both are written at once: whenever the game ends, its next run must neither lose the gift nor get it twice.

std::string GiftQuestion::Number() const {
    if (!IsOpen()) {
        CustomPrefs::SetString(_key, Engine::Guid::New().ToText());
        CustomPrefs::Save();
    }
    return CustomPrefs::GetString(_key);
}

void GiftQuestion::Close() const {
    if (!IsOpen()) return;
    CustomPrefs::DeleteKey(_key);
    CustomPrefs::Save();
}

}
