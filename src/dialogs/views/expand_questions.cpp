/*
 * Asks whether the view shall be enlarged to take in objects placed outside it, and tells whether
 * such a question is open. The three questions differ in their texts alone and share one helper
 * and one flag.
 */
#include "dialogs/views/expand_questions.h"

#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/questions/questions.h"

static bool isAsking = false;

static bool ask(const char* title, const char* what, const char* question) {
    const std::string message = std::string(diaGetLabelText(what)) + diaGetLabelText(question);
    // Raised while the question waits, so that code running in the meantime can see it.
    isAsking = true;
    const int answer = diaAskQuestionRemembered(diaGetLabelText(title), "", "warning", message.c_str(),
                                                {diaGetLabelText("albl_Expand"), diaGetLabelText("albl_Do_not_expand")},
                                                diaGetLabelText("albl_do_not_show_this_message_again"));
    isAsking = false;
    // 1 is the first button, to expand; another answer counts as no.
    return answer == 1;
}

bool diaIsAskingToExpand() { return isAsking; }

bool diaAskExpandWorkArea() {
    return ask("albl_Objects_outside_work_area", "albl_Objects_placed_outside_work_area", "albl_Do_you_want_to_expand_work_area");
}

bool diaAskExpandViewDepth() {
    return ask("albl_Objects_outside_view_depth", "albl_Objects_placed_outside_view_depth", "albl_Do_you_want_to_expand_view_depth");
}

bool diaAskExpandWorkAreaAndViewDepth() {
    return ask("albl_Objects_outside_work_area_and_view_depth", "albl_Objects_placed_outside_work_area_and_view_depth",
               "albl_Do_you_want_to_expand_work_area_and_view_depth");
}
