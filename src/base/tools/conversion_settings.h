/*
 * Reads four settings when constructed and writes them back when destroyed, so they are restored
 * on every way out of the scope, exceptions included.
 */
#pragma once

#include "fundora/conversion.h"

// Keeps the process-wide settings of length texts for a scope that changes them.
class ConversionSettings_c {
public:
    ConversionSettings_c() = default;
    // A copy would write the same old values back a second time, at its own end.
    ConversionSettings_c(const ConversionSettings_c&) = delete;
    ConversionSettings_c& operator=(const ConversionSettings_c&) = delete;
    ~ConversionSettings_c() {
        conversion::set_max_fractions(fractions);
        conversion::set_input_case(inputCase);
        conversion::set_units(units);
        conversion::set_use_only_inches(onlyInches);
    }

private:
    int units = conversion::get_units(), fractions = conversion::get_max_fractions(), inputCase = conversion::get_input_case();
    bool onlyInches = conversion::get_use_only_inches();
};
