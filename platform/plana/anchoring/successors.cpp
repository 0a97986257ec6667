// A drawing that goes on with another object, which may stand turned.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <iomanip>
#include <iterator>
#include <optional>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/digests/answers.h"
#include "plana/digests/digest.h"
#include "plana/making/roles.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

Vector_c rolled(Vector_c p, int quarters) {  // about the axis of a member, in its own system
    for (; quarters > 0; --quarters) p = {p.x, -p.z, p.y};
    return p;
}

// Equal members may stand turned about their axis, as columns of tubes do at the corners of a building: by how many quarters the second one
// does.
int quartersBetween(const std::vector<Member_s>& from, const std::vector<Member_s>& to) {
    constexpr double same = 1;
    int best = 0;
    for (long most = 0; const int quarters : {0, 2, 1, 3}) {
        const long met = std::ranges::count_if(from, [&](const Member_s& member) {
            const Vector_c place = rolled(member.middle, quarters);
            return std::ranges::any_of(to, [&](const Member_s& other) {
                return other.type == member.type && other.look == member.look && geometry::Distance(other.middle, place) < same;
            });
        });
        if (met <= most) continue;
        most = met;
        best = quarters;
    }
    return best;
}

// As if the former member had stood in the way of its successor: its views follow from there.
void rollNotedPlace(DrawingDb_c& db, int object, int quarters) {
    std::optional<NotedPlace_s> place = placeFrom(metaText(db, placeKey(object)));
    if (!place || !quarters) return;
    place->own.yPoint = geometry::TransformPoint(systemOf(place->own).toGlobal, rolled({0, 1, 0}, 4 - quarters));
    db.store.SetMeta(placeKey(object), textOf(*place));
}

}  // namespace

std::string textOf(const NotedPlace_s& place) {
    std::ostringstream out;
    const auto add = [&out](const Vector_c& p) { out << p.x << ' ' << p.y << ' ' << p.z << ' '; };
    out << std::setprecision(17);
    for (const Vector_c& p : {place.own.origin, place.own.xPoint, place.own.yPoint, place.end}) add(p);
    out << std::setprecision(12);
    std::ranges::for_each(place.corners, add);
    if (place.turn) out << *place.turn << ' ';
    return out.str();
}

std::optional<NotedPlace_s> placeFrom(const std::string& text) {
    std::istringstream in(text);
    const std::vector<double> numbers{std::istream_iterator<double>(in), {}};
    std::vector<Vector_c> points;
    for (size_t i = 0; i + 2 < numbers.size(); i += 3) points.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
    constexpr int first = 4;  // corner
    if (points.size() < first) return {};
    NotedPlace_s place{{points[0], points[1], points[2]}, points[3], {points.begin() + first, points.end()}, {}};
    if (numbers.size() > 3 * points.size()) place.turn = numbers.back();
    return place;
}

bool passToSuccessor(DrawingDb_c& db, const drDrawing_s& d) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    db_drawing_c_tag named = entry ? *entry : db_drawing_c_tag();
    if (!passedOnBy(db.drawing)) named.object = d.object;
    const int successor = entry ? successorOf(named) : 0;
    if (!successor) return false;
    std::vector<Member_s> members = notedMembers(db);
    const std::vector<Member_s> ofSuccessor = membersOf(d.kind, successor);
    const int quarters = state().modelLibrary->IsContourPlate(mainPartOf(successor)) ? 0 : quartersBetween(members, ofSuccessor);
    for (Member_s& member : members) member.middle = rolled(member.middle, quarters);
    passRecords(db, matchMembers(d.object, members, successor, ofSuccessor));
    rollNotedPlace(db, successor, quarters);
    return true;
}

}  // namespace drawings
