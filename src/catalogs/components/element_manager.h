#pragma once

// The catalog of components: what it contains, and what the user keeps in the open model: collections, keywords, pictures, basic
// components. A change reads the model's catalog file, changes it and writes it. Operations answer false when nothing was stored.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "catalogs/components/catalog_files.h"
#include "catalogs/components/element.h"

enum dccSort_e {  // pairs: the second one is the reverse of the first
    dccSortName = 2,
    dccSortNameDown,
    dccSortNumber,
    dccSortNumberDown,
    dccSortKind,
    dccSortKindDown,
    dccSortKeywords,
    dccSortKeywordsDown
};

std::string dccPluginOf(const std::string& shownName);  // "" no plug-in is shown so

constexpr char dccAllCollections[] = "ALL COLLECTIONS";

class dccElementManager_c {
public:
    using Names_t = std::vector<std::string>;

    bool InitializePaths() { return paths.Initialize(); }  // after another model was opened; see dccElementManagerPaths_c
    void ResetModelPaths() { paths.ResetModel(); }
    const std::string& GetModelCatalogFile() const { return paths.ModelCatalog(); }
    bool IsModelCatalogWritable() const;

    // What the program and the shared files offer. With dccAllCollections the model's catalog file also gets what is new in the model.
    bool LoadCatalog(const std::string& collection, Names_t& collections, dccElements_t&);
    bool ReadModelCatalog(Names_t& collections, dccElements_t&) const;  // both append
    bool ReadModelCollections(Names_t& collections) const;
    bool SaveModelCatalog(const Names_t& collections, const dccElements_t&) const;
    void MarkBasicComponents(dccElements_t&) const;  // by the basics file of model, project, firm or system
    std::string GetComponentAttributeFile(int number);

    // Elements that contain one of the words become the search result. Words with *, ? or [ fit the whole text, numbers the shown number.
    static bool SearchText(const std::string& words, dccElements_t&);

    static bool FindByNumber(int number, const dccElements_t&, dccElement_s& found);
    static bool FindElement(const dccElement_s&, const dccElements_t&, dccElement_s& found);
    static bool FindElements(const dccElements_t& selection, const dccElements_t&, dccElements_t& found);
    static bool HasCollection(const std::string& name, const Names_t& collections);
    static bool GetSelectedComponent(int& number, std::string& name);  // in the model

    void SortElements(dccElements_t&) const;
    void SetSortMode(int mode) { sortMode = mode; }
    int GetSortMode() const { return sortMode; }

    // "shown" is all that the dialog offers: elements come from there as long as the model's file doesn't have them.
    bool AddCollection(const std::string& name, const Names_t& collections);  // false also for one that exists
    bool RemoveCollection(const std::string& name, const Names_t& collections, const dccElements_t& shown);
    bool ChangeCollection(const dccElements_t& selection, const std::string& name, const Names_t& collections, const dccElements_t& shown,
                          bool isRemoving);
    bool StoreGroupAsCollection(const std::string& group, const std::string& name, const std::string& search, const dccElements_t& shown);
    bool SetKeywords(const dccElements_t& selection, const std::string& keywords, const dccElements_t& shown, bool isReplacing);
    bool SetThumbnail(const dccElement_s&, const std::string& picture, const dccElements_t& shown);
    bool RemoveElement(const std::string& name);  // a custom component or profile, also as published with saved settings
    bool RemoveEntry(const dccElement_s&);        // only this one

    // Between models
    bool ExportElements(const Names_t& names, const std::string& targetFile);
    bool ImportElement(const std::string& name, const std::string& catalogFile, const std::string& picture);  // "" as the file says
    bool AddProfileElement(const std::string& profile);

    void SetNewThumbnailName(const std::string& component) { newThumbnail = component; }  // its picture lies in the model's folder now

private:
    struct ModelCatalog_s {
        Names_t collections;
        dccElements_t elements;
    };
    ModelCatalog_s Read() const;
    bool Remove(const std::function<bool(const dccElement_s&)>& isGone);
    // Only what differs from the catalogs that all models share is kept.
    bool Store(ModelCatalog_s&, const dccElements_t& changed, const dccElements_t& shown) const;
    dccElements_t ScanModel();

    dccElementManagerPaths_c paths;
    int sortMode = dccSortName;
    std::string newThumbnail;
};
