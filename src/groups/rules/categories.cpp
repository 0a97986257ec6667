/*
 * Answers questions about a rule's category from one constant table: its menu entry, its object
 * types and the dialogs that define its attributes. Lookups by name go through categoryOf, which
 * falls back to the row of co_object, so a name that the table lacks still gets a usable row.
 * Attribute searches go through the row's dialogs in order, or through the list of all dialogs if
 * the row names none, and stop at the first suitable hit. The table is built once and stays
 * unchanged, which lets the public functions hand out views into it.
 */
#include "groups/rules/categories.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/options/menu_switches.h"

namespace {

using Names_t = std::vector<std::string>;

// A row needs at least one type, because the first is read without a check. The names are views
// and pointers, so text built at run time must not be put here unless it outlives the table.
struct Category_s {
    std::string_view name;
    int id;  // -1: no menu offers it
    const char* label;
    std::vector<int> types;
    const char* databaseTypes;
    Names_t dialogs;  // that define its attributes; none: any
};

const std::vector<Category_s>& categories() {
    static const Names_t parts{"part",           "beam",         "concrete_beam", "beamortho", "column",      "concrete_column",
                               "twinprofile",    "contourplate", "foldedplate",   "surfacing", "pad_footing", "strip_footing",
                               "concrete_panel", "concrete_slab"},
        references{"reference", "reference_part"};
    // The order of the rows is that of the menu and is independent of the ids: 13 and 14 stand
    // before 11 and 12. A new row for the menu needs an id of its own, since the search by id
    // stops at the first match.
    static const std::vector<Category_s> all{
        {"co_part", 0, "albl_Part", {DB_PART, DB_SURFACING}, "DB_PART;DB_SURFACING", parts},
        {"co_component", 1, "albl_Component", {DB_JOINT, DB_MACRO}, "DB_JOINT;DB_MACRO", {"macro", "joint", "jointtab"}},
        {"co_bolt", 2, "albl_Bolt", {DB_SCREW}, "DB_SCREW", {"bolt"}},
        {"co_weld", 3, "albl_Weld", {DB_WELDING}, "DB_WELDING", {"welding"}},
        {"CoRebar.Group", 4, "albl_Reinforcement_bar", {DB_REBAR, DB_REBAR_SPLICE}, "DB_REBAR", {"rebar", "rebar_splice"}},
        {"co_assembly", 5, "albl_Assembly", {DB_ASSEMBLY}, "DB_ASSEMBLY", {"steelassembly", "precastassembly", "insituassembly"}},
        {"loadm_pointload", 6, "albl_Load_analysis", {49, 50, 51, 52, 53, 72}, "DB_LOADM_LOAD", {"load_comb_attr"}},
        {"TemplateCategory", 7, "albl_Template", {diaAnyObjectType}, "DB_OBJECT", {}},
        {"reference_object", 8, "albl_Reference_object", {DB_FOREIGN_OBJECT}, "DB_FOREIGN_OBJECT", references},
        {"LogicalBuildingAreaCategory", 9, "albl_LogicalBuildingArea", {DB_HIERARCHIC_OBJECT}, "DB_HIERARCHIC_OBJECT", {}},
        {"co_pour_object", 13, "lbl_Pour", {DB_POUR_OBJECT}, "DB_POUR_OBJECT", {}},
        {"co_pour_break", 14, "lbl_PourBreak", {DB_POUR_BREAK}, "DB_POUR_BREAK", {}},
        {"co_task", 11, "albl_Task", {DB_TASK}, "DB_TASK", {"task"}},
        {"co_object", 12, "albl_Object", {diaAnyObjectType}, "DB_OBJECT", {}},
        {"reference_object_part", -1, "", {DB_FOREIGN_OBJECT}, "DB_FOREIGN_OBJECT", references},
        {"co_surface", -1, "", {DB_SURFACING}, "DB_SURFACING", {}},
        {"co_part_surface", -1, "", {DB_SURFACING}, "DB_SURFACING", {}},
        {"CoRebarSplice", -1, "", {diaAnyObjectType}, "DB_REBAR_SPLICE", {}},
    };
    return all;
}

// The fallback calls the function again, which ends there because the table has co_object. Without
// that row an unknown name would recurse without end.
const Category_s& categoryOf(std::string_view name) {
    const auto found = std::ranges::find(categories(), name, &Category_s::name);
    return found == categories().end() ? categoryOf("co_object") : *found;
}

// The order matters where several dialogs define the same attribute: a name found in both bolt and
// phase is taken from bolt.
Names_t allDialogs() {
    Names_t names = categoryOf("co_part").dialogs;
    names.insert(names.end(), {"rebar",
                               "rebar_splice",
                               "reference",
                               "reference_part",
                               "load_comb_attr",
                               "steelassembly",
                               "precastassembly",
                               "insituassembly",
                               "grid",
                               "grid_plane",
                               "bolt",
                               "welding",
                               "phase",
                               "macro",
                               "joint",
                               "tab",
                               "jointtab",
                               od_single_drawing_dialog_name(),
                               od_assembly_drawing_dialog_name(),
                               od_cast_unit_drawing_dialog_name(),
                               "gadrawing",
                               "multidrawing",
                               "project",
                               "pour_object",
                               "pour_break",
                               "task"});
    return names;
}

// Prefers the dialog's current object to its first one. Null means that the dialog is missing or
// has no objects, so callers test the result.
const od_object_s* fieldsOf(const std::string& objectDialog) {
    const od_class_s* dialog = od_find_object_dialog(objectDialog);
    return !dialog || dialog->objects.empty() ? nullptr : dialog->current ? dialog->current : dialog->objects.front().get();
}

const od_attribute_s* findAttribute(const std::string& objectDialog, const std::string& name) {
    const od_object_s* fields = fieldsOf(objectDialog);
    return fields && fields->byName.contains(name) ? fields->byName.at(name) : nullptr;
}

bool arePoursOffered() {
    int isOn = 0;
    return optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT") && diaGetMenuCheckValue("pours_and_pour_breaks", &isOn) && isOn;
}

}  // namespace

