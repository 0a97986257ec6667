/*
 * Turns a DXF text, or its binary form, into records of code and value pairs, and these into
 * polylines, faces, solids, points and texts that a callback receives. Parse cuts the decoded text
 * into values that are views of it, sorts the records into layers, fonts, blocks and entities, and
 * gives up when the end mark is absent. ForEach and ForEachOf then go through the entities with
 * one recursive walk, which settles layer, colour and visibility, follows inserts into their
 * blocks and moves the shapes by the placement reached so far. A shared budget of steps bounds
 * that walk. The views point into the text that the file object holds, so entities must not
 * outlive it.
 */
#include "intakor/dxf.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <numbers>
#include <utility>

#include "fundora/text.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "lineara/strokes.h"
#include "os/path.h"
#include "os/process.h"
#include "os/text.h"

namespace Intakor {

using geometry::Cross;
using geometry::Normalised;

namespace {

constexpr double pi = std::numbers::pi, radians = pi / 180;
// A block may insert itself, directly or through others. Inserts at this depth are not followed
// any more, which ends such a loop.
constexpr int deepestInsert = 16;
constexpr size_t longestText = 20'000;

// Bytes from 0 to 32 count as blanks, so tabs and a carriage return go too. Without the cast, the
// bytes of letters beyond ASCII could be negative and would be cut off as well.
std::string_view trimmed(std::string_view text) {
    while (!text.empty() && static_cast<unsigned char>(text.front()) <= ' ') text.remove_prefix(1);
    while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ') text.remove_suffix(1);
    return text;
}

// Gives the missing value for an empty text, for one that doesn't begin with a number, for
// infinity, NaN and sizes from 1e15 up. What follows the number is ignored: "12 mm" is 12.
double toNumber(std::string_view text, double missing) {
    text = trimmed(text);
    // from_chars takes a minus sign but no plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    double value = missing;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && std::abs(value) < 1e15 ? value : missing;
}

// Holds a view, so the text must outlive both this object and the values it hands out. Next
// answers false at the end as well as at a bad code, and isBroken tells the two apart.
class Pairs_c {  // the file, two lines at a time
public:
    explicit Pairs_c(std::string_view text) : rest(text) {}
    bool Next(DxfValue_s& value) {
        std::string_view code;
        if (!line(code) || !line(value.text)) return false;
        code = trimmed(code);
        // The value keeps its blanks, which matter in texts; just the carriage return of a
        // two-character line end goes. The code line has lost its own by the trimming.
        value.text = value.text.ends_with('\r') ? value.text.substr(0, value.text.size() - 1) : value.text;
        const auto [end, error] = std::from_chars(code.data(), code.data() + code.size(), value.code);
        // The whole line must be a number: "10x" breaks the file. After that the lines can't be
        // trusted to pair up, as a value may stand where a code is expected.
        return !(isBroken = error != std::errc() || end != code.data() + code.size());
    }
    bool isBroken = false;

private:
    bool line(std::string_view& out) {
        if (rest.empty()) return false;
        // The last line may lack its line end: find then gives npos, and both minimums keep the
        // cut within the text. An empty line in between is still a line, so an empty value doesn't
        // shift the pairs.
        const size_t end = std::min(rest.find('\n'), rest.size());
        out = rest.substr(0, end);
        rest.remove_prefix(std::min(end + 1, rest.size()));
        return true;
    }
    std::string_view rest;
};

// The binary form has the same pairs: a code, then a text, a number or a piece of data as the code tells. What is cut off lacks its end.
constexpr std::string_view binaryMark("AutoCAD Binary DXF\r\n\x1a\0", 22);

// Writes the text form of the same pairs, so that Parse needs one reader for both. The argument
// must begin with the binary mark, which is cut off unchecked.
std::string textOfBinary(std::string_view rest) {
    rest.remove_prefix(binaryMark.size());
    // With codes of two bytes, the first code 0 makes the second byte zero too. In the old form
    // that byte is already the "S" of the first text.
    const bool isOld = rest.size() > 1 && rest[1] != 0;  // codes of one byte: it begins with 0 and "SECTION"
    std::string text;
    const auto read = [&rest]<class Number>(Number& value) {
        if (rest.size() < sizeof value) return false;
        // The numbers stand at odd addresses, hence the copy instead of a cast. Too few bytes
        // leave the rest untouched and answer false.
        std::memcpy(&value, rest.data(), sizeof value);
        rest.remove_prefix(sizeof value);
        return true;
    };
    const auto add = [&](auto value) {
        if (!read(value)) return false;
        char digits[40];
        // to_chars writes the shortest digits that read back as the same number and knows no
        // locale, so no decimal comma can get in. An int8_t comes out as a number here, not as a
        // letter.
        text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
        return true;
    };
    const auto isIn = [](int code, std::initializer_list<std::pair<int, int>> ranges) {
        return std::ranges::any_of(ranges, [code](const auto& range) { return code >= range.first && code <= range.second; });
    };
    while (!rest.empty()) {
        uint8_t small = 0;
        int16_t code = 0;
        // In the old form a byte of 255 announces a code of two bytes, for the codes that one byte
        // can't hold.
        if (isOld ? !read(small) || (small == 255 && !read(code)) : !read(code)) break;
        if (isOld && small != 255) code = small;
        if (isIn(code, {{310, 319}, {1004, 1004}})) {  // pictures and the like, which nobody here reads
            // Such a piece starts with a byte for its length. It is skipped together with its
            // code, so no half pair gets into the text.
            if (!read(small) || rest.size() < small) break;
            rest.remove_prefix(small);
            continue;
        }
        text += std::to_string(code) + '\n';
        bool isRead = true;
        if (isIn(code, {{10, 59}, {110, 149}, {210, 239}, {460, 469}, {1010, 1059}})) {
            isRead = add(double());
        } else if (isIn(code, {{60, 79}, {170, 179}, {270, 289}, {370, 389}, {400, 409}, {1060, 1070}})) {
            isRead = add(int16_t());
        } else if (isIn(code, {{90, 99}, {420, 429}, {440, 459}, {1071, 1071}})) {
            isRead = add(int32_t());
        } else if (isIn(code, {{160, 169}})) {
            isRead = add(int64_t());
        } else if (isIn(code, {{290, 299}})) {
            isRead = add(int8_t());
        } else {
            const size_t end = rest.find('\0');
            isRead = end != rest.npos;
            // A line end within a value would begin a new line of the text form and shift the
            // pairs behind it, so it becomes a blank.
            for (const char c : rest.substr(0, isRead ? end : 0)) text += c == '\n' || c == '\r' ? ' ' : c;
            rest.remove_prefix(isRead ? end + 1 : 0);
        }
        // The code is already written, but its value is not. Next then finds no second line and
        // stops, and without an EOF record Parse refuses the file.
        if (!isRead) break;
        text += '\n';
    }
    return text;
}

// Letters that the code page of a file lacks are written as "\U+2205", those beyond U+FFFF as two halves.
std::string withAllLetters(std::string text) {
    constexpr std::string_view sign = "\\U+";
    constexpr size_t digits = 4;
    std::string result;
    size_t from = 0;
    for (size_t at = text.find(sign); at != std::string::npos; at = text.find(sign, at)) {
        std::u16string letters;
        const size_t start = at;
        // Takes a whole run of signs before it converts them, because the two halves of a letter
        // beyond U+FFFF make sense only together: "\U+D83D\U+DE00" is one letter.
        for (; text.compare(at, sign.size(), sign) == 0; at += sign.size() + digits) {
            uint16_t letter = 0;
            const std::string_view code = std::string_view(text).substr(at + sign.size(), digits);
            // Needs four hexadecimal digits. Codes below 0x80 stay as they are written, since a
            // decoded line end or backslash would change how the text is cut into pairs or read as
            // MTEXT.
            if (std::from_chars(code.data(), code.data() + code.size(), letter, 16).ptr != code.data() + digits || letter < 0x80) break;
            letters += static_cast<char16_t>(letter);
        }
        if (letters.empty()) {
            // Not a letter: the search goes on behind the sign, and as `from` stays, the sign
            // itself is copied later with the text around it.
            at += sign.size();
            continue;
        }
        result.append(text, from, start - from).append(os::FromUtf16(letters));
        from = at;
    }
    return from ? result.append(text, from) : text;
}

// Where an arc ends that runs counter-clockwise from one angle to another. Both may be any numbers; equal ones mean a whole turn.
double endOfArc(double from, double to) {
    // From 350° to 10° the difference is -340°, so a turn is added and the arc ends at 370°, a
    // sweep of 20°. The 7 lies a little above 2 pi, so that a full turn with a rounding error
    // isn't reduced to almost nothing.
    if (to > from && to < from + 7) return to;  // also a turn that was rounded up
    const double sweep = std::fmod(to - from, 2 * pi);
    return from + (sweep > 0 ? sweep : sweep + 2 * pi);
}

// Points of an arc about a centre, at least 8 a turn and within 0.5 % of the radius.
void appendArc(std::vector<Vector_c>& points, Vector_c centre, Vector_c x, Vector_c y, double from, double to) {
    // A chord over an angle a strays from the circle by 1 - cos(a / 2) of the radius, so a may be
    // 2 acos(0.995), about 0.2. A whole turn gets 32 pieces and so 33 points, of which the last
    // repeats the first but for rounding. x and y are the half axes; unequal ones give an ellipse,
    // and `to` may lie below `from`.
    const int pieces = std::max(1, int(std::ceil(std::abs(to - from) / (2 * std::acos(0.995)))));
    for (int i = 0; i <= pieces; ++i) {
        const double t = from + (to - from) * i / pieces;
        points.push_back(centre + x * std::cos(t) + y * std::sin(t));
    }
}

// The bulge is the tangent of a quarter of the arc's angle, positive when it runs
// counter-clockwise; near 0 the piece is straight and the centre would lie at infinity. From (0,
// 0) to (2, 0) with bulge 1 the centre is (1, 0) and the half turn passes through (1, -1).
void appendBulge(std::vector<Vector_c>& points, Vector_c from, Vector_c to, double bulge) {  // behind `from`
    if (std::abs(bulge) > 1e-9 && from != to) {
        const Vector_c chord = to - from, left{-chord.y, chord.x, 0};
        const Vector_c centre = (from + to) / 2 + left * ((1 - bulge * bulge) / (4 * bulge));
        const Vector_c spoke = from - centre, across{-spoke.y, spoke.x, 0};
        std::vector<Vector_c> arc;
        appendArc(arc, centre, spoke, across, 0, 4 * std::atan(bulge));
        // The start is already in the list, and the end is added below exactly as given, not as
        // sine and cosine round it. So neighbouring pieces share equal points.
        points.insert(points.end(), arc.begin() + 1, arc.end() - 1);
    }
    points.push_back(to);
}

struct Corner_s {
    Vector_c at;
    // Of the piece from this corner to the next one; that of the last corner counts only when the
    // outline is closed.
    double bulge = 0;
};

// A closed outline repeats its first point at the end, so whoever draws it needs no flag.
std::vector<Vector_c> outline(const std::vector<Corner_s>& corners, bool closed) {
    std::vector<Vector_c> points;
    if (corners.empty()) return points;
    points.push_back(corners[0].at);
    for (size_t i = 1; i < corners.size(); ++i) appendBulge(points, corners[i - 1].at, corners[i].at, corners[i - 1].bulge);
    if (closed) appendBulge(points, corners.back().at, corners[0].at, corners.back().bulge);
    return points;
}

// Converting a double beyond the range of int is undefined, so the number is clamped first.
// Fractions are cut off.
int toInt(double number) { return int(std::clamp(number, -2e9, 2e9)); }  // whatever a file says

// The order of the values matters: a code 10 opens a corner, and the 20 and 42 behind it belong to
// that corner until the next 10. Those before the first 10 are passed over.
std::vector<Corner_s> cornersOf(const DxfEntity_s& e, double height) {
    std::vector<Corner_s> corners;
    for (const DxfValue_s& v : e.values) {
        if (v.code == 10) corners.push_back({{toNumber(v.text, 0), 0, height}});
        if (v.code == 20 && !corners.empty()) corners.back().at.y = toNumber(v.text, 0);
        if (v.code == 42 && !corners.empty()) corners.back().bulge = toNumber(v.text, 0);
    }
    return corners;
}

std::vector<Vector_c> pointsOf(const DxfEntity_s& e, int code) {  // all of that code, with z where there is one
    std::vector<Vector_c> points;
    for (const DxfValue_s& v : e.values) {
        if (v.code == code) points.push_back({toNumber(v.text, 0), 0, 0});
        if (v.code == code + 10 && !points.empty()) points.back().y = toNumber(v.text, 0);
        if (v.code == code + 20 && !points.empty()) points.back().z = toNumber(v.text, 0);
    }
    return points;
}

// A number that can't be read counts as 0 instead of being left out, so that knots and weights
// keep their places.
std::vector<double> numbersOf(const DxfEntity_s& e, int code) {
    std::vector<double> numbers;
    for (const DxfValue_s& v : e.values)
        if (v.code == code) numbers.push_back(toNumber(v.text, 0));
    return numbers;
}

// Unlike control points, these lie on the curve: the smoothest cubic one that runs through them. Where it doesn't tell the directions of
// its ends, they are those of the parabola through the next points.
std::vector<Vector_c> splineThrough(const DxfEntity_s& e) {
    std::vector<Vector_c> fit = pointsOf(e, 11);
    constexpr int closed = 1;
    const bool isClosed = (e.Int(70) & closed) && !fit.empty();
    if (isClosed) fit.push_back(fit.front());
    // Two equal neighbours would make a chord of length 0, by which the directions are divided
    // below. Closing comes before this, so a file that repeats its first point itself doesn't get
    // it twice.
    fit.erase(std::unique(fit.begin(), fit.end()), fit.end());
    // Both the index of the last point and the number of pieces. With no points it wraps around,
    // but the next line returns before it is used.
    const size_t last = fit.size() - 1;
    if (fit.size() < 3) return fit;

    std::vector<double> chord(last);
    std::vector<Vector_c> ways(last);  // by length
    for (size_t i = 0; i < last; ++i) {
        chord[i] = geometry::Distance(fit[i], fit[i + 1]);
        ways[i] = (fit[i + 1] - fit[i]) / chord[i];
    }
    // The direction the file gives, unless it is absent or zero. Otherwise the first chord's
    // direction is carried on by its change towards the next one, weighted by length: with equal
    // chords, half of the change is added.
    const auto endOf = [&](int code, size_t end, size_t next) {  // two chords
        if (const std::vector<Vector_c> given = pointsOf(e, code); !given.empty() && given[0] != Vector_c()) return given[0];
        return ways[end] + (ways[end] - ways[next]) * (chord[end] / (chord[end] + chord[next]));
    };
    std::vector<Vector_c> slopes(fit.size());
    // A closed curve takes one direction for both ends, between its first and its last chord, so
    // it has no corner where it closes. The length is 1 because the curve's parameter is measured
    // along the chords.
    slopes.front() = geometry::Normalised(isClosed ? ways.front() + ways.back() : endOf(12, 0, 1));
    slopes.back() = isClosed ? slopes.front() : geometry::Normalised(endOf(13, last - 1, last - 2));
    std::vector<double> factors(fit.size());
    for (size_t i = 1; i < last; ++i) {  // the curvature has no steps: a tridiagonal system
        // For inner points the slopes meet behind * s[i-1] + 2 (before + behind) * s[i] + before *
        // s[i+1] = 3 (behind * way[i-1] + before * way[i]). This sweep removes s[i-1] row by row.
        // The first factor is 0 because the end slopes are known; the others stay below 1, so the
        // pivot stays positive.
        const double before = chord[i - 1], behind = chord[i], pivot = 2 * (before + behind) - behind * factors[i - 1];
        slopes[i] = ((ways[i - 1] * behind + ways[i] * before) * 3 - slopes[i - 1] * behind) / pivot;
        factors[i] = before / pivot;
    }
    // Back from the known last slope, as each row still holds the slope behind it. The order can't
    // be turned round.
    for (size_t i = last - 1; i > 0; --i) slopes[i] = slopes[i] - slopes[i + 1] * factors[i];

    std::vector<Vector_c> points{fit[0]};
    constexpr int pieces = 8;
    for (size_t i = 0; i < last; ++i)
        for (int step = 1; step <= pieces; ++step) {
            const double t = double(step) / pieces, rest = 1 - t;
            // The cubic between two points by their places and slopes. At t = 1 it is exactly the
            // next point; t = 0 is left out, as the piece before has already added it.
            points.push_back(fit[i] * (rest * rest * (1 + 2 * t)) + fit[i + 1] * (t * t * (3 - 2 * t)) +
                             (slopes[i] * rest - slopes[i + 1] * t) * (t * rest * chord[i]));
        }
    return points;
}

std::vector<Vector_c> spline(const DxfEntity_s& e) {
    const std::vector<Vector_c> control = pointsOf(e, 10);
    const std::vector<double> knots = numbersOf(e, 40);
    std::vector<double> weights = numbersOf(e, 41);
    const int degree = e.Int(71, 3), count = int(control.size());
    // Some splines carry just the points they run through.
    if (control.empty()) return splineThrough(e);
    // A curve needs count + degree + 1 knots: a cubic one with 4 control points needs 8. With too
    // few, or with an odd degree of freedom in the data, the control points themselves serve as a
    // rough line.
    if (degree < 1 || degree > 20 || count <= degree || int(knots.size()) < count + degree + 1) return control;
    // Absent weights count as 1, which makes the curve an ordinary one; surplus weights are
    // dropped.
    weights.resize(control.size(), 1);
    std::vector<Vector_c> points;
    for (int span = degree; span < count; ++span) {
        // Repeated knots make spans of no length, where the curve has nothing to draw. The test is
        // also false for knots that run backwards.
        if (!(knots[span] < knots[span + 1])) continue;
        // A span gives 8 pieces. Its start is added just while there are no points yet, since
        // later on it is the end of the span before.
        for (int step = points.empty() ? 0 : 1; step <= 8; ++step) {
            const double t = knots[span] + (knots[span + 1] - knots[span]) * step / 8;
            std::vector<Vector_c> p(degree + 1);  // de Boor, with weights
            std::vector<double> w(degree + 1);
            for (int i = 0; i <= degree; ++i) {
                w[i] = weights[span - degree + i];
                // Points are multiplied by their weights and blended along with them; the division
                // at the end gives the place. Blending the bare points would be wrong for unequal
                // weights.
                p[i] = control[span - degree + i] * w[i];
            }
            // The inner loop runs downwards because p[i - 1] must still hold the value of the
            // level before. After the last level, the result is in the last element.
            for (int level = 1; level <= degree; ++level)
                for (int i = degree; i >= level; --i) {
                    const int k = span - degree + i;
                    const double width = knots[k + degree + 1 - level] - knots[k], a = width > 0 ? (t - knots[k]) / width : 0;
                    p[i] = p[i - 1] * (1 - a) + p[i] * a;
                    w[i] = w[i - 1] * (1 - a) + w[i] * a;
                }
            if (w[degree] != 0) points.push_back(p[degree] / w[degree]);
        }
    }
    return points;
}

std::string readable(std::string_view text) {  // "%%c20" is Ø20, "mm^ 2" is mm^2
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        // A caret followed by a blank stands for the caret itself, so the blank is skipped.
        if (text.substr(at).starts_with("^ ")) {
            result += text[at++];
            continue;
        }
        if (!text.substr(at).starts_with("%%") || at + 2 == text.size()) {
            result += text[at];
            continue;
        }
        // Moves on to the letter behind the two signs; setting bit 32 makes "%%C" and "%%c" equal.
        // A code that isn't known is put back as three characters, and a "%%" at the very end has
        // been kept above.
        switch (text[at += 2] | 32) {
            case 'c': result += "Ø"; break;
            case 'd': result += "°"; break;
            case 'p': result += "±"; break;
            case 'u':  // a line below, above or through the text
            case 'o':
            case 'k': break;
            default: result += text.substr(at - 2, 3);
        }
    }
    return result;
}

// The lines of an MTEXT, without the codes that change fonts, colours and sizes within them.
std::vector<std::string> linesOf(const DxfEntity_s& e) {
    // A long text is split over several values, which are joined in the order of the record before
    // the codes are read, as a code may be split too.
    std::string text;
    for (const DxfValue_s& v : e.values)
        if (v.code == 3 || v.code == 1) text += v.text;
    if (text.size() > longestText) text.resize(longestText);
    text = withAllLetters(std::move(text));  // one may have begun in the last value
    std::vector<std::string> lines(1);
    for (size_t at = 0; at < text.size(); ++at) {
        const char c = text[at], next = at + 1 < text.size() ? text[at + 1] : '\0';
        if (c == '{' || c == '}') continue;
        // A backslash at the very end has nothing to introduce and stays a letter.
        if (c != '\\' || !next) {
            lines.back() += c;
            continue;
        }
        ++at;
        if (std::string_view("\\{}").find(next) != std::string_view::npos) {
            lines.back() += next;
        } else if (next == 'P' || next == 'X') {
            lines.emplace_back();
        } else if (next == '~') {
            lines.back() += ' ';
        } else if (text.compare(at + 1, 1, "+") == 0) {  // a letter that can't be told
            lines.back() += {c, next};
        } else if (next == 'S') {  // a fraction, with '^', '/' or '#' between its parts
            // "\S1^2;" becomes "1/2". Without a semicolon the fraction reaches to the end of the
            // text.
            const size_t end = std::min(text.find(';', at), text.size());
            std::string fraction = text.substr(at + 1, end - at - 1);
            std::ranges::replace_if(
                fraction, [](char one) { return one == '^' || one == '#'; }, '/');
            lines.back() += fraction;
            at = end;
        } else if (std::string_view("LlOoKkNn").find(next) == std::string_view::npos) {
            // The letters in the list stand alone; other codes have an argument up to a semicolon,
            // and both go: "\H2.5;Wall" leaves "Wall". With no semicolon the rest of the text is
            // dropped.
            at = std::min(text.find(';', at), text.size());
        }
    }
    for (std::string& line : lines) line = readable(line);
    return lines;
}

std::vector<std::string> wrapped(const std::vector<std::string>& lines, double width) {  // in heights of a letter; 0: as they are
    std::vector<std::string> all;
    for (const std::string& line : lines) {
        all.emplace_back();
        double length = 0;  // of the last one
        for (size_t from = 0; from < line.size();) {
            // Searching from the next place on lets the blank at `from` belong to this word, so
            // several blanks in a row are kept within a line.
            const size_t end = std::min(line.find(' ', from + 1), line.size());
            const std::string word = line.substr(from, end - from);  // with the blank before it
            length += lineara::StrokeTextLength(word);
            // A word longer than the width gets a line of its own rather than an empty line before
            // it and a loop. A new line starts without the blank, so its length is measured again.
            if (width > 0 && !all.back().empty() && length > width) {
                all.emplace_back(tools::Trimmed(word));
                length = lineara::StrokeTextLength(all.back());
            } else {
                all.back() += word;
            }
            from = end;
        }
    }
    return all;
}

// One text for each line. Its place is one of nine: 1 above left, 5 the middle, 9 below right.
std::vector<DxfShape_s> mtext(const DxfEntity_s& e, const std::string& font) {
    const double height = e.Number(40), step = height * 5 / 3 * e.Number(44, 1);
    const Vector_c normal = e.Point(210) == Vector_c{} ? Vector_c{0, 0, 1} : Normalised(e.Point(210)), way = e.Point(11);
    const double turn = e.Number(50) * radians;
    // A direction in the file goes before the angle. It is in world coordinates, whereas the angle
    // is measured in the axes of the normal and has to be turned into the world first.
    const Vector_c along =
        way == Vector_c{} ? geometry::TransformDirection(DxfAxes(normal), {std::cos(turn), std::sin(turn), 0}) : Normalised(way);
    const Vector_c up = Cross(normal, along);
    // The width is divided by the height because the lines are measured in heights of a letter: 50
    // at a height of 2.5 leaves 20. With no height there are no lines.
    const std::vector<std::string> lines = height > 0 ? wrapped(linesOf(e), e.Number(41) / height) : std::vector<std::string>();
    const int place = std::clamp(e.Int(71, 1), 1, 9) - 1, column = place % 3, row = place / 3;
    // From the top of the first line down to the base line of the last one.
    const double block = height + step * (double(lines.size()) - 1);
    std::vector<DxfShape_s> shapes;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].empty()) continue;
        const double before = column ? lineara::StrokeTextLength(lines[i]) * height * column / 2 : 0;
        DxfShape_s shape{DxfShape_s::Text, {}, {1, 1, 1, 1}, 0, {0, 0, 1}, lines[i], font, height, 1, std::atan2(along.y, along.x)};
        // Shifts back by none, half or the whole of the line's length, and up by none, half or the
        // whole of the block. With height 3, step 5, two lines and the place below, the block is 8
        // and the base lines lie 5 and 0 above the point.
        shape.points = {e.Point(10) - along * before + up * (block * row / 2 - height - step * double(i))};
        shape.along = along * height;
        shape.up = up * height;
        shapes.push_back(std::move(shape));
    }
    return shapes;
}

