#pragma once

// What the drawing list dialog shows: all drawings, those that a search finds, or those that a saved search does.

#include <span>
#include <string>
#include <vector>

#include "drawings/production/drawing_list.h"

struct gr_drawing_criterion_t {
    int column;        // gr_drawing_column_e
    std::string text;  // is in the column, whatever the case of its letters; with the wildcards of tool_match_wildcard. "*": everything
};
using gr_drawing_criteria_t = std::vector<gr_drawing_criterion_t>;  // a drawing meets them all

bool gr_drawing_list_row_matches(const gr_drawing_list_table_t& row, const gr_drawing_criteria_t&);
int gr_drawing_list_filter(const gr_drawing_list_t& source, gr_drawing_list_t& target, const gr_drawing_criteria_t&);  // how many
bool gr_match_name_patterns(const std::string& text, std::span<const std::string> patterns);  // brackets in them are no wildcards

bool gr_drawing_list_row_is_searched(const gr_drawing_list_table_t& row);  // it belongs into the list as it is shown
void gr_drawing_list_choose_search(int item);                              // shows that in the menu of searches: 0 none, 1 all
void gr_drawing_list_reset_search();                                       // then every drawing does
void gr_drawing_list_show_chosen(gr_drawing_list_t);                       // by other means than a search: only new drawings come to them
bool gr_drawing_list_is_chosen();
void gr_drawing_list_rebuild_search_menu();          // of the open dialog, with the searches on the disk
int gr_drawing_list_delete_saved_search(int index);  // of the user's own ones. 0
