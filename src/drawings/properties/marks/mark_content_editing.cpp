// Changing what a mark says: both lists of mark_content_lists.h, their buttons, and the small dialogs that ask for texts and symbols.

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <functional>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/controls/font_chooser.h"
#include "dialogs/controls/table_control.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/properties/marks/mark_catalogues.h"
#include "drawings/properties/marks/mark_content_lists.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/symbol_files.h"
#include "fundora/text.h"
#include "plana/pullout.h"
#include "reports/content/content_attributes.h"

namespace {

using Row_t = gr_mark_content_t;
// What most callbacks return. done is 0, so a plain return 0 says the same.
enum Answer_e { done = 0, nothingDone = 1 };

bool isFrame(int type) { return type == MARK_FRAME_START || type == MARK_FRAME_END; }
// The rows that take a font, a height and a text colour. A MARK_SPACE is one of them; line feeds,
// back spaces and frame ends are not.
bool isFormatted(int type) { return !isFrame(type) && type != MARK_LINE_FEED && type != MARK_BACK_SPACE; }

// Positions count from 1. The row is a copy, so it can still be looked at after the row in the
// table is deleted.
struct Selected_s {
    int key = 0, position = 0;
    Row_t row{};
};
std::vector<Selected_s> selectedRows(const char* list) {  // from the top
    std::vector<int> keys, positions;
    diaTableGetSelection(list, keys, positions);
    // The callers take front() as the topmost row and back() as the lowest, whatever order the
    // table gives the selection in.
    std::ranges::sort(positions);
    std::vector<Selected_s> rows;
    for (const int position : positions) {
        Selected_s& selected = rows.emplace_back();
        selected.position = position;
        kit_dad_tablegetrow(list, &selected.key, &selected.position, &selected.row);
    }
    return rows;
}

// A dialog whose content is edited, current for the length of a scope.
struct Editor_c {
    // An unusable dialog or a definition without a kind leaves kind at 0 and the lists unset, so
    // the editor has to be tested before its lists are used.
    explicit Editor_c(const char* dialog, const char* field = nullptr) : fields(dialog, field), row(&fields.Row()) {
        kind = fields ? gr_mark_kind_of_set(row->pDefinitionName) : 0;
        if (kind) lists = gr_mark_lists(kind);
    }
    explicit operator bool() const { return kind != 0; }
    const char* Name() const { return row->pDialogName; }

    // Position 0 means at the end; any other puts the element in front of the row that stands
    // there now.
    bool Insert(Row_t element, int position) {
        const std::vector<Row_t> before = gr_mark_read_list_rows(lists.content);
        // Runs from the bottom so that a deletion does not shift the rows still to be looked at. A
        // new template clears the whole list; any other element removes just a template. After a
        // deletion the old position says nothing, so the element goes to the end.
        for (int at = int(before.size()); at > 0; --at)  // a template stands alone
            if (element.type == MARK_TEMPLATE || before[at - 1].type == MARK_TEMPLATE) {
                diaTableDeleteRows(lists.content, 0, at, 0);
                position = 0;
            }
        if (position > std::ssize(before)) position = 0;  // rows were deleted while the user typed
        gr_mark_refresh_element_text(element, Name());
        gr_mark_insert_row(Name(), lists.content, position, element);
        return KeepIfItFits(before);
    }
    // To be called after a change, with the rows read before it. If the content can no longer be
    // put into text, the old rows come back, the user is told, and the answer is false.
    bool KeepIfItFits(const std::vector<Row_t>& before) {  // a text of limited length keeps the content
        if (gr_mark_content_list_to_text(lists.content)) {
            SwitchOn();
            return true;
        }
        diaTableDeleteAllRows(lists.content);
        // Each row goes to the end, which gives the old order again.
        for (const Row_t& old : before) gr_mark_insert_row(Name(), lists.content, 0, old);
        msgShowMessageDialog("dialog_err", "mark_content_too_long");
        return false;
    }
    // Turns on the check box that belongs to the content, which has a name of its own in the
    // dialogs of dimension groupings.
    void SwitchOn() {
        const char* enable = gr_mark_grouping_kind(kind) ? "grCheckDimensionGrouping_en" : gr_mark_field("gr_content_en");
        diaEnableOnCB(fields.Window(), lists.content, enable);
    }

