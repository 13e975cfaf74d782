/*
 * Decides whether the world takes input, from a shared count of blockers, a flag for text fields
 * and the present state of cutscenes, dialogue and loading. Each Scope adds at most one to the
 * count and takes it back on release, on destruction or before it takes over another scope's
 * block. Init puts the count and the flag back.
 */
#include "game/core/InputBlocking.h"

#include "engine/object/Startup.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/util/UiExtensions.h"
#include "game/world/environment/DecorationGridStreamer.h"
#include "game/world/scripting/Cutscene.h"

#include <algorithm>

namespace Util {

static int blockingUiCount = 0;
bool InputBlocking::IsInInputField = false;

int InputBlocking::BlockingUiCount() { return blockingUiCount; }

void InputBlocking::Scope::Block() {
    if (_blocks) return;
    _blocks = true;
    ++blockingUiCount;
}
void InputBlocking::Scope::Release() {
    if (!_blocks) return;
    _blocks = false;
    // After Init has set the count to 0, a scope that still blocks may release; the count then
    // stays 0.
    blockingUiCount = std::max(blockingUiCount - 1, 0);
}
InputBlocking::Scope& InputBlocking::Scope::operator=(Scope&& other) noexcept {
    Release();
    _blocks = other._blocks;
    other._blocks = false;
    return *this;
}

void InputBlocking::Init() {
    blockingUiCount = 0;
    IsInInputField = false;
}
static const Engine::Startup reset(Engine::StartupWave::Resets, &InputBlocking::Init);

bool InputBlocking::ShouldBlockInput(bool includeMouseOverUiCheck) {
    if (blockingUiCount > 0 || ::World::Cutscenes::Cutscene::AnyCutsceneRunning() || IsInInputField) return true;
    const auto& services = ::Services::Instance;
    if (services->DialogueRunner && services->DialogueRunner->IsDialogueRunning()) return true;
    // Loading blocks only while the current player is Player.
    if (::World::DecorationGridStreamer::PlayerInLoadingCell && services->CurrentPlayer == services->Player) return true;
    return includeMouseOverUiCheck && ExtensionMethods::EventSystemExtensions::IsPointerOrAnyFingerOverGameObject();
}

}
