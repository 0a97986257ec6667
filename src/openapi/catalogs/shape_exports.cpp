/*
 * Serves shapes, reinforcing bars and meshes to .NET code. Shapes are listed, looked up, imported,
 * exported and deleted, and `itemOf` makes the record of a shape for both the list and the lookup.
 * Bars and meshes share `readFolder`, which loads the matching files of a folder into the catalog
 * and then writes the catalog to the model's folder. Their exports pick entries by grade and by
 * size or name, and return 0 if a search of the catalog finds none.
 */
#include "openapi/catalogs/shape_exports.h"

#include <filesystem>

#include "base/process/appl_path.h"
#include "dialogs/parts/item_shapes.h"
#include "fundora/directory.h"
#include "fundora/find_files.h"
#include "fundora/text.h"
#include "indexa/files.h"
#include "indexa/reinforcement.h"
#include "openapi/catalogs/catalog_lists.h"
#include "openapi/model/object_records.h"
#include "os/path.h"

namespace {

// --- Shapes ------------------------------------------------------------------------------------------------

dotShapeItem_s itemOf(const db_shape_s& shape) {
    // Zeroed first, so that fields not set below don't hold chance values.
    dotShapeItem_s item{};
    dotWrite(item.name, shape.name);
    dotWrite(item.text1, shape.text1);
    dotWrite(item.text2, shape.text2);
    dotWrite(item.longText, shape.longText);
    // The box holds the three coordinates of one corner, then those of the opposite one.
    item.min = {shape.box[0], shape.box[1], shape.box[2]};
    item.max = {shape.box[3], shape.box[4], shape.box[5]};
    item.word = shape.word;
    return item;
}

std::vector<dotShapeItem_s> listShapes(const dotShapeEnumeration_s&) {
    std::vector<dotShapeItem_s> shapes;
    for (const db_shape_s& shape : diaGetShapes()) shapes.push_back(itemOf(shape));
    return shapes;
}

void putShape(const dotShapeItem_s& item, int i, dotShapeEnumeration_s& record) {
    dotWrite(record.names[i], dotRead(item.name));
    dotWrite(record.texts1[i], dotRead(item.text1));
    dotWrite(record.texts2[i], dotRead(item.text2));
    dotWrite(record.longTexts[i], dotRead(item.longText));
    record.boxes[i][0] = item.min;
    record.boxes[i][1] = item.max;
    record.words[i] = item.word;
}

int enumerate(dotShapeEnumeration_s& record) {
    const int areThere = dotcatEnumerate<dotShapeItem_s>(record, listShapes, putShape);
    // Moves start to the next piece, so the caller can pass the same record again: start 0 with 40
    // shapes handed out becomes 40. It has to follow the enumeration, which reads the old start
    // and, as here, takes a negative one as 0.
    record.start = std::max(record.start, 0) + record.count;
    return areThere;
}

int selectShape(dotShapeItem_s& record) {
    const std::vector<db_shape_s> shapes = diaGetShapes();
    // The name must match exactly; if there is none, the record stays as it was.
    const auto shape = std::ranges::find(shapes, dotRead(record.name), &db_shape_s::name);
    if (shape == shapes.end()) return 0;
    record = itemOf(*shape);
    return 1;
}

int importShape(const dotShapeImport_s& record, dotShapeItem_s& item) {
    // Nine numbers are checked as one run from origin.x on, so this depends on the order of the
    // fields in the record.
    if (record.kind < 0 || record.kind > 2 || !dotAreNumbers({&record.origin.x, 9})) return SHAPE_FAILED;
    diaShapeChange_s change;
    // For kind 2 the texts and the coordinate system of the record are ignored, and the change
    // stays empty.
    if (record.kind != 2) {
        change = {dotRead(record.texts[0]), dotRead(record.texts[1]), dotRead(record.texts[2]), {}};
        dotReadSystem(record.origin, record.x, record.y, change.system);
    }
    std::string name;
    const std::string path = applJoinPath(os::NativePath(dotRead(record.folder)), dotRead(record.file));
    const diaShapeImport_e result = diaImportShape(path, record.overwrites >= 1, name, change);
    // Other results go to the caller as they are, with `item` untouched.
    if (result != SHAPE_IMPORTED) return result;
    // Has to come before `selectShape`, which looks the shape up by this name; the import may have
    // settled on it only now.
    dotWrite(item.name, name);
    qzAssert(selectShape(item), "Selected");
    return result;
}

// --- Bars and meshes ---------------------------------------------------------------------------------------

template <class Load, class Write>
int readFolder(const char* folder, const char* pattern, const char* ownFile, Load load, Write write) {
    int read = 0, damaged = 0;
    for (const std::string& file : tools::FindFilesInDirectory(folder, std::regex(pattern))) {
        const std::filesystem::path path = std::filesystem::path(folder) / file;
        // Each file has its own try, so a damaged one is logged and counted while the others are
        // still loaded.
        try {
            load(path);
            ++read;
        } catch (const std::exception& problem) {
            logPrintf(1, "Unable to read reinforcement from %s: %s\n", path.c_str(), problem.what());
            ++damaged;
        }
    }
    // Written once after all files, and not at all if none could be read, which leaves the model's
    // file as it was.
    if (read) write(std::filesystem::path(db_get_jobname().folder) / ownFile);
    // Of three files with one damaged, two are loaded and written, yet the result is 0. A folder
    // without matching files gives 0 too.
    return read > 0 && !damaged;
}

int readRebars(const char& folder) {
    using namespace model::catalogs;
    return readFolder(&folder, R"(.*\.rexp)", "rebar_database.inp", LoadRebarDatabaseFromFile, WriteRebarDatabaseToFile);
}

int readMeshes(const char& folder) {
    using namespace model::catalogs;
    return readFolder(&folder, R"(.*\.mexp)", "mesh_database.inp", LoadMeshDatabaseFromFile, WriteMeshDatabaseToFile);
}

int writeRebars(const dotCatalogItemToFile_s& record) {
    const std::string grade = dotRead(record.grade), size = dotRead(record.item), usageText = dotRead(record.usage);
    // Case doesn't matter; any other text, an empty one too, gives 0.
    const int usage = tools::EqualIgnoringCase(usageText, "main") ? 1 : tools::EqualIgnoringCase(usageText, "tie/stirrup") ? 2 : 0;
    if (grade.empty() || !catalogs::GetRebarCatalog()) return 0;
    // With a size, one entry is written for this grade and usage. Without one, all sizes of the
    // grade are written and the usage has no effect.
    if (!size.empty()) {
        model::catalogs::WriteRebarDataItemToFile(size, grade, usage, dotRead(record.file));
        return 1;
    }
    // A copy of the list, so the erasing below leaves the catalog alone.
    std::vector<catalogs::Rebar_s> bars = catalogs::GetRebarCatalog()->All();
    std::erase_if(bars, [&](const catalogs::Rebar_s& bar) { return bar.grade != grade; });
    if (bars.empty()) return 0;
    model::catalogs::WriteRebarDataItemsToFile(bars, dotRead(record.file));
    return 1;
}

int writeMeshes(const dotCatalogItemToFile_s& record) {
    const std::string grade = dotRead(record.grade), name = dotRead(record.item);
    if ((grade.empty() && name.empty()) || !catalogs::GetMeshCatalog()) return 0;
    std::vector<catalogs::Mesh_s> meshes = catalogs::GetMeshCatalog()->All();
    std::erase_if(meshes, [&](const catalogs::Mesh_s& mesh) {
        // An empty text doesn't restrict: a grade alone keeps all its meshes, a name alone keeps
        // that name in every grade, and both together must match.
        return (!grade.empty() && mesh.grade != grade) || (!name.empty() && mesh.name != name);
    });
    if (meshes.empty()) return 0;
    model::catalogs::WriteMeshDataItemsToFile(meshes, dotRead(record.file));
    return 1;
}

}  // namespace

int dotcatEnumerateShapes(dotShapeEnumeration_s* shapes) { return dotServeModel(enumerate, shapes); }
int dotcatSelectShape(dotShapeItem_s* shape) { return dotServeModel(selectShape, shape); }
int dotcatImportShape(dotShapeImport_s* order, dotShapeItem_s* item) { return dotServeModel(importShape, order, item); }

int dotcatExportShapeItemToFile(const char* name, const char* file) {
    // The served functions get references to the first characters of the texts; taking their
    // addresses gives the C strings back.
    return dotServeModel([](const char& shape, const char& path) { return diaExportShape(&shape, &path); }, name, file);
}

int dotcatDeleteShape(const char* name) {
    return dotServeModel([](const char& shape) { return diaDeleteShape(&shape); }, name);
}

int dotcatExportImportRebarsFromFolder(const char* folder) { return dotServeModel(readRebars, folder); }
int dotcatExportImportMeshesFromFolder(const char* folder) { return dotServeModel(readMeshes, folder); }
int dotcatExportRebarToFile(dotCatalogItemToFile_s* item) { return dotServe(writeRebars, item); }
int dotcatExportMeshToFile(dotCatalogItemToFile_s* item) { return dotServe(writeMeshes, item); }
