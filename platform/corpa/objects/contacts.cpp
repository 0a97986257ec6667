#include "corpa/objects/contacts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/ties.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/segments.h"
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

using Points_t = std::vector<Vector_c>;
constexpr double touching = 1, parted = 5;
constexpr std::array axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};

struct Range_s {
    Vector_c low, high;  // the outermost points along an axis, and where they are now
    Vector_c lowNow, highNow;
};
Range_s rangeOf(const Points_t& then, const Points_t& now, double Vector_c::*axis) {
    const auto [low, high] = std::ranges::minmax_element(then, {}, axis);
    return {*low, *high, now[size_t(low - then.begin())], now[size_t(high - then.begin())]};
}

// How far a place of the part has gone along with it.
Vector_c wayOf(const Vector_c& p, const Points_t& then, const Points_t& now) {
    if (then.size() == 2) {
        const double share = geometry::PlaceOnSegment(p, then[0], then[1]);
        return (now[0] - then[0]) * (1 - share) + (now[1] - then[1]) * share;
    }
    Vector_c way;
    for (const auto axis : axes) {
        const Range_s range = rangeOf(then, now, axis);
        const double size = range.high.*axis - range.low.*axis,
                     share = size > 1 ? std::clamp((p.*axis - range.low.*axis) / size, 0.0, 1.0) : 0;
        way.*axis = std::lerp(range.lowNow.*axis - range.low.*axis, range.highNow.*axis - range.high.*axis, share);
    }
    return way;
}

// Takes the body back to where it stood, and to its former length.
geoMatrix4x3_t backTo(const Points_t& then, const Points_t& now) {
    geoMatrix4x3_t back;
    if (then.size() == 2) {
        const Vector_c x = Normalised(now[1] - now[0]), former = Normalised(then[1] - then[0]), n = Cross(x, former);
        const double scale = Distance(then[0], then[1]) / std::max(Distance(now[0], now[1]), 1.0), turn = 1 / (1 + Dot(x, former));
        for (size_t column = 0; column < 3; ++column) {
            Vector_c unit;
            unit.*axes[column] = 1;
            const Vector_c stretched = unit + x * ((scale - 1) * x.*axes[column]);
            const Vector_c turned = stretched + Cross(n, stretched) + Cross(n, Cross(n, stretched)) * turn;
            for (size_t row = 0; row < 3; ++row) back.r[row][column] = turned.*axes[row];
        }
        back.t = then[0] - geometry::TransformDirection(back, now[0]);
        return back;
    }
    for (size_t i = 0; i < 3; ++i) {
        const Range_s range = rangeOf(then, now, axes[i]);
        const double size = range.high.*axes[i] - range.low.*axes[i], sizeNow = range.highNow.*axes[i] - range.lowNow.*axes[i];
        back.r[i][i] = size > 1 && sizeNow > 1 ? size / sizeNow : 1;
        back.t.*axes[i] = range.low.*axes[i] - back.r[i][i] * range.lowNow.*axes[i];
    }
    return back;
}

bool isCurved(int id) { return RadiusOf(*read<db_part_s>(id)) != 0; }

struct Contact_s {
    double gap = 0, depth = 0;  // between them; of the one in the other
};
Contact_s contactOf(const solids::Solid_t& a, const solids::Solid_t& b) {
    Contact_s contact{.gap = solids::Distance(a, b)};
    solids::Overlap_s overlap;
    if (contact.gap <= 0 && solids::FindOverlap(a, b, overlap))
        for (const solids::Overlap_s::Piece_s& piece : overlap.pieces) contact.depth = std::max(contact.depth, piece.width);
    return contact;
}

// Precast concrete never touches: there is a joint, mortar or a pad between.
double jointBetween(int a, int b) { return isConcretePart(*read<db_part_s>(a)) || isConcretePart(*read<db_part_s>(b)) ? Joint : touching; }

bool hasParted(const Contact_s& was, const Contact_s& is) {
    return std::abs(is.gap - was.gap) >= parted || is.depth > 1.5 * was.depth + parted;
}

