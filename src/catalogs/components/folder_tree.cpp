/*
 * Keeps a tree of folders in memory, reads and writes it as text with a path per line, and carries
 * out the changes a user makes to it. Callers hold ids rather than pointers: a method looks its
 * folder up with Find, gets at the siblings through ParentOf, and then changes the vector that
 * holds them. Inserting or erasing moves folders in that vector, so a pointer from Find lasts only
 * until the next change. Ids come from nextId and aren't used again until Parse starts over.
 * Changes stay in memory until Save is called.
 */
#include "catalogs/components/folder_tree.h"

#include <algorithm>
#include <charconv>

#include "base/tools/dstring.h"
#include "fundora/file.h"
#include "plana/drawings.h"

namespace {

constexpr char fileName[] = "ComponentCatalogTreeView.txt", componentWord[] = "COMPONENT";

// A slash separates, so that names write theirs in another way.
std::string encoded(std::string text) {
    StdStringReplaceAll(text, "/", "%2F");
    return text;
}

std::string decoded(std::string text) {
    StdStringReplaceAll(text, "%2F", "/");
    return text;
}

auto named(const std::vector<dccFolder_s>& folders, const std::string& name) {
    return std::ranges::find(folders, name, &dccFolder_s::name);
}

bool hasFolder(const std::vector<dccFolder_s>& folders, const std::string& name) { return named(folders, name) != folders.end(); }

dccFolder_s* find(std::vector<dccFolder_s>& folders, int id) {
    for (dccFolder_s& folder : folders) {
        if (folder.id == id) return &folder;
        if (dccFolder_s* const below = find(folder.children, id)) return below;
    }
    return nullptr;
}

// Goes down the tree with the path so far, so that each line is complete in itself. A folder
// without entries gets a line of its own even when it has children; one with entries is known from
// their lines.
void write(const std::vector<dccFolder_s>& folders, const std::string& parentPath, std::string& text) {
    for (const dccFolder_s& folder : folders) {
        if (folder.isFixed) continue;
        const std::string path = parentPath + '/' + folder.name;
        if (folder.entries.empty()) text += path + '\n';
        for (const dccFolderEntry_s& entry : folder.entries) {
            text += path + '/' + componentWord + '/' + std::to_string(entry.number) + '/' + encoded(entry.first);
            text += (entry.second.empty() ? "" : '/' + encoded(entry.second)) + '\n';
        }
        write(folder.children, path, text);
    }
}

std::string storedText() {
    const std::string path = drawings::Drawings_i::Get()->FindAttributeFile(fileName, nullptr, "r");
    return path.empty() ? "" : tools::LoadFile(path).value_or("");
}

}  // namespace

// The attribute file decides the form: with one, second takes the element's name, without one it
// stays empty. Element() reads this backwards, so an empty second means that first is the name,
// and otherwise first is the attribute file.
dccFolderEntry_s dccFolderEntry_s::Of(const dccElement_s& element) {
    return {element.number, element.ShownName(), element.attributeFile.empty() ? "" : element.name};
}

dccElement_s dccFolderEntry_s::Element() const {
    dccElement_s element;
    element.number = number;
    element.name = second.empty() ? first : second;
    if (!second.empty()) element.attributeFile = first;
    return element;
}

// A slash would split the name in two when the file is read, a line break would end its line, and
// the component word would turn the rest of the path into an entry. Unlike the names of entries,
// folder names are written unencoded.
bool dccIsFolderName(const std::string& name) { return !name.empty() && name != componentWord && name.find_first_of("/\n\r") == name.npos; }

// --- The file

bool dccFolderTree_c::Load() { return Parse(storedText()); }

bool dccFolderTree_c::Save() const {
    const std::string text = Text();
    if (storedText() == text) return true;  // a file that stays as it is doesn't go to the others of a shared model
    const std::string path = drawings::Drawings_i::Get()->FindAttributeFile(fileName, nullptr, "w");
    return !path.empty() && tools::SaveFile(path, text);
}

