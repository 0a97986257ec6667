#include "catalogs/materials/property_definitions.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_scan.h"
#include "catalogs/materials/material_common.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/materials/material_tree.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"

using Row_t = dia_material_property_definitions_t;

namespace {

constexpr char tableName[] = "tablePropertyDefinitions";

struct Code_s {
    int code;
    const char* label;
};
constexpr Code_s categories[] = {{1, "albl_User_attribute"}, {0, "albl_Design_property"}};
constexpr Code_s designCodes[] = {{-1, "albl_All"},        {0, "albl_None"},         {1, "albl_Eurocode"},  {2, "albl_Aisc_US"},
                                  {3, "albl_British"},     {4, "albl_CodeUSMetric"}, {5, "albl_CodeIndia"}, {6, "albl_CodeGerman"},
                                  {7, "albl_CodeSpanish"}, {8, "albl_CodeFrench"},   {9, "albl_CodeDutch"}};

// clang-format off
constexpr Code_s quantities[] = {
    {-3, "albl_Boolean"},          {-2, "albl_Integer"},             {-1, "albl_String"},
    {1, "albl_Ratio"},             {2, "albl_Strain"},               {5, "albl_Angle"},
    {10, "albl_Length"},           {20, "albl_Area"},                {31, "albl_Section_modulus"},
    {32, "albl_Volume"},           {40, "albl_Moment_of_inertia"},   {41, "albl_Torsion_constant"},
    {60, "albl_Warping_constant"}, {100, "albl_Force"},              {102, "albl_Weight"},
    {110, "albl_Distributed_load"}, {112, "albl_Spring_constant"},   {120, "albl_Surface_load"},
    {122, "albl_Strength"},        {124, "albl_Modulus"},            {131, "albl_Density"},
    {200, "albl_Moment"},          {205, "albl_Distributed_moment"}, {210, "albl_Rotation_spring_constant"},
    {300, "albl_Temperature"},     {310, "albl_Thermal_dilatation_coeff"}, {400, "albl_Factor"}};
// clang-format on

template <size_t N>
const char* labelOf(const Code_s (&codes)[N], int code, const char* otherwise) {
    const auto found = std::ranges::find(codes, code, &Code_s::code);
    return found == std::end(codes) ? otherwise : found->label;
}

template <size_t N>
int codeOf(const Code_s (&codes)[N], std::string_view label, int otherwise) {
    const auto found = std::ranges::find(codes, label, [](const Code_s& code) { return std::string_view(code.label); });
    return found == std::end(codes) ? otherwise : found->code;
}

int materialTypeOf(std::string_view label) {
    for (int type = 1; type <= 6; ++type)
        if (label == diaMaterialTypeLabel(type)) return type;
    return 0;
}

// --- Order of the rows

enum Column_e { Category = 1, MaterialType, DesignCode, Name, Label, Quantity, Order };
constexpr std::array<int, 5> firstKeys = {Category, DesignCode, MaterialType, Order, Name};
std::array<int, 5> keys = firstKeys;
bool isDescending = false;

int columnOf(std::string_view name) {
    constexpr std::string_view columns[] = {"colPropertyCategory", "colPropertyMaterialType", "colPropertyDesignCode", "colPropertyName",
                                            "colPropertyLabel",    "colPropertyQuantityType", "colPropertyOrderNumber"};
    const auto found = std::ranges::find(columns, name);
    return found == std::end(columns) ? Category : int(found - columns) + 1;
}

int compareBy(int column, const Row_t& a, const Row_t& b) {
    const auto labels = [](const char* first, const char* second) {
        const std::string text = diaGetLabelText(first);
        return tool_strcmp_natural(text.c_str(), diaGetLabelText(second));
    };
    switch (column) {
        case MaterialType: return labels(a.materialType, b.materialType);
        case DesignCode: return labels(a.designCode, b.designCode);
        case Name: return tool_strcmp_natural(a.name, b.name);
        case Label: return tool_strcmp_natural(a.label, b.label);
        case Quantity: return labels(a.quantity, b.quantity);
        case Order: return (a.orderNumber > b.orderNumber) - (a.orderNumber < b.orderNumber);
        default: return labels(a.category, b.category);
    }
}

int compareRows(const void* first, const void* second, int, int) {
    if (!first || !second) return bool(first) - bool(second);
    const Row_t &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    int result = 0;
    for (const int key : keys)
        if (!result) result = compareBy(key, a, b);
    if (!result) result = compareBy(Name, a, b);
    return isDescending ? -result : result;
}

// --- The dialog

Row_t toRow(const mdbPropertyDefinition_t& definition) {
    Row_t row{};
    row.id = definition.id;
    tools::CopyUtf8(row.category, labelOf(categories, definition.category, "albl_User_attribute"));
    tools::CopyUtf8(row.materialType, diaMaterialTypeLabel(definition.materialType));
    tools::CopyUtf8(row.designCode, labelOf(designCodes, definition.designCode, "albl_All"));
    tools::CopyUtf8(row.name, definition.name);
    tools::CopyUtf8(row.label, definition.label);
    tools::CopyUtf8(row.quantity, labelOf(quantities, definition.quantityType, ""));
    row.orderNumber = definition.orderNumber;
    return row;
}

mdbPropertyDefinition_t toDefinition(const Row_t& row) {
    return {row.id,
            codeOf(categories, row.category, 1),
            materialTypeOf(row.materialType),
            codeOf(designCodes, row.designCode, 0),
            row.name,
            row.label,
            codeOf(quantities, row.quantity, 0),
            row.orderNumber};
}

// What was not typed anew is as it was: imported definitions may have values that the lists don't offer.
mdbPropertyDefinition_t changedBy(const Row_t& row, const mdbPropertyDefinition_t& known) {
    const Row_t before = toRow(known);
    mdbPropertyDefinition_t changed = toDefinition(row);
    const auto keep = [&](auto text, auto value) {
        if (std::string_view(row.*text) == before.*text) changed.*value = known.*value;
    };
    keep(&Row_t::category, &mdbPropertyDefinition_t::category);
    keep(&Row_t::materialType, &mdbPropertyDefinition_t::materialType);
    keep(&Row_t::designCode, &mdbPropertyDefinition_t::designCode);
    keep(&Row_t::quantity, &mdbPropertyDefinition_t::quantityType);
    return changed;
}

class diaMaterialPropertyDefinitions_ci : public diaCommonDialog_ci {
public:
    diaMaterialPropertyDefinitions_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        table = std::make_unique<diaCommonTableControl_ci>(tableName, m_FrameObject);
        keys = firstKeys;
        isDescending = false;
        Load();
    }
    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommand(const DString_c& command) override;

private:
    bool Load();
    bool Add();
    bool Delete();
    bool Update();
    bool Finish();

