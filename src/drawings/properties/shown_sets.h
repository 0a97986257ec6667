#pragma once

// The dialog of an object or a view of the open drawing shows what that has, also after an undo. Only what the user has changed there and
// not given yet stays.

#include <functional>

struct gr_attr_dialog_t;

void grShowSetOf(const gr_attr_dialog_t&, std::function<bool(void* set)> read);  // from which it was filled; read answers false: it is gone
void grShowSetsAgain();                                                          // after an undo or redo
void grShowSetAgain(const gr_attr_dialog_t&);
void grForgetShownSet(const gr_attr_dialog_t&);  // it was filled from elsewhere
void grNoteGivenSet(const gr_attr_dialog_t&);    // by Modify

// Before Modify, in dialogs that tick what the user changes: what was given before, and hasn't changed since, isn't ticked any more. True:
// there is such.
bool grUntickGiven(const gr_attr_dialog_t&);

// Before Modify gives the set to something: where values share a check box and the user has changed only some of them, the others
// become its own ones.
void grKeepOwnValues(const gr_attr_dialog_t&, void* set, const void* own);
