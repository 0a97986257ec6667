/*
 * Builds the tree of a model, a custom component or a cross-section sketch, and applies formulas
 * typed into its rows. Fill makes the top rows; OpenRow adds what lies below an object when it is
 * first needed, also while RowOf looks for a member. Each row has an entry in rows, which Find
 * gets from its key, and rowOfObject and equationsOf hold such keys. After a change FollowModel
 * refills the tree if the listed objects differ and otherwise corrects single rows. A formula goes
 * through SetFormula, after which ShowFormula brings the rows of its property up to date.
 */
#include "catalogs/browser/browser_tree.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/formulas.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_component.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"
#include "expression/expression.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"
#include "model/components/component_editor.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// A row key is firstRow plus the index in rows, so the fourth row has key 1,000,003. That leaves 0
// free to mean no row or, as a parent, the root.
constexpr int firstRow = 1'000'000, gridPlane = 3;
constexpr const char *general = "albl_Model_Browser_GeneralProperties", *equations = "albl_Model_Browser_Equations";

constexpr std::pair<const char*, const char*> kindLabels[] = {
#include "catalogs/browser/kind_labels.inc"
};
constexpr std::pair<const char*, const char*> icons[] = {
#include "catalogs/browser/row_icons.inc"
};

constexpr std::pair<const char*, const char*> sketchItems[] = {
    {"co_sketch_line", "albl_Line"},
    {"co_sketch_arc", "albl_Arc"},
    {"co_sketch_circle", "albl_Circle"},
    {"co_sketch_parallel_constraint", "albl_sketch_parallel_constraint"},
    {"co_sketch_perpendicular_constraint", "albl_sketch_perpendicular_constraint"},
    {"co_sketch_chamfer_constraint", "albl_sketch_chamfer_constraint"},
    {"co_sketch_fixed_constraint", "albl_sketch_fixed_constraint"},
    {"co_sketch_horizontal_constraint", "albl_sketch_horizontal_constraint"},
    {"co_sketch_vertical_constraint", "albl_sketch_vertical_constraint"},
    {"co_sketch_dimension_horizontal_constraint", "albl_sketch_horizontal_distance"},
    {"co_sketch_dimension_vertical_constraint", "albl_sketch_vertical_distance"},
    {"co_sketch_dimension_constraint", "albl_sketch_free_distance"},
    {"co_sketch_radial_dimension_constraint", "albl_sketch_radial_dimension_constraint"},
    {"co_sketch_angle_dimension_constraint", "albl_sketch_angle_dimension_constraint"}};

// The first match counts. The fallback must not be null, since a string is made from it.
std::string lookUp(std::span<const std::pair<const char*, const char*>> table, const std::string& key, const char* otherwise) {
    const auto found = std::ranges::find_if(table, [&](const auto& entry) { return key == entry.first; });
    return found == table.end() ? otherwise : found->second;
}

using Object_t = std::unique_ptr<coCommonObject_c>;
// The caller owns the result and has to test it, as it may be null.
Object_t objectOf(int id) { return Object_t(model::GetCoCreatorInterface()->CreateFromObject(id)); }

bool isListedInSketch(int id) { return models().Sketches().GetItemType(id) != SKETCH_COINCIDENT; }  // each corner has one

bool isHiddenAttribute(std::string_view name, int type) {
    constexpr const char *ofBars[] = {"LongitudinalLeft",   "CrossLeft",         "LongitudinalRight", "CrossRight",   "NumberOfRebars",
                                      "RebarTargetSpacing", "RebarExactSpacing", "CatalogType",       "LongPitching", "CrossPitching"},
                         *ofComponents[] = {"usermacroinputlabel", "usermacronamelabel", "ALLOW_MULTIPLE", "SymbolPosition",
                                            "dbJointPolygonId"},
                         *ofPlanes[] = {"PlaneMagnetic", "PlaneWidth", "PlaneType", "PlaneName"};
    const auto isIn = [&](std::span<const char* const> names) { return std::ranges::count(names, name) > 0; };
    // Names with two leading underscores are hidden on any object, the lists just on their own
    // types: PlaneName is hidden on a plane but not on a part.
    return name.starts_with("__") || (type == DB_REBAR && isIn(ofBars)) || ((type == DB_JOINT || type == DB_MACRO) && isIn(ofComponents)) ||
           (type == DB_PLANE && isIn(ofPlanes));
}

// Splits at the first equals sign, so "Width = a=b" gives "Width" and "a=b". Without one, equals
// is the length of the text, and "Width" gives itself and an empty formula. The second min keeps
// substr from starting past the end, which would throw.
std::pair<std::string, std::string> sidesOf(std::string_view equation) {  // "Label = formula"
    const size_t equals = std::min(equation.find('='), equation.size());
    return {std::string(tools::Trimmed(equation.substr(0, equals))),
            std::string(tools::Trimmed(equation.substr(std::min(equals + 1, equation.size()))))};
}

void tellRefused(const std::string& formula) {
    msgShowError(std::string(diaGetLabelText("albl_Cannot_calculate_expression")) + ": " + formula);
}

bool isOfCorner(const PropertyEntry_s& entry) { return entry.name.starts_with("proCHAMFER_"); }

