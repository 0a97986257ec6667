/*
 * Holds three records of view settings and translates between them and the rows of views.
 * diaMakeViewRecord builds a row from the shared record, while diaViewRecordToSettings fills a
 * record from a row. Both directions go through the same tables of bits. After a load,
 * diaSyncViewSettingsAfterLoad copies the record of the properties dialog over the other two, and
 * diaViewSettingsScope_c saves and restores all three, so that other code can use them for a
 * while.
 */
#include "dialogs/views/view_settings.h"

#include <algorithm>
#include <span>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/views/display_settings.h"
#include "dialogs/views/part_label.h"
#include "dialogs/views/view_dialogs.h"
#include "geometry/vector_math.h"
#include "view/table/label_content.h"
#include "view/world/view_extents.h"

namespace {

using Record = dia_view1_dialog_t;

Record sharedSettings, dialogRecord, displayRecord;

// The list of members is included twice, here as the layout for files and below as the fields of
// the kit. A member added to it therefore enters both tables.
#define FIELD(member) GR_FIELD(Record, member),
constexpr gr_resource_field_t fileFields[] = {
#include "dialogs/views/view_fields.inc"
    GR_FIELD(Record, label_content)};
#undef FIELD

#define FIELD(member) DA_FIELD(Record, #member, member),
constexpr da_field_t kitFields[] = {
#include "dialogs/views/view_fields.inc"
    DA_FIELD(dia_label_element_t, "ElementLabel", label), DA_FIELD(dia_label_element_t, "SelectedElementLabel", label), {}};
#undef FIELD

// --- The bits of the flag words. They are stored with every view.

struct Bit_s {
    // One entry serves both reading and writing, so the two cannot drift apart. Giving an entry
    // another bit would make views that are already stored come back with other settings.
    int Record::*member;
    int bit;
    int value = 0;  // of an option menu: the choice that the bit stands for
};

// For flags_a. The numbers missing here are mostly those of componentBits, although that table
// goes to a word of its own. Bit 31 is in use, which is why the words are handled as unsigned.
constexpr Bit_s objectBits[] = {{&Record::sd_points, 0},
                                {&Record::sd_parts, 1},
                                {&Record::sd_joint_symbols, 2},
                                {&Record::sd_screws, 3},
                                {&Record::sd_cuts, 4},
                                {&Record::sd_weldings, 5},
                                {&Record::sd_fittings, 6},
                                {&Record::sd_grids, 14},
                                {&Record::sd_holes, 17},
                                {&Record::sd_reference_models, 19},
                                {&Record::sd_construction_lines, 21},
                                {&Record::chkButUserPlaneVisibility, 22},
                                {&Record::chkButRebarVisibility, 23},
                                {&Record::chkButLoadVisibility, 24},
                                {&Record::extra_objects_1, 27},
                                {&Record::extra_objects_2, 28},
                                {&Record::chkButSurfacingVisibility, 30},
                                {&Record::chkButPourBreakVisibility, 31}};
constexpr Bit_s componentBits[] = {{&Record::joint_extra_objects, 7},
                                   {&Record::sd_joint_parts, 8},
                                   {&Record::sd_joint_joint_symbols, 9},
                                   {&Record::sd_joint_screws, 10},
                                   {&Record::sd_joint_cuts, 11},
                                   {&Record::sd_joint_weldings, 12},
                                   {&Record::sd_joint_fittings, 13},
                                   {&Record::sd_joint_holes, 18},
                                   {&Record::chkButUserPlaneVisibInJoints, 25},
                                   {&Record::chkButRebarVisibilityInJoints, 26}};
constexpr Bit_s textBits[] = {{&Record::sd_profile_text, 0}, {&Record::sd_part_centerline, 1}, {&Record::PartReferenceLine, 2}};
// For flags_c, with one entry for each choice that has a bit. sd_part_display_type 4 is stored as
// bit 9, which is 512, while its choice 0 has no entry and sets nothing. Bit 10 is not free: it is
// autoStick.
constexpr Bit_s menuBits[] = {{&Record::sd_part_display_type, 0, 1},
                              {&Record::sd_part_display_type, 1, 2},
                              {&Record::sd_part_display_type, 9, 4},
                              {&Record::sd_bolt_display_type, 2, 1},
                              {&Record::sd_bolt_display_type, 3, 2},
                              {&Record::sd_hole_display_type, 4, 1},
                              {&Record::sd_hole_display_type, 5, 2},
                              {&Record::sd_hole_display_type, 6, 3},
                              {&Record::Optionmenu_2, 7, 1},
                              {&Record::Optionmenu_2, 8, 2},
                              {&Record::sd_object_display_type, 11, 0},
                              {&Record::sd_object_display_type, 12, 1},
                              {&Record::sd_object_display_type, 13, 2},
                              {&Record::sd_object_display_type, 14, 3},
                              {&Record::sd_object_display_type, 20, 4},
                              {&Record::sd_joint_object_display_type, 16, 0},
                              {&Record::sd_joint_object_display_type, 17, 1},
                              {&Record::sd_joint_object_display_type, 18, 2},
                              {&Record::sd_joint_object_display_type, 19, 3},
                              {&Record::sd_joint_object_display_type, 21, 4},
                              {&Record::optMnuUserPlaneRepresentation, 22, 1},
                              {&Record::optMnuUserPlaneRepresentation, 23, 2},
                              {&Record::optMnuRebarRepresentation, 24, 1},
                              {&Record::optMnuRebarRepresentation, 25, 2},
                              {&Record::pour_object_display_type, 28, 1}};
constexpr unsigned showsPours = 1u << 29, showsSurfacingInComponents = 1u << 30, autoStick = 1u << 10;  // of words a, b and c

constexpr int Record::*limitRanges[] = {&Record::point_limit_range, &Record::part_limit_range, &Record::short_part_limit_range,
                                        &Record::screw_limit_range};  // four bits each, from the lowest

void readBits(unsigned word, std::span<const Bit_s> bits, Record& record) {
    // The shift binds tighter than the mask: word 10 gives 1 for bit 3 and 0 for bit 2. Each
    // member in the table is written, so nothing remains from before.
    for (const Bit_s& bit : bits) record.*bit.member = word >> bit.bit & 1;
}

unsigned packBits(const Record& record, std::span<const Bit_s> bits) {
    unsigned word = 0;
    // The comparison reduces a value to 0 or 1 before the shift. Without it a 2 in a member would
    // set the neighbouring bit instead of its own.
    for (const Bit_s& bit : bits) word |= unsigned(record.*bit.member != 0) << bit.bit;
    return word;
}

template <size_t size>
void copyText(char (&text)[size], const std::string& source) {
    // The size comes from the type of the array, so the bound cannot differ from the member that
    // is written.
    tool_strncpy_safe(text, source.c_str(), size);
}

void showRecordIn(const char* dialog) {
    // Does nothing when the dialog is not displayed.
    if (const diaCurrentDialogScope_c scope{dialog}) diaSetFieldValues();
}

}  // namespace

