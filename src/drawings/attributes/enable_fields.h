#pragma once

// The check boxes beside the fields of drawing dialogs: they tell which values are applied to existing drawings and objects.

#include <set>
#include <string>
#include <vector>

int gr_switch_on_enable_field(const char* dialog, const char* field, const char* enable);  // a field was edited. 0
void gr_switch_off_enable_field(const char* enable);                                       // these in the current dialog
bool IsAnyEnableFieldOn(const std::vector<std::string>& fields);

// All on or all off, in the current dialog. Alike they change; mixed they go off when they were last switched on, else they become as the
// first is. Answers what they are now.
bool SwitchEnableFields(const std::string& dialog, const std::vector<std::string>& fields);

// Those of a definition or a displayed dialog, within an object of it. A check box with a label is a value, and not among them.
std::vector<std::string> CollectEnableCheckButtons(const char* dialog, const char* object);
std::vector<std::string> CollectEnableCheckButtonsExcept(const char* dialog, const char* object, const std::set<std::string>& excluded);
