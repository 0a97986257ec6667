/*
 * Builds the table of attribute dialogs and tells the kit which dialog field shows which bytes of
 * a record. The export to the kit runs while the library is loaded and needs no rows; those come
 * when AttributeDialogTable is called. Both use the same search for members, so the offsets of
 * fields agree with the value sets that the rows point to. A dialog below another normally has its
 * stored values inside the working set of its parent. Hooks are kept apart from the rows, so that
 * they can be applied again after the table is rebuilt.
 */
#include "drawings/attributes/attribute_dialog_table.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <iterator>
#include <map>
#include <memory>
#include <ranges>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/view_table.h"
#include "drawings/panels/panel_trees.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_grouping.h"
#include "drawings/properties/dimensions/dimensioning_rules.h"
#include "drawings/properties/marks/mark_catalogues.h"
#include "drawings/properties/marks/mark_content_lists.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/reference_table.h"
#include "groups/dialogs/rule_table.h"

namespace {

struct Dialog_s {
    const char *name, *definition, *parent;
    const char* place;  // below a dialog the member of its set, else a layout
    const char *extension, *loadField, *saveAsField;
    int objectType, dialogType;
};
constexpr Dialog_s dialogs[] = {
#include "drawings/attributes/attribute_dialogs.inc"
};

std::vector<gr_attr_dialog_t> rows(1);  // the last one is empty
// The keys are views of the dialog names, so those strings must outlive their entries. The values
// are indexes, because an insertion may move the rows and make pointers to them invalid.
std::unordered_map<std::string_view, size_t> positions;

using Hooks_t = std::vector<std::pair<const char*, grDialogHooks_s>>;
Hooks_t& allHooks() {  // filled before main
    static Hooks_t hooks;
    return hooks;
}

// Sets live as long as the program, wherever rows point to them.
void* setNamed(const std::string& name, size_t size) {
    // The size counts at the first request for a name; later requests get the same memory whatever
    // size they give. Dialogs that share a set must therefore agree on its size.
    static std::map<std::string, std::unique_ptr<void, decltype(&std::free)>> sets;
    const auto [set, isNew] = sets.try_emplace(name, nullptr, &std::free);
    if (isNew) set->second.reset(std::calloc(1, size));  // costs memory when it is first used
    return set->second.get();
}

const char* ownerOfWorkingSet(std::string_view dialog) {  // some dialogs share one
    constexpr std::string_view detailLabels[] = {"adetail_dial", "cudetail_dial", "gdetail_dial", "mdetail_dial"};
    if (std::ranges::count(detailLabels, dialog)) return "wdetail_dial";
    return dialog == "wldpl_dial" ? "weldpl_dial" : dialog.data();
}

struct Place_s {
    std::string_view layout;  // or the type of a value
    int offset = 0, size = 0;
};
// Walks the path part by part: the type of the field just found is the layout for the next part,
// and the offsets add up. If "vp" lies at 200 and "draw_hidden" at 12 inside it, "vp.draw_hidden"
// gives 212, with the type and size of the last part. An unknown name, or a further part below a
// type that is no record, gives an empty layout, which callers test for.
Place_s findMember(std::string_view layout, std::string_view path) {  // no layout: there is none
    Place_s place{layout};
    for (const auto& part : std::views::split(path, '.')) {
        const auto record = std::ranges::find(grDrawingRecordLayouts(), place.layout, &gr_resource_t::name);
        if (record == grDrawingRecordLayouts().end()) return {};
        const auto field = std::ranges::find(record->fields, std::string_view(part.begin(), part.end()), &gr_resource_field_t::name);
        if (field == record->fields.end()) return {};
        place = {field->type, place.offset + field->offset, field->size};
    }
    return place;
}

const Dialog_s* findDialog(std::string_view name) {
    static const auto index = [] {
        std::unordered_map<std::string_view, const Dialog_s*> found;
        for (const Dialog_s& dialog : dialogs) found.emplace(dialog.name, &dialog);
        return found;
    }();
    const auto found = index.find(name);
    return found == index.end() ? nullptr : found->second;
}

// Resolves the layout of the parent first, up to a dialog without one, and then takes the type of
// the member there. If there is no such parent or member, the place itself is the layout. Parents
// must not form a circle, or the recursion would not end.
std::string_view layoutOf(const Dialog_s& dialog) {
    const Dialog_s* parent = findDialog(dialog.parent);
    const std::string_view nested = parent ? findMember(layoutOf(*parent), dialog.place).layout : std::string_view();
    return nested.empty() ? dialog.place : nested;
}

size_t sizeOf(std::string_view layout) {
    return layout == "gr_object_select_dialog_t" ? sizeof(gr_object_select_dialog_t) : grRecordSize(layout);
}

gr_attr_dialog_t makeRow(const Dialog_s& dialog) {
    const std::string_view layout = layoutOf(dialog);
    const size_t size = sizeOf(layout);
    void* current = setNamed(ownerOfWorkingSet(dialog.name), size);
    void* stored = current;  // of object groups, which are one set
    // A dialog without a known parent gets a separate stored set. If its place is a member of the
    // parent's layout, at 200 for example, the stored set is the parent's working set plus 200
    // bytes. Otherwise stored and current remain the same address. The parent's set is created on
    // demand here, so parents need not come first in the table.
    if (const Dialog_s* parent = findDialog(dialog.parent); !parent) {
        stored = setNamed(std::string(dialog.name) + " as applied", size);
    } else if (const Place_s place = findMember(layoutOf(*parent), dialog.place); !place.layout.empty()) {
        stored = static_cast<char*>(setNamed(ownerOfWorkingSet(parent->name), sizeOf(layoutOf(*parent)))) + place.offset;
    }
    return {dialog.name,        dialog.definition, dialog.parent,     current, stored,  unsigned(size), dialog.extension, dialog.loadField,
            dialog.saveAsField, dialog.objectType, dialog.dialogType, nullptr, nullptr, nullptr,        nullptr,          nullptr};
}

// Which field of a dialog shows which value
// -----------------------------------------------------------------------------------------------------

struct DialogField_s {
    std::string_view definition;
    const char* field;
    std::string_view value;  // may lie in a record inside the set
};
constexpr DialogField_s dialogFields[] = {
#include "drawings/attributes/dialog_fields.inc"
};

using Fields_t = std::vector<da_field_t>;

const da_field_t* kept(Fields_t fields) {  // the kit keeps what it is given
    fields.push_back({});
    // The pointer goes out without a count, so the empty entry marks the end. When the outer
    // vector grows, it moves the inner ones but not their buffers, and pointers handed out earlier
    // stay valid. The lists are not freed, so they also last through shutdown.
    static auto& lists = *new std::vector<Fields_t>;
    return lists.emplace_back(std::move(fields)).data();
}

// Earlier sources win: first the rows of dialogFields, then the load and save-as fields, then the
// members under their own names. Load and save-as are bound to the first and second member, so a
// layout whose dialog has them must begin with these two. A value that the layout lacks is left
// out silently.
Fields_t fieldsOf(const Dialog_s& dialog, const gr_resource_t& layout) {
    Fields_t fields;
    const auto add = [&](const char* name, std::string_view value) {
        if (const Place_s place = findMember(layout.name, value); !place.layout.empty()) fields.push_back({name, place.offset, place.size});
    };
    for (const DialogField_s& row : dialogFields)
        if (row.definition == dialog.definition) add(row.field, row.value);
    const auto isNamed = [&](std::string_view name) { return std::ranges::count(fields, name, &da_field_t::name); };
    if (dialog.loadField && !isNamed(dialog.loadField)) add(dialog.loadField, layout.fields[0].name);
    if (dialog.saveAsField && !isNamed(dialog.saveAsField)) add(dialog.saveAsField, layout.fields[1].name);
    for (const gr_resource_field_t& field : layout.fields)
        if (!isNamed(field.name)) add(field.name.data(), field.name);
    // A deque leaves its strings in place when it grows at the end, so the c_str() pointers in the
    // fields stay valid. In a vector, short strings would move together with their characters.
    static auto& names = *new std::deque<std::string>;
    for (const gr_resource_field_t& inner : layout.fields)  // sets of their own, with their place before the names
        if (const auto part = std::ranges::find(grDrawingRecordLayouts(), inner.type, &gr_resource_t::name);
            inner.name == "BarAttr" || inner.name == "MeshAttr" || inner.name == "SectionMark")
            for (const gr_resource_field_t& field : part->fields) {
                const std::string& name = names.emplace_back(std::string(inner.name) + '.' + std::string(field.name));
                add(name.c_str(), name);
            }
    return fields;
}

void addColumns(const Dialog_s& dialog, Fields_t& fields) {  // of its tables, whose rows are records of their own
    for (const char* column : {"mark_element", "mark_content", "merge_element", "merge_content"})
        if (gr_mark_kind_of_set(dialog.definition))
            fields.push_back({column, offsetof(gr_mark_content_t, text), sizeof(gr_mark_content_t::text)});
    if (dialog.definition == std::string_view("gr_dv_attrib")) std::ranges::copy(grat_views_table_columns(), std::back_inserter(fields));
    if (dialog.definition == std::string_view("gr_view_dimensioning_attrib"))
        std::ranges::copy(grat_view_rule_columns(), std::back_inserter(fields));
    if (dialog.definition == std::string_view("gr_vreference_object_attrib"))
        std::ranges::copy(gr_reference_table_columns(), std::back_inserter(fields));
    if (dialog.definition == std::string_view("gr_gdcd_attrib")) std::ranges::copy(gr_group_rule_columns(), std::back_inserter(fields));
    if (gr_mark_grouping_kind(gr_mark_kind_of_set(dialog.definition)))
        std::ranges::copy(gr_dimension_grouping_columns(), std::back_inserter(fields));
    if (dialog.definition == std::string_view("grObjectLevelSettingsForDrawings"))
        std::ranges::copy(gratClassifierColumns(), std::back_inserter(fields));
}

const gr_resource_t* recordOf(const Dialog_s& dialog) {
    const auto layout = std::ranges::find(grDrawingRecordLayouts(), layoutOf(dialog), &gr_resource_t::name);
    return layout == grDrawingRecordLayouts().end() ? nullptr : &*layout;
}

// A dialog with panels shows its own set, and those of dialogs below it. Their fields have the place of the set before their names, as
// in "vp.draw_hidden"; only those of layout and views, which others know by name, have not.
Fields_t fieldsWithPanels(const Dialog_s& dialog, const std::map<std::string_view, Fields_t>& known) {  // by definition
    Fields_t fields = known.at(dialog.definition);
    const std::string_view whole = layoutOf(dialog);
    for (const Dialog_s& below : dialogs) {
        const Place_s place = std::string_view(below.parent) == dialog.name ? findMember(whole, below.place) : Place_s();
        if (place.layout.empty() || !recordOf(below)) continue;
        const std::string_view kind = below.definition;
        const bool isPlain = kind == "gr_wdl_attrib" || kind == "gr_dv_attrib";
        static auto& names = *new std::deque<std::string>;
        for (const da_field_t& field : known.at(below.definition)) {
            // Names without a prefix can collide. The field entered first stays, so the dialog's
            // own fields go before those of the sets below it.
            if (isPlain && std::ranges::count(fields, std::string_view(field.name), &da_field_t::name)) continue;
            const char* name = isPlain ? field.name : names.emplace_back(std::string(below.place) + '.' + field.name).c_str();
            fields.push_back({name, place.offset + field.offset, field.size});
        }
        if (isPlain || kind == "gr_view_dimensioning_attrib" || kind == "gr_vreference_object_attrib") addColumns(below, fields);
        // The place before the column name keeps the tables of different mark sets apart. The
        // offset of the set is not added, because these offsets count within a table row.
        for (const char* column : {".mark_element", ".mark_content", ".merge_element", ".merge_content"})
            if (gr_mark_kind_of_set(below.definition))
                fields.push_back({names.emplace_back(std::string(below.place) + column).c_str(), offsetof(gr_mark_content_t, text),
                                  sizeof(gr_mark_content_t::text)});
    }
    if (dialog.name == std::string_view("view_dial")) std::ranges::copy(diaRuleTableColumns(), std::back_inserter(fields));
    return fields;
}

bool exportToKit() {  // while the library is loaded
    for (const gr_resource_t& layout : grDrawingRecordLayouts()) diaExportRecord({layout.name.data(), int32_t(grRecordSize(layout.name))});
    std::map<std::string_view, Fields_t> known;
    for (const Dialog_s& dialog : dialogs) {
        const gr_resource_t* layout = recordOf(dialog);
        if (!layout || known.contains(dialog.definition)) continue;
        // The fields go into known before addColumns extends the copy. fieldsWithPanels adds the
        // offset of a set to what it finds in known, which would be wrong for columns, whose
        // offsets start at a table row.
        Fields_t fields = known[dialog.definition] = fieldsOf(dialog, *layout);
        addColumns(dialog, fields);
        diaExportDialog({dialog.definition, kept(std::move(fields))});
    }
    // This has to follow the loop above, since a dialog with panels looks up the fields of other
    // definitions in known.
    for (const grPanelDialog_s& kind : grPanelDialogs())
        diaExportDialog({kind.definition, kept(fieldsWithPanels(*findDialog(kind.dialog), known))});
    return true;
}
[[maybe_unused]] const bool isExported = exportToKit();

// A null member leaves the row's hook as it is, so several registrations can add up. Where two set
// the same hook, the later one stays.
void setHooks(gr_attr_dialog_t& row, const grDialogHooks_s& hooks) {
    if (hooks.pRefreshCB) row.pRefreshCB = hooks.pRefreshCB;
    if (hooks.pDisplayCB) row.pDisplayCB = hooks.pDisplayCB;
    if (hooks.pApplyCB) row.pApplyCB = hooks.pApplyCB;
    if (hooks.pSaveCB) row.pSaveCB = hooks.pSaveCB;
    if (hooks.pLoadCB) row.pLoadCB = hooks.pLoadCB;
}
void setHooks(std::string_view name, const grDialogHooks_s& hooks) {
    for (gr_attr_dialog_t& row : AttributeDialogs())
        if (name == row.pDialogName || name == row.pDefinitionName) setHooks(row, hooks);
}

}  // namespace

