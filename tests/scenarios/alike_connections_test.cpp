// Connections that are alike are worked out once. A model is the same as if each had been.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>

#include "base/model_library.h"
#include "components/master/repeated_runs.h"
#include "corpa/objects/precedents.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/body.h"
#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

using model::store::Db;

namespace {

constexpr int bays = 12;

// The up direction must not run along the member, so upright columns pass 0,1,0 in place of the
// default.
void member(const char* name, const char* profile, const Vector_c& a, const Vector_c& b, const Vector_c& up = {0, 0, 1}) {
    db_part_s part;
    part.name = name;
    part.profile = profile;
    part.material = "S235JR";
    part.up = up;
    EXPECT_TRUE(models().CreateBeam(part, a, b));
}

// A bay with most kinds of joints: end plates at flanges and webs, level, sloping, skew and at tubes; a splice, a seat, gussets, a truss.
void buildBay(const Vector_c& at) {
    const auto add = [&](const char* name, const char* profile, const Vector_c& a, const Vector_c& b, const Vector_c& up = {0, 0, 1}) {
        member(name, profile, at + a, at + b, up);
    };
    for (const double x : {0., 8000.}) add("COLUMN", "HEB300", {x, 0, 0}, {x, 0, 4500}, {0, 1, 0});
    add("COLUMN", "HEA240", {0, 5000, 0}, {0, 5000, 4500}, {0, 1, 0});
    add("COLUMN", "RHS200*8", {8000, 5000, 0}, {8000, 5000, 4500}, {0, 1, 0});
    add("GIRDER", "IPE400", {0, 0, 4000}, {3000, 0, 4000});
    add("GIRDER", "IPE400", {3000, 0, 4000}, {8000, 0, 4000});
    add("GIRDER", "IPE400", {0, 5000, 4000}, {8000, 5000, 4000});
    for (const double x : {0., 8000.}) add("BEAM", "IPE270", {x, 0, 3900}, {x, 5000, 3900});
    add("JOIST", "IPE200", {2000, 0, 3950}, {2000, 5000, 3950});
    add("JOIST", "IPE200", {4000, 0, 3950}, {6000, 5000, 3950});
    // The purlin lies on the girders: their axis is at 4000, half an IPE400 is 200 and half an
    // HEA140 is 66.5.
    add("PURLIN", "HEA140", {6500, -500, 4000 + 200 + 66.5}, {6500, 5500, 4000 + 200 + 66.5});
    add("RAFTER", "IPE240", {0, 0, 3000}, {0, 5000, 3500});
    add("BRACE", "L80*80*8", {0, 0, 200}, {0, 5000, 2800});
    add("BRACE", "L80*80*8", {8000, 0, 300}, {0, 0, 3700});
    const double depth = 1200;
    for (const double z : {0., depth}) add("CHORD", "RHS100*5", {10000, 0, 3000 + z}, {10000, 6000, 3000 + z});
    // Each round draws one zigzag, up over 1000 and down over the next 1000, so the second starts
    // where the first ends at 3000.
    for (const double y : {1000., 3000.}) {
        add("DIAGONAL", "RHS60*4", {10000, y, 3000}, {10000, y + 1000, 3000 + depth});
        add("DIAGONAL", "RHS60*4", {10000, y + 1000, 3000 + depth}, {10000, y + 2000, 3000});
    }
}

void play(const std::string& line) { vgRunScriptLine(line.c_str(), nullptr); }  // false when a warning was shown, too

// Works through the part dialog as a user would: selects all parts of that name by id, sets the
// profile and modifies them. Clearing the selection at the end keeps these parts out of the next
// change.
void changeAll(const std::string& name, const std::string& profile) {
    std::string line = "objects";
    for (const int id : Db().Ids(DB_PART))
        if (Db().Get<db_part_s>(id)->name == name) line += ' ' + std::to_string(id);
    for (const std::string& one :
         {line, std::string("action PartProperties"), std::string("push part_attrib get"), "set part_attrib profile " + profile,
          std::string("push part_attrib modify"), std::string("push part_attrib cancel"), std::string("action UnselectAll")})
        play(one);
}

using Model_t = std::map<int, std::string>;

// Writes each object from the given id on as one text of type, father, record and attributes, so
// that two models can be compared id by id. Views, windows and traces of deleted objects are left
// out.
Model_t modelFrom(int first) {
    Model_t all;
    for (const int id : Db().Ids()) {
        const model::store::Object_s& row = *Db().Find(id);
        if (id < first || row.type == DB_VIEW || row.type == DB_WINDOW || row.type == DB_DELETED_TRACE) continue;
        std::string& text = all[id] = std::to_string(row.type) + " of " + std::to_string(row.father) + ' ';
        model::store::WriteBody(*row.record, text, nullptr);
        if (row.attributes)
            for (const auto& [name, value] : *row.attributes) {
                text += ' ' + name.Text() + ' ';
                std::visit([&](const auto& held) { text += testing::PrintToString(held); }, value);
            }
    }
    return all;
}

bool areSame(const std::string& one, const std::string& other) {  // but for the noise of another place
    constexpr double noise = 1e-3;
    const char *a = one.c_str(), *b = other.c_str();
    while (*a && *b) {
        char *endA = nullptr, *endB = nullptr;
        // Where a number may start in the first text, both are read as numbers and skipped whole
        // if they are closer than the noise: 0.9999 equals 1.0 although no character agrees.
        // Otherwise one character is compared, so 12 and 13 part at the second digit.
        const bool isNumber = std::isdigit(static_cast<unsigned char>(*a)) || *a == '-';
        if (isNumber && std::abs(std::strtod(a, &endA) - std::strtod(b, &endB)) < noise && endA != a && endB != b) {
            a = endA;
            b = endB;
        } else if (*a++ != *b++) {
            return false;
        }
    }
    // One text has ended here. They are the same only if the other has too.
    return *a == *b;
}

}  // namespace

