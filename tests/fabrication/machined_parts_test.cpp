// Random members go to the workshop. What it makes of their files is held against their solids.

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "support/nc_reader.h"
#include "support/system.h"
#include "voluma/query_interface.h"

namespace drive = fenestra::drive;
using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

// Random bars and plates are built, cut, drilled and sometimes mirrored, then written as NC files
// and read back, to hold the steel the files describe against the solids of the model. Bar and
// Plate work in the member's own system and note their steps in its text; Check runs the dialog,
// finds the file of each member and leaves the judgement to Compare and CheckWeight. The generator
// shared by all has a fixed seed, so a run repeats itself, but one draw more or less changes
// whatever is drawn after it. Numbering has to come first, because the file names follow from it.
std::mt19937 dice(1);
double between(double a, double b) { return std::uniform_real_distribution(a, b)(dice); }
// From 0 to n - 1, so n must be at least 1.
int oneOf(int n) { return std::uniform_int_distribution(0, n - 1)(dice); }
bool chance(double part) { return between(0, 1) < part; }

// A solid that tells by itself what lies in it
class Body_c {
public:
    // The loop reads the member and not the argument, which is empty after the move. Outer
    // outlines and holes of a face go into one list of edges; counting crossings later tells them
    // apart without a mark.
    explicit Body_c(solids::Solid_t built) : solid(std::move(built)) {
        for (const solids::Face_s& face : solid->faces) {
            Flat_s& one = faces.emplace_back(Flat_s{.normal = face.normal, .distance = face.distance, .isCurved = face.surface != 0});
            const Vector_c n{std::abs(face.normal.x), std::abs(face.normal.y), std::abs(face.normal.z)};
            // The face is looked at along the axis nearest to its normal: (0, 0, 1) leaves x and
            // y, (1, 0, 0) leaves y and z, (0, 1, 0) leaves x and z. Dropping that axis keeps the
            // outline from shrinking to a line.
            one.a = n.x > n.y && n.x > n.z ? &Vector_c::y : &Vector_c::x;
            one.b = n.z > n.x && n.z > n.y ? &Vector_c::y : &Vector_c::z;
            for (int i = 0; i < face.loopCount; ++i) {
                const std::vector<int>& loop = solid->loops[size_t(face.firstLoop + i)].vertices;
                for (size_t k = 0; k < loop.size(); ++k) {
                    // The remainder leads from the last vertex back to the first and so closes the
                    // loop.
                    const Vector_c &from = solid->vertices[size_t(loop[k])], &to = solid->vertices[size_t(loop[(k + 1) % loop.size()])];
                    one.edges.emplace_back(from, to);
                    one.low = std::min(one.low, from.*one.b);
                    one.high = std::max(one.high, from.*one.b);
                }
            }
        }
    }
    // Sends a ray from the point and turns the answer at each face it crosses: an odd number of
    // crossings means inside. The direction is askew to the axes so that the ray does not run
    // within the many faces square to them, or along their edges.
    bool Has(const Vector_c& p) const {
        static const Vector_c way = Normalised({0.36127, 0.48213, 0.79841});
        bool result = false;
        for (const Flat_s& face : faces) {
            // From Dot(normal, p + way * along) = distance. A ray parallel to the face makes this
            // infinite or not a number, which the test of the slope keeps out of the count.
            const double slope = Dot(face.normal, way), along = (face.distance - Dot(face.normal, p)) / slope;
            if (slope != 0 && along > 0 && face.Has(p + way * along)) result = !result;
        }
        return result;
    }
    // Adds up a pyramid from the origin to each face: a third of area times distance, the area
    // being half the sum of the cross products, hence the 6. A unit cube at the origin has three
    // faces at distance 1, each giving 2 * 1 / 6, and three at distance 0, together 1. Holes count
    // as negative only if their loops turn the other way from the outline.
    double Volume() const {
        double volume = 0;
        for (const Flat_s& face : faces)
            for (const auto& [a, b] : face.edges) volume += Dot(Cross(a, b), face.normal) * face.distance / 6;
        return volume;
    }
    // A place on each face, with the way out
    template <class Visit_t>
    void EachFace(const Visit_t& visit) const {
        // Starting at 20 attempts skips the face: nine in ten of the curved ones, whose many
        // facets would otherwise take most of the time. The others get up to three places in at
        // most 20 attempts.
        for (const Flat_s& face : faces)
            for (int attempt = face.isCurved && !chance(0.1) ? 20 : 0, found = 0; attempt < 20 && found < 3; ++attempt) {
                const auto corner = [&] { return face.edges[size_t(oneOf(int(face.edges.size())))].first; };
                // With v below 1 - u the place stays within the triangle of the three corners.
                // That triangle may still reach over a notch or a hole, so the place is tested
                // against the face before it is visited.
                const double u = between(0, 1), v = between(0, 1 - u);
                const Vector_c a = corner(), p = a + (corner() - a) * u + (corner() - a) * v;
                if (!face.Has(p)) continue;
                ++found;
                visit(p, face.normal);
            }
    }
    const solids::Solid_t solid;

private:
    struct Flat_s {
        Vector_c normal;
        double distance;
        bool isCurved;
        std::vector<std::pair<Vector_c, Vector_c>> edges = {};
        // Members of Vector_c, not values: p.*a and p.*b are the two coordinates of p in which the
        // face is looked at.
        double Vector_c::*a = nullptr;
        double Vector_c::*b = nullptr;
        // Starts the wrong way round so that the first vertex sets both ends.
        double low = 1e9, high = -1e9;  // along b
        bool Has(const Vector_c& p) const {
            bool result = false;
            // A cheap way out before the edges are walked.
            if (p.*b < low || p.*b > high) return false;
            // Counts the edges that lie beyond the point along a. An edge holds one of its ends
            // and not the other, so a vertex shared by two edges is not counted twice, and an edge
            // of constant b is passed over before it could divide by zero.
            for (const auto& [from, to] : edges)
                if ((from.*b > p.*b) != (to.*b > p.*b) && p.*a < from.*a + (to.*a - from.*a) * (p.*b - from.*b) / (to.*b - from.*b))
                    result = !result;
            return result;
        }
    };
    std::vector<Flat_s> faces;
};

