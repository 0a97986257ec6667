#include "calvix/spread.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/records/load.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"

using geometry::Distance;
using geometry::Dot;

namespace analysis {

namespace {

constexpr double gravity = 9.81;

class Spreader_c {
public:
    Spreader_c(const Frame_s& frame, const Ids_t& loads) : frame(frame), ids(loads) {}

    std::vector<Load_s> Spread() {
        AddWeights();
        for (const int id : ids)
            if (const auto* load = db().Get<db_load_s>(id)) Add(*load);
        return std::move(result);
    }

private:
    struct Hit_s {
        int bar = -1;
        double place = 0, distance = 1e300;
    };
    // The bar that takes a force at p: the nearest within the load's reach, or of the part that it is attached to
    Hit_s BarAt(const Vector_c& p, const db_load_s* load) const {
        Hit_s best;
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            const Bar_s& bar = frame.bars[i];
            if (load && load->part && load->part != bar.part) continue;
            const double place = std::clamp(Dot(p - bar.a, bar.b - bar.a) / Dot(bar.b - bar.a, bar.b - bar.a), 0.0, 1.0);
            const Vector_c away = bar.At(place) - p;
            const double distance = geometry::Length(away);
            if (load && !load->part &&
                (std::abs(away.x) > load->reach[0] + bar.reach || std::abs(away.y) > load->reach[1] + bar.reach ||
                 std::abs(away.z) > load->reach[2] + bar.reach))
                continue;
            if (distance < best.distance) best = {static_cast<int>(i), place, distance};
        }
        return best;
    }

    Load_s& Make(int kind, int object, const db_load_s* load) {
        Load_s& made = result.emplace_back();
        made.kind = kind, made.object = object;
        if (load) made.group = load->loadGroup, made.load = load->id;
        return made;
    }

    // A force in one place: at a node, or between two
    void AddForce(const Vector_c& p, const Vector_c& force, const Vector_c& moment, const db_load_s* load) {
        const Hit_s hit = BarAt(p, load);
        if (hit.bar < 0) return Miss(load);
        const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
        for (const auto& [place, node] : bar.nodes)
            if (std::abs(place - hit.place) * bar.Length() < 10) {
                Load_s& made = Make(LOAD_NODE, node, load);
                made.force = force, made.moment = moment;
                return;
            }
        Load_s& made = Make(LOAD_BAR, hit.bar, load);
        made.from = made.to = hit.place;
        made.force = force, made.moment = moment;
    }

    // Forces of pieces, gathered in tenths of the bars that take them
    struct Tenths_s {
        std::map<std::pair<int, int>, Vector_c> forces;  // bar and tenth
        void Add(const Hit_s& hit, const Vector_c& force) { forces[{hit.bar, std::min(static_cast<int>(hit.place * 10), 9)}] += force; }
    };
    void AddTenths(const Tenths_s& tenths, int kind, const db_load_s* load) {
        for (const auto& [place, force] : tenths.forces) {
            Load_s& made = Make(kind, place.first, load);
            made.from = place.second / 10.0, made.to = made.from + 0.1;
            made.force = made.forceTo = force / (0.1 * frame.bars[static_cast<size_t>(place.first)].Length());
        }
    }

    void AddLine(const db_load_s& load) {
        if (load.points.size() < 2) return Miss(&load);
        const double length = Distance(load.points[0], load.points[1]);
        if (length - load.distances[0] - load.distances[1] < 1) return Miss(&load);
        const Vector_c along = (load.points[1] - load.points[0]) / length;
        const Vector_c a = load.points[0] + along * load.distances[0], b = load.points[1] - along * load.distances[1];
        const auto forceAt = [&](const Vector_c& p) {
            const double place = std::clamp(Distance(load.points[0], p) / length, 0.0, 1.0);
            return load.magnitudes[0] * (1 - place) + load.magnitudes[1] * place;
        };
        // On bars that run along it exactly, elsewhere in pieces
        double covered = 0;
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            const Bar_s& bar = frame.bars[i];
            const Vector_c run = geometry::Normalised(bar.b - bar.a);
            if (std::abs(Dot(run, along)) < 0.9998 || BarAt((a + b) / 2, &load).bar < 0) continue;
            double from = Dot(a - bar.a, run) / bar.Length(), to = Dot(b - bar.a, run) / bar.Length();
            if (from > to) std::swap(from, to);
            from = std::clamp(from, 0.0, 1.0), to = std::clamp(to, 0.0, 1.0);
            const Hit_s hit = BarAt(bar.At((from + to) / 2), &load);
            if ((to - from) * bar.Length() < 1 || hit.bar != static_cast<int>(i) ||
                Distance(bar.At(from), a + along * Dot(bar.At(from) - a, along)) > bar.reach + 200)
                continue;
            Load_s& made = Make(LOAD_BAR, static_cast<int>(i), &load);
            made.from = from, made.to = to;
            made.force = forceAt(bar.At(from)), made.forceTo = forceAt(bar.At(to));
            covered += (to - from) * bar.Length();
        }
        if (covered > 0) return;
        Tenths_s tenths;
        constexpr int pieces = 50;
        for (int i = 0; i < pieces; ++i) {
            const Vector_c p = a + (b - a) * ((i + 0.5) / pieces);
            if (const Hit_s hit = BarAt(p, &load); hit.bar >= 0) tenths.Add(hit, forceAt(p) * (Distance(a, b) / pieces));
        }
        if (tenths.forces.empty()) return Miss(&load);
        AddTenths(tenths, LOAD_BAR, &load);
    }

