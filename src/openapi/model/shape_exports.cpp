/*
 * Lists, finds and deletes shapes, and carries bars and meshes between catalogs and files. The
 * shape functions make another database current while they walk its records, and give the former
 * one back before anything else is read. An import loads the matching files of a folder and then
 * writes one catalog file into the model's folder. An export picks items from the loaded catalog
 * by grade and name and writes them to the file that the caller names.
 */
#include "openapi/model/shape_exports.h"

#include <filesystem>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/sketch.h"
#include "fundora/directory.h"
#include "fundora/find_files.h"
#include "fundora/text.h"
#include "indexa/files.h"
#include "indexa/reinforcement.h"
#include "openapi/model/catalog_lists.h"

namespace {

// --- Shapes ------------------------------------------------------------------------------------------------

class ShapeDatabase_c {  // is the current one while it lives
public:
    // Runs on early returns and exceptions too, so that later calls don't go on in the wrong
    // database.
    ~ShapeDatabase_c() { models().SetCurrentDatabase(before); }

private:
    // SetCurrentDatabase answers with the database that was current until then.
    const int before = models().SetCurrentDatabase(2);
};

dotShapeItem_s itemOf(const db_shape_s& shape) {
    dotShapeItem_s item{};
    dotWrite(item.name, shape.name), dotWrite(item.text1, shape.text1), dotWrite(item.text2, shape.text2);
    dotWrite(item.longText, shape.longText);
    // The box holds the three minima first, then the three maxima.
    item.min = {shape.box[0], shape.box[1], shape.box[2]}, item.max = {shape.box[3], shape.box[4], shape.box[5]};
    item.word = shape.word;
    return item;
}

// Gives copies, so the list can be used after the former database is back.
std::vector<dotShapeItem_s> listShapes(const dotShapeEnumeration_s&) {
    std::vector<dotShapeItem_s> shapes;
    const ShapeDatabase_c database;
    for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape) shapes.push_back(itemOf(*shape));
    return shapes;
}

// Each text is read and written anew, so that it is cut between two characters if the column of
// the record is shorter than the field of the item.
void putShape(const dotShapeItem_s& item, int i, dotShapeEnumeration_s& record) {
    dotWrite(record.names[i], dotRead(item.name)), dotWrite(record.texts1[i], dotRead(item.text1));
    dotWrite(record.texts2[i], dotRead(item.text2)), dotWrite(record.longTexts[i], dotRead(item.longText));
    record.boxes[i][0] = item.min, record.boxes[i][1] = item.max, record.words[i] = item.word;
}

int enumerate(dotShapeEnumeration_s& record) {
    const int areThere = dotcatEnumerate<dotShapeItem_s>(record, listShapes, putShape);
    // Moves the start behind the entries just given, so the caller can send the same record again
    // for the next ones: start 0 with 40 given becomes 40. A negative start counts as 0.
    return record.start = std::max(record.start, 0) + record.count, areThere;
}

int selectShape(dotShapeItem_s& record) {
    const ShapeDatabase_c database;
    // The name is the key and the record is the answer too; it is overwritten only at the first
    // match, and after a miss it is unchanged.
    for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape)
        if (shape->name == dotRead(record.name)) return record = itemOf(*shape), 1;
    return 0;
}

// The reference is to the first character of a text that ends with zero, since dotServe turns the
// caller's pointer into a reference. A shape that a part still uses is not deleted.
int deleteShape(const char& name) {
    int id = 0;
    // A function of its own so that the shape database is left again before the parts are walked,
    // which are in the caller's database.
    const auto find = [&] {
        const ShapeDatabase_c database;
        for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape)
            if (shape->name == &name) id = shape->id;
    };
    find();
    if (!id) return 0;
    // Such parts name their shape by its id written as text: shape 42 is in use when the profile
    // is "42".
    for (auto part = productmodel::Structural().Each<db_part_s>(); part; ++part)
        if (part->kind % 10 == 5 && part->profile == std::to_string(id)) return 0;
    // The deletion needs the shape database to be current once more.
    const ShapeDatabase_c database;
    return models().DeleteObject(id);
}

