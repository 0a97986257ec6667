#pragma once

#include <initializer_list>

void diaFillObjectGroupFilterList(const char* toolOption, std::initializer_list<const char*> extensions);
bool ResetSelectionFilterToStandard();  // in its dialog and in the toolbar