    // Must stand before row, which the constructor takes from it: members are initialized in the
    // order of their declaration.
    grMarkFields_c fields;
    const gr_attr_dialog_t* row;
    int kind = 0;
    grMarkLists_s lists{};
};

// Unit, precision and format are left alone.
void applyFont(Row_t& row, const gr_mark_font_at_t& font) {
    grSetText(row.font_name, font.font_name);
    row.colour = font.text_colour;
    row.height = font.height;
}

// Dialogs that ask what an element shall say
// ------------------------------------------------------------------------------------------------------------------

enum Merge_e { groupText = 2, groupSeparator, allDistances, blockSeparator, severalBlocks = 8, oneBlock };

void show(const char* field, const char* text) { diaSetFieldValue(field, text); }
// Where the field gives no value, the text keeps what it had.
template <size_t Size>
void read(const char* field, char (&text)[Size]) {
    char typed[1024] = "";
    if (diaGetFieldValue(field, typed)) grSetText(text, typed);
}

void showSymbol(const Row_t& row) {  // "library@number"
    const std::string_view reference = row.text;
    // "bramix@0" is shown as library bramix and number 0. Without an @ the whole text is the
    // library, and the number is 0, as it is when it cannot be read.
    const size_t at = reference.find('@');
    const int32_t number = at == reference.npos ? 0 : tools::ReadInteger(reference.substr(at + 1)).value_or(0);
    show("symbol_io", std::string(reference.substr(0, at)).c_str());
    diaSetFieldValue("symbol_number", &number);
}

void readSymbol(Row_t& row) {
    char library[200] = "";
    int32_t number = 0;
    read("symbol_io", library);
    diaGetFieldValue("symbol_number", &number);
    // The @ is written even if the text had none, so "bramix" comes back as "bramix@0".
    grSetText(row.text, std::string(library) + '@' + std::to_string(number));
}

void showDistances(const Row_t& row) {
    show("gr_merge_cc_text", row.merge[groupText]);
    show("gr_merge_dist_separator", row.merge[groupSeparator]);
    // The parts of merge are texts, so the check box is kept as "1" or "0"; anything but "1" shows
    // as off.
    const int32_t all = row.merge[allDistances] == std::string_view("1");
    diaSetFieldValue("gr_merge_all_cc_dist_option", &all);
}

void readDistances(Row_t& row) {
    read("gr_merge_cc_text", row.merge[groupText]);
    read("gr_merge_dist_separator", row.merge[groupSeparator]);
    int32_t all = 0;
    diaGetFieldValue("gr_merge_all_cc_dist_option", &all);
    grSetText(row.merge[allDistances], all ? "1" : "0");
}

// Works on the current dialog, so the caller must have made the prompt current. One scale goes
// with PULLOUT_SCALED, the pair of x and y with PULLOUT_SCALED_APART, and for other types all
// three fields are greyed.
void enablePulloutScales() {
    int32_t type = 0;
    if (!diaGetFieldValue("pullout_scale_type", &type)) return;
    diaSetFieldAttributeFlag("gr_pullout_scaling", diaFieldSensitive, type == PULLOUT_SCALED);
    for (const char* field : {"gr_pullout_scaling_x", "gr_pullout_scaling_y"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, type == PULLOUT_SCALED_APART);
}

int grScaleTypeChangedCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    enablePulloutScales();
    return 0;
}

using Pullout_t = std::array<int32_t, std::size(Row_t().pullout)>;
// Showing and reading both go through these two tables, so a field added here is served both ways.
// They are separate because scales are doubles and choices are 32-bit integers.
constexpr std::pair<const char*, double drPullout_s::*> pulloutScales[] = {{"gr_pullout_scaling", &drPullout_s::scale},
                                                                           {"gr_pullout_scaling_x", &drPullout_s::scaleX},
                                                                           {"gr_pullout_scaling_y", &drPullout_s::scaleY}};
constexpr std::pair<const char*, int32_t drPullout_s::*> pulloutChoices[] = {
    {"pullout_scale_type", &drPullout_s::scaleType},     {"gr_pullout_rot_axis", &drPullout_s::side},
    {"chkButExaggeration", &drPullout_s::exaggeration},  {"gr_pullout_endmarks", &drPullout_s::endMarks},
    {"gr_pullout_dimensions", &drPullout_s::dimensions}, {"chkButBendingRadius", &drPullout_s::bendingRadius},
    {"chkButBendingAngle", &drPullout_s::bendingAngle}};
void showPullout(const Row_t& row) {
    // The row keeps the pullout as plain integers. bit_cast demands equal sizes, so a change to
    // the size of drPullout_s stops the build until the row follows.
    const auto pullout = std::bit_cast<drPullout_s>(std::to_array(row.pullout));
    for (const auto& [field, value] : pulloutScales) diaSetFieldValue(field, &(pullout.*value));
    for (const auto& [field, value] : pulloutChoices) diaSetFieldValue(field, &(pullout.*value));
    // Comes after the fields are filled, because it goes by the scale type shown in the dialog.
    enablePulloutScales();
}

void readPullout(Row_t& row) {
    // Begins with what the row holds, so members without a field keep their values.
    auto pullout = std::bit_cast<drPullout_s>(std::to_array(row.pullout));
    // A scale that is zero, negative or not readable is passed over, and the former one stays.
    for (const auto& [field, value] : pulloutScales)
        if (double scale = 0; diaGetFieldValue(field, &scale) && scale > 0) pullout.*value = scale;
    for (const auto& [field, value] : pulloutChoices) diaGetFieldValue(field, &(pullout.*value));
    std::ranges::copy(std::bit_cast<Pullout_t>(pullout), row.pullout);
}

// One small dialog: the element type it belongs to, and how its fields are filled from a row and
// put back. Both functions expect the dialog to be current.
struct Prompt_s {
    int type;
    const char* dialog;
    void (*show)(const Row_t&);
    void (*read)(Row_t&);
};
// lastValues runs parallel to this list. The symbol must stay second, because its first value is
// set there by the index 1. Types that are missing here are added without a question.
constexpr Prompt_s prompts[] = {
    {MARK_TEXT, "gr_mark_text", [](const Row_t& row) { show("gr_text", row.text); }, [](Row_t& row) { read("gr_text", row.text); }},
    {MARK_SYMBOL, "gr_mark_symbol", showSymbol, readSymbol},
    {MARK_USER_ATTRIBUTE, "gr_mark_user_defined_attribute", [](const Row_t& row) { show("gr_text", row.value); },
     [](Row_t& row) { read("gr_text", row.value); }},
    {MARK_BLOCK_PREFIX, "gr_merge_block_prefix_dialog",
     [](const Row_t& row) {
         // oneBlock is part 9 of merge and severalBlocks part 8, so the fields stand in the
         // opposite order to the parts.
         show("gr_single_blocks_prefix", row.merge[oneBlock]);
         show("gr_multiple_blocks_prefix", row.merge[severalBlocks]);
     },
     [](Row_t& row) {
         read("gr_single_blocks_prefix", row.merge[oneBlock]);
         read("gr_multiple_blocks_prefix", row.merge[severalBlocks]);
     }},
    {MARK_BLOCK_SEPARATOR, "gr_merge_block_separator_dialog",
     [](const Row_t& row) { show("gr_merge_block_separator", row.merge[blockSeparator]); },
     [](Row_t& row) { read("gr_merge_block_separator", row.merge[blockSeparator]); }},
    {MARK_GROUP_DISTANCES, "gr_merge_groups_dist_dialog", showDistances, readDistances},
    {MARK_PULLOUT, "gr_mark_pullout", showPullout, readPullout},
    {MARK_TEMPLATE, "gr_mark_template", [](const Row_t& row) { gr_mark_template_fill(row.value); },
     [](Row_t& row) { grSetText(row.value, gr_mark_template_selected()); }},
};

// Every row gets all the defaults, though a prompt reads just its own part. finishPrompt replaces
// the whole row of its prompt, and the values last as long as the program runs.
std::array<Row_t, std::size(prompts)> lastValues = [] {  // each dialog begins with what it was given last
    std::array<Row_t, std::size(prompts)> rows{};
    for (Row_t& row : rows) {
        grSetText(row.merge[groupText], " c/c ");
        grSetText(row.merge[groupSeparator], "/");
        grSetText(row.merge[allDistances], "1");
        grSetText(row.merge[blockSeparator], " & ");
        std::ranges::copy(std::bit_cast<Pullout_t>(drPullout_s()), row.pullout);
        grSetText(row.merge[severalBlocks], "%NUMBER%");
        grSetText(row.merge[oneBlock], "1 pcs");
    }
    grSetText(rows[1].text, "bramix@0");
    return rows;
}();

// What the open prompt was asked for. The prompt answers in a later callback, so this has to be
// remembered until then. dialog names the dialog being edited, not the prompt, and is empty when
// nothing is asked. There is one of these, so opening another prompt replaces it.
struct Pending_s {
    std::string dialog;
    Row_t element{};
    int position = 0;
    bool isNew = false;
} pending;

// False: the type has no prompt, and the caller may insert the element at once. True: the prompt
// has taken over, and the list is changed when it is answered.
bool openPrompt(const Editor_c& editor, const Row_t& element, int position, bool isNew) {
    const auto prompt = std::ranges::find(prompts, element.type, &Prompt_s::type);
    if (prompt == std::end(prompts)) return false;
    // Still true when the prompt could not be displayed, so that the caller does not add an
    // element without its value. What was pending before stays.
    if (diaDisplayKitDialog(prompt->dialog, prompt->dialog, nullptr) != FNK_ERROR_OK) return true;
    pending = {editor.Name(), element, position, isNew};
    const diaCurrentDialogScope_c scope{prompt->dialog};
    // The same dialog serves adding and modifying, so one of its two buttons is shown and the
    // other hidden.
    for (const auto& [button, isWanted] : {std::pair{"gr_mark_prompt_ok", isNew}, {"gr_mark_prompt_modify", !isNew}}) {
        diaSetFieldAttributeFlag(button, diaFieldVisible, isWanted);
        diaSetFieldAttributeFlag(button, diaFieldSensitive, isWanted);
    }
    // A new element begins with the values given last, an existing one with its own.
    prompt->show(isNew ? lastValues[prompt - std::begin(prompts)] : element);
    return true;
}

// Where the element is now that its prompt was opened for: the list can be changed meanwhile. 0: gone.
int findAsked(const std::vector<Row_t>& rows, const Pending_s& asked) {
    // Rows have no lasting identity here, so type, text and value together stand for it.
    const auto isAsked = [&](const Row_t& row) {
        return row.type == asked.element.type && std::string_view(row.text) == asked.element.text &&
               std::string_view(row.value) == asked.element.value;
    };
    // The old place is tried first, since two rows can be equal. If the question was for row 3 and
    // row 1 has been deleted, row 3 no longer matches and the search finds the element at 2. The
    // position must be at least 1, which holds for rows that are modified.
    if (asked.position <= std::ssize(rows) && isAsked(rows[size_t(asked.position) - 1])) return asked.position;
    const auto found = std::ranges::find_if(rows, isAsked);
    return found == rows.end() ? 0 : int(found - rows.begin()) + 1;
}

// Takes the answer from the prompt, closes it, and only then turns to the dialog being edited,
// which is found again by its name.
int finishPrompt(const char* promptDialog, bool isNew) {
    const auto prompt = std::ranges::find(prompts, std::string_view(promptDialog), &Prompt_s::dialog);
    // Taken out and emptied in one step, so a second answer to the same prompt finds nothing to
    // do.
    const Pending_s asked = std::exchange(pending, {});
    if (prompt == std::end(prompts) || asked.dialog.empty()) return nothingDone;
    Row_t element = asked.element;
    if (isNew) std::ranges::copy(lastValues[prompt - std::begin(prompts)].pullout, element.pullout);  // also what no field shows
    {
        // In a block of its own: the prompt is current just while it is read, and no longer when
        // it is deleted or the other dialog becomes current.
        const diaCurrentDialogScope_c scope{promptDialog};
        prompt->read(element);
    }
    if (element.type == MARK_TEMPLATE && !*element.value) {  // the user has yet to choose
        // The prompt stays open, so the question is put back for the next click.
        pending = asked;
        return nothingDone;
    }
    // Remembered before the list is touched, so the values are offered again even when the content
    // turns out too long.
    lastValues[prompt - std::begin(prompts)] = element;
    diaDeleteKitDialog(promptDialog);
    Editor_c editor(asked.dialog.c_str());
    // The edited dialog need not be usable any more when the prompt is answered.
    if (!editor) return nothingDone;
    if (isNew) {
        // The font is the one set in the dialog now, not when the prompt was opened. A modified
        // element keeps the font it had.
        applyFont(element, gr_mark_default_font(*editor.row));
        return editor.Insert(element, asked.position) ? done : nothingDone;
    }
    // Read before the row is replaced, because KeepIfItFits restores from it.
    const std::vector<Row_t> before = gr_mark_read_list_rows(editor.lists.content);
    const int position = findAsked(before, asked);
    if (!position) return editor.Insert(element, 0) ? done : nothingDone;  // it was deleted meanwhile
    gr_mark_refresh_element_text(element, editor.Name());
    diaTableSetRow(editor.lists.content, 0, position, &element);
    return editor.KeepIfItFits(before) ? done : nothingDone;
}

int grMarkPromptOkCB(const char* dialog) { return finishPrompt(dialog, true); }
int grMarkPromptModifyCB(const char* dialog) { return finishPrompt(dialog, false); }

int grMarkPromptCancelCB(const char* dialog) {
    // Forgotten first, so a later answer cannot change the list.
    pending = {};
    diaDeleteKitDialog(dialog);
    return 0;
}

// Adding and removing
// -----------------------------------------------------------------------------------------------------------------------------------------

int grContentTableAddCB(const char* dialog, const char* field) {
    Editor_c editor(dialog, field);
    const auto offered = editor ? selectedRows(editor.lists.elements) : std::vector<Selected_s>();
    if (offered.empty()) return nothingDone;
    // With several elements selected, the topmost is added.
    Row_t element = offered.front().row;
    const auto selected = selectedRows(editor.lists.content);
    // In front of the topmost selected row of the content, or at the end when none is selected.
    const int position = selected.empty() ? 0 : selected.front().position;
    diaGetFieldValues();
    // The element goes into the list when finishPrompt is called, so there is nothing left to do
    // here.
    if (openPrompt(editor, element, position, true)) return done;
    applyFont(element, gr_mark_default_font(*editor.row));
    return editor.Insert(element, position) ? done : nothingDone;
}

int grContentTableAddFrameCB(const char* dialog, const char* field) {  // around the selected rows
    Editor_c editor(dialog, field);
    const auto selected = editor ? selectedRows(editor.lists.content) : std::vector<Selected_s>();
    if (selected.empty()) return nothingDone;
    diaGetFieldValues();
    const std::vector<Row_t> before = gr_mark_read_list_rows(editor.lists.content);
    const gr_mark_frame_at_t frame = gr_mark_default_frame(*editor.row);
    drMarkElement_s end;
    // Both ends carry the same new number. Deleting one end or changing its look finds the other
    // by it.
    end.pair = gr_mark_new_row_id(editor.Name());
    end.frame_type = frame.frame_type;
    end.colour = frame.line_colour;
    end.kind = MARK_FRAME_START;
    gr_mark_insert_row(editor.Name(), editor.lists.content, selected.front().position, gr_mark_row(end, editor.Name()));
    end.kind = MARK_FRAME_END;
    // One step to get behind the last selected row, and one for the start that was just put in
    // above. With rows 2 and 3 of 4 selected, the start goes to 2, the selected rows move to 3 and
    // 4, and the end goes to 5, in front of the former row 4. With row 4 selected it would be 6,
    // more than the 5 rows there are, so 0 puts it at the end.
    const int behind = selected.back().position + 2;
    gr_mark_insert_row(editor.Name(), editor.lists.content, behind > int(before.size()) + 1 ? 0 : behind, gr_mark_row(end, editor.Name()));
    return editor.KeepIfItFits(before) ? done : nothingDone;
}

int grContentTableDeleteCB(const char* dialog, const char* field) {  // a frame with both its ends
    Editor_c editor(dialog, field);
    const auto selected = editor ? selectedRows(editor.lists.content) : std::vector<Selected_s>();
    if (selected.empty()) return 0;
    diaTableDeleteSelectedRows(editor.lists.content);
    // The selected rows are gone from the table by now, and their copies tell which frames have
    // lost an end. If both ends were selected, no other is found.
    for (const Selected_s& deleted : selected) {
        if (!isFrame(deleted.row.type)) continue;
        // Read anew each time, because deleting another end shifts the rows behind it.
        const std::vector<Row_t> rest = gr_mark_read_list_rows(editor.lists.content);
        const auto other =
            std::ranges::find_if(rest, [&](const Row_t& row) { return isFrame(row.type) && row.pair_id == deleted.row.pair_id; });
        if (other != rest.end()) diaTableDeleteRows(editor.lists.content, 0, int(other - rest.begin()) + 1, 0);
    }
    editor.SwitchOn();
    return 0;
}

int grContentTable1DoubleClickCB(const char* dialog, const char* field) {
    const Editor_c editor(dialog, field);
    const auto selected = editor ? selectedRows(editor.lists.content) : std::vector<Selected_s>();
    // An element without a prompt has nothing to ask, and the double click does nothing.
    if (!selected.empty()) openPrompt(editor, selected.front().row, selected.front().position, false);
    return 0;
}

// Moves the topmost selected row by one place, by deleting it and putting it in again.
int move(const char* dialog, const char* field, int by) {
    Editor_c editor(dialog, field);
    const auto selected = editor ? selectedRows(editor.lists.content) : std::vector<Selected_s>();
    if (selected.empty()) return nothingDone;
    const Selected_s& moved = selected.front();
    const int to = moved.position + by;
    Row_t passed;
    // Row 1 cannot go up, as that would be place 0, and the last row cannot go down, as no row is
    // found there. passed is the row to change places with.
    if (to < 1 || !diaTableGetRowAt(editor.lists.content, to, &passed)) return nothingDone;
    if (isFrame(moved.row.type) && isFrame(passed.type)) return nothingDone;  // they would enclose each other crosswise
    diaTableDeleteRow(editor.lists.content, moved.key);
    // Counted after the deletion. Moving row 2 of 3 down gives place 3 while 2 rows are left, so
    // it goes to the end. Moving row 3 up gives place 2, in front of the row that was passed.
    const bool isLast = to > int(gr_mark_read_list_rows(editor.lists.content).size());
    gr_mark_insert_row(editor.Name(), editor.lists.content, isLast ? 0 : to, moved.row);
    // The new row is selected again, so the same button can be pressed repeatedly.
    diaTableSelectRow(editor.lists.content, 0, to, 0, true);
    editor.SwitchOn();
    return done;
}

int grMoveElementUpCB(const char* dialog, const char* field) { return move(dialog, field, -1); }
int grMoveElementDownCB(const char* dialog, const char* field) { return move(dialog, field, 1); }

// An entry of the menu tells what to do but not for which list, so gr_mark_set_content_popup
// leaves the name here.
std::string clickedList;  // whose popup menu was opened last

int grModifyMarkRowCB(const char* dialog, const char*, const char* what) {  // an entry of that menu
    const std::string_view wanted = what ? what : "";
    const char* list = clickedList.c_str();
    // Anything but these three words opens the prompt of the row, as a double click does.
    return wanted == "Up"       ? grMoveElementUpCB(dialog, list)
           : wanted == "Down"   ? grMoveElementDownCB(dialog, list)
           : wanted == "Remove" ? grContentTableDeleteCB(dialog, list)
                                : grContentTable1DoubleClickCB(dialog, list);
}

// What is selected
// --------------------------------------------------------------------------------------------------------------------------------------------

void setSensitive(const char* field, bool on) { diaSetFieldAttributeFlag(gr_mark_field(field), diaFieldSensitive, on); }
// "gr_remove_element" becomes "gr_merge_remove_element", and "FontContainer" becomes
// "merge_FontContainer".
void setSensitive(std::string name, bool isMerged, bool on) {  // merged content has buttons of its own
    if (isMerged) name.insert(name.starts_with("gr_") ? 3 : 0, "merge_");
    setSensitive(name.c_str(), on);
}

int grSelectMarkElementCB(const char* dialog, const char* field) {
    const Editor_c editor(dialog, field);
    if (!editor) return 0;
    const auto selected = selectedRows(editor.lists.elements);
    const bool canAdd = !selected.empty() && selected.front().row.type != MARK_NOT_ADDABLE;
    // Both buttons are set, without asking which tab is shown.
    setSensitive("gr_add_element", canAdd);
    setSensitive("gr_merge_add_element", canAdd);
    return 0;
}

// Tells whether units, precision and format mean anything for a row. The names listed count at
// once; for others the attribute's own description must say "Length".
bool isLength(const Row_t& row) {
    constexpr std::string_view lengths[] = {"LENGTH",       "DIAMETER", "HOLE.DIAMETER", "LONG_HOLE_X", "LONG_HOLE_Y", "LONGHOLE_MIN",
                                            "LONGHOLE_MAX", "CC",       "CC_MIN",        "CC_MAX",      "CC_EXACT",    "CC_TARGET",
                                            "proLENGTH",    "proWIDTH"};
    std::string texts[3];
    int decimals = 0;
    return std::ranges::count(lengths, std::string_view(row.value)) ||
           (GetContentAttributeInfo(row.value, texts, decimals) && texts[0] == "Length");
}

// Fills the fields below the list from one row. The unit fields have no counterpart for merged
// content, hence the empty names.
void showAttributes(const Editor_c& editor, const Row_t& row) {
    const bool isMerged = gr_mark_shows_merged_tab(editor.kind);
    const auto set = [&](const char* ordinary, const char* merged, const void* value) {
        diaSetFieldValue(gr_mark_field(isMerged ? merged : ordinary), value);
    };
    // These rows leave the fields as they are.
    if (row.type == MARK_LINE_FEED || row.type == MARK_BACK_SPACE || row.type == MARK_SPACE) return;
    // A frame end has a line colour in the place of the text colour, and no font or unit.
    if (isFrame(row.type)) {
        set("text_frame", "merge_text_frame", &row.frame_type);
        set("text_line_colour", "merge_text_line_colour", &row.colour);
        return;
    }
    set("font_name", "merge_font_name", row.font_name);
    set("text_colour", "merge_text_colour", &row.colour);
    set("height", "merge_height", &row.height);
    set("length_units", "", &row.unit);
    set("length_precision", "", &row.precision);
    set("length_format", "", &row.format);
}

int grSelectMarkContentCB(const char* dialog, const char* field) {
    const Editor_c editor(dialog, field);
    if (!editor) return 1;
    const auto selected = selectedRows(editor.lists.content);
    const auto isAny = [&](auto test) { return std::ranges::any_of(selected, [&](const Selected_s& s) { return test(s.row); }); };
    // For each selected frame end the other must be selected too, which makes two rows with its
    // number. With a start and a text selected but not the end, a new frame would cross the old
    // one, so the button for frames is greyed.
    const bool areFramesWhole = std::ranges::all_of(selected, [&](const Selected_s& s) {
        return !isFrame(s.row.type) || std::ranges::count_if(selected, [&](const Selected_s& other) {
                                           return isFrame(other.row.type) && other.row.pair_id == s.row.pair_id;
                                       }) == 2;
    });
    const bool isMerged = gr_mark_shows_merged_tab(editor.kind);
    setSensitive("gr_remove_element", isMerged, !selected.empty());
    // The test for whole frames is also true of an empty selection, so that is asked separately.
    setSensitive("gr_internal_frame", isMerged, !selected.empty() && areFramesWhole);
    for (const char* button : {"gr_move_element_up", "gr_move_element_down"}) setSensitive(button, isMerged, selected.size() == 1);
    setSensitive("FontContainer", isMerged, isAny([](const Row_t& row) { return row.type != MARK_LINE_FEED && !isFrame(row.type); }));
    // Hidden rather than greyed when no selected row is a length.
    diaSetFieldAttributeFlag(gr_mark_field("UnitContainer"), diaFieldVisible, isAny(isLength));
    // With several rows selected, the fields show the values of the topmost.
    if (!selected.empty()) showAttributes(editor, selected.front().row);
    return 1;
}

// Fonts, frames and units of the selected rows
// -----------------------------------------------------------------------------------------------------------------

int grModifyFrameOrFontCB(const char* dialog, const char* field) {
    Editor_c editor(dialog, field);
    if (!editor || !field) return nothingDone;
    std::string_view changed = field;
    // Without a dot, find gives npos, and npos + 1 is 0, so nothing is cut off. A field
    // "panel.merge_height" ends up as "height".
    changed.remove_prefix(changed.find('.') + 1);  // the place of a panel
    if (changed.starts_with("merge_")) changed.remove_prefix(6);
    if (changed == "height") {
        double height = 0;
        diaGetFieldValue(field, &height);
        // A minus sign is dropped and the height written back, before diaGetFieldValues takes the
        // values over. A height of zero is not written back, and further down it changes no row.
        height = std::abs(height);
        if (height > 0) diaSetFieldValue(field, &height);
    }
    diaGetFieldValues();
    const gr_mark_font_at_t font = gr_mark_default_font(*editor.row);
    const gr_mark_frame_at_t frame = gr_mark_default_frame(*editor.row);
    const gr_mark_unit_at_t unit = gr_mark_default_unit(*editor.row);

    const auto selected = selectedRows(editor.lists.content);
    // Changes are made in this copy, while before stays as it was for the comparison and for
    // KeepIfItFits.
    std::vector<Row_t> rows = gr_mark_read_list_rows(editor.lists.content);
    const std::vector<Row_t> before = rows;
    // Gives the change to selected rows of the right sort: frame ends or formatted elements. For
    // frames the other end is changed as well, even if it is not selected, so that both keep the
    // same look.
    const auto change = [&](bool frames, const std::function<void(Row_t&)>& give) {
        for (const Selected_s& s : selected) {
            if (frames ? !isFrame(s.row.type) : !isFormatted(s.row.type)) continue;
            for (Row_t& row : rows)
                if (&row == &rows[s.position - 1] || (frames && isFrame(row.type) && row.pair_id == s.row.pair_id)) give(row);
        }
    };
    if (changed == "length_units" || changed == "length_format" || changed.find("length_precision") != changed.npos)
        change(false, [&](Row_t& row) {  // a number or a weight has none of these
            // Unit, precision and format are given together, whichever of the three was changed.
            if (isLength(row)) {
                row.unit = unit.Unit;
                row.precision = unit.Precision;
                row.format = unit.Format;
            }
        });
    else if (changed == "text_frame")
        change(true, [&](Row_t& row) { row.frame_type = frame.frame_type; });
    else if (changed == "text_line_colour")
        change(true, [&](Row_t& row) { row.colour = frame.line_colour; });
    else if (changed == "text_colour")
        change(false, [&](Row_t& row) { row.colour = font.text_colour; });
    else if (changed == "font_name")
        change(false, [&](Row_t& row) { grSetText(row.font_name, font.font_name); });
    else if (changed == "height" && font.height > 0)
        change(false, [&](Row_t& row) { row.height = font.height; });
    else
        return nothingDone;
    // Both vectors began equal, so rows whose bytes differ are those that were changed. The others
    // are neither written back nor marked.
    for (size_t i = 0; i < rows.size(); ++i)
        if (std::memcmp(&rows[i], &before[i], sizeof(Row_t)) != 0) {
            rows[i].font_changed = 1;
            diaTableSetRow(editor.lists.content, 0, int(i) + 1, &rows[i]);
        }
    return editor.KeepIfItFits(before) ? done : nothingDone;
}

int gratSelectFontCB(const char* dialog, const char*, const char* field) {
    {
        // Ends with the block, since grModifyFrameOrFontCB makes the dialog current for itself.
        const diaCurrentDialogScope_c scope{dialog};
        char current[256] = "";
        diaGetFieldValue(field, current);
        const char* font = diaChooseFont(dialog, current);
        // No font was chosen: the field, its check box and the rows stay as they are.
        if (!font) return -1;
        diaSetFieldValue(field, font);
        diaEnableOnCB(dialog, field, (std::string(field) + "_enable").c_str());
    }
    // Goes on as if the font had been entered in the field, so the selected rows take it.
    grModifyFrameOrFontCB(dialog, field);
    return 0;
}

int grMarkChangeTabPageCB(const char* dialog, const char* field) {
    if (const grMarkFields_c fields{dialog, field}) gr_mark_change_table(fields.Row().pDialogName);
    return 0;
}

}  // namespace

