/*
 * Works out where a part gets marks for the parts welded to it. NcPopMarks finds a rule for each
 * welded part, gathers the contacts as feet, decides once for the whole part from which end left
 * is counted, and has marksOf place points in the coordinates of the face. NcPopMarkPointsCallback
 * brings these points, and those of studs, into the current system. The rules are shared state,
 * empty until NcSetPopMarkRules fills them, and without them only studs yield points.
 */
#include "fabrication/nc/pop_marks.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "voluma/query_interface.h"

using geometry::Distance, geometry::Dot;

namespace {

// A word's index is the value a rule keeps and compares with the NC_MARK_ values, so words can't
// change places. In flanges it is also a set of bits: 1 top, 2 bottom, 3 both.
constexpr const char *positions[] = {"",           "LEFT",    "RIGHT",    "CENTER", "CROSSLEFT", "CROSSRIGHT", "HOLESLEFT",
                                     "HOLESRIGHT", "SECLEFT", "SECRIGHT", "ANGLE",  "BOTH",      "HOLESBOTH",  "MIDDLE"},
                     *flanges[] = {"NONE", "TOP", "BOTTOM", "BOTH"};

template <size_t Size>
int indexOf(const char* const (&words)[Size], const std::string& word) {
    const auto found = std::ranges::find(words, word);
    return found == std::end(words) ? -1 : int(found - words);
}

// Order counts, as the first rule that fits is taken. Feet hold pointers into this list, so it
// must not be replaced while marks are being worked out.
std::vector<ncPopMarkRule_t> rules;

const db_part_s* recordOf(int id) { return model::store::Db().Get<db_part_s>(id); }
bool isMain(int part) { return models().GetMainPart(models().GetAssemblyOf(part)) == part; }

// The second argument is the part that gets the marks. If it isn't the main part of its assembly,
// the other is held against the main patterns, even if it is a secondary part too. Null if no rule
// fits or a record is missing.
const ncPopMarkRule_t* NcFindPopMarkRule(int other, int part) {
    const bool isOnMain = isMain(part);
    const int main = isOnMain ? part : other, secondary = isOnMain ? other : part;
    const db_part_s *first = recordOf(main), *second = recordOf(secondary);
    if (!first || !second) return nullptr;
    const std::string texts[] = {NcPartProfileCode(main), first->profile, NcPartProfileCode(secondary), second->profile};
    const auto found = std::ranges::find_if(rules, [&](const ncPopMarkRule_t& rule) {
        const std::string* patterns[] = {&rule.mainCode, &rule.mainName, &rule.secondaryCode, &rule.secondaryName};
        for (size_t i = 0; i < 4; ++i)
            if (!tool_match_wildcard(patterns[i]->c_str(), texts[i].c_str(), 1)) return false;
        // A rule marks one side of the joint: with forSecondary only parts that aren't main,
        // without it only main ones.
        return rule.forSecondary != isOnMain;
    });
    return found == rules.end() ? nullptr : &*found;
}

// Compares boxes, not outlines: the other contact must be closed, on the same face and larger by
// more than 0.01 on all four sides. So a contact never rules itself out.
bool isWithinAnother(const ncContact_t& contact, const std::vector<ncContact_t>& all) {  // the rim of a hole in the other part
    const auto boxOf = [](const ncContact_t& of) {
        geometry::Extrema_c box;
        for (const Vector_c& p : of.line) box.Add(p);
        return box;
    };
    const geometry::Extrema_c own = boxOf(contact);
    return std::ranges::any_of(all, [&](const ncContact_t& other) {
        const geometry::Extrema_c box = boxOf(other);
        return other.face == contact.face && Distance(other.line.front(), other.line.back()) < 0.01 && box.min.x < own.min.x - 0.01 &&
               box.min.y < own.min.y - 0.01 && box.max.x > own.max.x + 0.01 && box.max.y > own.max.y + 0.01;
    });
}

// Holes of the other part that open towards this face, as the face measures them
std::vector<Vector_c> holesAbove(const ncPart_t& part, const ncFace_t& face, int other) {
    std::vector<Vector_c> holes;
    const ncBeside_c beside(part);
    const geoMatrix4x3_t way = solids::WayBesideAsMade(other);
    const auto local = [&](const Vector_c& p) {
        return face.ToFace(geometry::TransformPoint(part.system.toLocal, geometry::TransformPoint(way, p)));
    };
    for (const int id : models().GetBolts(other)) {
        const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(id);
        if (!bolt || std::ranges::find(bolt->parts, part.id) != bolt->parts.end()) continue;  // it has holes of its own for these
        const Vector_c axis = geometry::TransformDirection(model::objects::BoltSystem(*bolt).toGlobal, {0, 0, 1});
        for (const Vector_c& at : model::objects::BoltPoints(*bolt)) {
            const Vector_c hole = local(at);
            // One step along the bolt must change the height over the face by more than 0.9, which
            // allows a slant of about 25 degrees. Bolts that lie along the face are left out.
            if (std::abs(local(at + axis).z - hole.z) > 0.9) holes.push_back({hole.x, hole.y, 0});
        }
    }
    return holes;
}

// How far the line through a point stays on the face, both ways
std::pair<double, double> reachOnFace(const ncPart_t& part, const ncFace_t& face, const Vector_c& at, const Vector_c& way) {
    // Measured in lengths of way, negative behind the point: from 120 on a face that runs from 0
    // to 300 the result is -120 and 180. If one side meets no edge, both are 0.
    double back = -1e12, ahead = 1e12;
    for (const ncOutline_t& outline : NcOutlines(part, face))
        for (size_t i = 0; i < outline.points.size(); ++i) {
            const Vector_c &a = outline.points[i], side = outline.points[(i + 1) % outline.points.size()] - a;
            // Solves at + t * way = a + s * side by cross products. Parallel edges give no point,
            // and with s outside 0 to 1 the line passes beside the edge.
            const double slope = geometry::Cross(way, side).z;
            if (std::abs(slope) < 1e-6) continue;
            const double t = geometry::Cross(a - at, side).z / slope, s = geometry::Cross(a - at, way).z / slope;
            if (s < -1e-6 || s > 1 + 1e-6) continue;
            (t < 0 ? back : ahead) = t < 0 ? std::max(back, t) : std::min(ahead, t);
        }
    return back > -1e12 && ahead < 1e12 ? std::pair(back, ahead) : std::pair(0.0, 0.0);
}

struct Foot_s {  // of another part
    ncContact_t contact;
    int other = 0;
    const ncPopMarkRule_t* rule = nullptr;
};

// Equal pieces may be drawn from either end, and get their marks from one file. So "left" is not counted from where a piece begins, but
// from the end to which others are nearer; else from the heavier one.
bool isSeenFromEnd(const ncPart_t& part, const std::vector<Foot_s>& feet) {
    constexpr double alike = 0.5;
    std::vector<double> fromStart, fromEnd;
    for (const Foot_s& foot : feet) {
        const auto [first, last] = std::ranges::minmax(foot.contact.line, {}, &Vector_c::x);
        fromStart.push_back((first.x + last.x) / 2);
        fromEnd.push_back(part.Length() - fromStart.back());
    }
    // Sorted, each list begins with the foot nearest to its end, and the first pair that differs
    // decides. With length 6000 and feet at 2000 and 5000, the nearest is 2000 from the start but
    // 1000 from the end, so the part is seen from its end.
    std::ranges::sort(fromStart);
    std::ranges::sort(fromEnd);
    for (size_t i = 0; i < feet.size(); ++i)
        if (const double nearer = fromStart[i] - fromEnd[i]; std::abs(nearer) > alike) return nearer > 0;
    const solids::Mass_s mass = solids::GetMass(part.solid);
    return mass.volume > 0 && mass.moment.x / mass.volume - (part.box.min.x + part.box.max.x) / 2 > alike;
}

// Example: a foot from x 500 to 600 and y 0 to 200, position LEFT, edge distance 20. Then along is
// (0, 1), across is (1, 0), and the marks are (500, 20) and (500, 180). Seen from the end both
// directions turn round, so left is at x 600, but the marks still go from y 20 to 180.
std::vector<Vector_c> marksOf(const ncPart_t& part, const Foot_s& foot, bool isFromEnd) {
    const auto& [contact, other, chosen] = foot;
    const ncPopMarkRule_t& rule = *chosen;
    const std::vector<Vector_c>& line = contact.line;
    const std::optional<ncFace_t> face = NcContactFace(part, contact.face);
    Vector_c along;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c way = line[i] - line[i - 1];
        const double longer = geometry::Length(way) - geometry::Length(along);
        if (longer > 0.01 || (longer > -0.01 && std::abs(way.y) > std::abs(along.y) + 0.01))
            along = way;  // of a square foot: across the part
    }
    along = geometry::Normalised(along);
    const bool isSeenFromBehind = face && (Dot(geometry::Cross({1, 0, 0}, face->y), face->out) < 0) != (contact.face != face->letter);
    // Frees the direction from the way the contact's line was drawn: it goes towards larger y, or
    // by x if it has no y. isFromEnd turns it round, and left and right with it.
    const bool runsBack = std::abs(along.y) > 1e-9 ? along.y < 0 : (along.x < 0) != isSeenFromBehind;
    if (runsBack != isFromEnd) along = along * -1.0;
    const int position = rule.position;
    Vector_c own[3];
    const bool isByOther = position == NC_MARK_SEC_LEFT || position == NC_MARK_SEC_RIGHT;
    // For these two positions the other part's own direction overrules the choice above, unless it
    // runs square to the foot.
    if (isByOther && face && models().GetCoordinateSystem(other, own)) {
        const auto onFace = [&](const Vector_c& p) {
            return face->ToFace(geometry::TransformPoint(part.system.toLocal, geometry::ToGlobal(p)));
        };
        if (Dot(onFace(own[1]) - onFace(own[0]), along) < -0.01) along = along * -1.0;
    }
    const Vector_c across{along.y, -along.x, 0};  // towards larger x
    // Index 0 is measured along the foot and 1 across it, so from[1] is the left side and to[1]
    // the right.
    double from[2] = {1e12, 1e12}, to[2] = {-1e12, -1e12};
    for (const Vector_c& p : line)
        for (size_t i = 0; i < 2; ++i) {
            const double at = Dot(p, i ? across : along);
            from[i] = std::min(from[i], at);
            to[i] = std::max(to[i], at);
        }
    const double middle = (from[0] + to[0]) / 2, edge = std::max(rule.edgeDistance, 0.0);
    std::vector<Vector_c> marks;

