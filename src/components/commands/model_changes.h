#pragma once

// Commands that copy, move and delete objects, and change what they belong to.

#include <span>

#include "component_client/records.h"

int ucmdCopyObjectByVector(int id, const Vector_c& by);  // the copy
// From the system of the first three points to that of the others; the copy.
int ucmdCopyObjectByThreePoints(int id, const Vector_c& origin, const Vector_c& x, const Vector_c& y, const Vector_c& toOrigin,
                                const Vector_c& toX, const Vector_c& toY);
// Copy i lies at base + direction * (factors[0] + … + factors[i]). More objects or copies than the arrays hold are refused.
int ucmdCopyObjectsByVectors(std::span<const int> ids, int count, std::span<const double> factors, int copies, const Vector_c& direction,
                             const Vector_c& base);
int ucmd_move_object(int id, double dx, double dy, double dz);
int ucmd_delobj(int id, int& failed);
int ucmd_explode_joint(int id);

// Assemblies and cast units. The first three answer the one that has come about.
int ucmdCombineAssemblies(const component::qz_list_t& list);
int ucmdCreateCastUnit(int count, std::span<const int> objects);
int ucmdAddToCastUnit(int id, int castUnit);
int ucmdExplodeCastUnit(int castUnit);
int ucmdRemoveFromCastUnit(int id);

// The label of the objects that are created next
int ucmdSetObjectLabel(const char* label);
int ucmdPushObjectConnectionLabel(int id);
int ucmdPopObjectConnectionLabel();

int ucmd_clash_checking(int a, int b);  // model::Collision_e
int ucmdInsertADResult(int type, int member, const char* guid, int loadCase, int position, double x, double y, double z, int valueType,
                       double value);

// Where the part touches the others, whose list ends at its first 0: edges from starts[i] to ends[i], and the parts that it touches.
int ucmdSeamRecognition(int part, std::span<const int> others, const char* name, int mode, int& edgeCount, int& groups, int& partCount,
                        std::span<int> parts, std::span<Vector_c> starts, std::span<Vector_c> ends);
int ucmdOrganizeSeamPoints(const char* name, std::span<Vector_c> ends, int mode);

int ucmd_start_plan(int plan);    // what is imported next goes into it
int ucmd_execute_plan(int plan);  // opens it for the user to decide on its differences
