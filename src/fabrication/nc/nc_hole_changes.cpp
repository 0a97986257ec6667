/*
 * Rewrites the holes, marks and contours of a finished part file in place, before it is written
 * out by others. NcApplySettings is the way through: it may turn the part over, drills marks from
 * behind, removes marks that lie in holes, and then replaces slots and large holes. Each step
 * works on what the one before left, so their order matters. The steps go by the letters of face
 * and block and by the numbered values of a line, whose meaning depends on the kind of block. New
 * contours are gathered aside and appended after the loop over the blocks.
 */
#include "fabrication/nc/nc_hole_changes.h"

#include <cmath>

#include "fabrication/nc/nc_log.h"

namespace {

bool isContour(const ncBlock_t& block) { return block.Is('A') || block.Is('I'); }
bool isMark(const ncBlockLine_t& line) { return line.yMark == 'm'; }
bool isSlot(const ncBlockLine_t& line) { return line.type == 'l'; }
bool isOneOf(char kind, std::string_view kinds) { return kinds.find(kind) != kinds.npos; }

void move(ncBlockLine_t& line, double distance, double degrees) {
    line.x += distance * std::cos(degrees * M_PI / 180);
    line.y += distance * std::sin(degrees * M_PI / 180);
}

// Only "B" blocks are dropped; changes that take their last line call this at the end.
void dropEmptyBlocks(ncPartFile_t& file) {
    std::erase_if(file.blocks, [](const ncBlock_t& block) { return block.Is('B') && block.lines.empty(); });
}

// The test sees a mark before it is changed, so the change may clear what made it one.
template <class Test_t, class Change_t>
int changeMarks(ncPartFile_t& file, Test_t test, Change_t change) {
    int count = 0;
    for (ncBlock_t& block : file.blocks)
        if (block.Is('B'))
            for (ncBlockLine_t& line : block.lines)
                if (isMark(line) && test(line)) {
                    change(line);
                    ++count;
                }
    return count;
}

// The side that the machine sees becomes the other one.
void turnBevels(ncBlockLine_t& line, double thickness) {
    // Copied first, because the fields are cleared before they are filled again.
    const std::pair<double, double> bevels[] = {{line.value2, line.value3}, {line.value4, line.value5}};
    line.value2 = line.value3 = line.value4 = line.value5 = 0;
    for (const auto& [angle, depth] : bevels) {
        if (angle == 0) continue;
        // Angles change sign and depths count from the other side. At thickness 20, 30 with depth
        // 5 becomes -30 with 15 in the first pair; -30 with depth 5 becomes 30 with 15 in the
        // second. With depth 20 nothing remains, and the 30 goes into the first pair with 0.
        const bool isSecond = angle < 0 && thickness - depth >= 0.0001;
        (isSecond ? line.value4 : line.value2) = -angle;
        (isSecond ? line.value5 : line.value3) = thickness - depth;
    }
}

}  // namespace

ncMarkSettings_t& NcMarkSettings() {
    // One set for the whole program, handed out by reference: a change made by a caller holds for
    // all later files.
    static ncMarkSettings_t settings;
    return settings;
}

void NcApplySettings(ncPartFile_t& file, const ncClassification_t& settings, bool mayTurnOver) {
    const ncMarkSettings_t& marks = NcMarkSettings();
    // Turned over only if "v" has nothing but marks or what is the same from behind, and "h" has
    // real work or more marks than "v".
    if (mayTurnOver && marks.rotate == 1 && !NcCountFaceFeatures(file, 'v', false))
        if (NcCountFaceFeatures(file, 'h', false) || NcCountFaceMarks(file, 'h') > NcCountFaceMarks(file, 'v')) NcRotateAroundXAxis(file);
    // Follows the turn, which may have moved work from "h" to "v". Real work left on "h" needs
    // that side anyway, so its marks stay marks.
    if (marks.rotate && !NcCountFaceFeatures(file, 'h', false)) NcDrillMarksThrough(file, marks.holeDiameter);
    if (marks.rotate && marks.deletesOverlapping) NcDeleteOverlappingMarks(file);
    // Slots come before holes: codes 2 and 3 make round holes of them, and those may then be large
    // enough to become contours.
    NcModifyLongHoles(file, settings.slots);
    NcHolesToInnerContours(file, settings.largestDrilled);
}