struct Lay_s {  // of the machined part in the model
    Vector_c x, y, z, corner;
    // The corner is measured along the turned axes, not in the model. With x = (0, 1, 0), y = (-1,
    // 0, 0), z = (0, 0, 1) and corner (10, 0, 0), the point (3, 12, 5) becomes (12, -3, 5) and
    // then (2, -3, 5).
    Vector_c ToPart(const Vector_c& p) const { return Vector_c{Dot(p, x), Dot(p, y), Dot(p, z)} - corner; }
    // Undoes ToPart, which works only while the three axes are of unit length and square to each
    // other.
    Vector_c ToModel(const Vector_c& p) const {
        const Vector_c q = p + corner;
        return x * q.x + y * q.y + z * q.z;
    }
};

struct Member_s {
    int id = 0;
    // The recipe of the member, added to by each step, so that a failure can tell how it was made.
    std::string what;
    geoTransformation_t system;  // x along it, y and z along its section
};

class MachinedParts : public testing::Test {
protected:
    MachinedParts() { system.NewModel(); }

    // The mode holds only while the solid is made. ModeBody serves below as the member before its
    // cuts, ModeUsual as what is left of it. Both come back in the member's own system, whatever
    // its place in the model.
    static solids::Solid_t SolidOf(const Member_s& member, unsigned mode) {
        const solids::SolidMode scope(mode);
        return solids::Transform(solids::GetQueryInterface()->sol_create(member.id, -1), member.system.toLocal);
    }

