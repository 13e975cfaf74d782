#pragma once
#include "engine/store/Value.h"
#include "game/ui/framework/RedeemType.h"

#include <string>

// What a redeemed code brings. What the two values mean depends on its kind.
class Redeem {
public:
    // Raises an error when the record can't be read.
    static Redeem FromReply(const Engine::Value& section);

    // Whatever the server sent becomes a number, 0 if it can't.
    int GetData1AsInt() const { return ConvertToInt(data1); }
    int GetData2AsInt() const { return ConvertToInt(data2); }
    // Empty for none.
    std::string GetData1AsString() const { return ConvertToText(data1); }
    std::string GetData2AsString() const { return ConvertToText(data2); }

    RedeemType redeem{};
    Engine::Value data1, data2;

private:
    static int ConvertToInt(const Engine::Value& value);
    static std::string ConvertToText(const Engine::Value& value);
};
