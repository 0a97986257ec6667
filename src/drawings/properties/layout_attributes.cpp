/*
 * Runs the layout dialogs of drawings and carries their settings between the dialog record, files
 * and the drawing. Hooks fill the menus of layouts and sheets when a dialog is shown or loaded,
 * and the callbacks of the fields then keep sheets, sizes and greyed groups in step with what is
 * chosen. Both share lastLayout, which spares filling the sheets again for the same layout. The
 * functions further down check a record, copy it to a drawing or write the edited values and
 * report as bits what has changed.
 */
#include "drawings/properties/layout_attributes.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/attributes/enable_fields.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/record_layouts.h"
#include "plana/drawings.h"

namespace {

std::string lastLayout;  // for which the menu of sheets was filled; empty after the dialog was

// Empty if the field can't be read, which is different from " ", the entry for no layout.
std::string chosenLayout() {
    char name[64] = "";
    return kit_dad_getfieldvalue("gr_layout", name) == FNK_ERROR_OK ? name : "";
}

// A field that is missing counts as 0, so a check box that isn't there reads as off.
int valueOf(const char* field) {
    int value = 0;
    return kit_dad_getfieldvalue(field, &value) == FNK_ERROR_OK ? value : 0;
}

void setGroupSensitive(const char* group, int isSensitive) { kit_dad_setfieldgroupattribute(group, 0, &isSensitive); }

// Callbacks of the fields: dialog, field, its check box
// ------------------------------------------------------------------------------------

int gr_dl_layout_cb(const char* dialog, const char* field, const char* enable) {
    kit_dad_setcurrentdialog(dialog);
    const std::string layout = chosenLayout();
    if (layout == lastLayout) return 0;
    gr_layout_fill_sheets("gr_dl_sheet", layout);
    lastLayout = layout;
    const int firstSheet = 0;
    kit_dad_setfieldvalue("gr_dl_sheet", &firstSheet);
    return gr_switch_on_enable_field(dialog, field, enable);
}

// Switches off the check boxes that don't belong to the mode: taking the size in the fixed mode,
// size and sheet in the other. With a null enable it ticks no box, which is how greyFields uses
// it.
int gr_dl_size_searching_mode_cb(const char* dialog, const char* field, const char* enable) {
    if (dialog) kit_dad_setcurrentdialog(dialog);
    const bool isFixed = valueOf("gr_size_searching_mode");
    if (isFixed) {
        gr_switch_off_enable_field("gr_take_size_en");
    } else {
        gr_switch_off_enable_field("gr_dl_size_en");
        gr_switch_off_enable_field("gr_dl_sheet_en");
    }
    setGroupSensitive("gr_dl_free_w_group", !isFixed);
    setGroupSensitive("gr_dl_fixed_w_group", isFixed);
    return enable ? gr_switch_on_enable_field(dialog, field, enable) : 0;
}

int gr_dl_sheet_cb(const char* dialog, const char* field, const char* enable) {  // the sheet gets the width and height that stand below
    kit_dad_setcurrentdialog(dialog);
    const std::vector<gr_layout_size_t> sizes = gr_fixed_sizes_of_layout(chosenLayout());
    // The number of the sheet is its position in the same list that gr_layout_fill_sheets used. A
    // negative number becomes huge as size_t and fails the comparison too.
    if (const size_t chosen = size_t(valueOf(field)); chosen < sizes.size()) {
        kit_dad_setfieldvalue("gr_dl_width", &sizes[chosen].width);
        kit_dad_setfieldvalue("gr_dl_height", &sizes[chosen].height);
        // Ticks the box of the sizes as well, since the width and height were changed along with
        // the sheet.
        gr_switch_on_enable_field(dialog, "gr_dl_width", "gr_dl_size_en");
    }
    return gr_switch_on_enable_field(dialog, field, enable);
}

// The group is open just for the value 1. A null enable again means greying alone.
int gr_wdl_autoscale_cb(const char* dialog, const char* field, const char* enable) {
    if (dialog) kit_dad_setcurrentdialog(dialog);
    setGroupSensitive("gr_wdl_autoscale_w_group", valueOf("gr_wdl_autoscale") == 1);
    return enable ? gr_switch_on_enable_field(dialog, field, enable) : 0;
}

// Turns the result round: IncludedSinglePartFieldChanged gives 1 when it worked, this callback
// gives 0.
int grIncludedSinglePartChanged(const char* dialog, const char* field, const char* enable) {
    if (!dialog || !field) return 1;
    const int isDone = IncludedSinglePartFieldChanged(dialog, field);
    if (enable) gr_switch_on_enable_field(dialog, field, enable);
    return !isDone;
}

// Steps in the life of the dialogs
// -----------------------------------------------------------------------------------------------------------

void greyFields(const char* dialog) {  // where others leave no choice about them
    gr_dl_size_searching_mode_cb(dialog, "gr_size_searching_mode", nullptr);
    if (kit_dad_existfield("gr_wdl_autoscale")) gr_wdl_autoscale_cb(dialog, "gr_wdl_autoscale", nullptr);
    if (kit_dad_existfield("gr_wdl_inc_single_parts")) IncludedSinglePartFieldChanged(dialog, "gr_wdl_inc_single_parts");
}

// The order counts: the sheets depend on the chosen layout, which can be read once its menu and
// value are set. The second round of values is for the sheet, whose menu was filled in between.
// Clearing lastLayout makes the next choice of a layout fill the sheets again.
int LayoutDialogFilled(gr_attr_dialog_t* row) {
    gr_layout_fill_menu("gr_layout");
    if (kit_dad_existfield("gr_wdl_included_get_menu")) gr_offer_attribute_files({"gr_wdl_included_get_menu"}, ".wd");
    kit_dad_setfieldvalues();  // now the menu has the layout of the record
    gr_layout_fill_sheets("gr_dl_sheet", chosenLayout());
    kit_dad_setfieldvalues();
    greyFields(row->pDialogName);
    lastLayout.clear();
    return 0;
}

// The same dialog, but with the four fields about included single parts hidden.
int SingleLayoutDialogFilled(gr_attr_dialog_t* row) {
    LayoutDialogFilled(row);
    for (const char* field :
         {"gr_wdl_inc_single_parts_en", "gr_wdl_inc_single_parts", "gr_wdl_single_attrib_file_en", "gr_wdl_included_get_menu"})
        kit_dad_setfieldvisible(field, 0);
    return 0;
}

// The sheet is read before its menu is filled and put back afterwards, so that the loaded choice
// stays. The dialog that was current is remembered as a copy of its name and made current again at
// the end.
int LayoutDialogLoaded(gr_attr_dialog_t* row) {
    const std::string before = kit_dad_getcurrentdialog() ? kit_dad_getcurrentdialog() : "";
    kit_dad_setcurrentdialog(row->pDialogName);
    kit_dad_setfieldvalues();  // what was loaded, not what was shown before
    const int sheet = valueOf("gr_dl_sheet");
    gr_layout_fill_sheets("gr_dl_sheet", chosenLayout());
    kit_dad_setfieldvalue("gr_dl_sheet", &sheet);
    greyFields(row->pDialogName);
    lastLayout.clear();
    kit_dad_setcurrentdialog(before.c_str());
    return 0;
}

// Runs on applying, so that take_calc agrees with take_fixed in the record. Without a record it
// does nothing and gives 0.
int normalizeTakeMode(gr_attr_dialog_t* row) {
    if (!row || !row->pCurrentAttributes) return 0;
    NormalizeLayoutTakeMode(*static_cast<gr_dl_at_t*>(row->pCurrentAttributes));
    return 1;
}

// The two groups differ just in the step that shows them: wdl_dial and cudl_dial hide the fields
// of included single parts.
const bool isHooked =
    grAddDialogHooks({.pDisplayCB = LayoutDialogFilled, .pApplyCB = normalizeTakeMode, .pLoadCB = LayoutDialogLoaded},
                     {"adl_dial", "gdl_dial", "mdl_dial"}) &&
    grAddDialogHooks({.pDisplayCB = SingleLayoutDialogFilled, .pApplyCB = normalizeTakeMode, .pLoadCB = LayoutDialogLoaded},
                     {"wdl_dial", "cudl_dial"});

}  // namespace

