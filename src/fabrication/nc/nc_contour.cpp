/*
 * Turns an outline of a face into the points of a contour with marks, radii and bevel angles, and
 * writes such a contour as a text block. The maker first closes the outline, finds its bevels and
 * curves, turns the start to the beginning of an arc and keeps copes away from the flanges; only
 * then does it look for inner corners. After that it walks the points once, leaves out those
 * within arcs, and shapes each inner corner as the settings ask. Centres for corner holes go to
 * the caller's list.
 */
#include "fabrication/nc/nc_contour.h"

#include <algorithm>
#include <cmath>

#include "base/options/opt_options.h"
#include "fabrication/nc/nc_curves.h"
#include "fabrication/nc/nc_log.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;
using Points_t = std::vector<Vector_c>;

namespace {

bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }

// Where two endless lines cross, also beyond the points given. Parallel ones leave `at` untouched.
bool meet(const Vector_c& a, const Vector_c& way, const Vector_c& b, const Vector_c& other, Vector_c& at) {
    const double slope = Cross(way, other).z;
    if (std::abs(slope) < 1e-9) return false;
    at = a + way * (Cross(b - a, other).z / slope);
    return true;
}

class ContourMaker_c {
public:
    ContourMaker_c(const ncPart_t& part, const ncFace_t& face, const ncOutline_t& outline, const ncContourSettings_t& settings,
                   Points_t* holes)
        : part(part),
          face(face),
          isOuter(outline.isOuter),
          settings(settings),
          holes(holes),
          points(outline.points),
          turn(NcRunsCounterClockwise(face) ? 1 : -1) {
        // From here on points[n] repeats points[0], and edge i runs from point i to point i + 1.
        // At least one point must be there; NcMakeContour asks for three.
        points.push_back(points.front());
        n = int(points.size()) - 1;
        const std::vector<ncEdgeBevel_t> square(points.size());
        bevels = !part.isUnwrapped || NcHasWallAngles(part) ? NcEdgeBevels(part, face, points) : square;
        // The angle of a tube's wall changes all along its cut.
        curves = NcFindCurves(points, part.isUnwrapped ? square : bevels);
        // Points, bevels and curves share their indices and are turned together, so this comes
        // after all three are known and before the corners are.
        beginAtArc();
        if ((face.letter == 'v' || face.letter == 'h') && settings.flangeClearance > 0) addFlangeClearance();
        corners.resize(points.size());
        for (int i = 0; i < n; ++i) corners[i] = isInnerCorner(i);
        corners[n] = corners[0];
    }

    std::vector<ncContourPoint_t> Make() {
        for (int i = 0; i <= n; ++i) {
            // Of an arc only both ends are written; the first one carries its radius.
            if (curves[i] == NC_INSIDE_CURVE) continue;
            const double radius = radiusAt(i);
            const ncEdgeBevel_t bevel = i < n ? bevels[i] : ncEdgeBevel_t();
            addArcCorner(i, bevel);
            if (i < n)
                addPoint(i, radius, bevel);
            else
                close();
        }
        // This empties the maker, so it can be asked only once.
        return std::move(line);
    }

private:
    // Wraps at n, not at the size, to step over the repeated point: with n = 4, point 3 comes
    // before point 0.
    const Vector_c& before(int i) const { return points[(i + n - 1) % n]; }
    const Vector_c& after(int i) const { return points[(i + 1) % n]; }

    // The first point of an outline may lie on an arc, of which only the ends are told: then it begins where the arc does.
    void beginAtArc() {
        // With 8 points, of which 7 and 0 lie inside an arc and 6 is its end, start becomes 6. If
        // all points lie inside a curve, start ends at 0 and nothing is turned.
        int start = curves[0] == NC_INSIDE_CURVE ? n - 1 : 0;
        while (start > 0 && curves[start] == NC_INSIDE_CURVE) --start;
        const auto beginAt = [start](auto& closed) {
            closed.pop_back();
            std::ranges::rotate(closed, closed.begin() + start);
            closed.push_back(closed.front());
        };
        if (start) {
            beginAt(points);
            beginAt(bevels);
            beginAt(curves);
        }
    }

    // An angle of the material above 180 degrees: the tool has to leave something there.
    bool isInnerCorner(int i) const {
        if (part.isUnwrapped) return false;  // its cuts follow curves, whose corners are no notches
        const Vector_c a = before(i) - points[i], b = after(i) - points[i];
        // The cross product times `turn` is above 0 where the material fills more than half a
        // turn. Running counterclockwise with neighbours at (1,0) and (0,1) from the corner it is
        // 1. Flat kinks of 136.1 degrees or more are left alone.
        return curves[i] == NC_STRAIGHT && NcAngleAtCentre(before(i), after(i), points[i]) < 136.1 && Cross(a, b).z * turn > 0;
    }