// The vertices of an old polyline: a line, a grid of faces, or corners followed by faces that name them.
std::vector<DxfShape_s> oldPolyline(const DxfEntity_s& e) {
    const int flags = e.Int(70);
    std::vector<DxfShape_s> shapes;
    std::vector<Corner_s> corners;
    if (flags & 64) {
        // A polyline made of faces: vertices with flag 64 are places, those with 128 alone are
        // faces. The places are gathered first, so that the numbers in the faces can be looked up.
        for (const DxfEntity_s& v : e.vertices)
            if (v.Int(70) & 64) corners.push_back({v.Point(10)});
        for (const DxfEntity_s& v : e.vertices) {
            if (v.Int(70) & 64 || !(v.Int(70) & 128)) continue;
            DxfShape_s face{DxfShape_s::Face, {}, {1, 1, 1, 1}, 0, {0, 0, 1}, "", "", 0, 1, 0};
            for (int code = 71; code <= 74; ++code) {
                // Corners are counted from 1, and a minus sign hides the edge that starts there.
                // Zero and numbers beyond the list are skipped, and a face left with fewer than 3
                // corners is dropped.
                const int corner = v.Int(code);
                if (corner == 0 || std::abs(corner) > int(corners.size())) continue;
                face.edges[face.points.size()] = corner > 0;
                face.points.push_back(corners[std::abs(corner) - 1].at);
            }
            if (face.points.size() > 2) shapes.push_back(std::move(face));
        }
        return shapes;
    }
    for (const DxfEntity_s& v : e.vertices)
        if (!(v.Int(70) & 16)) corners.push_back({v.Point(10), v.Number(42)});  // 16: the frame of a spline
    const bool isSpatial = flags & 8, isMesh = flags & 16;
    for (Corner_s& corner : corners)  // a flat one tells its height once, and some programs repeat it
        if (!isSpatial && !isMesh && corner.at.z == 0) corner.at.z = e.Number(30);
    if (isMesh) {
        const int rows = e.Int(71), columns = e.Int(72);
        // The product is taken in 64 bits, as two counts from a file can overflow an int. Fewer
        // vertices than the grid needs give no faces, because the indices would run past the end.
        if (rows < 2 || columns < 2 || int64_t(rows) * columns > int64_t(corners.size())) return {};
        // A closed direction has one more strip, which joins the last line of the grid to the
        // first through the remainders in `at`. A grid of 3 by 4 has 6 faces when open and 12 when
        // closed both ways.
        const int lastRow = flags & 1 ? rows : rows - 1, lastColumn = flags & 32 ? columns : columns - 1;
        const auto at = [&](int r, int c) { return corners[(r % rows) * columns + c % columns].at; };
        for (int r = 0; r < lastRow; ++r)
            for (int c = 0; c < lastColumn; ++c)
                shapes.push_back({DxfShape_s::Face,
                                  {at(r, c), at(r, c + 1), at(r + 1, c + 1), at(r + 1, c)},
                                  {1, 1, 1, 1},
                                  0,
                                  {0, 0, 1},
                                  "",
                                  "",
                                  0,
                                  1,
                                  0});
        return shapes;
    }
    DxfShape_s line{DxfShape_s::Polyline, outline(corners, flags & 1), {1, 1, 1, 1}, e.Number(39), {0, 0, 1}, "", "", 0, 1, 0};
    // The corners of a flat polyline are in the axes of its normal, those of a spatial one in
    // world coordinates, so the latter keeps the plain z axis.
    if (!isSpatial) line.normal = e.Point(210);
    shapes.push_back(std::move(line));
    return shapes;
}

