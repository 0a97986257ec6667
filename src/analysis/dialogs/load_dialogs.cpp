/*
 * Runs the dialogs for point, line, area, uniform and temperature loads with one set of functions
 * over the table dialogs. Each entry has two records: shown is bound to the fields, and applied is
 * what new loads get. The apply button copies shown to applied, giveToNew writes applied into a
 * load being created, and other buttons read a selected load into shown or write shown to the
 * selected loads. The helpers for fields act on whichever dialog is current, so their callers
 * first open a diaCurrentDialogScope_c and stop if that fails. Ticks next to the values are
 * ordinary integer fields whose names begin with "sz" or end in "Enable", and setToggles relies on
 * that.
 */
#include "analysis/dialogs/load_dialogs.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/dialogs/load_panel.h"
#include "analysis/dialogs/part_dialog.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_membership.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/modify.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_types.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/operations/xbc_object.h"
#include "view/selection/selection_table.h"

namespace {

using Record_t = dia_loadm_load_t;

// Members and the fields that show them, in the order of the files
// clang-format off
#define COMMON_MEMBERS(ROW)                                                                                                        \
    ROW(filtermode, "filtermode"), ROW(name_filter, "name_filter"), ROW(select_filter, "select_filter"), ROW(szPartNames, "szPartNames")
// Each list takes a macro as ROW and is expanded twice, for the dialog's fields and for the file
// layout, so a member added here appears in both. The string is the name in both places.
#define REACH_MEMBERS(ROW)                                                                                                         \
    ROW(Dx, "Dx_input"), ROW(Dy, "Dy_input"), ROW(Dz, "Dz_input"), ROW(szDx, "szDx"), ROW(szDy, "szDy"), ROW(szDz, "szDz")
// Used by the four kinds that are forces. The temperature dialog has none of these fields, which
// is why applyRules leaves the load spanning alone there.
#define PANEL_MEMBERS(ROW)                                                                                                         \
    ROW(LoadSpanning, "LoadSpanning"), ROW(PrimaryAxisX, "PrimaryAxisX"), ROW(PrimaryAxisY, "PrimaryAxisY"),                        \
    ROW(PrimaryAxisZ, "PrimaryAxisZ"), ROW(AutoPrimaryAxisWeight, "AutoPrimaryAxisWeight"),                                         \
    ROW(PrimaryAxisWeight, "PrimaryAxisWeight"), ROW(LoadSpanningEnable, "LoadSpanningEnable"),                                     \
    ROW(PrimaryAxisEnable, "PrimaryAxisEnable"), ROW(AutoPrimaryAxisWeightEnable, "AutoPrimaryAxisWeightEnable"),                   \
    ROW(PrimaryAxisWeightEnable, "PrimaryAxisWeightEnable"), ROW(LoadDispersionAngle, "LoadDispersionAngle"),                       \
    ROW(AutoCreateFixedSupports, "AutoCreateFixedSupports"), ROW(LoadDispersionAngleEnable, "LoadDispersionAngleEnable"),           \
    ROW(AutoCreateFixedSupportsEnable, "AutoCreateFixedSupportsEnable")
// The point load uses the same members px1, py1 and pz1 as FIRST_MEMBERS but under other field
// names, so a dialog takes one of the two lists, not both.
#define POINT_MEMBERS(ROW)                                                                                                         \
    ROW(px1, "loadm_Px_input"), ROW(py1, "loadm_Py_input"), ROW(pz1, "loadm_Pz_input"),                                             \
    ROW(mxx, "loadm_mxx_input"), ROW(myy, "loadm_myy_input"), ROW(mzz, "loadm_mzz_input"),                                          \
    ROW(szP1x, "szP1x"), ROW(szP1y, "szP1y"), ROW(szP1z, "szP1z"), ROW(szMxx, "szMxx"), ROW(szMyy, "szMyy"), ROW(szMzz, "szMzz")
#define FIRST_MEMBERS(ROW)                                                                                                         \
    ROW(px1, "loadm_px1_input"), ROW(py1, "loadm_py1_input"), ROW(pz1, "loadm_pz1_input"),                                          \
    ROW(szP1x, "szP1x"), ROW(szP1y, "szP1y"), ROW(szP1z, "szP1z")
// The second end of a line load or the second corner of an area load, with the menu for the form
// that both of them have.
#define SECOND_MEMBERS(ROW)                                                                                                        \
    ROW(LoadFormOptionmenu, "LoadFormOptionmenu"), ROW(szLoadForm, "szLoadForm"),                                                   \
    ROW(px2, "loadm_px2_input"), ROW(py2, "loadm_py2_input"), ROW(pz2, "loadm_pz2_input"),                                          \
    ROW(szP2x, "szP2x"), ROW(szP2y, "szP2y"), ROW(szP2z, "szP2z")
#define LINE_MEMBERS(ROW)                                                                                                          \
    ROW(t1, "loadm_t1_input"), ROW(t2, "loadm_t2_input"), ROW(a, "a_imput"), ROW(b, "b_input"),                                     \
    ROW(szT1, "szT1"), ROW(szT2, "szT2"), ROW(szA, "szA"), ROW(szB, "szB")
#define AREA_MEMBERS(ROW)                                                                                                          \
    ROW(px3, "loadm_px3_input"), ROW(py3, "loadm_py3_input"), ROW(pz3, "loadm_pz3_input"),                                          \
    ROW(px4, "loadm_px4_input"), ROW(py4, "loadm_py4_input"), ROW(pz4, "loadm_pz4_input"),                                          \
    ROW(szP3x, "szP3x"), ROW(szP3y, "szP3y"), ROW(szP3z, "szP3z"), ROW(szP4x, "szP4x"), ROW(szP4y, "szP4y"), ROW(szP4z, "szP4z")
#define TEMPERATURE_MEMBERS(ROW)                                                                                                   \
    ROW(LoadSelection, "LoadSelection"), ROW(TemperatureChange, "TemperatureChange"), ROW(TempDiffSideToSide, "TempDiffSideToSide"), \
    ROW(TempDiffTopToBottom, "TempDiffTopToBottom"), ROW(AxialElongation, "AxialElongation"),                                       \
    ROW(TemperatureChangeEnable, "TemperatureChangeEnable"), ROW(TempDiffSideToSideEnable, "TempDiffSideToSideEnable"),             \
    ROW(TempDiffTopToBottomEnable, "TempDiffTopToBottomEnable"), ROW(AxialElongationEnable, "AxialElongationEnable")
// clang-format on
#define IN_DIALOG(member, field) DA_FIELD(Record_t, field, member)
// Differs from IN_DIALOG in the kind of entry that it makes; member and name are the same.
#define IN_FILE(member, field) GR_FIELD_AS(Record_t, field, member)
// Fields at the start of every dialog. The first four are not in the file layouts: there the load
// group stands by its name, as groupName, and not by the number in optmnu_load_group.
#define HEAD                                                                                                    \
    DA_FIELD(Record_t, "optmnu_load_group", optmnu_load_group), DA_FIELD(Record_t, "szGroupName", szGroupName), \
        DA_FIELD(Record_t, "get_menu", get_menu), DA_FIELD(Record_t, "saveas_file", saveas_file), COMMON_MEMBERS(IN_DIALOG)

// The empty entry at the end is needed, because setToggles walks the list until it meets a field
// without a name.
constexpr da_field_t pointFields[] = {HEAD, POINT_MEMBERS(IN_DIALOG), REACH_MEMBERS(IN_DIALOG), PANEL_MEMBERS(IN_DIALOG), {}};
constexpr da_field_t lineFields[] = {
    HEAD, FIRST_MEMBERS(IN_DIALOG), SECOND_MEMBERS(IN_DIALOG), LINE_MEMBERS(IN_DIALOG), REACH_MEMBERS(IN_DIALOG), PANEL_MEMBERS(IN_DIALOG),
    {}};
constexpr da_field_t areaFields[] = {
    HEAD, FIRST_MEMBERS(IN_DIALOG), SECOND_MEMBERS(IN_DIALOG), AREA_MEMBERS(IN_DIALOG), REACH_MEMBERS(IN_DIALOG), PANEL_MEMBERS(IN_DIALOG),
    {}};
constexpr da_field_t uniformFields[] = {HEAD, FIRST_MEMBERS(IN_DIALOG), REACH_MEMBERS(IN_DIALOG), PANEL_MEMBERS(IN_DIALOG), {}};
constexpr da_field_t temperatureFields[] = {HEAD, TEMPERATURE_MEMBERS(IN_DIALOG), {}};

// The layouts put groupName first in place of the four dialog fields of HEAD and otherwise follow
// the same lists as the field tables above.
constexpr gr_resource_field_t pointLayout[] = {IN_FILE(groupName, "load_group"), COMMON_MEMBERS(IN_FILE), POINT_MEMBERS(IN_FILE),
                                               REACH_MEMBERS(IN_FILE), PANEL_MEMBERS(IN_FILE)};
constexpr gr_resource_field_t lineLayout[] = {
    IN_FILE(groupName, "load_group"), COMMON_MEMBERS(IN_FILE), FIRST_MEMBERS(IN_FILE), SECOND_MEMBERS(IN_FILE), LINE_MEMBERS(IN_FILE),
    REACH_MEMBERS(IN_FILE),           PANEL_MEMBERS(IN_FILE)};
constexpr gr_resource_field_t areaLayout[] = {
    IN_FILE(groupName, "load_group"), COMMON_MEMBERS(IN_FILE), FIRST_MEMBERS(IN_FILE), SECOND_MEMBERS(IN_FILE), AREA_MEMBERS(IN_FILE),
    REACH_MEMBERS(IN_FILE),           PANEL_MEMBERS(IN_FILE)};
constexpr gr_resource_field_t uniformLayout[] = {IN_FILE(groupName, "load_group"), COMMON_MEMBERS(IN_FILE), FIRST_MEMBERS(IN_FILE),
                                                 REACH_MEMBERS(IN_FILE), PANEL_MEMBERS(IN_FILE)};
constexpr gr_resource_field_t temperatureLayout[] = {IN_FILE(groupName, "load_group"), COMMON_MEMBERS(IN_FILE),
                                                     TEMPERATURE_MEMBERS(IN_FILE)};

// The one place that ties an object type to its dialog, type name and file extension. The entries
// also hold the records shown and applied and live as long as the program, so pointers and
// references to them may be kept.
loadDialog_s dialogs[] = {{DB_POINT_LOAD, "diaLoadMPointLoad", "loadm_pointload", ".lm1"},
                          {DB_LINE_LOAD, "diaLoadMLineLoad", "loadm_lineload", ".lm2"},
                          {DB_AREA_LOAD, "diaLoadMAreaLoad", "loadm_areaload", ".lm3"},
                          {DB_UNIFORM_LOAD, "diaLoadMDistributedLoad", "loadm_uniformload", ".lm4"},
                          {DB_TEMPERATURE_LOAD, "diaLoadMTemperatureLoad", "loadm_temperatureload", ".lm6"}};

// --- Fields of the current dialog

int integer(const char* field, int otherwise) {
    // Returns the given default when the field can't be read, so the rules below also work with a
    // field that is missing.
    int32_t value = otherwise;
    return diaGetFieldValue(field, &value) ? value : otherwise;
}

void setVisible(std::initializer_list<const char*> fields, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldVisible, on);
}
void setSensitive(std::initializer_list<const char*> fields, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldSensitive, on);
}

