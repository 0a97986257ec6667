// The clash engine: which bodies of the input file go into each other? The program that asks removes the control file to stop it.

#include <algorithm>
#include <atomic>
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <chrono>
#include <cstdlib>
#include <iterator>
#include <map>
#include <numeric>
#include <thread>
#include <utility>

#include "fundora/file.h"
#include "geometry/vector_math.h"
#include "programs/clashcheck/enclosures.h"
#include "programs/clashcheck/findings.h"
#include "programs/clashcheck/shapes.h"
#include "voluma/queries.h"

namespace {

namespace bg = boost::geometry;

enum Result_e { Done = 0, Stopped = 1, UnreadableInput = 2 };

struct Pair_s {
    size_t a, b;
};

std::vector<Pair_s> candidatesOf(const Input_s& input) {  // boxes that overlap by more than the tolerance
    using Point_t = bg::model::point<double, 3, bg::cs::cartesian>;
    using Box_t = bg::model::box<Point_t>;
    std::vector<std::pair<Box_t, size_t>> boxes;
    for (size_t i = 0; i < input.shapes.size(); ++i) {
        geometry::Extrema_c box = input.shapes[i].box;
        if (!input.shapes[i].fault.empty() || box.IsEmpty()) continue;
        for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {  // a face may be flat
            // Half the tolerance goes off at both ends: with a tolerance of 10, 0 to 100 and 95 to
            // 200 become 5 to 95 and 100 to 195, and no longer meet. What is thinner than the
            // tolerance shrinks to its middle and doesn't turn inside out.
            const double less = std::min(input.tolerance, box.max.*axis - box.min.*axis) / 2;
            box.min.*axis += less;
            box.max.*axis -= less;
        }
        boxes.push_back({{{box.min.x, box.min.y, box.min.z}, {box.max.x, box.max.y, box.max.z}}, i});
    }
    const bg::index::rtree<std::pair<Box_t, size_t>, bg::index::quadratic<16>> tree(boxes);
    std::vector<Pair_s> pairs;
    // The tree finds a pair from both sides, and a box finds itself; the comparison of the indices
    // leaves one of each pair.
    for (const auto& [box, a] : boxes)
        for (auto found = tree.qbegin(bg::index::intersects(box)); found != tree.qend(); ++found)
            if (a < found->second && input.IsTested(input.shapes[a].group, input.shapes[found->second].group))
                pairs.push_back({a, found->second});
    return pairs;
}

// Shared by the workers. ExpectPair is called for all pairs before they start and so takes no
// lock; after that each pair ends with one Release. A Release left out would keep the solid in
// memory.
class Body_c {  // made for the first pair that needs it, and given back after the last one
public:
    void ExpectPair() { ++pairsLeft; }
    solids::Solid_t Get(const Shape_s& shape) {  // null: it is a mere surface
        const std::lock_guard lock(mutex);
        // Built under the lock, so a second worker waits for the solid and doesn't build it again.
        // Once there is a reason, a failed mesh isn't tried anew.
        if (!solid && reason.empty()) solid = solids::FromMesh(shape.mesh, &reason);
        return solid;
    }
    void TellFailure(const Shape_s& shape, Findings_c& findings) {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isTold, true)) findings.Failed(shape.id, reason);
    }
    void Release() {
        const std::lock_guard lock(mutex);
        if (--pairsLeft == 0) solid.reset();
    }

private:
    std::mutex mutex;
    solids::Solid_t solid;
    std::string reason;  // why there is none
    int pairsLeft = 0;
    bool isTold = false;
};

// Starts with as many pieces as vertices and takes one off whenever a loop joins two groups: a
// cube has 8 vertices and 7 joins, which leaves 1; two cubes apart have 16 and 14, which leaves 2.
int piecesOf(const solids::Solid_t& solid) {  // that hang together
    if (!solid) return 0;
    std::vector<int> to(solid->vertices.size());
    std::iota(to.begin(), to.end(), 0);
    const auto root = [&](int v) {
        while (to[v] != v) v = to[v] = to[to[v]];
        return v;
    };
    int pieces = static_cast<int>(to.size());
    for (const solids::Face_s& face : solid->faces)  // its holes hang together with its outline
        for (int i = 0; i < face.loopCount; ++i)
            for (const int vertex : solid->loops[face.firstLoop + i].vertices)
                if (const int a = root(vertex), b = root(solid->loops[face.firstLoop].vertices[0]); a != b) {
                    to[a] = b;
                    --pieces;
                }
    return pieces;
}

// Compared with the body's own count, as it may have several pieces to begin with. A plate through
// a beam makes 2 out of 1, a notch leaves 1.
bool isCutBy(const solids::Solid_t& body, const solids::Solid_t& tool) { return piecesOf(solids::Subtract(body, tool)) > piecesOf(body); }

