/*
 * Lets the user choose which kinds of objects a view shows and how, and hands these choices to the
 * selected views, to the view properties or to the settings for new views. The check box callbacks
 * pull the dialog into one shared record, change that and write it back. Two snapshots of the
 * record tell what the user has changed: Modify reads the dialog once, and for each selected view
 * lays the changed values over the view's own. So the snapshots have to be renewed when the fields
 * are filled from another source.
 */
#include "dialogs/views/display_settings.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/model.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/views/part_label.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_settings.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/table/label_content.h"
#include "view/world/world_views.h"

namespace {

using Record = dia_view1_dialog_t;
using Member_t = int Record::*;

// The first entry is the check box for the whole group, so setAll sets it along with the rest,
// while copyChanged has to pass over it. A switch that is added here is copied, compared and
// toggled without further code.
constexpr Member_t modelSwitches[] = {&Record::SdEnableDisableAll,
                                      &Record::sd_points,
                                      &Record::sd_parts,
                                      &Record::sd_screws,
                                      &Record::sd_cuts,
                                      &Record::sd_fittings,
                                      &Record::sd_weldings,
                                      &Record::sd_grids,
                                      &Record::display_flag_2,
                                      &Record::chkButRebarVisibility,
                                      &Record::chkButUserPlaneVisibility,
                                      &Record::chkButSurfacingVisibility,
                                      &Record::chkButPourBreakVisibility,
                                      &Record::chkButLoadVisibility,
                                      &Record::sd_joint_symbols,
                                      &Record::sd_holes,
                                      &Record::sd_reference_models,
                                      &Record::sd_construction_lines};
constexpr Member_t componentSwitches[] = {&Record::SdEnableDisableComponents,
                                          &Record::sd_joint_parts,
                                          &Record::sd_joint_screws,
                                          &Record::sd_joint_cuts,
                                          &Record::sd_joint_fittings,
                                          &Record::sd_joint_weldings,
                                          &Record::joint_extra_objects,
                                          &Record::sd_joint_holes,
                                          &Record::sd_joint_joint_symbols,
                                          &Record::chkButUserPlaneVisibInJoints,
                                          &Record::chkButRebarVisibilityInJoints,
                                          &Record::joint_surfacing};
constexpr Member_t otherSwitches[] = {&Record::sd_profile_text, &Record::sd_part_centerline, &Record::PartReferenceLine,
                                      &Record::sd_joint_text, &Record::sd_autostick};
constexpr Member_t choices[] = {&Record::extra_objects_1,
                                &Record::extra_objects_2,
                                &Record::sd_part_display_type,
                                &Record::sd_object_display_type,
                                &Record::sd_joint_object_display_type,
                                &Record::sd_bolt_display_type,
                                &Record::sd_hole_display_type,
                                &Record::Optionmenu_2,
                                &Record::optMnuUserPlaneRepresentation,
                                &Record::optMnuRebarRepresentation,
                                &Record::point_limit_range,
                                &Record::part_limit_range,
                                &Record::short_part_limit_range,
                                &Record::screw_limit_range,
                                &Record::sd_point_type};

Record& values() { return diaDisplaySettingsRecord(); }

// --- What the user has changed

std::optional<Record> shown, taken;  // as the fields were filled, and as they were last given to views or taken for new ones

bool isOther(int a, int b) { return a != b; }
bool isOther(double a, double b) { return std::abs(a - b) > 1; }  // the field rounds them
template <size_t size>
bool isOther(const char (&a)[size], const char (&b)[size]) {
    // As a string view the text ends at its first null, so leftovers behind that in the array
    // don't count as a change.
    return std::string_view(a) != b;
}

// Compares two records and writes into the third the values of the second that differ, leaving its
// other members alone. So a record filled from a view keeps what the user didn't touch. Limits are
// not compared. A caller that needs the count alone passes a record to be thrown away.
int copyChanged(const Record& before, const Record& now, Record& to) {  // how many
    int changes = 0;
    const auto give = [&](auto member) {
        if (!isOther(before.*member, now.*member)) return;
        std::memcpy(&(to.*member), &(now.*member), sizeof(to.*member));
        ++changes;
    };
    for (const auto members : std::initializer_list<std::span<const Member_t>>{modelSwitches, componentSwitches, otherSwitches, choices})
        for (const Member_t member : members)
            if (member != &Record::SdEnableDisableAll && member != &Record::SdEnableDisableComponents)
                give(member);  // these are for others
    give(&Record::pour_object_display_type);
    give(&Record::Text_247);
    give(&Record::label_content);
    return changes;
}

// Moves the baseline once the user changes something after a Modify. With points switched on and
// given to one view, a second Modify without further changes still finds points different from
// shown and gives them to the next view too. If parts are then switched off, shown becomes the
// record with points on, and the third Modify gives parts alone.
void noteTaken(const Record& now) {  // what is changed from then on is for others
    Record unused;
    if (shown && taken && copyChanged(*taken, now, unused)) shown = taken;
    taken = now;
}

// --- Check boxes

template <class Change>
int changeFields(Change change) {
    // The fields are read first, or the write back would undo what the user has set but not yet
    // applied. Without the dialog nothing happens, and the result is 0 either way.
    if (const diaCurrentDialogScope_c scope{diaDisplaySettingsDialog}) {
        diaGetFieldValues();
        change();
        diaSetFieldValues();
    }
    return 0;
}

void setAll(std::span<const Member_t> switches, int on) {
    for (const Member_t member : switches) values().*member = on;
}

int diaViewShowModelEnableCB() {
    return changeFields([] { setAll(modelSwitches, values().SdEnableDisableAll); });
}
int diaViewShowJointEnableCB() {
    return changeFields([] { setAll(componentSwitches, values().SdEnableDisableComponents); });
}
int diaViewShowSetModelEnableCB() {
    return changeFields([] { values().SdEnableDisableAll = 0; });
}
int diaViewShowSetJointEnableCB() {
    return changeFields([] { values().SdEnableDisableComponents = 0; });
}

int diaToggleViewDisplaySettingsEnableCB() {
    // Kept between calls and not derived from the boxes: the first call switches the three groups
    // on, the next one off. It turns over when the dialog was there to be changed, and not
    // otherwise.
    static int next = 1;
    return changeFields([] {
        setAll(modelSwitches, next);
        setAll(componentSwitches, next);
        setAll(otherSwitches, next);
        next = !next;
    });
}

// --- Buttons

Record readDialog() {
    if (const diaCurrentDialogScope_c scope{diaDisplaySettingsDialog}) {
        diaGetFieldValues();
        diaReadMarkElementTables(values().label_content);
    }
    Record record = values();
    if (!diaArePoursOn()) record.pour_object_display_type = 0;
    return record;
}

// Whose display settings these are: those of the view properties, or without that dialog those of new views.
Record& owner() { return diaIsDialogDisplayed(diaViewPropertiesDialog) ? *diaGetViewDialogRecord() : diaSharedViewSettings(); }

int dia_sd_apply_cb() {
    const Record record = readDialog();
    // With the view properties open the settings go to that dialog and no view has them yet, so
    // they don't count as taken.
    if (!diaIsDialogDisplayed(diaViewPropertiesDialog)) noteTaken(record);
    diaCopyDisplaySettings(record, owner());
    return diaEnableOnCB(diaViewPropertiesDialog, nullptr, "v1_show_enable");
}

// Fills the fields from the first selected view. Without a selection or a readable view it ends
// before the fields or the snapshots are touched. The cache is dropped first so that the record is
// read anew.
void dia_sd_get_cb() {
    const std::vector<int> selected = diaGetSelectedViews();
    applView_t view;
    wrld_invalidate_view_record_cache();
    if (selected.empty() || !wrld_get_view_record(selected.front(), view)) return;
    changeFields([&] {
        diaReadDisplaySettings(view, values());
        if (!diaArePoursOn()) values().pour_object_display_type = 0;
        if (std::string label; applIsLabelContentObject(view.id, label)) tools::CopyUtf8(values().label_content, label);
        diaFillMarkElementTables(values().label_content);
    });
    diaNoteShownDisplaySettings(&values());
}

// Grids come and go when their bit among the objects changes; in the end that is always set, and hidden grids have a mark of their own.
bool modifyView(const Record& given, int number) {  // true: it keeps some of its own
    applView_t old;
    wrld_invalidate_view_record_cache();
    if (!wrld_get_view_record(number, old)) return false;
    applView_t view = old;
    // A copy, since the next call overwrites it with the mix for this view; the following views
    // need the dialog's values as they were.
    Record record = given;
    const bool keepsOwn = diaKeepUnchangedDisplaySettings(old, record);
    record.extra_objects_1 = record.extra_objects_2 = 0;
    std::ranges::copy(std::array{1000.0, 250.0, 10000.0, 2500.0}, record.limits);
    diaWriteDisplaySettings(record, view);
    view.flags_e |= record.sd_grids ? diaViewGridStateWritten : diaViewGridStateWritten | diaViewGridsHidden;
    // Grids were shown before and after, but with another mark: the row is first written without
    // the bit, so that the update below changes it from 0 to 1 instead of finding it equal.
    if (old.flags_a & view.flags_a & diaViewShowsGrids && (old.flags_e ^ view.flags_e) & (diaViewGridStateWritten | diaViewGridsHidden)) {
        applView_t withoutGrids = view;
        withoutGrids.flags_a &= ~diaViewShowsGrids;
        applUpdateViewRow(withoutGrids);
    }
    if (applSetLabelContent(view.id, record.label_content)) applPostOpenView(number);
    constexpr unsigned pours = 1u << 28;
    if (view.flags_c & ~old.flags_c & pours) model::Model_i::Get()->UpdatePours(0);  // else there are none yet that could be shown
    if (!applUpdateViewRowAndRedraw(view)) return false;
    if (!record.sd_grids) {
        view.flags_a |= diaViewShowsGrids;
        applUpdateViewRow(view);
    }
    wrld_set_view_modify_flag(0);
    wrld_modify_view(view);
    wrld_set_view_modify_flag(1);
    return keepsOwn;
}

void dia_sd_modify_cb() {
    const drawings::DatabaseScope database("Model");
    const Record record = readDialog();
    bool areOthersKept = false;
    // Unlike || this doesn't stop at the first true, so each view is modified. The message and the
    // commit come once, after the last.
    for (const int view : diaGetSelectedViews()) areOthersKept |= modifyView(record, view);
    if (areOthersKept) msgShowInfo("info", "views_keep_other_settings");
    model::Model_i::Get()->CommitChanges();
}

}  // namespace

