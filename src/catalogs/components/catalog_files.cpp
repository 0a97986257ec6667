#include "catalogs/components/catalog_files.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr char catalogFile[] = "ComponentCatalog.txt";
constexpr std::string_view collectionWord = "COLLECTION", thumbnailWord = "THUMBNAIL", settingsWord = "ATTRIBUTE_FILE";

std::optional<std::vector<std::string>> readLines(const std::string& file) {
    const auto text = file.empty() ? std::nullopt : tools::LoadFile(file);
    if (!text) return {};
    std::vector<std::string> lines = StdStringSplit(os::ReadAsUtf8(*text, os::AnsiCodePage()), '\n', false);
    for (std::string& line : lines)
        if (line.ends_with('\r')) line.pop_back();
    return lines;
}

std::string field(const std::vector<std::string>& fields, size_t i) { return i < fields.size() ? fields[i] : std::string(); }

std::string restAfterTab(const std::string& line) { return line.substr(std::min(line.find('\t'), line.size() - 1) + 1); }

// --- Elements

bool hasSketch(const std::string& name) {
    const auto& library = model::store::Db(2);
    return std::ranges::any_of(library.Ids(DB_SKETCH), [&](int id) { return library.Get<db_sketch_s>(id)->name == name; });
}

std::optional<dccElement_s> parseElement(const std::string& line) {
    const std::vector<std::string> fields = StdStringSplit(line, '\t', true);
    dccElement_s element;
    element.number = tools::ReadInteger(fields[0]).value_or(0);
    if (fields[0] == thumbnailWord) {
        element.thumbnail = field(fields, 1);
        return element;
    }
    element.name = dccLabel(field(fields, 1).c_str());
    const std::string all = dccLabel("albl_All_");
    for (const std::string& group : StdStringSplit(field(fields, 2), '|', false)) {
        if (element.groups.empty() && group != all) element.AddGroup(all);
        element.AddGroup(group);
    }
    if (element.groups.empty()) element.AddGroup(all);
    for (const std::string& keyword : StdStringSplit(field(fields, 3), '|', false)) element.AddKeyword(keyword);
    if (element.number == dccSketch && !hasSketch(element.name)) {
        logPrintf(1, "%s%s\n", element.name.c_str(), dccLabel("albl_reading_cross_section_from_library_failed").c_str());
        return {};
    }
    if (std::string shown; element.IsPlugin() && PluginDisplayName(element.name, shown)) {
        if (element.thumbnail.empty()) element.thumbnail = element.DefaultThumbnail();  // its picture goes by its own name
        element.name = shown;
    }
    return element;
}

std::string relocated(const std::string& thumbnail, const std::string& modelFolder) {
    if (tool_exist_file(thumbnail)) return thumbnail;
    const std::string candidate = applJoinPath(applJoinPath(modelFolder, "attributes"), StdPathFilenameOrEmpty(thumbnail));
    return tool_exist_file(candidate) ? candidate : thumbnail;
}

bool mayBeWritten(const dccElement_s& element) {
    return dccIsFileText(element.name) && dccIsFileText(element.attributeFile) && element.thumbnail.find('\n') == std::string::npos;
}

void writeElements(std::string& text, const dccElements_t& elements, const std::string& modelFolder) {
    const std::string basics = dccLabel("albl_Basics_Search_result");
    for (const dccElement_s& element : elements) {
        if (element.IsPlainBasic() || !mayBeWritten(element)) continue;
        text += std::to_string(element.number) + '\t' + element.name + '\t';
        for (size_t i = 0; i < element.groups.size(); ++i)
            if (element.groups[i] != basics) text += (i ? "|" : "") + element.groups[i];
        for (size_t i = 0; i < element.keywords.size(); ++i) text += (i ? "|" : "|\t") + element.keywords[i];
        text += '\n';
        if (element.HasCustomThumbnail()) text.append(thumbnailWord).append("\t" + relocated(element.thumbnail, modelFolder) + '\n');
        if (!element.attributeFile.empty()) text.append(settingsWord).append("\t" + element.attributeFile + '\n');
    }
}

}  // namespace

bool dccIsFileText(const std::string& text) { return text.find_first_of("\t|\n\r") == text.npos; }

// --- Where they lie

bool dccElementManagerPaths_c::Initialize() {
    const auto option = [](const char* name) { return optOptions_c::Get().GetString(name); };
    if (const std::string folders = option("QZ_SYSTEM"); !folders.empty() && systemCatalog.empty()) {
        systemCatalog = tools::LocateFile(folders, catalogFile);
        systemBasics = tools::LocateFile(folders, "SystemBasicsComponents_FD.txt");
    }
    if (const std::string folder = option("QZ_FIRM"); !folder.empty() && firmCatalog.empty()) {
        firmCatalog = applJoinPath(folder, catalogFile);
        firmBasics = applJoinPath(folder, "FirmBasicsComponents.txt");
    }
    if (const std::string folder = option("QZ_PROJECT"); !folder.empty() && projectCatalog.empty()) {
        projectCatalog = applJoinPath(folder, catalogFile);
        projectBasics = applJoinPath(folder, "ProjectBasicsComponents.txt");
    }
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    if (folder != modelFolder || modelCatalog.empty()) {
        modelFolder = folder;
        modelCatalog = folder.empty() ? "" : applJoinPath(folder, catalogFile);
        modelBasics = folder.empty() ? "" : applJoinPath(folder, "ModelBasicsComponents.txt");
    }
    return !modelCatalog.empty() && !systemCatalog.empty();
}