DA_CALLBACK(gr_dl_layout_cb);
DA_CALLBACK(gr_dl_size_searching_mode_cb);
DA_CALLBACK(gr_dl_sheet_cb);
DA_CALLBACK(gr_wdl_autoscale_cb);
DA_CALLBACK(grIncludedSinglePartChanged);
// The same in a panel, whose row every check box that is ticked ticks too.
DA_CALLBACK_AS(gratLayoutChangedCB, gr_dl_layout_cb);
DA_CALLBACK_AS(gratLayoutSizeModeChangedCB, gr_dl_size_searching_mode_cb);
DA_CALLBACK_AS(gratAutoScaleChangedCB, gr_wdl_autoscale_cb);
DA_CALLBACK_AS(gratIncludedSinglePartChangedCB, grIncludedSinglePartChanged);

// Gives 0 if the dialog can't be made current or the field can't be read. The dialog stays current
// afterwards, because UpdateIncludedSinglePartFields finds it so and restores it.
int IncludedSinglePartFieldChanged(const char* dialog, const char* field) {
    int include = 0;
    if (!dialog || !field || kit_dad_setcurrentdialog(dialog) != FNK_ERROR_OK || kit_dad_getfieldvalue(field, &include) != FNK_ERROR_OK)
        return 0;
    return UpdateIncludedSinglePartFields(dialog, include);
}