int NcCountFaceFeatures(const ncPartFile_t& file, char face, bool withMarks) {
    const bool isWeb = face == 'v' || face == 'h';
    // What goes through the web of these kinds looks alike from "v" and "h", so it gives no reason
    // to prefer a side. Flanges have this only for "T".
    const bool isSameFromBehind = isWeb ? isOneOf(file.Kind(), "BI") : file.Kind() == 'T';
    int count = 0;
    for (const ncBlock_t& block : file.blocks)
        for (const ncBlockLine_t& line : block.lines) {
            if (line.face != face || (isMark(line) && !withMarks)) continue;
            // A depth of 0 or -1 counts as through. On kind "I" a hole with depth 10 is counted,
            // one with 0 is not.
            const bool goesThrough = block.Is('B') && !isMark(line) && (line.value2 == -1 || line.value2 == 0);
            count += !(isSameFromBehind && (goesThrough || isContour(block)));
        }
    return count;
}

int NcCountFaceMarks(const ncPartFile_t& file, char face) {
    int count = 0;
    for (const ncBlock_t& block : file.blocks)
        count += int(std::ranges::count_if(block.lines, [&](const ncBlockLine_t& line) { return isMark(line) && line.face == face; }));
    return count;
}

void NcReverseContourBlock(ncBlock_t& block) {
    if (!isContour(block) || block.lines.empty()) return;
    std::vector<ncBlockLine_t>& lines = block.lines;
    std::ranges::reverse(lines);
    // The letter and mark of the first line belong to the block's beginning and go back there
    // after the reversal.
    std::swap(lines.front().face, lines.back().face);
    std::swap(lines.front().xMark, lines.back().xMark);
    // Ascending, so that the next line is read before it is overwritten. Radii 5, 0, 0 at A, B, C
    // become 0, -5, 0 at C, B, A: the arc between A and B now starts at B and turns the other way.
    for (size_t i = 0; i + 1 < lines.size(); ++i) {  // what belongs to an edge stands at its beginning
        lines[i].value1 = -lines[i + 1].value1;
        for (const auto value : {&ncBlockLine_t::value2, &ncBlockLine_t::value3, &ncBlockLine_t::value4, &ncBlockLine_t::value5})
            lines[i].*value = lines[i + 1].*value;
    }
    // No edge starts at the last point, so the values that moved on to the line before are cleared
    // here.
    ncBlockLine_t& last = lines.back();
    last.value1 = last.value2 = last.value3 = last.value4 = last.value5 = 0;
}

