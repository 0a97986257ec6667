/*
 * Appends the section on an object's owner, GUID and changes. The GUID is the key under which the
 * history is loaded; owner and GUID are written first, and a history with entries then goes to
 * addEntries. That function reads the first entry straight away, so it must not be given an empty
 * history. Entries become text in one place, in short form for creation and last change and in
 * full for the list.
 */
#include "reports/inquiry/history_section.h"

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fundora/date.h"
#include "fundora/misc.h"
#include "reports/inquiry/attribute_section.h"

using namespace libhistory;

namespace {

// Pads without cutting, and adds one more blank so that a text wider than the column still stands
// apart from the next: "save" in a column of 10 takes 11 characters.
std::string column(std::string text, size_t width) {
    text.resize(std::max(text.size(), width), ' ');
    return text + ' ';
}

// Relies on the actions from INSERTED to NUMBERED being consecutive and in the order of names.
// Other values give "?".
const char* actionName(int action) {
    constexpr const char* names[] = {"insert", "update", "delete", "save", "numbering"};
    return action >= INSERTED && action <= NUMBERED ? names[action - INSERTED] : "?";
}

void addEntries(const HistoryData_c& history, io_inquire_lines_t& lines) {
    // A history may begin with something other than the insertion. The creation line then stays
    // but is empty.
    const bool knowsCreation = history[0].action == INSERTED;
    io_inquire_add_labelled_text(lines, "albl_Created", knowsCreation ? io_inquire_format_history_entry(history[0], true) : "");
    if (const std::optional<int> last = history.GetModifyIndex())
        io_inquire_add_labelled_text(lines, "albl_Modified", io_inquire_format_history_entry(history[*last], true));
    lines.insert(lines.end(), {"", "History"});
    for (int i = 0; i < history.GetItemCount(); ++i) lines.push_back(io_inquire_format_history_entry(history[i], false));
}

}  // namespace

std::string io_inquire_format_history_entry(const HistoryEntryItem_s& entry, bool isShort) {
    constexpr size_t longest = 511;
    optOptions_c& options = optOptions_c::Get();
    const std::string time = tools::get_date_time_string(entry.time, options.IsImperialDate(), options.IsImperialTime());
    // The separator appears just when both notes are filled: "a" and "b" give "a ## b", while "a"
    // alone stays "a".
    const std::string notes = entry.first + (entry.first.empty() || entry.second.empty() ? "" : " ## ") + entry.second;
    return tools::CutUtf8(column(time, 25) + (isShort ? "" : column(actionName(entry.action), 10)) + entry.user + ' ' + notes, longest);
}

bool io_inquire_add_history_of_object(int id, io_inquire_lines_t& lines) {
    const std::string guid = models().GetGuidText(id);
    if (guid.empty()) return false;
    HistoryData_c history(guid);
    const bool hasHistory = HistoryManager_c::GetInstance()->Load(history);
    // The model is asked for the owner only when no history could be loaded. An owner of 0 leaves
    // the text empty.
    const int owner = hasHistory ? 0 : models().GetOwnerId(id);
    io_inquire_add_empty_line(lines);
    io_inquire_add_labelled_text(lines, "albl_Owner", hasHistory ? history.GetOwner() : owner ? io_inquire_owner_name(owner) : "");
    io_inquire_add_labelled_text(lines, "GUID", guid);
    if (hasHistory && history.GetItemCount() > 0) addEntries(history, lines);
    return true;
}