// Fits the line load dialog to its form. For 1003 the second end and the first t1 value are
// hidden; for 1002 and 1004 the second end is visible; 1001 shows t1 without a second end.
void showLineForm() {
    const int form = integer("LoadFormOptionmenu", 1001);
    const bool hasTwo = form == 1002 || form == 1004;
    setVisible({"line_end"}, hasTwo);
    setVisible({"szT1", "loadm_t1_input", "Unitlabel_205_1"}, form != 1003);
    const char* const pictures[] = {"loadm_line_load_rect_magn", "loadm_line_load_parallelogram_magn", "loadm_line_load_tria_magn",
                                    "loadm_line_load_roof_magn"};
    // The forms are numbered from 1001, so 1003 takes pictures[2], the triangle. The range is
    // checked because another value would read outside the array; the old picture then stays.
    if (form >= 1001 && form <= 1004) diaSetTextLabelBitmap("diaLoadMLineLoad", "LineLoadBitmapLabel", pictures[form - 1001]);
}

// With the forms 1002 and 1003 the fourth corner can't be typed; its fields stay visible but
// insensitive.
void showAreaForm() {
    const int form = integer("LoadFormOptionmenu", 1001);
    setSensitive({"szP4x", "szP4y", "szP4z", "loadm_px4_input", "loadm_py4_input", "loadm_pz4_input"}, form != 1002 && form != 1003);
}