// Compares just the end, because the name can have the place of a panel in front.
bool gr_mark_is_content_list(std::string_view field) {
    return field.ends_with("gr_mark_selected_elements") || field.ends_with("gr_merge_selected_elements");
}

void gr_mark_set_content_popup(const char* dialog, const char* list) {
    const Editor_c editor(dialog, list);
    if (!editor) return;
    const auto selected = selectedRows(list);
    constexpr std::pair<int, const char*> menus[] = {{MARK_TEXT, "mark_content_popup_1"},
                                                     {MARK_SYMBOL, "mark_content_popup_2"},
                                                     {MARK_USER_ATTRIBUTE, "mark_content_popup_3"},
                                                     {MARK_TEMPLATE, "mark_content_popup_4"}};
    // A menu belongs to one row of a type that can be modified. With several rows, none, or
    // another type, the table is given null instead.
    const auto menu =
        selected.size() == 1 ? std::ranges::find(menus, selected.front().row.type, &std::pair<int, const char*>::first) : std::end(menus);
    kit_dao_setattributes(kit_dao_findobject(diaFindDialogObject(dialog), "table", list, 0),
                          {{"POPUPMENU", menu == std::end(menus) ? nullptr : menu->second}});
    // Kept for grModifyMarkRowCB, which runs when an entry of the menu is chosen.
    clickedList = list;
}