    // The side that out points to is taken away. Like Open and Drill, it gives its points in the
    // member's system and relies on the caller to have that system in force.
    void Cut(Member_s& member, const Vector_c& at, const Vector_c& out) {
        // The helper axis changes once n comes near z, as the cross product would otherwise shrink
        // towards zero. Since v is n x u, the three points turn about n itself.
        const Vector_c n = Normalised(out), u = Normalised(Cross(n, std::abs(n.z) < 0.8 ? Vector_c{0, 0, 1} : Vector_c{0, 1, 0})),
                       v = Cross(n, u);
        const Vector_c p[3] = {at, at + u * 100, at + v * 100};
        models().CreateLineCut(member.id, p);
        member.what += tools::FormatText(" cut %.0f,%.0f,%.0f/%.2f,%.2f,%.2f", at.x, at.y, at.z, n.x, n.y, n.z);
    }
    // A prism through the whole member, along z or y
    void Open(Member_s& member, double fromX, double toX, double low, double high, bool isAlongY) {
        db_part_s cutter;
        cutter.profile = "PL10";
        cutter.material = "S235JR";
        // The outline lies across the way of the prism: a side of 50 at x = 10 is (10, 0, 50) for
        // one along y and (10, 50, 0) for one along z.
        const auto at = [&](double x, double side) { return isAlongY ? Vector_c{x, 0, side} : Vector_c{x, side, 0}; };
        models().CreatePolygonCut(cutter, member.id, {at(fromX, low), at(toX, low), at(toX, high), at(fromX, high)}, 1, 2000);
        member.what += tools::FormatText(" open %.0f-%.0f x %.0f-%.0f %c", fromX, toX, low, high, isAlongY ? 'y' : 'z');
    }
    void Drill(Member_s& member, const Vector_c& at, bool isAlongY, double cutLength) {
        db_bolt_s bolt;
        bolt.standard = "7990";
        // 12, 16 or 20, with a hole one or two millimetres wider and a second bolt 40, 60 or 80
        // further along x.
        bolt.size = 12 + 4 * oneOf(3);
        bolt.hole = bolt.size + 1 + oneOf(2);
        bolt.cutLength = bolt.perfLength = cutLength;
        bolt.place.rotation = isAlongY;
        bolt.positions = {{0, 0, 0}, {40.0 + 20 * oneOf(3), 0, 0}};
        if (chance(0.3)) {
            bolt.slots = 1;
            bolt.slotX = 10.0 * oneOf(3);
            // A slot runs one way only, and one without length in x gets 15 in y, so that no slot
            // is a plain round hole.
            bolt.slotY = bolt.slotX > 0 ? 0 : 15;
        }
        models().CreateBolts(bolt, {member.id}, at, at + Vector_c{100, 0, 0});
        member.what +=
            tools::FormatText(" drill %.0f,%.0f,%.0f %c %.0f/%.0f", at.x, at.y, at.z, isAlongY ? 'y' : 'z', bolt.hole, cutLength);
    }

    Member_s Place() {
        Member_s member;
        const Vector_c x = Normalised({between(-1, 1), between(-1, 1), between(-1, 1)});
        // The cross product makes y square to x, whatever the second random direction is.
        const Vector_c y = Normalised(Cross(x, {between(-1, 1), between(-1, 1), between(-1, 1)}));
        member.system = geometry::CoordinateSystem({between(-1e4, 1e4), between(-1e4, 1e4), between(-1e4, 1e4)}, x, y);
        return member;
    }