    // Above 0 or below 0 only at the point where an arc begins, otherwise 0, which stands for a
    // straight edge.
    double radiusAt(int i) const {
        if (i == n || curves[i] != NC_CURVE_END || curves[i + 1] != NC_INSIDE_CURVE) return 0;
        int length = 0;
        while (length < n && curves[(i + 1 + length) % n] == NC_INSIDE_CURVE) ++length;
        // With i = 2 and points 3 to 7 inside, length is 5, the middle is 5 and the far end 8.
        const int middle = (i + 1 + length / 2) % n;
        // The whole arc tells its radius better than three neighbours do.
        Vector_c centre;
        const Vector_c &a = points[i], &m = points[middle], &b = points[(i + 1 + length) % n];
        if (!NcCircle(a, m, b, centre) && !NcCircle(before(middle), m, after(middle), centre)) return 0;
        double radius = NcRound(Distance(m, centre), 4);
        // The sign tells which way the arc bends. Before (0.7,-0.7), middle (1,0) and after
        // (0.7,0.7) give -0.42, so the radius stays positive. On faces other than v and u the sign
        // is turned for outer outlines, and an option for each kind of outline can turn it once
        // more.
        double bend = Cross(before(middle) - m, after(middle) - m).z;
        if (isOuter && !face.IsVOrU()) bend = -bend;
        if (bend > 0) radius = -radius;
        if (!face.IsVOrU() && isSet(isOuter ? "QZ_DSTV_CHANGE_AK_BLOCK_RADIUS_SIGN" : "QZ_DSTV_CHANGE_IK_BLOCK_RADIUS_SIGN"))
            radius = -radius;
        return radius;
    }

    void add(const Vector_c& p, char mark, double radius, const ncEdgeBevel_t& bevel) {
        ncContourPoint_t point{p.x, p.y, mark, radius};
        if (bevel.topAngle != 0) {
            // A bevel of the upper side that begins at depth 0 takes the first pair, one that
            // begins higher the second: 30 degrees from 12 gives angle2 30 and depth2 12. The
            // lower side's bevel is written to the first pair.
            const bool isSecond = bevel.topDepth >= 0.0001;
            (isSecond ? point.angle2 : point.angle1) = bevel.topAngle;
            (isSecond ? point.depth2 : point.depth1) = bevel.topDepth;
        }
        if (bevel.bottomAngle != 0) {
            point.angle1 = bevel.bottomAngle;
            point.depth1 = part.isUnwrapped ? 0 : bevel.bottomDepth;
        }
        line.push_back(point);
    }

    // After an arc that bulges inwards: the corner at which the edges beside it would meet.
    void addArcCorner(int i, const ncEdgeBevel_t& bevel) {
        if (i == 0 || i >= n || curves[i] != NC_CURVE_END || curves[i - 1] != NC_INSIDE_CURVE || !isOuter || part.code[0] == 'B') return;
        // The last point written is the arc's beginning, as those inside were skipped. So this has
        // to run before the arc's end is added.
        if (line.empty() || line.back().radius >= -0.0001) return;
        // Needs no wrapping, because beginAtArc has seen to it that the arc does not run across
        // the start.
        int start = i - 1;
        while (start > 0 && curves[start] == NC_INSIDE_CURVE) --start;
        const Vector_c &s = points[start], &e = points[i];
        Vector_c centre, corner;
        if (!NcCircle(s, points[(i + start) / 2], e, centre)) return;
        const Vector_c in = before(start) - s, out = after(i) - e, toS = s - centre, toE = e - centre;
        // The arc consists of chords, which lean half a step away from the tangent. With steps of
        // 10 degrees the limit is about 0.087, so an edge may be some 5 degrees off.
        const double step = NcAngleAtCentre(s, points[start + 1], centre) * M_PI / 180, limit = std::sin(step / 2 + 0.0001);
        // Near 0 the edge touches the arc as a tangent, mark 't'. Near 1 it points straight away
        // from the centre; if both do, their lines meet in the centre, mark 'w'.
        const double inwards = Dot(Normalised(in), Normalised(toS)), outwards = Dot(Normalised(out), Normalised(toE));
        char mark = 0;
        if (std::abs(inwards) < limit && std::abs(outwards) < limit && Cross(in, toS).z * turn < 0 && Cross(out, toE).z * turn > 0)
            mark = 't';
        else if (std::abs(inwards - 1) < 2e-6 && std::abs(outwards - 1) < 2e-6 && Cross(in, out).z * turn > 0)
            mark = 'w';
        // Tangents at the ends of a half circle are parallel and get no corner.
        if (mark && meet(before(start), s - before(start), e, after(i) - e, corner)) add(corner, mark, line.back().radius, bevel);
    }

