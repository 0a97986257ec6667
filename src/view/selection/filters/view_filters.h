#pragma once

// The filters at work: the one that picks obey, and that of each model view.

#include <span>

#include "corpa/records/service_records.h"
#include "fundora/search_tree.h"
#include "plana/selection.h"
#include "view/selection/filters/filter_classes.h"

bool sel_reset_filters();  // for another model: everything can be picked, and no filter is remembered. True

// --- Picks

bool sel_set_select_filter(const selSelectFilter_c&);  // true
bool sel_load_select_filter(const std::string& name);  // false leaves the one before
std::unique_ptr<selSelectFilter_c> sel_copy_select_filter();
void sel_apply_select_filter_to_picks(drSelection_t& picked);  // removes what it rejects
bool sel_passes_select_filter(int id);
bool sel_select_filter_means(int component, int piece);       // by a rule for components, or one that lets the piece pass
size_t sel_count_beyond_select_filter(const drSelection_t&);  // of kinds that it has no rule for

// --- Views. A record names a ".VObjGrp" file and keeps the rules that it got last; these serve when the file can't be read.

std::shared_ptr<selViewFilter_c> sel_get_view_filter(const applView_t&);  // not to be changed; null for a view that is not stored
bool sel_set_view_filter(applView_t&, const selViewFilter_c&);            // the record is to be written back
bool sel_erase_view_filter(int viewId);                                   // it is made anew when it is asked for
bool selt_clear_view_filters();                                           // the same for all views. True
void sel_forget_view_filter_file(const std::string& name);                // it has changed
bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&);

void sel_set_default_view_filter_text(const std::string&);  // for views that have no filter of their own
const std::string& sel_get_default_view_filter_text();

// Without the rows that drawings can't evaluate. View 0: the one that is being drawn.
bool sel_get_view_filter_text_for_drawing(int view, std::string& text);
