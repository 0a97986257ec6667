#include "dialogs/model/model_templates.h"

#include <algorithm>
#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "corpa/model/model.h"
#include "dialogs/model/model_description.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_paths.h"
#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/lifecycle/warnings.h"
#include "shell/lifecycle/new_model.h"
#include "shell/lifecycle/open_model.h"

namespace {

std::string templatesFolder() { return diaMakeFilePath(tools::Trimmed(optOptions_c::Get().GetString("QZ_MODEL_TEMPLATE_DIRECTORY")), ""); }

bool copyModel(const JobName_s& from, const JobName_s& to, const diaModelInfo_t& description) {
    const auto databaseOf = [](const JobName_s& job) { return applJoinPath(job.folder, job.name + ".db1"); };
    tool_mkdir(to.folder);
    if (!cmdCopyModelFiles(from, to)) return false;
    tool_rmdir(diaMakeFilePath(to.folder, "ModelImport"), true);
    return (!tool_exist_file(databaseOf(from)) || tool_copy_file_with_compression(databaseOf(from), databaseOf(to), false)) &&
           diaWriteModelFile(diaMakeFilePath(to.folder, diaModelFileName), description);
}

// What was made of the first job for others, and what is known of it: another one begins without.
void removeOutput(const std::string& folder) {
    const std::string prints = optOptions_c::Get().GetString("QZ_DRAWING_PLOT_FILE_DIRECTORY");
    const bool isInModel = !prints.empty() && !prints.starts_with('/') && prints.find("..") == prints.npos;
    std::error_code ignored;
    for (const std::string& made : {std::string("DSTV_Profiles"), std::string("PlotFiles"), isInModel ? prints : std::string("PlotFiles")})
        for (const char* const former : {"", "_old"}) std::filesystem::remove_all(diaMakeFilePath(folder, made + former), ignored);
    for (const char* const name :
         {"Files_old", "logs", "numberinghistory.txt", "numberingresults.txt", "sent_parts.txt", "written_elsewhere.txt"})
        std::filesystem::remove_all(diaMakeFilePath(folder, name), ignored);
    for (const char* const list : {"*.qzr", "*.csv", "*.log"})
        for (const std::string& file : tool_get_files_from_dir(folder, list)) tool_remove_file(diaMakeFilePath(folder, file));
}

JobName_s jobOfTemplate(const std::string& name) {  // where its folder was renamed, the files have still the old name
    const std::string folder = templatesFolder() + name;
    std::error_code error;
    if (!tool_exist_file(cmdDatabasePathOfFolder(folder)))
        for (const auto& entry : std::filesystem::directory_iterator(folder, error))
            if (entry.path().extension() == ".db1") return {folder, entry.path().stem()};
    return {folder, name};
}

bool copyTemplate(const std::string& templateName, const std::string& model) {
    diaModelInfo_t description{};
    tools::CopyUtf8(description.template_name, templateName);
    return copyModel(jobOfTemplate(templateName), {model, tools::GetFileName(model)}, description);
}

void tellOfFailedCopy() {
    const char* feature = diaGetLabelText("albl_CreateNewModelWithModelTemplate");
    const auto text = [&](const char* label) { return DString_c(diaGetLabelText(label)).Replace("[PLUGIN_NAME]", feature); };
    diaShowWarningMessage("warning_message", text("albl_CreateNewModelWithModelTemplateHasFailed"),
                          text("albl_Check_that_you_have_permission_to_write"), "warning");
}

bool openCopy(const std::string& folder, const std::string& name) {
    const std::string database = cmdDatabasePathOfFolder(folder + name);
    if (!tool_exist_file(database)) return cmdNewModel_ci::cmdNewModelDialog(name, folder, 1, {}, 0);
    cmdSwitchToSingleUser();
    model::Model_i::Get()->RevertToSingleUser(folder + name);
    if (!cmdOpenModel_ci::cmdOpenModelMain(folder + name, database, CMD_OPEN_NEW)) return false;
    model::Model_i::Get()->SetSaveAsMode(1);  // it gets an identity of its own
    if (cmdSaveAsCheckDrawings(true)) cmdSaveModel({.isBySystem = true});
    model::Model_i::Get()->SetSaveAsMode(0);
    return true;
}

// The old folder stays whole until the new one has its name: of a folder in use some files could be removed and others not.
bool replaceFolder(const std::string& place, const std::string& by, const std::string& aside) {
    std::error_code failed;
    const bool isThere = StdFsExists(place);
    if (isThere) std::filesystem::rename(place, aside, failed);
    if (failed) return false;
    std::filesystem::rename(by, place, failed);
    if (!failed) return true;
    std::error_code lost;
    if (isThere) std::filesystem::rename(aside, place, lost);
    return false;
}

}  // namespace

