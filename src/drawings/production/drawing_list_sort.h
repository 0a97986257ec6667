#pragma once

// The order of drawing lists: by two columns that the user has chosen with a click on their headers, then by mark and identifier.

#include <string>

#include "drawings/production/drawing_list.h"

// Columns by number, as the registry and saved searches tell them.
enum gr_drawing_column_e {
    GR_COLUMN_ALL = -1,  // only in searches
    GR_COLUMN_ISSUE = 1,
    GR_COLUMN_LOCK,
    GR_COLUMN_FREEZE,
    GR_COLUMN_PREVIEW,
    GR_COLUMN_MASTER,
    GR_COLUMN_UP_TO_DATE,
    GR_COLUMN_CHANGES,
    GR_COLUMN_CREATED,
    GR_COLUMN_MODIFIED,
    GR_COLUMN_REVISION,
    GR_COLUMN_SIZE,
    GR_COLUMN_TYPE,
    GR_COLUMN_MARK,
    GR_COLUMN_NAME,
    GR_COLUMN_LOCKED_BY,
    GR_COLUMN_TITLE_1,
    GR_COLUMN_UDA_1 = GR_COLUMN_TITLE_1 + 3,
    GR_COLUMN_LAST = GR_COLUMN_UDA_1 + 19
};
std::string gr_drawing_column_field(int column);          // "issue" … "uda_20"
int gr_drawing_column_of_field(const std::string& name);  // 0 unknown
// The text that a column sorts and searches by: of pictures the name. Null for an unknown column.
const char* gr_drawing_column_text(const gr_drawing_list_table_t& row, int column);

struct gr_drawing_sort_t {
    int column = GR_COLUMN_MARK, direction = 1;  // 1 ascending, -1 descending
    int secondaryColumn = GR_COLUMN_NAME, secondaryDirection = 1;
};
const gr_drawing_sort_t& gr_drawing_list_sort_settings();
void gr_drawing_list_read_sort_settings();        // from the registry
int gr_drawing_list_sort_by_header(int clicked);  // and writes them there. The column that is no longer one of the two, 0 none
void gr_drawing_list_sort(gr_drawing_list_t&);
int gr_compare_drawing_rows(const gr_drawing_list_table_t& a, const gr_drawing_list_table_t& b, const gr_drawing_sort_t&);
