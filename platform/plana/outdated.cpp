#include "plana/outdated.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <iterator>
#include <numbers>
#include <optional>
#include <set>
#include <sstream>

#include "corpa/model/likeness.h"
#include "corpa/model/mark_text.h"
#include "corpa/model/model.h"
#include "corpa/model/packets.h"
#include "corpa/model/phase_of.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "corpa/store/body.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "plana/arrivals.h"
#include "plana/classes/values.h"
#include "plana/list.h"
#include "plana/making/all_bases.h"
#include "plana/making/curve.h"
#include "plana/making/cut_views.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_chains.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/making/reference_bodies.h"
#include "plana/making/roles.h"
#include "plana/making/shapes.h"
#include "plana/making/whole_flights.h"
#include "plana/object_fields.h"
#include "plana/state.h"
#include "plana/trees/signs.h"
#include "plana/view_map.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace drawings {

int mainPartOf(int object) { return model().Get<db_assembly_s>(object) ? state().modelLibrary->GetMainPart(object) : object; }

namespace {

constexpr std::string_view digestName = "__drawing shows";
constexpr std::string_view calledName = "__drawing called after";
constexpr std::string_view passedName = "__drawing passed on by";  // its content still shows this object, which has another mark now

class Hash_c {  // the same in every session: it is stored
public:
    void Add(uint64_t number) {
        value = (value ^ number) * 0x9e3779b97f4a7c15u;
        value ^= value >> 29;
    }
    void Add(std::string_view text) {
        for (const char c : text) Add(uint64_t(static_cast<unsigned char>(c)));
        Add(uint64_t(text.size()));
    }
    void AddLength(double mm) { Add(static_cast<uint64_t>(std::llround(mm * 100 + 0.137))); }  // no round figure lies at a step
    void Add(const Vector_c& p) {
        AddLength(p.x);
        AddLength(p.y);
        AddLength(p.z);
    }
    void Add(const model::store::Record_s& record) {
        static std::string body;  // keeps its room, as there are thousands in a plan
        body.clear();
        model::store::WriteBody(record, body);
        Add(body);
    }
    uint64_t value = 1;
};

struct Source_s {  // what views show: an object, or else an area of the model
    int object = 0, kind = KIND_GENERAL;
    drCoordinateSystem_s system;
    drBox_s box;
    std::string filter;  // of an object: identifiers of its neighbours in the picture
    friend bool operator==(const Source_s&, const Source_s&) = default;
};

struct Digest_s {
    uint64_t records = 0;  // of all that the picture is made from: quick, and when it is the same, so is the picture
    uint64_t shape = 0;    // of the picture: needs solids
    int quantity = 0;
    std::vector<Source_s> sources;
};

std::array<Vector_c*, 5> pointsIn(Source_s& s) { return {&s.system.origin, &s.system.xPoint, &s.system.yPoint, &s.box.min, &s.box.max}; }

std::string textOf(Digest_s digest) {
    std::ostringstream out;
    out << std::setprecision(17) << digest.records << ' ' << digest.shape << ' ' << digest.quantity;
    for (Source_s& source : digest.sources) {
        out << ' ' << source.object << ' ' << source.kind << ' ' << std::quoted(source.filter);
        for (const Vector_c* p : pointsIn(source)) out << ' ' << p->x << ' ' << p->y << ' ' << p->z;
    }
    return out.str();
}

void write(int drawing, const Digest_s& digest) { model().SetAttribute(drawing, digestName, textOf(digest)); }

const std::string& listedDigest(int drawing) {
    static const std::string none;
    const model::store::Object_s* row = model().Find(drawing);
    const std::string* text = row ? std::get_if<std::string>(row->Attribute(digestName)) : nullptr;
    return text ? *text : none;
}

bool readHead(std::istream& in, Digest_s& digest) { return bool(in >> digest.records >> digest.shape >> digest.quantity); }

std::optional<Digest_s> read(const std::string& text) {
    std::istringstream in(text);
    Digest_s digest;
    if (!readHead(in, digest)) return {};
    for (Source_s source; in >> source.object >> source.kind >> std::quoted(source.filter);) {
        for (Vector_c* p : pointsIn(source)) in >> p->x >> p->y >> p->z;
        digest.sources.push_back(source);
    }
    return digest;
}
std::optional<Digest_s> read(int drawing) { return read(listedDigest(drawing)); }

const db_number_s* numberIn(const model::store::Object_s* row) {
    const model::store::Record_s* record = row ? row->record.get() : nullptr;
    if (const auto* part = dynamic_cast<const db_part_s*>(record)) return &part->number;
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(record)) return &assembly->number;
    if (const auto* bars = dynamic_cast<const db_rebar_s*>(record)) return &bars->number;
    return nullptr;
}
const db_number_s* numberOf(int object) { return numberIn(model().Find(object)); }

int passedOnBy(int drawing) {  // 0: its content shows the object that it documents
    const model::store::Object_s* row = model().Find(drawing);
    const auto* object = row ? std::get_if<int32_t>(row->Attribute(passedName)) : nullptr;
    return object ? *object : 0;
}

struct Answers_s : model::store::StoreListener_i {  // they hold until the model changes
    Answers_s() { model().AddListener(this); }
    void OnChange(const model::store::Change_s& change) override {
        const bool isNew = model().Journal().Running() == model::store::Reason_e::Change;  // undo brings back what has been told
        if (isNew && !change.before && !model::WriterOfPacket().empty()) NoteCome(change.id, change.after);
        if (!change.after) come.erase(change.id);
        if (isNew && (change.type == DB_PART || change.type == DB_ASSEMBLY)) {
            const db_number_s *before = numberIn(change.before), *after = numberIn(change.after);
            if (before && after && std::tie(before->prefix, before->number) != std::tie(after->prefix, after->number))
                for (auto* const numbers : {&oldNumbers, &sinceNumbering}) numbers->try_emplace(change.id, *before);
        }
        if (change.type == DB_DRAWING) {
            changes.erase(change.id);
        } else if (change.type != DB_DRAWING_LINK && change.type != DB_REVISION && change.type != DB_VIEW && change.type != DB_WINDOW) {
            ++content;
            changes.clear();
            positions.clear();
            marks.clear();
            lieAlike.clear();
        }
    }
    void NoteCome(int id, const model::store::Object_s* object) {
        come.insert(id);
        if (const db_number_s* const number = numberIn(object); number && number->number) sinceNumbering.try_emplace(id);
    }
    void OnReload() override {
        ++content;
        changes.clear();
        positions.clear();
        lieAlike.clear();
        marks.clear();
        shapes.clear();
        oldNumbers.clear();
        sinceNumbering.clear();
        come.clear();
        ++models;
    }

    std::map<int, int> changes;                                               // by drawing
    std::map<std::tuple<int, std::string, int>, std::vector<int>> positions;  // objects by type and position number
    std::map<std::pair<int, int>, std::map<std::string, int>> marks;          // by kind and sheet: an object for each name key
    std::map<int, bool> lieAlike;                                             // by object: all that share its mark
    std::map<int, std::pair<uint64_t, uint64_t>> shapes;                      // by drawing: the last digest of records, and its shape
    std::map<int, db_number_s> oldNumbers;                                    // of objects that were numbered anew just now
    std::map<int, db_number_s> sinceNumbering;                                // the same, since this user has numbered
    std::set<int> come;                                                       // of colleagues, with marks that others may have had here
    int models = 0;
    uint64_t content = 1;
};
Answers_s& answers() {
    static Answers_s* const answers = new Answers_s;  // the store may outlive statics
    return *answers;
}

auto& positions() {
    auto& positions = answers().positions;
    if (positions.empty())
        for (const int type : {DB_PART, DB_ASSEMBLY})
            for (const int id : model().Ids(type))
                if (const db_number_s* number = numberOf(id)) positions[{type, number->prefix, number->number}].push_back(id);
    return positions;
}

int quantityOf(const db_drawing_c_tag& entry) {
    const int successor = successorOf(entry), object = successor ? successor : entry.object;
    const db_number_s* own = numberOf(object);
    if (!own || !own->number || entry.kind == KIND_CAST_UNIT_ALONE) return 1;
    return static_cast<int>(positions()[{model().Find(object)->type, own->prefix, own->number}].size());
}

constexpr int ATTRIBUTES = -1;  // kind of a source that names the user attributes in the drawing's marks
constexpr int LEVELS = -2;      // the drawing tells how high this object lies
constexpr int GRIDS = -3;       // and between which lines of the grid
constexpr int DISTANCES = -4;   // how far it lies from them; the system is that of the view in the object's own
constexpr int NORTH = -6;       // a view with this system in the object's own tells which end looks north
constexpr int PLANE = -9;       // the view lies in this plane of the grid, and goes with it
constexpr int LABEL = -10;      // the view is called after this line of the grid
constexpr int REFERENCES = -8;  // what the files of reference models show in the area: each of them, and its digest
constexpr int MARKS = -11;      // views of the model tell the marks of assemblies and cast units, at their main parts
constexpr int NO_HOLES = -12;   // nor do they show bolt holes, which are less than dots there; how large these are, but in older drawings
constexpr int BASES = -13;      // an anchor plan shows all of its storey, however high they stand
constexpr int SIZES = -14;      // the documented object was so large, and all else was as the digest tells that the text begins with
constexpr int FORM = -5;        // the documented object was so, by what the numbering compares

std::vector<std::string> attributesIn(const std::vector<Source_s>& sources) {
    std::vector<std::string> names;
    for (const Source_s& source : sources)
        if (source.kind == ATTRIBUTES) {
            std::istringstream in(source.filter);
            for (std::string name; in >> name;) names.push_back(name);
        }
    return names;
}

void addAttributes(Hash_c& hash, int object, const std::vector<std::string>& names) {
    const model::store::Object_s* row = names.empty() ? nullptr : model().Find(object);
    for (const std::string& name : row ? names : std::vector<std::string>())
        if (const model::store::Value_t* value = row->Attribute(name)) {
            hash.Add(name);
            if (const auto* text = std::get_if<std::string>(value)) hash.Add(*text);
            if (const auto* number = std::get_if<int32_t>(value)) hash.Add(uint64_t(*number));
            if (const auto* length = std::get_if<double>(value)) hash.AddLength(*length);
        }
}