coParameterizationProperty_c::coParameterizationProperty_c(const std::string& labelKey, const std::string& name) {
    SetName(name);
    SetLabel(labelKey);
    SetTranslatedLabel(diaGetLabelText(labelKey.c_str()));
}

bool GetCategoryById(int id, coParameterizationProperty_c& category) {
    const auto found = std::ranges::find(categories(), id, &Category_s::id);
    // A negative id is refused separately, since -1 would match the first row that no menu offers.
    // On failure the caller's category stays as it was.
    if (id < 0 || found == categories().end()) return false;
    category = {found->label, std::string(found->name)};
    return true;
}

diaProperties_t ListCategories() {
    diaProperties_t list;
    for (const Category_s& each : categories())
        if (each.id >= 0 && (!each.name.starts_with("co_pour") || arePoursOffered())) list.emplace_back(each.label, std::string(each.name));
    return list;
}

// An unknown name gets the row of co_object, whose name differs from the one asked for, hence
// false.
bool IsKnownCategory(std::string_view name) { return categoryOf(name).name == name; }
bool IsReferenceCategory(std::string_view name) { return name == "reference_object" || name == "reference_object_part"; }

std::span<const int> CategoryObjectTypes(std::string_view category) { return categoryOf(category).types; }
const char* CategoryDatabaseTypes(std::string_view category) { return categoryOf(category).databaseTypes; }

int GetCategoryObjectTypes(std::string_view category, std::vector<int>& types) {
    const std::span<const int> own = CategoryObjectTypes(category);
    // The marker 1001 is appended for "any" too, so a caller that gets -1 must not take it for a
    // real type. For co_part two types are added and the result is 2.
    types.insert(types.end(), own.begin(), own.end());
    return own.front() == diaAnyObjectType ? -1 : int(own.size());
}

// The pointers belong to the dialog's records and must not outlive them. The first test relies on
// the order of the value types in their enumeration, so a type inserted there can change what is
// listed.
std::vector<const od_attribute_s*> ListDialogAttributes(const std::string& objectDialog) {
    std::vector<const od_attribute_s*> list;
    if (const od_object_s* fields = fieldsOf(objectDialog))
        for (const auto& attribute : fields->attributes)
            if (attribute->value_type <= OD_STRING_OPTION || attribute->value_type == OD_OPTION_FLOAT) list.push_back(attribute.get());
    return list;
}

const od_attribute_s* FindCategoryAttribute(std::string_view category, const std::string& property) {
    // The row of this category names no dialogs, which further down would mean a search of all of
    // them.
    if (category == "TemplateCategory") return nullptr;
    const Names_t& own = categoryOf(category).dialogs;
    for (const std::string& dialog : own.empty() ? allDialogs() : own)
        if (const od_attribute_s* attribute = findAttribute(dialog, property)) return attribute;
    return nullptr;
}

int GetAttributeFieldType(const std::string& property) {
    // A hit without a unit doesn't end the search: if rebar has the attribute with unitKind 0 and
    // bolt has it with 3, the result is 3.
    for (const std::string& dialog : allDialogs())
        if (const od_attribute_s* attribute = findAttribute(dialog, property); attribute && attribute->unitKind) return attribute->unitKind;
    return 0;
}
