#pragma once

// An entry of the fixed value lists in the object group dialogs. They sort by what the user reads.

#include <compare>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"

class diaOptionButton_ci {
public:
    diaOptionButton_ci() = default;
    diaOptionButton_ci(const DString_c& name, const DString_c& value, const DString_c& textKey, const DString_c& bitmap)
        : name(name), value(value), bitmap(bitmap) {
        SetTextKey(textKey);
    }

    bool SetTextKey(const DString_c& key) {
        text_key = key;
        text = diaGetLabelText(key);
        return true;
    }

    std::strong_ordering operator<=>(const diaOptionButton_ci& other) const {
        return std::tie(text, name, value, bitmap) <=> std::tie(other.text, other.name, other.value, other.bitmap);
    }

    DString_c name;   // what a rule holds
    DString_c value;  // what the model holds
    DString_c text_key;
    DString_c text;  // text_key in the user's language
    DString_c bitmap;
};
