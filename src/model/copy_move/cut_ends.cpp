/*
 * Warns when an end of a part has moved while a fitting or cut of its own still shapes it at the
 * old place. The constructor keeps the axis points from before the move and Tell compares them
 * with the present ones, so the object has to be made first. However many ends are concerned, one
 * message is shown.
 */
#include "model/copy_move/cut_ends.h"

#include <algorithm>
#include <cmath>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"

namespace {

constexpr double tolerance = 1;

int partOf(const drSelected_s& entry) {
    // An entry without sub is the part as a whole and gives 0, since the warning is about ends
    // that move by themselves.
    if (entry.type == SEL_PART) return entry.sub ? entry.id : 0;
    const int owner = entry.type == SEL_POINT ? models().GetPointOwners(entry.id).first : 0;
    return models().dbGetObjectType(owner) == DB_PART ? owner : 0;  // the planes of a cut go with its ends
}

// Which end a plane shapes is told by the axis as it was.
bool isHeldBack(const db_cut_s& cut, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    const Vector_c normal = geometry::Normalised(geometry::Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
    const auto beyond = [&](const Vector_c& p) { return geometry::Dot(normal, p - cut.p[0]); };
    const size_t end = std::abs(beyond(before[0])) < std::abs(beyond(before[1])) ? 0 : 1;
    const double to = beyond(now[end]);
    // A fitting counts for a shift either way, a cut only if the end now lies beyond it along the
    // normal. An end that goes from the plane to 50 counts for both, one that goes to -50 for a
    // fitting alone.
    return std::abs(to - beyond(before[end])) > tolerance && (cut.type == DB_FITTING || to > tolerance);
}

}  // namespace

cmdCutEnds_c::cmdCutEnds_c(const drSelection_t& moving) {
    for (const drSelected_s& entry : moving)
        if (const int part = partOf(entry)) axes.try_emplace(part, models().GetAxisPoints(part));
}

void cmdCutEnds_c::Tell() const {
    const bool isAny = std::ranges::any_of(axes, [](const auto& entry) {
        const auto& [part, before] = entry;
        const std::vector<Vector_c> now = models().GetAxisPoints(part);
        // isHeldBack reads two ends, so an axis with more or fewer points is passed over.
        return now.size() == 2 && before.size() == 2 && std::ranges::any_of(models().GetAttachedObjects(part), [&](int id) {
                   const int type = models().dbGetObjectType(id);
                   const bool isOwn = models().GetFather(id) == id;  // those of components follow the part
                   db_cut_s cut;
                   return (type == DB_FITTING || type == DB_CUT) && isOwn && models().ReadObjectRecord(id, type, cut) &&
                          isHeldBack(cut, before, now);
               });
    });
    if (isAny) msgShowWarning("end_still_cut");
}
