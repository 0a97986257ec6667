/*
 * Lets .NET code list the profiles of the catalog, flat or as a tree, read the properties of one,
 * and write one, a branch or the whole catalog to files. Lists are built whole at the first call
 * and handed out by `dotcatEnumerate`. Tree paths are made of labels in the user's language joined
 * by '|': `addBranch` builds them, and `FindProfileTreeNode` follows such a path back to its rule
 * for export. `writeProfile` relies on fields of the record that `selectProfile` fills in.
 */
#include <string>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "catalogs/profiles/profile_export.h"
#include "fundora/directory.h"
#include "indexa/files.h"
#include "indexa/profile_manager.h"
#include "openapi/catalogs/catalog_lists.h"

namespace {

struct Entry_s {
    std::string text;  // of the tree the whole path
    int code;
};

// Needs the catalog, which `listProfiles` has checked. A kind outside 0 to 2 lets nothing pass, so
// a tree list of such a kind is empty.
bool ProfileNamePassesKind(int kind, const std::string& name) {
    const bool isParametric = profiles()->IsParametricProfile(name), hasSections = profiles()->IsMultiCSProfile(name);
    switch (kind) {
        case 0: return isParametric || hasSections || profiles()->IsLibraryProfile(name);
        case 1: return isParametric;
        case 2: return hasSections;
        default: return false;
    }
}

void addBranch(const pdbProfileTreeRule_t* rule, const std::string& above, int kind, std::vector<Entry_s>& entries) {
    // Goes along the neighbours in this loop and down by recursion, so the profiles of the
    // branches below a rule come before its own.
    for (; rule; rule = rule->next.get()) {
        // The path ends with '|', so names are simply appended: "Steel profiles|", then "Steel
        // profiles|HEA|", then "Steel profiles|HEA|HEA300".
        const std::string path = above + diaGetLabelText(rule->name.c_str()) + '|';
        addBranch(rule->children.get(), path, kind, entries);
        for (const pdbProfileTreeItem_t* item = rule->items.get(); item; item = item->next.get())
            if (ProfileNamePassesKind(kind, item->name))
                entries.push_back({path + item->name, profiles()->IsParametricProfile(item->name)});
    }
}

std::vector<Entry_s> listProfiles(const dotcatProfileList_t& record) {
    std::vector<Entry_s> entries;
    if (!profiles()) return entries;
    if (record.isTree) {
        const auto tree = profiles()->GetProfileTree("", true);
        if (tree && tree->IsValid()) addBranch(tree->Root(), "", record.kind, entries);
    } else if (record.kind >= 0 && record.kind <= 2) {
        // Another kind leaves the list empty, and the caller gets 0.
        for (const auto& [name, code] : profiles()->ListProfiles(record.kind)) entries.push_back({name, int(code)});
    }
    return entries;
}

void putProfile(const Entry_s& entry, int i, dotcatProfileList_t& record) {
    // The name is what follows the last '|': "HEA300" of "Steel profiles|HEA|HEA300". The list
    // isn't made again for later pieces, so the caller has to keep isTree as it was at the first
    // call.
    const std::string name = record.isTree ? entry.text.substr(entry.text.rfind('|') + 1) : entry.text;
    if (record.isTree) dotWrite(record.paths[i], entry.text);
    dotWrite(record.names[i], name);
    record.codes[i] = entry.code;
    if (int type = 0; profiles()->GetProfileType(name, type)) record.values[i] = type;
}

int selectProfile(dotcatProfileItem_t& record) {
    const std::string name = dotRead(record.name);
    int type = 0, subType = 0;
    // All checks come before the first write, so the record is unchanged when the result is 0.
    if (!profiles() || (record.isParametric != 0 && record.isParametric != 1)) return 0;
    const bool isKnown = record.isParametric ? profiles()->IsParametricProfile(name) || profiles()->IsParametricProfileName(name)
                                             : profiles()->IsValidProfileName(name);
    if (!isKnown || !profiles()->GetProfileTypeAndSubType(name, 1, type, subType) || !type) return 0;
    // A name can be valid without being in the library, as parametric ones with their sizes are;
    // with isParametric 0 these are refused, except for profiles that users have defined.
    if (!record.isParametric && type != pdbDefinedProfile && !profiles()->IsLibraryProfile(profiles()->ConvertProfileName(name)))
        return 0;  // "PL10*200"

    const auto item = profiles()->GetProfileByName(name);
    record.type = type;
    record.subType = subType;
    // Several cross sections are tested before the sketch, so a profile that is both gets 2; 3 is
    // what remains.
    record.userClass = type != pdbDefinedProfile ? 0 : profiles()->IsMultiCSProfile(name) ? 2 : profiles()->IsSketchedProfile(name) ? 1 : 3;
    record.sectionCount = item ? item->GetCrossSectionCount() : 1;
    dotWrite(record.description, profiles()->GetSubTypeDescription(type, subType));
    for (int kind = 0; kind < 3; ++kind) {
        auto& table = record.parameters[kind];
        table.count = 0;
        // Sections count from 1, and at least one is asked for even if the item tells 0.
        for (int section = 1; section <= std::max(record.sectionCount, 1); ++section) {
            std::vector<pdbProfileParameter_t> parameters;
            if (!profiles()->GetProfileProperties(kind, name, section, parameters)) continue;
            for (const pdbProfileParameter_t& parameter : parameters) {
                // The 50 places are shared by all sections of a kind. Three sections with 20
                // parameters each fill 20, 20 and 10; the rest of the third is dropped without
                // notice.
                if (table.count == int(std::size(table.values))) break;
                dotcatProfileParameter_t& value = table.values[table.count++];
                dotWrite(value.name, parameter.name);
                dotWrite(value.label, parameter.label);
                dotWrite(value.text, parameter.text);
                value.value = parameter.value;
                value.kind = parameter.kind;
                value.group = section;
            }
        }
    }
    // The name given by the caller is replaced by its converted form.
    dotWrite(record.name, profiles()->ConvertProfileName(name));
    return 1;
}

int findPrefix(dotcatProfileItem_t& record) {
    const std::string prefix = profiles() ? profiles()->GetParametricProfilePrefix(record.subType) : "";
    // Written even when it is empty, so an unknown subtype clears the name and returns 0.
    dotWrite(record.name, prefix);
    return !prefix.empty();
}

int writeProfile(const dotcatProfileItem_t& item, const char& file) {
    const std::string name = dotRead(item.name);
    catalogs::ClbProfileExportInfo_s definition;
    // Both fields are as `selectProfile` leaves them for a profile made by a definition; such a
    // profile is written from its definition, others by the exporter.
    const bool isDefinition = item.isParametric == 0 && item.userClass == 3;
    if (!isDefinition) return dpmProfileExport_c(profiles()).ExportProfile(&file, name);
    if (!profiles() || !profiles()->GetClbProfileExportInfo(name, definition)) return 0;
    model::catalogs::WriteClbProfileToFile(definition, &file);
    return 1;
}

// The rule with this path in the user's language, "Steel profiles|HEA"; null: there is none.
const pdbProfileTreeRule_t* FindProfileTreeNode(const pdbProfileTreeRule_t* rule, std::string_view path) {
    for (; rule; rule = rule->next.get()) {
        const std::string_view label = diaGetLabelText(rule->name.c_str());
        if (path == label) return rule;
        // The '|' must follow at once, so that the label "HE" doesn't match "HEA|HEA300". Reading
        // that character is within the path, as a path that starts with the label but isn't equal
        // to it is longer.
        if (!path.starts_with(label) || path[label.size()] != '|') continue;
        // For "Steel profiles|HEA" the label has 14 characters, and "HEA" is looked for among the
        // children. If it isn't there, the search goes on with the neighbours, as another rule may
        // have the same label.
        if (const auto* found = FindProfileTreeNode(rule->children.get(), path.substr(label.size() + 1))) return found;
    }
    return nullptr;
}

int writeTree(const char& path, const char& file) {
    const dpmProfileExport_c writer(profiles());
    if (!path) return writer.ExportCatalogToFile(&file);
    // `rule` points into the tree, so the tree is held until the export is done.
    const auto tree = profiles() ? profiles()->GetProfileTree("", true) : nullptr;
    const pdbProfileTreeRule_t* rule = tree && tree->IsValid() ? FindProfileTreeNode(tree->Root(), &path) : nullptr;
    if (!rule) return 0;
    const std::string base = tools::GetFileName(&file);
    // A base of "beams" gives "beams.profiles.lis", "beams.profiles.clb" and so on. A base that
    // already ends with ".profiles.lis" is kept for that file, while the others get their endings
    // appended to it.
    const auto named = [&](const char* usual) { return base.ends_with(std::string(".") + usual) ? base : base + '.' + usual; };
    const dpmExportTarget_t target{tool_get_dir_from_filename(&file), named("profiles.lis"), named("profiles.clb"), named("profiles.uel"),
                                   named("rules.lis")};
    return writer.ExportRulesToFolder(target, rule, false);
}

}  // namespace

int dotcatExportEnumerateProfiles(dotcatProfileList_t* list) {
    return dotServe([](dotcatProfileList_t& record) { return dotcatEnumerate<Entry_s>(record, listProfiles, putProfile); }, list);
}
int dotcatExportSelectProfileItem(dotcatProfileItem_t* item) { return dotServe(selectProfile, item); }
int dotcatExportGetParametricProfilePrefixFromSubtype(dotcatProfileItem_t* item) { return dotServe(findPrefix, item); }
int dotcatExportProfileItemToFile(dotcatProfileItem_t* item, const char* file) { return dotServe(writeProfile, item, file); }
int dotcatExportProfileTreeToFile(const char* path, const char* file) { return dotServe(writeTree, path, file); }
