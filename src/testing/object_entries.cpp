/*
 * Lists the objects of the model with their types, positions and components, and sorts them by
 * geometry rather than by identifier. qztCollectObjectEntries fills the entries, and
 * qztSortEntries orders them by one of the two comparisons. Each comparison goes through its
 * criteria in turn, and the first difference decides. The identifier comes last, so different
 * objects never compare as equal.
 */
#include "testing/object_entries.h"

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "geometry/vector_math.h"

using geometry::Distance;
using geometry::Length;

namespace {

int compare(double a, double b) { return (a > b) - (a < b); }

// Each value is put into its step before it is compared. Steps of differences would not do: they let a equal b and b equal c, but not a
// equal c, and then the order depends on how it is sorted.
double q5(double v) { return std::trunc((v + std::copysign(5, v)) / 10); }
// Changes step at other lengths than q5: 16 gives trunc(19.2 / 10) = 1 here, but trunc(21 / 10) =
// 2 there. The added amount takes the sign of the value, so -16 gives -1.
double q3(double v) { return std::trunc((v + std::copysign(3.2222222222, v)) / 10); }

// Step is q5 or q3, so both comparisons share this walk: origin, axis, then up, each by x, y and
// z.
template <auto Step>
int compareCoordinates(const qztObjectPosition_t& a, const qztObjectPosition_t& b) {
    for (const auto point : {&qztObjectPosition_t::origin, &qztObjectPosition_t::axis, &qztObjectPosition_t::up})
        for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            if (const int order = compare(Step(a.*point.*axis), Step(b.*point.*axis))) return order;
    return 0;
}

// Compares by distance from the zero point and the eight corners of a cube around it. Only when
// all of these fall into the same steps does the caller go on to coordinates.
int compareDistances(const qztObjectPosition_t& a, const qztObjectPosition_t& b) {
    constexpr double r = 10000;
    static const Vector_c from[] = {{0, 0, 0},  {r, r, r},   {-r, r, r},  {r, -r, r},  {-r, -r, r},
                                    {r, r, -r}, {-r, r, -r}, {r, -r, -r}, {-r, -r, -r}};
    for (const auto point : {&qztObjectPosition_t::origin, &qztObjectPosition_t::axis, &qztObjectPosition_t::up})
        for (const Vector_c& reference : from)
            if (const int order = compare(q3(Distance(a.*point, reference)), q3(Distance(b.*point, reference)))) return order;
    return 0;
}

}  // namespace

std::vector<qztObjectEntry_t> qztCollectObjectEntries(bool withoutPosition, const std::function<bool(int type)>& filter) {
    std::vector<qztObjectEntry_t> entries;
    for (const int id : productmodel::Structural().ObjectIds()) {
        qztObjectEntry_t entry;
        bool isInComponent = false;
        entry.id = id;
        entry.type = models().GetObjectType(id, &isInComponent);
        // The position is read before withoutPosition is looked at, so it is filled in wherever
        // there is one. The filter goes first and spares that reading for unwanted types.
        if (!filter(entry.type) || (!qztReadObjectPosition(id, entry.position) && !withoutPosition)) continue;
        if (isInComponent) entry.component = models().GetFather(id);
        entries.push_back(entry);
    }
    return entries;
}

int qztCompareEntries(const qztObjectEntry_t& a, const qztObjectEntry_t& b) {
    if (const int order = compare(a.type, b.type)) return order;
    if (const int order = compare(q5(Length(a.position.origin)), q5(Length(b.position.origin)))) return order;
    if (const int order = compareCoordinates<q5>(a.position, b.position)) return order;
    return compare(a.id, b.id);
}

int qztCompareEntriesV2(const qztObjectEntry_t& a, const qztObjectEntry_t& b) {
    if (const int order = compare(a.type, b.type)) return order;
    // Only whether a component made the object counts, not which one, since its identifier would
    // differ between two models.
    if (const int order = compare(a.component != 0, b.component != 0)) return order;
    if (const int order = compareDistances(a.position, b.position)) return order;
    if (const int order = compareCoordinates<q3>(a.position, b.position)) return order;
    return compare(a.id, b.id);
}

// The sort doesn't keep equal entries in their order, so the comparison itself must settle every
// tie. Inside, compare is the parameter, which hides the function of that name above.
void qztSortEntries(std::vector<qztObjectEntry_t>& entries, int (*compare)(const qztObjectEntry_t&, const qztObjectEntry_t&)) {
    std::ranges::sort(entries, [&](const auto& a, const auto& b) { return compare(a, b) < 0; });
}
