#pragma once

// Calls into the dialog kit that the host may stand in for.

#include "fenestra/dialogs.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"

const char* kit_das_getstring(const char* key);
int kit_dao_findobject(int parent, const char* cls, const char* name, int position);
fnk_error kit_dad_setcurrentdialog(const char* dialog);  // refused unless it is displayed
