#pragma once

// Checks, repairs and dumps of the whole model, switches of the debug menu, reports of operations.

#include <functional>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "fundora/search_tree.h"

namespace model {

struct FailedComponent_s {
    int id = 0;
    std::string name, reason;
};

class ModelTest_i {  // switches by the name of their menu check
public:
    void Set(const std::string& check, int value);
    int Get(const std::string& check);  // 0 unless set
    void PrintCacheStatistics();
    void DumpCacheStatistics();
    void ClearCacheStatistics();
    void ClearCache();
};

class ModelDiagnostics_i {
public:
    // An argument "1" or …CORRECT… repairs. log 1 written to "check_database.log", 2 cannot be written, 3 fine; correction 0 none, 1 done,
    // 2 impossible.
    bool CheckDatabase(const char* argument, int& log, int& correction);
    int CountProblems(int = 0, int = 0, int = 0);
    bool WriteDump(const std::string& file = "model.dmp");  // one line for each object and field, sorted: to compare models
    bool ReadDump();                                        // of that name; a broken line changes nothing

    int AddCompactionCallback(const std::string& name, IdMapCallback_t, int flag = 1);  // kept, never called
    bool RemoveCompactionCallback(int flag, const std::string& name);

    void PrintTables();
    void DropSolids();
    void PrintAdjacency(int id);
    void PrintUnfolding(int id);
    bool ClearHistory();
    int FindLargestIdBelow(int limit, bool library);  // 0 none
    int SetTestOrganisation(int);                     // stored without effect; the previous one
    ModelTest_i* GetModelTestInterface();
    void SetPrintMessages(bool);
    void SetSolidDebugType(int);  // 0 faces, 1 edges, 2 curved edges
    int GetSolidDebugType();
    bool TestReadDifferences(int referenceModel);
    bool TestReadFullFile(int referenceModel);

    std::vector<FailedComponent_s> TakeFailedComponents();  // of the last operation; empties the list
    Ids_t TakeModifiedLocked();                             // locked objects that were passed over
    void ReportFailedComponent(const FailedComponent_s&);
    void ReportModifiedLocked(int id);
    void SetOperationReport(std::function<void()>);  // after a commit with entries in one of the two lists
};

}  // namespace model
