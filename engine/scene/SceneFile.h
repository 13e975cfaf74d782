#pragma once
#include "engine/scene/ContentNode.h"

namespace Engine {

// A scene as designers wrote it. `children: {in: quests/*/Stage}` is an object for each template of that name, called as its folder is:
// `quests/ThePoliteFrog/Stage` is "The Polite Frog".
ContentNode ReadSceneFile(const std::string& path);

}