// A load is either a strain or a set of temperatures, so exactly one of the two groups of fields
// is sensitive.
void showTemperatures() {
    const bool isStrain = integer("LoadSelection", 0) == 1;
    setSensitive({"TemperatureChange", "TempDiffSideToSide", "TempDiffTopToBottom"}, !isStrain);
    setSensitive({"AxialElongation"}, isStrain);
}

// Modes 0 and 1 use the name field and higher ones the menu of object groups. The two are never
// visible together.
void diaSetFilterVisibility() {
    const bool isByName = integer("filtermode", 0) < 2;
    setVisible({"name_filter"}, isByName);
    setVisible({"select_filter"}, !isByName);
}

// Unit labels follow the current unit settings, so they are written again whenever the rules are
// applied.
void showUnits(int type) {
    const auto label = [](const std::string& field, int quantity) {
        diaFieldSetLabelText(field.c_str(), untGetUnitLabel(quantity).c_str());
    };
    // Labels are numbered from 1: numbered(100, 3) writes Unitlabel_100_1, Unitlabel_100_2 and
    // Unitlabel_100_3.
    const auto numbered = [&](int quantity, int last) {
        for (int i = 1; i <= last; ++i) label("Unitlabel_" + std::to_string(quantity) + '_' + std::to_string(i), quantity);
    };
    if (type == DB_POINT_LOAD) {
        numbered(100, 3);
        numbered(200, 3);
    }
    if (type == DB_LINE_LOAD) {
        numbered(110, 6);
        numbered(205, 2);
    }
    // An area load has labels for four corners on three axes, from szP1xUnit to szP4zUnit; a
    // uniform load has just the three of the first corner.
    if (type == DB_AREA_LOAD || type == DB_UNIFORM_LOAD)
        for (int corner = 1; corner <= (type == DB_AREA_LOAD ? 4 : 1); ++corner)
            for (const char axis : {'x', 'y', 'z'}) label("szP" + std::to_string(corner) + axis + "Unit", 120);
    if (type == DB_TEMPERATURE_LOAD) {
        numbered(300, 3);
        label("Unitlabel_10_4", 10);
    }
}

