/*
 * Reads the text of a part into an ncPartFile_t, tests it against one entry's limits, changes it
 * and writes it out again. NcTranslateFile runs the steps in order: parse, classify, apply the
 * settings, drop contours that the header's cuts already describe, format. Reading counts on the
 * full header in its standard order, while writing follows NcHeaderSettings(). parseLine and
 * formatLine are a pair: a change to the layout of a block must be made in both.
 */
#include "fabrication/nc/nc_translate.h"

#include <charconv>
#include <cmath>
#include <sstream>

#include "base/options/opt_options.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fabrication/nc/nc_log.h"
#include "fundora/directory.h"
#include "fundora/text.h"

namespace {

bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }

// Takes a line apart as scanf would: numbers in free format, single characters where they stand.
class Scanner_c {
public:
    explicit Scanner_c(std::string_view line) : line(line) {}
    Scanner_c& Skip(size_t count) {
        at += count;
        return *this;
    }
    // A blank counts as a letter, since marks are found by their place alone. At the end of the
    // line the variable keeps what it had.
    Scanner_c& Letter(char& letter) {
        if (isGood && at < line.size()) letter = line[at++];
        return *this;
    }
    // The first number that can't be read turns isGood off, and then neither Letter nor Number
    // changes anything more. So the caller's defaults stand for what a short line lacks, and one
    // chain serves long and short forms.
    Scanner_c& Number(double& value) {
        if (!isGood) return *this;
        const size_t from = std::min(line.find_first_not_of(' ', std::min(at, line.size())), line.size());
        double number = 0;
        // Stops at the first sign that isn't part of the number: "10.00u" gives 10 and leaves the
        // u for Letter.
        const auto [end, error] = std::from_chars(line.data() + from, line.data() + line.size(), number);
        isGood = error == std::errc();
        if (isGood) {
            value = number;
            at = size_t(end - line.data());
        }
        return *this;
    }
    std::string Rest() const { return std::string(line.substr(std::min(at, line.size()))); }

private:
    std::string_view line;
    size_t at = 0;
    bool isGood = true;
};

ncBlockLine_t parseLine(const std::string& code, std::string_view text) {
    ncBlockLine_t line;
    Scanner_c scanner(text);
    scanner.Skip(2);
    // KA lines have no face. formatLine writes blanks where other blocks have marks, and Letter
    // takes those.
    if (code == "KA") {
        scanner.Number(line.x).Letter(line.xMark).Number(line.y).Letter(line.yMark).Number(line.value1).Skip(1).Number(line.value2);
        scanner.Skip(1).Number(line.value3).Skip(1).Number(line.value4).Skip(1).Number(line.value5);
        return line;
    }
    scanner.Letter(line.face).Number(line.x).Letter(line.xMark).Number(line.y);
    if (code == "SI") {
        scanner.Skip(1).Number(line.value1).Skip(1).Number(line.value2).Skip(1).Letter(line.type);
        line.text = scanner.Rest().substr(0, 40);
        return line;
    }
    scanner.Letter(line.yMark).Number(line.value1);
    if (code[0] == 'A' || code[0] == 'I') {
        scanner.Skip(1).Number(line.value2).Skip(1).Number(line.value3).Skip(1).Number(line.value4).Skip(1).Number(line.value5);
        return line;
    }
    // Set before reading, because a hole line may end after its diameter. formatLine then writes
    // the short form again, and NcCollectPartHoles takes the thickness from the header.
    line.value2 = -1;  // no depth
    scanner.Skip(1).Number(line.value2).Letter(line.type).Number(line.value3).Skip(1).Number(line.value4).Skip(1).Number(line.value5);
    return line;
}