bool isComponent(int type) { return type == DB_JOINT || type == DB_MACRO; }

// The two positions of a sketch are told by item type before the table is asked. A kind without an
// entry serves as its own label key, except that an unlisted DB_COMPONENT is called a user
// component.
std::string labelOf(int object, const std::string& kind) {
    const int type = models().dbGetObjectType(object);
    if (type == DB_SKETCH_ITEM) {
        const int item = models().Sketches().GetItemType(object);
        return item == SKETCH_POSITION_X   ? "albl_PartPositioningPlane"
               : item == SKETCH_POSITION_Y ? "albl_ConnectionPositioningPlane"
                                           : lookUp(sketchItems, kind, kind.c_str());
    }
    return lookUp(kindLabels, kind, type == DB_COMPONENT ? "albl_User_component" : kind.c_str());
}

// Points of parts, definitions, views and the like have no rows of their own.
bool isHidden(int type) {
    constexpr int hidden[] = {0, 1, 15, 58, 59, 60, 61, 62, 64, 80, 88};
    return std::ranges::count(hidden, type) > 0;
}

// Planes need a second look, as those of one sub-type are left out while the others are listed.
bool isListed(int id) {
    const int type = models().dbGetObjectType(id);
    return !isHidden(type) && (type != DB_PLANE || models().GetSubType(id) != gridPlane);
}

// By type: of each part there are two points and an assembly, and looking at them would take longer than listing the parts.
Ids_t objectsToList() {
    const model::store::Store_c& store = model::store::Db();
    Ids_t all;
    for (int type = 1; type < DB_OBJECT; ++type) {
        const Ids_t ids = isHidden(type) ? Ids_t() : store.Ids(type);
        // The first record speaks for its whole type: if it is no db_object_s, none of that type
        // are listed.
        if (!ids.empty() && dynamic_cast<const db_object_s*>(store.Find(ids[0])->record.get()))
            all.insert(all.end(), ids.begin(), ids.end());
    }
    // Sorted by id, so that lists taken at different times can be compared in FollowModel.
    std::ranges::sort(all);
    return all;
}

}  // namespace

// Makes no rows yet; they come with Fill.
diaModelBrowserTreeControl_ci::diaModelBrowserTreeControl_ci(const DString_c& field, int parentObject, diaBrowserFill_e kind)
    : diaCommonTreeControl_ci(field, parentObject), fill(kind) {}

// --- Rows

const diaModelBrowserTreeControl_ci::Row_s* diaModelBrowserTreeControl_ci::Find(int row) const {
    // The pointer leads into rows and is good until a row is added, so code that still needs the
    // entry after that copies it. Null for 0 and for keys past the last row, which is also what
    // ends the loops over the rows.
    return row >= firstRow && row - firstRow < std::ssize(rows) ? &rows[static_cast<size_t>(row - firstRow)] : nullptr;
}

// The entry is stored before the row is inserted, since TextOf works out the formula or value from
// it.
int diaModelBrowserTreeControl_ci::AddProperty(int parent, const std::string& property, const std::string& label, int object, int sub) {
    const int row = firstRow + static_cast<int>(rows.size());
    rows.push_back({.parent = parent, .object = object, .sub = sub, .property = property, .label = label});
    InsertRow(parent, row, 0, TextOf(rows.back()).c_str(), "");
    return row;
}

// The label serves twice: as key of the icon and, if text is empty, as key of the visible text. An
// object can thus show its name beside the icon of its kind.
int diaModelBrowserTreeControl_ci::Add(int parent, const std::string& label, int object, const std::string& text) {
    const int row = firstRow + static_cast<int>(rows.size());
    rows.push_back({.parent = parent, .object = object});
    InsertRow(parent, row, 0, text.empty() ? diaGetLabelText(label.c_str()) : text.c_str(), lookUp(icons, label, "profile_rule").c_str());
    return row;
}

// Keys start again at firstRow, so the maps that hold keys must be emptied together with rows.
// Shown is virtual and may depend on fill, which Fill therefore sets before it calls this.
void diaModelBrowserTreeControl_ci::Empty() {
    Clear();
    rows.clear();
    rowOfObject.clear();
    equationsOf.clear();
    editedRow = 0;
    filledWith = Shown();
    names = diaRowNames_c();
}

// Returns 0 and adds nothing if the id has no class name. The row starts unfilled, and OpenRow
// adds its contents later.
int diaModelBrowserTreeControl_ci::AddObject(int parent, int object, const std::string& text) {
    const std::string kind = models().GetClassName(object);
    if (kind.empty()) return 0;
    const int row = Add(parent, labelOf(object, kind), object, text.empty() ? names.Of(object) : text);
    rows.back().isObject = true;
    rows.back().isFilled = false;
    // If an object gets a second row, the first remains the one that RowOf finds.
    rowOfObject.try_emplace(object, row);
    OfferRow(row);
    return row;
}