// Brings labels, visibility and sensitivity in line with the values in the fields. It reads the
// fields and not the record, so it has to run after they are filled.
void applyRules(int type) {
    showUnits(type);
    if (type == DB_LINE_LOAD) showLineForm();
    if (type == DB_AREA_LOAD) showAreaForm();
    if (type == DB_TEMPERATURE_LOAD) showTemperatures();
    diaSetFilterVisibility();
    if (type != DB_TEMPERATURE_LOAD) diaRefreshLoadSpanning();
}

// Sets the ticks in the fields only; the record gets them at the next diaGetFieldValues. Values
// keep what they have, because their names neither begin with "sz" nor end in "Enable".
void setToggles(const loadDialog_s& of, int value) {
    const da_field_t* field = of.type == DB_POINT_LOAD     ? pointFields
                              : of.type == DB_LINE_LOAD    ? lineFields
                              : of.type == DB_AREA_LOAD    ? areaFields
                              : of.type == DB_UNIFORM_LOAD ? uniformFields
                                                           : temperatureFields;
    for (; field->name; ++field) {
        const std::string_view name = field->name;
        if (name.starts_with("sz") || name.ends_with("Enable")) diaFieldSetInt(field->name, value);
    }
}

// The menu is given pointers to the names inside groups, so that list must stay alive and
// unchanged until the menu is filled. The group in the record is chosen if it still exists,
// otherwise the current load group.
void fillGroups(const loadDialog_s& of) {
    std::vector<const char*> names;
    std::vector<int> ids;
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    for (const auto& [id, name] : groups) {
        names.push_back(name.c_str());
        ids.push_back(id);
    }
    diaSetOptionMenuInts("optmnu_load_group", names.data(), ids.data(), static_cast<int>(ids.size()));
    const int shown = std::ranges::count(ids, of.shown.optmnu_load_group) ? of.shown.optmnu_load_group : diaGetCurrentLoadGroup();
    diaFieldSetInt("optmnu_load_group", shown);
}

// Displays a dialog, or refreshes it if it is already there.
bool show(loadDialog_s& of) {
    // Must be asked before the dialog is shown. A dialog that was closed starts again from what
    // was last applied, while one that is still open keeps what the user has typed.
    if (!diaIsDialogDisplayed(of.dialog)) of.shown = of.applied;
    if (!diaShowKitDialog(of.dialog, of.dialog, &of.shown)) return false;
    const diaCurrentDialogScope_c scope{of.dialog};
    fillGroups(of);
    dia_fill_object_group_menu(of.shown.select_filter, "select_filter");
    FillAttributeFileOptionMenu("get_menu", of.extension);
    applyRules(of.type);
    diaNoteShownObject(diaNextObject);
    return true;
}

