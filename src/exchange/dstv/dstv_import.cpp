/*
 * Reads an analysis model from a DSTV file, which has the form of a STEP file, and makes parts
 * from it. `load` opens and parses the file, Reader_c turns its entities into rows of a
 * fem_database_c, and fem_create_parts works from those. Members serve as templates: locations
 * copy them and give them a place, elements may copy locations, and eccentricities shift the ends.
 * The kinds are therefore read in a fixed order, and an entity that cannot be read ends the import
 * before parts are made. The chosen version decides the names of entities and the places of their
 * fields.
 */
#include <cstdio>
#include <functional>
#include <numbers>

#include "base/messages/message_status.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sections.h"
#include "exchange/dstv/dstv_file.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_parts.h"
#include "fundora/log.h"
#include "intakor/step.h"
#include "misc/name_conversion.h"

using step::Entity_s, step::Value_s;

namespace {

// In millimetres. Offsets no longer than this in each direction count as none, and members whose
// ends are nearer than this in plan count as columns.
constexpr double leastOffset = 0.1;

bool isNumber(const Value_s& value) { return value.GetKind() == Value_s::Integer || value.GetKind() == Value_s::Number; }
double radians(const Value_s& degrees) { return degrees.Real() * std::numbers::pi / 180; }

Vector_c pointIn(const Entity_s& entity, size_t first) {
    return {entity[first].Real(), entity[first + 1].Real(), entity[first + 2].Real()};
}

bool isLong(const Vector_c& v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}) > leastOffset; }
bool isSound(const Vector_c& v) { return std::abs(v.x) < 1e11 && std::abs(v.y) < 1e11 && std::abs(v.z) < 1e11; }

// Versions 0 and 1 write their entities as user-defined ones of STEP, with a sign in front: NODE
// is sought as !NODE there.
std::string nameIn(int version, const std::string& entity) { return version < 2 ? "!" + entity : entity; }

std::string parametricName(std::string_view type, const Entity_s& section, size_t first) {
    const double a = section[first].Real(), b = section[first + 1].Real(), c = section[first + 2].Real(), d = section[first + 3].Real();
    if (!(std::max({a, b, c, d}) > 0)) return {};
    if (type == "I") return qz_name_i_profile(a, b, d, c);
    if (type == "L") return qz_name_l_profile(a, b, c);
    if (type == "U" || type == "UK") return qz_name_u_profile(a, b, c);
    if (type == "T") return qz_name_t_profile(a, b, d, c);
    if (type == "M") return qz_name_box_profile(a, b, c);
    if (type == "RO") return qz_name_tube_profile(a, c);
    if (type == "RU") return qz_name_tube_profile(a, 0);
    if (type == "B") return qz_name_plate_profile(a, b);
    return {};
}

class Reader_c {  // each entity becomes the row of its own number, so that references hold as they are
public:
    Reader_c(int macro, const step::File_c& file, int version, fem_database_c& fem)
        : file(file),
          version(version),
          leading(version == 1 ? 1 : 0),
          takesElements(qzIntParameter("import_static_elem", macro, 0) != 0),
          takesMembers(qzIntParameter("import_other_elem", macro, 0) != 0),
          fem(fem) {
        qz_read_conversion_file(macro, dstvFormat, profiles, "profile");
        qz_read_conversion_file(macro, dstvFormat, materials, "material");
    }

    const std::string& Why() const { return why; }

