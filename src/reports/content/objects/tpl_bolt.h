#pragma once

// A bolt group seen as its bolts, nuts, washers, holes or studs. What the others don't know, the bolts answer.

#include "reports/content/objects/tpl_object.h"

class tplBolt_c : public tplObject_c {
public:
    tplBolt_c(int id, int parent, const char* contentType = "BOLT") : tplObject_c(id, contentType, parent) {}
    tplAnswer_t Answer(std::string_view name) override;

protected:
    // For nuts and washers: a digit at the end of a name chooses one of them, "WEIGHT2".
    tplAnswer_t AnswerOfItem(std::string_view name, std::initializer_list<int> selectors);
    tplAnswer_t AnswerOfBolts(std::string_view name);  // also with "BOLT." before it
};

class tplNut_c : public tplBolt_c {
public:
    tplNut_c(int id, int parent) : tplBolt_c(id, parent, "NUT") {}
    tplAnswer_t Answer(std::string_view name) override { return AnswerOfItem(name, {2, 1}); }
    int GetNutCount() { return tplTypedValueToInt(Answer("NUMBER").value_or(0)); }
};

class tplWasher_c : public tplBolt_c {
public:
    tplWasher_c(int id, int parent) : tplBolt_c(id, parent, "WASHER") {}
    tplAnswer_t Answer(std::string_view name) override { return AnswerOfItem(name, {5, 4, 3}); }
    int GetWasherCount() { return tplTypedValueToInt(Answer("NUMBER").value_or(0)); }
};

class tplHole_c : public tplBolt_c {  // the holes of a group are the same in all its parts
public:
    tplHole_c(int id, int parent) : tplBolt_c(id, parent, "HOLE") {}
    tplAnswer_t Answer(std::string_view name) override;
};

class tplStud_c : public tplBolt_c {
public:
    tplStud_c(int id, int parent) : tplBolt_c(id, parent, "STUD") {}
    tplAnswer_t Answer(std::string_view name) override;
};

enum class tplBoltKind_e { None, Bolts, HolesOnly, Studs };
tplBoltKind_e tplGetBoltKind(int id);  // None: no bolt group