// Phase, lot and class change no shape: only a mark that tells them is out of date.
void addOrder(Hash_c& hash, int object, const std::vector<std::string>& names) {
    const auto isTold = [&](std::string_view what) {
        return std::ranges::any_of(names, [what](const std::string& name) { return name.find(what) != std::string::npos; });
    };
    const model::store::Object_s* row = names.empty() ? nullptr : model().Find(object);
    const auto* common = row ? dynamic_cast<const db_object_s*>(row->record.get()) : nullptr;
    if (!common) return;
    if (isTold("PHASE")) hash.Add(uint64_t(model::PhaseIn(model(), *row)));
    if (isTold("LOT")) hash.Add(uint64_t(common->lot));
    if (const auto* part = dynamic_cast<const db_part_s*>(common); part && isTold("CLASS")) hash.Add(part->group);
}

uint64_t catalogRevision() {
    catalogs::ProfileManager_i* profiles = state().profiles ? state().profiles->GetProfileManager() : nullptr;
    return profiles ? profiles->Revision() : 0;
}

uint64_t outlineOf(const std::string& profile) {  // as the catalog has it now
    static std::map<std::string, uint64_t> known;
    static uint64_t revision = 0;
    if (const uint64_t now = catalogRevision(); now != revision) {
        known.clear();
        revision = now;
    }
    const auto [found, isNew] = known.try_emplace(profile, 0);
    if (isNew) {
        Hash_c hash;
        const model::ProfileOutline_s outline = state().modelLibrary->GetProfileOutline(profile);
        for (const Vector_c& p : outline.outer) hash.Add(p);
        for (const auto& hole : outline.holes)
            for (const Vector_c& p : hole) hash.Add(p);
        found->second = hash.value;
    }
    return found->second;
}

std::vector<int> objectsIn(const Source_s& source) {
    if (source.kind < 0) return {};
    if (source.object) {
        std::vector<int> objects = model().Find(source.object) ? objectsOf(source.kind, source.object) : std::vector<int>();
        std::istringstream neighbours(source.filter);
        for (int id = 0; neighbours >> id;)
            if (model().Find(id)) objects.push_back(id);
        return objects;
    }
    return withWholeFlights(objectsInArea(source.system, source.box, source.filter), source.system, source.box, source.filter);
}

double largestDot(const std::vector<Source_s>& sources) {  // 0: all bolts count
    const auto holes = std::ranges::find(sources, NO_HOLES, &Source_s::kind);
    return holes == sources.end() ? 0 : std::atof(holes->filter.c_str());
}

enum Bolts_e { WithBolts, WithoutBolts };  // which are asked themselves

void addRecords(Hash_c& hash, int id, const std::vector<std::string>& attributes, Bolts_e bolts = WithBolts, int depth = 0) {
    const model::store::Object_s* row = model().Find(id);
    if (!row) return;
    hash.Add(uint64_t(id));
    hash.Add(*row->record);
    addAttributes(hash, id, attributes);
    if (const auto* part = model().Get<db_part_s>(id)) hash.Add(outlineOf(part->profile));
    for (const int other : model::store::ReferencesOf(*row->record))
        if (const auto* point = model().Get<db_point_s>(other)) hash.Add(point->p);
    if (!model().Get<db_part_s>(id) || depth > 2) return;
    for (const int other : state().modelLibrary->GetAttachedObjects(id, true)) addRecords(hash, other, attributes, bolts, depth + 1);
    for (const int other : bolts == WithBolts ? state().modelLibrary->GetBolts(id) : Ids_t())
        addRecords(hash, other, attributes, bolts, depth + 1);
}

drCoordinateSystem_s moved(const drCoordinateSystem_s& system, const geoMatrix4x3_t& by) {
    return {geometry::TransformPoint(by, system.origin), geometry::TransformPoint(by, system.xPoint),
            geometry::TransformPoint(by, system.yPoint)};
}

std::vector<int> equalsOf(int object);

std::optional<drCoordinateSystem_s> inOwnSystem(const drView_s& view) {  // that of its object
    const geometry::SystemScope global{geoTransformation_t()};
    const auto own = ownSystem(view.part_id);
    return own ? std::optional(moved(view.system, systemOf(*own).toLocal)) : std::nullopt;
}
constexpr int GROWTH = -7;  // a view that holds all of the grid shows what is built where it grows

// Of a source of that kind: the ends of the grid up to a line feed, then the filter of the view
void addGrowth(Hash_c& hash, const Source_s& source) {
    const size_t end = source.filter.find('\n');
    const drBox_s area = followedLines(source.system, source.box, source.filter.substr(0, end));
    if (area == source.box) return;
    const std::string filter = source.filter.substr(end + 1);
    const std::vector<int> before = objectsInArea(source.system, source.box, filter);
    const std::set<int> known(before.begin(), before.end());
    for (const int object : objectsInArea(source.system, area, filter))
        if (model().Get<db_part_s>(object) && !known.contains(object)) hash.Add(uint64_t(object));
}

std::set<std::string> distancesInGrid(int object, const drCoordinateSystem_s& inOwn, const drBox_s& box, double Vector_c::*axis) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::set<std::string> distances;
    for (const int equal : equalsOf(object))
        if (const auto own = ownSystem(equal)) distances.insert(gridDistances(moved(inOwn, systemOf(*own).toGlobal), box, axis));
    return distances;
}

void addPlace(Hash_c& hash, const Source_s& source) {
    if (source.kind == DISTANCES)
        for (const std::string& distance :
             distancesInGrid(source.object, source.system, source.box, source.filter == "x" ? &Vector_c::x : &Vector_c::y))
            hash.Add(distance);
    if (source.kind == LEVELS)
        for (const auto& [start, end] : heightsOf(source.object)) {
            hash.Add(uint64_t(start));
            hash.Add(uint64_t(end));
        }
    if (const auto own = source.kind == NORTH ? ownSystem(source.object) : std::nullopt; own && doEqualsLieAlike(source.object))
        hash.Add(sideThatLooksNorth(moved(source.system, systemOf(*own).toGlobal)));
    if (source.kind == GROWTH) addGrowth(hash, source);
    if (source.kind == BASES) hash.Add(heightsOfBases(source.system, source.box, source.filter));
    if (source.kind == PLANE) hash.Add(gridPlaneText(std::atoi(source.filter.c_str())));
    if (const auto* plane = source.kind == LABEL ? model().Get<db_plane_s>(std::atoi(source.filter.c_str())) : nullptr)
        hash.Add(plane->name);
    if (source.kind != GRIDS) return;
    hash.Add(gridLinesText(source.system, source.box));
    if (const auto own = ownSystem(source.object)) {
        hash.Add(own->origin);
        hash.Add(own->xPoint);
        hash.Add(own->yPoint);
    }
}

void addNumber(Hash_c& hash, int object) {
    if (const db_number_s* number = numberOf(object)) {
        hash.Add(number->prefix);
        hash.Add(uint64_t(number->number));
    }
}

constexpr const char* atMainParts = "main parts";  // in older drawings only the marks count

void addMarkOfPiece(Hash_c& hash, int object, const Source_s& marks) {
    const int piece = state().modelLibrary->GetAssemblyOf(object);
    addNumber(hash, piece);
    if (marks.filter == atMainParts) hash.Add(uint64_t(state().modelLibrary->GetMainPart(piece) == object));
}

// Cambered beams are shown as they are drilled. Drawings of earlier releases have their holes where the model has them.
void addWayOfDrilling(Hash_c& hash, const Source_s& source) {
    const int part = source.object ? mainPartOf(source.object) : 0;
    constexpr int asDrilled = 1;
    if (straightened(part) && (part != source.object || !state().modelLibrary->GetBolts(part).empty())) hash.Add(uint64_t(asDrilled));
}

uint64_t recordsOf(const std::vector<Source_s>& sources) {
    const geometry::SystemScope global{geoTransformation_t()};
    Hash_c hash;
    const std::vector<std::string> attributes = attributesIn(sources);
    const auto marks = std::ranges::find(sources, MARKS, &Source_s::kind);
    const double dot = largestDot(sources);
    for (const Source_s& source : sources) {
        addPlace(hash, source);
        if (source.kind < 0) continue;
        addWayOfDrilling(hash, source);
        addRecords(hash, source.object, attributes);
        std::vector<int> objects = source.object ? objectsIn(source) : objectsNear(source.system, source.box, source.filter);
        if (!source.object)
            for (const int type : {DB_PLANE, DB_FOREIGN_OBJECT}) std::ranges::copy(model().Ids(type), std::back_inserter(objects));
        std::ranges::sort(objects);
        for (const int object : objects) {
            addRecords(hash, object, attributes, dot > 0 && !source.object ? WithoutBolts : WithBolts);
            if (marks != sources.end() && !source.object) addMarkOfPiece(hash, object, *marks);
        }
    }
    return hash.value;
}

enum class Sizes_e { Told, Apart };  // those of parts and welds may be compared by themselves, within a tolerance

