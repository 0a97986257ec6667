#pragma once

// What has been found out about the model; and who shares a mark. For the sources of this folder.

#include <map>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "plana/state.h"

namespace drawings {

constexpr std::string_view passedName = "__drawing passed on by";  // its content still shows this object, which has another mark now
using Positions_t = std::map<std::tuple<int, std::string, int>, std::vector<int>>;  // objects by type and position number

struct Answers_s : model::store::StoreListener_i {  // they hold until the model changes
    Answers_s();
    void OnChange(const model::store::Change_s& change) override;
    void NoteCome(int id, const model::store::Object_s* object);
    void OnReload() override;

    std::map<int, int> changes;  // by drawing
    Positions_t positions;
    std::map<std::pair<int, int>, std::map<std::string, int>> marks;  // by kind and sheet: an object for each name key
    std::map<int, bool> lieAlike;                                     // by object: all that share its mark
    std::map<int, std::pair<uint64_t, uint64_t>> shapes;              // by drawing: the last digest of records, and its shape
    std::map<int, db_number_s> oldNumbers;                            // of objects that were numbered anew just now
    std::map<int, db_number_s> sinceNumbering;                        // the same, since this user has numbered
    std::set<int> come;                                               // of colleagues, with marks that others may have had here
    int models = 0;
    uint64_t content = 1;
};

// answers.cpp
const db_number_s* numberOf(int object);
Answers_s& answers();
Positions_t& positions();
int quantityOf(const db_drawing_c_tag& entry);
std::vector<int> equalsOf(int object);  // that share its mark, itself among them

// successors.cpp
int passedOnBy(int drawing);                            // 0: its content shows the object that it documents
int typeDrawnBy(int kind);                              // of the objects that share a drawing of the kind by their mark; 0: they don't
std::string nameByMark(const db_drawing_c_tag& entry);  // that its object gives it; empty while that has no right number

}  // namespace drawings
