#pragma once

// Marks beside the value of a dimension: they say something of the object that it measures. In the dialog of dimensions each place has a
// text; while that reads "<Mark>", the mark of the place is what the dimension shows.

#include <span>

#include "drawings/properties/object_kinds.h"

struct drDimension_s;
struct gr_dim_at_t;

std::span<const grObjectKind_s> gr_dimension_mark_kinds();
void gr_dimension_marks_from_dimension(gr_dim_at_t&, const drDimension_s&);
void gr_dimension_marks_to_dimension(const gr_dim_at_t&, drDimension_s&, bool onlyEnabled);
void gr_show_dimension_mark_in_parent(const char* markDialog);  // "<Mark>", or nothing
