#include "catalogs/browser/browser_tree.h"

#include <algorithm>
#include <memory>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/model/formulas.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"
#include "expression/expression.h"
#include "indexa/profile_manager.h"
#include "model/components/component_editor.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

constexpr int firstRow = 1'000'000, gridPlane = 3;
constexpr int placeholderIn(int row) { return row + 1'000'000'000; }  // of what is not filled in yet
constexpr const char* general = "albl_Model_Browser_GeneralProperties";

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

std::string lookUp(std::span<const std::pair<const char*, const char*>> table, const std::string& key, const char* otherwise) {
    const auto found = std::ranges::find_if(table, [&](const auto& entry) { return key == entry.first; });
    return found == table.end() ? otherwise : found->second;
}

using Object_t = std::unique_ptr<coCommonObject_c>;
Object_t objectOf(int id) { return Object_t(model::GetCoCreatorInterface()->CreateFromObject(id)); }

bool isListedInSketch(int id) { return models().Sketches().GetItemType(id) != SKETCH_COINCIDENT; }  // each corner has one

bool isComponent(int type) { return type == DB_JOINT || type == DB_MACRO; }

std::string labelOf(const coCommonObject_c& object) {
    const std::string kind = object.GetKindName();
    if (object.GetType() == DB_SKETCH_ITEM) {
        const int item = models().Sketches().GetItemType(object.GetId());
        return item == SKETCH_POSITION_X   ? "albl_PartPositioningPlane"
               : item == SKETCH_POSITION_Y ? "albl_ConnectionPositioningPlane"
                                           : lookUp(sketchItems, kind, kind.c_str());
    }
    return lookUp(kindLabels, kind, object.GetType() == DB_COMPONENT ? "albl_User_component" : kind.c_str());
}

// Points of parts, definitions, views and the like have no rows of their own.
bool isListed(int id) {
    const int type = models().dbGetObjectType(id);
    constexpr int hidden[] = {1, 15, 58, 59, 60, 61, 62, 64, 80, 88};
    return type && !std::ranges::count(hidden, type) && (type != DB_PLANE || models().GetSubType(id) != gridPlane);
}

std::string trimmed(const std::string& text) {
    const size_t first = text.find_first_not_of(' ');
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

}  // namespace

diaModelBrowserTreeControl_ci::diaModelBrowserTreeControl_ci(const DString_c& field, int parentObject, diaBrowserFill_e kind)
    : diaCommonTreeControl_ci(field, parentObject), fill(kind) {}

// --- Rows

const diaModelBrowserTreeControl_ci::Row_s* diaModelBrowserTreeControl_ci::Find(int row) const {
    return row >= firstRow && row - firstRow < std::ssize(rows) ? &rows[static_cast<size_t>(row - firstRow)] : nullptr;
}

int diaModelBrowserTreeControl_ci::Add(int parent, const std::string& label, int object, const std::string& text,
                                       const std::string& property) {
    const int row = firstRow + static_cast<int>(rows.size());
    rows.push_back({parent, object, property});
    const std::string icon = property.empty() ? lookUp(icons, label, "profile_rule") : "";
    InsertRow(parent, row, 0, text.empty() ? diaGetLabelText(label.c_str()) : text.c_str(), icon.c_str());
    return row;
}

void diaModelBrowserTreeControl_ci::Empty() {
    Clear();
    rows.clear();
    rowOfObject.clear();
}

int diaModelBrowserTreeControl_ci::AddObject(int parent, const coCommonObject_c& object, const std::string& text) {
    const int row = Add(parent, labelOf(object), object.GetId(), text);
    rows.back().isObject = true;
    rows.back().isFilled = false;
    rowOfObject.try_emplace(object.GetId(), row);
    InsertRow(row, placeholderIn(row), 0, " ", "");  // so that it can be opened
    return row;
}

bool diaModelBrowserTreeControl_ci::Fill(diaBrowserFill_e kind) {
    fill = kind;
    Empty();
    component = fill == diaBrowseComponent ? jointGetEditedCustomComponentId() : 0;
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
    for (const int id : productmodel::Structural().ObjectIds()) {
        if (!isListed(id) || models().GetFather(id) != id) continue;
        const Object_t object = objectOf(id);
        if (!object) continue;
        if (!top) top = Add(0, "albl_Model_Browser_Objects_All", 0);
        AddObject(top, *object);
    }
    return top && ExpandRow(top);
}

bool diaModelBrowserTreeControl_ci::OpenRow(int row) {
    const Row_s* const known = Find(row);
    if (!known || known->isFilled) return known != nullptr;
    const Object_t object = objectOf(known->object);
    rows[static_cast<size_t>(row - firstRow)].isFilled = true;
    DeleteRow(placeholderIn(row));
    if (object) FillObject(row, *object);
    return true;
}

void diaModelBrowserTreeControl_ci::FillObject(int row, const coCommonObject_c& object) {
    const Object_t attributes = objectOf(object.GetId());
    const bool isWhole = isComponent(object.GetType());
    double value = 0;
    const auto* item = dynamic_cast<const coSketchItem_c*>(&object);
    if (!item || item->GetValue(value)) AddProperties(isWhole ? row : Add(row, general, object.GetId()), object);
    if (attributes && fill != diaBrowseSketch) AddAttributes(row, *attributes);
    if (object.GetType() == DB_PART) AddProfile(row, object);
    AddChildren(row, object);
}

void diaModelBrowserTreeControl_ci::AddProperties(int row, const coCommonObject_c& object) {
    for (const PropertyEntry_s& entry : object.GetProperties())
        if (!entry.label.empty())
            Add(row, "", object.GetId(), TextOf(object.GetId(), entry.name, diaGetLabelText(entry.label.c_str())), entry.name);
}

void diaModelBrowserTreeControl_ci::AddAttributes(int row, coCommonObject_c& object) {
    std::string name;
    PropertyValue_s value;
    int group = 0;
    if (!object.StartUserAttributes()) return;
    while (object.NextUserAttribute(name, value)) {
        if (!group) group = Add(row, "albl_UserDefinedAttributes", object.GetId());
        Add(group, "", object.GetId(), TextOf(object.GetId(), name, name), name);
    }
    object.EndUserAttributes();
}

void diaModelBrowserTreeControl_ci::AddProfile(int row, const coCommonObject_c& object) {
    std::string profile;
    std::vector<pdbProfileParameter_t> values;
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!catalog || !object.GetProperty("proPROFILE", profile) || !catalog->GetProfileProperties(0, profile, 1, values)) return;
    const int group = Add(row, "albl_Model_Browser_Profile_Properties", object.GetId());
    for (const pdbProfileParameter_t& value : values)
        Add(group, "", object.GetId(), diaGetLabelText((value.label.empty() ? value.name : value.label).c_str()), value.name);
}