// A component or sketch starts from one root object, which is filled and opened at once. The model
// gets a top row with the objects that are their own father; the others appear when a row above
// them is opened. If there is nothing to show, the result is false and the tree stays empty.
bool diaModelBrowserTreeControl_ci::Fill(diaBrowserFill_e kind) {
    fill = kind;
    Empty();
    // Stays 0 outside the component browser, and the rules for formulas go by that. It must be set
    // before rows are added, because their texts ask for formulas.
    component = fill == diaBrowseComponent ? jointGetEditedCustomComponentId() : 0;
    inputs.clear();
    const Object_t edited = component ? objectOf(component) : nullptr;
    if (const auto* joint = dynamic_cast<const coJoint_c*>(edited.get())) {
        // The main part has to come first: AddInputs takes inputs[0] as the primary one.
        inputs = {joint->Fields().main};
        inputs.insert(inputs.end(), joint->Fields().secondaries.begin(), joint->Fields().secondaries.end());
    }
    const int root = fill == diaBrowseComponent ? component : fill == diaBrowseSketch ? models().GetCurrentSketch() : 0;
    if (fill != diaBrowseModel) {
        const Object_t object = root ? objectOf(root) : nullptr;
        if (!object) return false;
        const int top = Add(0, fill == diaBrowseComponent ? "albl_Model_Browser_Connection" : "albl_Model_Browser_CrossSection", root);
        rows.back().isObject = true;
        rowOfObject[root] = top;
        FillObject(top, *object);
        return ExpandRow(top);
    }
    int top = 0;
    const Ids_t all = objectsToList();
    rows.reserve(all.size());
    rowOfObject.reserve(all.size());
    for (const int id : all) {
        if (!isListed(id) || models().GetFather(id) != id) continue;
        // Made with the first listed object, so a model without any gets no top row and the result
        // is false.
        if (!top) top = Add(0, "albl_Model_Browser_Objects_All", 0);
        AddObject(top, id);
    }
    return top && ExpandRow(top);
}

// Names a row so that it can be found after a refill, when its key is another. Objects count by id
// alone, since their names may change; other rows add their text. For a group "General" of object
// 12 under a top row "All", the path has the lines "0 All", "12 " and "12 General".
std::string diaModelBrowserTreeControl_ci::PathOf(int row) const {
    const Row_s* const known = Find(row);
    DString_c text;
    if (!known || !GetRowText(row, text)) return "";
    return PathOf(known->parent) + '\n' + std::to_string(known->object) + ' ' + (known->isObject ? "" : text.String());
}

// Fill deals out new keys, so open rows are remembered by path. Sorting them by object saves
// working out paths for objects that had nothing open.
bool diaModelBrowserTreeControl_ci::Refill() {
    std::map<int, std::set<std::string>> open;  // by object
    for (int row = firstRow; const Row_s* const known = Find(row); ++row)
        if (known->isFilled && IsRowOpened(row)) open[known->object].insert(PathOf(row));
    if (!Fill(fill)) return false;
    for (int row = firstRow; const Row_s* const known = Find(row); ++row)  // opening one adds those below it behind
        if (const auto paths = open.find(known->object); paths != open.end() && paths->second.contains(PathOf(row))) {
            // Comes before ExpandRow, as it makes the rows to be shown. It may also move the
            // entries, so known must not be used after it.
            OpenRow(row);
            ExpandRow(row);
        }
    return SelectFromModel();
}

// Empty for a sketch at any time, so FollowModel never refills for one; that is left to the
// Refresh command.
Ids_t diaModelBrowserTreeControl_ci::Shown() const { return fill == diaBrowseSketch ? Ids_t() : objectsToList(); }

void diaModelBrowserTreeControl_ci::FollowModel() {
    if (Shown() != filledWith) return void(Refill());
    // While a row is being written in, the texts stay as they are, so that the input is not
    // overwritten.
    if (editedRow) return;
    RenameRows();
    std::vector<Row_s> outdated;  // properties that have got, changed or lost a formula elsewhere
    DString_c text;
    // The text on display is compared with what TextOf gives now. Copies are gathered first,
    // because ShowFormula can add entries or blank them.
    for (int row = firstRow; const Row_s* const known = Find(row); ++row)
        if (!known->property.empty() && GetRowText(row, text) && text.String() != TextOf(*known)) outdated.push_back(*known);
    for (const Row_s& property : outdated) ShowFormula(property);
}

void diaModelBrowserTreeControl_ci::RenameRows() {  // marks, names and profiles have changed
    names = diaRowNames_c();
    DString_c text;
    for (int row = firstRow; const Row_s* const known = Find(row); ++row) {
        const std::string name = known->isObject ? names.Of(known->object) : "";
        // An object without a name keeps its text, and a row that is already right is not written
        // again.
        if (!name.empty() && GetRowText(row, text) && text.String() != name) SetRow(0, row, FNK_BY_KEY, name.c_str());
    }
}

bool diaModelBrowserTreeControl_ci::OpenRow(int row) {
    const Row_s* const known = Find(row);
    // A row that is filled already gives true and is not filled twice. False means that there is
    // no such row, as for the 0 that RowOf may pass in.
    if (!known || known->isFilled) return known != nullptr;
    const Object_t object = objectOf(known->object);
    // Set before filling, because FillObject adds rows and may move this entry.
    rows[static_cast<size_t>(row - firstRow)].isFilled = true;
    if (object) FillObject(row, *object);
    return true;
}

