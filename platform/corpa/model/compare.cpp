/*
 * Turns parts, bars and assemblies into byte texts and 128-bit hashes that come out equal for
 * objects of the same make, wherever they lie in the model. For a part, Look caches its shape with
 * the places from which the solid reads the same, Content narrows these by what the part holds,
 * and PartKey hashes the outcome; AssemblyKey sets the members against the main part from the
 * places that are left. The Forms functions describe the same objects with real coordinates and
 * tolerances instead of grid cells. Basis_s keeps the settings of a comparison in the model's
 * metadata, and stateOf makes a number that tells whether an object has changed.
 */
#include "corpa/model/compare.h"

#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>
#include <sstream>
#include <utility>

#include "corpa/model/marks.h"
#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/model/rows.h"
#include "corpa/model/standard_parts.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "corpa/store/modelled.h"
#include "fundora/common.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "indexa/names_for_numbers.h"
#include "indexa/profile_manager.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

// Eight raw bytes for any whole number, so that numbers need no separator between them. The texts
// are only compared and hashed, so their order is by bytes and not by value: whatever picks the
// smallest text wants one fixed choice, not the smallest number.
void add(std::string& bytes, int64_t value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); }

// The length goes first, or neighbouring texts could run into each other: "ab" and "c" would give
// the same bytes as "a" and "bc".
void add(std::string& bytes, std::string_view text) {
    add(bytes, static_cast<int64_t>(text.size()));
    bytes.append(text);
}

void add(std::string& bytes, const Hash_t& hash) { bytes.append(reinterpret_cast<const char*>(hash.data()), sizeof hash); }

// Each text keeps its length in front, but their number is not written. Where the number matters
// the caller adds it, or another fixed field, itself.
void addSorted(std::string& bytes, std::vector<std::string> texts) {  // in an order that does not depend on identifiers
    std::ranges::sort(texts);
    for (const std::string& text : texts) add(bytes, std::string_view(text));
}

// Cells of a grid. What the same design gives twice must not fall into two of them, so the noise of far-away coordinates goes first.
int64_t cell(double value, double size) { return static_cast<int64_t>(std::floor(std::round(value * 1e3) / 1e3 / size + 0.5 + 1e-6)); }

// ---- A record as seen from the object itself

class Description_c : public store::FieldVisitor_i {
public:
    // Points and directions go into the bytes as grid cells, as seen through `toLocal`. Objects
    // that were moved or turned together with their system therefore give the same bytes, apart
    // from noise at the edge of a cell.
    Description_c(std::string& bytes, const geoMatrix4x3_t& toLocal, double tolerance = 0.01)
        : bytes(bytes), toLocal(toLocal), tolerance(tolerance) {}
    // Points are collected with their real coordinates and leave no trace in the bytes, and
    // directions are dropped. The bytes then tell what the object is and the list tells where,
    // which is how the Forms functions split a record into `what` and a spot.
    Description_c(std::string& bytes, std::vector<Vector_c>& places) : bytes(bytes), places(&places) {}  // as they lie in the model

    // The type is written first, so that records of two types with alike fields differ. `isBar`
    // has to be set before Visit, because Places decides by it which directions to pass over.
    void Add(const store::Record_s& record) {
        isBar = record.type == DB_REBAR;
        add(bytes, record.type);
        const_cast<store::Record_s&>(record).Visit(*this);  // reads only
    }

private:
    // Fields with these names are passed over, so a new field that must not influence the shape
    // has to be listed here. Callers that need one of them add it by hand: WhatPartIs the material
    // and finish, describeInside the grade of a bar, stateOf the name and the series.
    static bool IsOther(std::string_view name) {  // tells nothing of the shape
        static constexpr std::string_view names[]{"assembly",     "phase",     "lot",          "label",      "number",         "name",
                                                  "material",     "finish",    "group",        "partNumber", "assemblyNumber", "cover",
                                                  "castUnitType", "pourPhase", "assemblyType", "topFace",    "series",         "grade"};
        return std::ranges::find(names, name) != std::end(names);
    }
    template <class T>
    void Whole(std::string_view name, T value) {
        if (!IsOther(name)) add(bytes, static_cast<int64_t>(value));
    }
    void Value(std::string_view name, bool& value) override { Whole(name, value); }
    void Value(std::string_view name, int32_t& value) override { Whole(name, value); }
    void Value(std::string_view name, uint32_t& value) override { Whole(name, value); }
    void Value(std::string_view name, int64_t& value) override { Whole(name, value); }
    void Value(std::string_view name, std::string& value) override {
        if (!IsOther(name)) add(bytes, std::string_view(value));
    }
    void Numbers(std::string_view name, double* values, size_t count) override {
        // Grid cells of 0.01: 12.3449 is first rounded to 12.345, which gives 1234.5, and with the
        // added half and the small surplus the floor is 1235. Without that surplus a value that
        // lies on the border by design could fall to either side through noise in its last digits.
        for (size_t i = 0; i < count && !IsOther(name); ++i) add(bytes, cell(values[i], 0.01));
    }
    void NumberList(std::string_view name, std::vector<double>& values) override {
        // The size is written even if the name is one of those passed over; only the numbers
        // themselves are left out then.
        add(bytes, static_cast<int64_t>(values.size()));
        Numbers(name, values.data(), values.size());
    }
    void Reference(std::string_view, int32_t& id) override {  // only points have a place that counts here
        // An identifier would differ between two copies, so none is written. A reference to a
        // point counts by the place of that point; 0 and references to other records leave
        // nothing.
        if (const auto* point = id ? db().Get<db_point_s>(id) : nullptr) AddPoint(point->p);
    }
    void Places(std::string_view name, Vector_c* points, size_t count, bool directions) override {
        if (isBar && name == "up") return;  // only tells how the bar was turned: it is still the same one
        // A face direction of length 0 stands for one that was not set. It is passed over, so that
        // such a bar gives the same bytes as if the field did not exist.
        if (isBar && name.ends_with("Face") && geometry::Length(*points) < 0.5) return;  // bars of before had none
        // Unit directions get a grid of 1e-4, since the tolerance for points, in mm, would be far
        // too coarse for them. When places are collected they are left out altogether, because in
        // the model's system they would tell how the object is turned.
        for (size_t i = 0; i < count; ++i) {
            if (!directions)
                AddPoint(points[i]);
            else if (!places)
                AddLocal(geometry::TransformDirection(toLocal, points[i]), 1e-4);
        }
    }
    bool BeginStruct(std::string_view name) override { return !IsOther(name); }
    size_t BeginList(std::string_view, size_t size, size_t) override {
        // The count keeps lists apart whose elements give the same bytes when strung together, and
        // also those whose elements give no bytes at all, as with collected points.
        add(bytes, static_cast<int64_t>(size));
        return size;
    }

    void AddPoint(const Vector_c& p) {
        if (places)
            places->push_back(p);
        else
            AddLocal(geometry::TransformPoint(toLocal, p), tolerance);
    }
    void AddLocal(const Vector_c& p, double size) {
        for (const double value : {p.x, p.y, p.z}) add(bytes, cell(value, size));
    }

    std::string& bytes;
    const geoMatrix4x3_t toLocal{};
    double tolerance = 0.01;  // of points
    std::vector<Vector_c>* places = nullptr;
    bool isBar = false;
};

// A system that moves with the part, from its records alone.
geoTransformation_t systemOf(const db_part_s& part) {
    // A part without a start counts from the origin, and one without an end gets an end 1 mm
    // further along x, so that there is a direction in any case.
    const auto* a = db().Get<db_point_s>(part.start);
    const auto* b = db().Get<db_point_s>(part.end);
    Vector_c from = a ? a->p : Vector_c(), to = b ? b->p : from + Vector_c{1, 0, 0};
    // With a contour of two or more corners the first edge gives origin and direction, and the
    // start and end points are disregarded. The same plate drawn from another corner therefore has
    // another system here; the places found on its solid make up for that.
    if (part.contour.size() > 1) {
        from = part.contour[0].p;
        to = part.contour[1].p;
    }
    const Vector_c x = geometry::Normalised(to - from);
    // Takes from `up` its share along x, so that z stands square to the part. With x = (0.6, 0,
    // 0.8) and up = (0, 0, 1) the share is 0.8, which leaves (-0.48, 0, 0.36) and, normalised, z =
    // (-0.8, 0, 0.6).
    Vector_c z = geometry::Normalised(part.up - x * geometry::Dot(part.up, x));
    // A normalised vector has length 1 unless there was nothing to normalise, so 0.5 parts the two
    // cases. For a vertical part with `up` along it, x.y is 0 and z becomes (0, 1, 0).
    if (geometry::Length(z) < 0.5) {  // along the part: the direction that the placing takes then
        const Vector_c other = std::fabs(x.y) < 0.9 ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        z = geometry::Normalised(other - x * geometry::Dot(other, x));
    }
    // The second axis is z × x, which makes x, y, z right-handed. Were it turned round, mirrored
    // parts would be taken for equal ones.
    return geometry::CoordinateSystem(from, x, geometry::Cross(z, x));
}

// Types whose records change the solid of the part they refer to. describe reads exactly these
// besides the part itself, so a type that is missing here would let two different solids share one
// cached shape.
bool shapesParts(int type) {
    return type == DB_FITTING || type == DB_SCREW || type == DB_ANTIMATERIAL || type == DB_CUT || type == DB_ADDMATERIAL ||
           type == DB_WELD_CUT || type == DB_CHAMFER;
}

// Cuts, holes, chamfers and added material, with those that they have themselves.
void eachShaper(int part, const std::function<void(const store::Object_s&)>& visit, int depth = 0) {
    // Takes what refers to the part, whatever the field. Identifiers without a row and types that
    // don't shape are passed over.
    for (const int id : db().Referrers(part)) {
        const store::Object_s* row = db().Find(id);
        if (!row || !shapesParts(row->type)) continue;
        visit(*row);
        // These three are bodies that can be cut in turn, so their own shapers count too. Levels 0
        // to 4 are visited, which also ends the recursion if records refer to each other in a
        // circle.
        if (depth < 4 && (row->type == DB_ANTIMATERIAL || row->type == DB_ADDMATERIAL || row->type == DB_WELD_CUT))
            eachShaper(id, visit, depth + 1);
    }
}

bool areHolesAlone(const store::Object_s& row) {  // without bolts
    const auto* bolts = recordOf<db_bolt_s>(&row);
    return bolts && bolts->structure & 1;
}

// What user attributes tell of holes without bolts, as that they are tapped: then the part is another one. Those of bolts don't.
using TellHoles_t = std::function<std::string(int holes)>;

// The part in its own system, as its records tell it. Equal descriptions are equal shapes.
std::string describe(int id, const db_part_s& part, const geoTransformation_t& system, const TellHoles_t& tell = {}) {
    std::string bytes;
    bytes.reserve(768);
    // Everything is written in the part's own system, so copies that stand elsewhere or are turned
    // give equal bytes. Look relies on this to find a shape that was made for another copy without
    // asking for a solid.
    Description_c(bytes, system.toLocal).Add(part);
    std::vector<std::string> shapers;
    // Every shaper gets a text of its own and the texts are sorted afterwards, so the order in
    // which cuts and holes were made doesn't count. What `tell` adds goes into the text of that
    // one hole group and stays with it through the sorting.
    eachShaper(id, [&](const store::Object_s& row) {
        Description_c(shapers.emplace_back(), system.toLocal).Add(*row.record);
        if (tell && areHolesAlone(row)) shapers.back() += tell(row.id);
    });
    addSorted(bytes, std::move(shapers));
    return bytes;
}

// The bars in a part and the treatments on it.
Ids_t insideOf(int part, bool bars, bool treatments) {
    Ids_t ids = db().Referrers(part);
    std::erase_if(ids, [&](int id) {
        const int type = db().Find(id)->type;
        return !(type == DB_REBAR && bars) && !(type == DB_SURFACING && treatments);
    });
    return ids;
}

// By its record, so also by how it was drawn.
void describeInside(std::string& bytes, const store::Object_s& row, const geoMatrix4x3_t& toLocal, double tolerance) {
    // Grade and material are among the names that Description_c passes over, so they are added
    // here. The `up` of a bar is passed over as well; what remains of it is the mark for a mirror
    // image.
    Description_c(bytes, toLocal, tolerance).Add(*row.record);
    if (const auto* bar = recordOf<db_rebar_s>(&row)) {
        add(bytes, std::string_view(bar->grade));
        if (objects::IsMirrorImage(*bar)) add(bytes, 1);
    }
    if (const auto* surface = recordOf<db_surface_s>(&row)) add(bytes, std::string_view(surface->material));
}

// All of a treatment but where it lies. How a view shows its colour and openings makes no other piece.
db_surface_s withoutPlace(db_surface_s surface) {
    // Works on a copy, as the parameter is taken by value. The callers bring the place back in
    // another way: describeTreated by the corners covered, FormsOfPart by putting the contour back
    // and looking at the face name.
    surface.face.clear();
    surface.contour.clear();
    if (objects::IsCoat(surface.id)) surface.colour = surface.cutByFatherCuts = 0;
    return surface;
}

