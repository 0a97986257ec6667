#pragma once

// Component packages (".uel"): definitions of custom components and sketches on their way between models, with the files that belong to
// them. A package is a ZIP file with "package.json" (version, names, kinds, times), "definitions.db1" and the files.

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "fundora/common.h"

namespace catalogs {
class ClbReader_i;
}

class cieProgressFeedback_i : public common::ProcessControl_i, public common::ProgressFeedback_i {
public:
    virtual void Show() {}
    virtual void Hide() {}
};

class cieLogWriter_i {
public:
    virtual ~cieLogWriter_i() = default;
    virtual void Import(const std::string& name) = 0;
    virtual void Delete(const std::string& name) = 0;
    virtual void Succeeded(const std::string& name) = 0;
    virtual void Failed(const std::string& name) = 0;
    virtual void Skip() {}
    virtual void WriteLine(const std::string& text) = 0;  // with its line end
};

class cieLibraryComponent_i {  // the definition of the same name in the open model
public:
    virtual ~cieLibraryComponent_i() = default;
    virtual bool Exists() const = 0;
    virtual int64_t GetTime() const = 0;  // of its last change, seconds since 1970, UTC; 0 unknown
};

namespace model {

class PackageComponent_c {  // a component or sketch of a package
public:
    bool IsValid() const { return id != 0; }
    int GetId() const { return id; }  // in the package
    const std::string& GetName() const { return name; }
    int64_t GetTime() const { return time; }  // as above
    std::unique_ptr<cieLibraryComponent_i> GetLibraryComponent() const;
    void UpdateInstances(const std::function<void(int instance)>&) const;  // calls it for each one in the model

    int id = 0;
    std::string name;
    int64_t time = 0;
    bool isSketch = false;
};

class PackageContents_i {
public:
    virtual ~PackageContents_i() = default;
    virtual Ids_t GetIds() const = 0;                        // of the components
    virtual PackageComponent_c GetComponent(int) const = 0;  // not valid: unknown
};

class PackageWriter_i {
public:
    virtual ~PackageWriter_i() = default;
    virtual bool AddComponent(const std::string& name) = 0;   // connection, detail, seam; false: there is no such definition
    virtual bool AddCustomPart(const std::string& name) = 0;  // the same for these kinds
    virtual bool AddSketch(const std::string& name) = 0;
    virtual void AddProfileFile(const std::string& path) = 0;
    virtual void AddCompanionFile(const std::string& path) = 0;
    virtual void SetThumbnails(const std::vector<std::string>& paths) = 0;
    virtual bool Write() = 0;  // false: an old file of that name is as it was
};

class PackageReader_i {  // unpacked while it lives
public:
    virtual ~PackageReader_i() = default;
    virtual bool Open(cieProgressFeedback_i*) = 0;  // false: no package, damaged, or cancelled
    virtual bool IsVersionAccepted() = 0;
    virtual PackageContents_i& GetContents() = 0;
    // Takes definitions into the model, in place of those of the same name. How many; one that fails leaves the old definition.
    virtual int Import(std::span<const int> ids, cieProgressFeedback_i*, std::vector<PackageComponent_c>& imported) = 0;
    virtual std::string GetCatalogTextPath() = 0;  // the unpacked "…_ec_uel.txt"; empty: there is none
    virtual std::vector<PackageComponent_c> ListSketches() = 0;
    virtual std::vector<std::string> ListProfileTexts() = 0;  // paths of the unpacked ".lis" files
    virtual std::vector<std::string> ExportSketches(std::span<const int> ids, cieProgressFeedback_i*) = 0;  // into the model; their names
};

class ModelPackages_i {
public:
    std::vector<std::string> GetExportList(std::span<const std::string> names);  // with what they use, each once
    std::unique_ptr<PackageWriter_i> CreatePackageWriter(const std::string& path, const std::string& modelFolder);
    std::unique_ptr<PackageReader_i> CreatePackageReader(const std::string& path, const std::string& modelFolder, cieLogWriter_i&);
};

}  // namespace model
