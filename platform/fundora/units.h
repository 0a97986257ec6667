#pragma once

// Which unit and how many decimals the user has chosen for each kind of value.
// A quantity code names a kind of value (10 length input, 100 force …). A unit code is quantity * 100 + place in the quantity's unit list.
// Quantity -1 stands for none, below 1 has no label. Internal units: mm, mm², kg, N, N/m², degree, kelvin (see units.inc).

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace common {
struct Option_i;
}

namespace units {

struct UnitSettings_c {
    virtual ~UnitSettings_c() = default;
    virtual void OnUnitOption(const std::string& option, int value) = 0;      // QZ_UNIT_…
    virtual void OnDecimalsOption(const std::string& option, int value) = 0;  // QZ_UNITDECIMALS_…
    virtual int GetUnit(int quantity) const = 0;                              // unit code
    virtual int GetDecimals(int quantity) const = 0;
    virtual bool IsImperialInput(int quantity) const = 0;   // entered with feet, inches and fractions
    virtual bool IsImperialOutput(int quantity) const = 0;  // shown so. Decimal inches and feet are not: they have decimals
};
std::shared_ptr<UnitSettings_c> CreateSettingsInstance(common::Option_i*);  // reads all options once; afterwards only notices change it

std::string GetLabel(const UnitSettings_c&, int quantity);        // label key, "albl_Units_mm"; empty for plain numbers
double GetConversionFactor(const UnitSettings_c&, int quantity);  // internal = shown * factor; differences only for temperatures.
                                                                  // Where feet and inches are shown it is that of inches
// Precision 0: the decimals of the settings; 1: the same without zeros at the end.
std::string FormatUnitValue(const UnitSettings_c&, int quantity, int precision, double internal);
double ParseUnitValue(const UnitSettings_c&, int quantity, std::string_view shown);            // 0 when unreadable
std::string ConvertDoubleValueToString(const UnitSettings_c&, int quantity, double internal);  // never imperial fractions
double DefaultParseMetricValue(const UnitSettings_c&, std::string_view shown, int quantity);   // 0 when unreadable
std::optional<double> ParseMetricValue(const UnitSettings_c&, std::string_view shown, int quantity);

}  // namespace units
