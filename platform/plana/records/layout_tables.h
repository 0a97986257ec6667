#pragma once

// What a table of a layout shows: gr_layout_table_t::flags.

enum gr_layout_table_e {
    GR_TABLE_TRANSPARENT = 1,  // views may stand on it
    GR_TABLE_KEY_PLAN = 2,     // its file is another drawing, by name key
    GR_TABLE_FOREIGN = 4,      // a DXF file; otherwise a template
};
