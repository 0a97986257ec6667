/*
 * Reads the two binary files front to back into an Input_s, turning metres into millimetres.
 * Reader_c hands out the values and throws CutOff_s when too few bytes are left. Damage within a
 * shape's own bytes only sets that shape's fault, and reading goes on with the next one; anywhere
 * else it makes ReadInput return false.
 */
#include "programs/clashcheck/shapes.h"

#include <array>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>
#include <span>

#include "fundora/file.h"
#include "geometry/vector_math.h"

namespace {

constexpr double millimetres = 1000;

struct CutOff_s {};

class Reader_c {
public:
    explicit Reader_c(std::string_view bytes) : bytes(bytes) {}

    template <class Value>
    Value Take() {
        Value value;
        // Copied rather than cast, as a value may start at any byte of the file.
        std::memcpy(&value, TakeBytes(sizeof(value)).data(), sizeof(value));
        return value;
    }
    std::string_view TakeBytes(size_t count) {
        if (count > bytes.size()) throw CutOff_s();
        const std::string_view taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }
    size_t TakeCount(size_t itemSize) {  // never more than there can be
        const size_t count = Take<uint32_t>();
        // Dividing can't overflow as count * itemSize might. With 40 bytes left and items of 4, 10
        // pass and 11 throw.
        if (count > bytes.size() / itemSize) throw CutOff_s();
        return count;
    }

private:
    // A view only: the string it was made from must outlive the reader.
    std::string_view bytes;
};

// The file's indexes count the corners as listed there; `corners` turns them into indexes of the
// merged vertices.
std::vector<int> takeLoop(Reader_c& from, const std::vector<int>& corners) {
    std::vector<int> loop(from.TakeCount(sizeof(uint32_t)));
    for (int& vertex : loop) {
        const uint32_t index = from.Take<uint32_t>();
        if (index >= corners.size()) throw CutOff_s();
        vertex = corners[index];
    }
    return loop;
}

using Placement_t = std::array<Vector_c, 4>;  // axes, origin

void readShape(std::string_view bytes, const Placement_t& placement, Shape_s& shape) {
    Reader_c from(bytes);
    const uint32_t vertices = from.Take<uint32_t>(), faces = from.Take<uint32_t>();
    // A face takes at least two numbers, its count of holes and the size of one loop, so larger
    // counts than this can't be true.
    if (vertices > bytes.size() / sizeof(Vector_c) || faces > bytes.size() / (2 * sizeof(uint32_t))) throw CutOff_s();
    const auto& [x, y, z, origin] = placement;
    std::map<std::array<double, 3>, int> places;  // some files repeat the corners for each face
    std::vector<int> corners;
    for (uint32_t i = 0; i < vertices; ++i) {
        const Vector_c p = from.Take<Vector_c>(), placed = (x * p.x + y * p.y + z * p.z + origin) * millimetres;
        // One NaN or infinity makes the whole sum one. A NaN would also break the order that the
        // map below relies on.
        if (!std::isfinite(placed.x + placed.y + placed.z)) {
            shape.fault = "a corner has no place";
            return;
        }
        // The size before push_back is the index a new vertex will get. Corners P, Q, P give 0, 1,
        // 0 and two vertices; only exactly equal places are merged.
        const auto [place, isNew] = places.try_emplace({placed.x, placed.y, placed.z}, static_cast<int>(shape.mesh.vertices.size()));
        corners.push_back(place->second);
        if (!isNew) continue;
        shape.mesh.vertices.push_back(placed);
        shape.box.Add(placed);
    }
    for (uint32_t i = 0; i < faces; ++i) {
        const uint32_t holes = from.Take<uint32_t>();
        auto& loops = shape.mesh.faces.emplace_back();
        // A face has one loop more than it has holes. The counter is 64 bits wide because a 32-bit
        // one could never exceed the largest `holes`, and the loop wouldn't end by itself.
        for (uint64_t loop = 0; loop <= holes; ++loop) loops.push_back(takeLoop(from, corners));
    }
}

Shape_s takeShape(Reader_c& from) {
    constexpr uint32_t body = 2, surface = 3;
    Shape_s shape;
    shape.id = from.Take<int32_t>();
    shape.group = from.Take<int32_t>();
    from.TakeBytes(6 * sizeof(double));  // the box before it was placed
    const Placement_t placement = from.Take<Placement_t>();
    const uint32_t type = from.Take<uint32_t>();
    // All bytes of the shape are taken before its type is judged, so the reader stands at the next
    // shape even if this one is unknown or damaged.
    const std::string_view bytes = from.TakeBytes(from.Take<uint32_t>());
    shape.isSurface = type == surface;
    if (type != body && type != surface) {
        shape.fault = "its form is unknown";
        return shape;
    }
    try {
        readShape(bytes, placement, shape);
    } catch (const CutOff_s&) {
        // The mesh may be half filled here, so look at the fault before using it.
        shape.fault = "its description is damaged";
    }
    return shape;
}

}  // namespace

bool ReadInput(const char* dataFile, const char* rulesFile, Input_s& input) {
    const std::optional<std::string> data = tools::LoadFile(dataFile), rules = tools::LoadFile(rulesFile);
    if (!data || !rules) return false;
    try {
        Reader_c from(*data);
        from.Take<uint32_t>();
        const uint32_t count = from.Take<uint32_t>();
        input.tolerance = from.Take<double>() * millimetres;
        for (uint32_t i = 0; i < count; ++i) input.shapes.push_back(takeShape(from));
        Reader_c fromRules(*rules);
        for (size_t left = fromRules.TakeCount(2 * sizeof(int32_t)); left > 0; --left) {
            const int32_t a = fromRules.Take<int32_t>(), b = fromRules.Take<int32_t>();
            // Groups 7 and 3 are kept as (3, 7), the order in which IsTested looks them up. A
            // repeated pair changes nothing.
            input.rules.insert(std::minmax(a, b));
        }
    } catch (const CutOff_s&) {
        // What was read until then stays in `input`.
        return false;
    }
    return true;
}
