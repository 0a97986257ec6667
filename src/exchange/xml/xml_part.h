#pragma once

// One part in a file of the XML model transfer: read from the model and written, or read from the file and made. Lengths are millimetres
// and places in the current plane, whatever the file counts in.

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "geometry/plain.h"

class qzXMLUnits_c {  // of a file
public:
    explicit qzXMLUnits_c(int code = 0) : code(code >= 0 && code < 4 ? code : 0) {}
    explicit qzXMLUnits_c(std::string_view name);  // an unknown one means millimetres

    const char* Name() const;
    double Factor() const;  // millimetres of one unit

private:
    int code;
};

struct qzXMLVertex_c {
    Vector_c p;  // in the part's location
    int chamfer = 0;
    double x = 0, y = 0;
};

struct qzXMLLocation_c {
    Vector_c origin, x{1, 0, 0}, y{0, 1, 0};
};

struct qzXMLPlane_c {  // what it cuts away lies on the side of x × y
    std::string guid;
    bool isFitting = false;
    qzXMLLocation_c location;  // in the system of the part
};

struct qzXMLPart_c {
    enum Kind_e { Beam, PolyBeam, CurvedBeam, ContourPlate } kind = Beam;
    std::string guid, name, material, profile;
    std::string prefix;  // of the numbering series
    int start = 1;
    int number = 0;                         // in that, as a file tells it; 0: none
    qzXMLLocation_c location;               // of the line or the contour that the part was placed at, x along it, y along the height
    double length = 0, thickness = 0;       // of beams, of plates
    int plane = 0, depth = 0;               // position codes
    double offsetY = 0, offsetZ = 0;        // of the section, along the axes of the location
    std::vector<qzXMLVertex_c> vertices{};  // of polybeams and plates
    double radius = 0;                      // of a curved beam,
    bool bendsInXY = true;                  // else in its other plane
    std::vector<qzXMLPlane_c> planes{};
    bool hasLost = false;  // read from a file: parts that cut it or belong to it; from the model: the heights of its corners
};

// None: there is no such part, or it has a chamfer that cannot be told; the session log tells which. A surface treatment of several faces
// is several plates. Only a file that knows arcs gets curved beams as such; for others they are polybeams through a point of the arc.
std::vector<qzXMLPart_c> qzReadPartForXML(int id, bool withArcs);
int qzCreatePartFromXML(const qzXMLPart_c&);  // 0: it was refused, and the session log tells why
