/*
 * Lists the fields by which reflection knows a catalogue and its products.
 */
#include "engine/device/ProductCatalogue.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::StoreProduct)
    FIELD(Id)
    FIELD(Price)
    FIELD(IsAvailable)
END
REFLECT(Engine::ProductCatalogue, Engine::AssetObject)
    FIELD_AS(_products, "Products")
END
