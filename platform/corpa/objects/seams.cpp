#include "corpa/objects/seams.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <iterator>
#include <locale>
#include <map>
#include <sstream>
#include <unordered_map>

#include "corpa/model/hooks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/solid_source.h"
#include "fundora/common.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "voluma/form.h"
#include "voluma/overlap.h"
#include "voluma/pieces.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr unsigned BodyMode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts, CutMode = BodyMode | solids::ModeCutParts;

double tolerance(const char* option, double usual) {
    const bool isSet = options::Instance() && options::Instance()->IsDoubleDefined(option);
    return isSet ? std::max(options::Instance()->GetDouble(option), 0.01) : usual;
}

double touchTolerance() { return tolerance("QZ_WELDING_TOUCH_TOLERANCE", 2); }  // parts that are welded may stand so far from each other
double lengthTolerance() { return tolerance("QZ_WELDING_LENGTH_TOLERANCE", 1); }

struct Run_s {                   // one edge of a part on a face of the other
    Vector_c a, b, outward, up;  // outward: away from the part that stands on the face; up: away from the face
    bool isBehind = false;       // the other plate's end of a lap
};

// The outlines of a part's faces, drawn in by this much: so they are on the face that theirs lies on also where both end at one line, and
// on no face beside it. Without the outlines of openings: nobody welds inside a tube.
constexpr double inside = 0.5, insideFlat = 1;  // a flange may stand that little over its end plate, which is a flat bar

struct Outline_s {
    int edge;
    const solids::Face_s* face;
    Vector_c outward;
    bool isPiece = false;
    double inset = inside;
};

bool isHollow(const solids::Solid_c& solid, const solids::Face_s& face) {  // it belongs to a surface that bends towards its outside
    return face.surface && std::ranges::any_of(solid.loops[size_t(face.firstLoop)].edges, [&](int index) {
               const solids::Edge_s& edge = solid.edges[size_t(index)];
               const solids::Face_s& next = solid.faces[size_t(edge.left == face.index ? edge.right : edge.left)];
               return next.surface == face.surface && std::ranges::any_of(solid.loops[size_t(next.firstLoop)].vertices, [&](int vertex) {
                          return Dot(face.normal, solid.vertices[size_t(vertex)]) > face.distance + 0.01;
                      });
           });
}

constexpr double ofFacets = 1;  // at most so far they are from the round thing that they stand for

// Faces that may lie on each other, with what is asked of them again and again.
class Faces_c {
public:
    explicit Faces_c(const solids::Solid_c& solid) : index(boxesOf(solid)) {
        for (const solids::Face_s& face : solid.faces) hollow.push_back(isHollow(solid, face));
    }
    bool IsHollow(const solids::Face_s& face) const { return hollow[size_t(face.index)]; }
    std::vector<uint32_t> FindNear(const solids::Face_s& face, double reach) const {
        geometry::Extrema_c box = boxOf(face);
        box.Grow(reach);
        return index.Find(box);
    }

private:
    static geometry::Extrema_c boxOf(const solids::Face_s& face) {
        geometry::Extrema_c box;
        for (const int vertex : face.solid->loops[size_t(face.firstLoop)].vertices) box.Add(face.solid->vertices[size_t(vertex)]);
        return box;
    }
    static std::vector<geometry::Extrema_c> boxesOf(const solids::Solid_c& solid) {
        std::vector<geometry::Extrema_c> boxes;
        for (const solids::Face_s& face : solid.faces) boxes.push_back(boxOf(face));
        return boxes;
    }

    geoBoxIndex_c index;
    std::vector<bool> hollow;
};

// How far a face may be from one of the base on which it lies; below 0: it does not lie there. A tube and its sleeve may be turned against
// each other, and their facets with them.
double reachOf(const Faces_c& ofPart, const solids::Face_s& face, const Faces_c& ofBase, const solids::Face_s& other, double apart) {
    const double turn = Dot(face.normal, other.normal);
    if (turn > -0.85) return -1;
    if (face.surface && other.surface && ofPart.IsHollow(face) != ofBase.IsHollow(other)) return apart + ofFacets;
    return turn > -0.99 ? -1 : apart;
}

double distance(const solids::Face_s& face, const Vector_c& p) { return std::abs(Dot(face.normal, p) - face.distance); }

// What stands in a tube lies on the inside of its wall, not behind that: thin walls have their outside there.
bool isWithin(const solids::Face_s& face, const Vector_c& p, double reach, double apart, double behind = ofFacets) {
    const double above = Dot(face.normal, p) - face.distance;
    return above <= reach && above >= -(reach > apart ? behind : reach);
}