// The outlines of what is hatched: each is a polyline, or a row of edges with codes of their own.
std::vector<DxfShape_s> outlinesOfHatch(const DxfEntity_s& hatch) {
    enum Path_e { polyline = 2, aroundText = 8 };
    enum Edge_e { line = 1, arc = 2, ellipse = 3, curve = 4 };
    const double height = hatch.Number(30);
    std::vector<DxfShape_s> shapes;
    int path = 0;
    DxfEntity_s piece;  // in work
    // Turns the values gathered so far into one outline. Edges stay separate polylines, not joined
    // to a ring. With nothing gathered it adds nothing, so it may be called at the first path too.
    const auto finish = [&] {
        std::vector<Vector_c> points;
        // Code 72 names the kind of an edge, but has another meaning in a polyline path, so it is
        // not looked at there.
        const int kind = path & polyline ? 0 : piece.Int(72);
        if (path & polyline) {
            points = outline(cornersOf(piece, 0), true);
        } else if (kind == line) {
            points = {piece.Point(10), piece.Point(11)};
        } else if (kind == arc || kind == ellipse) {
            const Vector_c x = kind == arc ? Vector_c{piece.Number(40), 0, 0} : piece.Point(11);
            // For a clockwise edge the y axis is mirrored, and the angles can still be handled as
            // rising ones. An ellipse also scales that axis by its ratio of the half axes.
            const double turn = piece.Int(73, 1) ? 1 : -1, width = kind == arc ? turn : turn * piece.Number(40, 1);  // angles run its way
            const double from = piece.Number(50) * radians, to = piece.Number(51) * radians;
            appendArc(points, piece.Point(10), x, Vector_c{-x.y, x.x, 0} * width, from, endOfArc(from, to));
        } else if (kind == curve) {
            // Degree and weights have other codes within a hatch. Renamed, they can be read by the
            // function for splines.
            for (DxfValue_s& v : piece.values) v.code = v.code == 94 ? 71 : v.code == 42 ? 41 : v.code;  // as a SPLINE has them
            points = spline(piece);
        }
        // Emptied before the returns below, so an outline that is dropped can't leave its values
        // to the next one.
        piece.values.clear();
        if (points.size() < 2 || path & aroundText) return;
        // The outlines are flat and without z; their height is told once for the whole hatch.
        for (Vector_c& p : points) p.z = height;
        shapes.push_back({DxfShape_s::Polyline, std::move(points), {1, 1, 1, 1}, 0, hatch.Point(210), "", "", 0, 1, 0});
        if (shapes.back().normal == Vector_c{}) shapes.back().normal = {0, 0, 1};
    };
    bool isInPaths = false;
    for (const DxfValue_s& v : hatch.values) {
        constexpr int paths = 91, nextPath = 92, edge = 72, style = 75;
        // Between these two codes lie the paths. Outside them the same codes 10 and 20 have other
        // uses, such as the height's point or the seeds, and would become false corners.
        isInPaths = (isInPaths || v.code == paths) && v.code != style;
        if (!isInPaths) continue;
        // Finishes before the new path's flags are stored, since the piece in work must be read by
        // its own. The value that begins an edge is then the first of its piece.
        if (v.code == nextPath || (v.code == edge && !(path & polyline))) finish();
        if (v.code == nextPath) path = toInt(toNumber(v.text, 0));
        piece.values.push_back(v);
    }
    finish();
    return shapes;
}

}  // namespace

