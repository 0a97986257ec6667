#pragma once

// Lines drawn by hand, as ways that can be cut. For the library's own sources.

#include <vector>

#include "plana/records/graphics.h"

namespace drawings {

// Clouds are kept as their outline; the arcs along it are made when they are drawn.
std::vector<drVertex_s> outlineOf(const drGraphic_s& cloud);
std::vector<drVertex_s> arcsAlong(const std::vector<drVertex_s>& outline, double chord, double bulge);  // outwards
inline constexpr double cloudBulge = 0.3;
double cloudChord();  // on paper

class Path_c {  // places on it are told by the number of the edge plus the part of the edge
public:
    explicit Path_c(const drGraphic_s&);  // empty for what is no line: files and links
    explicit Path_c(const std::vector<Vector_c>& points) {
        for (const Vector_c& p : points) vertices.push_back({p, 0});
    }
    bool IsEmpty() const { return vertices.size() < 2; }
    bool IsClosed() const { return closed; }
    double End() const { return static_cast<double>(vertices.size() - !closed); }
    Vector_c At(double place) const;
    double Nearest(const Vector_c&) const;
    std::vector<Vector_c> Steps(double length) const;  // each edge in equal ones of about this length
    Vector_c NearestPoint(const Vector_c& p) const { return IsEmpty() ? p : At(Nearest(p)); }
    std::vector<double> Divide(int parts) const;                // the places between parts of the same length
    std::vector<double> Crossings(const Path_c&) const;         // ascending
    std::vector<drVertex_s> Cut(double from, double to) const;  // of a closed one also past its end

private:
    struct Edge_s {
        Vector_c a, b;
        double bulge;
        double Length() const;
        Vector_c At(double part) const;
        double Part(const Vector_c&) const;  // where the point lies; below 0 or above 1 beyond its ends
        std::vector<Vector_c> Meet(const Edge_s&) const;
    };
    Edge_s Edge(int i) const;
    int Edges() const { return static_cast<int>(End()); }
    std::vector<drVertex_s> vertices;
    bool closed = false;
};

}  // namespace drawings