// The facets of a pad end elsewhere than those of the round wall below it. So a long edge is drawn in pieces, each of which lies on one.
constexpr double longestWhole = 50, pieceLength = 8, behindPiece = 1.6;
constexpr int mostPieces = 40;

// Of its faces that lie on one of the base; one for each edge of `drawn`, those of one edge in a row
std::vector<Outline_s> outlinesOn(const solids::Solid_c& base, const Faces_c& ofBase, const solids::Solid_c& part, const Faces_c& ofPart,
                                  double apart, solids::Solid_c& drawn) {
    const auto reachTo = [&](const solids::Face_s& face) {  // the base; 0: it does not lie there
        double farthest = 0;
        for (const uint32_t near : ofBase.FindNear(face, apart + 2 * ofFacets)) {
            const solids::Face_s& other = base.faces[near];
            if (const double reach = reachOf(ofPart, face, ofBase, other, apart);
                reach > farthest && std::ranges::any_of(part.loops[size_t(face.firstLoop)].vertices, [&](int vertex) {
                    return isWithin(other, part.vertices[size_t(vertex)], reach, apart);
                }))
                farthest = reach;
        }
        return farthest;
    };
    std::vector<Outline_s> outlines;
    drawn.box = part.box;
    for (const solids::Face_s& face : part.faces) {
        const double reach = reachTo(face);
        if (reach <= 0) continue;
        for (const int index : part.loops[size_t(face.firstLoop)].edges) {
            const solids::Edge_s& edge = part.edges[size_t(index)];
            const Vector_c a = part.vertices[size_t(edge.a)], b = part.vertices[size_t(edge.b)];
            const Vector_c outward = Normalised(Cross(face.index == edge.left ? b - a : a - b, face.normal));
            const double length = Distance(a, b);
            const double inset = face.surface ? inside : insideFlat;
            const int pieces = reach > apart && length > longestWhole ? std::min(int(std::ceil(length / pieceLength)), mostPieces) : 1;
            for (int i = 0; i < pieces; ++i) {
                const int vertex = int(drawn.vertices.size());
                drawn.edges.push_back({.index = int(drawn.edges.size()), .a = vertex, .b = vertex + 1});
                for (const int end : {i, i + 1}) drawn.vertices.push_back(a + (b - a) * (double(end) / pieces) - outward * inset);
                outlines.push_back({index, &face, outward, pieces > 1, inset});
            }
        }
    }
    return outlines;
}

std::vector<Run_s> edgesOn(const solids::Solid_t& base, const solids::Solid_t& standing) {
    const double apart = touchTolerance(), shortest = lengthTolerance();
    std::vector<Run_s> runs;

    // A face that lies on one of the other part is welded along its outline.
    const auto drawn = std::make_shared<solids::Solid_c>();
    const Faces_c ofBase(*base), ofStanding(*standing);
    const std::vector<Outline_s> outlines = outlinesOn(*base, ofBase, *standing, ofStanding, apart, *drawn);
    struct Seam_s {
        Run_s run;
        const Outline_s* outline;
    };
    std::vector<Seam_s> seams;
    std::vector<std::vector<size_t>> atEdge(standing->edges.size());  // which of them
    std::vector<bool> isCovered(base->faces.size()), isInside(standing->edges.size());
    for (const solids::Touch_s& touch : solids::FindTouching(drawn, base, apart + ofFacets)) {
        const Outline_s& outline = outlines[size_t(touch.edge->index)];
        const auto& [edge, face, outward, isPiece, inset] = outline;
        const double reach = reachOf(ofStanding, *face, ofBase, *touch.face, apart);
        const auto isNear = [&](int vertex) {
            return isWithin(*touch.face, drawn->vertices[size_t(vertex)], reach, apart, isPiece ? behindPiece : ofFacets);
        };
        if (!isNear(touch.edge->a) || !isNear(touch.edge->b) || Distance(touch.a, touch.b) < shortest) continue;
        const Run_s run{touch.a + outward * inset, touch.b + outward * inset, outward, touch.face->normal};
        const auto goesOn = [&](const Seam_s& last) {
            return last.outline->edge == edge && last.outline->face == face && last.run.up == run.up && Distance(last.run.b, run.a) < 0.01;
        };
        if (isPiece && !seams.empty() && goesOn(seams.back())) {
            seams.back().run.b = run.b;
            continue;
        }
        atEdge[size_t(edge)].push_back(seams.size());
        seams.push_back({run, &outline});
        isCovered[size_t(touch.face->index)] = true;
    }
    // Where both faces at an edge lie on the other part, as between two facets of a tube in its sleeve, nobody can weld.
    const auto isOpen = [&](const Seam_s& seam) {
        const Vector_c middle = (seam.run.a + seam.run.b) / 2;
        return std::ranges::none_of(atEdge[size_t(seam.outline->edge)], [&](size_t number) {
            const auto& [run, outline] = seams[number];
            return outline->face != seam.outline->face && Dot(run.a - middle, run.b - middle) < 0;
        });
    };
    for (const Seam_s& seam : seams)
        if (isOpen(seam)) runs.push_back(seam.run);

    for (const solids::Face_s& face : standing->faces)
        for (int loop = face.firstLoop + 1; loop < face.firstLoop + face.loopCount; ++loop)
            for (const int edge : standing->loops[size_t(loop)].edges) isInside[size_t(edge)] = true;

    // Parts may also touch with an edge only, or go through each other.
    const auto rest = std::make_shared<solids::Solid_c>();
    rest->box = standing->box;
    rest->vertices = standing->vertices;
    std::ranges::copy_if(standing->edges, std::back_inserter(rest->edges),
                         [&](auto& edge) { return atEdge[size_t(edge.index)].empty() && !isInside[size_t(edge.index)]; });
    for (const solids::Touch_s& touch : solids::FindTouching(rest, base, apart)) {
        if (Distance(touch.a, touch.b) < shortest || isCovered[size_t(touch.face->index)]) continue;
        const Vector_c up = touch.face->normal;
        // Of the two faces at the edge one lies on the base; the other looks where the seam lies.
        const Vector_c left = standing->faces[touch.edge->left].normal, right = standing->faces[touch.edge->right].normal;
        const Vector_c side = std::abs(Dot(left, up)) < std::abs(Dot(right, up)) ? left : right;
        const Vector_c outward = side - up * Dot(side, up);
        if (Length(outward) > 0.1) runs.push_back({touch.a, touch.b, Normalised(outward), up});
    }
    return runs;
}