    // How far a corner may reach along its edges. An edge shared with another inner corner counts
    // half, so that the two do not overlap: with 30 to a plain point and 40 to an inner corner the
    // most is 20.
    double safeRadius(int i, double wanted) const {
        const int next = (i + 1) % n, previous = (i + n - 1) % n;
        const double most = std::min(Distance(points[next], points[i]) / (corners[next] ? 2 : 1),
                                     Distance(points[previous], points[i]) / (corners[previous] ? 2 : 1));
        if (wanted <= most) return wanted;
        NcLog(" Safe radius: %.2f used to point: x coord: %.2f  y coord: %.2f \n", most, points[i].x, points[i].y);
        return most;
    }

    bool isBetweenBeamCorners(int i) const {  // beside an end of the part, but within its height
        const double width = face.letter == 'v' || face.letter == 'h' ? part.Width() : part.box.max.z - part.box.min.z;
        const auto within = [&](const Vector_c& p) { return p.y > 0.01 && p.y < width - 0.01; };
        const auto atEnd = [&](const Vector_c& p) { return std::abs(p.x) < 0.01 || std::abs(p.x - part.Length()) < 0.01; };
        // At a width of 300, a corner at (50,100) between (0,100) and (50,200) belongs to a slot
        // in the end and counts. One at (50,250) between (0,250) and (50,300) belongs to a cope
        // and does not.
        return within(before(i)) && within(after(i)) && (atEnd(before(i)) || atEnd(after(i)));
    }

    void addPoint(int i, double radius, const ncEdgeBevel_t& bevel) {
        const Vector_c& p = points[i];
        if (!corners[i]) return add(p, ' ', radius, bevel);
        // The settings' kind is meant for outer outlines; -1 keeps it away from holes.
        int kind = isOuter ? settings.cornerKind : -1;
        if (isSet("QZ_DSTV_CREATE_NOTCH_ONLY_ON_BEAM_CORNERS") && isBetweenBeamCorners(i)) kind = NC_CORNER_SHARP;
        const double size = settings.cornerSize;
        const Vector_c toBefore = Normalised(before(i) - p), toAfter = Normalised(after(i) - p);
        if (kind == NC_CORNER_NOTCH && size > 0.01) {
            // For a corner at (50,250), edges towards (0,250) and (50,300) and size 10 this writes
            // (40,250), the corner, (50,240) and (50,260). All but the corner lie on a circle of
            // 10 around it.
            const double reach = safeRadius(i, size);
            add(p + toBefore * reach, ' ', -reach, bevel);
            add(p, 'w', -reach, bevel);
            add(p - toAfter * reach, ' ', -reach, bevel);
            add(p + toAfter * reach, ' ', radius, bevel);
        } else if (kind == NC_CORNER_RADIUS && size > 0.01) {
            // The edges beside the corner limit how far the tangent points may lie from it.
            const double half = std::acos(std::clamp(Dot(toBefore, toAfter), -1.0, 1.0)) / 2;
            // If the edges are too short, the radius shrinks with the reach and the arc still
            // touches both edges. At 120 degrees a radius of 10 needs 5.77; with only 4 to spare
            // it becomes 6.93.
            const double reach = safeRadius(i, size / std::tan(half)), rounding = reach * std::tan(half);
            add(p + toBefore * reach, ' ', -rounding, bevel);
            add(p, 't', -rounding, bevel);
            add(p + toAfter * reach, ' ', radius, bevel);
        } else if (kind >= NC_CORNER_SHARP && holes) {
            // The mark 'w' is used only where neither the point before nor this edge has a bevel
            // to speak of.
            const bool isPlain = !line.empty() && std::abs(line.back().angle1) < 1 && std::abs(line.back().angle2) < 1 &&
                                 std::abs(bevel.topAngle) <= 1 && std::abs(bevel.bottomAngle) <= 1;
            if (isPlain && !isSet("QZ_DSTV_USE_ONE_VERTEX_SHARP_INNER_CORNER")) add(p, ' ', radius, bevel);
            add(p, isPlain ? 'w' : ' ', radius, bevel);
            if (kind == NC_CORNER_HOLE) holes->push_back(p);
            // At a right angle this is `size` away from both edges, on the side without material:
            // (40,260) for a corner at (50,250) with edges to the left and upwards.
            if (kind == NC_CORNER_HOLE_INSIDE) holes->push_back(p + (toBefore + toAfter) * size);
        } else {
            add(p, ' ', radius, bevel);
        }
    }

    void close() {
        if (line.empty()) return;
        // Repeats the first point written, not points[n]: the first corner may have been replaced
        // by points beside it.
        line.push_back({line.front().x, line.front().y});
    }

