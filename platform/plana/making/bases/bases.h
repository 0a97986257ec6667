#pragma once

// Columns and the anchors on which they stand. For the sources of this folder.

#include <optional>
#include <string>
#include <vector>

#include "plana/making/features.h"
#include "plana/records.h"

namespace drawings {

struct Base_s {
    int column = 0;
    std::vector<int> bolts;
    bool isUpper = false;  // of what lies on two; that of a level beam's end
    int Key() const { return isUpper ? -column : column; }
};

// Options name filters that tell what belongs to the plans. Without one the model tells it.
class NamedFilter_c {
public:
    explicit NamedFilter_c(const char* optionName);
    bool Takes(int object, bool otherwise) const;

private:
    std::string rules;
    bool isOn = false;
};

struct Foundation_s {
    int concrete = 0;  // none
    double top = 0;    // below the base, in the model
};

struct Anchors_s {
    int count = 0;
    double size = 0, length = 0;
    std::string standard;     // told with inches only
    geometry::Extrema_c box;  // from end to end, as thin as their axes
};

// bases.cpp
std::vector<Base_s> basesAmong(const std::vector<int>& objects);
std::vector<Base_s> basesIn(const drView_s&);

// anchors.cpp
std::vector<Feature_s> boltsOf(const Base_s&, const drView_s&);
std::vector<Anchors_s> anchorsOf(const Base_s&, const drCoordinateSystem_s&);  // groups with holes alone have none
std::string textOf(const std::vector<Anchors_s>& sorts);  // ", 4 M20x400", and in inches: , (4) 3/4"Ø x 1'-4" F1554-36

// concrete.cpp
Foundation_s concreteUnder(const Base_s&);

// sorts.cpp
geometry::Extrema_c boxAround(const Base_s&, const drCoordinateSystem_s&);  // with what stands near it
Feature_s footOf(const Base_s&, const drView_s&);                           // where its axis ends at the bolts; object 0: it isn't there
// Where a beam lies on its anchors: it may end anywhere beyond them. None: something else stands there, or the drawing is no plan of
// anchors
std::optional<Feature_s> bearingOf(const Base_s&, const drView_s&);
std::string sortOf(const Base_s&, const drView_s&);  // equal for bases that can be set out alike
std::string heightsIn(const Base_s&);                // equal for bases that look alike from the side: of its concrete, plates and anchors

// views.cpp
drView_s viewOf(const Base_s&, const drView_s& plan, const drCoordinateSystem_s&, double scale);

}  // namespace drawings