bool NcRotateAroundXAxis(ncPartFile_t& file) {
    if (!isOneOf(file.Kind(), "IMBR")) return false;
    const bool isFlat = isOneOf(file.Kind(), "IB");
    // Lines with a blank face belong to the last one named. It is the face before the turn, which
    // does for the mirroring, since "v" and "h" share one height and "o" and "u" one width.
    char face = ' ';
    for (ncBlock_t& block : file.blocks) {
        // A contour on "v" of a flat kind is the same from behind and keeps its letter. Mirroring
        // alone would turn its direction round, so it is reversed first.
        const bool stays = isFlat && isContour(block) && !block.lines.empty() && block.lines[0].face == 'v';
        if (stays) NcReverseContourBlock(block);
        for (ncBlockLine_t& line : block.lines) {
            if (block.code == "KA") {  // runs across the whole plate, and is bent the other way
                line.value3 = -line.value3;
                continue;
            }
            if (line.face != ' ') face = line.face;
            switch (line.face) {
                case 'h': line.face = 'v'; break;
                case 'o': line.face = 'u'; break;
                case 'u': line.face = 'o'; break;
                case 'v':
                    // Through holes of flat kinds stay on "v" as well; marks and blind holes go to
                    // "h".
                    if (!stays && !(isFlat && block.Is('B') && line.value2 == 0 && !isMark(line))) line.face = 'h';
                    break;
                default: break;
            }
            // Around the part an arc that bulges outwards is positive on every face; in openings the sign follows the direction.
            if (stays || block.Is('I')) line.value1 = -line.value1;
            if (stays) turnBevels(line, file.webThickness);
            // Measured from the opposite edge: at height 300 a y of 50 becomes 250.
            line.y = (face == 'v' || face == 'h' ? file.height : file.flangeWidth) - line.y;
            if (block.Is('B') && isSlot(line)) {  // its lowest corner is another one now
                // Mirroring sends both sides of the slot the other way, so the opposite corner
                // becomes its origin, and length and height change places. A slot 40 x 0 at angle
                // 0 and x 100 becomes 0 x 40 at 90 and x 140, which covers the same 100 to 140.
                // The shift needs the new angle and the swapped sizes.
                line.value5 = 90 - line.value5;
                std::swap(line.value3, line.value4);
                const double c = std::cos(line.value5 * M_PI / 180), s = std::sin(line.value5 * M_PI / 180);
                line.x -= line.value3 * c - line.value4 * s;
                line.y -= line.value3 * s + line.value4 * c;
            }
        }
    }
    NcLog(", Rotated around x axis");
    return true;
}

int NcDrillMarksThrough(ncPartFile_t& file, double diameter) {
    if (!isOneOf(file.Kind(), "IULBT")) return 0;
    const int count = changeMarks(
        file, [](const ncBlockLine_t& line) { return line.face == 'h'; },
        [&](ncBlockLine_t& line) {
            // With the mark cleared and depth 0 the line counts as a through hole from here on; x
            // and y stay.
            line.face = 'v';
            line.yMark = ' ';
            line.value1 = diameter;
            line.value2 = 0;
        });
    if (count) NcLog(", %d mark(s) drilled through", count);
    return count;
}

int NcDeleteOverlappingMarks(ncPartFile_t& file) {
    // Collected before the loop, as it erases lines from the same file.
    const std::vector<ncHoleEntry_t> holes = NcCollectPartHoles(file);
    int count = 0;
    for (ncBlock_t& block : file.blocks)
        count += int(std::erase_if(block.lines, [&](const ncBlockLine_t& line) {
            return isMark(line) && std::ranges::any_of(holes, [&](const ncHoleEntry_t& hole) {
                       // The rim counts as inside: a hole of diameter 22 takes a mark that is 11
                       // away from its centre.
                       return hole.face == line.face && std::hypot(hole.x - line.x, hole.y - line.y) <= hole.diameter / 2;
                   });
        }));
    dropEmptyBlocks(file);
    if (count) NcLog(", %d overlapping mark(s) deleted", count);
    return count;
}

ncBlock_t NcSlotToInnerContour(const ncBlockLine_t& slot) {
    // Sizes are measured between the centres of the corner arcs, and the slot's own point is the
    // first of those centres.
    const double r = slot.value1 / 2, width = slot.value3, height = slot.value4, angle = slot.value5;
    ncBlock_t block{"IK", {}};
    ncBlockLine_t line;
    line.face = slot.face;
    line.xMark = slot.xMark;
    line.x = slot.x;
    line.y = slot.y;
    // Only the first point carries the face and mark; the points after it leave them blank.
    const auto add = [&](double radius) {
        line.value1 = radius;
        block.lines.push_back(line);
        line.face = line.xMark = ' ';
    };
    // Starts below the first centre, seen along the slot, and runs counterclockwise. Diameter 20
    // and 40 x 0 at the origin give (0,-10), (40,-10), (50,0), (40,10), (0,10), (-10,0) and
    // (0,-10) again.
    move(line, r, angle - 90);
    if (width != 0) add(0);
    for (int k = 0; k < 4; ++k) {  // along a side, and round its corner
        const double direction = angle + k * 90;
        move(line, k % 2 ? height : width, direction);
        add(r);
        move(line, r, direction);
        move(line, r, direction + 90);
        // A side of length 0 gets no point of its own, or the next arc would start with a doubled
        // one. The last corner always adds the closing point.
        if (k == 3 || (k % 2 ? width : height) != 0) add(0);
    }
    return block;
}