uint64_t shapeOf(int object, const geoTransformation_t& system, unsigned solidMode, double dot, Sizes_e sizes) {
    Hash_c hash;
    addNumber(hash, object);
    if (const auto* weld = model().Get<db_weld_s>(object)) {
        db_weld_s told;
        told.seams = weld->seams;
        told.reference = weld->reference;
        told.around = weld->around;
        told.shop = weld->shop;
        hash.Add(told);
        for (const Vector_c& p : sizes == Sizes_e::Told ? weld->polygon : std::vector<Vector_c>())
            hash.Add(geometry::TransformPoint(system.toLocal, p));
        return hash.value;
    }
    if (const auto* part = model().Get<db_part_s>(object))
        for (const std::string& text : {part->profile, part->material, part->name, part->finish}) hash.Add(text);
    if (const auto* bolts = model().Get<db_bolt_s>(object)) {
        hash.Add(bolts->standard);
        hash.AddLength(bolts->size);
        if (isLessThanDot(*bolts, dot)) {  // dimensions may still tell them
            for (const int end : {bolts->start, bolts->end})
                if (const auto* point = model().Get<db_point_s>(end)) hash.Add(geometry::TransformPoint(system.toLocal, point->p));
            for (const Vector_c& p : bolts->positions) hash.Add(p);
            return hash.value;
        }
    }
    if (const auto* bars = model().Get<db_rebar_s>(object)) {
        hash.Add(bars->size);
        hash.Add(bars->grade);
    }
    if (const auto* joint = model().Get<db_joint_c_tag>(object))
        for (const std::string& text : {joint->code, joint->name, joint->description}) hash.Add(text);
    if (sizes == Sizes_e::Apart && model().Get<db_part_s>(object)) return hash.value;
    const solids::SolidMode mode(solidMode);
    if (const auto [solid, by] = state().solids ? solids::FindLike(object) : solids::Like_s(); solid) {
        uint64_t corners = 0;  // in any order
        for (const Vector_c& p : solid->vertices) {
            Hash_c corner;
            corner.Add(geometry::TransformPoint(system.toLocal, p + by));
            corners += corner.value;
        }
        hash.Add(corners);
    }
    return hash.value;
}

uint64_t shapeOf(const std::vector<Source_s>& sources, Sizes_e sizes = Sizes_e::Told) {
    const geometry::SystemScope global{geoTransformation_t()};
    Hash_c hash;
    const std::vector<std::string> attributes = attributesIn(sources);
    const bool isGridTold = std::ranges::any_of(sources, [](const Source_s& s) { return s.kind == GRIDS && !s.object; });
    const auto marks = std::ranges::find(sources, MARKS, &Source_s::kind);
    const bool areHolesLeftOut = std::ranges::count(sources, NO_HOLES, &Source_s::kind) != 0;
    const double dot = largestDot(sources);
    for (const Source_s& source : sources) {
        addPlace(hash, source);
        if (source.kind < 0) continue;
        addWayOfDrilling(hash, source);
        const unsigned mode = areHolesLeftOut && !source.object ? solids::ModeUsual & ~unsigned(solids::ModeBoltHoles) : solids::ModeUsual;
        const geoTransformation_t system = systemOf(ownSystem(source.object).value_or(source.system));
        addNumber(hash, source.object);
        uint64_t shapes = 0;
        for (const int object : objectsIn(source)) {
            Hash_c one;
            one.Add(uint64_t(object));  // dimensions and marks are tied to it
            one.Add(shapeOf(object, system, mode, source.object ? 0 : dot, sizes));
            addAttributes(one, object, attributes);
            addOrder(one, object, attributes);
            if (marks != sources.end() && !source.object) addMarkOfPiece(one, object, *marks);
            shapes += one.value;
        }
        hash.Add(shapes);
        if (source.object) continue;
        if (!isGridTold) hash.Add(gridLinesText(source.system, source.box));  // as drawings of earlier releases were noted
        drView_s plan;
        plan.system = source.system;
        plan.box = source.box;
        for (const int reference : referencesIn(plan, source.filter)) hash.Add(*model().Find(reference)->record);
    }
    return hash.value;
}

bool isOfForm(int object, const Source_s& form) {
    const geometry::SystemScope global{geoTransformation_t()};
    return form.filter == model::ShapeText(object);
}

// It could have the mark that the drawing was made for. Drawings of earlier releases don't tell.
bool isOfItsForm(int object, const Digest_s& digest) {
    const auto form = std::ranges::find(digest.sources, FORM, &Source_s::kind);
    return form == digest.sources.end() || isOfForm(object, *form);
}

bool isShownByAnother(int object, const Digest_s& digest) {
    const auto form = std::ranges::find(digest.sources, FORM, &Source_s::kind);
    return form != digest.sources.end() && form->object != object;
}

// What the numbering tells apart is something else for the workshop, also where the picture is the same.
bool areFormsAsTheyWere(int documented, const std::vector<Source_s>& sources) {
    return std::ranges::all_of(sources, [documented](const Source_s& source) {
        const int object = documented ? documented : source.object;
        return source.kind != FORM || !model().Find(object) || isOfForm(object, source);
    });
}

std::string restOf(const std::vector<Source_s>& sources) { return std::to_string(shapeOf(sources, Sizes_e::Apart)) + ' '; }

void addSizes(std::vector<Source_s>& sources, int documented) {
    const auto isOfIt = [](const Source_s& source) { return source.kind < 0 || (source.object && source.filter.empty()); };
    const geometry::SystemScope global{geoTransformation_t()};
    const auto system = std::ranges::all_of(sources, isOfIt) ? ownSystem(documented) : std::nullopt;
    const std::string sizes = system ? model::SizesText(documented, systemOf(*system).toLocal) : std::string();
    if (sizes.empty()) return;
    Source_s own;
    own.kind = SIZES;
    own.object = documented;
    own.filter = restOf(sources) + sizes;
    sources.push_back(own);
}

// Lengths that differ from those on the sheet by less than the tolerance of the numbering make no other piece.
bool areSizesAsTheyWere(int documented, const std::vector<Source_s>& sources) {
    const auto own = std::ranges::find(sources, SIZES, &Source_s::kind);
    if (own == sources.end() || own->object != documented || !model().Find(documented)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string rest = restOf(sources);
    const auto system = own->filter.starts_with(rest) ? ownSystem(documented) : std::nullopt;
    return system && model::HasSizes(documented, systemOf(*system).toLocal, own->filter.substr(rest.size()));
}

// A file may change under its name. One that is out of reach tells nothing.
bool areReferencesAsTheyWere(const std::vector<Source_s>& sources) {
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Source_s& source : sources) {
        std::istringstream in(source.kind == REFERENCES ? source.filter : "");
        uint64_t known = 0;
        for (int id = 0; in >> id >> known;)
            if (const uint64_t now =
                    model().Get<db_reference_s>(id) ? model::GetReferenceDigest(id, systemOf(source.system), source.box) : 0;
                now && now != known)
                return false;
    }
    return true;
}

int compare(const db_drawing_c_tag& entry, const Digest_s& digest) {
    if (entry.kind != KIND_GENERAL && entry.kind != KIND_MULTI && digest.quantity && !model().Find(entry.object)) {
        const int successor = successorOf(entry);
        if (!successor) return CHANGE_ALL_DELETED;
        if (!state().modelLibrary->IsNumbered(successor) || !isOfItsForm(successor, digest)) return CHANGE_PARTS;
    } else if (entry.object && isShownByAnother(entry.object, digest) && !isOfItsForm(entry.object, digest)) {
        return CHANGE_PARTS;
    } else if (const uint64_t records = recordsOf(digest.sources); records != digest.records) {
        auto& last = answers().shapes[entry.id];
        const bool isNew = last.first != records;
        if (isNew) last = {records, areFormsAsTheyWere(entry.object, digest.sources) ? shapeOf(digest.sources) : ~digest.shape};
        if (isNew && last.second != digest.shape && areSizesAsTheyWere(entry.object, digest.sources)) last.second = digest.shape;
        if (last.second != digest.shape) return CHANGE_PARTS;
    }
    if (!areReferencesAsTheyWere(digest.sources)) return CHANGE_PARTS;
    const bool isSuccessorKnown = std::ranges::count(digest.sources, FORM, &Source_s::kind) && successorOf(entry);
    const int quantity = entry.object || isSuccessorKnown ? quantityOf(entry) : 0;
    return quantity > digest.quantity ? CHANGE_QUANTITY_INCREASED : quantity < digest.quantity ? CHANGE_QUANTITY_DECREASED : CHANGE_NONE;
}

}  // namespace

std::optional<drCoordinateSystem_s> ownSystem(int object) {
    const geometry::SystemScope global{geoTransformation_t()};  // whatever plane the user works in
    Vector_c p[3];
    if (!model().Find(object) || !state().modelLibrary->GetCoordinateSystem(mainPartOf(object), p)) return {};
    return pointsOf(systemOf({p[0], p[1], p[2]}));
}

namespace {

int typeDrawnBy(int kind) {  // of the objects that share a drawing of the kind by their mark; 0: they don't
    return kind == KIND_SINGLE_PART ? DB_PART : kind == KIND_ASSEMBLY || kind == KIND_CAST_UNIT ? DB_ASSEMBLY : 0;
}

}  // namespace

int objectCalledAs(const db_drawing_c_tag& entry) {
    const int type = typeDrawnBy(entry.kind);
    if (!type) return 0;
    const auto [marks, isNew] = answers().marks.try_emplace({entry.kind, entry.sheet});
    if (isNew)
        for (const auto& [position, objects] : positions()) {
            std::string key;
            if (std::get<0>(position) == type && std::get<2>(position) && all().CanHaveDrawing(entry.kind, objects.front()) &&
                grdrDrawingName_c::GetDrawingName(entry.kind, objects.front(), entry.sheet, key))
                marks->second.emplace(key, objects.front());
        }
    const auto found = marks->second.find(entry.key);
    return found == marks->second.end() ? 0 : found->second;
}

namespace {

std::string nameByMark(const db_drawing_c_tag& entry) {  // that its object gives it; empty while that has no right number
    std::string key;
    const int successor = successorOf(entry), object = successor ? successor : entry.object;
    const bool isKnown =
        typeDrawnBy(entry.kind) && state().modelLibrary && model().Find(object) && state().modelLibrary->IsNumbered(object);
    return isKnown && grdrDrawingName_c::GetDrawingName(entry.kind, object, entry.sheet, key) ? key : std::string();
}

}  // namespace

int successorOf(const db_drawing_c_tag& entry) {
    if (!typeDrawnBy(entry.kind) || !state().modelLibrary) return 0;
    if (model().Find(entry.object)) return passedOnBy(entry.id) ? entry.object : 0;
    return objectCalledAs(entry);
}

bool HasLeftItsName(const db_drawing_c_tag& entry) {
    const std::string name = nameByMark(entry);
    return !name.empty() && name != entry.key;
}

