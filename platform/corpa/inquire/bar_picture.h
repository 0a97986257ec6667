#pragma once

// Pictures of reinforcement as bending schedules show them: a bar with its bends, lengths of its legs and angles; a mesh from above.
// Flat, y up. What is bent in more than one plane is seen from above its longest legs, slightly from the side.

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "armora/bars.h"
#include "bendra/rebar_shapes.h"
#include "geometry/plain.h"

namespace model {

struct PictureSettings_s {
    int kind = 2;
    double scale[3] = {0.01, 0.01, 0.01};                      // millimetres of the picture for one of the bar
    int rotationAxis = 5;                                      // 0, 1, 2: seen along the model's x, y or z; else the longest leg lies level
    bool isUpright = false;                                    // or stands upright
    std::optional<std::pair<Vector_c, Vector_c>> seenAlong{};  // x and y of a view, in place of all that
    int exaggeration = 1;                                      // short legs are drawn longer, so that their length can be read
    int endMark = 1, dimensions = 1;
    enum { WhereTheyDiffer = 2 };
    int bendingRadius = 0;  // or 1, or of bars with several radii
    int bendingAngle = 1;   // where it isn't 90 degrees
};

struct PictureTexts_s {
    double height = 2;
    std::function<double(const std::string&)> widthOf;
    std::function<std::string(double)> lengthOf;  // a length as a text
    bool isAngleFramed = false, isAngleUnderlined = false;
};

struct Picture_s {
    struct Stroke_s {
        Vector_c from, to;
        double arc = 0;  // as in plana/presentation.h
        bool isBar = true;
    };
    struct Text_s {
        Vector_c position;  // its lower left corner
        double angle = 0;
        std::string text;
    };
    std::vector<Stroke_s> strokes;
    std::vector<Text_s> texts;
    geometry::Extrema_c box;
};

class BarPicture_c {
public:
    explicit BarPicture_c(int id, int bar = 0);  // bar: one of a group, from 1
    bool IsEmpty() const { return bars.empty(); }
    Picture_s Draw(const PictureSettings_s&, const PictureTexts_s&) const;

private:
    std::vector<reinforcement::Bar_s> bars, cross;
    std::vector<bendra::BarShape_s> shapes;
};

}  // namespace model
