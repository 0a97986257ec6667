#pragma once

// Reference models: foreign files shown in the model. The objects (48) belong to the object side, their content to the import library.

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/record.h"

namespace Intakor {
struct ReferenceFile;
}

namespace model {

struct ReferenceAttributes_s {
    int id = 0;
    std::vector<std::pair<std::string, std::string>> texts;
    std::vector<std::pair<std::string, int>> integers;
    std::vector<std::pair<std::string, double>> doubles;
};

class ReferenceService_c {
public:
    std::string NormaliseFile(const std::string& path);  // relative to the model folder where it lies inside
    bool WriteAttributes(int id, const std::vector<std::pair<std::string, std::string>>& texts,
                         const std::vector<std::pair<std::string, int>>& integers,
                         const std::vector<std::pair<std::string, double>>& doubles);
    std::vector<ReferenceAttributes_s> GetAttributes(std::span<const int>);
    bool Compare(int id, const std::string& file, const bool option[4]);
    bool SetState(int id, const std::string& name, int state);
    bool Load(int id);
};

class HierarchyService_c {  // the tree inside a reference model
public:
    int GetParent(int id);
};

class ModelReferences_i {
public:
    Ids_t GetReferenceModels();
    Ids_t GetReferenceModelsOf(const std::string& file);
    Ids_t GetReferenceObjects(int model);
    std::unique_ptr<ReferenceService_c> CreateReferenceService();
    std::shared_ptr<const Intakor::ReferenceFile> GetContent(int referenceModel);  // null while it is not read
    bool SetComparison(int model, int mode, const std::string& file);              // mode 1 compare, 0 end
    void RefreshReferences();
    void RefreshReferenceViews();
    void LoadReferenceCache();
    std::unique_ptr<HierarchyService_c> CreateReferenceHierarchy();
};

}  // namespace model
