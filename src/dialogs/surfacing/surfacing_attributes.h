#pragma once

// The values of the dialog of surface treatments, and how they come into treatments and out of them.

#include "base/attributes/attribute_resources.h"
#include "corpa/records/part.h"

enum diaSurfacingType_e { SurfacingConcreteFinish = 1, SurfacingSpecialMix, SurfacingTiles, SurfacingSteelFinish };

struct dia_surfacing_attr_t {  // in the order of the attribute files
    char out_file[81], in_file[81];
    int name_enable = 1;
    char name[22] = "SURFACING";
    int TypeEnable = 1;
    int Type = 0;  // a diaSurfacingType_e; 0 stands for the first
    int finish_enable = 1;
    char finish[62];  // "CF01 - Broom finish"
    int material_enable = 1;
    char material[32], LastUsedMaterial[32];  // a concrete finish has none; the other comes back with the next type
    int profile_enable = 1;
    char profile[1025] = "PL1.0";
    int group_enable = 1;
    char part_group[22];
    int CutPartByFatherCutsEnable = 1;
    int CutPartByFatherCuts = 0;
    int more_enable = 1;
    int position_depth_enable = 1;
    int position_depth = 1;
    double value_position_depth = 0;
    int PatternTypeEnable = 1;
    char PatternType[22];
};

dia_surfacing_attr_t& diaGetSurfacingAttributes();    // as applied last; new treatments get them
dia_surfacing_attr_t& diaGetSurfacingDialogRecord();  // what the open dialog shows
gr_resource_t diaSurfacingLayout();

double diaSurfacingThickness(const char* profile);  // 5 of "PL5"; 0 when it isn't readable
void diaReadSurfacing(const db_surface_s&, dia_surfacing_attr_t&);
void diaSetSurfacingFinish(const std::string& finish, db_surface_s&);          // "CF01 - Broom finish", or a name without a code
void diaWriteSurfacing(const dia_surfacing_attr_t&, db_surface_s&, bool all);  // or only what is ticked; not the pattern
