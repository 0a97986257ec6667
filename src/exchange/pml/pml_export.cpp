// Placement commands for plant-design programs, and the same parts in the older format of such programs: both share the run.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <optional>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/commands/object_queries.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "exchange/api/bodies.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/outcome.h"
#include "exchange/api/output_file.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/detailing/member_arc.h"
#include "exchange/exchange_formats.h"
#include "exchange/pml/hli_file.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "model/operations/selected_objects.h"

using tools::FormatText;

namespace {

constexpr int pml = 0, hli = 1;  // types, and formats of the files with names
// Names_s::Code compares the grade with this text to find class and status, and the header tells
// the reader of the file the same word.
constexpr char cutter[] = "Antimaterial";

// The scale leads from millimetres to the unit, so 254 mm are 10 IN. The decimals serve the
// corners of plates; other values have six.
struct Unit_s {
    const char* name;
    int decimals;
    double scale;
};
// The parameter "units" is an index into this table, so its order must stay. A value outside of it
// means MM.
constexpr Unit_s units[] = {{"MM", 2, 1}, {"CM", 2, 0.1}, {"M", 4, 0.001}, {"IN", 3, 1 / 25.4}, {"FT", 4, 1 / 304.8}};

bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

// Each character is replaced by a single one, so a text that was cut to a length before keeps it.
std::string quoted(std::string text) {
    for (char& c : text)
        if (c == '"' || (unsigned char)c < ' ') c = c == '"' ? '\'' : ' ';
    return "\"" + text + "\"";
}

// Gathers the records of one part in text until Pass hands them to the file. Attached parts must
// come directly after the part that bears them, because merge_id is carried on from one call of
// Part to the next.
class Writer_c {
public:
    Writer_c(int macro, int type)
        : type(type), withCutters(qzIntParameter("export_cut_parts", macro, 0) != 0), origin(qzOriginParameter(macro)) {
        const int code = qzIntParameter("units", macro, 0);
        unit = units[code > 0 && code < std::ssize(units) ? code : 0];
        qz_read_conversion_file(macro, type, profiles, "profile");
        qz_read_conversion_file(macro, type, materials, "material");
        // Needs the unit that was chosen above, as the header names it. The header waits in text
        // until the first Pass.
        text = type == hli ? hliHeader : Header();
    }

    // False means that nothing was written for the part. This is seen from the length of text and
    // not from its being empty, because the header is still in it at the first part.
    bool Part(int id) {
        const size_t before = text.size();
        db_part_s part;
        if (!qzReadBody(id, part)) return false;
        if (part.type == DB_PART) hasBearer = false;
        const bool isJoined = hasBearer;
        // The number is raised before Body, since the records print it, and taken back if none
        // came. Say A has 1 and its attached B shares it. If the next part C writes nothing, the
        // part attached to C takes 2 and becomes the bearer for those that follow.
        mergeId += !isJoined;
        Body(part, false);
        if (text.size() == before) {
            mergeId -= !isJoined;
            return false;
        }
        hasBearer = true;
        if (type != pml) return true;
        if (qzIsCutPlate(part, !withCutters)) uncut.push_back(id);
        if (IsFilled(part)) filled.push_back(id);
        // The cutting bodies come after the part and under its merge_id, which ties them to it.
        if (withCutters)
            for (const int child : models().GetChildren(id, DB_ANTIMATERIAL))
                if (db_part_s cut; models().ReadObjectRecord(child, DB_ANTIMATERIAL, cut)) Body(cut, true);
        return true;
    }
    const std::vector<int>& Uncut() const { return uncut; }  // plates that lack some of their cuts
    const std::vector<int>& Filled() const { return filled; }

    // Called after each part, so no more than one part is held in memory, along with the header at
    // the start.
    void Pass(OutputFile_c& out) {
        out += text;
        text.clear();
    }
    void End(OutputFile_c& out) const {
        if (type == hli) out += hliEnd;
    }

private:
    std::string Header() const {
        std::string head =
            "! Export file VorskGirdex model database --> PML.\n! The grade of the cutting parts is \"Antimaterial\", and merge_id of\n"
            "! them is the same as the part to be cutted. Status and class of\n! cutting parts is 4.\n\ndefault\n"
            "     material = \"Steel\",\n";
        // Without cardinal points in the members, the middle of the section is set once here for
        // all kinds. Otherwise Member and Arc write their own.
        if (!hasCardinals)
            for (const char* kind : {"beam", "brace", "column"}) head += FormatText("     card_pnt_%s = 5,\n", kind);
        return head + "     plc_pnt = \"Center\",\n     class = 0;\n\nunits linear_input = \"" + unit.name + "\";\n\n";
    }

