#include "engine/device/PhonePage.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/ui/UiText.h"

REFLECT(Engine::PhonePage, Engine::Component)
    FIELD(_facts)
    OPERATION(Choose)
END

namespace Engine {

Ref<PhonePage> PhonePage::Open(const std::string& name) {
    const auto page = Instantiate(LoadAsset<Template>("phone/" + name));
    page->SurviveSceneLoads();
    return page->Get<PhonePage>();
}

void PhonePage::Close() { Owner().Destroy(); }
void PhonePage::ShowFacts(const std::string& facts) { _facts->SetText(facts); }

}
