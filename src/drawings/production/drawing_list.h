#pragma once

// Lists of drawings: how one part of the system hands drawings to another, and the rows of the table in the drawing list dialog.

#include <cstdint>
#include <string>
#include <vector>

struct db_drawing_c_tag;

// Texts end with a 0. Those that are called icons name a picture; "GR_EMPTY_PIXEL_ICON" is none.
struct gr_drawing_list_table_t {
    int32_t id, issue_flags, lock_flags, is_master, has_preview, status;  // 0 no drawing; db_drawing_c_tag tells the codes
    char issue[50], lock[50], lockedby[50], freeze[50], MasterDrawing[50], preview[50], uptodate[50];  // icons, but for lockedby
    char changes[127];
    char create_date[12], modify_date[12], revision[12], size[40];
    char key[80], type[2], mark[80], name[80], title_1[80], title_2[80], title_3[80];  // the type is the first letter of the key
    char uda[20][64];                                                                  // what the configured columns show
};
static_assert(sizeof(gr_drawing_list_table_t) == 2340);

using gr_drawing_list_t = std::vector<gr_drawing_list_table_t>;

bool gr_drawing_list_fill_row(const db_drawing_c_tag&, gr_drawing_list_table_t& row);  // false: it is no drawing
void gr_drawing_list_set_row_icons(gr_drawing_list_table_t& row);                      // and the text of the changes, from the codes
std::string gr_drawing_change_text(int drawing, int status, int issueFlags);

// These append, and answer 0 for a drawing that does not exist.
int gr_drawing_list_add_drawing(int drawing, gr_drawing_list_t&);
int gr_drawing_list_add_drawing_by_name(const std::string& nameKey, gr_drawing_list_t&);
int gr_get_all_drawings(gr_drawing_list_t&);  // replaces the content; how many

const gr_drawing_list_table_t* gr_drawing_list_find(const gr_drawing_list_t&, int drawing);
bool gr_drawing_list_remove_drawing(int drawing, gr_drawing_list_t&);  // the first with the identifier

// The attributes that the object definitions mark for the list: each label one column, whatever kinds of drawings have it.
void gr_drawing_list_define_columns();
const std::vector<std::string>& gr_drawing_list_column_labels();  // at most 20