    Member_s Bar(const std::string& profile) {
        Member_s member = Place();
        const geometry::SystemScope scope(member.system);
        db_part_s part;
        part.name = "BAR";
        part.profile = profile;
        part.material = "S235JR";
        // Bars and plates share one series, from which Check puts the file names together.
        part.partNumber = {"P", 1};
        part.place.rotation = oneOf(4);
        part.place.plane = oneOf(3);
        part.place.depth = oneOf(3);
        // Whole steps of 10 from 600 to 2500. Even the shortest has room for the opening at 250 to
        // 330 and for holes up to 350 + 80.
        const double length = 10 * std::round(between(60, 250));
        member.id = models().CreateBeam(part, {0, 0, 0}, {length, 0, 0});
        member.what = profile + tools::FormatText(" %.0f turned %d", length, part.place.rotation);
        // The cuts are placed by the real extent, since rotation, plane and depth move the section
        // about the x axis.
        const geometry::Extrema_c box = SolidOf(member, solids::ModeBody)->box;
        const Vector_c size = box.max - box.min, middle = (box.min + box.max) / 2;
        for (const int end : {0, 1}) {
            const double x = end ? box.max.x : box.min.x, in = end ? -1 : 1;
            const bool isAlongY = chance(0.5), isHigh = chance(0.5);
            double Vector_c::*const side = isAlongY ? &Vector_c::z : &Vector_c::y;
            // The band to be taken off one side. For a side from -150 to 150 and a depth of 90 it
            // begins at 60 when high and at -150 when low.
            const double deep = between(0.1, 0.8) * size.*side, from = isHigh ? box.max.*side - deep : box.min.*side;
            // The numbers 6 and 7 leave the end plain, and the notch has two cases, so each of
            // these comes up in a quarter of the ends.
            switch (oneOf(8)) {
                case 0:
                    // A mitre in one plane, up to 45 degrees either way; the next case slants in
                    // both.
                    Cut(member, {x + in * 100, middle.y, middle.z}, {-in, isAlongY ? 0 : between(-1, 1), isAlongY ? between(-1, 1) : 0});
                    break;
                case 1: Cut(member, {x + in * 120, middle.y, middle.z}, {-in, between(-0.6, 0.6), between(-0.6, 0.6)}); break;
                case 2: {  // a corner
                    Vector_c at{x, middle.y, middle.z}, out{-in * deep, 0, 0};
                    at.*side = isHigh ? box.max.*side - deep : box.min.*side + deep;
                    // The factor is the length of the cut along the member against its depth. With
                    // a depth of 50 and a factor of 2, the plane goes through the end 50 below the
                    // edge and meets the edge 100 from the end.
                    out.*side = (isHigh ? 1 : -1) * between(0.3, 2) * deep;
                    Cut(member, at, out);
                    break;
                }
                case 3:
                case 4:
                    // Reaches 20 beyond the end and the outer side, so that no face of the cutter
                    // falls together with one of the member.
                    Open(member, x - in * 20, x + in * between(40, 150), from - (isHigh ? 0 : 20), from + deep + (isHigh ? 20 : 0),
                         isAlongY);
                    break;
                case 5:
                    // An eighth to one side and a sixth to the other: off the middle, so a member
                    // laid the wrong way round does not fit by chance.
                    Open(member, x - in * 20, x + in * between(40, 150), middle.*side - size.*side / 8, middle.*side + size.*side / 6,
                         isAlongY);
                    break;
                default: break;
            }
        }
        if (chance(0.1)) {  // along its whole length
            const bool isAlongY = chance(0.5);
            const double side = (chance(0.5) ? 1 : -1) * between(0.1, 0.4);
            // The direction has the sign of the shift, so the outer strip goes and the middle
            // stays. A shift of 0.1 takes 40 percent of the size, one of 0.4 takes 10.
            Cut(member, middle + Vector_c{0, size.y * side, size.z * side}, {0, isAlongY ? side : 0, isAlongY ? 0 : side});
        }
        if (chance(0.2)) Open(member, 250, 330, middle.y - size.y / 6, middle.y + size.y / 8, false);
        if (chance(0.7)) {
            // Flats through their thickness, flanges beside their web
            const bool isFlat = std::min(size.y, size.z) < 20, isAlongY = isFlat              ? size.y < size.z
                                                                          : profile[0] == 'T' ? size.z < size.y
                                                                                              : chance(0.5);
            // For these sections holes keep 20 to 35 percent of the size away from the middle,
            // clear of the web; for the others at most 12 percent.
            const bool hasWebInMiddle = std::string_view("IHT").find(profile[0]) != std::string_view::npos;
            const auto aside = [&](double whole) {
                return whole * (hasWebInMiddle ? between(0.2, 0.35) : between(0, 0.12)) * (chance(0.5) ? 1 : -1);
            };
            Vector_c at = middle + Vector_c{0, aside(size.y), aside(size.z)};
            at.x = 350;
            double cutLength = 100;
            if (chance(0.5)) {  // only what lies there
                (isAlongY ? at.y : at.z) = isAlongY ? box.max.y : box.max.z;
                cutLength = 25;
            }
            Drill(member, at, isAlongY, cutLength);
        }
        return member;
    }

