#pragma once

// The table of the phase manager. The key of a row is the identifier of its phase.

#include <span>
#include <string>
#include <vector>

#include "corpa/model/lists.h"
#include "dialogs/controls/table_control.h"

constexpr int diaPhaseAttributeColumns = 50;

struct dia_phase_manager_table_t {
    int32_t id;
    char mark[2];  // "@" at the current phase
    int32_t number;
    char name[64];
    char attributes[diaPhaseAttributeColumns][64];  // quantities in the model's units
};

struct diaPhaseAttribute_s {
    model::AttributeField_s stored;  // as the model library reads and writes it
    std::string label;
    int unitKind;  // as it is shown and compared
};

std::vector<diaPhaseAttribute_s> diaGetPhaseAttributeFields();  // of the attributes that the user has defined for phases

class diaPhaseTableControl_ci : public diaCommonTableControl_ci {
public:
    using Row_t = dia_phase_manager_table_t;
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    std::vector<model::AttributeField_s> ReadAttributeDefinitions();  // and makes columns of them
    void Insert(std::span<const model::Phase_s>, int currentNumber);  // and sorts
    void SortBy(const std::string& column);                           // a click on its title

    int AttributeIndex(const std::string& column) const;  // -1: it shows none
    const diaPhaseAttribute_s& Attribute(int index) const { return attributes[index]; }

    bool ReadCurrentRow(Row_t&) const;
    std::vector<Row_t> SelectedRows() const;
    void SelectNumbers(std::span<const int> numbers);  // and no others

private:
    std::vector<diaPhaseAttribute_s> attributes;
};