    // Tells whether the other program knows the name, converted or not. A table entry in quotes
    // matches a part of a name: "PIPE" in quotes accepts PIPE60*3 unchanged. A name that isn't
    // found stays as it was and is reported once, however often it is asked for.
    bool Convert(std::string& name, qz_conversion_table_t& table, const char* what, const char* otherwise) const {
        const std::string before = name;
        const auto names = [&](const qz_conversion_table_t::Pair_s& pair) {  // a name may stay as it is
            const std::string& own = pair.program;
            return own == before || (own.size() > 2 && own.front() == '"' && before.find(own.substr(1, own.size() - 2)) != before.npos);
        };
        if (qz_convert_name(name, table) || std::ranges::any_of(table.pairs, names)) return true;
        if (told.insert(before).second)
            std::printf("Warning: VorskGirdex %s %s not found in conversion file. %s\n", what, before.c_str(), otherwise);
        return false;
    }

    // Origin and scale belong to positions. Vectors such as the normal or the cut directions go to
    // Direction without them.
    std::string Point(const char* name, const Vector_c& p) const { return Direction(name, (p + origin) * unit.scale, ",\n"); }
    static std::string Direction(const char* name, const Vector_c& v, const char* end) {
        const auto rounded = [](double value) { return std::round(value * 1e6) / 1e6 + 0.0; };  // no "-0.000000"
        return FormatText("     %s = %f, %f, %f", name, rounded(v.x), rounded(v.y), rounded(v.z)) + end;
    }

    // Writes a curved part as one arc if it can, else piece by piece under one merge_id. With a
    // radius of 1000, half may be up to about 1570.8. The type is tested first, so the older
    // format gets no warning about a conversion to plates.
    void Body(const db_part_s& part, bool isCutter) {
        std::string name = part.profile;
        const std::optional<solids::Arc_s> arc = model::objects::ArcOf(part);
        const bool isArc = arc && arc->half < (std::numbers::pi / 2 + 1e-6) * arc->radius;  // the file has none beyond a half circle
        if (type == pml && isArc && ConvertProfile(name))
            Record(part, isCutter);  // it knows arcs, but only of sections
        else
            qzEachStraightPiece(part, [&](const db_part_s& piece) { type == hli ? HliMember(piece) : Record(piece, isCutter); });
    }

    bool ConvertProfile(std::string& name) { return Convert(name, profiles, "profile", "Profile will be converted to plate."); }

    // The outline is asked for before ConvertProfile, which may replace the name by that of the
    // other program.
    bool IsFilled(const db_part_s& part) {  // what is written by its outline has no hollow
        std::string name = part.profile;
        return !model::objects::isPlate(part) && !models().GetProfileOutline(name).holes.empty() && !ConvertProfile(name);
    }

    // Picks the kind of record: an area for plates and for profiles without a counterpart, an arc
    // for curved sections, else a straight member. A part without a line adds nothing, and Part
    // notices that. A plate's profile isn't looked up, so there is no warning about it.
    void Record(const db_part_s& part, bool isCutter) {
        const bool isPlate = model::objects::isPlate(part);
        Names_s names{part.profile, part.material};
        const bool isSection = !isPlate && ConvertProfile(names.profile);
        Convert(names.material, materials, "material", "Material will not be converted.");
        // Set after the conversion, so that the table for materials cannot change this word.
        if (isCutter) names.material = cutter;
        pmlLine_s line;
        if (!pml_member_line(part, hasCardinals, line)) return;
        if (!isSection)
            Plate(part, names, line, isPlate);
        else if (model::objects::RadiusOf(part) > 0.01)
            Arc(part, names, line);
        else
            Member(part, names, line);
    }

    struct Names_s {
        std::string profile, material;
        int Code() const { return material == cutter ? 4 : 0; }  // class and status
    };

