#include "game/backend/GiftQuestion.h"

#include "engine/object/Guid.h"
#include "game/core/CustomPrefs.h"

namespace Backend {

using ::Util::CustomPrefs;

bool GiftQuestion::IsOpen() const { return CustomPrefs::HasKey(_key); }

// Its opening and its end are on the disk at once: whenever the game is broken off, the next run must neither lose the gift nor get it twice.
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