// --- The catalog file

bool dccComponentsDataFile_c::WriteCatalog(const std::string& file, const std::string& modelFolder,
                                           const std::vector<std::string>& collections, const dccElements_t& elements) {
    std::string text;
    for (const std::string& collection : collections)
        if (dccIsFileText(collection)) text.append(collectionWord).append("\t" + collection + "\t\n");
    if (!text.empty()) text += '\n';
    writeElements(text, elements, modelFolder);
    return !file.empty() && tools::SaveFile(file, text);
}

bool dccComponentsDataFile_c::ReadCatalog(const std::string& file, std::vector<std::string>& collections, dccElements_t& elements) {
    const auto lines = readLines(file);
    if (!lines) return false;
    bool isAccepted = false;  // the element that a detail belongs to
    for (const std::string& line : *lines) {
        if (line.empty()) continue;
        const std::string_view word = std::string_view(line).substr(0, line.find('\t'));
        if (word == collectionWord) {
            collections.push_back(field(StdStringSplit(line, '\t', false), 1));
        } else if (isAccepted && word == thumbnailWord) {
            elements.back().thumbnail = restAfterTab(line);
        } else if (isAccepted && word == settingsWord) {
            elements.back().attributeFile = restAfterTab(line);
        } else {
            const auto element = parseElement(line);
            isAccepted = element.has_value();
            if (element) elements.push_back(*element);
        }
    }
    for (dccElement_s& element : elements) element.FillDerived();
    return true;
}

bool dccComponentsDataFile_c::MergeSharedCatalog(const std::string& file, std::vector<std::string>& collections, dccElements_t& elements) {
    const auto lines = readLines(file);
    if (!lines) return false;
    std::vector<std::string> newCollections;
    dccElements_t newElements;
    for (const std::string& line : *lines) {
        if (line.starts_with(collectionWord))
            newCollections.push_back(field(StdStringSplit(line, '\t', false), 1));
        else if (const auto element = line.empty() ? std::nullopt : parseElement(line))
            newElements.push_back(*element);
    }
    dcc::Merge(elements, newElements, false);
    dcc::MergeNames(collections, newCollections);
    return true;
}

bool dccComponentsDataFile_c::ReadCollections(const std::string& file, std::vector<std::string>& collections) {
    const auto lines = readLines(file);
    if (!lines) return false;
    for (const std::string& line : *lines)
        if (line.starts_with(collectionWord)) collections.push_back(field(StdStringSplit(line, '\t', false), 1));
    return true;
}

std::optional<dccElement_s> dccComponentsDataFile_c::ReadElementByName(const std::string& file, const std::string& name) {
    std::vector<std::string> collections;
    dccElements_t elements;
    if (name.empty() || !ReadCatalog(file, collections, elements)) return {};
    const int found = dcc::FindByName(elements, name);
    return found < 0 ? std::nullopt : std::optional(elements[size_t(found)]);
}

bool dccComponentsDataFile_c::ExportElements(const std::string& modelCatalog, const std::string& target,
                                             const std::vector<std::string>& names, const std::string& modelFolder) {
    std::vector<std::string> collections;
    dccElements_t elements, exported;
    if (!ReadCatalog(modelCatalog, collections, elements)) return false;
    for (const std::string& name : names)
        if (const int found = dcc::FindByName(elements, name); found >= 0) dcc::MergeOne(exported, elements[size_t(found)], true);
    if (exported.empty()) return false;
    for (dccElement_s& element : exported) element.groups = {dccLabel("albl_All_")};
    std::string text;
    writeElements(text, exported, modelFolder);
    return !target.empty() && tools::SaveFile(target, text);
}

// --- Basics files

bool dccBasicsFile_c::ReadNames(const std::string& file, std::vector<std::string>& names) {
    const auto lines = readLines(file);
    if (!lines) return false;
    std::ranges::copy_if(*lines, std::back_inserter(names), [](const std::string& line) { return !line.empty(); });
    return true;
}

bool dccBasicsFile_c::WriteNames(const std::string& file, const std::vector<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += name + '\n';
    return !file.empty() && tools::SaveFile(file, text);
}

bool dccBasicsFile_c::AddNames(const std::string& file, const std::vector<std::string>& added) {
    std::vector<std::string> names;
    ReadNames(file, names);
    names.insert(names.end(), added.begin(), added.end());
    return WriteNames(file, names);
}

bool dccBasicsFile_c::ApplyBasics(const std::string& file, dccElements_t& elements) {
    std::vector<std::string> names;
    if (!ReadNames(file, names)) return false;
    std::unordered_map<std::string_view, dccElement_s*> firsts;
    for (dccElement_s& element : elements) firsts.try_emplace(element.name, &element);
    const std::string basics = dccLabel("albl_Basics_Search_result");
    for (const std::string& name : names)
        if (const auto found = firsts.find(name); found != firsts.end() && !found->second->HasGroup(basics))
            found->second->AddGroup(basics);
    return true;
}

bool dccBasicsFile_c::RemoveNames(const std::string& file, const std::vector<std::string>& removed) {
    std::vector<std::string> names;
    return !ReadNames(file, names) || !dcc::RemoveNames(removed, names) || WriteNames(file, names);
}
