/*
 * Keeps the rows of the variable table in step with the model and writes the user's edits back.
 * Records are turned into rows by rowOf, with parameterShown making the text for a value; on the
 * way back ApplySelectedRow compares the edited row with a fresh one, checks name and value, and
 * stores through parameterStored and parameterValue. The member ids links a row key to its object,
 * and writing marks the object being stored so that refreshes pass it by. Sort order is shared by
 * the tables, and a listener on the model selection moves the selected row along.
 */
#include "components/editor/parameter_table.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "components/editor/component_names.h"
#include "components/editor/distance_dialogs.h"
#include "corpa/model/formulas.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "dialogs/controls/unit_formatters.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_editor_views.h"
#include "expression/expression.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "model/components/component_editor.h"
#include "view/selection/selection_table.h"

namespace {

using Row = dia_parameter_table_t;
// These numbers are positions in valueTypes below and must move with its entries.
constexpr int integerType = 0, lengthType = 1, textType = 2, boltStandard = 7, weldType = 10, yesNoType = 14, studStandard = 16;
constexpr int lengthQuantity = 10;

// Plain text passes unchanged, Whole goes through readInteger, Length is converted between units,
// and Lengths does the same for a list.
enum Format_e { Plain, Whole, Length, Lengths };
// isNumber decides whether parameterValue makes a number or keeps a string. An entry with a word
// needs replaced as well, because parameterNameFor hands it on without a test.
struct ValueType_s {
    Format_e format = Plain;
    bool isNumber = true;
    const char *word = nullptr, *replaced = nullptr;  // in the name
};
// The value type is the index, so entries can't be reordered or left out. An empty entry is a
// number without formatting, kept as a double.
constexpr ValueType_s valueTypes[] = {{Whole},
                                      {Length},
                                      {Plain, false},
                                      {},
                                      {Plain, false},
                                      {Plain, false},
                                      {Length, true, "diameter", "screwdin"},
                                      {Plain, false, "screwdin", "diameter"},
                                      {},
                                      {Lengths, false},
                                      {Whole},
                                      {Whole},
                                      {Whole},
                                      {Plain, false, "name", "attrfile"},
                                      {Whole},
                                      {Length, true, "size", "standard"},
                                      {Plain, false, "standard", "size"},
                                      {Plain, false},
                                      {},
                                      {Plain, false, "grade", "size"},
                                      {Plain, false, "size", "grade"},
                                      {Plain, false, "attrfile", "name"},
                                      {Length, true, "radius", "size"},
                                      {Length, true, "length", "standard"},
                                      {Whole},
                                      {Whole},
                                      {Whole}};

const ValueType_s& typeOf(int valueType) {
    // Types outside the table, such as -1 or 27, are treated as plain text instead of reading past
    // the array.
    static constexpr ValueType_s unknown{Plain, false};
    return valueType >= 0 && valueType < std::ssize(valueTypes) ? valueTypes[valueType] : unknown;
}

// First the number shown, second the number stored. No number occurs twice on either side, so a
// value survives the way there and back.
constexpr std::pair<int, int> weldCodes[] = {{0, 0},  {1, 10},  {2, 3},   {3, 4},   {4, 2},   {5, 5},   {6, 6},
                                             {7, 7},  {8, 8},   {9, 16},  {10, 15}, {11, 1},  {12, 17}, {13, 11},
                                             {14, 9}, {15, 12}, {16, 13}, {17, 14}, {18, 18}, {19, 19}};

// The two member pointers set the direction: from second to first, a stored 10 is shown as 1; from
// first to second, a typed 1 is stored as 10. A number not listed returns the text as it came,
// while text without a number counts as 0.
std::string translated(int std::pair<int, int>::*from, int std::pair<int, int>::*to, const std::string& text) {
    const auto found = std::ranges::find(weldCodes, std::atoi(text.c_str()), from);
    return found == std::end(weldCodes) ? text : std::to_string((*found).*to);
}

long readInteger(const std::string& text) {  // decimal, 0x1F, o17
    // Skips blanks and the octal mark: in o17 the digits start at 1 with an o before them, which
    // gives 15. 0x1F gives 31, and 017 stays decimal 17 because a leading zero alone has no
    // meaning here. Blank text gives 0.
    const size_t start = text.find_first_not_of(" o");
    if (start == text.npos) return 0;
    const bool isOctal = start && text[start - 1] == 'o',
               isHexadecimal = text.compare(start, 2, "0x") == 0 || text.compare(start, 2, "0X") == 0;
    return std::strtol(text.c_str() + start, nullptr, isOctal ? 8 : isHexadecimal ? 16 : 10);
}

const char* yesOrNo(bool value) { return diaGetLabelText(value ? "albl_Yes" : "albl_No"); }

// What can't be read comes back as 0.
bool isReadable(int valueType, const std::string& typed) {
    // The word for no is stored as 0 and has no digit in it, so the test for a typed zero below
    // would reject it.
    if (valueType == yesNoType && typed == yesOrNo(false)) return true;
    if (!typeOf(valueType).isNumber || std::strtod(parameterStored(valueType, typed).c_str(), nullptr) != 0) return true;
    // A result of 0 is believed only if a zero was typed: 0 and 0.00 pass, abc and empty text
    // don't.
    return typed.find('0') != typed.npos && typed.find_first_of("123456789") == typed.npos;
}

std::string asText(const model::store::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* whole = std::get_if<int32_t>(&value)) return std::to_string(*whole);
    // std::get throws if the value is neither string, int32_t nor double, so a further kind of
    // value needs its own branch above.
    return expression::Text(std::get<double>(value));
}

