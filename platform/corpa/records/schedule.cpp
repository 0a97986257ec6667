/*
 * Passes the fields of work types, tasks, dependencies and hierarchy nodes to a visitor, each time
 * after those of the base record. Links between them go through Ref or Refs, and the role table
 * looks them up by the names given here.
 */
#include "corpa/records/schedule.h"

using model::store::FieldVisitor_i;

void db_worktype_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
}

void db_task_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("description", description);
    v.Field("contractor", contractor);
    v.Refs("objects", objects);
    v.Ref("workType", workType);
    v.Ref("parent", parent);
    v.Field("completeness", completeness);
    v.Field("critical", critical);
    v.Field("local", local);
    v.Field("plannedStart", plannedStart);
    v.Field("plannedEnd", plannedEnd);
    v.Field("actualStart", actualStart);
    v.Field("actualEnd", actualEnd);
    v.Field("plannedWork", plannedWork);
    v.Field("actualWork", actualWork);
}

void db_dependency_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Ref("first", first);
    v.Ref("second", second);
    v.Field("kind", kind);
    v.Field("lag", lag);
    v.Field("local", local);
}

void db_hierarchic_s::Visit(FieldVisitor_i& v) {
    db_object_s::Visit(v);
    v.Field("name", name);
    v.Field("kindName", kindName);
    v.Ref("definition", definition);
    // Same name as in a task, but another role: a node goes with the one above it, while a task
    // stays and its reference is emptied.
    v.Ref("parent", parent);
    v.Field("kind", kind);
    v.Refs("objects", objects);
}
