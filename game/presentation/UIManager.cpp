#include "game/presentation/UIManager.h"

#include "engine/object/Reflect.h"

REFLECT(UIManager, Engine::Component)
END

Engine::Tween UIManager::FadeOut(float) { return {}; }
Engine::Tween UIManager::FadeIn(float) { return {}; }