    bool Read() {  // false: nothing can be made of it
        // Otherwise all elements would be skipped, and the user would not learn which option
        // brings them in.
        if (!takesElements && All("MEMBER").empty() && !All("ELEMENT").empty()) {
            why = "it has elements only, which \"DSTV-PSS: parts from elements\" brings in";
            return false;
        }
        for (const char* kind : {"POLYLINE", "RASTER", "RASTER_LINE", "BOUNDARY_CONDITION", "ELASTIC_SUPPORT", "NODAL_REACTION",
                                 "ELEMENT_REACTION", "CUTOUT", "HOLE"})
            if (!All(kind).empty()) logPrintf(1, "Warning: %s entities not supported by Vorsk Girdex.\n", kind);
        // The order matters: a node looks up its vertex, a location its member and nodes, an
        // element its location. With all nodes of the file read before the locations, the free
        // identifiers that Orientation and StandUpright take cannot meet one from the file.
        return Each("MATERIAL", &Reader_c::Material) && Each("CROSS_SECTION", &Reader_c::CrossSection) &&
               Each("VERTEX", &Reader_c::Vertex) && Each("NODE", &Reader_c::Node) && Each("MEMBER", &Reader_c::Member) &&
               Each("MEMBER_LOCATION", &Reader_c::Location) && Each("ELEMENT", &Reader_c::Element) &&
               Each("ELEMENT_ECCENTRICITY", &Reader_c::Eccentricity);
    }

private:
    std::span<const int> All(const std::string& type) const { return file.OfType(nameIn(version, type)); }

    bool Each(const char* type, bool (Reader_c::*read)(int, const Entity_s&)) {
        for (const int id : All(type)) {
            const std::optional<Entity_s> entity = file.Take(id);
            if (entity && (this->*read)(id, *entity)) continue;
            why = "entity #" + std::to_string(id) + ", a " + type + ", cannot be read";
            return false;
        }
        return true;
    }

    // Behind the running number, the counter and, in the first versions, the date
    size_t First() const { return leading + 1 + (version < 2); }

    bool Material(int id, const Entity_s& entity) {
        const std::string& foreign = entity[First()].Text();
        std::string name = foreign;
        qz_convert_name_back(name, materials);
        if (foreign.empty()) return false;
        fem.materials.Insert({id, name, foreign});
        return true;
    }

    bool CrossSection(int id, const Entity_s& entity) {
        const size_t type = First(), name = type + 2;
        // A list here is a polyline, a reference a composite. Without a row the import still goes
        // on, while members that refer to this section keep an identifier that finds nothing in
        // fem.sections.
        if (const Value_s& shape = entity[type + 1]; !shape.List().empty() || shape.Reference()) {
            const bool isPolyline = !shape.Reference();
            logPrintf(1, "Warning: %s profiles not supported.\n", isPolyline ? "Polyline" : "Composite");
            msgShowInfo("info", isPolyline ? "polyline_profiles_not_supported" : "composite_profiles_not_supported");
            return true;
        }
        const std::string& foreign = entity[name].Text();
        std::string own = foreign;
        if (foreign.empty()) return false;
        // Sizes are the last resort: the conversion table comes first, then a name for which
        // GetProfileSize has a type, and only then parametricName.
        if (!qz_convert_name_back(own, profiles) && !model::GetProfileSize(own).type)
            if (const std::string made = parametricName(entity[type].Enum(), entity, name + 1); !made.empty()) own = made;
        fem.sections.Insert({id, own, foreign});
        return true;
    }

    bool AddNode(int id, const Vector_c& p) {
        if (!isSound(p)) return false;
        fem.nodes.Insert({id, p});
        return true;
    }

    bool Vertex(int id, const Entity_s& entity) {
        // Coordinates begin at field 3 in version 1, else at field 1. Their kinds are tested
        // first, so that a field of another kind ends the import instead of passing for a
        // coordinate.
        const size_t x = 1 + (version == 1 ? 2 : 0);
        return isNumber(entity[x]) && isNumber(entity[x + 1]) && isNumber(entity[x + 2]) && AddNode(id, pointIn(entity, x));
    }

    bool Node(int id, const Entity_s& entity) {
        // The last field holds three coordinates or refers to a vertex, whose point is copied
        // under the node's own identifier. Vertices and nodes can share one table because numbers
        // are unique in a STEP file.
        const Value_s& place = entity.values.empty() ? entity[0] : entity.values.back();
        if (const auto list = place.List(); list.size() == 3) return AddNode(id, {list[0].Real(), list[1].Real(), list[2].Real()});
        const fem_node_t* const vertex = fem.nodes.Find(place.Reference());
        return vertex && AddNode(id, Vector_c(vertex->p));
    }