std::vector<diaModelTemplate_s> diaListModelTemplates() {
    const std::string folder = templatesFolder();
    std::vector<diaModelTemplate_s> templates;
    if (folder.empty()) return templates;
    for (const std::string& subfolder : tool_get_dir_subdirs(folder))
        if (const auto entries = diaReadModelEntries(diaMakeFilePath(folder + subfolder, diaModelFileName)))
            for (const diaModelInfo_t& entry : *entries)  // which may still have the name of a folder that was copied or renamed
                if (DStringIsTrue(entry.is_template)) templates.push_back({subfolder, entry.description});
    return templates;
}

bool diaCreateModelFromTemplate(const std::string& folder, const std::string& name, const std::string& templateName) {
    kit_daf_refreshframe("main_frame");
    const std::string model = folder + name;
    logPrintf(1, "Selected model: %s\n", model.c_str());
    if (cmdNewModel_ci::cmdCheckNewModelName(cmdDatabasePathOfFolder(model), name)) return false;
    std::error_code unknown;
    const bool isFree = !StdFsExists(model) || std::filesystem::is_empty(model, unknown);
    if (!isFree) {  // nothing is overwritten
        cmdShowWarning("albl_New", cmdModelExistsText(name));
        return false;
    }

    const bool isCopied = tool_exist_file_in_directory(templatesFolder() + templateName, diaModelFileName) &&
                          !model.starts_with(templatesFolder() + templateName + "/") && copyTemplate(templateName, model);
    if (isCopied) cmdForgetLastModel();
    if (isCopied && openCopy(folder, name)) return true;
    if (!isCopied) tellOfFailedCopy();
    tool_rmdir(model, true);
    return false;
}

bool diaMayBeModelTemplate(const std::string& name) {
    const std::string place = templatesFolder() + name;
    std::error_code error;
    if (!StdFsExists(place) || std::filesystem::is_empty(place, error)) return true;
    const std::vector<diaModelTemplate_s> templates = diaListModelTemplates();
    return std::ranges::find(templates, name, &diaModelTemplate_s::name) != templates.end() ||
           std::filesystem::equivalent(place, db_get_jobname().folder, error);
}

bool diaSaveModelAsTemplate(const std::string& name, const std::string& text) {
    const JobName_s job = db_get_jobname();
    // The folder to work in is hidden, and holds no template itself.
    const std::string place = templatesFolder() + name, work = templatesFolder() + ".saving/", copy = work + "new", old = work + "old";
    diaModelInfo_t description{};
    diaFillModelDescription(description);
    tools::CopyUtf8(description.name, name);
    tools::CopyUtf8(description.description, text);
    tools::CopyUtf8(description.is_template, "TRUE");

    std::error_code error;
    if (std::filesystem::equivalent(place, job.folder, error))  // it is the open model, whose files are saved
        return diaWriteModelFile(diaMakeFilePath(place, diaModelFileName), description);
    if (templatesFolder().empty() || !diaMayBeModelTemplate(name)) return false;
    tool_rmdir(work, true);
    const bool isCopied = copyModel(job, {copy, name}, description);
    if (isCopied) removeOutput(copy);
    const bool isSaved = isCopied && replaceFolder(place, copy, old);
    tool_rmdir(isSaved ? work : copy, true);
    return isSaved;
}
