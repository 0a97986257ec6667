#pragma once

// A bolt group seen as its bolts, nuts, washers, holes or studs. What the others don't know, the bolts answer.

#include <string>
#include <vector>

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

struct tplItemKind_s {       // the nuts or washers of one standard
    int item = 0;            // the first of them; 0: all, whatever their standard
    int alike = 0, all = 0;  // how many places have one of this standard, and of any
};

class tplBoltItem_c : public tplBolt_c {  // the nuts or the washers
public:
    // `kind`: only those, for a list with a row for each kind
    tplBoltItem_c(int id, int parent, const char* contentType, std::initializer_list<int> selectors, const tplItemKind_s& kind)
        : tplBolt_c(id, parent, contentType), selectors(selectors), kind(kind) {}
    tplAnswer_t Answer(std::string_view name) override;
    int GetCount() { return tplTypedValueToInt(Answer("NUMBER").value_or(0)); }
    std::vector<tplItemKind_s> GetKinds();

private:
    std::string StandardOf(int which);  // empty: the bolts have none there
    const std::initializer_list<int> selectors;
    const tplItemKind_s kind;
};

class tplNut_c : public tplBoltItem_c {
public:
    tplNut_c(int id, int parent, const tplItemKind_s& kind = {}) : tplBoltItem_c(id, parent, "NUT", places, kind) {}

private:
    static constexpr std::initializer_list<int> places{2, 1};
};

class tplWasher_c : public tplBoltItem_c {
public:
    tplWasher_c(int id, int parent, const tplItemKind_s& kind = {}) : tplBoltItem_c(id, parent, "WASHER", places, kind) {}

private:
    static constexpr std::initializer_list<int> places{5, 4, 3};
};

class tplHole_c : public tplBolt_c {  // of the part that it stands below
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
