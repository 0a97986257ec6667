#pragma once

// A table of a profile's properties: name, symbol, value and unit. The cells hold numbers in the catalog's units; the user sees and types
// his own, through the columns' format callbacks. Rows that another table shows can be hidden. Their key is the symbol.

#include <span>
#include <string>
#include <vector>

#include "dialogs/controls/table_control.h"
#include "indexa/profile_items.h"

struct dia_profile_table_t {  // a row of the kit
    char name[64], symbol[32], value[256], unit[32];
};

struct diaProfilePropertyRow_t {
    pdbProfileParameter_t property;
    std::string label;
    int position = 0;  // in the kit's table, 0 while hidden
    bool hidden = false;

    std::string ValueText() const;  // a flag is "albl_Yes" or "albl_No"
    std::string UnitText() const;
};

struct diaProfileCellRequest_t {  // how the kit asks for the text of a cell
    enum Mode_e { Show = 1, Take, Check };
    int mode;
    const char *column, *text;
    std::string result;
};

class diaProfileTableControl_ci : public diaCommonTableControl_ci {
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    bool Fill(std::span<const pdbProfileParameter_t>);
    bool Empty() { return Fill({}); }
    bool ShowRows();  // false when the kit refuses one
    bool ShowAllRows();
    bool HideRowsOf(const diaProfileTableControl_ci& other);
    bool AreAllHidden() const;
    const std::vector<diaProfilePropertyRow_t>& Rows() const { return rows; }
    std::vector<pdbProfileParameter_t> Properties() const;
    diaProfilePropertyRow_t* CurrentRow();  // whose cell the kit asks for; null: none

    bool UpdateValues(std::span<const pdbProfileValue_t>);  // by symbol
    bool RewriteRows();                                     // after a change of units
    bool FormatValue(diaProfileCellRequest_t&);             // of the cell that the kit asks for; Take makes the text the new value
    bool FormatUnit(diaProfileCellRequest_t&);

    // The prefix and the values in the places of a template: "HI" and "[h]-[s]" make HI300-10. False when a symbol has no row; then the
    // name ends there.
    bool BuildParametricName(std::string& name, const std::string& prefix, const std::string& nameTemplate) const;

protected:
    diaProfilePropertyRow_t* RowAt(int position);
    diaProfilePropertyRow_t* RowOf(const std::string& symbol);
    bool WriteRow(const diaProfilePropertyRow_t&);

    std::vector<diaProfilePropertyRow_t> rows;
};
