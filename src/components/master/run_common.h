#pragma once

// What running a connection and running a macro have in common.

#include <memory>
#include <span>
#include <string>

#include "geometry/current_system.h"

struct db_component_fields_s;

class jntmRunScope_c {  // what a component does to the work plane, the kind of solids, the current database and the collected input ends
                        // with its run
public:
    jntmRunScope_c();
    ~jntmRunScope_c();
    jntmRunScope_c(const jntmRunScope_c&) = delete;
    jntmRunScope_c& operator=(const jntmRunScope_c&) = delete;

private:
    geoTransformation_t plane;
    unsigned solidMode;
    int database;
    std::shared_ptr<void> collection;
};

struct jntmComponent_t {
    int application, base;
    friend bool operator==(const jntmComponent_t&, const jntmComponent_t&) = default;
};

// 1 may run; 0: the main part is of steel, and the user was told. The second asks only when the table has the component.
int jntmCheckPrecastOnly(int main);
int jntmCheckPrecastOnlyJoint(int main, int component, std::span<const jntmComponent_t> table);

int jntmRunCustom(int id, int type, const std::string& name);  // makes the members of its definition; 1 done
int jntmRunPlugin(int id, db_component_fields_s&);             // in the component's own system, by its stored name
