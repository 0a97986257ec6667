#pragma once

// The menu "sel_filter" of the selecting toolbar names the filter that picks obey; it is blank for rules that were not saved.

#include <initializer_list>
#include <string>

void diaFillObjectGroupFilterList(const char* toolOption, std::initializer_list<const char*> extensions);
bool ResetSelectionFilterToStandard();  // for picks, in its dialog and in the toolbar

bool ApplySelectionFilterFile(const std::string& name);  // false is told to the user, and leaves the filter and its name as they were
bool SetSelectionToolbarFilter(const char* name);
std::string GetSelectionToolbarFilter();
