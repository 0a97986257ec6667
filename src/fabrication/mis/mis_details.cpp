/*
 * Collects the bolts, holes and welds of a part as lines for lists, drawing on the model's
 * records, the drawings' report values and the part as the NC side reads it. Bolts, holes and the
 * Kiss welds join an equal line if there is one and only raise its count. Bolts and welds are
 * added to the caller's vector, so several parts can share one, while holes come back in a new
 * one. Steel2000 welds stay apart until MisMergeWeldsSteel2000 adds them up.
 */
#include "fabrication/mis/mis_details.h"

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "fabrication/mis/mis_values.h"
#include "fabrication/nc/nc_holes.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }
// Computed lengths of equal things can differ slightly, so 0.01 mm counts as equal.
bool isNear(double a, double b) { return std::abs(a - b) <= 0.01; }

template <class Line_t, class Same_t>
void add(std::vector<Line_t>& lines, Line_t line, Same_t isSame) {
    const auto found = std::ranges::find_if(lines, isSame);
    found == lines.end() ? lines.push_back(std::move(line)) : void(found->count += line.count);
}

// Gives the thickness that a hole goes through, taken as its depth. Where the profile has no such
// value, the flange thickness steps in, then the larger of web thickness and height: a web of 0
// beside a flange of 8 gives 8.
double wallOf(const ncProfileRecord_t& profile, bool isWeb) {
    const double wall = profile.IsPlate() ? profile.width : isWeb ? profile.webThickness : profile.flangeThickness;
    return wall > 0 ? wall : profile.flangeThickness > 0 ? profile.flangeThickness : std::max(profile.webThickness, profile.height);
}

struct Sides_s {
    double size[2] = {}, length[2] = {};
    int code[2] = {};
    std::string text[2];
    // A side counts only with a length and a type; weldsLedBy leaves the type at 0 for a seam
    // without a size of its own.
    bool Has(int side) const { return length[side] > 0 && code[side] > 0; }
};

std::vector<Sides_s> weldsLedBy(int part) {
    std::vector<Sides_s> welds;
    for (const int id : models().GetWelds(part)) {
        const db_weld_s* weld = model::store::Db().Get<db_weld_s>(id);
        // A weld is taken only for its main part. Otherwise it would be counted again for the
        // other parts that it joins.
        if (!weld || weld->main != part) continue;
        Sides_s sides;
        const double usual = tools::ReadNumber(theDrawings().GetWeldText(id, 1)).value_or(0);
        for (int i = 0; i < 2; ++i) {
            theDrawings().GetReportProperty(i ? "WELD_LENGTH2" : "WELD_LENGTH1", id, sides.length[i]);
            // A seam without its own size takes the size given for the weld as a whole, or 0 if
            // that isn't a number. Its type still becomes 0, so Has rejects it and the Steel2000
            // merge passes over it.
            sides.size[i] = weld->seams[size_t(i)].size > 0 ? weld->seams[size_t(i)].size : usual;
            sides.code[i] = weld->seams[size_t(i)].size > 0 ? weld->seams[size_t(i)].type : 0;
            sides.text[i] = theDrawings().GetWeldText(id, i + 2);
        }
        welds.push_back(std::move(sides));
    }
    return welds;
}

}  // namespace

MisBoltDetail MisKissBoltData(const MisBoltEntry& entry) {
    MisBoltDetail line;
    line.count = entry.count;
    line.isShop = entry.isShop;
    line.bolt = entry.bolt;
    const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(entry.bolt);
    line.diameter = bolt ? bolt->size : 0;
    theDrawings().GetReportProperty("BOLT_LENGTH", entry.bolt, line.length);
    // The unit follows the bolt's own text: one that ends in an inch sign has both diameter and
    // length written in feet and inches.
    const bool isInches = theDrawings().GetPartInfoText(entry.bolt, 8).ends_with('"');
    const auto text = isInches ? MisFormatFeetInchText : MisFormatMillimetres;
    line.size = text(line.diameter) + "X" + text(line.length);
    line.grade = theDrawings().GetPartInfoText(entry.bolt, 9);
    line.type = line.grade.starts_with("A325") || line.grade.starts_with("A490") ? "HS" : "MB";
    // Cuts off what follows the standard, so "A325M" becomes "A325". The prefixes tested all have
    // four characters, so this never lengthens the grade. Others, such as "8.8", stay whole.
    if (line.type == "HS" || line.grade.starts_with("A307")) line.grade.resize(4);
    return line;
}

