// The design codes of an analysis model, and the tables of their factors.

#include <algorithm>

#include "analysis/attributes/model_attributes_dialog.h"
#include "base/kit/dialog_kit_helpers.h"
#include "calvix/analysis.h"
#include "dialogs/controls/table_control.h"
#include "fundora/text.h"

namespace {

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

constexpr int materials[] = {1, 2, 5};
const char* menuOf(int material) {
    return material == 1 ? "Optionmenu_SteelDesingCode" : material == 2 ? "Optionmenu_ConcreteDesignCode" : "Optionmenu_TimberDesignCode";
}

std::string nameOf(const DesignFactor_s& factor) {
    std::string name = diaGetLabelText(factor.text.c_str());
    const std::string key = factor.text + "_Desc", description = diaGetLabelText(key.c_str());
    return description.empty() || description == key || factor.text.find("albl_") != 0 ? name : name + " - " + description;
}

std::string valueOf(double value) {  // at least one decimal
    std::string text = tools::FormatText("%.10f", value);
    while (text.ends_with('0') && text[text.size() - 2] != '.') text.pop_back();
    return text;
}

const char* unitOf(int kind) {
    constexpr int length = 2, strength = 5;
    return kind == length ? "m" : kind == strength ? "N/mm²" : "";
}

}  // namespace

const char* analysisDesignTable(int material) {
    return material == 1 ? "SteelDesignTable" : material == 2 ? "ConcreteDesignTable" : "TimberDesignTable";
}

int& diaAnalysisModelAttributesBase_ci::DesignCode(int material) {
    return material == 1 ? record.SteelDesignCode : material == 2 ? record.ConcreteDesignCode : record.TimberDesignCode;
}

void diaAnalysisModelAttributesBase_ci::RefreshDesignCodes(analysis::AnalysisModel_i& model) {
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope) return;
    for (const int material : materials) {
        Ids_t codes;
        std::vector<std::string> names;
        library().GetDesignCodes(model.GetEngine(), material, codes, names);
        std::vector<const char*> labels;
        for (std::string& name : names) labels.push_back(name.erase(std::min(name.find('('), name.size())).c_str());
        codes.push_back(0), labels.push_back(" ");
        diaSetOptionMenuInts(menuOf(material), labels.data(), codes.data(), static_cast<int>(codes.size()));
        if (!std::ranges::count(codes, DesignCode(material))) DesignCode(material) = 0;
        FillDesignTable(material, DesignCode(material) ? model.GetDesignFactors(material) : DesignFactors_t());
    }
    CreateSpectrumTable();
}

bool diaAnalysisModelAttributesBase_ci::ChangeDesignCodeFactors(int material, int code) {
    const DesignFactors_t factors = library().GetDefaultFactors(record.AnalysisEngine, material, code);
    if (code && factors.empty()) return false;
    return FillDesignTable(material, factors), true;
}

void diaAnalysisModelAttributesBase_ci::FillDesignTable(int material, const DesignFactors_t& factors) {
    const char* const table = analysisDesignTable(material);
    diaTableDeleteAllRows(table);
    for (const DesignFactor_s& factor : factors) {
        analysisDesignTableRow_t row{};
        tools::CopyUtf8(row.name, nameOf(factor));
        tools::CopyUtf8(row.value, valueOf(factor.value));
        tools::CopyUtf8(row.unit, unitOf(factor.kind));
        diaTableInsertRowAt(table, factor.id, &row);
    }
}

void diaAnalysisModelAttributesBase_ci::ApplyDesignFactors(analysis::AnalysisModel_i& model) {
    const diaCurrentDialogScope_c scope{m_Name};
    if (!scope) return;
    for (const int material : materials) {
        // A new code begins with its own factors.
        DesignFactors_t factors = library().GetDefaultFactors(model.GetEngine(), material, model.GetDesignCode(material));
        for (DesignFactor_s& factor : factors) {
            analysisDesignTableRow_t row;
            if (diaTableGetRowSelector(analysisDesignTable(material), factor.id, &row))
                factor.value = tools::ReadNumber(row.value).value_or(factor.value);
        }
        model.SetDesignFactors(material, factors);
    }
}