// Starts afresh: rows added from outside are dropped, and pointers or spans into the old table
// must not be used any more. The value sets keep their contents, as setNamed returns the same
// memory for the same name. Hooks come last because makeRow leaves them null.
void AttributeDialogTable() {
    rows.assign(1, {});
    positions.clear();
    for (const Dialog_s& dialog : dialogs) AddAttributeDialog(makeRow(dialog), layoutOf(dialog).data());
    for (const auto& [name, hooks] : allHooks()) setHooks(name, hooks);
}

std::span<gr_attr_dialog_t> AttributeDialogs() { return std::span(rows).first(rows.size() - 1); }

gr_attr_dialog_t* FindAttributeDialog(const char* dialog) {
    const auto found = dialog ? positions.find(dialog) : positions.end();
    return found == positions.end() ? nullptr : &rows[found->second];
}

const char* FindChildAttributeDialog(const char* parent, const char* definition) {
    if (!parent || !definition) return nullptr;
    const auto isChild = [parent](std::string_view wanted) {
        return [=](const gr_attr_dialog_t& row) { return wanted == row.pDefinitionName && std::string_view(parent) == row.pParentName; };
    };
    const auto all = AttributeDialogs();
    if (const auto row = std::ranges::find_if(all, isChild(definition)); row != all.end()) return row->pDialogName;

    // Neighbour parts share descriptions with the parts before them.
    const std::string_view name = definition;
    const size_t end = name.find("_np");
    if (end == name.npos) return nullptr;
    // Here the last match counts, while the exact search above takes the first. For "part_np2" the
    // definition is cut to "part", and of several such rows below the parent the one nearest the
    // end is returned.
    const auto fromEnd = all | std::views::reverse;
    const auto row = std::ranges::find_if(fromEnd, isChild(name.substr(0, end)));
    return row == fromEnd.end() ? nullptr : row->pDialogName;
}