    // The mark begins as zeros, so it reads as an empty text if the query leaves it alone.
    std::string Name(const db_part_s& part) const {
        std::array<char, 256> mark{};
        if (isOn("PML_ASSEMBLY_MARKS_IN_USE")) {
            ucmd_get_object_position_number(part.id, 1, 0, mark);
            return quoted(mark.data());
        }
        return quoted((part.number.number ? part.number.prefix : part.partNumber.prefix) + std::to_string(part.number.number));
    }

    // The id stands last and is the first to go when the text is longer than 30: "HEA200, Beam, id
    // 4711" has 21 characters and stays whole. The caller passes a comma if more fields follow, or
    // the semicolon that closes the record.
    std::string UserLines(const db_part_s& part, const Names_s& names, const char* end) const {
        std::string lines;
        const int number = qzIntParameter("SDNF_MEMBER_NUMBER", part.id, component::UnsetInteger);
        if (isOn("QZ_PML_EXPORT_INCLUDE_GLOBAL_ID") && number != component::UnsetInteger)
            lines = FormatText("     memberID = %d,\n", number);
        constexpr size_t longest = 30;
        const std::string text = names.profile + ", " + part.name + FormatText(", id %d", part.id);
        return lines + "     user_attr =" + quoted(tools::CutUtf8(text, longest)) + end + "\n";
    }

    // The distance is a length and follows the unit, about 0.03937 in IN, while the two directions
    // are written as they are.
    std::string Cuts(const pmlCuts_s& cuts) const {
        if (!cuts.isCut) return {};
        const double distance = isOn("QZ_PML_EXPORT_USE_ADDITIONAL_CUT_DIST") ? unit.scale : 0;  // 1 mm
        return FormatText("     cut_dist1 = %f,\n     cut_dist2 = %f,\n", distance, distance) +
               Direction("cut_orient_vec1", cuts.outwards[0], ",\n") + Direction("cut_orient_vec2", cuts.outwards[1], ",\n");
    }

    // The orientation carries the semicolon that ends the record, so Member and Arc must add this
    // part last.
    std::string Common(const db_part_s& part, const Names_s& names, const pmlLine_s& line) const {
        return FormatText("     class = %d,\n", names.Code()) + "     grade = " + quoted(names.material) +
               FormatText(",\n     merge_id = %d,\n", mergeId) + "     name = " + Name(part) +
               ",\n     section = " + quoted(names.profile) + FormatText(",\n     status = %d,\n", names.Code()) +
               UserLines(part, names, ",") + Direction("xsec_orient_vec", line.up, ";\n\n");
    }

    // The kind follows from the slope of the line in millimetres, before any scaling: (3000, 0,
    // 0.005) is a beam, (0, 0, 4000) a column and (3000, 0, 10) a brace.
    void Member(const db_part_s& part, const Names_s& names, pmlLine_s& line) {
        constexpr double level = 0.01;
        const Vector_c way = line.ends[1] - line.ends[0];
        const char* const kind = std::abs(way.z) < level ? "beam" : std::hypot(way.x, way.y) < level ? "column" : "brace";
        const pmlCuts_s cuts = pml_member_cuts(part, line.ends);
        text += FormatText("plc_%s\n", kind) + Cuts(cuts) + Point("end1", line.ends[0]) + Point("end2", line.ends[1]);
        // Row and column count from 0, so the middle one of each gives 1 * 3 + 1 + 1 = 5, the
        // number that the header and Arc use for the centre.
        if (qzMemberAxis_s axis; hasCardinals && qzFindMemberAxis(part, axis))
            text += FormatText("     card_pnt = %d,\n", axis.row * 3 + axis.column + 1);
        text += Common(part, names, line);
    }

    // The arc is worked out before anything is added to text, so a failure leaves no half record
    // behind, and Part can report the part as left out.
    void Arc(const db_part_s& part, const Names_s& names, pmlLine_s& line) {
        const pmlCuts_s cuts = pml_member_cuts(part, line.ends);
        pmlArc_s arc;
        if (!pml_member_arc(part, line.ends, cuts, arc))
            return void(std::puts("Error: Cannot convert curved beam values to pml arc values!"));
        text += "plc_arc\n" + Point("start_pnt", arc.start) + Point("origin_a", arc.centre) + Direction("norm", arc.normal, ",\n") +
                FormatText("     sweep = %f,\n     arc_member_type = \"beam\",\n", arc.sweep);
        if (hasCardinals) text += "     card_pnt = 5,\n";
        text += Cuts(cuts) + Common(part, names, line);
    }

