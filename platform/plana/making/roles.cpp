/*
 * Pairs the objects behind one drawing with those behind another. memberByPoints boils an object
 * down to type, look and middle, matchMembers turns two lists of these into a map from old to new
 * id, and visitModelObjects hands out the ids in a drawing's record by reference, so that the
 * caller can replace them in place.
 */
#include "plana/making/roles.h"

#include <string_view>

#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/records.h"

namespace drawings {

// The name stands before the line break and the profile after it, which matchMembers relies on.
// Bars have an empty name and their size; other records have an empty look.
std::string lookOf(const model::store::Record_s* record) {
    if (const auto* bars = dynamic_cast<const db_rebar_s*>(record)) return '\n' + bars->size;
    const auto* part = dynamic_cast<const db_part_s*>(record);
    return part ? part->name + '\n' + part->profile : "";
}

// `id` must be in the store. The middle is the plain mean of the points, so ends at 0 and 100 give
// 50; without any points it is the origin of `system`.
Member_s memberByPoints(const model::store::Store_c& store, int id, const geoTransformation_t& system) {
    const model::store::Object_s& row = *store.Find(id);
    std::vector<Vector_c> points;
    const auto take = [&](const auto& record) {
        for (const int end : {record.start, record.end})
            if (const auto* point = store.Get<db_point_s>(end)) points.push_back(point->p);
        if constexpr (requires { record.contour; })
            for (const db_corner_s& corner : record.contour) points.push_back(corner.p);
    };
    if (const auto* part = store.Get<db_part_s>(id)) take(*part);
    if (const auto* bolts = store.Get<db_bolt_s>(id)) take(*bolts);
    if (const auto* weld = store.Get<db_weld_s>(id)) points = weld->polygon;
    if (const auto* cut = store.Get<db_cut_s>(id)) points = {cut->p[0]};
    if (const auto* chamfer = store.Get<db_chamfer_s>(id)) points = {chamfer->start, chamfer->end};
    if (const auto* bars = store.Get<db_rebar_s>(id); bars && !bars->polygons.empty())
        points = bars->polygons[0].points;  // with the line of the group, bars along a wall and upright ones could have one middle
    Vector_c sum;
    for (const Vector_c& point : points) sum = sum + geometry::TransformPoint(system.toLocal, point);
    return {id, row.type, lookOf(row.record.get()), points.empty() ? sum : sum / double(points.size())};
}

std::map<int, int> matchMembers(int pattern, std::vector<Member_s> from, int target, std::vector<Member_s> to) {
    std::map<int, int> roles{{pattern, target}};
    if (!from.empty() && !to.empty()) {
        roles[from[0].id] = to[0].id;
        from[0].taken = to[0].taken = true;
    }
    const auto nameIn = [](const std::string& look) { return std::string_view(look).substr(0, look.find('\n')); };
    struct Round_s {
        double tolerance;
        bool isSameProfile;
    };
    // First the same look within a distance of 1, then the same look anywhere, then the same name
    // with any profile. Whoever is taken is out of the later rounds, so the strict ones must come
    // first, or a changed plate could take the partner of an unchanged one.
    for (const auto& [tolerance, isSameProfile] : {Round_s{1, true}, {1e9, true}, {1e9, false}})
        for (Member_s& f : from) {
            Member_s* best = nullptr;
            double least = tolerance;
            for (Member_s& t : to) {
                const double distance = geometry::Distance(f.middle, t.middle);
                const bool isAlike = t.type == f.type && (isSameProfile ? t.look == f.look : nameIn(t.look) == nameIn(f.look));
                // Members choose in the order of `from`, so an earlier one can take what is nearer
                // to a later one. At equal distance the last candidate wins.
                if (!f.taken && !t.taken && isAlike && distance <= least) {
                    least = distance;
                    best = &t;
                }
            }
            if (best) {
                roles[f.id] = best->id;
                f.taken = best->taken = true;
            }
        }
    // Members without a partner have no entry.
    return roles;
}

void visitModelObjects(model::store::Record_s& record, const std::function<void(int32_t&)>& visit) {
    if (auto* drawing = dynamic_cast<drDrawing_s*>(&record)) {
        visit(drawing->object);
    } else if (auto* view = dynamic_cast<drView_s*>(&record)) {
        visit(view->part_id);
    } else if (auto* part = dynamic_cast<drPart_s*>(&record)) {
        visit(part->model);
    } else if (auto* mark = dynamic_cast<drMark_s*>(&record)) {
        visit(mark->model);
        for (int32_t& object : mark->merged) visit(object);
    } else if (auto* weld = dynamic_cast<drWeldMark_s*>(&record)) {
        visit(weld->weld);
    } else if (auto* text = dynamic_cast<drText_s*>(&record)) {
        visit(text->model);
    } else if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) {
        for (int32_t& object : dimension->objects) visit(object);
    }
}

}  // namespace drawings