// By the corners and the side of what it covers: plates that are turned in their plane have their ribs alike, whichever edge was drawn
// first.
void describeTreated(std::string& bytes, const db_surface_s& surface, const geoMatrix4x3_t& toLocal, double tolerance) {
    Description_c(bytes, toLocal, tolerance).Add(withoutPlace(surface));
    add(bytes, std::string_view(surface.material));
    // One text per corner: its place in cells of the tolerance, the outward direction coarsely,
    // then the chamfer with its two values. After sorting, a rectangle gives the same four texts
    // whichever corner it was begun at and whichever way round it runs.
    std::vector<std::string> corners;
    for (const objects::TreatedArea_s& area : objects::TreatedAreas(surface))
        for (const db_corner_s& corner : area.contour) {
            const Vector_c p = geometry::TransformPoint(toLocal, corner.p), out = geometry::TransformDirection(toLocal, area.outward);
            std::string& text = corners.emplace_back();
            for (const double value : {p.x, p.y, p.z}) add(text, cell(value, tolerance));
            for (const double value : {out.x, out.y, out.z}) add(text, cell(value, 0.1));
            add(text, corner.chamfer);
            for (const double value : {corner.x, corner.y}) add(text, cell(value, 0.01));
        }
    addSorted(bytes, std::move(corners));
}

// ---- Bars as they lie in the concrete, whatever objects they belong to and from whichever side these were drawn

struct CastBar_s {
    std::string what;              // all but its shape and place
    std::vector<Vector_c> points;  // in the model's system
    std::vector<double> radii;
};

// Gives one text for a bar and the same bar drawn from its other end: both readings are made and
// the smaller one is kept. `what` stands in front, so bars of different size or grade differ
// whatever their shape.
std::string textOf(const CastBar_s& bar, const geoMatrix4x3_t& toLocal, double tolerance) {
    std::vector<std::array<int64_t, 3>> places;
    for (const Vector_c& point : bar.points) {
        const Vector_c p = geometry::TransformPoint(toLocal, point);
        places.push_back({cell(p.x, tolerance), cell(p.y, tolerance), cell(p.z, tolerance)});
    }
    std::vector<int64_t> radii;
    for (const double radius : bar.radii) radii.push_back(cell(radius, 0.01));
    // Captures the two lists by reference. The second call, after both were reversed, therefore
    // reads the bar from its other end. Points and radii must be reversed together, or a radius
    // would move to another bend.
    const auto read = [&] {
        std::string bytes(reinterpret_cast<const char*>(places.data()), places.size() * sizeof places[0]);
        return bytes.append(reinterpret_cast<const char*>(radii.data()), radii.size() * sizeof radii[0]);
    };
    const std::string forwards = read();
    std::ranges::reverse(places);
    std::ranges::reverse(radii);
    return bar.what + std::min(forwards, read());
}

using CastObject_t = std::vector<CastBar_s>;  // a loose bar, or all wires of a mesh

std::vector<CastObject_t> castBars(const db_rebar_s& rebar) {
    objects::Bars_s made = objects::MakeBars(rebar);
    const bool isMesh = objects::IsMesh(rebar);
    std::string what;
    add(what, std::string_view(rebar.grade));
    // A mesh is told by its catalogue name and other bars by their size. The diameter that each
    // wire really got is added further down, so meshes of the same name with different wires still
    // differ.
    add(what, std::string_view(isMesh ? rebar.catalogName : rebar.size));
    add(what, cell(rebar.tension, 0.01));
    std::vector<CastObject_t> all;
    for (std::vector<reinforcement::Bar_s>* bars : {&made.longitudinal, &made.cross})
        for (size_t i = 0; i < bars->size(); ++i) {
            reinforcement::Bar_s& bar = (*bars)[i];
            // A mesh stays one object with all its wires, while each other bar becomes an object
            // of its own. So a group of four bars equals four single bars in the same places, but
            // a mesh does not equal loose bars.
            if (all.empty() || !isMesh) all.emplace_back();
            CastBar_s& cast = all.back().emplace_back(what, std::move(bar.points), std::move(bar.radii));
            add(cast.what, cell(bar.diameter, 0.01));
            add(cast.what, i < made.debonded.size() && made.debonded[i]);
        }
    return all;
}

void addAttribute(std::string& bytes, const store::Object_s* row, const std::string& name) {
    // A missing row or attribute adds nothing, not even the name, so an attribute that is absent
    // differs from one with an empty text. Where there is a value the name goes before it, or the
    // same value under another attribute would look alike.
    const store::Value_t* value = row ? row->Attribute(name) : nullptr;
    if (!value) return;
    add(bytes, std::string_view(name));
    if (const auto* text = std::get_if<std::string>(value)) add(bytes, std::string_view(*text));
    if (const auto* whole = std::get_if<int32_t>(value)) add(bytes, *whole);
    if (const auto* real = std::get_if<double>(value)) add(bytes, cell(*real, 1e-3));
}

// ---- Solids in a place and direction of their own

using HoleSizes_t = std::map<std::string, std::string>;  // by the names of the faces that they have in the solid

// Moves the place to the corner of the box.
std::string edgesSeenFrom(const solids::Solid_c& solid, geoMatrix4x3_t& place, double tolerance, const HoleSizes_t& holes) {
    std::vector<Vector_c> points;
    geometry::Extrema_c box;
    // Sees all vertices from the given place and takes their box. Shifting the place by the lowest
    // corner puts that corner at the origin, so the text no longer depends on where the solid
    // lies. The caller's `place` is changed as well, and MakeShape goes on to store it in this
    // shifted form.
    for (const Vector_c& vertex : solid.vertices) {
        points.push_back(geometry::TransformPoint(place, vertex));
        box.Add(points.back());
    }
    place.t = place.t - box.min;
    using Cell_t = std::array<int64_t, 3>;
    std::vector<Cell_t> cells;
    for (const Vector_c& p : points)
        cells.push_back({cell(p.x - box.min.x, tolerance), cell(p.y - box.min.y, tolerance), cell(p.z - box.min.z, tolerance)});
    std::vector<std::pair<Cell_t, Cell_t>> edges;
    for (const solids::Edge_s& edge : solid.edges) {
        // An edge has no direction here: the lower of its two cells comes first. Edges whose ends
        // share a cell say nothing at this tolerance and are dropped.
        const auto [low, high] = std::minmax(cells[static_cast<size_t>(edge.a)], cells[static_cast<size_t>(edge.b)]);
        if (low != high) edges.emplace_back(low, high);
    }
    std::ranges::sort(edges);
    // Each edge takes the same number of bytes, six whole numbers of eight bytes, so the sorted
    // list can be taken as it lies in memory.
    std::string text(reinterpret_cast<const char*>(edges.data()), edges.size() * sizeof edges[0]);
    // The edges are cut to the tolerance, so two near diameters may look the same in them. The
    // exact sizes are added for that reason. With one size its text is enough, since the edges
    // show where the holes are; with several, the lowest corner of each hole face tells which size
    // sits where.
    std::set<std::string> sizes;
    std::vector<std::string> drilled;  // where which size is
    for (const solids::Face_s& face : solid.faces) {
        const auto size = face.name.starts_with('h') ? holes.find(face.name) : holes.end();
        if (size == holes.end()) continue;
        sizes.insert(size->second);
        const std::vector<int>& corners = solid.loops[static_cast<size_t>(face.firstLoop)].vertices;
        const Cell_t& lowest =
            cells[static_cast<size_t>(std::ranges::min(corners, {}, [&](int i) { return cells[static_cast<size_t>(i)]; }))];
        drilled.emplace_back(reinterpret_cast<const char*>(lowest.data()), sizeof lowest).append(size->second);
    }
    for (const std::string& size : sizes) text += size;
    if (sizes.size() > 1) addSorted(text, std::move(drilled));
    return text;
}

// Applies to a point p as second(first(p)): the rotations are multiplied and the origin of `first`
// is carried through `second`. The order matters; `after(place, system.toGlobal)`, for example,
// leads from the part's own system through the model to the place.
geoMatrix4x3_t after(const geoMatrix4x3_t& second, const geoMatrix4x3_t& first) {  // first, then second
    geoMatrix4x3_t result;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            result.r[i][j] = 0;
            for (int k = 0; k < 3; ++k) result.r[i][j] += second.r[i][k] * first.r[k][j];
        }
    result.t = geometry::TransformPoint(second, first.t);
    return result;
}

// The columns of the rotation are the images of the axes, so a system with this origin and these
// first two axes has `m` as its way out and the inverse as its way in. This holds only for
// right-handed rotations without scaling, since the third axis is rebuilt from the other two.
geoMatrix4x3_t inverse(const geoMatrix4x3_t& m) {
    return geometry::CoordinateSystem(m.t, {m.r[0][0], m.r[1][0], m.r[2][0]}, {m.r[0][1], m.r[1][1], m.r[2][1]}).toLocal;
}

// By where the axes end at a distance.
void addDirections(std::string& bytes, const geoMatrix4x3_t& at, double reach = 100, double tolerance = 1) {
    // Two axes are enough, as the third follows from them. An axis is judged by where its end lies
    // at distance `reach`: with 100 and a tolerance of 1, a turn of one degree moves the end by
    // about 1.7 and changes the cell.
    for (int i = 0; i < 2; ++i)
        for (const double value : {at.r[0][i], at.r[1][i], at.r[2][i]}) add(bytes, cell(value * reach, tolerance));
}

// The distance from the endless line through the axis must be more than 1 mm. A point nearer than
// that has no usable direction from the axis, and turnedAround could not be built on it.
bool isBeside(const Axis_s& axis, const Vector_c& point) {
    constexpr double onAxis = 1;
    return geometry::Length(geometry::Cross(point - axis.start, geometry::Normalised(axis.end - axis.start))) > onAxis;
}

// Turns the model around the axis until `point` lies where `direction` leads from there.
geoMatrix4x3_t turnedAround(const Axis_s& axis, const Vector_c& point, const Vector_c& direction) {
    const Vector_c along = geometry::Normalised(axis.end - axis.start);
    // A system that has the axis as x and the part of `v` square to the axis as y. Going into the
    // system of `point` and out of that of `direction` is a pure turn: the axis stays where it is.
    // Neither may run along the axis, which PlacesTowards sees to before it calls.
    const auto system = [&](const Vector_c& v) {
        return geometry::CoordinateSystem(axis.start, along, geometry::Normalised(v - along * geometry::Dot(v, along)));
    };
    return after(system(direction).toGlobal, system(point - axis.start).toLocal);
}

// Countersinks of a part, which its solid doesn't have: each as a point over the face, as far away as the head is wide.
std::vector<Vector_c> sinksIn(int part) {
    std::vector<Vector_c> sinks;
    for (const int id : db().Referrers(part, DB_SCREW)) {
        const auto* bolt = db().Get<db_bolt_s>(id);
        Hole_s hole;
        if (!::catalogs::BoltCatalog_i::Get()->IsCountersunkStandard(bolt->standard) || !Model_i::Get()->GetHole(id, part, hole) ||
            !hole.countersunk)
            continue;
        const Vector_c axis = geometry::TransformDirection(objects::BoltSystem(*bolt).toGlobal, {0, 0, 1});
        // One point holds both the side of the sink and its width, so placesOf can write it like
        // any mark. The points are in the model's system and still have to be brought into a place
        // of the part.
        for (const Vector_c& head : objects::HeadsOn(*bolt, part)) sinks.push_back(head + axis * hole.countersink[0]);
    }
    return sinks;
}

// The tolerance joins lengths that a saw can't tell apart. Two drills are always two.
HoleSizes_t holeSizesIn(int part, const TellHoles_t& tell = {}) {
    HoleSizes_t sizes;
    for (const int id : db().Referrers(part, DB_SCREW)) {
        const auto* bolt = db().Get<db_bolt_s>(id);
        // The position of the part in the bolt's list picks its bit in `slots`: with slots 5,
        // binary 101, the first and the third part are slotted and the second is not. Studs make
        // no hole, and bolts that refer to the part without listing it are passed over.
        const auto at = std::ranges::find(bolt->parts, part);
        if (at == bolt->parts.end() || ::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard)) continue;
        const bool isSlotted = bolt->slots >> (at - bolt->parts.begin()) & 1, isOversized = isSlotted && bolt->slotType == 1;
        // Sorted, so that a slot of 10 by 0 and one of 0 by 10 have the same size. Which way the
        // slot runs is left to the edges of the solid.
        const auto [narrow, wide] = std::minmax(bolt->slotX, bolt->slotY);
        std::string& text = sizes["h" + std::to_string(id)];
        // Without a hole diameter the size of the bolt stands in. A hole of 22 that is oversized
        // by 4 gives 26, so cell 260, followed by two zeros; the same hole as a slot of 10 by 0
        // gives 220, 0, 100.
        add(text, cell((bolt->hole > 0 ? bolt->hole : bolt->size) + (isOversized ? bolt->slotX : 0), 0.1));
        for (const double longer : {narrow, wide}) add(text, cell(isSlotted && !isOversized ? longer : 0, 0.1));
        if (tell && areHolesAlone(*db().Find(id))) text += tell(id);
    }
    return sizes;
}

std::vector<std::string> placesOf(const std::vector<Vector_c>& points, const geoMatrix4x3_t& toLocal, double tolerance) {
    std::vector<std::string> texts;
    for (const Vector_c& point : points) {
        const Vector_c p = geometry::TransformPoint(toLocal, point);
        std::string& text = texts.emplace_back();
        for (const double value : {p.x, p.y, p.z}) add(text, cell(value, tolerance));
    }
    return texts;
}

bool isColumn(const geoTransformation_t& system) { return std::fabs(system.toGlobal.r[2][0]) > 0.99996; }  // within half a degree

}  // namespace

