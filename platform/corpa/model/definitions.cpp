/*
 * Makes definitions out of model objects, builds instances from them and stores an edited instance
 * back as its definition. Storing goes through storeMembers into the library; building goes
 * through insertMembers and copyMembers, which carry the members from the definition's frame into
 * the instance's and build the components among them by calling ApplyDefinition again. Both ways
 * share a map from each original to its copy, which begins with what stands for the inputs, so
 * that references end at the right objects. Defining, building and storing run within a save point
 * of the model, and their changes stay only when Keep is reached. What is being edited is held per
 * model, while the depth of nested building is one counter for the process.
 */
#include "corpa/model/definitions.h"

#include <algorithm>
#include <functional>
#include <map>
#include <numbers>
#include <optional>
#include <set>

#include "corpa/model/bindings.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/component_names.h"
#include "corpa/model/component_variables.h"
#include "corpa/model/formulas.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/sketches.h"
#include "corpa/model/stretch.h"
#include "corpa/model/transfer.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/mirrored.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_deletions.h"
#include "corpa/objects/own_values.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/component.h"
#include "corpa/records/component_input.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/sketch.h"
#include "corpa/store/as.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/password.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

// A definition is a component record in database 2 with its members as children. Copies of the parts that it was made for are among them:
// an instance puts its own input parts in their place.

namespace model {

namespace {

// Component numbers are read in layers. 21,000,043 has application number 2, component number
// 1,000,043 and base number 43. From customOffset on, the layers don't apply: the number is this
// offset plus the id of a definition.
constexpr int developerStep = 10'000'000, macroOffset = 1'000'000, detailOffset = 1000, customOffset = 1'000'000'000;
// Limits how many calls of ApplyDefinition may be open within each other. Definitions that contain
// each other in a circle end with a reported failure at this depth and not in endless recursion.
constexpr int deepestNesting = 20;
constexpr int stretchingFormat = 2;  // in "__format": what stands between two points is as long as it is picked; before it kept its length

store::Store_c& library() { return db(store::DB_LIBRARY); }

// Null both for an id that isn't there and for a record without component fields, so callers use
// it as the test for a component as well.
const db_component_fields_s* componentIn(const store::Store_c& database, int id) {
    const store::Object_s* const row = database.Find(id);
    const store::Record_s* const record = row ? row->record.get() : nullptr;
    if (const auto* const joint = store::As<db_joint_c_tag>(record)) return joint;  // of which a model has most
    return dynamic_cast<const db_component_fields_s*>(record);
}

const db_component_fields_s* definitionOf(int id) { return componentIn(library(), id); }

// The three points are the origin, a point on the x axis and a point on the side of y; the last
// needs no right angle. (0,0,0), (1000,0,0), (300,500,0) give z = (0,0,1) and y = (0,1,0). When
// they lie on one line z has no length, and the system gets the global axes at the first point.
geoTransformation_t systemThrough(const std::array<Vector_c, 3>& p) {
    const Vector_c x = geometry::Normalised(p[1] - p[0]), z = geometry::Normalised(geometry::Cross(x, p[2] - p[0]));
    if (geometry::Length(z) < 0.5) return geometry::CoordinateSystem(p[0], {1, 0, 0}, {0, 1, 0});
    return geometry::CoordinateSystem(p[0], x, geometry::Cross(z, x));
}

// Turns a global direction into the frame's own axes. The frame's origin plays no part, so this is
// for shifts and not for places.
Vector_c directionIn(const std::array<Vector_c, 3>& frame, const Vector_c& direction) {
    return geometry::TransformDirection(systemThrough(frame).toLocal, direction);
}

// Both kinds of component record have these fields.
template <class Change>
bool changeComponent(store::Store_c& database, int id, Change change) {
    // False when the id is no component, and then `change` isn't called. Otherwise it works on a
    // clone that goes back through Update, so the stored record isn't altered behind the
    // database's back.
    if (!componentIn(database, id)) return false;
    const std::shared_ptr<store::Record_s> copy = database.Find(id)->record->Clone();
    change(*dynamic_cast<db_component_fields_s*>(copy.get()));
    return database.Update(*copy);
}

// A missing object, a missing attribute and a value that is no integer all read as 0. For
// "__version" and "__format" 0 therefore means that none was stored.
int integerOf(const store::Store_c& database, int id, const char* attribute) {
    const store::Object_s* row = database.Find(id);
    const store::Value_t* value = row ? row->Attribute(attribute) : nullptr;
    const auto* number = value ? std::get_if<int32_t>(value) : nullptr;
    return number ? *number : 0;
}

double turnStored(const store::Store_c& database, int id) {
    const store::Object_s* row = database.Find(id);
    const store::Value_t* value = row ? row->Attribute(objects::definitionTurn) : nullptr;
    const auto* angle = value ? std::get_if<double>(value) : nullptr;
    return angle ? *angle : 0;
}

// A whole number of turns counts as none and removes the attribute, which turnStored then reads as
// 0. Other angles are stored as given, without being brought into one turn: 7 stays 7.
void storeTurn(store::Store_c& database, int id, double angle) {
    const bool isNone = std::abs(std::remainder(angle, 2 * std::numbers::pi)) < 1e-6;
    database.SetAttribute(id, objects::definitionTurn, isNone ? std::nullopt : std::optional(store::Value_t(angle)));
}

// A custom part may stand with the middle of its box where its user picks. This leads back to the place for which it was modelled.
constexpr const char* pickAttributes[] = {"__pick_x", "__pick_y", "__pick_z"};

// The object has to exist, as its row is used without asking. A coordinate that isn't stored reads
// as 0, which matches what storePick leaves out.
Vector_c pickStored(const store::Store_c& database, int id) {
    const auto read = [&](const char* attribute) {
        const store::Value_t* value = database.Find(id)->Attribute(attribute);
        const auto* number = value ? std::get_if<double>(value) : nullptr;
        return number ? *number : 0;
    };
    return {read(pickAttributes[0]), read(pickAttributes[1]), read(pickAttributes[2])};
}

// Each coordinate is stored by itself, and one that is nearly 0 loses its attribute. (12.5, 0, 0)
// leaves one attribute, and a zero pick clears all three, so older values can't stay behind.
void storePick(store::Store_c& database, int id, const Vector_c& pick) {
    const double values[] = {pick.x, pick.y, pick.z};
    for (size_t i = 0; i < std::size(values); ++i)
        database.SetAttribute(id, pickAttributes[i], std::abs(values[i]) < 1e-6 ? std::nullopt : std::optional(store::Value_t(values[i])));
}

bool shiftComponent(int id, const Vector_c& by) {  // in its own frame; its members follow when it is built
    return changeComponent(db(), id, [&](db_component_fields_s& changed) {
        // Worked out once, before the loops change the frame that it depends on. Points and frame
        // then move by the same vector, so the component keeps its direction and its length.
        const Vector_c way = geometry::TransformDirection(systemThrough(changed.frame).toGlobal, by);
        for (Vector_c& point : changed.points) point += way;
        for (Vector_c& point : changed.frame) point += way;
    });
}

// The instance that stands where the definition was modelled: its point was the middle of the box, and nobody's pick.
constexpr const char* fromMiddle = "__from_middle";

// The way from the first point to the middle of the members' box. Points among the members don't
// count, and without any box the way is zero. With two points only the part across their line is
// left: for (0,0,0), (1000,0,0) and a middle at (500,0,150) it is (0,0,150).
Vector_c wayToMiddle(const Ids_t& members, const std::vector<Vector_c>& points) {
    geometry::Extrema_c box, one;
    for (const int id : members)
        if (db().Find(id)->type != DB_POINT && Model_i::Get()->GetExtrema(id, 3, one)) box.Add(one);
    const Vector_c way = box.IsEmpty() ? Vector_c{} : (box.min + box.max) / 2 - points[0];
    if (points.size() < 2) return way;
    const Vector_c along = geometry::Normalised(points[1] - points[0]);  // the ends stay at the points
    return way - along * geometry::Dot(way, along);
}

// About x, from one frame to another that stands on nearly the same axis.
double turnBetween(const std::array<Vector_c, 3>& from, const std::array<Vector_c, 3>& to) {
    const Vector_c x = geometry::Normalised(to[1] - to[0]), before = from[2] - from[0], now = to[2] - to[0];
    // Sine and cosine of the turn go to atan2, so the sign is kept and the result lies within half
    // a turn either way. What the old third point has along x is taken off first, since the axes
    // may differ a little. From (0,1,0) to (0,0,1) about (1,0,0) this gives a quarter turn,
    // positive.
    return std::atan2(geometry::Dot(geometry::Cross(before, now), x), geometry::Dot(before - x * geometry::Dot(before, x), now));
}

// The reverse of systemThrough: origin, a point on x and a point on y. They stand 1000 apart, so
// that the axes can be found again from them.
std::array<Vector_c, 3> pointsOf(const geoTransformation_t& system) {
    return {geometry::TransformPoint(system.toGlobal, {}), geometry::TransformPoint(system.toGlobal, {1000, 0, 0}),
            geometry::TransformPoint(system.toGlobal, {0, 1000, 0})};
}

// Leads a point to the place that has the same coordinates in `to` as the point has in `from`. The
// images of the three unit vectors, less that of the origin, become the columns of the matrix.
// Between two systems with the same axes only the offset is left.
geoMatrix4x3_t movement(const geoTransformation_t& from, const geoTransformation_t& to) {
    const auto image = [&](const Vector_c& p) { return geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, p)); };
    const Vector_c o = image({}), x = image({1, 0, 0}) - o, y = image({0, 1, 0}) - o, z = image({0, 0, 1}) - o;
    return {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, o};
}

