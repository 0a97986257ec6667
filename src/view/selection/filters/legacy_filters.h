#pragma once

// Filters from before the rule tables: a record with a switch, a negation and a value for each criterion. Their rows are all joined by
// "and", which is enough: a row on bolts says nothing about a weld.

#include <cstddef>

#include "view/selection/filters/filter_classes.h"

struct gr_resource_t;
namespace model {
struct LegacyViewFilter_s;
}

struct dia_select_filter_dialog_t {  // the contents of a ".msf" file
    int head;
#define WORD(name) int name;
#define TEXT(name, size) char name[size];
#include "view/selection/filters/legacy_fields.inc"
#undef WORD
#undef TEXT
};
gr_resource_t selSelectFilterLayout();

ObjectGroupRules_t sel_rules_from_select_record(const dia_select_filter_dialog_t&, bool outsideComponents = true, bool inComponents = true);
bool sel_filter_from_select_record(selFilter_c&, const dia_select_filter_dialog_t&);  // true

// The 4,088 bytes of an old drawing view. False, or no rows, when there are fewer.
bool sel_filter_from_drawing_view_record(selDrawingFilter_c&, std::span<const std::byte> record);
std::unique_ptr<selDrawingFilter_c> sel_create_drawing_filter_from_record(std::span<const std::byte> record);

ObjectGroupRules_t sel_rules_from_model_view_record(const model::LegacyViewFilter_s&);
bool sel_view_filter_text_from_model_record(const model::LegacyViewFilter_s&, std::string& rules);  // true
