#pragma once

// Where parts run and where their steel ends, and whether what runs nearly alike is one and the same part. Global coordinates.

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "corpa/objects/co_part.h"
#include "corpa/records/object.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"

namespace next_file {

using Line_t = std::vector<Vector_c>;
using Cell_t = std::array<int64_t, 3>;

constexpr double mostMoved = 1000;  // of a member that is the same one still
constexpr double sameLine = 10, samePiece = 2, sameAcross = 2;

struct Ends_s {                // of a straight member, as it is cut, whoever has cut it: in the middle of its section
    std::vector<Vector_c> at;  // none: it is no such member
    std::array<double, 2> setbacks{};
    std::vector<Vector_c> uncut;
    Vector_c height;  // of its section
};
Ends_s endsOf(const db_part_s&);
Ends_s endsOf(int part);
Line_t wholeLineOf(int part);  // with what its ends stand out

std::vector<Vector_c> cornersOf(int object);                                    // without cuts
std::vector<Cell_t> rounded(const std::vector<Vector_c>& points, double step);  // whichever way they run
bool areAtSamePlaces(const std::vector<Vector_c>&, const std::vector<Vector_c>&);
Ids_t partsInModel();
std::unique_ptr<coPart_c> openPart(int id);  // to change it
Ids_t ownCuts(int part);                     // holes, notches and fitted ends that no connection has made

bool areOneButForCuts(const Line_t& now, const Line_t& was, double across = sameAcross);  // where a member ends depends on what it meets
bool haveOneAxis(int part, int earlier);               // or one upper or lower edge, if one section is higher
bool isCutFrom(const Line_t& now, const Line_t& was);  // the same, but for what the parts cut from it that stand there
bool hasOtherHead(Line_t now, Line_t was);             // a column of a tower that gets higher is the same, however much
bool isInPlaceOf(int part, int earlier);               // both can't stand there. What only lies near an earlier part may be new

struct Way_s {
    double length;
    int part, earlier;
};
std::vector<std::pair<int, int>> nearest(std::vector<Way_s>);  // parts, and what each of them was: each part once

}  // namespace next_file
