/*
 * Gives bodies a key that stays the same when they are moved, so that the solid of one can serve
 * the others. FormOf writes a body as rounded integers relative to one of its own points and
 * hashes them. Forms_c looks the key up, and for a known one Moved_s::Make copies the finished
 * solid to the new place and renames the faces of its cuts. An empty form means that the body
 * cannot be compared; it is then built on its own.
 */
#include "voluma/form.h"

#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "geometry/vector_math.h"
#include "voluma/chords.h"

namespace solids {

namespace {

// Numbers are rounded far below what can be seen, so that the noise of far-away coordinates tells no bodies apart.
class Description_c {
public:
    // The buffer belongs to the thread, so a second description begun there would wipe the words
    // of one still in use.
    explicit Description_c(const Vector_c& origin) : origin(origin) { words.clear(); }
    ~Description_c() {
        if (words.capacity() > mostKept) words = {};
    }
    Description_c(const Description_c&) = delete;
    Description_c& operator=(const Description_c&) = delete;

    void Add(int64_t word) { words.push_back(word); }
    void Add(double value, double cell = 1e-5) {
        // NaN fails this comparison too, and one bad number makes the whole form empty. At the
        // usual cell 1e11 becomes 1e16, which still fits 64 bits.
        isUsable = isUsable && std::fabs(value) < 1e11;
        words.push_back(isUsable ? std::llround(value / cell) : 0);
    }
    void Add(const Vector_c& v, double cell = 1e-5) {
        Add(v.x, cell);
        Add(v.y, cell);
        Add(v.z, cell);
    }
    void AddPlace(const Vector_c& p) { Add(p - origin); }
    void Add(const Outline_s& outline) {
        // Counts go before their lists; otherwise loops of 3 and 5 points could read like loops of
        // 4 and 4.
        Add(int64_t(outline.loops.size()));
        for (const auto& loop : outline.loops) {
            Add(int64_t(loop.size()));
            for (const OutlinePoint_s& p : loop) {
                Add(p.y);
                Add(p.z);
                Add(int64_t(p.chamfer) * 2 + p.curve);
                // Sizes left over at a corner without a chamfer must not tell bodies apart.
                if (p.chamfer) {
                    Add(p.chamferX);
                    Add(p.chamferY);
                }
            }
        }
    }
    void Add(const Solid_c& solid, const Vector_c& by = {}) {
        Add(int64_t(solid.vertices.size()));
        for (const Vector_c& p : solid.vertices) AddPlace(p + by);
        for (const Face_s& face : solid.faces) {
            // Three numbers share one word; they stay apart as long as type and loop count are
            // below 32768.
            Add(int64_t(face.surface) << 32 | face.type << 16 | face.loopCount);
            for (int i = 0; i < face.loopCount; ++i) {
                const std::vector<int>& corners = solid.loops[size_t(face.firstLoop + i)].vertices;
                Add(int64_t(corners.size()));
                words.insert(words.end(), corners.begin(), corners.end());
            }
        }
    }

    Form_s Form() const {
        if (!isUsable) return {};
        const XXH128_hash_t hash = XXH3_128bits(words.data(), words.size() * sizeof words[0]);
        return {{hash.high64, hash.low64}, origin};
    }

private:
    static constexpr size_t mostKept = 1 << 16;

