/*
 * Reads the settings files at login and again for a model, and writes back what belongs to the
 * user and the model. Both loads go from general to particular, as a later file wins over an
 * earlier one: environment, role, extra, company and user files first, then the option files of
 * system, firm and project, and at last those of the user or the model. Values that other
 * libraries need are passed on by two apply functions, one for the global settings, which also
 * wipes what the last model set, and one for the open model.
 */
#include "dialogs/options/appl_property.h"

#include <algorithm>
#include <filesystem>
#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/options/appl_settings_file.h"
#include "base/options/opt_model_files.h"
#include "base/options/opt_options.h"
#include "base/process/appl_command_line.h"
#include "base/process/appl_path.h"
#include "corpa/model/model.h"
#include "dialogs/options/model_settings.h"
#include "fundora/cancel.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/property.h"
#include "fundora/text.h"
#include "model/lifecycle/save_transactions.h"
#include "model/lifecycle/side_files.h"
#include "os/new_file.h"

namespace {

bool isUserFileBehind = false;  // it could not be written the last time

std::string textOf(const char* option) { return optOptions_c::Get().GetString(option); }

void checkRead(bool isRead, const char* step) { qzAssert(isRead, std::string("!\"") + step + '"'); }

// --- Settings files. At pass 0 the log tells which are missing.

void LoadEnvironmentIni(int pass) {
    // A file that is named but can't be read raises an assertion, while an unnamed one is only
    // logged.
    if (const std::string file = textOf("QZ_ENVIRONMENT_INI"); !file.empty())
        checkRead(applReadSettingsFile(file, pass), "LoadEnvironmentIni");
    else if (pass == 0)
        logPrintf(1, "No environment initialization file\n");
}

void LoadRoleIni(int pass) {
    std::string file = textOf("QZ_ROLE_INI");
    if (file.empty()) file = textOf("QZ_DEFAULT_ROLE");
    if (!file.empty())
        checkRead(applReadSettingsFile(file, pass), "LoadRoleIni");
    else if (pass == 0)
        logPrintf(1, "No role initialization file\n");
}

std::string companyFile() {  // empty: no folder is set
    const std::string folder = textOf("QZ_COMPANY_SETTINGS_DIRECTORY");
    return folder.empty() ? "" : applJoinPath(folder, "company.ini");
}

// One line covers both a folder that isn't set and a folder without the file; the printed value
// tells which it was.
void applLoadCompanyIni(int pass) {
    const std::string file = companyFile();
    if (!file.empty() && tool_exist_file(file))
        applReadSettingsFile(file, pass);
    else if (pass == 0)
        logPrintf(1, "No company.ini file (QZ_COMPANY_SETTINGS_DIRECTORY=%s)\n", textOf("QZ_COMPANY_SETTINGS_DIRECTORY").c_str());
}

void applLoadUserIni(int pass) {
    // A user without a user.ini gets a copy of the common one. If that fails or there is nothing
    // to copy, the load goes on without the file.
    const std::string folder = textOf("QZ_USER_SETTINGS_DIRECTORY"), file = applJoinPath(folder, "user.ini");
    if (!folder.empty() && !tool_exist_file(file)) {  // the first login of this user
        const std::string pattern = applJoinPath(textOf("QZDATADIR"), "environments/common/default_user.ini");
        tool_mkdir(folder);
        if (tool_exist_file(pattern) && !tool_copy_file_with_compression(pattern, file, false))
            logPrintf(2, "Error: the folder of the user's settings can't be written: %s\n", folder.c_str());
    }
    if (tool_exist_file(file)) applReadSettingsFile(file, pass);
}

void readSettingsFiles(int pass) {
    LoadEnvironmentIni(pass);
    LoadRoleIni(pass);
    for (const std::string& file : applGetExtraSettingsFiles()) applReadSettingsFile(file, pass);
    applLoadCompanyIni(pass);
    // Remembered before the user's file is read, because that file may set
    // QZ_COMPANY_SETTINGS_DIRECTORY. If it moves the folder from A to B, B's company.ini is read
    // too, and then user.ini once more so that its values come last.
    const std::string file = companyFile();
    applLoadUserIni(pass);
    if (companyFile() != file) {  // the user's file names the company's, and still wins over it
        applLoadCompanyIni(pass);
        applLoadUserIni(pass);
    }
}

// --- Options files. With the option store switched off, the property store keeps the values and reads fewer of them.

void applCheckEmptyOptionsIni(const std::string& path) {
    std::string line;
    const ToolFilePtr file = tool_open(path, "r");
    qzAssert(!file || !tool_read_line(file.get(), line), "!\"Non-empty firm/project options.ini\"");
}

// With the store off, the content isn't used; at login the file is just checked to be empty.
void readOptionsFile(const char* owner, const std::string& path, optFileKind_e kind) {
    if (tool_exist_file(path)) logPrintf(1, "Loading %s ini %s\n", owner, path.c_str());
    if (optIsEnvironmentStoreEnabled())
        optOptions_c::Get().ReadOptionsFile(path, kind);
    else if (kind == optLoginFile)
        applCheckEmptyOptionsIni(path);
}

void applLoadSystemOptions(optFileKind_e kind) {
    const std::string path = tools::LocateFile(textOf("QZ_SYSTEM"), "options.ini");
    if (path.empty()) return;
    // With the store off, it is the property store that takes the file, at login.
    if (optIsEnvironmentStoreEnabled()) return readOptionsFile("system", path, kind);
    logPrintf(1, "Loading system ini %s\n", path.c_str());
    if (kind == optLoginFile) sysPropertyHandler_c::CreateInstance()->LoadFile(sysSystem, path);
}

void applLoadFirmOptions(optFileKind_e kind) {
    if (const std::string folder = textOf("QZ_FIRM"); !folder.empty()) readOptionsFile("firm", applJoinPath(folder, "options.ini"), kind);
}

void applLoadProjectOptions(optFileKind_e kind) {
    const std::string folder = textOf(kind == optLoginFile ? "QZ_PROJECT_DEFAULT" : "QZ_PROJECT");
    if (!folder.empty()) readOptionsFile("project", applJoinPath(folder, "options.ini"), kind);
}

void readOwnOptionsFile(const std::string& path, optFileKind_e kind, sysPropertyLevel_e level) {
    // The file of a model goes through the option store even when that is switched off; the user's
    // file then goes to the property store. A missing file is normal and no error, unlike one that
    // exists and can't be read.
    if (optIsEnvironmentStoreEnabled() || kind == optModelFile) {
        const bool isRead = optOptions_c::Get().ReadOptionsFile(path, kind);
        if (!isRead && tool_exist_file(path)) logPrintf(2, "Error: the settings in %s can't be read\n", path.c_str());
    } else {
        sysPropertyHandler_c::CreateInstance()->LoadFile(level, path);
    }
    if (!optIsEnvironmentStoreEnabled()) sysSetIniFile(level, path);
}

// Without a settings folder the file lies in QZBIN and carries the user's name, so that users who
// share that folder have separate files.
std::string userOptionsFile() {
    const std::string folder = textOf("QZ_USER_SETTINGS_DIRECTORY");
    return folder.empty() ? applJoinPath(textOf("QZBIN"), "options_" + db_get_username() + ".ini")
                          : applJoinPath(folder, applGetOptionsFileName(optUser));
}

// --- The option files of a model. A model with per-user files has them in the folder for local copies, with the user's name behind theirs.

struct ModelFiles_s {
    // Members are initialised in the order they are declared, and folder depends on isPerUser, so
    // isPerUser has to stay before it.
    explicit ModelFiles_s(const std::string& modelFolder)
        : isPerUser(model::Model_i::Get()->IsPerUser()),
          modelFolder(modelFolder),
          folder(isPerUser ? db_get_auto_save_jobname(modelFolder) : modelFolder) {}
    // For a user u1, options.ini becomes options.ini_u1. applRemoveUserModelOptionFiles builds the
    // same name and has to follow any change here.
    std::string Path(const std::string& name) const { return applJoinPath(folder, isPerUser ? name + '_' + db_get_username() : name); }
    std::string PathToRead(const std::string& name) const {  // until the user has files, those of the model hold
        const std::string path = Path(name);
        return tool_exist_file(path) ? path : applJoinPath(modelFolder, name);
    }