struct Texts_s {  // of a row, at their full length: its cells may have less room
    std::string name, label, equation;
};

// Makes the cells for one record. texts, if given, receives name, label and equation uncut, which
// ApplySelectedRow needs to tell an edit from a shortened cell.
Row rowOf(const model::ParameterRecord_s& record, Texts_s* texts = nullptr) {
    Row row;
    const bool isSketch = record.type == DB_SKETCH_ITEM,
               isDistance = record.type == DB_DISTANCE || (isSketch && record.valueType == lengthType);
    // Distances, and sketch items of the length type, are formatted as lengths whatever type the
    // record carries.
    row.valueType = isDistance ? lengthType : record.valueType;
    row.visible = record.visible;
    const std::string formula = isSketch ? record.formula : model::GetFormula(record.id),
                      value = parameterShown(row.valueType, asText(record.value));
    // The equation cell shows the formula behind an equals sign, or the value when there is none.
    // ApplySelectedRow reads it by the same rule.
    const Texts_s full{record.name, record.label, formula.empty() ? value : "=" + formula};
    tools::CopyUtf8(row.name, full.name);
    tools::CopyUtf8(row.label, full.label);
    tools::CopyUtf8(row.equation, full.equation);
    tools::CopyUtf8(row.value, value);
    tools::CopyUtf8(row.type, diaGetLabelText(isDistance ? "albl_Distance" : isSketch ? "albl_Angle" : "albl_Parameter"));
    if (texts) *texts = full;
    return row;
}

// --- Sorting: the column clicked last decides, the earlier ones among equals. All tables share it.

std::array<int, 4> sortKeys{1, 2, 3, 4};
// One direction for the whole comparison: descending turns the order of the lesser keys round as
// well.
bool isDescending = false;

int compareRows(const void* a, const void* b, int, int) {
    // A missing row sorts before a present one, and two missing rows are equal.
    if (!a || !b) return (a != nullptr) - (b != nullptr);
    const Row &one = *static_cast<const Row*>(a), &other = *static_cast<const Row*>(b);
    for (const int key : sortKeys) {
        // Keys are 1 name, 2 value, 3 type, 4 value type, as SortBy assigns them. Values are
        // compared as the text shown, in natural order, so 9 comes before 10.
        const int order = key == 1   ? tool_strcmp_natural(one.name, other.name)
                          : key == 2 ? tool_strcmp_natural(one.value, other.value)
                          : key == 3 ? tool_strcmp_natural(one.type, other.type)
                                     : one.valueType - other.valueType;
        if (order) return isDescending ? -order : order;
    }
    return 0;
}