int UpdateIncludedSinglePartFields(const char* dialog, int include) {
    if (!dialog) return 0;
    const std::string before = kit_dad_getcurrentdialog() ? kit_dad_getcurrentdialog() : "";
    kit_dad_setcurrentdialog(dialog);
    const int isSensitive = include != 0;
    const auto set = [&](const char* field) { return kit_dad_setfieldattribute(field, 0, &isSensitive) == FNK_ERROR_OK; };
    // Gives 1 if both fields were set. If the first one fails, the second isn't tried.
    const bool isDone = set("gr_wdl_included_get_menu") && set("gr_wdl_single_attrib_file_en");
    kit_dad_setcurrentdialog(before.c_str());
    return isDone;
}

// The type is the index: 3 gives "adl_dial", and 5 and 6 share "cudl_dial". Type 0 and numbers
// outside the table give null, which callers have to test.
const char* GetLayoutDialogName(int drawingType) {
    constexpr const char* dialogs[] = {nullptr, "gdl_dial", "wdl_dial", "adl_dial", "mdl_dial", "cudl_dial", "cudl_dial"};
    return drawingType >= 0 && drawingType < int(std::size(dialogs)) ? dialogs[drawingType] : nullptr;
}

// Derives take_calc from take_fixed: 1 for 0 and 2, and 0 for other values. It has to run again
// whenever take_fixed is set.
void NormalizeLayoutTakeMode(gr_dl_at_t& set) { set.take_calc = set.take_fixed == 0 || set.take_fixed == 2; }

const char* CheckLayoutAttributes(const gr_dl_at_t& set, bool onlyEnabled) {
    const struct {
        int enable;
        bool fails;
        const char* message;
    } checks[] = {
        {set.layout_en, set.size_searching_mode == 0 && std::string_view(set.layout) == " ", "dl_err_layout"},
        {set.size_en, !(set.width >= 1), "dl_err_width"},
        {set.size_en, !(set.height >= 1), "dl_err_height"},
        {set.autoscale_low_size_en, !(set.als_width >= 1), "dl_err_als_width"},
        {set.autoscale_low_size_en, !(set.als_height >= 1), "dl_err_als_height"},
        {set.view_scales_en, !gr_is_valid_value_list(set.view_scales), "dl_err_view_scales"},
        {set.cut_scales_en, !gr_is_valid_value_list(set.cut_scales), "dl_err_cut_scales"},
    };
    const auto failed = std::ranges::find_if(checks, [=](const auto& check) { return check.fails && (check.enable || !onlyEnabled); });
    return failed == std::end(checks) ? nullptr : failed->message;
}

// An empty text or one of delimiters alone is valid. The colon parts numbers too, so "1:50" is
// read as 1 and 50. Each round removes at least one character, so the loop comes to an end.
bool gr_is_valid_value_list(const char* text) {
    constexpr std::string_view delimiters = " ,:;\t\n";
    for (std::string_view rest = text;;) {
        rest.remove_prefix(std::min(rest.find_first_not_of(delimiters), rest.size()));
        if (rest.empty()) return true;
        const std::string number(rest.substr(0, rest.find_first_of(delimiters)));
        char* end = nullptr;  // what follows the number doesn't count: "25mm"
        std::strtod(number.c_str(), &end);
        // A leading letter is refused because strtod would accept words such as "inf" and "nan".
        // The cast is needed since isalpha must not get a negative character.
        if (std::isalpha(static_cast<unsigned char>(number[0])) || end == number.c_str()) return false;
        rest.remove_prefix(number.size());
    }
}

// Opens the layout just to list its sizes, and gives an empty list if that fails. The layout that
// was current is made current again, so that callers don't notice.
std::vector<gr_layout_size_t> gr_fixed_sizes_of_layout(const std::string& name) {
    drawings::Drawings_i& library = *drawings::Drawings_i::Get();
    drLayout_c* const before = library.GetCurrentLayout();
    drLayout_c* const layout = library.OpenLayout(name.c_str());
    if (!layout) return {};
    std::vector<gr_layout_size_t> sizes = library.ListFixedSizes(layout);
    library.SetCurrentLayout(layout);  // only that one can be closed
    library.CloseCurrentLayout();
    library.SetCurrentLayout(before);
    return sizes;
}