double lengthOf(const std::vector<Run_s>& runs) {
    double length = 0;
    for (const Run_s& run : runs) length += Distance(run.a, run.b);
    return length;
}

bool isTube(const solids::Solid_c& solid) {
    return std::ranges::any_of(solid.faces, [](const solids::Face_s& face) { return face.loopCount > 1; });
}

solids::Solid_t filled(int part) {  // a tube as a bar
    struct Scope_s {
        bool before = Model_i::Get()->SetInnerContoursExcluded(true);
        ~Scope_s() { Model_i::Get()->SetInnerContoursExcluded(before); }
    } const scope;
    const solids::SolidMode mode(BodyMode | solids::ModeFatherCuts);  // parts have none: it keeps these solids beside the hollow ones
    return solids::GetQueryInterface()->sol_create(part);
}

// Where another member has cut off one side of a tube's end, its outline runs back along the inside of the wall: nobody welds there.
void leaveOutInsideOf(int part, const solids::Solid_c& solid, std::vector<Run_s>& runs) {
    const auto rings = std::ranges::count_if(solid.faces, [](const solids::Face_s& face) { return face.loopCount > 1; });
    if (rings != 1) return;  // both ends are whole, or it is no tube
    const solids::Solid_t bar = filled(part);
    if (!bar) return;
    constexpr double above = 0.3, from = 1.5, to = 2.5;  // beside the seam, where a flat member doesn't lean over it yet
    std::erase_if(runs, [&](const Run_s& run) {
        const Vector_c middle = (run.a + run.b) / 2 + run.up * above;
        std::vector<Vector_c> surface;
        double within = 0;
        solids::IntersectLine(bar, middle + run.outward * from, middle + run.outward * to, surface, &within);
        return within > (to - from) / 2;
    });
}

struct Joined_s {
    solids::Solid_t main, secondary, cutMain, cutSecondary;  // the last two as other parts cut them; null: none does
};

solids::Solid_t solidOf(int part, unsigned modeWord) {
    const solids::SolidMode mode(modeWord);
    return solids::GetQueryInterface()->sol_create(part);
}

bool isCutByParts(int part) {  // and not also bevelled for welds, which doesn't shorten them
    return !db().Referrers(part, DB_ANTIMATERIAL).empty() && db().Referrers(part, DB_WELD_CUT).empty();
}