// Proposes directions from which to read a solid: z out of one of its largest faces and x along
// one of that face's longest edges. Copies of a solid get the same proposals however they lie. The
// origin is left at zero, so whoever uses a place must still move it to the corner of the box. A
// solid without faces gives an empty list, for which the callers use the part's own system.
std::vector<geoMatrix4x3_t> suggestedPlaces(const solids::Solid_c& solid, size_t most, double tolerance) {
    const auto pointsOf = [&](const solids::Face_s& face) {
        std::vector<Vector_c> points;
        for (const int vertex : solid.loops[static_cast<size_t>(face.firstLoop)].vertices)
            points.push_back(solid.vertices[static_cast<size_t>(vertex)]);
        return points;
    };
    const auto areaOf = [&](const std::vector<Vector_c>& points) {
        // Adds up the triangles seen from the first corner. A rectangle of 300 by 100 gives two
        // cross products of 30000, and half their sum is its area. Just the first loop of a face
        // is taken, so openings in it don't make it smaller.
        Vector_c sum;
        for (size_t i = 0; i < points.size(); ++i)
            sum += geometry::Cross(points[i] - points[0], points[(i + 1) % points.size()] - points[0]);
        return geometry::Length(sum) / 2;
    };
    double largest = 0;
    for (const solids::Face_s& face : solid.faces) largest = std::max(largest, areaOf(pointsOf(face)));
    std::vector<geoMatrix4x3_t> places;
    for (const solids::Face_s& face : solid.faces) {
        const std::vector<Vector_c> points = pointsOf(face);
        double longest = 0, around = 0;
        const auto edge = [&](size_t i) { return points[(i + 1) % points.size()] - points[i]; };
        for (size_t i = 0; i < points.size(); ++i) {
            longest = std::max(longest, geometry::Length(edge(i)));
            around += geometry::Length(edge(i));
        }
        // Nearly largest faces have to count too, or rounding would give one copy a candidate that
        // the other lacks. For 300 by 100 with a tolerance of 0.5 the limit lies at 29970 - 800 *
        // 0.5 = 29570.
        if (areaOf(points) < largest * 0.999 - around * tolerance) continue;
        for (size_t i = 0; i < points.size() && places.size() < most; ++i) {
            // For the same reason edges a little shorter than the longest are taken as well: with
            // a tolerance of 0.5, those up to 1.1 mm shorter.
            if (geometry::Length(edge(i)) < longest - 0.1 - 2 * tolerance) continue;
            const Vector_c x = geometry::Normalised(edge(i));
            const Vector_c z = geometry::Normalised(face.normal - x * geometry::Dot(face.normal, x));
            places.push_back(geometry::CoordinateSystem({}, x, geometry::Cross(z, x)).toLocal);
        }
    }
    return places;
}

// Equal bytes give equal hashes; the reverse is taken for granted at 128 bits. The high half is at
// index 0, which signOf uses, and the low half at index 1, which stateOf uses. Stored states
// change if the two are swapped.
Hash_t hashOf(std::string_view bytes) {
    const XXH128_hash_t hash = XXH3_128bits(bytes.data(), bytes.size());
    return {hash.high64, hash.low64};
}

std::string textOfHash(const Hash_t& hash) {
    // Two halves of 16 hexadecimal digits and the closing zero make 33 characters. Leading zeros
    // are kept, so the text has the same length for any hash.
    char text[33];
    std::snprintf(text, sizeof text, "%016llx%016llx", static_cast<unsigned long long>(hash[0]), static_cast<unsigned long long>(hash[1]));
    return text;
}

const std::string& Comparer_c::ProfileName(const std::string& profile) {
    // The entry starts with the name itself and is replaced on first use if there is a profile
    // manager. Later calls find it in the map, so the catalogue is asked once for each name.
    const auto [entry, isNew] = profiles.emplace(profile, profile);
    if (isNew && ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager()) entry->second = ::catalogs::ProfileNameForNumbers(profile);
    return entry->second;
}

std::string Comparer_c::FreeAttributes(int object) {
    std::string bytes;
    for (const numFreeODAttribute_s& attribute : settings.freeAttributes) addAttribute(bytes, db().Find(object), attribute.name);
    return bytes;
}

// The dialog hands over 1.01 for 1 mm. Lengths that lists show as the same millimetres fall into one cell of 1 mm, but not of 1.01.
double Comparer_c::Tolerance(double wanted) const {
    // Nothing goes below 0.01, not even a wish for 0, which stateOf uses to get the finest grid.
    const double tolerance = std::max({wanted, settings.smallTolerance, 0.01});
    // Rounds down to steps of 0.05: 1.01 gives 20.2, so 20 steps and 1.0, while 0.5 stays 0.5
    // thanks to the small surplus. Tolerances under 0.1 would lose too much by this and stay as
    // they are, as do those for keys made as drawn.
    return tolerance < 0.1 || isOfBefore ? tolerance : std::floor(tolerance * 20 + 1e-6) / 20;
}

// Concrete parts take `tolerance1`, parts of a known material other than steel `tolerance3`, and
// steel, unknown materials and objects that are no parts `tolerance`. Bars use `tolerance2` and
// don't come through here. If the three are equal, the material need not be looked up.
double Comparer_c::ToleranceOf(int id) {
    constexpr int steel = 1;
    const auto* part = db().Get<db_part_s>(id);
    const bool areAllOne = settings.tolerance == settings.tolerance1 && settings.tolerance == settings.tolerance3;
    if (!part || areAllOne) return Tolerance(settings.tolerance);
    if (objects::isConcretePart(*part)) return Tolerance(settings.tolerance1);
    int type = 0;
    const bool isOther = ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part->material, type) && type != steel;
    return Tolerance(isOther ? settings.tolerance3 : settings.tolerance);
}

// ---- Parts

namespace {
std::string namesThatLieAnyWay() {
    return options::Instance() ? options::Instance()->GetString("QZ_EXCLUDED_PARTS_IN_ORIENTATIONAL_NUMBERING") : "";
}

bool mayLieAnyWay(int part) {  // by its name, whatever the settings say
    const std::string names = namesThatLieAnyWay();
    const auto* record = names.empty() ? nullptr : db().Get<db_part_s>(part);
    // Reads the list piece by piece between semicolons, with blanks around a piece trimmed: "A; B"
    // is tried as "A" and then as "B". An empty list leaves `record` null, so the loop isn't
    // entered.
    for (size_t at = 0; record && at < names.size();) {
        const size_t end = std::min(names.find(';', at), names.size());
        if (tools::MatchesPattern(record->name, std::string(tools::Trimmed(std::string_view(names).substr(at, end - at))))) return true;
        at = end + 1;
    }
    return false;
}

constexpr size_t mostOfRound = 160;  // tubes up to 2.5 m have fewer places, and so look the same in each quarter

double spanOf(const solids::Solid_c& solid) {
    // All pairs are compared, at most 79800 of them with 400 vertices. Solids with more give 0,
    // which stands for not known and not for a small part.
    constexpr size_t most = 400;
    double span = 0;
    for (size_t i = 0; i < solid.vertices.size() && solid.vertices.size() <= most; ++i)
        for (size_t j = 0; j < i; ++j) {
            const Vector_c way = solid.vertices[i] - solid.vertices[j];
            span = std::max(span, geometry::Dot(way, way));
        }
    return std::sqrt(span);
}

}  // namespace

bool Comparer_c::KeepsDirection(int part, const geoTransformation_t& system) const {
    // A column is judged by its own setting and everything else by the one for beams. A name on
    // the list of parts that may lie any way overrules both.
    return (isColumn(system) ? settings.columnOrientation : settings.beamOrientation) && !mayLieAnyWay(part);
}

Comparer_c::Shape_s Comparer_c::MakeShape(int id, const geoTransformation_t& system, const Hash_t& description, double tolerance,
                                          bool isAsDrawn, bool tellsHoleSizes) {
    // The mode must be set before the solid is asked for, since `sol_create` is given no mode of
    // its own. Without compared holes the bolt holes are left out of the solid, so they can't
    // divide parts.
    const solids::SolidMode mode(settings.holes ? solids::ModeUsual : solids::ModeUsual & ~solids::ModeBoltHoles);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    // Without a solid the hash of the records serves as the key, and the part's own system as its
    // one place. Such parts are equal only if their records are.
    if (!solid || solid->vertices.empty()) return {description, {geoMatrix4x3_t()}};

    const bool keepsDirection = KeepsDirection(id, system), isRound = hasRoundBody(id);
    const size_t most = !isAsDrawn && isRound ? mostOfRound : 64;
    const HoleSizes_t holes = tellsHoleSizes ? holeSizesIn(id, [this](int one) { return FreeAttributes(one); }) : HoleSizes_t();
    Shape_s shape;
    std::string smallest;
    for (const solids::Solid_t& one : isAsDrawn ? std::vector{solid} : solidsToCompare(id, solid)) {
        std::vector<geoMatrix4x3_t> candidates;
        // A part that keeps its direction is read from its own system alone. Otherwise the
        // candidates come from the solid, and from the own system just when the solid offers none.
        if (!keepsDirection) candidates = suggestedPlaces(*one, most);
        if (candidates.empty()) candidates.push_back(system.toLocal);
        for (geoMatrix4x3_t& place : candidates) {
            const std::string seen = edgesSeenFrom(*one, place, tolerance, holes);
            // Keeps the smallest text and all places that give it, which are the ways of turning
            // the solid into itself. A plain plate of 300 x 100 x 10 has four candidates, two big
            // faces with two long edges each, all with the same text: four places. With a hole
            // near one corner the four texts differ and one place remains.
            if (!shape.places.empty() && seen > smallest) continue;
            if (seen != smallest || shape.places.empty()) {
                smallest = seen;
                shape.places.clear();
            }
            // Stored as the way from the part's own system to the place, without the model in
            // between. That is why a cached shape can serve a copy that stands elsewhere; Content
            // puts the model back with the system of the part at hand.
            shape.places.push_back(after(place, system.toGlobal));
        }
    }
    shape.key = hashOf(smallest);
    if (!isRound) shape.span = spanOf(*solid);  // where the corners of a tube lie, tells nothing
    // The axis is kept in the part's own system too, for the same reason as the places. A shape
    // read as drawn, or one that must keep its direction, has none and is then handled like any
    // other solid.
    if (const auto axis = isAsDrawn || keepsDirection ? std::nullopt : axisOfRevolution(id))
        shape.axis = Axis_s{geometry::TransformPoint(system.toLocal, axis->start), geometry::TransformPoint(system.toLocal, axis->end)};
    const geoMatrix4x3_t toOwn = after(shape.places.front(), system.toLocal);
    // Doubles `reach` until it covers the vertex farthest from the corner. In steps of two a small
    // difference in length seldom changes it. PlaceText uses it as the lever at which directions
    // are compared, so long parts are held to a finer angle.
    for (const Vector_c& vertex : solid->vertices)
        for (const double far = geometry::Length(geometry::TransformPoint(toOwn, vertex)); shape.reach < far;) shape.reach *= 2;
    return shape;
}

Comparer_c::Place_s Comparer_c::Look(int id, bool isAsDrawn) {
    const auto* part = db().Get<db_part_s>(id);
    if (!part) return {};
    Place_s place;
    place.system = systemOf(*part);
    const bool tellsHoleSizes = settings.holes && !isAsDrawn;
    std::string bytes =
        describe(id, *part, place.system, tellsHoleSizes ? [this](int holes) { return FreeAttributes(holes); } : TellHoles_t());
    // The key has to tell columns from other parts, since KeepsDirection goes by another setting
    // for them, while the description in the part's own system looks the same for both.
    add(bytes, isColumn(place.system));
    const double tolerance = ToleranceOf(id);
    add(bytes, cell(tolerance, 1e-3));
    // Reading as drawn makes a difference for round bodies and parts with holes. The others drop
    // the wish here and share the entry of the ordinary look.
    isAsDrawn = isAsDrawn && (hasRoundBody(id) || hasHoles(id));
    if (isAsDrawn || !tellsHoleSizes) add(bytes, isAsDrawn + 2 * tellsHoleSizes);

    const Hash_t key = hashOf(bytes);
    auto found = shapes.find(key);
    if (found == shapes.end()) found = shapes.emplace(key, MakeShape(id, place.system, key, tolerance, isAsDrawn, tellsHoleSizes)).first;
    // The address of the entry is handed out, and BarsIn even uses it as part of a key. The
    // container must therefore leave its elements in place when it grows, and an entry must not be
    // removed while the comparer is in use.
    place.shape = &found->second;
    return place;
}

// Names each size once, in sorted order, so one hole of 22 and ten of them give the same text.
// User attributes of holes are not asked for here. A part without holes gives an empty text.
std::string HoleSizesOf(int part) {
    std::set<std::string> sizes;
    for (const auto& [face, size] : holeSizesIn(part)) sizes.insert(size);
    std::string text;
    for (const std::string& size : sizes) text += size;
    return text;
}

Hash_t Comparer_c::Shape(int part) {
    const Place_s place = Look(part);
    return place.shape ? place.shape->key : Hash_t{};
}

namespace {

std::vector<Vector_c> marksOn(int part) {  // in the model's system
    std::vector<Vector_c> marks, lines;
    // Without rules for marks the handlers need not be asked for each part.
    if (!markRules()) return marks;
    Model_i::Get()->GetPopMarkPoints(part, marks);
    Model_i::Get()->GetScribingPoints(part, lines);
    marks.insert(marks.end(), lines.begin(), lines.end());
    // The points are brought from the current system into the model's, so that they can go through
    // the same places as the vertices and don't depend on which work system happens to be set.
    for (Vector_c& p : marks) p = geometry::ToGlobal(p);
    return marks;
}

}  // namespace

