/*
 * Notes on the second piece of a divided part how the part was and where it was divided, and
 * repeats that on the part as another user has it. NoteDivision writes one line of text, and
 * DivisionOf has to read its fields in the same order. DivideAgain works on a temporary part: it
 * lends it the user's details, splits it, takes the pieces over into `parts`, gives the details to
 * the real parts and erases what it has made.
 */
#include "corpa/objects/divisions.h"

#include <algorithm>
#include <memory>
#include <sstream>
#include <string>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

// Of the second piece: its own GUID, as copies have the attribute, too; that of the original part; then how that was, and the line.
constexpr const char* divisionAttribute = "__Division";

void write(std::ostream& text, const std::vector<Vector_c>& points) {
    text << ' ' << points.size();
    for (const Vector_c& p : points)
        for (const double value : {p.x, p.y, p.z}) text << ' ' << tools::ShortestNumber(value);
}

// The count comes first, so that lists can follow one another. Once a number can't be read the
// stream stays failed and later lists come out empty, by which DivisionOf rejects the text. The
// limit keeps a damaged count from filling the memory.
std::vector<Vector_c> readPoints(std::istream& text) {
    constexpr size_t most = 10000;
    size_t count = 0;
    std::vector<Vector_c> points;
    for (text >> count; text && points.size() < std::min(count, most);) {
        Vector_c p;
        if (text >> p.x >> p.y >> p.z) points.push_back(p);
    }
    return points;
}

// Changes a clone, as the record of the given state may be shared.
PartThen_s as(int id, const PartThen_s& one, bool isMirrored) {
    const auto part = std::dynamic_pointer_cast<db_part_s>(std::shared_ptr<store::Record_s>(one.part->Clone()));
    part->id = id;
    return {part, one.start, one.end, isMirrored};
}

Ids_t detailsOn(int part) {
    Ids_t users = db().Referrers(part);
    std::erase_if(users, [](int id) { return typeOf(id) == DB_ASSEMBLY || typeOf(id) == DB_PART || typeOf(id) == DB_ANALYSIS_PART; });
    return users;
}

}  // namespace

void NoteDivision(int piece, const PartThen_s& before, const std::vector<Vector_c>& line) {
    const store::Object_s *made = find(piece), *original = find(before.part->id);
    if (!made || !original || made->father) return;  // a component knows nothing of pieces
    std::ostringstream text;
    text << made->guid.Text() << ' ' << original->guid.Text() << ' ' << before.part->kind << ' ' << before.isMirrored;
    write(text, {before.part->up});
    const std::vector<Vector_c> corners = pointsOf(before.part->contour);
    // A part without a contour leaves its two ends instead, so the reader finds them as first and
    // last corner either way.
    write(text, corners.empty() ? std::vector{before.start, before.end} : corners);
    write(text, line);
    db().SetAttribute(piece, divisionAttribute, store::Value_t(text.str()));
}

std::optional<Division_s> DivisionOf(int piece) {
    const store::Object_s* made = find(piece);
    const store::Value_t* value = made ? made->Attribute(divisionAttribute) : nullptr;
    const std::string* stored = value ? std::get_if<std::string>(value) : nullptr;
    if (!stored) return {};
    std::istringstream text(*stored);
    std::string own, from;
    int kind = 0;
    bool isMirrored = false;
    text >> own >> from >> kind >> isMirrored;
    const std::vector<Vector_c> up = readPoints(text), corners = readPoints(text);
    Division_s division{piece, 0, {}, readPoints(text)};
    const store::Object_s* original = db().Find(store::Guid_s::Parse(from));
    const auto* now = original && original->type == DB_PART ? read<db_part_s>(original->id) : nullptr;
    // A copy of the piece has the attribute but another GUID, so it isn't taken for the piece.
    if (!(store::Guid_s::Parse(own) == made->guid) || !now || up.size() != 1 || corners.size() < 2 || division.line.empty()) return {};
    division.original = original->id;
    // What the note doesn't hold is taken from the part as it is now.
    const auto part = std::make_shared<db_part_s>(*now);
    part->kind = kind;
    part->up = up[0];
    part->contour.clear();
    // Two corners of anything but a plate are the ends of a straight part, not a contour, which
    // then stays empty.
    for (const Vector_c& p : isPlate(*part) || corners.size() > 2 ? corners : std::vector<Vector_c>()) part->contour.emplace_back().p = p;
    division.before = {part, corners.front(), corners.back(), isMirrored};
    return division;
}

bool DivideAgain(const Division_s& division, std::map<int, PartThen_s>& parts, std::set<int>& details) {
    const auto state = parts.find(division.original);
    if (state == parts.end()) return false;
    const Quiet_c quiet;
    const geometry::SystemScope global({});
    db_part_s whole = *state->second.part;  // stands in for the part, which others have worked on as well
    whole.start = whole.end = 0;
    const int first = InsertPart(whole, state->second.start, state->second.end);
    if (!first) return false;
    for (const int id : detailsOn(division.original))
        if (details.contains(id)) Redirect(id, division.original, first);

    std::vector<Vector_c> line = division.line;
    // The line was noted for the part as it was then. If he has it 1000 further on, the line moves
    // by 1000, too.
    const geoMatrix4x3_t toHis = WayOf(division.before, state->second).by;
    for (Vector_c& p : line) p = geometry::TransformPoint(toHis, p);
    // The second piece was made from the part as it was at the division, so being mirrored both
    // then and now cancels out.
    const bool isOfFirst = state->second.isMirrored, isOfSecond = isOfFirst != division.before.isMirrored;
    const int second = line.size() > 1 ? Model_i::Get()->SplitByPolygon(first, line) : Model_i::Get()->Split(first, line[0]);
    for (const auto& [standIn, part] : {std::pair(first, division.original), {second, division.piece}}) {
        if (!standIn) continue;
        if (second) parts[part] = as(part, *PartNow(standIn), standIn == first ? isOfFirst : isOfSecond);
        for (const int id : detailsOn(standIn)) {
            Redirect(id, standIn, part);
            details.insert(id);
        }
        Erase(standIn);
    }
    return second;
}

}  // namespace model::objects
