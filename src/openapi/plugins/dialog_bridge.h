#pragma once

// Dialogs of .NET plug-ins are object dialogs like the system's own. The system calls the .NET side by name ("dotdiaOpenDialog" …); that
// then asks here which dialog and file are meant, and reads and writes the values. What calls it: dialog_events.h, plugin_dialogs.h.

#include "openapi/model/record.h"
#include "openapi/plugins/plugin_dialogs.h"

struct dotDialogValue_s {
    char dialog[1024];  // only of a value that is set
    int32_t type;       // 0 integer, 1 double, 2 text
    int32_t integer;
    double number;
    char text[80];
};
static_assert(sizeof(dotDialogValue_s) == 1120);

struct dotDialogAttribute_s {
    char dialog[1024], name[80], label[80];
    int32_t valueType, unitKind;  // od_value_type_e, od_unit_kind_e
};

struct dotDialogSettings_s {
    int32_t unitSystem;  // 1 to 5, 0 another one
    char language[10];   // "enu"; .NET's record ends here
};

// Names and paths have room for 1024 bytes. Without a value integers and doubles are the lowest 32-bit number.
VG_EXPORT int dotdiaSetActiveDialog(const char* name);
VG_EXPORT int dotdiaGetActiveDialog(char* out);
VG_EXPORT int dotdiaGetAttributeFileName(char* out);
VG_EXPORT int dotdiaAddAttributeToStack(const char* name, dotDialogValue_s*);  // while a file is loaded for a component
VG_EXPORT int dotdiaRegisterDialog(const char* dialog);                        // 0 also when it exists
VG_EXPORT int dotdiaAddAttribute(dotDialogAttribute_s*);
VG_EXPORT int dotdiaGetDialogValue(const char* name, dotDialogValue_s*);  // of the active dialog
VG_EXPORT int dotdiaSetDialogValue(const char* name, dotDialogValue_s*);
VG_EXPORT int dotdiaSetDialogToggles(int toggle);
VG_EXPORT int dotdiaStoreAppliedValues(const char* dialog);
VG_EXPORT int dotdiaGetCB();                                                                      // the values of the selected object
VG_EXPORT int dotdiaModifyCB();                                                                   // the selected objects
VG_EXPORT int dotdiaLoadAttributeFileNameToDialogAndApply(const char* file, const char* dialog);  // without a dialog: the active one
VG_EXPORT int dotdiaLoadAttributeFileNameToDialogAndModify(const char* file, const char* dialog);

VG_EXPORT int dotdiaFindAttributeFile(const char* file, char* out);
VG_EXPORT int dotdiaGetModelPath(char* out);
VG_EXPORT int dotdiaGetMainFrameHandle(void** out);
VG_EXPORT int dotdiaGetSettings(dotDialogSettings_s*);
VG_EXPORT int dotdiaGetUnitDecimals();
VG_EXPORT int dotdiaConvertFromCurrentUnits(char* text);  // in its place
VG_EXPORT int dotdiaConvertToCurrentUnits(char* text);
VG_EXPORT int dotdiaDisplayHtmlHelpTopic(const char* topic);
