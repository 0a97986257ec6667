/*
 * Declares the handles of connections and of components that make objects. Both share one set of
 * input, insert and modify steps and differ in the record that their constructors install. Fields
 * reaches what the two records have in common, while user components keep a plain record and the
 * base behaviour.
 */
#pragma once

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/objects/components.h"
#include "corpa/records/component.h"

class coJoint_c : public coCommonObject_c {  // a connection, detail or seam
public:
    coJoint_c();
    bool Accept(coVisitor_c&) override;
    db_component_fields_s& Fields();
    const db_component_fields_s& Fields() const;

    std::vector<Vector_c> GetHandles() const;  // points that the user can drag
    std::vector<model::ComponentAttribute_s> GetAttributes() const;

    int SetInput(int index, const Ids_t&) override;
    int SetInput(int index, const std::vector<Vector_c>&) override;

protected:
    int InsertRecord() override;
    bool ModifyRecord() override;
};

class coCustomObject_c : public coJoint_c {  // a component that makes objects
public:
    coCustomObject_c();
    bool Accept(coVisitor_c&) override;
};

class coUserComponent_c : public coRecordObject_c<db_common_s> {
public:
    bool Accept(coVisitor_c&) override;
};