    Member_s Plate() {
        Member_s member = Place();
        const geometry::SystemScope scope(member.system);
        db_part_s part;
        part.name = "PLATE";
        part.profile = tools::FormatText("PL%d", 8 + 4 * oneOf(5));
        part.material = "S235JR";
        part.partNumber = {"P", 1};
        std::vector<Vector_c> corners;
        const int n = 3 + oneOf(4);
        for (int i = 0; i < n; ++i) {
            // Each corner strays by less than a third of a step, so neighbours keep their order:
            // with four corners they stay at least 36 degrees apart. The outline therefore does
            // not cross itself.
            const double angle = (i + between(-0.3, 0.3)) * 2 * M_PI / n, far = between(150, 300);
            corners.push_back({far * std::cos(angle), far * std::sin(angle), 0});
        }
        member.id = models().CreatePlate(part, corners);
        member.what = part.profile + tools::FormatText(" of %d corners", n);
        if (chance(0.3)) {
            models().SetCornerChamfer(member.id, 1, {{}, chance(0.5) ? 2 : 1, 0, 30, 30});
            member.what += " chamfered";
        }
        // The right-hand side of the edge points out of an outline that runs counterclockwise. The
        // part in z leans the cut by up to 45 degrees, and the bit of edge added now and then
        // turns it out of line with the side.
        if (const Vector_c edge = Normalised(corners[1] - corners[0]); chance(0.4))  // bevelled, mostly along its edge
            Cut(member, corners[0] + Vector_c{0, 0, between(-4, 4)},
                Vector_c{edge.y, -edge.x, between(-1, 1)} + edge * (chance(0.2) ? 0.1 : 0));
        // Stays below y = 0 while the holes lie at y = 30, so the two do not run into each other.
        if (chance(0.4)) Open(member, -60, 10, -70, -20, false);
        if (chance(0.7)) Drill(member, {20, 30, 0}, false, 100);
        return member;
    }

    // Reflects the member in an upright plane through the origin, and its system along with it, so
    // that SolidOf still finds the copy lying along x. As the plane goes through the origin,
    // places and directions are reflected alike: with a turn of 0, (1, 2, 3) becomes (1, -2, 3).
    static Member_s Mirrored(const Member_s& member) {
        const double turn = between(0, M_PI);
        const Vector_c across{-std::sin(turn), std::cos(turn), 0};
        const auto mirrored = [&](const Vector_c& way) { return way - across * (2 * Dot(way, across)); };
        const geoMatrix4x3_t& axes = member.system.toGlobal;
        Member_s copy{models().Mirror({member.id}, model::MIRROR_COPY, 0, 0, turn).at(0), member.what + " mirrored", {}};
        // The columns of the matrix are the axes. Only x and y are handed over, and z is left to
        // CoordinateSystem.
        copy.system = geometry::CoordinateSystem(mirrored(axes.t), mirrored({axes.r[0][0], axes.r[1][0], axes.r[2][0]}),
                                                 mirrored({axes.r[0][1], axes.r[1][1], axes.r[2][1]}));
        return copy;
    }

    // All in which it has the right size, turned but never mirrored
    static std::vector<Lay_s> LaysOf(const MachinedPart_c& made, const solids::Solid_c& solid, const solids::Solid_c& uncut) {
        const bool isPlate = made.code == 'B';
        std::vector<Vector_c> ways{{1, 0, 0}, {-1, 0, 0}}, across{{0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}};
        // A plate may be laid along any of its sides, which the file does not tell. Each edge in
        // its plane is tried, and the way square to it, both forwards and backwards.
        for (const solids::Edge_s& edge : uncut.edges) {
            const Vector_c way = Normalised(uncut.vertices[size_t(edge.b)] - uncut.vertices[size_t(edge.a)]);
            if (!isPlate || std::abs(way.z) > 0.01) continue;
            for (const Vector_c& one : {way, Vector_c{-way.y, way.x, 0}}) {
                ways.push_back(one);
                ways.push_back(-one);
            }
        }
        std::vector<Lay_s> lays;
        for (const Vector_c& x : ways)
            for (const Vector_c& side : across) {
                // Such a side would leave next to nothing to make y of.
                if (std::abs(Dot(side, x)) > 0.999) continue;
                const Vector_c y = Normalised(side - x * Dot(side, x));
                // With z taken from x and y the lay is right-handed, so a part made as its own
                // mirror image finds no lay that hides it.
                Lay_s lay{x, y, Cross(x, y), {}};
                geometry::Extrema_c box, bar;
                for (const Vector_c& p : solid.vertices) box.Add(lay.ToPart(p));
                for (const Vector_c& p : uncut.vertices) bar.Add(lay.ToPart(p));
                if (isPlate) {
                    // The height of a plate is what the cuts leave of it. A bar keeps the size of
                    // its whole section, even where a flange is cut off along its full length.
                    bar.min.y = box.min.y;
                    bar.max.y = box.max.y;
                }
                const Vector_c size = bar.max - bar.min, wanted{made.length, made.height, isPlate ? made.web : made.width};
                // Lengthwise the file begins where the steel does after cutting; across, where the
                // uncut section does.
                lay.corner = {box.min.x, bar.min.y, bar.min.z};
                if (geometry::Distance({box.max.x - box.min.x, size.y, size.z}, wanted) < 0.1) lays.push_back(lay);
            }
        return lays;
    }

