// Sections go with what they show.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_views.h"
#include "plana/making/features.h"
#include "plana/making/roles.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// By how much what a section shows has moved against the start of its member; both systems are those of the member, before and now.
Vector_c wayOfContent(const drView_s& section, const geoTransformation_t& before, const std::vector<Member_s>& were,
                      const std::vector<Member_s>& are) {
    constexpr double same = 0.5;
    std::vector<Vector_c> ways;
    for (const Member_s& member : were) {
        const Vector_c place = geometry::TransformPoint(before.toGlobal, member.middle);
        const auto now = std::ranges::find(are, member.id, &Member_s::id);
        const bool isShown = geometry::Extrema_c(section.box).Contains(geometry::TransformPoint(systemOf(section.system).toLocal, place));
        if (isShown && now != are.end() && &member != &were.front()) ways.push_back(now->middle - member.middle);
    }
    if (ways.empty()) return {};
    const Vector_c way = std::ranges::max(ways, {}, [&](const Vector_c& one) {
        return std::ranges::count_if(ways, [&](const Vector_c& other) { return geometry::Distance(one, other) < same; });
    });
    return geometry::Length(way) < same ? Vector_c() : way;
}

// A section through concrete tells of the concrete itself. Only one that has lost its corbel goes with that, unless it shows an opening.
double wayOfCorbel(const drView_s& section, const geoTransformation_t& system, const std::vector<Member_s>& were,
                   const std::vector<Member_s>& are) {
    const auto isSeen = [&section](const geometry::Extrema_c& box, double shift = 0) {
        return box.min.z < section.box.max.z + shift - 1 && box.max.z > section.box.min.z + shift + 1;
    };
    double away = 0;
    for (const Cut_s& cut : cutsOf(mainPartOf(section.part_id), section.system))
        if (cut.name.starts_with('c') && isSeen(cut.box)) return 0;
    for (const Member_s& member : were) {
        const auto now = std::ranges::find(are, member.id, &Member_s::id);
        geometry::Extrema_c box;
        if (&member == &were.front() || now == are.end() || !model().Get<db_part_s>(member.id) ||
            !state().modelLibrary->IsConcrete(member.id) || !extentIn(section.system, member.id, box))
            continue;
        const Vector_c way = geometry::TransformDirection(system.toGlobal, now->middle - member.middle);
        const double own = geometry::TransformDirection(systemOf(section.system).toLocal, way).z;
        if (isSeen(box)) return 0;
        if (isSeen(box, own)) away = own;
    }
    return away;
}

}  // namespace

// A member that was mirrored, or turned about its axis between others, may have its underside where its upper side was: what belongs to it
// has changed sides then.
bool isTurnedOver(const std::vector<Member_s>& were, const std::vector<Member_s>& are) {
    constexpr double same = 1;
    long over = 0, stay = 0;
    for (const Member_s& member : were) {
        const auto now = std::ranges::find(are, member.id, &Member_s::id);
        if (now == are.end() || std::abs(member.middle.y) < same) continue;
        (std::abs(now->middle.y - member.middle.y) < same ? stay : over) +=
            std::abs(std::abs(now->middle.y) - std::abs(member.middle.y)) < same;
    }
    return over > stay;
}

// A section goes with what it shows when all of that has left it.
void followMembers(DrawingDb_c& db, const std::vector<int>& sections, const geoTransformation_t& system, const std::vector<Member_s>& were,
                   const std::vector<Member_s>& are) {
    DrawingDb_c* const before = std::exchange(state().current, &db);
    for (const int id : sections) {
        const drView_s& section = *db.ViewById(id);
        if (section.view_type != GR_V_SECTION || !section.curve.empty()) continue;
        const geoTransformation_t own = systemOf(section.system);
        const auto isShown = [&](const Member_s& member) {
            const Vector_c middle = geometry::TransformPoint(system.toGlobal, member.middle);
            return geometry::Extrema_c(section.box).Contains(geometry::TransformPoint(own.toLocal, middle));
        };
        const auto isStillThere = [&](const Member_s& member) {
            const auto now = std::ranges::find(are, member.id, &Member_s::id);
            return &member != &were.front() && now != are.end() && isShown(member) && isShown(*now);
        };
        if (state().modelLibrary->IsConcrete(mainPartOf(section.part_id))) {
            if (const double away = wayOfCorbel(section, system, were, are); away != 0) moveSection(section, away);
            continue;
        }
        const Vector_c way = geometry::TransformDirection(system.toGlobal, wayOfContent(section, system, were, are));
        const double away = geometry::TransformDirection(own.toLocal, way).z;
        if (std::abs(away) > 0.5 && std::ranges::none_of(were, isStillThere)) moveSection(section, away);
    }
    state().current = before;
}

std::vector<Member_s> seenIn(const geoTransformation_t& other, const drCoordinateSystem_s& own, std::vector<Member_s> members) {
    for (Member_s& member : members)
        member.middle = geometry::TransformPoint(other.toLocal, geometry::TransformPoint(systemOf(own).toGlobal, member.middle));
    return members;
}

}  // namespace drawings
