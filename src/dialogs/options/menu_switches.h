#pragma once

// The thirteen switches of the Options menu that belong to the user's setup. False for other names: see diaGetCheckValue for those.

bool diaGetMenuCheckValue(const char* name, int* value);
bool diaSetMenuCheckValue(const char* name, int value);  // only the mark; ApplyCheckOption makes it work