// For callers that do not know which button was meant: what the prompt was opened for decides.
// With nothing pending it gives nothingDone.
int gr_mark_finish_prompt(const char* promptDialog) { return finishPrompt(promptDialog, pending.isNew); }

// The names by which dialogs call these functions. A callback registered under another name runs
// the same function, which learns the dialog and field from its arguments.
DA_CALLBACK(grContentTableAddCB);
DA_CALLBACK_AS(grElementTableDoubleClickCB, grContentTableAddCB);
DA_CALLBACK(grContentTableAddFrameCB);
DA_CALLBACK(grContentTableDeleteCB);
DA_CALLBACK(grContentTable1DoubleClickCB);
DA_CALLBACK(grMoveElementUpCB);
DA_CALLBACK(grMoveElementDownCB);
DA_CALLBACK(grSelectMarkElementCB);
DA_CALLBACK(grSelectMarkContentCB);
DA_CALLBACK(grScaleTypeChangedCB);
DA_CALLBACK(grMarkPromptOkCB);
DA_CALLBACK(grMarkPromptModifyCB);
DA_CALLBACK(grMarkPromptCancelCB);
DA_CALLBACK(grModifyMarkRowCB);
DA_CALLBACK(grModifyFrameOrFontCB);
DA_CALLBACK(gratSelectFontCB);
DA_CALLBACK(grMarkChangeTabPageCB);

