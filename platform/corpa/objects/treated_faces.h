#pragma once

// Treatments know the face that they lie on by its name, and a cast part the one that is its top in the form by its number. When a part is
// divided, joined or mirrored, its faces get other ones: then each is found again by its place.

#include <string>
#include <vector>

#include "corpa/records/part.h"

namespace model::objects {

struct TreatedArea_s {
    std::vector<db_corner_s> contour;
    Vector_c outward;  // away from the part
};
std::vector<TreatedArea_s> TreatedAreas(const db_surface_s&);  // one for each face; none: its part has no body or no such face

// Of a plate with this normal: 1 when that side alone has a treatment, such as the ribs of a chequer plate, -1 for the other one, else 0
int TreatedSide(int plate, const Vector_c& normal);

bool IsCoat(int treatment);           // as paint, or the ribs of a chequer plate: so thin that nothing hides behind it or is in its way
bool LiesOnNamedFace(int treatment);  // not with a contour of its own, nor on the whole part

class TreatedFaces_c {
public:
    explicit TreatedFaces_c(int part);  // as they are now; costs nothing for a part without such treatments

    // The face of a part that has taken its place, or lies on a piece of it; empty: none does. `by`: what has brought it there.
    std::string NameOn(int part, const std::string& face, const geoMatrix4x3_t& by = {}) const;
    void Follow(int part, const geoMatrix4x3_t& by) const;  // the treatments and the top in the form of the part itself, or of its copy

private:
    struct Face_s {
        std::string name;
        Vector_c normal;
        std::vector<Vector_c> polygon;
        int index = 0;
    };
    static std::vector<Face_s> facesOf(int part, unsigned mode);
    static const Face_s* matching(const std::vector<Face_s>&, const Face_s&, const geoMatrix4x3_t& by);

    std::vector<Face_s> faces;
    Face_s top;  // without a polygon: nobody has chosen one
};

}  // namespace model::objects