    if (position == NC_MARK_HOLES_LEFT || position == NC_MARK_HOLES_RIGHT || position == NC_MARK_HOLES_BOTH) {
        if (!face) return marks;
        std::vector<Vector_c> holes = holesAbove(part, *face, other);
        std::erase_if(holes, [&](const Vector_c& hole) {
            const double x = Dot(hole, along), y = Dot(hole, across);
            return x < from[0] || x > to[0] || y < from[1] || y > to[1];
        });
        const auto place = [&](const Vector_c& hole) { return Dot(hole, across); };
        // Both are places in the list, which must not change until the loop is done. With no holes
        // left they are its end, but then the loop doesn't run. A whole row is taken, up to 0.5
        // from its outermost hole.
        const auto [left, right] = std::ranges::minmax_element(holes, {}, place);
        for (const Vector_c& hole : holes)
            if ((position != NC_MARK_HOLES_RIGHT && place(hole) < place(*left) + 0.5) ||
                (position != NC_MARK_HOLES_LEFT && place(hole) > place(*right) - 0.5))
                marks.push_back(hole);
        return marks;
    }

    std::vector<double> sides{(from[1] + to[1]) / 2};
    if (position == NC_MARK_LEFT || position == NC_MARK_CROSS_LEFT || position == NC_MARK_SEC_LEFT) sides = {from[1]};
    if (position == NC_MARK_RIGHT || position == NC_MARK_CROSS_RIGHT || position == NC_MARK_SEC_RIGHT) sides = {to[1]};
    if (position == NC_MARK_BOTH) sides = {from[1], to[1]};
    if (position == NC_MARK_ANGLE && face) {  // most corners of an angle are at its heel
        const ncBeside_c beside(part);
        const solids::Solid_t solid = solids::Transform(solids::GetQueryInterface()->sol_create(other, -1), part.system.toLocal);
        double sum = 0;
        for (const Vector_c& p : solid->vertices) sum += Dot(face->ToFace(p), across);
        // An angle of 100 with legs 10 thick has corners at 0, 0, 10, 10, 100 and 100. Their mean
        // of 36.7 is below the middle of 50, so the mark goes to from[1].
        sides = {sum / double(solid->vertices.size()) < sides[0] ? from[1] : to[1]};
    }
    if (isFromEnd) std::ranges::reverse(sides);
    for (const double side : sides) {
        double start = from[0], end = to[0];
        if ((position == NC_MARK_CROSS_LEFT || position == NC_MARK_CROSS_RIGHT) && face) {
            // Carries the line on to the edges of the face. For a foot from 50 to 150 on a face of
            // 200 the reach is -100 and 100 from the middle, so the line runs from 0 to 200. A
            // reach of 0 leaves the foot's own length.
            const auto [back, ahead] = reachOnFace(part, *face, along * middle + across * side, along);
            start = std::min(start, middle + back);
            end = std::max(end, middle + ahead);
        }
        std::vector<double> places{start + edge, end - edge};
        // Where the edge distances meet or cross, one mark is left: a foot of 30 with 20 at each
        // end would give 20 and 10, so it gets 15.
        if (position == NC_MARK_MIDDLE || places[1] - places[0] < 0.01) places = {middle};
        if (isFromEnd && !isByOther) std::ranges::reverse(places);  // the file goes on from the start
        for (const double place : places) marks.push_back(along * place + across * side);
    }
    return marks;
}