// Adds what lies below an object, in the order of display. AddEquations has to follow the
// properties, attributes, profile and corners, because it searches the rows from first onwards for
// those with a formula.
void diaModelBrowserTreeControl_ci::FillObject(int row, const coCommonObject_c& object) {
    // A second instance, as object is const while AddAttributes and AddCorners step through
    // attributes and sub-objects.
    const Object_t own = objectOf(object.GetId());
    const size_t first = rows.size();
    // Components and assemblies have their properties directly below their own row, other objects
    // in a group.
    const bool isWhole = isComponent(object.GetType()) || object.GetType() == DB_ASSEMBLY,
               isGroup = object.GetKindName() == "CoRebar.Group";
    double value = 0;
    const auto* item = dynamic_cast<const coSketchItem_c*>(&object);
    // Sketch items without a value get no property rows. Objects of other kinds leave item null
    // and pass.
    if (!item || item->GetValue(value)) {
        const char* const label = isGroup ? "albl_Model_Browser_RebarGenProperties" : general;
        const int group = isWhole ? row : Add(row, label, object.GetId());
        AddEntries(group, object, object.GetProperties());
        // In the component browser, members that take formulas get a further row for their
        // creation.
        if (component && TakesFormulas(object.GetId()))
            AddProperty(group, model::MemberCreation, diaGetLabelText("albl_Creation"), object.GetId());
    }
    if (isGroup) AddEntries(Add(row, "albl_Model_Browser_RebarGroupProperties", object.GetId()), object, object.GetProperties(1));
    if (own && fill != diaBrowseSketch) AddAttributes(row, *own);
    if (object.GetType() == DB_PART) AddProfile(row, object);
    if (own && fill != diaBrowseSketch) AddCorners(row, *own);
    AddEquations(row, object, first);
    if (component && object.GetId() == component) AddInputs(row);
    AddChildren(row, object);
}

// Neighbours with the same label count as one: labels A, A, B give two rows, but A, B, A give
// three. Corner properties are left to AddCorners unless the object is itself a chamfer.
void diaModelBrowserTreeControl_ci::AddEntries(int row, const coCommonObject_c& object, const std::vector<PropertyEntry_s>& entries) {
    std::string before;
    for (const PropertyEntry_s& entry : entries) {
        const bool isSecondForm = entry.label == std::exchange(before, entry.label);  // a name without its number, and the like
        if (!entry.label.empty() && !isSecondForm && entry.name != "proId" && (object.GetType() == DB_CHAMFER || !isOfCorner(entry)))
            AddProperty(row, entry.name, diaGetLabelText(entry.label.c_str()), object.GetId());
    }
}

void diaModelBrowserTreeControl_ci::AddAttributes(int row, coCommonObject_c& object) {
    std::string name;
    PropertyValue_s value;
    int group = 0;
    if (!object.StartUserAttributes()) return;
    while (object.NextUserAttribute(name, value)) {
        if (isHiddenAttribute(name, object.GetType())) continue;
        // Made with the first attribute that isn't hidden, so there is never an empty group.
        if (!group) group = Add(row, "albl_UserDefinedAttributes", object.GetId());
        AddProperty(group, name, name, object.GetId());
    }
    object.EndUserAttributes();
}

void diaModelBrowserTreeControl_ci::AddProfile(int row, const coCommonObject_c& object) {
    std::string profile;
    std::vector<pdbProfileParameter_t> values;
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!catalog || !object.GetProperty("proPROFILE", profile) || !catalog->GetProfileProperties(0, profile, 1, values)) return;
    const int group = Add(row, "albl_Model_Browser_Profile_Properties", object.GetId());
    for (const pdbProfileParameter_t& value : values) {
        // The prefix is part of the property name under which the value is read later. Marking the
        // row as fixed makes TakesFormulas refuse it.
        AddProperty(group, "PROFILE." + value.name, diaGetLabelText((value.label.empty() ? value.name : value.label).c_str()),
                    object.GetId());
        rows.back().isFixed = true;
    }
}

void diaModelBrowserTreeControl_ci::AddCorners(int row, coCommonObject_c& object) {
    std::vector<PropertyEntry_s> entries = object.GetProperties();
    std::erase_if(entries, [](const PropertyEntry_s& entry) { return !isOfCorner(entry); });
    if (entries.empty() || object.GetType() == DB_CHAMFER) return;
    int group = 0, type = 0;
    // Corners are not counted beforehand: 1, 2 and so on are selected until the first corner
    // property can't be read. The comma operator makes sure that the corner is selected before the
    // reading; type just receives the value.
    for (int corner = 1; object.SetSubObject(corner), object.GetProperty(entries[0].name, type); ++corner) {
        if (!group) group = Add(row, "albl_Model_Browser_Chamfer_Main", object.GetId());
        const std::string label = diaGetLabelText("albl_Model_Browser_Chamfer_Properties");
        const int at = Add(group, "albl_Model_Browser_Chamfer_Properties", object.GetId(), label + ' ' + std::to_string(corner));
        rows.back().sub = corner;
        for (const PropertyEntry_s& entry : entries)
            AddProperty(at, entry.name, diaGetLabelText(entry.label.c_str()), object.GetId(), corner);
    }
}