// Everything below an object: members of members, too.
Ids_t descendants(const store::Store_c& database, int id) { return withMembers(database, database.Children(id)); }

bool isCutting(int type) {
    return type == DB_FITTING || type == DB_CUT || type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL || type == DB_WELD_CUT ||
           type == DB_CHAMFER;
}

// Objects with what defines and shapes them.
Ids_t withBelongings(const Ids_t& objects) {
    std::set<int> all;
    std::vector<int> open(objects.begin(), objects.end());
    // Works through a list that grows while it is read. An id that is already in `all` is dropped,
    // which also ends circles of references. Assemblies don't come along, and of what an object
    // refers to only its points do.
    while (!open.empty()) {
        const int id = open.back();
        open.pop_back();
        const store::Object_s* row = db().Find(id);
        if (!row || row->type == DB_ASSEMBLY || !all.insert(id).second) continue;
        for (const int reference : referencesOf(*row->record))
            if (const store::Object_s* point = db().Find(reference); point && point->type == DB_POINT) open.push_back(reference);
        if (!objects::isPart(row->type)) continue;
        // Only parts bring their cuts with them, and only cuts without a father. One that belongs
        // to a component is left out here unless the caller has listed it.
        for (const int other : db().Referrers(id)) {
            const store::Object_s* cut = db().Find(other);
            if (cut && !cut->father && isCutting(cut->type)) open.push_back(other);
        }
    }
    return {all.begin(), all.end()};
}

// Cuts and fittings of the input parts belong to a component where its members are. Those at the other end of a beam don't, nor does what
// another component has made, nor the bars in the part.
Ids_t cutsBeside(const Ids_t& members, const Ids_t& inputs) {
    constexpr double reach = 100;
    geometry::Extrema_c box, one;
    if (inputs.empty()) return {};
    for (const int id : members)
        if (Model_i::Get()->GetExtrema(id, 3, one)) box.Add(one);
    if (box.IsEmpty()) return {};
    box.Grow(reach);
    // Belonging to a component is no obstacle when that component is itself among the members or
    // is the father of one of them. Only cuts of other components are turned away.
    const auto isOthers = [&](int father) {
        return father && std::ranges::none_of(members, [&](int id) { return id == father || db().Find(id)->father == father; });
    };
    Ids_t cuts;
    for (const int input : inputs)
        for (const int id : Model_i::Get()->GetAttachedObjects(input)) {
            const store::Object_s* row = db().Find(id);
            if (!row || !isCutting(row->type) || isOthers(row->father)) continue;
            const auto* plane = db().Get<db_cut_s>(id);
            // A cut plane is judged by its first point alone, which stands for it as a box without
            // size.
            if (plane) one = {plane->p[0], plane->p[0]};
            // The order of the tests matters: for a plane `one` is already set, otherwise
            // GetExtrema has to fill it before Overlaps may read it. An object without extrema is
            // left out.
            if (std::ranges::find(members, id) == members.end() && (plane || Model_i::Get()->GetExtrema(id, 3, one)) && box.Overlaps(one))
                cuts.push_back(id);
        }
    return cuts;
}

// ---- Making members

// fP("…", "ID…") in the formulas of copies speaks of the copies.
void adaptReferences(const Transfer_s& t) {
    const auto isChanged = [&](std::string& formula) {
        bool isAny = false;
        // Each "ID" is tried as the beginning of a GUID of 38 characters. Text that only happens
        // to contain these letters gives no GUID and stays. A GUID is exchanged only if its object
        // is in the source database and has a copy; the "ID" itself is kept, and the 36 characters
        // after it are replaced.
        for (size_t at = formula.find("ID"); at != formula.npos; at = formula.find("ID", at + 1)) {
            const store::Guid_s guid = store::Guid_s::Parse(std::string_view(formula).substr(at, 38));
            const store::Object_s* original = guid ? t.from.Find(guid) : nullptr;
            const auto found = original ? t.ids.find(original->id) : t.ids.end();
            const store::Object_s* copy = found == t.ids.end() ? nullptr : t.to.Find(found->second);
            if (copy) {
                formula.replace(at + 2, 36, copy->guid.Text());
                isAny = true;
            }
        }
        return isAny;
    };
    for (const int id : t.inserted) {
        // The formula is changed in a copy of the record, and only a record whose formula did
        // change is written back.
        if (const auto* record = t.to.Get<db_equation_s>(id))
            if (db_equation_s equation = *record; isChanged(equation.formula)) t.to.Update(equation);
        if (const auto* record = t.to.Get<db_parameter_s>(id))
            if (db_parameter_s parameter = *record; isChanged(parameter.formula)) t.to.Update(parameter);
    }
}

// Members may be instances of other definitions. Nothing else outside travels along.
int definitionsOnly(int id) { return Model_i::Get()->IsDefinition(id) ? id : 0; }

// Raised and lowered by Depth_s in ApplyDefinition. It is static because the nested calls come
// back through InnerComponents_c::Build and Model_i, which pass no depth along.
int& nesting() {
    static int depth = 0;
    return depth;
}

// Parts that already have an assembly keep it. A new one takes its number from the part and, for
// concrete, the part's cast unit type.
void giveAssemblies(const Ids_t& made) {
    for (const int id : made)
        if (const auto* part = db().Get<db_part_s>(id); part && part->type == DB_PART && !part->assembly)
            objects::JoinAssembly(id,
                                  objects::NewAssembly(id, objects::isConcretePart(*part) ? part->castUnitType : 2, part->assemblyNumber));
}

bool isBetweenPoints(const store::Store_c& database, int id) {
    const store::Object_s* row = database.Find(id);
    return row && componentIn(database, id) && componentIn(database, id)->points.size() == 2;
}

// A definition without "__format" reads as 0 and so doesn't stretch; neither does one that has not
// exactly two points.
bool isStretching(int definition) {
    return isBetweenPoints(library(), definition) && integerOf(library(), definition, "__format") >= stretchingFormat;
}

// Definitions that another one uses. What that one has welded or bolted to their members holds on to the copies that came with it: the
// members that are built here take their places.
class InnerComponents_c {
public:
    explicit InnerComponents_c(Ids_t components) : components(std::move(components)) {}
    // Settles for each component what SetAside began in Build: DropRest when all of them were
    // built, ForgetRun when one failed. In copyMembers this happens at the end of the inner block,
    // thus after JoinNew.
    ~InnerComponents_c() {
        for (const int id : components) isDone ? objects::DropRest(id) : objects::ForgetRun(id);
    }
    InnerComponents_c(const InnerComponents_c&) = delete;
    InnerComponents_c& operator=(const InnerComponents_c&) = delete;

    bool Build() {
        // Stops at the first component that fails, and isDone then stays false for all of them.
        // SetAside has to come before ApplyDefinition, which begins by erasing the children that
        // came with the copy. Components within these components are built by the same path, one
        // level deeper.
        return isDone = std::ranges::all_of(components, [](int id) {
                   const int definition = componentIn(db(), id)->definition;
                   objects::SetAside(id);
                   const ComponentRun run(id);
                   Placement_s placement;
                   Ids_t made;
                   return Model_i::Get()->GetPlacement(id, definition, placement) &&
                          Model_i::Get()->ApplyDefinition(placement, definition, id, made);
               });
    }

private:
    const Ids_t components;
    bool isDone = false;
};

