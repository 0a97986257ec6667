#include "corpa/objects/next_in_line.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/records/component.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double inLine = 0.999;  // cosine of the angle between them
constexpr double farthest = 500;  // between two pieces that are spliced: else a landing lies between the flights of a ramp

bool goesOnAs(const PartAxes_s& next, const PartAxes_s& main) {
    const Vector_c off = next.frame.start - main.frame.start;
    const double aside = geometry::Length(off - main.frame.x * Dot(off, main.frame.x));
    return std::abs(Dot(next.frame.x, main.frame.x)) > inLine && aside < std::max(main.height, main.width) / 2;
}

double apart(const PartAxes_s& a, const PartAxes_s& b) {
    return geometry::DistanceOfSegments(a.frame.start, a.frame.end, b.frame.start, b.frame.end);
}

const db_joint_c_tag* jointOf(int component) {  // by the rules
    const auto* const joint = read<db_joint_c_tag>(component);
    return joint && joint->joint_no > 0 && !joint->definition && !joint->secondaries.empty() ? joint : nullptr;
}

}  // namespace

bool AreInLine(int bar, int other) {
    PartAxes_s one, next;
    return IsBar(bar, one) && IsBar(other, next) && goesOnAs(next, one);
}

bool GoOverToNext(int component) {
    const auto* const joint = jointOf(component);
    PartAxes_s main, member;
    if (!joint || IsLocked(joint->main) || !IsBar(joint->main, main) || !IsBar(joint->secondaries[0], member)) return false;
    if (std::abs(Dot(member.frame.x, main.frame.x)) > inLine) return false;
    const double play = EndsBefore(joint->main) || joint->status == ComponentFailed ? 10 : EndGap;
    if (apart(member, main) < play) return false;
    geometry::Extrema_c around;
    around.Add(member.frame.start);
    around.Add(member.frame.end);
    around.Grow(std::max(main.height, main.width) / 2);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s next;
        if (id == joint->main || has(joint->secondaries, id) || TypeOfProfile(id) != TypeOfProfile(joint->main)) continue;
        if (!IsBar(id, next) || !goesOnAs(next, main) || apart(next, main) > farthest) continue;
        const bool carriesAll = std::ranges::all_of(joint->secondaries, [&](int part) {
            PartAxes_s one;
            return IsBar(part, one) && apart(one, next) + play < apart(one, main);
        });
        if (!carriesAll) continue;
        db_joint_c_tag moved = *joint;
        moved.main = id;
        const Quiet_c quiet;  // it runs next
        return db().Update(moved);
    }
    return false;
}

void TakeOverBeside(int splice) {
    const auto* const joint = jointOf(splice);
    if (!joint || joint->secondaries.size() != 1 || !AreInLine(joint->main, joint->secondaries[0])) return;
    for (const int part : {joint->main, joint->secondaries[0]})
        for (const int id : Ids_t(db().Referrers(part, DB_JOINT)))
            if (id != splice && GoOverToNext(id)) MarkForRun(id);
}

}  // namespace model::objects