std::string Comparer_c::Inside(const Ids_t& objects, const geoTransformation_t& system, const geoMatrix4x3_t& place) const {
    std::vector<std::string> texts;
    for (const int id : objects) {
        const store::Object_s& row = *db().Find(id);
        std::string& text = texts.emplace_back();
        const auto* surface = recordOf<db_surface_s>(&row);
        // Treatments without a pattern go by the corners that they cover. Patterned ones and keys
        // made as drawn take the record itself, with the way it was drawn.
        if (surface && surface->pattern.empty() && !isOfBefore) {
            describeTreated(text, *surface, place, Tolerance(settings.tolerance3));
            continue;
        }
        describeInside(text, row, place, Tolerance(row.type == DB_REBAR ? settings.tolerance2 : settings.tolerance3));
        // Such a treatment has neither contour nor corners in its text that would show its
        // direction. The axes of the part as seen from the place stand in for it, so turning the
        // plate over also turns the pattern.
        if (surface && surface->kind == 0 && surface->contour.empty())  // its pattern turns with the part
            addDirections(text, after(place, system.toGlobal));
    }
    std::string bytes;
    addSorted(bytes, std::move(texts));
    return bytes;
}

// All bars in the part as seen from each of its places. Those of parallel copies are made once.
const std::vector<Hash_t>& Comparer_c::BarsIn(const Ids_t& ids, const Place_s& part) {
    std::string bytes;
    // The bars are compared from the places of this shape, so the same bars in another shape need
    // an entry of their own. The direction of the part in the model goes in as well: turned copies
    // are made separately, while copies that were only moved share the result.
    add(bytes, reinterpret_cast<intptr_t>(part.shape));
    addDirections(bytes, part.system.toLocal, 10000);
    for (const int id : ids) {
        const store::Object_s* row = db().Find(id);
        describeInside(bytes, *row, part.system.toLocal, 0.01);
        // Description_c passes over `up`, though it has a say in how the bars are made, so it is
        // added here. In model coordinates it fits, because the key already holds how the part is
        // turned.
        const Vector_c& up = recordOf<db_rebar_s>(row)->up;
        for (const double value : {up.x, up.y, up.z}) add(bytes, cell(value, 1e-4));
    }
    const auto [entry, isNew] = casts.try_emplace(hashOf(bytes));
    if (!isNew) return entry->second;

    std::vector<std::vector<CastObject_t>> made;
    // The bars are made once and then read from each place, as making them is the costly step and
    // the reading isn't.
    for (const int id : ids) made.push_back(castBars(*db().Get<db_rebar_s>(id)));
    const double tolerance = Tolerance(settings.tolerance2);
    // One hash for each place of the shape, in the same order. Content picks them by that index,
    // so no place may be left out here.
    for (const geoMatrix4x3_t& own : part.shape->places) {
        const geoMatrix4x3_t place = after(own, part.system.toLocal);
        std::vector<std::string> texts;
        for (size_t i = 0; i < ids.size(); ++i) {
            // A bar object that yields no bars is told by its record instead, or it would vanish
            // from the comparison and the part would equal one without it.
            if (made[i].empty()) describeInside(texts.emplace_back(), *db().Find(ids[i]), place, tolerance);  // nobody can make it
            for (const CastObject_t& object : made[i]) {
                std::vector<std::string> wires;
                for (const CastBar_s& bar : object) wires.push_back(textOf(bar, place, tolerance));
                addSorted(texts.emplace_back(), std::move(wires));
            }
        }
        std::string all;
        addSorted(all, std::move(texts));
        entry->second.push_back(hashOf(all));
    }
    return entry->second;
}

Comparer_c::Content_s Comparer_c::Content(int id, bool isAsDrawn) {
    const Place_s part = Look(id, isAsDrawn);
    if (!part.shape) return {};
    Content_s content{part.shape->key, part.shape->reach, {}, {}, {}};
    // As drawn, bars are told by their records; otherwise they are made and told as they lie,
    // whatever objects they belong to. An object is never in both lists. Which kinds count at all
    // is up to the settings.
    const Ids_t described = insideOf(id, isAsDrawn && settings.checks[0], settings.checks[2]),
                bars = insideOf(id, !isAsDrawn && settings.checks[0], false);
    const std::vector<Hash_t>* const cast = bars.empty() ? nullptr : &BarsIn(bars, part);
    std::vector<Vector_c> marks = seesMarks ? marksOn(id) : std::vector<Vector_c>();
    if (settings.holes) std::ranges::copy(sinksIn(id), std::back_inserter(marks));
    const double tolerance = marks.empty() ? 0 : ToleranceOf(id);
    // Narrows the places of the shape to those from which the inside reads smallest too. A plate
    // with four places and one mark off its middle keeps a single one, since the mark is seen
    // elsewhere from each. Without anything inside all texts are equal and all places stay.
    for (size_t i = 0; i < part.shape->places.size(); ++i) {
        const geoMatrix4x3_t place = after(part.shape->places[i], part.system.toLocal);
        std::string inside = Inside(described, part.system, place);
        if (cast) add(inside, (*cast)[i]);
        addSorted(inside, placesOf(marks, place, tolerance));
        if (content.places.empty() || inside < content.inside) {
            content.inside = std::move(inside);
            content.places = {place};
        } else if (inside == content.inside) {
            content.places.push_back(place);
        }
    }
    // The axis counts only while every place of the shape is left. As soon as something inside
    // tells the places apart, the part no longer looks the same from all around. The ends are
    // given in the model's system.
    if (const auto& axis = part.shape->axis; axis && content.places.size() == part.shape->places.size())
        content.axis =
            Axis_s{geometry::TransformPoint(part.system.toGlobal, axis->start), geometry::TransformPoint(part.system.toGlobal, axis->end)};
    return content;
}

// The points by which others that may be turned know how it stands.
std::vector<Vector_c> Comparer_c::LeadersOf(const Content_s& part) {
    // The facets of a round part say nothing, so the ends of its axis stand for it. For other
    // parts it is the corner that a place moves to the origin, brought back into the model by the
    // inverse.
    if (part.axis) return {part.axis->start, part.axis->end};
    std::vector<Vector_c> corners;
    for (const geoMatrix4x3_t& place : part.places) corners.push_back(inverse(place).t);
    return corners;
}

// Where a part looks the same from all around, what lies beside it tells how it is turned: not its facets.
std::vector<geoMatrix4x3_t> Comparer_c::PlacesTowards(const Content_s& part, const std::vector<Vector_c>& leaders) {
    if (!part.axis) return part.places;
    const Vector_c along = geometry::Normalised(part.axis->end - part.axis->start);
    std::vector<geoMatrix4x3_t> places;
    // Of the places of a round part only the ways of the axis are used, usually along and back. A
    // tube with 48 places, 24 each way, and two leaders beside its axis thus gives 2 * 2 = 4
    // places instead of 48.
    std::set<std::array<int64_t, 3>> known;  // ways of the axis: those that differ only around it are one
    for (const geoMatrix4x3_t& place : part.places) {
        const Vector_c axis = geometry::TransformDirection(place, along);
        if (!known.insert({cell(axis.x, 0.1), cell(axis.y, 0.1), cell(axis.z, 0.1)}).second) continue;
        // Some fixed direction in the place's system that is not near the axis, because
        // turnedAround needs a share square to it. Any fixed choice does, as long as equal parts
        // get the same one.
        const Vector_c up = std::fabs(axis.z) < 0.5 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0};
        // Turns the model until the leader stands in the fixed direction and then applies the
        // place. Leaders on the axis can't tell a turn and are passed over; if none is left, the
        // facets decide after all.
        for (const Vector_c& leader : leaders)
            if (isBeside(*part.axis, leader))
                places.push_back(after(place, turnedAround(*part.axis, leader, geometry::TransformDirection(inverse(place), up))));
    }
    return places.empty() ? part.places : places;
}

// Where a part lies at the main part: the smallest text of the places in which it looks the same.
std::string Comparer_c::PlaceText(const Content_s& part, const geoMatrix4x3_t& toMain, double tolerance) {
    std::vector<Vector_c> leaders;
    // How a round part is turned about its own axis must not count. A leader is put 1000 mm aside
    // in a direction fixed in the main part's system, so that equal parts are turned alike before
    // they are read.
    if (part.axis) {
        const Vector_c along = geometry::TransformDirection(toMain, geometry::Normalised(part.axis->end - part.axis->start));
        const Vector_c aside = std::fabs(along.z) < 0.9 ? Vector_c{0, 0, 1000} : Vector_c{1000, 0, 0};
        leaders = {part.axis->start + geometry::TransformDirection(inverse(toMain), aside)};
    }
    std::string smallest;
    for (const geoMatrix4x3_t& own : PlacesTowards(part, leaders)) {
        // Leads from the part's place into the model and on to the main part, so `at` tells where
        // the part's corner and axes lie there. It no longer depends on where the assembly stands.
        const geoMatrix4x3_t at = after(toMain, inverse(own));
        std::string bytes;
        for (const double value : {at.t.x, at.t.y, at.t.z}) add(bytes, cell(value, tolerance));
        // The ends of the axes at the part's reach are held to the same tolerance as its corner.
        // With a reach of 1024 and a tolerance of 1, a turn of a thousandth of a radian moves the
        // end by about one cell.
        addDirections(bytes, at, part.reach, tolerance);
        if (smallest.empty() || bytes < smallest) smallest = std::move(bytes);
    }
    return smallest;
}

Hash_t Comparer_c::PartKey(int id, bool isAsDrawn) {
    if (!db().Get<db_part_s>(id)) return {};
    std::string bytes;
    // Tolerance and Inside read this member, so it is set just around Content and put back at
    // once. Calls that follow on the same comparer must find it false again.
    isOfBefore = isAsDrawn;
    const Content_s content = Content(id, isAsDrawn);
    isOfBefore = false;
    add(bytes, content.shape);
    return hashOf(bytes + WhatPartIs(id) + content.inside);
}

std::string CamberOfStraight(const db_part_s& part) {
    // Rounded to whole millimetres: 0.4 counts as no camber and gives an empty text, 2.6 gives
    // "3". Camber that bends the part is not told here.
    const auto camber = static_cast<int>(std::lround(part.cambering));
    return camber && !objects::IsBentByCamber(part) ? std::to_string(camber) : std::string();
}

std::string Comparer_c::WhatPartIs(int id) {
    const auto* part = db().Get<db_part_s>(id);
    // All that makes a part what it is besides its shape. Each text has its length in front, so
    // empty fields keep their position. The identifier must be that of a part, as the record is
    // used without a check.
    std::string bytes;
    if (settings.profileName) add(bytes, std::string_view(part->name));
    add(bytes, std::string_view(ProfileName(part->profile)));
    add(bytes, std::string_view(part->material));
    add(bytes, std::string_view(part->finish));
    add(bytes, std::string_view(FreeAttributes(id)));
    if (const std::string camber = isOfBefore ? "" : CamberOfStraight(*part); !camber.empty()) add(bytes, std::string_view(camber));
    return bytes;
}

// ---- Bars: the same bar may lie anywhere and may be read from either end