// Seen from its other end a part has its handles in the opposite order.
int handleOf(int handle, int original, const Transfer_s& t) {
    // The part is turned when its copy starts where the copy of the original's end is. Handles
    // then count from the other side: of two, 1 becomes 2; with a contour of four points, 1
    // becomes 4 and 2 becomes 3. Values below 1 name no handle here and stay as they are.
    const auto* was = library().Get<db_part_s>(original);
    const auto* now = was ? db().Get<db_part_s>(t.ids.at(original)) : nullptr;
    const auto end = now ? t.ids.find(was->end) : t.ids.end();
    const bool isTurned = end != t.ids.end() && now->start == end->second;
    return !isTurned || handle < 1 ? handle : std::max(2, static_cast<int>(was->contour.size())) + 1 - handle;
}

template <class Ask>
auto inLibrary(Ask ask) {
    // While `ask` runs, db() means the library, and it is the former database again afterwards.
    // This lets functions that work on the current database be asked about originals.
    const store::DbGuard guard(store::DB_LIBRARY);
    return ask();
}

// What the points of mirrored members do not tell: which handles are bound, and which faces are treated.
void mirrorMembers(const Transfer_s& t, const Ids_t& originals, const geoMatrix4x3_t& by) {
    const auto isMember = [&](int id) { return std::ranges::find(t.inserted, id) != t.inserted.end(); };  // or an input
    for (const int original : originals) {
        const int id = t.ids.at(original);
        // The handle is worked out from the original and not from the copy, so the result doesn't
        // depend on what has been done to the copy before.
        if (const auto* defined = library().Get<db_distance_s>(original); defined && defined->object) {
            db_distance_s distance = *db().Get<db_distance_s>(id);
            distance.subObject = handleOf(defined->subObject, defined->object, t);
            db().Update(distance);
        } else if (library().Get<db_part_s>(original) && isMember(id)) {
            // Treated faces of a new part are carried over as a whole. Input parts are left out,
            // as they are the user's and not copies.
            inLibrary([&] { return objects::TreatedFaces_c(original); }).Follow(id, by);
        } else if (const auto* surface = library().Get<db_surface_s>(original); surface && objects::LiesOnNamedFace(id)) {
            db_surface_s treatment = *db().Get<db_surface_s>(id);
            // Treatments on new parts are dealt with by Follow above. Left are those on input
            // parts, which need the name that their face has there; when none is found the old one
            // stays.
            if (isMember(treatment.part)) continue;
            const std::string face =
                inLibrary([&] { return objects::TreatedFaces_c(surface->part); }).NameOn(treatment.part, surface->face, by);
            if (!face.empty()) {
                treatment.face = face;
                db().Update(treatment);
            }
        }
    }
}

void turnSection(int member, int original, const geoMatrix4x3_t& by) {  // of one that begins along its up direction: see RememberUp
    // RememberUp gets a clone to write to, so the library's record stays as it is. When it says
    // no, the points alone tell how the section stands, and there is nothing to turn.
    const std::shared_ptr<store::Record_s> before = library().Find(original)->record->Clone();
    if (!inLibrary([&] { return objects::RememberUp(*before, *before); })) return;
    const auto turn = [&]<class R>(const R* defined) {
        if (!defined) return;
        R turned = *db().Get<R>(member);
        // Taken from the definition's direction and turned by the whole movement; what the copy
        // has in `up` at this moment isn't used.
        turned.up = geometry::TransformDirection(by, defined->up);
        db().Update(turned);
    };
    turn(store::As<db_part_s>(before.get()));
    turn(store::As<db_bolt_s>(before.get()));
}

Vector_c alongFrame(const db_component_fields_s& component) { return geometry::Normalised(component.frame[1] - component.frame[0]); }
// Measured along the frame's x and not from point to point. With x = (1,0,0) the points (0,0,0)
// and (3000,400,0) give 3000, though they are about 3027 apart. The component must have two
// points.
double lengthAlong(const db_component_fields_s& component) {
    return geometry::Dot(component.points[1] - component.points[0], alongFrame(component));
}

// `ids` also holds the inputs and the definition itself, which stands for the component; an input
// that nothing stands for has 0 there. `inserted` names only the objects that the transfer put in.
struct Copies_s {
    std::map<int, int> ids;  // by their originals
    Ids_t inserted;
};

// Copies of a definition's members below a component, at their places. `ids` begins with what stands for the inputs.
std::optional<Copies_s> insertMembers(int definition, int component, const geoTransformation_t& place, std::map<int, int> ids,
                                      const std::function<bool(int original)>& hasHeir) {
    const db_component_fields_s* fields = definitionOf(definition);
    if (!fields) return {};
    const int sides = objects::MirroredSides(db(), component);
    // The members are first brought into the frame of the instance and mirrored after that,
    // because the mirroring is given in the axes of that frame.
    geoMatrix4x3_t move = movement(systemThrough(fields->frame), place);
    if (sides) move = geometry::After(objects::MirrorWithin(place, sides), move);
    const bool isMirrored = objects::Mirrors(move);
    // Collected before the component joins the map, so that it doesn't count as an input. The set
    // may contain 0, for inputs without a part and for their points; this takes those originals
    // out of the loops below, which look up a copy for each one.
    std::set<int> inputs;
    for (const auto& [original, input] : ids) inputs.insert(input);
    // Members whose father is the definition thereby get the component as their father.
    ids[definition] = component;
    const auto* instance = dynamic_cast<const db_object_s*>(db().Find(component)->record.get());
    // Applied to each record on its way into the model. The phase is read from the instance
    // beforehand and captured by value, so all members get the one of their component.
    const auto change = [&, phase = instance->phase](store::Record_s& record) {
        objects::Move(record, move);
        if (auto* object = dynamic_cast<db_object_s*>(&record)) object->phase = phase;
        if (auto* part = dynamic_cast<db_part_s*>(&record)) part->number = {};  // of the object that the definition was made of
        if (auto* bar = dynamic_cast<db_rebar_s*>(&record)) bar->number = {};
        if (auto* weld = dynamic_cast<db_weld_s*>(&record)) weld->number = 0;
    };
    Transfer_s t{library(), db(), {}, definitionsOnly, true, change, std::move(ids), {}, {}};
    // Set only now because it reads t.ids, which fills up during the transfer. The father must be
    // in there before its members, as at() throws for an unknown id. The run of the father's copy
    // decides whose former members may be taken over; 0 asks for a new object.
    t.heir = [&](int member) {  // of the members that the component had before
        if (!hasHeir(member)) return 0;
        const store::Object_s* row = library().Find(member);
        const ComponentRun run(t.ids.at(row->father));
        const int heir = objects::TakeOver(row->type);
        return objects::IsTakenOver(heir) ? heir : 0;
    };
    const objects::Quiet_c quiet;  // those inside are built later
    Ids_t originals = descendants(library(), definition);
    if (!transfer(t, originals)) return {};
    adaptReferences(t);
    // Only possible after the transfer, since the map has an entry for each original only then.
    // The steps below change members, and an input must not be touched by them.
    std::erase_if(originals, [&](int original) { return inputs.contains(t.ids.at(original)); });  // those stay as the user has them
    for (const int original : originals)  // an heir may have been mirrored otherwise
        if (const int own = objects::MirroredSides(library(), original); own != objects::MirroredSides(db(), t.ids.at(original)))
            db().SetAttribute(t.ids.at(original), objects::mirroredAttribute, own ? std::optional(store::Value_t(own)) : std::nullopt);
    const bool isTurned = objects::Turns(move);
    if (isTurned)
        for (const int original : originals) turnSection(t.ids.at(original), original, move);
    if (isMirrored) mirrorMembers(t, originals, move);
    if (isTurned)
        for (const int original : originals)
            if (componentIn(library(), original))
                objects::KeepSides(t.ids.at(original), inLibrary([&] { return objects::SectionUnder(original); }), move);
    const db_component_fields_s* placed = componentIn(db(), component);
    // Both the definition and the instance need two points, and the format has to ask for
    // stretching. `fields` gives the length for which the members were made, `placed` the points
    // where they should end now.
    const bool isPicked = placed && placed->points.size() == 2 && fields->points.size() == 2 && isStretching(definition);
    if (isPicked && db().Find(component)->type == DB_MACRO)
        StretchMembers(t.inserted, geometry::Distance(fields->points[0], fields->points[1]), placed->points);
    else if (isPicked)  // a seam runs along its part, from the place of the first position to that of the second
        StretchMembers(t.inserted, lengthAlong(*fields), {placed->frame[0], placed->frame[0] + alongFrame(*placed) * lengthAlong(*placed)});
    // Comes last, when the members are stretched and mirrorMembers has set the handles. Apart from
    // mirrored components, it concerns only distances measured from a plane that belongs to an
    // input.
    for (const int id : t.inserted)
        if (const auto* distance = db().Get<db_distance_s>(id); distance && (isMirrored || inputs.contains(distance->plane)))
            TurnToSides(id);
    return Copies_s{std::move(t.ids), std::move(t.inserted)};
}

