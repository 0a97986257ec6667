#pragma once

// Tables whose rows are rules in an order, which the user changes by buttons: btnMoveUp, btnMoveDown, btnRemoveRule, btnEditRule. All work
// on the current dialog. A row is the record that the table's STRUCT names.

#include <vector>

#include "dialogs/controls/table_control.h"

template <class Row>
struct grSelectedRule_s {
    int key = 0, position = 0;  // key 0: none is selected
    Row row{};
};
template <class Row>
grSelectedRule_s<Row> grat_selected_rule(const char* table) {
    grSelectedRule_s<Row> found{FNK_ALL, 1, {}};
    return diaTableGetSelectedRows(table, &found.key, &found.position, &found.row) ? found : grSelectedRule_s<Row>();
}

template <class Row>
std::vector<Row> grat_ordered_table_read_rows(const char* table) {
    std::vector<Row> rows;
    for (Row row{}; diaTableGetRowAt(table, int(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

void grat_table_update_rule_buttons(int selected, int count);  // position of the selected row, 0 none, among so many
template <class Row>
void grat_table_update_rule_buttons(const char* table) {
    grat_table_update_rule_buttons(grat_selected_rule<Row>(table).position, int(grat_ordered_table_read_rows<Row>(table).size()));
}

template <class Row>
bool grat_table_move_selected_row(const char* table, int by) {  // -1 up, 1 down. False: it can't go there
    const grSelectedRule_s<Row> moved = grat_selected_rule<Row>(table);
    const int count = int(grat_ordered_table_read_rows<Row>(table).size()), to = moved.position + by;
    if (!moved.key || to < 1 || to > count) return false;
    diaTableDeleteRow(table, moved.key);
    diaTableInsertRow(table, moved.key, to == count ? 0 : to, &moved.row);
    diaTableSelectRow(table, 0, to, 0, true);
    grat_table_update_rule_buttons(to, count);
    return true;
}