DA_RECORD(dia_view1_dialog_t);
DA_DIALOG(dia_view_dialog, kitFields);
DA_DIALOG(dia_view_show_dialog, kitFields);
DA_DIALOG(dia_create_view_dialog, kitFields);

// --- The records

dia_view1_dialog_t& diaSharedViewSettings() { return sharedSettings; }
dia_view1_dialog_t* diaGetViewDialogRecord() { return &dialogRecord; }
dia_view1_dialog_t& diaDisplaySettingsRecord() { return displayRecord; }
gr_resource_t diaViewDialogLayout() { return {"dia_view1_dialog_t", fileFields}; }

int diaGetViewDialogSettings(Record* record) {
    diaCopyViewSettings(record);
    return 1;
}

Record* diaCopyViewSettings(Record* record) { return &(*record = sharedSettings); }
void diaRestoreViewSettings(const Record& record) { sharedSettings = record; }

int diaSetViewSettings(const Record* record) {
    sharedSettings = *record;
    // The work area in the given record is dropped, so that diaMakeViewRecord takes the current
    // one for the next view.
    sharedSettings.work_area_min = sharedSettings.work_area_max = {};
    return 1;
}

int diaSetViewSettingsFromView(const applView_t* view) {
    // Does nothing for a null view; the result is 1 all the same. The box is copied here because
    // diaViewRecordToSettings leaves the work area alone.
    diaViewRecordToSettings(view, &sharedSettings);
    if (view) {
        sharedSettings.work_area_min = view->box_min;
        sharedSettings.work_area_max = view->box_max;
    }
    return 1;
}

int diaSyncViewSettingsAfterLoad() {
    if (char& first = *dialogRecord.label_content; first == '\n') first = '\x01';  // in attribute files that byte stands for a line end
    // Copied after the first byte of the label was put right, so that the three records agree on
    // it.
    sharedSettings = displayRecord = dialogRecord;
    diaNoteShownDisplaySettings(nullptr);
    showRecordIn(diaDisplaySettingsDialog);
    // Comes last, so that the properties dialog is the current one for the caller.
    diaSetCurrentDialog(diaViewPropertiesDialog);
    return 1;
}