    bool Member(int id, const Entity_s& entity) {
        const size_t section = First();
        fem_member_t member;
        member.id = member.number = id;
        member.section = entity[section].Reference();
        member.material = entity[section + 1].Reference();
        member.name = entity[section + 4].Text();
        member.isSkipped = true;  // until it has a place
        if (!member.section || !member.material) return false;
        fem.members.Insert(member);
        return true;
    }

    // A point of its own becomes a new node with a free identifier. No reference gives 0 and true,
    // since an orientation may be missing; StandUpright deals with that later.
    bool Orientation(const Value_s& value, int& node) {  // a node, or a point of its own; false: one that the file doesn't have
        const auto list = value.List();
        node = list.size() == 3 ? fem.nodes.Insert({fem.NextFreeId(), {list[0].Real(), list[1].Real(), list[2].Real()}}).id
                                : value.Reference();
        return !node || fem.nodes.Find(node);
    }

    void StandUpright(fem_member_t& member) {  // without an orientation; z is the vertical axis here. Columns stand as they are
        const fem_node_t *start = fem_member_end_node(fem, member, 0), *end = fem_member_end_node(fem, member, 1);
        if (member.orientationNode || !start || !end || std::hypot(end->p.x - start->p.x, end->p.y - start->p.y) < leastOffset) return;
        // fem_member_system would otherwise take y as vertical. The rotation goes into this node
        // and is not applied twice, because that function uses it only for members without one.
        // From (0, 0, 0) to (1000, 0, 0) the node lies at (0, 0, 1000) without rotation, at (0,
        // -1000, 0) with 90 degrees.
        const Vector_c height = fem_height_direction(start->p, end->p, member.rotation);
        member.orientationNode = fem.nodes.Insert({fem.NextFreeId(), start->p + height * 1000}).id;
    }

    bool Location(int id, const Entity_s& entity) {  // one that cannot be read is left out
        // Version 0 has `member`, `start` and `word` at 2, 4 and 7, later ones at 3, 7 and 10.
        const size_t member = version < 2 ? First() : 3, start = member + (version ? 4 : 2), word = start + 3;
        const auto position = std::ranges::find(dstvPositions, entity[word].Enum(), &DstvPosition_s::word);
        // Only this location is lost here, but an element that refers to it ends the import, as it
        // finds no row.
        if (position == std::end(dstvPositions)) return true;
        const fem_member_t* const named = fem.members.Find(entity[member].Reference());
        fem_member_t located = named ? *named : fem_member_t();
        located.id = located.number = id;
        located.nodes = {entity[start].Reference(), entity[start + 1].Reference()};
        if (!Orientation(entity[start + 2], located.orientationNode)) return false;
        located.depth = position->depth;
        located.plane = position->plane;
        located.rotation = radians(entity[word + 1]);
        StandUpright(located);
        // Version 0 has one x offset for both ends; later ones have a second behind it, which
        // moves y and z on by a field.
        const size_t y = word + (version ? 4 : 3);
        const Vector_c offset{entity[word + 2].Real(), entity[y].Real(), entity[y + 1].Real()},
            atEnd{version ? entity[word + 3].Real() : offset.x, offset.y, offset.z};
        if ((isLong(offset) || isLong(atEnd)) && isSound(offset) && isSound(atEnd)) {
            located.offsetKind = FEM_LOCAL_OFFSETS;
            located.offsets = {offset, atEnd};
        }
        // Inserted even if no part is wanted from it, since elements look their location up.
        located.isSkipped = !takesMembers;
        fem.members.Insert(located);
        return true;
    }