    const bool isPerUser;
    const std::string modelFolder, folder;
};

void applLoadModelOptionDatabases(const std::string& folder) {
    optOptions_c& options = optOptions_c::Get();
    options.OpenModelOptions(folder);
    if (!optIsEnvironmentStoreEnabled()) return;
    for (const optLevel_e level : {optModel, optDrawings})
        options.LoadLevelFile(level, cmdChooseSideFile(folder, applGetOptionsFileName(level)), model::Model_i::Get()->HasUnsavedChanges());
}

std::string withoutLinks(const std::string& folder) {  // the user may reach it by several ways
    // Taking an error code keeps a failed lookup from throwing; the path then comes back empty,
    // and ownModelOptionsFile gives no file.
    std::error_code unknown;
    return std::filesystem::weakly_canonical(folder, unknown);
}

// What a model's files may not set, but the user has set for it.
std::string ownModelOptionsFile(const std::string& way) {  // empty: the user has no folder for settings
    const std::string folder = textOf("QZ_USER_SETTINGS_DIRECTORY"), modelFolder = withoutLinks(way);
    // Each byte of the full path is mixed in, with the product wrapping at 64 bits. The result is
    // part of a file name, so another calculation would no longer find files written before. A
    // folder named Hall with digest 255 gives Hall_00000000000000ff.ini.
    uint64_t digest = 0xcbf29ce484222325;  // models of one name lie in several folders
    for (const unsigned char byte : modelFolder) digest = (digest ^ byte) * 0x100000001b3;
    const std::string name = tools::FormatText("%s_%016llx.ini", tools::GetFileName(modelFolder).c_str(), (unsigned long long)digest);
    return folder.empty() || modelFolder.empty() ? "" : applJoinPath(applJoinPath(folder, "models"), name);
}

// The user's own values are read second, so they win over the model's file.
void readModelOptionsFiles(const std::string& folder, const std::string& modelOptions) {
    readOwnOptionsFile(modelOptions, optModelFile, sysModel);
    if (const std::string file = ownModelOptionsFile(folder); optIsEnvironmentStoreEnabled() && tool_exist_file(file))
        optReadOwnModelValues(file);
}

bool saveOwnModelOptions(const std::string& folder) {
    const std::string file = ownModelOptionsFile(folder);
    return file.empty() || optWriteOwnModelValues(file);
}

void tellRefusedOptions(const std::string& modelFolder) {  // each once to each user
    constexpr size_t mostNames = 12, mostLetters = 200;
    constexpr char section[] = "LeftOutOptions";
    // The key stands for the folder with its links resolved, so a model reached by two ways is
    // still one model here.
    const std::string key = std::to_string(std::hash<std::string>()(withoutLinks(modelFolder))),
                      told = diaGetRegistryText(section, nullptr, key.c_str());
    std::string all, shown;
    size_t count = 0;
    bool isAnyNew = false;
    for (const auto& [name, text] : optRefusedValues()) {
        // For names that contain PASSWORD the value is kept out of both the log and the message.
        const bool isSecret = name.find("PASSWORD") != name.npos;
        std::string line = name + (isSecret ? "" : '=' + tools::CutUtf8(text, mostLetters));
        // Control characters, line breaks among them, would split one option over several lines.
        std::ranges::replace_if(
            line, [](unsigned char letter) { return letter < ' '; }, ' ');
        logText(1, "A model may not set " + line + '\n');
        // Name and whole text make the digest, so a value that changes counts as new even if the
        // shown part is the same. The log gets every refused option, the message the first 12.
        const std::string digest = std::to_string(std::hash<std::string>()(name + '=' + text)) + ' ';
        isAnyNew |= told.find(digest) == told.npos;
        all += digest;
        if (++count <= mostNames) shown += (shown.empty() ? "" : "\n") + line;
    }
    if (!isAnyNew) return;
    // Replaces what was told before, so a value missing from this load is told again if it
    // returns.
    diaSetRegistryString(section, nullptr, key.c_str(), all.c_str());
    if (count > mostNames) shown += "\n…";
    msgShowMessage1Dialog("info", "model_options_left_out", shown, msgWarning);
}

// --- What other libraries are told

void applApplyGlobalSettings() {
    optOptions_c& options = optOptions_c::Get();
    sysSystemDirectories_c::SetQzSystemDirectories(textOf("QZ_SYSTEM"));
    cnclEnableProgressDialog(!options.GetBool("QZT_DISABLE_PROGRESS_DIALOG"));
    mainSetMaxAssertCount(options.GetInt("QZ_MAX_ASSERT_NUMBER"));
    dbSetAutosaveDirectory(textOf("QZ_AUTOSAVE_DIRECTORY"));
    conversion::EnableDisplayInchMarkAfterFractions(options.GetBool("QZ_PROFILE_DISPLAY_INCH_MARK_AFTER_FRACTIONS_IN_REPORTS"));
    const std::string compressed = textOf("QZ_USE_FILE_COMPRESSION_FOR");
    // A list of what to compress switches compression on by itself, even with
    // QZ_USE_FILE_COMPRESSION off.
    dbSetFileCompressEnabled(options.GetBool("QZ_USE_FILE_COMPRESSION") || !compressed.empty());
    dbSetFileCompressFilter(compressed);

    sysSystemDirectories_c::SetFirmDirectory({});  // these belong to the open model
    sysSystemDirectories_c::SetProjectDirectory({});
    conversion::SetDisplayZeroInches(false);
    conversion::SetMaxFractionsInModelDimension(0);
}

// Sets the same four values that applApplyGlobalSettings clears, so it has to run after that when
// both are needed.
void applApplyModelSettings() {
    optOptions_c& options = optOptions_c::Get();
    sysSystemDirectories_c::SetFirmDirectory(textOf("QZ_FIRM"));
    sysSystemDirectories_c::SetProjectDirectory(textOf("QZ_PROJECT"));
    conversion::SetDisplayZeroInches(options.GetBool("QZ_DISPLAY_ZERO_INCHES"));
    conversion::SetMaxFractionsInModelDimension(options.GetInt("QZ_MAX_FRACTIONS_IN_MODEL_DIMENSION"));
}

void applLogModelPaths() {
    logPrintf(1, "Path settings for model:\n");
    for (const char* option : {"QZ_SYSTEM", "QZ_FIRM", "QZ_PROJECT"}) logPrintf(1, "  %s=%s\n", option, textOf(option).c_str());
    std::string told;  // at once: a second message would take the place of the first
    const auto add = [&](const char* id, const std::string& path) {
        std::string text = msgGetText("info", id);
        size_t position = 0;
        msgPutArgument(text, position, path);
        told += (told.empty() ? "" : "\n\n") + text;
    };
    if (const std::string file = companyFile(); !file.empty() && !tool_exist_file(file))  // a server that can't be reached, perhaps
        add("company_settings_missing", file);
    // Macro folders come as a list parted by semicolons; firm and project are checked before them.
    // Empty entries are passed over, as an unset folder isn't a missing one.
    std::vector<std::string> folders = applSplitAtSeparator(textOf("QZ_MACRO_DIRECTORY"), ';');
    folders.insert(folders.begin(), {textOf("QZ_FIRM"), textOf("QZ_PROJECT")});
    std::string missing;
    for (const std::string& folder : folders)
        if (!folder.empty() && !tool_exist_directory(folder)) missing += (missing.empty() ? "" : "\n") + folder;
    if (!missing.empty()) add("settings_folders_missing", missing);
    if (!told.empty()) msgShowDialogText("Message 1 dialog", told, msgWarning);
}

}  // namespace

