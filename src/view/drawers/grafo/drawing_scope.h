#pragma once

// What the drawers of 2-D views have in common.

#include <array>
#include <span>

#include "corpa/objects/geometry.h"
#include "corpa/store/record.h"
#include "geometry/current_system.h"

bool drReadRecord(int id, model::store::Record_s&);  // its points in the current system

// The display system of the world that is being drawn is the current one: x and y are what the kit gets, z points at the viewer.
class drDisplayScope_c {
public:
    drDisplayScope_c();
    explicit operator bool() const { return hasWorld; }  // false: no world is being drawn, which has been printed

private:
    geometry::SystemScope restored{geometry::Current()};
    bool hasWorld;
};

class drSegmentScope_c {  // an open segment, in place of the one that the piece had
public:
    drSegmentScope_c(int object, int piece, int segmentClass);
    ~drSegmentScope_c();
    drSegmentScope_c(const drSegmentScope_c&) = delete;
    drSegmentScope_c& operator=(const drSegmentScope_c&) = delete;
};

double drViewDepthOf(const Vector_c&);    // how far the point lies in front of the plane of the view that is being drawn
bool drDepthsInView(double a, double b);  // something between the two lies within its depth
bool drObjectInViewDepth(int id);         // by its box; true without one

void drDrawLine(std::span<const Vector_c>);  // from point to point, in the pen's line type
void drShowAtEveryZoom();                    // what is drawn next

// Lines in the system of three points, while the display system is the current one. lineType: for all of them; 0: their own.
void drPlayPenLines(const model::PenLines_s&, const std::array<Vector_c, 3>& system, int lineType = 0);