// Nothing is welded where cuts have taken away the part that stands on the other one, or that one beside it.
std::vector<Run_s> withoutCutOff(std::vector<Run_s> runs, const solids::Solid_t& base, const solids::Solid_t& standing) {
    const auto reaches = [](const solids::Solid_t& cut, const Vector_c& from, const Vector_c& direction, double far) {
        return !cut || std::ranges::any_of(cut->vertices, [&](const Vector_c& p) { return Dot(p - from, direction) > far; });
    };
    std::erase_if(runs, [&](const Run_s& run) {
        return !reaches(standing, run.a, run.up, ofFacets) || !reaches(base, run.a, run.outward, -ofFacets);
    });
    return runs;
}

// A branch starts at the axis of its chord, coped by it or not, and a gusset sits in the slot of a tube: such parts are welded along the
// line where one comes out of the other. None where they don't run into each other.
std::vector<Run_s> runsAtExit(const db_weld_s& weld, const Joined_s& parts) {
    const auto& [main, secondary, cutMain, cutSecondary] = parts;
    geometry::Extrema_c within = main->box;
    within.Grow(-ofFacets);
    if (!within.Overlaps(secondary->box) || (!isTube(*main) && !isTube(*secondary))) return {};
    solids::Overlap_s overlap;
    if (!solids::FindOverlap(main, secondary, overlap)) return {};
    if (std::ranges::none_of(overlap.pieces, [](const auto& piece) { return piece.width > ofFacets; })) return {};
    const solids::Solid_t bars[] = {filled(weld.main), filled(weld.secondary)};
    const solids::Solid_t copedSecondary = solids::Subtract(bars[1], bars[0]), copedMain = solids::Subtract(bars[0], bars[1]);
    std::vector<Run_s> onMain, onSecondary;
    if (copedSecondary) onMain = withoutCutOff(edgesOn(main, copedSecondary), cutMain, cutSecondary);
    if (copedMain) onSecondary = withoutCutOff(edgesOn(secondary, copedMain), cutSecondary, cutMain);
    // Both are the same line, but a filled tube also has one across its end.
    const double length = lengthOf(onSecondary);
    return onMain.empty() || (length > 0 && length < 0.9 * lengthOf(onMain)) ? onSecondary : onMain;
}

std::vector<const solids::Face_s*> broadSides(const solids::Solid_c& solid) {
    std::vector<double> areas;
    for (const solids::Face_s& face : solid.faces) {
        const std::vector<int>& corners = solid.loops[size_t(face.firstLoop)].vertices;
        const Vector_c& first = solid.vertices[size_t(corners[0])];
        Vector_c twice;
        for (size_t i = 1; i + 1 < corners.size(); ++i)
            twice += Cross(solid.vertices[size_t(corners[i])] - first, solid.vertices[size_t(corners[i + 1])] - first);
        areas.push_back(Length(twice));
    }
    const double least = 0.95 * std::ranges::max(areas);
    std::vector<const solids::Face_s*> faces;
    for (const solids::Face_s& face : solid.faces)
        if (areas[size_t(face.index)] >= least) faces.push_back(&face);
    return faces;
}

bool isLap(const solids::Solid_c& one, const solids::Solid_c& other) {
    const std::vector<const solids::Face_s*> sides = broadSides(one), others = broadSides(other);
    return std::ranges::any_of(sides, [&](const solids::Face_s* side) {
        return std::ranges::any_of(others, [&](const solids::Face_s* face) {
            return Dot(side->normal, face->normal) < -0.999 &&
                   distance(*face, one.vertices[size_t(one.loops[size_t(side->firstLoop)].vertices[0])]) <= touchTolerance();
        });
    });
}

bool liesOn(const Run_s& run, const Run_s& other) {
    const Vector_c middle = (run.a + run.b) / 2, along = Normalised(other.b - other.a);
    const double at = std::clamp(Dot(middle - other.a, along), 0.0, Distance(other.a, other.b));
    return Distance(middle, other.a + along * at) <= touchTolerance() + inside;
}

// Mostly the secondary part stands on the main one; on its end plate a beam stands itself. Lapped plates have edges on each other.
std::vector<Run_s> runsBetween(const solids::Solid_t& main, const solids::Solid_t& secondary) {
    std::vector<Run_s> runs = edgesOn(main, secondary), others = edgesOn(secondary, main);
    if (lengthOf(others) > lengthOf(runs) + 1) std::swap(runs, others);
    if (runs.empty() || !isLap(*main, *secondary)) return runs;
    std::erase_if(others,
                  [&](const Run_s& other) { return std::ranges::any_of(runs, [&](const Run_s& run) { return liesOn(other, run); }); });
    for (Run_s& other : others) {
        other.isBehind = true;
        runs.push_back(other);
    }
    return runs;
}