// A sketch has one group of equations, below the sketch itself; otherwise each object that takes
// formulas has its own. The group is made even if no formula exists yet, since AddEquationRow
// needs one to add to.
void diaModelBrowserTreeControl_ci::AddEquations(int row, const coCommonObject_c& object, size_t firstProperty) {
    const int id = object.GetId();
    const bool isSketch = fill == diaBrowseSketch;
    if (!HasMenus()) return;
    if (isSketch ? id != models().GetCurrentSketch() : !TakesFormulas(id)) return;
    std::vector<Row_s> driven;
    if (isSketch) {
        // id is the current sketch here, whose records PropertyNamed searches too, so the name is
        // found.
        for (const auto& variable : models().GetParameterRecords(id))
            if (!variable.formula.empty()) driven.push_back(*PropertyNamed(variable.name, id));
    } else {
        // Copies are taken before the group is added, because adding may move the entries.
        for (size_t i = firstProperty; i < rows.size(); ++i)
            if (!FormulaOf(rows[i]).empty()) driven.push_back(rows[i]);
    }
    const int group = equationsOf[id] = Add(row, equations, id);
    for (const Row_s& property : driven) AddEquation(group, property);
}

// The property now has two rows, its own and this one. isEquation tells them apart, and
// ShowFormula keeps them in step.
void diaModelBrowserTreeControl_ci::AddEquation(int group, const Row_s& property) {
    AddProperty(group, property.property, property.label, property.object, property.sub);
    rows.back().isEquation = true;
}

void diaModelBrowserTreeControl_ci::AddInputs(int row) {
    int group = 0, secondaries = 0;
    for (const int id : inputs) {
        if (!models().dbGetObjectType(id)) continue;
        if (!group) group = Add(row, "albl_Model_Browser_InputObjects", 0);
        // Secondary parts share one group, made when the first of them is met; the primary part
        // gets a group to itself.
        if (id != inputs[0] && !secondaries) secondaries = Add(group, "albl_Secondary_parts", 0);
        AddObject(id == inputs[0] ? Add(group, "albl_Primary_part", 0) : secondaries, id);
    }
}

void diaModelBrowserTreeControl_ci::AddChildren(int row, const coCommonObject_c& object) {
    int group = 0;
    for (const int id : models().GetChildren(object.GetId())) {
        // The object itself is passed over, or it would be nested in itself. Inputs are passed
        // over because AddInputs lists them.
        if (id == object.GetId() || IsInput(id) || !(fill == diaBrowseSketch ? isListedInSketch(id) : isListed(id))) continue;
        if (!group) group = Add(row, "albl_Model_Browser_ConnObjects", 0);
        AddObject(group, id);
    }
}

bool diaModelBrowserTreeControl_ci::IsInput(int object) const { return std::ranges::count(inputs, object) > 0; }
int diaModelBrowserTreeControl_ci::OwnerOf(int object) const { return models().GetFather(object); }

// Opens the row of the owner, and before that the rows of its owners in turn, until the object has
// one. With 30 below 20 and 20 at the top, the row of 20 is known, OpenRow fills it and the second
// search finds 30. Gives 0 if the chain ends without a known row or the object is not listed.
int diaModelBrowserTreeControl_ci::RowOf(int object) {
    if (const auto known = rowOfObject.find(object); known != rowOfObject.end()) return known->second;
    const int owner = OwnerOf(object);
    if (!owner || owner == object || !OpenRow(RowOf(owner))) return 0;
    const auto known = rowOfObject.find(object);
    return known == rowOfObject.end() ? 0 : known->second;
}

// --- Selection

const diaModelBrowserTreeControl_ci::Row_s* diaModelBrowserTreeControl_ci::Selected(int* row) const {
    // Without a selection the caller's row is left alone, so callers start it at 0.
    int selected = 0;
    DString_c text;
    if (!GetSelectedRow(nullptr, &selected, nullptr, text)) return nullptr;
    if (row) *row = selected;
    return Find(selected);
}

bool diaModelBrowserTreeControl_ci::SelectInModel() {
    // isSelecting breaks the circle between tree and model: while it is set, neither this nor
    // SelectFromModel passes a selection on.
    const Row_s* const selected = isSelecting ? nullptr : Selected();
    if (!selected) return false;
    // Going to another row ends the writing in the former one. That may blank the former entry but
    // moves none, so selected stays good.
    if (selected != Find(editedRow)) FinishEdit();
    // An equation row can be written in even before it belongs to a property.
    SetEditable(selected->isEquation || TakesFormulas(*selected));
    if (!selected->object) return true;
    isSelecting = true;
    selt_unselect_all();
    // sub carries the number of a corner.
    selt_select_object(SELT_ADD, selected->object, selected->sub, sel_get_object_select_type(selected->object));
    sel_notify_listeners();
    isSelecting = false;
    return true;
}

