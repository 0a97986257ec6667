// Files of settings, templates and symbols, and where they are looked for.

#include <algorithm>
#include <filesystem>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "lineara/primitives.h"
#include "plana/state.h"

namespace fs = std::filesystem;

namespace drawings {

namespace {

// Holds the name of the latest FindAttributeFile call that passed the name checks, for
// GetLastAttributeFileName. One value for the whole process.
std::string& lastAttributeFile() {
    static std::string name;
    return name;
}

// Places are tried in order and the first hit wins. With "a/b.txt" and the place P, "b.txt" is
// looked for in P/a. Without a separator, npos + 1 wraps to 0, so the whole name is the file name.
std::string locate(const std::vector<std::string>& places, const std::string& name) {  // which may stand in a folder of its own
    const size_t separator = name.find_last_of("/\\");
    for (const std::string& place : places) {
        if (place.empty()) continue;
        const std::string folder = separator == std::string::npos ? place : tool_create_full_filename(place, name.substr(0, separator));
        if (std::string path = tools::LocateFile(folder, name.substr(separator + 1)); !path.empty()) return path;
    }
    return {};
}

// Splits at semicolons and drops empty pieces, so "a;;b;" gives a and b. The bound is <= because
// the end of the text closes the last piece; the step to end + 1 then leaves the loop.
std::vector<std::string> folders(const std::string& list) {
    std::vector<std::string> all;
    for (size_t at = 0; at <= list.size();) {
        const size_t end = std::min(list.find(';', at), list.size());
        if (end > at) all.push_back(list.substr(at, end - at));
        at = end + 1;
    }
    return all;
}

// Entries come in the order of the folders, each with its name without extension and its full
// path.
std::vector<drNamedFile_s> filesIn(const std::string& folderList, const char* pattern) {  // doubles are kept
    std::vector<drNamedFile_s> found;
    for (const std::string& folder : folders(folderList))
        for (const std::string& file : tool_get_files_from_dir(folder, pattern))
            found.push_back({toolStripExtension(file), tool_create_full_filename(folder, file)});
    return found;
}

}  // namespace

// Refuses empty names, a leading slash, any colon and any piece that is exactly "..": "a/../b"
// fails, "a..b" passes. The slash added at the end closes the last piece, which would otherwise go
// unchecked.
bool staysInside(const std::string& name) {
    if (name.empty() || name.front() == '/' || name.front() == '\\' || name.find(':') != std::string::npos) return false;
    std::string piece;
    for (const char c : name + '/') {
        if (c != '/' && c != '\\') {
            piece += c;
            continue;
        }
        if (piece == "..") return false;
        piece.clear();
    }
    return true;
}

std::string DrawingResources_i::FindAttributeFile(const std::string& name, const char* folder, const char* mode) {
    return FindAttributeFile(name, folder, mode, db_get_project_directory_name());
}

// For writing, the answer is a path in the model folder, whether or not the file exists. Otherwise
// it is the first file found, or empty. A null folder stands for "attributes"; an empty one means
// the model folder itself, so it skips the check, which would refuse it.
std::string DrawingResources_i::FindAttributeFile(const std::string& name, const char* folder, const char* mode,
                                                  const std::string& modelFolder) {
    const std::string subfolder = folder ? folder : "attributes";
    if (!staysInside(name) || (!subfolder.empty() && !staysInside(subfolder))) return {};
    // Set before the search, so a name that is not found is remembered too, while a refused one
    // leaves the earlier name.
    lastAttributeFile() = name;
    const std::string own = modelFolder.empty() ? std::string() : (fs::path(modelFolder) / subfolder).string();
    if (mode && *mode == 'w') {
        if (own.empty()) return {};
        const std::string path = tool_create_full_filename(own, name);
        // Done before the path is returned, because the name may contain a folder that does not
        // exist yet.
        tool_mkdir(tool_get_dir_from_filename(path));
        return path;
    }
    std::vector<std::string> places = sysSystemDirectories_c::GetSystemDirectories(subfolder);
    // The model folder goes first, so its file hides one of the same name in the system
    // directories. Without a model the entry is empty and locate skips it.
    places.insert(places.begin(), own);
    return locate(places, name);
}

std::string DrawingResources_i::GetLastAttributeFileName() { return lastAttributeFile(); }

// Each source may itself be a list of folders, and the subfolder is added to each of them. The
// order of the sources is kept, so of two templates with one name, that of the earlier source
// comes first.
std::vector<drNamedFile_s> DrawingResources_i::GetMarkTemplates() {
    const std::string subfolder = option("QZ_TEMPLATE_MARK_SUB_DIRECTORY");
    std::string list;
    for (const std::string& entry : {option("QZ_TEMPLATE_DIRECTORY"), db_get_project_directory_name(), option("QZ_PROJECT"),
                                     option("QZ_FIRM"), option("QZ_TEMPLATE_DIRECTORY_SYSTEM"), option("QZ_SYSTEM")})
        for (const std::string& folder : folders(entry)) list += tool_create_full_filename(folder, subfolder) + ';';
    return filesIn(list, "*.tpl");
}

// The old content of names is dropped in any case; false means that no symbol file was found.
bool DrawingResources_i::GetSymbolFiles(std::vector<std::string>& names) {
    names.clear();
    for (const drNamedFile_s& file : filesIn(option("GRK_SYMBOLPATH"), "*.sym")) names.push_back(file.name);
    return !names.empty();
}

void DrawingGraphics_i::ReportMissing(const std::string& name, int kind) {
    logPrintf(2, "Error: %s %s cannot be found\n", kind == 0 ? "symbol library" : "picture", name.c_str());
}

}  // namespace drawings