// With /Stairs/Steel/COMPONENT/1012/Stair joint, Stairs and Steel are found or added, each below
// the one before; the word then makes 1012 the number and Stair joint first, while second lies
// past the end and stays empty. Lines with the same path meet in one folder.
bool dccFolderTree_c::Parse(const std::string& text) {
    top.clear();
    nextId = 1;
    for (const std::string& line : StdStringSplit(text, '\n', false)) {
        const std::vector<std::string> parts = StdStringSplit(line.substr(0, line.find('\r')), '/', false);
        std::vector<dccFolder_s>* folders = &top;
        dccFolder_s* folder = nullptr;
        for (size_t i = 0; i < parts.size(); ++i) {
            if (parts[i] == componentWord) {
                const auto part = [&](size_t behind) { return i + behind < parts.size() ? decoded(parts[i + behind]) : std::string(); };
                dccFolderEntry_s entry{0, part(2), part(3)};
                const std::string number = part(1);
                // Text that isn't a number leaves the 0 from above.
                std::from_chars(number.data(), number.data() + number.size(), entry.number);
                if (folder && !entry.first.empty()) folder->entries.push_back(entry);
                break;
            }
            if (!hasFolder(*folders, parts[i])) {
                Add(*folders, folders->size());
                folders->back().name = parts[i];
            }
            folder = &(*folders)[size_t(named(*folders, parts[i]) - folders->begin())];
            folders = &folder->children;
        }
    }
    return !top.empty();
}

std::string dccFolderTree_c::Text() const {
    std::string text;
    write(top, "", text);
    return text;
}

// --- Finding

dccFolder_s* dccFolderTree_c::Find(int id) { return id ? find(top, id) : nullptr; }

// A 0 from a deeper level means not found there, so the search goes on. This works because ids
// start at 1 and a nested folder can't have the parent 0.
int dccFolderTree_c::ParentOf(int id) {
    const auto search = [&](const auto& self, const std::vector<dccFolder_s>& folders, int parent) -> int {
        for (const dccFolder_s& folder : folders) {
            if (folder.id == id) return parent;
            if (const int found = self(self, folder.children, folder.id)) return found;
        }
        return 0;
    };
    return search(search, top, 0);
}

std::vector<dccFolder_s>* dccFolderTree_c::Siblings(int id) {
    if (!Find(id)) return nullptr;
    dccFolder_s* const parent = Find(ParentOf(id));
    return parent ? &parent->children : &top;
}

int dccFolderTree_c::FindByPath(const std::string& path) {
    const std::vector<dccFolder_s>* folders = &top;
    int id = 0;
    for (const std::string& name : StdStringSplit(path, '/', false)) {
        const auto found = named(*folders, name);
        if (found == folders->end()) return 0;
        id = found->id;
        folders = &found->children;
    }
    return id;
}

std::string dccFolderTree_c::PathOf(int id) {
    std::string path;
    for (; const dccFolder_s* folder = Find(id); id = ParentOf(id)) path = folder->name + '/' + path;
    return path;
}

bool dccFolderTree_c::IsNameTaken(int id, const std::string& name) {
    const std::vector<dccFolder_s>* const siblings = Siblings(id);
    return siblings && hasFolder(*siblings, name);
}

// --- Changing

int dccFolderTree_c::Add(std::vector<dccFolder_s>& folders, size_t place) {
    const std::string base = dccLabel("albl_New_folder");
    std::string name = base;
    for (int n = 2; hasFolder(folders, name); ++n) name = base + " (" + std::to_string(n) + ')';
    folders.insert(folders.begin() + ptrdiff_t(place), {nextId, name, false, {}, {}});
    return nextId++;
}

int dccFolderTree_c::AddBeside(int id) {
    std::vector<dccFolder_s>* const siblings = Siblings(id);
    // Refusing fixed folders here keeps the one with the collections last at the top, where
    // SetCollections looks for it.
    if (!siblings || Find(id)->isFixed) return 0;
    return Add(*siblings, size_t(std::ranges::find(*siblings, id, &dccFolder_s::id) - siblings->begin()) + 1);
}

