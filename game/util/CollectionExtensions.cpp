/*
 * Asks an object's first 200 children to go and leaves further ones alone.
 */
#include "game/util/CollectionExtensions.h"

void GameExtensions::DestroyAllChildren(Engine::Object& transform) {
    const auto children = transform.Children();
    for (std::size_t i = 0; i < std::min<std::size_t>(children.size(), 200); ++i) children[i]->Destroy();
}
