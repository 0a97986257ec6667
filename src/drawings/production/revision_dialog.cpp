/*
 * The dialog shows a revision of a selected drawing, and its buttons add, modify or delete one in
 * each selected drawing. A single static record stands between the two: callbacks read the fields
 * into it, copy between it and stored revisions, and write it back to the fields. Dates take an
 * extra step on each way, as the record has numbers and the dialog has texts. The three changes
 * share one routine that checks the dates, passes over locked drawings and commits once. A new
 * selection in the drawing list fills the dialog again from its first drawing.
 */
#include "drawings/production/revision_dialog.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/properties/record_layouts.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "plana/under_tables.h"

namespace {

// The blank in the number menu reads as no integer, so value_or(0) turns it into 0; fill and
// chosenNumber rest on that.
constexpr char dialog[] = "dia_mod_revh_dialog", numberField[] = "mod_revh_number", newNumber[] = " ";
dia_rev_handl_t values;

// What belongs together in the dialog and in a stored revision: a text, the date beside it, and their check box.
struct Entry_s {
    char (dia_rev_handl_t::*text)[160];
    // Null for a text that has no date beside it, so test it before use.
    int dia_rev_handl_t::*date;
    int dia_rev_handl_t::*isOn;
    const char *field, *dateField, *enable;
};
// The place in this table is also the index into text and date of a stored revision: the first
// entry goes with text[0] and date[0]. Another order would put stored texts into other fields.
constexpr Entry_s entries[] = {
#define TEXT(n, date, dateField)                                                                                      \
    {                                                                                                                 \
        &dia_rev_handl_t::revh_text##n, date, &dia_rev_handl_t::revh_text##n##_enable, "mod_revh_text" #n, dateField, \
            "mod_revh_text" #n "_enable"                                                                              \
    }
    TEXT(1, &dia_rev_handl_t::revh_date1, "mod_revh_date1"),
    TEXT(2, &dia_rev_handl_t::revh_date2, "mod_revh_date2"),
    TEXT(3, &dia_rev_handl_t::revh_date3, "mod_revh_date3"),
    TEXT(4, nullptr, nullptr),
    TEXT(5, nullptr, nullptr),
    TEXT(6, nullptr, nullptr),
    TEXT(7, nullptr, nullptr),
#undef TEXT
};

void showDates() {
    for (const Entry_s& entry : entries)
        if (entry.date) diaShowRevisionDate(entry.dateField, values.*entry.date);
}

// Date fields are not in dialogFields, so they are read one by one. A text that can't be read as a
// date gives 0, just as an empty field does; areReadable tells the two apart later.
void readFields() {
    diaGetFieldValues();
    for (const Entry_s& entry : entries)
        if (entry.date) values.*entry.date = diaReadRevisionDate(entry.dateField);
}

void showFields() {
    diaSetFieldValues();
    showDates();
}

// Revisions of drawings
// -----------------------------------------------------------------------------------------------------------------------------------

using Revision_t = db_revision_c_tag;

// A field without its tick keeps what is in the record, so the user can carry a text from one
// revision over to another.
void toValues(const Revision_t& revision) {  // what is ticked
    if (values.revh_mark_enable) grSetText(values.revh_mark, revision.mark);
    for (size_t i = 0; i < std::size(entries); ++i) {
        if (!(values.*entries[i].isOn)) continue;
        grSetText(values.*entries[i].text, revision.text[i]);
        if (entries[i].date) values.*entries[i].date = revision.date[i];
    }
}

// With all, for a new revision, the ticks don't matter. Without it the revision must have been
// read before, as fields that are not ticked keep its stored values.
void fromValues(Revision_t& revision, bool all) {
    if (all || values.revh_mark_enable) revision.mark = values.revh_mark;
    for (size_t i = 0; i < std::size(entries); ++i) {
        if (!all && !(values.*entries[i].isOn)) continue;
        // A tick is not enough: a text or date that diaIsKept names stays as stored. The two are
        // asked apart, so one can change without the other.
        if (!diaIsKept(dialog, entries[i].field)) revision.text[i] = values.*entries[i].text;
        if (entries[i].date && !diaIsKept(dialog, entries[i].dateField)) revision.date[i] = values.*entries[i].date;
    }
}

int today() {
    int day = 0, month = 0, year = 0;
    tools::get_current_date(day, month, year);
    // The time is zero, so this is the start of the day.
    return static_cast<int>(tools::DateAndTimeToSeconds(day, month, year, 0, 0, 0));
}

std::vector<int> selectedDrawings() {
    std::vector<int> drawings;
    gr_get_selected_drawings(drawings);
    return drawings;
}

// Declared ahead, as fill and noteShown need each other: fill notes what it has shown, and the
// note holds a call of fill.
void fill(int drawing, int shown);

void noteShown(int drawing) {  // in the current dialog
    // The drawing is captured by value, so the callback can run after this function has returned.
    // It reads the fields first, so that fill gets the number and ticks of that moment and not
    // those of the note.
    diaNoteShownObject(drawing, [drawing] {
        diaGetFieldValues();
        fill(drawing, tools::ReadInteger(values.revh_number).value_or(0));
    });
}

void fill(int drawing, int shown) {  // number 0: its newest one, as the beginning of the next
    std::vector<int> numbers;
    // Numbers without a stored revision are passed over: when the last is 4 and 2 is missing, the
    // menu offers 1, 3, 4 and the blank. Drawing 0 leaves only the blank.
    for (int n = 1, last = drawing ? models().GetLastRevision(drawing) : 0; n <= last; ++n)
        if (Revision_t revision; models().GetRevision(drawing, n, revision)) numbers.push_back(n);
    if (!std::ranges::count(numbers, shown)) shown = 0;  // one that another drawing has
    std::vector<std::string> texts;
    for (const int n : numbers) texts.push_back(std::to_string(n));
    texts.push_back(newNumber);
    // The drawing list calls this too, through its selection listener, when another dialog may be
    // the current one.
    const diaCurrentDialogScope_c scope{dialog};
    diaSetOptionMenuTexts(numberField, texts);
    Revision_t revision;
    if (!numbers.empty()) models().GetRevision(drawing, shown ? shown : numbers.back(), revision);
    toValues(revision);
    // With revisions 1 and 3, shown 0 gives the values of 3 beside a blank number, and shown 3
    // gives the same values beside 3.
    grSetText(values.revh_number, shown ? std::to_string(shown) : newNumber);
    showFields();
    noteShown(drawing);
}

void setEnables(int on) {
    values.revh_mark_enable = on;
    for (const Entry_s& entry : entries) values.*entry.isOn = on;
}

// Needs the record to be read from the fields before. A blank means the newest revision of this
// drawing, so several selected drawings can each get another number. The result is 0 only if the
// drawing has no revision.
int chosenNumber(int drawing) {
    const int number = tools::ReadInteger(values.revh_number).value_or(0);
    return number ? number : models().GetLastRevision(drawing);
}

using Change_t = std::function<bool(productmodel::DbStructCrud_i&, int drawing)>;
// Which dates a change is going to write, and so which must be readable: all for a new revision,
// the ticked ones for a modified one, none for a deletion.
enum Dates_e { NoDates, TickedDates, AllDates };

// Runs after readFields. A date is unreadable when the record has 0 for it while its field holds
// more than blanks; an empty field passes as no date.
bool areReadable(Dates_e dates) {
    return std::ranges::none_of(entries, [dates](const Entry_s& entry) {
        char text[80] = "";
        return entry.date && (dates == AllDates || (dates == TickedDates && values.*entry.isOn)) && !(values.*entry.date) &&
               diaGetFieldValue(entry.dateField, text) && !tools::Trimmed(text).empty();
    });
}

// The change is called for each unlocked drawing whose entry can be read, and tells whether it
// wrote; only then is its row in the list updated. The result is the last selected drawing, even
// if it was locked or left unchanged, so a caller that must know what was written keeps its own
// flags.
int changeDrawings(Dates_e dates, const Change_t& change) {  // one step to undo. The last drawing, 0 none
    const diaCurrentDialogScope_c scope{dialog};
    readFields();
    // Checked before the first drawing is touched, so a mistyped date changes none of them.
    if (!areReadable(dates)) {
        msgShowByMode("info", "date_not_read", msgPromptAndBell);
        return 0;
    }
    const std::vector<int> drawings = selectedDrawings();
    if (drawings.empty()) {
        msgShowNumbered(msgSelectDrawingsFirst, msgPromptAndBell);
        return 0;
    }
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    const diaModifyRuns_c runs{dialog};
    bool isAnyLocked = false;
    {
        // Its block ends before the update and the message about locked drawings, so the list is
        // not held while the user reads.
        const grDrawingListHold_c hold;
        for (const int drawing : drawings) {
            if (drawings::Drawings_i::Get()->GetDrawingStatus(drawing) & drawings::STATUS_LOCKED) {
                isAnyLocked = true;
                continue;
            }
            db_drawing_c_tag entry;
            if (drawings::Drawings_i::Get()->ReadDrawingEntry(drawing, entry) && change(*crud, drawing))
                gr_drawing_list_update_drawing(&entry, &entry);
        }
        // After the loop but before the commit, so that whatever this alters belongs to the same
        // step as the revisions.
        for (const int drawing : drawings) drawings::MakeRoomForTables(drawing);
        models().CommitChanges();
    }
    drawings::Drawings_i::Get()->Update();
    if (isAnyLocked) msgShowMessageDialog("drawing", "cant_edit_locked");
    return drawings.back();
}

// Callbacks
// -------------------------------------------------------------------------------------------------------------------------------------------

int dia_mod_revh_add_cb(const char*) {
    // AllDates, as fromValues writes every date here, ticked or not.
    const int last = changeDrawings(AllDates, [](productmodel::DbStructCrud_i& crud, int drawing) {
        Revision_t revision;
        revision.drawing = drawing;
        // Counted for each drawing: one click can add number 3 to one and number 1 to another.
        revision.number = models().GetLastRevision(drawing) + 1;
        fromValues(revision, true);
        // Only the first date gets today when it is empty; the others stay 0.
        if (!revision.date[0]) revision.date[0] = today();
        return crud.Insert(revision);
    });
    if (last) {
        // Ticks first, as toValues loads only ticked fields. Then the new revision is shown as the
        // start of yet another, beside a blank number.
        setEnables(1);
        fill(last, 0);
    }
    return 0;
}

int dia_mod_revh_modify_cb(const char*) {
    const diaCurrentDialogScope_c scope{dialog};
    bool isDone = false, doOthersKeepTheirs = false;
    {
        // Lives as long as the change runs, in which fromValues asks what is kept, and ends before
        // the fields are read again.
        const diaWithoutUntouched_c untouched(selectedDrawings());
        doOthersKeepTheirs = bool(untouched);
        isDone = changeDrawings(TickedDates, [](productmodel::DbStructCrud_i& crud, int drawing) {
            Revision_t revision;
            // With 3 chosen, a drawing that has only revisions 1 and 2 is left as it is. The
            // stored revision is read first so that unticked fields survive the update.
            if (!models().GetRevision(drawing, chosenNumber(drawing), revision)) return false;
            fromValues(revision, false);
            return crud.Update(revision);
        });
    }
    if (!isDone) return 0;
    readFields();  // with all ticks again
    const int shown = selectedDrawings().front();
    // A blank number now gives way to the revision that was changed: if the newest is 4, the
    // dialog shows 4. A drawing without revisions leaves the dialog alone.
    if (chosenNumber(shown)) fill(shown, chosenNumber(shown));
    if (doOthersKeepTheirs) diaTellOfUntouched();
    return 0;
}

int dia_mod_revh_delete_cb(const char*) {
    bool isAnyDeleted = false, isAnyOlder = false;
    const int last = changeDrawings(NoDates, [&](productmodel::DbStructCrud_i& crud, int drawing) {
        const int number = chosenNumber(drawing);
        Revision_t revision;
        // Compared for each drawing: with 2 chosen, one whose last revision is 2 loses it, while
        // one whose last is 3 keeps both.
        const bool isNewest = number && number == models().GetLastRevision(drawing);
        const bool isDeleted = isNewest && models().GetRevision(drawing, number, revision) && crud.Delete(revision);
        isAnyDeleted |= isDeleted;
        isAnyOlder |= number && !isNewest;
        return isDeleted;
    });
    // One deletion is enough to move the dialog on; older revisions that stayed are mentioned only
    // if nothing was deleted.
    if (isAnyDeleted) {
        setEnables(1);
        fill(last, 0);
    } else if (isAnyOlder) {  // what was chosen stays so
        msgShowNumbered(msgOnlyNewestRevisionGoes, msgPromptAndBell);
    } else if (last) {
        // When last is 0, changeDrawings has already told the user why, so no second message
        // follows.
        msgShowByMode("info", "choose_revision_to_delete", msgPromptAndBell);
    }
    return 0;
}

// The first selected drawing that has the chosen number is shown, and the search stops there. For
// a blank it is the newest revision of the first drawing that has any, and its number replaces the
// blank. If none has it, the dialog stays as it is.
int dia_mod_revh_number_optionm_cb(const char*) {
    const diaCurrentDialogScope_c scope{dialog};
    readFields();
    for (const int drawing : selectedDrawings()) {
        Revision_t revision;
        if (!models().GetRevision(drawing, chosenNumber(drawing), revision)) continue;
        toValues(revision);
        grSetText(values.revh_number, std::to_string(revision.number));
        showFields();
        noteShown(drawing);
        break;
    }
    return 0;
}

int dia_mod_revh_onoff_cb(const char*) {
    const diaCurrentDialogScope_c scope{dialog};
    readFields();
    // The tick of the mark decides for all: when it is on, a mixed state goes all off, otherwise
    // all on. The fields were read before, so typed texts survive.
    setEnables(!values.revh_mark_enable);
    showFields();
    return 0;
}

void dia_revision_refresh() {
    // The listener stays registered after the dialog is closed, so this is asked each time.
    if (!diaIsDialogDisplayed(dialog)) return;
    const std::vector<int> drawings = selectedDrawings();
    fill(drawings.empty() ? 0 : drawings.front(), 0);
}

int dia_display_revision_attr_dialog() {
    // A static is initialised once, so opening the dialog again adds no second listener. The other
    // callback shows the dates after a file was loaded, as they are not among the fields of the
    // dialog table.
    [[maybe_unused]] static const bool isListening = [] {
        gr_drawing_list_add_selection_listener(dia_revision_refresh);
        return diaRegisterLoadAllCallback([](const char* loaded, const char*, int) {
                   if (std::string(loaded) == dialog) showDates();
               }) != 0;
    }();
    // The defaults have all entries ticked, so the refresh below loads every one of them.
    values = {};
    if (!diaShowKitDialog(dialog, dialog, &values)) return 0;
    {
        const diaCurrentDialogScope_c scope{dialog};
        FillAttributeFileOptionMenu("get_menu", ".rvh");
    }
    dia_revision_refresh();
    return 0;
}

// What a saved file holds. Unlike the dialog table it has the dates, as numbers, and extra5.
#define EACH(F)                                                                                                                          \
    F(revh_mark), F(revh_date1), F(revh_date2), F(revh_date3), F(revh_text1), F(revh_text2), F(revh_text3), F(revh_number),              \
        F(revh_mark_enable), F(revh_text1_enable), F(revh_text2_enable), F(revh_text3_enable), F(revh_text4), F(revh_text5),             \
        F(revh_text6), F(revh_text7), F(extra5), F(revh_text4_enable), F(revh_text5_enable), F(revh_text6_enable), F(revh_text7_enable), \
        F(extra5_enable), F(aInFile), F(aOutFile)
#define IN_FILE(member) GR_FIELD(dia_rev_handl_t, member)
constexpr gr_resource_field_t fileFields[] = {EACH(IN_FILE)};
// The name of a field is that of the member with a prefix: revh_mark becomes mod_revh_mark.
#define IN_DIALOG(member) DA_FIELD(dia_rev_handl_t, "mod_" #member, member)
constexpr da_field_t dialogFields[] = {IN_DIALOG(revh_mark),
                                       IN_DIALOG(revh_text1),
                                       IN_DIALOG(revh_text2),
                                       IN_DIALOG(revh_text3),
                                       IN_DIALOG(revh_text4),
                                       IN_DIALOG(revh_text5),
                                       IN_DIALOG(revh_text6),
                                       IN_DIALOG(revh_text7),
                                       IN_DIALOG(revh_number),
                                       IN_DIALOG(revh_mark_enable),
                                       IN_DIALOG(revh_text1_enable),
                                       IN_DIALOG(revh_text2_enable),
                                       IN_DIALOG(revh_text3_enable),
                                       IN_DIALOG(revh_text4_enable),
                                       IN_DIALOG(revh_text5_enable),
                                       IN_DIALOG(revh_text6_enable),
                                       IN_DIALOG(revh_text7_enable),
                                       DA_FIELD(dia_rev_handl_t, "get_menu", aInFile),
                                       DA_FIELD(dia_rev_handl_t, "saveas_file", aOutFile),
                                       {}};

}  // namespace

