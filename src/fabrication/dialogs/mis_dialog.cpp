// The dialog of the material lists: which format and file, for all parts or for the selected ones.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/file_fields.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/mis/mis_run.h"
#include "fundora/text.h"
#include "misc/interaction/small_dialogs.h"
#include "model/numbering/numbering_check.h"
#include "plana/drawings.h"

namespace {

constexpr char dialogName[] = "mis_attrib";

// The one set of values behind the dialog. The fields, the file browser and callers of
// diaGetMisRecord work on this same object.
nc_mis_list_settings_t record;
[[maybe_unused]] const bool isForgotten = diaForgetWithModel([] { record = {}; });  // a file by its whole path, the customer

// Uses the member's name as the field's name too, so renaming a member breaks its tie to the
// dialog.
#define MIS_FIELD(name) DA_FIELD(nc_mis_list_settings_t, #name, name)
constexpr da_field_t fields[] = {MIS_FIELD(list_file), MIS_FIELD(MIS_type),           MIS_FIELD(kiss_type),
                                 MIS_FIELD(customer),  MIS_FIELD(exclude_site_bolts), {}};

int diaMisTypeChangedCB(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope(dialog);
    int32_t type = 0;
    if (!diaFieldGetValue(field, &type)) return 0;
    if (type == MIS_KISS) kit_dad_settabbeditem("tab_kiss");
    if (type == MIS_STEEL2000) kit_dad_settabbeditem("tab_steel2000");
    // These fields count for one type only and are greyed for the others.
    for (const char* name : {"customer", "kiss_type"}) diaFieldSetAttribute0(name, type == MIS_KISS);
    diaFieldSetAttribute0("exclude_site_bolts", type == MIS_STEEL2000);
    return 0;
}

int fileSelected(const char* path) {
    // The browser calls back later, so the dialog is made current again here. Without a dialog or
    // a path the record keeps its file.
    if (const diaCurrentDialogScope_c scope{dialogName}; scope && path) {
        tools::CopyUtf8(record.list_file, path);
        diaFieldSetString("list_file", record.list_file);
    }
    return 0;
}

int diaBrowseExportMISFileCB(const char*, const char* button) {
    return diaBrowseFile(button, "list_file, , albl_Export, , *.qzr|*.qzr|*.kss|*.kss|*.eje|*.eje", ".", fileSelected);
}

int write(bool onlySelected) {
    if (const diaCurrentDialogScope_c scope{dialogName}) diaFieldGetValues();
    // The extension goes into a copy, so the dialog goes on showing the name as typed: parts
    // becomes parts.qzr in the copy, while parts.qzr stays as it is.
    nc_mis_list_settings_t list = record;
    if (const std::string name = list.list_file; list.MIS_type == MIS_DSTV && !name.empty() && name.find(".qzr") == name.npos)
        tools::CopyUtf8(list.list_file, name + ".qzr");
    // If parts lack numbers and the check agrees, the same call is queued to run after numbering.
    // It then reads the fields afresh if the dialog is still open.
    if (MisRunList(list, onlySelected) == MIS_NOT_NUMBERED && numCheckNumberingBeforeDrawing(onlySelected, 0))
        drawings::Drawings_i::Get()->RunAfterNumbering([onlySelected] { write(onlySelected); });
    return 0;
}

int diaExportMisAllCB(const char*) { return write(false); }
int diaExportMisSelectedCB(const char*) { return write(true); }

}  // namespace

nc_mis_list_settings_t* diaGetMisRecord() { return &record; }

int mis_open_dialog() {
    if (diaDisplayKitDialog(dialogName, dialogName, &record) != FNK_ERROR_OK) return 0;
    // Called by hand once, since tab and greyed fields must fit the loaded type before the user
    // changes anything.
    diaMisTypeChangedCB(dialogName, "MIS_type");
    return 1;
}

DA_RECORD(nc_mis_list_settings_t);
DA_DIALOG(mis_attrib, fields);
DA_CALLBACK(diaMisTypeChangedCB);
DA_CALLBACK(diaBrowseExportMISFileCB);
DA_CALLBACK(diaExportMisAllCB);
DA_CALLBACK(diaExportMisSelectedCB);