    const Vector_c origin;
    bool isUsable = true;
    static inline thread_local std::vector<int64_t> words;  // kept for its memory
};

}  // namespace

static bool isUncut(const Solid_t& shape) {
    // Such names carry the identifier of a cut that the body itself need not list, so Make could
    // not translate them for another body.
    const auto isOfCut = [](const std::string& name) { return name.starts_with('c') || name.starts_with('h'); };
    return shape && std::ranges::none_of(shape->faces, isOfCut, &Face_s::name);
}

static bool isComparable(const Body_s& body) {
    const bool isSwept = !body.path.empty();
    // Either a path or finished parts, not both and not neither. Null shapes are refused as well,
    // because describe dereferences them.
    return isSwept == (body.shapes.empty() && body.pieces.empty()) && std::ranges::all_of(body.shapes, isUncut) &&
           std::ranges::all_of(body.pieces, isComparable);
}

static void describe(const Body_s& body, Description_c& d) {
    for (const Solid_t& shape : body.shapes) d.Add(*shape);
    d.Add(int64_t(body.pieces.size()));
    for (const Body_s& piece : body.pieces) describe(piece, d);
    d.Add(body.start);
    d.Add(body.end);
    for (const auto& [place, outline] : body.between) {
        // A share of the length needs a finer cell: 1e-5 of a 20 m part would already be 0.2 mm.
        d.Add(place, 1e-9);
        d.Add(outline);
    }
    d.Add(int64_t(body.path.size()));
    for (const PathPoint_s& p : body.path) {
        d.AddPlace(p.p);
        d.Add(int64_t(p.chamfer));
        if (p.chamfer) {
            d.Add(p.chamferX);
            d.Add(p.chamferY);
        }
    }
    d.Add(body.up, 1e-9);
    for (const double value : {body.radius, body.warp1, body.warp2, body.warpStep, body.cambering, body.shortening}) d.Add(value);
    // Segments 12 with `curveUp` and accuracy -1 give 3072 + 128 + 127 = 3327; the mask keeps the
    // sign of the accuracy out of the other bits.
    d.Add(int64_t(body.segments) << 8 | body.curveUp << 7 | (body.accuracy & 0x7f));
    std::map<int, int64_t> numbers;  // holes of one bolt group have one name
    for (const Cut_s& cut : body.cuts) {
        d.Add(int64_t(cut.kind) << 1 | cut.round);
        // Sources are numbered as they first appear: 501, 777, 501 becomes 0, 1, 0. Bodies cut in
        // the same pattern by different objects thus share a form.
        d.Add(numbers.try_emplace(cut.source, int64_t(numbers.size())).first->second);
        if (cut.kind != Cut_s::Subtract && cut.kind != Cut_s::Add)  // whose bodies tell all
            for (const Vector_c& p : cut.p) d.AddPlace(p);
        for (const double value : {cut.size, cut.slotX, cut.slotY}) d.Add(value);
        if (cut.body) d.Add(*cut.body.solid, cut.body.by);
    }
}

Form_s FormOf(const Body_s& body) {
    if (!isComparable(body)) return {};
    // The origin is a point of the body itself and moves with it, which makes the words
    // independent of the place. Bodies without path, shapes and pieces were turned away above.
    Description_c d(!body.path.empty() ? body.path[0].p : body.shapes.empty() ? body.pieces[0].path[0].p : body.shapes[0]->vertices[0]);
    describe(body, d);
    // Other chords give other solids, so they become part of the key; the default ones add
    // nothing.
    if (const Chords_s& c = GetChords(); c != Chords_s())
        for (const double value : {c.tube, c.smallTube, c.smallTubeSize, c.polybeam, c.polybeamAngle, c.curvedBeam}) d.Add(value);
    return d.Form();
}

Pair_s PairOf(const Form_s& first, const Form_s& second) {
    constexpr double cell = 1e-5;
    // Two bodies moved together keep their pair; in exchanged order they give another.
    const Vector_c apart = second.place - first.place;
    return {{first.key, second.key}, {std::llround(apart.x / cell), std::llround(apart.y / cell), std::llround(apart.z / cell)}};
}

Solid_t Moved_s::Make(int object) const {
    auto solid = std::make_shared<Solid_c>();
    solid->vertices.reserve(like->vertices.size());
    for (const Vector_c& p : like->vertices) solid->vertices.push_back(p + by);
    solid->loops = like->loops;
    solid->faces = like->faces;
    for (Face_s& face : solid->faces) {
        face.solid = solid.get();
        // The plane moves along its normal: with normal 0, 0, 1 and a shift of 0, 0, 500 the
        // distance 200 becomes 700.
        face.distance += geometry::Dot(face.normal, by);
        if (cuts == newCuts || face.name.empty() || (face.name[0] != 'c' && face.name[0] != 'h')) continue;
        // Equal forms have their cuts in the same pattern, so a position in one list is valid in
        // the other: with cuts 501, 777 and new cuts 610, 620 the name h777 becomes h620. A number
        // not listed keeps its name.
        const auto cut = std::ranges::find(cuts, std::atoi(face.name.c_str() + 1));
        if (cut != cuts.end()) face.name = face.name[0] + std::to_string(newCuts[size_t(cut - cuts.begin())]);
    }
    solid->edges = like->edges;
    for (Edge_s& edge : solid->edges) edge.solid = solid.get();
    solid->box = {like->box.min + by, like->box.max + by};
    solid->object = object;
    solid->flags = like->flags;
    return solid;
}

namespace {

std::vector<int> cutsOf(const Body_s& body) {
    std::vector<int> cuts;
    for (const Cut_s& cut : body.cuts) cuts.push_back(cut.source);
    return cuts;
}

}  // namespace

Moved_s Forms_c::Find(const Body_s& body, const Form_s& form) {
    const Known_s* const known = form ? Find(form.key) : nullptr;
    return known ? Moved_s{known->solid, form.place - known->place, known->cuts, cutsOf(body)} : Moved_s();
}

// With a usable form `error` must not be null, since it is read after building.
Solid_t Forms_c::Build(const Body_s& body, const Form_s& form, std::string* error) {
    if (!form) return solids::Build(body, error);
    if (const Known_s* like = Find(form.key))
        return Moved_s{like->solid, form.place - like->place, like->cuts, cutsOf(body)}.Make(body.object);
    Solid_t solid = solids::Build(body, error);
    // A solid with an error is not kept: a later copy of it would come back without the message.
    if (solid && error->empty()) Keep(form.key, {solid, form.place, cutsOf(body)});
    return solid;
}

const Forms_c::Known_s* Forms_c::Find(const Form_s::Key_t& key) {
    if (const auto found = young.known.find(key); found != young.known.end()) return &found->second;
    const auto found = old.known.find(key);
    if (found == old.known.end()) return nullptr;
    // The entry is copied first because Keep may drop the old generation that holds it. Moving it
    // to the young one keeps forms in use from being forgotten.
    Keep(key, Known_s(found->second));
    return &young.known.at(key);
}

void Forms_c::Keep(const Form_s::Key_t& key, Known_s known) {
    constexpr size_t most = 200'000;  // some 30 MB
    // The limit is checked before adding, so one solid may exceed it; the next Keep then makes the
    // young generation the old one and drops the previous old one. A form not looked up in the
    // meantime is built anew.
    if (young.vertices > most) old = std::exchange(young, {});
    young.vertices += known.solid->vertices.size();
    young.known.insert_or_assign(key, std::move(known));
}

}  // namespace solids
