#pragma once

// The values of the reinforcement dialogs. Each dialog has one record of what was applied last, from which new reinforcement is made, and
// one that it is bound to while it is open. A check box before a value (…_enable) tells whether Modify gives it.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/attributes/attribute_resources.h"
#include "indexa/reinforcement.h"

#define INTEGER(member, field, value) int member = value;
#define NUMBER(member, field, value) double member = value;
#define TEXT(member, size, field, value) char member[size] = value;

struct dia_rebar_attr_t {  // single bars; straight, curved and circular groups
#include "dialogs/reinforcement/rebar_fields.inc"
};
struct dia_rebar_mesh_attr_t {
#include "dialogs/reinforcement/mesh_fields.inc"
};
struct dia_rebar_strand_pattern_t {
#include "dialogs/reinforcement/strand_fields.inc"
};
struct dia_rebar_splice_attr_t {
#include "dialogs/reinforcement/splice_fields.inc"
};

#undef INTEGER
#undef NUMBER
#undef TEXT

struct dia_unbonding_table_t {          // a row of the strand dialog's table: stretches without bond
    char ColStrandLocations[128] = "";  // numbers of strands, with blanks between them
    double ColFromStart = 0, ColMiddleToStart = 0, ColMiddleToEnd = 0, ColFromEnd = 0;
};
using diaUnbonding_t = std::vector<dia_unbonding_table_t>;

// Applied last
dia_rebar_attr_t& diaGetSingleRebarAttributes();
dia_rebar_attr_t& diaGetRebarGroupAttributes();
dia_rebar_attr_t& diaGetRebarCurveAttributes();
dia_rebar_attr_t& diaGetRebarCircleAttributes();
dia_rebar_mesh_attr_t& diaGetRebarMeshAttributes();
dia_rebar_strand_pattern_t& diaGetStrandPatternAttributes();
diaUnbonding_t& diaGetStrandUnbonding();
dia_rebar_splice_attr_t& diaGetRebarSpliceAttributes();

// Of the open dialog
dia_rebar_attr_t& diaGetRebarDialogRecord(std::string_view dialog);  // "single_rebar", "rebar_group", "rebar_curve", "rebar_circle"
dia_rebar_mesh_attr_t& diaGetRebarMeshDialogRecord();
dia_rebar_strand_pattern_t& diaGetStrandPatternDialogRecord();
dia_rebar_splice_attr_t& diaGetRebarSpliceDialogRecord();

void* diaRebarRecordOfDialog(std::string_view dialog);  // that its attribute files are read into: the open dialog's, else the applied one
gr_resource_t diaRebarLayout();
gr_resource_t diaRebarMeshLayout();
gr_resource_t diaStrandPatternLayout();
gr_resource_t diaRebarSpliceLayout();

// What the dialogs ask of the catalog of bars
std::vector<double> diaRebarDistances(const std::string& list);         // "2*100 150": 100 100 150; empty when it is unreadable
std::vector<std::string> diaRebarExpandRepeatList(const std::string&);  // "2*8 10": 8, 8, 10
bool diaIsRebarInCatalog(const std::string& grade, const std::string& size);

using diaBar_t = std::pair<std::string, std::string>;  // grade and size
// A bar that takes the place of another is bent around the radius of its own size, as a main bar or as a stirrup like that one; thicker
// ones than usual stirrups are main bars. Nothing: the radii are the user's own, and stay.
std::optional<double> diaBendingRadiusFor(const diaBar_t& now, const diaBar_t& before, const std::vector<double>& radii);
bool diaGetStandardHook(const std::string& grade, const std::string& size, const std::string& bendingRadii, int shape, double (&values)[3]);
