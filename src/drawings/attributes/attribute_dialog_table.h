#pragma once

// One row for each dialog that edits attributes of drawings and their objects.

struct gr_attr_dialog_t {
    const char *pDialogName, *pDefinitionName, *pParentName;
    void* pCurrentAttributes;  // the working set, to which the fields are bound
    void* pStoredAttributes;   // what applying writes
    unsigned AttributesSize;
    const char *pFileExtension, *pLoadMenuField, *pSaveAsField;
    int ObjectType, DialogType;
    int (*pRefreshCB)(const char* dialog);
    int (*pDisplayCB)(gr_attr_dialog_t*);
    int (*pApplyCB)(gr_attr_dialog_t*);
    int (*pSaveCB)(gr_attr_dialog_t*);
    int (*pLoadCB)(gr_attr_dialog_t*);
};
gr_attr_dialog_t* FindAttributeDialog(const char* dialog);
