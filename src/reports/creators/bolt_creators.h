#pragma once

// One bolt group gives a row of each kind of thing that it has: bolts, nuts, washers, studs, holes.

#include "reports/content/objects/tpl_bolt.h"
#include "reports/creators/object_creator.h"

class tplBoltCreator_c : public tplObjectCreator_c {
public:
    explicit tplBoltCreator_c(tplContent_e = tplContent_e::Bolt, const char* name = "BOLT");
    int CreateChildObjects(const tplRecord_s& parent, tplContent_e) override;
    int GetParentObjectId(const tplRecord_s&, tplContent_e parent) override;

protected:
    bool IsAcceptedObject(const tplRecord_s&) override;
    int AddObject(const tplRecord_s&, int parent) override;
    int GetAssemblyId(const tplRecord_s&) override;
    // Those that are bolted to it, so that each group stands under one part.
    virtual int AddPartBolts(const tplRecord_s& part, int parent);
};

template <class Item_t>  // nuts and washers: a row for each standard that a group has
class tplItemCreator_c : public tplBoltCreator_c {
public:
    using tplBoltCreator_c::tplBoltCreator_c;

protected:
    int AddObject(const tplRecord_s&, int parent) override;
    std::unique_ptr<tplObject_c> CreateContentObject(int id, int parent) override;

private:
    const std::vector<tplItemKind_s>& KindsOf(int group, int parent);
    std::vector<tplItemKind_s> kindsOfLast;  // asked several times for each row
    int last = 0;
};

class tplNutCreator_c : public tplItemCreator_c<tplNut_c> {
public:
    tplNutCreator_c() : tplItemCreator_c(tplContent_e::Nut, "NUT") {}
};

class tplWasherCreator_c : public tplItemCreator_c<tplWasher_c> {
public:
    tplWasherCreator_c() : tplItemCreator_c(tplContent_e::Washer, "WASHER") {}
};

class tplStudCreator_c : public tplBoltCreator_c {
public:
    tplStudCreator_c() : tplBoltCreator_c(tplContent_e::Stud, "STUD") {}

protected:
    bool IsAcceptedObject(const tplRecord_s&) override;
};

class tplHoleCreator_c : public tplBoltCreator_c {
public:
    tplHoleCreator_c() : tplBoltCreator_c(tplContent_e::Hole, "HOLE") {}

protected:
    bool IsAcceptedObject(const tplRecord_s&) override;
    int AddPartBolts(const tplRecord_s& part, int parent) override;  // all that go through it
};
