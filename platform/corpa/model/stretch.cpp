/*
 * Lengthens a group of members along one axis, from the length they were defined in to the
 * distance between two picked points. StretchMembers first measures all members and then moves
 * them, for both steps share the maps of extents and point owners. Each point is shifted along the
 * axis by an amount that depends on its place in the defined length. Small parts, screws and cuts
 * move rigidly, while larger parts may move point by point.
 */
#include "corpa/model/stretch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "corpa/model/rows.h"
#include "corpa/objects/access.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

using namespace objects;

class Places_c : public store::FieldVisitor_i {
public:
    explicit Places_c(store::Record_s& record) { record.Visit(*this); }
    std::vector<Vector_c*> all;

private:
    void Places(std::string_view, Vector_c* p, size_t count, bool areDirections) override {
        for (size_t i = 0; i < count && !areDirections; ++i) all.push_back(p + i);
    }
};

class Stretch_c {
public:
    Stretch_c(double length, const std::vector<Vector_c>& picked)
        : start(picked[0]),
          x(geometry::Normalised(picked[1] - picked[0])),
          length(length),
          longer(geometry::Distance(picked[0], picked[1]) - length),
          end(std::min(length / 4, 600.0)) {}

    // The lower limit on length also keeps the divisor in Shift positive: with end at most a
    // quarter of length, at least half of it remains.
    bool IsNeeded() const { return std::abs(longer) > 1e-3 && length > 1; }

    void Measure(int id) {
        const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
        std::vector<double> places;
        for (const Vector_c* p : Places_c(*record).all) places.push_back(Along(*p));
        if (record->type != DB_POINT)
            for (const int reference : referencesOf(*record))
                if (const db_point_s* point = read<db_point_s>(reference)) {
                    places.push_back(Along(point->p));
                    // The first member that refers to a point owns it; emplace ignores later ones.
                    // The point then moves exactly as its owner does.
                    owners.emplace(reference, id);
                }
        if (places.empty()) return;
        const auto [low, high] = std::ranges::minmax(places);
        const bool isPart = record->type == DB_PART || record->type == DB_ANTIMATERIAL;
        extents[id] = {isPart ? (low + high) / 2 : places[0], isPart && high - low < end};
    }

    void Move(int id) const {
        if (!extents.contains(id)) return;
        const std::shared_ptr<store::Record_s> record = find(id)->record->Clone();
        const std::optional<double> whole = Whole(id);
        for (Vector_c* p : Places_c(*record).all) *p += x * Shift(whole.value_or(Along(*p)));
        objects::db().Update(*record);
    }

private:
    struct Extent_s {
        double middle;
        bool isSmallPart;
    };
    double Along(const Vector_c& p) const { return geometry::Dot(p - start, x); }
    // With length 4000 and a picked distance of 5000, longer is 1000 and end is 600: a place at
    // 500 stays, 2000 moves by 500 and 3400 by the full 1000.
    double Shift(double at) const { return longer * std::clamp((at - end) / (length - 2 * end), 0.0, 1.0); }

    // The place by which an object moves as a whole; none: each of its points goes its own way.
    std::optional<double> Whole(int id) const {
        if (const auto owner = owners.find(id); owner != owners.end()) return Whole(owner->second);
        const Extent_s& own = extents.at(id);
        const store::Record_s& record = *find(id)->record;
        if (own.isSmallPart) return own.middle;
        for (const int part : referencesOf(record))
            if (const auto found = extents.find(part); found != extents.end() && found->second.isSmallPart) return found->second.middle;
        const bool isAsLongAsItsPart = record.type != DB_SCREW && !dynamic_cast<const db_cut_s*>(&record);
        return isAsLongAsItsPart ? std::nullopt : std::optional(own.middle);
    }

    Vector_c start, x;
    double length, longer, end;  // end: how far an end reaches into the part, and what is small
    std::map<int, Extent_s> extents;
    std::map<int, int> owners;  // by the points that define them
};

}  // namespace

void StretchMembers(const Ids_t& members, double definedLength, const std::vector<Vector_c>& picked) {
    Stretch_c stretch(definedLength, picked);
    if (!stretch.IsNeeded()) return;
    // All extents must be known before the first Move: Whole looks up other members, and Move
    // writes changed places to the store.
    for (const int id : members) stretch.Measure(id);
    for (const int id : members) stretch.Move(id);
}

}  // namespace model