void leaveOutMembers(int component) {
    const objects::Quiet_c quiet;
    for (const int id : MembersLeftOut(component)) objects::Erase(id);
}

// What this component is built without, and what doesn't stand without it. Formulas ask for members in their places, so it is tried out:
// else objects that will go would take the identities of others that stay.
std::set<int> findLeaving(int definition, int component, const geoTransformation_t& place, const std::map<int, int>& inputs) {
    // Looks for a formula that decides whether a member is created. Without one nothing can leave,
    // and the trial, which costs a whole build, is saved.
    const bool isAsked = std::ranges::any_of(library().Children(definition), [](int id) {
        const auto* equation = library().Get<db_equation_s>(id);
        return equation && equation->property == MemberCreation;
    });
    // A trial has to be taken back, and without a journal that logs this isn't possible. An empty
    // set then means only that nothing is known to leave.
    if (!isAsked || !db().Journal().IsLogging()) return {};
    const objects::Quiet_c quiet;
    // This save point is not kept on any path, so the model is as before when the function
    // returns. The result holds ids of originals in the library, which the undoing doesn't
    // concern.
    const store::SavePoint_c trial(db().Journal());
    // No member may take over an identity here: the former members' identities are wanted for the
    // real build.
    const std::optional<Copies_s> copies = insertMembers(definition, component, place, inputs, [](int) { return false; });
    if (!copies) return {};
    ApplyVariables(component);
    leaveOutMembers(component);
    std::set<int> originals;
    // Gone are those that leaveOutMembers erased and those that went with them. Originals with 0
    // for a copy had none from the beginning and don't count.
    for (const auto& [original, copy] : copies->ids)
        if (copy && copy != original && !db().Find(copy)) originals.insert(original);
    return originals;
}

// The members of a definition as children of a component. `ids` says what stands for the inputs. Those in `leaving` join nothing.
bool copyMembers(int definition, int component, const geoTransformation_t& place, std::map<int, int> ids, Ids_t& made,
                 const std::set<int>& leaving = {}, std::map<int, int>* mapped = nullptr, std::map<int, std::string>* without = nullptr) {
    // Members that will leave get no heir, so the identities of the former members are kept for
    // those that stay.
    const std::optional<Copies_s> copies =
        insertMembers(definition, component, place, std::move(ids), [&](int original) { return !leaving.contains(original); });
    if (!copies) return false;
    if (mapped) *mapped = copies->ids;
    Ids_t inner, builtByOthers;  // components among the members
    std::set<int> below;
    made.clear();
    // Relies on fathers coming before their members in `inserted`. What lies below a component
    // with a definition isn't reported in `made`, as Build erases it and makes it anew. A
    // component inside such a component is therefore not built from here either, but by the one
    // around it.
    for (const int id : copies->inserted) {
        const db_component_fields_s* one = componentIn(db(), id);
        if (below.contains(db().Find(id)->father)) {
            below.insert(id);
            continue;
        }
        made.push_back(id);
        if (one && one->definition) {
            inner.push_back(id);
            below.insert(id);
        }
        if (one && !one->definition && db().Find(id)->father == component) builtByOthers.push_back(id);
    }
    giveAssemblies(made);
    {
        // The block gives `components` a definite end: Build, then JoinNew while what was set
        // aside is still held, then the destructor, and only after that the marks and the
        // variables.
        InnerComponents_c components(inner);
        if (!components.Build()) return false;
        // Leaving members still exist at this point and are erased by the caller later. They are
        // kept out so that nothing gets joined to something that is about to go.
        Ids_t staying = made;
        for (const int original : leaving) std::erase(staying, copies->ids.at(original));
        // Climbs from father to father, because a part may lie several components deep. It belongs
        // here when the climb reaches this component, and not when it runs out of fathers.
        objects::JoinNew(staying, [component](int part) {
            const store::Object_s* row = db().Find(part);
            while (row && row->father != component) row = db().Find(row->father);
            return row != nullptr;
        });
    }
    for (const int id : builtByOthers) objects::MarkForRun(id);  // for their new inputs
    return ApplyVariables(component, without);
}

Ids_t withPoints(const Ids_t& objects) {
    // Ids that no longer exist add nothing. A point that two of the objects share is listed twice.
    Ids_t all = objects;
    for (const int id : objects)
        for (const int reference : db().Find(id) ? referencesOf(*db().Find(id)->record) : Ids_t())
            if (const store::Object_s* point = db().Find(reference); point && point->type == DB_POINT) all.push_back(reference);
    return all;
}

// Objects of the model become members of a definition. `ids`: what stands for them there. False: nothing changed.
bool storeMembers(int definition, const Ids_t& objects, std::map<int, int>& ids) {
    // `ids` goes in with what is already there and comes out with the new copies added, so a
    // second call can refer to the copies of the first. When the transfer fails it is left as it
    // was.
    Transfer_s t{db(), library(), {}, definitionsOnly, true, {}, ids, {}, {}};
    if (!transfer(t, objects)) return false;
    adaptReferences(t);
    // Only the topmost copies still have no father. Those below another member got theirs in the
    // transfer, and giving them to the definition would flatten nested components.
    for (const int id : t.inserted)
        if (const store::Object_s* row = library().Find(id); row && !row->father) {
            store::HeaderChange_s header;
            header.father = definition;
            library().SetHeader(id, header);
            const store::DbGuard guard(store::DB_LIBRARY);
            objects::ForgetOwnValues(id);
        }
    ids = t.ids;
    return true;
}

