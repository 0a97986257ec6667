#pragma once

// The current values of the bolt dialog, from which new bolt groups are made, and the way between such values and a bolt group.

#include <string>

#include "base/attributes/attribute_resources.h"
#include "corpa/records/connectors.h"

struct dia_screw_attr_t {  // bound to the fields of "screw_attrib"
    char sp_size[22] = "", sp_standard[82] = "7990", aStudLength[22] = "";
    double sp_tolerance = 2;
    char sp_distx[82] = "100 100", sp_disty[82] = "100", sp_group[22] = "1";
    double sp_longholex = 0, sp_longholey = 0;
    int LongHoleDirection = 0, LongHoleType = 0;
    double sp_perflen = 100, sp_extralen = 0;
    int sp_rastertype = 1, sp_assemblytype = 0;
    double sp_dx1 = 0, sp_dy1 = 0, sp_dz1 = 0, sp_dx2 = 0, sp_dy2 = 0, sp_dz2 = 0;
    int sp_pos_plane = 0;
    double sp_value_pos_plane = 0;
    int sp_rotation = 0;
    double sp_value_rotation = 0;
    int sp_pos_depth = 0;
    double sp_value_pos_depth = 0;
    int sp_connect_assemblies = 0;
    int sp_bolt = 0, sp_wash1 = 0, sp_wash2 = 0, sp_wash3 = 1, sp_nut1 = 1, sp_nut2 = 0;  // sp_bolt: holes without bolts
    int sp_thread_in = 1;
    int sp_longhole1 = 0, sp_longhole2 = 0, sp_longhole3 = 0, sp_longhole4 = 0, sp_longhole5 = 0;
    int sp_wash4 = 0, sp_wash5 = 0;  // only kept in files
    char aInFile[81] = "", aOutFile[81] = "";

    int sp_size_enable = 1, sp_standard_enable = 1, StudLengthEnable = 1, sp_tolerance_enable = 1;
    int sp_distx_enable = 1, sp_disty_enable = 1, sp_group_enable = 1;  // the last is that of sp_rastertype
    int sp_longholex_enable = 1, sp_longholey_enable = 1, LongHoleDirectionEnable = 1, LongHoleTypeEnable = 1;
    int sp_perflen_enable = 1, sp_extralen_enable = 1, sp_thread_in_enable = 1, sp_assemblytype_enable = 1;
    int sp_dx1_enable = 1, sp_dy1_enable = 1, sp_dz1_enable = 1, sp_dx2_enable = 1, sp_dy2_enable = 1, sp_dz2_enable = 1;
    int sp_pos_plane_enable = 1, sp_rotation_enable = 1, sp_pos_depth_enable = 1;
    int sp_bolt_structure_enable = 1;  // bolt, washers, nuts and which holes are slotted
    int sp_connect_assemblies_enable = 1, sp_more_enable = 1, sp_all_values_enable = 1;
};
dia_screw_attr_t& dia_screw_get_attr();
gr_resource_t diaBoltDialogLayout();
void dia_screw_set_all_enables(dia_screw_attr_t&, int value);

// Sizes and stud lengths are texts, as the menus show them. One that is the rounded text of a value of the catalog means that value.
std::string dia_screw_format_value(double);
std::string dia_screw_format_size(double);  // of metric bolts in feet and inches "M20"
// Back to the size that the catalog offers: 13/16" stands for 20 mm. Attribute files may hold it in the other unit; millimetres have no
// mark.
double dia_screw_read_value(const std::vector<double>& offered, const std::string& text);
double dia_screw_read_size(const std::string& standard, const char* text);
void dia_screw_take_units(dia_screw_attr_t&);  // sizes as the menus have them now
bool dia_screw_has_size(const std::string& standard, double size);

const char* dia_screw_check_attr(const dia_screw_attr_t&);  // null, or what is wrong: an id of the message group "dialog_err"

void dia_screw_new_bolt_record(db_bolt_s&);  // a size that the catalog doesn't have becomes that of its first bolt

// Toggles stay, but that of a distance list which doesn't fit into its field is switched off.
void dia_screw_bolt_to_attr(const db_bolt_s&, dia_screw_attr_t&);
// The values whose toggles are on. Bolts keep their places unless shape or distances differ from what the dialog would show of them.
// Null, or as dia_screw_check_attr why the group was left as it is.
const char* dia_screw_attr_to_bolt(const dia_screw_attr_t&, db_bolt_s&);