// The edges of a solid where that lies near the other one, in pieces
std::shared_ptr<solids::Solid_c> edgesNear(const solids::Solid_c& solid, const solids::Solid_c& other, double apart) {
    constexpr double piece = 2;
    constexpr int most = 500;
    geometry::Extrema_c common = solid.box;
    for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        common.min.*axis = std::max(common.min.*axis, other.box.min.*axis) - apart;
        common.max.*axis = std::min(common.max.*axis, other.box.max.*axis) + apart;
    }
    const Vector_c middle = (common.min + common.max) / 2;
    const double reach = Distance(common.min, common.max) / 2;
    const auto pieces = std::make_shared<solids::Solid_c>();
    pieces->box = solid.box;
    for (const solids::Edge_s& edge : solid.edges) {
        const Vector_c a = solid.vertices[size_t(edge.a)], b = solid.vertices[size_t(edge.b)], along = Normalised(b - a);
        const double place = Dot(middle - a, along), from = std::max(place - reach, 0.0), to = std::min(place + reach, Distance(a, b));
        const int count = std::min(int((to - from) / piece), most);
        for (int i = 0; i < count; ++i) {
            const int vertex = int(pieces->vertices.size());
            pieces->edges.push_back({.index = edge.index, .a = vertex, .b = vertex + 1});
            for (const int end : {i, i + 1}) pieces->vertices.push_back(a + along * (from + (to - from) * end / count));
        }
    }
    return pieces;
}

// What is round touches others in a line or a point: there it is welded on both sides, as far as they lie close to each other.
std::vector<Run_s> besideContact(const solids::Solid_t& base, const solids::Solid_t& standing) {
    const double apart = touchTolerance();
    const solids::Solid_t edges = edgesNear(*standing, *base, apart);
    std::map<int, std::vector<Run_s>> byEdge;
    for (const solids::Touch_s& touch : solids::FindTouching(edges, base, apart)) {
        const Vector_c up = touch.face->normal, out = Cross(up, touch.b - touch.a);
        if (Length(out) > 0) byEdge[touch.edge->index].push_back({touch.a, touch.b, Normalised(out), up});
    }
    std::vector<Run_s> longest;
    for (const auto& [edge, runs] : byEdge)
        if (lengthOf(runs) > lengthOf(longest)) longest = runs;
    if (lengthOf(longest) < lengthTolerance()) return {};
    for (size_t i = 0, count = longest.size(); i < count; ++i) {
        longest.push_back(longest[i]);
        longest.back().outward = -longest[i].outward;
    }
    return longest;
}

// A beam that begins at the axis of the column that cuts it leaves scrap between the flanges, which nobody welds.
solids::Solid_t withoutScrap(const solids::Solid_t& cut, int other, const solids::Solid_t& body) {
    geoTransformation_t system;
    if (!cut || !FrameOf(other, system)) return cut;
    geometry::Extrema_c within;
    for (const Vector_c& p : body->vertices) within.Add(geometry::TransformPoint(system.toLocal, p));
    within.Grow(ofFacets);
    return solids::WithoutPieces(cut, [&](const Vector_c& p) { return within.Contains(geometry::TransformPoint(system.toLocal, p)); });
}

std::vector<Run_s> findRuns(const db_weld_s& weld, Joined_s parts) {
    parts.cutMain = withoutScrap(parts.cutMain, weld.secondary, parts.secondary);
    parts.cutSecondary = withoutScrap(parts.cutSecondary, weld.main, parts.main);
    std::vector<Run_s> runs = runsAtExit(weld, parts);
    const auto& [main, secondary, cutMain, cutSecondary] = parts;
    if (runs.empty() && (cutMain || cutSecondary))
        runs = runsBetween(cutMain && !isTube(*main) ? cutMain : main, cutSecondary && !isTube(*secondary) ? cutSecondary : secondary);
    if (!runs.empty()) return runs;
    runs = runsBetween(main, secondary);
    leaveOutInsideOf(weld.main, *main, runs);
    leaveOutInsideOf(weld.secondary, *secondary, runs);
    if (constexpr double shortest = 10; lengthOf(runs) >= shortest) return runs;
    for (const std::vector<Run_s>& contact : {besideContact(main, secondary), besideContact(secondary, main)})
        if (lengthOf(contact) > lengthOf(runs)) runs = contact;
    return runs;
}

// A building repeats its joints: what was found for two bodies holds, moved, for all that lie to each other as these do.
struct Joint_s {
    solids::Pair_s bodies;                       // main and secondary
    std::array<solids::Form_s::Key_t, 2> cut{};  // both as other parts cut them; 0: none does
    std::array<double, 2> tolerances{};
    auto operator<=>(const Joint_s&) const = default;
};