void test(const Shape_s& a, const Shape_s& b, const solids::Solid_t& first, const solids::Solid_t& second, double tolerance,
          Findings_c& findings) {
    solids::Overlap_s overlap;
    if (!solids::FindOverlap(first, second, overlap))
        return findings.Failed(a.id, "it could not be compared with object " + std::to_string(b.id));
    std::erase_if(overlap.pieces, [&](const auto& piece) { return piece.width < tolerance; });
    if (overlap.pieces.empty()) return;
    const double volumeA = solids::GetMass(first).volume, volumeB = solids::GetMass(second).volume;
    // Inside has to be settled before the cutting: a body taken out of the middle of another
    // leaves a hollow whose shell shares no face with the outer one, and piecesOf would count it
    // as a second piece. If the volumes also agree to a millionth, the two are a match: at 1e9
    // they may differ by less than 1000.
    const bool isInside = overlap.relation == solids::FirstInside || overlap.relation == solids::SecondInside;
    if (isInside && std::abs(volumeA - volumeB) < 1e-6 * volumeA)
        findings.ExactMatch(a.id, b.id);
    else if (overlap.relation == solids::FirstInside)
        findings.Inside(a.id, b.id);
    else if (overlap.relation == solids::SecondInside)
        findings.Inside(b.id, a.id);
    else if (isCutBy(second, first))
        findings.CutThrough(a.id, b.id, overlap);
    else if (isCutBy(first, second))
        findings.CutThrough(b.id, a.id, overlap);
    else
        findings.Clash(a.id, b.id, overlap);
}

// A sheet with the face in its middle; null when the face has no area.
solids::Solid_t sheetOf(const geometry::PolymeshData_s& mesh, const std::vector<std::vector<int>>& face, double thickness) {
    Vector_c normal;
    const std::vector<int>& outline = face[0];
    for (size_t i = 2; i < outline.size(); ++i)
        normal += geometry::Cross(mesh.vertices[outline[i - 1]] - mesh.vertices[outline[0]],
                                  mesh.vertices[outline[i]] - mesh.vertices[outline[0]]);
    if (!(geometry::Length(normal) > 0)) return nullptr;
    const Vector_c half = geometry::Normalised(normal) * (thickness / 2);
    geometry::PolymeshData_s sheet;
    std::vector<std::vector<int>> top, bottom;
    for (const std::vector<int>& loop : face) {
        const int first = static_cast<int>(sheet.vertices.size()), count = static_cast<int>(loop.size());
        std::vector<int>&above = top.emplace_back(), &below = bottom.emplace_back();
        for (int i = 0; i < count; ++i) {
            // Vertex i of a loop becomes two, at first + 2i below and the next number above. The
            // remainder leads the last side back to the start: in a first loop of 4, i = 3 runs
            // from 6 to 0.
            const int low = first + 2 * i, nextLow = first + 2 * ((i + 1) % count);
            sheet.vertices.push_back(mesh.vertices[loop[i]] - half);
            sheet.vertices.push_back(mesh.vertices[loop[i]] + half);
            // Put in front, so that the bottom runs the other way round and faces away from the
            // top: 6 4 2 0 against 1 3 5 7.
            below.insert(below.begin(), low);
            above.push_back(low + 1);
            sheet.faces.push_back({{low, nextLow, nextLow + 1, low + 1}});
        }
    }
    sheet.faces.push_back(top);
    sheet.faces.push_back(bottom);
    return solids::FromMesh(sheet);
}

// Surveys and scans have faces that close nothing. They clash where they go through a body, not where they lie on it.
void testSurface(const Shape_s& surface, const Shape_s& body, const solids::Solid_t& solid, double tolerance, Findings_c& findings) {
    const auto isNear = [&](const std::vector<int>& outline) {
        geometry::Extrema_c box;
        for (const int vertex : outline) box.Add(surface.mesh.vertices[vertex]);
        const Vector_c &min = body.box.min, &max = body.box.max;
        return box.min.x <= max.x && box.max.x >= min.x && box.min.y <= max.y && box.max.y >= min.y && box.min.z <= max.z &&
               box.max.z >= min.z;
    };
    solids::Overlap_s all;
    for (const auto& face : surface.mesh.faces) {
        const solids::Solid_t sheet = isNear(face[0]) ? sheetOf(surface.mesh, face, tolerance) : nullptr;
        solids::Overlap_s overlap;
        if (!sheet) continue;
        if (!solids::FindOverlap(sheet, solid, overlap))
            return findings.Failed(surface.id, "it could not be compared with object " + std::to_string(body.id));
        // The sheet reaches half the tolerance to both sides. With 10, a face that lies on the
        // body has 5 of it inside and is dropped at the limit of 9; one that goes right through
        // has the full 10.
        for (const auto& piece : overlap.pieces)
            if (piece.width > 0.9 * tolerance) all.pieces.push_back(piece);
    }
    std::ranges::sort(all.pieces, std::ranges::greater(), &solids::Overlap_s::Piece_s::volume);
    if (!all.pieces.empty()) findings.Clash(surface.id, body.id, all);
}

