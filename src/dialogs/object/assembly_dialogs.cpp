/*
 * Carries the series, name and user-defined values of assemblies between the model and their
 * object dialogs. Loading reads the record and the model's attribute list into the dialog layer,
 * and od_get_assembly_values goes on from there into the kit dialog. Modifying goes the other way:
 * the dialog's values are applied once, then written into a copy of each selected assembly's
 * record and into the attribute list, and both are stored. That list is shared, so it has to be
 * loaded for an assembly before its values are read or written.
 */
#include "dialogs/object/assembly_dialogs.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/inp/dialog_frame.h"
#include "corpa/objects/modify.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attribute_values.h"
#include "view/selection/selection_table.h"

namespace {

const char* dialogOf(int assembly) {
    const int kind = models().GetAssemblyKind(assembly);
    return kind == model::ASSEMBLY_PRECAST ? "precastassembly" : kind == model::ASSEMBLY_IN_SITU ? "insituassembly" : "steelassembly";
}

bool isSame(const db_series_s& a, const db_series_s& b) { return a.prefix == b.prefix && a.start == b.start; }

// When the main part can't be read, the assembly's own series comes back, so od_has_own_series
// then answers false.
db_series_s seriesOfMainPart(const db_assembly_s& assembly) {  // which it has until the user gives it one of its own
    db_part_s part;
    return models().ReadObjectRecord(assembly.mainObject, DB_PART, part) ? part.assemblyNumber : assembly.series;
}

void od_read_assembly_value(const std::string& name, const db_assembly_s& assembly, od_kind_e kind, od_value_s& value) {
    if (name == "AssemblyPrefix") return value.Set(kind, assembly.series.prefix);
    if (name == "AssemblyStartNumber") return value.Set(kind, assembly.series.start);
    name == "AssemblyName" ? value.Set(kind, assembly.name) : uda_value_from_db(name, kind, value, {});
}

bool modifyAssembly(const db_assembly_s& stored, int subDialog) {
    db_assembly_s assembly = stored;
    const auto write = [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
        od_write_assembly_attribute(name, assembly, kind, value);
    };
    model::AttributeList_c& list = models().AttributeList();
    list.Load({assembly.id});
    od_dial_attr_to_db_attr(subDialog, write, true);
    // An unset start number takes the main part's, and an empty prefix beside it does too. With a
    // usual series of B and 100, no prefix gives B, 100 and the prefix K gives K, 100. The lookup
    // uses the stored record: for an unreadable main part, the changed copy would only give its
    // unset number back.
    if (assembly.series.start == OD_UNSET_INTEGER) {
        const db_series_s usual = seriesOfMainPart(stored);
        assembly.series = {assembly.series.prefix.empty() ? usual.prefix : assembly.series.prefix, usual.start};
    }
    // The record is written only when series or name changed. The object is touched either way,
    // unless that write fails.
    const auto storeRecord = [&] {
        const bool isKept = isSame(assembly.series, stored.series) && assembly.name == stored.name;
        return (isKept || models().db_update_Interface(assembly)) && models().db_touch_object_Interface(assembly.id);
    };
    model::store::Value_t lock;  // it opens before the record is written, and closes after it
    // A missing value, or one other than 1, lets the list go first. In both orders the second
    // store is skipped when the first fails.
    const bool endsLocked = list.GetValue("OBJECT_LOCKED", lock) && lock == model::store::Value_t(1);
    const bool isStored = endsLocked ? storeRecord() && list.Store({assembly.id}) : list.Store({assembly.id}) && storeRecord();
    list.Clear();
    return isStored;
}

}  // namespace

bool od_has_own_series(const db_assembly_s& assembly) { return !isSame(assembly.series, seriesOfMainPart(assembly)); }