// Where the stud stands on the part, however high it was picked
Vector_c onFace(const ncPart_t& part, const db_bolt_s& stud, const Vector_c& at) {
    if (part.isUnfolded) return at;
    const Vector_c axis = geometry::TransformDirection(part.system.toLocal,
                                                       geometry::TransformDirection(model::objects::BoltSystem(stud).toGlobal, {0, 0, 1}));
    // The larger of the axis's y and z picks the direction, and its sign the side of the box. With
    // axis (0, 0, 1) and a box up to z 150, a point picked at 170 comes down to 150.
    const auto height = std::abs(axis.z) > std::abs(axis.y) ? &Vector_c::z : &Vector_c::y;
    Vector_c p = geometry::TransformPoint(part.system.toLocal, at);
    p.*height = (axis.*height > 0 ? part.box.max : part.box.min).*height;
    return geometry::TransformPoint(part.system.toGlobal, p);
}

}  // namespace

// Writes a line for NcParsePopMarkRules, which splits at blanks, so a pattern may neither hold one
// nor be empty: "HEA 300" becomes "HEA?300". The position and flange must be valid indexes.
std::string NcPopMarkRuleText(const ncPopMarkRule_t& rule) {
    const auto word = [](std::string text) {  // a pattern in which any sign stands for a blank
        std::ranges::replace(text, ' ', '?');
        return text.empty() ? "*" : text;
    };
    return word(rule.mainCode) + " " + word(rule.mainName) + " " + word(rule.secondaryCode) + " " + word(rule.secondaryName) + " " +
           positions[rule.position] + " " + flanges[rule.flange] + " " + tools::ShortestNumber(rule.edgeDistance) +
           (rule.forSecondary ? " 1" : " 0") + " ALL";
}