// Fills a displayed dialog from one load. False means that the dialog isn't displayed, the object
// is of another kind or its record can't be read; the fields are then untouched.
bool readLoad(loadDialog_s& of, int id) {
    db_load_s load;
    const diaCurrentDialogScope_c scope{of.dialog};
    if (!scope || models().dbGetObjectType(id) != of.type || !models().ReadObjectRecord(id, of.type, load)) return false;
    diaSetRecordFromLoad(of.shown, load);
    // The menu must have its entries before the values are put into the fields, and the rules come
    // last because they read those fields.
    dia_fill_object_group_menu(of.shown.select_filter, "select_filter");
    diaSetFieldValues();
    setToggles(of, diaGetDialogEnableState());
    applyRules(of.type);
    // The function that is handed over reads the same load again. It may hold a reference to the
    // entry, since that is in the static table, but it has its own copy of the id.
    diaNoteShownObject(id, [&of, id] { readLoad(of, id); });
    return true;
}

// --- The corners of an area load

struct Corner_s {
    double Record_t::*value;
    int Record_t::*isTicked;
    const char *field, *enable;
};
#define CORNER(number, axis) \
    { &Record_t::p##axis##number, &Record_t::szP##number##axis, "loadm_p" #axis #number "_input", "szP" #number #axis }
// First index the axis, second the corner: corners[1][2] is the y value of the third corner, with
// py3, szP3y and their fields.
constexpr Corner_s corners[][4] = {{CORNER(1, x), CORNER(2, x), CORNER(3, x), CORNER(4, x)},
                                   {CORNER(1, y), CORNER(2, y), CORNER(3, y), CORNER(4, y)},
                                   {CORNER(1, z), CORNER(2, z), CORNER(3, z), CORNER(4, z)}};
#undef CORNER
std::set<std::string> following;  // the fields that went along with what the user has typed for another corner

// Opposite corners have equal sums in a plane, so the fourth is first plus third minus second: 2,
// 3 and 5 give 4.
double fourthInPlane(const Corner_s (&axis)[4], const Record_t& of) { return of.*axis[0].value + of.*axis[2].value - of.*axis[1].value; }
// The tolerance takes up rounding in the sums; an exact comparison would take a computed fourth
// corner for a typed one.
bool isInPlane(const Corner_s (&axis)[4], const Record_t& of) { return std::abs(of.*axis[3].value - fourthInPlane(axis, of)) < 1e-6; }

// Prepares the record for one of several selected area loads. Say that the user typed 10 for the
// first corner and the others went along, and this load bears 4, 5, 6 and 5. The second and third
// keep 5 and 6, and since its fourth was in the plane, it becomes 10 + 6 - 5 = 11. With 7 in the
// fourth corner, outside the plane, the 7 would stay.
Record_t followedIn(const db_load_s& load, Record_t given) {  // a load that isn't uniform keeps what goes along in the one shown
    Record_t own = given;
    diaSetRecordFromLoad(own, load);
    // Axes are judged separately, so a load may count as uniform in z and not in x.
    for (const auto& axis : corners) {
        const auto& [first, second, third, fourth] = axis;
        const bool isUniform = own.*second.value == own.*first.value && own.*third.value == own.*first.value;
        // Corners without a tick take the load's own value as well. They aren't written for their
        // own sake, but the fourth corner below is computed from all three.
        for (const Corner_s& corner : {first, second, third})
            if (!(given.*corner.isTicked) || (!isUniform && following.contains(corner.field))) given.*corner.value = own.*corner.value;
        if (following.contains(fourth.field)) given.*fourth.value = isInPlane(axis, own) ? fourthInPlane(axis, given) : own.*fourth.value;
    }
    return given;
}

// --- Buttons

bool diaModifySelectedLoads(const loadDialog_s& of) {  // of the dialog's kind; others are passed over
    // The selection may hold objects of other kinds; they are removed before anything is counted
    // or touched.
    Ids_t loads = models().MapSelection(selt_get_selected_ids());
    std::erase_if(loads, [&](int id) { return models().dbGetObjectType(id) != of.type; });
    // Has to exist before the fields are read, because it affects which ticks end up in the
    // record, and it lasts until the function returns. That is why the callback reads the fields
    // once more afterwards.
    const diaWithoutUntouched_c othersKeepTheirs(loads);
    diaGetFieldValues();
    bool isAny = false;
    const model::ChangeBracket bracket;
    for (const int id : loads) {
        coLoad_c load(of.type);
        if (!load.Select(id)) continue;
        // Only area loads have corners that go along with each other, so the other kinds get the
        // shown record as it is.
        const bool isAlike = !othersKeepTheirs || of.type != DB_AREA_LOAD;
        diaSetLoadFromRecord(load.Record(), isAlike ? of.shown : followedIn(load.Record(), of.shown), false);
        // Modify is called for each load even after an earlier success. The commit is left to the
        // caller, who makes it only if something was modified.
        isAny |= load.Modify();
    }
    if (isAny) diaNoteTakenFields(of.dialog);
    if (isAny && othersKeepTheirs) diaTellOfUntouched();
    return isAny;
}

// From here on new loads get these values, as giveToNew reads applied. A group number of 0 means
// none and leaves the current load group as it is.
void apply(loadDialog_s& of) {
    of.applied = of.shown;
    diaNoteAppliedFields(of.dialog);
    if (of.shown.optmnu_load_group && of.shown.optmnu_load_group != diaGetCurrentLoadGroup())
        diaLoadMSetCurrentLoadGroup(of.shown.optmnu_load_group);
    diaInterruptCommandOnOwnType(of.type, {"ail_create_common_object"});
}

// One callback for the buttons of all five dialogs. Command "2" changes the selected loads, "3"
// reads a selected load into the dialog, and any other command applies the fields. Cancelling
// returns before the fields are read, so shown isn't altered.
int diaLoadMCommonLoadACB(const char* dialog, const char*, int reason, const char* command) {
    constexpr int cancelled = 3;
    loadDialog_s* const of = loadDialogNamed(dialog ? dialog : "");
    const diaCurrentDialogScope_c scope{dialog};
    if (!of || !scope) return 0;
    const std::string_view what = command ? command : "";
    if (reason == cancelled) return 0;
    diaGetFieldValues();
    if (what == "2") {
        if (diaModifySelectedLoads(*of)) models().CommitChanges();
        diaGetFieldValues();  // the record, too, has its ticks again
    } else if (what == "3") {
        // Stops at the first selected object that fits the dialog; readLoad passes over the other
        // kinds by returning false.
        for (const int id : selt_get_selected_ids())
            if (readLoad(*of, id)) break;
    } else {
        apply(*of);
    }
    return 0;
}

// Switches all ticks of a dialog. The state begins at 1 and is turned before use, so the first
// press clears the ticks and the second sets them. It is shared by the five dialogs and not read
// from their fields.
int dia_loadm_common_all_values_cb(const char* dialog) {
    static int state = 1;
    const diaCurrentDialogScope_c scope{dialog};
    const loadDialog_s* const of = loadDialogNamed(dialog ? dialog : "");
    if (of && scope) setToggles(*of, state = !state);
    return 0;
}

// Registered under two callback names, for line and area loads, and called by diaLoadFormRefresh
// as well. The tick of the form menu is dealt with after the rules.
int formChanged(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const loadDialog_s* const of = loadDialogNamed(dialog ? dialog : "");
    if (!of || !scope) return 0;
    applyRules(of->type);
    diaEnableOnCB(dialog, "LoadFormOptionmenu", "szLoadForm");
    return 0;
}

// Most area loads are uniform: what the first corner bears the others bear, too, until the user types another value there. What the
// fourth one bears lies in one plane with the three that he picks.
int diaSurfaceLoadCornerCB(const char* dialog, const char* field, const char* enable) {
    loadDialog_s* const of = loadDialogNamed(dialog ? dialog : "");
    if (const diaCurrentDialogScope_c scope{dialog}; of && scope && of->type == DB_AREA_LOAD) {
        // The record still holds the values from before this edit. It must be copied before the
        // fields are read, since the difference between the two tells what the user has changed.
        const Record_t before = of->shown;
        diaGetFieldValues();
        // A value that the user types himself no longer goes along with another corner.
        if (field) following.erase(field);
        Record_t& now = of->shown;
        // Writes the record as well as the field, because the plane below is computed from the
        // record and the next call compares with it.
        const auto put = [&now, dialog](const Corner_s& corner, double value) {
            now.*corner.value = value;
            diaSetFieldValue(corner.field, &value);
            following.insert(corner.field);
            diaEnableOnCB(dialog, corner.field, corner.enable);
        };
        for (const auto& axis : corners) {
            const auto& [first, second, third, fourth] = axis;
            // True for a corner that was equal to the first one before and wasn't changed in this
            // edit.
            const auto isSame = [&before, &now, one = first.value](const Corner_s& corner) {
                return before.*corner.value == before.*one && now.*corner.value == before.*corner.value;
            };
            // With 5 in all corners and 8 typed in the first, the second and third become 8. If
            // either of them already differed, both stay as they are.
            if (now.*first.value != before.*first.value && isSame(second) && isSame(third)) {
                put(second, now.*first.value);
                put(third, now.*first.value);
            }
            // Comes after the second and third corner were set, as it needs their new values. In
            // the example it gives 8 + 8 - 8 = 8; if 10 is then typed in the third corner, the
            // fourth becomes 8 + 10 - 8 = 10.
            const double value = fourthInPlane(axis, now);
            // A fourth corner that was just changed, or was outside the plane before, counts as
            // the user's own and isn't overwritten.
            const bool isTyped = now.*fourth.value != before.*fourth.value || !isInPlane(axis, before);
            if (!isTyped && std::abs(value - fourthInPlane(axis, before)) >= 1e-6) put(fourth, value);
        }
    }
    return diaEnableOnCB(dialog, field, enable);
}

int diaTemperatureLoadValuesCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (scope) showTemperatures();
    return 0;
}

