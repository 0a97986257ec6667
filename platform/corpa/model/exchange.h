#pragma once

// Changes between models: sharing packets, import of another model, comparison, import plans. References travel as GUIDs; identifiers
// are given anew. What is read in comes in one step: any failure leaves the model as it was.

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "fundora/common.h"

class coCustomObject_c;

namespace model {

using common::SharingItem_s;

struct SharingResult_s {
    bool success = false;
    int error = 0;  // 0 none, 1 nothing to read, 2 not our format, 3 another baseline, 4 cannot be written
    std::vector<SharingItem_s> items;
};

class SharingHandler_c {
public:
    using ObjectCallback_t = std::function<int(coCustomObject_c*)>;  // a custom component has changed
    using ProfileCallback_t = std::function<bool()>;                 // the packet's profiles are wanted

    bool Start(const std::string& text);
    bool Exclude();
    SharingResult_s WriteOut(int mode, const std::string& folder = {}, const std::string& text = {});  // mode 0: only find out
    SharingResult_s CommitWriteOut(int mode, bool success, const std::string& folder);
    SharingResult_s ReadIn(int mode, const std::string& folder, ObjectCallback_t = {}, ProfileCallback_t = {});
    void PrepareReadIn();
    void CommitReadIn(bool success);  // false takes back what was read in
    bool CreateBackup(const std::string& folder);
    bool RestoreBackup(const std::string& folder);
    bool TakeText(const std::string&);  // a text of the service's, kept in the model
    bool GiveText(std::string&);
};

// What to do with a difference: 0 nothing, 1 insert, 2 change, 3 delete. Four rows for objects that are new, changed, deleted, unchanged in
// the plan, with three columns each for those that are new, changed, equal beside the model.
using PlanActions_t = std::array<int, 12>;
constexpr PlanActions_t usualPlanActions{1, 2, 0, 1, 2, 0, 0, 0, 3, 1, 2, 0};

class PlanService_c {  // import plans: another model beside the open one, whose differences are accepted or rejected one by one
public:
    int Find(const std::string& name, int type = 0);
    int Create(const std::string& name, int type);
    bool Select(int plan);
    bool Open(int plan);
    bool Import(const std::string& modelPath);  // fills the selected plan
    int Execute(int plan);                      // 1 ran, −1 cancelled, 0 failed
    void End(int result);                       // after a cancelled (0) or failed (1) run
    bool Close(bool save);
    int Count(const PlanActions_t&);
    bool Accept(int object, const PlanActions_t& = usualPlanActions);
    int AcceptAll(const PlanActions_t& = usualPlanActions);  // how many
    bool Reject(int object);
    int RejectAll();
    bool Ignore(int object);
    bool Unignore(int object);
    unsigned GetStatus(int object);  // 1 new, 2 changed, 4 deleted, 8 equal there, << 4 here; 0x100 ignored, 0x200 hidden
    int GetOpenPlan() const;
};

class ModelExchange_i {
public:
    std::unique_ptr<SharingHandler_c> CreateSharingHandler();                   // null without an open model
    bool GetSharingVersions(const std::string& fullModelName, int& a, int& b);  // equal: sharing is in force
    bool IsShared();
    bool HasRuntimeIds();
    bool CheckModel(const std::string& fullModelName);  // can be read and is ours
    bool HasIdsAboveMaximum() { return false; }
    bool CorrectMaximumId() { return true; }
    bool ConvertToRuntimeIds();  // nothing is renumbered: objects carry GUIDs
    void RefreshDerivedData();
    void RefreshCatalogs();
    void ResetCaches(int step = 0);

    // 0 done, 2 impossible, 3 identical, 6 was an autosave. An object that both have is replaced when the other one is newer.
    int ImportModel(const std::string& folder, const std::function<bool(int definition)>& takeDefinition, unsigned& errorBits);
    int CopyFromModel(const std::string& path, const std::string& phases, Ids_t& created);  // 1 done, 2 cannot be read, 0 nothing copied

    bool LoadComparison(const std::string& path);  // becomes database 3
    void CloseComparison();
    unsigned GetChangeFlags(int id);  // 1 new, 2 changed, 4 deleted, 8 equal; of an open plan: its status
    bool IsKnownObject(int id);
    int CompareDatabases(int a, int b);  // how many objects differ

    PlanService_c& Plans();
};

}  // namespace model
