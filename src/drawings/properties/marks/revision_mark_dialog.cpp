/*
 * Keeps the dialog of revision marks in step with the revisions stored for the open drawing. Every
 * path works on the dialog's current attribute set: filling the dialog, picking a mark or choosing
 * a number looks up a revision and copies its ticked values into that set and the fields. Applying
 * or saving goes the other way and also derives the text that the mark shows. Writing to the
 * stored revision is a separate step, grModifyRevision, which relies on the set already holding
 * what the dialog says.
 */
#include "drawings/properties/marks/revision_mark_dialog.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/production/revision_dialog.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/selection/selection_info.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

constexpr char dialogName[] = "revision_dial", numberField[] = "gr_revh_number";
using Set_t = gr_revision_at_t;

// Member pointers let the same loops serve all text lines. The position in entries is also the
// index into the revision's text and date, so the rows must keep their order, and those with a
// date must match the revision's dates.
struct Entry_s {
    char (Set_t::*text)[160];
    int Set_t::*isOn;
    int Set_t::*date;  // null: it has none
    const char* dateField;
};
constexpr Entry_s entries[] = {
    {&Set_t::revh_text1, &Set_t::revh_text1_enable, &Set_t::revh_date1, "gr_revh_date1"},
    {&Set_t::revh_text2, &Set_t::revh_text2_enable, &Set_t::revh_date2, "gr_revh_date2"},
    {&Set_t::revh_text3, &Set_t::revh_text3_enable, &Set_t::revh_date3, "gr_revh_date3"},
    {&Set_t::revh_text4, &Set_t::revh_text4_enable, nullptr, nullptr},
    {&Set_t::revh_text5, &Set_t::revh_text5_enable, nullptr, nullptr},
    {&Set_t::revh_text6, &Set_t::revh_text6_enable, nullptr, nullptr},
    {&Set_t::revh_text7, &Set_t::revh_text7_enable, nullptr, nullptr},
};

Set_t& shown() { return *static_cast<Set_t*>(FindAttributeDialog(dialogName)->pCurrentAttributes); }
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
int openDrawing() { return plana().GetActiveDrawingId(); }

// Values that are not ticked keep what the set held. The dates are shown after diaSetFieldValues,
// in a step of their own and whether ticked or not, because the set holds them as integers and
// diaShowRevisionDate puts them into their fields.
void show(const db_revision_c_tag& revision) {  // what is ticked; without a revision that is emptied
    Set_t& set = shown();
    if (set.revh_mark_enable) grSetText(set.revh_mark, revision.mark);
    for (size_t i = 0; i < std::size(entries); ++i) {
        if (!(set.*entries[i].isOn)) continue;
        grSetText(set.*entries[i].text, revision.text[i]);
        if (entries[i].date) set.*entries[i].date = revision.date[i];
    }
    diaSetFieldValues();
    for (const Entry_s& entry : entries)
        if (entry.date) diaShowRevisionDate(entry.dateField, set.*entry.date);
}

// With a last revision of 3 the menu offers 1 to 4 and the answer is 4. Without an open drawing it
// offers just 1.
int offerNumbers() {  // answers the next one
    const int next = 1 + (openDrawing() ? models().GetLastRevision(openDrawing()) : 0);
    std::vector<std::string> numbers;
    for (int n = 1; n <= next; ++n) numbers.push_back(std::to_string(n));
    diaSetOptionMenuTexts(numberField, numbers);
    return next;
}

// For 0 the revision stays as constructed, so the ticked fields are cleared for a new one while
// the number shows the next.
void fill(int number) {  // 0: the next one
    const int next = offerNumbers();
    db_revision_c_tag revision;
    if (number) models().GetRevision(openDrawing(), number, revision);
    grSetText(shown().revh_number, std::to_string(number ? number : next));
    show(revision);
}

int dialogFilled(gr_attr_dialog_t*) {
    const diaCurrentDialogScope_c scope{dialogName};
    fill(0);
    return 1;
}

