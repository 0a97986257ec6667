/*
 * Remembers where the points of parts lay while the lines of an axis stood at certain positions,
 * and finds those places again when the lines return there. NotePlaces stores an entry for the
 * lines before or after a change, and saves the last pair with the model. AreKnown tells whether
 * the entries still fit the model, and FormerPlaces first lets them follow what has moved across
 * the axis, then looks up the one for the present lines. They share one list for each grid and
 * axis, newest last, which is filled from the saved block when it is empty.
 */
#include "corpa/objects/former_places.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <map>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/points_that_lie.h"

namespace model::objects {

namespace {

// All points lie in one array, and each part holds only its first index and count. Sort must
// follow the last Add, as the lookups are binary searches by identifier.
class Places_c {  // few bytes for each part, as there may be a hundred thousand
public:
    void Add(int id, const std::vector<Vector_c>& points) {
        parts.push_back({id, all.size(), points.size()});
        all.insert(all.end(), points.begin(), points.end());
    }
    void Sort() { std::ranges::sort(parts, {}, &Part_s::id); }
    std::vector<Vector_c> Of(int id) const {
        const auto part = std::ranges::lower_bound(parts, id, {}, &Part_s::id);
        if (part == parts.end() || part->id != id) return {};
        const auto first = all.begin() + std::ptrdiff_t(part->first);
        return {first, first + std::ptrdiff_t(part->count)};
    }
    // What has moved them since across the direction, as other bays of the other axis do, moves these places, too. Those that were moved
    // along it are forgotten.
    void Follow(const Places_c& left, const Vector_c& direction) {
        const auto isAcross = [&](const Vector_c& a, const Vector_c& b) {
            return std::abs(geometry::Dot(a - b, direction)) < PointTolerance;
        };
        // Parts are taken over in their old order, so the list stays sorted. The points of a
        // forgotten part remain in the array, but nothing refers to them.
        std::vector<Part_s> known;
        for (Part_s part : std::exchange(parts, {})) {
            const std::vector<Vector_c> then = left.Of(part.id), now = find(part.id) ? PointsThatLie(part.id) : std::vector<Vector_c>();
            // A part that isn't in `left` is kept as it was. One whose number of points differs,
            // that is gone, or that has moved along the direction is dropped.
            if (!then.empty() && (then.size() != part.count || !std::ranges::equal(now, then, isAcross))) continue;
            for (size_t i = 0; i < then.size(); ++i) {
                // With the direction along x, a part left at (6000, 0) that now lies at (6000,
                // 500) shifts its former place (5000, 0) to (5000, 500).
                all[part.first + i] += now[i] - then[i];
                part.isRaised |= std::abs(now[i].z - then[i].z) > PointTolerance;
                part.hasMoved |= geometry::Distance(now[i], then[i]) > PointTolerance;
            }
            known.push_back(part);
        }
        parts = std::move(known);
    }
    FormerPlace_s Place(int id) const {
        const auto part = std::ranges::lower_bound(parts, id, {}, &Part_s::id);
        const bool isKnown = part != parts.end() && part->id == id;
        return {Of(id), isKnown && part->isRaised, isKnown && part->hasMoved};
    }
    bool AreThere(const Vector_c& direction) const {  // along it
        const auto isThere = [&direction](const Vector_c& a, const Vector_c& b) {
            return std::abs(geometry::Dot(a - b, direction)) < PointTolerance;
        };
        // Deleted parts don't count against it, but a part with another number of points does.
        return std::ranges::all_of(
            parts, [&](const Part_s& part) { return !find(part.id) || std::ranges::equal(PointsThatLie(part.id), Of(part.id), isThere); });
    }
    bool HaveAll() const {  // and nothing was drawn since
        return std::ranges::all_of(db().Ids(DB_PART), [this](int id) { return find(id)->father || !Of(id).empty(); });
    }
    std::vector<int> Ids() const {
        std::vector<int> ids;
        for (const Part_s& part : parts) ids.push_back(part.id);
        return ids;
    }

private:
    struct Part_s {
        int id;
        size_t first, count;
        bool isRaised = false, hasMoved = false;
    };
    std::vector<Part_s> parts;
    std::vector<Vector_c> all;
};

struct Former_s {
    LinesAt_s lines;
    Places_c places;
};
std::vector<Former_s>& formerOf(const TypedLines_s& typed) {
    return perModel<std::map<std::pair<int, int>, std::vector<Former_s>>>()[{typed.grid, typed.axis}];
}

// A line that was deleted since may come back as a new plane, which isn't among those `known` until then.
bool isSame(const LinesAt_s& former, const LinesAt_s& lines, const std::vector<int>& known) {
    const auto isThere = [](double one, double other) { return std::abs(one - other) < PointTolerance; };
    // If plane 12 was deleted and 40 stands in its place, they match only if 40 isn't among the
    // known ones, for then it is another line that was there already.
    const auto isSamePlane = [&known](int was, int is) { return was == is || (!find(was) && std::ranges::find(known, is) == known.end()); };
    // Where either side has no planes, the positions alone decide.
    return std::ranges::equal(former.at, lines.at, isThere) &&
           (former.planes.empty() || lines.planes.empty() || std::ranges::equal(former.planes, lines.planes, isSamePlane));
}

// The places before and after the last change are saved with the model. In the block the lines then and now, and behind ';' their planes,
// are followed by a line for each part: its identifier, how far along the axis its points lie now, and from there the ways back, one for
// all of them or one for each.
constexpr double Unit = 0.001;

std::string blockOf(const TypedLines_s& typed) { return "former places " + std::to_string(typed.grid) + ' ' + std::to_string(typed.axis); }

void save(const TypedLines_s& typed, const Vector_c& direction, const Places_c& then, const Places_c& now) {
    std::string text;
    // Lengths are written as whole units: 6000 becomes 6000000.
    const auto add = [&text](double length) { text += std::to_string(std::llround(length / Unit)) + ' '; };
    for (const LinesAt_s* const lines : {&typed.then, &typed.now}) {
        std::ranges::for_each(lines->at, add);
        text += ';';
        for (const int plane : lines->planes) text += ' ' + std::to_string(plane);
        text += '\n';
    }
    for (const int id : now.Ids()) {
        const std::vector<Vector_c> to = now.Of(id);
        std::vector<Vector_c> back = then.Of(id);
        // Only parts in both entries with equally many points have a way back.
        if (back.size() != to.size() || to.empty()) continue;
        text += std::to_string(id) + ' ';
        for (size_t i = 0; i < to.size(); ++i) {
            add(geometry::Dot(to[i], direction));
            back[i] -= to[i];
        }
        const auto isOther = [&back](const Vector_c& way) { return geometry::Distance(way, back[0]) > Unit / 2; };
        // Ways that agree within half a unit would be written alike, so one stands for all. A part
        // with two points then takes 6 numbers instead of 9.
        if (std::ranges::none_of(back, isOther)) back.resize(1);
        for (const Vector_c& way : back)
            for (const double length : {way.x, way.y, way.z}) add(length);
        text += '\n';
    }
    db().SetExtra(blockOf(typed), std::move(text));
}

std::vector<Former_s> saved(const TypedLines_s& typed, const Vector_c& direction) {
    std::istringstream text(db().Extra(blockOf(typed)));
    std::vector<int> planes;
    const auto next = [&](std::vector<double>& numbers) {
        std::string line;
        if (!std::getline(text, line)) return false;
        std::istringstream in(line);
        numbers.assign(std::istream_iterator<double>(in), {});
        // Reading numbers stops at ';' and leaves the stream failed, so it must be cleared before
        // the planes behind it can be read. A part's line has no ';' and leaves `planes` empty.
        in.clear();
        in.ignore(std::numeric_limits<std::streamsize>::max(), ';');
        planes.assign(std::istream_iterator<int>(in), {});
        return true;
    };
    std::vector<Former_s> former(2);
    for (Former_s& one : former) {
        // Without both lines of positions nothing is restored. The first entry is the state before
        // the change, the second the one after it, in the order in which save writes them.
        if (!next(one.lines.at)) return {};
        one.lines.planes = planes;
        for (double& at : one.lines.at) at *= Unit;
    }
    for (std::vector<double> numbers; next(numbers);) {
        constexpr double farthest = 1e12;  // no model has that, but a damaged file may
        // The comparison also turns away NaN. The identifier is checked against the range of int
        // before the cast, which would be undefined beyond it.
        const bool isSound = !numbers.empty() && std::ranges::all_of(numbers, [](double one) { return std::abs(one) < farthest; });
        const int id = isSound && std::abs(numbers[0]) < std::numeric_limits<int>::max() ? int(numbers[0]) : 0;
        const std::vector<Vector_c> now = find(id) ? PointsThatLie(id) : std::vector<Vector_c>();
        const size_t count = now.size();
        // The length of the line tells its form: count + 4 numbers with one way back, 4 * count +
        // 1 with one for each point. For a single point both give 5 and mean the same.
        if (!count || (numbers.size() != count + 4 && numbers.size() != 4 * count + 1)) continue;
        std::vector<Vector_c> left = now, then;
        for (size_t i = 0; i < count; ++i) {
            // Saved as 6000 and lying at 6500 now, a point has moved 500 and is set back by that.
            // Across the axis its present place is taken, as only the position along it was saved.
            // This needs a direction of length one.
            const double moved = geometry::Dot(now[i], direction) - numbers[i + 1] * Unit;  // since then
            if (std::abs(moved) > PointTolerance) left[i] -= direction * moved;
            const double* const back = &numbers[count + 1 + (numbers.size() == count + 4 ? 0 : 3 * i)];
            then.push_back(left[i] + Vector_c{back[0], back[1], back[2]} * Unit);
        }
        former[0].places.Add(id, then);
        former[1].places.Add(id, left);
    }
    for (Former_s& one : former) one.places.Sort();
    return former;
}

std::vector<Former_s>& formerOf(const TypedLines_s& typed, const Vector_c& direction) {  // also of a model that was opened since
    std::vector<Former_s>& former = formerOf(typed);
    if (former.empty()) former = saved(typed, direction);
    return former;
}

Places_c* placesAt(const LinesAt_s& lines, std::vector<Former_s>& among, const std::vector<int>& known) {  // the last ones
    // Searched from the back, so that the newest of several matching entries wins.
    const auto found = std::find_if(among.rbegin(), among.rend(), [&](const Former_s& one) { return isSame(one.lines, lines, known); });
    return found == among.rend() ? nullptr : &found->places;
}
Places_c* placesThen(const TypedLines_s& typed, std::vector<Former_s>& among) { return placesAt(typed.then, among, typed.then.planes); }
Places_c* placesNow(const TypedLines_s& typed, std::vector<Former_s>& among) { return placesAt(typed.now, among, typed.then.planes); }

}  // namespace

bool AreKnown(const TypedLines_s& typed, const Vector_c& direction) {
    std::vector<Former_s>& former = formerOf(typed, direction);
    const Places_c* const left = placesThen(typed, former);
    const bool areLevels = std::abs(direction.z) > 0.5;  // on each lies something; in plan a line may be bare
    // If the present lines have no entry, the parts must still lie where they were left along the
    // axis; for levels there must also be no part without a father that the entry lacks.
    return left && (placesNow(typed, former) || ((!areLevels || left->HaveAll()) && left->AreThere(direction)));
}

FormerPlaces_t FormerPlaces(const TypedLines_s& typed, const Vector_c& direction) {
    FormerPlaces_t places;
    std::vector<Former_s>& former = formerOf(typed, direction);
    Places_c* const left = typed.now.at.empty() ? nullptr : placesThen(typed, former);
    if (!left) return places;
    // The entry for the lines before the change is the measure for the others, so it doesn't
    // follow itself.
    for (Former_s& one : former)
        if (&one.places != left) one.places.Follow(*left, direction);
    if (Places_c* const before = placesNow(typed, former))
        for (const int id : before->Ids())
            if (find(id) && !left->Of(id).empty()) places.emplace(id, before->Place(id));
    return places;
}

// To be called for the lines before the change first, then with areNow for those after it: only
// the second call saves, and only if it finds the entry of the first.
void NotePlaces(const std::vector<int>& parts, const TypedLines_s& typed, const Vector_c& direction, bool areNow) {
    constexpr size_t most = 4;  // changes that are remembered
    if (typed.now.at.empty()) return;
    std::vector<Former_s>& former = formerOf(typed);
    const LinesAt_s& lines = areNow ? typed.now : typed.then;
    // A new note replaces the one for the same lines, so it takes no second place among the four;
    // otherwise a fifth pushes out the oldest.
    std::erase_if(former, [&](const Former_s& one) { return isSame(one.lines, lines, lines.planes); });
    if (former.size() == most) former.erase(former.begin());
    Places_c& now = former.emplace_back(Former_s{lines, {}}).places;
    for (const int id : parts)
        if (find(id)) now.Add(id, PointsThatLie(id));
    // Must come before save, which looks the parts up by identifier.
    now.Sort();
    if (const Places_c* const then = areNow ? placesThen(typed, former) : nullptr) save(typed, direction, *then, now);
}

}  // namespace model::objects
