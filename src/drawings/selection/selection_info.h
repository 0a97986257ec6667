#pragma once

// The drawing editor's side of the selection (view/selection/selection_table.h): whole drawing objects, with dimension sets that are
// selected as a whole in one piece. In the rows a view stands under its world; here, and in what the operations take, under its identifier.

#include <span>
#include <utility>

#include "plana/selection.h"

// The next entry of a pass; outputs may be null; 0 at the end.
int gr_cursor_fetch_next(int cursor, int* id, int* sub, int* type);  // of selt_open_select_cursor
int gr_select_fetch_next(int* id, int* sub, int* type);              // the shared one, which selt_reset_select_cursor begins

class grseSelectionInfo_c {  // in the order of selection, sets behind
public:
    grseSelectionInfo_c();  // whole objects
    static grseSelectionInfo_c FromSubObjects();
    static grseSelectionInfo_c FromObject(int id, bool withParts);  // pieces of it; withParts: also its leader lines and dimensions
    const drSelection_t& Items() const& { return items; }
    drSelection_t Items() && { return std::move(items); }  // a loop over a temporary keeps its list

private:
    explicit grseSelectionInfo_c(drSelection_t items) : items(std::move(items)) {}
    void GroupDimensionSets();

    drSelection_t items;
};
void grseGetSelectedItems(drSelection_t&);  // everything, also pieces
bool grseIsItemSelected(const drSelected_s&);

// Changes. True: something has changed, and the listeners have heard of it, once for each call.
bool grseSelectObjectById(int id);
bool grseSelectObjects(std::span<const int> ids);
bool grseSelectItems(const drSelection_t&);
bool grseUnselectObjectById(int id);
bool grseUnselectObjects(std::span<const int> ids);
bool grseUnselectItems(const drSelection_t&);
bool grseSelectAll(bool keep);           // what the switches allow in the current drawing; keep: besides what is selected
bool grseClearSelection();               // true
bool grseClearSelectionEx(bool notify);  // true
void grseRestoreSelection(const drSelection_t&, bool notify);  // those that still exist

// Single entries, without telling anybody
bool grseSelectObject(const drSelected_s&);    // true
bool grseUnselectObject(const drSelected_s&);  // a whole object tells the listeners all the same
void grseUnselectObjectWithParts(const drSelected_s&);
bool grseUnselectAllSubObjects();  // true

using grseSelectionChangeListener_t = void (*)();
bool grseAddSelectionChangeListener(grseSelectionChangeListener_t);  // may be added twice
bool grseRemoveSelectionChangeListener(grseSelectionChangeListener_t);
bool grseNotifySelectionChange();