bool diaModelBrowserTreeControl_ci::SelectFromModel() {
    if (isSelecting) return true;
    drSelected_s first;
    const int pass = selt_open_select_cursor();
    // Just the first selected object is followed.
    selt_fetch_row(pass, &first.id, nullptr, &first.type);
    sel_close_cursor(pass);
    // A part picked in a drawing is translated to its model object, since the tree knows model
    // ids.
    if (first.type == GR_O_DRAWING_PART) first.id = drawings::Drawings_i::Get()->GetModelObject(first.id);
    if (first.id && (first.type < GR_O_MODEL_VIEW || first.type == GR_O_DRAWING_PART)) ShowObject(first.id);
    return true;
}

// May add rows on the way, as RowOf opens owners.
bool diaModelBrowserTreeControl_ci::ShowObject(int object) {
    const int row = RowOf(object);
    if (!row) return false;
    isSelecting = true;
    SelectRow(row);
    isSelecting = false;
    return true;
}

bool diaModelBrowserTreeControl_ci::DeleteSelected() {
    // Without a current sketch there is no item to be found, so nothing is deleted.
    const int sketch = models().GetCurrentSketch();
    const Row_s* const selected = sketch ? Selected() : nullptr;
    const auto item = selected ? models().Sketches().Find(sketch, selected->object) : nullptr;
    // An item stays as long as a formula uses its variable.
    if (item && edobIsVariableUsed(item->Record().name)) {
        msgShowError(diaGetLabelText("albl_Variable_is_used_in_a_formula"));
        return false;
    }
    if (!item || !models().Sketches().Remove(*item, sketch)) return false;
    models().CommitChanges();
    return Refill();
}

// --- Formulas

bool diaModelBrowserTreeControl_ci::TakesFormulas(const Row_s& row) const {
    if (row.property.empty() || row.isFixed) return false;
    // In a sketch just the value of an item can be driven.
    if (fill == diaBrowseSketch) return row.property == model::VariableValue && models().dbGetObjectType(row.object) == DB_SKETCH_ITEM;
    return TakesFormulas(row.object);
}

bool diaModelBrowserTreeControl_ci::TakesFormulas(int object) const {
    const int owner = models().GetFather(object);  // an instance gets input parts of its own, whose properties are not its business
    // In the component browser the direct members count: with component 50, member 61 takes
    // formulas if its father is 50, but 50 itself and the inputs don't. Elsewhere it is the other
    // way round: 50 takes them if it is its own father, and 61 does not.
    return component ? owner == component && object != component && !IsInput(object) : owner == object;
}

// Empty both for a property without a formula and for one that can't have any.
std::string diaModelBrowserTreeControl_ci::FormulaOf(const Row_s& row) const {
    if (!TakesFormulas(row)) return "";
    if (fill != diaBrowseSketch) return model::GetFormula(row.object, row.property, row.sub);
    const auto item = models().Sketches().Find(models().GetCurrentSketch(), row.object);
    return item ? item->Record().formula : "";
}

// Gives text values alone; a number or an integer comes back empty, so its row shows just the
// label.
std::string diaModelBrowserTreeControl_ci::ValueOf(const Row_s& row) const {
    const Object_t object = row.property.empty() || fill == diaBrowseSketch ? nullptr : objectOf(row.object);
    PropertyValue_s value;
    constexpr int ofText = 2;
    if (!object) return "";
    object->SetSubObject(row.sub);
    if (!object->GetProperty(row.property, value) || value.kind != ofText) return "";
    return row.property == "proPROFILE" ? models().ProfileToCurrent(value.text) : value.text;
}

// Gives "Label = formula", "Label: value" or the bare label. sidesOf takes the first form apart
// again, so its equals sign must stay.
std::string diaModelBrowserTreeControl_ci::TextOf(const Row_s& row) const {
    const std::string formula = FormulaOf(row);
    if (!formula.empty()) return row.label + " = " + formula;
    const std::string value = row.isEquation ? "" : ValueOf(row);
    return value.empty() ? row.label : row.label + ": " + value;
}

// An empty formula takes away the existing one. Callers rewrite the rows themselves with
// ShowFormula.
bool diaModelBrowserTreeControl_ci::SetFormula(const Row_s& row, const std::string& formula, std::string& fault) {
    if (fill != diaBrowseSketch) {
        if (!model::SetFormula(component, row.object, row.property, formula, fault, row.sub)) return false;
        // A warning and no refusal: the formula has been set by then.
        if (model::IsImpossible(component, formula)) msgShowError(diaGetLabelText("albl_Formula_is_impossible_now"));
        if (component) jointSetCustomComponentModified();
        models().RefreshParameters(component);
        return true;
    }
    const int sketch = models().GetCurrentSketch();
    const auto item = models().Sketches().Find(sketch, row.object);
    // Checked before the record is touched, so a formula found faulty is never written to it.
    if (!item || edobFaultOfFormula(formula, item->Record().name)) return false;
    item->Record().formula = formula;
    if (!formula.empty()) item->Record().visible = false;  // the name of the profile has no place for it
    return models().Sketches().ItemChanged(*item, sketch);
}

