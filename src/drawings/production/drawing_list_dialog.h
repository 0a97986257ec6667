#pragma once

// The dialog "Drawing_selection": a table of the model's drawings. Others read its selection, and tell it when drawings change.

#include <cstdint>
#include <functional>
#include <vector>

#include "base/process/vg_export.h"
#include "drawings/production/drawing_list.h"

struct db_drawing_c_tag;

constexpr const char *drawingListDialog = "Drawing_selection", *drawingListTable = "dia_draw_select_list";

void gr_close_drawing_list_dialog();
void gr_drawing_list_load_sort_settings();  // when a model is opened: the drawings are listed anew, too

// What is selected in the table; in its order.
bool gr_get_selected_drawings(std::vector<int>& drawings);  // false while the dialog is closed
int gr_get_selected_drawings(gr_drawing_list_t&);           // replaces the content; how many
int gr_get_selected_drawings_or_warn();                     // the only one, else 0 and a message
int gr_drawing_list_first_selected_kind();                  // drawings::DrawingKind_e; an assembly drawing's when none is selected
int gr_select_all_drawings();                               // 1 done

// What it shows
const gr_drawing_list_t& gr_get_dialog_drawings();
void gr_drawing_list_dialog_show_list(gr_drawing_list_t);
void gr_drawing_list_finish_checking();  // else its states follow the model a few at a time, while the user does nothing
void gr_drawing_list_show_buttons();     // those for the way of working: the model's or the drawing editor's

// A drawing was inserted (old null), changed or deleted (now null). The table follows at the end of the commit, or of the work around which
// it is suspended.
int gr_drawing_list_update_drawing(const db_drawing_c_tag* now, const db_drawing_c_tag* old);
bool gr_drawing_list_dialog_suspend_refresh(bool isSuspended);  // the state before; its end shows the list anew
class grDrawingListHold_c {                                     // the same for the length of a scope
public:
    grDrawingListHold_c() : before(gr_drawing_list_dialog_suspend_refresh(true)) {}
    ~grDrawingListHold_c() { gr_drawing_list_dialog_suspend_refresh(before); }
    grDrawingListHold_c(const grDrawingListHold_c&) = delete;
    grDrawingListHold_c& operator=(const grDrawingListHold_c&) = delete;

private:
    bool before;
};
void gr_drawing_list_start();  // once, when the drawing side starts
void grdlNumberingProgress(int done, int all);

void grOpenSelectedDrawings();  // tells the user when none is selected

// They run when the selection in the table has changed, in the order in which they were added.
void gr_drawing_list_add_selection_listener(std::function<void()>);

// Who locks drawings, as the host calls the user; an empty name: as the model does.
VG_EXPORT void vgSetProfileToDrawingList(const char* name);
const std::string& gr_drawing_list_profile();

struct dia_drawing_list_dialog_t {  // the fields above the table
    char diaDrawingListSearchCriteria[80];
    int32_t diaSearchInOptionMenu, diaSearchCurrentView, diaSavedSearchOptionMenu;
};
dia_drawing_list_dialog_t& gr_drawing_list_fields();