std::vector<ncPopMarkRule_t> NcParsePopMarkRules(const std::string& lines) {
    std::vector<ncPopMarkRule_t> found;
    std::string text = lines;
    std::ranges::replace(text, ';', '\n');  // as a set of values keeps them
    std::istringstream all(text);
    for (std::string line; std::getline(all, line);) {
        std::istringstream words(line);
        const std::vector<std::string> w{std::istream_iterator<std::string>(words), {}};
        // A line of eight words has no side and counts for the main part. The count is tested
        // first, because w[0] and back() need a word to be there.
        if (w.size() < 8 || w.size() > 9 || w[0][0] == '#' || w.back() != "ALL") continue;
        const int position = indexOf(positions, w[4]), flange = indexOf(flanges, w[5]);
        // An unknown position drops the line, while an unknown flange counts as NONE and an
        // unreadable distance as 0.
        if (position < NC_MARK_LEFT) continue;
        found.push_back(
            {w[0], w[1], w[2], w[3], position, tools::ReadNumber(w[6]).value_or(0), std::max(flange, 0), w.size() == 9 && w[7] == "1"});
    }
    return found;
}

void NcSetPopMarkRules(const std::string& lines) { rules = NcParsePopMarkRules(lines); }

std::vector<ncPopMark_t> NcPopMarks(const ncPart_t& part) {
    if (rules.empty()) return {};
    std::vector<Foot_s> feet;
    for (const ncWeldedPart_t& other : NcWeldedParts(part.id)) {
        const ncPopMarkRule_t* rule = NcFindPopMarkRule(other.part, part.id);
        if (!rule) continue;
        const std::vector<ncContact_t> contacts = NcContacts(part, other.part);
        for (const ncContact_t& contact : contacts)
            if (!isWithinAnother(contact, contacts)) feet.push_back({contact, other.part, rule});
    }
    if (feet.empty()) return {};
    // Needs all the feet, which is why they are gathered before the first mark is placed.
    const bool isFromEnd = isSeenFromEnd(part, feet);
    std::vector<ncPopMark_t> marks;
    for (const Foot_s& foot : feet) {
        const ncContact_t& contact = foot.contact;
        const bool isWeb = contact.face == 'v' || contact.face == 'h';
        for (const Vector_c& at : marksOf(part, foot, isFromEnd)) {
            if (!isWeb || !foot.rule->flange || part.code != "I") {
                marks.push_back({contact.face, contact.reference, at});
                continue;
            }
            // Onto the middle of the flange, where the web ends
            const Vector_c above{at.x, (part.box.max.z - part.box.min.z) / 2, 0};
            // Marks at one x fall together here: with a box 300 wide in z, (500, 20) and (500,
            // 180) both become (500, 150). The filter below keeps the first.
            if (foot.rule->flange & 1) marks.push_back({'o', contact.reference, above});
            if (foot.rule->flange & 2) marks.push_back({'u', contact.reference, above});
        }
    }
    std::vector<ncPopMark_t> once;
    for (const ncPopMark_t& mark : marks)
        if (std::ranges::none_of(once, [&](const ncPopMark_t& it) { return it.face == mark.face && Distance(it.at, mark.at) <= 0.01; }))
            once.push_back(mark);
    return once;
}

