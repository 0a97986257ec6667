#pragma once

// What is selected, in the model and in drawings alike.

#include "plana/selection.h"

int gr_cursor_fetch_next(int cursor, int* id, int* sub, int* type);  // of selt_open_select_cursor; 0 at the end
int gr_select_fetch_next(int* id, int* sub, int* type);              // goes on from selt_reset_select_cursor; 0 at the end

class grseSelectionInfo_c {  // whole drawing objects, in the order of their selection
public:
    grseSelectionInfo_c();
    const drSelection_t& Items() const { return items; }

private:
    drSelection_t items;
};
bool grseClearSelection();
bool grseUnselectItems(const drSelection_t&);
void grseRestoreSelection(const drSelection_t&, bool notify);  // those that still exist
bool grseSelectObject(const drSelected_s&);                    // without telling anybody
bool grseUnselectObject(const drSelected_s&);                  // false: it wasn't selected
