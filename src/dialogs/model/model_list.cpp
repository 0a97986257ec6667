/*
 * Finds the models in a folder and keeps two things for all the model dialogs: the list by name
 * and the current models folder. They are independent: a scan doesn't set the folder, and setting
 * the folder doesn't refill the list, so a caller that needs both does both. A scan gives type,
 * name and date only; the other fields stay blank until the files' entries are merged in.
 */
#include "dialogs/model/model_list.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "corpa/model/model.h"
#include "dialogs/model/model_paths.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/environment.h"

diaModelList_t diaModelList;

namespace {

std::string modelsFolder;

}  // namespace

std::string diaFormerModelName(const std::string& folder) {
    const bool isOfShared = tool_exist_directory(diaMakeFilePath(DStringParentFolder(folder).String(), "packets"));  // joined, not opened
    const std::vector<std::string> databases = isOfShared ? std::vector<std::string>() : tool_get_dir_files(folder, "*.db1");
    // Only a single database can tell the former name: the folder Hall2 with just Hall.db1 gives
    // "Hall", but with a second .db1 beside it nothing.
    const std::string name = databases.size() == 1 ? PathRemoveExtension(tools::GetFileName(databases[0])) : "";
    const std::string own = tools::GetFileName(folder);
    const bool hasLostItsModel = tool_exist_file(diaMakeFilePath(folder, own + ".db1.bak"));  // what is there is a copy that somebody made
    return name == own || hasLostItsModel ? "" : name;
}

const char* diaModelTypeOfFolder(const std::string& folder) {
    // Asked first, so a folder with this key counts as shared even if it is a multi-user one as
    // well.
    if (tool_file_is_available(diaMakeFilePath(folder, "ModelSharing/Key/ModelSharingService.key"), "r")) return "mdl_shared_model";
    return model::Model_i::Get()->IsMultiUserFolder(folder) ? "mdl_multiuser_model" : "mdl_singleuser_model";
}

bool diaScanModelsFolder(const std::string& folder) {
    if (folder.empty()) return false;
    optOptions_c& options = optOptions_c::Get();
    diaModelList.clear();
    for (const std::string& name : tool_get_dir_subdirs(folder)) {
        const std::string modelFolder = diaMakeFilePath(folder, name);
        std::string database = diaMakeFilePath(modelFolder, name + ".db1");
        // A renamed folder is still listed, under its present name, but its date is that of the
        // database with the former name. A folder with neither database is passed over.
        if (!tool_exist_file(database)) {
            const std::string former = diaFormerModelName(modelFolder);
            if (former.empty()) continue;
            database = diaMakeFilePath(modelFolder, former + ".db1");
        }
        diaModelInfo_t& model = diaModelList[name];
        tools::CopyUtf8(model.type, diaModelTypeOfFolder(modelFolder));
        tools::CopyUtf8(model.name, name);
        tools::CopyUtf8(model.date, tools::get_date_time_string_without_seconds(tool_get_file_modification_time(database),
                                                                                options.IsImperialDate(), options.IsImperialTime()));
    }
    return true;
}

const std::string& diaGetModelsFolder() { return modelsFolder; }
void diaSetModelsFolder(std::string_view folder) { modelsFolder = diaMakeFilePath(folder, ""); }
bool diaIsFolderAvailable(std::string_view folder) { return !folder.empty() && tool_exist_directory(folder); }

std::string diaGetDefaultModelsFolder() {
    std::string folder = optOptions_c::Get().GetString("QZ_RUNPATH");
    if (!diaIsFolderAvailable(folder)) {
        folder = diaMakeFilePath(os::KnownFolder(os::Folder_e::Home), "VorskGirdexModels");
        tool_mkdir(folder);
    }
    return diaMakeFilePath(folder, "");
}

bool diaResolveModelFolder(const std::string& folder, const std::string& modelName) {
    const auto holdsModel = [&](const std::string& place) {
        return tool_exist_file_in_directory(place, "qzdb.qz") || tool_exist_file_in_directory(place, modelName + ".db1");
    };
    const auto subfolderHoldsModel = [&](const std::string& name) { return holdsModel(diaMakeFilePath(folder, name)); };
    const std::string parent = DStringParentFolder(folder).String();
    // A database in the folder isn't enough: if a subfolder holds one too, the folder is taken for
    // a models folder. For the name Hall, /m/Hall with Hall.db1 in it makes /m/ current and
    // answers true; /m, with the database only in its subfolder, stays current itself and answers
    // false.
    const bool isModel = holdsModel(folder) && std::ranges::none_of(tool_get_dir_subdirs(folder), subfolderHoldsModel) && !parent.empty();
    diaSetModelsFolder(isModel ? parent : folder);
    return isModel;
}

std::string diaMakeNewModelName() {
    const std::string folder = modelsFolder.empty() ? diaGetDefaultModelsFolder() : modelsFolder, base = diaGetLabelText("albl_New_model");
    std::string name = base;
    // Files count as well as folders. With "New model" and "New model 1" there, the loop ends at
    // "New model 2".
    for (int number = 1; StdFsExists(folder + name); ++number) name = base + " " + std::to_string(number);
    return name;
}
