/*
 * Checks gc_hatch_lines by what its callback receives: the lines of a hatch family, cut to an area
 * that is given as loops of corners. Contours_s gathers such an area, with the number of corners
 * of each contour in loops while x and y run on through all contours. lengthsByRow then adds up
 * what is drawn at each height, so that the tests can compare coverage without depending on how
 * many pieces a line is cut into.
 */
#include "view/containers/hatch_fill.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <vector>

namespace {

constexpr double pi = std::numbers::pi;

struct Contours_s {
    std::vector<int> loops;
    std::vector<double> x, y;
    void Add(std::vector<std::pair<double, double>> corners) {
        loops.push_back(static_cast<int>(corners.size()));
        for (const auto& [cornerX, cornerY] : corners) {
            x.push_back(cornerX);
            y.push_back(cornerY);
        }
    }
};

// How much is drawn on each horizontal line, by its height.
std::map<int, double> lengthsByRow(const Contours_s& area, const grprHatchFamily_s& family, const gcHatchTransform_t& transform = {}) {
    std::map<int, double> rows;
    gc_hatch_lines(transform, std::span(&family, 1), area.loops, area.x, area.y, [&](double x0, double y0, double x1, double y1) {
        EXPECT_NEAR(y0, y1, 1e-9);
        // Pieces of one line add up here, whichever way each of them runs. Heights are rounded to
        // whole numbers, so lines closer than about 1 would fall into the same row.
        rows[static_cast<int>(std::lround(y0))] += std::abs(x1 - x0);
    });
    return rows;
}

}  // namespace

TEST(HatchFill, FillsTheAreaAndLeavesItsHolesEmpty) {
    const std::vector<std::pair<double, double>> square{{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}};
    std::vector<std::pair<double, double>> hole{{30, 30}, {70, 30}, {70, 70}, {30, 70}};
    for (const bool isClockwise : {false, true}) {
        if (isClockwise) std::ranges::reverse(hole);
        Contours_s area;
        area.Add(square);
        area.Add(hole);
        const auto rows = lengthsByRow(area, {.x0 = 3, .y0 = 5, .dy = 10, .dashes = {}});
        // The lines lie at 5, 15 and so on up to 95, which makes ten rows. Those at 35, 45, 55 and
        // 65 cross the hole and lose its 40.
        ASSERT_EQ(rows.size(), 10u);
        for (const auto& [y, drawn] : rows) EXPECT_NEAR(drawn, y > 30 && y < 70 ? 60 : 100, 0.5) << "at " << y;
    }
}

TEST(HatchFill, DashesKeepTheirRhythmAcrossTilesAndStepFromLineToLine) {
    Contours_s area;
    area.Add({{0, 0.5}, {30, 0.5}, {30, 3.5}, {0, 3.5}});
    std::map<int, std::vector<double>> starts;
    const grprHatchFamily_s family{.y0 = 1, .dx = 0.5, .dy = 1, .dashes = {1, -0.5}};
    gc_hatch_lines({}, std::span(&family, 1), area.loops, area.x, area.y, [&](double x0, double y0, double x1, double) {
        if (x0 > 1 && x1 < 29) starts[static_cast<int>(std::lround(y0))].push_back(x0);  // whole dashes
    });
    ASSERT_EQ(starts.size(), 3u);
    for (auto& [row, places] : starts) {
        std::ranges::sort(places);
        for (size_t i = 1; i < places.size(); ++i) EXPECT_NEAR(places[i] - places[i - 1], 1.5, 1e-6);
        // A dash and its gap take 1.5, and each line is shifted by 0.5 against the one below: in
        // row 3 dashes start at 1, 2.5, 4 and so on.
        EXPECT_NEAR(std::remainder(places[0] - 0.5 * (row - 1), 1.5), 0, 1e-6) << "row " << row;
    }
}

TEST(HatchFill, PatternsAreScaledAndTurned) {
    Contours_s area;
    area.Add({{0, 0}, {100, 0}, {100, 100}, {0, 100}});
    // Upright lines of the pattern, 5 apart, twice as large and turned by a quarter: level ones, 10 apart.
    const auto rows = lengthsByRow(area, {.angle = pi / 2, .y0 = 0.5, .dy = 5, .dashes = {}}, {.originX = 1, .angle = pi / 2, .scale = 2});
    EXPECT_EQ(rows.size(), 10u);
    for (const auto& [y, drawn] : rows) EXPECT_NEAR(drawn, 100, 0.5) << "at " << y;

    const grprHatchFamily_s withoutDistance{.dashes = {1}};
    EXPECT_EQ(lengthsByRow(area, withoutDistance).size(), 0u) << "a broken pattern draws nothing, and ends";
}
