// The dialog that numbers welds, or clears their numbers.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/connector_dialogs.h"
#include "model/operations/selected_objects.h"
#include "view/selection/selection_table.h"

namespace {

// Showing, closing and sending commands all find the dialog by this name.
constexpr const char* dialogName = "dia_weld_numbering";

struct dia_weld_numbering_t {
    int WeldStartNumber, WeldReuseOldNumbers, WeldNumberAlsoOldWelds, WeldNumberOnlySelectedWelds;
} values;
// The constant is there for its initializer, which registers the reset when the program starts;
// nothing reads it.
[[maybe_unused]] const bool isForgotten = diaForgetWithModel([] { values = {}; });

// Makes the field's name from the member's, so renaming a member also renames the field that the
// dialog must have.
#define NUMBERING_FIELD(member) DA_FIELD(dia_weld_numbering_t, #member, member)
constexpr da_field_t fields[] = {NUMBERING_FIELD(WeldStartNumber),
                                 NUMBERING_FIELD(WeldReuseOldNumbers),
                                 NUMBERING_FIELD(WeldNumberAlsoOldWelds),
                                 NUMBERING_FIELD(WeldNumberOnlySelectedWelds),
                                 {}};

bool isWeld(int id) { return models().dbGetObjectType(id) == DB_WELDING; }

// Shows the shared values and hands them to the model's numbering on a command. As they live
// outside the dialog, the three choices are still there when it is opened again.
class diaWeldNumberingDialog_ci : public diaCommonDialog_ci {
public:
    diaWeldNumberingDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // The start number is taken afresh from the model each time and raised to 1 if it is
        // lower.
        values.WeldStartNumber = std::max(models().GetWeldStartNumber(), 1);
        Display(&values);
    }

    bool OnCommand(const DString_c& command) override {
        const bool clears = command == "COMMAND_CLEAR";
        // The fields are read for the two known commands alone, so another command leaves the
        // values as they were.
        if ((!clears && command != "COMMAND_OK") || !diaGetFieldValues()) return false;
        // An empty selection also has no weld in it and gets the message. The model isn't touched
        // then.
        if (values.WeldNumberOnlySelectedWelds && std::ranges::none_of(mopOpenComponents(selt_get_selected_ids()), isWeld)) {
            msgShowInfo("info", "select_welds_first");
            return false;
        }
        // Numbering and clearing share this call and differ in one argument, so the choices in the
        // dialog limit clearing too.
        const int isDone = models().NumberWelds(values.WeldStartNumber, values.WeldReuseOldNumbers, values.WeldNumberAlsoOldWelds, clears,
                                                values.WeldNumberOnlySelectedWelds);
        // Committed whatever the result; an answer other than 1 is passed on as a failure.
        models().CommitChanges();
        return isDone == 1;
    }
};

// Sends the clear command that OnCommand knows and closes the dialog only if that succeeds.
// Answers 0 for success and 1 if there is no dialog manager or the command fails.
int diaWeldClearNumbers() {
    if (!diaGetDialogManager() || !diaGetDialogManager()->SendCommand(dialogName, "COMMAND_CLEAR")) return 1;
    diaCloseDialogByName(dialogName);
    return 0;
}

}  // namespace

DIA_FACTORY(diaWeldNumberingDialog_ci);
DA_RECORD(dia_weld_numbering_t);
DA_DIALOG(dia_weld_numbering, fields);
DA_CALLBACK(diaWeldClearNumbers);

bool dia_show_weld_numbering_dialog() { return diaShowDialogByName(dialogName); }