std::vector<Run_s> moved(std::vector<Run_s> runs, const Vector_c& by) {
    for (Run_s& run : runs) {
        run.a += by;
        run.b += by;
    }
    return runs;
}

struct Found_s {
    const std::vector<Run_s>& runs;  // as if the main part stood at the origin; valid until the next question
    Vector_c place;                  // of the main part
};

Found_s findRunsOf(const db_weld_s& weld) {
    static std::map<Joint_s, std::vector<Run_s>> known;
    static size_t count = 0;

    const geometry::SystemScope global{geoTransformation_t()};
    const solids::AsBuilt_c asBuilt;
    const solids::Form_s main = FormIn(BodyMode, weld.main), secondary = FormIn(BodyMode, weld.secondary);
    Joint_s joint{solids::PairOf(main, secondary), {}, {touchTolerance(), lengthTolerance()}};
    const bool isMainCut = isCutByParts(weld.main), isSecondaryCut = isCutByParts(weld.secondary);
    if (isMainCut) joint.cut[0] = FormIn(CutMode, weld.main).key;
    if (isSecondaryCut) joint.cut[1] = FormIn(CutMode, weld.secondary).key;

    if (const auto found = known.find(joint); found != known.end()) return {found->second, main.place};

    const Joined_s parts{solidOf(weld.main, BodyMode), solidOf(weld.secondary, BodyMode), isMainCut ? solidOf(weld.main, CutMode) : nullptr,
                         isSecondaryCut ? solidOf(weld.secondary, CutMode) : nullptr};
    std::vector<Run_s> runs = parts.main && parts.secondary ? findRuns(weld, parts) : std::vector<Run_s>();
    constexpr size_t most = 400'000;  // some 40 MB
    if ((count += runs.size() + 1) > most) {
        known.clear();
        count = 0;
    }
    return {known[joint] = moved(std::move(runs), main.place * -1), main.place};
}

// Where the first seam of two lies: on the side that the weld's direction tells, unless that only has short ends of a plate, or nothing
// at all, as where a post stands upright. Then it is the one with the longest edges, by the axes of the parts: copies have it there, too.
Vector_c sideOf(const db_weld_s& weld, const std::vector<Run_s>& runs) {
    const auto lengthBeside = [&runs](const Vector_c& side) {
        double length = 0;
        for (const Run_s& run : runs)
            if (!run.isBehind && std::abs(Dot(run.outward, side)) >= 0.5) length += Distance(run.a, run.b);  // the ends of a lap are one
        return length;
    };
    Vector_c best = Length(weld.direction) > 0 ? Normalised(weld.direction) : Vector_c{0, 0, 1};
    double longest = 4 * lengthBeside(best);
    for (const int part : {weld.secondary, weld.main}) {
        geoTransformation_t system;
        if (!FrameOf(part, system)) continue;
        for (const Vector_c& axis : {Vector_c{0, 0, 1}, Vector_c{0, 1, 0}, Vector_c{1, 0, 0}}) {
            const Vector_c side = geometry::TransformDirection(system.toGlobal, axis);
            if (const double length = lengthBeside(side); length > longest + 1) {
                longest = length;
                best = side;
            }
        }
    }
    return best;
}

// A round section has no sides: its seam goes around. The flat sides of square tubes are longer than a facet.
bool isRound(const std::vector<Run_s>& runs) {
    constexpr double longestFacet = 0.13;
    const double whole = lengthOf(runs);
    return !runs.empty() && std::ranges::all_of(runs, [&](const Run_s& run) {
        double side = 0;
        for (const Run_s& other : runs)
            if (Dot(run.outward, other.outward) > 0.999) side += Distance(other.a, other.b);
        return side < longestFacet * whole;
    });
}

double areaOf(const std::vector<Vector_c>& section) {
    double twice = 0;
    for (size_t i = 1; i + 1 < section.size(); ++i) twice += Cross(section[i] - section[0], section[i + 1] - section[0]).z;
    return std::abs(twice) / 2;
}