// Takes the first value of that code, as a view of the file's text.
std::string_view DxfEntity_s::Text(int code, std::string_view missing) const {
    for (const DxfValue_s& v : values)
        if (v.code == code) return v.text;
    return missing;
}

// Codes that are absent do no harm; a value from 10 to 39 that can't be read does, where Number
// would silently answer 0. The vertices are checked in the same way.
bool DxfEntity_s::HasCoordinates() const {
    constexpr int first = 10, last = 39;
    const auto isRight = [](const DxfValue_s& v) { return v.code < first || v.code > last || !std::isnan(toNumber(v.text, NAN)); };
    return std::ranges::all_of(values, isRight) && std::ranges::all_of(vertices, &DxfEntity_s::HasCoordinates);
}
double DxfEntity_s::Number(int code, double missing) const { return toNumber(Text(code), missing); }
// Reads by way of a double, so "7.0" is 7 too.
int DxfEntity_s::Int(int code, int missing) const { return toInt(Number(code, missing)); }
// Absent coordinates are 0. A normal or direction that isn't given therefore comes out as the zero
// vector, which the callers take for "none".
Vector_c DxfEntity_s::Point(int code) const { return {Number(code), Number(code + 10), Number(code + 20)}; }

// DXF gives a normal alone, and this fixed rule makes the other two axes of it. Close to the z
// axis, the y axis is used for the product, which would otherwise be near zero. For the normal (0,
// 0, -1) x becomes (-1, 0, 0), so (2, 3) lies at (-2, 3) in the world.
geoMatrix4x3_t DxfAxes(const Vector_c& normal) {
    const Vector_c n = normal == Vector_c{} ? Vector_c{0, 0, 1} : Normalised(normal);
    const Vector_c x = Normalised(Cross(std::abs(n.x) < 1 / 64.0 && std::abs(n.y) < 1 / 64.0 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, n));
    return geometry::CoordinateSystem({}, x, Cross(n, x)).toGlobal;
}