diaViewSettingsScope_c::diaViewSettingsScope_c() {
    // What was typed into the open dialogs is read into the records first; otherwise the saved
    // copies would miss it and the destructor would overwrite it on the screen.
    for (const char* dialog : {diaViewPropertiesDialog, diaDisplaySettingsDialog})
        if (const diaCurrentDialogScope_c scope{dialog}) diaGetFieldValues();
    shared = sharedSettings;
    properties = dialogRecord;
    display = displayRecord;
}

diaViewSettingsScope_c::~diaViewSettingsScope_c() {
    // The records must be back before the fields are written, or the dialogs would show the values
    // used in between.
    sharedSettings = shared;
    dialogRecord = properties;
    displayRecord = display;
    for (const char* dialog : {diaViewPropertiesDialog, diaDisplaySettingsDialog}) showRecordIn(dialog);
}

int diaSetViewEnables(Record* record, int value) {
    if (!record) return 0;
    for (const auto enable :
         {&Record::v1_perspective_enable, &Record::v1_view_type_enable, &Record::v1_projection_enable, &Record::v1_depth_up_enable,
          &Record::v1_depth_down_enable, &Record::v1_name_enable, &Record::v1_rotate_z_enable, &Record::v1_rotate_x_enable,
          &Record::v1_filter_enable, &Record::v1_show_enable, &Record::ViewUpdateRepresentationEnable, &Record::v1_share_enable})
        record->*enable = value;
    return 1;
}

// Writes to the fields of the current dialog, not to a record, and leaves out the enables for
// sharing and for the representation that diaSetViewEnables sets.
void diaWriteViewEnableFields(int value) {
    for (const char* field :
         {"v1_perspective_enable", "v1_view_type_enable", "v1_projection_enable", "v1_depth_up_enable", "v1_depth_down_enable",
          "v1_name_enable", "v1_rotate_z_enable", "v1_rotate_x_enable", "v1_filter_enable", "v1_show_enable"})
        diaSetFieldValue(field, &value);
}

// --- From a row

bool diaArePoursOn() {
    // Counts as off when the switch can't be read, as well as when its value is 0.
    int on = 0;
    return diaGetMenuCheckValue("pours_and_pour_breaks", &on) && on;
}

void diaReadDisplaySettings(const applView_t& view, Record& record) {
    readBits(view.flags_a, objectBits, record);
    // Must follow readBits, which has just set sd_grids from bit 14: the hidden flag wins over
    // that bit.
    if (view.flags_e & diaViewGridsHidden) record.sd_grids = 0;
    readBits(view.flags_b, componentBits, record);
    record.joint_surfacing = (view.flags_b & showsSurfacingInComponents) != 0;
    record.sd_autostick = (view.flags_c & autoStick) != 0;
    // This menu has a bit for choice 1 only, so 0 has to be set before the loop.
    record.pour_object_display_type = 0;
    for (const Bit_s& bit : menuBits)
        if (view.flags_c >> bit.bit & 1) record.*bit.member = bit.value;
    readBits(view.flags_d, textBits, record);
    record.display_flag = (view.flags_e & diaViewDisplayFlag) != 0;
    for (int i = 0; i < 4; ++i) record.*limitRanges[i] = view.limit_ranges >> 4 * i & 15;
    std::ranges::copy(view.limits, record.limits);
    record.sd_joint_text = view.joint_text;
    record.sd_point_type = view.point_type;
    record.Text_247 = view.text_value;
}

