/*
 * Keeps named shapes in a definitions database and moves them to and from files. An import reads
 * either the module's own format or the bodies of a reference file, and both end in setMesh, which
 * joins corners, tries to form a solid and works out the box before the shape is stored. A name
 * identifies a shape to the user, while parts refer to it by its id, written as text in their
 * profile. So storing under a known name keeps the id, and a shape that a part uses is not
 * deleted. Shapes are read and written with the definitions database current, parts with the
 * caller's.
 */
#include "dialogs/parts/item_shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fundora/archive.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "intakor/reference_file.h"
#include "voluma/queries.h"

namespace {

// Needs a named variable: a temporary would switch back at the end of its own statement.
class Definitions_c {  // are the current database while it lives
public:
    ~Definitions_c() { models().SetCurrentDatabase(before); }

private:
    // The switch happens in this initializer, which keeps the number of the database that was
    // current before.
    int before = models().SetCurrentDatabase(2);
};

// Returns a copy, which stays usable after the database is switched back.
std::optional<db_shape_s> findShape(const std::string& name) {
    const Definitions_c definitions;
    for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape)
        if (shape->name == name) return *shape;
    return {};
}

// The last digit of the kind decides, so 5 and 15 both pass. The profile is compared in the form
// that dia_shape_to_profile gives.
bool isItemOf(const db_part_s& part, int shape) { return part.kind % 10 == 5 && part.profile == std::to_string(shape); }

// Files give each face its own corners, so what lies in one place becomes one.
void joinCorners(geometry::PolymeshData_s& mesh) {
    // Also the width of a cell, so two points nearer than this lie in the same cell or in
    // adjoining ones.
    constexpr double near = 0.01;
    using Cell_t = std::array<int64_t, 3>;
    std::map<Cell_t, int> known;
    std::vector<Vector_c> joined;
    // Converting a number too large for int64_t, or NaN, is undefined, so such values go to cell
    // 0.
    const auto cell = [](double value) { return std::abs(value) < 1e15 ? int64_t(std::floor(value / near)) : 0; };  // of a damaged file
    const auto cellOf = [&](const Vector_c& p) { return Cell_t{cell(p.x), cell(p.y), cell(p.z)}; };
    const auto join = [&](const Vector_c& p) {
        const Cell_t own = cellOf(p);
        // Takes i as three digits of base 3, each less 1, to visit the cell and its 26 neighbours:
        // 13 is the cell itself, 14 the next one along x. Points at 0.009 and 0.011 lie in
        // different cells but are 0.002 apart, and so become one.
        for (int i = 0; i < 27; ++i)
            if (const auto found = known.find({own[0] + i % 3 - 1, own[1] + i / 3 % 3 - 1, own[2] + i / 9 - 1}); found != known.end())
                if (geometry::Distance(joined[size_t(found->second)], p) < near) return found->second;
        joined.push_back(p);
        return known[own] = int(joined.size()) - 1;
    };
    // The new number of each old point. If points 0 and 3 coincide, both entries are 0, and faces
    // that used 3 then use 0. Faces must hold valid numbers of the old points.
    std::vector<int> now;
    for (const Vector_c& p : mesh.vertices) now.push_back(join(p));
    for (auto& face : mesh.faces)
        for (auto& loop : face)
            for (int& corner : loop) corner = now[size_t(corner)];
    mesh.vertices = std::move(joined);
}

// The name has to be set before, for the warning. A mesh that makes no solid is still kept, with
// solid false.
void setMesh(db_shape_s& shape, geometry::PolymeshData_s mesh) {
    joinCorners(mesh);
    std::string fault;
    const solids::Solid_t solid = solids::FromMesh(mesh, &fault);
    if (solid)
        mesh = solids::ToMesh(solid);  // of whole faces in place of triangles
    else
        logText(2, "Warning: the shape " + shape.name + " is no solid: " + fault + "\n");
    // Measured after the mesh may have been replaced by that of the solid, and before its points
    // are moved away.
    geometry::Extrema_c box;
    for (const Vector_c& p : mesh.vertices) box.Add(p);
    shape.box = {box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z};
    shape.vertices = std::move(mesh.vertices);
    shape.faces = std::move(mesh.faces);
    shape.solid = solid != nullptr;
}

struct BuiltIn_s {
    const char* name;
    Vector_c size;
};
// Known by name from the start, but stored only when dia_shape_to_profile first needs an id.
constexpr BuiltIn_s builtIn[] = {{"Default", {200, 200, 200}}, {"Concrete_Default", {1000, 1000, 500}}};

