#include "game/ui/framework/ScreenRecords.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/ui/framework/View.h"

REFLECT(UI::ButtonAndViewConnection)
    FIELD(button)
    FIELD(selected)
    FIELD(unselected)
    FIELD(label)
    FIELD(view)
END
REFLECT(UI::ImageAndEffect)
    FIELD(Image)
    FIELD(Effect)
END
