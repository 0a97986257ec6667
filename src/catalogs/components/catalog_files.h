#pragma once

// The files that the catalog is made of. ComponentCatalog.txt lies in the folders of system, firm, project and model:
//
//     COLLECTION <tab> Stairs <tab>
//
//     101 <tab> End plate <tab> All|Stairs| <tab> steel|deck     groups, keywords
//     THUMBNAIL <tab> picture.bmp                                of the element above, as the next
//     ATTRIBUTE_FILE <tab> saved settings
//
// A basics file names the basic components, one a line. Readers append; they answer false when there is no such file.

#include <optional>
#include <string>
#include <vector>

#include "catalogs/components/element.h"

class dccElementManagerPaths_c {
public:
    bool Initialize();  // system, firm and project once, the model's whenever another one is open. False: no catalog of system or model
    void ResetModel() { modelCatalog.clear(); }

    const std::string& SystemCatalog() const { return systemCatalog; }
    const std::string& SystemBasics() const { return systemBasics; }
    const std::string& FirmCatalog() const { return firmCatalog; }
    const std::string& FirmBasics() const { return firmBasics; }
    const std::string& ProjectCatalog() const { return projectCatalog; }
    const std::string& ProjectBasics() const { return projectBasics; }
    const std::string& ModelCatalog() const { return modelCatalog; }
    const std::string& ModelBasics() const { return modelBasics; }
    const std::string& ModelFolder() const { return modelFolder; }

private:
    std::string systemCatalog, systemBasics, firmCatalog, firmBasics, projectCatalog, projectBasics, modelCatalog, modelBasics, modelFolder;
};

bool dccIsFileText(const std::string& text);  // may be a name, group or keyword: it breaks no line

class dccComponentsDataFile_c {
public:
    static bool WriteCatalog(const std::string& file, const std::string& modelFolder, const std::vector<std::string>& collections,
                             const dccElements_t&);
    static bool ReadCatalog(const std::string& file, std::vector<std::string>& collections, dccElements_t&);
    static bool MergeSharedCatalog(const std::string& file, std::vector<std::string>& collections, dccElements_t&);  // it wins
    static bool ReadCollections(const std::string& file, std::vector<std::string>& collections);
    static std::optional<dccElement_s> ReadElementByName(const std::string& file, const std::string& name);
    // Without their groups. False also when the model's catalog has none of these names.
    static bool ExportElements(const std::string& modelCatalog, const std::string& target, const std::vector<std::string>& names,
                               const std::string& modelFolder);
};

class dccBasicsFile_c {
public:
    static bool ReadNames(const std::string& file, std::vector<std::string>& names);
    static bool WriteNames(const std::string& file, const std::vector<std::string>& names);
    static bool AddNames(const std::string& file, const std::vector<std::string>& names);
    static bool ApplyBasics(const std::string& file, dccElements_t&);  // the named ones join the group of basic components
    static bool RemoveNames(const std::string& file, const std::vector<std::string>& names);  // false: it could not be written
};
