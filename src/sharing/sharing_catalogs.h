#pragma once

// A shared model has catalogs of its own. Entries travel along in the folder "Environment" of its packets when the others don't know them,
// or with another content.

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/catalog_names.h"
#include "indexa/files.h"
#include "sharing/known_list.h"

bool shrSaveCatalogsIntoModel();                               // when sharing starts
int shrWriteChangedCatalogs(const std::string& packetFolder);  // 0 done, 1 what has changed is not known, 2 a file can't be written

// What objects of another model use comes from its folder into the catalogs of this one, where these lack it: "Profile OWN"
std::vector<std::string> shrTakeMissingEntries(const std::string& folder, const catalogs::EntryNames_s& used);

bool shrHaveCatalogsChanged();
void shrRememberCatalogs();                                 // the others have the entries as they are now
void shrCommitCatalogs(bool isSent);                        // as they were written last
void shrTakeBackCatalogs(const std::string& packetFolder);  // the others have lost the entries of this packet

struct shrCatalogEntry_s {
    std::string name, state;  // of its content
    model::CatalogNames_s names;
};

class shrCatalogReadIn_c {  // of one packet. Unless it is kept, the profiles and materials are as before at its end
public:
    explicit shrCatalogReadIn_c(const std::string& packetFolder);
    ~shrCatalogReadIn_c();
    shrCatalogReadIn_c(const shrCatalogReadIn_c&) = delete;
    shrCatalogReadIn_c& operator=(const shrCatalogReadIn_c&) = delete;

    std::function<bool()> PrepareProfiles();  // reads their files; the answer takes them into the catalog. Null: one can't be read
    bool ReadOthers();                        // materials, bolts, bars
    bool Keep();                              // and saves all into the model
    const std::vector<std::string>& GetKept() const { return kept; }        // entries that were changed here, too, and stay as they are
    const std::vector<std::string>& GetChanged() const { return changed; }  // that this model uses: "Profile OWN", and below it how
    const std::set<std::string>& GetResized() const { return resized; }     // profiles

private:
    std::function<bool()> PrepareProfiles(const std::string& from) const;
    bool ReadOthers(const std::string& from);
    void TakeBackOwn();

    const std::string folder;
    bool isOpen = false, areBoltsChanged = false, areBarsChanged = false;
    std::map<std::string, shrCatalogEntry_s> before, own;  // all entries, and those that this user has changed
    shrStates_t known;
    std::vector<std::string> kept, changed;
    std::set<std::string> resized;
};
