#pragma once

// The settings of a model view as the dialogs edit them, and their way into and out of the view's row in the model. There are three such
// records: the shared settings, from which new views are made, and one each for the dialogs of view properties and display settings.

#include "base/attributes/attribute_resources.h"
#include "corpa/records/service_records.h"
#include "geometry/plain.h"

enum diaObjectViewKind_e { diaOrdinaryView = 0, diaUndeformedView = 1, diaUnfoldedView = 2, diaProfilePreview = 10 };

struct dia_view1_dialog_t {
    // The plane of the dialog that creates views: 0 XY, 1 XZ, 2 YZ
    int v1_floor = 0;
    double v1_coordinate = 0;

    // Each "…_enable" tells whether Modify applies its value
    int v1_perspective_enable = 1, v1_perspective = 0;  // 0 plane view, 1 3-D view
    int v1_depth_up_enable = 1, v1_depth_down_enable = 1;
    double v1_depth_up = 1000, v1_depth_down = 1000;
    int v1_name_enable = 1;
    char v1_name[82]{};
    int v1_rotate_z_enable = 1, v1_rotate_x_enable = 1;
    double v1_rotate_z = -30, v1_rotate_x = 20;       // degrees
    int v1_view_type_enable = 1, v1_view_type = 1;    // 0 wire frame, 1 rendered
    int v1_projection_enable = 1, v1_projection = 0;  // 0 orthogonal, 1 perspective
    int ViewUpdateRepresentationEnable = 1;
    char Representation[256]{};
    int v1_filter_enable = 1, filter_active = 1;
    char view_filter[256] = "standard";
    int v1_share_enable = 0, v1_share = 0;
    int v1_show_enable = 1;  // all that follows

    // Objects that are shown
    int SdEnableDisableAll = 1, sd_points = 1, sd_parts = 1, sd_screws = 1, sd_cuts = 1, sd_fittings = 1, sd_weldings = 1;
    int sd_joint_symbols = 1, sd_holes = 1, sd_reference_models = 1, sd_construction_lines = 1, sd_grids = 1;
    int chkButUserPlaneVisibility = 1, chkButRebarVisibility = 1, chkButSurfacingVisibility = 1;
    int chkButPourBreakVisibility = 1, chkButLoadVisibility = 1;
    int extra_objects_1 = 1, extra_objects_2 = 1, display_flag = 1, display_flag_2 = 0;  // without fields

    // The same inside components
    int SdEnableDisableComponents = 0, sd_joint_parts = 0, sd_joint_screws = 0, sd_joint_cuts = 0, sd_joint_fittings = 0;
    int sd_joint_weldings = 0, sd_joint_holes = 0, sd_joint_joint_symbols = 0;
    int chkButUserPlaneVisibInJoints = 0, chkButRebarVisibilityInJoints = 0;
    int joint_extra_objects = 0, joint_surfacing = 1;  // without fields

    // How they are drawn
    int sd_part_display_type = 1, sd_object_display_type = 1, sd_joint_object_display_type = 1;
    int sd_bolt_display_type = 1, sd_hole_display_type = 1, pour_object_display_type = 0;
    int Optionmenu_2 = 1;  // welds
    int optMnuUserPlaneRepresentation = 1, optMnuRebarRepresentation = 1;

    // Texts and marks
    int sd_profile_text = 0, sd_part_centerline = 0, PartReferenceLine = 0, sd_joint_text = 0, sd_point_type = 0;
    double Text_247 = 100;  // size of points

    // From which distance on a wire frame shows sticks for objects, 0 to 15
    int sd_autostick = 1, point_limit_range = 8, part_limit_range = 8, short_part_limit_range = 8, screw_limit_range = 8;
    double limits[4] = {1000, 500, 10000, 2500};

    char label_content[8192] =
        "\x01<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\"?><!DOCTYPE Mark><Mark><MarkPart groupid=\"0\">"
        "<Element name=\"ASSEMBLY_POS\" value=\"\" subType=\"22\"><Format font=\"Arial\" color=\"3\" height=\"2.500\"/></Element>"
        "</MarkPart></Mark>";
    char get_menu[81]{}, saveas_file[81]{};

    // Of a view that is to be made; global
    Vector_c plane[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};  // origin, x, y
    Vector_c work_area_min, work_area_max;                        // all 0: the current work area
    int object_view_kind = diaOrdinaryView;
};

dia_view1_dialog_t& diaSharedViewSettings();
dia_view1_dialog_t* diaGetViewDialogRecord();
dia_view1_dialog_t& diaDisplaySettingsRecord();
gr_resource_t diaViewDialogLayout();

// The shared settings. The answers are 1.
int diaGetViewDialogSettings(dia_view1_dialog_t*);
dia_view1_dialog_t* diaCopyViewSettings(dia_view1_dialog_t*);
void diaRestoreViewSettings(const dia_view1_dialog_t&);
int diaSetViewSettings(const dia_view1_dialog_t*);  // without the work area
int diaSetViewSettingsFromView(const applView_t*);  // with it
int diaSyncViewSettingsAfterLoad();                 // the other two records follow that of the view dialog

// Sets can be loaded and the settings changed for the length of a scope: at its end all three records and their dialogs are as before.
class diaViewSettingsScope_c {
public:
    diaViewSettingsScope_c();
    ~diaViewSettingsScope_c();
    diaViewSettingsScope_c(const diaViewSettingsScope_c&) = delete;
    diaViewSettingsScope_c& operator=(const diaViewSettingsScope_c&) = delete;

private:
    dia_view1_dialog_t shared, properties, display;
};

int diaSetViewEnables(dia_view1_dialog_t*, int value);  // 0 for null
void diaWriteViewEnableFields(int value);               // of the current dialog

// Rows
enum diaViewFlagE_e : unsigned {  // applView_t::flags_e
    diaViewOrthogonal = 0x1,
    diaViewPerspective = 0x2,
    diaViewDisplayFlag = 0x4,
    diaViewFilterActive = 0x8,
    diaViewGridStateWritten = 0x20,
    diaViewGridsHidden = 0x40,
    diaViewUnfolded = 0x80,
    diaViewUndeformed = 0x10000000,
};
constexpr unsigned diaViewShowsGrids = 1u << 14;  // of flags_a

void diaViewRecordToSettings(const applView_t*, dia_view1_dialog_t*);  // the view's plane goes to the shared settings in any case
void diaReadDisplaySettings(const applView_t&, dia_view1_dialog_t&);   // what is shown, and how
void diaWriteDisplaySettings(const dia_view1_dialog_t&, applView_t&);
int diaMakeViewRecord(applView_t& row, int view);  // a new row from the shared settings; 1
bool diaArePoursOn();                              // the switch of the menu
