#pragma once

// How far a frame has moved between two files: told by its members as they lie, each by its size and its lowest corner.

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "exchange/next_file/lines.h"

namespace next_file {

struct Span_s {
    int part;
    Cell_t size;
    Vector_c at;
};
using Spans_t = std::vector<Span_s>;  // by size and place

using Spot_t = std::array<Cell_t, 2>;  // size and place
Spot_t spotOf(const Span_s&, const Vector_c& by = {});

Spans_t spansOf(const Ids_t& parts, const std::function<Line_t(int part)>& lineOf);
std::optional<Vector_c> wayBetween(const Spans_t& was, const Spans_t& now);               // the one that most speak for
std::map<int, int> pairsAt(const Spans_t& was, const Spans_t& now, const Vector_c& way);  // by parts of `was`; each once

class Bays_c {  // that have got longer: how far each place has moved by that
public:
    void Add(const Line_t&, const Vector_c& way);
    Line_t MovedWithThem(Line_t) const;  // each of its points with what is nearest to it

private:
    Vector_c WayAt(const Vector_c&) const;
    struct Node_s {
        Vector_c at, way;
    };
    std::map<Cell_t, Node_s> nodes;
};

}  // namespace next_file
