#pragma once

// New parts, bolts, welds and cuts from picked points and objects, with the values of their dialogs. Parts that stand where similar ones
// stood already, or where the view doesn't show them, are asked about. Answers: the new object, 0 when nothing stays; the caller commits
// the change. `dialog` is the name of an object dialog ("column", "pad_footing"; dialogs/parts/part_attributes.h), "" the usual one.

#include <functional>
#include <span>
#include <vector>

#include "corpa/records/part.h"

int cmdCreateColumn(const char* dialog, const Vector_c& point);
int cmdCreateBeamByTwoPoints(const char* dialog, const Vector_c& start, const Vector_c& end);
int cmdCreateBeamByThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end);  // curved
int cmdCreateOrthoBeam(const Vector_c& point);                                                        // upright in the work plane
int cmdCreateTwinProfile(const Vector_c& start, const Vector_c& end);
int cmdCreateContourPlate(const char* dialog, std::vector<Vector_c> points, int view);
int cmdCreateFoldedPlate(std::vector<Vector_c> points, int view);
int cmdCreatePolyBeam(const char* dialog, const std::vector<Vector_c>& points);

int cmdCreateBoltGroup(const Ids_t& parts, const Vector_c& start, const Vector_c& direction);
int cmdCreateWeld(int main, const Ids_t& secondaries);  // one for each; the first
int cmdCreatePolygonWeld(int main, int secondary, std::span<const Vector_c> points);

int cmdCutIfItMeets(int part, const std::function<int()>& makeCut);  // a cut that takes nothing from the part is taken away again: 0
int cmdCreatePartCuts(const Ids_t& parts, const Ids_t& cutters);     // how many
int cmdCreatePolygonCut(int part, const std::vector<Vector_c>& points);
int cmdCreatePlaneCut(const Ids_t& parts, const Vector_c& start, const Vector_c& end, const Vector_c& side, int view);  // how many
int cmdCreateFitting(const Ids_t& parts, const Vector_c& start, const Vector_c& end, int view);