const BuiltIn_s* builtInNamed(const std::string& name) {
    const auto found = std::ranges::find(builtIn, name, &BuiltIn_s::name);
    return found == std::end(builtIn) ? nullptr : found;
}

db_shape_s blockOf(const BuiltIn_s& wanted) {
    db_shape_s shape;
    shape.name = wanted.name;
    const Vector_c& s = wanted.size;
    const double y = s.y / 2;
    // The block starts at 0 along x and z and is centred on y: "Default" reaches from -100 to 100
    // there. Each face lists its corners counterclockwise as seen from outside.
    setMesh(shape, {{{0, -y, 0}, {s.x, -y, 0}, {s.x, y, 0}, {0, y, 0}, {0, -y, s.z}, {s.x, -y, s.z}, {s.x, y, s.z}, {0, y, s.z}},
                    {{{3, 2, 1, 0}}, {{4, 5, 6, 7}}, {{0, 1, 5, 4}}, {{1, 2, 6, 5}}, {{2, 3, 7, 6}}, {{3, 0, 4, 7}}}});
    return shape;
}

// --- Files

constexpr const char *section = "SHAPE", *fileVersion = "1.00", *extension = ".vgc";
constexpr size_t most = 1'000'000;  // points or faces; a shape is one piece, not a building

bool readShape(const std::string& path, db_shape_s& shape) {
    Archive_c file;
    std::string version;
    int solid = 0, vertices = 0, faces = 0;
    if (!file.Open(path, Archive_c::Load) || !file.ReadSectionBegin(section) || !file.ReadVersionNumber(version)) return false;
    file >> shape.name >> shape.text1 >> shape.text2 >> shape.longText >> solid >> vertices >> faces;
    // Tests the stream as well as the number, so a damaged count ends the reading before it can
    // drive a loop. Negative counts fail before the conversion to size_t.
    const auto isCount = [&](int count, size_t least) { return file.Good() && count >= int(least) && size_t(count) <= most; };
    if (version != fileVersion || shape.name.empty() || !isCount(vertices, 3) || !isCount(faces, 1)) return false;
    geometry::PolymeshData_s mesh;
    // A failed read just ends this loop. The first count of loops below then fails, because the
    // stream is no longer good.
    for (int i = 0; i < vertices && file.Good(); ++i) {
        Vector_c& p = mesh.vertices.emplace_back();
        file >> p.x >> p.y >> p.z;
    }
    for (int i = 0; i < faces; ++i) {
        int loops = 0;
        file >> loops;
        if (!isCount(loops, 1)) return false;
        auto& face = mesh.faces.emplace_back();
        for (int j = 0; j < loops; ++j) {
            int corners = 0;
            file >> corners;
            if (!isCount(corners, 3)) return false;
            auto& loop = face.emplace_back();
            for (int corner = 0; corners > 0; --corners) {
                file >> corner;
                // joinCorners uses these numbers as indices without a test of its own.
                if (!file.Good() || corner < 0 || corner >= vertices) return false;
                loop.push_back(corner);
            }
        }
    }
    if (!file.Good()) return false;
    // Works out anew whether the shape is solid, so the flag read from the file decides nothing.
    setMesh(shape, std::move(mesh));
    return true;
}

bool readBodies(const std::string& path, const geoMatrix4x3_t& toOwn, db_shape_s& shape) {
    std::string fault;
    const auto file = Intakor::ReferenceFile::Open(path, {.cache = false}, {}, &fault);
    if (!file) {
        logText(2, "Warning: " + path + ": " + fault + "\n");
        return false;
    }
    geometry::PolymeshData_s mesh;
    for (int id = file->GetFirst(); id < file->GetFirst() + file->GetCount(); ++id) {
        const int body = file->GetObject(id).mesh;
        if (body < 0) continue;
        const Intakor::Mesh_s& its = file->GetMesh(body);
        const geoMatrix4x3_t& place = file->GetPlacement(id);
        // Triangles count points within their own body. After a first body of 8 points, triangle
        // 0, 1, 2 of the next becomes 8, 9, 10.
        const int first = int(mesh.vertices.size());
        // Both lists hold three numbers for each entry. The limit is tested before the body is
        // added.
        if (first + its.points.size() / 3 > most || mesh.faces.size() + its.triangles.size() / 3 > most) return false;
        for (size_t i = 0; i + 2 < its.points.size(); i += 3)  // from metres
            mesh.vertices.push_back(
                geometry::TransformPoint(place, its.origin + Vector_c{its.points[i], its.points[i + 1], its.points[i + 2]}) * 1000);
        for (size_t i = 0; i + 2 < its.triangles.size(); i += 3)
            mesh.faces.push_back({{first + int(its.triangles[i]), first + int(its.triangles[i + 1]), first + int(its.triangles[i + 2])}});
    }
    if (mesh.faces.empty()) return false;
    // Follows the change to millimetres, so the offsets of this matrix are in millimetres too.
    for (Vector_c& p : mesh.vertices) p = geometry::TransformPoint(toOwn, p);
    shape.name = std::filesystem::path(path).stem().string();
    setMesh(shape, std::move(mesh));
    return true;
}

}  // namespace

