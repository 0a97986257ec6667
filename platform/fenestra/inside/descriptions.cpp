/*
 * Reads description files and turns what they describe into objects of the tree. ReadDescription
 * loads and parses the whole file before Define touches the tree, so a file that does not parse
 * changes nothing. Each outermost object is then added, merged into the old one or exchanged for
 * it, and AdoptToolbars runs last. ReadDescriptions does this for the files below a folder, once
 * per found folder path.
 */
#include "fenestra/inside/descriptions.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <unordered_set>

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/toolbars.h"
#include "fundora/file.h"
#include "fundora/text_order.h"
#include "os/path.h"
#include "ulmen/display.h"

namespace fenestra {
namespace {

void Fill(Object_s& object, const ail::Object_s& described);

void Add(Object_s& parent, const ail::Object_s& described) { Fill(AddObject(parent, described.cls, described.name), described); }

// A menu entry or tool button that says nothing else starts the action of its own name.
bool NamesAction(const ail::Object_s& described) {
    return (described.cls == "suboption" || described.cls == "toolbutton") && described.children.empty() &&
           std::ranges::none_of(std::array{"ACTION", "CALLBACK", "COMMAND", "METHOD"},
                                [&](const char* name) { return described.Find(name); });
}

void Fill(Object_s& object, const ail::Object_s& described) {
    object.attributes.reserve(described.attributes.size());
    for (const auto& [name, value] : described.attributes) object.attributes.push_back({name, value});
    if (NamesAction(described)) object.attributes.push_back({"ACTION", described.name});
    for (const ail::Object_s& child : described.children) Add(object, child);
}

Object_s* FindOld(const ail::Object_s& described) {
    if (described.name.empty()) return nullptr;
    if (described.cls == "toolbar") return SearchObject(Root(), "toolbar", described.name);  // may stand in the main frame
    return SearchRoot(described.cls, described.name);
}

void Define(const ail::Object_s& described, CheckDefinition_t check) {
    Object_s* old = FindOld(described);
    if (!old) return Add(Root(), described);
    if (old->Is("globals") || old->Is("frame")) {  // one of each: what is told anew wins
        for (const auto& [name, value] : described.attributes) SetAttribute(*old, name, value);
        return;
    }
    // The new object is filled in beside the old one, under the same parent, so check sees it
    // complete while both still exist.
    Object_s& made = AddObject(*old->parent, described.cls, described.name);
    Fill(made, described);
    // Ids are taken before check runs, as it could remove either object and leave these references
    // dangling.
    const int oldId = old->id, madeId = made.id;
    // Without a check, as from ReadDescriptions, the new object replaces the old one.
    const bool keepsOld = check && check(madeId, described.name.c_str());
    if (Object_s* loser = FindObject(keepsOld ? madeId : oldId)) RemoveObject(*loser);  // displayed dialogs outlive their definition
}

void ReportUnknown(const std::string& path, const std::vector<ail::Object_s>& objects) {
    for (const ail::Object_s& object : objects) {
        if (!ail::IsKnownClass(object.cls)) kitDisplay("Warning: %s:%d: unknown class %s\n", path.c_str(), object.line, object.cls.c_str());
        ReportUnknown(path, object.children);
    }
}

}  // namespace

bool ReadDescription(const std::string& wanted, CheckDefinition_t check) {
    const std::string path = os::FindPath(wanted).value_or(wanted);
    const auto text = tools::LoadFile(path);
    if (!text) {
        kitDisplay("Error: %s cannot be read\n", path.c_str());
        return false;
    }
    std::vector<ail::Object_s> objects;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    // An included name is joined to the folder of this file, and is not searched for with
    // FindPath.
    const auto include = [&](const std::string& name) { return tools::LoadFile((folder / name).string()); };
    if (std::string error; !ail::Parse(*text, objects, error, include)) {
        kitDisplay("Error: %s:%s\n", path.c_str(), error.c_str());
        return false;
    }
    ReportUnknown(path, objects);
    for (const ail::Object_s& object : objects) Define(object, check);
    AdoptToolbars();
    return true;
}

bool ReadDescriptions(const std::string& wanted) {
    static std::unordered_set<std::string> known;
    const auto folder = os::FindPath(wanted);
    // The folder is noted before it is read, so a second call returns true at once, even when a
    // file failed the first time.
    if (!folder || !known.insert(*folder).second) return true;
    std::vector<std::string> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(*folder, error))
        if (entry.path().extension() == ".ail") files.push_back(entry.path().string());
    // The iterator promises no order, and later files replace or extend objects of earlier ones;
    // sorting makes the result repeatable.
    std::ranges::sort(files, tools::NaturalLess);
    bool isComplete = true;
    // The &= still calls ReadDescription after a failure, so one bad file does not keep the others
    // out.
    for (const std::string& file : files) isComplete &= ReadDescription(file, nullptr);
    return isComplete;
}

}  // namespace fenestra
