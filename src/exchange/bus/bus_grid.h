#pragma once

// The grid of a BUS file: a point at each crossing of its lines, on each level. Members stand between these points. Lines and levels count
// from 0, names have up to three characters. Each function that takes a record answers whether that was sound; if not, nothing changes.

#include <array>
#include <string>
#include <vector>

#include "exchange/bus/bus_file.h"
#include "geometry/plain.h"

class busGrid_c {
public:
    enum Axis_e { X, Y, Levels };

    bool SetCounts(const busFields_c&);
    bool SetSpans(Axis_e, const busFields_c&);
    void SetNames(Axis_e, const busFields_c&);
    bool SetHeights(const busFields_c&);
    void SetOtherHeights(const busFields_c&);
    void SetAddedHeights(const busFields_c&);
    void ComputeLevels(bool beamsBehind);

    void MoveCorners(const busFields_c&);
    bool MoveLines(const busFields_c&);
    void EndMovedLines() { reference = base; }
    bool InclineLine(const busFields_c&);
    bool RaiseLine(const busFields_c&);

    int Last(Axis_e axis) const { return last[axis]; }  // line or level; -1: there is no grid
    int Find(Axis_e, const std::string& name) const;    // -1: none
    static Axis_e Across(Axis_e axis) { return axis == X ? Y : X; }
    int PointAt(Axis_e axis, int line, int other, int level) const {  // where this line of the axis crosses one of the other axis
        return (level * (last[Y] + 1) + (axis == X ? other : line)) * (last[X] + 1) + (axis == X ? line : other);
    }
    const Vector_c& operator[](int point) const { return points[point]; }

private:
    struct Range_s {  // a piece of a line, on some levels
        Axis_e axis;
        int line, lower, upper, first, last;
    };
    bool FindRange(const busFields_c&, Range_s&) const;

    std::array<int, 3> last{-1, -1, -1};
    std::array<std::vector<std::string>, 3> names, usualNames;
    std::vector<double> heights, otherHeights, addedHeights;  // of the stories, in centimetres
    std::vector<Vector_c> points, base, reference;            // without offsets, with those so far
};
