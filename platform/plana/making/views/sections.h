#pragma once

// What only sections and views from the sides show, and how these are made. For the sources of this folder.

#include <set>
#include <span>
#include <string>
#include <vector>

#include "plana/making/recesses.h"
#include "plana/making/sides.h"
#include "plana/records.h"

namespace drawings {

constexpr double nearEnd = 50;  // a plate this near to an end shows in the end view; a section is laid this far before its plate

// What can be seen from one side only: holes by their axes, secondary parts by where they are.
struct NeededSides_s {
    bool up = false, down = false, back = false, left = false, right = false;
    std::vector<geometry::Extrema_c> inner;                 // plates across the main part that no end view shows, one of each sort
    std::vector<std::vector<geometry::Extrema_c>> ofSorts;  // for each of these all of its sort
};

struct NewSection_s {
    drView_s view;
    drSectionMark_s mark;
};

// Legs of a bent part that the view sees from their edge and askew, with holes square to them: their distances show in no other view.
struct SlantingLeg_s {
    Vector_c from, to;
};

// sides.cpp
bool hasLegs(int part);
NeededSides_s sidesOf(const drCoordinateSystem_s& front, const std::vector<int>& objects, bool withSections, bool withEnds);
geometry::Extrema_c withThoseBeside(geometry::Extrema_c plate, const NeededSides_s&);

// places_of_sections.cpp
double placeOfCut(const drView_s&, const Vector_c& toward, double middle, double depth);

// sections.cpp
geometry::Extrema_c mainExtent(const drView_s&);                                                // however far the bars of the part go on
NewSection_s newSection(const drDrawing_s&, const drView_s& source, const std::string& label);  // as the settings want it
int addSection(const drDrawing_s&, int viewId, double from, double to, const std::string& label,
               std::span<const geometry::Extrema_c> plates = {});
bool hasSectionThrough(int viewId, const geometry::Extrema_c& plate, const Vector_c& along = {});

// slanting_legs.cpp
std::vector<SlantingLeg_s> slantingLegs(const drCoordinateSystem_s& axes, int part);
int addViewOfLeg(const drDrawing_s&, int viewId, const AskewLeg_s&);
int addViewOfLeg(const drDrawing_s&, int viewId, const SlantingLeg_s&, const std::string& label);
void addViewsOfLegs(const drDrawing_s&, int viewId, std::vector<int>& made);  // of the main part, that have none yet
std::vector<int> renewViewsOfLegs(const drDrawing_s&);

// slanting_plates.cpp
void deleteSectionsOfLostPlates();
void addSectionsOnPlates(const drDrawing_s&, int viewId, const std::vector<int>& objects, std::vector<int>& made);  // that lack one

// depths.cpp
std::set<long> depthsOf(const std::vector<Recess_s>&);
void addSectionsOfDepths(const drDrawing_s&, int viewId, const std::string& label, std::vector<int>& made);

}  // namespace drawings