DA_RECORD(dia_rev_handl_t);
DA_DIALOG(dia_mod_revh_dialog, dialogFields);
DA_CALLBACK(dia_mod_revh_add_cb);
DA_CALLBACK(dia_mod_revh_modify_cb);
DA_CALLBACK(dia_mod_revh_delete_cb);
DA_CALLBACK(dia_mod_revh_number_optionm_cb);
DA_CALLBACK(dia_mod_revh_onoff_cb);
DA_CALLBACK(dia_display_revision_attr_dialog);
DA_CALLBACK_AS(dia_display_revision_attr_activ_dialog, dia_display_revision_attr_dialog);

dia_rev_handl_t* dia_revision_record() { return &values; }
gr_resource_t diaRevisionLayout() { return {"dia_rev_handl_t", fileFields}; }

void diaShowRevisionDate(const char* field, int date) {
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE");
    // 0 becomes an empty field, which diaReadRevisionDate is to give back as 0.
    diaSetFieldValue(field, date ? tools::Date_c(date).GetString(isImperial).c_str() : "");
}

int diaReadRevisionDate(const char* field) {
    optOptions_c& options = optOptions_c::Get();
    char text[80] = "";
    if (!diaGetFieldValue(field, text)) return 0;
    const int64_t date = tools::parse_date_string(text, options.GetBool("QZ_IMPERIAL_DATE"), options.GetBool("QZ_IMPERIAL_TIME"));
    // The parser gives 64 bits and the record holds an int. A value that doesn't fit counts as no
    // date instead of wrapping round to another day.
    return std::in_range<int>(date) ? int(date) : 0;
}
