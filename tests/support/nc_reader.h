#pragma once

// What a workshop makes of an NC file: the bar of its header, sawn at both ends, then cut and drilled on each face. It reads the published
// format by itself and shares nothing with the writer, so that one can be held against the other.
//
// x runs along the part, y across its front face "v", z towards who looks at that. On "o" and "u" the second value of a line is z.

#include <string>
#include <vector>

#include "geometry/plain.h"

struct NcLine_s {  // of a block
    char face = ' ';
    std::vector<double> values;
    std::string marks;  // the letter behind each value, else a blank
};

class MachinedPart_c {
public:
    enum Matter_e { AIR, STEEL, UNKNOWN };  // unknown: in the roundings of a rolled section, which a header doesn't tell

    explicit MachinedPart_c(const std::string& file);  // throws std::runtime_error with the line that is none
    Matter_e At(const Vector_c&) const;
    const std::vector<Vector_c>& Places() const { return places; }  // on each edge, at each hole, and on faces without an outline

    std::string name, piece, profile;
    char code = 0;
    int quantity = 0;
    double length = 0, height = 0, width = 0, flange = 0, web = 0, radius = 0, weight = 0;
    double saw[4] = {};  // degrees: of the web at its start and end, of the flange at its start and end

private:
    struct Edge_s {
        Vector_c a, b;
        double angle[2] = {}, depth[2] = {};
    };
    struct Hole_s {
        Vector_c at, along, across;  // a slot reaches on from its lowest corner
        double radius = 0;
    };
    struct Wall_s {
        char face = 'v';
        double inside = 0, outside = 0;  // heights: z of "v" and "h", y of the others
        std::vector<std::vector<Edge_s>> outlines, openings;
        std::vector<Hole_s> holes;

        double Thickness() const { return std::abs(outside - inside); }
        bool IsWeb() const { return face == 'v' || face == 'h'; }
        Vector_c Place(const Vector_c&) const;  // on the face; z is the height over its inner side
        Vector_c Back(const Vector_c&) const;
        Matter_e At(const Vector_c& place) const;
    };

    void AddWalls();
    void AddOutline(const std::vector<NcLine_s>&, bool isOuter);
    void AddHole(const NcLine_s&);
    bool IsInRounding(const Vector_c&) const;
    double DepthBehindSaw(const Vector_c&) const;
    std::vector<Vector_c> Corners() const;  // of the section

    std::vector<Wall_s> walls;
    std::vector<Vector_c> places, corners;
};
