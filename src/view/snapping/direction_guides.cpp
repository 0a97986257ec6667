/*
 * Pulls the next point onto an axis or diagonal of the work plane through the origin when the line
 * of sight passes close to one. The sight is carried into the plane's own system, where
 * chooseGuide() tests the guides through passing() and placeOn() settles the point on the winner;
 * the result is then carried back to global. If no guide is near, the perpendicular to the picks
 * gets its turn. What was snapped to is kept in one static indicator, which is reset at the start
 * of a snap and so tells about the latest call alone.
 */
#include "view/snapping/direction_guides.h"

#include "commands/acmd_command_stack.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/perpendicular_snap.h"
#include "view/scene/scene_tables.h"
#include "view/space/view_state.h"
#include "view/windows/interaction.h"

using namespace snapping;
using geometry::Cross, geometry::Distance;

namespace {

// The gap between guide and sight is multiplied by strictness before it is compared with the
// tolerance: at 1.5 and a tolerance of 30, a diagonal catches only below 20. The sign is in units
// around the origin and is scaled when used.
struct Guide_s {
    Vector_c way;
    double strictness;
    Vector_c sign[4];  // a right angle or an arc, then the direction that it counts from
};
// The order counts: chooseGuide() weighs the first two against each other, and among the others
// the earlier one wins.
constexpr Guide_s guides[] = {{{1, 0, 0}, 1, {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 2, 0}}},
                              {{0, 1, 0}, 1, {{0, 1, 0}, {1, 1, 0}, {1, 0, 0}, {2, 0, 0}}},
                              {{0, 0, 1}, 1, {{1, 0, 0}, {1, 0, 1}, {0, 0, 1}, {2, 0, 0}}},
                              {{1, 1, 0}, 1.5, {{1, 0, 0}, {0.924, 0.383, 0}, {0.707, 0.707, 0}, {2, 0, 0}}},
                              {{1, -1, 0}, 1.5, {{1, 0, 0}, {0.924, -0.383, 0}, {0.707, -0.707, 0}, {2, 0, 0}}}};

struct Near_s {
    const Guide_s* guide;
    Line_t line;
    Vector_c point;  // of the line of sight
};

// From here on in the work plane's system.
std::optional<Near_s> passing(const Guide_s& guide, const Vector_c& origin, const Line_t& sight, double tolerance) {
    constexpr Vector_c up{0, 0, 1};
    const Line_t line{origin, origin + guide.way * 1000};
    const auto met = meetingOf(line, sight);
    if (!met || met->distance * guide.strictness >= tolerance) return {};
    // An upright guide takes its own point closest to the sight. A level one takes the point where
    // the sight meets the level plane through the origin; if there is none, because the sight runs
    // level too, the upright plane that holds the guide stands in.
    auto point = guide.way.z ? pointAt(line, met->t) : piercing(sight, origin, up);
    if (!point) point = piercing(sight, origin, Cross(guide.way, up));
    return point ? std::optional(Near_s{&guide, line, *point}) : std::nullopt;
}

std::optional<Near_s> chooseGuide(const Vector_c& origin, const Line_t& sight, double tolerance) {
    const auto x = passing(guides[0], origin, sight, tolerance), y = passing(guides[1], origin, sight, tolerance);
    // Near the origin both axes can be within tolerance, and the one met closer to the start of
    // the sight wins. If that is not x, the loop begins with y and stops at the first guide that
    // passes.
    if (x && (!y || Distance(y->point, sight[0]) > Distance(x->point, sight[0]))) return x;
    for (const Guide_s& guide : std::span(guides).subspan(1))
        if (const auto near = passing(guide, origin, sight, tolerance)) return near;
    return {};
}

Vector_c placeOn(const Near_s& near, const std::optional<Line_t>& segment, double tolerance) {
    // A segment at another height would only seem to cross the guide, so both its ends must be
    // level with the origin.
    const auto isLevel = [&](const Vector_c& end) { return std::abs(end.z - near.line[0].z) <= 0.0001; };
    const auto met = segment && std::ranges::all_of(*segment, isLevel) ? meetingOf(near.line, *segment) : std::nullopt;
    return met && Distance(pointAt(near.line, met->t), near.point) <= tolerance ? pointAt(near.line, met->t)
                                                                                : footOf(near.point, near.line);
}

}  // namespace

glSnapIndicator_t& glSnapIndicator() {
    static glSnapIndicator_t indicator;
    return indicator;
}

int glGetDirectionGuideState() { return glSnapIndicator().kind; }

std::optional<Line_t> glGetLineOfSight(int view, const Vector_c& through) {
    const GlWindowRow* window = glSelectWindowRow(view);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera) return {};
    if (camera->projection == GL_PERSPECTIVE) return Line_t{camera->eye, through};
    // Going back along the view direction, which must have length 1, gives a start level with the
    // eye: eye at z 5000, looking down, through (100, 200, 0) starts at (100, 200, 5000).
    const Vector_c start = through - camera->direction * geometry::Dot(through - camera->eye, camera->direction);
    return Line_t{start, start + camera->direction * 1000};
}

std::optional<Vector_c> glGetCursorOrigin() {
    Vector_c origin;
    const bool isKnown =
        glIsDragActive() ? glGetToleratedMousePosition(0, origin) : acmd_stack_get_pick(glIsCopyWithDialog() ? -1 : 0, origin);
    return isKnown ? std::optional(origin) : std::nullopt;
}

bool glSnapToDirectionGuides(const Vector_c& givenOrigin, Vector_c& point, const Line_t* segment) {
    glSnapIndicator_t& indicator = glSnapIndicator();
    // Cleared before the first early return, so that a failed snap leaves no old guide on show.
    indicator.kind = GL_NO_GUIDE;
    const int view = glGetViewUnderMouse();
    const auto sight = glGetLineOfSight(view, point);
    if (!sight) return false;
    Vector_c origin = givenOrigin, snapped = point;
    if (!glIsCopyWithDialog()) acmd_stack_get_pick(0, origin);
    const double tolerance = glGetWorldPickTolerance(&origin);

    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    const auto local = [&](const Line_t& line) { return Line_t{into(plane, line[0]), into(plane, line[1])}; };
    if (const auto near = chooseGuide(into(plane, origin), local(*sight), tolerance)) {
        const Vector_c found = placeOn(*near, segment ? std::optional(local(*segment)) : std::nullopt, tolerance);
        // A fifth of the distance, at most 1000, and negative behind the origin so that the sign
        // turns to the pointer's side: 2500 behind it gives -500.
        const double size = std::copysign(std::min(Distance(found, near->line[0]) / 5, 1000.0), parameterOf(found, near->line));
        snapped = outOf(plane, found);
        indicator = {GL_GUIDE_AXIS, {origin, snapped}};
        for (int i = 0; i < 4; ++i) indicator.points[2 + i] = outOf(plane, near->line[0] + near->guide->sign[i] * size);
    } else if (!glSnapPerpendicularToPicks(snapped, {(*sight)[0], (*sight)[1]}, tolerance, view, segment ? segment->data() : nullptr)) {
        return false;
    }
    // A point on the origin would make a leg without direction, so this counts as no snap. The
    // caller's point is still untouched here, as it is written only on success.
    if (Distance(snapped, origin) < 0.0001) {
        indicator.kind = GL_NO_GUIDE;
        return false;
    }
    point = snapped;
    return true;
}
