#pragma once

// One row for each dialog that edits attributes of drawings and their objects, and its two attribute sets.
//
// A dialog at the top has sets of its own. What a dialog below another applies goes into the working set of that one, and so reaches a
// drawing or a file only when the upper one is applied or saved.

#include <initializer_list>
#include <span>
#include <string>

struct gr_attr_dialog_t {
    const char *pDialogName, *pDefinitionName, *pParentName;  // the parent is "" at the top
    void* pCurrentAttributes;                                 // the working set, to which the fields are bound
    void* pStoredAttributes;                                  // what applying writes, and new objects get
    unsigned AttributesSize;
    const char *pFileExtension, *pLoadMenuField, *pSaveAsField;  // "" without files; the fields null without menus
    int ObjectType, DialogType;                                  // kind of drawing or object; family of dialogs
    int (*pRefreshCB)(const char* dialog);                       // its fields got values from elsewhere: a file, an object, its parent
    int (*pDisplayCB)(gr_attr_dialog_t*);                        // it was shown and filled
    int (*pApplyCB)(gr_attr_dialog_t*);                          // its fields were read and checked, and will be stored
    int (*pSaveCB)(gr_attr_dialog_t*);                           // its fields were read, and will be written to a file
    int (*pLoadCB)(gr_attr_dialog_t*);                           // a file was read into its working set
};

void AttributeDialogTable();                                                       // builds it anew, without the rows that were added
std::span<gr_attr_dialog_t> AttributeDialogs();                                    // without the empty row at the end
gr_attr_dialog_t* FindAttributeDialog(const char* dialog);                         // good until a row is added. Null: none
const char* FindChildAttributeDialog(const char* parent, const char* definition);  // null: none

void grSwitchOffHiddenChecks(const gr_attr_dialog_t&);  // in the set of the current dialog, what it has no check box for

// Adds a row, or replaces that of the same dialog. Its texts must last. The type is the layout of its record.
void AddAttributeDialog(const gr_attr_dialog_t& row, const char* attributeType);

// Whoever owns a dialog takes part in its life from the source that defines the hooks:
//     GR_DIALOG_HOOKS({.pDisplayCB = gr_dd_dialog_filled}, "wdd_dial", "cudd_dial");
struct grDialogHooks_s {
    int (*pRefreshCB)(const char*) = nullptr;
    int (*pDisplayCB)(gr_attr_dialog_t*) = nullptr;
    int (*pApplyCB)(gr_attr_dialog_t*) = nullptr;
    int (*pSaveCB)(gr_attr_dialog_t*) = nullptr;
    int (*pLoadCB)(gr_attr_dialog_t*) = nullptr;
};
bool grAddDialogHooks(const grDialogHooks_s&, std::initializer_list<const char*> dialogs);  // or descriptions, for all that have them