TEST(AlikeConnections, AreAsIfEachHadBeenWorkedOut) {
    System system;
    Model_t models[2][3];
    int runs[2] = {};
    for (const bool isRepeating : {false, true}) {
        system.NewModel(isRepeating ? "alike" : "each");
        const bool before = model::objects::SwitchPrecedents(isRepeating);
        // Objects are matched by id later on, so both models have to give out the same ids from
        // here.
        const int first = Db().PeekNextId();
        // A bay is 10000 wide and the next starts 30123.4 further on, so bays do not touch. The
        // uneven offsets give each one other coordinates to round.
        for (int i = 0; i < bays; ++i) buildBay({i * 30'123.4, i * 777.7, i * 10.});
        ::models().CommitChanges();
        // The counter runs on through both models, so only the difference belongs to this one.
        const int earlier = jntmCountRuns();
        for (const char* line : {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect",
                                 "push diaAutoConnection close", "action UnselectAll"})
            play(line);
        models[isRepeating][0] = modelFrom(first);
        changeAll("BRACE", "L90*90*9");
        models[isRepeating][1] = modelFrom(first);
        changeAll("GIRDER", "IPE450");
        models[isRepeating][2] = modelFrom(first);
        runs[isRepeating] = jntmCountRuns() - earlier;
        model::objects::SwitchPrecedents(before);
    }
    for (size_t i = 0; i < std::size(models[0]); ++i) {
        Model_t &each = models[0][i], &alike = models[1][i];
        // The sizes are compared first, because the lookup below adds an empty text for an id that
        // is missing. Such an object then counts as different.
        EXPECT_EQ(each.size(), alike.size());
        const auto differs = [&](const auto& one) { return !areSame(one.second, alike[one.first]); };
        const auto first = std::ranges::find_if(each, differs);
        // The message is only put together when the check fails, and then first does point to an
        // object.
        EXPECT_TRUE(first == each.end()) << std::ranges::count_if(each, differs) << " after change " << i << ", first " << first->first
                                         << '\n'
                                         << first->second << '\n'
                                         << alike[first->first];
    }
    EXPECT_GT(runs[0], 20 * bays);
    // With 12 equal bays, repeating must save more than three quarters of the runs, the two
    // changes of profile included.
    EXPECT_LT(runs[1], runs[0] / 4);
}