std::string dia_shape_to_profile(const std::string& name) {
    std::optional<db_shape_s> shape = findShape(name);
    // A built-in shape that isn't stored yet is stored now and looked up again, since the id is
    // given on storing. An empty text means that there is no such shape or that storing failed.
    if (const BuiltIn_s* const wanted = shape ? nullptr : builtInNamed(name))
        if (diaStoreShape(blockOf(*wanted))) shape = findShape(name);
    return shape ? std::to_string(shape->id) : "";
}

std::string dia_shape_from_profile(const std::string& profile) {
    const Definitions_c definitions;
    db_shape_s shape;
    // A profile that is no number is looked up as 0. If no shape is read, the name of a built-in
    // shape is returned as it is, anything else as an empty text.
    if (models().ReadObjectRecord(tools::ReadInteger(profile).value_or(0), DB_SHAPE, shape)) return shape.name;
    return builtInNamed(profile) ? profile : "";
}

bool diaIsShape(const std::string& name) { return builtInNamed(name) || findShape(name); }

// Built-in shapes are included once they have been stored.
std::vector<db_shape_s> diaGetShapes() {
    const Definitions_c definitions;
    std::vector<db_shape_s> shapes;
    for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape) shapes.push_back(*shape);
    return shapes;
}

bool diaStoreShape(db_shape_s shape) {
    const std::optional<db_shape_s> old = findShape(shape.name);
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    const Definitions_c definitions;
    // Keeping the old id lets parts with that profile show the new shape. 0 goes with an
    // insertion.
    shape.id = old ? old->id : 0;
    return old ? records->Update(shape) : records->Insert(shape);
}

bool diaDeleteShape(const std::string& name) {
    const std::optional<db_shape_s> shape = findShape(name);
    if (!shape) return false;
    // Runs before the switch to the definitions, because the parts are in the caller's database.
    for (auto part = productmodel::Structural().Each<db_part_s>(); part; ++part)
        if (isItemOf(*part, shape->id)) return false;
    const Definitions_c definitions;
    return models().DeleteObject(shape->id);
}

diaShapeImport_e diaImportShape(const std::string& path, bool overwrite, std::string& name, const diaShapeChange_s& change) {
    db_shape_s shape;
    if (!(path.ends_with(extension) ? readShape(path, shape) : readBodies(path, change.system.toLocal, shape))) return SHAPE_FAILED;
    // An empty text in the change keeps what the file gave.
    for (const auto& [text, given] : {std::pair(&shape.name, &change.name), {&shape.text1, &change.text1}, {&shape.text2, &change.text2}})
        if (!given->empty()) *text = *given;
    // Cut before the search, so that the name looked for is the one that will be stored.
    shape.name = tools::CutUtf8(shape.name, 127);  // as the catalog shows it
    // Set even when the answer is SHAPE_EXISTS, so the caller can name the shape when asking
    // whether to overwrite it.
    name = shape.name;
    if (!overwrite && findShape(name)) return SHAPE_EXISTS;
    return diaStoreShape(std::move(shape)) ? SHAPE_IMPORTED : SHAPE_FAILED;
}

// The order of the values must stay that of readShape, with each count ahead of its list. An
// import chooses that reader by the ending ".vgc", so a file that is to be read back needs it.
bool diaExportShape(const std::string& name, const std::string& path) {
    const std::optional<db_shape_s> shape = findShape(name);
    Archive_c file;
    if (!shape || !file.Open(path, Archive_c::Store)) return false;
    file.WriteSectionBegin(section);
    file.WriteVersionNumber(fileVersion);
    file << shape->name << shape->text1 << shape->text2 << shape->longText << shape->solid << int(shape->vertices.size())
         << int(shape->faces.size()) << "\n";
    for (const Vector_c& p : shape->vertices) file << p.x << p.y << p.z << "\n";
    for (const auto& face : shape->faces) {
        file << int(face.size());
        for (const auto& loop : face) {
            file << int(loop.size());
            for (const int corner : loop) file << corner;
        }
        file << "\n";
    }
    file.WriteSectionEnd();
    return file.Close();
}
