#pragma once

// Curved sections: a view that follows an arc shows what lies there as if it were straight. For the library's own sources.

#include "plana/records/view.h"
#include "voluma/unroll.h"

namespace drawings {

class Curve_c {  // of a view. Those that are not curved leave everything as it is
public:
    explicit Curve_c(const drView_s& view) {
        if (view.curve.size() > 2) solids::ArcThrough(view.curve[0], view.curve[1], view.curve[2], arc);
    }
    explicit operator bool() const { return arc.radius > 0; }
    Vector_c Flat(const Vector_c& global) const { return *this ? arc.Flat(global) : global; }
    solids::Solid_t Flat(const solids::Solid_t& solid) const { return *this ? solids::Unroll(solid, arc) : solid; }
    drBox_s Around(const drView_s&) const;  // in the system of the view: where in the model lies what it shows

private:
    solids::Arc_s arc;
};

Vector_c flatIn(const drView_s&, const Vector_c&);  // from and to the current system, which is that of the view

}  // namespace drawings