// What things must have in common to be dimensioned together
DA_CALLBACK_AS(grDimElementTableSelectCB, grSelectMarkElementCB);
// Groupings use the same lists and steps as marks; the kind of the dialog makes the difference,
// for instance in SwitchOn.
DA_CALLBACK_AS(grDimElementTableDoubleClickCB, grContentTableAddCB);
DA_CALLBACK_AS(grDimElementTableAddCB, grContentTableAddCB);
DA_CALLBACK_AS(grDimElementTableRemoveCB, grContentTableDeleteCB);
DA_CALLBACK_AS(grDimSelElementTableSelectCB, grSelectMarkContentCB);
DA_CALLBACK_AS(grDimSelElementTableDblClickCB, grContentTable1DoubleClickCB);
DA_CALLBACK_AS(grDimElementMoveElementUpCB, grMoveElementUpCB);
DA_CALLBACK_AS(grDimElementMoveElementDownCB, grMoveElementDownCB);

// The same by the names that each panel has for them
#define PANEL_CALLBACKS(panel)                                                            \
    DA_CALLBACK_AS(panel##SelectMarkElementCB, grSelectMarkElementCB);                    \
    DA_CALLBACK_AS(panel##ElementTableDoubleClickAddCB, grContentTableAddCB);             \
    DA_CALLBACK_AS(panel##ContentTableAddCB, grContentTableAddCB);                        \
    DA_CALLBACK_AS(panel##ContentTableAddFrameCB, grContentTableAddFrameCB);              \
    DA_CALLBACK_AS(panel##ContentTableDeleteCB, grContentTableDeleteCB);                  \
    DA_CALLBACK_AS(panel##ContentTableDoubleClickModifyCB, grContentTable1DoubleClickCB); \
    DA_CALLBACK_AS(panel##SelectContentCB, grSelectMarkContentCB);                        \
    DA_CALLBACK_AS(panel##ModifyFrameCB, grModifyFrameOrFontCB);                          \
    DA_CALLBACK_AS(panel##ModifyFontCB, grModifyFrameOrFontCB);                           \
    DA_CALLBACK_AS(panel##ModifyUnitCB, grModifyFrameOrFontCB);                           \
    DA_CALLBACK_AS(panel##MoveElementUpCB, grMoveElementUpCB);                            \
    DA_CALLBACK_AS(panel##MoveElementDownCB, grMoveElementDownCB)
// Each line makes twelve names: the first argument with endings such as ModifyFontCB. The endings
// for frame, font and unit all lead to grModifyFrameOrFontCB, which tells them apart by the field.
PANEL_CALLBACKS(gratPanelNeighborReinforcementMark);
PANEL_CALLBACKS(gratPanelPartMark);
PANEL_CALLBACKS(gratPanelBoltMark);
PANEL_CALLBACKS(gratPanelNeighborPartMark);
PANEL_CALLBACKS(gratPanelSurfaceTreatmentMark);
PANEL_CALLBACKS(gratPanelConnectionMark);
PANEL_CALLBACKS(gratPanelReinforcementMark);
// Tabs and font buttons are kept out of the macro: the panels for surfaces and connections have no
// name for a change of tab here, and the font names do not follow one pattern.
DA_CALLBACK_AS(gratPanelPartMarkChangeTabPageCB, grMarkChangeTabPageCB);
DA_CALLBACK_AS(gratPanelBoltMarkChangeTabPageCB, grMarkChangeTabPageCB);
DA_CALLBACK_AS(gratPanelNeighborPartMarkChangeTabPageCB, grMarkChangeTabPageCB);
DA_CALLBACK_AS(gratPanelReinforcementMarkChangeTabPageCB, grMarkChangeTabPageCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMarkChangeTabPageCB, grMarkChangeTabPageCB);
DA_CALLBACK_AS(gratPanelPartMarkSelectFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelSelectBoltMarkFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelSelectNeighborPartMarkFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelSelectSurfaceTreatmentMarkFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelConnectionMarkSelectFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelReinforcementMarkFontCB, gratSelectFontCB);
// Merged content needs no functions of its own, because Editor_c finds the lists and the prefix
// "merge_" is dealt with inside.
DA_CALLBACK_AS(gratPanelReinforcementMergeSelectMarkElementCB, grSelectMarkElementCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeElementTableDoubleClickAddCB, grContentTableAddCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeSelectContentCB, grSelectMarkContentCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeTableDoubleClickModifyCB, grContentTable1DoubleClickCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeModifyFrameCB, grModifyFrameOrFontCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeModifyFontCB, grModifyFrameOrFontCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeMarkMoveElementUpCB, grMoveElementUpCB);
DA_CALLBACK_AS(gratPanelReinforcementMergeMarkMoveElementDownCB, grMoveElementDownCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMarkSelectFontCB, gratSelectFontCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMergeTableDoubleClickModifyCB, grContentTable1DoubleClickCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMarkModifyMergeFrameCB, grModifyFrameOrFontCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMarkModifyMergeFontCB, grModifyFrameOrFontCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMergeMarkMoveElementUpCB, grMoveElementUpCB);
DA_CALLBACK_AS(gratPanelNeighborReinforcementMergeMarkMoveElementDownCB, grMoveElementDownCB);
// The prompts can also be answered under these names, with the same pending question behind them.
DA_CALLBACK_AS(gratMarkPanelPromptOkCB, grMarkPromptOkCB);
DA_CALLBACK_AS(gratMarkPanelPromptModifyCB, grMarkPromptModifyCB);
DA_CALLBACK_AS(gratMarkPanelPromptCancelCB, grMarkPromptCancelCB);