bool isSuperfluous(const db_drawing_c_tag& entry) {
    if (!HasLeftItsName(entry)) return false;
    const std::string name = nameByMark(entry);
    const auto* other = model().Get<db_drawing_c_tag>(all().FindDrawing(name));
    return other && other->id != entry.id && nameByMark(*other) == other->key && !objectCalledAs(entry);
}

namespace {
std::vector<int> equalsOf(int object) {  // that share its mark, itself among them
    const db_number_s* own = numberOf(object);
    return own && own->number ? positions()[{model().Find(object)->type, own->prefix, own->number}] : std::vector{object};
}
}  // namespace

int DrawingOnItsWayTo(const std::string& nameKey, int object) {
    for (const int equal : equalsOf(object))
        for (const int drawing : model().Referrers(equal, DB_DRAWING)) {
            const auto& entry = *model().Get<db_drawing_c_tag>(drawing);
            std::string key;
            if (entry.exists && entry.object == equal && entry.bits & STATUS_MARK_CHANGED && !(entry.lock & LOCK_LOCKED) &&
                grdrDrawingName_c::GetDrawingName(entry.kind, equal, entry.sheet, key) && key == nameKey)
                return drawing;
        }
    return 0;
}

namespace {
constexpr const char* sinceNumberingBlock = "since_numbering";
}

void watchNumbers() {
    std::map<int, db_number_s>& numbers = answers().sinceNumbering;
    std::istringstream stored(model().Extra(sinceNumberingBlock));
    db_number_s number;
    for (int object = 0; stored >> object >> number.number >> std::quoted(number.prefix);) numbers[object] = number;
}
void forgetOldNumbers() {
    answers().oldNumbers.clear();
    answers().sinceNumbering.clear();
    model().SetExtra(sinceNumberingBlock, {});
}
void NoteArrivals(const std::vector<int>& objects) {
    for (const int id : objects) answers().NoteCome(id, model().Find(id));
}
void forgetWhoHasCome() {
    answers().oldNumbers.clear();  // what has come next time had its mark until then
    answers().come.clear();
    std::ostringstream stored;  // the user may number in another session
    for (const auto& [object, number] : answers().sinceNumbering)
        stored << object << ' ' << number.number << ' ' << std::quoted(number.prefix) << '\n';
    model().SetExtra(sinceNumberingBlock, stored.str());
}

namespace {
bool hadItsMark(int object) { return !answers().oldNumbers.contains(object) && !answers().come.contains(object); }
}  // namespace

int keeperOfMark(int object) {
    const std::map<int, db_number_s>& old = answers().oldNumbers;
    const auto own = old.find(object);
    if (own == old.end() || !own->second.number || !model().Find(object)) return 0;
    const auto equals = positions().find({model().Find(object)->type, own->second.prefix, own->second.number});
    if (equals == positions().end()) return 0;
    const auto keeper = std::ranges::find_if(equals->second, hadItsMark);
    return keeper == equals->second.end() ? 0 : *keeper;
}

int likeShown(const db_drawing_c_tag& entry) {
    const int object = objectCalledAs(entry);
    const std::optional<Digest_s> digest = object ? read(entry.id) : std::nullopt;
    const bool isKnown = digest && std::ranges::count(digest->sources, FORM, &Source_s::kind);
    return isKnown && isOfItsForm(object, *digest) ? object : 0;
}

int heirOf(const db_drawing_c_tag& entry, const OldMarks_t& marks) {
    const std::string sheet = (entry.sheet > 1 ? " - " + std::to_string(entry.sheet) : "") + "]";
    const size_t begin = entry.key.find('[') + 1;
    if (!typeDrawnBy(entry.kind) || !begin || !entry.key.ends_with(sheet)) return 0;
    const auto heir = marks.find({typeDrawnBy(entry.kind), entry.key.substr(begin, entry.key.size() - begin - sheet.size())});
    return heir != marks.end() && all().CanHaveDrawing(entry.kind, heir->second) ? heir->second : 0;
}

OldMarks_t oldMarks() {
    OldMarks_t marks;
    for (const auto& [object, number] : answers().oldNumbers)
        if (const model::store::Object_s* row = number.number ? model().Find(object) : nullptr)
            marks.try_emplace({row->type, model::markText(row->type == DB_PART ? 0 : 1, number, object)}, object);
    return marks;
}

bool isMarkOfOthers(const db_drawing_c_tag& entry) {
    const int object = objectCalledAs(entry);
    return object && std::ranges::none_of(equalsOf(object), [](int equal) {
               const auto old = answers().oldNumbers.find(equal);
               return hadItsMark(equal) || (old != answers().oldNumbers.end() && !old->second.number);
           });
}

std::vector<drNewMark_s> marksWithoutDrawing() {
    const std::map<int, db_number_s>& old = answers().sinceNumbering;
    if (old.empty()) return {};
    using Mark_t = std::tuple<int, std::string, int>;  // a kind of drawings, and a number
    std::map<Mark_t, int> before;                      // drawings by the mark that their object had
    std::set<int> kinds;
    std::set<std::string> names;  // that drawings have, or get when they are updated
    for (const int id : all().GetAllDrawingIds()) {
        const auto& entry = *model().Get<db_drawing_c_tag>(id);
        const int successor = successorOf(entry), object = successor ? successor : entry.object;
        const db_number_s* now = typeDrawnBy(entry.kind) && entry.sheet <= 1 ? numberOf(object) : nullptr;
        if (!now) continue;
        const auto changed = old.find(object);
        const db_number_s& number = changed == old.end() ? *now : changed->second;
        kinds.insert(entry.kind);
        if (number.number) before[{entry.kind, number.prefix, number.number}] = id;
        if (std::string key; grdrDrawingName_c::GetDrawingName(entry.kind, object, entry.sheet, key)) names.insert(key);
    }
    std::map<Mark_t, drNewMark_s> marks;  // without a name: it has its drawing
    for (const auto& [object, was] : old) {
        const db_number_s* now = numberOf(object);
        if (now && now->number == was.number && now->prefix == was.prefix) continue;  // a connection has made it anew, and it is the same
        for (const int kind : now && now->number ? kinds : std::set<int>()) {
            if (typeDrawnBy(kind) != model().Find(object)->type || !all().CanHaveDrawing(kind, object)) continue;
            const auto [place, isFirst] = marks.try_emplace({kind, now->prefix, now->number}, drNewMark_s{"", kind, object});
            drNewMark_s& mark = place->second;
            if (isFirst && (!grdrDrawingName_c::GetDrawingName(kind, object, 1, mark.name) || names.contains(mark.name))) mark.name.clear();
            if (const auto pattern = before.find({kind, was.prefix, was.number}); !mark.pattern && pattern != before.end()) {
                mark.object = object;
                mark.pattern = pattern->second;
            }
        }
    }
    std::vector<drNewMark_s> wanting;
    for (const auto& [number, mark] : marks)
        if (!mark.name.empty()) wanting.push_back(mark);
    return wanting;
}

void passOn(int drawing, int object) {
    changeEntryQuietly(drawing, [&](db_drawing_c_tag& entry) {
        if (!passedOnBy(drawing)) model().SetAttribute(drawing, passedName, int32_t(entry.object));
        entry.object = object;
        std::optional<Digest_s> digest = read(drawing);
        const bool isRight = digest && !(entry.bits & STATUS_MARK_CHANGED) && state().modelLibrary->IsNumbered(object);
        if (!isRight || !isOfItsForm(object, *digest)) return;
        Source_s own;  // as the other one was; what changes from now on is noticed
        own.object = object;
        own.kind = model().Get<db_part_s>(object) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
        std::erase_if(digest->sources, [](const Source_s& source) { return source.kind != ATTRIBUTES && source.kind != FORM; });
        digest->sources.push_back(own);
        digest->records = recordsOf(digest->sources);
        digest->shape = shapeOf(digest->sources);
        write(drawing, *digest);
    });
}

std::set<std::pair<long, long>> heightsOf(int object) {
    const geometry::SystemScope global{geoTransformation_t()};
    std::set<std::pair<long, long>> heights;
    for (const int equal : equalsOf(object))
        if (const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(mainPartOf(equal)); !line.empty())
            heights.emplace(std::lround(line.front().z), std::lround(line.back().z));
    return heights;
}

bool areEqualInGrid(const drView_s& view, double Vector_c::*axis) {
    const auto system = inOwnSystem(view);
    return system && distancesInGrid(view.part_id, *system, view.box, axis).size() == 1;
}

bool doEqualsLieAlike(int object) {
    const auto [known, isNew] = answers().lieAlike.try_emplace(object);
    if (!isNew) return known->second;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto own = ownSystem(object);
    const auto isTurned = [&](int equal) {
        const auto its = ownSystem(equal);
        return !own || !its || geometry::Distance(own->xPoint - own->origin, its->xPoint - its->origin) > 0.01 ||
               geometry::Distance(own->yPoint - own->origin, its->yPoint - its->origin) > 0.01;
    };
    const std::vector<int> equals = equalsOf(object);
    return known->second = std::ranges::none_of(equals, isTurned) && model::DoLieAlike(equals);
}

int modelsOpened() { return answers().models; }
uint64_t contentRevision() { return answers().content; }
bool hasDigest(int drawing) {  // asked for each object that changes
    constexpr size_t longestHead = 60;
    std::istringstream in(listedDigest(drawing).substr(0, longestHead));
    Digest_s head;
    return readHead(in, head);
}

