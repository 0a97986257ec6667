/*
 * Turns the outlines of welded parts into text blocks for a part file, or into a plain list of
 * points. A list of rules, held here and shared by all calls, decides which pairs of parts count;
 * it must be filled first, since an empty list yields nothing. The block writer and the point
 * callback walk the welded parts through the same template, which finds the rule, checks the welds
 * and drops inner outlines, so both work on the same lines. The writer also looks for a free place
 * beside a line for the mark of the other part.
 */
#include "fabrication/nc/scribing.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <sstream>

#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/hard_stamps.h"
#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_faces.h"
#include "fabrication/nc/nc_preview.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

// The order matters, as the first rule that fits wins. Lookups hand out pointers into this vector,
// so it mustn't be replaced while a walk over the welded parts is running.
std::vector<ncScribingRule_t> rules;

// Finds the first rule for lines of `other` on `part`, or null. With onSecondary the roles swap:
// the main patterns are then held against `other` and the secondary ones against the part that
// gets the lines. All four patterns have to match.
const ncScribingRule_t* findRule(int other, int part) {
    const db_part_s *own = model::store::Db().Get<db_part_s>(part), *its = model::store::Db().Get<db_part_s>(other);
    if (!own || !its) return nullptr;
    const std::string ownCode = NcPartProfileCode(part), itsCode = NcPartProfileCode(other);
    const auto fits = [](const std::string& pattern, const std::string& text) {
        return tool_match_wildcard(pattern.c_str(), text.c_str(), 1) != 0;
    };
    const auto found = std::ranges::find_if(rules, [&](const ncScribingRule_t& rule) {
        if (rule.onSecondary)
            return fits(rule.mainCode, itsCode) && fits(rule.mainName, its->profile) && fits(rule.secondaryCode, ownCode) &&
                   fits(rule.secondaryName, own->profile);
        return fits(rule.mainCode, ownCode) && fits(rule.mainName, own->profile) && fits(rule.secondaryCode, itsCode) &&
               fits(rule.secondaryName, its->profile);
    });
    return found == rules.end() ? nullptr : &*found;
}

// One site weld between the two is enough, even if shop welds join them as well. The pair may
// stand in the weld in either order.
bool isWeldedAtSite(int part, int other) {
    return std::ranges::any_of(models().GetWelds(part), [&](int id) {
        const db_weld_s* weld = model::store::Db().Get<db_weld_s>(id);
        return weld && !weld->shop && (weld->main == other || weld->secondary == other);
    });
}

// Of a tube the outside of its wall: nobody sets it by the inner one.
std::vector<ncContact_t> outermost(const std::vector<ncContact_t>& contacts) {
    std::vector<ncContact_t> found;
    const auto boxOf = [](const ncContact_t& contact) {
        geometry::Extrema_c box;
        for (const Vector_c& p : contact.line) box.Add(p);
        return box;
    };
    // A line goes when a closed line on the same face has a box that is larger on all four sides.
    // The strict comparisons keep a line from removing itself, and keep both of two equal ones.
    std::ranges::copy_if(contacts, std::back_inserter(found), [&](const ncContact_t& one) {
        const geometry::Extrema_c own = boxOf(one);
        return std::ranges::none_of(contacts, [&](const ncContact_t& other) {
            const geometry::Extrema_c around = boxOf(other);
            return other.face == one.face && around.min.x < own.min.x && around.min.y < own.min.y && around.max.x > own.max.x &&
                   around.max.y > own.max.y && geometry::Distance(other.line.front(), other.line.back()) < 0.01;
        });
    });
    return found;
}

template <class Use_t>
void forEachLine(const ncPart_t& part, Use_t use) {
    if (rules.empty()) return;
    for (const ncWeldedPart_t& other : NcWeldedParts(part.id)) {
        const ncScribingRule_t* rule = findRule(other.part, part.id);
        // A part that isn't carried by this one gets lines only through an onSecondary rule;
        // otherwise both parts of a joint would be marked with each other.
        if (!rule || (!other.isCarried && !rule->onSecondary) || (!rule->atSite && isWeldedAtSite(part.id, other.part))) continue;
        use(*rule, other.part, outermost(NcContacts(part, other.part)));
    }
}

double lengthOf(const ncContact_t& contact) {  // along the part
    const auto [low, high] = std::ranges::minmax(contact.line, {}, &Vector_c::x);
    return high.x - low.x;
}

// Beside one of the edges, the longest first, where the whole text lies on the face
std::string stampBeside(const ncPart_t& part, const ncContact_t& contact, const std::string& text, double height) {
    // Tries each edge on one side of the line, then on the other, and returns the first block that
    // fits. An empty result means there was no face, no text or no room, and lets the caller try
    // its next contact.
    const std::optional<ncFace_t> face = NcFace(part, contact.face);
    if (!face || text.empty()) return {};
    const std::vector<ncOutline_t> outlines = NcOutlines(part, *face);
    const std::vector<Vector_c>& line = contact.line;
    std::vector<size_t> order(line.size() - 1);
    std::iota(order.begin(), order.end(), size_t(0));
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return geometry::Distance(line[i], line[i + 1]); });
    // Twice the signed area: positive for a counter-clockwise line, whose outside is to the right
    // of each edge. On the square 0,0 10,0 10,10 0,10 the first edge runs along x and gets 0,-1 as
    // its way out.
    double area = 0;
    for (size_t i = 0; i + 1 < line.size(); ++i) area += line[i].x * line[i + 1].y - line[i + 1].x * line[i].y;
    const double length = NcStampTextLength(text, height), side = area < 0 ? -1 : 1;
    for (const double way : {side, -side})  // outside first
        for (const size_t i : order) {
            const Vector_c along = geometry::Normalised(line[i + 1] - line[i]), out = Vector_c{along.y, -along.x, 0} * way;
            // The text isn't turned with the edge, so its extent across the edge depends on the
            // slope: the height beside a horizontal edge, the length beside a vertical one. With
            // height 20 below an edge at y = 0, room is 20 and the middle lies at -10 - 5 = -15,
            // so the text spans -25 to -5 and leaves a gap of a quarter of its height.
            const double room = std::abs(out.y * height) + std::abs(out.x * length);
            const Vector_c middle = (line[i] + line[i + 1] + out * room) / 2 + out * (height / 4);
            const Vector_c low = middle - Vector_c{length / 2, height / 2, 0};
            if (!NcStampLiesOn(outlines, low, length, height)) continue;
            // On these faces the machine looks from the other side: the text begins at the other edge.
            const bool isTurned = contact.face == 'o' || contact.face == 'h';
            return NcStampBlock(contact.face, contact.reference, low + Vector_c{0, isTurned ? height : 0, 0}, height, text);
        }
    return {};
}

}  // namespace