    std::unique_ptr<diaCommonTableControl_ci> table;
};

bool diaMaterialPropertyDefinitions_ci::OnCommand(const DString_c& command) {
    if (!diaMaterials()) return false;
    if (command == "ADD_PROPERTY_DEFINITION") return Add();
    if (command == "UPDATE_PROPERTY_DEFINITIONS") return Update();
    if (command == "DELETE_PROPERTY_DEFINITION") return Delete();
    if (command == "COMMAND_OK") return Finish();
    return command == "COMMAND_CANCEL" && diaMaterials()->RestorePropertyDefinitions();
}

bool diaMaterialPropertyDefinitions_ci::OnCommandData(const DString_c& command, void* data) {
    if (command == "FORMAT_PROPERTY_DEFINITION_CELL" && data) {
        diaFormatPropertyDefinitionCell(*static_cast<diaCellFormat_s*>(data));
        return true;
    }
    if (command != "SORT_PROPERTY_TABLE" || !data) return false;
    const int clicked = columnOf(*static_cast<const std::string*>(data));
    isDescending = clicked == keys[0] && !isDescending;
    if (clicked != keys[0]) {
        std::ranges::rotate(keys, keys.end() - 1);
        keys[0] = clicked;
    }
    return table->Sort(compareRows);
}

bool diaMaterialPropertyDefinitions_ci::Load() {
    table->Clear();
    bool isDone = true;
    if (diaMaterials())
        for (const mdbPropertyDefinition_t& definition : diaMaterials()->GetPropertyDefinitions()) {
            const Row_t row = toRow(definition);
            isDone &= table->InsertRow(row.id, 0, &row);
        }
    table->Sort(compareRows);
    return isDone;
}