namespace {

std::string referencesText(const Source_s& source) {  // also of those that have nothing there yet
    constexpr int shown = 1;
    const geometry::SystemScope global{geoTransformation_t()};
    std::string text;
    for (const int id : state().modelLibrary->GetReferenceModels()) {
        if (model().Get<db_reference_s>(id)->display != shown || !callbacks().PassesFilter(source.filter, id)) continue;
        const uint64_t digest = model::GetReferenceDigest(id, systemOf(source.system), source.box);
        if (digest) text += std::to_string(id) + ' ' + std::to_string(digest) + ' ';
    }
    return text;
}

Digest_s digestOf(DrawingDb_c& db, const db_drawing_c_tag& entry) {
    Digest_s digest;
    digest.quantity = entry.object ? quantityOf(entry) : 0;
    DrawingDb_c* before = std::exchange(state().current, &db);
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) {
        const drView_s& view = *db.ViewById(id);
        Source_s source;
        if (view.part_id) {
            source.object = view.part_id;
            source.kind = model().Get<db_part_s>(view.part_id) ? KIND_SINGLE_PART : KIND_ASSEMBLY;
            std::set<int> neighbours;
            for (const int part : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
                if (const auto* drawn = db.store.Get<drPart_s>(part); drawn && drawn->neighbour) neighbours.insert(drawn->model);
            for (const int neighbour : neighbours) source.filter += std::to_string(neighbour) + ' ';
        } else {
            source.system = view.system;
            source.box = followsArea(view) ? view.restriction : Curve_c(view).Around(view);
            source.filter = all().GetStoredText(view.filter);
            Source_s& grid = digest.sources.emplace_back();  // as far as the view shows something else
            grid.kind = GRIDS;
            grid.system = view.system;
            grid.box = view.box;
        }
        if (!std::ranges::count(digest.sources, source)) digest.sources.push_back(source);
        if (const int plane = view.part_id ? 0 : gridPlaneOf(view)) {
            Source_s& place = digest.sources.emplace_back();
            place.kind = PLANE;
            place.filter = std::to_string(plane);
            if (Source_s label = place; !labelInName(view).empty()) {
                label.kind = LABEL;
                digest.sources.push_back(label);
            }
        }
        if (Source_s references = source; !view.part_id) {
            references.kind = REFERENCES;
            references.filter = referencesText(source);
            if (!references.filter.empty()) digest.sources.push_back(references);
        }
        if (followsArea(view) && !cutsOut(view) && isFromAbove(view) && db.Properties().views.IsAnchorPlanDrawing) {
            Source_s& bases = digest.sources.emplace_back(source);
            bases.kind = BASES;
        }
        if (const std::string ends = followsArea(view) && !cutsOut(view) ? linesOfGridIn(view.system) : ""; !ends.empty()) {
            Source_s growth = source;
            growth.kind = GROWTH;
            growth.filter = ends + '\n' + source.filter;
            digest.sources.push_back(growth);
        }
        const auto isLevel = [](int id) { return all().IsLevelMark(id); };
        if (!view.part_id) continue;
        Source_s levels, grid;
        levels.object = grid.object = view.part_id;
        levels.kind = LEVELS;
        grid.kind = GRIDS;
        grid.system = view.system;
        grid.box = view.box;
        if (std::ranges::any_of(all().GetObjectIds(GR_O_TEXT, view.world), isLevel) && !std::ranges::count(digest.sources, levels))
            digest.sources.push_back(levels);
        if (!all().GetObjectIds(GR_O_GRID_LINE, view.world).empty()) digest.sources.push_back(grid);
        std::set<std::string> axes;  // along which something is measured from the grid
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            if (const auto* d = db.store.Get<drDimension_s>(id);
                std::ranges::any_of(d->objects, [](int object) { return model().Get<db_plane_s>(object); }))
                axes.insert(std::abs(d->direction.x) < std::abs(d->direction.y) ? "x" : "y");
        const auto system = inOwnSystem(view);
        if (system && hasNorthMark(view)) {
            Source_s& north = digest.sources.emplace_back();
            north.object = view.part_id;
            north.kind = NORTH;
            north.system = *system;
        }
        grid.kind = DISTANCES;
        for (const std::string& axis : axes)
            if (system) {
                grid.system = *system;
                grid.filter = axis;
                digest.sources.push_back(grid);
            }
    }
    std::set<int> documented;
    if (typeDrawnBy(entry.kind)) {
        documented.insert(entry.object);
    } else {
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) documented.insert(db.ViewById(id)->part_id);
    }
    for (const int object : documented) {
        if (!model().Find(object)) continue;
        Source_s& form = digest.sources.emplace_back();
        form.kind = FORM;
        form.object = object;
        form.filter = model::ShapeText(object);
    }
    Source_s names;
    names.kind = ATTRIBUTES;
    std::set<std::string> found;
    bool areBoltsTold = false;
    for (const int id : db.store.Ids(GR_O_MARK)) {
        const drMark_s& mark = *db.store.Get<drMark_s>(id);
        areBoltsTold |= model().Get<db_bolt_s>(mark.model) != nullptr;
        Source_s connection;
        connection.object = mark.model;
        connection.kind = KIND_SINGLE_PART;
        if (model().Get<db_joint_c_tag>(mark.model)) digest.sources.push_back(connection);
        std::vector<drMarkElement_s> elements;
        all().ParseMarkContent(all().GetStoredText(mark.content), 0, elements);
        for (const drMarkElement_s& e : elements)
            if (e.kind > 1 && !e.name.empty() && e.name.find(' ') == std::string::npos) found.insert(e.name);
    }
    for (const std::string& name : found) names.filter += name + ' ';
    if (!found.empty()) digest.sources.push_back(names);
    const auto isOfModel = [](const Source_s& source) { return source.kind >= 0 && !source.object; };
    if ((found.contains("ASSEMBLY_POS") || found.contains("CAST_UNIT_POS")) && std::ranges::any_of(digest.sources, isOfModel)) {
        Source_s marks;
        marks.kind = MARKS;
        marks.filter = atMainParts;
        digest.sources.push_back(marks);
    }
    double dot = 0;  // of the most detailed view of the model
    bool areHolesShown = false;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); !view.part_id) {
            areHolesShown |= (solidModeIn(view) & solids::ModeBoltHoles) != 0;
            dot = dot > 0 ? std::min(dot, dotIn(view)) : dotIn(view);
        }
    if (std::ranges::any_of(digest.sources, isOfModel) && !areHolesShown) {
        Source_s holes;
        holes.kind = NO_HOLES;
        holes.filter = std::to_string(areBoltsTold ? 0 : dot);
        digest.sources.push_back(holes);
    }
    state().current = before;
    if (typeDrawnBy(entry.kind) && entry.kind != KIND_CAST_UNIT) addSizes(digest.sources, entry.object);
    digest.records = recordsOf(digest.sources);
    digest.shape = shapeOf(digest.sources);
    return digest;
}

struct Updates_s {
    std::map<int32_t, std::string> digests;  // by number
    int32_t stored = 0;
};
Updates_s& updates() {
    static Updates_s updates;
    return updates;
}

constexpr const char* updatesKey = "updates";
int32_t updatesOf(const DrawingDb_c& db) {
    const model::store::Value_t number = db.store.Meta(updatesKey, 0);
    return std::holds_alternative<int32_t>(number) ? std::get<int32_t>(number) : 0;
}

void write(const DrawingDb_c& db, const Digest_s& digest) {
    write(db.drawing, digest);
    if (&db == state().editor) {
        updates().digests[updatesOf(db)] = textOf(digest);
        updates().stored = updatesOf(db);
    }
}

}  // namespace

std::string nameOfObject(const model::store::Store_c& store, int object) {
    const auto* assembly = store.Get<db_assembly_s>(object);
    const auto* part = store.Get<db_part_s>(assembly ? assembly->mainObject : object);
    return part ? part->name : "";
}

bool isNamedAfterObject(const model::store::Store_c& store, int drawing, const std::string& name) {
    const model::store::Object_s* row = store.Find(drawing);
    const auto* entry = store.Get<db_drawing_c_tag>(drawing);
    const auto* called = row ? std::get_if<std::string>(row->Attribute(calledName)) : nullptr;
    if (!entry || (!entry->object && !called)) return false;  // a deleted object leaves 0
    return name == (called ? *called : nameOfObject(store, entry->object));
}

void beginUpdates() {
    const DrawingDb_c& db = *state().editor;
    updates() = {{{updatesOf(db), listedDigest(db.drawing)}}, updatesOf(db)};
}

void countUpdate(DrawingDb_c& db) {
    if (&db == state().editor) db.store.SetMeta(updatesKey, updates().digests.rbegin()->first + 1);
}

void noteUpdate(DrawingDb_c& db) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    if (entry && state().modelLibrary) updates().digests[updatesOf(db)] = textOf(digestOf(db, *entry));
}

bool isAsListed(const DrawingDb_c& db) { return &db != state().editor || updatesOf(db) == updates().stored; }

bool isRight(const DrawingDb_c& db, const db_drawing_c_tag& entry) {
    if (isAsListed(db)) return hasDigest(db.drawing) && changeSince(entry) == CHANGE_NONE;
    const auto known = updates().digests.find(updatesOf(db));
    const std::optional<Digest_s> digest = known == updates().digests.end() ? std::nullopt : read(known->second);
    return digest && compare(entry, *digest) == CHANGE_NONE;
}

void noteTakenBack(const DrawingDb_c& db, db_drawing_c_tag& entry) {
    const auto known = updates().digests.find(updatesOf(db));
    if (known == updates().digests.end()) return;
    if (const std::optional<Digest_s> digest = read(known->second))
        write(db, *digest);
    else
        setChange(entry, CHANGE_PARTS);
}

void noteShown(DrawingDb_c& db) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    if (!entry || !state().modelLibrary) return;
    answers().shapes.erase(db.drawing);
    write(db, digestOf(db, *entry));
    if (entry->object) model().SetAttribute(db.drawing, calledName, nameOfObject(model(), entry->object));
    if (passedOnBy(db.drawing)) model().SetAttribute(db.drawing, passedName, {});
}

void notePassed(DrawingDb_c& db) {
    const std::optional<Digest_s> before = read(db.drawing);
    noteShown(db);
    std::optional<Digest_s> now = read(db.drawing);
    if (!before || !now) return;
    now->quantity = before->quantity;
    write(db, *now);
}

void noteQuantity(int drawing) {
    std::optional<Digest_s> digest = read(drawing);
    const auto* entry = model().Get<db_drawing_c_tag>(drawing);
    if (!digest || !entry || !model().Find(entry->object)) return;
    digest->quantity = quantityOf(*entry);
    write(drawing, *digest);
}

