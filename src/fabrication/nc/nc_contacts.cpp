/*
 * Finds the lines along which another part lies against the faces of a part, and the parts joined
 * to it by welds. The other part's solid is brought into this part's system; its edges close to a
 * face are flattened onto that face, clipped to the face's outlines, chained into lines and
 * dropped if they merely follow the outline. A web without a face of its own behind is read from
 * its front face, and the functions that turn a letter back into a face or a point follow the same
 * rule.
 */
#include "fabrication/nc/nc_contacts.h"

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "geometry/segments.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace {

constexpr double reach = 2.5;    // edges that lie closer to a face touch it
constexpr double onEdge = 0.01;  // as close counts as on the outline
using Line_t = std::vector<Vector_c>;

bool isOnEdge(const Vector_c& p, const std::vector<ncOutline_t>& outlines) {
    for (const ncOutline_t& outline : outlines)
        for (size_t i = 0; i < outline.points.size(); ++i)
            if (geometry::DistanceToSegment(p, outline.points[i], outline.points[(i + 1) % outline.points.size()]) <= onEdge) return true;
    return false;
}

// Counts the crossings of a ray towards greater x over all outlines together. A point within a
// hole crosses the hole and the outer outline once each, which makes it outside again.
bool isInside(const Vector_c& p, const std::vector<ncOutline_t>& outlines) {  // or on an edge
    if (isOnEdge(p, outlines)) return true;
    bool isIn = false;
    for (const ncOutline_t& outline : outlines)
        for (size_t i = 0; i < outline.points.size(); ++i) {
            const Vector_c &a = outline.points[i], &b = outline.points[(i + 1) % outline.points.size()];
            // Comparing with > on both ends counts a corner at the height of p once, and leaves
            // out level edges, which would divide by zero.
            if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x)) isIn = !isIn;
        }
    return isIn;
}

void addPieces(const Vector_c& a, const Vector_c& b, const std::vector<ncOutline_t>& outlines,
               std::vector<std::pair<Vector_c, Vector_c>>& out) {
    const Vector_c way = b - a;
    // An edge that stands upright on the face has shrunk to a point here.
    if (Dot(way, way) <= 0.0001) return;
    std::vector<double> cuts{0, 1};
    for (const ncOutline_t& outline : outlines)
        for (size_t i = 0; i < outline.points.size(); ++i) {
            const Vector_c &p = outline.points[i], side = outline.points[(i + 1) % outline.points.size()] - p;
            const double slope = Cross(way, side).z;
            // An edge along the outline gets no cut from the side it runs on; the sides next to
            // that one cut it.
            if (std::abs(slope) < 1e-9) continue;
            // t is the place on the edge, s that on the outline's side. From (0,0) to (10,0)
            // against a side from (4,-5) to (4,5): slope 100, t = 40 / 100 = 0.4, s = 50 / 100 =
            // 0.5.
            const double t = Cross(p - a, side).z / slope, s = Cross(p - a, way).z / slope;
            if (t > 0 && t < 1 && s > -1e-6 && s < 1 + 1e-6) cuts.push_back(t);
        }
    std::ranges::sort(cuts);
    // A crossing at a corner of the outline may be found twice; the piece of no length between the
    // two falls away here. No outline crosses a piece between its cuts, so its middle speaks for
    // all of it.
    for (size_t i = 0; i + 1 < cuts.size(); ++i)
        if (Distance(a, a + way * (cuts[i + 1] - cuts[i])) > onEdge && isInside(a + way * ((cuts[i] + cuts[i + 1]) / 2), outlines))
            out.emplace_back(a + way * cuts[i], a + way * cuts[i + 1]);
}

// Joins pieces at either end and in either direction. After each join the search starts anew,
// since a piece passed over before may fit the new end. A line that closes stops growing and has
// its first point again at its end.
std::vector<Line_t> chained(std::vector<std::pair<Vector_c, Vector_c>> pieces) {
    std::vector<Line_t> lines;
    const auto isAt = [](const Vector_c& a, const Vector_c& b) { return Distance(a, b) <= onEdge; };
    while (!pieces.empty()) {
        Line_t line{pieces.front().first, pieces.front().second};
        pieces.erase(pieces.begin());
        for (bool grows = true; grows && !isAt(line.front(), line.back());) {
            grows = false;
            for (size_t i = 0; i < pieces.size() && !grows; ++i) {
                const auto [a, b] = pieces[i];
                grows = true;
                if (isAt(b, line.back()))
                    line.push_back(a);
                else if (isAt(a, line.back()))
                    line.push_back(b);
                else if (isAt(b, line.front()))
                    line.insert(line.begin(), a);
                else if (isAt(a, line.front()))
                    line.insert(line.begin(), b);
                else
                    grows = false;
                if (grows) pieces.erase(pieces.begin() + ptrdiff_t(i));
            }
        }
        lines.push_back(std::move(line));
    }
    return lines;
}