// Line types
// ------------------------------------------------------------------------------------------------------------------------------------
// linetypes.txt in the attribute folders: identifier, name, description, then dashes (> 0), gaps (< 0) and dots (0) in millimetres.

expLineTypeCollection_c* expLineTypeCollection_c::GetInstance() {
    // Made and filled on the first call, then kept for the life of the process. Reload runs inside
    // this initialisation, so it must not call GetInstance.
    static expLineTypeCollection_c* const collection = [] {
        auto* made = new expLineTypeCollection_c;
        made->Reload();
        return made;
    }();
    return collection;
}

// Starts again from the built-in types 0 to 7 and adds those of the file. Pointers from Find and
// references to elements of Records do not survive this call.
void expLineTypeCollection_c::Reload() {
    records = {{0, "Solid", "", 0, {}},
               {1, "Solid", "", 0, {}},
               {2, "Dashed", "", 6, {4, -2}},
               {3, "Long dashes", "", 11, {8, -3}},
               {4, "Dash dot", "", 13, {8, -2, 1, -2}},
               {5, "Dotted", "", 3, {1, -2}},
               {6, "Short dashes", "", 3, {2, -1}},
               {7, "Sparse dashes", "", 10, {4, -6}}};
    // Just one file is read: one in the model folder replaces that of the system directories and
    // is not merged with it.
    const std::string path = drawings::all().FindAttributeFile("linetypes.txt", nullptr, "r");
    if (path.empty()) return;
    int number = 0;
    for (const std::string& line : tool_read_lines(path)) {
        ++number;
        if (tools::Trimmed(line).empty() || line[0] == ';') continue;
        std::vector<std::string> fields;
        // Unlike in folders, empty fields are kept, since their position carries the meaning. At
        // least one field always results, so fields[0] exists.
        for (size_t at = 0; at <= line.size();) {
            const size_t end = std::min(line.find(',', at), line.size());
            fields.emplace_back(tools::Trimmed(std::string_view(line).substr(at, end - at)));
            at = end + 1;
        }
        drLineType_s type;
        type.id = tools::ReadInteger(fields[0]).value_or(0);
        // Three fields of text and at least two elements are needed. Numbers up to 7 belong to the
        // built-in types, an unreadable number became 0 and fails here, and of two lines with one
        // number the first wins.
        bool good = fields.size() > 4 && type.id > 7 && !Find(type.id);
        for (size_t i = 3; good && i < fields.size(); ++i) {
            const auto element = tools::ReadNumber(fields[i]);
            good = element.has_value();
            type.elements.push_back(element.value_or(0));
            // Gaps count with their absolute value: 8, -2, 1, -2 gives 13. A line of dots alone
            // sums to 0 and is refused below.
            type.length += std::abs(type.elements.back());
        }
        if (!good || type.length == 0) {
            logPrintf(2, "Error: %s:%d: no line type\n", path.c_str(), number);
            continue;
        }
        type.name = fields[1];
        type.description = fields[2];
        // Must come before the move into records, which takes the name and the elements away from
        // type.
        dxg_definesoftlinetype(type.id, type.name.c_str(), static_cast<int>(type.elements.size()), type.elements.data());
        records.push_back(std::move(type));
    }
}

const std::vector<drLineType_s>& expLineTypeCollection_c::Records() { return records; }

// Null for an unknown number. The pointer goes into records, so it should not be kept across
// Reload.
const drLineType_s* expLineTypeCollection_c::Find(int id) {
    const auto found = std::ranges::find(records, id, &drLineType_s::id);
    return found == records.end() ? nullptr : &*found;
}
