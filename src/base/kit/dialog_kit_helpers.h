#pragma once

// Short ways to the dialog kit. Nothing here logs: a null name, a missing object or a refusal of the kit answers false, 0 or null.

#include <cstdint>
#include <initializer_list>
#include <string>

#include "fenestra/objects.h"

const char* diaGetLabelText(const char* labelKey);  // in the user's language; the key itself when there is none
const char* diaGetProductName();

// --- The current dialog, whose fields the kit's field functions mean

char* diaSaveCurrentDialog();                  // a heap copy of its name, or null; for diaRestoreCurrentDialog
bool diaRestoreCurrentDialog(char** name);     // frees the copy; true when that dialog is current again
bool diaSetCurrentDialog(const char* dialog);  // only a displayed one can be
bool diaIsDialogDisplayed(const char* dialog);
bool diaIsDialogDisplayed(const std::string& dialog);
int diaSelectDialogField(const char* dialogAndField);  // "dialog:field" gets the focus. 0

// The dialog that is current now is so again at the end of the scope.
//     if (const diaCurrentDialogScope_c scope{"Copy"}) diaSetFieldValues();
class diaCurrentDialogScope_c {
public:
    explicit diaCurrentDialogScope_c(const char* dialog = nullptr) : isCurrent(diaSetCurrentDialog(dialog)) {}
    ~diaCurrentDialogScope_c() { diaRestoreCurrentDialog(&before); }
    diaCurrentDialogScope_c(const diaCurrentDialogScope_c&) = delete;
    diaCurrentDialogScope_c& operator=(const diaCurrentDialogScope_c&) = delete;
    explicit operator bool() const { return isCurrent; }  // the named dialog is displayed and has become current

private:
    char* before = diaSaveCurrentDialog();
    bool isCurrent;
};

// --- Its fields. Values are int32_t, double or char[]; field_helpers.h has typed forms.

enum diaFieldAttribute_e { diaFieldSensitive, diaFieldVisible, diaFieldEditable };

bool diaGetFieldValue(const char* field, void* value);
bool diaSetFieldValue(const char* field, const void* value);
bool diaReadFieldIfExists(const char* field, void* value);  // whether it exists, whatever reading gave
bool diaGetFieldValues();                                   // all fields into the dialog's record
bool diaSetFieldValues();                                   // and back
bool diaIsCheckBoxOn(const char* field);
bool diaGetFieldAttribute(const char* field, int attribute, int32_t* value);
bool diaSetFieldAttribute(const char* field, int attribute, const int32_t* value);
int diaSetFieldAttributeFlag(const std::string& field, int attribute, bool on);  // the kit's status; 0 without a name
bool diaSetOptionMenuInts(const char* field, const char* const* labels, const int* values, int count);
bool diaSetOptionMenuStrings(const char* field, const char* const* labels, const char* const* values, int count);
// Switches the check box on, never off. Of the fields that share it Modify gives only the changed one; null: all. 0
int diaEnableOnCB(const char* dialog, const char* changedField, const char* checkBox);
char* diaUpperCaseIfOption(char* text);      // in place, when the language of the user interface has single-byte letters
char* diaMakeButtonName(const char* field);  // heap texts: "field_btn", "field_en"
char* diaMakeEnableName(const char* field);
int diaGetDialogEnableState();  // QZ_DIALOG_ENABLE_STATE as it was when first asked for

// --- Dialogs and frames

// A dialog that is displayed already is raised and made current, and its fields show its record again. The kit's status.
int diaDisplayKitDialog(const char* dialog, const char* definition, void* record);
int diaDisplayKitDialog(const char* dialog, const char* definition, std::initializer_list<void*> records);  // one to five
bool diaShowKitDialog(const char* dialog, const char* definition, void* record);
bool diaShowKitDialog(const char* dialog, const char* definition, std::initializer_list<void*> records);
int diaRaiseKitDialog(const char* dialog);       // also from minimised. The kit's status; 0 for null
int diaRestoreIconicDialog(const char* dialog);  // 1 when it was minimised
bool diaDeleteKitDialog(const char* dialog);
bool diaSetDialogUnmanaged(const char* dialog, const char* child);  // out of the layout
bool diaSetDialogManaged(const char* dialog, const char* child);
bool diaSetDialogHelpUrl(const char* dialog, const char* address);
bool diaSetTextLabelBitmap(const char* dialog, const char* textLabel, const char* bitmap);
bool diaSetTextLabelText(const char* dialog, const char* textLabel, const char* text);
bool diaSetObjectPosition(const char* object, int x, int y);
bool diaSetObjectSize(const char* object, int width, int height);
bool diaSetFrameTitle(const char* frame, const char* title);
const char* diaGetFrameTitle(const char* frame);
bool diaGetMainFrameSize(int* width, int* height);
int diaGetMainFrameObject();
int diaFindKitObject(int parent, const char* name);  // of any class; parent 0: the root
int diaFindDialogObject(const char* dialog);         // of a displayed dialog
int diaFindTableColumn(const char* dialog, const char* table, const char* column);
bool diaGetGlobalsAttribute(const char* attribute, da_out value);

// These answer 1.
int diaSetMinMaxButtons(int on);  // for the dialogs displayed from now on
int diaFlush();
int diaBringMainFrameToFront();
int diaFocusActiveWorkArea();  // the main frame, when there is none
int diaFocusWorkAreaLater();   // when the program is idle
int diaSendF2Key();            // begins to edit the selected row of a tree or table

// --- Switches of the menus

bool diaGetCheckValue(const char* entry, int* value);
bool diaSetCheckValue(const char* entry, int value);

// --- Colours as one word: red + green × 256 + blue × 65536

bool diaPackColour(int red, int green, int blue, uint32_t* colour);
bool diaUnpackColour(uint32_t colour, int* red, int* green, int* blue);

// --- Values in the registry of the dialog kit, named by prefix and name together

bool diaGetRegistryInt(const char* section, const char* prefix, const char* name, int* value);  // false leaves the value
bool diaSetRegistryInt(const char* section, const char* prefix, const char* name, int value);
char* diaGetRegistryString(const char* section, const char* prefix, const char* name);      // a heap copy, or null
std::string diaGetRegistryText(const char* section, const char* prefix, const char* name);  // the same; "" when there is none
bool diaSetRegistryString(const char* section, const char* prefix, const char* name, const char* text);
