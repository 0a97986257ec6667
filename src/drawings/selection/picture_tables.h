#pragma once

// Clicks in the tables of symbols and hatches that dialogs show. 1: it was one.
int gr_select_symbol_at(const char* world, const char* workarea, double x, double y);
int gr_hatch_area_clicked(const char* workarea, double x, double y);
