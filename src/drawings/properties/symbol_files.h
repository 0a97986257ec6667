#pragma once

// The list of templates for marks, in the dialog that asks which one a mark shows.

#include <string>

void gr_mark_template_fill(const std::string& current);  // in the current dialog
std::string gr_mark_template_selected();                 // "": none