bool diaModelBrowserTreeControl_ci::ApplyEditedRow() {
    int row = 0;
    const Row_s* const selected = Selected(&row);
    DString_c text;
    if (selected && selected->isEquation) {
        ApplyEquation(row);
        return true;
    }
    if (!selected || !TakesFormulas(*selected) || !GetRowText(row, text)) return false;
    // A copy, because ShowFormula below can add entries or blank them.
    const Row_s edited = *selected;
    // The row belongs to one property, so what stands before the equals sign is ignored.
    const std::string formula = sidesOf(text.String()).second, before = FormulaOf(edited);
    std::string fault;
    const bool isSet = formula == before || SetFormula(edited, formula, fault);
    if (!isSet) tellRefused(formula);
    // Set so that FinishEdit rewrites this very row: a refused formula gives way to the one in
    // force.
    editedRow = row;
    FinishEdit();
    ShowFormula(edited);
    // False for an unchanged formula, so that the caller doesn't commit.
    return isSet && formula != before;
}

// The text says which property is set: it may be another one than before. What can't be applied stays, to be mended.
bool diaModelBrowserTreeControl_ci::ApplyEquation(int row) {
    DString_c text;
    if (!GetRowText(row, text)) return false;
    const Row_s before = *Find(row);
    const auto [label, formula] = sidesOf(text.String());
    // A text without a label, such as "= 5", keeps the property that the row had.
    const bool isSame = !before.property.empty() && (label == before.label || label.empty());
    const std::optional<Row_s> property = isSame ? before : PropertyNamed(label, before.object);
    // Noted before the checks. As long as it is set, FollowModel leaves the texts alone, which is
    // what keeps a refused one on display.
    editedRow = row;
    std::string fault;
    // A new row needs a formula, while a row that has a property may have its formula emptied.
    if (!property || (formula.empty() && before.property.empty())) {
        tellRefused(text.String());
        return false;
    }
    if (formula != FormulaOf(*property) && !SetFormula(*property, formula, fault)) {
        tellRefused(text.String());
        return false;
    }
    editedRow = 0;
    // If "Width = 5" was changed to "Height = 5", Height has its formula by now; Width loses the
    // one it had, and the row passes to Height.
    if (!isSame) {
        if (!before.property.empty()) SetFormula(before, "", fault);
        // Searched before this row takes the new property, or the search could find this very row.
        const int other = EquationRowOf(*property);
        Row_s& own = rows[static_cast<size_t>(row - firstRow)];
        own.property = property->property;
        own.label = property->label;
        own.object = property->object;
        if (other && other != row) Remove(other);
        // Comes after the row has passed on, so that ShowFormula doesn't take it for the old
        // property's equation and remove it.
        if (!before.property.empty()) ShowFormula(before);
    }
    ShowFormula(*property);
    return true;
}

std::optional<diaModelBrowserTreeControl_ci::Row_s> diaModelBrowserTreeControl_ci::PropertyNamed(const std::string& label,
                                                                                                 int object) const {
    // A sketch is searched by the names of its variables, and object plays no part.
    if (fill == diaBrowseSketch) {
        for (const auto& variable : models().GetParameterRecords(models().GetCurrentSketch()))
            if (variable.name == label) return Row_s{.object = variable.id, .property = model::VariableValue, .label = label};
        return {};
    }
    // Searches the rows made so far. Corner properties carry a sub and repeat their labels from
    // corner to corner, so they are passed over.
    const auto found = std::ranges::find_if(
        rows, [&](const Row_s& row) { return row.object == object && !row.sub && row.label == label && TakesFormulas(row); });
    return found == rows.end() ? std::nullopt : std::optional(*found);
}

int diaModelBrowserTreeControl_ci::EquationRowOf(const Row_s& property) const {
    const auto found = std::ranges::find_if(rows, [&](const Row_s& row) { return row.isEquation && IsSame(row, property); });
    return found == rows.end() ? 0 : firstRow + static_cast<int>(found - rows.begin());
}

// The entry is blanked, not erased: erasing would shift the index, and with it the key, of the
// rows behind it.
void diaModelBrowserTreeControl_ci::Remove(int row) {
    DeleteRow(row);
    rows[static_cast<size_t>(row - firstRow)] = {};
}

// Callers pass a copy, not an entry of rows, since Remove may blank that entry and AddEquation may
// move it.
void diaModelBrowserTreeControl_ci::ShowFormula(const Row_s& property) {
    const std::string text = TextOf(property);
    const bool isDriven = !FormulaOf(property).empty();
    for (int row = firstRow; const Row_s& other : rows) {
        if (IsSame(other, property) && !other.isEquation) SetRow(0, row, FNK_BY_KEY, TextOf(other).c_str());
        ++row;
    }
    const int listed = EquationRowOf(property);
    // Without a group, as for an object whose row has not been opened, no equation row is added;
    // AddEquations will list the formula when the object is filled.
    const auto group = equationsOf.find(fill == diaBrowseSketch ? models().GetCurrentSketch() : property.object);
    if (listed && isDriven)
        SetRow(0, listed, FNK_BY_KEY, text.c_str());
    else if (listed)
        Remove(listed);
    else if (isDriven && group != equationsOf.end())
        AddEquation(group->second, property);
}

