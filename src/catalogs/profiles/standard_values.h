#pragma once

// Standard sizes: the combinations of dimensions in which a family of profiles is rolled. Its table offers, for each dimension, only values
// that fit those above it.

#include <map>
#include <span>
#include <string>
#include <vector>

#include "catalogs/profiles/property_table.h"

class diaStandardValueSet_t {
public:
    struct Column_s {
        std::string symbol, unit;    // "mm", "in" or another
        std::vector<double> values;  // the i-th ones of all columns are one standard size
        double chosen = 0;
    };

    // Values of a column, each once. Constrained: only of sizes whose columns before it have the chosen values.
    std::vector<double> GetValues(const std::string& symbol, bool constrained) const;
    Column_s* Find(const std::string& symbol);
    const Column_s* Find(const std::string& symbol) const { return const_cast<diaStandardValueSet_t*>(this)->Find(symbol); }

    void KeepSquares();  // only the sizes that are as wide as high

    std::string name;
    std::vector<Column_s> columns;
};

std::vector<diaStandardValueSet_t> diaReadStandardValueSets(std::istream&);
bool diaLoadStandardValueSets();  // industry_standard_profiles.inp of the attribute folders. False: none

class diaStandardProfileTableControl_ci : public diaProfileTableControl_ci {
public:
    using diaProfileTableControl_ci::diaProfileTableControl_ci;

    bool ShowStandardValues(const std::string& family, std::span<const pdbProfileParameter_t>);  // without such a family it is empty
    bool FillValueMenu(const DString_c& dialog);                                                 // of the selected row
    bool EditValue();                    // takes the edited cell, and snaps those below
    bool SnapValues(int firstPosition);  // to the nearest standard values; true when one has changed

private:
    diaStandardValueSet_t set;
};
