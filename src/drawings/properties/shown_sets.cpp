/*
 * Merges the present values of an object with what the user has entered in its dialog but not
 * given yet. For each dialog name it keeps a reader and two byte copies of the attribute set,
 * begun by grShowSetOf and dropped by grForgetShownSet. showAgain reads the object anew and renews
 * both copies, while grNoteGivenSet renews only the given one. Without such a record the other
 * calls leave the dialog alone.
 */
#include "drawings/properties/shown_sets.h"

#include <cstring>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/touched_fields.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/properties/tool_sets.h"
#include "drawings/properties/views/view_modification.h"

namespace {

using Bytes_t = std::vector<char>;

struct Shown_s {
    std::function<bool(void*)> read;
    Bytes_t before, given;  // before the last changes of the user, and as it was last shown or given
};
std::map<std::string, Shown_s, std::less<>> shownSets;  // by dialog

Bytes_t setOf(const gr_attr_dialog_t& row) {
    const char* const begin = static_cast<const char*>(row.pCurrentAttributes);
    return {begin, begin + row.AttributesSize};
}

void showAgain(const gr_attr_dialog_t& row, Shown_s& shown) {
    const diaCurrentDialogScope_c scope{row.pDialogName};
    if (!scope) return;
    diaGetFieldValues();
    const Bytes_t now = setOf(row);
    // Starts as a copy of the dialog's set, so a value that read doesn't write keeps what the
    // dialog has.
    Bytes_t own = now, next = now;
    if (!shown.read(own.data())) return;
    // A value still as given follows the object, a changed one stays: given 10 and object 12 turn
    // a shown 10 into 12, but leave a typed 15.
    gr_take_unchanged(gr_get_dialog_layout_name(row.pDialogName), next.data(), shown.given.data(), own.data());
    // Renewed before the early return, since the object's values are the new base even when the
    // fields need no change.
    shown.before = shown.given = own;
    if (next == now) return;
    const diaNotByUser_c onlyShown;
    std::memcpy(row.pCurrentAttributes, next.data(), next.size());
    diaSetFieldValues();
    if (row.pRefreshCB) row.pRefreshCB(row.pDialogName);
    RefreshOpenChildDialogs(row.pDialogName);
    grNoteFollowedSet(row, own);
}

}  // namespace

void grShowSetsAgain() {
    for (auto& [dialog, shown] : shownSets)
        if (const gr_attr_dialog_t* const row = FindAttributeDialog(dialog.c_str())) showAgain(*row, shown);
}

void grShowSetAgain(const gr_attr_dialog_t& row) {
    if (const auto shown = shownSets.find(std::string_view(row.pDialogName)); shown != shownSets.end()) showAgain(row, shown->second);
}

void grShowSetOf(const gr_attr_dialog_t& row, std::function<bool(void*)> read) {
    shownSets[row.pDialogName] = {std::move(read), setOf(row), setOf(row)};
}

void grForgetShownSet(const gr_attr_dialog_t& row) { shownSets.erase(row.pDialogName); }

void grNoteGivenSet(const gr_attr_dialog_t& row) {
    if (const auto shown = shownSets.find(std::string_view(row.pDialogName)); shown != shownSets.end()) shown->second.given = setOf(row);
}

bool grUntickGiven(const gr_attr_dialog_t& row) {
    const auto shown = shownSets.find(std::string_view(row.pDialogName));
    const std::string_view layout = gr_get_dialog_layout_name(row.pDialogName);
    if (shown == shownSets.end() || !gr_untick_given_before(layout, row.pCurrentAttributes, shown->second.given.data())) return false;
    const diaNotByUser_c onlyShown;
    diaSetFieldValues();
    return true;
}

void grKeepOwnValues(const gr_attr_dialog_t& row, void* set, const void* own) {
    const auto found = shownSets.find(std::string_view(row.pDialogName));
    if (found == shownSets.end()) return;
    Shown_s& shown = found->second;
    const std::string_view layout = gr_get_dialog_layout_name(row.pDialogName);
    Bytes_t now = setOf(row);
    // Ticks go only into the copy. With new changes the given state becomes the base; without any,
    // the older base stays, so giving the same set once more still finds the user's last changes.
    if (gr_tick_where_different(layout, now.data(), shown.given.data(), now.data())) shown.before = shown.given;
    gr_take_unchanged(layout, set, shown.before.data(), own, gr_only_beside_changed);
}