// The callback also serves fields without a tick; for those, enable is null or empty and only the
// visibility is updated.
int diaLoadFilterModeCB(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    if (scope) diaSetFilterVisibility();
    return enable && *enable ? diaEnableOnCB(dialog, field, enable) : 0;
}

// --- New loads

int giveToNew(coCommonObject_c& object) {
    // Called for a new object of a type registered below. These are the types in the table, so the
    // cast to a load holds and the lookup by type finds an entry.
    db_load_s& load = static_cast<coLoad_c&>(object).Record();
    const loadDialog_s* const of = loadDialogOfType(load.type);
    diaSetLoadFromRecord(load, of->applied, true);
    // A preset load group goes before the one from the dialog. If the resulting group doesn't
    // exist, the current load group takes its place, so a number left over from a deleted group
    // isn't used.
    if (const int preset = diaGetPresetLoadGroup()) load.loadGroup = preset;
    if (!loadmReadGroup(load.loadGroup)) load.loadGroup = diaGetCurrentLoadGroup();
    return 1;
}

// Registers the function for new loads while the program starts. It has to stand below dialogs,
// because objects in one source file are initialised in the order of their definition.
[[maybe_unused]] const bool areRegistered = [] {
    for (const loadDialog_s& of : dialogs) xbcObject_c::RegisterDialog(of.type, -1, giveToNew);
    return true;
}();