// The listener is a plain function that knows no table, so it reaches the common dialog by name;
// OnCommand then calls SelectRowOfModelSelection.
void selectionChanged() {
    if (diaDialogManager_c* const manager = diaGetDialogManager())
        manager->SendCommand("diaParameterTable", "HIGHLIGHT_SELECTED_MODEL_PARAMETER");
}

std::string inUnits(const std::string& list, int callbackType) {
    const void* const text = untApplyListFormatter("", "", callbackType, list.c_str(), "QZ_MACRO", lengthQuantity);
    // If the formatter returns nothing the list stays as it was, rather than being lost.
    return text ? static_cast<const char*>(text) : list;
}

int ownerOf(int variable) {
    const int father = models().GetFather(variable);
    // An object that is its own father belongs to the model, which GetParameterRecords knows as 0.
    return father == variable ? 0 : father;
}

std::optional<model::ParameterRecord_s> recordOf(int variable) {
    // Reads all records of the owner to find one, and returns a copy. The result is empty once the
    // variable is gone.
    const std::vector<model::ParameterRecord_s> records = models().GetParameterRecords(ownerOf(variable));
    const auto record = std::ranges::find(records, variable, &model::ParameterRecord_s::id);
    return record == records.end() ? std::nullopt : std::optional(*record);
}

// The record is read in full before change touches it, so fields that change leaves alone keep
// their values. Record has to be the struct that belongs to type.
template <class Record>
bool update(int id, int type, const std::function<void(Record&)>& change) {
    Record record;
    if (!models().ReadObjectRecord(id, type, record)) return false;
    change(record);
    return models().db_update_Interface(record);
}

}  // namespace

std::string parameterShown(int valueType, const std::string& stored) {
    // Weld and yes/no types come before the format, because their table entries say Whole and
    // would show the bare stored number.
    if (valueType == weldType) return translated(&std::pair<int, int>::second, &std::pair<int, int>::first, stored);
    if (valueType == yesNoType) return yesOrNo(readInteger(stored) != 0);
    const Format_e format = typeOf(valueType).format;
    if (format == Length) return untFormatUnitValue(lengthQuantity, std::strtod(stored.c_str(), nullptr), 0);
    if (format == Lengths) return inUnits(stored, 1);
    return format == Whole ? std::to_string(readInteger(stored)) : stored;
}

std::string parameterStored(int valueType, const std::string& typed) {
    if (valueType == weldType) return translated(&std::pair<int, int>::first, &std::pair<int, int>::second, typed);
    // Only the two words are handled here. A typed number goes on to the Whole format, so 1 works
    // as well as the word for yes.
    if (valueType == yesNoType && (typed == yesOrNo(true) || typed == yesOrNo(false))) return typed == yesOrNo(true) ? "1" : "0";
    const Format_e format = typeOf(valueType).format;
    if (format == Length) return expression::Text(untParseUnitValue(lengthQuantity, typed));
    if (format == Lengths) return inUnits(typed, 2);
    // Hexadecimal and octal input is normalised: 0x1F is stored as 31.
    return format == Whole ? std::to_string(readInteger(typed)) : typed;
}

// The stored text decides nothing, the type does: 12 becomes an int32_t for type 0, a double for
// type 1 and stays a string for type 2.
model::store::Value_t parameterValue(int valueType, const std::string& stored) {
    const ValueType_s& type = typeOf(valueType);
    if (!type.isNumber) return stored;
    if (type.format == Whole) return static_cast<int32_t>(readInteger(stored));
    return std::strtod(stored.c_str(), nullptr);
}

std::string parameterNameFor(int valueType, std::string name) {
    const ValueType_s& type = typeOf(valueType);
    // A type without a word, an empty name, or a name that has the word already needs no change,
    // so repeated calls don't pile up words.
    if (!type.word || name.empty() || name.find(type.word) != name.npos) return name;
    // For type 7, P3_diameter becomes P3_screwdin by replacement, and plain P3 gets _screwdin
    // appended.
    if (!StdStringReplaceAll(name, type.replaced, type.word)) name += std::string("_") + type.word;
    // The name cell has 128 bytes, one of them for the closing zero.
    return tools::CutUtf8(name, 127);
}