DA_CALLBACK(diaViewShowModelEnableCB);
DA_CALLBACK(diaViewShowJointEnableCB);
DA_CALLBACK(diaViewShowSetModelEnableCB);
DA_CALLBACK(diaViewShowSetJointEnableCB);
DA_CALLBACK(diaToggleViewDisplaySettingsEnableCB);
DA_CALLBACK(dia_sd_apply_cb);
DA_CALLBACK(dia_sd_get_cb);
DA_CALLBACK(dia_sd_modify_cb);

void diaCopyDisplaySettings(const Record& from, Record& to) {
    for (const auto members : std::initializer_list<std::span<const Member_t>>{modelSwitches, componentSwitches, otherSwitches, choices})
        for (const Member_t member : members) to.*member = from.*member;
    to.pour_object_display_type = from.pour_object_display_type;
    to.Text_247 = from.Text_247;
    std::ranges::copy(from.limits, to.limits);
    std::ranges::copy(from.label_content, to.label_content);
}

void diaDisplayDisplaySettings() {
    if (!diaIsDialogDisplayed(diaDisplaySettingsDialog)) {
        diaCopyDisplaySettings(owner(), values());  // not what was cancelled the last time
        if (!diaIsDialogDisplayed(diaViewPropertiesDialog)) diaNoteShownDisplaySettings(&values());
    }
    if (!diaShowKitDialog(diaDisplaySettingsDialog, "dia_view_show_dialog", &values()) || !diaSetCurrentDialog(diaDisplaySettingsDialog))
        return;
    diaFieldSetLabelText("Unitlabel_10_1", untGetUnitLabel(10).c_str());
    diaFillMarkElementTables(values().label_content);
    const bool hasWireFrames = optOptions_c::Get().GetBool("QZ_ENABLE_WIRE_FRAME");
    diaSetFieldAttributeFlag("Container_749", diaFieldVisible, hasWireFrames);
    if (hasWireFrames) diaShowViewTypeFields();
}

