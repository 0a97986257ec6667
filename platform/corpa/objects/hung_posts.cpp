/*
 * Tells which upright steel bars lose their hold through a change. The constructor must run before
 * the change: it keeps the posts next to changing objects that have no ground of their own but
 * reach it through others. Hanging() runs afterwards and asks the model again about these alone.
 * Both rest on a search from neighbour to neighbour that ends at concrete or at a bar that counts
 * as founded.
 */
#include "corpa/objects/hung_posts.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/drawn_bar.h"
#include "corpa/objects/unheld.h"

namespace model::objects {

namespace {

constexpr double anyHeight = std::numeric_limits<double>::max();
constexpr double atFoot = 600;  // where what hangs carries something; and by how much at most feet differ that stand on the ground

const Vector_c& footOf(const Member_s& bar) { return bar.axes.a.z < bar.axes.b.z ? bar.axes.a : bar.axes.b; }
double middleOf(const Member_s& bar) { return (bar.axes.a.z + bar.axes.b.z) / 2; }

geometry::Extrema_c boxOf(int id, double around) {
    geometry::Extrema_c box;
    if (Model_i::Get()->GetExtrema(id, GlobalBox, box)) box.Grow(around);
    return box;
}

// A floor lies on steel and holds none.
bool isOnConcrete(int id, const Member_s& bar) {
    // Only concrete that begins lower than the bar counts: for a bar from 0 to 3000, a footing
    // from -500 does, a slab lying on top from 3000 does not.
    const auto carries = [&bar](int other) {
        return Model_i::Get()->IsConcrete(other) && boxOf(other, 0).min.z < std::min(bar.axes.a.z, bar.axes.b.z) - Joint;
    };
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(boxOf(id, Joint)), carries);
}

// What is joined to it, and bars that touch it
Ids_t neighboursOf(int id, const std::optional<Member_s>& bar) {
    Ids_t all = HoldersOf(id);
    if (!bar) return all;
    for (const int other : Model_i::Get()->ObjectsInBox(boxOf(id, Joint))) {
        const std::optional<Member_s> next = other == id || has(all, other) ? std::nullopt : DrawnBar(other);
        if (next && bar->Touches(*next)) all.push_back(other);
    }
    return all;
}

bool isAnyLower(const Vector_c& foot) {  // steel nearby
    constexpr double nearby = 20000, deep = 100000;
    geometry::Extrema_c below;
    // From 100000 to 600 below the foot: with a foot at 0, steel that ends at -400 is taken to
    // stand on the same ground, steel at -700 is lower.
    below.Add(foot - Vector_c{nearby, nearby, deep});
    below.Add(foot + Vector_c{nearby, nearby, -atFoot});
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(below),
                               [](int id) { return typeOf(id) == DB_PART && !Model_i::Get()->IsConcrete(id); });
}

bool hasBasePlate(int post) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(post),
                               [](int id) { return Model_i::Get()->GetConnection(id).parts.size() == 1; });
}

// On a footing, or on what nobody has drawn
bool isFounded(int id, const Member_s& bar, const Ids_t& neighbours) {
    if (isOnConcrete(id, bar)) return true;
    const Vector_c& foot = footOf(bar);
    geometry::Extrema_c around;
    around.Add(foot);
    around.Grow(atFoot);
    // Nothing joined within 600 of the foot means that it carries nothing there, so an upright bar
    // is taken to stand on ground that is not in the model.
    const bool isFree = std::ranges::none_of(neighbours, [&around](int other) { return boxOf(other, 0).Overlaps(around); });
    return (IsUpright(bar) && (isFree || hasBasePlate(id))) || !isAnyLower(foot);
}

// By whatever joins or touches each other below that height
bool reachesGround(int part, double below) {
    constexpr size_t most = 2000;  // so much stands by itself
    Ids_t all{part};
    std::unordered_set<int> known{part};
    for (size_t i = 0; i < all.size() && i < most; ++i) {
        if (Model_i::Get()->IsConcrete(all[i])) return true;
        const std::optional<Member_s> bar = DrawnBar(all[i]);
        const Ids_t neighbours = neighboursOf(all[i], bar);
        if (bar && isFounded(all[i], *bar, neighbours)) return true;
        // A link counts only if both parts begin below the limit. With a limit of 5000, a floor
        // beam from 3800 is followed, a girder from 5800 is not. A part is marked as known only
        // once it passes, since the insertion comes last.
        const double low = boxOf(all[i], 0).min.z;
        for (const int next : neighbours)
            if (std::max(low, boxOf(next, 0).min.z) < below && known.insert(next).second) all.push_back(next);
    }
    // True only if the search was cut short with parts still waiting; a smaller group that was
    // searched to its end has no ground.
    return all.size() > most;
}

// What it carries may be held by others, but it has come loose itself.
bool hangsOnWhatItCarries(int id, const Member_s& post) {
    // Nothing joined to it rises above its middle any more, so what held it from above is gone.
    const auto isAbove = [&post](int other) { return boxOf(other, 0).max.z > middleOf(post); };
    return std::ranges::none_of(neighboursOf(id, post), isAbove) && HangsFromAbove(id);
}

}  // namespace

bool HangsFromAbove(int id) {
    const std::optional<Member_s> post = DrawnBar(id);
    if (!post || !IsUpright(*post) || Model_i::Get()->IsConcrete(id)) return false;
    const auto isUnder = [&post](int other) { return boxOf(other, 0).max.z < footOf(*post).z + Joint; };
    // The limit at mid-height leaves out what holds it from above, so that only ground reached
    // through the things it carries counts.
    return std::ranges::none_of(neighboursOf(id, post), isUnder) && !reachesGround(id, middleOf(*post));
}

HungPosts_c::HungPosts_c(const std::unordered_set<int>& changing, const std::unordered_set<int>& beside) {
    for (const int id : beside) {
        const std::optional<Member_s> post = DrawnBar(id);
        if (!post || !IsUpright(*post) || Model_i::Get()->IsConcrete(id)) continue;
        const Ids_t neighbours = neighboursOf(id, post);
        const bool isConcerned = std::ranges::any_of(neighbours, [&](int other) { return changing.contains(other); });
        // Founded posts cannot come to hang, and those without ground already hang before the
        // change, so neither is kept.
        if (isConcerned && !isFounded(id, *post, neighbours) && reachesGround(id, anyHeight)) posts.push_back(id);
    }
}

Ids_t HungPosts_c::Hanging() const {
    Ids_t found;
    for (const int id : posts) {
        const std::optional<Member_s> post = DrawnBar(id);
        // Either the post alone has come loose, even if its load is held elsewhere, or all that it
        // is joined to has lost the ground.
        if (post && (hangsOnWhatItCarries(id, *post) || !reachesGround(id, anyHeight))) found.push_back(id);
    }
    return found;
}

}  // namespace model::objects
