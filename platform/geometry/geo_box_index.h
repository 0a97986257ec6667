#pragma once

// Finds which of many boxes meet a given one without looking at all of them: edges, faces or points that lie close together.

#include <cstdint>
#include <functional>
#include <vector>

#include "geometry/plain.h"

namespace geometry {

double GapBetween(const Extrema_c&, const Extrema_c&);  // 0 when they meet

}  // namespace geometry

class geoBoxIndex_c {
public:
    explicit geoBoxIndex_c(std::vector<geometry::Extrema_c> boxes);
    explicit geoBoxIndex_c(const std::vector<Vector_c>& points);

    // Ascending; touching boxes count.
    std::vector<uint32_t> Find(const geometry::Extrema_c& box) const;
    std::vector<uint32_t> FindAround(const Vector_c& point, double distance) const;
    // Asks for each that may be nearer to `box` than `distance`, beginning close by. Who is asked may lower that.
    void FindNearer(const geometry::Extrema_c& box, const double& distance, const std::function<void(uint32_t)>& ask) const;
    struct Layer_s {  // between two parallel planes: low <= normal * p <= high
        Vector_c normal;
        double low, high;
    };
    std::vector<uint32_t> FindBetween(const std::vector<Layer_s>&) const;  // those that meet each of the layers

private:
    void Build(size_t node, size_t first, size_t last);
    template <class Meets>
    std::vector<uint32_t> FindAll(const Meets& meets) const;
    template <class Meets>
    void Search(const Meets& meets, size_t node, size_t first, size_t last, std::vector<uint32_t>& found) const;

    std::vector<geometry::Extrema_c> boxes;
    std::vector<uint32_t> order;             // the indices of the boxes, neighbours in space side by side
    std::vector<geometry::Extrema_c> nodes;  // a binary tree: node n holds a range of `order`, 2n + 1 and 2n + 2 its halves
};
