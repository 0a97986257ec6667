#pragma once

// The lines in which a chain is written. For the sources of this folder.

#include <string>
#include <vector>

#include "plana/making/axis.h"
#include "plana/making/groups/points.h"
#include "plana/making/plan_room.h"
#include "plana/making/wall_chains.h"
#include "plana/view_map.h"

namespace drawings {

struct ChainLine_s {
    std::vector<Feature_s> points;
    bool inside = false;               // beside what it measures, not beyond the view
    bool isOfWall = false;             // measured from one end of the wall to the other, not from the grid
    bool isOfSteps = false;            // the same of a flight of stairs
    double least = 0;                  // away from a wall, on paper
    double from = -1e300, to = 1e300;  // which lines of the grid it tells, too
    std::vector<Feature_s> grid{};     // these
};

struct ToldLines_s {
    std::vector<ChainLine_s> lines;
    bool isAll = true;
};

constexpr const char* besideWall = "__beside its wall";  // of a set

// Between the walls of a plan and the lines and figures of the dimensions that it has already
class InnerRoom_c {
public:
    InnerRoom_c(const drView_s&, const std::vector<int>& walls);
    void Add(int set, bool isInside);  // a new one
    bool IsClear(int set) const;
    bool IsFor(int set) const;  // no line would run through a figure

private:
    void AddLines(int set);

    const ViewMap_c map;
    PlanRoom_c room;
    std::vector<Rect_s> taken;  // by all texts
};

// lines.cpp
void leaveOutUnseen(std::vector<Feature_s>& points, const drView_s&);
std::vector<ChainLine_s> linesOf(std::vector<Feature_s> points, const drView_s&, const drObjectDimensioning_s&, const Vector_c& up,
                                 bool isFull);
std::vector<ChainLine_s> ownLinesOf(std::vector<Feature_s> points, const std::vector<WallChain_s>& walls, const drView_s&,
                                    const drObjectDimensioning_s&, const Vector_c& up, bool isFull);

// steps.cpp
std::vector<ChainLine_s> takeSteps(std::vector<Feature_s>& points, Axis_t);

// storeys.cpp
std::vector<ChainLine_s> withStoreysApart(std::vector<ChainLine_s> lines, const drView_s&);
std::vector<ChainLine_s> withHeightsApart(const std::vector<ChainLine_s>& all, const drView_s&);

// room_for_figures.cpp
bool isCrowded(const std::vector<Feature_s>& points, const drView_s&, Axis_t);  // nobody could read its figures
ToldLines_s withRoomForFigures(const std::vector<ChainLine_s>& lines, const drView_s&, Axis_t, const std::vector<int>& old);

// inner_room.cpp
std::vector<drDimension_s> dimensionsOf(const std::vector<int>& sets);
std::vector<int> wallsAmong(std::vector<int> parts);  // with the strips under them, whose edges would strike figures through
int insideSet(const drView_s&, const ChainLine_s&, const Vector_c& usual, double step, const drDimension_s& pattern, const InnerRoom_c&);

// changes.cpp
bool tells(int set, const std::vector<Feature_s>& points, Axis_t);
bool standsBeyond(const std::vector<int>& sets, const drView_s&, const Vector_c& up, double distance);
void signChanges(int set, const std::vector<drDimension_s>& before, const std::string& places, Axis_t);
void addNewPlaces(const std::vector<int>& sets, const std::vector<Feature_s>& points, const std::string& before, Axis_t);

// askew_walls.cpp
void dimensionAskewWalls(const drView_s&, const drDimensionSettings_s&, double step, bool isNew);

}  // namespace drawings
