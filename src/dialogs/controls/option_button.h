#pragma once

// An entry of the category menus in the object group dialogs. They sort by what the user reads.

#include <compare>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"

class diaOptionButton_ci {
public:
    diaOptionButton_ci() = default;
    diaOptionButton_ci(const DString_c& category, const DString_c& labelKey, const DString_c& textKey, const DString_c& value)
        : category(category), label_key(labelKey), value(value) {
        SetTextKey(textKey);
    }

    bool SetTextKey(const DString_c& key) { return text_key = key, text = diaGetLabelText(key), true; }
    const DString_c& GetValueText() const { return value; }

    std::strong_ordering operator<=>(const diaOptionButton_ci& other) const {
        return std::tie(text, category, label_key, value) <=> std::tie(other.text, other.category, other.label_key, other.value);
    }

    DString_c category;  // "mdl_connection"
    DString_c label_key, text_key;
    DString_c text;  // text_key in the user's language
    DString_c value;
};
