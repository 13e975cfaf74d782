/*
 * Stores bits as text, one character each and the first bit first: true, false, true becomes "101"
 * and reads back the same.
 */
#pragma once
#include "engine/object/TextForm.h"

#include <string>
#include <string_view>
#include <vector>

namespace Util {

// A row of bits, written as "10010".
struct BitArray {
    std::vector<bool> Bits;
    bool operator==(const BitArray&) const = default;
};

}

template <>
struct Engine::TextForm<Util::BitArray> {
    static std::string ToText(const Util::BitArray& value) {
        std::string text;
        for (const bool bit : value.Bits) text += bit ? '1' : '0';
        return text;
    }
    static Util::BitArray FromText(std::string_view text) {
        Util::BitArray value;
        // Any character but '1' counts as 0, so "1x1" gives 1, 0, 1. Empty text gives no bits.
        for (const char c : text) value.Bits.push_back(c == '1');
        return value;
    }
};
