/*
 * Turns bars, bolts and welds of the model into text by which two runs can be compared. The list
 * functions hand their entries to one loop, which calls a formatter with each id and strings the
 * results together. The text of a whole object combines a position record, its own or those of the
 * two parts a weld joins, with what is read from the bar, bolt or weld itself. Codes become names
 * where a table has one. Labels, blanks and the number of decimals are part of the format:
 * changing one changes every dump that holds it.
 */
#include "testing/connector_records.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>

#include "armora/bars.h"
#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_creator.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "testing/struct_crud.h"

using tools::FormatText;

namespace {

// A half goes away from zero, also when it comes out a little short of it: dumps of two runs must not differ by that.
int rounded(double v) { return static_cast<int>(v + std::copysign(0.501, v)); }

// A code outside the table, or one whose place holds nullptr, comes out as its number, so a kind
// without a name still shows in the dump. With the table for bars below, 1 gives "GROUP", 2 gives
// "2" and 9 gives "9".
template <size_t Count>
std::string nameOf(int code, const std::array<const char*, Count>& names) {
    const bool isNamed = code >= 0 && code < static_cast<int>(Count) && names[code];
    return isNamed ? names[code] : std::to_string(code);
}

// Coordinates go through rounded: 2.4995 becomes 3, and -0.4 becomes 0 without a sign. No points
// give an empty text.
std::string pointList(const std::vector<Vector_c>& points) {  // "[0]0,0,0 [1]6000,0,0"
    std::string text;
    for (size_t i = 0; i < points.size(); ++i)
        text += FormatText(i ? " [%zu]%d,%d,%d" : "[%zu]%d,%d,%d", i, rounded(points[i].x), rounded(points[i].y), rounded(points[i].z));
    return text;
}

double lengthOf(const BarLine_s& line) { return reinforcement::Length({line.points, line.bends, line.diameter}); }

// A range test, which holds only while the mesh kinds lie next to each other in their enum.
bool isMesh(int kind) { return kind >= REBAR_MESH_RECTANGLE && kind <= REBAR_MESH_BENT; }

std::string seamText(const db_seam_s& seam) {
    return FormatText("(SPreF:%s Size:%.2f Type:%d Angle:%.2f Cont:%d Fin:%d Len:%.2f Pit:%.2f RF:%.2f EffThrt:%.2f RO:%.2f)",
                      seam.prefix.c_str(), seam.size, seam.type, seam.angle, seam.contour, seam.finish, seam.length, seam.pitch,
                      seam.rootFace, seam.throat, seam.rootOpening);
}

// On a tie x goes before y and y before z, so (0,-3,3) gives 4. A zero vector ends in the first
// line and gives 2.
int directionCode(const Vector_c& d) {  // 1 to 6: +x -x +y -y +z -z, whichever is the longest
    const double x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
    if (x >= y && x >= z) return d.x > 0 ? 1 : 2;
    if (y >= z) return d.y > 0 ? 3 : 4;
    return d.z > 0 ? 5 : 6;
}

// Both bolt forms share this text and differ only in counts and holes, which the caller has
// formatted. Holes is placed directly before "Pos:", so it has to bring its own blank at the end.
// The tolerance is derived: a hole of 22 for a bolt of 20 gives "Tlr:2.00".
std::string boltText(const db_bolt_s& bolt, const std::string& counts, const std::string& holes) {
    std::string text = FormatText("BOLT%.0f*%.0f-%s %s/%d ", bolt.size, bolt.length, bolt.standard.c_str(),
                                  nameOf<2>(bolt.assemblyType, {"SITE", "SHOP"}).c_str(), bolt.structure) +
                       counts;
    text +=
        FormatText(" Tlr:%.2f ExtLen:%.2f CutLen:%.2f TIM:%d ConAss:%d %sPos:(%.2f,%.2f) ", bolt.hole - bolt.size, bolt.extraLength,
                   bolt.cutLength, bolt.threadIn, bolt.connectAssemblies, holes.c_str(), bolt.place.planeOffset, bolt.place.depthOffset);
    const auto &d1 = bolt.place.d1, &d2 = bolt.place.d2;
    text += FormatText("d1:(%.2f,%.2f,%.2f) d2:(%.2f,%.2f,%.2f) ", d1[0], d1[1], d1[2], d2[0], d2[1], d2[2]);
    for (const Vector_c& p : bolt.positions) text += FormatText("[%.2f,%.2f,%.2f] ", p.x, p.y, p.z);
    return text;
}

// Adds nothing between the results, so the formatter must end its own lines. An object it returns
// an empty text for leaves no trace.
template <class Format_t>
std::string joined(std::span<const qztObjectEntry_t> entries, Format_t format) {
    std::string text;
    for (const qztObjectEntry_t& entry : entries) text += format(entry.id);
    return text;
}

}  // namespace

