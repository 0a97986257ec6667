#pragma once

// A host program with an interface of its own stands in for the dialog kit, or hears what it does, through the callbacks that it sets
// here after loading the system. Null takes one back. Each setter answers its last argument. A text is valid during the call only.

#include "base/process/vg_export.h"

using vgHandled_t = unsigned char;  // other than 0: the host has done it, and the kit isn't asked

// Asked first. Fields are those of the dialog that is named.
using vgQuestionDialogCallback_t = int (*)(const char* title, const char* frame, const char* bitmap, const char* message,
                                           const char* button1, const char* button2, const char* button3, const char* button4,
                                           const char* button5, const char* button6);  // in place of the kit's; the pressed button
using vgDialogValuesCallback_t = vgHandled_t (*)(const char* dialog);
using vgGetFieldValueCallback_t = vgHandled_t (*)(const char* dialog, const char* field, void* value);
using vgSetFieldValueCallback_t = vgHandled_t (*)(const char* dialog, const char* field, const void* value);
enum vgToolbarOperation_e { vgHideToolbar, vgShowToolbar, vgUpdateToolbar, vgShowToolbars, vgHideToolbars };  // the last two: of a frame
using vgToolbarCallback_t = vgHandled_t (*)(const char* frame, const char* toolbar, int operation);           // one of the names is null

// Told
using vgTwoNamesCallback_t = void (*)(const char*, const char*);
using vgDisplayDialogCallback_t = void (*)(const char* definition, const char* dialog, void* record);
using vgToggleCallback_t = void (*)(const char* action);
using vgOptionMenuStringCallback_t = void (*)(const char* dialog, const char* field, const char* const* bitmaps, const char* const* labels,
                                              const char* const* values, int count);
using vgOptionMenuIntCallback_t = void (*)(const char* dialog, const char* field, const char* const* bitmaps, const char* const* labels,
                                           const int* values, int count);

VG_EXPORT vgQuestionDialogCallback_t vgQuestionDialogCallback(vgQuestionDialogCallback_t);
VG_EXPORT vgToolbarCallback_t vgRegisterToolbarCallback(vgToolbarCallback_t);
VG_EXPORT vgTwoNamesCallback_t vgSetChangeMenuCallback(vgTwoNamesCallback_t);  // frame, menu
VG_EXPORT vgDialogValuesCallback_t vgSetDialogGetValuesCallback(vgDialogValuesCallback_t);
VG_EXPORT vgDialogValuesCallback_t vgSetDialogSetValuesCallback(vgDialogValuesCallback_t);
VG_EXPORT vgDisplayDialogCallback_t vgSetDisplayDialogCallback(vgDisplayDialogCallback_t);
VG_EXPORT vgTwoNamesCallback_t vgSetFrameTitleChangedCallback(vgTwoNamesCallback_t);  // frame, title
VG_EXPORT vgSetFieldValueCallback_t vgSetGetFieldValueCallback(vgGetFieldValueCallback_t, vgSetFieldValueCallback_t);
VG_EXPORT vgTwoNamesCallback_t vgSetMenuOptionDisableEnableCallback(vgTwoNamesCallback_t);  // action, "Enabled" or "Disabled"
VG_EXPORT vgOptionMenuIntCallback_t vgSetOptionMenuStringCallback(vgOptionMenuStringCallback_t, vgOptionMenuIntCallback_t);
VG_EXPORT vgTwoNamesCallback_t vgSetStatusBarInfoChangedCallback(vgTwoNamesCallback_t);  // text, status field
VG_EXPORT vgToggleCallback_t vgSetToggleCallback(vgToggleCallback_t);

VG_EXPORT void* dauSetMainFramePtr(void* mainFrame);  // of the host
void* dauGetMainFramePtr();                           // a counted assertion when the host has set none

struct kitHostCallbacks_t {
    vgQuestionDialogCallback_t question;
    vgToolbarCallback_t toolbar;
    vgDialogValuesCallback_t getValues, setValues;
    vgGetFieldValueCallback_t getFieldValue;
    vgSetFieldValueCallback_t setFieldValue;
    vgTwoNamesCallback_t menuChanged, titleChanged, actionEnabled, statusTextChanged;
    vgDisplayDialogCallback_t dialogDisplayed;
    vgToggleCallback_t toggled;
    vgOptionMenuStringCallback_t optionMenuString;
    vgOptionMenuIntCallback_t optionMenuInt;
};
extern kitHostCallbacks_t kitHostCallbacks;  // for the wrappers of fenestra_interface.h
