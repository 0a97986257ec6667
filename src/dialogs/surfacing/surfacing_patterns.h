#pragma once

// How tiles lie on a surface. The patterns stand in surfacing_patterns.dat of the settings' folders; the model keeps the values that its
// user has given them, and each treatment has its own.

#include <string>
#include <vector>

#include "dialogs/controls/table_control.h"

struct diaPatternProperty_s {
    std::string key, symbol;
    std::string name, kind;  // label keys; kinds are "albl_Length", "albl_Angle" and "albl_Color"
    double value = 0;        // a colour: red × 65536 + green × 256 + blue
};

struct diaSurfacingPattern_s {
    std::string name;
    std::vector<diaPatternProperty_s> properties;
};

struct dia_surfacing_pattern_t {  // a row of the table
    char PropertyColumn[128], SymbolColumn[128], ValueColumn[128], UnitColumn[128];
};

std::vector<diaSurfacingPattern_s> diaGetSurfacingPatterns();
diaSurfacingPattern_s diaFindSurfacingPattern(const std::string& name);  // without a name when there is none
bool diaStoreSurfacingPattern(const diaSurfacingPattern_s&);             // in the model; the caller completes the change

// As it stands in a treatment: its name, and the values. What an unknown pattern had is kept.
std::string diaSurfacingPatternText(const diaSurfacingPattern_s&);
diaSurfacingPattern_s diaReadSurfacingPattern(const std::string& text);

class diaSurfacingPatternTable_ci : public diaCommonTableControl_ci {
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    void Show(diaSurfacingPattern_s);
    bool Accept(int position);           // what was typed there, as the table shows it then; false: not readable, the old value is back
    diaSurfacingPattern_s Read() const;  // with the values of the rows
    const diaSurfacingPattern_s& Pattern() const { return pattern; }

private:
    dia_surfacing_pattern_t rowOf(const diaPatternProperty_s&) const;

    diaSurfacingPattern_s pattern;
};

// Files of patterns, ".srfp", beside the attribute files of the dialog.
bool diaSaveSurfacingPattern(const std::string& path, const diaSurfacingPattern_s&);
bool diaLoadSurfacingPattern(const std::string& path, diaSurfacingPattern_s&);  // false, unchanged: it is of another version or pattern
