#pragma once

// Lengths as texts, metric or in feet, inches and fractions (1'-2"3/4), and unit factors by name. All lengths are millimetres.
// The settings are process-wide: who changes them for one text restores them.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace conversion {

// Settings ---------------------------------------------------------------------------------------------------------------------------

int get_units();  // of printed lengths: 1 metric, 4 feet and inches
void set_units(int);
bool get_use_imperial_units();  // the same setting
void set_use_imperial_units(bool);
bool get_use_imperial_units_input();  // for typed values
void set_use_imperial_units_input(bool);
int get_input_units();  // 1 or 4

bool getenv_imperial();  // the options QZ_IMPERIAL and QZ_IMPERIAL_INPUT; setting them also sets the units above
void SetEnvImperial(bool);
void SetEnvImperialInput(bool);

int get_max_fractions();  // the largest denominator, a power of two from 1 to 128
void set_max_fractions(int);
int GetMaxFractionsInModelDimension();
void SetMaxFractionsInModelDimension(int);  // 0: 16

int get_input_case();  // a typed number without marks: 0 in the input unit, 1 in inches also where only the output is imperial
void set_input_case(int);
bool get_use_only_inches();  // 14"3/4 for 1'-2"3/4
void set_use_only_inches(bool);
void SetDisplayZeroInches(bool);                 // 1'-0" for 1'
void EnableDisplayInchMarkAfterFractions(bool);  // 1'-2 3/4"
void set_no_of_input(int);                       // not 0: sprintf and sscanf treat numbers as plain ones (angles)

// Writing ----------------------------------------------------------------------------------------------------------------------------

struct ValueFormatSettings_t {  // the fields of report templates; 0 and 1
    int32_t fractional = 0, onlyInches = 0, zeroFeet = 0, noFeetSymbol = 0, noFeetSeparator = 0, zeroInch = 0, noInchSymbol = 0,
            zeroInchForFractions = 0, decimals = 0, reserved = 0;
};

// Kind 1 is a length: the imperial form in units 4, else decimals without zeros at the end. `width` pads on the left.
std::string auto_create_value_text(int kind, double mm, int decimals, int width);
std::string create_value_text(int kind, double mm, int maxFractions, bool inchMark, int unused1 = 0, int unused2 = 0);  // always imperial
std::string CreateValueTextForReport(int kind, double mm, int accuracy,
                                     const ValueFormatSettings_t&);  // accuracy: denominator, 0 the usual

// One number through a printf format; in units 4 a number format (%f, %.2f, %d) gives the imperial text instead.
std::string Format(const char* format, double);

// Feet, inches and a reduced fraction, rounded to get_max_fractions() and carried over. False for a negative length, given without its
// sign.
bool split_imperial(double mm, int& feet, int& inches, int& numerator, int& denominator);
inline bool get_imperial_units(double mm, int& feet, int& inches, int& numerator, int& denominator) {
    return split_imperial(mm, feet, inches, numerator, denominator);
}

// Reading ----------------------------------------------------------------------------------------------------------------------------

// A typed length in every written form: 1'2"  1' 2 3/4  1-2-3/4  14 3/4  14-3/4  14.75"; with metric input, too, where marks tell it.
// "20 mm" is the same everywhere.
std::optional<double> ParseLength(std::string_view);
double convert_input_length_value(std::string_view);  // 0 when unreadable
// The lengths of a list, as they were written. Blanks separate them, but for the one before a fraction: 0 2*12'-6 1/2" 4" has three.
std::vector<std::string> SplitLengthList(std::string_view list);
// Such a list; n*length repeats. 0 fine; 1 something was unreadable, and `cleaned` holds the rest.
int check_length_list_value(std::string_view list, std::string& cleaned);

// Factors to the internal unit by the name that templates write ("m2", "kg/m", "kNm"); 0 when unknown ------------------------------------

double GetLengthUnitConversionFactorByName(std::string_view unit);
double GetAngleUnitConversionFactorByName(std::string_view unit);
double GetAreaUnitConversionFactorByName(std::string_view unit);
double GetAreaPerLengthUnitConversionFactorByName(std::string_view unit);
double GetVolumeUnitConversionFactorByName(std::string_view unit);
double GetMassUnitConversionFactorByName(std::string_view unit);
double GetMassPerLengthUnitConversionFactorByName(std::string_view unit);
double GetMassPerLength3UnitConversionFactorByName(std::string_view unit);
double GetLength2UnitConversionFactorByName(std::string_view unit);
double GetLength4UnitConversionFactorByName(std::string_view unit);
double GetLength6UnitConversionFactorByName(std::string_view unit);
double GetForceUnitConversionFactorByName(std::string_view unit);
double GetForcePerLengthUnitConversionFactorByName(std::string_view unit);
double GetForceLengthUnitConversionFactorByName(std::string_view unit);
double GetForceLengthPerLengthUnitConversionFactorByName(std::string_view unit);
double GetForcePerLengthUnitConversionFactor2ByName(std::string_view unit);   // N/m²
double GetForcePerLength2UnitConversionFactor2ByName(std::string_view unit);  // stress
double GetOldForceUnitConversionFactor(std::string_view unit);                // "kg", "T", "kN" … to newton

}  // namespace conversion