// What the faces of a survey enclose together, without being a body. A wall may have an outline outside and one inside: what lies in both
// stands in the room.
void findEnclosed(const Input_s& input, const std::atomic<bool>& isStopped, Findings_c& findings) {
    const std::vector<Enclosure_s> enclosures = FindEnclosures(input);
    for (const Shape_s& one : input.shapes) {
        if (isStopped || enclosures.empty()) return;
        if (one.isSurface || !one.fault.empty() || one.box.IsEmpty()) continue;
        std::map<int32_t, std::vector<const Enclosure_s*>> around;  // by their groups
        for (const Enclosure_s& enclosure : enclosures)
            if (const int32_t group = input.shapes[enclosure.shape].group; input.IsTested(one.group, group) && enclosure.Holds(one))
                around[group].push_back(&enclosure);
        // What is within the wall lies in the outer outline alone, which makes 1, and is told;
        // what stands in the room lies in both, which makes 2, and isn't. Outlines of different
        // groups don't cancel each other out.
        for (const auto& [group, all] : around)
            if (all.size() % 2) findings.Inside(one.id, input.shapes[all.front()->shape].id);
    }
}

bool testAll(const Input_s& input, const char* control, Findings_c& findings) {  // false: stopped
    const std::vector<Pair_s> pairs = candidatesOf(input);
    // Made at full length at once: a mutex can't be moved, so the vector couldn't grow later.
    std::vector<Body_c> bodies(input.shapes.size());
    for (const auto& [a, b] : pairs) {
        bodies[a].ExpectPair();
        bodies[b].ExpectPair();
    }

    std::atomic<size_t> next = 0, done = 0;
    std::atomic<bool> isStopped = false;
    const auto work = [&] {
        // next++ gives each pair to one worker, and a number past the end ends the loop. A stop is
        // looked at before a pair is taken, so a pair in hand is still finished; done goes up
        // after its Release.
        for (size_t i; !isStopped && (i = next++) < pairs.size(); ++done) {
            const auto [a, b] = pairs[i];
            const Shape_s &one = input.shapes[a], &other = input.shapes[b];
            try {
                const solids::Solid_t first = bodies[a].Get(one), second = bodies[b].Get(other);
                if (first && second) {
                    test(one, other, first, second, input.tolerance, findings);
                } else if (first) {
                    testSurface(other, one, first, input.tolerance, findings);
                } else if (second) {
                    testSurface(one, other, second, input.tolerance, findings);
                } else {
                    // Two mere surfaces aren't compared with each other; instead, what kept them
                    // from being bodies is told.
                    bodies[a].TellFailure(one, findings);
                    bodies[b].TellFailure(other, findings);
                }
            } catch (const std::exception& problem) {
                // An exception that left the thread's function would end the whole process.
                findings.Failed(one.id, problem.what());
            }
            // Outside the try, so that a pair that threw is counted off as well.
            bodies[a].Release();
            bodies[b].Release();
        }
    };
    std::vector<std::jthread> workers;
    workers.emplace_back([&] {
        try {
            findEnclosed(input, isStopped, findings);
        } catch (const std::exception& problem) {
            findings.Failed(input.shapes.front().id, problem.what());
        }
        // Counted even after a failure, because the loop below waits for pairs.size() + 1.
        ++done;
    });
    // On 16 hardware threads this makes 8 workers; hardware_concurrency may also give 0, and then
    // there is still one.
    for (unsigned i = std::max(1u, std::thread::hardware_concurrency() / 2); i > 0; --i) workers.emplace_back(work);
    const size_t all = pairs.size() + 1;
    const uint32_t total = static_cast<uint32_t>(all);
    while (done < all && !isStopped) {
        // Waits 1 ms at first and up to 100 ms as more gets done, so a small job isn't held up by
        // the waiting.
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min<size_t>(100, 1 + done)));
        findings.Progress(static_cast<uint32_t>(done), total);
        isStopped = !tool_exist_file(control);
    }
    // Joins the workers, so that no finding comes after the last progress. After a stop this waits
    // for the pairs still in hand.
    workers.clear();
    if (!isStopped) findings.Progress(total, total);
    return !isStopped;
}

}  // namespace

extern "C" __attribute__((visibility("default"))) int doClashCheck(const char* data, const char* rules, const char* output,
                                                                   const char* control) {
    if (!data || !rules || !output || !control) return UnreadableInput;
    const std::unique_ptr<FILE, int (*)(FILE*)> sign(std::fopen(control, "r+b"), std::fclose);  // never made anew: it may be gone already
    if (!sign) return Stopped;
    std::fputc('1', sign.get());
    // Gets the mark into the file now; it could otherwise stay in the buffer until sign is closed
    // on return.
    std::fflush(sign.get());

    Input_s input;
    Findings_c findings(output);
    if (!findings.IsOpen() || !ReadInput(data, rules, input)) return UnreadableInput;
    const char* setting = std::getenv("CLASHCHECKWORKERMAXTOLERANCE");
    // Comes after ReadInput, so that this value has the last word. 0.005 gives 5 mm; a text that
    // is no number gives 0 and is ignored.
    if (const double metres = setting ? std::strtod(setting, nullptr) : 0; metres > 0) input.tolerance = metres * 1000;
    // Told here once, since the search for pairs and for enclosures leaves out shapes with a
    // fault.
    for (const Shape_s& shape : input.shapes)
        if (!shape.fault.empty()) findings.Failed(shape.id, shape.fault);
    return testAll(input, control, findings) ? Done : Stopped;
}
