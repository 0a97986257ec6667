#pragma once

// Drawing layouts: sizes of paper, and the tables that stand on them. The application copies these structs by value.

enum gr_layout_type_e { GR_LAYOUT_SIZE = 261, GR_LAYOUT_SHEET = 262, GR_LAYOUT_TABLE = 263 };

struct gr_layout_size_t {
    int object_type = GR_LAYOUT_SIZE, identifier = 0;
    int state = 0;  // of the caller: 0 new, 1 deleted, 2 stored, 3 modified
    char name[64] = "";
    int kind = 1;        // 1 fixed, 2 calculated; the latter is always named "calculated"
    int sheets[4] = {};  // sheets of tables on it
    double width = 0, height = 0;
    double step_x = 0, step_y = 0, max_x = 0, max_y = 0;  // of a calculated size
};

struct gr_layout_sheet_t {  // a set of tables
    int object_type = GR_LAYOUT_SHEET, identifier = 0, state = 0;
    char name[64] = "";
    char table_set[64] = "";
    double margin_x = 0, margin_y = 0;  // between the frame and what stands on the paper
    double space_x = 0, space_y = 0;    // between views
};

struct gr_layout_table_t {
    int object_type = GR_LAYOUT_TABLE, identifier = 0, state = 0;
    char name[256] = "";
    int sheet = 0;
    int reference = 0;  // table against which it is placed, 0 the frame
    double scale = 1, offset_x = 0, offset_y = 0;
    int anchor = 1, reference_anchor = 1;  // 1 to 9: rows from the lower left to the upper right
    char file[256] = "";                   // template
    int flags = 0;                         // 1 transparent
};
