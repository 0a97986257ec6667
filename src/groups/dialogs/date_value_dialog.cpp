// The value of a rule on a date: the review date, some days from it, or a fixed date. OK sends it to the dialog that has asked.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "groups/dialogs/object_group.h"

namespace {

// These numbers are what the radio box field exchanges with the record, so their order and the
// start at 1 must agree with the dialog.
enum DateKind_e { reviewDate = 1, beforeReview, afterReview, fixedDate };

struct dia_select_values_dialog_save_t {
    int daysBefore = 0, daysAfter = 0, kind = reviewDate;
    char date[32] = "";  // as typed: the date fields of the kit end in 2038
};
using Record = dia_select_values_dialog_save_t;

constexpr da_field_t fields[] = {DA_FIELD(Record, "DaysBefore", daysBefore),
                                 DA_FIELD(Record, "DaysAfter", daysAfter),
                                 DA_FIELD(Record, "SelectDateTypeRadioBox", kind),
                                 DA_FIELD(Record, "Date", date),
                                 {}};

bool isImperial() { return optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE"); }

class diaSelectValuesDialog_ci : public diaCommonDialog_ci {
public:
    diaSelectValuesDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // The date has to be in the record before Display, which shows the record's contents. It
        // is written in the same style in which Value reads it back.
        tools::CopyUtf8(record.date, tools::get_current_date_string(isImperial()));
        Display(&record);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        // Must arrive before OK, because this name is the only link to the group that receives the
        // value.
        if (command == "SetParentName") {
            parent = value;
            return true;
        }
        return command == "CommandSetObjectType" || command == "CommandSetPropertyName";  // the value is the same for all of them
    }

    bool Ok() override {
        // Value looks only at the record, so the fields have to be fetched first.
        diaFieldGetValues();
        const std::string value = Value();
        if (value.empty()) {
            msgShowMessage1Dialog("dialog_err", "object_group_no_date", record.date, msgWarning);
            return false;
        }
        // The row gets its value before the menu is refreshed. The answer is not used, since the
        // second command answers false even when it has done its work.
        diaWithObjectGroup(parent, [&](diaObjectGroup_ci& group) {
            group.OnCommandValue("SetDateValue", value);
            return group.OnCommandValue("UpdateValueOptionmenu", parent);
        });
        return true;
    }

private:
    // Gives a phrase or a number of seconds as text: 7 days before the review become "7
    // albl__days_before_review_date". For a fixed date, zero seconds counts as no date and gives
    // the empty text that Ok refuses.
    std::string Value() const {
        if (record.kind == reviewDate) return "albl_Review_date";
        if (record.kind == beforeReview) return std::to_string(record.daysBefore) + " albl__days_before_review_date";
        if (record.kind == afterReview) return std::to_string(record.daysAfter) + " albl__days_after_review_date";
        const int64_t seconds = tools::parse_date_string(record.date, isImperial(), isImperial());
        return seconds ? std::to_string(seconds) : "";
    }

    Record record;
    DString_c parent;
};

// The kind is a template parameter so that each callback gets a plain function of its own;
// chooseKind<afterReview>, for instance, sets the field to 3.
template <DateKind_e kind>
int chooseKind(const char* dialog) {
    if (const diaCurrentDialogScope_c scope{dialog}) diaFieldSetInt("SelectDateTypeRadioBox", kind);
    return 0;
}

}  // namespace

DA_RECORD(dia_select_values_dialog_save_t);
DA_DIALOG(diaSelectValuesList, fields);
DIA_FACTORY(diaSelectValuesDialog_ci);
DA_CALLBACK_AS(diaActivateDaysEnableCB, chooseKind<beforeReview>);
DA_CALLBACK_AS(diaActivateDaysAgoEnableCB, chooseKind<afterReview>);
DA_CALLBACK_AS(diaActivateDatePickerEnableCB, chooseKind<fixedDate>);