diaParameterTableControl_ci::diaParameterTableControl_ci(const DString_c& name, int parentObject)
    : diaCommonTableControl_ci(name, parentObject) {
    sel_add_listener(selectionChanged);
}

// Must match the constructor, or the selection would go on calling for a table that is gone.
diaParameterTableControl_ci::~diaParameterTableControl_ci() { sel_remove_listener(selectionChanged); }

// --- Rows

bool diaParameterTableControl_ci::LoadCategory(const std::vector<int>& categories) {
    // An empty list gives -1, which matches no category and leaves the table without rows.
    const int category = categories.empty() ? -1 : categories[0], edited = jointGetEditedCustomComponentId();
    std::vector<model::ParameterRecord_s> records;
    const auto add = [&](int owner) {
        for (const auto& record : models().GetParameterRecords(owner)) records.push_back(record);
    };
    // ApplySelectedRow uses this later as the scope of formulas, so it has to be set with each
    // load.
    component = category == ModelParameters ? 0 : edited;
    // With no component open, edited is 0, which is also the number of the model. Without the test
    // AllParameters would list the model's variables twice.
    if ((category == AllParameters || category == ElementParameters) && edited) add(edited);
    if (category == AllParameters || category == ModelParameters) add(0);
    return FillRows(records);
}

bool diaParameterTableControl_ci::FillRows(const std::vector<model::ParameterRecord_s>& records) {
    // If the same objects come in the same order, cells are overwritten in place and no row is
    // removed. The object in writing is left out, as its row holds input still being stored.
    if (!ids.empty() && std::ranges::equal(records, ids, {}, &model::ParameterRecord_s::id)) {  // the user may be at work in one of them
        for (size_t i = 0; i < ids.size(); ++i)
            if (const Row row = rowOf(records[i]); ids[i] != writing) SetRowAllColumns(static_cast<int>(i) + 1, &row);
        return true;
    }
    // Rows and ids are emptied together, because the object of key k is ids[k - 1]. Three listed
    // objects have the keys 1, 2 and 3.
    Clear();
    ids.clear();
    for (const model::ParameterRecord_s& record : records) {
        const Row row = rowOf(record);
        ids.push_back(record.id);
        if (!InsertRow(static_cast<int>(ids.size()), 0, &row)) {
            // The row was not made, so its id must go too or keys and ids would no longer agree.
            // Rows inserted so far remain.
            ids.pop_back();
            return false;
        }
    }
    return true;
}

// The inverse of IdOfRow. Both use the key and not the place on screen, so sorting doesn't affect
// them.
int diaParameterTableControl_ci::RowOf(int id) const {
    const auto found = std::ranges::find(ids, id);
    return found == ids.end() ? 0 : static_cast<int>(found - ids.begin()) + 1;
}

int diaParameterTableControl_ci::IdOfRow(int row) const {
    return row > 0 && row <= std::ssize(ids) ? ids[static_cast<size_t>(row) - 1] : 0;
}

Ids_t diaParameterTableControl_ci::GetSelectedIds() const {
    std::vector<int> rows, positions;
    // Only the keys in rows are used; keys without an object are dropped.
    diaTableGetSelection(m_Name, rows, positions);
    Ids_t selected;
    for (const int row : rows)
        if (const int id = IdOfRow(row)) selected.push_back(id);
    return selected;
}

bool diaParameterTableControl_ci::RefreshRowOf(int id) {
    const int key = RowOf(id);
    // Refuses objects that are not listed and the one being stored, whose cells would otherwise be
    // overwritten halfway through.
    if (!key || id == writing) return false;
    const std::optional<model::ParameterRecord_s> record = recordOf(id);
    if (!record) return false;
    const Row row = rowOf(*record);
    return SetRowAllColumns(key, &row);
}

// --- Into the model

