#pragma once

// Assemblies and cast units. A part that reaches them, or anything that a row below leads up from, stands for its assembly.

#include "reports/creators/object_creator.h"

class tplAssemblyCreatorBase_c : public tplObjectCreator_c {
protected:
    tplAssemblyCreatorBase_c(tplContent_e, const char* name);
    int AddObject(const tplRecord_s&, int parent) override;
    std::vector<int> GetSelectedObjects() override;
    virtual bool IsAcceptedAssembly(int assembly, int parent) = 0;
    virtual int AddAssembly(const tplRecord_s& assembly, int parent) { return AddRow(assembly, parent); }
};

class tplAssemblyCreator_c : public tplAssemblyCreatorBase_c {  // below another such row: its direct sub-assemblies
public:
    tplAssemblyCreator_c() : tplAssemblyCreatorBase_c(tplContent_e::Assembly, "ASSEMBLY") {}
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;
    int GetParentObjectId(const tplRecord_s& record, tplContent_e parent) override { return GetAssemblyOrCastUnitId(record, parent); }
    bool SetAssemblyLevel(int level) override {
        m_Level = level;
        return true;
    }

protected:
    bool IsAcceptedAssembly(int assembly, int parent) override;
    int AddAssembly(const tplRecord_s&, int parent) override;
    int GetCastUnitId(const tplRecord_s&) override { return 0; }

private:
    int m_Level = 0;  // 1 at the top; 0 any
};

class tplCastUnitCreator_c : public tplAssemblyCreatorBase_c {
public:
    tplCastUnitCreator_c() : tplAssemblyCreatorBase_c(tplContent_e::CastUnit, "CAST_UNIT") {}
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;

protected:
    bool IsAcceptedAssembly(int assembly, int parent) override;
};
