#pragma once
#include "engine/object/Callback.h"
#include "game/items/ResourceType.h"

#include <string>

namespace UI {

enum class ConfirmButtonStyle;

// What something costs the player. It looks into his purse, asks whether he means it, and takes the price; the seller hands over the rest:
//
//     const Purchase tab{ResourceType::Shards, 100, "Storage Tab"};
//     tab.Ask("Another page for 100 shards?", "Buy", {this, [this, tab] {
//         if (tab.Pay()) AddTab();
//     }});
struct Purchase {
    ResourceType Currency{};
    int Price = 0;
    std::string What, Where;  // for the statistics

    bool CanPay() const;
    // Without enough he pays nothing: he may have spent it while he was asked.
    bool Pay() const;
    // Who lacks shards is shown where there are some; who lacks anything else isn't asked. `yes` is the button's caption, if not the usual one.
    void Ask(const std::string& question, const std::string& yes, Engine::Callback<void()> onYes, ConfirmButtonStyle style = {}) const;
};

}