    bool Element(int id, const Entity_s& entity) {
        const size_t type = version < 2 ? First() : 3;
        const std::string_view word = entity[type].Enum();
        fem_member_t element;
        const auto nodes = entity[type + 1].List();
        if (nodes.size() != 2) return false;
        if (!Orientation(entity[type + 2], element.orientationNode)) return false;
        element.rotation = radians(entity[type + 3]);
        if (const int location = entity[type + 4].Reference()) {
            const fem_member_t* const named = fem.members.Find(location);
            if (!named) return false;
            // This also replaces the orientation and rotation read above. Section, material,
            // position and offsets come from the location too; identifier, nodes, name and
            // skipping are set anew below.
            element = *named;
        } else {
            element.section = entity[type + 5].Reference();
            element.material = entity[type + 7].Reference();
        }
        element.id = element.number = id;
        element.nodes = {nodes[0].Reference(), nodes[1].Reference()};
        StandUpright(element);
        element.name = word == "TRUSS" ? "TRUSS" : word == "TENSION_MEMBER" ? "TENSION MEMBER" : "BEAM";
        element.isSkipped = !takesElements;
        fem.members.Insert(element);
        return true;
    }

    bool Eccentricity(int, const Entity_s& entity) {
        const size_t word = leading + 1;
        const Vector_c shift = pointIn(entity, word + 3);
        const std::string_view system = entity[word].Enum();
        // A short shift or an unknown system is passed over, whereas a missing element or a huge
        // shift ends the import.
        if (!isLong(shift) || (system != "WCS" && system != "SCS" && system != "ECS")) return true;
        fem_member_t* const member = fem.members.Find(entity[word + 1].Reference());
        if (!member || !isSound(shift)) return false;
        // The comparison is the index: 0 for the start node, 1 for any other.
        member->offsets[entity[word + 2].Reference() != member->nodes[0]] = shift;
        member->offsetKind = system == "ECS" ? FEM_LOCAL_OFFSETS : FEM_GLOBAL_OFFSETS;
        return true;
    }

    const step::File_c& file;
    const int version;
    const size_t leading;  // fields before the counter
    const bool takesElements, takesMembers;
    fem_database_c& fem;
    qz_conversion_table_t profiles, materials;
    std::string why;
};

std::optional<step::File_c> load(int macro, int version, std::string& path) {
    const std::string name = qzTextParameter("filename", macro);
    if (name.empty()) {
        qzFail(qzNoFileName);
        return std::nullopt;
    }
    std::optional<std::string> content = qz_open_model_file(name, path);
    if (content && version == 0) {  // its own frame around the same sections
        constexpr std::string_view begin = "STEPSTEEL-START", end = "STEPSTEEL-END";
        const size_t first = content->find(begin), last = content->rfind(end);
        if (first == content->npos || last == content->npos) {
            qzFailToRead(path, "this is no STEPSTEEL file");
            return std::nullopt;
        }
        // The end is replaced first, so that both places found above still hold. The other way
        // round `last` would be off by three characters, as the new beginning has 12 instead of
        // 15.
        content->replace(last, end.size(), "END-ISO-10303-21").replace(first, begin.size(), "ISO-10303-21");
    }
    std::string why = "the file cannot be read";
    std::optional<step::File_c> file = content ? step::File_c::Parse(std::move(*content), &why) : std::nullopt;
    constexpr const char* places[] = {"VERTEX", "NODE"};  // without them there is nothing to read
    if (file) why = "it holds nothing of the chosen version";
    // A wrong version shows here: a file with NODE finds nothing under !NODE when version 1 was
    // chosen.
    if (file && std::ranges::none_of(places, [&](const char* kind) { return !file->OfType(nameIn(version, kind)).empty(); })) file.reset();
    if (!file) qzFailToRead(path, why);
    return file;
}

}  // namespace

int dstv_import(int macro) {
    const int version = qzIntParameter("version", macro, 0);
    std::string path;
    const std::optional<step::File_c> file = version >= 0 && version <= lastDstvVersion ? load(macro, version, path) : std::nullopt;
    if (!file) {
        std::puts("Illegal file. Nothing imported.");
        return 0;
    }
    fem_database_c fem;
    // Has to last until the parts are made, because the coordinates of the model are relative to
    // this plane.
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    int failed = 0;
    Reader_c reader(macro, *file, version, fem);
    if (!reader.Read()) return qzFailToRead(path, reader.Why());
    const bool isWhole = fem_create_parts(macro, fem, failed) && !failed;
    if (isWhole)
        std::puts(" Database created OK");
    else
        std::printf("Warning: %d parts not transferred\n", failed);
    return qzFinishImport(isWhole);
}