namespace {

std::string legsOf(const std::vector<Vector_c>& points, double tolerance) {
    const auto read = [&](const std::vector<Vector_c>& p) {
        std::string bytes;
        // Describes the bar without a place: the length of each leg, the angle to the next one,
        // and the turn out of the plane. For points (0,0,0), (1000,0,0), (1000,300,0) and a
        // tolerance of 1 this is 1000, then 157 for 1.571 rad, then 300. A straight bar is just
        // one length.
        for (size_t i = 1; i < p.size(); ++i) {
            const Vector_c leg = p[i] - p[i - 1];
            add(bytes, cell(geometry::Length(leg), tolerance));
            if (i + 1 >= p.size()) continue;
            const Vector_c next = p[i + 1] - p[i];
            add(bytes, cell(std::atan2(geometry::Length(geometry::Cross(leg, next)), geometry::Dot(leg, next)), 0.01));
            if (i + 2 >= p.size()) continue;
            const Vector_c n1 = geometry::Cross(leg, next), n2 = geometry::Cross(next, p[i + 2] - p[i + 1]);
            // The signed angle by which the plane of the next two legs is turned about the leg
            // they share: 0 for a U, half a turn for a Z. The sign keeps a bar bent in space apart
            // from its mirror image.
            const double turn = std::atan2(geometry::Dot(geometry::Cross(n1, n2), geometry::Normalised(next)), geometry::Dot(n1, n2));
            // Half a turn can come out as 3.1415 or as -3.1415 through mere noise. Both get the
            // same cell, or two equal Z bars would differ.
            add(bytes, std::fabs(std::fabs(turn) - M_PI) < 0.005 ? cell(M_PI, 0.01) : cell(turn, 0.01));
        }
        return bytes;
    };
    // Lengths, angles and turns are the same from the other end but in reverse order, so the
    // smaller of the two readings serves for both.
    std::vector<Vector_c> back(points.rbegin(), points.rend());
    return std::min(read(points), read(back));
}

// A single bar, or one of a plain group, as it is bent: inside its cover, with its hooks.
std::vector<Vector_c> bentBar(db_rebar_s bars) {
    constexpr int byNumber = 2;
    // Works on a copy and replaces the spacings of the group by a single one, with no bar left
    // out, so that just one bar is made. Nothing can be made of some records, and then the list of
    // points is empty.
    bars.spacingType = byNumber;
    bars.spacings = {1};
    bars.excludeType = 1;  // none
    objects::Bars_s made = objects::MakeBars(bars);
    return made.longitudinal.empty() ? std::vector<Vector_c>() : std::move(made.longitudinal.front().points);
}

// What all bars of a group look like, if they do.
std::optional<std::string> commonLegs(const db_rebar_s& group, double tolerance) {
    constexpr int spiral = 5;
    // For these no common shape is looked for. No value is also the answer if two bars differ or
    // if no bar could be made, and BarKey then describes the group by its polygons and lengths.
    if (objects::IsMesh(group) || group.kind == REBAR_STRAND || group.form == spiral) return {};
    std::optional<std::string> common;
    for (const reinforcement::Bar_s& bar : objects::MakeBars(group).longitudinal) {
        std::string legs = legsOf(bar.points, tolerance);
        if (common && legs != *common) return {};
        common = std::move(legs);
    }
    return common;
}

// How long the bars of a mesh, of strands and of a tapered group are: beside their polygons covers and spacings decide.
void addLengths(std::string& bytes, db_rebar_s bars, double tolerance) {
    bars.unbonding.clear();    // a strand is one, also where it has no bond
    bars.cutByFatherCuts = 0;  // see addOpenings
    const objects::Bars_s made = objects::MakeBars(bars);
    // The count goes first, also when it is 0, so that the longitudinal and the cross bars can't
    // be mistaken for each other. Sorted, the legs don't tell where in the group a bar lies.
    for (const auto* some : {&made.longitudinal, &made.cross}) {
        std::vector<std::string> legs;
        for (const reinforcement::Bar_s& bar : *some) legs.push_back(legsOf(bar.points, tolerance));
        add(bytes, static_cast<int64_t>(legs.size()));
        addSorted(bytes, std::move(legs));
    }
}

// Does the same for a state, without making the bars.
void addExtent(std::string& bytes, const db_rebar_s& bars) {
    // Plain groups have nothing to add, and their state must not change by this function. The rest
    // is told by numbers and distances and not by places, so a group that was only moved keeps its
    // state.
    if (!objects::IsMesh(bars) && bars.kind != REBAR_STRAND && bars.form == 0) return;
    add(bytes, bars.spacingType);
    add(bytes, bars.excludeType);
    for (const double value : {bars.length, bars.width, bars.fromPlaneOffset, bars.secondFromPlaneOffset}) add(bytes, cell(value, 0.01));
    add(bytes, bars.form);
    if (Vector_c a, b; objects::Distribution(bars, a, b)) add(bytes, cell(geometry::Distance(a, b), 0.01));
    // Distances from each corner of a section to each corner of the one before settle how the
    // sections lie to each other. The order of the corners counts here, which does no harm when an
    // object is compared with its own earlier state.
    for (size_t i = 1; i < bars.polygons.size(); ++i)  // the bars between two sections go from corner to corner
        for (const Vector_c& p : bars.polygons[i].points)
            for (const Vector_c& before : bars.polygons[i - 1].points) add(bytes, cell(geometry::Distance(p, before), 0.01));
}

double lengthOf(const objects::Bars_s& bars) {
    double length = 0;
    for (const auto* some : {&bars.longitudinal, &bars.cross})
        for (const reinforcement::Bar_s& bar : *some)
            for (size_t i = 1; i < bar.points.size(); ++i) length += geometry::Distance(bar.points[i - 1], bar.points[i]);
    return length;
}

// Where the wires of a mesh begin and end that openings cut. It may be turned about and over. Nothing where they miss it.
void addOpenings(std::string& bytes, const db_rebar_s& mesh, double tolerance) {
    // Adds nothing for bars that are no mesh, that ignore the cuts, or whose part has no cutting
    // bodies. This quick way out matters, as the mesh has to be made twice below.
    if (!objects::IsMesh(mesh) || !mesh.cutByFatherCuts || db().Referrers(mesh.part, DB_ANTIMATERIAL).empty()) return;
    db_rebar_s uncut = mesh;
    uncut.cutByFatherCuts = 0;
    const objects::Bars_s whole = objects::MakeBars(uncut), left = objects::MakeBars(mesh);
    // If the total length of wire is the same with and without the cuts, they miss the mesh. It
    // must then equal a mesh in a part without openings, so nothing is written.
    if (whole.longitudinal.empty() || std::fabs(lengthOf(whole) - lengthOf(left)) < tolerance) return;
    const std::vector<Vector_c>& first = whole.longitudinal.front().points;
    // x runs along the first wire and y along the last cross wire. Without cross wires y stays
    // zero and all ends lie at 0 across.
    const Vector_c x = geometry::Normalised(first.back() - first.front());
    Vector_c y;
    for (const reinforcement::Bar_s& bar : whole.cross) y = geometry::Normalised(bar.points.back() - bar.points.front());
    const auto inMesh = [&](const Vector_c& p) { return Vector_c{geometry::Dot(p, x), geometry::Dot(p, y), 0}; };
    geometry::Extrema_c box;
    for (const auto* some : {&whole.longitudinal, &whole.cross})
        for (const reinforcement::Bar_s& bar : *some)
            for (const Vector_c& p : bar.points) box.Add(inMesh(p));
    // The middle comes from the uncut mesh. Taken from the wires that are left, it would move with
    // the opening and hide where that is.
    const Vector_c middle = (box.min + box.max) / 2;
    std::string smallest;
    // The four ways to lay the mesh: as it is, turned about by half a turn, and both again turned
    // over. An end at (200, 50) from the middle becomes (-200, 50) with the signs -1 and 1. The
    // smallest text stands for all four.
    for (const auto& [right, up] : {std::pair(1, 1), std::pair(1, -1), std::pair(-1, 1), std::pair(-1, -1)}) {
        std::vector<std::string> wires;
        for (const auto* some : {&left.longitudinal, &left.cross})
            for (const reinforcement::Bar_s& bar : *some) {
                std::array<std::pair<int64_t, int64_t>, 2> ends;
                for (const bool isLast : {false, true}) {
                    const Vector_c p = inMesh(isLast ? bar.points.back() : bar.points.front()) - middle;
                    ends[isLast] = {cell(p.x * right, tolerance), cell(p.y * up, tolerance)};
                }
                // The two ends are put in order, so it doesn't matter which way a wire runs. The
                // wires are sorted as texts afterwards for the same reason.
                std::ranges::sort(ends);
                std::string& wire = wires.emplace_back();
                for (const auto& [along, across] : ends) {
                    add(wire, along);
                    add(wire, across);
                }
            }
        std::string text;
        addSorted(text, std::move(wires));
        if (smallest.empty() || text < smallest) smallest = std::move(text);
    }
    bytes += smallest;
}

}  // namespace

// Answers yes if the cuts change the total length of wire by at least 1 mm. Anything but a mesh
// gives no.
bool HasOpenings(int mesh) {
    std::string openings;
    if (const auto* bars = db().Get<db_rebar_s>(mesh)) addOpenings(openings, *bars, 1);
    return !openings.empty();
}

bool IsStraightBar(int id) {
    constexpr int bentMesh = 8, spiral = 5;
    const auto* bars = db().Get<db_rebar_s>(id);
    // Ends both the case without a record, which is not straight, and that of a mesh, which is
    // unless it is of the bent kind. Below this point it is a bar or a group of bars.
    if (!bars || objects::IsMesh(*bars)) return bars && bars->kind != bentMesh;
    const auto isBent = [](const db_polygon_s& shape) { return shape.points.size() > 2; };
    // Straight means no spiral, no hook at either end and at most two points in every polygon, so
    // a tapered group with one bent section isn't.
    return bars->form != spiral && !bars->startHook.shape && !bars->endHook.shape && std::ranges::none_of(bars->polygons, isBent);
}

std::string Comparer_c::WhatBarIs(int id, bool isAsDrawn) {
    const auto* bar = db().Get<db_rebar_s>(id);
    std::string bytes;
    if (optionIsOn("QZ_CONSIDER_REBAR_NAME_IN_NUMBERING")) add(bytes, std::string_view(bar->name));
    for (const std::string* text : {&bar->size, &bar->grade, &bar->catalogName, &bar->crossSize}) add(bytes, std::string_view(*text));
    const auto hook = [](const db_hook_s& h) {
        std::string text;
        add(text, h.shape);
        for (const double value : {h.angle, h.radius, h.length}) add(text, cell(value, 0.01));
        return text;
    };
    // The hooks are put in order by their texts, because the start of one bar may be the end of
    // its equal. Which leg has which hook then shows in the legs.
    const auto [first, second] = std::minmax({hook(bar->startHook), hook(bar->endHook)});
    add(bytes, std::string_view(first));
    add(bytes, std::string_view(second));
    // The radii of a straight bar bend nothing and must not divide two equal bars. For a key as
    // drawn they stay, so that a change to them is noticed.
    std::vector<double> radii = isAsDrawn || !IsStraightBar(id) ? bar->bendingRadii : std::vector<double>();
    while (radii.size() > 1 && radii.back() == radii.end()[-2]) radii.pop_back();  // the last one repeats
    for (const double radius : radii) add(bytes, cell(radius, 0.01));
    return bytes;
}

Hash_t Comparer_c::BarKey(int id, bool isAsDrawn) {
    const auto* bar = db().Get<db_rebar_s>(id);
    if (!bar) return {};
    std::string bytes = WhatBarIs(id, isAsDrawn);
    const double tolerance = Tolerance(settings.tolerance2);
    const bool isMesh = bar->kind >= 6, isTapered = bar->form != 0;
    std::optional<std::string> legs;
    // A group of equal bars gets the same key as a single one of them, because just one bar is
    // bent and read. Tapered groups and other kinds must first show, through commonLegs, that
    // their bars are all alike.
    if (!isMesh && !isTapered && bar->kind <= 1)  // single, or one of a plain group
        legs = legsOf(bentBar(*bar), tolerance);
    else if (!isAsDrawn)
        legs = commonLegs(*bar, tolerance);
    if (legs) {
        add(bytes, std::string_view(*legs));
    } else {
        // Without a common shape the polygons, offsets and spacings are told as they were entered.
        // Each polygon of a mesh or tapered group shapes bars.
        const size_t shapes =
            isMesh || isTapered ? bar->polygons.size() : std::min<size_t>(bar->polygons.size(), 1);  // the second one only places bars
        for (size_t i = 0; i < shapes; ++i) add(bytes, std::string_view(legsOf(bar->polygons[i].points, tolerance)));
        for (const double value : bar->onPlaneOffsets) add(bytes, cell(value, tolerance));
        add(bytes, bar->startOffsetType);
        add(bytes, cell(bar->startOffset, tolerance));
        add(bytes, bar->endOffsetType);
        add(bytes, cell(bar->endOffset, tolerance));
        if (isMesh || isTapered) {
            for (const auto* list : {&bar->spacings, &bar->crossSpacings})
                for (const double value : *list) add(bytes, cell(value, tolerance));
            for (const double value : bar->overhangs) add(bytes, cell(value, tolerance));
        }
    }
    // Groups with different covers or spacings can have the same polygons but bars of other
    // lengths, so those are added from the bars as made. Left out as drawn, where stateOf uses
    // addExtent and addOpenings instead.
    if (!isAsDrawn && !legs) addLengths(bytes, *bar, tolerance);
    if (!isAsDrawn) addOpenings(bytes, *bar, tolerance);
    add(bytes, std::string_view(FreeAttributes(id)));
    return hashOf(bytes);
}

// ---- Assemblies

Ids_t membersOf(int assembly) {
    Ids_t members;
    for (const int id : db().Referrers(assembly)) {
        const store::Object_s* row = db().Find(id);
        const auto* object = recordOf<db_object_s>(row);
        // Other records may refer to an assembly as well, so the field itself is checked. Parts
        // and bars count as members; sub-assemblies are found by subAssembliesOf.
        if (object && object->assembly == assembly && (row->type == DB_PART || row->type == DB_REBAR)) members.push_back(id);
    }
    return members;
}