int NcModifyLongHoles(ncPartFile_t& file, int code) {
    // 1 removes slots, 2 makes one round hole, 3 a hole at each end and 4 a contour. With any
    // other code slots stay as they are.
    if (code < 1 || code > 4) return 0;
    int count = 0;
    std::vector<ncBlock_t> contours;
    for (ncBlock_t& block : file.blocks) {
        if (!block.Is('B')) continue;
        std::vector<ncBlockLine_t> kept, ends;
        for (ncBlockLine_t& line : block.lines) {
            if (!isSlot(line)) {
                kept.push_back(line);
                continue;
            }
            ++count;
            // Kept aside, since the line's own values are cleared before the moves need them.
            const double width = line.value3, height = line.value4, angle = line.value5;
            if (code == 4) contours.push_back(NcSlotToInnerContour(line));
            if (code == 1 || code == 4) continue;
            line.type = ' ';
            line.value3 = line.value4 = line.value5 = 0;
            if (code == 2) {
                move(line, width / 2, angle);
                move(line, height / 2, angle + 90);
                // The hole sits in the middle and grows by the smaller size: diameter 20 with 40 x
                // 6 gives 26.
                line.value1 += std::min(std::abs(width), std::abs(height));
            } else {
                // The line itself remains as the hole at the first corner; copies go to the
                // others. 40 x 0 gives two holes in all, 40 x 6 gives four.
                for (const auto& [along, across] : {std::pair(true, false), {false, true}, {true, true}}) {
                    if ((along && width <= 0) || (across && height <= 0)) continue;
                    ncBlockLine_t& end = ends.emplace_back(line);
                    if (along) move(end, width, angle);
                    if (across) move(end, height, angle + 90);
                }
            }
            kept.push_back(line);
        }
        std::ranges::move(ends, std::back_inserter(kept));
        block.lines = std::move(kept);
    }
    std::ranges::move(contours, std::back_inserter(file.blocks));
    dropEmptyBlocks(file);
    if (count) NcLog(", %d longhole(s) modified", count);
    return count;
}

int NcHolesToInnerContours(ncPartFile_t& file, double largest) {
    // A negative limit turns this off. With 0 and above, a hole of exactly that diameter is still
    // drilled.
    if (largest < 0) return 0;
    std::vector<ncBlock_t> contours;
    for (ncBlock_t& block : file.blocks)
        if (block.Is('B'))
            std::erase_if(block.lines, [&](const ncBlockLine_t& hole) {
                if (isSlot(hole) || hole.yMark == 's' || hole.value1 <= largest) return false;  // a countersink is no opening
                const double r = hole.value1 / 2;
                ncBlockLine_t line;
                line.face = hole.face;
                line.xMark = hole.xMark;
                // Two half circles, top to bottom and back: a hole of diameter 40 at (100,50)
                // gives (100,70) and (100,30) with radius 20, then (100,70) with 0 to close it.
                line.x = hole.x;
                line.y = hole.y + r;
                line.value1 = r;
                ncBlock_t& contour = contours.emplace_back(ncBlock_t{"IK", {line}});
                line.face = line.xMark = ' ';
                line.y = hole.y - r;
                contour.lines.push_back(line);
                line.y = hole.y + r;
                line.value1 = 0;
                contour.lines.push_back(line);
                return true;
            });
    const int count = int(contours.size());
    std::ranges::move(contours, std::back_inserter(file.blocks));
    dropEmptyBlocks(file);
    if (count) NcLog(", %d hole(s) to ic", count);
    return count;
}
