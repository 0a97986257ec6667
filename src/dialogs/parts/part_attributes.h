#pragma once

// The current values of the part dialogs, from which new parts are made. The dialogs and their attribute files change them; at the start
// they are built-in ones. Dialogs go by the names of their object dialogs: "beam", "column", "contourplate" …

#include <string>

#include "corpa/records/part.h"

struct dia_part_attr_t {  // bound to the fields of the dialogs, in some of which a member has another meaning
    char part_number_prefix[22], assembly_number_prefix[22];
    int part_number_start_no, assembly_number_start_no;
    char name[22], profile[1024], material[32], finish[62], part_group[22];
    double dx1, dy1, dz1;  // dx1: the lower end of a column
    double dx2, dy2, dz2;  // dx2: the upper end; dy1, dy2: how far the parts of a twin profile lie apart
    int position_plane;
    double value_position_plane;
    int rotation;
    double value_rotation;
    int position_depth;
    double value_position_depth;
    int beam_curve;  // plane of the curve
    double radius;
    int no_of_segments;
    double WarpingAngle1, WarpingAngle2, Shortening, Cambering;
    double CoverThicknessStart, CoverThicknessEnd, CoverThicknessTop, CoverThicknessBottom, CoverThicknessLeft, CoverThicknessRight;
    int CutPartByFatherCuts;
    char get_menu[81], saveas_file[81];  // attribute files: to load, to save
    int optionmenu_cast_unit_type, pour_phase;

    // Which values Modify gives to the selected parts. more_enable: the user-defined attributes too.
    int part_prefix_enable, part_number_enable, assembly_prefix_enable, assembly_number_enable;
    int name_enable, profile_enable, material_enable, finish_enable, group_enable;
    int dx1_enable, dy1_enable, dz1_enable, dx2_enable, dy2_enable, dz2_enable;
    int position_plane_enable, rotation_enable, position_depth_enable, radius_enable, more_enable;
    int warping_angle1_enable, warping_angle2_enable, shortening_enable, cambering_enable;
    int cover_thickness_start_enable, cover_thickness_end_enable, cover_thickness_top_enable, cover_thickness_bottom_enable;
    int cover_thickness_left_enable, cover_thickness_right_enable, cut_part_by_father_cuts_enable;
    int checkbutton_cast_unit_type, checkbutton_pour_phase;
    int all_values_enable, mainpart_enable;  // only kept for attribute files
};
dia_part_attr_t* dia_get_part_attr(const char* dialog);  // null: no part dialog

// Records of new parts. An empty name means the steel beam or column; false: no dialog of this family, or levels that make no column.
bool dia_new_part_from_object_name(const char* dialog, db_part_s& part);
bool dia_construct_curved_part_by_settings(db_part_s& part, const Vector_c& start, const Vector_c& between, const Vector_c& end);
bool dia_new_column_from_object_name(const char* dialog, db_part_s& part, double& bottom, double& top);
bool dia_new_crosssection_part(db_part_s& part, double& bottom, double& top);
void dia_new_twin_member(db_part_s& part, double& dx, double& dy);
void dia_new_plate_from_variant(int variant, db_part_s& part);  // 0 folded plate, 1 contour plate, 3 slab
void dia_new_cut_part(db_part_s& part);                         // that a polygon cuts out

// Concrete parts are numbered by options, not by their dialogs.
std::string dia_concrete_part_prefix();
int dia_concrete_part_start_number();
