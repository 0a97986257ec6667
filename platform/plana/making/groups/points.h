#pragma once

// Points that a chain measures, and what parts they are of. For the sources of this folder.

#include <functional>
#include <string>
#include <vector>

#include "plana/making/axis.h"
#include "plana/making/features.h"
#include "plana/making/notes.h"
#include "plana/records.h"

namespace drawings {

constexpr const char* leavesOutDimensions = "__leaves out dimensions";  // of a view, for want of room

// points.cpp
std::vector<Feature_s> inOrder(std::vector<Feature_s> points, Axis_t);  // of points in one line the one that is tied to something
void addGridPoints(std::vector<Feature_s>& points, const drView_s&, Axis_t, const std::string& otherThan = "");
void setOutFromGrid(std::vector<Feature_s>& wall, const std::vector<Feature_s>& grid, Axis_t);
bool areReadable(const std::vector<Feature_s>& places, const drView_s&, Axis_t);
bool holdLine(const std::vector<Feature_s>& faces, const drView_s&, Axis_t);  // one of the grid runs between them
bool isAtLine(const std::vector<Feature_s>& grid, const Vector_c& p, Axis_t);
std::vector<double> placesAlong(const std::vector<Feature_s>& points, Axis_t);

// parts.cpp
bool isWhole(const drView_s&, int part);  // not cut off by the border of the view
std::vector<int> partsOfGroup(const drView_s&, const std::string& rules);
bool isFooting(int id);
bool isCastInPlace(int id);
bool hasOffset(int id);
bool isFromSide(const drView_s&);
bool isLevelSlab(const drView_s&, int part);
bool isSlabSeenFlat(const drView_s&, int part);  // or a wall in an elevation

// notes.cpp
std::string lineNote(int plane);
bool hasGridMoved(const std::string& places);  // since they were written
bool isAmong(const std::string& places, const Feature_s& f, Axis_t);
bool areAmong(const std::string& places, const std::vector<Feature_s>& faces, Axis_t);
std::vector<double> measuredIn(const std::string& places);  // without the lines of the grid
std::vector<int> numbersOf(const std::string& list);
std::string withoutLost(const std::string& places, const std::vector<LostPoint_s>& lost, Axis_t);
std::string groupsKey(int viewId);
void changeGroups(int viewId, const std::function<void(std::string& sets, std::string& places)>& change);

}  // namespace drawings
