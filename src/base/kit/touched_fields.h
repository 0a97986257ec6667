#pragma once

// A property dialog shows the values of one object. When that one is selected with others, Modify is about what the user has changed in the
// dialog: where the others differ from the one shown, they keep their own. Ticks that he sets himself decide instead, and so do all ticked
// fields when he has changed nothing or has loaded saved properties.

#include <span>
#include <string>

void diaNoteShownObject(int id);  // the fields of the current dialog are filled from it; 0: from elsewhere
void diaNoteTouchedField(const std::string& dialog, const std::string& toggle);  // by the user

class diaOnlyChecks_c {  // while it lives, the callbacks of the fields are called to check them, not because the user has touched them
public:
    diaOnlyChecks_c();
    ~diaOnlyChecks_c();
    diaOnlyChecks_c(const diaOnlyChecks_c&) = delete;
};

// Switches off the toggles in the record of the current dialog that others than the shown object are not to get. True if there were any.
bool diaLeaveOutUntouched(void* record, std::span<const int> objects);
void diaTellOfUntouched();
