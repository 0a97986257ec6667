/*
 * Turns the codes of a check into what comes next: a prompt, a question, or a case that is set by
 * name for the running command. validatorAskConfirmation holds the questions, and the other two
 * call it where the user has to agree. An unknown code does nothing in cmdCheckEditableObjects and
 * lets the command go on in validatorAnswerSplitCodes, but counts as a no in
 * validatorAskConfirmation.
 */
#include "model/components/validation_answers.h"

#include <initializer_list>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "dialogs/questions/questions.h"
#include "model/operations/interaction.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

namespace {

void showCastInPlaceParts() {  // in place of the pours that they form
    applView_t view;
    const int world = wrld_get_current_world();
    // Must come before the selection is cleared: if the view is of another type or has no record,
    // both stay as they are.
    if (applGetViewType(world) != 1 || !wrld_get_view_record(world, view)) return;
    selt_unselect_all();
    view.flags_a &= ~(1u << 29);
    view.flags_c &= ~(1u << 28);
    wrld_modify_view(view);
}

}  // namespace

void cmdCheckEditableObjects(int code) {
    switch (code) {
        case 2:
            msgShowByMode("prompt", "Pour_objects_cannot_be_modified_directly", msgInfo);
            if (validatorAskConfirmation(7)) showCastInPlaceParts();
            // Runs whatever the answer was, as the objects can't be changed in either case.
            ResetInteractiveState();
            io_redraw_highlighted();
            break;
        case 3: kit_das_settransitioncase("TAPERED_REBAR_GROUP_INVALID"); break;
        case 4: kit_das_settransitioncase("UNSUPPORTED_REBAR_GEOMETRY"); break;
        case 5: kit_das_settransitioncase("REBAR_PART_OF_COMPONENT"); break;
        default: break;
    }
}

bool validatorAnswerSplitCodes(const std::set<int>& reasons) {
    // A set gives its codes in rising order. So 0 ends the loop before another case is set, while
    // with 1 and 7 SPLITREBAR has been set when 7 refuses.
    for (const int reason : reasons) {
        switch (reason) {
            case 0: kit_das_settransitioncase("DONOTSPLIT"); return false;
            case 1: kit_das_settransitioncase("SPLITREBAR"); break;
            case 2: kit_das_settransitioncase("SPLITPART"); break;
            case 3: kit_das_settransitioncase("SPLITPOLYGONPLATE"); break;
            case 4:
            case 5:
            case 6:
                // The numbers 4 to 6 are the same in both functions, so the reason is passed on as
                // it is.
                if (!validatorAskConfirmation(reason)) return false;
                break;
            case 7: return false;
            default: break;
        }
    }
    return true;
}

bool validatorAskConfirmation(int reason) {
    const auto ask = [](const char* title, const char* text, std::initializer_list<const char*> buttons, const char* check = nullptr) {
        // The first button is the one that agrees, so it must stay first in each list below. Any
        // other result counts as a no.
        return diaAskQuestionRemembered(title, "main_frame", "warning", text, buttons, check) == 1;
    };
    switch (reason) {
        case 4: return ask("albl_Delete_confirmation", "albl_Delete_selected_grids", {"albl_Delete", "albl_Cancel"});
        case 5: return ask("albl_Reference_models", "albl_Reference_model_delete_confirm_attr", {"albl_Delete_anyway", "albl_Cancel"});
        case 6: return ask("albl_Reference_models", "albl_Reference_model_delete_confirm", {"albl_Delete", "albl_Cancel"});
        case 7:
            return ask("albl_Pour_objects_modification",
                       "albl_Pour_objects_cannot_be_modified_Do_you_want_to_display_cast_in_place_parts_in_the_current_view",
                       {"albl_Display", "albl_Keep_current"}, "albl_do_not_show_this_message_again");
        default: return false;
    }
}
