/*
 * Converts the analysis library's values into the user's units by one factor per unit, and writes
 * lengths and positions as text.
 */
#include "analysis/manager/result_units.h"

#include <cmath>

#include "base/tools/unit_settings.h"
#include "fundora/text.h"

double analysisResultFactor(analysisResultUnit_e unit) {
    const double chosen = units::GetConversionFactor(untGetUnitSettings(), unit);
    // If the shown unit is 1000 Nm, the factor is 1e6, for the library counts moments in Nmm.
    return unit == ANALYSIS_MOMENT ? chosen * 1e3 : unit == ANALYSIS_STRESS ? chosen / 1e6 : chosen;  // the settings count in Nm and N/m²
}

std::string analysisResultText(analysisResultUnit_e unit, double ofLibrary, int decimals) {
    return tools::FormatText("%.*f ", decimals, ofLibrary / analysisResultFactor(unit)) + untGetUnitLabel(unit);
}

std::string analysisLengthText(double mm, bool withUnit) {
    constexpr int length = 11;
    if (std::abs(mm) < 0.5) mm = 0;  // else a minus may stand before it
    const units::UnitSettings_c& settings = untGetUnitSettings();
    if (settings.IsImperialOutput(length)) return untFormatUnitValue(length, mm, 1);
    // Whole millimetres come first, then three decimals of the shown unit: 8900.4 mm at 1000 mm
    // per unit gives 8.9.
    const double shown = std::round(mm) / units::GetConversionFactor(settings, length);
    return tools::ShortestNumber(std::round(shown * 1000) / 1000) + (withUnit ? ' ' + untGetUnitLabel(length) : "");
}

std::string analysisPositionText(const Vector_c& at) {
    return analysisLengthText(at.x) + ", " + analysisLengthText(at.y) + ", " + analysisLengthText(at.z);
}
