#pragma once

// The selection: what the user has selected, in model views and drawings alike. An entry is an object or a piece of it, with its selection
// type (select_switches.h). Each change shows in the views at once; listeners hear of it when the command that made it calls
// sel_notify_listeners. Answers are 1 when done, 0 when not.

#include <functional>
#include <vector>

#include "plana/selection.h"

void selt_init();  // at the start; before it changes don't show

// Changing it. Modes are the events of the dialog kit: FNK_EVENT_TOGGLE and FNK_EVENT_MULTITOGGLE toggle, all others add.
constexpr int SELT_ADD = 13;
int selt_select_object(int mode, int id, int sub, int type);
int selt_unselect_object(int id, int sub);  // 0: it wasn't selected
void selt_add_list(const drSelection_t&, bool notify);
void selt_replace(const drSelection_t&);  // selects these and no others
int selt_clear_table();
int selt_unselect_all();                   // and nothing is lit under the pointer
int selt_remove_object_sub_rows(int id);   // pieces of the object; how many
void selt_remove_sub_object_rows();        // pieces of all objects
void selt_remove_rejected_drawing_rows();  // drawing objects that are gone
void selt_remove_deleted_objects();        // objects of the model that are gone, as bars that became a group
int selt_refresh_selected_object(int id);  // shows it as selected once more
// "1234", "ID" and a GUID, each perhaps with "s" and a piece or "w" and a drawing view. The selection type, without a drawing the type of
// the object; 0 nothing selected. inDrawing: the object is one of the drawing, not of the model.
int selt_select_object_by_text(const char* text, bool inDrawing);

// Many at once. Selecting all can be cancelled: then nothing is selected, and the answer is 0.
void selt_select_all_of_kind();  // parts
void selt_select_all_parts();    // with connections and surface treatments
int selt_select_all_selectable();
void selt_invert_selection();

// Asking
bool selt_is_object_selected(int id, int sub, int includeRemoved);  // sub -1: any piece. includeRemoved: also what is being unselected
bool selt_is_any_father_selected(int id, int includeRemoved);       // a component that it is part of
bool selt_is_any_owner_selected(int id, int includeRemoved);        // an assembly
bool selt_is_held_by_selected(int id);                              // either of these
bool selt_has_rows();                                               // whatever the filter says
drSelection_t selt_get_object_rows(int id);                         // itself and its pieces, by their numbers
int selt_count_selected(bool withPieces);
int selt_count_rows_of_type(bool withPieces, int type);
drSelection_t selt_get_rows();                         // all, as they were selected, whatever the filter says
std::vector<int> selt_get_selected_ids();              // as they were selected
int selt_collect_selected_ids(std::vector<int>& ids);  // appends the whole objects, then reverses all; how many
int selt_get_selected_arrays(std::vector<int>& ids, std::vector<int>& subIds, std::vector<int>& types);  // side by side, by identifier
bool selt_get_selected_list(drSelection_t&);  // by identifier; answers whether more than one object is selected

// Passes, in the order of selection. The selection may change meanwhile: what is added comes last, what is gone is left out.
void selt_reset_select_cursor();                        // the shared pass begins again
int selt_fetch_selected(int* id, int* sub, int* type);  // outputs may be null
int selt_open_select_cursor();                          // a pass of one's own; never 0
int selt_fetch_row(int cursor, int* id, int* sub, int* type);
void sel_close_cursor(int cursor);

// A filter through which all passes and counts see the selection; an empty one: everything.
void selt_set_cursor_filter(std::function<bool(const drSelected_s&)>);

// What picks may select
void selt_set_selectable_types(std::vector<int> types);
std::vector<int> selt_get_selectable_types();
using seltPickFilter_t = void (*)(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2);
void selt_set_pick_filter(seltPickFilter_t);  // replaces and removes what was picked before it is selected; null: none
seltPickFilter_t selt_get_pick_filter();
void selt_set_multiple_selection(bool);  // the last command took more than one object
void selt_set_drawing_mode(bool);        // a drawing is the target
bool sel_is_drawing_mode();

// Listeners. A change listener hears of each entry: event 1 selected, 2 unselected. It must be removed as often as it was added.
int sel_add_listener(void (*function)());
int sel_remove_listener(void (*function)());
void sel_notify_listeners();
using seltChangeListener_t = void (*)(int type, int id, int sub, int event);
int selt_add_change_listener(seltChangeListener_t);
int selt_remove_change_listener(seltChangeListener_t);
