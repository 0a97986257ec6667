#pragma once

// What the records of drawings are made of. Members carry the field names of the dialog that shows them, so that a converter copies name by
// name. Texts of variable length (mark contents, presentations) are identifiers of the text store, 0 none.

#include <array>
#include <string>
#include <vector>

#include "corpa/store/field_names.h"
#include "corpa/store/record.h"
#include "geometry/plain.h"

template <class T>
struct drOwn {  // a value that can follow the setting of the drawing or the view
    T value{};
    bool follow = true;
    drOwn() = default;
    explicit drOwn(const T& start) : value(start) {}  // still follows
    operator const T&() const { return value; }
    drOwn& operator=(const T& v) {  // setting it makes it the object's own
        value = v;
        follow = false;
        return *this;
    }
    void Take(const T& v) {  // the setting above changed
        if (follow) value = v;
    }
    void Visit(model::store::FieldVisitor_i& v) {
        v.Field("value", value);
        v.Field("follow", follow);
    }
    friend bool operator==(const drOwn&, const drOwn&) = default;
};

#define DR_VISIT(...) \
    void Visit(model::store::FieldVisitor_i& v) { VISIT_FIELDS(v, __VA_ARGS__); }
#define DR_VISIT_RECORD(...) \
    void Visit(model::store::FieldVisitor_i& v) override { VISIT_FIELDS(v, __VA_ARGS__); }

struct drCoordinateSystem_s {
    Vector_c origin, xPoint{1, 0, 0}, yPoint{0, 1, 0};
    DR_VISIT(origin, xPoint, yPoint)
    friend bool operator==(const drCoordinateSystem_s&, const drCoordinateSystem_s&) = default;
};

struct drBox_s {  // a box that can be stored; as made it is empty
    Vector_c min, max;
    drBox_s() = default;
    drBox_s(const geometry::Extrema_c& e) {
        if (!e.IsEmpty()) {
            min = e.min;
            max = e.max;
        }
    }
    operator geometry::Extrema_c() const {
        geometry::Extrema_c e;
        e.Add(min);
        e.Add(max);
        return e;
    }
    DR_VISIT(min, max)
    friend bool operator==(const drBox_s&, const drBox_s&) = default;
};

struct grclaBasePoint_c {  // where a leader line or an object is tied to a model object
    Vector_c point;
    int word = 0;  // which corner, edge or hole; 0 a free point
    DR_VISIT(point, word)
    friend bool operator==(const grclaBasePoint_c&, const grclaBasePoint_c&) = default;
};
