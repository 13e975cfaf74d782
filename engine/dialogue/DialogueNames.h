#pragma once
#include "engine/scene/ContentNames.h"

namespace Engine {

// What scripts name: by these types fields of scenes and parameters of commands are checked by themselves.
inline constexpr NameKind NodeNames{"node"};
inline constexpr NameKind SpeakerNames{"speaker"};
// Each declared variable is one of the first kind and, by its value, one of the others.
inline constexpr NameKind VariableNames{"declared variable"};
inline constexpr NameKind BoolVariableNames{"variable that is true or false"};
inline constexpr NameKind NumberVariableNames{"variable that holds a number"};
inline constexpr NameKind TextVariableNames{"variable that holds a text"};

using NodeName = ContentName<std::string, NodeNames>;
using VariableName = ContentName<std::string, VariableNames>;
using BoolVariableName = ContentName<std::string, BoolVariableNames>;
using NumberVariableName = ContentName<std::string, NumberVariableNames>;
using TextVariableName = ContentName<std::string, TextVariableNames>;

}