void gr_layout_fill_menu(const char* field) {
    std::vector<std::string> layouts = drawings::Drawings_i::Get()->ListLayouts();
    // A single blank sorts before other names, so no layout stands at the top of the menu.
    layouts.push_back(" ");
    std::ranges::sort(layouts);
    diaSetOptionMenuTexts(field, layouts);
}

// A layout without fixed sizes leaves the menu as it was.
void gr_layout_fill_sheets(const char* field, const std::string& name) {
    const std::vector<gr_layout_size_t> sizes = gr_fixed_sizes_of_layout(name);
    if (sizes.empty()) return;
    std::vector<const char*> names;
    std::vector<int> values;
    // By reference, because the names are passed on as pointers and sizes has to hold them until
    // the menu is set. The values are the positions 0, 1, 2 and so on, as gr_dl_sheet_cb expects.
    for (const gr_layout_size_t& size : sizes) {
        names.push_back(size.name);
        values.push_back(int(values.size()));
    }
    kit_dad_setoptionmenulist(field, names.data(), values.data(), int(names.size()));
}

// Drawings
// -----------------------------------------------------------------------------------------------------------------------------------

void FillLayoutAttributesFromDrawing(gr_dl_at_t& set, const drDrawing_s& drawing) {
    grClearRecord(set);
    gr_values_from_library(set, drawing.layout);
    set.take_fixed = drawing.layout.take;
    NormalizeLayoutTakeMode(set);
}

void PutLayoutAttributesToDrawing(const gr_dl_at_t& set, drDrawing_s& drawing) { CopyLayoutAttributes(set, drawing.layout); }

// Limits the take mode to 0 to 2, so 7 becomes 2 and -1 becomes 0. It reports no changes, unlike
// ApplyLayoutAttributesToDrawing.
bool CopyLayoutAttributes(const gr_dl_at_t& set, drLayoutSet_s& layout) {
    gr_values_to_library(set, layout);
    layout.take = std::clamp(set.take_fixed, 0, 2);
    return true;
}

// Adds bits to changes and leaves those that are set already, so a caller can gather several edits
// in it.
void ApplyLayoutAttributesToDrawing(uint64_t& changes, drDrawing_s& drawing, const gr_dl_at_t& edited) {
    constexpr uint64_t layoutBit = 1 << 1, singlePartBit = 1 << 16, singlePartFileBit = 1 << 24;
    drLayoutSet_s& layout = drawing.layout;
    // One switch stands for several fields here: size_en for width and height,
    // autoscale_low_size_en for both als sizes. The result holds the names of the fields that were
    // written.
    grChanges_t written = gr_modify_library(edited, layout, 0,
                                            {{"size_search_en", {"size_searching_mode"}},
                                             {"size_en", {"width", "height"}},
                                             {"autoscale_low_size_en", {"als_width", "als_height"}}});
    if (edited.take_en && layout.take != edited.take_fixed) {
        layout.take = std::clamp(edited.take_fixed, 0, 2);
        written.insert("take_fixed");
    }

    // What has no effect with these settings changes nothing in the drawing.
    const bool isFixedSize = layout.size_searching_mode == 1;
    // Values are written even if they don't matter; just the bit is withheld. A new width in mode
    // 0 reaches the record but doesn't set layoutBit, and new view_scales set it just while
    // autoscale isn't 0.
    const auto matters = [&](std::string_view name) {
        if (name == "ListHiddenObjectsInReports") return false;
        if (name == "width" || name == "height" || name == "sheet") return isFixedSize;
        if (name == "take_fixed") return !isFixedSize;
        if (name == "change_scale_mode" || name.ends_with("_scales") || name.starts_with("als_")) return layout.autoscale != 0;
        return true;
    };
    if (std::ranges::any_of(written, matters)) changes |= layoutBit;
    if (written.contains("include_single_parts")) changes |= singlePartBit;
    // A new file sets both bits of single parts, and layoutBit through matters as well.
    if (written.contains("single_attrib_file")) changes |= singlePartFileBit | singlePartBit;
    // Handed to the library in its own call, and so left out of layoutBit.
    if (written.contains("ListHiddenObjectsInReports"))
        drawings::Drawings_i::Get()->SetListHiddenObjects(layout.ListHiddenObjectsInReports);
}

// The conditions run from left to right, so the layout is written just after the type has a
// dialog, a file is named and loading it worked. Otherwise it stays untouched and the result is
// false.
bool CopyLayoutAttributesFromFile(const char* file, int drawingType, drLayoutSet_s& layout) {
    const char* dialog = GetLayoutDialogName(drawingType);
    const auto set = std::make_unique<gr_dl_at_t>();
    return dialog && file && LoadAttributeFileInto(dialog, set.get(), file) && CopyLayoutAttributes(*set, layout);
}
