#pragma once

// Rows of the analysis model that is in use.

#include "reports/creators/assembly_creators.h"

class tplAnalysisModelCreator_c : public tplAssemblyCreator_c {  // steel assemblies; none of a task
public:
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e content) override {
        return content == tplContent_e::Task ? 0 : tplAssemblyCreator_c::CreateChildObjects(parent, content);
    }
};

struct tplMemberForces_s {
    double axial[2] = {}, shear[2] = {}, moment[2] = {};  // largest tension and compression; along and about y and z, by size
};
using tplForcesOfParts_t = std::unordered_map<int, tplMemberForces_s>;  // over all combinations, N and Nmm

class tplAnalysisModelPartCreator_c : public tplObjectCreator_c {  // its parts, with what they carry
public:
    tplAnalysisModelPartCreator_c();
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override { return GetAssemblyOrCastUnitId(record, parent); }

protected:
    std::vector<int> GetAllObjects() override;
    std::unique_ptr<tplObject_c> CreateContentObject(int id, int parent) override;

private:
    std::shared_ptr<const tplForcesOfParts_t> m_Forces;  // read once for all rows
};

class tplLoadCombinationCreator_c : public tplObjectCreator_c {  // by their numbers
public:
    tplLoadCombinationCreator_c();
    int CreateChildObjects(const tplRecord_s&, tplContent_e) override { return 0; }

protected:
    std::vector<int> GetSelectedObjects() override { return GetAllObjects(); }  // nobody can select them
    std::vector<int> GetAllObjects() override;
    std::unique_ptr<tplObject_c> CreateContentObject(int id, int parent) override;
};