// An enable value without a field in the dialog is set to 0 in the working set, so that a switch
// the user cannot see does not stay on. A field counts if it exists under the value's own name or
// under one that dialogFields gives for this definition. The working set must have the layout
// registered for the dialog, since the offsets come from there; with an unknown layout nothing
// changes.
void grSwitchOffHiddenChecks(const gr_attr_dialog_t& row) {
    const auto layout = std::ranges::find(grDrawingRecordLayouts(), gr_get_dialog_layout_name(row.pDialogName), &gr_resource_t::name);
    if (layout == grDrawingRecordLayouts().end()) return;
    for (const gr_resource_field_t& field : layout->fields) {
        const std::string name(field.name);
        if (field.type != "int" || !(name.ends_with("_en") || name.ends_with("_enable"))) continue;
        const bool isShown = kit_dad_existfield(name.c_str()) || std::ranges::any_of(dialogFields, [&](const DialogField_s& shown) {
                                 return shown.definition == row.pDefinitionName && shown.value == name && kit_dad_existfield(shown.field);
                             });
        if (!isShown) *reinterpret_cast<int*>(static_cast<char*>(row.pCurrentAttributes) + field.offset) = 0;
    }
}

// A new row takes the index of the empty one, which moves up: with three entries, the empty one
// included, the new row gets 2 and the empty one 3. For a known name the whole row is replaced,
// hooks included, and its index stays.
void AddAttributeDialog(const gr_attr_dialog_t& row, const char* attributeType) {
    const auto [position, isNew] = positions.try_emplace(row.pDialogName, rows.size() - 1);
    if (isNew)
        rows.insert(rows.end() - 1, row);
    else
        rows[position->second] = row;
    gr_set_dialog_layout_name(row.pDialogName, attributeType);
}

// The hooks are kept for the next rebuilding and also applied to the rows that exist now. The
// names are stored as pointers, so their strings must live as long as the list.
bool grAddDialogHooks(const grDialogHooks_s& hooks, std::initializer_list<const char*> names) {
    for (const char* name : names) {
        allHooks().emplace_back(name, hooks);
        setHooks(name, hooks);
    }
    return true;
}