template <class Record>
int defineFrom(Record record, int main, const Ids_t& secondaries, const std::vector<Vector_c>& points, Ids_t objects) {
    Ids_t inputs = secondaries;
    if (main) inputs.push_back(main);
    // Inputs may be among the picked objects, but an instance finds its own. They are taken off
    // here and travel separately as main and secondaries.
    std::erase_if(objects, [&](int id) { return std::ranges::find(inputs, id) != inputs.end(); });
    const Ids_t cuts = cutsBeside(objects, inputs);
    objects.insert(objects.end(), cuts.begin(), cuts.end());
    // With 0 as context NameComponent changes nothing and only checks: the name must be fit for a
    // file and not be in use. At least one object has to be left besides the inputs.
    if (!Model_i::Get()->NameComponent(0, record.name) || objects.empty()) return 0;
    store::SavePoint_c whole(db().Journal());

    record.joint_no = -1;
    record.definition = 0;
    record.points = points;
    record.main = main;
    record.secondaries = secondaries;
    objects::PlaceComponent(record);  // the members are measured in the frame that each instance finds for its own inputs
    // The frame that the component would have with "zdir_auto" is compared with its actual one.
    // The angle between them is stored as the definition's turn further down. Both placements need
    // the inputs, so these are cleared only afterwards.
    Record byItself = record;
    byItself.attributes.Set("zdir_auto", 1);
    objects::PlaceComponent(byItself);
    record.main = 0;
    record.secondaries.clear();
    record.id = 0;
    Record definition = record;
    const int stored = library().Insert(definition);
    std::map<int, int> ids;
    Ids_t travelling = objects;
    for (const int id : objects)
        if (componentIn(db(), id)) std::ranges::copy(descendants(db(), id), std::back_inserter(travelling));
    travelling = withBelongings(travelling);
    // Added after withBelongings on purpose: passed through it, the inputs would bring all their
    // own cuts along, and not only those near the members that cutsBeside has chosen. Their points
    // have to come, since parts stand on them.
    const Ids_t joined = withPoints(inputs);
    travelling.insert(travelling.end(), joined.begin(), joined.end());
    if (!stored || !storeMembers(stored, travelling, ids)) return 0;
    // The definition was inserted without inputs, because the ids of their copies are known only
    // after storeMembers.
    changeComponent(library(), stored, [&](db_component_fields_s& fields) {
        fields.main = main ? ids[main] : 0;
        for (const int id : secondaries) fields.secondaries.push_back(ids[id]);
    });
    library().SetAttribute(stored, "__version", store::Value_t(1));
    if (isBetweenPoints(library(), stored)) library().SetAttribute(stored, "__format", store::Value_t(stretchingFormat));
    storeTurn(library(), stored, turnBetween(byItself.frame, record.frame));

    // The objects stay where they are and belong to the first instance from now on.
    record.definition = stored;
    record.main = main;
    record.secondaries = secondaries;
    const int instance = db().Insert(record);
    if (!instance) return 0;
    db().SetAttribute(instance, "__version", store::Value_t(1));
    std::map<int, int> lent;  // members of other components, with these: only the definition has copies of them
    const auto give = [](int id, int father) {
        store::HeaderChange_s header;
        header.father = father;
        db().SetHeader(id, header);
    };
    // Every object becomes a child of the new instance for the moment, so that BindToInputs meets
    // them there. Those with another father are noted in `lent` and go back to it below.
    for (const int id : objects) {
        const store::Object_s* row = db().Find(id);
        if (!row) continue;
        if (row->father) lent[id] = row->father;
        give(id, instance);
    }
    // The distances that bind the members to the inputs arise only now, after the members were
    // stored. They are added to the definition with the same map, so they hold the copies. In the
    // model those on lent objects are erased again, as these are not the instance's own.
    if (main && BindToInputs(instance)) {
        Ids_t distances = db().Children(instance);
        std::erase_if(distances, [](int id) { return !db().Get<db_distance_s>(id); });
        if (!storeMembers(stored, distances, ids)) return 0;
        for (const int id : distances)
            if (lent.contains(db().Get<db_distance_s>(id)->object)) db().Erase(id);
    }
    for (const auto& [id, father] : lent) give(id, father);
    int component = instance;
    // When all objects were lent the instance is left with nothing and would stand in the place of
    // a component that is there. It is erased, and the father of the lent object with the lowest
    // id is returned in its stead.
    if (!lent.empty() && db().Children(instance).empty()) {  // they stand there already
        db().Erase(instance);
        component = lent.begin()->second;
    }
    // Every return of 0 since the save point comes before this line, so a failure leaves no
    // half-made instance in the model.
    whole.Keep();
    return component;
}

bool isSeamRecord(const db_component_fields_s& fields) { return fields.points.size() == 2; }

// Kept per model. `pluginRuns` is set only while StartPlugin is at work; the sketch outlasts
// EndEditing, which clears only the component and the name.
struct Editing_s {
    int component = 0, sketch = 0;
    bool pluginRuns = false;
    std::string name;
};
Editing_s& editing() { return perModel<Editing_s>(); }

}  // namespace

// ---- Numbers and kinds

int ModelDefinitions_i::GetComponentNumber(int number) { return number < 0 || number >= customOffset ? number : number % developerStep; }
// 21,000,043 gives 2 and 43 gives 0. Negative numbers and those of definitions give 0 too, since
// their high digits mean something else.
int ModelDefinitions_i::GetApplicationNumber(int number) { return number < 0 || number >= customOffset ? 0 : number / developerStep; }

// Takes off the macro offset if there is one: 1,000,043 and 43 both give 43. Negative numbers and
// those of definitions come back unchanged.
int ModelDefinitions_i::GetBaseNumber(int number) {
    const int own = GetComponentNumber(number);
    return own >= macroOffset && own < customOffset ? own - macroOffset : own;
}

// Only numbers between the detail and the macro offset have one: 1,043 gives 43, while 43 and
// 1,000,043 give 0.
int ModelDefinitions_i::GetDetailBaseNumber(int number) {
    const int own = GetComponentNumber(number);
    return own >= detailOffset && own < macroOffset ? own - detailOffset : 0;
}

bool ModelDefinitions_i::HasMacroOffset(int number) { return number < customOffset && GetComponentNumber(number) >= macroOffset; }

namespace {

// Bits in classFlags. Joints and macros use different ones, so a test has to know which kind of
// record it looks at.
constexpr int connectionPlugin = 0x100, macroPlugin = 0x400;

bool isPlugin(const db_component_fields_s& fields, int bit) { return fields.classFlags & bit; }

// The plug-in bit is asked first and overrules a definition. A component that has no definition
// stored still counts as custom if it has no number of its own and its name is that of a
// definition of the same kind.
bool isCustom(const db_component_fields_s& fields, int type, int bit) {
    if (isPlugin(fields, bit)) return false;
    return definitionOf(fields.definition) ||
           (!fields.name.empty() && fields.joint_no < 0 && Model_i::Get()->FindDefinition(fields.name, type));
}

// What is left of the named components without a number once plug-ins and custom ones are taken
// out. The three tests thus exclude each other.
bool isExternal(const db_component_fields_s& fields, int type, int bit) {
    return fields.joint_no < 0 && !fields.name.empty() && !isPlugin(fields, bit) && !isCustom(fields, type, bit);
}

template <class Question>
bool askStored(int id, Question question) {
    const store::Object_s* row = db().Find(id);
    const db_component_fields_s* fields = componentIn(db(), id);
    // The row is used only when fields were found, which implies that it exists. The kind of the
    // object decides which bit is passed on; an id that is no component answers every question
    // with no.
    return fields && question(*fields, row->type, row->type == DB_MACRO ? macroPlugin : connectionPlugin);
}

}  // namespace

bool ModelDefinitions_i::IsCustomComponent(const db_joint_c_tag& record) { return isCustom(record, DB_JOINT, connectionPlugin); }
bool ModelDefinitions_i::IsCustomComponent(const db_macro_c_tag& record) { return isCustom(record, DB_MACRO, macroPlugin); }
bool ModelDefinitions_i::IsCustomComponent(int id) { return askStored(id, isCustom); }
bool ModelDefinitions_i::IsPluginComponent(const db_joint_c_tag& record) { return isPlugin(record, connectionPlugin); }
bool ModelDefinitions_i::IsPluginComponent(const db_macro_c_tag& record) { return isPlugin(record, macroPlugin); }

bool ModelDefinitions_i::IsPluginComponent(int id) {
    return askStored(id, [](const auto& fields, int, int bit) { return isPlugin(fields, bit); });
}

bool ModelDefinitions_i::IsExternalComponent(const db_joint_c_tag& record) { return isExternal(record, DB_JOINT, connectionPlugin); }
bool ModelDefinitions_i::IsExternalComponent(const db_macro_c_tag& record) { return isExternal(record, DB_MACRO, macroPlugin); }

bool ModelDefinitions_i::IsNamedComponent(const db_joint_c_tag& record) {
    return IsPluginComponent(record) || IsCustomComponent(record) || IsExternalComponent(record);
}

bool ModelDefinitions_i::IsNamedComponent(const db_macro_c_tag& record) {
    return IsPluginComponent(record) || IsCustomComponent(record) || IsExternalComponent(record);
}

// Undoes GetDefinitionCode: 1,000,000,057 asks for the definition with id 57. For lower numbers
// and unknown ids the name stays untouched.
bool ModelDefinitions_i::GetCustomComponentName(int number, std::string& name) {
    const db_component_fields_s* fields = number > customOffset ? definitionOf(number - customOffset) : nullptr;
    if (fields) name = fields->name;
    return fields;
}

int ModelDefinitions_i::GetCustomComponentId(const std::string& name) { return FindDefinition(name); }

// ---- Definitions

int ModelDefinitions_i::FindDefinition(const std::string& name, int type) {
    // Joints are searched before macros, so with type 0 a joint wins over a macro of the same
    // name. Components with this name inside other definitions are passed over by IsDefinition.
    const Ids_t named = componentsNamed(library(), name);
    for (const int kind : {DB_JOINT, DB_MACRO})
        for (const int id : named)
            if ((!type || type == kind) && library().Find(id)->type == kind && IsDefinition(id)) return id;
    return 0;
}

bool ModelDefinitions_i::IsDefinition(int id) {  // components inside a definition are members
    const store::Object_s* row = library().Find(id);
    return row && !row->father && definitionOf(id);
}