namespace {

Ids_t subAssembliesOf(int assembly) {
    Ids_t below = db().Referrers(assembly, DB_ASSEMBLY);
    std::erase_if(below, [&](int id) { return db().Get<db_assembly_s>(id)->parent != assembly; });
    // Climbs from the assembly to the top. More than 100 steps mean that the parents form a
    // circle, and no sub-assemblies are given then. membersBelow and the other recursions depend
    // on this to come to an end.
    int depth = 0;
    for (const auto* one = below.empty() ? nullptr : db().Get<db_assembly_s>(assembly); one; one = db().Get<db_assembly_s>(one->parent))
        if (++depth > 100) return {};  // a circle, in a damaged model
    return below;
}

bool isEmbedded(const db_assembly_s& unit, int object) {
    // Steel assemblies have no embeds, and the main object is none either. In other units, steel
    // sub-assemblies and parts that aren't concrete are. A bar has no part record and so falls
    // through to false.
    if (unit.kind == ASSEMBLY_STEEL || object == unit.mainObject) return false;
    if (const auto* below = db().Get<db_assembly_s>(object)) return below->kind == ASSEMBLY_STEEL;
    const auto* part = db().Get<db_part_s>(object);
    return part && !objects::isConcretePart(*part);
}

struct Member_s {
    int id = 0;
    int below = 0;  // the sub-assembly that brings it; 0: it is the assembly's own
    bool isEmbed = false;
};

// The parts and bars that tell an assembly from others.
std::vector<Member_s> comparedMembers(int id, const db_assembly_s& assembly, bool bars, bool embeds) {
    std::vector<Member_s> members;
    for (const int member : membersOf(id)) members.push_back({member, 0, isEmbedded(assembly, member)});
    // Members at any depth are listed under the sub-assembly directly below this one, not under
    // the one that holds them. Whether they are embeds is decided by that sub-assembly too, so it
    // counts or drops out as a whole.
    for (const int below : subAssembliesOf(id))
        for (const Ids_t& some : {membersOf(below), membersBelow(below)})
            for (const int member : some) members.push_back({member, below, isEmbedded(assembly, below)});
    std::erase_if(members, [&](const Member_s& one) { return (one.isEmbed && !embeds) || (!bars && db().Find(one.id)->type == DB_REBAR); });
    return members;
}

std::string shopBolts(const std::vector<Member_s>& members) {  // site bolts are not delivered with the assembly
    std::set<int> seen;
    std::vector<std::string> bolts;
    for (const Member_s& member : members)
        for (const int bolt : db().Referrers(member.id, DB_SCREW)) {
            const auto* record = db().Get<db_bolt_s>(bolt);
            // A bolt group that joins two members is found from both, and `seen` makes it count
            // once. Standard, size and number are told but not the place, which the holes of the
            // parts show.
            if (!record || !record->assemblyType || !seen.insert(bolt).second) continue;
            std::string& text = bolts.emplace_back();
            add(text, std::string_view(record->standard));
            add(text, cell(record->size, 0.01));
            add(text, static_cast<int64_t>(record->positions.size()));
        }
    std::string bytes;
    addSorted(bytes, std::move(bolts));
    return bytes;
}

struct Stud_s {  // welded on in the workshop. Its foot and its head tell its side and length
    std::string what;
    Vector_c foot, head;
};
std::vector<Stud_s> studsOf(const std::vector<Member_s>& members) {
    std::set<int> seen;
    std::vector<Stud_s> studs;
    for (const Member_s& member : members)
        for (const int id : db().Referrers(member.id, DB_SCREW)) {
            const auto* bolt = db().Get<db_bolt_s>(id);
            // Only studs that are welded on in the workshop, each group once. The axis is the
            // third one of the bolt's system, and the head lies at the stud's length along it from
            // the foot.
            if (!bolt || !bolt->assemblyType || !::catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard) ||
                !seen.insert(id).second)
                continue;
            const Vector_c axis = geometry::TransformDirection(objects::BoltSystem(*bolt).toGlobal, {0, 0, 1});
            const double length = objects::SizesOf(*bolt, 0).length;
            std::string what = bolt->standard;
            add(what, cell(bolt->size, 0.01));
            for (const Vector_c& foot : objects::BoltPoints(*bolt)) studs.push_back({what, foot, foot + axis * length});
        }
    return studs;
}
std::vector<std::string> shopStuds(const std::vector<Member_s>& members, const geoMatrix4x3_t& toLocal, double tolerance) {
    std::vector<std::string> texts;
    for (const Stud_s& stud : studsOf(members)) {
        std::string& text = texts.emplace_back(stud.what);
        for (const std::string& place : placesOf({stud.foot, stud.head}, toLocal, tolerance)) text += place;
    }
    return texts;
}

std::vector<const db_weld_s*> weldsAmong(const std::vector<Member_s>& members) {
    std::set<int> parts;
    for (const Member_s& member : members) parts.insert(member.id);
    std::vector<const db_weld_s*> welds;
    for (const int part : parts)
        for (const int id : db().Referrers(part, DB_WELDING))
            if (const auto* weld = db().Get<db_weld_s>(id); weld && weld->secondary == part && parts.contains(weld->main))
                welds.push_back(weld);
    return welds;
}

}  // namespace

Ids_t membersBelow(int assembly) {
    Ids_t members;
    // Goes down through every level, with the members of each sub-assembly before those below it.
    // The members of `assembly` itself are not in the list.
    for (const int below : subAssembliesOf(assembly))
        for (const Ids_t& some : {membersOf(below), membersBelow(below)}) members.insert(members.end(), some.begin(), some.end());
    return members;
}

Ids_t embedsOf(int id) {
    const auto* assembly = db().Get<db_assembly_s>(id);
    Ids_t embeds;
    if (!assembly) return embeds;
    // Looks at direct members and direct sub-assemblies. An embedded sub-assembly is given by its
    // own identifier and its parts are not listed.
    for (const Ids_t& some : {membersOf(id), subAssembliesOf(id)})
        std::ranges::copy_if(some, std::back_inserter(embeds), [&](int one) { return isEmbedded(*assembly, one); });
    return embeds;
}

std::string Comparer_c::MemberText(int id) {
    const auto* object = recordOf<db_object_s>(db().Find(id));
    if (!object) return {};
    std::string text = textOfHash(object->type == DB_REBAR ? BarKey(id) : PartKey(id));
    const auto* assembly = db().Get<db_assembly_s>(object->assembly);
    // The main part, and an object without an assembly, are told by their key alone, as they have
    // no place at another part.
    if (!assembly || assembly->mainObject == id) return text;
    const Content_s main = Content(assembly->mainObject), own = Content(id);
    std::string smallest;
    // The main part may look the same from several places, and the member reads differently from
    // each. The smallest reading is taken, so a cleat on either end of a symmetric beam gives one
    // text. The points of the member itself say how a round main part is turned.
    for (const geoMatrix4x3_t& toMain : PlacesTowards(main, LeadersOf(own)))
        if (std::string place = PlaceText(own, toMain, ToleranceOf(id)); smallest.empty() || place < smallest) smallest = std::move(place);
    return text + smallest;
}

std::vector<geoMatrix4x3_t> Comparer_c::PlacesOf(int id, const std::function<std::string(int member)>& numberOf) {
    std::vector<geoMatrix4x3_t> places;
    if (!db().Get<db_assembly_s>(id)) return Content(id).places;
    AssemblyKey(id, numberOf, places);
    return places;
}

namespace {

// The main part and its equals: which of two equal stringers was drawn first makes no other flight of stairs.
Ids_t leadersAmong(const std::vector<Member_s>& members, int main, const std::function<std::string(int member)>& numberOf) {
    // With more equals than this, for instance in a grating, every one would be tried as the lead
    // against all the others. The main part is then used alone, so which of the equal parts is the
    // main one makes a difference again.
    constexpr size_t most = 8;  // each is compared with all members
    const std::string number = numberOf(main);
    Ids_t leaders{main};
    // Parts of the assembly itself with the number of the main part. Those of sub-assemblies can't
    // lead, since their place belongs to the sub-assembly.
    for (const Member_s& member : members)
        if (member.id != main && !member.below && db().Get<db_part_s>(member.id) && numberOf(member.id) == number)
            leaders.push_back(member.id);
    return leaders.size() > most ? Ids_t{main} : leaders;
}

}  // namespace

Hash_t Comparer_c::AssemblyKey(int id, const std::function<std::string(int member)>& numberOf, std::vector<geoMatrix4x3_t>& places) {
    const auto* assembly = db().Get<db_assembly_s>(id);
    if (!assembly) return {};
    std::vector<Member_s> members = comparedMembers(id, *assembly, settings.checks[0], settings.checks[1]);
    // Without a main object the first member takes its place; an empty assembly gives 0. This must
    // be settled before the bars are taken out of the list below, as the first member may be a
    // bar.
    const int main = assembly->mainObject ? assembly->mainObject : members.empty() ? 0 : members.front().id;
    std::unordered_map<int, Hash_t> keysBelow;
    // A member is what its number says. If a sub-assembly brings it, the key of that sub-assembly
    // is added, so loose parts don't equal the same parts welded up beforehand. These keys are
    // kept for the length of this call, as many members share one.
    const auto whatIs = [&](const Member_s& member) {
        std::string what;
        add(what, std::string_view(numberOf(member.id)));
        if (member.below) {
            if (!keysBelow.contains(member.below)) keysBelow[member.below] = AssemblyKey(member.below, numberOf);
            add(what, keysBelow[member.below]);
        }
        return what;
    };
    std::map<std::string, int64_t> bars;  // and how many: four bars may be one group or four objects. Their places tell their parts apart
    std::erase_if(members, [&](const Member_s& member) {
        const auto* bar = db().Get<db_rebar_s>(member.id);
        // Bars are taken out of the list and counted by kind: a group of four adds 4, just as four
        // single bars do, and a mesh adds 1. The maps are ordered, so the counts come out in the
        // same order for equal assemblies.
        if (bar) bars[whatIs(member)] += objects::IsMesh(*bar) ? 1 : static_cast<int64_t>(objects::MakeBars(*bar).longitudinal.size());
        return bar != nullptr;
    });
    std::string bytes;
    add(bytes, std::string_view(assembly->name));
    add(bytes, std::string_view(numberOf(main)));
    add(bytes, std::string_view(FreeAttributes(id)));
    add(bytes, static_cast<int64_t>(members.size()));
    for (const auto& [what, count] : bars) {
        add(bytes, std::string_view(what));
        add(bytes, count);
    }
    bytes += shopBolts(members);
    // Asked with a neutral place, just to see whether there are any studs.
    const bool hasStuds = !shopStuds(members, geoMatrix4x3_t(), 1).empty();
    // With one part and no studs there is nothing to place. The assembly then looks the same
    // wherever its main part does.
    if (members.size() < 2 && !hasStuds) {
        places = Content(main).places;
        return hashOf(bytes);
    }

    struct Other_s {
        int id;
        std::string what;
        Content_s content;
        double tolerance;
    };
    const std::vector<const db_weld_s*> welds = settings.check4 ? weldsAmong(members) : std::vector<const db_weld_s*>();
    std::string smallest;
    // Tries each equal of the main part as the one that the others are measured from and keeps the
    // smallest text of all. An assembly so gets one key whichever of its equal parts was made the
    // main one.
    for (const int lead : leadersAmong(members, main, numberOf)) {
        std::vector<Other_s> others;
        for (const Member_s& member : members)
            if (member.id != lead)
                others.push_back({member.id, whatIs(member), Content(member.id),
                                  member.isEmbed ? Tolerance(settings.tolerance3) : ToleranceOf(member.id)});

        const Content_s leadContent = Content(lead);
        std::vector<Vector_c> leaders;  // of one kind of part, as few as there are; else the studs
        if (leadContent.axis) {
            // A round lead has to be turned towards something. Of all kinds of members that lie
            // beside its axis, the one with the fewest points is used: with 8 points of ribs and 1
            // of a cleat, one turn for each way of the axis is enough. A choice by kind comes out
            // the same in equal assemblies.
            std::map<std::string, std::vector<Vector_c>> byKind;
            for (const Other_s& other : others)
                std::ranges::copy_if(LeadersOf(other.content), std::back_inserter(byKind[other.what]),
                                     [&](const Vector_c& point) { return isBeside(*leadContent.axis, point); });
            for (const auto& [what, points] : byKind)
                if (!points.empty() && (leaders.empty() || points.size() < leaders.size())) leaders = points;
            if (leaders.empty())
                for (const int stud : db().Referrers(lead, DB_SCREW))
                    std::ranges::copy(objects::BoltPoints(*db().Get<db_bolt_s>(stud)), std::back_inserter(leaders));
        }
        for (const geoMatrix4x3_t& toLead : PlacesTowards(leadContent, leaders)) {
            std::vector<std::string> texts;
            std::unordered_map<int, size_t> textOf;
            for (const Other_s& other : others) {
                // Remembers where the text of each part is, for the welds. The texts must stay in
                // this order until the welds are written and may be sorted only after that.
                if (!welds.empty()) textOf[other.id] = texts.size();
                texts.push_back(other.what + PlaceText(other.content, toLead, other.tolerance));
            }
            for (const db_weld_s* weld : welds) {  // what it is, and which two parts it joins
                std::string text;
                Description_c(text, toLead, Tolerance(settings.tolerance3)).Add(*weld);
                // A weld names its parts by their texts, with an empty one for the lead.
                // Identifiers would differ between equal assemblies.
                for (const int part : {weld->main, weld->secondary}) add(text, part == lead ? std::string_view() : texts[textOf[part]]);
                texts.push_back(std::move(text));
            }
            if (hasStuds) std::ranges::move(shopStuds(members, toLead, ToleranceOf(lead)), std::back_inserter(texts));
            std::string all;
            addSorted(all, std::move(texts));
            // `places` follows the smallest text: a smaller one starts the list afresh, an equal
            // one joins it. What is left are the ways in which the whole assembly looks the same,
            // which PlacesOf hands on.
            if (smallest.empty() || all < smallest) {
                smallest = std::move(all);
                places = {toLead};
            } else if (all == smallest) {
                places.push_back(toLead);
            }
        }
    }
    return hashOf(bytes + smallest);
}

// ---- Forms: the same objects with the lengths that they have

namespace {

// Half of the hash is enough to mark what a spot is, and whole numbers compare faster than texts.
uint64_t signOf(std::string_view text) { return hashOf(text)[0]; }

// Moves the places to the corner of the box, where alike solids lie on each other.
std::vector<geoMatrix4x3_t> atCorner(std::vector<geoMatrix4x3_t> places, const solids::Solid_c& solid) {
    // The same shift that edgesSeenFrom makes, but without a text. The places are a copy, so those
    // of the caller stay as they were.
    for (geoMatrix4x3_t& place : places) {
        geometry::Extrema_c box;
        for (const Vector_c& vertex : solid.vertices) box.Add(geometry::TransformPoint(place, vertex));
        place.t = place.t - box.min;
    }
    return places;
}

}  // namespace