void diaViewRecordToSettings(const applView_t* view, Record* record) {
    if (!view || !record) return;
    constexpr Vector_c axes[] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};
    // Turns the system of the view back into three global points. With its origin at (0, 0, 3000)
    // and axes along the global ones they are (0, 0, 3000), (1000, 0, 3000) and (0, 1000, 3000).
    // They go to sharedSettings, whichever record is being filled.
    for (int i = 0; i < 3; ++i) sharedSettings.plane[i] = geometry::TransformPoint(view->view_system.toGlobal, axes[i]);

    record->v1_depth_up = view->depth_up;
    record->v1_depth_down = view->depth_down;
    record->v1_rotate_z = view->rotate_z;
    record->v1_rotate_x = view->rotate_x;
    record->v1_perspective = view->projection == 1 || view->projection == 12;
    record->v1_view_type = view->view_type;
    // With neither flag in the row, v1_projection keeps its value; with both, perspective wins.
    if (view->flags_e & (diaViewOrthogonal | diaViewPerspective)) record->v1_projection = (view->flags_e & diaViewPerspective) != 0;
    record->filter_active = (view->flags_e & diaViewFilterActive) != 0;
    record->v1_share = view->share;
    copyText(record->v1_name, view->name);
    copyText(record->view_filter, view->view_filter);
    copyText(record->Representation, view->representation);
    if (std::string label; applIsLabelContentObject(view->id, label)) copyText(record->label_content, label);

    diaReadDisplaySettings(*view, *record);
    // Has to come after diaReadDisplaySettings, which takes the value from the row whether or not
    // pours are switched on.
    if (!diaArePoursOn()) record->pour_object_display_type = 0;
}

// --- Into a row

void diaWriteDisplaySettings(const Record& record, applView_t& view) {
    view.flags_a = packBits(record, objectBits) | (record.pour_object_display_type ? showsPours : 0);
    view.flags_b = packBits(record, componentBits) | (record.chkButSurfacingVisibility ? showsSurfacingInComponents : 0);
    // Assigned before the loop, which only adds bits; the old content of the word is lost here.
    view.flags_c = record.sd_autostick ? autoStick : 0;
    for (const Bit_s& bit : menuBits) view.flags_c |= unsigned(record.*bit.member == bit.value) << bit.bit;
    view.flags_d = packBits(record, textBits);
    // Unlike the words above, flags_e is not rebuilt: it also carries bits that diaMakeViewRecord
    // set before the call, so single bits are cleared and set.
    view.flags_e &= ~diaViewDisplayFlag;
    if (record.display_flag) view.flags_e |= diaViewDisplayFlag;
    // A hidden flag left in the row would make diaReadDisplaySettings switch the grids off again
    // in spite of their bit in flags_a.
    if (record.sd_grids) view.flags_e &= ~diaViewGridsHidden;
    view.limit_ranges = 0;
    // Ranges 1, 2, 3 and 4 become 1 + 32 + 768 + 16384 = 17185, or 4321 in hexadecimal. The mask
    // keeps a value above 15 out of its neighbour's bits, so 16 is stored as 0.
    for (int i = 0; i < 4; ++i) view.limit_ranges |= (record.*limitRanges[i] & 15) << 4 * i;
    std::ranges::copy(record.limits, view.limits);
    view.joint_text = record.sd_joint_text;
    view.point_type = record.sd_point_type;
    view.text_value = record.Text_247;
}

int diaMakeViewRecord(applView_t& row, int view) {
    const Record& settings = sharedSettings;
    row = {};
    row.view_number = view;
    row.visibility = 1;
    row.projection = settings.v1_perspective;
    // View 9 still gets the type from the settings; from number 10 on it is 0.
    row.view_type = view < 10 ? settings.v1_view_type : 0;
    row.depth_up = settings.v1_depth_up;
    row.depth_down = settings.v1_depth_down;
    row.rotate_z = settings.v1_rotate_z;
    row.rotate_x = settings.v1_rotate_x;
    row.name = settings.object_view_kind == diaProfilePreview ? "(Profile preview)" : settings.v1_name;
    row.view_filter = settings.view_filter;
    row.representation = settings.Representation;

    // Set before diaWriteDisplaySettings, which keeps these bits. A v1_projection other than 0 or
    // 1 writes neither projection flag, and reading such a row leaves that setting alone.
    row.flags_e = diaViewGridStateWritten;
    if (settings.v1_projection == 0) row.flags_e |= diaViewOrthogonal;
    if (settings.v1_projection == 1) row.flags_e |= diaViewPerspective;
    if (settings.object_view_kind == diaUndeformedView) row.flags_e |= diaViewUndeformed;
    if (settings.object_view_kind == diaUnfoldedView) row.flags_e |= diaViewUnfolded;
    diaWriteDisplaySettings(settings, row);

    geometry::Extrema_c box{settings.work_area_min, settings.work_area_max};
    // Both corners at the origin mean that no work area was set, as after diaSetViewSettings. One
    // corner there is not enough: a box from (0, 0, 0) to (5000, 5000, 3000) is used as it is.
    if (geometry::Length(box.min) == 0 && geometry::Length(box.max) == 0) box = wrld_get_current_workarea();
    row.box_min = box.min;
    row.box_max = box.max;
    return 1;
}