void applInitialiseOptions() { optOptions_c::Get().Initialise(PathDirectoryOf(applProductSettingsFilePath())); }

int applLoadLoginSettings() {
    optOptions_c& options = optOptions_c::Get();
    const fnk_error ReadStatus = kit_das_readail(applJoinPath(textOf("QZBIN"), "options.ail").c_str(), nullptr);
    qzAssert(ReadStatus == FNK_ERROR_OK, "ReadStatus == FNK_ERROR_OK");
    options.BeginSettingsLoad();
    readSettingsFiles(0);
    applLoadSystemOptions(optLoginFile);
    applLoadFirmOptions(optLoginFile);
    applLoadProjectOptions(optLoginFile);
    // Stands between the shared files and the user's options file, so that the values taken as
    // defaults hold nothing from the latter.
    options.MakeUserValuesDefault();
    readOwnOptionsFile(userOptionsFile(), optUserFile, sysUser);
    options.EndLoginSettingsLoad();
    applApplyGlobalSettings();
    return 1;
}

int applLoadModelSettings(const char* modelPath, bool firstPass) {
    optOptions_c& options = optOptions_c::Get();
    // Login uses pass 0, so neither number here logs the missing files again.
    const int pass = firstPass ? 1 : 2;
    const std::string folder = PathDirectoryOf(modelPath ? modelPath : "");
    const std::string modelOptions = ModelFiles_s(folder).PathToRead("options.ini");

    applLoadModelOptionDatabases(folder);
    options.BeginSettingsLoad();
    options.SetString("QZ_PLATE_NAME", "BL");  // whatever the last model had
    if (const std::string file = applProductSettingsFilePath(); !file.empty()) applReadSettingsFile(file, pass);
    readSettingsFiles(pass);
    applLoadSystemOptions(optOpenFile);
    // If the own file sets QZ_FIRM to B, the next line reads B/options.ini, and the second reading
    // puts the model's values back over it.
    readModelOptionsFiles(folder, modelOptions);  // the user's own may name the firm and the project
    applLoadFirmOptions(optFirmOpenFile);
    applLoadProjectOptions(optOpenFile);
    readModelOptionsFiles(folder, modelOptions);  // and win over them
    applApplyModelSettings();
    options.EndModelSettingsLoad(false);
    diaApplyModelSettingsFromOptions();
    applLogModelPaths();
    // Comes after all files are read, since both readings of the model's files can meet refused
    // values.
    tellRefusedOptions(folder);
    return 1;
}