bool diaMaterialPropertyDefinitions_ci::Add() {
    mdbPropertyDefinition_t definition{0, 1, 0, 0, diaGetLabelText("albl_PROPERTY_NAME"), diaGetLabelText("albl_String"), -1, 0}, known;
    const std::string base = definition.name;
    for (int i = 2; diaMaterials()->GetPropertyDefinition(definition.name, known); ++i) definition.name = base + "_" + std::to_string(i);
    if (!diaMaterials()->AddPropertyDefinition(definition)) return false;
    const Row_t row = toRow(definition);
    if (!table->InsertRow(row.id, 0, &row)) return false;
    table->DeselectAll();
    return table->SelectRow(row.id, true);
}

bool diaMaterialPropertyDefinitions_ci::Delete() {
    int row = 0, count = 0;
    Row_t selected;
    if (!table->GetSelectedRows(&row, &count, &selected) || !diaMaterials()->DeletePropertyDefinition(selected.id)) return false;
    return table->DeleteRows(selected.id, FNK_BY_KEY);
}

bool diaMaterialPropertyDefinitions_ci::Update() {
    std::vector<Row_t> rows;
    Row_t row;
    for (int position = 1; diaTableGetRowAt(tableName, position, &row); ++position) rows.push_back(row);
    const std::vector<mdbPropertyDefinition_t> known = diaMaterials()->GetPropertyDefinitions();
    for (const Row_t& one : rows) {
        const auto before = std::ranges::find(known, one.id, &mdbPropertyDefinition_t::id);
        if (before != known.end() && diaMaterials()->UpdatePropertyDefinition(changedBy(one, *before))) continue;
        msgShowInfoRaw(std::string(diaGetLabelText("albl_There_is_another_property_of_this_name")) + ": " + one.name);
        return false;  // what was typed stays
    }
    Load();
    return true;
}

bool diaMaterialPropertyDefinitions_ci::Finish() {
    if (!Update()) return false;  // what is typed counts, also without a press of Update
    diaMaterials()->CommitPropertyDefinitions();
    if (diaDialogManager_c* const manager = diaGetDialogManager()) {
        manager->SendCommand(diaMaterialEditorName, "SET_DATABASE_UPDATED");
        manager->SendCommand(diaMaterialEditorName, "SELECT_CURRENT_MATERIAL");
    }
    return true;
}

constexpr da_field_t fields[] = {DA_FIELD(Row_t, "colPropertyCategory", category),
                                 DA_FIELD(Row_t, "colPropertyMaterialType", materialType),
                                 DA_FIELD(Row_t, "colPropertyDesignCode", designCode),
                                 DA_FIELD(Row_t, "colPropertyName", name),
                                 DA_FIELD(Row_t, "colPropertyLabel", label),
                                 DA_FIELD(Row_t, "colPropertyQuantityType", quantity),
                                 DA_FIELD(Row_t, "colPropertyOrderNumber", orderNumber),
                                 {}};

}  // namespace

DA_RECORD(dia_material_property_definitions_t);
DA_DIALOG(diaMaterialPropertyDefinitions, fields);
DIA_FACTORY(diaMaterialPropertyDefinitions_ci);

const char* diaQuantityLabel(int quantity) { return labelOf(quantities, quantity, ""); }
int diaQuantityOfLabel(std::string_view label) { return codeOf(quantities, label, 0); }

void diaFormatPropertyDefinitionCell(diaCellFormat_s& cell) {
    static std::string name;
    const std::string_view column = cell.column, text = cell.value;
    const bool isLabel = text.starts_with("albl_") || text.starts_with("mlbl_");
    if (cell.callbackType == 1 && column != "colPropertyName" && isLabel) cell.result = diaGetLabelText(cell.value);
    if (cell.callbackType != 2 && cell.callbackType != 3) return;
    cell.result = cell.value;  // as it was typed
    if (column != "colPropertyName") return;
    name = text.substr(0, text.size() - text.ends_with(' '));
    cell.result = diaUpperCaseIfOption(name.data());
}
