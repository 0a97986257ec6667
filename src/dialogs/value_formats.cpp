// Fields that show and read their values in the user's units: the format callbacks of dialog definitions, one for each quantity.

#include <string>

#include "base/tools/unit_formatters.h"
#include "commands/callback.h"

namespace {

template <int quantity>
const void* common(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyCommonFormatter(dialog, field, type, value, typeName, quantity);
}

const void* length(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untCreateLengthFormatter(dialog, field, type, value, typeName, 10, false);
}

const void* positiveLength(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    static std::string typed;  // the kit reads the answer after the call
    if (type == 3 && value) {
        typed = static_cast<const char*>(value);
        if (typed.starts_with('-')) typed.erase(0, 1);
        value = typed.c_str();
    }
    return length(dialog, field, type, value, typeName);
}

const void* lengthList(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyListFormatter(dialog, field, type, value, typeName, 10);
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

}  // namespace

DA_CALLBACK_AS(dia_format_angle_callback, common<5>);
DA_CALLBACK_AS(diaInputAngleFormatCB, common<5>);
DA_CALLBACK_AS(diaInputForceFormatCB, common<100>);
DA_CALLBACK_AS(dia_format_weight_callback, common<102>);
DA_CALLBACK_AS(diaInputDistribLoadFormatCB, common<110>);
DA_CALLBACK_AS(diaInputSpringConstantFormatCB, common<112>);
DA_CALLBACK_AS(diaInputSurfaceLoadFormatCB, common<120>);
DA_CALLBACK_AS(diaInputModulusFormatCB, common<124>);
DA_CALLBACK_AS(diaInputDensityFormatCB, common<131>);
DA_CALLBACK_AS(diaInputMomentFormatCB, common<200>);
DA_CALLBACK_AS(diaInputDistribMomentFormatCB, common<205>);
DA_CALLBACK_AS(diaInputFactorFormatCB, common<400>);
DA_CALLBACK_AS(dia_format_length_callback, length);
DA_CALLBACK_AS(diaInputLengthFormatCB, length);
DA_CALLBACK_AS(diaInputLengthFormatPositiveValueCB, positiveLength);
DA_CALLBACK_AS(dia_format_length_list_callback, lengthList);
DA_CALLBACK_AS(diaFormatGridLengthListCB, lengthList);
DA_CALLBACK_AS(diaInputTemperatureFormatCB, temperature);
DA_CALLBACK_AS(diaInputTemperatureDifferenceFCB, temperatureDifference);
DA_CALLBACK_AS(diaInputThermalDilCoefFormatCB, perTemperature);
DA_CALLBACK_AS(diaInputDateFormatCB, untApplyInputDateFormatter);
