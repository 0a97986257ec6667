#pragma once

// The table of the representation dialog, with the menus of its columns. That dialog must be the kit's current one.
// The menu of colours grows by an entry for each custom colour, each attribute and each set of limits that a row gets.

#include <map>
#include <optional>
#include <string>

#include "dialogs/controls/table_control.h"
#include "groups/representation/representation_rows.h"

class diaRepresentationTableControl_ci : public diaCommonTableControl_ci {
public:
    using Row = dia_object_representation_table_t;
    static constexpr const char *groupColumn = "ObjectGroupColumn", *colorColumn = "ColorColumn";

    explicit diaRepresentationTableControl_ci(int frame);  // with the applied rows

    diaRepresentationRows_t GetRows() const;
    void Fill(diaRepresentationRows_t);
    std::optional<Row> GetSelected() const;  // the first

    bool AddRow();  // a copy of the selected one before it, else the default row at the end
    bool DeleteSelected();
    bool MoveSelected(int step);  // -1 up, 1 down

    // These are for the selected row.
    bool SetGroup(const std::string&);  // false unless the menu has it
    bool SetColour(int code);
    bool TakeChosenColour();  // the user has chosen an entry of the menu, which may have to ask him more
    bool AddAttributeEntry(const std::string& name, const std::string& label);
    bool AddAnalysisEntry(const double (&limits)[4]);

    void ListGroups();
    void ReloadCustomColors();

private:
    struct Entry_s {
        std::string name;
        Row meaning;
    };

    bool Write(const Row& row) { return SetRowAllColumns(row.rowId, &row); }
    void OfferGroup(const std::string&);
    bool OfferColour(const std::string& label, int code, const std::string& name, const char* bitmap = "");
    void OfferSwatch(int code);
    void OfferAttribute(Row&);  // these two give the row the code of the new entry
    void OfferLimits(Row&);
    void OfferEntry(Row&, const std::string& name, const std::string& label, int code);

    std::map<int, Entry_s> entries;  // of attributes and limits, by code
    int lastRowId = 0;
};