    // Empty: the machined part is that of the model
    static std::string Compare(const Member_s& member, const MachinedPart_c& made) {
        // Looks from both sides: places at the faces of the model find what the file lacks, and
        // places named by the file find what the model does not have.
        const Body_c body(SolidOf(member, solids::ModeUsual));
        std::vector<Vector_c> places;  // on both sides of each face
        body.EachFace([&](const Vector_c& p, const Vector_c& out) {
            places.push_back(p + out * 0.8);
            places.push_back(p - out * 0.8);
        });
        std::string best = "another size\n";
        size_t least = 1e9;
        // A symmetric member fits in several lays, and one without differences is enough. The lays
        // hold their own numbers, so the solid they were measured from may go before the loop
        // runs.
        for (const Lay_s& lay : LaysOf(made, *body.solid, *SolidOf(member, solids::ModeBody))) {
            std::string text;
            size_t count = 0;
            const auto differs = [&](const Vector_c& p) {
                const MachinedPart_c::Matter_e there = made.At(p);
                // Where the file gives no answer, nothing counts as different.
                return there != MachinedPart_c::UNKNOWN && (there == MachinedPart_c::STEEL) != body.Has(lay.ToModel(p));
            };
            // A place counts only if it and its six neighbours all disagree; the first that
            // agrees, or is unknown, ends the matter.
            const auto look = [&](const Vector_c& p) {
                constexpr double r = 0.35;  // what is finer is the facets of curves
                for (const Vector_c& off : {Vector_c{}, {r, 0, 0}, {-r, 0, 0}, {0, r, 0}, {0, -r, 0}, {0, 0, r}, {0, 0, -r}})
                    if (!differs(p + off)) return;
                ++count;
                text += tools::FormatText("too %s at %.1f %.1f %.1f\n", made.At(p) ? "much" : "little", p.x, p.y, p.z);
            };
            constexpr size_t enough = 8;  // it lies otherwise
            for (size_t i = 0; i < places.size() && count < enough; ++i) look(lay.ToPart(places[i]));
            // About a millimetre off in a random direction, since a place right on a surface
            // belongs to neither side.
            for (size_t i = 0; i < made.Places().size() && count < enough; ++i)
                look(made.Places()[i] + Normalised({between(-1, 1), between(-1, 1), between(-1, 1)}));
            if (count == 0) return {};
            // Of the lays that fail, the one with the fewest differences is most likely the one
            // meant, so its text is reported.
            if (count < least) {
                least = count;
                best = text;
            }
        }
        return best;
    }

    static void CheckWeight(const Member_s& member, const MachinedPart_c& made) {
        constexpr double steel = 7.85e-6;  // kg/mm3
        const Body_c whole(SolidOf(member, solids::ModeUsual)), uncut(SolidOf(member, solids::ModeBody));
        model::store::Value_t weight;
        ASSERT_TRUE(models().GetReportValue(member.id, "WEIGHT_NET", weight));
        // The weight the model reports is that of the cut member, within half a percent.
        EXPECT_NEAR(std::get<double>(weight) / (whole.Volume() * steel), 1, 0.005) << member.what;
        const Vector_c size = uncut.solid->box.max - uncut.solid->box.min;
        // The weight in the file goes by the uncut section: for a plate of 10 mm that is 10 *
        // 7.85e-6 * 1e6 = 78.5 kg.
        const double perMetre =
            made.code == 'B' ? made.web * steel * 1e6 : uncut.Volume() / size.x * steel * 1000;  // of a plate the square metre
        EXPECT_NEAR(made.weight / perMetre, 1, 0.03) << member.what;
    }