// If the options can't be closed, the model's properties stay, but the global settings are applied
// all the same.
bool applResetModelSettings() {
    const bool isClosed = optOptions_c::Get().CloseModelOptions();
    if (isClosed) sysPropertyHandler_c::CreateInstance()->ResetLevel(sysModel);
    applApplyGlobalSettings();
    return isClosed;
}

std::string applLocateEnvironmentVariablesFile(int level) {
    const char* const name = "EnvironmentVariables.txt";
    std::string path;
    // For firm, project and model an empty path means that the file doesn't exist; a level other
    // than these four gives it too.
    switch (level) {
        case sysSystem: return tools::LocateFile(textOf("QZ_SYSTEM"), name);
        case sysFirm: path = applJoinPath(sysSystemDirectories_c::GetFirmDirectory(), name); break;
        case sysProject: path = applJoinPath(sysSystemDirectories_c::GetProjectDirectory(), name); break;
        case sysModel: path = applJoinPath(applJoinPath(sysSystemDirectories_c::GetModelDirectory(), "attributes"), name); break;
        default: return {};
    }
    return tool_exist_file(path) ? path : std::string();
}

std::string applGetCurrentEnvironmentName() {
    // Found once and kept; an empty result is looked for again at the next call.
    static std::string name;
    if (!name.empty()) return name;
    const std::string drivers = textOf("QZ_DRIVER"), environments = "/environments/";
    // Only the first of the folders in QZ_DRIVER counts. /a/environments/uk/drv;/b becomes
    // /a/environments/uk/drv/, and the name starts behind environments/ and ends at the next
    // slash: uk. The added slash also ends a name that stands last in the path.
    const std::string folder = NormalizePathSeparators(drivers.substr(0, drivers.find(';'))) + '/';
    if (const size_t found = folder.rfind(environments); found != std::string::npos) {
        const size_t begin = found + environments.size();
        name = folder.substr(begin, folder.find('/', begin) - begin);
    }
    return name;
}