// --- Bars and meshes ---------------------------------------------------------------------------------------

template <class Load, class Write>
int readFolder(const char* folder, const char* pattern, const char* ownFile, Load load, Write write) {
    // Counts the files that were handed to load. With none the answer is 0 and the catalog file in
    // the model's folder isn't touched.
    int read = 0;
    // The pattern is a regular expression, not a wildcard, hence the escaped dot in the callers'
    // patterns.
    for (const std::string& file : tools::FindFilesInDirectory(folder, std::regex(pattern)))
        load(std::filesystem::path(folder) / file), ++read;
    if (read) write(std::filesystem::path(db_get_jobname().folder) / ownFile);
    return read > 0;
}

int readRebars(const char& folder) {
    using namespace model::catalogs;
    return readFolder(&folder, R"(.*\.rexp)", "rebar_database.inp", LoadRebarDatabaseFromFile, WriteRebarDatabaseToFile);
}
int readMeshes(const char& folder) {
    using namespace model::catalogs;
    return readFolder(&folder, R"(.*\.mexp)", "mesh_database.inp", LoadMeshDatabaseFromFile, WriteMeshDatabaseToFile);
}

// With a size, writes that one bar, and the usage counts: 1 for "main", 2 for "tie/stirrup" in any
// case of letters, 0 for other texts. Without a size, writes all bars of the grade and ignores the
// usage.
int writeRebars(const dotCatalogItemToFile_s& record) {
    const std::string grade = dotRead(record.grade), size = dotRead(record.item), usageText = dotRead(record.usage);
    const int usage = tools::EqualIgnoringCase(usageText, "main") ? 1 : tools::EqualIgnoringCase(usageText, "tie/stirrup") ? 2 : 0;
    if (grade.empty() || !catalogs::GetRebarCatalog()) return 0;
    if (!size.empty()) return model::catalogs::WriteRebarDataItemToFile(size, grade, usage, dotRead(record.file)), 1;
    std::vector<catalogs::Rebar_s> bars = catalogs::GetRebarCatalog()->All();
    // Works on a list of its own; the catalog keeps its bars.
    std::erase_if(bars, [&](const catalogs::Rebar_s& bar) { return bar.grade != grade; });
    return !bars.empty() && (model::catalogs::WriteRebarDataItemsToFile(bars, dotRead(record.file)), true);
}

// An empty grade or name doesn't narrow the choice, but one of them must be given. With both, a
// mesh has to match both.
int writeMeshes(const dotCatalogItemToFile_s& record) {
    const std::string grade = dotRead(record.grade), name = dotRead(record.item);
    if ((grade.empty() && name.empty()) || !catalogs::GetMeshCatalog()) return 0;
    std::vector<catalogs::Mesh_s> meshes = catalogs::GetMeshCatalog()->All();
    std::erase_if(meshes, [&](const catalogs::Mesh_s& mesh) {
        return (!grade.empty() && mesh.grade != grade) || (!name.empty() && mesh.name != name);
    });
    return !meshes.empty() && (model::catalogs::WriteMeshDataItemsToFile(meshes, dotRead(record.file)), true);
}

}  // namespace

int dotcatEnumerateShapes(dotShapeEnumeration_s* shapes) { return dotServeModel(enumerate, shapes); }
int dotcatSelectShape(dotShapeItem_s* shape) { return dotServeModel(selectShape, shape); }
int dotcatDeleteShape(const char* name) { return dotServeModel(deleteShape, name); }
int dotcatExportImportRebarsFromFolder(const char* folder) { return dotServeModel(readRebars, folder); }
int dotcatExportImportMeshesFromFolder(const char* folder) { return dotServeModel(readMeshes, folder); }
// Served without asking for an open model: the function itself checks that there is a catalog. The
// imports above need one, for they write into its folder.
int dotcatExportRebarToFile(dotCatalogItemToFile_s* item) { return dotServe(writeRebars, item); }
int dotcatExportMeshToFile(dotCatalogItemToFile_s* item) { return dotServe(writeMeshes, item); }
