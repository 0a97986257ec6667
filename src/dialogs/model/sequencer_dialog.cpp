/*
 * Shows the attribute whose numbers the sequencer counts up, its highest number, and a list of the
 * attributes in use, and lets the user clear or override numbers. The typed name is read from the
 * dialog while it is open and from the record of confirmed values otherwise, so other code can ask
 * for it at any time. The highest number is asked from the model again whenever the name changes
 * or the model does. Clear and override each go through a small confirmation dialog, whose
 * callback does the work and commits it.
 */
#include "dialogs/model/sequencer_dialog.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <optional>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/misc.h"
#include "model/operations/sequences.h"

// The record behind the dialog's fields. The name has room for 19 bytes and its terminator.
struct dia_sequencer_attr_t {
    char attribute_name[20];
    int32_t attribute_max_number;
};

namespace {

constexpr char dialog[] = "Sequencer attributes", list[] = "sequencer_attr_list";
constexpr da_field_t fields[] = {DA_FIELD(dia_sequencer_attr_t, "attribute_name", attribute_name),
                                 DA_FIELD(dia_sequencer_attr_t, "attribute_max_number", attribute_max_number),
                                 {}};
// Outlives the dialog: Apply and OK fill it from the fields, and the next display starts from it.
dia_sequencer_attr_t confirmed;

// Starts with the confirmed name and replaces it by the typed one if the dialog is open. Leading
// blanks go: "  NR" becomes "NR", and a name of blanks alone becomes empty, since npos then makes
// erase take the whole text.
std::string currentName() {
    std::string name = confirmed.attribute_name;
    if (const diaCurrentDialogScope_c scope{dialog}) diaFieldGetString("attribute_name", name);
    return name.erase(0, name.find_first_not_of(' '));
}

bool hasName() {
    if (!currentName().empty()) return true;
    msgShowMessageDialog("dialog_err", "sequencer_empty_attribute_name");
    return false;
}

void showHighestNumber() { diaFieldSetInt("attribute_max_number", models().GetHighestSequenceNumber(currentName())); }

void showConfirmation(const char* confirmation) {
    diaDisplayKitDialog(confirmation, confirmation, nullptr);
    diaSetFrameTitle(confirmation, msgGetText("dialog", "sequencer_title").c_str());
}

// Reads the number a name begins with and ignores the rest, so "12b" gives 12. The plus is removed
// first because from_chars does not accept one. Infinity and NaN are refused; a NaN would compare
// as equal to every number and spoil the sort order.
std::optional<double> leadingNumber(std::string_view name) {
    double number = 0;
    if (name.starts_with('+')) name.remove_prefix(1);
    const bool isRead = std::from_chars(name.data(), name.data() + name.size(), number).ec == std::errc();
    return isRead && std::isfinite(number) ? std::optional(number) : std::nullopt;  // "INFO" is no number
}

}  // namespace

void diaSequencerShow() {
    if (diaDisplayKitDialog(dialog, "sequencer_attrib", &confirmed) != FNK_ERROR_OK || !diaSetCurrentDialog(dialog)) return;
    diaSetFieldValues();
    diaSetFieldAttributeFlag("attribute_max_number", diaFieldSensitive, false);
    showHighestNumber();
    diaSequencerFillAttributeList();
}

void diaSequencerRefresh() {
    const diaCurrentDialogScope_c scope(dialog);
    if (!scope) return;
    showHighestNumber();
    diaSequencerFillAttributeList();
}

// Sequences without a number yet are left out. The sort is stable, so names that compare as equal,
// such as "1" and "01", keep the order of the model.
int diaSequencerFillAttributeList() {
    std::vector<std::string> names;
    for (const model::Sequence_s& sequence : models().Sequences())
        if (sequence.number > 0) names.push_back(sequence.name);
    std::ranges::stable_sort(names, [](const auto& a, const auto& b) { return diaSequencerCompareNames(a.c_str(), b.c_str()) < 0; });
    diaSequencerSetListItems(names);
    return 0;
}

void diaSequencerSetListItems(std::span<const std::string> names) {
    const diaCurrentDialogScope_c scope(dialog);
    if (!scope) return;
    kit_dad_listclearitems(list);
    // The key of an item is its index in names, so keys are valid only until the list is filled
    // again.
    for (int key = 0; key < std::ssize(names); ++key) {
        // Cut to 19 bytes, what the name field of the record can hold beside its terminator.
        const std::string name = tools::CutUtf8(names[key], sizeof confirmed.attribute_name - 1);
        const char* const text = name.c_str();
        kit_dad_listinsertitems(list, &text, &key, 1, 0);
    }
}

