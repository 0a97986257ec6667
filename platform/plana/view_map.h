#pragma once

// How a view lies on the sheet. For the library's own sources.

#include <vector>

#include "geometry/plain.h"
#include "plana/records/view.h"

namespace drawings {

class ViewMap_c {  // between M, P and S of one view; as made the sheet itself, where all three are one
public:
    ViewMap_c() = default;
    explicit ViewMap_c(const drView_s&);

    Vector_c ToPaper(const Vector_c& m) const { return {x.ToPaper(m.x), y.ToPaper(m.y), m.z / scale}; }
    Vector_c FromPaper(const Vector_c& p) const { return {x.FromPaper(p.x), y.FromPaper(p.y), p.z * scale}; }
    Vector_c VectorToPaper(const Vector_c& m) const { return {(reflected ? -m.x : m.x) / scale, m.y / scale, m.z / scale}; }
    Vector_c VectorFromPaper(const Vector_c& p) const { return {(reflected ? -p.x : p.x) * scale, p.y * scale, p.z * scale}; }
    Vector_c Origin() const { return origin; }

    std::vector<drBox_s> Pieces() const;  // P: what is visible between the gaps, ascending; without gaps the whole view
    drBox_s PaperBox() const;             // P: around all of it
    double Shift() const { return gap; }

private:
    // Paper grows with the model outside of gaps; a gap of any width becomes a strip of fixed width. Zero stays zero.
    struct Axis_s {
        std::vector<drGap_s> gaps;
        double scale = 1, gap = 0, zero = 0;
        bool mirrored = false;
        double Along(double m) const;
        double ToPaper(double m) const;
        double FromPaper(double p) const;
    };
    Axis_s x, y;
    drBox_s box;
    Vector_c origin;
    double scale = 1, gap = 0;
    bool reflected = false;
};

geoTransformation_t systemOf(const drCoordinateSystem_s&);  // the global one when its points lie in a line
drCoordinateSystem_s pointsOf(const geoTransformation_t&);

ViewMap_c mapOf(int view);  // of the current drawing; of the sheet, model views and unknown ones the identity

}  // namespace drawings
