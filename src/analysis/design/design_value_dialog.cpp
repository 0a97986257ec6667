/*
 * Lets the user edit one design parameter or one factor of a design code and hands the result back
 * to the table it came from. Opening keeps a copy of the value in shared state, and the format and
 * OK callbacks look up its description from that copy each time they run. The description decides
 * whether a list of options or a text field is shown. OK reads that field first and then writes
 * with the owner dialog as the current one.
 */
#include "analysis/design/design_value_dialog.h"

#include <vector>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/design/design_tab.h"
#include "analysis/design/design_values.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/text.h"

namespace {

constexpr char dialogName[] = "dia_design_param_string";

// Set by vamDesignParamDialogOpen before the dialog appears, because the callbacks get no argument
// that tells which value is being edited.
vamDesignValue_s shown;

struct Description_s {
    std::string name, options;  // keys
    int kind = 0;
};
// A parameter is looked up directly by its id. A factor takes a search: the codes of the material
// class are listed, and the default factors of the one whose name equals shown.code are searched
// for the id. False when nothing matches.
bool describe(Description_s& description) {
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    if (Parameter_s parameter; shown.isParameter && library.GetParameterDescription(shown.engine, shown.code, shown.id, parameter)) {
        description = {parameter.nameKey, parameter.optionKey, parameter.kind};
        return true;
    }
    if (shown.isParameter) return false;
    const int material = library.GetMaterialClassOfCode(shown.engine, shown.code);
    Ids_t codes;
    std::vector<std::string> names;
    library.GetDesignCodes(shown.engine, material, codes, names);
    for (size_t i = 0; i < codes.size(); ++i)
        for (const DesignFactor_s& factor :
             names[i] == shown.code ? library.GetDefaultFactors(shown.engine, material, codes[i]) : DesignFactors_t())
            if (factor.id == shown.id) {
                description = {factor.text, factor.optionKey, factor.kind};
                return true;
            }
    return false;
}

// Appends the labels key_Expl0, key_Expl1 and so on, until one is empty or comes back as its own
// key, which means that it has no translation. A gap in the numbering therefore ends the text.
std::string explanationOf(const std::string& key) {
    std::string text = vamDesignName(key) + '\n';
    for (int i = 0;; ++i) {
        const std::string line = key + "_Expl" + std::to_string(i), translated = diaGetLabelText(line.c_str());
        if (translated == line || translated.empty()) return text;
        text += translated + '\n';
    }
}

const char* diaVamDesignParameterFormatCb(const char* dialog, const char* field, int type, const char* text) {
    Description_s description;
    return describe(description) ? vamFormatDesignValue(dialog, field, type, text, description.kind, description.options) : nullptr;
}

// Answers 0 when the owner's table took the value, else 1.
int diaVamDesignParameterOKPCB() {
    Description_s description;
    std::string value;
    if (shown.dialog.empty() || shown.table.empty() || !describe(description)) return 1;
    if (const diaCurrentDialogScope_c own{dialogName}; own && vamDesignOptions(description.options).empty())
        diaFieldGetString("StringValue", value);
    else if (int32_t chosen = 0; own && diaGetFieldValue("OptionValue", &chosen))
        value = std::to_string(chosen);
    // The scope on this dialog ended with the if statement above. The row belongs to a table of
    // the dialog that opened this one, so that dialog has to be current before the value is
    // written.
    const diaCurrentDialogScope_c owner{shown.dialog.c_str()};
    if (!owner) return 1;
    return shown.isParameter ? !vamDesignSetValue(shown.row, value) : !analysisSetDesignFactor(shown.table.c_str(), shown.row, value);
}

}  // namespace

DA_CALLBACK(diaVamDesignParameterFormatCb);
DA_CALLBACK(diaVamDesignParameterOKPCB);

int vamDesignParamDialogOpen(const vamDesignValue_s& value) {
    if (value.engine.empty() || value.code.empty() || value.dialog.empty() || value.table.empty()) return 1;
    shown = value;
    if (!diaShowKitDialog(dialogName, dialogName, nullptr)) return 1;
    const diaCurrentDialogScope_c scope{dialogName};
    Description_s description;
    if (!scope || !describe(description)) return 1;
    const auto options = vamDesignOptions(description.options);
    diaSetFieldAttributeFlag("OptionValue", diaFieldVisible, !options.empty());
    diaSetFieldAttributeFlag("StringValue", diaFieldVisible, options.empty());
    if (options.empty()) {
        diaFieldSetString("StringValue", value.value);
    } else {
        std::vector<const char*> labels;
        std::vector<int> values;
        for (const auto& [number, label] : options) {
            labels.push_back(label.c_str());
            values.push_back(tools::ReadInteger(number).value_or(0));
        }
        diaSetOptionMenuInts("OptionValue", labels.data(), values.data(), static_cast<int>(labels.size()));
        // The stored text is read as a number and cut to an integer: "2.0" selects option 2, and a
        // text that is no number selects 0.
        diaFieldSetInt("OptionValue", static_cast<int>(tools::ReadNumber(value.value).value_or(0)));
    }
    diaFieldSetString("Explanation", explanationOf(description.name));
    const char* const name = diaGetLabelText(description.name.c_str());
    diaSetTextLabelText(dialogName, "ParamName", name);
    diaSetFrameTitle(dialogName, name);
    return 1;
}
