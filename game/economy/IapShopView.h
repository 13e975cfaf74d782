#pragma once
#include "game/ui/framework/View.h"

namespace UI {

// To be built: the in-app store.
class IapShopView : public UI::Views::View {
public:
    enum Tab { Shards, Relics, Specials, Daily };
    // Which one it shows; it is opened like any view.
    void OpenTab(int tab);
    // For whoever can't pay a price: asks whether he wants to see the shards of the store.
    static void OfferShards();

    REFLECTED
};

}
