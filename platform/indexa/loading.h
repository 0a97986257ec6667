#pragma once

// The other catalogs' part in opening and closing. For the catalog's own sources.

#include <functional>
#include <set>
#include <string>

namespace catalogs {

bool LoadMaterials(const std::string& path);  // false: unreadable, told in the log
bool LoadScrews(const std::string& path);
bool LoadAssemblies(const std::string& path);
bool LoadRebars(const std::string& path);
bool LoadMeshes(const std::string& path);
void DropMaterials();
void DropBolts();
void DropReinforcement();

// A shared model has catalogs of its own since the sharing began. What the catalogs of all models have got since then comes into these.
class LaterEntries_c {
public:
    explicit LaterEntries_c(const std::string& modelFolder);
    ~LaterEntries_c();  // what has been seen doesn't come again when somebody deletes it
    LaterEntries_c(const LaterEntries_c&) = delete;
    LaterEntries_c& operator=(const LaterEntries_c&) = delete;

    // Before its own file is read. `read` is for files of this kind: nothing comes from one with broken lines.
    void Take(const std::string& own, const std::string& ofAllModels, const std::function<bool(const std::string& path)>& read);
    const std::set<std::string>& GetNames() const { return names; }

private:
    std::string list;  // the file; empty: the model isn't shared
    std::set<std::string> seen, names;
    bool haveChanged = false;
};
bool TakeProfiles(const std::string& own, const std::string& ofAllModels, const std::set<std::string>& names);

// Of what another model uses, and the open catalog lacks: what stands in the file comes, and is left in `names`.
void TakeMissingProfiles(const std::string& path, std::set<std::string>& names);
void TakeMissingMaterials(const std::string& path, std::set<std::string>& names);
void TakeMissingBolts(const std::string& screws, const std::string& assemblies, std::set<std::string>& names);

// The delivered catalog of the other units, inches or millimetres. A model that is opened there keeps what it was built with: names are
// looked up in it last, and no list shows it.
std::string CatalogOfOtherUnits(const std::string& name);  // its path; empty: none

}  // namespace catalogs
