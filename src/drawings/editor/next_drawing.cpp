// From the open drawing to its neighbours in the drawing list.

#include <algorithm>
#include <optional>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/questions/question.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool ask(const char* title, const char* message) {
    diaQuestion_c question;
    question.SetTitle(title);
    question.SetMessage(message);
    question.SetSecondText("main_frame");
    question.SetThirdText("win_question");
    question.SetButton1("albl__Yes", 1);
    question.SetButton2("albl__No", 0);
    return question.Ask();
}

// The sign of the step also decides where the search starts for a drawing that is not in the list,
// and at which end it goes on after the question.
struct Direction_s {
    int step;
    const char *title, *question;  // at the end of the list
} constexpr next{1, "albl_Open_next_drawing", "albl_Last_drawing_Ask_continue_from_first_Q"},
    previous{-1, "albl_Open_previous_drawing", "albl_First_drawing_Ask_continue_from_last_Q"};

// Each drawing once: when none can be opened the search ends where it began.
std::optional<int> find(const gr_drawing_list_t& list, const Direction_s& direction) {
    const int count = static_cast<int>(list.size());
    const int open = plana().GetActiveDrawingId();
    const auto current = std::ranges::find(list, open, &gr_drawing_list_table_t::id);
    // When the open drawing is not in the list, the search starts just outside it: from -1 the
    // first step forward lands on row 0, from count the first step back lands on count - 1.
    int at = current == list.end() ? (direction.step > 0 ? -1 : count) : static_cast<int>(current - list.begin());
    for (int tried = 0; tried < count; ++tried) {
        at += direction.step;
        // In count steps the end is passed at most once, so there is one question at most. With 5
        // rows, going forward from row 4 gives 5, and after a yes the search goes on at row 0; a
        // no ends it without a row.
        if (at < 0 || at >= count) {
            if (!ask(direction.title, direction.question)) return {};
            at = direction.step > 0 ? 0 : count - 1;
        }
        const unsigned status = plana().GetDrawingStatus(list[at].id);  // one that waits for numbers is opened after they are given
        // A drawing must exist and be unlocked to be chosen; for another one the user gets a
        // message and the search takes the next step.
        if (status & drawings::STATUS_EXISTS && !(status & drawings::STATUS_LOCKED)) return at;
        msgShowByMode("drawing", "skipping_uneditable_drawing", msgPrompt);
    }
    return {};
}

void markInList(int row) {
    const diaCurrentDialogScope_c dialog{drawingListDialog};
    if (!dialog) return;
    // The old selection is cleared first, so that the opened drawing alone stays marked. The table
    // counts its rows from 1, the list from 0.
    diaTableSelectRow(drawingListTable, FNK_ALL, FNK_ALL_ROWS, 0, false);
    diaTableSelectRow(drawingListTable, 0, row + 1, 0, true);
}

int open(const Direction_s& direction) {
    constexpr int notOpened = 8;
    // The drawings of the dialog come first, so that next and previous follow them; the full list
    // is taken only when the dialog gives none.
    gr_drawing_list_t list = gr_get_dialog_drawings();
    if (list.empty()) gr_get_all_drawings(list);
    const auto row = find(list, direction);
    if (!row) return notOpened;
    const int drawing = list[*row].id;
    const std::string unsaved = tools::AsciiUpper(optOptions_c::Get().GetString("QZ_NEXT_DRAWING_ACTION"));  // others: the user is asked
    // With SAVE the changes are saved before the other drawing is opened, and when saving fails
    // the open one stays.
    if (unsaved == "SAVE" && plana().HasUnsavedChanges() && !gr_save_drawing_only()) return notOpened;
    // With NONE the first call is used only for a drawing whose numbering is up to date; otherwise
    // it is opened the same way as with the other settings.
    if (unsaved == "NONE" && plana().IsNumberingUpToDate(drawing))
        gr_open_drawing(drawing, true);
    else
        gr_open_drawing_by_id(drawing);
    markInList(*row);
    return 0;
}

int grOpenNextDrawingCB() { return open(next); }
int grOpenPreviousDrawingCB() { return open(previous); }

}  // namespace

DA_CALLBACK(grOpenNextDrawingCB);
DA_CALLBACK(grOpenPreviousDrawingCB);
DA_CALLBACK_AS(grOpenNextDrawingActivCB, grOpenNextDrawingCB);
DA_CALLBACK_AS(grOpenPreviousDrawingActivCB, grOpenPreviousDrawingCB);