void diaModelBrowserTreeControl_ci::FinishEdit() {
    const int row = std::exchange(editedRow, 0);
    const Row_s* const edited = Find(row);
    DString_c text;
    if (!edited) return;
    // A row with a property gets its text from the model again, and input that was not applied is
    // lost. A new equation has nothing to go back to: its row is removed if empty and otherwise
    // keeps what was typed.
    if (!edited->isEquation || !edited->property.empty())
        SetRow(0, row, FNK_BY_KEY, TextOf(*edited).c_str());
    else if (GetRowText(row, text) && tools::Trimmed(text.String()).empty())
        Remove(row);
}

// editedRow is set before the key is sent, so the row counts as being written in from the start.
bool diaModelBrowserTreeControl_ci::WriteInto(int row) {
    editedRow = row;
    SetEditable(true);
    constexpr int F2 = 113;
    return fenestra::drive::Key(F2, true);
}

bool diaModelBrowserTreeControl_ci::BeginFormula() {
    int row = 0;
    const Row_s* const selected = Selected(&row);
    if (!selected || !TakesFormulas(*selected)) return false;
    // Leaves the formula to be typed behind the equals sign. If nothing is typed, sidesOf gives an
    // empty formula, the same as before, and FinishEdit restores the old text.
    if (FormulaOf(*selected).empty()) SetRow(0, row, FNK_BY_KEY, (selected->label + " = ").c_str());
    return WriteInto(row);
}

bool diaModelBrowserTreeControl_ci::DeleteFormula() {
    int row = 0;
    const Row_s* const selected = Selected(&row);
    std::string fault;
    if (!selected) return false;
    const Row_s property = *selected;
    if (property.isEquation && property.property.empty()) {  // it has set nothing yet
        Remove(row);
        // False although a row has gone: the model is unchanged, so the caller has nothing to
        // commit.
        return false;
    }
    if (FormulaOf(property).empty() || !SetFormula(property, "", fault)) return false;
    ShowFormula(property);
    return true;
}

bool diaModelBrowserTreeControl_ci::AddEquationRow() {
    int group = 0;
    const Row_s* const selected = Selected(&group);
    if (!selected || !IsGroupOfEquations(group)) return false;
    // The property stays empty until ApplyEquation finds one by the typed label. The object of the
    // group tells it where to look.
    const int row = AddProperty(group, "", "", selected->object);
    rows.back().isEquation = true;
    ExpandRow(group);
    return SelectRow(row) && WriteInto(row);
}

bool diaModelBrowserTreeControl_ci::IsGroupOfEquations(int row) const {
    return row && std::ranges::any_of(equationsOf, [&](const auto& group) { return group.second == row; });
}

bool diaModelBrowserTreeControl_ci::InsertEquation() {
    int row = 0;
    const Row_s* const selected = Selected(&row);
    // True only when the equation has been applied, on which the caller then commits.
    return selected && selected->isEquation && ApplyEquation(row);
}

// --- The menu of a row

void diaModelBrowserTreeControl_ci::ChooseMenu() {
    int key = 0;
    const Row_s* const row = Selected(&key);
    const bool isTop = row && !row->parent, isItem = row && row->isObject && fill == diaBrowseSketch;
    // The first test that holds decides. The tests for equations must precede the one for an empty
    // property, because their group has none, nor has a new equation row.
    SetPopupMenu(isTop                           ? "model_tree_root_popup"
                 : isItem                        ? "model_tree_delete_popup"
                 : IsGroupOfEquations(key)       ? "model_tree_equations_popup"
                 : row && row->isEquation        ? "model_tree_equation_popup"
                 : !row || row->property.empty() ? "model_tree_empty_popup"
                 : TakesFormulas(*row)           ? "model_tree_property_popup"
                                                 : "model_tree_value_popup");
}

std::string diaModelBrowserTreeControl_ci::ValueOfSelected() const {
    const Row_s* const row = Selected();
    const Object_t object = row && !row->property.empty() ? objectOf(row->object) : nullptr;
    PropertyValue_s value;
    if (!object) return "";
    if (row->property == model::MemberCreation) return "1";  // those that are left out have no row
    // Selects the corner, if the row has one, before the value is read.
    object->SetSubObject(row->sub);
    if (!object->GetProperty(row->property, value)) return "";
    if (row->property == "proPROFILE") return models().ProfileToCurrent(value.text);  // into the fields of dialogs
    // Numbers count here, unlike in ValueOf: kind 2 is text, kind 0 an integer, and the rest is
    // taken as a number.
    return value.kind == 2 ? value.text : value.kind == 0 ? std::to_string(value.integer) : expression::Text(value.number);
}

std::string diaModelBrowserTreeControl_ci::NameOfSelected() const {
    // A property without a formula gives its bare label, though the row may read "Label: value".
    // Other rows give the text as displayed, a driven property for instance "Label = formula".
    if (const Row_s* const row = Selected(); row && !row->property.empty() && FormulaOf(*row).empty()) return row->label;
    DString_c text;
    GetSelectedRow(nullptr, nullptr, nullptr, text);
    return text.String();
}

std::string diaModelBrowserTreeControl_ci::ReferenceToSelected() const {
    const Row_s* const row = Selected();
    // Empty for rows without a property, such as groups and objects.
    return row && !row->property.empty() ? models().GetPropertyReferenceText(row->property, row->object) : "";
}
