// The clash engine: which bodies of the input file go into each other? The program that asks removes the control file to stop it.

#include <algorithm>
#include <atomic>
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <chrono>
#include <cstdlib>
#include <iterator>
#include <numeric>
#include <thread>

#include "fundora/file.h"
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
        box.Grow(-input.tolerance / 2);
        if (input.shapes[i].fault.empty() && !box.IsEmpty())
            boxes.push_back({{{box.min.x, box.min.y, box.min.z}, {box.max.x, box.max.y, box.max.z}}, i});
    }
    const bg::index::rtree<std::pair<Box_t, size_t>, bg::index::quadratic<16>> tree(boxes);
    std::vector<Pair_s> pairs;
    for (const auto& [box, a] : boxes)
        for (auto found = tree.qbegin(bg::index::intersects(box)); found != tree.qend(); ++found)
            if (a < found->second && input.IsTested(input.shapes[a].group, input.shapes[found->second].group))
                pairs.push_back({a, found->second});
    return pairs;
}

class Body_c {  // made for the first pair that needs it, and given back after the last one
public:
    void ExpectPair() { ++pairsLeft; }
    solids::Solid_t Get(const Shape_s& shape, Findings_c& findings) {
        const std::lock_guard lock(mutex);
        if (!solid && !hasFailed) {
            std::string reason;
            solid = solids::FromMesh(shape.mesh, &reason);
            if (!solid) {
                hasFailed = true;
                findings.Failed(shape.id, reason);
            }
        }
        return solid;
    }
    void Release() {
        const std::lock_guard lock(mutex);
        if (--pairsLeft == 0) solid.reset();
    }

private:
    std::mutex mutex;
    solids::Solid_t solid;
    int pairsLeft = 0;
    bool hasFailed = false;
};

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

bool isCutBy(const solids::Solid_t& body, const solids::Solid_t& tool) { return piecesOf(solids::Subtract(body, tool)) > piecesOf(body); }

void test(const Shape_s& a, const Shape_s& b, const solids::Solid_t& first, const solids::Solid_t& second, double tolerance,
          Findings_c& findings) {
    solids::Overlap_s overlap;
    if (!solids::FindOverlap(first, second, overlap))
        return findings.Failed(a.id, "it could not be compared with object " + std::to_string(b.id));
    std::erase_if(overlap.pieces, [&](const auto& piece) { return piece.width < tolerance; });
    if (overlap.pieces.empty()) return;
    const double volumeA = solids::GetMass(first).volume, volumeB = solids::GetMass(second).volume;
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

bool testAll(const Input_s& input, const char* control, Findings_c& findings) {  // false: stopped
    const std::vector<Pair_s> pairs = candidatesOf(input);
    std::vector<Body_c> bodies(input.shapes.size());
    for (const auto& [a, b] : pairs) {
        bodies[a].ExpectPair();
        bodies[b].ExpectPair();
    }

    std::atomic<size_t> next = 0, done = 0;
    std::atomic<bool> isStopped = false;
    const auto work = [&] {
        for (size_t i; !isStopped && (i = next++) < pairs.size(); ++done) {
            const auto [a, b] = pairs[i];
            const Shape_s &one = input.shapes[a], &other = input.shapes[b];
            try {
                const solids::Solid_t first = bodies[a].Get(one, findings), second = bodies[b].Get(other, findings);
                if (first && second) test(one, other, first, second, input.tolerance, findings);
            } catch (const std::exception& problem) {
                findings.Failed(one.id, problem.what());
            }
            bodies[a].Release();
            bodies[b].Release();
        }
    };
    std::vector<std::jthread> workers;
    for (unsigned i = std::max(1u, std::thread::hardware_concurrency() / 2); i > 0; --i) workers.emplace_back(work);
    const uint32_t total = static_cast<uint32_t>(pairs.size());
    while (done < pairs.size() && !isStopped) {
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min<size_t>(100, 1 + done)));
        findings.Progress(static_cast<uint32_t>(done), total);
        isStopped = !tool_exist_file(control);
    }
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
    std::fflush(sign.get());

    Input_s input;
    Findings_c findings(output);
    if (!findings.IsOpen() || !ReadInput(data, rules, input)) return UnreadableInput;
    const char* setting = std::getenv("CLASHCHECKWORKERMAXTOLERANCE");
    if (const double metres = setting ? std::strtod(setting, nullptr) : 0; metres > 0) input.tolerance = metres * 1000;
    for (const Shape_s& shape : input.shapes)
        if (!shape.fault.empty()) findings.Failed(shape.id, shape.fault);
    return testAll(input, control, findings) ? Done : Stopped;
}