void MisCollectBoltDetails(int part, std::vector<MisBoltDetail>& lines) {
    for (const MisBoltEntry& entry : MisCollectPartBolts(part)) {
        // Groups that only make holes have no bolts to list.
        if (MisIsHolesOnly(entry.bolt)) continue;
        const MisBoltDetail line = MisKissBoltData(entry);
        add(lines, line, [&](const MisBoltDetail& other) {
            return other.size == line.size && other.grade == line.grade && other.type == line.type && other.isShop == line.isShop &&
                   isNear(other.length, line.length);
        });
    }
}

std::vector<MisHoleEntry> MisCollectHoles(int id, int pieces) {
    std::vector<MisHoleEntry> lines;
    // Without bolt groups there are no holes to find, and the costlier reading of the part is
    // saved.
    if (models().GetBolts(id).empty()) return lines;
    const std::optional<ncPart_t> part = NcReadPart(id, false);
    if (!part) return lines;
    ncBoltHoles_c holes;
    holes.Collect(*part, false);
    for (const ncHoleRecord_t& record : holes.HoleRecords()) {
        if (record.diameter <= 0) continue;  // a countersink on the other side of its hole
        const bool isWeb = record.face == 'v' || record.face == 'h';
        model::Hole_s hole;
        models().GetHole(record.bolt, id, hole);
        const db_bolt_s* bolt = model::store::Db().Get<db_bolt_s>(record.bolt);
        // Such a hole is listed as "Round" even when it is reported as slotted; a countersink
        // comes before either.
        const bool isOversized = bolt && bolt->slotType == 1;  // a larger round hole
        // Each hole starts with the number of pieces as its count: three equal holes in a part
        // made 4 times add up to 12.
        const MisHoleEntry line{pieces, record.diameter, wallOf(part->profile, isWeb),
                                hole.countersunk               ? "Countersunk"
                                : hole.slotted && !isOversized ? "Slotted"
                                                               : "Round",
                                isWeb ? 1 : 2};
        add(lines, line, [&](const MisHoleEntry& other) {
            // The view makes this compare the characters, where two plain pointers would compare
            // addresses.
            return isNear(other.diameter, line.diameter) && isNear(other.depth, line.depth) && other.face == line.face &&
                   other.kind == std::string_view(line.kind);
        });
    }
    return lines;
}

void MisCollectWeldsKiss(int part, std::vector<MisWeldEntry>& lines) {
    for (const Sides_s& weld : weldsLedBy(part))
        for (int side = 0; side < 2; ++side) {
            // The sides are judged one by one, so a weld on both sides can give two lines, or one
            // line with a count of 2 if size, length and text agree.
            if (!weld.Has(side)) continue;
            const MisWeldEntry line{1, weld.size[side], weld.length[side], weld.code[0], weld.code[1], weld.text[side]};
            add(lines, line, [&](const MisWeldEntry& other) {
                return isNear(other.size, line.size) && isNear(other.value, line.value) && other.text == line.text;
            });
        }
}

void MisCollectWeldsSteel2000(int part, std::vector<MisWeldEntry>& lines) {
    // One line holds both sides, with value carrying the size of the second. Nothing is merged
    // here, because the merge takes the number of lines as the number of welds.
    for (const Sides_s& weld : weldsLedBy(part))
        if (weld.Has(0) || weld.Has(1)) lines.push_back({1, weld.size[0], weld.size[1], weld.code[0], weld.code[1], weld.text[0]});
}

// The first type met becomes code1 and the next different one code2; sizes are added under their
// type, whichever side they come from. Welds with type 10 size 6 on both sides and type 4 size 5
// on one side give code1 10 with 12, code2 4 with 5, and a count of 2. A third type adds to the
// count but to neither sum.
MisWeldEntry MisMergeWeldsSteel2000(const std::vector<MisWeldEntry>& lines) {
    MisWeldEntry sum;
    sum.count = int(lines.size());
    for (const MisWeldEntry& line : lines)
        for (const auto& [code, size] : {std::pair(line.code1, line.size), std::pair(line.code2, line.value)}) {
            // A side without a weld has type 0 and must not take up one of the two places.
            if (code < 1) continue;
            if (!sum.code1) sum.code1 = code;
            if (code != sum.code1 && !sum.code2) sum.code2 = code;
            if (code == sum.code1)
                sum.size += size;
            else if (code == sum.code2)
                sum.value += size;
        }
    return sum;
}
