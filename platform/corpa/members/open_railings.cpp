/*
 * Finds the small upright posts along which a slender rail or a toe board lies, with the point of
 * the rail at each of them. OpenPostsAt tests the rail, gathers posts from a box around it and
 * returns either all that it found or nothing. IsUnderOpenRail asks the opposite question by
 * running OpenPostsAt for the bars near the post's head.
 */
#include "corpa/members/open_railings.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/members/light_trusses.h"
#include "corpa/members/railings.h"
#include "corpa/members/trusses.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/seams.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double Widest = 80;

bool isSmall(const PartAxes_s& bar) { return std::max(bar.height, bar.width) <= Widest; }
bool isOpen(int id) {
    const int type = TypeOfProfile(id);
    return type == AngleProfile || type == TeeProfile;
}

}  // namespace

std::vector<std::pair<int, Vector_c>> OpenPostsAt(int rail, const PartAxes_s& own) {
    constexpr double highest = 1500, steepest = 0.8, ofFoot = 0.1;
    std::vector<std::pair<int, Vector_c>> posts;
    const bool isBoard = IsToeBoard(rail, own);  // also beside posts of tube
    if (!isBoard && (std::abs(own.frame.x.z) > steepest || !isSmall(own) || !(isOpen(rail) || IsTube(rail)))) return posts;
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(Widest);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        PartAxes_s post;
        if (id == rail || !(isOpen(id) || (isBoard && IsTube(id))) || !IsBar(id, post) || !IsColumn(post) || !isSmall(post)) continue;
        const auto& [foot, head] = std::minmax(post.frame.start, post.frame.end, [](const auto& a, const auto& b) { return a.z < b.z; });
        const double length = Distance(foot, head), run = own.frame.x.x * own.frame.x.x + own.frame.x.y * own.frame.x.y;
        const Vector_c off = foot - own.frame.start;
        // Where the rail passes the foot in plan, measured along its slope. With x = (0.8, 0, 0.6)
        // and a foot 800 away in plan, 800 * 0.8 / 0.64 gives 1000. The tests of steepness above
        // keep run well away from zero.
        const double along = (off.x * own.frame.x.x + off.y * own.frame.x.y) / run;
        const Vector_c at = own.frame.start + own.frame.x * std::clamp(along, 0.0, Distance(own.frame.start, own.frame.end));
        if (length > highest || LieApart(rail, id)) continue;
        if (isBoard) {
            constexpr double touching = 2;
            // From the foot to the face of the board in plan, so height plays no part for a board.
            const double gap = std::hypot(foot.x - at.x, foot.y - at.y) - std::min(own.height, own.width) / 2;
            if (gap < std::max(post.height, post.width) / 2 + touching) posts.emplace_back(id, at);
            continue;
        }
        // One such post rejects the rail as a whole, not just the post: a bar in the lowest tenth
        // of a post, or one of which the upright is a web, is no rail here.
        if (at.z < foot.z + length * ofFoot || IsWebAtLeg(id, post, rail) || IsWebOfGirder(id, post, rail)) return {};
        posts.emplace_back(id, at);
    }
    const auto isPast = [&own](const std::pair<int, Vector_c>& post) {  // not just the end of a flat between two members
        return std::min(Distance(post.second, own.frame.start), Distance(post.second, own.frame.end)) > 1;
    };
    const bool areEnough = posts.size() > 1 || (isBoard && std::ranges::any_of(posts, isPast));  // a short board has one
    return areEnough ? posts : std::vector<std::pair<int, Vector_c>>();
}

bool IsUnderOpenRail(int post, const PartAxes_s& own, const Vector_c& end) {
    if (!isOpen(post) || !IsColumn(own) || !isSmall(own) || end.z < (own.frame.start.z + own.frame.end.z) / 2) return false;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(Widest);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        PartAxes_s rail;
        return id != post && IsBar(id, rail) && !IsColumn(rail) && isSmall(rail) &&
               std::ranges::count(OpenPostsAt(id, rail), post, [](const auto& one) { return one.first; });
    });
}

}  // namespace model::objects