int changeSince(const db_drawing_c_tag& entry) {
    static std::pair<uint64_t, int> revision;
    if (const std::pair now(catalogRevision(), model::GetReferenceReadings()); now != revision) {
        answers().changes.clear();
        revision = now;
    }
    if (const auto known = answers().changes.find(entry.id); known != answers().changes.end()) return known->second;
    const std::optional<Digest_s> digest = state().modelLibrary ? read(entry.id) : std::nullopt;
    const int change = digest ? compare(entry, *digest) : CHANGE_NONE;
    return answers().changes[entry.id] = change;
}

db_drawing_c_tag asItStands(const db_drawing_c_tag& stored) {
    db_drawing_c_tag entry = stored;
    if (const int successor = successorOf(stored)) entry.object = successor;
    if (const std::string name = nameByMark(stored); !name.empty())  // undo, too, gives an object another mark
        entry.bits = name == entry.key ? entry.bits & ~STATUS_MARK_CHANGED : entry.bits | STATUS_MARK_CHANGED;
    const int change = entry.bits & STATUS_MARK_CHANGED && isSuperfluous(stored) ? int(CHANGE_ALL_DELETED) : changeSince(stored);
    if (change == CHANGE_NONE) return entry;
    const bool worseKnown = entry.status == CHANGE_ALL_DELETED || (entry.status == CHANGE_PARTS && change != CHANGE_ALL_DELETED);
    if (!worseKnown) setChange(entry, change);
    if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
    return entry;
}

namespace {

// The objects that the drawing documents, each in its place: when they are gone, that tells who takes over from whom.
std::vector<Member_s> membersOf(int kind, int object) {
    const std::optional<drCoordinateSystem_s> own = ownSystem(object);
    std::vector<int> ids = own ? objectsOf(kind, object) : std::vector<int>();
    for (const int part : std::vector(ids))  // dimensions are tied to bolts and cuts, too
        for (const Ids_t& others : {state().modelLibrary->GetBolts(part), state().modelLibrary->GetAttachedObjects(part, true)})
            for (const int other : others)
                if (!std::ranges::count(ids, other)) ids.push_back(other);
    std::vector<Member_s> members;
    for (const int id : ids) members.push_back(memberByPoints(model(), id, systemOf(*own)));
    return members;
}

std::string metaText(const DrawingDb_c& db, const std::string& key) {
    const model::store::Value_t stored = db.store.Meta(key, std::string());
    return std::holds_alternative<std::string>(stored) ? std::get<std::string>(stored) : "";
}
std::string placeKey(int object) { return "place of " + std::to_string(object); }
constexpr const char* membersKey = "members";

void noteMembers(DrawingDb_c& db, int kind, int object, const std::string& key = membersKey) {
    std::ostringstream out;
    for (const Member_s& m : membersOf(kind, object))
        out << std::setprecision(10) << m.id << ' ' << m.type << ' ' << std::quoted(m.look) << ' ' << m.middle.x << ' ' << m.middle.y << ' '
            << m.middle.z << ' ';
    if (!out.str().empty() && out.str() != metaText(db, key)) db.store.SetMeta(key, out.str());
}

std::string markKey(int part) { return "mark of " + std::to_string(part); }

std::vector<Member_s> notedMembers(const DrawingDb_c& db, const std::string& key = membersKey) {
    std::vector<Member_s> members;
    std::istringstream in(metaText(db, key));
    for (Member_s m; in >> m.id >> m.type >> std::quoted(m.look) >> m.middle.x >> m.middle.y >> m.middle.z;) members.push_back(m);
    return members;
}

// `part`: only in the views that show this one by itself
void passRecords(DrawingDb_c& db, const std::map<int, int>& roles, int part = 0) {
    std::set<int> worlds;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); !part || view.part_id == part) worlds.insert({id, view.world});
    std::map<int, int> cuts;
    for (const auto& [old, now] : roles) cuts[firstCornerOf(old)] = firstCornerOf(now);
    DrawingDb_c* const before = std::exchange(state().current, &db);
    const std::vector<int> untouched = viewsDimensionedByProgram();
    passNotes(db, roles, part);
    for (const int id : db.store.Ids()) {
        const std::shared_ptr<model::store::Record_s> record = db.store.Find(id)->record->Clone();
        if (part && !worlds.contains(db.ViewById(id) ? id : viewOf(*record))) continue;
        bool isOther = false;
        visitModelObjects(*record, [&](int32_t& object) {
            const auto role = roles.find(object);
            if (role == roles.end() || role->second == object) return;
            object = role->second;
            isOther = true;
        });
        if (auto* dimension = dynamic_cast<drDimension_s*>(record.get()))
            for (auto& base : dimension->bases) base.word = wordOfOther(base.word, cuts);
        if (isOther) db.store.Update(*record);
    }
    for (const auto& keyOf : {placeKey, neededViews, markKey}) {  // the views follow from the old one to the new one
        std::map<int, std::string> notes;
        for (const auto& [old, now] : roles) notes[now] = metaText(db, keyOf(old));
        for (const auto& [now, note] : notes)
            if (!note.empty()) db.store.SetMeta(keyOf(now), note);
    }
    noteDimensioned(untouched);  // the lines are tied to others now, but not by the user
    state().current = before;
}

std::optional<geoTransformation_t> notedSystem(const DrawingDb_c& db, int object) {
    std::istringstream in(metaText(db, placeKey(object)));
    drCoordinateSystem_s system;
    for (Vector_c* p : {&system.origin, &system.xPoint, &system.yPoint}) in >> p->x >> p->y >> p->z;
    return in ? std::optional(systemOf(system)) : std::nullopt;
}

// Equal parts of an assembly share the views that its drawing has of one of them. When that is gone, the next one takes over.
void passSingleParts(DrawingDb_c& db, const drDrawing_s& d) {
    std::set<int> shown, gone;
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s& view = *db.ViewById(id); view.part_id && view.placement & DR_VIEW_SINGLE_PART)
            (model().Find(view.part_id) ? shown : gone).insert(view.part_id);
    const std::vector<int> parts = gone.empty() ? std::vector<int>() : objectsOf(d.kind, d.object);
    const auto whole = notedSystem(db, d.object);
    for (const int old : gone) {
        const std::string mark = metaText(db, markKey(old));
        const auto isEqual = [&](int part) {
            return !mark.empty() && model().Get<db_part_s>(part) && !shown.contains(part) && all().GetPositionText(part, 2) == mark;
        };
        const auto heir = std::ranges::find_if(parts, isEqual);
        if (heir == parts.end()) continue;
        shown.insert(*heir);
        std::map<int, int> roles{{old, *heir}};
        const auto own = notedSystem(db, old);
        const std::vector<Member_s> its = membersOf(KIND_SINGLE_PART, *heir);
        for (const Member_s& m : whole&& own ? notedMembers(db) : std::vector<Member_s>()) {  // holes and cuts that lie alike in both
            const Vector_c middle = geometry::TransformPoint(own->toLocal, geometry::TransformPoint(whole->toGlobal, m.middle));
            const auto like = std::ranges::find_if(its, [&](const Member_s& other) {
                return other.id != *heir && other.type == m.type && other.look == m.look && geometry::Distance(other.middle, middle) < 1;
            });
            if (m.id != old && like != its.end()) roles[m.id] = like->id;
        }
        passRecords(db, roles, old);
    }
}

// What is made anew in its old place, as the bolts of a connection are, keeps its marks and dimensions.
void passToReplacements(DrawingDb_c& db, const drDrawing_s& d) {
    constexpr double samePlace = 1;
    const std::vector<Member_s> noted = notedMembers(db);
    if (std::ranges::all_of(noted, [](const Member_s& member) { return model().Find(member.id) != nullptr; })) return;
    std::vector<Member_s> now = membersOf(d.kind, d.object);
    if (now.empty() || now.front().id != noted.front().id) return;  // the drawing has just been passed on as a whole
    const auto isInPlaceOf = [](const Member_s& was, const Member_s& member) {
        return member.type == was.type && member.look == was.look && geometry::Distance(member.middle, was.middle) < samePlace;
    };
    std::map<int, int> roles;
    for (const Member_s& was : noted) {
        const auto own = std::ranges::find(now, was.id, &Member_s::id);
        const auto isHeir = [&](const Member_s& member) { return !member.taken && isInPlaceOf(was, member); };
        const auto heir = own != now.end() && isInPlaceOf(was, *own) ? own : std::ranges::find_if(now, isHeir);
        if (heir == now.end()) continue;
        heir->taken = true;
        if (heir != own) roles[was.id] = heir->id;
    }
    // A connection may have come to the other end. What it left there needs an heir, too; else it keeps what is its own.
    const auto keepsItsOwn = [&](const auto& role) {
        return std::ranges::count(noted, role.second, &Member_s::id) != 0 && !roles.contains(role.second);
    };
    while (std::erase_if(roles, keepsItsOwn) != 0) {
    }
    if (!roles.empty()) passRecords(db, roles);
}

// A sheet of several pieces shows one of each mark. When that is gone or called differently, another one that has the mark takes over.
void passPieces(DrawingDb_c& db) {
    const auto keyOf = [](int piece) { return "mark of piece " + std::to_string(piece); };
    const auto membersOfPiece = [](int piece) { return "members of " + std::to_string(piece); };
    const auto kindOf = [](int type) { return type == DB_PART ? KIND_SINGLE_PART : KIND_ASSEMBLY; };
    const auto pieces = [&db] {
        std::set<int> shown;
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
            if (const int piece = db.ViewById(id)->part_id) shown.insert(piece);
        return shown;
    };
    std::set<int> shown = pieces();
    for (const int old : std::set(shown)) {
        std::istringstream in(metaText(db, keyOf(old)));
        int type = 0, number = 0;
        std::string prefix;
        in >> type >> number >> std::quoted(prefix);
        const auto equals = positions().find({type, prefix, number});
        if (!number || equals == positions().end() || std::ranges::count(equals->second, old)) continue;
        const auto heir = std::ranges::find_if(equals->second, [&shown](int equal) { return !shown.contains(equal); });
        if (heir == equals->second.end()) continue;
        shown.insert(*heir);
        passRecords(db, matchMembers(old, notedMembers(db, membersOfPiece(old)), *heir, membersOf(kindOf(type), *heir)), old);
    }
    for (const int piece : pieces()) {
        const db_number_s* const number = numberOf(piece);
        if (!number || !number->number) continue;
        const int type = model().Find(piece)->type;
        std::ostringstream mark;
        mark << type << ' ' << number->number << ' ' << std::quoted(number->prefix);
        if (mark.str() != metaText(db, keyOf(piece))) db.store.SetMeta(keyOf(piece), mark.str());
        noteMembers(db, kindOf(type), piece, membersOfPiece(piece));
    }
}

