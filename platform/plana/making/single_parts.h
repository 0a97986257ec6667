#pragma once

// Views of single parts in the drawing of their assembly. For the library's own sources.

#include <vector>

#include "plana/records.h"

namespace drawings {

// They follow a saved set of single-part drawings, where the assembly's drawing names one, and then what the options want otherwise.
void takeSinglePartSettings(drDrawing_s& copy);  // of the assembly's, with texts of its own (CopiedTexts_c)
// Where the drawing wants them: for each mark that has had none yet. The views of the assembly have their marks already. Answers the new
// ones.
std::vector<int> addSinglePartViews(const drDrawing_s&);
void dropSinglePartViews(const drDrawing_s&);  // and forgets that it has had them
bool keepsItsScale(const drView_s&);           // when the others get smaller

}  // namespace drawings