std::string formatLine(const std::string& code, const ncBlockLine_t& line) {
    using tools::FormatText;
    const auto& [face, x, xMark, y, yMark, value1, value2, type, value3, value4, value5, text] = line;
    if (code[0] == 'A' || code[0] == 'I')
        return FormatText("  %c  %9.2f%c %9.2f%c %9.2f  %9.2f  %9.2f  %9.2f  %9.2f\n", face, x, xMark, y, yMark, value1, value2, value3,
                          value4, value5);
    if (code == "KO") return FormatText("  %c  %9.2f%c %9.2f%c %9.2f\n", face, x, xMark, y, yMark, value1);
    if (code[0] == 'B' || code[0] == 'P') {
        // Picks the shortest form that loses no number: the long one if any of the last three
        // values is set, else one with the depth, else one that ends after the diameter.
        if (value3 != 0 || value4 != 0 || value5 != 0)
            return FormatText("  %c  %9.2f%c %9.2f%c %9.2f %9.2f%c %9.2f %9.2f %9.2f\n", face, x, xMark, y, yMark, value1, value2, type,
                              value3, value4, value5);
        if (value2 != -1) return FormatText("  %c  %9.2f%c %9.2f%c %9.2f %9.2f\n", face, x, xMark, y, yMark, value1, value2);
        return FormatText("  %c  %9.2f%c %9.2f%c %9.2f\n", face, x, xMark, y, yMark, value1);
    }
    if (code == "KA" && std::abs(value4) >= 0.01)
        return FormatText("  %9.2f %9.2f %9.2f %9.2f %9.2f %9.2f\n", x, y, value1, value2, value3, value4);
    if (code == "KA") return FormatText("  %9.2f %9.2f %9.2f %9.2f %9.2f\n", std::abs(x), y, std::abs(value1), value2, value3);
    if (code == "SI") return FormatText("  %c%8.2f%c%8.2f %7.2f %03i %c%s\n", face, x, xMark, y, value1, int(value2), type, text.c_str());
    return {};
}

// Tells whether a contour says more than the header's cuts can. A profile 300 high with corners
// (0, 0), (100, 300), (5000, 0) and (5000, 300) is only sawn, so the answer is false; a plate with
// a notched corner has six corners, so it is true. A block without lines counts as real and is
// kept.
bool isRealContour(const ncBlock_t& block, double webSide, double flangeSide, bool isPlate) {
    if (block.lines.empty()) return true;
    const char face = block.lines[0].face;
    const double width = face == 'v' || face == 'h' ? webSide : face == 'o' || face == 'u' ? flangeSide : -1;
    std::vector<std::pair<double, double>> points;
    // A line holds the angles of the edge that starts at it. The last line only ends the contour,
    // where a closed one repeats its first corner.
    for (size_t i = 0; i + 1 < block.lines.size(); ++i) {
        const ncBlockLine_t &line = block.lines[i], &next = block.lines[i + 1];
        const bool isTop = std::abs(line.value2) > 0.0001, isBottom = std::abs(line.value4) > 0.0001;
        // The header tells the angles of saw cuts only, and none of plates.
        const bool isSawn = !isPlate && std::abs(next.x - line.x) < std::abs(next.y - line.y);
        if ((isTop && isBottom) || ((isTop || isBottom) && !isSawn)) return true;
        const bool isTip = !isPlate && line.y > 0.01 && line.y < width - 0.01;  // a saw cut ends there at a rounded corner of the profile
        if (!isTip) points.emplace_back(line.x, line.y);
    }
    if (points.size() != 4) return true;
    // Sorted by x, corners 0 and 1 belong to one end and 2 and 3 to the other, and each end must
    // cover the width: 300 - 0 - 300 is 0, but 300 - 50 - 300 leaves -50 and makes the contour
    // real.
    std::ranges::sort(points);
    // The lines hold hundredths.
    const auto isWhole = [&](size_t i) { return std::abs(width - std::abs(points[i].second) - std::abs(points[i + 1].second)) < 0.0051; };
    return width >= 0 && !(isWhole(0) && isWhole(2));
}

}  // namespace