int dccFolderTree_c::AddBelow(int id) {
    dccFolder_s* const folder = Find(id);
    return folder && !folder->isFixed ? Add(folder->children, folder->children.size()) : 0;
}

bool dccFolderTree_c::Rename(int id, const std::string& name) {
    dccFolder_s* const folder = Find(id);
    if (!folder || folder->isFixed || !dccIsFolderName(name) || IsNameTaken(id, name)) return false;
    folder->name = name;
    return true;
}

int dccFolderTree_c::Remove(int id) {
    std::vector<dccFolder_s>* const siblings = Siblings(id);
    if (!siblings || Find(id)->isFixed) return 0;
    const int parent = ParentOf(id);
    // Of the siblings 4, 5 and 6, removing 5 answers 6, and removing 6 answers 5. When none is
    // left it is the parent, or 0 at the top.
    const auto next = siblings->erase(std::ranges::find(*siblings, id, &dccFolder_s::id));
    if (siblings->empty()) return parent;
    return next != siblings->end() ? next->id : siblings->back().id;
}

// --- Copying and moving

bool dccFolderTree_c::Copy(int id) {
    const dccFolder_s* const folder = Find(id);
    if (!folder) return false;
    clipboard = *folder;
    isCut = false;
    return true;
}

bool dccFolderTree_c::Cut(int id) {
    const dccFolder_s* const folder = Find(id);
    if (!folder || folder->isFixed) return false;
    clipboard = *folder;
    isCut = true;
    return true;
}

std::string dccFolderTree_c::PasteName(int target) {
    const dccFolder_s* const folder = Find(target);
    if (!folder || folder->isFixed || !clipboard.id) return "";
    const bool isBesideItself = ParentOf(clipboard.id) == target;
    // A cut folder can't go where it already is, nor into itself or below itself: Paste first
    // removes it with all its children, and the target would go too. It may also have been deleted
    // since it was cut.
    if (isCut && (isBesideItself || !Find(clipboard.id) || find(Find(clipboard.id)->children, target) || clipboard.id == target)) return "";
    std::string name = clipboard.name;
    // Only a copy next to its original needs this: Steel becomes "Copy of Steel", then "Copy(2) of
    // Steel". Elsewhere the name stays, even when it is taken, and Paste replaces the folder that
    // has it.
    for (int n = 1; !isCut && isBesideItself && hasFolder(folder->children, name); ++n)
        name = (n == 1 ? "Copy" : "Copy(" + std::to_string(n) + ')') + " of " + clipboard.name;
    return name;
}

// A copy needs ids of its own, or Find would stop at whichever folder comes first. Clearing
// isFixed makes a copied collection an ordinary folder, which Text() then writes.
void dccFolderTree_c::Renumber(dccFolder_s& folder) {
    folder.id = nextId++;
    folder.isFixed = false;
    for (dccFolder_s& child : folder.children) Renumber(child);
}

bool dccFolderTree_c::Paste(int target, const std::string& name) {
    if (name.empty() || PasteName(target).empty()) return false;
    dccFolder_s pasted = isCut ? *Find(clipboard.id) : clipboard;
    if (isCut) {
        // The target is looked up only after this, as erasing can move it. The emptied clipboard
        // lets a cut folder be pasted once, a copy any number of times.
        Remove(clipboard.id);
        clipboard = {};
    }
    Renumber(pasted);
    pasted.name = name;
    std::vector<dccFolder_s>& folders = Find(target)->children;
    if (const auto old = named(folders, name); old != folders.end())
        folders[size_t(old - folders.begin())] = std::move(pasted);
    else
        folders.push_back(std::move(pasted));
    return true;
}

// Earlier collections go first, so an empty list just removes them.
void dccFolderTree_c::SetCollections(const std::vector<std::string>& names) {
    if (!top.empty() && top.back().isFixed) top.pop_back();
    if (names.empty()) return;
    dccFolder_s collections{nextId++, dccLabel("albl_Search_results"), true, {}, {}};
    for (const std::string& name : names) collections.children.push_back({nextId++, name, true, {}, {}});
    top.push_back(std::move(collections));
}