// The parser splits at blanks, so a blank inside a pattern becomes '?' and an empty pattern '*';
// either would otherwise shift the fields behind it.
std::string NcScribingRuleText(const ncScribingRule_t& rule) {
    const auto word = [](std::string text) {
        std::ranges::replace(text, ' ', '?');
        return text.empty() ? "*" : text;
    };
    return word(rule.mainCode) + " " + word(rule.mainName) + " " + word(rule.secondaryCode) + " " + word(rule.secondaryName) +
           tools::FormatText(" %d %d %d %d", rule.onSecondary, rule.kind, rule.hasStamp, rule.atSite);
}

std::vector<ncScribingRule_t> NcParseScribingRules(const std::string& lines) {
    std::string text = lines;
    std::ranges::replace(text, ';', '\n');  // as a set of values keeps them
    std::istringstream all(text);
    std::vector<ncScribingRule_t> found;
    for (std::string line; std::getline(all, line);) {
        std::istringstream words(line);
        ncScribingRule_t rule;
        // All eight fields are needed, and the three flags take only 0 or 1: anything else fails
        // the stream and drops the line. Words after the eighth are ignored.
        words >> rule.mainCode >> rule.mainName >> rule.secondaryCode >> rule.secondaryName >> rule.onSecondary >> rule.kind >>
            rule.hasStamp >> rule.atSite;
        // A rule that is commented out, such as "#I * B * 0 1 0 0", still reads as eight good
        // fields, so the stream's state alone wouldn't keep it out.
        if (words && rule.mainCode[0] != '#') found.push_back(std::move(rule));
    }
    return found;
}

void NcSetScribingRules(const std::string& lines) { rules = NcParseScribingRules(lines); }

std::string NcScribingBlocks(const ncPart_t& part, double stampHeight) {
    std::string text;
    forEachLine(part, [&](const ncScribingRule_t& rule, int other, const std::vector<ncContact_t>& contacts) {
        // One stamp for each other part, however many contacts it has.
        bool needsStamp = rule.hasStamp;
        for (size_t i = 0; i < contacts.size(); ++i) {
            const ncContact_t& contact = contacts[i];
            NcDrawContact(part, contact);
            // A rule for both kinds writes the same points twice, once under each code.
            for (const auto& [code, kind] : {std::pair("KO\n", NC_SCRIBE_PUNCH), std::pair("PU\n", NC_SCRIBE_POWDER)}) {
                if (rule.kind != NC_SCRIBE_BOTH && rule.kind != kind) continue;
                text += code;
                for (const Vector_c& p : contact.line)
                    text += tools::FormatText("  %c  %9.2f%c %9.2f  %9.2f\n", contact.face, NcRound(p.x, 5), contact.reference,
                                              NcRound(p.y, 5), 0.0);
            }
            // Passes over a contact that is clearly shorter along the part than the next: with 80
            // before 100 the stamp waits for the second. The 0.1 lets the first of two nearly
            // equal ones keep it.
            if (!needsStamp || (i + 1 < contacts.size() && lengthOf(contact) < lengthOf(contacts[i + 1]) - 0.1)) continue;
            const std::string stamp = stampBeside(part, contact, drawings::Drawings_i::Get()->GetPositionText(other, 2), stampHeight);
            // Without room here the stamp stays due, and the next contact is tried.
            needsStamp = stamp.empty();
            text += stamp;
        }
    });
    return text;
}

int NcScribingLinesCallback(int id, std::vector<Vector_c>& points) {
    points.clear();
    // Comes before the test for part 0, so that the number of the rules is 0 as well while no
    // scribing is made.
    if (rules.empty() || !diaMakesScribing()) return 0;
    if (!id) return NcNumberOfRules(rules, NcScribingRuleText);
    const std::optional<ncPart_t> part = NcReadPart(id);
    if (!part) return 0;
    forEachLine(*part, [&](const ncScribingRule_t&, int, const std::vector<ncContact_t>& contacts) {
        for (const auto& [face, reference, line] : contacts) {
            const bool isClosed = line.size() > 1 && geometry::Distance(line.front(), line.back()) < 0.01;  // its end is no other point
            // Starts at 1 for a closed line, whose first point equals its last: a rectangle of
            // five points gives four.
            for (size_t i = isClosed; i < line.size(); ++i)
                points.push_back(geometry::ToLocal(geometry::TransformPoint(part->system.toGlobal, NcPointOnPart(*part, face, line[i]))));
        }
    });
    return int(points.size());
}

void NcResetScribingSettings() { NcSetScribingRules(diaGetScribingRecord()->rules); }
