/*
 * Finds and lists template files along an ordered row of folders, where the first folder that has
 * the file wins. GetTemplateDirectory sets the order, templateFolders turns it into a plain list,
 * and locate searches that list for the questions about existence, origin and version. Mark
 * templates are sought in a subfolder of the same folders. The folder list isn't kept between
 * calls but built again from the options and the model folder, so a changed option counts from the
 * next call.
 */
#include "reports/content/template_files.h"

#include <algorithm>
#include <cstdio>
#include <ranges>

#include "base/messages/message.h"
#include "base/options/opt_options.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "wenta/factory.h"

namespace {

std::string option(const char* name) { return optOptions_c::Get().GetString(name); }
// An unknown kind gives no extension: the searches then take the name as a complete file name,
// while ListTemplateFiles refuses it.
std::string extensionOf(int kind) { return kind == tplDrawingTemplate ? ".tpl" : kind == tplReportTemplate ? ".rpt" : ""; }
bool has(const std::vector<std::string>& list, const std::string& text) { return std::ranges::find(list, text) != list.end(); }

// Empty pieces are dropped, so "a;;b;" gives a and b, and an option that is not set adds no
// folder.
std::vector<std::string> piecesOf(const std::string& list) {
    std::vector<std::string> pieces;
    for (const auto piece : std::views::split(list, ';'))
        if (!piece.empty()) pieces.emplace_back(piece.begin(), piece.end());
    return pieces;
}

std::vector<std::string> templateFolders() {
    std::string all, folders;
    // One entry may itself hold several folders; the added semicolon keeps its last one apart from
    // the first of the next entry.
    for (int index = 0; GetTemplateDirectory(index, folders); ++index) all += folders + ';';
    return piecesOf(all);
}

// The path is written only on success; otherwise the caller's text stays as it was.
bool locate(const std::vector<std::string>& folders, const std::string& file, std::string& path) {
    for (const std::string& folder : folders)
        if (const std::string found = tools::LocateFile(folder, file); !found.empty()) {
            path = found;
            return true;
        }
    return false;
}

}  // namespace

bool GetTemplateDirectory(int index, std::string& folders) {
    // The position in this row is the priority, and nullptr stands for the model folder.
    // WhereTemplateIsFrom names the first four entries by the same index, so a change of order has
    // to be made in both.
    constexpr const char* options[] = {"QZ_TEMPLATE_DIRECTORY",        nullptr,    "QZ_PROJECT", "QZ_FIRM",
                                       "QZ_TEMPLATE_DIRECTORY_SYSTEM", "QZ_SYSTEM"};
    if (index < 0 || index >= std::ssize(options)) return false;
    folders = options[index] ? option(options[index]) : db_get_project_directory_name();
    return true;
}

bool LocateTemplateFile(const std::string& name, std::string& path, int kind) {
    return locate(templateFolders(), name + extensionOf(kind), path);
}

bool TemplateFileMissing(const std::string& name, int kind) {
    std::string path;
    return !LocateTemplateFile(name, path, kind);
}

bool IsTemplateOfThisModelOnly(const std::string& name, int kind) {
    const std::string model = db_get_project_directory_name(), file = name + extensionOf(kind);
    std::vector<std::string> folders = templateFolders();
    std::string used, usual;
    // A copy in the model doesn't count when an earlier folder hides it, so the file in use must
    // be the very one in the model.
    if (!locate(folders, file, used) || used != tools::LocateFile(model, file)) return false;
    // Without the model folder the search finds what would be used elsewhere. When there is none,
    // or its content is equal, the answer is false.
    std::erase(folders, model);
    return locate(folders, file, usual) && tools::LoadFile(usual) != tools::LoadFile(used);
}

std::string WhereTemplateIsFrom(const std::string& name, int kind) {
    constexpr const char* origins[] = {"of_user", "of_model", "of_project", "of_firm"};  // as GetTemplateDirectory counts
    std::string folders, path;
    // Goes through the folders in order of priority, so the first hit is the file in use. One that
    // lies just in the system folders gives an empty text.
    for (int index = 0; index < std::ssize(origins); ++index)
        if (GetTemplateDirectory(index, folders) && locate(piecesOf(folders), name + extensionOf(kind), path))
            return msgGetText("template", origins[index]);
    return {};
}

