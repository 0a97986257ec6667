#pragma once

#include "dialogs/object/current_dialog_object.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/object_dialogs.h"

// Another object dialog is the current one for the length of a scope.
//     if (const diaObjectDialogScope_c scope{"beam"}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
class diaObjectDialogScope_c {
public:
    explicit diaObjectDialogScope_c(const char* objectDialog) : exists(objectDialog && od_select_object_dialog(objectDialog)) {}
    ~diaObjectDialogScope_c() {
        if (before) od_make_object_current(before);
    }
    diaObjectDialogScope_c(const diaObjectDialogScope_c&) = delete;
    diaObjectDialogScope_c& operator=(const diaObjectDialogScope_c&) = delete;
    explicit operator bool() const { return exists; }

private:
    od_object_s* before = od_get_current_object_ptr(od_current_object_dialog());
    bool exists;
};
