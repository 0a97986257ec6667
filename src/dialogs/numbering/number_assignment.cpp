// Numbers that the user gives to selected objects himself, in place of those that numbering has found.

#include <algorithm>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/numbering/numbering_attributes.h"
#include "dialogs/numbering/numbering_dialogs.h"
#include "dialogs/numbering/numbering_settings.h"
#include "model/numbering/number_objects.h"
#include "model/numbering/numbering_check.h"
#include "model/operations/selected_objects.h"

namespace {

// These values go to the model as they are, so neither the order nor the gap before Family may
// change.
enum Kind_e { Part, Assembly, MultiPart, MultiAssembly, Family = 5 };
// Compared with the plain int that the model returns: 1 for success, 2 and 3 for two failures that
// get a message or check of their own.
enum Result_e { Done = 1, DifferentObjects, NumberFirst };

// The name of the dialog decides what is numbered. A name that is not in the table counts as the
// dialog for single parts.
Kind_e kindOf(std::string_view dialog) {
    constexpr std::pair<std::string_view, Kind_e> dialogs[] = {{"assign_assembly_number", Assembly},
                                                               {"assign_part_multi_number", MultiPart},
                                                               {"assign_assembly_multi_number", MultiAssembly},
                                                               {"assign_family_number", Family}};
    for (const auto& [name, kind] : dialogs)
        if (name == dialog) return kind;
    return Part;
}

struct Number_s {
    std::string prefix;
    int32_t start = 1, position = -1;
    bool operator==(const Number_s&) const = default;
};

// Assemblies, multi-assemblies and families ask for the selection with true, the two kinds of
// parts with false.
Ids_t selectedFor(Kind_e kind) { return mopGetSelectedForNumbers(kind == Assembly || kind == MultiAssembly || kind == Family); }
bool hasStart(Kind_e kind) { return kind != MultiPart && kind != MultiAssembly; }

// The multi-number kinds skip the start number, which then keeps its default of 1. On false, some
// members may already have been filled.
bool readFields(Kind_e kind, Number_s& number) {
    return diaFieldGetString("Prefix", number.prefix) && (!hasStart(kind) || diaGetFieldValue("StartNumber", &number.start)) &&
           diaGetFieldValue("Position", &number.position);
}

bool areRebars(const Ids_t& ids) {
    // The test for empty is needed because all_of is true for an empty range, and no selection
    // would then pass as rebars.
    return !ids.empty() && std::ranges::all_of(ids, [](int id) { return models().dbGetObjectType(id) == DB_REBAR; });
}

class Feedback_c : public common::MessageFeedback_i {
public:
    void Message(const std::string& text) override { msgShowPrompt("diff", text); }
};

// Shows how the number in the fields would be written, without assigning anything. If a field
// can't be read, the text shown stays.
int diaChangeNumberCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const Kind_e kind = kindOf(dialog);
    if (Number_s number; scope && readFields(kind, number))
        diaFieldSetString("PositionText", models().FormatPosition(kind, number.prefix, number.start, number.position).c_str());
    return 0;
}

int diaGetNumberCB(const char* dialog) { return numFillAssignDialog(dialog); }

// True only if the model finds a number for these objects and its prefix, start and position all
// agree.
bool haveNumber(Kind_e kind, const Ids_t& ids, const Number_s& number) {
    Number_s present;
    return models().GetAssignedNumber(kind, ids, present.prefix, present.start, present.position) && present == number;
}

// Gives the number to the selection and reports the outcome; 0 for success, -1 for any other
// result. Committing is left to the caller.
int assign(const char* dialog, Kind_e kind, const Number_s& number) {
    const Ids_t selected = selectedFor(kind);
    // Asked before the assignment, because after a successful one the answer would no longer tell
    // whether anything was new.
    const bool isSame = haveNumber(kind, selected, number);
    const bool isOfRebars = kind == Part && areRebars(selected);
    numbering::Settings_s settings;
    dia_get_numbering_settings(settings);
    // Stays 0 in a dialog without this radio box, so that only the selected objects are meant.
    int32_t all = 0;
    diaReadFieldIfExists("AssignToAllRadioBox", &all);
    // The settings come with this list empty; it is filled here for everything but rebars.
    if (!isOfRebars) settings.freeAttributes = numGetFreeAttributes();
    Feedback_c feedback;
    // Rebars take their own route only when the number is for all alike. Rebars that are numbered
    // just as selected go through the general call, as parts.
    const int result = isOfRebars && all != 0 ? models().AssignRebarNumber(settings, selected, number.prefix, number.start, number.position)
                                              : models().AssignNumber(settings, kind, number.prefix, number.start, number.position,
                                                                      selected, all != 0, &feedback);
    if (result == Done)
        msgShowInfo("numbering", isSame       ? "selected_objects_have_this_number"
                                 : isOfRebars ? "selected_rebars_number_changed_successfully"
                                              : "selected_objects_number_changed_successfully");
    else
        msgShowInfo("numbering", isOfRebars ? "failed_to_assign_selected_rebars_number" : "failed_to_assign_selected_objects_number");
    // These follow the general message of failure and give the cause: objects that differ are
    // explained, and a model that needs numbering first is sent to the numbering check.
    if (result == DifferentObjects) msgShowMessageDialog("numbering", "cannot_assign__group_contains_different_objects");
    if (result == NumberFirst) numCheckNumberingBeforeDrawing(1, 0);
    if (result == Done) diaChangeNumberCB(dialog);
    return result == Done ? 0 : -1;
}

int diaAssignNumberCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const Kind_e kind = kindOf(dialog);
    Number_s number;
    // Fields that can't be read give 0 with nothing assigned. The commit and the notice to the
    // drawings below run whatever the result.
    const int result = scope && readFields(kind, number) ? assign(dialog, kind, number) : 0;
    models().CommitChanges();
    numTellDrawings();
    return result;
}

}  // namespace

// Fills the fields with the number the selection has now. The assign button follows the outcome:
// without a number to start from it is disabled, and the fields keep what they show.
int numFillAssignDialog(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const Kind_e kind = kindOf(dialog);
    Number_s number;
    const bool isRead = scope && models().GetAssignedNumber(kind, selectedFor(kind), number.prefix, number.start, number.position);
    diaFieldSetAttribute0("AssignPB", isRead);
    if (!isRead) {
        msgShowPrompt("numbering", "failed_to_get_selected_objects_position");
        return 0;
    }
    diaFieldSetString("Prefix", number.prefix.c_str());
    if (hasStart(kind)) diaFieldSetInt("StartNumber", number.start);
    diaFieldSetInt("Position", number.position);
    // Last, because the text of the position is made from the fields just set.
    return diaChangeNumberCB(dialog);
}

DA_CALLBACK(diaChangeNumberCB);
DA_CALLBACK(diaAssignNumberCB);
DA_CALLBACK(diaGetNumberCB);