    void Check(const std::vector<Member_s>& members, const char* how) {
        const std::string model = db_get_project_directory_name(), folder = model + "/DSTV_Profiles";
        // An old log would bring its warnings into this run.
        tool_remove_file(model + "/dstv_nc.log");
        ASSERT_TRUE(drive::RunAction("CreateNCFiles"));
        ASSERT_TRUE(drive::Choose("diaNCFilesDialog", "PartsOption", "0"));
        system.Press("diaNCFilesDialog", "create");
        system.Press("diaNCFilesDialog", "close");
        std::map<std::string, std::string> log;  // by file
        // The name runs from behind the arrow to the end of ".nc1". In "x => P_12.nc1" the arrow
        // is at 1 and the dot at 9, so 8 letters are taken from place 5. A later line on the same
        // file replaces an earlier one.
        for (const std::string& line : tool_read_lines(model + "/dstv_nc.log"))
            if (const size_t arrow = line.find(" => "); arrow != line.npos) log[line.substr(arrow + 4, line.find(".nc1") - arrow)] = line;
        int wrong = 0, toldInVain = 0;
        for (const Member_s& member : members) {
            model::Position_s position;
            ASSERT_TRUE(models().GetPosition(member.id, position));
            // The series starts at first, and second counts from 1: a start of 1 and the third
            // place give P_3.
            const std::string name = "P_" + std::to_string(position.first + position.second - 1) + ".nc1";
            const std::string file = tools::LoadFile(folder + "/" + name).value_or("");
            std::string difference;
            try {
                const MachinedPart_c made(file);
                difference = Compare(member, made);
                CheckWeight(member, made);
            } catch (const std::exception& error) {
                // A file that cannot be read counts as a difference like any other, and the
                // remaining members are still looked at.
                difference = std::string(error.what()) + "\n";
            }
            // A file the log does not mention gets an empty line here, which reads as no warning.
            const std::string& told = log[name];
            const bool isTold = told.find("ERROR") != told.npos,
                       isWhole = told.find("breaks through an edge") != told.npos || told.find("run into each other") != told.npos;
            toldInVain += isTold && difference.empty() && !isWhole;
            // A difference that the log owns up to is accepted; what fails is one passed over in
            // silence.
            if (isTold || difference.empty()) continue;
            // Nine are shown in full, the rest only counted.
            if (++wrong < 10) ADD_FAILURE() << how << ' ' << member.what << '\n' << difference << told << '\n' << file;
        }
        EXPECT_EQ(wrong, 0) << how;
        EXPECT_LT(toldInVain, int(members.size()) / 50) << "who is warned without need reads no warning any more";
    }

    System system;
};

}  // namespace

TEST_F(MachinedParts, AreTheSolidsOfTheirModel) {
    constexpr size_t wanted = 500;
    std::vector<Member_s> members;
    static const char* const profiles[] = {"IPE300",         "HEB200",   "BLU200*75*5",  "L100*100*10", "L150*100*10",
                                           "T150-10-15*140", "SHS100*5", "RHS200*100*8", "PL10*100"};
    while (members.size() < wanted) {
        // Bar goes by the first letter of the profile to place its holes.
        members.push_back(chance(0.2) ? Plate() : Bar(profiles[oneOf(int(std::size(profiles)))]));
        Member_s& last = members.back();
        ASSERT_TRUE(last.id) << last.what;
        if (!solids::GetQueryInterface()->sol_create(last.id, -1)) {  // nothing is left of it
            models().DeleteObject(last.id);
            members.pop_back();
        } else if (chance(0.2)) {
            // The copy is finished before the vector grows, which may move its members and leave
            // last pointing nowhere; it must not be used after this.
            members.push_back(Mirrored(last));
        }
    }
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    for (const bool withAllOutlines : {true, false}) {  // else the saw's angles tell of plain ends
        optOptions_c::Get().SetBool("QZ_DSTV_CREATE_AK_BLOCK_FOR_ALL_PROFILES", withAllOutlines);
        Check(members, withAllOutlines ? "outlined" : "sawn");
    }
    // A fatal failure within Check leaves only Check, so the option is still put back.
    optOptions_c::Get().ResetToDefault("QZ_DSTV_CREATE_AK_BLOCK_FOR_ALL_PROFILES");
}
