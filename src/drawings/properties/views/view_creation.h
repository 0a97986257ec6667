#pragma once

// Which views a new drawing gets: rows of view type, whether it is made, label and view setting. Their dialog shows a switch for each.

#include <cstdint>
#include <string>

struct drDrawing_s;
struct gr_dv_at_t;

void gr_dv_tell_contents(gr_dv_at_t&);        // whether the lines of the label say something, beside the buttons that open them
void gr_dv_classic_from_table(gr_dv_at_t&);   // the switches and labels as the rows have them
void gr_dv_table_from_switches(gr_dv_at_t&);  // and back; the view settings of the rows stay

// Enabled values that differ go into the settings of a drawing. The changes are bits: 0 its views have to be made anew, 1 scale or
// shortening, 2 also how they look, 42 the elevation datum.
void gr_dv_modify_drawing(uint64_t& changes, drDrawing_s&, const gr_dv_at_t& edited);

const char* gr_dv_check_attributes(const gr_dv_at_t&, bool onlyEnabled);  // the key of a message, or null

// Old settings have a switch for each view where today's have rows that name view attribute files.
bool DrawingViewsNeedConversion(const std::string& rows);              // no row but that of the 3-D view names one
void UpdateViewRowsFromOldSettings(const char* dialog, void* record);  // a gr_dv_at_t
