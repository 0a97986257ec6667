#pragma once

// Where parts stand along a chain. For the sources of this folder.

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "plana/making/axis.h"
#include "plana/making/groups/points.h"

namespace drawings {

struct PartLevels_s {  // of a part in a view from the side, at its end nearest to the line
    Feature_s underside, top;

    bool Enclose(const Vector_c& p) const { return p.y > underside.point.y + 1 && p.y < top.point.y - 1; }
};

struct WantedPlaces_s {  // in a chain; those of earlier releases have not all of it
    bool partialParts = false;
    bool faces = false;
    std::string told;  // places: who has told both faces of a wall goes on with it at a smaller scale, too
    bool freeEnds = false, stairs = false;
    bool levels = false;    // of floors and of the tops of beams; and precast footings by their faces
    bool formwork = false;  // of walls and floors in sections; and where strip footings end
    bool slopes = false;    // by their ends, not by what lies on them; and what overhangs
    bool bentWalls = false;
    bool heads = false;         // of columns that lean outwards
    bool centres = false;       // of round walls
    bool undersides = false;    // of beams that are cast in place
    bool cutLegs = false;       // of walls that go round corners in sections; and channels by their faces
    bool precastWalls = false;  // in sections by their faces, too
    bool freeTops = false;      // of walls
    bool climbingRows = false;  // by their ends, too, where the view doesn't show the slope on which they lie
    bool cutArcs = false;       // rings where a section cuts them, not by the ends of their pieces
};

// Rafters, chords and stringers, with the purlins or steps that the view shows from their end. These lie along the slope, and a level line
// has no room for the height of each.
struct LadenSlope_s {
    int part = 0;
    std::set<int> carried;
};

// formwork.cpp
std::vector<Feature_s> facesOf(const drView_s&, int id, Axis_t, const Vector_c& up, bool areAllFootings);
std::vector<Feature_s> formworkOf(const drView_s&, int id, Axis_t, const Vector_c& up, bool areAllWalls);
std::vector<Feature_s> facesOfBentWall(const drView_s&, int id, Axis_t, const Vector_c& up, const std::string& told);
std::vector<Feature_s> sidesOfCast(const drView_s&, int id, Axis_t, const Vector_c& up);
void addCentre(std::vector<Feature_s>& places, const drView_s&, int id, Axis_t);

// ends.cpp
std::vector<Feature_s> freeEndsOf(const drView_s&, int id, const std::vector<int>& parts, bool formwork);
std::vector<Feature_s> endsOfStair(const drView_s&, int id, const std::vector<int>& parts, Axis_t);

// feet.cpp
std::vector<Feature_s> feetOfLeaning(const drView_s&, const std::map<int, Feature_s>& onAnchors, const std::vector<int>& parts, Axis_t);
// A plan of anchors measures a beam at each of its bearings, not to its ends.
void setOnBearings(std::vector<Feature_s>& points, const drView_s&, const std::map<int, Feature_s>& onAnchors,
                   const std::vector<int>& parts, Axis_t);
std::vector<Feature_s> feetOfColumns(const drView_s&, const std::vector<int>& parts, const Vector_c& up);

// heights.cpp
std::optional<PartLevels_s> levelsOf(const drView_s&, int part, const Vector_c& up);
void addFaces(std::vector<Feature_s>& places, const drView_s&, int part, const std::vector<Feature_s>& grid, const Vector_c& up,
              bool formwork);
void addFreeTop(std::vector<Feature_s>& places, const drView_s&, int part, const Vector_c& up);
bool isInToldFloor(const Feature_s& level, const drView_s&, const std::vector<Feature_s>& points, const Vector_c& up);

// slopes.cpp
std::vector<LadenSlope_s> slopesIn(const drView_s&, const std::vector<int>& parts);
std::set<int> innerOfClimbingRows(const drView_s&, const std::vector<int>& parts);
void addOverhangs(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s&, const std::vector<int>& parts,
                  Axis_t);
void addLeaningHeads(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s&, const std::vector<int>& parts);

// slabs.cpp
std::vector<Feature_s> edgesOfSlabs(const drView_s&, const std::vector<int>& parts, Axis_t, const Vector_c& up, bool withJambs,
                                    bool withLegs);
std::vector<Feature_s> cornersOfFormwork(const drView_s&, const std::vector<int>& parts, Axis_t, const Vector_c& up, bool withPads);
std::vector<Feature_s> edgesOfDropPanels(const drView_s&, const std::vector<int>& parts, Axis_t, const Vector_c& up);
std::vector<Feature_s> placesOfJoints(const drView_s&, const std::vector<int>& parts, Axis_t, const Vector_c& up);

// places.cpp
std::vector<Feature_s> placesOf(const drView_s&, const std::vector<int>& parts, Axis_t, const Vector_c& up, const WantedPlaces_s&);

}  // namespace drawings