void diaModelBrowserTreeControl_ci::AddChildren(int row, const coCommonObject_c& object) {
    int group = 0;
    for (const int id : models().GetChildren(object.GetId())) {
        const Object_t child =
            id != object.GetId() && (fill == diaBrowseSketch ? isListedInSketch(id) : isListed(id)) ? objectOf(id) : nullptr;
        if (!child) continue;
        if (!group) group = Add(row, "albl_Model_Browser_ConnObjects", 0);
        AddObject(group, *child);
    }
}

int diaModelBrowserTreeControl_ci::RowOf(int object) {
    if (const auto known = rowOfObject.find(object); known != rowOfObject.end()) return known->second;
    const int owner = models().GetFather(object);
    if (!owner || owner == object || !OpenRow(RowOf(owner))) return 0;
    const auto known = rowOfObject.find(object);
    return known == rowOfObject.end() ? 0 : known->second;
}

// --- Selection

bool diaModelBrowserTreeControl_ci::SelectInModel() {
    int row = 0;
    DString_c text;
    const Row_s* const selected = !isSelecting && GetSelectedRow(nullptr, &row, nullptr, text) ? Find(row) : nullptr;
    if (!selected) return false;
    SetEditable(!selected->property.empty() && TakesFormulas(selected->object));
    if (!selected->object) return true;
    isSelecting = true;
    selt_unselect_all();
    selt_select_object(12, selected->object, 0, sel_get_object_select_type(selected->object));
    isSelecting = false;
    return true;
}

