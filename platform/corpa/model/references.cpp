/*
 * Finds the records of reference models and of the objects inside them, and carries out what the
 * programming interface asks of them. Models and their objects share one record type and are told
 * apart by kind and by the model they name. Attributes are read and written directly in the
 * database, while reading a file is left to LoadReference and drawing to the callbacks. File names
 * are compared in the form that NormaliseFile gives them.
 */
#include "corpa/model/references.h"

#include <algorithm>
#include <filesystem>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/model/rows.h"
#include "corpa/records/reference.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "os/path.h"

namespace model {

namespace {

// These numbers are stored in the records, and reference_content.cpp compares with the same 2 and
// 3.
enum ReferenceKind_e { WHOLE_MODEL = 2, CONTENT_OBJECT = 3 };

const db_reference_s* referenceOf(int id) { return db().Get<db_reference_s>(id); }

}  // namespace

Ids_t ModelReferences_i::GetReferenceModels() {
    Ids_t models;
    for (const int id : db().Ids(DB_FOREIGN_OBJECT))
        if (const auto* reference = referenceOf(id); reference && reference->kind == WHOLE_MODEL) models.push_back(id);
    return models;
}
Ids_t ModelReferences_i::GetReferenceModelsOf(const std::string& file) {
    // Both sides are normalised, so a full path and a path relative to the model's folder find the
    // same models.
    const std::string wanted = ReferenceService_c().NormaliseFile(file);
    Ids_t models = GetReferenceModels();
    std::erase_if(models, [&](int id) { return ReferenceService_c().NormaliseFile(referenceOf(id)->file) != wanted; });
    return models;
}
Ids_t ModelReferences_i::GetReferenceObjects(int model) {
    // Referrers may also give records that name the model in another field; only those that have
    // it as their model stay.
    Ids_t objects = db().Referrers(model, DB_FOREIGN_OBJECT);
    std::erase_if(objects, [&](int id) {
        const auto* reference = referenceOf(id);
        return !reference || reference->model != model;
    });
    return objects;
}

// ---- The service of the programming interface

std::string ReferenceService_c::NormaliseFile(const std::string& text) {
    // With the folder "/m/house", "/m/house/ref/a.ifc" becomes "ref/a.ifc". The slash in the
    // comparison keeps "/m/house2/a.ifc" whole.
    const std::string path = os::NativePath(text), folder = sysSystemDirectories_c::GetModelDirectory();
    return !folder.empty() && path.starts_with(folder + "/") ? path.substr(folder.size() + 1) : path;
}
bool ReferenceService_c::WriteAttributes(int id, const std::vector<std::pair<std::string, std::string>>& texts,
                                         const std::vector<std::pair<std::string, int>>& integers,
                                         const std::vector<std::pair<std::string, double>>& doubles) {
    // Checked before the first write, so a locked or unknown object gets none of the attributes.
    if (!db().Find(id) || productmodel::RefuseLocked(id)) return false;
    for (const auto& [name, value] : texts) db().SetAttribute(id, name, store::Value_t(value));
    for (const auto& [name, value] : integers) db().SetAttribute(id, name, store::Value_t(value));
    for (const auto& [name, value] : doubles) db().SetAttribute(id, name, store::Value_t(value));
    return true;
}
std::vector<ReferenceAttributes_s> ReferenceService_c::GetAttributes(std::span<const int> ids) {
    std::vector<ReferenceAttributes_s> all;
    for (const int id : ids) {
        const store::Object_s* row = db().Find(id);
        // Unknown ids are left out, so the result can be shorter than `ids` and must be matched by
        // its id. An object without attributes still gets an entry.
        if (!row) continue;
        ReferenceAttributes_s& entry = all.emplace_back();
        entry.id = id;
        if (!row->attributes) continue;
        for (const auto& [name, value] : *row->attributes) {
            if (const auto* text = std::get_if<std::string>(&value)) entry.texts.emplace_back(name.Text(), *text);
            if (const auto* whole = std::get_if<int32_t>(&value)) entry.integers.emplace_back(name.Text(), *whole);
            if (const auto* real = std::get_if<double>(&value)) entry.doubles.emplace_back(name.Text(), *real);
        }
    }
    return all;
}
// The state is an ordinary whole-number attribute, so GetAttributes returns it among the integers.
bool ReferenceService_c::SetState(int id, const std::string& name, int state) {
    return db().Find(id) && !name.empty() && db().SetAttribute(id, name, store::Value_t(state));
}

std::unique_ptr<ReferenceService_c> ModelReferences_i::CreateReferenceService() { return std::make_unique<ReferenceService_c>(); }

// ---- Display

void ModelReferences_i::RefreshReferences() {
    for (const int id : GetReferenceModels()) callbacks().RedrawObjectsOfRecord(id);
}
void ModelReferences_i::RefreshReferenceViews() { callbacks().RedrawObjects(); }
void ModelReferences_i::LoadReferenceCache() {
    // One file that can't be read does not stop the others. No reason is asked for here, so an
    // entry with a fault stays untold for TakeFaultsOfReferences.
    for (const int id : GetReferenceModels()) LoadReference(id);  // a file may have changed since the model was last open
}

// ---- The tree inside a model

int HierarchyService_c::GetParent(int id) {
    // An object without a parent of its own hangs directly under its reference model. 0 means that
    // the id is no reference object.
    const auto* reference = referenceOf(id);
    return !reference ? 0 : reference->parent ? reference->parent : reference->model;
}
std::unique_ptr<HierarchyService_c> ModelReferences_i::CreateReferenceHierarchy() { return std::make_unique<HierarchyService_c>(); }

}  // namespace model
