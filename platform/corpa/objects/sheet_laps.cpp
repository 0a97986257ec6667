/*
 * Remembers which flat mesh sheets overlap, and after a change shifts a sheet that has moved
 * farther than its neighbour until the overlap is as wide as before. The constructor has to see
 * the old records and Keep the changed ones: sheets holds the old outlines, laps the pairs found
 * among them, and the present outlines less these give the movement. Keep writes its results to
 * the mesh records.
 */
#include "corpa/objects/sheet_laps.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/co_rebar.h"
#include "geometry/polygons.h"

using geometry::Dot;

namespace model::objects {

// An id that is no flat mesh gives an empty sheet. The copy has its cuts by openings switched off,
// so that the outline is that of the uncut sheet.
SheetLaps_c::Sheet_s SheetLaps_c::sheetOf(int mesh) {
    const auto* const record = read<db_rebar_s>(mesh);
    if (!record || !IsFlatMesh(*record)) return {};
    db_rebar_s whole = *record;
    whole.cutByFatherCuts = 0;
    return {mesh, MeshOutline(whole), record->kind == REBAR_MESH_RECTANGLE};
}

double SheetLaps_c::Sheet_s::End(const Vector_c& way) const {
    double end = -geometry::Extrema_c::big;
    for (const Vector_c& p : outline) end = std::max(end, Dot(p, way));
    return end;
}

SheetLaps_c::SheetLaps_c(const Ids_t& bars) {
    constexpr size_t most = 500;  // pairs of them are many more
    constexpr double sameLayer = 50;
    for (const int id : bars)
        if (Sheet_s sheet = sheetOf(id); sheet.outline.size() > 3) sheets.push_back(std::move(sheet));
    // With too many sheets laps stays empty, and Keep then returns at once.
    if (sheets.size() > most) return;
    for (size_t i = 0; i < sheets.size(); ++i) {
        const Sheet_s& a = sheets[i];
        const Vector_c x = geometry::Normalised(a.outline[1] - a.outline[0]), z = geometry::Normalised(geometry::AreaVector(a.outline)),
                       y = geometry::Cross(z, x);
        for (size_t k = 0; k < sheets.size(); ++k) {
            const Sheet_s& b = sheets[k];
            if (k == i || std::abs(Dot(b.outline[0] - a.outline[0], z)) > sameLayer) continue;
            for (const auto& [way, aside] : {std::pair(x, y), {-x, y}, {y, x}, {-y, x}}) {
                // End(-way) is minus the lowest coordinate along way, so the sum of both is the
                // extent.
                const auto width = [&way](const Sheet_s& sheet) { return sheet.End(way) + sheet.End(-way); };
                const auto length = [&aside](const Sheet_s& sheet) { return sheet.End(aside) + sheet.End(-aside); };
                // If a reaches from 0 to 5000 and b from 4600 to 9600, this is 5000 - 4600 = 400.
                // A gap between them would come out negative.
                const double lap = a.End(way) + b.End(-way),
                             beside = std::min(a.End(aside), b.End(aside)) + std::min(a.End(-aside), b.End(-aside));
                if (lap > 1 && lap < std::min(width(a), width(b)) / 2 && beside > std::min(length(a), length(b)) / 2)
                    laps.push_back({i, k, way});
            }
        }
    }
}

void SheetLaps_c::Keep(const Shapes_t& part) const {
    if (laps.empty()) return;
    std::vector<Sheet_s> now;
    for (const Sheet_s& sheet : sheets) now.push_back(sheetOf(sheet.id));
    bool isKeeping = true;
    // A shift can pass on from sheet to sheet along a row, so passes repeat until nothing moves,
    // at most as many as there are sheets.
    for (size_t pass = 0; isKeeping && pass < sheets.size(); ++pass) {
        isKeeping = false;
        for (const Lap_s& lap : laps) {  // each stands there from both sides
            // If the edge of the leader goes from 5000 to 5200 and that of the next from 4600 to
            // 5600, these are 200 and 1000, and by is -800: the next one goes back to 4800, and
            // 400 overlap again.
            const double leader = now[lap.sheet].End(lap.way) - sheets[lap.sheet].End(lap.way),
                         follower = sheets[lap.next].End(-lap.way) - now[lap.next].End(-lap.way), by = leader - follower;
            const bool hasSameForm = sheets[lap.next].outline.size() == now[lap.next].outline.size();
            if (std::abs(by) < 1 || std::abs(follower) < std::abs(leader) + 1 || !hasSameForm) continue;
            const auto isMoving = [&, end = sheets[lap.next].End(-lap.way)](const Vector_c& then) {
                return sheets[lap.next].isWhole || std::abs(Dot(then, -lap.way) - end) < 1;
            };
            std::vector<Vector_c> outline = now[lap.next].outline;
            for (size_t i = 0; i < outline.size(); ++i)
                if (isMoving(sheets[lap.next].outline[i])) outline[i] += lap.way * by;
            const auto isIn = [&part](const Vector_c& p) { return IsInside(part, p); };
            // A sheet that was inside the part is not pushed out of it.
            if (std::ranges::all_of(now[lap.next].outline, isIn) && !std::ranges::all_of(outline, isIn)) continue;
            now[lap.next].outline = outline;
            edit<db_rebar_s>(now[lap.next].id, [&](db_rebar_s& mesh) {
                // The edge is measured on the points of the record itself, which need not be those
                // of the outline.
                const double side = Sheet_s{0, mesh.polygons[0].points}.End(-lap.way);
                for (db_polygon_s& polygon : mesh.polygons)
                    for (Vector_c& p : polygon.points)
                        if (sheets[lap.next].isWhole || std::abs(Dot(p, -lap.way) - side) < 1) p += lap.way * by;
            });
            isKeeping = true;
        }
    }
}

}  // namespace model::objects