int NcPopMarkPointsCallback(int id, std::vector<Vector_c>& points) {
    points.clear();
    const bool marksStuds = NcMarkSettings().marksHoles;
    if ((rules.empty() && !marksStuds) || !diaMakesPopMarks()) return 0;
    // Without a part the result is a number made from the rules, not a count of points. The
    // flipped bit lets it change with the choice of studs too.
    if (!id) return NcNumberOfRules(rules, NcPopMarkRuleText) ^ (marksStuds ? 0x40 : 0);
    std::vector<const db_bolt_s*> studs;
    for (const int group : marksStuds ? models().GetBolts(id) : Ids_t())
        if (const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(group);
            bolt && catalogs::BoltCatalog_i::Get()->IsStudStandard(bolt->standard))
            studs.push_back(bolt);
    // Read only if marks or studs may come of it. If reading fails, the studs are still returned,
    // at their own points instead of on the face.
    const std::optional<ncPart_t> part = rules.empty() && studs.empty() ? std::nullopt : NcReadPart(id);
    for (const ncPopMark_t& mark : part ? NcPopMarks(*part) : std::vector<ncPopMark_t>())
        points.push_back(geometry::ToLocal(geometry::TransformPoint(part->system.toGlobal, NcPointOnPart(*part, mark.face, mark.at))));
    for (const db_bolt_s* bolt : studs)
        for (const Vector_c& at : model::objects::BoltPoints(*bolt))
            points.push_back(geometry::ToLocal(part ? onFace(*part, *bolt, at) : at));
    return int(points.size());
}

// Carries the dialog's record into the mark settings and the rules, replacing the earlier rules.
// The rotation counts only while the advanced option is on, else it is 0.
bool NcResetPopMarkRules() {
    const dia_pop_mark_settings_t& record = *diaGetPopMarkRecord();
    ncMarkSettings_t& marks = NcMarkSettings();
    marks.rotate = record.AdvancedOptionForPopMarksCheckButton ? record.AdvancedPopMarkRotateOption : 0;
    marks.holeDiameter = record.HoleDiameterText;
    marks.deletesOverlapping = record.checkbutton_721;
    marks.marksHoles = record.checkbutton_722;
    marks.drawsMarks = record.checkbutton_723;
    NcSetPopMarkRules(record.rules);
    return true;
}
