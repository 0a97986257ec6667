/*
 * Runs the dialog that creates named views along grid lines. The record values is the shared
 * state: the kit is given it when the dialog is shown, and the callbacks refresh it with
 * diaGetFieldValues before they use it. The Create button passes through diaGridViewsPCB to
 * createViews and createViewsOf, which hand the values to the model, and changes are committed
 * only if at least one grid reports success. The other callback opens the view properties for one
 * direction and restores the shared settings afterwards.
 */
#include "dialogs/views/grid_views_dialog.h"

#include <string>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "os/text.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace {

using Record = dia_grid_views_dialog_t;
Record values;

// One list feeds both tables, so a field added here reaches the file resource and the dialog
// alike.
#define FIELDS(FIELD)                                                                                                        \
    FIELD(XDir), FIELD(YDir), FIELD(ZDir), FIELD(XText), FIELD(YText), FIELD(ZText), FIELD(XInFileMenu), FIELD(YInFileMenu), \
        FIELD(ZInFileMenu), FIELD(get_menu), FIELD(saveas_file)
#define IN_FILE(member) GR_FIELD(Record, member)
#define IN_KIT(member) DA_FIELD(Record, #member, member)
constexpr gr_resource_field_t fileFields[] = {FIELDS(IN_FILE)};
constexpr da_field_t kitFields[] = {FIELDS(IN_KIT), {}};

// The set pointers lead into values, so they show its present contents without being refreshed.
const struct {
    std::string_view direction;
    const char *field, *set;
} setMenus[] = {
    {"x", "XInFileMenu", values.XInFileMenu}, {"y", "YInFileMenu", values.YInFileMenu}, {"z", "ZInFileMenu", values.ZInFileMenu}};

std::string appliedValues() { return os::ToLower(std::string("<") + diaGetLabelText("albl_Applied_values") + ">"); }

// A stored set is written back after its menu has been filled; an empty one is not written.
void diaFillGridViewsMenus() {
    FillAttributeFileOptionMenu("get_menu", ".gvi");
    for (const auto& menu : setMenus) {
        FillAttributeFileFieldEx(menu.field, ".mvi", 3, {appliedValues()}, {appliedValues(), "standard"});
        if (*menu.set) diaSetFieldValue(menu.field, menu.set);
    }
}

// The selection may hold ids of other types; these are logged and count as not done.
bool createViewsOf(int grid, const char* complaint) {
    model::Model_i& models = *model::Model_i::Get();
    if (models.dbGetObjectType(grid) != DB_RASTER) {
        logPrintf(1, "%s\n", complaint);
        return false;
    }
    return models.CreateGridViews(grid, {values.XDir, values.YDir, values.ZDir, values.XText, values.YText, values.ZText,
                                         values.XInFileMenu, values.YInFileMenu, values.ZInFileMenu});
}

// Returns false so that createViews can pass it straight on as its result.
bool warn(const char* title, const char* message) {
    kit_dad_displayconfirmdialog(diaGetLabelText(title), "main_frame", "warning", diaGetLabelText(message), diaGetLabelText("albl__OK"));
    return false;
}

// Handles each selected id, as |= does not stop after a success, and returns true if one of them
// worked. Without a selection it takes the model's grid, provided there is exactly one. A
// selection that yields nothing does not fall back to that.
bool createViews() {
    bool isDone = false;
    const std::vector<int> selected = diaGetSelectedGrids();
    for (const int grid : selected) isDone |= createViewsOf(grid, "No selected grid found.");
    if (!selected.empty()) return isDone;

    const auto grids = productmodel::Structural().ObjectIds(DB_RASTER);
    if (grids.empty()) return warn("albl_Creation_of_views", "albl_Views_were_not_created");
    if (grids.size() > 1) return warn("albl_Select_grids", "albl_Select_one_of_the_grids");
    isDone = createViewsOf(grids.front(), "No grid found.");
    selt_select_object(SELT_ADD, grids.front(), 0, SEL_GRID);
    sel_notify_listeners();
    return isDone;
}

// The fields are read last in the condition, so other buttons leave values as they are. With all
// three directions at 0 there is nothing to create, and only a message appears.
void diaGridViewsPCB(const char* dialog, const char*, const char* button) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !button || std::string_view(button) != "Create" || !diaGetFieldValues()) return;
    if (!values.XDir && !values.YDir && !values.ZDir)
        msgShowInfo("info", "choose_grid_lines_for_views");
    else if (!applGetFreeModelViewNumber())  // each is open for a moment
        diaReportTooManyViews();
    else if (createViews()) {
        model::Model_i::Get()->CommitChanges();  // one step to undo
        diaShowNamedViewsDialog();
    }
}

int diaGridViewsShowViewAttrPCB(const char* dialog, const char*, const char* direction) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !direction) return 0;
    diaGetFieldValues();
    // A copy has to be taken before a set is loaded, as it is what gets restored at the end. A set
    // that means the applied values loads nothing, so the dialog opens with the settings as they
    // are.
    const dia_view1_dialog_t before = diaSharedViewSettings();
    for (const auto& menu : setMenus)
        if (menu.direction == direction && !diaMeansAppliedViewValues(menu.set)) diaLoadAllAttributes(diaViewPropertiesDialog, menu.set);
    diaShowViewPropertiesDialog();
    diaSetViewSettings(&before);
    return 0;
}

}  // namespace

DA_RECORD(dia_grid_views_dialog_t);
DA_DIALOG(dia_grid_views_dialog, kitFields);
DA_CALLBACK(diaGridViewsPCB);
DA_CALLBACK(diaGridViewsShowViewAttrPCB);

dia_grid_views_dialog_t* diaGetGridViewsRecord() { return &values; }
gr_resource_t diaGridViewsLayout() { return {"dia_grid_views_dialog_t", fileFields}; }

void diaDisplayGridViews() {
    // Has to be asked before showing the dialog, or the answer would no longer tell whether it was
    // open already. Menus are filled only on a fresh opening, once the dialog is the current one,
    // since the calls that fill them name no dialog.
    const bool wasDisplayed = diaIsDialogDisplayed(diaGridViewsDialog);
    if (diaShowKitDialog(diaGridViewsDialog, diaGridViewsDialog, &values) && !wasDisplayed && diaSetCurrentDialog(diaGridViewsDialog))
        diaFillGridViewsMenus();
}

// The label is compared in lower case, as appliedValues supplies it, and the plain English wording
// counts whatever the label says.
bool diaMeansAppliedViewValues(std::string_view set) { return set.empty() || set == appliedValues() || set == "applied values"; }
