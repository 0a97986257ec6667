#pragma once

// The dialog of a tool shows the values of the next new object. There, too, Modify gives the selected objects, even a single one, what the
// user has changed in the dialog, and no more (touched_fields.h):
//     diaNoteShownObject(diaNextObject);

#include <string>

constexpr int diaNextObject = -1;

void diaNoteOpenedFrom(const std::string& dialog, const std::string& caller);  // it belongs to that one, as that of user-defined attributes
bool diaIsOfTool(const std::string& dialog);

// What is touched from then on is for others.
void diaNoteAppliedFields(const std::string& dialog);  // by the tool
void diaNoteTakenFields(const std::string& dialog);    // by the selected objects
