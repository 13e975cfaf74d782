/*
 * Gives every shader the seconds since the scene opened, fresh in each frame.
 */
#include "game/presentation/UnscaledTime.h"

#include "engine/draw/Shader.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/SceneLoader.h"

REFLECT(UnscaledTime, Engine::Component)
END

void UnscaledTime::OnCreated() {
    Component::OnCreated();
    Restart();
    Engine::SceneLoader::SceneOpened.Add(Engine::Bind<&UnscaledTime::Restart>(this));
}
void UnscaledTime::Restart(std::string /*scene*/) { startTime = Engine::Time::UnscaledNow(); }

void UnscaledTime::OnFrame() {
    // Subtracted as doubles and only then narrowed: a float holding the whole clock would lose
    // fractions of a second.
    Engine::ShaderValues::Global().SetFloat("UnscaledTime", static_cast<float>(Engine::Time::UnscaledNow() - startTime));
}
