#pragma once

#include <string>

std::string diaGetObjectDialogName(int id, int sub);  // the kit dialog that edits an object, or its handle. Empty: it has none

bool dia_mark_component_attributes(int id, int sub);  // in its dialog, those that it has a value for. False: it is no component