// The group that a new load of this type would get from its dialog, without regard to a preset
// one. The type must be in the table, as the entry is used without a check.
int groupOf(int type) {
    const int group = loadDialogOfType(type)->applied.optmnu_load_group;
    return loadmReadGroup(group) ? group : diaGetCurrentLoadGroup();
}

}  // namespace

DA_RECORD(dia_loadm_load_t);
DA_DIALOG(diaLoadMPointLoad, pointFields);
DA_DIALOG(diaLoadMLineLoad, lineFields);
DA_DIALOG(diaLoadMAreaLoad, areaFields);
DA_DIALOG(diaLoadMDistributedLoad, uniformFields);
DA_DIALOG(diaLoadMTemperatureLoad, temperatureFields);
DA_CALLBACK(diaLoadMCommonLoadACB);
DA_CALLBACK(dia_loadm_common_all_values_cb);
// The next two names lead to the same function, which tells the kinds apart by the dialog's name.
DA_CALLBACK_AS(diaSetLineLoadSensitiveFields, formChanged);
DA_CALLBACK_AS(diaSetAreaLoadSensitiveFields, formChanged);
DA_CALLBACK(diaSurfaceLoadCornerCB);
DA_CALLBACK(diaTemperatureLoadValuesCB);
DA_CALLBACK(diaLoadFilterModeCB);

// Returns a pointer into the static table, or null for a type that is no load. Callers with a type
// from outside have to check it.
loadDialog_s* loadDialogOfType(int type) {
    const auto found = std::ranges::find(dialogs, type, &loadDialog_s::type);
    return found == std::end(dialogs) ? nullptr : found;
}
loadDialog_s* loadDialogNamed(std::string_view dialog) {
    const auto found = std::ranges::find(dialogs, dialog, &loadDialog_s::dialog);
    return found == std::end(dialogs) ? nullptr : found;
}

// Names the record layouts for reading and writing files. The array is static because the returned
// span only refers to it.
std::span<const gr_resource_t> loadDialogLayouts() {
    static const gr_resource_t layouts[] = {{"dia_loadm_pointload_t", pointLayout},
                                            {"dia_loadm_lineload_t", lineLayout},
                                            {"dia_loadm_areaload_t", areaLayout},
                                            {"dia_loadm_distributedload_t", uniformLayout},
                                            {"dia_loadm_temperatureload_t", temperatureLayout}};
    return layouts;
}

