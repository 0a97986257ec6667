/*
 * Describes a part as a list of words at fixed places and reads such lists back. Names, place,
 * contour and cuts become hashes, as they are just compared, while points and axes stay readable
 * numbers because they are calculated with later. wordsOf writes the basic list and
 * wordsWithAxisOf adds the real ends of the steel. areAlike, endsFrom and sentFrom find words by
 * the indices of the header, so a word put in between would shift all behind it. Lists may be
 * shorter than today's, which is why readers check the length first.
 */
#include "exchange/next_file/words.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <initializer_list>
#include <iterator>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <utility>

#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

// A former result can be passed as the start, so hashing a text in pieces gives the same as
// hashing it whole. Stored words depend on this calculation, and a change here would make
// unchanged parts look changed.
uint64_t hashOf(std::string_view bytes, uint64_t hash) {
    for (const char c : bytes) hash = (hash ^ uint8_t(c)) * 1099511628211u;
    return hash;
}

Words_t wordsIn(const std::string& text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

// Keeps the lower 32 bits as hex digits, without blanks, so wordsIn can split the list again.
std::string word(const std::string& text) { return tools::FormatText("%08x", unsigned(hashOf(text))); }

namespace {

std::string numbers(std::initializer_list<double> all) {
    std::string text;
    // Hundredths as whole numbers. The shift moves the border of rounding away from halves: 2.005
    // may come as 200.4999 or 200.5001, and both give 201.
    for (const double number : all) text += tools::FormatText("%lld ", std::llround(number * 100 + 0.123));
    return text;
}

std::string placeOf(const db_part_s& part) {
    const auto& [plane, rotation, depth, planeOffset, rotationOffset, depthOffset, d1, d2] = part.place;
    return numbers({part.up.x, part.up.y, part.up.z, double(plane), double(rotation), double(depth), planeOffset, rotationOffset,
                    depthOffset, d1[0], d1[1], d1[2], d2[0], d2[1], d2[2]});
}

std::string middleOf(const db_part_s& part) {  // of its section
    model::objects::PartAxes_s axes;
    // A part that has a contour or cannot be placed falls back to its placing values, so this word
    // exists for every part.
    if (!part.contour.empty() || !model::objects::PlacePart(part, axes)) return placeOf(part);
    const Vector_c start = axes.frame.start - axes.a, end = axes.frame.end - axes.b, &height = axes.frame.y;
    return numbers({start.x, start.y, start.z, end.x, end.y, end.z, height.x, height.y, height.z});
}

std::string cutText(int cut) {
    std::string text;
    if (const auto* const fitting = Db().Get<db_cut_s>(cut)) {
        const auto& [origin, x, other] = fitting->p;
        const Vector_c normal = geometry::Normalised(geometry::Cross(x - origin, other - origin));
        // Normal and distance describe the plane whichever of its points were picked. One at x =
        // 3000 that looks along x gives "100 0 0 300000 ".
        return numbers({normal.x, normal.y, normal.z, geometry::Dot(origin, normal)});
    }
    for (const auto& [x, y, z] : rounded(cornersOf(cut), 1)) text += numbers({double(x), double(y), double(z)});
    return text;
}

std::string cutsOf(int part) {  // each once, in whichever order they were made
    std::set<std::string> cuts;
    for (const int cut : ownCuts(part)) cuts.insert(cutText(cut));
    std::string all;
    for (const std::string& text : cuts) all += text + '|';
    return all;
}

}  // namespace

std::string contourWord(const db_part_s& part) {
    std::string text = numbers({part.radius, double(part.curvePlane)});
    for (const db_corner_s& c : part.contour) text += numbers({c.p.x, c.p.y, c.p.z, double(c.chamfer), c.x, c.y, c.dz1, c.dz2});
    return word(text);
}

Words_t wordsOf(int id) {
    const db_part_s& part = *Db().Get<db_part_s>(id);
    // The order must follow Aspect_e. The id must be that of a part, as its record is used
    // unchecked.
    Words_t words{word(part.profile), word(part.material), word(placeOf(part)), contourWord(part), word(cutsOf(id))};
    for (const int end : {part.start, part.end}) {
        const auto* const point = Db().Get<db_point_s>(end);
        // A missing point still yields three words, so that the later ones keep their places.
        const Vector_c p = point ? point->p : Vector_c();
        for (const double mm : {p.x, p.y, p.z}) words.push_back(std::to_string(std::llround(mm + 0.123)));
    }
    words.push_back(word(middleOf(part)));
    return words;
}

Words_t wordsWithAxisOf(int id) {
    Words_t words = wordsOf(id);
    const Ends_s ends = endsOf(id);
    for (const double setback : ends.setbacks) words.push_back(tools::FormatText("%.1f", setback));
    // Without ends the nine words of the axis are left out, and sentFrom finds the list too short.
    if (!ends.at.empty())
        for (const Vector_c& v : {ends.at[0], ends.at[1], ends.height})
            for (const double mm : {v.x, v.y, v.z}) words.push_back(tools::FormatText("%.4f", mm));
    return words;
}

bool areAlike(size_t aspect, const Words_t& a, const Words_t& b) {
    // A different way of placing is no change while the section lies where it did. Both lists must
    // be long enough to hold that word.
    return a[aspect] == b[aspect] || (aspect == Place && std::min(a.size(), b.size()) > middle && a[middle] == b[middle]);
}

std::string endsIn(const Words_t& words) {
    std::string text;
    for (size_t i = Ends; i < End; ++i) text += words[i] + ' ';
    return text;
}

bool isElsewhere(const Words_t& now, const Words_t& before) {
    // A former list without all six coordinates proves no move, so the answer is false. The new
    // list must be complete.
    return before.size() >= End && (now[Contour] != before[Contour] || !std::equal(&now[Ends], &now[Ends] + 6, &before[Ends]));
}

Line_t endsFrom(const Words_t& words) {
    if (words.size() < End) return {};
    const auto pointAt = [&words](size_t i) {
        const auto number = [&](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
        return Vector_c(number(i), number(i + 1), number(i + 2));
    };
    return {pointAt(Ends), pointAt(Ends + 3)};
}

std::optional<Sent_s> sentFrom(const Words_t& words) {
    // The length comes first, as the word at the axis may not exist. A full list has 23 words.
    if (words.size() < axis + 9 || words[axis] == bentSign) return std::nullopt;
    const auto number = [&words](size_t at) { return std::strtod(words[at].c_str(), nullptr); };
    const auto vectorAt = [&number](size_t i) { return Vector_c(number(i), number(i + 1), number(i + 2)); };
    return Sent_s{{vectorAt(Ends), vectorAt(Ends + 3)},
                  {vectorAt(axis), vectorAt(axis + 3)},
                  vectorAt(axis + 6),
                  {number(setbacks), number(setbacks + 1)}};
}

std::optional<Sent_s> sentFrom(const Words_t& words, int part) {
    const db_part_s& record = *Db().Get<db_part_s>(part);
    std::optional<Sent_s> known = sentFrom(words);
    if (!known || !record.contour.empty() || record.radius != 0) return std::nullopt;
    Sent_s& sent = *known;
    for (const size_t end : {0, 1}) {
        const auto* const point = Db().Get<db_point_s>(end ? record.end : record.start);
        constexpr double rounding = 0.7;
        // The words hold whole millimetres, up to 0.623 off in each direction and so about 1.08 in
        // all. A point within 1.4 is taken as unmoved and gets its exact place back, while one
        // farther off keeps what was sent.
        if (point && geometry::Distance(point->p, sent.points[end]) < 2 * rounding) sent.points[end] = point->p;
    }
    return known;
}

std::string lineWord(int part, const std::string& untold) {
    // A dash holds the place of an untold profile, so that lineFrom still finds the coordinates
    // behind the first field.
    std::string text = lineSign + (tells(untold, noProfile) ? word(Db().Get<db_part_s>(part)->profile) : "-");
    const Line_t ends = endsOf(part).uncut;
    for (const Vector_c& p : ends) text += tools::FormatText("/%.1f/%.1f/%.1f", p.x, p.y, p.z);
    return ends.empty() ? "" : text;
}

std::pair<std::string, Line_t> lineFrom(std::string text) {
    std::ranges::replace(text, lineSign, ' ');
    std::istringstream words(text);
    std::pair<std::string, Line_t> found;
    words >> found.first;
    // Reading stops at the first incomplete point, so the line may have fewer than two.
    for (Vector_c p; words >> p.x >> p.y >> p.z;) found.second.push_back(p);
    return found;
}

}  // namespace next_file
