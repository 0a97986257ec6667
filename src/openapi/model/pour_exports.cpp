/*
 * Creates, modifies and reads pour breaks, and reads the phase of a pour object, for .NET callers.
 * A surface arrives as client lists, becomes a mesh, is validated, and is then copied into the
 * database record as loops of indices per face; reading goes the opposite way. After a break is
 * inserted or modified, the pours are updated from its id, so the database write has to come
 * first. The exported functions pass their record to the workers here through dotServeModel.
 */
#include "openapi/model/pour_exports.h"

#include "corpa/objects/co_objects.h"
#include "geometry/geo_polymesh_validator.h"

namespace {

constexpr size_t mostVertices = 90;  // that are told

// The record of the break is written after all checks have passed, so a surface that is refused
// leaves it as it was.
bool setSurface(const dotPourBreak_t& record, db_pour_break_s& pourBreak) {
    const std::unique_ptr<geometry::Polymesh_c> mesh = dotPolymeshFromLists(record.surface);
    if (!mesh || !dotAreNumbers({&mesh->GetVertices()[0].x, 3 * mesh->GetVertexCount()})) return false;
    if (!geometry::PolymeshValidator_c(*mesh).Validate(geometry::PolymeshCheckAll)) return false;
    pourBreak.vertices = mesh->GetVertices();
    // When modifying, the selected break still holds its old faces, and the new ones are appended
    // below.
    pourBreak.faces.clear();
    for (const geometry::PolymeshFace_t& face : mesh->GetFaceRecords()) {
        auto& loops = pourBreak.faces.emplace_back();
        loops.emplace_back(face.outerLoop.begin(), face.outerLoop.end());
        for (const geometry::PolymeshLoop_t& hole : face.innerLoops) loops.emplace_back(hole.begin(), hole.end());
    }
    return true;
}

std::unique_ptr<geometry::Polymesh_c> surfaceOf(const db_pour_break_s& pourBreak) {
    std::vector<geometry::PolymeshFace_t> faces;
    for (const auto& loops : pourBreak.faces) {
        // The first loop is the outer one and the others are holes, so a face without loops has
        // nothing to start from.
        if (loops.empty()) continue;
        geometry::PolymeshFace_t& face = faces.emplace_back();
        face.outerLoop.assign(loops[0].begin(), loops[0].end());
        for (size_t i = 1; i < loops.size(); ++i) face.innerLoops.emplace_back(loops[i].begin(), loops[i].end());
    }
    return std::make_unique<geometry::Polymesh_c>(pourBreak.vertices, faces);
}

int createBreak(dotPourBreak_t& record) {
    coPourBreak_c pourBreak;
    const dotSetObjectLabel label(record.head);
    const model::ChangeBracket bracket;
    if (!setSurface(record, pourBreak.Record()) || !pourBreak.Insert()) return 0;
    models().UpdatePours(pourBreak.GetId());
    dotReadHead(pourBreak, record.head.object);
    return 1;
}

int modifyBreak(dotPourBreak_t& record) {
    const int id = record.head.object.id;
    coPourBreak_c pourBreak;
    // A modification has to bring a surface with at least one face; the lock is checked before the
    // break is selected.
    if (record.surface.faceCount < 1 || dotIsObjectLocked(id) || !pourBreak.Select(id)) return 0;
    const model::ChangeBracket bracket;
    if (!setSurface(record, pourBreak.Record()) || !pourBreak.Modify()) return 0;
    models().UpdatePours(id);
    return 1;
}

int selectBreak(dotPourBreak_t& record) {
    coPourBreak_c pourBreak;
    if (!pourBreak.Select(record.head.object.id)) return 0;
    const size_t count = pourBreak.Record().vertices.size();
    // Checked before anything is written: with 91 vertices the caller gets 0 and the lists stay
    // untouched.
    if (count < 1 || count > mostVertices) return 0;
    const auto surface = surfaceOf(pourBreak.Record());
    dotPolymeshesToLists({surface.get()}, record.surface);
    dotReadHead(pourBreak, record.head.object);
    return 1;
}

int selectPour(dotPourObject_t& record) {
    coPourObject_c pour;
    if (!pour.Select(record.head.object.id)) return 0;
    // The phase is already filled in when refreshing the GUID decides the answer.
    record.phase = pour.Record().pourPhase;
    return dotRefreshGuid(record.head.object);
}

}  // namespace

int dotExportCreatePourBreak(dotPourBreak_t* pourBreak) { return dotServeModel(createBreak, pourBreak); }
int dotExportModifyPourBreak(dotPourBreak_t* pourBreak) { return dotServeModel(modifyBreak, pourBreak); }
int dotExportSelectPourBreak(dotPourBreak_t* pourBreak) { return dotServeModel(selectBreak, pourBreak); }
int dotExportSelectPourObject(dotPourObject_t* pour) { return dotServeModel(selectPour, pour); }