// Header lines are known by their place alone, so a missing one shifts those after it. On false
// the file may be partly filled.
bool NcParsePartFile(std::string_view text, ncPartFile_t& file) {
    std::istringstream lines{std::string(text)};
    std::string line;
    while (std::getline(lines, line) && !line.starts_with('S')) {
    }
    if (!lines) return false;
    const auto next = [&](size_t skip = 2) { return std::getline(lines, line) && line.size() > skip ? line.substr(skip) : std::string(); };
    const auto number = [&] {
        double value = 0;
        Scanner_c(next()).Number(value);
        return value;
    };
    // NcFormatPartFile swaps the same two lines under this option, so both must test it alike.
    const bool isOldOrder = isSet("QZ_NC_DISABLE_PIECE_IDENTIFICATION_FIX");
    file = {};
    file.fileName = next(3);
    file.order = next();
    (isOldOrder ? file.phase : file.drawing) = next();
    (isOldOrder ? file.drawing : file.phase) = next();
    file.piece = next();
    file.material = next();
    file.quantity = int(number());
    file.profile = next();
    file.code = next();
    const std::string length = next();
    Scanner_c(length).Number(file.length);
    // "12000.00,12040.00" gives length 12000, as the first number stops at the comma, and
    // grossLength 12040. Without a comma grossLength stays 0.
    if (const size_t comma = length.find(','); comma != length.npos)
        Scanner_c(std::string_view(length).substr(comma + 1)).Number(file.grossLength);
    for (double* value : {&file.height, &file.flangeWidth, &file.flangeThickness, &file.webThickness, &file.radius, &file.weight,
                          &file.surface, &file.cuts[0], &file.cuts[1], &file.cuts[2], &file.cuts[3]})
        *value = number();
    for (std::string& one : file.texts) one = next();
    if (!lines) return false;

    // A line without a leading blank opens a block, named by its first two signs. Indented lines
    // go to the last block opened, or are dropped if there is none yet.
    while (std::getline(lines, line) && !line.starts_with('E')) {
        if (line.empty()) continue;
        if (line[0] != ' ')
            file.blocks.push_back({line.substr(0, 2), {}});
        else if (!file.blocks.empty())
            file.blocks.back().lines.push_back(parseLine(file.blocks.back().code, line));
    }
    // A text that breaks off has no line with E, or leaves its last block empty.
    return line.starts_with('E') && (file.blocks.empty() || !file.blocks.back().lines.empty());
}

std::string NcFormatPartFile(const ncPartFile_t& file) {
    std::string text = "ST\n** " + file.fileName + "\n";
    const bool isOldOrder = isSet("QZ_NC_DISABLE_PIECE_IDENTIFICATION_FIX");
    for (const int code : NcHeaderSettings().lines) {
        const auto number = [&](const char* format, double value) { text += tools::FormatText(format, value); };
        const auto add = [&](const std::string& value) { text += "  " + value + "\n"; };
        switch (code) {
            case 1: add(file.order); break;
            case 2: add(isOldOrder ? file.phase : file.drawing); break;
            case 3: add(isOldOrder ? file.drawing : file.phase); break;
            case 4: add(file.piece); break;
            case 5: add(file.material); break;
            case 6: add(std::to_string(file.quantity)); break;
            case 7: add(file.profile); break;
            case 8: add(file.code); break;
            case 9:
                if (isSet("QZ_DSTV_PRINT_NET_AND_GROSS_LENGTH"))
                    text += tools::FormatText("  %9.2f,%.2f\n", file.length, file.grossLength);
                else
                    number("  %9.2f\n", file.length);
                break;
            case 10: number("  %9.2f\n", file.height); break;
            case 11: number("  %9.2f\n", file.flangeWidth); break;
            case 12: number("  %9.2f\n", file.flangeThickness); break;
            case 13: number("  %9.2f\n", file.webThickness); break;
            case 14: number("  %9.2f\n", file.radius); break;
            case 15: number("  %9.3f\n", file.weight); break;
            case 16: number("  %9.3f\n", file.surface); break;
            case 17:
            case 18:
            case 19:
            case 20: number("  %9.3f\n", file.cuts[code - 17]); break;
            case 21:
            case 22:
            case 23:
            case 24: text += file.texts[code - 21].empty() ? "\n" : "  " + file.texts[code - 21] + "\n"; break;
            default: break;
        }
    }
    for (const ncBlock_t& block : file.blocks) {
        // An empty code takes the whole block out of the output, lines included.
        if (block.code.empty()) continue;
        text += block.code + "\n";
        for (const ncBlockLine_t& line : block.lines) text += formatLine(block.code, line);
    }
    return text + "EN\n";
}

// Counts lines, so the text must have been written with the header order now applied. In the
// standard order code 6 has index 5, and 7 lines are passed over. The result points into the
// caller's text and lives no longer than it.
std::string_view NcQuantityIn(std::string_view file) {
    constexpr int quantity = 6;
    const auto& codes = NcHeaderSettings().lines;
    const auto code = std::ranges::find(codes, quantity);
    if (code == std::end(codes)) return {};
    const auto linesBefore = 2 + (code - std::begin(codes));  // with "ST" and the file's name
    // Without a further line break, the minimum with size - 1 drops just what is left. On an empty
    // text size - 1 wraps around, adding 1 gives 0, and nothing is removed.
    for (int i = 0; i < linesBefore; ++i) file.remove_prefix(std::min(file.find('\n'), file.size() - 1) + 1);
    const std::string_view line = file.substr(0, file.find_first_of("\r\n"));
    const size_t start = line.find_first_not_of(' ');
    const bool isNumber = start != line.npos && line.find_first_not_of("0123456789", start) == line.npos;
    return isNumber ? line.substr(start) : std::string_view();
}

