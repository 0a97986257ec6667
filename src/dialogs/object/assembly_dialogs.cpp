#include "dialogs/object/assembly_dialogs.h"

#include "base/model_library.h"
#include "components/inp/dialog_frame.h"
#include "corpa/records/assembly.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"

namespace {

const char* dialogOf(int assembly) {
    const int kind = models().GetAssemblyKind(assembly);
    return kind == model::ASSEMBLY_PRECAST ? "precastassembly" : kind == model::ASSEMBLY_IN_SITU ? "insituassembly" : "steelassembly";
}

}  // namespace

int od_create_assembly_dialogs() {
    constexpr std::pair<const char*, const char*> dialogs[] = {
        {"steelassembly", "Steel assembly"}, {"precastassembly", "Precast cast unit"}, {"insituassembly", "Cast in place cast unit"}};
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

int od_get_assembly_values(int assembly, const std::string& objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog.c_str()};
    if (!scope || !od_load_assembly_dialog(assembly, objectDialog)) return 0;
    return od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog()), 1;
}

void od_load_assembly_values(int assembly) {
    od_load_assembly_dialog(assembly, dialogOf(assembly));
    od_load_dialog_values(nullptr, dialogOf(assembly));
}

void od_write_assembly_attribute(const std::string& name, db_assembly_s& assembly, od_kind_e kind, const od_value_s& value) {
    if (name == "AssemblyPrefix") return void(assembly.series.prefix = od_cut_text(value.text, 23));
    if (name == "AssemblyStartNumber") return void(assembly.series.start = value.integer);
    if (name == "AssemblyName") return void(assembly.name = od_cut_text(value.text, 63));
    const std::string stored = od_cut_text(name, 19);
    if (od_is_unset(value.Get(kind))) return void(models().RemoveAttribute(assembly.id, stored));
    for (const model::AttributeRow_s& row : models().GetAttributes(assembly.id))
        if (row.name == stored) return void(models().SetAttribute(assembly.id, stored, value.Get(kind)));
    od_write_assembly_value(name, assembly, kind, value);
}
