#pragma once

// The property dialogs of point, line, area, uniform and temperature loads. New loads get their applied values; Modify gives the ticked
// ones to the selected loads of the dialog's kind.

#include "analysis/dialogs/load_record.h"
#include "base/attributes/attribute_resources.h"

struct loadDialog_s {
    int type;  // of the objects
    const char *dialog, *typeName, *extension;
    dia_loadm_load_t applied{}, shown{};
};
loadDialog_s* loadDialogOfType(int type);                // DB_POINT_LOAD …; null for others
loadDialog_s* loadDialogNamed(std::string_view dialog);  // "diaLoadMPointLoad"
std::span<const gr_resource_t> loadDialogLayouts();

// False or 0: the dialog was not shown.
bool diaDisplayPointLoadDialog();
bool diaDisplayLineLoadDialog();
bool diaDisplayAreaLoadDialog();
bool diaDisplayUniformLoadDialog();
bool diaDisplayTemperatureLoadDialog();
int diaDisplayLoadDialogForType(const char* type);  // "loadm_pointload"

void loadDialogsSetGroup(int group);  // that new loads get
int diaRefreshAllLoadGroupLists();    // 1
void diaClearObjectDialogCache();

// The load group chosen in the dialog of each load; 0 none.
int loadDialogPointLoadGroup();
int loadDialogLineLoadGroup();
int loadDialogAreaLoadGroup();
int loadDialogUniformLoadGroup();
int loadDialogTemperatureLoadGroup();

// Saved sets tell the load group by its name.
void loadDialogNameGroup(const char* dialog);        // before the set is written
void loadDialogForgetGroupName(const char* dialog);  // behind that: an older set has none
void loadDialogTakeGroup(const char* dialog);        // of the set that was read; a model without that group keeps the one it had

// After a set was loaded
void diaLoadFormRefresh(const char* dialog);  // of a line load
void diaLoadDialogsRefresh();
void loadDialogsResetState();  // what they keep of the model that is closed