bool isConnected(int a, int b) {  // the connection tells by itself when it no longer fits
    return std::ranges::any_of(db().Referrers(a),
                               [b](int id) { return IsComponentType(typeOf(id)) && has(TiedTo(*find(id)->record, Role_e::Joins), b); });
}

std::optional<Contacts_c>& noted() { return perModel<std::optional<Contacts_c>>(); }

}  // namespace

Contacts_c::Contacts_c() {
    constexpr int global = 3;
    std::vector<geometry::Extrema_c> all;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        if (IsComponentType(typeOf(find(id)->father))) continue;
        Body_s body{id, {}, PointsThatLie(id), RadiusOf(*read<db_part_s>(id))};
        if (body.points.size() < 2 || !Model_i::Get()->GetExtrema(id, global, body.box)) continue;
        all.push_back(body.box);
        bodies.push_back(std::move(body));
    }
    boxes = std::make_unique<geoBoxIndex_c>(std::move(all));
}

std::vector<std::pair<int, int>> Contacts_c::Parted() const {
    std::vector<Points_t> now;
    for (const Body_s& body : bodies) now.push_back(typeOf(body.id) == DB_PART ? PointsThatLie(body.id) : Points_t());
    const auto isComparable = [&](size_t i) { return now[i].size() == bodies[i].points.size(); };
    std::vector<std::pair<int, int>> found;
    const auto solidOf = [](int id) { return solids::GetQueryInterface()->sol_create(id); };
    for (size_t i = 0; i < bodies.size(); ++i) {
        const Body_s& one = bodies[i];
        if (!isComparable(i) || now[i] == one.points) continue;
        geometry::Extrema_c around = one.box;
        around.Grow(Joint);
        for (const size_t k : boxes->Find(around)) {
            const Body_s& other = bodies[k];
            if (k == i || !isComparable(k) || (k < i && now[k] != other.points)) continue;  // that pair was looked at
            const Vector_c low{std::max(one.box.min.x, other.box.min.x), std::max(one.box.min.y, other.box.min.y),
                               std::max(one.box.min.z, other.box.min.z)};
            const Vector_c high{std::min(one.box.max.x, other.box.max.x), std::min(one.box.max.y, other.box.max.y),
                                std::min(one.box.max.z, other.box.max.z)};
            const Vector_c between = (low + high) / 2;
            const bool isBent = isCurved(one.id) || isCurved(other.id);  // its middle goes another way than its ends
            if (!isBent && Distance(wayOf(between, one.points, now[i]), wayOf(between, other.points, now[k])) < touching) continue;
            if (isConnected(one.id, other.id)) continue;
            const solids::Solid_t a = solidOf(one.id), b = solidOf(other.id);
            if (!a || !b) continue;
            const double joint = jointBetween(one.id, other.id);
            const Contact_s is = contactOf(a, b);
            if (joint <= touching && is.gap < parted && is.depth < parted) continue;
            const Contact_s was =
                contactOf(solids::Transform(a, backTo(one.points, now[i])), solids::Transform(b, backTo(other.points, now[k])));
            if (was.gap < joint && hasParted(was, is)) found.emplace_back(one.id, other.id);
        }
    }
    return found;
}

Ids_t Contacts_c::CurvedAnew() const {
    Ids_t found;
    for (const Body_s& body : bodies) {
        const auto* const part = body.radius != 0 ? read<db_part_s>(body.id) : nullptr;
        if (part && std::abs(RadiusOf(*part) - body.radius) > touching) found.push_back(body.id);
    }
    return found;
}

void NoteContacts() {
    if (!noted()) noted().emplace();
}

bool AreContactsNoted() { return noted().has_value(); }

Parted_s TakeParted() {
    const std::optional<Contacts_c> contacts = std::exchange(noted(), std::nullopt);
    const geometry::SystemScope global{geoTransformation_t()};
    return contacts ? Parted_s{contacts->Parted(), contacts->CurvedAnew()} : Parted_s();
}

}  // namespace model::objects
