#pragma once

class grpluManager_c {  // drawing plug-ins go by the names of their dialogs
public:
    bool IsPluginObjectOfDialog(const char* dialog, int id);
    void PutAttributesToODTree(const char* dialog, int id);                // from the object into the dialog
    void SetAttributesFromODTreeDialogValues(const char* dialog, int id);  // and back
};
grpluManager_c& grpluGetManager();