class Side_c {  // of a weld without a polygon: which of the runs are on it
public:
    Side_c(const db_weld_s& weld, int side, const std::vector<Run_s>& runs)
        : side(side), isAround(weld.around || isRound(runs)), direction(isAround ? Vector_c() : sideOf(weld, runs)) {
        const auto isBeyond = [this](const Run_s& run) { return IsOn(run, -direction); };
        const bool isOneSided = std::ranges::none_of(runs, [this](const Run_s& run) { return IsOn(run, direction); });
        if (isOneSided && std::ranges::any_of(runs, isBeyond)) direction = -direction;
    }
    bool Has(const Run_s& run) const {
        if (isAround) return side == 1;
        return IsOn(run, side == 1 ? direction : -direction);
    }

private:
    static bool IsOn(const Run_s& run, const Vector_c& side) { return Dot(run.outward, side) >= (run.isBehind ? 0.9 : 0.5); }

    int side;
    bool isAround;
    Vector_c direction;
};

std::vector<WeldCrossSection_s> sectionsOn(const db_weld_s& weld, int side) {  // whether it has a seam there or not
    std::vector<WeldCrossSection_s> result;
    if (weld.polygon.size() > 1 && side == 2) return result;
    const auto [found, place] = findRunsOf(weld);
    if (weld.polygon.size() > 1) {
        const std::vector<Run_s> runs = moved(found, place);
        WeldCrossSection_s& path = result.emplace_back();
        path.path = weld.polygon;
        for (size_t i = 0; i + 1 < weld.polygon.size(); ++i) {
            const Vector_c along = Normalised(weld.polygon[i + 1] - weld.polygon[i]), middle = (weld.polygon[i] + weld.polygon[i + 1]) / 2;
            Vector_c a = Normalised(Cross(std::abs(along.z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, along)), b = Cross(along, a);
            double nearest = 50;
            for (const Run_s& run : runs)  // the faces beside the nearest edge tell where the legs lie
                if (const double away = Distance((run.a + run.b) / 2, middle); away < nearest) {
                    nearest = away;
                    a = run.outward;
                    b = run.up;
                }
            path.a.push_back(a);
            path.b.push_back(b);
        }
        return result;
    }
    const Side_c wanted(weld, side, found);
    for (const Run_s& run : found)
        if (wanted.Has(run)) result.push_back({{run.a + place, run.b + place}, {run.outward}, {run.up}, {}});
    return result;
}

double lengthOn(const db_weld_s& weld, int side) {  // of the same
    double length = 0;
    if (weld.polygon.size() > 1) {
        for (size_t i = 1; side == 1 && i < weld.polygon.size(); ++i) length += Distance(weld.polygon[i - 1], weld.polygon[i]);
        return length;
    }
    const std::vector<Run_s>& runs = findRunsOf(weld).runs;
    const Side_c wanted(weld, side, runs);
    for (const Run_s& run : runs)
        if (wanted.Has(run)) length += Distance(run.a, run.b);
    return length;
}

bool isNone(const std::vector<WeldCrossSection_s>& sections) { return sections.empty(); }
bool isNone(double length) { return length <= 0; }

template <class On_t>
auto welded(const db_weld_s& weld, int seam, On_t on) -> decltype(on(weld, seam)) {
    const int other = seam == 1 ? 2 : 1;
    if ((!HasSeam(weld, 1) && !HasSeam(weld, 2)) || OwnSectionAreaOf(weld, 1) > 0) {
        if (seam == 1 || HasSeam(weld, 2)) return on(weld, seam);
        return {};
    }
    if (!HasSeam(weld, seam)) return {};
    const bool hasSides = !weld.around && weld.polygon.size() < 2;
    const bool isArrowBelow = hasSides && options::Instance() && options::Instance()->GetBool("QZ_AISC_WELD_MARK");
    const auto found = on(weld, isArrowBelow ? other : seam);
    return isNone(found) && !HasSeam(weld, other) ? on(weld, 1) : found;
}

}  // namespace

std::vector<WeldCrossSection_s> SeamOf(const db_weld_s& weld, int seam) {
    return seam == 1 || (seam == 2 && HasSeam(weld, 2)) ? sectionsOn(weld, seam) : std::vector<WeldCrossSection_s>();
}