struct Place_s {  // of an object, when its views were last tied to it
    drCoordinateSystem_s own;
    Vector_c end;
    std::vector<Vector_c> corners;  // only of plates and slabs
    std::optional<double> turn;     // of their views against their own system
};

std::string textOf(const Place_s& place) {
    std::ostringstream out;
    const auto add = [&out](const Vector_c& p) { out << p.x << ' ' << p.y << ' ' << p.z << ' '; };
    out << std::setprecision(17);
    for (const Vector_c& p : {place.own.origin, place.own.xPoint, place.own.yPoint, place.end}) add(p);
    out << std::setprecision(12);
    std::ranges::for_each(place.corners, add);
    if (place.turn) out << *place.turn << ' ';
    return out.str();
}

std::optional<Place_s> placeFrom(const std::string& text) {
    std::istringstream in(text);
    const std::vector<double> numbers{std::istream_iterator<double>(in), {}};
    std::vector<Vector_c> points;
    for (size_t i = 0; i + 2 < numbers.size(); i += 3) points.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
    constexpr int first = 4;  // corner
    if (points.size() < first) return {};
    Place_s place{{points[0], points[1], points[2]}, points[3], {points.begin() + first, points.end()}, {}};
    if (numbers.size() > 3 * points.size()) place.turn = numbers.back();
    return place;
}

Vector_c rolled(Vector_c p, int quarters) {  // about the axis of a member, in its own system
    for (; quarters > 0; --quarters) p = {p.x, -p.z, p.y};
    return p;
}

// Equal members may stand turned about their axis, as columns of tubes do at the corners of a building: by how many quarters the second one
// does.
int quartersBetween(const std::vector<Member_s>& from, const std::vector<Member_s>& to) {
    constexpr double same = 1;
    int best = 0;
    for (long most = 0; const int quarters : {0, 2, 1, 3}) {
        const long met = std::ranges::count_if(from, [&](const Member_s& member) {
            const Vector_c place = rolled(member.middle, quarters);
            return std::ranges::any_of(to, [&](const Member_s& other) {
                return other.type == member.type && other.look == member.look && geometry::Distance(other.middle, place) < same;
            });
        });
        if (met <= most) continue;
        most = met;
        best = quarters;
    }
    return best;
}

// As if the former member had stood in the way of its successor: its views follow from there.
void rollNotedPlace(DrawingDb_c& db, int object, int quarters) {
    std::optional<Place_s> place = placeFrom(metaText(db, placeKey(object)));
    if (!place || !quarters) return;
    place->own.yPoint = geometry::TransformPoint(systemOf(place->own).toGlobal, rolled({0, 1, 0}, 4 - quarters));
    db.store.SetMeta(placeKey(object), textOf(*place));
}

bool passToSuccessor(DrawingDb_c& db, const drDrawing_s& d) {
    const auto* entry = model().Get<db_drawing_c_tag>(db.drawing);
    db_drawing_c_tag named = entry ? *entry : db_drawing_c_tag();
    if (!passedOnBy(db.drawing)) named.object = d.object;
    const int successor = entry ? successorOf(named) : 0;
    if (!successor) return false;
    std::vector<Member_s> members = notedMembers(db);
    const std::vector<Member_s> ofSuccessor = membersOf(d.kind, successor);
    const int quarters = state().modelLibrary->IsContourPlate(mainPartOf(successor)) ? 0 : quartersBetween(members, ofSuccessor);
    for (Member_s& member : members) member.middle = rolled(member.middle, quarters);
    passRecords(db, matchMembers(d.object, members, successor, ofSuccessor));
    rollNotedPlace(db, successor, quarters);
    return true;
}

}  // namespace

namespace {

// Walls of concrete that are drawn as an outline, and stringers with a landing, are read as they stand, however the foot or the flight
// slopes with which they begin.
bool isReadUpright(int object, const drCoordinateSystem_s& own, const drDrawing_s& d) {
    constexpr int ownAxes = 2;
    const int part = mainPartOf(object);
    const auto* record = model().Get<db_part_s>(part);
    if (!record || record->topFace || d.views.coord_sys >= ownAxes) return false;
    return model::objects::IsReadLevel(*record, geometry::TransformDirection(systemOf(own).toGlobal, {0, 0, 1})) ||
           (state().modelLibrary->IsContourPlate(part) && state().modelLibrary->IsConcrete(part));
}

drCoordinateSystem_s uprighted(const drCoordinateSystem_s& wall) {  // as it is where it doesn't stand
    const geoTransformation_t system = systemOf(wall);
    const Vector_c face = geometry::TransformDirection(system.toGlobal, {0, 0, 1}), up{0, 0, 1};
    if (std::abs(face.z) > 0.01) return wall;
    return {wall.origin, wall.origin + geometry::Normalised(geometry::Cross(up, face)), wall.origin + up};
}

constexpr double quarter = std::numbers::pi / 2;

// Views of plates and slabs lie square to their sides, whichever way the edge runs with which they begin: their turn against that,
// to within a quarter.
double turnAgainst(const drCoordinateSystem_s& own, const drCoordinateSystem_s& shown) {
    const geoTransformation_t to = systemOf(own), from = systemOf(shown);
    for (const Vector_c& axis : {Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}) {
        const Vector_c way = geometry::TransformDirection(to.toLocal, geometry::TransformDirection(from.toGlobal, axis));
        if (std::abs(way.z) < 0.01) return std::remainder(std::atan2(way.y, way.x), quarter);
    }
    return 0;
}

drCoordinateSystem_s turned(const drCoordinateSystem_s& own, double angle) {
    const geoTransformation_t system = systemOf(own);
    const auto at = [&](double x, double y) { return geometry::TransformPoint(system.toGlobal, {x, y, 0}); };
    return {at(0, 0), at(std::cos(angle), std::sin(angle)), at(-std::sin(angle), std::cos(angle))};
}

// `turn` of the plate as it is now; where its edges have turned against each other, its views turn as little as they can.
double leastTurn(const drCoordinateSystem_s& before, const drCoordinateSystem_s& own, double turn) {
    const Vector_c way = geometry::TransformDirection(systemOf(turned(own, turn)).toLocal, before.xPoint - before.origin);
    return turn + quarter * std::round(std::atan2(way.y, way.x) / quarter);
}

bool isSamePlace(const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 0.01; }

drCoordinateSystem_s broughtTo(const Vector_c& p, const drCoordinateSystem_s& system) {
    return {p, p + system.xPoint - system.origin, p + system.yPoint - system.origin};
}

drCoordinateSystem_s alongEdge(const Place_s& plate, size_t i) {
    const Vector_c &from = plate.corners[i], &to = plate.corners[(i + 1) % plate.corners.size()];
    const Vector_c normal = geometry::Cross(plate.own.xPoint - plate.own.origin, plate.own.yPoint - plate.own.origin);
    const Vector_c along = geometry::Normalised(to - from);
    return {from, from + along, from + geometry::Cross(geometry::Normalised(normal), along)};
}

struct Motion_s {
    drCoordinateSystem_s before, after;
};

// Of a plate that maybe has other edges, too: it goes with those of its corners that have kept their distances, or stays with two of them.
std::optional<Motion_s> motionOf(const Place_s& was, const Place_s& now) {
    const auto stayingAt = [&now](const Vector_c& p) { return Motion_s{broughtTo(p, now.own), broughtTo(p, now.own)}; };
    const size_t count = now.corners.size();
    if (was.corners.empty() && isSamePlace(was.end, now.end)) return stayingAt(now.end);  // older drawings have noted no other
    if (was.corners.size() != count) {
        std::vector<Vector_c> held;
        std::ranges::copy_if(now.corners, std::back_inserter(held), [&](const Vector_c& p) {
            return std::ranges::any_of(was.corners, [&p](const Vector_c& other) { return isSamePlace(p, other); });
        });
        return held.size() > 1 ? std::optional(stayingAt(held.front())) : std::nullopt;
    }
    std::optional<Motion_s> best;
    for (size_t i = 0, most = 2; i < count; ++i) {
        const size_t next = (i + 1) % count;
        if (isSamePlace(now.corners[i], now.corners[next]) || isSamePlace(was.corners[i], was.corners[next])) continue;
        const Motion_s motion{alongEdge(was, i), alongEdge(now, i)};
        const geoTransformation_t from = systemOf(motion.before), to = systemOf(motion.after);
        size_t kept = isSamePlace(was.corners[i], now.corners[i]) && isSamePlace(was.corners[next], now.corners[next]);
        for (size_t k = 0; k < count; ++k)
            kept +=
                isSamePlace(geometry::TransformPoint(from.toLocal, was.corners[k]), geometry::TransformPoint(to.toLocal, now.corners[k]));
        if (kept <= most) continue;
        most = kept;
        best = motion;
    }
    return best;
}

// The systems to which the views of a plate were tied before, and are now
void tieToSides(const Place_s& was, const Place_s& now, const drView_s& view, drCoordinateSystem_s& before, drCoordinateSystem_s& after) {
    const double turnWas = was.turn ? *was.turn : turnAgainst(before, view.system);
    before = turned(before, turnWas);
    const std::optional<Motion_s> motion = motionOf(was, now);
    if (!motion) {
        const bool hasKeptShape = std::abs(std::remainder(*now.turn - turnWas, quarter)) < 1e-6;
        after = turned(after, hasKeptShape ? turnWas : leastTurn(before, after, *now.turn));
        return;
    }
    const geoTransformation_t from = systemOf(motion->before), to = systemOf(motion->after);
    drCoordinateSystem_s there = before;
    for (Vector_c* p : {&there.origin, &there.xPoint, &there.yPoint})
        *p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, *p));
    after = broughtTo(motion->after.origin, turned(after, leastTurn(there, after, *now.turn)));
    before = broughtTo(motion->before.origin, before);
}

