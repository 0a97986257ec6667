// Each part becomes an equipment: with a nozzle where the catalogue of the other program has its section, else with an extrusion.

#include <cstdio>
#include <numbers>
#include <unordered_map>
#include <unordered_set>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "exchange/api/bodies.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/outcome.h"
#include "exchange/api/output_file.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/detailing/member_line.h"
#include "exchange/exchange_formats.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "model/operations/selected_objects.h"

using geometry::Cross, geometry::Distance, geometry::Normalised;
using tools::FormatText;

namespace {

constexpr int pdmsFormat = 13;  // of the files with names

// Expects a vector of length one, since v.z is compared with 1 and goes into asin as it is. The
// first angle is measured from east or west towards north or south, so (-0.8, -0.6, 0) gives "W
// 36.87 S ". A slope downwards keeps the U with a negative angle: (0.8, 0, -0.6) gives "E -36.87 U
// ".
std::string direction(const Vector_c& v) {  // "E 45.00 N 30.00 U ": by the compass, then up
    constexpr double least = 0.0001, degree = 180 / std::numbers::pi;
    if (std::abs(v.z) > 1 - 1e-9) return v.z < 0 ? "D " : "U ";
    std::string text = v.y < 0 ? "S " : "N ";
    if (std::abs(v.x) > least) {
        const double side = std::abs(std::atan(v.y / v.x)) * degree;
        text = (v.x < 0 ? "W " : "E ") + (side > least ? FormatText("%.2f ", side) + text : "");
    }
    return std::abs(v.z) > least ? text + FormatText("%.2f U ", std::asin(v.z) * degree) : text;
}

std::string towards(const Vector_c& p) { return FormatText("E%.2f N%.2f U%.2f ", p.x, p.y, p.z); }

using Corners_t = std::vector<std::string>;  // x and y square to the line of the part, y along its height

// The line of a plate runs through its thickness. The system at its start has y along line.up and
// z along the line, so the contour lies in x and y, and the depth is left to the HEIGH of the
// extrusion.
Corners_t plateCorners(int plate, const pmlLine_s& line) {
    Corners_t corners;
    const auto& [start, end] = line.ends;
    const geoTransformation_t own = geometry::CoordinateSystem(start, Cross(line.up, Normalised(end - start)), line.up);
    for (const db_corner_s& corner : models().GetContour(plate)) {
        const Vector_c p = geometry::TransformPoint(own.toLocal, corner.p);
        corners.push_back(towards({p.x, p.y, 0}));  // the line begins on its lower face
    }
    return corners;
}

class Sections_c {  // many parts have the same one
public:
    // An outline without corners is remembered as well, so the library is asked once for each
    // name. The reference stays valid when more sections are added, because an unordered_map
    // doesn't move its elements.
    const Corners_t& Corners(const std::string& profile) {
        const auto [known, isNew] = sections.try_emplace(profile);
        if (isNew) {
            const auto outline = models().GetProfileOutline(profile);
            // A quarter turn: the first coordinate of the outline becomes the height. A corner at
            // (100, 50) is written as E-50.00 N100.00.
            for (const Vector_c& p : outline.outer) known->second.push_back(towards({-p.y, p.x, 0}));
            if (!outline.holes.empty()) hollow.insert(profile);
        }
        return known->second;
    }
    bool WasHollow(const std::string& profile) const { return hollow.contains(profile); }  // of those that were asked for

private:
    std::unordered_map<std::string, Corners_t> sections;
    std::unordered_set<std::string> hollow;
};

// Gives the commands for one straight piece, or an empty text if it has no line or no corners,
// which the caller takes as a piece left out. The suffix keeps the element names of several pieces
// of one part apart.
std::string equipment(const db_part_s& part, const std::string& suffix, const Vector_c& origin, qz_conversion_table_t& profiles,
                      Sections_c& sections) {
    pmlLine_s line;
    if (!pdms_member_line(part, line)) return {};
    const Vector_c start = line.ends[0] + origin, end = line.ends[1] + origin;
    const std::string own = std::to_string(part.id) + suffix;
    const char* const id = own.c_str();
    const double length = Distance(start, end);
    const Vector_c way = Normalised(end - start);
    std::string text = FormatText("NEW EQUI /St_%s AT X %.2f Y %.2f Z %.2f\n", id, start.x, start.y, start.z), name = part.profile;
    // The conversion writes the catalogue's name into the copy, so part.profile still has the
    // model's own name for the outline below.
    if (qz_convert_name(name, profiles)) {
        const Vector_c middle = (start + end) / 2;
        // P1 aims at a point half a length before the start, P4 at one 1000 above the middle. With
        // a start at E 0 and an end at E 6000, P1 aims at E-3000.
        return text +
               FormatText("NEW NOZZ /Nt_%s AT E 0.00 N 0.00 U 0.00\ncatref /%s\nHEIGH %.2f\n/St_%s\n", id, name.c_str(), length, id) +
               "ORI P1 of NOZZ 1 is TOW " + towards(start - way * (length / 2)) + "and P4 of NOZZ 1 is TOW " +
               towards(middle + line.up * 1000) + "\n";
    }
    // A plate has its own contour and is worked out each time, while other parts share the outline
    // of their profile.
    const Corners_t corners = model::objects::isPlate(part) ? plateCorners(part.id, line) : sections.Corners(part.profile);
    if (corners.empty()) return {};
    text += FormatText("NEW EXTRU /Et_%s AT E 0.00 N 0.00 U 0.00\nNEW LOOP /Lt_%s\n", id, id);
    const std::string vertex = FormatText("NEW VERT /Vt_%s_", id);
    for (size_t i = 0; i < corners.size(); ++i) text += vertex + std::to_string(i) + " AT " + corners[i] + "\n";
    // The vertices have come in between, so the extrusion is named again before its height and the
    // equipment before its orientation.
    text += FormatText("/Et_%s\nHEIGH %.2f\n/St_%s\n", id, length, id);
    return text + "ORI Y IS " + direction(line.up) + "WRT WORLD AND Z IS " + direction(way) + "WRT WORLD\n";
}

}  // namespace