std::optional<Vector_c> MiddleOfSeam(const db_weld_s& weld) {
    struct Known_s {
        uint64_t state = 0;
        std::optional<Vector_c> middle;
    };
    static std::unordered_map<int, Known_s> known;

    uint64_t state = solids::DropRevision();
    for (const uint64_t part : {GeometryStamp(weld.id), GeometryStamp(weld.main), GeometryStamp(weld.secondary),
                                std::bit_cast<uint64_t>(touchTolerance()), std::bit_cast<uint64_t>(lengthTolerance())})
        state = state * 0x9E3779B97F4A7C15ull + part;
    Known_s& of = known[weld.id];
    if (of.state == state) return of.middle;
    of = {state, std::nullopt};
    double longest = -1;
    const auto offer = [&](const Vector_c& a, const Vector_c& b) {
        const double length = Distance(a, b);
        if (length <= longest) return;
        longest = length;
        of.middle = (a + b) / 2;
    };
    for (size_t i = 1; i < weld.polygon.size(); ++i) offer(weld.polygon[i - 1], weld.polygon[i]);
    if (weld.polygon.size() < 2) {
        const auto [runs, place] = findRunsOf(weld);
        const Side_c first(weld, 1, runs);
        for (const Run_s& run : runs)
            if (first.Has(run)) offer(run.a, run.b);
        if (of.middle) *of.middle += place;
    }
    const geometry::SystemScope global{geoTransformation_t()};
    if (geometry::Extrema_c box;
        !of.middle && (Model_i::Get()->GetExtrema(weld.id, 3, box) || Model_i::Get()->GetExtrema(weld.main, 3, box)))
        of.middle = (box.min + box.max) / 2;
    return of.middle;
}

bool HasSeam(const db_weld_s& weld, int seam) {
    const db_seam_s& of = weld.seams.at(size_t(seam) - 1);
    return of.type != 0 || of.size > 0;
}

std::vector<WeldCrossSection_s> WeldedSeamOf(const db_weld_s& weld, int seam) { return welded(weld, seam, sectionsOn); }
double WeldedLengthOf(const db_weld_s& weld, int seam) { return welded(weld, seam, lengthOn); }

std::vector<Vector_c> OwnSectionOf(const db_weld_s& weld, int seam) {
    std::istringstream text(weld.seams.at(size_t(seam) + 1).section);  // "0.000 0.000;12.000 0.000;0.000 12.000"
    text.imbue(std::locale::classic());
    std::vector<Vector_c> corners;
    Vector_c p;
    for (char between = ';'; between == ';' && text >> p.x >> p.y; text >> between) corners.push_back(p);
    if (corners.size() > 1 && corners.front() == corners.back()) corners.pop_back();
    return areaOf(corners) > 0.01 ? corners : std::vector<Vector_c>();
}

double OwnSectionAreaOf(const db_weld_s& weld, int seam) {
    return weld.seams.at(size_t(seam) + 1).section.empty() ? 0 : areaOf(OwnSectionOf(weld, seam));
}

constexpr double closeBy = 5;

bool LieApart(int one, int other) {
    enum Box_e { OfSolid = 0, OfHull = 3 };
    const auto areApart = [&](Box_e box) {
        geometry::Extrema_c first, second;
        if (!Model_i::Get()->GetExtrema(one, box, first) || !Model_i::Get()->GetExtrema(other, box, second)) return false;
        first.Grow(closeBy);
        return !first.Overlaps(second);
    };
    const bool areCut = HasOwnCuts(one) || HasOwnCuts(other);  // else a connection may have lengthened one
    std::array<geoTransformation_t, 3> systems;                // sloping parts are apart in their own
    FrameOf(one, systems[1]);
    FrameOf(other, systems[2]);
    return std::ranges::any_of(systems, [&](const geoTransformation_t& system) {
        const geometry::SystemScope scope(system);
        return (areCut || areApart(OfHull)) && areApart(OfSolid);
    });
}

static bool isTooWide(const db_weld_s& weld, double gap) {
    if (weld.main == weld.secondary) return false;
    if (LieApart(weld.main, weld.secondary)) return true;
    if (weld.polygon.size() > 1) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::AsBuilt_c asBuilt;
    return solids::Distance(solidOf(weld.main, BodyMode), solidOf(weld.secondary, BodyMode)) > gap && SeamOf(weld, 1).empty();
}

static bool hasHardlyAnyLength(const db_weld_s& weld) {
    constexpr double least = 0.1;  // of the height and width of the smaller part
    const auto sizeOf = [](int id) {
        const db_part_s* const part = read<db_part_s>(id);
        const ProfileSize_s size = part ? GetProfileSize(part->profile) : ProfileSize_s();
        return size.height + size.width;
    };
    return weld.main != weld.secondary &&
           WeldedLengthOf(weld, 1) + WeldedLengthOf(weld, 2) <= least * std::min(sizeOf(weld.main), sizeOf(weld.secondary));
}

bool JoinsNothing(const db_weld_s& weld) { return isTooWide(weld, closeBy) || hasHardlyAnyLength(weld); }
bool HasNoLength(const db_weld_s& weld) { return isTooWide(weld, std::min(touchTolerance(), closeBy)) || hasHardlyAnyLength(weld); }

}  // namespace model::objects
