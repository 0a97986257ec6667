/*
 * Paints a repeating pattern of rotated, coloured rectangles from a description held in a name.
 * After the prefix come the number of tiles, nine numbers for each tile, and the width and height
 * of the pattern. MakeTiles checks them all before it creates a picture, and answers null for a
 * name it cannot use.
 */
#include "lumora/tiles.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

namespace lumora {

namespace {

constexpr std::string_view prefix = "tlsObject ";
constexpr int longestSide = 512;
constexpr size_t mostTiles = 200;

struct Tile_s {
    double x, y, width, height, cosine, sine;
    unsigned char colour[3];

    // Turns the offset from the tile's corner into the tile's own axes. At 90 degrees a tile 2
    // wide and 1 high at the origin covers (-0.5, 1): along is 1, across 0.5.
    bool Covers(double atX, double atY) const {
        const double dx = atX - x, dy = atY - y, along = dx * cosine + dy * sine, across = dy * cosine - dx * sine;
        return along >= 0 && along <= width && across >= 0 && across <= height;
    }
};

// Each number must end in a dash: "2-0.5-" gives 2 and 0.5, but "2-0.5" only 2. A negative number
// fails, as its sign reads as an empty number.
std::optional<std::vector<double>> numbersOf(std::string_view text) {
    std::vector<double> numbers;
    for (size_t end; (end = text.find('-')) != text.npos; text.remove_prefix(end + 1)) {
        double number;
        const auto [stop, error] = std::from_chars(text.data(), text.data() + end, number);
        if (error != std::errc() || stop != text.data() + end || !std::isfinite(number)) return {};
        numbers.push_back(number);
    }
    return numbers;
}

}  // namespace

ras_image_s* MakeTiles(std::string_view name) {
    if (!name.starts_with(prefix)) return nullptr;
    const auto numbers = numbersOf(name.substr(prefix.size()));
    if (!numbers || numbers->empty()) return nullptr;
    const std::vector<double>& all = *numbers;
    // Two tiles need 21 numbers. The range is tested first because converting a huge or negative
    // double to size_t is undefined.
    if (!(all[0] >= 1 && all[0] <= mostTiles) || all.size() != 3 + 9 * size_t(all[0])) return nullptr;
    const double width = all.end()[-2], height = all.back(), longest = std::max(width, height);
    if (!(width > 0 && height > 0)) return nullptr;

    std::vector<Tile_s> tiles;
    for (const double* one = all.data() + 1; tiles.size() < size_t(all[0]); one += 9) {
        const double angle = one[4] * std::numbers::pi / 180;
        Tile_s tile{one[0], one[1], one[2], one[3], std::cos(angle), std::sin(angle), {}};
        for (int i = 0; i < 3; ++i) tile.colour[i] = static_cast<unsigned char>(std::clamp(one[6 + i], 0.0, 255.0));
        tiles.push_back(tile);
    }
    // A pattern of 2 by 1 becomes 512 by 256 pixels; a very thin one keeps at least one row or
    // column.
    const int columns = std::max(1, int(std::lround(longestSide * width / longest))),
              rows = std::max(1, int(std::lround(longestSide * height / longest)));
    ras_image_s* const picture = ras_create(columns, rows, 24, 0);
    if (!picture) return nullptr;
    for (int row = 0; row < rows; ++row) {
        unsigned char* to = ras_pixels(picture) + size_t(row) * ras_stride(picture);
        for (int column = 0; column < columns; ++column, to += 3) {
            const double x = (column + 0.5) * width / columns, y = (row + 0.5) * height / rows;
            // With a width of 10, a tile from 9 to 11 also covers x = 0.5, found at 10.5.
            const auto isHere = [&](const Tile_s& tile) {  // or reaches in from a neighbour
                for (const double left : {0.0, width, -width})
                    for (const double down : {0.0, height, -height})
                        if (tile.Covers(x + left, y + down)) return true;
                return false;
            };
            // Searched from the back, so later tiles lie over earlier ones.
            const auto top = std::find_if(tiles.rbegin(), tiles.rend(), isHere);
            if (top != tiles.rend()) std::copy_n(top->colour, 3, to);
        }
    }
    return picture;
}

}  // namespace lumora
