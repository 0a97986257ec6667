// Where lines inside a view find room between its walls and figures.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/family.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

// Finds a distance at which a new set of dimensions fits between the walls, lines and figures that
// a view already has. insideSet makes a trial set at one distance after another, asks InnerRoom_c
// about each and deletes those that don't fit, so that one set at most remains. InnerRoom_c keeps
// the texts for IsClear apart from the room that IsFor asks. Both are filled when it is built;
// sets made later count only once they are passed to Add.
std::vector<drDimension_s> dimensionsOf(const std::vector<int>& sets) {
    std::vector<drDimension_s> dimensions;
    for (const int set : sets)
        for (const int id : all().GetMembers(set))
            if (drDimension_s d; all().ReadRecord(id, d)) dimensions.push_back(d);
    return dimensions;
}

std::vector<int> wallsAmong(std::vector<int> parts) {
    std::erase_if(parts, [](int id) {
        const Family_e family = familyOf(id);
        return (family != Family_e::Wall && family != Family_e::StripFooting) || !state().modelLibrary->IsConcrete(id);
    });
    return parts;
}

InnerRoom_c::InnerRoom_c(const drView_s& view, const std::vector<int>& walls) : map(view), room(view, walls), taken(takenIn(view.world)) {
    for (const int set : all().GetObjectIds(GR_O_DIM_SET, view.world)) AddLines(set);
}

// Texts count for IsClear wherever the set lies; its lines reach the room that IsFor asks only
// when it stands inside.
void InnerRoom_c::Add(int set, bool isInside) {
    for (const int id : all().GetMembers(set)) std::ranges::copy(textsOf(id), std::back_inserter(taken));
    if (isInside) AddLines(set);
}

bool InnerRoom_c::IsClear(int set) const { return !coversAny(set, taken); }

bool InnerRoom_c::IsFor(int set) const {
    const std::vector<drDimension_s> own = dimensionsOf({set});
    for (const drDimension_s& d : own) {
        const Vector_c up = d.direction, along{up.y, -up.x, 0};
        // Along the line the point itself decides, across it the reference and the distance: with
        // up (0, 1), reaches of 30 and 50 and a distance of 10, this gives (30, 60).
        const auto onLine = [&](const Vector_c& p) {
            return along * reachOnPaper(map, p, along) + up * (reachOnPaper(map, d.reference, up) + d.distance);
        };
        if (room.MeetsText(onLine(d.points.front()), onLine(d.points.back()))) return false;
        constexpr double beside = 0.7;  // there an edge would run into the line
        const Vector_c below = (onLine(d.points.front()) + onLine(d.points.back())) / 2 - up * beside;
        for (const Rect_s& text : textsOf(d.id)) {
            // A figure over the middle of the line is tested together with a spot just under the
            // line, so that an edge close below counts, too; one that stands aside is tested
            // alone.
            const bool isOverLine = std::abs(up.y) > 0.5 ? below.x > text.x0 && below.x < text.x1 : below.y > text.y0 && below.y < text.y1;
            const Rect_s own = text.Grown(-0.3);
            if (!room.IsFree(isOverLine ? own.With({below.x, below.y, below.x, below.y}) : own)) return false;
        }
    }
    return true;
}

void InnerRoom_c::AddLines(int set) {
    for (const int id : all().GetMembers(set)) {
        room.AddPicture(id);
        for (const Rect_s& text : textsOf(id)) room.Add(text);
    }
}

int insideSet(const drView_s& view, const ChainLine_s& line, const Vector_c& usual, double step, const drDimension_s& pattern,
              const InnerRoom_c& room) {
    const double beside = isFromSide(view) ? 0.45 : 0.7;  // windows stand near the edges of their wall
    const double first = line.isOfWall ? beside * step : step, last = line.isOfWall ? 2 * step : 4 * step;  // rooms are narrow
    const auto find = [&](const auto& isFree, const std::vector<Vector_c>& sides, double least, double further) {
        // The bound reaches past least, so that the usual side gets a try: with a step of 10, a
        // first of 7 and a least of 25, the last distance is 27.
        for (double distance = first; distance <= std::max(last, least + further); distance += further)
            for (const Vector_c& up : sides) {
                const double behind = least > 0 ? first + step / 4 : 0;  // as far as short figures stand out of the other wall's line
                if (distance < (up == usual ? least : behind)) continue;
                const int set = tiedSet(view.world, line.points, up, distance, pattern);
                if (!set || isFree(set)) return set;
                all().DeleteObjectById(set);
            }
        return 0;
    };
    const auto isClear = [&room](int set) { return room.IsClear(set); };
    int set = 0;
    if (line.isOfWall) set = find([&](int one) { return isClear(one) && room.IsFor(one); }, {usual, -usual}, line.least, step / 4);
    // A line of a wall that found no such place gives up the least distance and the other side,
    // and asks only that no text be covered; other lines start here.
    if (!set) set = find(isClear, {usual}, 0, step / 2);
    return set ? set : tiedSet(view.world, line.points, usual, line.isOfWall ? first : last, pattern);  // whatever lies there
}

}  // namespace drawings