    void AddSurface(const db_load_s& load) {
        std::vector<Vector_c> p = load.points;
        if (p.size() == 2) p = {p[0], {p[1].x, p[0].y, p[0].z}, p[1], {p[0].x, p[1].y, p[1].z}};
        if (p.size() == 3)
            p.push_back(load.form == 1003 ? p[2] : p[0] + (p[2] - p[1]));  // the fourth corner, of a triangle the third again
        if (p.size() != 4) return Miss(&load);
        Tenths_s tenths;
        constexpr int pieces = 20;
        const auto at = [&p](double u, double v) { return (p[0] * (1 - u) + p[1] * u) * (1 - v) + (p[3] * (1 - u) + p[2] * u) * v; };
        const auto& m = load.magnitudes;
        const bool uniform = load.type == DB_UNIFORM_LOAD;
        for (int i = 0; i < pieces; ++i)
            for (int j = 0; j < pieces; ++j) {
                const double u = (i + 0.5) / pieces, v = (j + 0.5) / pieces, step = 1.0 / pieces;
                const double area =
                    geometry::Length(geometry::Cross(at(u + step / 2, v) - at(u - step / 2, v), at(u, v + step / 2) - at(u, v - step / 2)));
                const Vector_c pressure = uniform ? m[0] : (m[0] * (1 - u) + m[1] * u) * (1 - v) + (m[3] * (1 - u) + m[2] * u) * v;
                if (const Hit_s hit = BarAt(at(u, v), nullptr); hit.bar >= 0) tenths.Add(hit, pressure * area);
            }
        if (tenths.forces.empty()) return Miss(&load);
        AddTenths(tenths, LOAD_BAR, &load);
        Load_s& whole = Make(LOAD_SURFACE, 0, &load);
        whole.polygon = p;
        whole.force = m[0];
    }

    void AddTemperature(const db_load_s& load) {
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            if (load.part && load.part != frame.bars[i].part) continue;
            Load_s& made = Make(LOAD_TEMPERATURE, static_cast<int>(i), &load);
            made.change = load.temperatures[0], made.acrossY = load.temperatures[1], made.acrossZ = load.temperatures[2],
            made.strain = load.temperatures[3];
        }
    }

    void Add(const db_load_s& load) {
        switch (load.type) {
            case DB_POINT_LOAD:
                if (!load.points.empty()) AddForce(load.points[0], load.magnitudes[0], load.moment, &load);
                break;
            case DB_LINE_LOAD: AddLine(load); break;
            case DB_AREA_LOAD:
            case DB_UNIFORM_LOAD: AddSurface(load); break;
            case DB_TEMPERATURE_LOAD: AddTemperature(load); break;
            default: break;
        }
    }

    // Weights of the parts belong to the first permanent load group.
    void AddWeights() {
        int group = 0;
        for (const int id : ids)
            if (const auto* load = db().Get<db_load_s>(id))
                if (const auto* of = db().Get<db_loadgroup_s>(load->loadGroup);
                    of && !group && (of->kind % 1000 == 2 || of->kind % 1000 == 1))
                    group = of->id;
        const auto densityOf = [](const db_analysis_part_s& part) {
            const double density = catalogs::MaterialCatalog_i::Get()->GetDensity(materialOf(part));
            return (density > 0 ? density : 7850) * 1e-9;  // kg/mm³
        };
        for (size_t i = 0; i < frame.bars.size(); ++i) {
            const auto* part = db().Get<db_analysis_part_s>(frame.bars[i].analysisPart);
            catalogs::ProfileManager_i* catalog = state().profiles ? state().profiles->GetProfileManager() : nullptr;
            const double area = part && part->selfWeight && catalog ? catalog->GetCrossSectionArea(profileOf(*part), 0) : 0;
            if (!(area > 0)) continue;
            Load_s& made = Make(LOAD_SELF_WEIGHT, static_cast<int>(i), nullptr);
            made.group = group;
            made.force = made.forceTo = {0, 0, -area * densityOf(*part) * gravity};
        }
        for (const Area_s& area : frame.areas) {  // carried by the bars below
            const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
            if (!part || !part->selfWeight || area.corners.size() < 3 || !(area.thickness > 0)) continue;
            Vector_c normal, middle;
            for (size_t i = 0; i < area.corners.size(); ++i) {
                const Vector_c &a = area.corners[i], &b = area.corners[(i + 1) % area.corners.size()];
                normal += geometry::Cross(a - area.corners[0], b - area.corners[0]) / 2;
                middle += a / static_cast<double>(area.corners.size());
            }
            const double weight = geometry::Length(normal) * area.thickness * densityOf(*part) * gravity;
            Tenths_s tenths;
            for (const Vector_c& corner : area.corners)
                for (const double inside : {0.2, 0.5, 0.8})
                    if (const Hit_s hit = BarAt(corner + (middle - corner) * inside, nullptr); hit.bar >= 0)
                        tenths.Add(hit, {0, 0, -weight / (3.0 * static_cast<double>(area.corners.size()))});
            const size_t first = result.size();
            AddTenths(tenths, LOAD_SELF_WEIGHT, nullptr);
            for (size_t i = first; i < result.size(); ++i) result[i].group = group;
        }
    }

    void Miss(const db_load_s* load) {
        if (load) missed.push_back(load->id);
    }

    const Frame_s& frame;
    const Ids_t& ids;
    std::vector<Load_s> result;
    Ids_t missed;
};

}  // namespace

std::vector<Load_s> spreadLoads(const Frame_s& frame, const Ids_t& loads) { return Spreader_c(frame, loads).Spread(); }

}  // namespace analysis