int od_create_assembly_dialogs() {
    constexpr std::pair<const char*, const char*> dialogs[] = {
        {"steelassembly", "Steel assembly"}, {"precastassembly", "Precast cast unit"}, {"insituassembly", "Cast in place cast unit"}};
    // The number also goes up for dialogs that exist already, so it stays tied to the name:
    // insituassembly is 3 even when it alone has to be built.
    for (int type = 1; const auto& [name, title] : dialogs) {
        if (od_select_object_dialog(name)) {
            od_shift_tabs_up();
        } else {
            od_find_or_create_object_dialog(name, ".as", "");
            od_create_object(1, name, 0);
            appl_build_object_dialog(name, title, type);
        }
        if (od_object_s* object = od_current_object()) object->valuesLoaded = false;
        ++type;
    }
    return 1;
}

int od_select_assembly_dialog(int assembly) { return od_select_object_dialog(dialogOf(assembly)); }

int od_load_assembly_dialog(int id, const std::string& objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog.c_str()};
    db_assembly_s assembly;
    if (!scope || !od_select_object(1) || !models().ReadObjectRecord(id, DB_ASSEMBLY, assembly)) return 0;
    const bool hasOwnSeries = od_has_own_series(assembly);
    // Prefix and start number share one answer: with A, 1 from the main part and A, 100 in the
    // record, both fields are marked in use although the prefixes agree.
    for (const auto& [name, isOwn] :
         {std::pair{"AssemblyPrefix", hasOwnSeries}, {"AssemblyStartNumber", hasOwnSeries}, {"AssemblyName", !assembly.name.empty()}})
        if (od_attribute_s* field = od_find_attribute(name)) field->dialog.in_use = isOwn;
    od_set_toggles_to_applied_and_dial_attr(1, diaGetDialogEnableState());
    models().AttributeList().Load({id});
    const auto read = [&](const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
        od_read_assembly_value(name, assembly, kind, value);
    };
    od_db_attr_to_dial_attr(1, read, false);
    // The callback can run after this call has ended, so it captures copies, also of the dialog's
    // name that came by reference.
    od_note_shown_object(id, [=] { od_get_assembly_values(id, objectDialog); });
    return 1;
}

int od_get_assembly_values(int assembly, const std::string& objectDialog) {
    // The load's own scope ends when it returns; this one keeps the dialog current for the field
    // values set after it.
    const diaObjectDialogScope_c scope{objectDialog.c_str()};
    if (!scope || !od_load_assembly_dialog(assembly, objectDialog)) return 0;
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    return 1;
}

void od_load_assembly_values(int assembly) {
    od_load_assembly_dialog(assembly, dialogOf(assembly));
    od_load_dialog_values(nullptr, dialogOf(assembly));
}

int dia_set_dialog_from_assembly(int assembly) {
    od_load_assembly_values(assembly);
    return 1;
}

int od_modify_selected_assemblies(int subDialog) {
    od_find_class_and_apply(subDialog, od_current_object_dialog());
    const model::ChangeBracket bracket;
    // Stays 0 when the selection holds no readable assembly; otherwise the last one decides.
    int result = 0;
    for (const int id : selt_get_selected_ids()) {
        if (models().dbGetObjectType(id) != DB_ASSEMBLY) continue;
        if (db_assembly_s assembly; models().ReadObjectRecord(id, DB_ASSEMBLY, assembly))
            result = modifyAssembly(assembly, subDialog);
        else
            msgShowByMode("dialog_err", "Illegal assembly type", msgPromptAndBell);
    }
    return result;
}

// Prefixes are cut to 23 characters and names to 63. The start number may arrive unset;
// modifyAssembly replaces it before the record is stored.
void od_write_assembly_attribute(const std::string& name, db_assembly_s& assembly, od_kind_e kind, const od_value_s& value) {
    if (name == "AssemblyPrefix") return void(assembly.series.prefix = od_cut_text(value.text, 23));
    if (name == "AssemblyStartNumber") return void(assembly.series.start = value.integer);
    if (name == "AssemblyName") return void(assembly.name = od_cut_text(value.text, 63));
    uda_value_to_db(name, kind, value, {});
}