bool diaModelBrowserTreeControl_ci::SelectFromModel() {
    if (isSelecting) return true;
    const std::vector<int> selected = selt_get_selected_ids();
    return selected.empty() || (ShowObject(selected.front()), true);
}

bool diaModelBrowserTreeControl_ci::ShowObject(int object) {
    const int row = RowOf(object);
    if (!row) return false;
    isSelecting = true;
    SelectRow(row);
    isSelecting = false;
    return true;
}

bool diaModelBrowserTreeControl_ci::DeleteSelected() {
    int row = 0;
    DString_c text;
    const int sketch = models().GetCurrentSketch();
    const Row_s* const selected = sketch && GetSelectedRow(nullptr, &row, nullptr, text) ? Find(row) : nullptr;
    const auto item = selected ? models().Sketches().Find(sketch, selected->object) : nullptr;
    if (!item || !models().Sketches().Remove(*item, sketch)) return false;
    return models().CommitChanges(), Refill();
}

// --- Formulas

bool diaModelBrowserTreeControl_ci::TakesFormulas(int object) const {
    if (fill == diaBrowseSketch) return models().dbGetObjectType(object) == DB_SKETCH_ITEM;
    if (component) return object == component || models().GetFather(object) == component;
    return models().dbGetObjectType(object) == DB_PARAMETER;
}

std::string diaModelBrowserTreeControl_ci::FormulaOf(int object, const std::string& property) const {
    if (fill != diaBrowseSketch) return TakesFormulas(object) ? model::GetFormula(object, property) : "";
    const auto item = property == model::VariableValue ? models().Sketches().Find(models().GetCurrentSketch(), object) : nullptr;
    return item ? item->Record().formula : "";
}

std::string diaModelBrowserTreeControl_ci::TextOf(int object, const std::string& property, const std::string& label) const {
    const std::string formula = FormulaOf(object, property);
    return formula.empty() ? label : label + " = " + formula;
}

bool diaModelBrowserTreeControl_ci::SetFormula(int object, const std::string& property, const std::string& formula, std::string& fault) {
    if (fill != diaBrowseSketch) {
        if (!model::SetFormula(component, object, property, formula, fault)) return false;
        if (component) jointSetCustomComponentModified();
        return models().RefreshParameters(component), true;
    }
    const int sketch = models().GetCurrentSketch();
    const auto item = property == model::VariableValue ? models().Sketches().Find(sketch, object) : nullptr;
    if (!item || (!formula.empty() && !expression::Expression_c::Parse(formula, nullptr, expression::Degrees))) return false;
    item->Record().formula = formula;
    return models().Sketches().ItemChanged(*item, sketch);
}

bool diaModelBrowserTreeControl_ci::ApplyEditedRow() {
    int row = 0;
    DString_c text;
    const Row_s* const edited = GetSelectedRow(nullptr, &row, nullptr, text) ? Find(row) : nullptr;
    if (!edited || edited->property.empty() || !TakesFormulas(edited->object)) return false;
    const std::string typed = text.String();
    const size_t equals = typed.find('=');
    const std::string formula = equals == typed.npos ? "" : trimmed(typed.substr(equals + 1));
    const std::string before = FormulaOf(edited->object, edited->property);
    std::string fault;
    const bool isSet = formula == before || SetFormula(edited->object, edited->property, formula, fault);
    if (!isSet) msgShowInfoRaw(std::string(diaGetLabelText("albl_Cannot_calculate_expression")) + " = " + formula);

    const Object_t object = objectOf(edited->object);
    std::string label = edited->property;
    if (object)
        for (const PropertyEntry_s& entry : object->GetProperties())
            if (entry.name == edited->property) label = diaGetLabelText(entry.label.c_str());
    SetRow(0, row, FNK_BY_KEY, TextOf(edited->object, edited->property, label).c_str());
    return isSet && formula != before;
}
