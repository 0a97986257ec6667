#pragma once

#include <functional>

#include "view/selection/filters/filter_classes.h"

// An open view may tell texts of the model by its labels, by the colours of a representation, or by a filter that asks for them.
bool io_views_tell(const std::function<bool(selViewFilter_c&)>& asksFor);
bool io_views_tell_texts();  // names, materials and phases of parts, for example