bool diaDisplayPointLoadDialog() { return show(*loadDialogOfType(DB_POINT_LOAD)); }
bool diaDisplayLineLoadDialog() { return show(*loadDialogOfType(DB_LINE_LOAD)); }
bool diaDisplayAreaLoadDialog() { return show(*loadDialogOfType(DB_AREA_LOAD)); }
bool diaDisplayUniformLoadDialog() { return show(*loadDialogOfType(DB_UNIFORM_LOAD)); }
bool diaDisplayTemperatureLoadDialog() { return show(*loadDialogOfType(DB_TEMPERATURE_LOAD)); }

// Finds the dialog by the name of the object type, not of the dialog. Null is treated as an empty
// name, and an unknown one gives a line in the log and 0.
int diaDisplayLoadDialogForType(const char* typeName) {
    const auto found = std::ranges::find(dialogs, std::string_view(typeName ? typeName : ""), &loadDialog_s::typeName);
    if (found != std::end(dialogs)) return show(*found);
    logPrintf(1, "Display common object dialog, object type not handled\n");
    return 0;
}

// The dialog must be shown first, since readLoad works on a displayed dialog. For an object that
// is no load, nothing is displayed and the result is 0.
int dia_set_dialog_from_load(int id) {
    loadDialog_s* const of = loadDialogOfType(models().dbGetObjectType(id));
    return of && show(*of) && readLoad(*of, id);
}

// Sets both records; with shown alone, the next opening would bring back the old group from
// applied. Fields on the screen aren't written here.
void loadDialogsSetGroup(int group) {
    for (loadDialog_s& of : dialogs) of.applied.optmnu_load_group = of.shown.optmnu_load_group = group;
}

// To be called when load groups were added, removed or renamed. Dialogs that aren't displayed are
// passed over, as show fills their menus when they open.
int diaRefreshAllLoadGroupLists() {
    for (const loadDialog_s& of : dialogs)
        if (const diaCurrentDialogScope_c scope{of.dialog}) fillGroups(of);
    analysisRefreshMasses();
    adPartRefreshLoadGroups();
    return 1;
}

void diaClearObjectDialogCache() {}  // records are read when they are asked for, so there is none

int loadDialogPointLoadGroup() { return groupOf(DB_POINT_LOAD); }
int loadDialogLineLoadGroup() { return groupOf(DB_LINE_LOAD); }
int loadDialogAreaLoadGroup() { return groupOf(DB_AREA_LOAD); }
int loadDialogUniformLoadGroup() { return groupOf(DB_UNIFORM_LOAD); }
int loadDialogTemperatureLoadGroup() { return groupOf(DB_TEMPERATURE_LOAD); }

// Files hold the load group by name, so the name is put into the record before it is written. If
// the group doesn't exist, groupName stays as it was.
void loadDialogNameGroup(const char* dialog) {
    loadDialog_s* const of = loadDialogNamed(dialog);
    const std::optional<db_loadgroup_s> group = of ? loadmReadGroup(of->shown.optmnu_load_group) : std::nullopt;
    if (group) tools::CopyUtf8(of->shown.groupName, group->name);
}
// The way back after a file was read: the name is looked up among the groups of the model and
// gives the number. Without a match the number stays as it was. The name is cleared in either
// case, so it isn't taken for a later file's.
void loadDialogTakeGroup(const char* dialog) {
    loadDialog_s* const of = loadDialogNamed(dialog);
    if (!of) return;
    for (const auto& [id, name] : loadmListGroups())
        if (name == of->shown.groupName) of->shown.optmnu_load_group = id;
    loadDialogForgetGroupName(dialog);
}
// Clears the name in the record only; the number of the group is unaffected.
void loadDialogForgetGroupName(const char* dialog) {
    if (loadDialog_s* const of = loadDialogNamed(dialog)) of->shown.groupName[0] = 0;
}

void diaLoadFormRefresh(const char* dialog) { formChanged(dialog); }
// Applies the rules again to the dialogs on display, for instance after the unit settings were
// changed.
void diaLoadDialogsRefresh() {
    for (const loadDialog_s& of : dialogs)
        if (const diaCurrentDialogScope_c scope{of.dialog}) applyRules(of.type);
}
// Sets the group to 0 in both records of every dialog, so that no number of a group remains from
// before. The tick is set here because szGroupName is missing from the file layouts and so can't
// come from a file.
void loadDialogsResetState() {
    loadDialogsSetGroup(0);
    for (loadDialog_s& of : dialogs) of.applied.szGroupName = of.shown.szGroupName = 1;  // no file has this tick
}