// A part that can't be read or written doesn't stop the run. It clears isWhole, which goes into
// the outcome at the end.
int pdms_export(int macro) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string file = qzTextParameter("file", macro);
    if (file.empty()) return qzFail(qzNoFileName);
    qz_conversion_table_t profiles;
    qz_read_conversion_file(macro, pdmsFormat, profiles, "profile");
    std::vector<int> parts = mopGetSelectedContent();
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    if (parts.empty()) return qzFailWithoutSelection();  // an earlier file stays
    parts = qzWithAttached(parts);
    OutputFile_c out(file);
    out += "ONERROR CONTINUE\nNEW ZONE /TWORLD/T0/Z1 AT X 0.00 Y 0.00 Z 0.00\n";
    const Vector_c origin = qzOriginParameter(macro);  // of the model, in the file
    Sections_c sections;
    bool isWhole = true;
    std::vector<int> uncut, filled;
    for (const int id : parts) {
        db_part_s part;
        if (!qzReadBody(id, part)) {
            isWhole = false;
            continue;
        }
        if (qzIsCutPlate(part)) uncut.push_back(id);
        int count = 0;
        // The first piece has no suffix and later ones count from 2: part 120 in three pieces
        // gives St_120, St_120_2 and St_120_3.
        qzEachStraightPiece(part, [&](const db_part_s& piece) {  // each with a name of its own
            const std::string one = equipment(piece, ++count > 1 ? "_" + std::to_string(count) : "", origin, profiles, sections);
            out += one;
            isWhole &= !one.empty();
        });
        // Has to follow the pieces, because a section is noted as hollow when equipment asks for
        // its corners. One that became a nozzle doesn't ask for them here.
        if (sections.WasHollow(part.profile)) filled.push_back(id);
    }
    if (!out.Close()) return qzFailToWrite(file);
    qzWarnOf("plates that are exported without their cuts", uncut);
    qzWarnOf("hollow sections that are exported as solid bars", filled);
    return qzOutcomeOf(isWhole, !uncut.empty() || !filled.empty());
}
