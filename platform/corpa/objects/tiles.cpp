/*
 * Lays out one cell of tiles that repeats over a surface, from a text that holds a name and
 * key=value pieces. TilesOf reads the measures, picks the bond by its name and fills a layout that
 * folds tiles back into the cell, then adds joint, colours, start and rotation. Another treatment,
 * an empty pattern, a measure below 1 or an unknown name gives nothing.
 */
#include "corpa/objects/tiles.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <string>

#include "fundora/text.h"

namespace model::objects {

namespace {

constexpr int tileSurface = 3;  // among the kinds of treatment

// A pitch of 250 by 81 gives 3, since 250 / 81 is 3.09. The limit also bounds the loops that lay
// one tile after another.
int tilesBeside(double length, double width) {  // that are as wide together as one is long
    constexpr double most = 100;                // of laths thinner than that, a few are left out
    return int(std::lround(std::clamp(length / width, 1.0, most)));
}

struct Pattern_s {
    std::string name;
    std::map<std::string, double> values;

    // The name ends at the first semicolon. A piece without an equals sign or with an unreadable
    // number is dropped, so that its default applies; of two with the same key the later one
    // counts.
    explicit Pattern_s(const std::string& text) {
        std::istringstream pieces(text);
        std::getline(pieces, name, ';');
        for (std::string piece; std::getline(pieces, piece, ';');)
            if (const size_t equals = piece.find('='); equals != piece.npos)
                if (const auto value = tools::ReadNumber(piece.substr(equals + 1))) values[piece.substr(0, equals)] = *value;
    }
    double Value(const char* key, double otherwise) const {
        const auto found = values.find(key);
        return found == values.end() ? otherwise : found->second;
    }
};

// What sticks out of the cell comes in again on the other side.
struct Layout_s : Tiles_s {
    Layout_s(double cellWidth, double cellHeight) : Tiles_s{cellWidth, cellHeight} {}
    void Add(double left, double bottom, double tileWidth, double tileHeight) {
        // Rounds down and not towards zero, so that a negative place also lands in the cell: -30
        // in a cell of 250 becomes 220.
        const auto inside = [](double value, double size) { return value - size * std::floor(value / size); };
        tiles.push_back({inside(left, width), inside(bottom, height), tileWidth, tileHeight});
    }
};

}  // namespace

std::optional<Tiles_s> TilesOf(const db_surface_s& surface) {
    if (surface.treatment != tileSurface || surface.pattern.empty()) return {};
    const Pattern_s pattern(surface.pattern);
    const double length = pattern.Value("tile_length", 0), height = pattern.Value("tile_height", 0);
    const double joint = std::max(pattern.Value("joint_width", 0), 0.0), width = pattern.Value("tile_width", length / 2);
    // A missing length or height reads as 0 and ends here, so the pitches below are at least 1 and
    // can be divided by.
    if (!(std::min({length, height, width}) >= 1)) return {};
    const double right = length + joint, up = height + joint;  // from tile to tile

    const auto laid = [&]() -> std::optional<Layout_s> {
        if (pattern.name == "Stack bond") {
            Layout_s layout(right, up);
            layout.Add(0, 0, length, height);
            return layout;
        }
        if (pattern.name == "Running bond") {
            Layout_s layout(right, 2 * up);
            layout.Add(0, 0, length, height);
            layout.Add(right / 2, up, length, height);
            return layout;
        }
        if (pattern.name == "Flemish bond") {  // long and short ones by turns, each short one over the middle of a long one
            // With tiles of 240 and 120 and a joint of 10 the cell is 380 wide. The second course
            // starts at 190, its short tile at 440, which folds to 60 and has its middle at 120,
            // as the long one below.
            const double both = right + width + joint;
            Layout_s layout(both, 2 * up);
            for (const double course : {0, 1}) {
                layout.Add(course * both / 2, course * up, length, height);
                layout.Add(course * both / 2 + right, course * up, width, height);
            }
            return layout;
        }
        if (pattern.name == "Basket weave") {  // squares of lying and of standing tiles
            const int inSquare = tilesBeside(right, up);
            const double square = std::max(right, inSquare * up);
            Layout_s layout(2 * square, 2 * square);
            for (int i = 0; i < inSquare; ++i)
                for (const double turn : {0, 1}) {
                    layout.Add(turn * square, turn * square + i * up, length, height);
                    layout.Add((1 - turn) * square + i * up, turn * square, height, length);
                }
            return layout;
        }
        if (pattern.name == "Herringbone") {  // stairs of lying and of standing tiles
            const int steps = tilesBeside(right, up);
            // Pitches of 250 and 81 make 3 steps of 83.3, not of 81, so that they cover a long
            // tile and the stairs close after 6 steps, at 500.
            const double step = std::max(up, right / steps);
            Layout_s layout(2 * steps * step, 2 * steps * step);
            for (int i = 0; i < 2 * steps; ++i) {
                layout.Add(i * step, i * step, length, height);
                layout.Add(i * step, (i + 1) * step, height, length);
            }
            return layout;
        }
        return {};
    }();
    if (!laid) return {};
    Tiles_s tiles = *laid;
    tiles.joint = joint;
    tiles.tileColour = int(pattern.Value("tile_color", 0xB45035));
    tiles.jointColour = int(pattern.Value("joint_color", 0xD5D5D5));
    tiles.x = surface.patternX;
    tiles.y = surface.patternY;
    tiles.rotation = surface.rotation + pattern.Value("rotation", 0);
    return tiles;
}

}  // namespace model::objects
