#include "analysis/manager/result_units.h"

#include "base/tools/unit_settings.h"
#include "fundora/text.h"

double analysisResultFactor(analysisResultUnit_e unit) {
    const double chosen = units::GetConversionFactor(untGetUnitSettings(), unit);
    return unit == ANALYSIS_MOMENT ? chosen * 1e3 : unit == ANALYSIS_STRESS ? chosen / 1e6 : chosen;  // the settings count in Nm and N/m²
}

std::string analysisResultText(analysisResultUnit_e unit, double ofLibrary, int decimals) {
    return tools::FormatText("%.*f ", decimals, ofLibrary / analysisResultFactor(unit)) + untGetUnitLabel(unit);
}
