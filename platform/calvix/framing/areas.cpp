/*
 * Turns corners handed over by the callers into one area of the frame and collects what is cut
 * from it. The corners are placed, then shifted by the part's offsets for corners and edges. Only
 * after that are the cutters read, since holeOf measures against the finished corners and
 * thickness.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

// Slabs, plates and walls as areas, with their openings.

using geometry::Dot;

namespace analysis::framing {

namespace {

// What a bar cuts that stands in the area: its profile, as deep as it goes into it
Opening_s holeOf(const db_part_s& cutter, const Area_s& area) {
    Opening_s hole;
    const std::vector<Vector_c> axis = state().model->GetCenterLine(cutter.id);
    const Vector_c normal = geometry::NormalOf(area.corners);
    Vector_c p[3];
    catalogs::Outlines_t outlines;
    // Only a straight cutter within about 8 degrees of the area's normal counts (0.99 is the
    // cosine). Otherwise the hole goes back with depth 0, and AddArea drops it.
    if (!state().profiles || axis.size() != 2 || std::abs(Dot(geometry::Normalised(axis[1] - axis[0]), normal)) < 0.99 ||
        !state().model->GetCoordinateSystem(cutter.id, p) ||
        !state().profiles->GetProfileManager()->GetCrossSections(cutter.profile, 0, -1, 1000, outlines) || outlines.empty())
        return hole;
    // Heights are measured along the normal from the first corner, so the area lies between plus
    // and minus half its thickness. A cutter from -300 to 50 in a thickness of 200 goes min(50,
    // 100) - max(-300, -100) = 150 deep; one that lies wholly beyond it gets a negative depth.
    const auto [from, to] = std::minmax({Dot(axis[0] - area.corners[0], normal), Dot(axis[1] - area.corners[0], normal)});
    hole.depth = std::min(to, area.thickness / 2) - std::max(from, -area.thickness / 2);
    const catalogs::SectionValues_s section = catalogs::ComputeSectionValues(outlines);
    const Vector_c z = geometry::Normalised(p[2] - p[0]), y = geometry::Cross(z, geometry::Normalised(axis[1] - axis[0]));
    for (const catalogs::OutlinePoint_s& at : outlines.front())
        hole.corners.push_back(axis[0] + y * (at.y - section.centreY) + z * (at.z - section.centreZ));
    return hole;
}

}  // namespace

void Builder_c::AddArea(const db_analysis_part_s& part, const std::vector<Vector_c>& corners, double thickness) {
    Area_s area;
    // The counter tells several areas of one part apart: two own areas take 0 and 1, a plate after
    // them 2.
    area.id = ids.Of(part.id, Kind_e::AREA, areasOf[part.id]++);
    area.analysisPart = part.id;
    area.part = part.part;
    area.corners = corners;
    area.thickness = thickness;
    for (Vector_c& corner : area.corners) placePoint(part, corner);
    // The index wraps, so that the last edge ends at the first corner: of four corners, edge 3
    // moves 3 and 0.
    const auto move = [&](int corner, const Vector_c& by) {
        if (corner >= 0 && !corners.empty()) area.corners[static_cast<size_t>(corner) % corners.size()] += by;
    };
    for (const db_analysis_offset_s& node : part.areaNodes) move(node.i, ownOffset(node.type, node.a));
    for (const db_analysis_offset_s& edge : part.areaEdges)
        if (edge.i == 0) {
            move(edge.j, ownOffset(edge.type, edge.a));
            move(edge.j + 1, ownOffset(edge.type, edge.b));
        }
    for (const int id : part.part ? db().Referrers(part.part, DB_ANTIMATERIAL) : Ids_t()) {
        const auto* cutter = db().Get<db_part_s>(id);
        if (!cutter || cutter->part != part.part) continue;
        if (cutter->contour.size() < 3) {
            if (Opening_s hole = holeOf(*cutter, area); hole.depth > 0) area.openings.push_back(std::move(hole));
            continue;
        }
        Opening_s& opening = area.openings.emplace_back(Opening_s{{}, model::GetProfileSize(cutter->profile).Thickness()});
        for (const db_corner_s& corner : cutter->contour) opening.corners.push_back(corner.p);
    }
    frame.areas.push_back(std::move(area));
}

}  // namespace analysis::framing