bool diaParameterTableControl_ci::ApplySelectedRow() {
    Row row;
    int key = 0, count = 0;
    if (isBusy || !GetSelectedRows(&key, &count, &row)) return false;
    const int id = IdOfRow(key), type = models().dbGetObjectType(id);
    const std::optional<model::ParameterRecord_s> before = recordOf(id);
    // Nothing is written if the object has gone since it was listed, or if it is neither parameter
    // nor distance.
    if (!before || (type != DB_PARAMETER && type != DB_DISTANCE)) return false;
    Texts_s texts;
    const Row shown = rowOf(*before, &texts);
    // Texts start at full length from the model and are replaced only where the cell differs from
    // what would be shown. A formula of 1500 bytes fills its cell of 1024 only in part; left
    // untouched, it keeps all 1500.
    if (std::strcmp(row.name, shown.name)) texts.name = row.name;
    if (std::strcmp(row.label, shown.label)) texts.label = row.label;
    if (std::strcmp(row.equation, shown.equation)) texts.equation = row.equation;

    // A distance is a length even if the value type cell says something else.
    if (type == DB_DISTANCE) row.valueType = lengthType;
    if (!std::strcmp(row.name, "Password")) row.valueType = textType;
    if (row.valueType == boltStandard || row.valueType == studStandard) row.visible = 1;  // their sizes are listed by it
    // The name can change without being typed: turning type 7 into 6 makes P3_screwdin into
    // P3_diameter, which then has to pass the checks below.
    const std::string typed(tools::Trimmed(texts.equation)),
        name = parameterNameFor(type == DB_PARAMETER ? row.valueType : lengthType, texts.name);
    // This only informs; a refusal is decided separately below.
    if (expression::IsReservedName(name)) msgShowInfoLabel("albl_ConstantAsParameterName");

    // An unchanged name is not checked. A new one must be usable in formulas, and the old one must
    // not be in use, since formulas refer to variables by name.
    const char* const refusal = name == before->name                                 ? nullptr
                                : !CanFormulasName(name)                             ? "albl_No_name_for_formulas"
                                : model::IsUsedInFormulas(ownerOf(id), before->name) ? "albl_Variable_is_used_in_a_formula"
                                                                                     : nullptr;
    if (refusal) {
        msgShowError(diaGetLabelText(refusal));
        // Puts the model's texts back into the row, so the refused input doesn't linger.
        RefreshRowOf(id);
        return false;
    }

    const bool isFormula = typed.starts_with('=');
    const bool isTyped = typed != parameterShown(before->valueType, asText(before->value));
    // Text nobody changed is not tested, so an odd stored value can't block a new name or label.
    // After a change of type the test is skipped too, as the cell may still hold text of the old
    // type.
    if (!isFormula && isTyped && row.valueType == before->valueType && !isReadable(row.valueType, typed)) {
        msgShowError(diaGetLabelText("albl_The_value_cannot_be_read"));
        RefreshRowOf(id);
        return false;
    }

    // From here on refreshes set off by the writing skip this row. It has to be cleared on the way
    // out, or the row would never refresh again.
    writing = id;
    // A plain value leaves the formula empty, so an earlier formula differs from it and is
    // replaced below.
    const std::string formula = isFormula ? std::string(tools::Trimmed(typed.substr(1))) : "";
    std::string fault;
    // A refused formula is reported, but name, label and the rest are still written.
    if (formula != model::GetFormula(id) && !model::SetFormula(component, id, model::VariableValue, formula, fault))
        msgShowError(std::string(diaGetLabelText("albl_Equation_Referes_Itself")) + " " + fault);
    else if (isFormula && model::IsImpossible(component, formula))
        msgShowError(diaGetLabelText("albl_Formula_is_impossible_now"));
    const std::string old = asText(before->value);  // shown lengths are rounded: what nobody typed stays as it is
    // A formula keeps the old value for now; RefreshParameters below brings the dependent values
    // up to date. Otherwise the text is read by the new type: an integer 3 switched to type 10 is
    // taken as the shown number 3 and stored as 4.
    const std::string stored = isFormula || typed == parameterShown(row.valueType, old) ? old : parameterStored(row.valueType, typed);
    bool isWritten;
    if (type == DB_PARAMETER)
        isWritten = update<db_parameter_s>(id, type, [&](db_parameter_s& parameter) {
            parameter.name = name;
            parameter.label = texts.label;
            parameter.valueType = row.valueType;
            parameter.visibility = row.visible;
            parameter.value = parameterValue(row.valueType, stored);
        });
    else
        isWritten = update<db_distance_s>(id, type, [&](db_distance_s& distance) {
            distance.name = name;
            distance.label = texts.label;
            distance.visible = row.visible;
            distance.value = std::strtod(stored.c_str(), nullptr);
        });
    if (component) jointSetCustomComponentModified();
    models().RefreshParameters(component);  // what depends on it follows at once
    writing = 0;
    // writing is cleared just before, so the edited row is refreshed as well and shows the
    // formatted value. The loop runs over a copy, so a reload that changes ids can't upset it.
    for (const int other : Ids_t(ids)) RefreshRowOf(other);
    return isWritten;
}

