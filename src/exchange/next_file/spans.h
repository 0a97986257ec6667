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

}  // namespace next_file
