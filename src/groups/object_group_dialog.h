#pragma once

// The dialogs of object groups, for other modules. Beyond this they are driven by commands: dialogs/object_group.h.

#include <span>
#include <string>

int SetValueFieldFromPicked(std::span<const int> ids, std::span<const int> subIds);  // as the value of the filter row that is edited
void diaObjectGroupRegisterAttributeFunctions();                                     // how these dialogs load and save their sets

void diaDisplayObjectGroupDialogCB(const char* dialog);
bool ShowPresentationGroupFile(const char* name);  // in the dialog of representation groups; false unless that is open

// By the name of a file in the attribute folders. A dialog that is not open can't save, and loading only tells whether there is the file.
bool SaveObjectGroupFile(const char* dialog, const std::string& name, const char* extension);
bool LoadObjectGroupIntoDialog(const char* dialog, const std::string& name, const char* extension);
bool LoadOldFilterIntoDialog(const char* dialog, const std::string& name, const char* extension);