std::optional<DxfFile_c> DxfFile_c::Read(const std::string& path) {
    std::optional<std::string> text = ReadText(path);
    return text ? Parse(std::move(*text)) : std::nullopt;
}

std::optional<std::string> DxfFile_c::ReadText(const std::string& path) {
    std::error_code unknown;
    if (!std::filesystem::is_regular_file(path, unknown)) return {};
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    // This mark begins a DWG drawing, which isn't parsed here: a program named by the environment
    // has to write it out as DXF. Without one there is no text.
    if (!bytes.starts_with("AC10")) return bytes;

    const char* const converter = std::getenv("LINEARA_DWG_CONVERTER");
    const std::string drawing = converter ? os::TemporaryFile("drawing", ".dxf") : "";
    if (drawing.empty()) return {};
    auto process = os::Start(converter, {path, drawing});
    // A program that can't be started or ends with another code gives no text, even if it has
    // written something.
    const bool isConverted = process && process->Wait() == 0;
    file = std::ifstream(drawing, std::ios::binary);
    bytes.assign(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(drawing, unknown);
    return isConverted ? std::optional(std::move(bytes)) : std::nullopt;
}

double DxfFile_c::GetMetres() const {             // by $INSUNITS
    constexpr double surveyFoot = 1200.0 / 3937;  // its inch, yard and mile follow it
    static constexpr double factors[] = {0.001, 0.0254, 0.3048, 1609.344, 0.001, 0.01, 1,   1000,        2.54e-8,     2.54e-5,    0.9144,
                                         1e-10, 1e-9,   1e-6,   0.1,      10,    100,  1e9, 1.495979e11, 9.460730e15, 3.085678e16};
    static constexpr double survey[] = {surveyFoot, surveyFoot / 12, surveyFoot * 3, surveyFoot * 5280};
    constexpr int count = std::size(factors), all = count + std::size(survey);
    // Unknown units count as millimetres, as does the number 0. The table is indexed by the number
    // itself: 6 is a metre, and from 21 on come the survey units.
    if (insertUnits < 0 || insertUnits >= all) return 0.001;
    return insertUnits < count ? factors[insertUnits] : survey[insertUnits - count];
}

std::optional<DxfFile_c> DxfFile_c::Parse(std::string text) {
    if (text.starts_with(binaryMark)) text = textOfBinary(text);
    DxfFile_c file;
    // The text is completed before it is cut, since the values are views of it and a later change
    // would leave them dangling. Shared ownership keeps it at its address when the file object is
    // moved or copied.
    file.content = std::make_shared<const std::string>(withAllLetters(os::ReadAsUtf8(text, os::AnsiCodePage())));
    Pairs_c pairs(*file.content);
    std::string_view section, variable;
    DxfEntity_s record;  // in work
    // The list that records go to: a block's, the drawing's own, or null where records aren't
    // kept.
    std::vector<DxfEntity_s>* to = nullptr;
    DxfBlock_s* block = nullptr;
    bool isWhole = false;

    // Runs when the next code 0 comes, because a record has no end mark of its own.
    const auto finish = [&] {  // the record is complete: put it where it belongs
        const std::string_view type = record.type;
        if (section == "TABLES" && type == "LAYER") {
            const int colour = record.Int(62, 7);
            const bool isFrozen = record.Int(70) & 1;
            // A layer that is switched off has a negative colour. Frozen ones are made negative
            // too, so the walk needs a single test; the 1 is there because a colour 0 has no
            // negative. Names are stored in capitals and must be looked up in capitals.
            file.layerColours[tools::AsciiUpper(record.Text(2))] = isFrozen ? -std::max(std::abs(colour), 1) : colour;
        }
        if (section == "TABLES" && type == "STYLE") file.fonts[tools::AsciiUpper(record.Text(2))] = record.Text(3);
        if (section == "BLOCKS" && type == "BLOCK") {
            constexpr int external = 4;
            block = &(file.blocks[tools::AsciiUpper(record.Text(2))] = {record.Point(10), {}, {}});
            // The "?" keeps the name from being empty, as an empty one marks a block with no other
            // drawing behind it.
            if (record.Int(70) & external) block->drawing = record.Text(1, "?");
            to = &block->entities;
        } else if (section == "BLOCKS" && type == "ENDBLK") {
            to = nullptr;
        } else if (to && !type.empty() && type != "SEQEND") {
            // Vertices and attributes follow their owner as records of their own and are hung onto
            // it here. One without the right owner before it is dropped.
            const std::string_view owner = type == "VERTEX" ? "POLYLINE" : type == "ATTRIB" ? "INSERT" : "";
            if (owner.empty())
                to->push_back(std::move(record));
            else if (!to->empty() && to->back().type == owner)
                to->back().vertices.push_back(std::move(record));
        }
        record = {};
    };

    for (DxfValue_s v; !isWhole && pairs.Next(v);) {
        if (v.code == 0) {
            // Must come before the new type is set, while the record and the section are still
            // those of the values read.
            finish();
            record.type = trimmed(v.text);
            if (record.type == "ENDSEC") {
                section = {};
                to = nullptr;
            }
            isWhole = record.type == "EOF";
            continue;
        }
        if (record.type == "SECTION" && v.code == 2) {
            section = trimmed(v.text);
            if (section == "ENTITIES") to = &file.entities;
            // Otherwise the section's own record would be finished next and, in ENTITIES, be taken
            // for an entity. An empty type is passed over.
            record = {};
            continue;
        }
        if (section == "HEADER") {
            if (v.code == 9) variable = trimmed(v.text);
            if (v.code == 70 && variable == "$INSUNITS") file.insertUnits = toInt(toNumber(v.text, 0));
            continue;
        }
        if (v.code != 999) record.values.push_back(v);  // comments
    }
    // Without the end mark the file may have been cut off, and part of a drawing would look like a
    // whole one.
    if (!isWhole || pairs.isBroken) return {};
    const auto isOnSheet = [](const DxfEntity_s& e) { return e.Int(67) == 1; };
    // Entities on a sheet go when there are others; a drawing that has nothing else keeps them.
    if (!std::ranges::all_of(file.entities, isOnSheet)) std::erase_if(file.entities, isOnSheet);
    return file;
}

const DxfBlock_s* DxfFile_c::FindBlock(std::string_view name) const {
    const auto found = blocks.find(tools::AsciiUpper(name));
    return found == blocks.end() ? nullptr : &found->second;
}

std::vector<DxfShape_s> DxfFile_c::shapesOf(const DxfEntity_s& e) const {
    // The points are in the axes of the normal, which the walk applies later. An empty answer
    // means that the type has no shape here, or that there is nothing to see.
    DxfShape_s shape{DxfShape_s::Polyline, {}, {1, 1, 1, 1}, e.Number(39), e.Point(210), "", "", 0, 1, 0};
    if (e.type == "POLYLINE") return oldPolyline(e);
    const auto style =
        e.type == "TEXT" || e.type == "ATTRIB" || e.type == "MTEXT" ? fonts.find(tools::AsciiUpper(e.Text(7, "STANDARD"))) : fonts.end();
    if (style != fonts.end()) shape.font = style->second;
    if (e.type == "MTEXT") return mtext(e, shape.font);
    if (e.type == "LINE") {
        shape.points = {e.Point(10), e.Point(11)};  // in world coordinates, whatever its normal
        if (shape.thickness == 0) shape.normal = {};
        if (shape.normal != Vector_c{}) {
            const geoMatrix4x3_t axes = DxfAxes(shape.normal);
            // Turns the points back from the world into the axes of the normal. The axes are at
            // right angles with length 1, so the transposed matrix is the inverse; applying the
            // axes later gives the same line again, while the thickness follows the normal.
            for (Vector_c& p : shape.points)
                p = {axes.r[0][0] * p.x + axes.r[1][0] * p.y + axes.r[2][0] * p.z,
                     axes.r[0][1] * p.x + axes.r[1][1] * p.y + axes.r[2][1] * p.z,
                     axes.r[0][2] * p.x + axes.r[1][2] * p.y + axes.r[2][2] * p.z};
        }
    } else if (e.type == "POINT") {
        shape.kind = DxfShape_s::Point;
        shape.points = {e.Point(10)};
        shape.thickness = 0;
        shape.normal = {};
    } else if (e.type == "LWPOLYLINE") {
        shape.points = outline(cornersOf(e, e.Number(38)), e.Int(70) & 1);
    } else if (e.type == "CIRCLE" || e.type == "ARC") {
        // A circle starts and ends at the same angle, which endOfArc takes for a whole turn.
        const double radius = e.Number(40), from = e.Number(50) * radians, to = e.type == "CIRCLE" ? from : e.Number(51) * radians;
        appendArc(shape.points, e.Point(10), {radius, 0, 0}, {0, radius, 0}, from, endOfArc(from, to));
    } else if (e.type == "ELLIPSE") {
        const Vector_c major = e.Point(11), normal = shape.normal == Vector_c{} ? Vector_c{0, 0, 1} : Normalised(shape.normal);
        // Already in radians, unlike those of an arc. The major axis is relative to the centre.
        const double from = e.Number(41), to = e.Number(42, 2 * pi);
        appendArc(shape.points, e.Point(10), major, Cross(normal, major) * e.Number(40, 1), from, endOfArc(from, to));
        shape.normal = {};  // it stands in world coordinates
    } else if (e.type == "SPLINE") {
        shape.points = spline(e);
        shape.normal = {};
    } else if (e.type == "3DFACE") {
        shape.kind = DxfShape_s::Face;
        shape.points = {e.Point(10), e.Point(11), e.Point(12), e.Point(13)};
        // A triangle repeats its third corner as the fourth.
        if (shape.points[2] == shape.points[3]) shape.points.pop_back();
        // A set bit hides an edge: with 5, the first and third edges are hidden.
        for (int i = 0; i < 4; ++i) shape.edges[i] = !(e.Int(70) >> i & 1);
        shape.thickness = 0;
        shape.normal = {};
    } else if (e.type == "SOLID" || e.type == "TRACE") {
        shape.kind = DxfShape_s::Solid;
        shape.points = {e.Point(10), e.Point(11), e.Point(13), e.Point(12)};  // its last two corners have changed places
        if (shape.points[2] == shape.points[3]) shape.points.pop_back();
    } else if (e.type == "TEXT" || (e.type == "ATTRIB" && !(e.Int(70) & 1))) {  // 1: not to be seen
        shape.kind = DxfShape_s::Text;
        shape.points = {e.Point(10)};
        shape.text = readable(e.Text(1).substr(0, longestText));
        shape.height = e.Number(40);
        shape.stretch = e.Number(41, 1);
        shape.angle = e.Number(50) * radians;
        // The tangent grows without bound towards 90°, so the slant stops at 85°. At angle 0 a
        // slant of 45° gives an upward direction of (1, 1) times the height.
        const double c = std::cos(shape.angle), s = std::sin(shape.angle), lean = std::tan(std::clamp(e.Number(51), -85.0, 85.0) * radians);
        shape.along = Vector_c{c, s, 0} * (shape.height * shape.stretch);
        shape.up = Vector_c{lean * c - s, lean * s + c, 0} * shape.height;
    } else {
        return {};
    }
    if (shape.normal == Vector_c{}) shape.normal = {0, 0, 1};
    return {std::move(shape)};
}

struct DxfFile_c::Walk_s {
    const Use_t& use;
    // The caller's counter, used up by the whole recursion, so several calls of ForEachOf can
    // share one limit.
    int& left;
    bool isOfReference = false;  // which shows what hatches fill by its outlines
    bool isUnread = false;
};

// False when the budget is used up or the callback stops it. What has no shape here is told by
// isUnread and doesn't end the walk.
bool DxfFile_c::ForEach(const Use_t& use, bool* isUnread) const {
    int left = mostEntities;
    Walk_s all{use, left};
    const bool isWhole = walk(all, entities, nullptr, 0, "0", 7);
    if (isUnread) *isUnread = all.isUnread;
    return isWhole;
}

bool DxfFile_c::ForEachOf(const DxfEntity_s& entity, int& left, bool& isUnread, const Use_t& use) const {
    Walk_s all{use, left, true};
    const bool isWhole = walk(all, {entity}, nullptr, 0, "0", 7);
    isUnread = all.isUnread;
    return isWhole;
}

static bool isBody(std::string_view type) {  // that another program has to work out
    return type == "3DSOLID" || type == "BODY" || type == "REGION" || type == "MESH" || type == "ACAD_PROXY_ENTITY" ||
           type.ends_with("SURFACE");
}
// Types that show something but get no shape here. Together with the bodies they set isUnread;
// other types without a shape are passed over silently.
static bool isOtherwiseDrawn(std::string_view type) {
    static constexpr std::string_view types[] = {"MPOLYGON", "MLINE",      "LEADER",   "MULTILEADER", "MLEADER",   "HELIX", "IMAGE",
                                                 "SHAPE",    "ACAD_TABLE", "OLEFRAME", "OLE2FRAME",   "TOLERANCE", "RAY",   "XLINE"};
    return std::ranges::find(types, type) != std::end(types) || type.ends_with("UNDERLAY");
}

bool DxfFile_c::walk(Walk_s& all, const std::vector<DxfEntity_s>& list, const geoMatrix4x3_t* place, int depth, std::string_view blockLayer,
                     int blockColour) const {
    for (const DxfEntity_s& e : list) {
        // Entities are counted, and so are the copies of an insert below, since a few nested
        // inserts can multiply to enormous numbers.
        if (--all.left < 0) return false;
        // Layer "0" within a block means the layer of the insert, which has been settled in the
        // same way one level up.
        const std::string_view ownLayer = e.Text(8, "0"), layer = ownLayer == "0" ? blockLayer : ownLayer;
        const auto layerColour = layerColours.find(tools::AsciiUpper(layer));
        // For an insert this also skips what its block holds, whatever layers that is on.
        if (e.Int(60) == 1 || (layerColour != layerColours.end() && layerColour->second < 0)) continue;  // not to be seen
        // 256 is the layer's colour, 0 the insert's: an entity with 0 in an insert of colour 3
        // gets 3. The block's colour comes first, as it is passed down already settled.
        int colour = e.Int(62, 256);
        if (colour == 0) colour = blockColour;
        if (colour == 256) colour = layerColour == layerColours.end() ? 7 : layerColour->second;

        if (e.type == "INSERT") {
            if (!walk(all, e.vertices, place, depth + 1, layer, colour)) return false;  // its attributes have places of their own
            const DxfBlock_s* block = FindBlock(e.Text(2));
            // Either the block isn't known or it stands for another drawing and has no entities
            // here.
            all.isUnread = all.isUnread || !block || (block->entities.empty() && !block->drawing.empty());
            if (!block || depth == deepestInsert) continue;
            const double angle = e.Number(50) * radians, c = std::cos(angle), s = std::sin(angle);
            const double x = e.Number(41, 1), y = e.Number(42, 1), z = e.Number(43, 1);
            const int rows = std::clamp(e.Int(71, 1), 1, 10000), columns = std::clamp(e.Int(70, 1), 1, 10000);
            for (int row = 0; row < rows; ++row)
                for (int column = 0; column < columns; ++column) {
                    if (--all.left < 0) return false;
                    const Vector_c step{column * e.Number(44), row * e.Number(45), 0};
                    // Scales first, then turns, then moves. The steps of the rows and columns turn
                    // with the insert but aren't scaled.
                    geoMatrix4x3_t m{{{c * x, -s * y, 0}, {s * x, c * y, 0}, {0, 0, z}},
                                     e.Point(10) + Vector_c{c * step.x - s * step.y, s * step.x + c * step.y, 0}};
                    // Brings the block's base point to the point of insertion. With base (1, 0),
                    // scale 2 and insertion at (10, 5), the shift becomes (8, 5), and the base
                    // lands at 8 + 2 = 10. The axes of the normal and then the outer placement
                    // must follow in this order.
                    m.t -= geometry::TransformDirection(m, block->base);
                    m = geometry::After(DxfAxes(e.Point(210)), m);
                    if (place) m = geometry::After(*place, m);
                    if (!walk(all, block->entities, &m, depth + 1, layer, colour)) return false;
                }
            continue;
        }
        // A dimension names a block with its finished picture, so no placement of its own is
        // added. Without that block it gives no shape.
        if (const DxfBlock_s* picture = e.type == "DIMENSION" && depth < deepestInsert ? FindBlock(e.Text(2)) : nullptr) {
            if (!walk(all, picture->entities, place, depth + 1, layer, colour)) return false;  // it stands where it is seen
            continue;
        }
        const bool isOfDimension = e.type == "POINT" && !all.isOfReference && tools::AsciiUpper(layer) == "DEFPOINTS";
        const bool isHatch = e.type == "HATCH" && all.isOfReference;
        std::vector<DxfShape_s> shapes = isOfDimension ? std::vector<DxfShape_s>() : isHatch ? outlinesOfHatch(e) : shapesOf(e);
        if (shapes.empty()) {
            all.isUnread = all.isUnread || isBody(e.type) || isOtherwiseDrawn(e.type);
            continue;
        }
        for (DxfShape_s& shape : shapes) {
            // Outside blocks the shapes stay in the axes of their normal. Within one they are
            // brought into the world, and the normal becomes the z axis.
            if (!place) break;
            const geoMatrix4x3_t m = geometry::After(*place, DxfAxes(shape.normal));
            for (Vector_c& p : shape.points) p = geometry::TransformPoint(m, p);
            for (Vector_c* way : {&shape.along, &shape.up}) *way = geometry::TransformDirection(m, *way);
            const Vector_c up = geometry::TransformDirection(m, {0, 0, 1}),
                           along = geometry::TransformDirection(m, {std::cos(shape.angle), std::sin(shape.angle), 0});
            // A thickness can be kept only if it still points straight up or down; up.z carries
            // its scale and its sign. When tilted it becomes 0.
            shape.thickness *= std::abs(up.x) + std::abs(up.y) < 1e-9 ? up.z : 0;
            // Measured along the writing, so a block scaled unequally gives the height its scale
            // in that direction.
            shape.height *= geometry::Length(along);
            shape.angle = std::atan2(along.y, along.x);
            shape.normal = {0, 0, 1};
        }
        for (DxfShape_s& shape : shapes) {
            if (!(shape.thickness < 0)) continue;  // from the lower side up
            // A thickness of -2 at z = 0 becomes one of 2 at z = -2, so the callback doesn't meet
            // negative ones. Without a placement, z is that of the shape's own axes.
            for (Vector_c& p : shape.points) p.z += shape.thickness;
            shape.thickness = -shape.thickness;
        }
        // A false from the callback passes up through the levels of the recursion and ends the
        // walk.
        if (!all.use(e, colour, shapes)) return false;
    }
    return true;
}

}  // namespace Intakor
