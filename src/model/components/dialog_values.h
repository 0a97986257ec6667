#pragma once

// What the object dialogs tell a component that is about to be inserted.

#include <string>

#include "corpa/records/component_input.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/object_dialogs.h"

class jointDialogScope_c {  // the current object dialog is the same afterwards
public:
    jointDialogScope_c() : before(*od_current_object_dialog()) {}
    ~jointDialogScope_c() { *od_current_object_dialog() = before; }
    jointDialogScope_c(const jointDialogScope_c&) = delete;
    jointDialogScope_c& operator=(const jointDialogScope_c&) = delete;

private:
    od_class_s* before;
};

bool jointSelectDialogClass(const std::string& dialog, int number);        // both exist, and are current now
bool jointReadDialogValues(const std::string& dialog, macroParamList_t&);  // of its first class
void jointAddCurrentDialogValues(int layer, macroParamList_t&);            // of the current dialog
bool jointRefuseEditedComponent(const std::string& name);                  // true, and the user is told: its editor is open
