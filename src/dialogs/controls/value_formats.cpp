#include "dialogs/controls/value_formats.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "components/editor/component_names.h"
#include "dialogs/controls/text_field_formatters.h"
#include "fundora/log.h"
#include "view/selection/filter_values.h"

namespace {

const void* positiveLength(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    static std::string typed;  // the kit reads the answer after the call
    if (type == 3 && value) {
        typed = static_cast<const char*>(value);
        if (typed.starts_with('-')) typed.erase(0, 1);
        typed.resize(std::min<size_t>(typed.size(), 255));
        value = typed.c_str();
    }
    return diaFormatLength<10>(dialog, field, type, value, typeName);
}

const void* temperature(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyTemperatureFormatter(dialog, field, type, value, typeName, 300);
}

const void* temperatureDifference(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyTemperatureDifferenceFormatter(dialog, field, type, value, typeName, 300);
}

const void* perTemperature(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyPerTemperatureFormatter(dialog, field, type, value, typeName, 310);
}

const void* illegal(int type) {
    logPrintf(1, "Illegal callback type: %d\n", type);
    return nullptr;
}

// A new distance in the dialogs that copy and move switches its direction on.
void enableDirection(const std::string& dialog, const std::string& field, double distance) {
    static std::map<std::string, double> known;  // in hundredths
    if ((dialog != "Copy" && dialog != "Move") || (field != "dx" && field != "dy" && field != "dz")) return;
    const std::string enable = (dialog == "Copy" ? "copy_" : "move_") + field.substr(1) + "_direction_enable";
    int32_t isOn = 0;
    if (kit_dad_getfieldvalue(enable.c_str(), &isOn)) return;
    double& before = known[enable];
    const double now = std::round(distance * 100);
    if (!isOn && now != before) {
        isOn = 1;
        kit_dad_setfieldvalue(enable.c_str(), &isOn);
    }
    before = now;
}

}  // namespace

const void* dia_format_length_text_callback(const char* dialog, const char* field, int type, const char* value, const char* typeName) {
    static std::string shown;
    if (!value) return nullptr;
    if (type < 1 || type > 3) return illegal(type);
    const auto format = [&](int way, const char* text) {
        return static_cast<const char*>(untApplyLengthTextFormatter(dialog, field, way, text, typeName));
    };
    const bool isFormula = *value == '=';  // it stays as it is, and is a new distance whenever it is typed
    const char* const answer = isFormula ? value : format(type, value);
    if (!answer) return nullptr;
    shown = answer;
    if (!dialog || !field) return shown.c_str();
    if (isFormula) {
        if (type == 3) enableDirection(dialog, field, std::nan(""));
    } else if (const char* const millimetres = type == 1 ? value : type == 2 ? shown.c_str() : format(2, shown.c_str())) {
        enableDirection(dialog, field, tool_atof(millimetres));
    }
    return shown.c_str();
}

DA_CALLBACK(dia_format_length_text_callback);

const void* diaInputStringValueFormatCB(const char*, const char*, int type, const char* value) {  // label keys, shown as their texts
    static std::string shown;
    if (type == 3) return value;
    if (type != 1) return illegal(type);
    std::vector<std::string> keys;
    sel_split_filter_values(value ? value : "", keys, true);
    shown.clear();
    for (const std::string& key : keys) shown += (shown.empty() ? "" : " ") + std::string(diaGetLabelText(key.c_str()));
    return shown.c_str();
}

DA_CALLBACK(diaInputStringValueFormatCB);

const void* diaLimitIntegerCB(const char*, const char*, int type, int32_t* value) {
    if (type == 3) return value;
    if (type < 1 || type > 5) return illegal(type);
    if (type == 1 && value) *value = std::clamp(*value, 0, 10);
    return nullptr;
}

DA_CALLBACK(diaLimitIntegerCB);

const void* dia_format_custom_object_text_callback(const char* dialog, const char* field, int type, const char* text, const char* kind) {
    if (!dialog || !field || !text || !kind || std::string_view(kind) != "StringField") return nullptr;
    if (type < 1 || type > 3) return illegal(type);
    if (type == 3) diaCustomObjectNameChanged(dialog, text);
    return type == 1 && !*text ? nullptr : text;
}

DA_CALLBACK(dia_format_custom_object_text_callback);

const void* diaFormatVariableTableVariableNameCB(const char* dialog, const char* field, int type, const char* text, const char* typeName) {
    return field && text ? untVariableTableVariableNameFormatter_c(dialog, field, text, typeName).Format(type) : nullptr;
}

DA_CALLBACK(diaFormatVariableTableVariableNameCB);

int diaLengthUnitChancedCB(const char*, const char* field) {  // feet and inches have fractions, no decimals
    const auto parts = StdStringSplit(field ? field : "", '_', true);
    int32_t unit = 0;
    if (parts.size() < 2 || kit_dad_getfieldvalue(field, &unit)) return 0;
    const int32_t hasDecimals = unit % 100 != 5 && unit % 100 != 6;
    kit_dad_setfieldattribute(("Decimals_" + parts[1]).c_str(), 0, &hasDecimals);
    return 0;
}

DA_CALLBACK(diaLengthUnitChancedCB);

DA_CALLBACK_AS(dia_format_angle_callback, diaFormatQuantity<5>);
DA_CALLBACK_AS(diaInputAngleFormatCB, diaFormatQuantity<5>);
DA_CALLBACK_AS(diaInputForceFormatCB, diaFormatQuantity<100>);
DA_CALLBACK_AS(dia_format_weight_callback, diaFormatQuantity<102>);
DA_CALLBACK_AS(diaInputDistribLoadFormatCB, diaFormatQuantity<110>);
DA_CALLBACK_AS(diaInputSpringConstantFormatCB, diaFormatQuantity<112>);
DA_CALLBACK_AS(diaInputSurfaceLoadFormatCB, diaFormatQuantity<120>);
DA_CALLBACK_AS(diaInputModulusFormatCB, diaFormatQuantity<124>);
DA_CALLBACK_AS(diaInputDensityFormatCB, diaFormatQuantity<131>);
DA_CALLBACK_AS(diaInputMomentFormatCB, diaFormatQuantity<200>);
DA_CALLBACK_AS(diaInputDistribMomentFormatCB, diaFormatQuantity<205>);
DA_CALLBACK_AS(diaInputFactorFormatCB, diaFormatQuantity<400>);
DA_CALLBACK_AS(dia_format_length_callback, diaFormatLength<10>);
DA_CALLBACK_AS(diaInputLengthFormatCB, diaFormatLength<10>);
DA_CALLBACK_AS(diaInputLengthFormatPositiveValueCB, positiveLength);
DA_CALLBACK_AS(dia_format_length_list_callback, diaFormatList<10>);
DA_CALLBACK_AS(diaFormatGridLengthListCB, diaFormatList<10>);
DA_CALLBACK_AS(diaInputTemperatureFormatCB, temperature);
DA_CALLBACK_AS(diaInputTemperatureDifferenceFCB, temperatureDifference);
DA_CALLBACK_AS(diaInputThermalDilCoefFormatCB, perTemperature);
DA_CALLBACK_AS(diaInputDateFormatCB, untApplyInputDateFormatter);
