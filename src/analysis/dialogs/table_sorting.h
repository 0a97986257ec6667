#pragma once

// How the tables of load groups and load combinations are sorted: by the column that was pressed, then by the one before. A column that is
// pressed again turns the order round.

#include <string>

#include "dialogs/controls/field_helpers.h"

struct diaTableSorting_s {
    std::string column, before;
    int direction = 1;

    void Press(const int* columnObject) {  // null: leaves it as it is
        DString_c pressed;
        if (!columnObject || !diaGetObjectName(pressed, *columnObject)) return;
        const std::string name = pressed.String();
        direction = name == column ? -direction : 1;
        if (name != column) before = column;
        column = name;
    }
    template <class Compare>  // compare(column): as strcmp answers
    int Order(const Compare& compare, int positionA, int positionB) const {
        int order = compare(column);
        if (!order) order = compare(before);
        return direction * (order ? order : positionA - positionB);
    }
};
