#pragma once

// Tasks with their dependencies and work types; location breakdown and type hierarchies.

#include "corpa/records/object.h"

struct db_worktype_s : ObjectOf<db_worktype_s, DB_WORKTYPE> {
    std::string name;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_task_s : ObjectOf<db_task_s, DB_TASK> {
    std::string name, description, contractor;
    Ids_t objects;     // → objects of the task
    int workType = 0;  // → work type
    int parent = 0;    // → task above
    int completeness = 0;
    bool critical = false, local = false;
    int plannedStart = 0, plannedEnd = 0, actualStart = 0, actualEnd = 0;  // seconds since 1970, wall clock; 0 none
    double plannedWork = 0, actualWork = 0;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_dependency_s : ObjectOf<db_dependency_s, DB_DEPENDENCY> {
    int first = 0, second = 0;  // → tasks
    int kind = 0, lag = 0;
    bool local = false;
    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_hierarchic_s : ObjectOf<db_hierarchic_s, DB_HIERARCHIC_OBJECT, DB_HIERARCHIC_DEFINITION> {
    std::string name, kindName;
    int definition = 0;  // → definition that an object belongs to
    int parent = 0;      // → node above
    int kind = 0;        // of a definition: location breakdown, type hierarchy, custom
    Ids_t objects;       // → model objects at this node
    void Visit(model::store::FieldVisitor_i&) override;
};