// A member that was mirrored, or turned about its axis between others, may have its underside where its upper side was: what belongs to it
// has changed sides then.
bool isTurnedOver(const std::vector<Member_s>& were, const std::vector<Member_s>& are) {
    constexpr double same = 1;
    long over = 0, stay = 0;
    for (const Member_s& member : were) {
        const auto now = std::ranges::find(are, member.id, &Member_s::id);
        if (now == are.end() || std::abs(member.middle.y) < same) continue;
        (std::abs(now->middle.y - member.middle.y) < same ? stay : over) +=
            std::abs(std::abs(now->middle.y) - std::abs(member.middle.y)) < same;
    }
    return over > stay;
}

// By how much what a section shows has moved against the start of its member; both systems are those of the member, before and now.
Vector_c wayOfContent(const drView_s& section, const geoTransformation_t& before, const std::vector<Member_s>& were,
                      const std::vector<Member_s>& are) {
    constexpr double same = 0.5;
    std::vector<Vector_c> ways;
    for (const Member_s& member : were) {
        const Vector_c place = geometry::TransformPoint(before.toGlobal, member.middle);
        const auto now = std::ranges::find(are, member.id, &Member_s::id);
        const bool isShown = geometry::Extrema_c(section.box).Contains(geometry::TransformPoint(systemOf(section.system).toLocal, place));
        if (isShown && now != are.end() && &member != &were.front()) ways.push_back(now->middle - member.middle);
    }
    if (ways.empty()) return {};
    const Vector_c way = std::ranges::max(ways, {}, [&](const Vector_c& one) {
        return std::ranges::count_if(ways, [&](const Vector_c& other) { return geometry::Distance(one, other) < same; });
    });
    return geometry::Length(way) < same ? Vector_c() : way;
}

// A section goes with what it shows when all of that has left it.
void followMembers(DrawingDb_c& db, const std::vector<int>& sections, const geoTransformation_t& system, const std::vector<Member_s>& were,
                   const std::vector<Member_s>& are) {
    DrawingDb_c* const before = std::exchange(state().current, &db);
    for (const int id : sections) {
        const drView_s& section = *db.ViewById(id);
        if (section.view_type != GR_V_SECTION || !section.curve.empty()) continue;
        const geoTransformation_t own = systemOf(section.system);
        const auto isShown = [&](const Member_s& member) {
            const Vector_c middle = geometry::TransformPoint(system.toGlobal, member.middle);
            return geometry::Extrema_c(section.box).Contains(geometry::TransformPoint(own.toLocal, middle));
        };
        const auto isStillThere = [&](const Member_s& member) {
            const auto now = std::ranges::find(are, member.id, &Member_s::id);
            return &member != &were.front() && now != are.end() && isShown(member) && isShown(*now);
        };
        const Vector_c way = geometry::TransformDirection(system.toGlobal, wayOfContent(section, system, were, are));
        const double away = geometry::TransformDirection(own.toLocal, way).z;
        if (std::abs(away) > 0.5 && std::ranges::none_of(were, isStillThere)) moveSteelSection(section, away);
    }
    state().current = before;
}

std::vector<Member_s> seenIn(const geoTransformation_t& other, const drCoordinateSystem_s& own, std::vector<Member_s> members) {
    for (Member_s& member : members)
        member.middle = geometry::TransformPoint(other.toLocal, geometry::TransformPoint(systemOf(own).toGlobal, member.middle));
    return members;
}

// Views of a round member lie square to its slots and lugs, as they do in a new drawing.
void squareViews(DrawingDb_c& db, int object, const std::vector<int>& ids, const drViews_s& settings) {
    const auto front = std::ranges::find(ids, int(GR_V_FRONT), [&db](int id) { return int(db.ViewById(id)->view_type); });
    if (front == ids.end()) return;
    const drCoordinateSystem_s was = db.ViewById(*front)->system, now = squareToJoints(object, was, settings);
    if (geometry::Distance(was.yPoint, now.yPoint) < 1e-7) return;
    const geoTransformation_t from = systemOf(was), to = systemOf(now);
    for (const int id : ids) {
        drView_s view = *db.ViewById(id);
        for (drCoordinateSystem_s* system : {&view.system, &view.display_system})
            for (Vector_c* p : {&system->origin, &system->xPoint, &system->yPoint})
                *p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, *p));
        db.store.Update(view);
    }
}

// Assemblies about a steel member that is bent in plan lie on its longest leg: how far that is turned from the first one, seen from above.
std::optional<double> turnOfLongestLeg(int object, const drCoordinateSystem_s& own) {
    const auto* const part = model().Get<db_part_s>(mainPartOf(object));
    if (!part || part->id == object || !model::objects::isPolybeam(*part) || state().modelLibrary->IsConcrete(part->id)) return {};
    const Vector_c first = own.xPoint - own.origin;
    Vector_c x = first, y = own.yPoint - own.origin, z = geometry::Cross(x, y);
    model::objects::LayOnLongestLeg(*part, x, y, z);
    return std::atan2(geometry::Cross(first, x).z, geometry::Dot(first, x));
}

drCoordinateSystem_s turnedFromAbove(drCoordinateSystem_s system, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    for (Vector_c* const p : {&system.xPoint, &system.yPoint}) {
        const Vector_c way = *p - system.origin;
        *p = system.origin + Vector_c{c * way.x - s * way.y, s * way.x + c * way.y, way.z};
    }
    return system;
}

}  // namespace

void anchorViews(DrawingDb_c& db) {
    if (!state().modelLibrary) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const drDrawing_s d = db.Properties();
    const std::vector<Member_s> members = notedMembers(db);
    const bool isOwn = model().Find(d.object) && passedOnBy(db.drawing) != d.object;
    if (d.object && isOwn) {
        passSingleParts(db, d);
        passToReplacements(db, d);
        noteMembers(db, d.kind, d.object);
    }
    if (!d.object) passPieces(db);
    const bool isPassed = d.object && !isOwn && passToSuccessor(db, d);
    DrawingDb_c* before = std::exchange(state().current, &db);
    const std::vector<int> untouched = isPassed ? viewsDimensionedByProgram() : std::vector<int>();
    state().current = before;
    std::map<int, std::vector<int>> views;  // by object
    for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS))
        if (const drView_s* view = db.ViewById(id); view && view->part_id) views[view->part_id].push_back(id);
    for (const auto& [object, ids] : views) {
        const std::optional<drCoordinateSystem_s> now = ownSystem(object);
        const std::vector<Vector_c> line = now ? state().modelLibrary->GetReferenceLine(mainPartOf(object)) : std::vector<Vector_c>();
        if (line.empty()) continue;
        if (db.ViewById(ids.front())->placement & DR_VIEW_SINGLE_PART)
            if (const std::string mark = all().GetPositionText(object, 2); mark != metaText(db, markKey(object)))
                db.store.SetMeta(markKey(object), mark);
        const bool standsUpright = isReadUpright(object, *now, d);
        const drCoordinateSystem_s own = standsUpright ? uprighted(*now) : *now;
        Place_s place{*now, line.back(), {}, {}};
        const int part = mainPartOf(object);
        if (d.views.coord_sys == 0 && state().modelLibrary->IsContourPlate(part))
            for (const db_corner_s& corner : state().modelLibrary->GetContour(part)) place.corners.push_back(corner.p);
        const std::string key = placeKey(object), noted = metaText(db, key), text = textOf(place);
        const std::optional<Place_s> was = placeFrom(noted);
        if (was && (noted.starts_with(text) || text.starts_with(noted))) {  // older notes have no corners
            if (object == d.object && isOwn) followMembers(db, ids, systemOf(*now), members, notedMembers(db));
            continue;
        }
        const std::optional<double> longestLeg = turnOfLongestLeg(object, *now);
        place.turn = place.corners.empty() ? longestLeg : turnAgainst(own, mainSystem(object, drViews_s()));
        db.store.SetMeta(key, textOf(place));
        if (!was) continue;
        const auto isSame = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1e-7; };
        const bool isParallel = isSame(was->own.xPoint - was->own.origin, now->xPoint - now->origin) &&
                                isSame(was->own.yPoint - was->own.origin, now->yPoint - now->origin);
        if (isParallel && isSame(was->end, line.back()) && (longestLeg || !was->turn)) {  // only its start has moved: its views stay
            if (object == d.object && isOwn)
                followMembers(db, ids, systemOf(was->own), members, seenIn(systemOf(was->own), *now, notedMembers(db)));
            continue;
        }
        drCoordinateSystem_s before = standsUpright ? uprighted(was->own) : was->own, after = own;
        if (object == d.object && isOwn && !standsUpright && place.corners.empty() && isTurnedOver(members, notedMembers(db)))
            after.yPoint = after.origin * 2 - after.yPoint;
        if (longestLeg && was->turn) {
            before = turnedFromAbove(before, *was->turn);
            after = turnedFromAbove(after, *longestLeg);
        } else if (!place.corners.empty()) {
            tieToSides(*was, place, *db.ViewById(ids.front()), before, after);
        }
        const geoTransformation_t from = systemOf(before), to = systemOf(after);
        for (const int id : ids) {
            drView_s view = *db.ViewById(id);
            for (drCoordinateSystem_s* system : {&view.system, &view.display_system})
                for (Vector_c* p : {&system->origin, &system->xPoint, &system->yPoint})
                    *p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, *p));
            db.store.Update(view);
        }
        if (object == d.object && isOwn && !place.turn) followMembers(db, ids, systemOf(*now), members, notedMembers(db));
    }
    for (const auto& [object, ids] : views)
        if (model().Find(object)) squareViews(db, object, ids, d.views);
    before = std::exchange(state().current, &db);
    followEnds(db);
    if (isPassed) {  // older drawings don't tell whose cuts they were
        for (const int id : db.store.Ids(GR_O_DRAWING_VIEWS)) tieToOwnCuts(*db.ViewById(id));
        noteDimensioned(untouched);
    }
    state().current = before;
}

}  // namespace drawings
