/*
 * Activates the page and the mark at the given index and deactivates the others; an index outside
 * both lists, such as -1, hides them all.
 */
#include "engine/ui/TabBar.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::TabBar, Engine::UiComponent)
    FIELD(_pages)
    FIELD(_marks)
    OPERATION(Show)
END

namespace Engine {

void TabBar::Show(int index) {
    for (const auto* objects : {&_pages, &_marks})
        for (std::size_t i = 0; i < objects->size(); ++i)
            if (const auto& object = (*objects)[i]) object->SetActive(static_cast<int>(i) == index);
}

}
