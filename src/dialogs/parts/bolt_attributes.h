#pragma once

// The current values of the bolt dialog, from which new bolt groups are made.

#include "corpa/records/connectors.h"

struct dia_screw_attr_t {  // bound to the fields of "screw_attrib"
    char sp_size[22] = "16.00", sp_standard[82] = "7990", aStudLength[22] = "";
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
};
dia_screw_attr_t& dia_screw_get_attr();

void dia_screw_new_bolt_record(db_bolt_s&);  // a size that the catalog doesn't have becomes that of its first bolt