std::vector<ncHoleEntry_t> NcCollectPartHoles(const ncPartFile_t& file) {
    std::vector<ncHoleEntry_t> holes;
    const char kind = file.Kind();
    for (const ncBlock_t& block : file.blocks)
        for (const ncBlockLine_t& line : block.lines) {
            if (!block.Is('B') || (line.yMark != ' ' && line.yMark != 's')) continue;
            const bool isWeb = line.face == 'v' || line.face == 'h', isFlange = line.face == 'o' || line.face == 'u';
            double thickness = line.value2;
            if (thickness <= 0)
                thickness = kind == 'B' ? isWeb * file.webThickness
                            : std::string_view("CILMU").find(kind) != std::string_view::npos
                                ? isFlange ? file.flangeThickness : file.webThickness
                                : 0;
            holes.push_back({line.face, line.x, line.y, line.value1, thickness});
        }
    return holes;
}

// One limit other than zero turns on all three, and a zero beside it is then a real limit. A tube
// counts as R whatever its code says.
bool NcClassifyPart(const ncPartFile_t& file, const ncClassification_t& wanted, bool isTube) {
    if (wanted.length != 0 || wanted.height != 0 || wanted.width != 0)
        if (file.length > wanted.length || file.height > wanted.height ||
            (file.Kind() == 'B' ? file.webThickness : file.flangeWidth) > wanted.width)
            return false;
    if (!wanted.profiles.empty() && wanted.profiles.find(isTube ? 'R' : file.Kind()) == wanted.profiles.npos) return false;
    if (wanted.holes.empty()) return true;
    // One pair must allow both values of a hole. With 60/45 and 30/60, a hole of 40 through 50
    // fails: the first pair is too thin, the second too narrow. A part without holes passes.
    return std::ranges::all_of(NcCollectPartHoles(file), [&](const ncHoleEntry_t& hole) {
        return std::ranges::any_of(wanted.holes,
                                   [&](const auto& size) { return size.first >= hole.diameter && size.second >= hole.thickness; });
    });
}

// Either the AK blocks go and the header's cuts stay, or the blocks stay and the cuts become 0, so
// that a profile's ends aren't told twice. Plates with a real contour keep both unless the option
// is set. One real block keeps all of them.
void NcDropPlainContours(ncPartFile_t& file, double webSide, double flangeSide, bool isPlate, bool isOnlySawn) {
    const bool isReal = (!isPlate && !isOnlySawn) || std::ranges::any_of(file.blocks, [&](const ncBlock_t& block) {
                            return block.code == "AK" && isRealContour(block, webSide, flangeSide, isPlate);
                        });
    if (!isReal)
        std::erase_if(file.blocks, [](const ncBlock_t& block) { return block.code == "AK"; });
    else if (!isPlate || isSet("QZ_DSTV_NO_SAWING_ANGLES_FOR_PLATES_NEEDED"))
        std::ranges::fill(file.cuts, 0);
}

std::string NcFolderOf(const ncRunRecord_t& record) {
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    return record.classificationFile.empty() ? model : tool_create_full_filename(model, record.outputFolder);
}

// Works on its own parsed copy, so the same part can be tried with another entry afterwards.
// result is set only when NC_TRANSLATED is returned.
ncTranslation_e NcTranslateFile(const ncPartText_t& part, const ncRunRecord_t& record, const ncClassification_t* settings,
                                tools::NewFile_s& result) {
    ncPartFile_t file;
    if (!NcParsePartFile(part.text, file)) return NC_FAILED;
    if (!settings) {
        NcLog("  Unclassified");
    } else {
        // Comes before NcApplySettings, so that the limits are held against the holes as the part
        // brought them.
        if (!NcClassifyPart(file, *settings, part.isTube)) return NC_NOT_PASSED;
        NcLog("  NC Settings: %s", record.settingsName.c_str());
        NcApplySettings(file, *settings, !part.keepsSide);
        const bool isPlate = file.Kind() == 'B';
        if (!isSet(isPlate ? "QZ_DSTV_CREATE_AK_BLOCK_FOR_ALL_PLATES" : "QZ_DSTV_CREATE_AK_BLOCK_FOR_ALL_PROFILES"))
            NcDropPlainContours(file, part.webSide, part.flangeSide, isPlate, part.isOnlySawn);
    }
    result = {file.fileName, NcFormatPartFile(file)};
    return NC_TRANSLATED;
}