// Searches from the newest revision down, so if several share a mark the latest one wins. The mark
// is put into the set first, so it stays there even when no revision matches; on a match, fill
// then replaces the ticked values.
int markTaken(const char*) {  // the mark in the drawing tells its revision
    const std::string mark = shown().text_io;
    grSetText(shown().revh_mark, mark);
    const diaCurrentDialogScope_c scope{dialogName};
    db_revision_c_tag revision;
    for (int n = openDrawing() ? models().GetLastRevision(openDrawing()) : 0; n > 0; --n)
        if (models().GetRevision(openDrawing(), n, revision) && revision.mark == mark) {
            fill(n);
            return 1;
        }
    if (!grseSelectionInfo_c().Items().empty()) msgShowNumbered(msgNoSuchRevision, msgPromptAndBell);  // else a file was loaded
    return 0;
}

// Runs both on apply and on save. The dates are read from their fields here, the counterpart of
// the separate step in show.
int valuesTaken(gr_attr_dialog_t* row) {
    const diaCurrentDialogScope_c scope{row->pDialogName};
    Set_t& set = shown();
    for (const Entry_s& entry : entries)
        if (entry.date) set.*entry.date = diaReadRevisionDate(entry.dateField);
    // A mark "B" on revision 3 puts "B" in the drawing; with an empty mark it is "3". markTaken
    // later reads this same text back as a mark.
    grSetText(set.text_io, *set.revh_mark ? set.revh_mark : set.revh_number);  // what stands in the drawing
    set.text_enable = set.revh_mark_enable;
    return 1;
}

const bool isHooked =
    grAddDialogHooks({.pRefreshCB = markTaken, .pDisplayCB = dialogFilled, .pApplyCB = valuesTaken, .pSaveCB = valuesTaken}, {dialogName});

// The fields are read into the set first because show writes the whole set back, and without that,
// typed values that are not ticked would be lost.
int gr_revh_number_optionm_cb(const char* dialog) {
    if (!openDrawing()) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    db_revision_c_tag revision;
    models().GetRevision(openDrawing(), tools::ReadInteger(shown().revh_number).value_or(0), revision);
    show(revision);
    return 0;
}

}  // namespace

// The number in the dialog chooses the revision; the selection only has to contain some revision
// mark. The stored revision is read before the ticked values are laid over it, so Update writes
// the others back unchanged. An empty mark does not replace the stored one, but an empty ticked
// text does.
void grModifyRevision() {
    const auto isMark = [](const drSelected_s& item) {
        return item.type == GR_O_TEXT && plana().GetTextKind(item.id) == GR_T_REVISION_MARK;
    };
    db_revision_c_tag revision;
    const Set_t& set = shown();
    const bool isKnown = openDrawing() && std::ranges::any_of(grseSelectionInfo_c().Items(), isMark) &&
                         models().GetRevision(openDrawing(), tools::ReadInteger(set.revh_number).value_or(0), revision);
    if (!isKnown) return;
    if (set.revh_mark_enable && *set.revh_mark) revision.mark = set.revh_mark;
    for (size_t i = 0; i < std::size(entries); ++i) {
        if (!(set.*entries[i].isOn)) continue;
        revision.text[i] = set.*entries[i].text;
        if (entries[i].date) revision.date[i] = set.*entries[i].date;
    }
    grChangeRevisions(openDrawing(), [&revision](productmodel::DbStructCrud_i& rows) { rows.Update(revision); });
}

void grShowRevisionNumber(int number) {
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope) return;
    diaGetFieldValues();  // what was typed stays
    const int next = offerNumbers();
    // Caps the shown number at the next free one: 7 in the dialog with a last revision of 3
    // becomes 4. A number that can't be read also becomes the next one.
    if (!number) number = std::min(tools::ReadInteger(shown().revh_number).value_or(next), next);
    grSetText(shown().revh_number, std::to_string(number));
    diaSetFieldValues();
}

DA_CALLBACK(gr_revh_number_optionm_cb);