int ModelDefinitions_i::GetDefinitionCode(int id) { return IsDefinition(id) ? customOffset + id : 0; }

std::vector<DefinitionRow_s> ModelDefinitions_i::GetDefinitions() {
    std::vector<DefinitionRow_s> rows;
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int id : library().Ids(type))
            if (IsDefinition(id))
                rows.push_back({id, type, definitionOf(id)->name, definitionOf(id)->description, library().Find(id)->owner.Text()});
    return rows;
}

Ids_t ModelDefinitions_i::GetInstances(const std::string& name, int type, int except) {
    const int definition = FindDefinition(name, type);
    Ids_t instances = componentsNamed(db(), name);
    // Instances are found in two ways: those without a stored definition by their name, the others
    // by their reference. Removing the latter from the first list keeps them from being counted
    // twice, and also drops those that bear the name but belong to another definition.
    std::erase_if(instances, [](int id) { return componentIn(db(), id)->definition; });
    for (const int id : definition ? db().Referrers(definition) : Ids_t())
        if (const auto* fields = componentIn(db(), id); fields && fields->definition == definition) instances.push_back(id);
    std::erase_if(instances, [&](int id) { return id == except || (type && db().Find(id)->type != type); });
    std::ranges::sort(instances, {}, [](int id) { return std::pair(db().Find(id)->type, id); });
    return instances;
}

bool ModelDefinitions_i::DeleteDefinition(const std::string& name) {
    const int definition = FindDefinition(name);
    // Refused while an instance of either kind stands in the model or another definition contains
    // this one, as their references would lead nowhere.
    if (!definition || !GetInstances(name, 0).empty() || !componentsContaining(definition).empty()) return false;
    Ids_t members = descendants(library(), definition);
    // Backwards through the list, so that members go before the objects they are below.
    for (auto id = members.rbegin(); id != members.rend(); ++id) library().Erase(*id);
    return library().Erase(definition);
}

int ModelDefinitions_i::DefineComponent(db_joint_c_tag& record, int main, const Ids_t& secondaries, const std::vector<Vector_c>& points) {
    std::vector<int> selected, subs, types;
    callbacks().GetSelectionArrays(selected, subs, types);
    record.up = geometry::DirectionToGlobal(record.up);
    // A detail with a point will ask for one; without, it stands at the first point of its part.
    const int place = secondaries.empty() && points.size() == 1 ? Model_i::Get()->StorePoint(points[0], 3) : 0;
    std::vector<Vector_c> global;
    // With a stored point there are no positions to pass on: the point itself is an input.
    // Otherwise they are made global here, which has to happen before the scope below changes the
    // current system.
    if (!place) std::ranges::transform(points, std::back_inserter(global), geometry::ToGlobal);
    if (secondaries.empty() && points.empty()) global = {geometry::ToGlobal(Model_i::Get()->GetDetailPoint(main))};
    const geometry::SystemScope scope({});
    record.id = defineFrom(record, main, place ? Ids_t{place} : secondaries, global, selected);
    // Nothing refers to the point when the definition failed or no instance was kept, and it would
    // be left standing alone.
    if (place && db().Referrers(place).empty()) objects::Erase(place);
    return record.id;
}

int ModelDefinitions_i::DefineCustomPart(const std::string& name, const std::string& description, const Ids_t& members,
                                         const std::vector<Vector_c>& points, bool exact) {
    if (points.empty()) return 0;
    std::vector<Vector_c> global;
    std::ranges::transform(points, std::back_inserter(global), geometry::ToGlobal);
    const geometry::SystemScope scope({});
    // Unless the place has to be exact, the points are moved to the middle of the members' box
    // before anything is defined. The frame then stands there too.
    const Vector_c shift = exact ? Vector_c{} : wayToMiddle(members, global);
    for (Vector_c& point : global) point = point + shift;
    db_macro_c_tag record;
    record.name = name;
    record.description = description;
    const int made = defineFrom(record, 0, {}, global, members);
    // The way back to the picked place is stored with the definition, in its own axes. Picked at
    // (0,0,0) with the middle at (0,0,150), and with axes along the global ones, it is (0,0,-150).
    // The mark on the first instance lets StoreDefinition keep it in place later.
    if (const int definition = made ? FindDefinition(name, DB_MACRO) : 0; definition && !exact) {
        storePick(library(), definition, directionIn(definitionOf(definition)->frame, -shift));
        db().SetAttribute(made, fromMiddle, store::Value_t(1));
    }
    return made;
}

// True while the first point is within 0.1 of the middle, leaving aside what lies along the line
// of a part with two points. It is measured from the members and not read from an attribute.
bool objects::IsPlacedByBox(int part) {
    const geometry::SystemScope global({});
    const db_component_fields_s* fields = componentIn(db(), part);
    return fields && !fields->points.empty() && geometry::Length(wayToMiddle(db().Children(part), fields->points)) < 0.1;
}

bool objects::PlaceByBox(int part, bool isByBox) {
    const geometry::SystemScope global({});
    const db_component_fields_s* fields = componentIn(db(), part);
    if (!fields || fields->points.empty()) return false;
    // The point plus the pick is the modelled place, and the sum must not change. So the point
    // moves by `way` and the pick loses the same. With no pick and a way of (0,0,150) the pick
    // becomes (0,0,-150); called again with false, the way is that pick, and both are as at first.
    const Vector_c pick = geometry::TransformDirection(systemThrough(fields->frame).toGlobal, pickStored(db(), part));
    const Vector_c way = isByBox ? wayToMiddle(db().Children(part), fields->points) : pick;
    storePick(db(), part, directionIn(fields->frame, pick - way));
    return shiftComponent(part, directionIn(fields->frame, way));
}

int ModelDefinitions_i::RecogniseSeam(int part, const Ids_t& parts, const std::string&, int, SeamLine_s& seam) {
    seam = {};
    const solids::Solid_t own = solids::GetQueryInterface()->sol_create(part);
    for (const int other : parts) {
        const solids::Solid_t solid = other == part ? nullptr : solids::GetQueryInterface()->sol_create(other);
        // Without a solid of the part itself every other one is skipped, and the answer is false.
        // The part is also skipped when it is in its own list.
        if (!own || !solid) continue;
        const std::vector<solids::Touch_s> touching = solids::FindTouching(own, solid, 1.0);
        if (touching.empty()) continue;
        // `groups` counts touching parts, and not places of contact: two touches with one part add
        // two edges but a single group.
        ++seam.groups;
        seam.parts.push_back(other);
        for (const solids::Touch_s& touch : touching) seam.edges.emplace_back(touch.a, touch.b);
    }
    return !seam.edges.empty();
}

bool ModelDefinitions_i::OrganizeSeamPoints(const std::string& name, Vector_c p[2], int mode) {
    if (!FindDefinition(name)) return false;
    // Compared by x, then y, then z, in steps of a tenth, so that tiny differences between two
    // picks don't turn the seam round.
    const auto order = [](const Vector_c& v) { return std::tuple(std::round(v.x * 10), std::round(v.y * 10), std::round(v.z * 10)); };
    // With mode 0 the lower point comes first: (500,0,0) and (0,0,0) are exchanged. Any other mode
    // puts the higher one first.
    if ((order(p[1]) < order(p[0])) != (mode != 0)) std::swap(p[0], p[1]);
    return true;
}

int ModelDefinitions_i::GetPointCount(const std::string& name) {
    const int id = FindDefinition(name);
    const db_component_fields_s* fields = definitionOf(id);
    if (!fields) return 0;
    // A custom part asks for one point or two, whatever number its definition has stored; for
    // joints the number is given as it is.
    if (library().Find(id)->type == DB_MACRO) return std::clamp(static_cast<int>(fields->points.size()), 1, 2);
    return static_cast<int>(fields->points.size());
}

bool ModelDefinitions_i::GetInputKinds(const std::string& name, int& main, std::vector<int>& secondaries) {
    const db_component_fields_s* fields = definitionOf(FindDefinition(name));
    if (!fields) return false;
    // The kinds are read from the copies that the definition keeps of its inputs. 0 stands for an
    // input that it doesn't have.
    const auto typeIn = [](int id) { return library().Find(id) ? library().Find(id)->type : 0; };
    main = typeIn(fields->main);
    secondaries.clear();
    for (const int id : fields->secondaries) secondaries.push_back(typeIn(id));
    return true;
}

