#pragma once

// Sets of dialogs (attribute_records.h) and the drawing library's structs name their values alike. Here they are copied by name; structs
// inside structs are left to the caller, but not values that may follow the setting above them. A text that the library keeps in its text
// store, as a number, is a text in the set.
//
//     gr_values_from_library(set.BarAttr, drawing.bars);
//     const grChanges_t changes = gr_modify_library(edited.BarAttr, drawing.bars);

#include <functional>
#include <initializer_list>
#include <set>
#include <string_view>

#include "corpa/store/fields.h"

using grVisited_t = std::function<void(model::store::FieldVisitor_i&)>;

void grTransferFromLibrary(std::string_view layout, void* set, const grVisited_t& record);
void grTransferToLibrary(std::string_view layout, const void* set, const grVisited_t& record);

template <class Set, class Record>
void gr_values_from_library(Set& set, const Record& record) {
    grTransferFromLibrary(Set::layout_name, &set, [&](auto& visitor) { const_cast<Record&>(record).Visit(visitor); });
}
template <class Set, class Record>
void gr_values_to_library(const Set& set, Record& record) {
    grTransferToLibrary(Set::layout_name, &set, [&](auto& visitor) { record.Visit(visitor); });
}

// Only values whose check box is on, and that differ from what the record has. The check box of "a" is "a_en" or "a_enable"; others are
// told, as in {"cut_param_en", {"cut_length", "cut_min_dist"}}. A value without one, or with "", is left alone.
struct grSharedEnable_s {
    std::string_view enable;
    std::initializer_list<std::string_view> values;
};
using grChanges_t = std::set<std::string_view>;  // names of the values that were written
grChanges_t grTransferEnabled(std::string_view layout, const void* set, const grVisited_t& record, double tolerance,
                              std::initializer_list<grSharedEnable_s> shared);

constexpr double grSeenDifference = 0.01;  // smaller ones count as none
template <class Set, class Record>
grChanges_t gr_modify_library(const Set& set, Record& record, double tolerance = grSeenDifference,
                              std::initializer_list<grSharedEnable_s> shared = {}) {
    return grTransferEnabled(
        Set::layout_name, &set, [&](auto& visitor) { record.Visit(visitor); }, tolerance, shared);
}
