#pragma once

// The list of views in the drawing properties: a row for each view that new drawings get, with the setting of the view dialog that it
// takes.

#include <span>
#include <string>

#include "fenestra/binding.h"

void grat_views_table_fill_from_text(const char* dialog, const std::string& views);  // as gr_dv_at_t::aDrawingViews has them
std::string grat_views_table_to_text(const char* dialog);
std::span<const da_field_t> grat_views_table_columns();
void gr_refresh_views_tables();  // there is a new setting of views

// Which of its buttons a view dialog ends with: it only closes while it edits the setting of a row.
void gr_prepare_view_dialog_buttons(const char* definition);
bool gr_view_dialog_has_right_buttons();  // the open one, for what it is asked for now

std::string DefaultThreeDViewFile(const char* dialog);  // of drawings of its kind
int gratGetViewPropertiesDrawingType();  // whose views the view dialog is about: the open drawing's, or those of a row that is edited
