// The design codes of an analysis model, and the tables of their factors.

#include <algorithm>
#include <optional>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/design/design_value_dialog.h"
#include "analysis/design/design_values.h"
#include "analysis/dialogs/column_options.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "calvix/analysis.h"
#include "dialogs/controls/column_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/text.h"

namespace {

using Row_t = dia_designcode_table_t;

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// The numbers of steel, concrete and timber. The helpers below treat whatever is neither 1 nor 2
// as timber, so a 0 from materialOf has to be caught before they are called.
constexpr int materials[] = {1, 2, 5};
const char* menuOf(int material) {
    return material == 1 ? "Optionmenu_SteelDesingCode" : material == 2 ? "Optionmenu_ConcreteDesignCode" : "Optionmenu_TimberDesignCode";
}

const char* valueColumnOf(int material) {
    return material == 1 ? "SteelFactorValueColumn" : material == 2 ? "ConcreteFactorValueColumn" : "TimberFactorValueColumn";
}

std::string valueOf(double value) {  // at least one decimal
    // Ten decimals are written and trailing zeros dropped, but the one right after the point
    // stays: 1.25 gives "1.25" and 2 gives "2.0".
    std::string text = tools::FormatText("%.10f", value);
    while (text.ends_with('0') && text[text.size() - 2] != '.') text.pop_back();
    return text;
}

// --- The factor in a row of the current dialog's tables

int chosenPosition = 0;  // of the row that was selected last, in any of them

// Goes by the start of the name, so "SteelDesignTable" and "SteelFactorValueColumn" both give 1.
// Other names give 0, which the callbacks take as a reason to do nothing.
int materialOf(std::string_view name) {  // of a table or of its column
    return name.starts_with("Steel") ? 1 : name.starts_with("Concrete") ? 2 : name.starts_with("Timber") ? 5 : 0;
}
// Reads the menu of the current dialog, not the model, so that a choice not yet applied already
// counts.
std::string engine() {
    std::string name;
    return diaFieldGetString("optMenuADEngine", name) ? name : std::string();
}
// 0 stands for no code, as in the blank entry of the menu, and also for a field that can't be
// read.
int codeOf(int material) {
    int32_t code = 0;
    return diaGetFieldValue(menuOf(material), &code) ? code : 0;
}
// Looks the factor up among the defaults of the engine and code now chosen in the dialog. It
// serves for the kind and the option key; its value is the default, not what the table shows. A
// copy is returned because the list ends with this function.
std::optional<DesignFactor_s> factorOf(int material, int id) {
    const DesignFactors_t factors = library().GetDefaultFactors(engine(), material, codeOf(material));
    const auto found = std::ranges::find(factors, id, &DesignFactor_s::id);
    return found == factors.end() ? std::nullopt : std::optional(*found);
}
// Also remembers the row's position for diaDesignCodeValueFormatCb. Without a selection the
// remembered position stays as it was.
bool selectedRow(const char* table, int& id, Row_t& row) {
    int position = 1;
    if (!(diaTableGetSelectedRows(table, &id, &position, &row) > 0)) return false;
    chosenPosition = position;
    return true;
}

// The options of the value column depend on the factor, so they are set anew for the row that was
// selected.
int diaDesignCodeTableCb(const char* dialog, const char* table) {
    // The scope has to come first: the engine, the code and the table rows are all read from the
    // current dialog.
    const diaCurrentDialogScope_c scope{dialog};
    const int material = materialOf(table ? table : "");
    int id = 0;
    Row_t row;
    if (!scope || !material || !selectedRow(table, id, row)) return 0;
    const std::optional<DesignFactor_s> factor = factorOf(material, id);
    adSetColumnOptions(dialog, table, valueColumnOf(material), vamDesignOptions(factor ? factor->optionKey : ""));
    return 0;
}

// Opens the value dialog with the text that the row shows now. A row whose id is unknown to the
// chosen code opens nothing.
int diaDesignCodeTableActivateCb(const char* dialog, const char* table) {
    const diaCurrentDialogScope_c scope{dialog};
    const int material = materialOf(table ? table : "");
    int id = 0;
    Row_t row;
    if (scope && material && selectedRow(table, id, row) && factorOf(material, id))
        vamDesignParamDialogOpen(
            {id, engine(), library().GetDesignCodeName(engine(), material, codeOf(material)), false, id, row.value, dialog, table});
    return 0;
}

// A null result means that there is no formatted text, as for a column of no material, an
// unreadable row or an unknown factor.
const char* diaDesignCodeValueFormatCb(const char* dialog, const char* column, int type, const char* text) {
    const int material = materialOf(column ? column : "");
    if (!material) return nullptr;
    const char* const table = analysisDesignTable(material);
    const int formatted = diaGetTableCurrentFormatRow(dialog, table);
    // While the table is formatting a row, that row counts; otherwise it is the one selected last.
    // If row 3 is being formatted and row 5 was selected, position is 3.
    int id = 0, position = formatted > 0 ? formatted : chosenPosition;
    Row_t row;
    if (!kit_dad_tablegetrow(table, &id, &position, &row)) return nullptr;
    const std::optional<DesignFactor_s> factor = factorOf(material, id);
    return factor ? vamFormatDesignValue(dialog, column, type, text, factor->kind, factor->optionKey) : nullptr;
}

}  // namespace