// Both snapshots start equal, so nothing counts as changed. With null both are empty, and shown
// stays empty through later calls of noteTaken, which needs both to move it: each Modify then
// gives all values until a record is noted again.
void diaNoteShownDisplaySettings(const Record* record) {
    shown = record ? std::optional(*record) : std::nullopt;
    taken = shown;
}

// An open dialog counts as having some even when nothing differs, and so do values from a file as
// long as none of them were taken.
bool diaHasUngivenDisplaySettings(const Record& now) {
    Record unused;
    return diaIsDialogDisplayed(diaDisplaySettingsDialog) || !taken || copyChanged(*taken, now, unused);
}

bool diaKeepUnchangedDisplaySettings(const applView_t& view, Record& given) {
    noteTaken(given);
    // Starts from the dialog's values, so a member that the view doesn't supply equals the given
    // one and isn't reported as kept.
    Record own = given;
    diaReadDisplaySettings(view, own);
    if (std::string label; applIsLabelContentObject(view.id, label)) tools::CopyUtf8(own.label_content, label);
    // This call also lays the user's changes over the view's own values. What still differs from
    // the dialog afterwards is what the view keeps: if the user changed points, and the view hides
    // parts that the dialog shows, parts make the result true.
    if (!shown || !copyChanged(*shown, given, own)) return false;
    Record unused;
    const bool keepsOwn = copyChanged(own, given, unused);
    diaCopyDisplaySettings(own, given);
    return keepsOwn;
}

void diaRefreshDisplaySettings() {
    if (const diaCurrentDialogScope_c scope{diaDisplaySettingsDialog}) {
        diaFillMarkElementTables(values().label_content);
        diaSetFieldValues();
    }
}