    // Copes keep this distance from the flanges. Corners are rounded afterwards, so that their tools fit where the edges end up.
    void addFlangeClearance() {
        const char code = part.code[0];
        if (part.code != "I" && part.code != "U" && part.code != "C" && part.code != "L") return;
        const double flange = part.profile.flangeThickness, height = part.profile.height;
        // Height 300, flange 10 and clearance 15 give 25 and 275: heights from 10 to below 25 go
        // to 25, those above 275 up to 290 go to 275. What lies within the flange itself stays.
        const double low = settings.flangeClearance + flange, high = height - low;
        const auto any = [&](auto test) { return std::ranges::any_of(points, test); };
        const bool hasLower = code != 'C' || any([&](const auto& p) { return p.y > low; });
        const bool hasUpper = code == 'I' || code == 'U' || (code == 'C' && any([&](const auto& p) { return p.y < high; }));
        if (hasLower) lift(low, [&](double y) { return y > flange - 0.0001 && y < low; });
        if (hasUpper) lift(high, [&](double y) { return y > high && y < height - flange + 0.0001; });
        // lift moves only the first n points, so the outline has to be closed again.
        points[n] = points[0];
    }

    template <class Zone_t>
    void lift(double to, Zone_t isInZone) {
        // The tests need the heights as they were, while points are being moved.
        const Points_t old = points;
        const auto isIn = [&](int i) { return isInZone(old[i % n].y); };
        // Starting outside the zone keeps a run of points in it from being split at the end of the
        // loop, and makes the search for its last point end.
        int start = 0;
        while (start < n && isIn(start)) ++start;
        if (start == n) return;  // it lies in the flange's zone as a whole
        for (int i = start; i < start + n; ++i) {
            if (!isIn(i)) continue;
            int first = i, last = i;
            while (isIn(last + 1)) ++last;
            i = last;
            if (isOuter) {  // up to an edge that has the web behind it
                const auto hasWeb = [&](int edge) {
                    return (to - old[edge % n].y) * (old[(edge + 1) % n].x - old[edge % n].x) * turn > 0.01;
                };
                const double next = old[(last + 1) % n].y, in = old[first % n].y;
                // A run that goes on into the web gives up points at its beginning, one that goes
                // back to the flange at its end, until an edge with web behind it is reached. If
                // there is none, nothing moves.
                if ((next - to) * (in - to) <= 0)
                    while (first <= last && !hasWeb(first)) ++first;
                else
                    while (last >= first && !hasWeb(last - 1)) --last;
            }
            for (int k = first; k <= last; ++k) {
                // The curves were found before points moved; shifting a single point of an arc
                // would spoil its circle.
                if (curves[k % n] != NC_STRAIGHT) {
                    NcLogFault("a rounded cope lies within the flange clearance and stays as it is");
                    break;
                }
                NcLog(" Flange clearance added to point: y coord %.2f => %.2f \n", old[k % n].y, to);
                points[k % n].y = to;
            }
        }
    }

    const ncPart_t& part;
    const ncFace_t& face;
    const bool isOuter;
    const ncContourSettings_t& settings;
    // May be null: then corners that would be sharp or get a hole are written as one plain point.
    Points_t* holes;
    Points_t points;  // closed
    // 1 or -1; multiplied by it, a cross product has the same sign for the same side of the
    // material on each face.
    const double turn;
    int n = 0;
    std::vector<ncEdgeBevel_t> bevels;
    std::vector<int> curves;
    std::vector<char> corners;
    std::vector<ncContourPoint_t> line;
};

}  // namespace

std::vector<ncContourPoint_t> NcMakeContour(const ncPart_t& part, const ncFace_t& face, const ncOutline_t& outline,
                                            const ncContourSettings_t& settings, Points_t* cornerHoles) {
    return outline.points.size() < 3 ? std::vector<ncContourPoint_t>() : ContourMaker_c(part, face, outline, settings, cornerHoles).Make();
}

std::string NcContourBlock(const std::vector<ncContourPoint_t>& line, const ncFace_t& face, bool isOuter, bool roundsY) {
    std::string text;
    // Keeps tiny negative values such as -0.004 from being printed as -0.00.
    const auto plain = [](double value) { return value > -0.01 && value < 0.001 ? 0.0 : value; };
    for (const ncContourPoint_t& point : line) {
        // The heading, the face and the reference go with the first point only, so a contour
        // without points gives an empty text.
        const bool isFirst = text.empty();
        if (isFirst) text = isOuter ? "AK\n" : "IK\n";
        const double y = plain(point.y);
        text += tools::FormatText("  %c  %9.2f%c %9.2f%c %9.2f  %9.2f  %9.2f  %9.2f  %9.2f\n", isFirst ? face.letter : ' ', plain(point.x),
                                  isFirst ? face.reference : ' ', roundsY ? NcRound(y, 0) : y, point.mark, plain(point.radius),
                                  plain(point.angle1), plain(point.depth1), plain(point.angle2), plain(point.depth2));
    }
    return text;
}