int ModelDefinitions_i::GetMaxSecondaries(const std::string& name) {
    const db_component_fields_s* fields = definitionOf(FindDefinition(name));
    if (!fields || fields->secondaries.empty()) return 0;
    const auto parts = std::ranges::count_if(fields->secondaries, [](int id) { return library().Find(id)->type != DB_POINT; });
    // Secondaries that are points are no parts to be picked. If there are only such, the answer is
    // 0, as without any.
    if (!parts) return 0;  // a detail at a point
    const store::Value_t multiple = fields->attributes.Get("ALLOW_MULTIPLE");
    return multiple == store::Value_t(1) ? 1 : static_cast<int>(parts);
}

int ModelDefinitions_i::GetPlacingMode(const std::string& name) { return GetPointCount(name) > 1 ? 2 : 1; }

bool ModelDefinitions_i::IsSeam(const std::string& name) {
    const int id = FindDefinition(name, DB_JOINT);
    return id && isSeamRecord(*definitionOf(id));
}

bool ModelDefinitions_i::IsAreaAllowed(const std::string& name) { return IsSeam(name); }

bool ModelDefinitions_i::GetPlacement(int component, int definition, Placement_s& placement) {
    const db_component_fields_s* fields = componentIn(db(), component);
    if (!fields || !definitionOf(definition)) return false;
    // The frame is the component's own and the inputs are the present ones. The definition only
    // has to exist; nothing of it goes into the placement.
    placement = {systemThrough(fields->frame), component, fields->main, fields->secondaries, fields->points};
    return true;
}

bool ModelDefinitions_i::ApplyDefinition(const Placement_s& placement, int definition, int component, Ids_t& made) {
    made.clear();
    const db_component_fields_s* fields = definitionOf(definition);
    const std::string name = fields ? fields->name : std::string();
    // Depth is checked before anything is erased, so a component that is nested too deep keeps the
    // members it has. Each failure is reported once, here or through `fail` below.
    if (!fields || !db().Find(component) || nesting() >= deepestNesting) {
        Model_i::Get()->ReportFailedComponent({component, name, "definition"});
        return false;
    }
    struct Depth_s {
        Depth_s() { ++nesting(); }
        ~Depth_s() { --nesting(); }
    } depth;

    std::map<int, int> inputs;  // the parts that the definition was made for, and everything that hangs on them there
    // The input takes the place of the part that the definition was made with. That part's own
    // points get 0, which keeps them from coming along: the input stands on points of its own.
    const auto replace = [&](int original, int input) {
        if (!original) return;
        inputs[original] = input;
        for (const int id : referencesIn(library(), original))
            if (const store::Object_s* row = library().Find(id); row && row->type == DB_POINT) inputs[id] = 0;
    };
    replace(fields->main, placement.main);
    // Goes by the definition's count. If it has three secondaries and two are given, the third
    // gets 0; further ones that are given are ignored.
    for (size_t i = 0; i < fields->secondaries.size(); ++i)
        replace(fields->secondaries[i], i < placement.secondaries.size() ? placement.secondaries[i] : 0);

    // The former members are erased within this save point, so when building fails they come back
    // with it.
    store::SavePoint_c whole(db().Journal());
    const Ids_t old = db().Children(component);
    for (const int id : old)  // assemblies go with their parts, or wait for them
        if (const store::Object_s* row = db().Find(id); row && row->type != DB_ASSEMBLY) objects::Erase(id);
    // Asked after the former members are gone, so the trial meets the same state as the real
    // build. `inputs` is only lent here and handed over for good in copyMembers.
    const std::set<int> leaving = findLeaving(definition, component, placement.frame, inputs);
    const auto fail = [&](const std::string& reason) {
        made.clear();
        Model_i::Get()->ReportFailedComponent({component, name, reason});
        return false;
    };
    std::map<int, std::string> withoutProfile;
    if (!copyMembers(definition, component, placement.frame, std::move(inputs), made, leaving, nullptr, &withoutProfile))
        return fail("members");
    leaveOutMembers(component);
    // Checked after leaveOutMembers for this reason: a missing profile is a failure only if the
    // member is still there.
    for (const auto& [member, reason] : withoutProfile)  // what is left out needs none
        if (db().Find(member)) return fail(reason);
    std::erase_if(made, [](int id) { return !db().Find(id); });
    whole.Keep();
    // The instance now has the version of its definition. IsOlderThanDefinition compares the two,
    // and SetVersion on the definition makes it behind again.
    db().SetAttribute(component, "__version", store::Value_t(GetVersion(definition)));
    return true;
}

std::vector<Segment_s> ModelDefinitions_i::GetMemberEdges(int member) {
    const store::DbGuard guard(store::DB_LIBRARY);
    std::vector<Segment_s> edges;
    // Members stand in the library, so the solid has to be made under the guard. Smooth edges are
    // left out, as they only divide a rounded surface; without a solid the list is empty.
    if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(member))
        for (const solids::Edge_s& edge : solid->edges)
            if (edge.type != solids::EdgeSmooth)
                edges.push_back({solid->vertices[static_cast<size_t>(edge.a)], solid->vertices[static_cast<size_t>(edge.b)]});
    return edges;
}

bool ModelDefinitions_i::GetDefinitionExtrema(int definition, geometry::Extrema_c& box) {
    const store::DbGuard guard(store::DB_LIBRARY);
    geometry::Extrema_c all, one;
    for (const int id : library().Children(definition))
        if (Model_i::Get()->GetExtrema(id, 3, one)) all.Add(one);
    // `box` is written only when at least one direct member had extrema, so the caller's value
    // survives a failure.
    if (all.IsEmpty()) return false;
    box = all;
    return true;
}

// ---- Editing

int ModelDefinitions_i::CreateEditInstance(int definition, const geoTransformation_t& place) {
    if (!definitionOf(definition)) return 0;
    store::SavePoint_c whole(db().Journal());
    const std::shared_ptr<store::Record_s> record = library().Find(definition)->record->Clone();
    auto& fields = *dynamic_cast<db_component_fields_s*>(record.get());
    // The ids of the inputs belong to the library and mean nothing in the model. They are put by,
    // cleared before the record is inserted, and translated by the map once the copies exist.
    const int main = fields.main;
    const Ids_t secondaries = fields.secondaries;
    // Moves the record's own geometry from the definition's frame to `place`. It has to come
    // before the next line overwrites that frame.
    productmodel::Transform(*record, movement(systemThrough(fields.frame), place));
    fields.frame = pointsOf(place);
    fields.definition = definition;
    fields.main = 0;
    fields.secondaries.clear();
    record->id = 0;
    const int instance = db().Insert(*record);
    Ids_t made;
    std::map<int, int> ids;
    // No inputs are passed, so unlike in ApplyDefinition the input parts are copied with the other
    // members, and the instance can be edited without any others.
    if (!instance || !copyMembers(definition, instance, place, {}, made, {}, &ids)) return 0;
    changeComponent(db(), instance, [&](db_component_fields_s& changed) {  // the input parts are copies, too
        changed.main = main ? ids[main] : 0;
        for (const int id : secondaries) changed.secondaries.push_back(ids[id]);
    });
    db().SetAttribute(instance, "__version", store::Value_t(GetVersion(definition)));
    if (const int format = integerOf(library(), definition, "__format")) db().SetAttribute(instance, "__format", store::Value_t(format));
    storeTurn(db(), instance, turnStored(library(), definition));
    storePick(db(), instance, pickStored(library(), definition));
    whole.Keep();
    return instance;
}

bool ModelDefinitions_i::DeleteEditInstance(int instance) { return componentIn(db(), instance) && objects::Erase(instance); }

void ModelDefinitions_i::SetEditedComponent(int instance) {
    editing().component = instance;
    productmodel::SetBesideModel(instance);
}
int ModelDefinitions_i::GetEditedComponentId() { return editing().component; }

void ModelDefinitions_i::EndEditing() {
    editing().component = 0;
    editing().name.clear();
}

// 0 without a format, 1 up to the present one, 6 for one that is higher than this code knows.
int ModelDefinitions_i::GetVersionState(int instance) {
    const int format = integerOf(db(), instance, "__format");
    return format == 0 ? 0 : format > stretchingFormat ? 6 : 1;
}

void ModelDefinitions_i::MarkVersion(int instance) {  // first as what it is, then as one of today
    // The first call turns no format into 1, the next one makes it stretchingFormat. A higher
    // format is set to stretchingFormat as well.
    db().SetAttribute(instance, "__format", store::Value_t(GetVersionState(instance) ? stretchingFormat : 1));
}

