#pragma once

// Volumes, areas, weights and extents of parts, from their solids. An assembly's are those of its parts together. Global, in mm and kg.

#include <optional>
#include <string_view>

#include "corpa/records/object.h"
#include "corpa/records/part.h"
#include "voluma/query_interface.h"
#include "voluma/solid.h"

namespace model::inquire {

enum Kind_e {
    USUAL = 0,  // what is ordered: steel cut to length, without holes and cut parts; concrete as it stands
    NET = 1,    // as it stands
    GROSS = 2,  // before anything was cut
};

constexpr unsigned ModeToLength = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts;  // with its ends as the saw leaves them

double Volume(const Ids_t& parts, int kind);
double Area(const Ids_t& parts, int kind);       // surface
double OuterArea(const Ids_t& parts, int kind);  // the same without the inside of tubes: what is painted
double Weight(const Ids_t& parts, int kind);     // of USUAL the catalog's weight by length, where the profile has one
double WeightPerMetre(const db_part_s&);
bool ChangesAlong(const db_part_s&);  // from one cross section to another: its weight per metre is that of its start only
double Density(const std::string& material, bool plate, bool isConcrete = false);  // of an unknown one as usual steel or concrete
double TreatedArea(int treatment);                                                 // of a surface treatment: one of its two sides
double TreatmentWeight(int treatment);                                             // a finish without a material has none
Vector_c CentreOfGravity(const Ids_t& parts);
bool Extent(const Ids_t& objects, const geoTransformation_t& system, geometry::Extrema_c&, int kind = NET);  // false: none has a body
double PlanArea(const Ids_t& parts);                                                                         // seen from above
double Along(int part, unsigned mode);  // extent of the part's solid along its axis

bool IsBentLater(const db_part_s&);  // it is cut as a straight bar, and then gets its camber or is twisted

std::string PositionCode(const geometry::Extrema_c&, bool vertical = false);  // in the grid: "B/2-3"; upright also the level

geoTransformation_t SystemOf(int id);  // the object's own; of an assembly its main part's

// "AREA_PROJECTION_GXY_NET", "AREA_PGX", "AREA_FORM_TOP", "TOP_LEVEL_GLOBAL", "BOUNDING_BOX_MIN_X", "COG_X" and their like, which parts,
// assemblies, cast units and pours share. None: another name, or nothing has a body.
std::optional<double> Figure(std::string_view name, const Ids_t& parts, const geoTransformation_t& own);

}  // namespace model::inquire
