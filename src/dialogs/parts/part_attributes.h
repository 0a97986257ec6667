#pragma once

// The part dialogs and their applied values, from which new parts are made. Apply, OK and attribute files change them; at the start they
// are built-in ones. A dialog has two names: the kit's ("part_attrib") and that of its object dialog ("beam").

#include <span>
#include <string_view>

#include "base/attributes/attribute_resources.h"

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
    int beam_curve;  // plane of the curve; arrangement of a twin profile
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
void dia_part_attr_set_all_enables(dia_part_attr_t&, int value);
gr_resource_t diaPartDialogLayout();  // of its attribute files

enum class diaPartFamily_e { Beam, Column, Plate, CrossSection, TwinProfile };

struct dia_part_dialog_entry_t {
    diaPartFamily_e family;
    const char *dialog, *objectDialog, *extension;
    int type;     // part code of new parts, without the units that tell the geometry
    int variant;  // of plates: model::PlateKind_e
    dia_part_attr_t values;

    bool IsItem() const { return type == 100 || type == 110; }
    bool IsOfConcrete() const { return IsNumberedAsConcrete() || type == 110; }
    bool IsNumberedAsConcrete() const { return type >= 30 && type <= 80; }  // by options, see concrete_parts.h
};
std::span<dia_part_dialog_entry_t> dia_part_dialogs();

// What these don't find is the first of the family: the steel beam, the steel column, the contour plate.
dia_part_dialog_entry_t& dia_part_dialog_by_kit_name(diaPartFamily_e, const char* dialog);
dia_part_dialog_entry_t& dia_part_dialog_by_type(diaPartFamily_e, int partCode);
dia_part_dialog_entry_t& dia_plate_dialog_by_variant(int variant);

// Null when there is none. In a family the empty name means its first dialog.
dia_part_dialog_entry_t* dia_part_dialog_by_object_name(diaPartFamily_e, const char* objectDialog);
dia_part_dialog_entry_t* dia_find_part_dialog(const char* dialog);