bool ModelDefinitions_i::IsOlderThanDefinition(int instance) {
    const db_component_fields_s* fields = componentIn(db(), instance);
    // While it is being edited, a component between two points is judged by its format: it is
    // older until MarkVersion has brought it up to date. The version numbers are compared for all
    // others.
    if (instance == GetEditedComponentId() && isBetweenPoints(db(), instance))
        return integerOf(db(), instance, "__format") < stretchingFormat;
    return fields && definitionOf(fields->definition) && GetVersion(instance) < GetVersion(fields->definition);
}

// The library is asked first, and only an id that isn't there is looked for in the model. A
// missing version is 0 and thus lower than the 1 with which definitions begin.
int ModelDefinitions_i::GetVersion(int id) { return integerOf(library().Find(id) ? library() : db(), id, "__version"); }

void ModelDefinitions_i::SetVersion(int id, int version) {
    (library().Find(id) ? library() : db()).SetAttribute(id, "__version", store::Value_t(version));
}

void ModelDefinitions_i::SetEditedName(const std::string& name) { editing().name = name; }

bool ModelDefinitions_i::NameComponent(int context, const std::string& name) {
    if (!tool_is_valid_filename(name)) return false;  // dialog files are named after it
    const int present = FindDefinition(name);
    const db_component_fields_s* fields = componentIn(db(), context);
    // A name in use is refused, except for a component that is an instance of that very
    // definition. Without a context the function only checks, as defineFrom does.
    if (present && (!fields || fields->definition != present)) return false;
    return !fields || changeComponent(db(), context, [&](db_component_fields_s& changed) { changed.name = name; });
}

bool ModelDefinitions_i::UpdateContext(int context) { return RefreshParameters(context); }

bool ModelDefinitions_i::StoreDefinition(int context, const std::string& name, const geoTransformation_t& place) {
    const store::Object_s* row = db().Find(context);
    const db_component_fields_s* fields = componentIn(db(), context);
    if (!fields || !tool_is_valid_filename(name)) return false;
    store::SavePoint_c whole(db().Journal());

    const std::shared_ptr<store::Record_s> record = row->record->Clone();
    auto& stored = *dynamic_cast<db_component_fields_s*>(record.get());
    const int main = stored.main;
    const Ids_t secondaries = stored.secondaries;
    stored.name = name;
    stored.definition = 0;
    stored.frame = pointsOf(place);
    db().SetAttribute(context, objects::mirroredAttribute, std::nullopt);  // it stands as the definition will
    if (record->type == DB_MACRO) stored.up = {};
    objects::PlaceComponent(stored);  // the settings may have changed, and the input parts been moved
    // The component may already have had a turn, so the difference between the given frame and the
    // newly found one is added to it.
    const double turn = turnStored(db(), context) + turnBetween(pointsOf(place), stored.frame);  // so that no instance turns
    // Only now, because PlaceComponent needs the inputs to find the frame.
    stored.main = 0;
    stored.secondaries.clear();
    int definition = FindDefinition(name, record->type);
    const int version = definition ? GetVersion(definition) + 1 : 1;
    // Read here because storePick overwrites it further down; the shifting of the instances needs
    // the old and the new one.
    const Vector_c pickBefore = definition ? pickStored(library(), definition) : pickStored(db(), context);
    if (definition) {
        // An existing definition keeps its id, by which its instances refer to it. Its members are
        // all replaced, the lowest first, and its version goes up by one.
        Ids_t members = descendants(library(), definition);
        for (auto id = members.rbegin(); id != members.rend(); ++id) library().Erase(*id);
        record->id = definition;
        if (!library().Update(*record)) return false;
    } else {
        record->id = 0;
        definition = library().Insert(*record);
        if (!definition) return false;
    }
    // Members of the edited component thereby refer to the definition and not to the component in
    // the model.
    std::map<int, int> ids{{context, definition}};
    for (const int member : db().Children(context)) objects::ForgetOwnValues(member);  // the definition gives them from now on
    objects::ForgetDeletions(context);
    if (!storeMembers(definition, withBelongings(descendants(db(), context)), ids)) return false;
    changeComponent(library(), definition, [&](db_component_fields_s& changed) {
        changed.main = main ? ids[main] : 0;
        for (const int id : secondaries) changed.secondaries.push_back(ids[id]);
    });
    SetVersion(definition, version);
    if (const int format = integerOf(db(), context, "__format")) library().SetAttribute(definition, "__format", store::Value_t(format));
    storeTurn(library(), definition, turn);
    storePick(library(), definition, pickStored(db(), context));
    for (const int instance : GetInstances(name, DB_MACRO, context))  // it stays where it is
        if (integerOf(db(), instance, fromMiddle)) shiftComponent(instance, pickBefore - pickStored(db(), context));
    changeComponent(db(), context, [&](db_component_fields_s& changed) {
        changed.definition = definition;
        changed.name = name;
    });
    // The edited component gets the same version as the definition, so it doesn't count as older
    // than what was just made from it.
    SetVersion(context, version);
    whole.Keep();
    return true;
}

bool ModelDefinitions_i::UpdateInstance(int instance) {  // what the user set stands in the instance's attributes and stays
    const db_component_fields_s* fields = componentIn(db(), instance);
    return fields && fields->definition && Model_i::Get()->RunComponent(instance);
}

// 0 is let through as well as an existing id; other ids give false before ApplyVariables is
// called.
bool ModelDefinitions_i::RefreshParameters(int instance) { return (!instance || db().Find(instance)) && ApplyVariables(instance); }

bool ModelDefinitions_i::HasPassword(const std::string& name) {
    const store::Object_s* row = library().Find(FindDefinition(name));
    return row && row->Attribute("__password");
}

bool ModelDefinitions_i::CheckPassword(const std::string& name, const std::string& text) {
    const store::Object_s* row = library().Find(FindDefinition(name));
    const store::Value_t* value = row ? row->Attribute("__password") : nullptr;
    const auto* stored = value ? std::get_if<std::string>(value) : nullptr;
    // No text is stored: true if the definition exists, false if there is none.
    if (!stored) return row;
    // A password still kept as plain text is replaced by its hash once it has matched. The answer
    // is then that of SetPassword, so it is false if the hash can't be stored.
    return tools::IsPassword(text, *stored) && (tools::IsPasswordHash(*stored) || SetPassword(name, text));  // plain for the last time
}

bool ModelDefinitions_i::SetPassword(const std::string& name, const std::string& text) {
    const int definition = FindDefinition(name);
    if (!definition) return false;
    // An empty text removes the password. If hashing fails below, the former one stays.
    if (text.empty()) return library().SetAttribute(definition, "__password", std::nullopt);
    const std::string hash = tools::HashPassword(text);
    return !hash.empty() && library().SetAttribute(definition, "__password", store::Value_t(hash));
}

// ---- Sketches, plug-ins

int ModelDefinitions_i::GetCurrentSketch() { return editing().sketch; }
void ModelDefinitions_i::SetCurrentSketch(int sketch) { editing().sketch = sketch; }

int ModelDefinitions_i::StartPlugin(const std::string& name, const PluginArguments_s& arguments, int withInput) {
    editing().pluginRuns = true;
    // When input is wanted and the start succeeded, the second call's result replaces the first.
    // IsPluginRunning answers yes during both calls.
    int result = callbacks().StartPlugin(name, arguments);
    if (result && withInput) result = callbacks().RestoreCurrentPlugin();  // it asks the user for its input in its own way
    editing().pluginRuns = false;
    return result;
}

bool ModelDefinitions_i::IsPluginRunning() { return editing().pluginRuns; }

bool ModelDefinitions_i::ToPluginArgument(const macroParam_t& parameter, PluginArguments_s& arguments) {
    if (parameter.name.empty()) return false;
    // Whole numbers are cut off and not rounded: 2.9 becomes 2. A type other than 0, 1 or 2 adds
    // nothing and gives false.
    if (parameter.type == 0) arguments.integers.emplace_back(parameter.name, static_cast<int>(parameter.number));
    if (parameter.type == 1) arguments.doubles.emplace_back(parameter.name, parameter.number);
    if (parameter.type == 2) arguments.texts.emplace_back(parameter.name, parameter.text);
    return parameter.type >= 0 && parameter.type <= 2;
}

}  // namespace model
