// Sizes of paper: fixed ones, and one that is calculated from what the drawing shows.

#include <cstdio>
#include <iterator>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/layout/layout_dialog.h"
#include "drawings/layout/layout_records.h"
#include "drawings/layout/list_fields.h"

namespace {

constexpr char fixedDialog[] = "gr_fixed_size", calculatedDialog[] = "gr_calc_size", list[] = "gr_fixed_size_list";

struct gr_fixed_t {
    char name[64] = "";
    double width = 0, height = 0;
    int32_t sheet = 0;
} fixedRecord;
// The initial values are shown as long as the layout has no calculated size, and the four sheets
// then stand on the blank item.
struct gr_calc_t {
    double stepX = 20, stepY = 20, maxX = 840, maxY = 2000;
    int32_t sheets[4] = {};
} calculatedRecord;
DA_RECORD(gr_fixed_t);
DA_RECORD(gr_calc_t);
constexpr da_field_t fixedFields[] = {DA_FIELD(gr_fixed_t, "gr_selected_fixed_size", name),
                                      DA_FIELD(gr_fixed_t, "gr_fixed_size_width", width),
                                      DA_FIELD(gr_fixed_t, "gr_fixed_size_height", height),
                                      DA_FIELD(gr_fixed_t, "gr_fixed_size_sheet", sheet),
                                      {}};
constexpr da_field_t calculatedFields[] = {DA_FIELD(gr_calc_t, "gr_calc_size_h_step", stepX),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_v_step", stepY),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_h_max", maxX),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_v_max", maxY),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_sheet1", sheets[0]),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_sheet2", sheets[1]),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_sheet3", sheets[2]),
                                           DA_FIELD(gr_calc_t, "gr_calc_size_sheet4", sheets[3]),
                                           {}};
DA_DIALOG(gr_fixed_size, fixedFields);
DA_DIALOG(gr_calc_size, calculatedFields);

constexpr const char* calculatedMenus[] = {"gr_calc_size_sheet1", "gr_calc_size_sheet2", "gr_calc_size_sheet3", "gr_calc_size_sheet4"};

// Working copies of the two dialogs, in records of one kind so that commit() serves both.
// calculated holds one size at most after a refresh.
grLayoutRecords_c<gr_layout_size_t> fixed, calculated;

// The sheets come from the layout, not from the sheet dialog, so one that was added there is
// offered only after its commit.
void fillSheetMenu(const char* field) {
    gr_styl_fill_list(field, GR_MENU_WITH_BLANK, grLayoutItems(grLayouts().ListSheets(grCurrentLayout())));
}

// Fixed sizes
// --------------------------------------------------------------------------------------------------------------------------------------

void showFixed(int identifier) {
    const gr_layout_size_t* size = fixed.Find(identifier);
    fixedRecord = {};
    if (size) {
        std::snprintf(fixedRecord.name, sizeof fixedRecord.name, "%s", size->name);
        fixedRecord.width = size->width;
        fixedRecord.height = size->height;
        // A fixed size has one sheet, in the first place of the array; the calculated one uses the
        // others as well.
        fixedRecord.sheet = size->sheets[0];
    }
    diaSetFieldValues();
}

gr_layout_size_t typedFixed() {
    diaGetFieldValues();
    gr_layout_size_t size;
    std::snprintf(size.name, sizeof size.name, "%s", fixedRecord.name);
    size.width = fixedRecord.width;
    size.height = fixedRecord.height;
    size.sheets[0] = fixedRecord.sheet;
    return size;
}

int gr_fixed_size_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    showFixed(grListSelected(list));
    return 0;
}

int gr_add_fixed_size_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    gr_layout_size_t size = typedFixed();
    // Written as a negation of > 0 so that a width or height that is not a number is refused like
    // 0 or -5.
    if (!*size.name || !(size.width > 0 && size.height > 0)) return 0;
    // Also finds a deleted size, which Update() then brings back with its identifier instead of
    // adding a second one of that name.
    size.identifier = fixed.FindName(size.name);
    const gr_layout_size_t* known = fixed.Find(size.identifier);
    // Lengths are compared with a tolerance, the sheet exactly: 297.0005 against 297 is no change,
    // sheet 4 instead of 3 is one.
    if (known && known->state != GR_DELETED && grIsSameLength(known->width, size.width) && grIsSameLength(known->height, size.height) &&
        known->sheets[0] == size.sheets[0])
        return 0;
    if (size.identifier)
        fixed.Update(size);
    else
        size.identifier = fixed.Add(size);
    if (size.identifier) gr_styl_list_insert_sorted(list, size.name, size.identifier);
    return 0;
}

int gr_delete_fixed_size_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = typedFixed().name;
    if (name.empty()) return 0;
    // Looked up in the list rather than in the records, since these still know deleted sizes by
    // name until the commit.
    if (const int identifier = gr_styl_list_find_text(list, name)) {
        fixed.Delete(identifier);
        grListDelete(list, identifier);
    }
    showFixed(0);
    return 0;
}

void commit(grLayoutRecords_c<gr_layout_size_t>& sizes) {
    drLayout_c* layout = grCurrentLayout();
    sizes.Commit(
        [=](gr_layout_size_t& size) {
            // Only insertion needs to know the kind; changing and deleting use the same calls for
            // both.
            size.kind == 1 ? grLayouts().InsertFixedSize(layout, size) : grLayouts().InsertCalculatedSize(layout, size);
        },
        [=](const gr_layout_size_t& size) { grLayouts().ModifySize(layout, size); },
        [=](int identifier) { grLayouts().DeleteSize(layout, identifier); });
}

