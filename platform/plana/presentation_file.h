#pragma once

// Trees of primitives in files (.dpm): snapshots of drawings, graphical reports.

#include <cstdint>
#include <functional>
#include <istream>
#include <memory>
#include <string>

#include "plana/presentation.h"

struct grprBinaryHeader_s {
    char tag[4] = {'D', 'P', 'M', 0};
    int32_t version = 115;  // 0: no such file
    double width = 0, height = 0;
    std::string drawingName;
    std::string GetDrawingName() const { return drawingName; }
};

class grprBinarySerializer_c {
public:
    explicit grprBinarySerializer_c(std::iostream& s) : in(&s), out(&s) {}
    explicit grprBinarySerializer_c(std::istream& s) : in(&s) {}
    explicit grprBinarySerializer_c(std::ostream& s) : out(&s) {}

    bool SerializeHeader(const grprBinaryHeader_s&);
    bool Serialize(const grprPrimitive_c&);
    grprBinaryHeader_s DeserializeHeader();
    std::unique_ptr<grprPrimitive_c> Deserialize();  // the next tree; null at the end or at the first fault
    bool Good() const { return good; }

    // A symbol as lines, arcs, circles and texts. False, and a line in the log, when library or number are missing.
    static bool ExplodeSymbol(const grprSymbolPrimitive_ci&, grprGraphicalPrimitiveGroup_ci& into, const std::string& symbolPath);

private:
    std::istream* in = nullptr;
    std::ostream* out = nullptr;
    bool good = true;
    int64_t primitives = 0;  // read so far
};

// Scaled and turned about 0, then moved. Pictures stand in coordinates of the sheet, unlike what is drawn in a view.
void grprPlace(grprPrimitive_c&, const Vector_c& origin, double scale = 1, bool withPictures = true, double angle = 0);

// Writes beside the file and puts the new one in its place. False leaves the old one.
bool grprWriteFile(const std::string& path, const std::function<bool(grprBinarySerializer_c&)>& content);
