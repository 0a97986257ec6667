/*
 * Lets .NET code list, read, change, export and import the materials of the catalog. Fixed-size
 * records are turned into material items and back, with type codes translated on the way.
 * `findMaterial` decides which material a record means when one is inserted, deleted or asked for,
 * and `WriteMaterialItem` builds the item for inserting and modifying. Each change, an import too,
 * ends with `saveWithModel`, which writes the catalog to the model's folder.
 */
#include <memory>
#include <string>

#include "base/catalog_library.h"
#include "base/process/appl_path.h"
#include "catalogs/materials/material_files.h"
#include "fundora/directory.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "openapi/catalogs/catalog_lists.h"

namespace {

constexpr int longestName = 31;
constexpr const char* aliasNames[] = {"ALIAS_NAME1", "ALIAS_NAME2", "ALIAS_NAME3"};

// Being local to this file, the type also gives `dotcatEnumerate` a store of waiting lists that no
// other family of entries shares.
struct Entry_s {
    std::string name;
    int type;
};

// The catalog's 5 and 6 are the record's 3 and 4, while 1 and 2 are the same in both; other types
// become 0. `toCatalogType` is the reverse and has to be changed together with this.
int toRecordType(int type) { return type == 1 || type == 2 ? type : type == 5 ? 3 : type == 6 ? 4 : 0; }
int toCatalogType(int type) { return type == 1 || type == 2 ? type : type == 3 ? 5 : type == 4 ? 6 : 0; }

std::vector<Entry_s> listMaterials(const dotcatMaterialList_t&) {
    std::vector<Entry_s> entries;
    if (!materials()) return entries;
    // Materials whose type has no code in the record are left out, so a listed type is never 0.
    for (const auto& item : materials()->GetMaterialItems())
        if (const int type = toRecordType(item->GetType())) entries.push_back({item->GetName(), type});
    return entries;
}

void putMaterial(const Entry_s& entry, int i, dotcatMaterialList_t& record) {
    dotWrite(record.names[i], entry.name);
    record.types[i] = entry.type;
}

int selectMaterial(dotcatMaterialItem_t& record) {
    const auto item = materials() ? materials()->GetMaterialItem(dotRead(record.name)) : nullptr;
    if (!item) return 0;
    dotWrite(record.name, item->GetName());
    const std::string aliases[] = {item->GetAlias1(), item->GetAlias2(), item->GetAlias3()};
    for (size_t i = 0; i < std::size(aliases); ++i) dotWrite(record.aliases[i], aliases[i]);
    record.type = toRecordType(item->GetType());
    record.profileDensity = item->GetProfileDensity();
    record.plateDensity = item->GetPlateDensity();
    record.elasticity = item->GetModulusOfElasticity();
    record.poisson = item->GetPoissonsRatio();
    record.thermalDilatation = item->GetThermalDilatation();
    record.designCode = item->GetActiveDesignCode();
    // A material of another type fills the record too, but the result is 0, in line with the list
    // that leaves it out.
    return record.type != 0;
}

std::unique_ptr<mdbMaterialItem_i> WriteMaterialItem(const dotcatMaterialItem_t& record) {  // null: a value that no material can have
    const double values[] = {record.profileDensity, record.plateDensity, record.elasticity, record.poisson, record.thermalDilatation};
    const std::string name = dotRead(record.name);
    // Checked before an item is fetched or made, so a refused record changes nothing.
    if (!materials() || !materials()->IsMaterialNameOk(name) || !dotAreNumbers(values)) return nullptr;
    // The item belongs to this function and then to its caller, who hands it to InsertMaterialItem
    // or UpdateMaterialItem.
    auto item = materials()->GetMaterialItem(name);  // what the record doesn't tell stays
    const bool isNew = !item;
    if (isNew) item = materials()->CreateMaterialItem();
    item->SetName(name);
    // With a record type of 0 an existing material keeps its type, and a new one gets 0.
    if (const int type = toCatalogType(record.type); type || isNew) item->SetType(type);  // those of bars and meshes have no code here
    for (size_t i = 0; i < std::size(aliasNames); ++i) {
        std::string now;
        item->GetStringProperty(aliasNames[i], now);
        // Only an alias that differs is set, so an unchanged one can't make the call fail. An
        // empty alias in the record counts as a difference if the item has one.
        if (const std::string alias = dotRead(record.aliases[i]); alias != now && !item->SetStringProperty(aliasNames[i], alias))
            return nullptr;
    }
    // In the order of `values`, since both are read with the same index.
    constexpr const char* names[] = {"PROFILE_DENSITY", "PLATE_DENSITY", "MODULUS_OF_ELASTICITY", "POISSONS_RATIO", "THERMAL_DILATATION"};
    for (size_t i = 0; i < std::size(names); ++i)
        if (!item->SetDoubleProperty(names[i], values[i])) return nullptr;
    item->SetIntProperty("ACTIVE_DESIGN_CODE", record.designCode);
    return item;
}

std::string findMaterial(const dotcatMaterialItem_t& record) {  // by its name, then by its aliases
    if (!materials()) return {};
    // The first text that exists wins and empty ones are skipped: if the name is unknown but the
    // first alias exists, that alias is returned, and `deleteMaterial` deletes the material under
    // it.
    for (const std::string& name :
         {dotRead(record.name), dotRead(record.aliases[0]), dotRead(record.aliases[1]), dotRead(record.aliases[2])})
        if (!name.empty() && materials()->MaterialExists(name)) return name;
    return {};
}

// SaveDatabase returns 0 for success. The catalog must be there; callers get here only after a
// step that fails without one.
bool saveWithModel() { return materials()->SaveDatabase(applJoinPath(db_get_jobname().folder, "matdb.bin")) == 0; }

int insertMaterial(dotcatMaterialItem_t& record) {
    // An empty answer can also mean that there is no catalog; `WriteMaterialItem` then returns
    // null and the insertion ends with 0.
    if (!findMaterial(record).empty()) return 0;
    const auto item = WriteMaterialItem(record);
    return item && materials()->InsertMaterialItem(*item) && saveWithModel();
}

int modifyMaterial(dotcatMaterialItem_t& record) {
    // An unknown name isn't refused here: a new item is built for it, and UpdateMaterialItem
    // decides what becomes of it.
    const auto item = WriteMaterialItem(record);
    return item && materials()->UpdateMaterialItem(*item) && saveWithModel();
}

int deleteMaterial(dotcatMaterialItem_t& record) {
    const std::string name = findMaterial(record);
    return !name.empty() && materials()->DeleteMaterialItem(name) && saveWithModel();
}

int writeMaterial(const char& name, const char& file) {
    return materials() && materials()->MaterialExists(&name) && diaMaterialExport_c(materials()).ExportItem(&file, &name);
}

int readMaterials(const char& folder) {
    // Saved once, after the whole folder, and only if ImportFolder reports success.
    return materials() && std::make_shared<diaMaterialImport_c>(materials())->ImportFolder(&folder) && saveWithModel();
}

}  // namespace

int dotcatExportEnumerateMaterials(dotcatMaterialList_t* list) {
    return dotServe([](dotcatMaterialList_t& record) { return dotcatEnumerate<Entry_s>(record, listMaterials, putMaterial); }, list);
}
int dotcatExportSelectMaterialItem(dotcatMaterialItem_t* item) { return dotServe(selectMaterial, item); }
int dotcatExportInsertMaterialItem(dotcatMaterialItem_t* item) { return dotServeModel(insertMaterial, item); }
int dotcatExportModifyMaterialItem(dotcatMaterialItem_t* item) { return dotServeModel(modifyMaterial, item); }
int dotcatExportDeleteMaterialItem(dotcatMaterialItem_t* item) { return dotServeModel(deleteMaterial, item); }
int dotcatExportMaterialExists(dotcatMaterialItem_t* item) {
    return dotServe([](dotcatMaterialItem_t& record) { return !findMaterial(record).empty(); }, item);
}
int dotcatExportMaterialNameMaxLength() { return longestName; }
int dotcatExportMaterialItemToFile(const char* name, const char* file) { return dotServe(writeMaterial, name, file); }
int dotcatExportImportMaterialsFromFolder(const char* folder) { return dotServe(readMaterials, folder); }
