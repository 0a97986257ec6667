#pragma once

// When lines of a grid go elsewhere, what stands by them tells where a place has gone at which nothing stands any more. For the library's
// own sources.

#include <utility>
#include <vector>

namespace drawings {

class Shifts_c {  // along one axis
public:
    void Add(double was, double is) { edges.push_back({was, is}); }  // of something that still stands
    // Of what reached from one place to the other. Where it ended beside nothing, it keeps its size.
    std::pair<double, double> Now(double from, double to) const;

private:
    struct Edge_s {
        double was, is;
    };
    struct Shift_s {
        double by, distance;  // from the edges that tell it
    };
    Shift_s At(double place) const;
    std::vector<Edge_s> edges;
};

}  // namespace drawings