int gr_fixed_size_apply_cb(const char* dialog) {
    // If the name is empty or a length is not above 0, this adds nothing and the other edits are
    // still committed.
    gr_add_fixed_size_cb(dialog);  // what was typed last
    commit(fixed);
    return 0;
}

int gr_ml_fixed_cb(const char* parent) {
    gr_layout_open_child_dialog(parent, fixedDialog, &fixedRecord, [] { fixed.Clear(); });
    grRefreshFixedSizes();
    return 0;
}

// The calculated size
// ------------------------------------------------------------------------------------------------------------------------------

void showCalculated() {
    calculatedRecord = {};
    if (!calculated.All().empty()) {
        const gr_layout_size_t& size = calculated.All().front();
        calculatedRecord = {size.step_x, size.step_y, size.max_x, size.max_y, {}};
        // Copies the whole array of the size, so that must not be longer than the four places
        // here; the way back in gr_calc_size_commit_cb() needs the reverse, hence four on both
        // sides.
        std::copy(std::begin(size.sheets), std::end(size.sheets), calculatedRecord.sheets);
    }
    diaSetFieldValues();
}

int gr_calc_size_commit_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    gr_layout_size_t size;
    std::snprintf(size.name, sizeof size.name, "calculated");
    size.kind = 2;
    size.step_x = calculatedRecord.stepX;
    size.step_y = calculatedRecord.stepY;
    size.max_x = calculatedRecord.maxX;
    size.max_y = calculatedRecord.maxY;
    std::copy(std::begin(calculatedRecord.sheets), std::end(calculatedRecord.sheets), size.sheets);
    // The name is the same each time, so the first commit adds the size and a later one finds and
    // updates it.
    size.identifier = calculated.FindName(size.name);
    if (!size.identifier)
        calculated.Add(size);
    else
        calculated.Update(size);
    commit(calculated);
    return 0;
}

int gr_ml_calc_cb(const char* parent) {
    gr_layout_open_child_dialog(parent, calculatedDialog, &calculatedRecord, [] { calculated.Clear(); });
    grRefreshCalculatedSize();
    return 0;
}

// Sheets come and go
// -------------------------------------------------------------------------------------------------------------------------------

void refillSheetMenu(const char* field, const std::vector<int>& deleted) {
    // Read before the menu is filled, as that replaces its items, and written back afterwards.
    // With 7 chosen, deleting {7} leaves 0, the blank; deleting {5} keeps 7.
    int32_t chosen = 0;
    diaGetFieldValue(field, &chosen);
    fillSheetMenu(field);
    if (std::ranges::count(deleted, chosen)) chosen = 0;
    diaSetFieldValue(field, &chosen);
}

// Puts 0 where a deleted sheet was and tells whether there was one: {3, 7, 0, 0} with 7 deleted
// becomes {3, 0, 0, 0} and true.
bool forget(gr_layout_size_t& size, const std::vector<int>& deleted) {
    bool isChanged = false;
    for (int& own : size.sheets)
        if (std::ranges::count(deleted, own)) {
            own = 0;
            isChanged = true;
        }
    return isChanged;
}

}  // namespace

DA_CALLBACK(gr_ml_fixed_cb);
DA_CALLBACK(gr_fixed_size_list_cb);
DA_CALLBACK(gr_add_fixed_size_cb);
DA_CALLBACK(gr_delete_fixed_size_cb);
DA_CALLBACK(gr_fixed_size_apply_cb);
DA_CALLBACK(gr_ml_calc_cb);
DA_CALLBACK(gr_calc_size_commit_cb);

void grRefreshFixedSizes() {
    const diaCurrentDialogScope_c scope{fixedDialog};
    if (!scope) return;
    fixed.Load(grLayouts().ListFixedSizes(grCurrentLayout()));
    gr_styl_fill_list(list, GR_LIST, grLayoutItems(fixed.All()));
    // Before showFixed(), so that the menu has its items when its value is set.
    fillSheetMenu("gr_fixed_size_sheet");
    showFixed(0);
}

void grRefreshCalculatedSize() {
    const diaCurrentDialogScope_c scope{calculatedDialog};
    if (!scope) return;
    gr_layout_size_t size;
    // No calculated size gives an empty vector, and showCalculated() then leaves the defaults.
    calculated.Load(grLayouts().GetCalculatedSize(grCurrentLayout(), size) ? std::vector{size} : std::vector<gr_layout_size_t>());
    for (const char* menu : calculatedMenus) fillSheetMenu(menu);
    showCalculated();
}

void grSheetsChanged(const std::vector<int>& deleted) {
    // The menus are filled anew even when nothing was deleted, since sheets may have been added.
    if (const diaCurrentDialogScope_c scope{fixedDialog}) refillSheetMenu("gr_fixed_size_sheet", deleted);
    if (const diaCurrentDialogScope_c scope{calculatedDialog})
        for (const char* menu : calculatedMenus) refillSheetMenu(menu, deleted);
    if (deleted.empty()) return;
    drLayout_c* layout = grCurrentLayout();
    // What the layout has stored is changed at once, without waiting for a commit in the size
    // dialogs, which may not be open.
    std::vector<gr_layout_size_t> sizes = grLayouts().ListFixedSizes(layout);
    if (gr_layout_size_t size; grLayouts().GetCalculatedSize(layout, size)) sizes.push_back(size);
    for (gr_layout_size_t& size : sizes)
        if (forget(size, deleted)) grLayouts().ModifySize(layout, size);
    // The working copies as well, or a later commit from an open dialog would write the deleted
    // identifier back. Their state can stay as it is, since the stored sizes have just been
    // changed.
    for (auto* edited : {&fixed, &calculated})
        for (gr_layout_size_t& size : edited->All()) forget(size, deleted);
}
