/*
 * Moves user attributes between the fields of a dialog and the shared attribute list, and finds
 * which dialog belongs to which object. The value functions work on whatever objects the list was
 * loaded with, so the caller loads it before, and stores and clears it after. One table of dialog
 * names and object types serves the lookup in both directions. Parts and drawings get their dialog
 * from their kind instead, and some types are handed to selectors of their own.
 */
#include "dialogs/object/user_attribute_values.h"

#include <algorithm>

#include "ambra/attributes.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/privileges.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "dialogs/object/assembly_dialogs.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/dialog_names.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"

using model::store::Value_t;

namespace {

constexpr int attributePrivileges = 71;

struct Dialog_s {
    std::string name;
    int objectType;
};

// The order matters to the search by prefix in get_object_type_by_name: "rebar_splice_1" also
// begins with "rebar", and would be taken for a bar if that stood first. The first name of a type
// is also the one that uda_select_dialog_for_object falls back on.
std::vector<Dialog_s> dialogs() {  // a name that begins with another stands before it, unless their types are the same
    std::vector<Dialog_s> all;
    const auto add = [&](int type, std::initializer_list<std::string> names) {
        for (const std::string& name : names) all.push_back({name, type});
    };
    add(DB_PART, {"part", "beam", "column", "beamortho", "twinprofile", "contourplate", "foldedplate", "concrete_beam", "concrete_column",
                  "pad_footing", "strip_footing", "concrete_panel", "concrete_slab", "item", "concrete_item"});
    add(DB_SURFACING, {"surfacing"});
    add(DB_WELDING, {"welding"});
    add(DB_SCREW, {"bolt"});
    add(DB_JOINT, {"joint"});
    add(DB_DRAWING, {od_single_drawing_dialog_name(), od_assembly_drawing_dialog_name(), "gadrawing", "multidrawing",
                     od_cast_unit_drawing_dialog_name()});
    add(DB_REBAR_SPLICE, {"rebar_splice"});
    add(DB_REBAR, {"rebar"});
    add(DB_PROJECT, {"project"});
    add(DB_FOREIGN_OBJECT, {"reference", "reference_part"});
    add(DB_ASSEMBLY, {"steelassembly", "precastassembly", "insituassembly"});
    add(DB_PLANE, {"grid_plane"});
    add(DB_RASTER, {"grid"});
    add(DB_POUR_OBJECT, {"pour_object"});
    add(DB_POUR_BREAK, {"pour_break"});
    return all;
}

// Empty when the record can't be read or the kind has no dialog.
std::string dialogOfPart(int id) {
    db_part_s part;
    if (!models().ReadObjectRecord(id, DB_PART, part)) return "";
    constexpr const char* families[] = {"pad_footing",   "strip_footing",  "concrete_column",
                                        "concrete_beam", "concrete_panel", "concrete_slab",
                                        nullptr,         "item",           "concrete_item"};
    // The tens of the kind are the family, the units the shape: 52 is family 5, a concrete column
    // whatever its shape. Family 9 has no dialog of its own and falls through to the shape, so 92
    // gives "contourplate".
    const int family = part.kind / 10, shape = part.kind % 10;
    if (family >= 3 && family <= 11 && families[family - 3]) return families[family - 3];
    // Beams and columns share these kinds; the model tells them apart.
    if (family == 1 || family == 2 || shape == 0 || shape == 1 || shape == 4) return models().IsColumn(id) ? "column" : "beam";
    return shape == 2 ? "contourplate" : shape == 3 ? "foldedplate" : "";
}

// A record that can't be read counts as not inside, which leads to the "reference" dialog.
bool isInsideReference(int id) {
    db_reference_s reference;
    return models().ReadObjectRecord(id, DB_FOREIGN_OBJECT, reference) && reference.kind != 2;
}

// Reading and writing both cut the name here, so a long one is found again under the key it was
// stored with.
std::string storedName(const std::string& name) { return od_cut_text(name, environment::envAttributes_c::MaxNameLength); }

// The stored value as a field of this kind would hold it. Both directions use it: one to show the
// value, the other to see whether the user has changed it.
Value_t shownAs(od_kind_e kind, const Value_t& stored) {
    od_value_s shown;
    const auto* text = std::get_if<std::string>(&stored);
    if (std::vector<double> numbers; text && kind != OD_KIND_TEXT) {
        models().ParseList(*text, numbers);
        // Of a list only the first number fits the field; text without a number becomes 0.
        shown.Set(kind, numbers.empty() ? 0.0 : numbers[0]);
    } else if (!text && kind == OD_KIND_TEXT) {
        shown.Set(OD_KIND_DOUBLE, stored);
        // A stored 12.5 appears in a text field as "12.500".
        shown.Set(kind, tools::FormatText("%.3f", shown.real));
    } else {
        shown.Set(kind, stored);
    }
    return shown.Get(kind);
}

}  // namespace

// --- Values

void uda_value_from_db(const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
    const int privilege = models().GetPrivilege(attributePrivileges, name);  // 1 not even to be seen, 2 not to be changed
    value.state = privilege == 1 ? OD_VALUES_DIFFER : privilege == 2 ? OD_SECOND_STATE : OD_ONE_VALUE;
    // Clears what an earlier object left in the slot. It stays unset when the value is hidden or
    // the object has none.
    value.Unset();
    if (Value_t stored; privilege != 1 && models().AttributeList().GetValue(storedName(name), stored))
        value.Set(kind, shownAs(kind, stored));
}

