#pragma once

// What the dimensions of a part or an assembly tell in one view: points, and the line along which they are measured. Every chain runs from
// one end of the main part to the other. For the library's own sources.

#include <vector>

#include "plana/making/alike.h"
#include "plana/making/room.h"
#include "plana/making/shapes.h"

namespace drawings {

struct ToTell_s {
    struct Chain_s {
        enum Kind_e {
            Gathered,  // of several things along the part; each point counts by itself
            OfOne,     // of one thing
            Overall,
        } kind = OfOne;
        double Vector_c::*axis = &Vector_c::x;  // what it measures
        std::vector<Feature_s> points{};
        bool below = false;
        int side = 0;         // wanted: 2 above or left, 3 below or right
        bool inside = false;  // does not reach to the ends of the main part
        bool ofHoles = false;
        bool ofSteps = false;    // equally far from each other
        bool backwards = false;  // running dimensions count from the other end
        AlikeSet_s alike{};      // all that it measures
        int bars = 0;            // whose mark stands beside it
        bool ofSize = false;     // how large one thing is, not where it lies
        bool beyond = false;     // of the whole part, never beside what it measures
        bool isCheck = false;    // only tells what the others come to
        bool ofGrid = false;     // names the lines of the grid
        bool isKnockOff = false;
    };
    struct Skewed_s {  // holes along a line of their own
        std::vector<Feature_s> points{};
        Vector_c along;
        Vector_c out{};  // on this side alone
        double distance = 8;
        bool isAngle = false;     // in place of them: between the first two, around the third; the distance counts from there
        bool isAlongArc = false;  // around the last one, from each to the next
        bool mayTurn = false;     // on the other side, where figures would stand on other parts on this one
    };
    struct Figure_s {  // a radius or an angle
        int part = 0;
        Turn_s turn;
    };

    std::vector<int> parts;           // the main one first
    geometry::Extrema_c main, whole;  // also with neighbours
    std::vector<Chain_s> chains;      // the inner ones first
    std::vector<Skewed_s> skewed;
    std::vector<Figure_s> figures;
    std::vector<Rect_s> things;  // holes, cuts and plates on paper: no figure shall cover them
};
ToTell_s whatToTell(const drView_s&, const drPartDimensioning_s&);

Feature_s cornerOf(int object, const geometry::Extrema_c& box, bool right, bool top);

}  // namespace drawings
