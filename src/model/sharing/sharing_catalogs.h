#pragma once

// A shared model has catalogs of its own. What its packets need of them travels along, in their folder "Environment", and so do entries
// that the model uses and that have another content than the others know.

#include <functional>
#include <map>
#include <string>

bool shrSaveCatalogsIntoModel();                               // when sharing starts
int shrWriteChangedCatalogs(const std::string& packetFolder);  // 0 done, 1 what has changed is not known, 2 a file can't be written

bool shrHaveCatalogsChanged();
void shrRememberCatalogs();           // the others have the entries as they are now
void shrCommitCatalogs(bool isSent);  // as they were written last

class shrCatalogReadIn_c {  // of one packet. Unless it is kept, the profiles and materials are as before at its end
public:
    explicit shrCatalogReadIn_c(const std::string& packetFolder);
    ~shrCatalogReadIn_c();
    shrCatalogReadIn_c(const shrCatalogReadIn_c&) = delete;
    shrCatalogReadIn_c& operator=(const shrCatalogReadIn_c&) = delete;

    std::function<bool()> PrepareProfiles();  // reads their files; the answer takes them into the catalog. Null: one can't be read
    bool ReadOthers();                        // materials, bolts, bars
    bool Keep();                              // and saves all into the model

private:
    const std::string folder;
    bool isOpen = false, areBoltsChanged = false, areBarsChanged = false;
    std::map<std::string, std::string> before;
};