bool TemplateHasVersion3(const std::string& name, int kind, std::string& path, double& version) {
    // The path is filled as soon as the file is found, also when its version is below 3 and the
    // answer is false.
    return LocateTemplateFile(name, path, kind) &&
           Wenta::TplMake<Wenta::DtManager>("fullbitmapcontrol")->GetFileVersion(path.c_str(), &version) == 0 && version >= 3;
}

int ListTemplateFiles(std::vector<std::string>& names, int kind) {
    const std::string extension = extensionOf(kind);
    if (extension.empty()) {
        std::puts("Erroneous extension used");
        return 0;
    }
    const std::vector<std::string> excluded = piecesOf(option("QZ_ATTRIBUTE_FILE_EXCLUDE_LIST"));
    for (const std::string& folder : templateFolders())
        for (std::string name : tool_get_files_from_dir(folder, '*' + extension)) {
            // The names come with their extension: "beam.rpt" is listed as "beam".
            name.resize(name.size() - extension.size());
            const auto isInName = [&](const std::string& token) { return name.find(token) != name.npos; };
            // A name that lies in several folders is listed once. An excluded piece counts
            // anywhere in the name: "old" also drops "threshold". The look at the disk comes last,
            // after the cheaper tests.
            if (!has(names, name) && std::ranges::none_of(excluded, isInName) && TemplateFileExists(name, kind)) names.push_back(name);
        }
    return 1;
}

std::vector<std::string> ListReportTemplates() {
    std::vector<std::string> names;
    ListTemplateFiles(names, tplReportTemplate);
    std::erase_if(names, [](const std::string& name) {
        return name.starts_with("VG_Report_Inquire_") || name == "locked_objects_report";  // what the program fills by itself
    });
    // Until here the names stand in the order of the folders, which would mean nothing to a
    // reader.
    std::ranges::sort(names);
    return names;
}

std::vector<std::string> ListMarkTemplateDirectories() {
    std::vector<std::string> folders;
    // The same folder may be set in several options, so repeated ones are left out; the order of
    // priority is kept.
    for (const std::string& folder : templateFolders())
        if (const std::string below = folder + '/' + option("QZ_TEMPLATE_MARK_SUB_DIRECTORY"); !has(folders, below))
            folders.push_back(below);
    return folders;
}

bool LocateMarkTemplateFile(const std::string& name, std::string& path) {
    // Without the first test an empty name would search for a file called ".tpl".
    return !name.empty() && locate(ListMarkTemplateDirectories(), name + ".tpl", path);
}

int ListMarkTemplates(std::vector<std::string>& files, std::vector<std::string>& dates) {
    files.clear();
    dates.clear();
    for (const std::string& folder : ListMarkTemplateDirectories())
        for (const std::string& file : tool_get_files_from_dir(folder, "*tpl"))
            if (!has(files, file)) {
                files.push_back(file);
                // The date is appended even when it stays empty, so that files and dates keep the
                // same length and index. As the folders come in order of priority, the date is
                // that of the file found first.
                GetTemplateFileDate(folder, file, dates.emplace_back());
            }
    return int(files.size());
}

bool GetTemplateFileDate(const std::string& folder, const std::string& file, std::string& date) {
    optOptions_c& options = optOptions_c::Get();
    const int64_t time = tool_get_file_modification_time(tool_create_full_filename(folder, file));
    // A time of 0 counts as no time: the date becomes empty and the result false.
    date = time ? tools::get_date_time_string_without_seconds(time, options.IsImperialDate(), options.IsImperialTime()) : "";
    return !date.empty();
}

std::string GetTemplateSymbolPath() {
    std::string folders;
    for (const char* name : {"GRK_SYMBOLPATH", "QZ_PROJECT", "QZ_FIRM"})  // a logo may lie beside its template
        if (const std::string own = option(name); !own.empty()) folders += own + ';';
    // The current folder stands at the end, so it is there also when none of the options is set.
    return folders + ".\\";
}