// For "2" and "10" the values give 0 - 1 = -1, so "2" comes first, where a comparison of bytes
// would put "10" first. A name with a number goes before one without.
int diaSequencerCompareNames(const char* a, const char* b) {
    const std::optional<double> first = leadingNumber(a), second = leadingNumber(b);
    if (first && second) return (*first > *second) - (*first < *second);
    return first ? -1 : second ? 1 : std::strcmp(a, b);
}

// On 0 both outputs are left as they were.
int diaSequencerGetAttribute(std::string& name, int& highest) {
    if (!hasName()) return 0;
    name = currentName();
    highest = models().GetHighestSequenceNumber(name);
    return 1;
}

int diaSequencerSetMaxNumber(int number) {
    const diaCurrentDialogScope_c scope(dialog);
    // The assignment is inside the call, behind the test of scope: with the dialog closed, the
    // confirmed number does not change either.
    return scope && diaFieldSetInt("attribute_max_number", confirmed.attribute_max_number = number);
}

void diaSequencerShowOverrideConfirm() { showConfirmation("close_sequencer_override_dialog"); }

void diaSequencerClear(const char* answer) {
    // Whether the dialog is displayed is tested first, so that a closed one brings no message
    // about an empty name. The null test must stay before the comparison, which reads the text.
    if (!diaIsDialogDisplayed(dialog) || !hasName() || !answer || answer != std::string_view("yes")) return;
    // The sequence is dropped and the change committed only if clearing worked; the list is filled
    // again in both cases.
    if (const std::string name = currentName(); models().ClearSequence(name)) {
        diaSequencerSetMaxNumber(0);
        models().DropSequence(name);
        models().CommitChanges();
    }
    diaSequencerFillAttributeList();
}

// ---- Fields and buttons

namespace {

int dia_seq_attribute_name_cb() {
    showHighestNumber();
    return 0;
}

int dia_sequencer_attr_list_cb() {
    std::vector<int> keys;
    std::vector<std::string> names;
    // Only a single selected item names an attribute; with none or several the name field stays as
    // it is.
    if (!diaSetCurrentDialog(dialog) || dad_listgetselecteditems(list, &keys) != FNK_ERROR_OK || keys.size() != 1) return 0;
    if (kit_dad_listitemstostrings(list, keys.data(), 1, &names) == FNK_ERROR_OK) diaFieldSetString("attribute_name", names[0]);
    showHighestNumber();
    return 0;
}

int dia_sequencer_apply_cb() {
    // Without a name nothing is copied, and the values confirmed before remain in force.
    if (hasName()) diaGetFieldValues();
    return 0;
}

int dia_sequencer_clear_cb() {
    showConfirmation("close_sequencer_clear_dialog");
    return 0;
}

int dia_sequencer_clear_confirm_cb(const char* confirmation, const char*, const char* button) {
    const std::string answer = button ? button : "";  // the kit's text goes with the dialog
    diaDeleteKitDialog(confirmation);
    diaSequencerClear(answer.c_str());
    return 0;
}

int dia_sequencer_override_cb(const char* confirmation, const char*, const char* answer) {
    // Decided before the dialog is deleted, because the answer may point to text that the dialog
    // owns. A null answer counts as no.
    const bool overrides = answer && answer == std::string_view("override");
    diaDeleteKitDialog(confirmation);
    if (overrides && OverrideSequenceNumber()) models().CommitChanges();
    return 0;
}

}  // namespace

DA_RECORD(dia_sequencer_attr_t);
DA_DIALOG(sequencer_attrib, fields);
DA_CALLBACK(dia_seq_attribute_name_cb);
DA_CALLBACK(dia_sequencer_attr_list_cb);
// OK runs the same function as Apply.
DA_CALLBACK_AS(dia_sequencer_ok_cb, dia_sequencer_apply_cb);
DA_CALLBACK(dia_sequencer_apply_cb);
DA_CALLBACK(dia_sequencer_clear_cb);
DA_CALLBACK(dia_sequencer_clear_confirm_cb);
DA_CALLBACK(dia_sequencer_override_cb);
