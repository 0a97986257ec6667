/*
 * Declares one conversion from a legacy view filter to rules.
 */
#pragma once

#include <string>

#include "corpa/model/callbacks.h"

bool sel_view_filter_text_from_model_record(const model::LegacyViewFilter_s&, std::string& rules);
