#pragma once

// The lines and faces of a CAD drawing, as a symbol or as objects of the model. One reading at a time.

#include <array>
#include <string>
#include <vector>

#include "geometry/plain.h"

using dwgColour_t = std::array<double, 3>;  // red, green, blue, to 1
dwgColour_t dwgColourFromIndex(int index);

struct dwgImport_t {
    double scale = 1;  // 0 is 1; of what the file's units stand for
    Vector_c offset{};
    int readMode = 0;          // not 0: all as flat lines
    bool createParts = false;  // beams and plates in place of construction lines
    std::string lineProfile{}, faceProfile{};
};
// In the current coordinate system; the caller commits. False: the user was told that it can't be read, or that something was left out.
bool dwgReadFile(const std::string& file, const dwgImport_t&);

struct dwgSymbolDrawing_t {
    std::vector<std::array<Vector_c, 2>> lines;
    std::vector<std::array<Vector_c, 3>> triangles;
    std::vector<dwgColour_t> lineColours, triangleColours;

    bool IsEmpty() const { return lines.empty() && triangles.empty(); }
};
dwgSymbolDrawing_t dwgReadSymbolDrawing(const std::string& file);  // empty, and without a dialog, when it can't be read

// Where a font that the drawing names is, or was last looked for: as named, in the working folder, DWG_FONTPATH, beside the drawing.
std::string dwgFindFont(const std::string& font, const std::string& drawing);