    void Plate(const db_part_s& part, const Names_s& names, pmlLine_s& line, bool isPlate) {
        std::vector<Vector_c> outline = pml_plate_outline(part);
        // A plate gives its own thickness. For another part both the outline and the line go to
        // pml_center_plate_outline, whose result is the thickness.
        const double thickness = isPlate ? pml_plate_thickness(part) : pml_center_plate_outline(part, outline, line.ends);
        // The negated test also turns away a thickness that is not a number.
        if (outline.size() < 3 || !(thickness > 0)) return;
        text += "plc_area\n";
        // Runs one step past the last corner to close the outline: four corners give vert1 to
        // vert5, and vert5 repeats vert1.
        for (size_t i = 0; i <= outline.size(); ++i) {
            const Vector_c p = (outline[i % outline.size()] + origin) * unit.scale;
            text += FormatText("vert%zu=%.*f,%.*f,%.*f,\n", i + 1, unit.decimals, p.x, unit.decimals, p.y, unit.decimals, p.z);
        }
        text += FormatText("     plc_pnt = \"Center\",\n     class = %d,\n     fab_type = 0,\n", names.Code()) +
                "     grade = " + quoted(names.material) + FormatText(",\n     merge_id = %d,\n", mergeId) + "     name = " + Name(part) +
                FormatText(",\n     thickness = %f,\n     status = %d,\n", thickness * unit.scale, names.Code()) +
                UserLines(part, names, ";") + "\n";
    }

    // A part that is passed over here adds no text and so ends up among those not exported. The
    // tests come before the conversions, so that no warning is given for names that aren't
    // written.
    void HliMember(const db_part_s& part) {
        pmlLine_s line;
        if (model::objects::isPlate(part) || model::objects::isItem(part)) return;  // it has members only
        if (!qz_square_line(part, line)) return;
        std::string profile = part.profile, material = part.material;
        Convert(profile, profiles, "profile", "Profile will not be converted.");
        Convert(material, materials, "material", "Material will not be converted.");
        // The origin is added here because hli_member_record writes the ends as they are. No scale
        // is applied, as the header of this format declares millimetres.
        for (Vector_c& end : line.ends) end += origin;
        text += hli_member_record(part, line, profile, material);
    }

    const int type;
    const bool withCutters, hasCardinals = !isOn("PML_CARDINAL_POINT_NOT_IN_USE");
    const Vector_c origin;
    Unit_s unit;
    qz_conversion_table_t profiles, materials;
    mutable std::set<std::string> told;  // names without another one, once each
    std::string text;
    int mergeId = 0;         // a part, what is attached to it and what cuts it share one
    bool hasBearer = false;  // the part that the next attached one belongs to has been written
    std::vector<int> uncut, filled;
};

}  // namespace

// The writer reads its parameters and tables first, then the file is opened and filled part by
// part. Parts that give no record are listed and don't stop the run.
int pml_hli_export(int macro) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string file = qzTextParameter("file", macro);
    if (file.empty()) return qzFail(qzNoFileName);
    std::vector<int> parts = mopGetSelectedContent();
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    if (parts.empty()) return qzFailWithoutSelection();  // an earlier file stays
    parts = qzWithAttached(parts);
    Writer_c writer(macro, qzIntParameter("type", macro, pml));
    OutputFile_c out(file);
    std::vector<int> leftOut;
    for (const int id : parts) {
        if (!writer.Part(id)) leftOut.push_back(id);
        // Runs after a failed part too, so the header reaches the file even if the first part
        // gives nothing.
        writer.Pass(out);
    }
    writer.End(out);
    // Closing comes before the warnings, so a file that could not be written is reported as that
    // failure alone.
    if (!out.Close()) return qzFailToWrite(file);
    qzWarnOf("parts that are not exported", leftOut);
    qzWarnOf("plates that are exported without some of their cuts", writer.Uncut());
    qzWarnOf("hollow sections that are exported as solid bars", writer.Filled());
    return qzOutcomeOf(leftOut.empty(), !writer.Uncut().empty() || !writer.Filled().empty());
}