// --- What the user does with them

bool diaParameterTableControl_ci::HasDuplicateName(const std::string& name) const {
    const Ids_t selected = GetSelectedIds();
    // Compares the cells as they stand in the table. Selected rows are left out, or a variable
    // would clash with its own name.
    for (int key = 1; key <= std::ssize(ids); ++key)
        if (Row row; !std::ranges::count(selected, IdOfRow(key)) && GetRow(key, &row) && name == row.name) return true;
    return false;
}

bool diaParameterTableControl_ci::SortBy(const std::string& column) {
    // A column that can't be sorted by itself falls back to the name.
    const int key = column == "ParameterValueCol" ? 2 : column == "ParameterTypeCol" ? 3 : column == "ParameterValueTypeCol" ? 4 : 1;
    // Has to run before the keys change, as it compares with the old first key. A second click on
    // the same column reverses the order, a click on another starts ascending.
    isDescending = key == sortKeys[0] && !isDescending;
    // The new key moves to the front: from 1, 2, 3, 4 a click on the value type column gives 4, 1,
    // 2, 3.
    if (key != sortKeys[0]) sortKeys = {key, sortKeys[0], sortKeys[1], sortKeys[2]};
    return Sort(compareRows);
}

bool diaParameterTableControl_ci::HighlightSelectedParameter() {
    const Ids_t selected = GetSelectedIds();
    if (selected.empty()) return false;
    // The old model selection is dropped first, so only the first selected variable ends up
    // highlighted.
    selt_unselect_all();
    selt_select_object(SELT_ADD, selected[0], 0, SEL_DISTANCE);
    return true;
}

bool diaParameterTableControl_ci::SelectRowOfModelSelection() {
    int id = 0, sub = 0, type = 0;
    // Starts the fetch from the beginning, so that the first selected object is looked at.
    selt_reset_select_cursor();
    if (!selt_fetch_selected(&id, &sub, &type) || type % 100 != SEL_DISTANCE || !RowOf(id)) return false;
    const Ids_t selected = GetSelectedIds();
    // The row is often selected already, for instance after HighlightSelectedParameter. Leaving it
    // alone keeps a selection of several rows from shrinking to one.
    if (std::ranges::count(selected, id)) return true;
    DeselectAll();
    return SelectRow(RowOf(id), true);
}

bool diaParameterTableControl_ci::ShowVariableProperties() {
    const Ids_t selected = GetSelectedIds();
    if (selected.empty()) return false;
    // Only a distance has a dialog to open here; for a parameter the command still counts as
    // handled.
    if (models().dbGetObjectType(selected[0]) == DB_DISTANCE) diaOpenDistanceDialogForObject(selected[0]);
    return true;
}

bool diaParameterTableControl_ci::DeleteValueTypeOptions() {
    // An option that isn't found gives 0 and is passed over, so the list may name more than the
    // column holds.
    for (const char* option : {"optButMaterial",
                               "optButProfile",
                               "optButBoltSize",
                               "optButBoltStandard",
                               "optButBoltType",
                               "optButDistanceList",
                               "optButWeldType",
                               "optButWeldingSite",
                               "optButComponentName",
                               "optButYesNo",
                               "optButStudSize",
                               "optButStudStandard",
                               "optButStudLength",
                               "optButMeshCatalog",
                               "optButText",
                               "optButRebarGrade",
                               "optButRebarSize",
                               "optButRebarRadius",
                               "optButComponentAttributefile",
                               "optButBitmask"})
        if (const int object = FindColumnOption(option, "diaParameterTable", "ParameterValueTypeCol")) kit_dao_deleteobject(object);
    return true;
}