// So does the foot of a part that stands on the next face, flush with this one.
bool runsAlongEdges(const Line_t& line, const std::vector<ncOutline_t>& outlines) {
    if (Distance(line.front(), line.back()) <= onEdge) return false;  // the other part is as large as the face
    for (size_t i = 0; i + 1 < line.size(); ++i)
        if (!isOnEdge((line[i] + line[i + 1]) / 2, outlines)) return false;
    return true;
}

}  // namespace

std::vector<ncContact_t> NcContacts(const ncPart_t& part, int other) {
    std::vector<ncContact_t> contacts;
    if (part.isUnfolded || part.isUnwrapped) return contacts;  // it does not lie flat where the other part touches it
    const ncBeside_c beside(part);
    const solids::Solid_t solid = solids::Transform(solids::GetQueryInterface()->sol_create(other, -1), part.system.toLocal);
    if (!solid) return contacts;
    const bool hasBack = NcFace(part, 'h').has_value();
    for (const char letter : {'v', 'o', 'u', 'h'}) {
        // A web is worked on from the front, but parts touch it from behind, too.
        const std::optional<ncFace_t> face = NcFace(part, letter == 'h' && !hasBack ? 'v' : letter);
        if (!face) continue;
        const double level = letter == 'h' && !hasBack ? face->Inside() : face->Surface();
        // Where the far side of the web lies, if both sides are read from one face. With the
        // surface at 0 and the inside at -4, an edge at -2.2 is within reach of both; it is 1.8
        // from the inside, so 'v' skips it and 'h' takes it. The 1e9 switches the test off.
        const double otherSide = hasBack || letter == 'o' || letter == 'u' ? 1e9 : face->Surface() + face->Inside() - level;
        std::vector<std::pair<Vector_c, Vector_c>> pieces;
        std::vector<ncOutline_t> outlines;
        for (const solids::Edge_s& edge : solid->edges) {
            Vector_c a = face->ToFace(solid->vertices[size_t(edge.a)]), b = face->ToFace(solid->vertices[size_t(edge.b)]);
            if (std::abs(a.z - level) > reach || std::abs(b.z - level) > reach) continue;
            if (std::abs(a.z - otherSide) < std::abs(a.z - level)) continue;  // of a thin web
            if (outlines.empty()) outlines = NcOutlines(part, *face);
            // Without this, ends at slightly different heights would not chain, nor count as on
            // the outline.
            a.z = b.z = 0;
            addPieces(a, b, outlines, pieces);
        }
        for (Line_t& line : chained(std::move(pieces)))
            if (!runsAlongEdges(line, outlines)) contacts.push_back({letter, face->reference, std::move(line)});
    }
    return contacts;
}

std::optional<ncFace_t> NcContactFace(const ncPart_t& part, char letter) {
    const std::optional<ncFace_t> face = NcFace(part, letter);
    return face || letter != 'h' ? face : NcFace(part, 'v');
}

// The way back from a contact's x and y; the z of `at` is not used. Without such a face it gives
// the lowest corner of the part's box.
Vector_c NcPointOnPart(const ncPart_t& part, char letter, const Vector_c& at) {
    std::optional<ncFace_t> face = NcFace(part, letter);
    const bool isBehindWeb = !face && letter == 'h';
    if (isBehindWeb) face = NcFace(part, 'v');
    if (!face) return part.box.min;
    return face->origin + Vector_c{at.x, 0, 0} + face->y * at.y + face->out * (isBehindWeb ? face->Inside() : face->Surface());
}

std::vector<ncWeldedPart_t> NcWeldedParts(int part) {
    std::vector<ncWeldedPart_t> found{{part, true}};
    // The first round leaves the part only over welds whose main part it is, but goes on from
    // there over any weld. The second takes all welds, so what it adds is not carried. The list
    // grows while it is walked, hence the index.
    for (const bool isLed : {true, false})
        for (size_t i = 0; i < found.size(); ++i)
            for (const int id : models().GetWelds(found[i].part)) {
                const db_weld_s* weld = model::store::Db().Get<db_weld_s>(id);
                if (!weld || (i == 0 && isLed && weld->main != part)) continue;
                for (const int next : {weld->main, weld->secondary})
                    if (next && std::ranges::find(found, next, &ncWeldedPart_t::part) == found.end()) found.push_back({next, isLed});
            }
    // The part itself stood first so that no chain could add it again.
    found.erase(found.begin());
    return found;
}
