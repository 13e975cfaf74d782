#include "game/backend/GiftQuestion.h"

#include "engine/object/Guid.h"
#include "game/core/CustomPrefs.h"

namespace Backend {

using ::Util::CustomPrefs;

bool GiftQuestion::IsOpen() const { return CustomPrefs::HasKey(_key); }

std::string GiftQuestion::Number() const {
    if (!IsOpen()) CustomPrefs::SetString(_key, Engine::Guid::New().ToText());
    return CustomPrefs::GetString(_key);
}

void GiftQuestion::Close() const {
    if (!IsOpen()) return;
    CustomPrefs::DeleteKey(_key);
    CustomPrefs::Save();  // at once: with its old number it would be answered a second time
}

}