void uda_value_to_db(const std::string& longName, od_kind_e kind, const od_value_s& slot, const std::string&) {
    if (longName == "get_menu" || longName == "saveas_file") return;  // of the dialog's own row for saved values
    model::AttributeList_c& list = models().AttributeList();
    const std::string name = storedName(longName);
    if (name == model::privilegePassword) return;  // whatever a description of attributes says
    const Value_t value = slot.Get(kind);
    Value_t stored;
    // Compared in its shown form, so a stored 12.5 behind an unchanged "12.500" keeps its type and
    // digits. An attribute that the object lacks is added only if the slot is in use.
    if (list.GetValue(name, stored) ? shownAs(kind, stored) == value : !slot.in_use) return;
    // An emptied field removes the attribute instead of storing an empty value.
    od_is_unset(value) ? list.Remove(name) : list.Update(name, value);
}

// --- Dialogs and objects

int get_object_type_by_name(const std::string& name) {
    // Goes from the surest match to the loosest: the exact name, then a component, then a known
    // beginning.
    const std::vector<Dialog_s> all = dialogs();
    if (const auto exact = std::ranges::find(all, name, &Dialog_s::name); exact != all.end()) return exact->objectType;
    const size_t last = name.rfind('_');
    // True for names that end in "_1", such as "beam_1". In "bolted_cleat" the last piece is no
    // number.
    const bool isFirstClass = last != name.npos && tool_atoi(name.c_str() + last + 1) == 1;
    // Must precede the search by beginnings, or a component whose name starts with "beam" would
    // pass for a part.
    if (od_is_component_name(name) || (isFirstClass && od_is_component_name(name.substr(0, last)))) return DB_JOINT;  // "bolted_cleat"
    for (const Dialog_s& dialog : all)
        if (name.starts_with(dialog.name)) return dialog.objectType;
    // An unknown name that ends in 1 is still taken for a component; others are logged and give 0.
    if (isFirstClass) return DB_JOINT;
    logPrintf(1, "Warning: object type %s not defined in get_object_type_by_name\n", name.c_str());
    logPrintf(1, "No attribute dialog defined for object type %s\n", name.c_str());
    msgBell();
    return 0;
}

std::vector<std::string> uda_dialogs_of_object_type(int objectType) {
    std::vector<std::string> names;
    // The list is a temporary that lives as long as the loop, so its names can be moved out.
    for (Dialog_s& dialog : dialogs())
        if (dialog.objectType == objectType) names.push_back(std::move(dialog.name));
    return names;
}

void uda_select_dialog_for_object(int id) {
    // Id 7 stands for the project and is not looked up in the model.
    switch (const int type = id == 7 ? DB_PROJECT : models().dbGetObjectType(id)) {
        case DB_PART: od_select_object_dialog(dialogOfPart(id)); break;
        case DB_JOINT: od_select_component_object(id); break;
        case DB_MACRO: od_select_macro_object(id); break;
        case DB_ASSEMBLY: od_select_assembly_dialog(id); break;
        case DB_DRAWING: od_select_object_dialog(uda_dialog_of_drawing(id)); break;
        case DB_PLANE: od_select_object_dialog(models().GetSubType(id) == 3 ? "grid_plane" : ""); break;
        case DB_FOREIGN_OBJECT: od_select_object_dialog(isInsideReference(id) ? "reference_part" : "reference"); break;
        // Leaves the current dialog alone, though the table has a name that the default branch
        // would select.
        case DB_POUR_BREAK: break;
        default:
            // For types that aren't in the table the current dialog stays as it is.
            if (const std::vector<std::string> names = uda_dialogs_of_object_type(type); !names.empty()) od_select_object_dialog(names[0]);
    }
}

std::string uda_dialog_of_drawing(int id) {
    switch (drawings::Drawings_i::Get()->GetDrawingKind(id)) {
        case 1: return od_single_drawing_dialog_name();
        case 2: return od_assembly_drawing_dialog_name();
        case 3: return "gadrawing";
        case 7: return "multidrawing";
        case 8:
        case 9: return od_cast_unit_drawing_dialog_name();
        default: return "";
    }
}

// The reverse of uda_dialog_of_drawing, except that 8 and 9 share a dialog and both come back as
// 8. Longer names match too: "gadrawing_1" gives 3.
int uda_drawing_type_of_dialog(const std::string& name) {
    if (name.starts_with(od_single_drawing_dialog_name())) return 1;
    if (name.starts_with(od_assembly_drawing_dialog_name())) return 2;
    if (name.starts_with("gadrawing")) return 3;
    if (name.starts_with("multidrawing")) return 7;
    return name.starts_with(od_cast_unit_drawing_dialog_name()) ? 8 : 0;
}

// Without loaded attribute descriptions no attribute counts as one of numbering.
bool numIsFreeODAttribute(const std::string& name) { return environment::Attributes() && environment::Attributes()->IsNumbering(name); }
// Codes 1 to 63 map to themselves, all others to 0.
int od_unit_code_map(int unitKind) { return unitKind >= 1 && unitKind <= 63 ? unitKind : 0; }