std::vector<Form_s> Comparer_c::FormsOfPart(int id) {
    const auto& part = *db().Get<db_part_s>(id);
    const solids::SolidMode mode(settings.holes ? solids::ModeUsual : solids::ModeUsual & ~solids::ModeBoltHoles);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    if (!solid || solid->vertices.empty()) return {};
    const geoTransformation_t system = systemOf(part);
    const double tolerance = ToleranceOf(id);
    Form_s common{WhatPartIs(id), {}, {}};
    // A part that has to keep its direction must not be matched with one that need not, even if
    // all else is equal.
    add(common.what, KeepsDirection(id, system));

    std::map<std::string, std::string> treated;  // by the names of their faces
    for (const int inside : insideOf(id, false, settings.checks[2])) {
        const auto* surface = db().Get<db_surface_s>(inside);
        Spot_s spot{0, {}, Tolerance(settings.tolerance3)};
        std::string what;
        db_surface_s treatment = withoutPlace(*surface);
        // The contour was taken out by withoutPlace and is put back, so that its points are
        // collected in the spot with real coordinates while the rest of the record goes into
        // `what`.
        treatment.contour = surface->contour;
        Description_c(what, spot.points).Add(treatment);
        add(what, std::string_view(surface->material));
        // A treatment of a whole face has no points of its own. It is noted under the name of the
        // face and told by the edges of that face further down.
        if (surface->kind == 0 && spot.points.empty()) treated[surface->face] += what;
        add(common.what, std::string_view(what));
        spot.what = signOf(what);
        if (!spot.points.empty()) common.spots.push_back(std::move(spot));
    }
    int64_t bars = 0;
    for (const int inside : insideOf(id, settings.checks[0], false)) {
        const std::vector<CastObject_t> objects = castBars(*db().Get<db_rebar_s>(inside));
        // Without real bars there are no points to compare, so no form is given for the part at
        // all, not one that leaves the bar out.
        if (objects.empty()) return {};  // nobody can make it
        for (const CastObject_t& object : objects) {
            bars += std::ssize(object);
            for (const CastBar_s& bar : object) common.spots.push_back({signOf(bar.what), bar.points, Tolerance(settings.tolerance2)});
        }
    }
    add(common.what, bars);
    // The number goes into the common text, where it must agree exactly. Each point becomes a spot
    // whose sign tells marks from sinks, so one can't stand for the other.
    const auto addPoints = [&](std::string_view what, const std::vector<Vector_c>& points) {
        add(common.what, std::ssize(points));
        for (const Vector_c& point : points) common.spots.push_back({signOf(what), {point}, tolerance});
    };
    addPoints("mark", marksOn(id));
    addPoints("sink", settings.holes ? sinksIn(id) : std::vector<Vector_c>());

    const HoleSizes_t holes = settings.holes ? holeSizesIn(id, [this](int one) { return FreeAttributes(one); }) : HoleSizes_t();
    std::vector<Form_s> forms;
    for (const solids::Solid_t& one : solidsToCompare(id, solid)) {
        // A round body may give several solids to compare, and each gets a form of its own. The
        // text, the bars, marks and treatments are copied into all of them.
        Form_s& form = forms.emplace_back(common);
        if (!KeepsDirection(id, system)) form.places = suggestedPlaces(*one, mostOfRound, tolerance);
        if (form.places.empty()) form.places.push_back(system.toLocal);
        form.places = atCorner(std::move(form.places), *one);
        for (const solids::Edge_s& edge : one->edges) {
            std::string what;
            // An edge is marked by the hole sizes and the treatments of the two faces that meet in
            // it. So an edge of a 22 hole does not match that of a 24 one, even if the tolerance
            // would let it.
            for (const int beside : {edge.left, edge.right}) {
                const std::string& face = one->faces[static_cast<size_t>(beside)].name;
                if (const auto size = holes.find(face); size != holes.end()) what += size->second;
                if (const auto surface = treated.find(face); surface != treated.end()) what += surface->second;
            }
            form.spots.push_back(
                {signOf(what), {one->vertices[static_cast<size_t>(edge.a)], one->vertices[static_cast<size_t>(edge.b)]}, tolerance});
        }
    }
    return forms;
}

// Seen from either end: along its first leg, with the next one aside.
std::vector<Form_s> Comparer_c::FormsOfBar(int id) {
    const auto& bar = *db().Get<db_rebar_s>(id);
    const double tolerance = Tolerance(settings.tolerance2);
    std::vector<Vector_c> points;
    // The same choice as in BarKey: one bar of a plain group, else the common shape of the others.
    // Less than two points have no direction, and then there is no form.
    if (bar.kind <= 1 && bar.form == 0)
        points = bentBar(bar);
    else if (commonLegs(bar, tolerance))
        points = objects::MakeBars(bar).longitudinal.front().points;
    if (points.size() < 2) return {};
    Form_s form{WhatBarIs(id) + FreeAttributes(id), {}, {{0, points, tolerance}}};
    // The points are reversed between the two rounds, so the second place starts from the other
    // end. The spot has its own copy of them, made before, and isn't touched.
    for (int end = 0; end < 2; ++end, std::ranges::reverse(points)) {
        const Vector_c x = geometry::Normalised(points[1] - points[0]);
        Vector_c y;
        // Looks for the first point that lies more than 1 mm off the line of the first leg and
        // takes its side as y. Points on that line can't tell how the bar is turned.
        for (size_t i = 2; i < points.size() && geometry::Length(y) < 0.5; ++i) {
            const Vector_c aside = points[i] - points[0] - x * geometry::Dot(points[i] - points[0], x);
            if (geometry::Length(aside) > 1) y = geometry::Normalised(aside);
        }
        // A straight bar has no such side, so any direction square to it will do: for x = (1, 0,
        // 0) it is (0, -1, 0). As the points lie on the axis, the choice doesn't show.
        if (geometry::Length(y) < 0.5)
            y = geometry::Normalised(geometry::Cross(x, std::fabs(x.z) < 0.9 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0}));
        form.places.push_back(geometry::CoordinateSystem(points[0], x, y).toLocal);
    }
    return {form};
}

std::vector<Form_s> Comparer_c::FormsOfAssembly(int id, const std::function<std::string(int member)>& numberOf) {
    const auto* assembly = db().Get<db_assembly_s>(id);
    std::vector<Member_s> members = comparedMembers(id, *assembly, settings.checks[0], settings.checks[1]);
    const int main = assembly->mainObject ? assembly->mainObject : members.empty() ? 0 : members.front().id;
    // The places of the form hang on the main object, which must be a part. With a bar as the main
    // object there is no form.
    if (!db().Get<db_part_s>(main)) return {};
    Form_s form;
    for (const std::string& text : {assembly->name, numberOf(main), FreeAttributes(id)}) add(form.what, std::string_view(text));

    std::map<int, std::string> below;  // what the sub-assemblies hold
    for (const Member_s& member : members)
        if (member.below && !below.contains(member.below)) {
            std::vector<std::string> numbers;
            for (const Member_s& other : members)
                if (other.below == member.below) numbers.push_back(numberOf(other.id));
            // The numbers of what a sub-assembly holds, in sorted order. They are added to each of
            // its members, so the same part brought by two different sub-assemblies counts as two
            // kinds.
            addSorted(below[member.below], std::move(numbers));
        }
    std::map<std::string, int64_t> all;
    for (const Member_s& member : members) {
        // Members of the assembly itself have `below` 0, for which the map gives an empty text.
        const std::string what = numberOf(member.id) + below[member.below];
        const auto* bar = db().Get<db_rebar_s>(member.id);
        // Counted as in AssemblyKey, by bars and not by groups. Bars get a count but no spot, so
        // their places don't matter here either.
        all[what] += bar && !objects::IsMesh(*bar) ? std::ssize(objects::MakeBars(*bar).longitudinal) : 1;
        if (bar) continue;
        const double tolerance = member.isEmbed ? Tolerance(settings.tolerance3) : ToleranceOf(member.id);
        std::vector<Vector_c> corners;
        // Round members are placed by the ends of their axis, because the corners of their facets
        // lie differently in each turned copy. Others are placed by all vertices of their solid,
        // each as a spot.
        if (const auto axis = axisOfRevolution(member.id))
            corners = {axis->start, axis->end};
        else if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(member.id))
            corners = solid->vertices;
        for (const Vector_c& corner : corners) form.spots.push_back({signOf(what), {corner}, tolerance});
    }
    for (const auto& [what, count] : all) {
        add(form.what, std::string_view(what));
        add(form.what, count);
    }
    form.what += shopBolts(members);
    for (const Stud_s& stud : studsOf(members)) form.spots.push_back({signOf(stud.what), {stud.foot, stud.head}, ToleranceOf(main)});
    if (settings.check4)
        for (const db_weld_s* weld : weldsAmong(members)) {
            Spot_s spot{0, {}, Tolerance(settings.tolerance3)};
            std::string what;
            Description_c(what, spot.points).Add(*weld);
            for (const int part : {weld->main, weld->secondary}) add(what, std::string_view(numberOf(part)));
            add(form.what, std::string_view(what));
            spot.what = signOf(what);
            if (!spot.points.empty()) form.spots.push_back(std::move(spot));
        }

    for (const int lead : leadersAmong(members, main, numberOf)) {
        const geoTransformation_t system = systemOf(*db().Get<db_part_s>(lead));
        // For a round lead no solid is fetched, so it adds no places: its facets would give
        // arbitrary ones. If all leads are round, the places come from AssemblyKey after the loop.
        const solids::Solid_t solid = axisOfRevolution(lead) ? nullptr : solids::GetQueryInterface()->sol_create(lead);
        if (!solid || solid->vertices.empty()) continue;
        std::vector<geoMatrix4x3_t> places;
        if (!KeepsDirection(lead, system)) places = suggestedPlaces(*solid, mostOfRound, ToleranceOf(lead));
        if (places.empty()) places.push_back(system.toLocal);
        std::ranges::move(atCorner(std::move(places), *solid), std::back_inserter(form.places));
    }
    if (form.places.empty()) AssemblyKey(id, numberOf, form.places);  // round ones are turned by what lies beside them
    return {form};
}

std::vector<Form_s> Comparer_c::FormsOf(int object, const std::function<std::string(int member)>& numberOf) {
    if (db().Get<db_part_s>(object)) return FormsOfPart(object);
    if (db().Get<db_rebar_s>(object)) return FormsOfBar(object);
    return db().Get<db_assembly_s>(object) ? FormsOfAssembly(object, numberOf) : std::vector<Form_s>();
}

std::string Comparer_c::RoughText(int object, const std::function<std::string(int member)>& numberOf) {
    // These texts need no solid and are part of the keys as well, so parts or bars whose texts
    // differ here can't have equal keys. The assembly is told by its name and the number of its
    // main object alone.
    if (db().Get<db_part_s>(object)) return WhatPartIs(object);
    if (db().Get<db_rebar_s>(object)) return WhatBarIs(object);
    const auto* assembly = db().Get<db_assembly_s>(object);
    return assembly ? assembly->name + "\n" + numberOf(assembly->mainObject) : std::string();
}

double Comparer_c::SpanOf(int object) {
    // 0 means that nothing can be said: no part, a round body, no solid, or too many vertices for
    // spanOf.
    const Place_s place = Look(object);
    return place.shape ? place.shape->span : 0;
}

// ---- Has anything changed?

namespace {

constexpr const char *attributeList = "numbering_attributes", *comparisonList = "numbering_comparison", *marksName = "numbering_marks";

std::string settingsText(const numbering::Settings_s& settings) {
    // Four switches as one word, then four tolerances in thousandths: holes and profile names on,
    // with 1, 5, 2 and 1 mm, gives "1100 1000 5000 2000 1000". comparesHoles, HasSameTolerances
    // and GiveTolerances read it by position, and it is stored in models, so new entries belong at
    // the end.
    std::string text;
    for (const bool on : {settings.holes != 0, settings.profileName != 0, settings.beamOrientation, settings.columnOrientation})
        text += on ? '1' : '0';
    for (const double tolerance : {settings.tolerance, settings.tolerance1, settings.tolerance2, settings.tolerance3})
        text += ' ' + std::to_string(cell(tolerance, 1e-3));
    // The list of names matters only while some direction is kept. Otherwise a change to it must
    // not look like a change of the settings.
    if (const std::string names = settings.beamOrientation || settings.columnOrientation ? namesThatLieAnyWay() : ""; !names.empty())
        text += ' ' + names;
    return text;
}

bool comparesHoles(const Basis_s& basis) { return basis.others.starts_with('1'); }  // the first of `settingsText`

struct Stored_s {
    Basis_s basis;
    std::string attributes, comparison, marks;  // it was read from these
    bool isRead = false;
    std::pair<uint64_t, uint64_t> moment;  // 0, 0: not looked at yet
};

Basis_s ofTexts(const std::string& attributes, const std::string& comparison, const std::string& marks) {
    Basis_s basis;
    // A model that stores no comparison gets the text of the default settings, with the switches
    // and tolerances in their usual positions.
    basis.others = settingsText({});
    // The first four characters are switches and what follows is `others`, the layout that Store
    // writes. A text of four characters or less is not taken apart.
    if (comparison.size() > 4) {
        basis.bars = comparison[0] == '1';
        basis.embeds = comparison[1] == '1';
        basis.treatments = comparison[2] == '1';
        basis.welds = comparison[3] == '1';
        basis.others = comparison.substr(4);
    }
    std::istringstream words(attributes);
    for (std::string name; std::getline(words, name);) basis.attributes.push_back(name);
    basis.marks = std::atoi(marks.c_str());
    return basis;
}

}  // namespace

