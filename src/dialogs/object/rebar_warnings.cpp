#include "dialogs/object/rebar_warnings.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/questions/questions.h"

void dia_warn_invalid_rebar_geometry() {
    diaShowWarningMessage("rebar_warning_message_dialog_instance",
                          diaGetLabelText("albl_warning_model_contains_rebars_with_invalid_geometry"),
                          diaGetLabelText("albl_warning_invalid_rebar_geometry_visualization_and_fixing"), "warning");
}

bool diaAskRebarConversion() {
    return kit_dad_displayquestiondialog(msgExpandLabel("albl_PROGRAM___MODEL").c_str(), "main_frame", "warning",
                                         diaGetLabelText("albl_Database_version_rebar_conversion_warning"), diaGetLabelText("albl__Yes"),
                                         diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr) == 1;
}