std::string applGetOptionsFileName(optLevel_e level) {
    switch (level) {
        case optUser: return "options.bin";
        case optModel: return "options_model.db";
        case optDrawings: return "options_drawings.db";
        default: qzAssert(false, "!\"Unsupported save file type\""); return "";
    }
}

bool applSaveModelSettings(bool systemSave, cmdSaveTransactions_c& transactions) {
    if (!optIsEnvironmentStoreEnabled()) return qzAssert(sysPropertyHandler_c::CreateInstance()->Save(sysModel, true), "Result");

    const ModelFiles_s files(db_get_jobname().folder);
    const bool unsavedChanges = model::Model_i::Get()->HasUnsavedChanges();
    bool isWritten = true;
    // The store writes new files beside the current ones, and the changes of name are only handed
    // to the transactions, so this function leaves the current files as they are.
    for (const optLevel_e level : {optModel, optDrawings}) {
        const std::string file = files.Path(applGetOptionsFileName(level)), beside = os::NameBeside(file);
        isWritten &= optOptions_c::Get().SaveLevel(level, beside, unsavedChanges, systemSave, files.isPerUser);
        // A level that left no new file keeps its present one. Otherwise the old file has to move
        // to .bak first, to free its name for the new one.
        if (!tool_exist_file(beside)) continue;
        transactions.AddRename(file, file + ".bak");
        transactions.AddNew(beside, file);
        if (files.isPerUser) transactions.AddDelete(file + ".bak");
    }
    // A failure here is logged but doesn't make the save of the model fail.
    if (isWritten && !saveOwnModelOptions(files.modelFolder)) logPrintf(2, "Error: the user's settings for this model can't be written\n");
    return isWritten;
}

