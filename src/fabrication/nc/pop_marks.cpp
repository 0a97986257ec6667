#include "fabrication/nc/pop_marks.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using geometry::Distance, geometry::Dot;

namespace {

constexpr const char *positions[] = {"",           "LEFT",    "RIGHT",    "CENTER", "CROSSLEFT", "CROSSRIGHT", "HOLESLEFT",
                                     "HOLESRIGHT", "SECLEFT", "SECRIGHT", "ANGLE",  "BOTH",      "HOLESBOTH",  "MIDDLE"},
                     *flanges[] = {"NONE", "TOP", "BOTTOM", "BOTH"};

template <size_t Size>
int indexOf(const char* const (&words)[Size], const std::string& word) {
    const auto found = std::ranges::find(words, word);
    return found == std::end(words) ? -1 : int(found - words);
}

std::vector<ncPopMarkRule_t> rules;

const db_part_s* recordOf(int id) { return model::store::Db().Get<db_part_s>(id); }
bool isMain(int part) { return models().GetMainPart(models().GetAssemblyOf(part)) == part; }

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
        return rule.forSecondary != isOnMain;
    });
    return found == rules.end() ? nullptr : &*found;
}

// On the lines beside and between the long sides of the contact, so far from their ends
std::vector<Vector_c> marksOf(const std::vector<Vector_c>& line, const ncPopMarkRule_t& rule) {
    Vector_c along;
    for (size_t i = 1; i < line.size(); ++i)
        if (const Vector_c way = line[i] - line[i - 1]; geometry::Length(way) > geometry::Length(along) + 0.01) along = way;
    along = geometry::Normalised(along);
    if (along.y < -1e-9 || (std::abs(along.y) <= 1e-9 && along.x < 0)) along = along * -1.0;
    const Vector_c across{along.y, -along.x, 0};  // towards larger x
    double from[2] = {1e12, 1e12}, to[2] = {-1e12, -1e12};
    for (const Vector_c& p : line)
        for (size_t i = 0; i < 2; ++i) {
            const double at = Dot(p, i ? across : along);
            from[i] = std::min(from[i], at), to[i] = std::max(to[i], at);
        }
    const double middle = (from[0] + to[0]) / 2, edge = std::max(rule.edgeDistance, 0.0);
    std::vector<double> places{from[0] + edge, to[0] - edge};
    if (rule.position == NC_MARK_MIDDLE || places[1] - places[0] < 0.01) places = {middle};
    std::vector<double> sides{(from[1] + to[1]) / 2};
    if (rule.position == NC_MARK_LEFT) sides = {from[1]};
    if (rule.position == NC_MARK_RIGHT) sides = {to[1]};
    if (rule.position == NC_MARK_BOTH) sides = {from[1], to[1]};
    std::vector<Vector_c> marks;
    for (const double side : sides)
        for (const double place : places) marks.push_back(along * place + across * side);
    return marks;
}

}  // namespace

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
        if (w.size() < 8 || w.size() > 9 || w[0][0] == '#' || w.back() != "ALL") continue;
        const int position = indexOf(positions, w[4]), flange = indexOf(flanges, w[5]);
        if (position != NC_MARK_LEFT && position != NC_MARK_RIGHT && position != NC_MARK_CENTER && position != NC_MARK_BOTH &&
            position != NC_MARK_MIDDLE)
            continue;
        found.push_back(
            {w[0], w[1], w[2], w[3], position, tools::ReadNumber(w[6]).value_or(0), std::max(flange, 0), w.size() == 9 && w[7] == "1"});
    }
    return found;
}

void NcSetPopMarkRules(const std::string& lines) { rules = NcParsePopMarkRules(lines); }

std::vector<ncPopMark_t> NcPopMarks(const ncPart_t& part) {
    std::vector<ncPopMark_t> marks;
    if (rules.empty()) return marks;
    for (const ncWeldedPart_t& other : NcWeldedParts(part.id)) {
        const ncPopMarkRule_t* rule = NcFindPopMarkRule(other.part, part.id);
        if (!rule) continue;
        for (const ncContact_t& contact : NcContacts(part, other.part)) {
            const bool isWeb = contact.face == 'v' || contact.face == 'h';
            for (const Vector_c& at : marksOf(contact.line, *rule)) {
                if (!isWeb || !rule->flange || part.code != "I") {
                    marks.push_back({contact.face, contact.reference, at});
                    continue;
                }
                // Onto the middle of the flange, where the web ends
                const Vector_c above{at.x, (part.box.max.z - part.box.min.z) / 2, 0};
                if (rule->flange & 1) marks.push_back({'o', contact.reference, above});
                if (rule->flange & 2) marks.push_back({'u', contact.reference, above});
            }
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
    if (rules.empty() || !diaMakesPopMarks()) return 0;
    const std::optional<ncPart_t> part = NcReadPart(id);
    if (!part) return 0;
    for (const ncPopMark_t& mark : NcPopMarks(*part))
        points.push_back(geometry::ToLocal(geometry::TransformPoint(part->system.toGlobal, NcPointOnPart(*part, mark.face, mark.at))));
    return int(points.size());
}

bool NcResetPopMarkRules() {
    const dia_pop_mark_settings_t& record = *diaGetPopMarkRecord();
    ncMarkSettings_t& marks = NcMarkSettings();
    marks.rotate = record.AdvancedOptionForPopMarksCheckButton ? record.AdvancedPopMarkRotateOption : 0;
    marks.holeDiameter = record.HoleDiameterText;
    marks.deletesOverlapping = record.checkbutton_721;
    marks.marksHoles = record.checkbutton_722, marks.drawsMarks = record.checkbutton_723;
    NcSetPopMarkRules(record.rules);
    return true;
}
