#pragma once

// Reinforcement, welds, connections, loads, pours and the like. Most of them answer as their table in the model library does; what differs
// is listed here.

#include "reports/content/objects/tpl_part.h"

const tplFields_c& tplGetOwnFields(std::string_view contentType);

class tplAntimaterial_c : public tplPart_c {  // the shape of a cut: it weighs nothing
public:
    tplAntimaterial_c(int id, int parent) : tplPart_c(id, parent, "ANTIMATERIAL") {}
    tplAnswer_t Answer(std::string_view name) override;
};

class tplComment_c : public tplObject_c {  // a row that stands for no object
public:
    tplComment_c(int id, int parent) : tplObject_c(id, "COMMENT", parent) {}
    tplAnswer_t Answer(std::string_view name) override { return GetCommonValue(name); }
    tplAnswer_t GetTypedAttribute(const std::string&) override { return {}; }
};

class tplHistory_c : public tplObject_c {  // one entry of the history of `parent`, from 1
public:
    tplHistory_c(int entry, int parent) : tplObject_c(entry, "HISTORY", parent) {}
    tplAnswer_t Answer(std::string_view name) override;
    tplAnswer_t GetTypedAttribute(const std::string&) override { return {}; }
};

class tplSingleBar_c : public tplObject_c {  // one bar or strand of a group, from 1
public:
    tplSingleBar_c(int group, int bar, int parent, const char* contentType) : tplObject_c(group, contentType, parent), m_Bar(bar) {}
    tplAnswer_t Answer(std::string_view name) override;
    std::unique_ptr<tplObject_c> OfPiece(int piece) override;

private:
    int m_Bar;
};

class tplMeshInPour_c : public tplObject_c {  // what of a mesh lies in one of the pours through which it goes, from 1
public:
    tplMeshInPour_c(int mesh, int pour, int parent) : tplObject_c(mesh, "MESH_IN_POUR", parent), m_Pour(pour) {}
    tplAnswer_t Answer(std::string_view name) override;
    std::unique_ptr<tplObject_c> OfPiece(int) override { return nullptr; }  // its joint may lie elsewhere

private:
    int m_Pour;
};