DA_CALLBACK(diaDesignCodeTableCb);
DA_CALLBACK(diaDesignCodeTableActivateCb);
DA_CALLBACK(diaDesignCodeValueFormatCb);

const char* analysisDesignTable(int material) {
    return material == 1 ? "SteelDesignTable" : material == 2 ? "ConcreteDesignTable" : "TimberDesignTable";
}

// Gives a reference into the record, so that RefreshDesignCodes can reset the code through it.
int& diaAnalysisModelAttributesBase_ci::DesignCode(int material) {
    return material == 1 ? record.SteelDesignCode : material == 2 ? record.ConcreteDesignCode : record.TimberDesignCode;
}

// Rebuilds the three menus and factor tables for the model's engine.
void diaAnalysisModelAttributesBase_ci::RefreshDesignCodes(analysis::AnalysisModel_i& model) {
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope) return;
    for (const int material : materials) {
        Ids_t codes;
        std::vector<std::string> names;
        library().GetDesignCodes(model.GetEngine(), material, codes, names);
        std::vector<const char*> labels;
        // Cuts the label at the first bracket; a name without one stays whole. The labels point
        // into names, so names has to live, unchanged, until the menu is filled.
        for (std::string& name : names) labels.push_back(name.erase(std::min(name.find('('), name.size())).c_str());
        // The blank entry with code 0 lets the user choose no code. It also means that 0 is found
        // by the check below.
        codes.push_back(0);
        labels.push_back(" ");
        diaSetOptionMenuInts(menuOf(material), labels.data(), codes.data(), static_cast<int>(codes.size()));
        // A code that this engine doesn't offer falls back to 0, and its table is then left empty.
        if (!std::ranges::count(codes, DesignCode(material))) DesignCode(material) = 0;
        FillDesignTable(material, DesignCode(material) ? model.GetDesignFactors(material) : DesignFactors_t());
    }
    CreateSpectrumTable();
}

// Replaces the whole table by the defaults of the new code, so values typed for the old one are
// dropped.
bool diaAnalysisModelAttributesBase_ci::ChangeDesignCodeFactors(int material, int code) {
    FillDesignTable(material, library().GetDefaultFactors(record.AnalysisEngine, material, code));  // some codes have none
    return true;
}

// Each row gets the factor's id as its key. The lookups in ApplyDesignFactors and
// analysisSetDesignFactor rely on that.
void diaAnalysisModelAttributesBase_ci::FillDesignTable(int material, const DesignFactors_t& factors) {
    const char* const table = analysisDesignTable(material);
    diaTableDeleteAllRows(table);
    for (const DesignFactor_s& factor : factors) {
        Row_t row{};
        tools::CopyUtf8(row.name, vamDesignName(factor.text));
        tools::CopyUtf8(row.value, valueOf(factor.value));
        tools::CopyUtf8(row.unit, vamDesignUnit(factor.kind));
        diaTableInsertRowAt(table, factor.id, &row);
    }
}

// The model needs its new engine and codes before this is called, since they decide which factors
// are looked for in the tables.
void diaAnalysisModelAttributesBase_ci::ApplyDesignFactors(analysis::AnalysisModel_i& model) {
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope) return;
    for (const int material : materials) {
        // A new code begins with its own factors.
        DesignFactors_t factors = library().GetDefaultFactors(model.GetEngine(), material, model.GetDesignCode(material));
        for (DesignFactor_s& factor : factors) {
            Row_t row;
            // A factor without a row keeps its default, and so does one whose cell isn't a number:
            // with a default of 1.1, "1.25" gives 1.25 and "abc" leaves 1.1. Rows with ids foreign
            // to the code are ignored.
            if (diaTableGetRowSelector(analysisDesignTable(material), factor.id, &row))
                factor.value = tools::ReadNumber(row.value).value_or(factor.value);
        }
        model.SetDesignFactors(material, factors);
    }
}

bool analysisSetDesignFactor(const char* table, int factor, const std::string& value) {
    constexpr size_t longest = 31;
    Row_t row;
    // The row is read first so that its name and unit survive when it is written back with the new
    // value.
    if (!diaTableGetRowSelector(table, factor, &row)) return false;
    tools::CopyUtf8(row.value, value.substr(0, longest));
    return diaTableSetRow(table, factor, FNK_BY_KEY, &row);
}
