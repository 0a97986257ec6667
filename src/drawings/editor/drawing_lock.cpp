/*
 * Finds out whether somebody else holds a lock on a drawing and, if so, tells the user who and
 * since when and lets them decide. The check answers true at once in a model with a single user or
 * when GetDrawingLock finds nothing; otherwise its answer is that of the dialog.
 */
#include "drawings/editor/drawing_lock.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "plana/drawings.h"

bool gr_show_drawing_lock_message(const model::DrawingLock_s& lock, grLockMode_e mode) {
    constexpr const char* texts[][2] = {{"albl_This_drawing_is_being_edited_by___", "albl_Drawing_opened_at___"},
                                        {"albl_This_drawing_has_been_edited_by___", "albl_At___"},
                                        {"albl_This_drawing_has_been_saved_by___", "albl_At___"}};
    // A kind from 1 to 3 picks row kind - 1, so 3 gives "saved by"; any other value, such as 0 or
    // 7, falls back to the first row.
    const auto& [who, when] = texts[lock.kind >= 1 && lock.kind <= 3 ? lock.kind - 1 : 0];
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL");
    std::string text = diaGetLabelText(who) + lock.user + "\n";
    text += diaGetLabelText(when) + tools::get_date_time_string(lock.since, isImperial, isImperial);

    const std::string title = diaGetLabelText("albl_Vorsk_Girdex");
    if (mode != GR_LOCK_OPENING)
        return kit_dad_displayconfirmdialog(title.c_str(), "main_frame", "warning", text.c_str(), diaGetLabelText("albl__OK")) == 1;
    text += std::string("\n\n") + diaGetLabelText("albl_Are_you_sure_you_want_to_open_this_drawing_anyway___");
    return kit_dad_displayquestiondialog(title.c_str(), "main_frame", "warning", text.c_str(), diaGetLabelText("albl__Yes"),
                                         diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr) == 1;
}

bool gr_check_drawing_lock(int drawing, grLockMode_e mode) {
    if (!models().IsMultiUser()) return true;
    model::DrawingLock_s lock;
    const std::string name = drawings::Drawings_i::Get()->GetDatabaseNameOfDrawing(drawing);
    // The order matters: lock is filled by GetDrawingLock, and the dialog comes up only when that
    // reports one.
    return !models().GetDrawingLock(db_get_full_modelname(), name, mode, drawing, lock) || gr_show_drawing_lock_message(lock, mode);
}
