#pragma once

// The base of all drawing objects. An object is a handle with a copy of one record: Select reads it, setters change the copy, Insert and
// Modify write it. Two handles of one object don't see each other's unsaved changes; the later Modify wins.

#include <memory>

#include "corpa/store/record.h"

class grclaObjectVisitor_c;

class drObject_c {
public:
    virtual ~drObject_c() = default;
    drObject_c(const drObject_c&) = delete;
    drObject_c& operator=(const drObject_c&) = delete;

    bool Select();                // reads it again; false: it is gone
    virtual bool Select(int id);  // another object of the same class
    virtual bool Insert();        // into the open drawing; fills the identifier
    virtual bool Modify();
    virtual bool Delete();  // with its leader lines and relations
    bool IsValid() const;   // holds an object that still exists
    int GetId() const { return record->id; }
    int GetType() const { return record->type; }
    int GetViewId() const;  // the WORLD in which it stands
    bool SetView(int world);
    // 0 at all, 1 by itself or its view's settings, 2 in the view, 3 in the drawing
    bool IsHidden(int how) const;
    virtual bool Accept(grclaObjectVisitor_c&) = 0;
    model::store::Record_s& Record() { return *record; }
    const model::store::Record_s& Record() const { return *record; }

protected:
    explicit drObject_c(std::shared_ptr<model::store::Record_s> record) : record(std::move(record)) {}
    std::shared_ptr<model::store::Record_s> record;
};