Basis_s::Basis_s(const numbering::Settings_s& settings)
    : bars(settings.checks[0]),
      embeds(settings.checks[1]),
      treatments(settings.checks[2]),
      welds(settings.check4),
      marks(markRules()),
      others(settingsText(settings)) {
    if (optionIsOn("QZ_CONSIDER_REBAR_NAME_IN_NUMBERING")) others += " names";
    if (settings.useStandardParts) others += StandardParts_c::Version();
    // Series with a family are noted with prefix, start and family, as in " A/100:3". Giving a
    // series another family so makes the basis a different one.
    for (const int id : db().Ids(DB_NUMBERING_SERIES))
        if (const auto* series = db().Get<db_numbering_s>(id); series && series->family)
            others += ' ' + series->prefix + '/' + std::to_string(series->start) + ':' + std::to_string(series->family);
    // The set sorts the names and drops repeated ones, so the order in the settings doesn't make
    // another basis.
    std::set<std::string> names;
    for (const numFreeODAttribute_s& attribute : settings.freeAttributes) names.insert(attribute.name);
    attributes.assign(names.begin(), names.end());
}

bool Basis_s::HasSameTolerances(const Basis_s& other) const {  // the words after the first, see `settingsText`
    std::istringstream these(others), those(other.others);
    std::string one, two;
    // Word 0 holds the switches and is read but not compared; words 1 to 4 are the tolerances. If
    // either text ends too early the answer is no.
    for (int word = 0; word < 5; ++word)
        if (!(these >> one) || !(those >> two) || (word && one != two)) return false;
    return true;
}

void Basis_s::GiveTolerances(numbering::Settings_s& settings) const {
    std::istringstream words(others);
    std::string switches;
    words >> switches;
    // The switches are read first to get them out of the way. 1010 becomes 1.01. Where a number is
    // missing, that setting and those after it keep their values.
    for (double* const tolerance : {&settings.tolerance, &settings.tolerance1, &settings.tolerance2, &settings.tolerance3})
        if (int64_t thousandths = 0; words >> thousandths) *tolerance = double(thousandths) / 1000;
}

const Basis_s& Basis_s::Stored() {
    Stored_s& stored = perModel<Stored_s>();
    // The new moment is put in place and compared with the old one in a single step. If the store
    // hasn't moved on, the three texts need not be read again.
    if (const std::pair now = store::MomentOf(db()); std::exchange(stored.moment, now) == now) return stored.basis;
    std::string attributes = metaText(attributeList), comparison = metaText(comparisonList), marks = metaText(marksName);
    // The store may have changed without these texts having done so, and then the basis needn't be
    // taken apart anew. The result is a reference into the state of the model, which a later call
    // may overwrite, so a caller that changes the model should copy what it needs.
    if (!stored.isRead || attributes != stored.attributes || comparison != stored.comparison ||
        marks != stored.marks) {  // also after an undo
        Basis_s basis = ofTexts(attributes, comparison, marks);
        stored = {std::move(basis), std::move(attributes), std::move(comparison), std::move(marks), true, stored.moment};
    }
    return stored.basis;
}

Basis_s Basis_s::Of(const store::Store_c& model) {
    const auto read = [&model](const char* name) {
        const store::Value_t value = model.Meta(name, std::string());
        const auto* const text = std::get_if<std::string>(&value);
        return text ? *text : std::string();
    };
    // Reads another store than the current one, so nothing is kept between calls. A missing entry,
    // or one that isn't a text, counts as empty.
    return ofTexts(read(attributeList), read(comparisonList), read(marksName));
}

std::string Basis_s::Text() const {
    // Puts everything that makes up the basis into one text of fixed length. Two bases can be
    // compared by it without their parts.
    std::string text = std::to_string(marks) + ' ';
    for (const bool on : {bars, embeds, treatments, welds}) text += on ? '1' : '0';
    text += others;
    for (const std::string& name : attributes) text += '\n' + name;
    return textOfHash(hashOf(text));
}

void Basis_s::Store() const {
    // An equal basis is not written, so the model doesn't count as changed for nothing. The marks
    // are checked once more on their own below.
    if (*this == Stored()) return;
    std::string names, comparison;
    for (const std::string& name : attributes) names += name + "\n";
    for (const bool on : {bars, embeds, treatments, welds}) comparison += on ? '1' : '0';
    db().SetMeta(attributeList, names);
    db().SetMeta(comparisonList, comparison + others);
    if (marks != Stored().marks) db().SetMeta(marksName, std::to_string(marks));
}

int markRules() {  // the handlers tell those of no part
    std::vector<Vector_c> none;
    // Part 0 asks the handlers for their rules instead of points. The list is needed for the call
    // and its content is not used.
    const int marks = Model_i::Get()->GetPopMarkPoints(0, none), lines = Model_i::Get()->GetScribingPoints(0, none);
    // Mixes both answers into bits 2 to 30 and then sets a flag for each kind of mark that is on.
    // Shifting one of them keeps equal answers from cancelling out: 12 and 12 give 12 ^ 24 = 20,
    // where without the shift it would be 0.
    return ((marks ^ (lines << 1)) & 0x7ffffffc) | (marks ? POP_MARKS : 0) | (lines ? SCRIBING_LINES : 0);
}

int MarksOfNumbering() { return Basis_s::Stored().marks & (POP_MARKS | SCRIBING_LINES); }
bool AreMarksNumbered(const Ids_t& parts) {
    const int marks = markRules();
    const auto isStud = [](int bolt) { return ::catalogs::BoltCatalog_i::Get()->IsStudStandard(db().Get<db_bolt_s>(bolt)->standard); };
    // The marks need no new numbers if there are no rules, if the rules are those of the last
    // numbering, or if none of the parts has a weld or a stud that marks could come from.
    return !marks || marks == Basis_s::Stored().marks || std::ranges::all_of(parts, [&](int id) {
        return db().Referrers(id, DB_WELDING).empty() && std::ranges::none_of(db().Referrers(id, DB_SCREW), isStud);
    });
}

std::vector<DividedNumber_s> NumbersThatMarksDivide(const Ids_t& asked) {
    const auto markOf = [](int id) {
        Position_s position;
        return Model_i::Get()->GetPosition(id, position) ? position.text : std::string();
    };
    // First one empty list for each mark asked for, then all parts of the model are sorted into
    // these lists, also those that were not asked for. Parts without a mark belong to no number
    // and are left out.
    std::map<std::string, Ids_t> byMark;
    for (const int id : asked) byMark[markOf(id)];
    for (const int id : db().Ids(DB_PART))
        if (const auto found = byMark.find(markOf(id)); found != byMark.end() && !found->first.empty()) found->second.push_back(id);
    const numbering::Settings_s settings;
    Comparer_c marked(settings), plain(settings);
    // Both comparers have the same settings and differ only in that this one doesn't see marks.
    // What they count differently is therefore due to the marks.
    plain.IgnoreMarks();
    const auto formsOf = [](Comparer_c& comparer, const Ids_t& parts) {
        std::set<Hash_t> forms;
        for (const int id : parts) forms.insert(comparer.PartKey(id));
        return int(forms.size());
    };
    std::vector<DividedNumber_s> divided;
    for (const auto& [mark, parts] : byMark) {
        // Making keys is costly, so marks on a single part, and parts whose marks are already
        // numbered, are sorted out first.
        if (parts.size() < 2 || AreMarksNumbered(parts)) continue;
        const int numbers = formsOf(marked, parts);
        // Three parts with one mark that have two forms with marks and one without are reported
        // with 3 parts and 2 numbers. If they differ just as much without marks, something else
        // divides them.
        if (numbers > 1 && numbers > formsOf(plain, parts)) divided.push_back({mark, int(parts.size()), numbers});
    }
    return divided;
}

namespace {

std::vector<std::string> weldedOn(int part, const geoTransformation_t& system) {  // what its marks are for, as seen from the part
    std::vector<std::string> others;
    for (const int id : db().Referrers(part, DB_WELDING))
        if (const auto* weld = db().Get<db_weld_s>(id))
            for (const int other : {weld->main, weld->secondary})
                if (const auto* record = other == part ? nullptr : db().Get<db_part_s>(other)) {
                    // The other part is described in the system of this one, so the text changes
                    // when it is moved along this part but not when both are moved together. Added
                    // to it are the profile and a number for the kind of weld and which side of it
                    // the other part is on.
                    others.push_back(describe(other, *record, system) + record->profile);
                    add(others.back(), 2 * weld->shop + (other == weld->main));
                }
    return others;
}

}  // namespace

int stateOf(int id, const Basis_s& basis, StateRules_e rules) {
    // 0 is the answer for an object that doesn't exist. For parts the number is made from records
    // and bolt data without a solid, at the finest grid, so it reacts to any change that could
    // matter and also to some that don't.
    const store::Object_s* row = db().Find(id);
    if (!row) return 0;
    std::string bytes;
    const auto addSeries = [&](const db_series_s& series) {
        add(bytes, std::string_view(series.prefix));
        add(bytes, series.start);
    };
    if (const auto* part = recordOf<db_part_s>(row)) {
        const geoTransformation_t system = systemOf(*part);
        const auto tellHoles = [&basis](int holes) {
            std::string told;
            for (const std::string& name : basis.attributes) addAttribute(told, db().Find(holes), name);
            return told;
        };
        bytes = describe(id, *part, system, comparesHoles(basis) ? tellHoles : TellHoles_t());
        // These fields are passed over by Description_c and have to be added, since a change to
        // any of them can ask for a new number.
        for (const std::string* text : {&part->name, &part->profile, &part->material, &part->finish}) add(bytes, std::string_view(*text));
        addSeries(part->partNumber);
        for (const int inside : insideOf(id, basis.bars, basis.treatments)) describeInside(bytes, *db().Find(inside), system.toLocal, 0.01);
        // The parts welded on stand in for the marks that they cause, so the handlers need not be
        // asked for every part.
        if (basis.marks) addSorted(bytes, weldedOn(id, system));
        if (comparesHoles(basis)) addSorted(bytes, placesOf(sinksIn(id), system.toLocal, 0.01));
    } else if (const auto* bar = recordOf<db_rebar_s>(row)) {
        numbering::Settings_s finest;
        // Takes the bar as drawn at the finest grid that Tolerance allows. Changes smaller than
        // the numbering tolerance show in the state, though the ordinary key may stay the same.
        finest.tolerance2 = 0;
        add(bytes, Comparer_c(finest).BarKey(id, true));
        // The other rules leave out some of what STATE_NOW tells. A state can thus be compared
        // with one that was made by the same rules; two made by different rules say nothing about
        // each other.
        if (rules != STATE_WITHOUT_EXTENTS) addExtent(bytes, *bar);
        if (rules == STATE_NOW) addOpenings(bytes, *bar, 0.01);
        add(bytes, std::string_view(bar->name));
        addSeries(bar->series);
    } else if (const auto* assembly = recordOf<db_assembly_s>(row)) {  // the numbers of the members tell what they are
        add(bytes, std::string_view(assembly->name));
        addSeries(assembly->series);
        add(bytes, assembly->mainObject);
        const std::vector<Member_s> members = comparedMembers(id, *assembly, basis.bars, basis.embeds);
        const auto* main = db().Get<db_part_s>(assembly->mainObject);
        const geoTransformation_t at = main ? systemOf(*main) : geoTransformation_t();
        // Members go in by their numbers, in the order in which they are found. Unlike in
        // AssemblyKey nothing is sorted or chosen as smallest, because the object is held against
        // its own earlier state and not against others.
        for (const Member_s& member : members) {
            const auto* memberPart = db().Get<db_part_s>(member.id);
            const auto* memberBar = db().Get<db_rebar_s>(member.id);
            const db_number_s* number = memberPart ? &memberPart->number : memberBar ? &memberBar->number : nullptr;
            if (number) {
                add(bytes, std::string_view(number->prefix));
                add(bytes, number->number);
            }
            if (memberPart && memberPart->id == assembly->mainObject) addSeries(memberPart->assemblyNumber);
            // A single part can't have moved against anything. With more, each is placed from the
            // system of the main part, so moving the whole assembly leaves the state as it was.
            if (!memberPart || members.size() < 2) continue;
            const geoMatrix4x3_t place = after(at.toLocal, systemOf(*memberPart).toGlobal);
            for (const double value : {place.t.x, place.t.y, place.t.z}) add(bytes, cell(value, 0.01));
            addDirections(bytes, place, 10000, 0.1);
        }
        // Sub-assemblies give their own state, made by the same basis and rules. Embeds are passed
        // over unless the basis compares them, as comparedMembers does with their parts.
        for (const int below : subAssembliesOf(id))
            if (basis.embeds || !isEmbedded(*assembly, below)) add(bytes, stateOf(below, basis, rules));
        bytes += shopBolts(members);
        // Nothing is added when there are no studs, so assemblies without any have the same text
        // here under every rule.
        if (std::vector<std::string> studs =
                rules == STATE_WITHOUT_EXTENTS ? std::vector<std::string>() : shopStuds(members, at.toLocal, 0.01);
            !studs.empty())
            addSorted(bytes, std::move(studs));
        if (basis.welds)
            for (const db_weld_s* weld : weldsAmong(members)) {
                Description_c(bytes, at.toLocal).Add(*weld);
                // Identifiers are in order here, other than in a key: the same weld of the same
                // object is looked at again, and one that now joins another part has to show.
                add(bytes, weld->main);
                add(bytes, weld->secondary);
            }
    }
    for (const std::string& name : basis.attributes) addAttribute(bytes, row, name);
    // The lowest 31 bits of the second half fit an int and are not negative.
    return static_cast<int>(hashOf(bytes)[1] & 0x7fffffff);
}

}  // namespace model