std::string qztFormatRebarBlock(int id) {
    // Has to stand before the bars are opened and lives until the return, so that all points and
    // lengths below are read in the same coordinate system.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
    if (!bars) return {};
    const int kind = bars->GetKind();
    const std::vector<BarLine_s> lines = bars->GetBarPolylines();

    std::string text = qztFormatPositionRecordV2(id, qztBasicTypes);
    const std::string subtype =
        nameOf<9>(kind, {"SINGLE", "GROUP", nullptr, "STRAND", "CURVE", "CIRCLE", "RECTANGLE_MESH", "POLYGON_MESH", "BENT_MESH"});
    // Only the value behind the 8 characters of "Subtype:" is exchanged, up to the next blank:
    // "Subtype:1 " becomes "Subtype:GROUP " for kind 1. If no blank follows, the length gets huge
    // and replace stops at the end of the text.
    if (const size_t at = text.find("Subtype:"); at != text.npos) text.replace(at + 8, text.find(' ', at) - at - 8, subtype);

    text += "\nInput Points:" + pointList(bars->GetPolygonPoints()) + " \nBendings:";
    const std::vector<double> radii = bars->GetBendingRadii();
    for (size_t i = 0; i < radii.size(); ++i) text += FormatText(i ? " [%zu]%0.2f" : "[%zu]%0.2f", i, radii[i]);
    text += '\n';
    if (!isMesh(kind)) {
        // The exact lengths are summed and rounded once, so the total may differ from the sum of
        // the lengths printed below: two bars of 1000.4 show 1000 each and 2001 in total. Meshes
        // get neither figure.
        double total = 0;
        for (const BarLine_s& line : lines) total += lengthOf(line);
        text += FormatText("Total length:%d\n", rounded(total));
    }
    for (size_t i = 0; i < lines.size(); ++i) {
        text += FormatText("[%zu] Dia:%0.1f", i, lines[i].diameter);
        if (!isMesh(kind)) text += FormatText(" Len:%d", rounded(lengthOf(lines[i])));
        text += " Points:" + pointList(lines[i].points) + '\n';
    }
    return text + '\n';
}

std::string qztFormatScrewLine(int id, bool secondForm) {
    db_bolt_s bolt;
    bolt.id = id;
    const std::string position = qztFormatPositionRecordV2(id, qztWithAnalysisTypes);
    if (position.empty() || !qztGetStructCrud()->Read(bolt)) return {};
    // Must follow Read, which fills the record. If the content value is missing or isn't a double,
    // the length from the record stays.
    if (const auto length = model::GetContentValue("BOLT", id, "LENGTH"); length && std::holds_alternative<double>(*length))
        bolt.length = std::get<double>(*length);  // the record tells one only where the user has given it
    return position + " # " + (secondForm ? qztFormatBoltTextV2(bolt) : qztFormatBoltText(bolt)) + '\n';
}

std::string qztFormatBoltText(const db_bolt_s& bolt) { return boltText(bolt, FormatText("Cnt:%zu", bolt.positions.size()), ""); }

std::string qztFormatBoltTextV2(const db_bolt_s& bolt) {
    std::string holes =
        FormatText("LH:(%.2f,%.2f,%s,%s,", bolt.slotX, bolt.slotY, nameOf<2>(bolt.slotType, {"Slotted", "Oversized"}).c_str(),
                   nameOf<3>(bolt.slotDirection, {"Par", "Odd", "Even"}).c_str());
    // One digit for each of five parts, the lowest bit first: slots 5 gives "10100".
    for (int part = 0; part < 5; ++part) holes += bolt.slots >> part & 1 ? '1' : '0';
    return boltText(bolt, FormatText("BoltCnt:%zu PartCnt:%zu", bolt.positions.size(), bolt.parts.size()), holes + ") ");
}

// The weld must have been selected before, since its record and its direction are both read from
// it. The first seam of the record is the one above the line, the second the one below.
std::string qztFormatWeldText(const coWeld_c& weld) {
    const db_weld_s& record = weld.Record();
    const std::string first = qztFormatPositionRecordV2(record.main, qztBasicTypes);
    const std::string second = qztFormatPositionRecordV2(record.secondary, qztBasicTypes);
    if (first.empty() || second.empty()) return {};
    return "Weld Connecting parts:\n" + first + " \n" + second + "\nAttributes: Above_Line" + seamText(record.seams[0]) + " Below_Line" +
           seamText(record.seams[1]) +
           FormatText(
               " Common_Attribs(RefText:%s ArndWeld:%d Wrkshop:%d NDTInsp:%d ConAssmb:%d Pos:%d ElecClass:%d ElecStrn:%.2f "
               "ElecCoeff:%.2f Procss:%d)",
               record.reference.c_str(), record.around, record.shop, record.inspection, record.connectAssemblies,
               directionCode(weld.GetDirection()), record.electrodeClass, record.electrodeStrength, record.electrodeCoefficient,
               record.process);
}

std::string qztRebarList(std::span<const qztObjectEntry_t> entries) { return joined(entries, qztFormatRebarBlock); }

std::string qztScrewList(std::span<const qztObjectEntry_t> entries, bool secondForm) {
    return joined(entries, [&](int id) { return qztFormatScrewLine(id, secondForm); });
}

std::string qztWeldList(std::span<const qztObjectEntry_t> entries) {
    // One scope serves the whole list, because the weld formatter sets none itself. Each id gets a
    // new weld object, so nothing is carried over from the weld before.
    const geometry::SystemScope global{geoTransformation_t()};
    return joined(entries, [](int id) {
        const auto weld = model::GetCoCreatorInterface()->CreateWeld();
        return weld->Select(id) ? ' ' + qztFormatWeldText(*weld) + '\n' : std::string();
    });
}
