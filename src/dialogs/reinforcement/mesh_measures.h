#pragma once

// The measures of a mesh in a dialog, and the mesh of the catalog that has them.

#include <span>

#include "dialogs/reinforcement/rebar_attributes.h"
#include "indexa/reinforcement.h"

enum diaMeshSpacing_e { ExactSpacing = 1, VaryingSpacing = 5 };

// In the mesh dialog, beside what a mesh of the catalog gives
constexpr const char* diaMeshCatalogCheckBoxes[] = {"chkButMeshCatalogTypeEnable", "chkButMeshGradeEnable",    "chkButSpacingsEnable",
                                                    "chkButMeshDiameterEnable",    "chkButMeshPitchingEnable", "chkButLeftOverhangEnable",
                                                    "chkButRightOverhangEnable"};

void diaTakeMesh(const catalogs::Mesh_s&, dia_rebar_mesh_attr_t&);  // its name, grade and measures

bool diaIsWireOfMesh(const std::string& grade, const std::string& size);  // of the catalog: not all are listed as bars, too

// What follows from the other measures: with exact spacing the right overhangs, with distances that vary the size of the mesh.
void diaSettleMesh(dia_rebar_mesh_attr_t&);

// The end when none has them. Meshes that are cut to what was picked for them have no size of their own.
std::span<const catalogs::Mesh_s>::iterator diaFindMesh(std::span<const catalogs::Mesh_s>, const dia_rebar_mesh_attr_t&,
                                                        bool hasSizeOfItsOwn);