void applRemoveUserModelOptionFiles(const char* folder) {
    // Removes the copies with the user's name behind theirs; the model's own files stay.
    for (const std::string& name : {applGetOptionsFileName(optModel), applGetOptionsFileName(optDrawings), std::string("options.ini")})
        tool_remove_file(applJoinPath(folder ? folder : "", name + '_' + db_get_username()));
}

bool applModelOptionsDatabaseExists() { return tool_exist_file(applJoinPath(db_get_jobname().folder, applGetOptionsFileName(optModel))); }

void applSaveUserSettings() {
    const std::string file = userOptionsFile();
    // Remembered for applCloseOptions, which then tries once more before closing.
    isUserFileBehind = !(optIsEnvironmentStoreEnabled() ? optOptions_c::Get().WriteOptionsFile(file, optUserFile)
                                                        : sysPropertyHandler_c::CreateInstance()->Save(sysUser, false));
    if (isUserFileBehind) logPrintf(2, "Error: the user's settings can't be written into %s\n", file.c_str());
}

bool applCloseOptions() {
    if (isUserFileBehind) applSaveUserSettings();
    return optOptions_c::Get().CloseOptions();
}

bool applDumpOptions(int system, int modelAndDrawings, int user, int, int, const char* file) {
    return optOptions_c::Get().DumpToFile(system, modelAndDrawings, user, file ? file : "", false);
}
