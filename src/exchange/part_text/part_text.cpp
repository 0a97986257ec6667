// Eight lines for each beam: names, sizes, and three points. Contour plates have an outline, and are only written.

#include <cstdio>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/commands/model_changes.h"
#include "components/commands/object_queries.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/bodies.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/outcome.h"
#include "exchange/api/output_file.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/sender.h"
#include "exchange/api/text_fields.h"
#include "exchange/detailing/member_line.h"
#include "exchange/exchange_formats.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "model/operations/selected_objects.h"

using tools::FormatText;

namespace {

constexpr int partTextFormat = 3;  // of the files with names

// One pair of tables serves both ways: record turns the model's names into those of the file, and
// create turns them back.
struct Names_s {
    explicit Names_s(int macro) {
        qz_read_conversion_file(macro, partTextFormat, profiles, "profile");
        qz_read_conversion_file(macro, partTextFormat, materials, "material");
    }
    qz_conversion_table_t profiles, materials;
};

Vector_c originOf(int macro) { return qzOriginParameter(macro); }

std::string restOfLine(std::string text) {  // which may have blanks
    // A line break within a name would shift the lines that follow. The cast keeps bytes above
    // 127, as of UTF-8 letters, from counting as negative and being replaced.
    std::ranges::replace_if(
        text, [](char c) { return (unsigned char)c < ' '; }, ' ');
    // Beam refuses a line without a name, so a dash stands for none and is turned back there.
    return text.empty() ? "-" : text;
}

std::string pointLine(const Vector_c& p) { return FormatText("%f %f %f\n", p.x, p.y, p.z); }

// Returns the text of one part, or an empty one if it is no plate and has no straight line to
// write. The export then reports that the file isn't whole.
std::string record(const db_part_s& part, const Vector_c& origin, Names_s& names) {
    std::array<char, 256> mark{};
    ucmd_get_object_position_number(part.id, 4, 0, mark);
    // The mark must be one word, since the reader takes the first word as the mark and all the
    // rest as the name.
    const std::string marks = OneWord(mark.data()) + " " + restOfLine(part.name) + "\n";
    if (model::objects::isPlate(part)) {
        const std::vector<db_corner_s> outline = models().GetContour(part.id);
        // SkipPlate relies on this layout: a head line, the number of corners, a line for each,
        // then marks and material. The profile is "PL" with a thickness and no width, by which
        // Next knows a plate.
        std::string text = std::to_string(part.id) + " PL" + qz_format_plate_thickness(model::GetProfileSize(part.profile).Thickness()) +
                           FormatText(" 0\n%zu\n", outline.size());
        // Corners go out from the last to the first. The test comes before the decrement, so three
        // give 2, 1, 0 and an empty outline gives none, without the unsigned index running below
        // zero.
        for (size_t i = outline.size(); i-- > 0;) text += pointLine(outline[i].p + origin);
        return text + marks + OneWord(part.material) + "\n";
    }
    pmlLine_s line;
    if (model::objects::isItem(part) || !qz_square_line(part, line)) return {};
    std::string profile = part.profile, material = part.material;
    qz_convert_name(profile, names.profiles);
    qz_convert_name(material, names.materials);
    const gdGeometryData_s geometry = gdGeometryDataProvider_c(0, 0).GetData(part.profile).geometry;
    const auto& values = geometry.data.values;  // height, width, web, flange, rounding
    const double height = values[0][0], width = values[1][0], web = values[2][0], flange = values[3][0];
    const Vector_c start = line.ends[0] + origin, end = line.ends[1] + origin;
    // Web comes before width here, unlike in the table above, and a zero fills the sixth size, as
    // Beam insists on six numbers. The last point lies 1000 above the start and just tells how the
    // section is turned.
    return FormatText("%d ", part.id) + OneWord(profile) +
           FormatText(" %d\n%f %f %f %f %f %f\n", geometry.type, height, web, width, flange, values[4][0], 0.0) + marks +
           OneWord(material) + " " + OneWord(material) + "\n0.000000\n" + pointLine(start) + pointLine(end) +
           pointLine(start + line.up * 1000);
}

// --- Reading

struct part_text_record_t {
    std::string number, profile = "HI100-10-10-100", series = "A\\1", name = "INITIALIZE", material = "FE360B";
    Vector_c points[3];
};

class Reader_c {
public:
    explicit Reader_c(std::string_view text) : lines(text) {}

    // Fills the beam with the next record and passes over plates on the way. As false has two
    // meanings, the caller must look at Why, which is empty at a regular end.
    bool Next(part_text_record_t& beam) {  // false at the end, and when the file is broken
        std::string line;
        while (Line(line)) {
            FieldReader_c fields(line);
            std::string type;
            // Nothing of the record before may remain, as the caller passes the same object again.
            beam = {};
            if (!fields.Word(beam.number) || !fields.Word(beam.profile) || !fields.Word(type)) return Refuse(line);
            // "PL10" is a contour plate and is skipped, while "PL10*200" has a width and is read
            // as a beam.
            if (beam.profile.starts_with("PL") && beam.profile.find_first_of("*-Xx") == std::string::npos) {
                if (!SkipPlate()) return false;
                ++skipped;
                continue;
            }
            return Beam(beam);
        }
        return false;
    }
    const std::string& Why() const { return why; }
    int Skipped() const { return skipped; }  // plates

private:
    // The result is false in any case, so that callers can return it directly.
    bool Refuse(const std::string& line) {
        why = "error in reading line " + line;
        return false;
    }

    // Empty lines and those that begin with a star, such as the export's first line, are passed
    // over, even within a record.
    bool Line(std::string& line) {  // with something on it
        for (std::string_view next; lines.Next(next);)
            if (next.find_first_not_of(" \t") != next.npos && next.front() != '*') {
                line = next;
                return true;
            }
        return false;
    }
    // For lines that must follow within a record. Here the end of the text is an error, while Next
    // takes it as the regular end before a new record.
    bool Needed(std::string& line) {
        if (Line(line)) return true;
        why = "it ends within a part";
        return false;
    }

    bool SkipPlate() {
        std::string line;
        int count = 0;
        if (!Needed(line)) return false;
        if (!FieldReader_c(line).Read(count) || count < 0) return Refuse(line);
        // Starting at -2 adds two lines to those of the corners: with 4 corners, 6 lines are read.
        for (int i = -2; i < count; ++i)  // marks and material, too
            if (!Needed(line)) return false;
        return true;
    }

    bool Beam(part_text_record_t& beam) {
        std::string line, word;
        double size = 0;
        if (!Needed(line)) return false;
        FieldReader_c sizes(line);
        // The sizes are checked to be numbers and then dropped, all into one variable, as the
        // profile's name is what create uses.
        if (!sizes.Read(size, size, size, size, size, size)) return Refuse(line);
        if (!Needed(line)) return false;
        FieldReader_c marks(line);
        if (!marks.Word(beam.series)) return Refuse(line);
        beam.name = marks.Rest();
        if (beam.name.empty()) return Refuse(line);
        if (beam.name == "-") beam.name.clear();
        if (!Needed(line)) return false;
        // The export writes the material twice, and the first is enough.
        FieldReader_c(line).Word(beam.material);
        // One line between material and points is read but not used. Without this step it would be
        // taken for the first point.
        if (!Needed(line)) return false;
        for (Vector_c& p : beam.points) {
            if (!Needed(line)) return false;
            // Coordinates may be separated by commas, too: "1,2,3" reads as three numbers.
            std::ranges::replace(line, ',', ' ');
            constexpr double most = 1e9;
            // A coordinate beyond the limit makes the whole file count as broken, like one that is
            // no number.
            if (!FieldReader_c(line).Read(p.x, p.y, p.z) || std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) > most)
                return Refuse(line);
        }
        return true;
    }

    TextLines_c lines;
    std::string why;
    int skipped = 0;
};

std::string seriesOf(std::string mark) {  // "P/1" as "P\\1"
    if (mark == "-") return {};
    const size_t separator = mark.find_last_of("/\\");
    // Just the last separator is changed, so "A/B/1" becomes "A/B\1".
    if (separator != mark.npos) mark[separator] = '\\';
    return mark;
}

// The beam comes as a copy, since its names and points are changed here. Returns 0 if the points
// give no direction for the section.
int create(part_text_record_t beam, const Vector_c& origin, Names_s& names) {
    qz_convert_name_back(beam.profile, names.profiles);
    qz_convert_name_back(beam.material, names.materials);
    qz_part_attributes_t attributes;
    attributes.partSeries = attributes.assemblySeries = seriesOf(beam.series);
    attributes.name = beam.name;
    attributes.number = beam.number;
    attributes.material = beam.material;
    attributes.group = 1;
    for (Vector_c& p : beam.points) p += origin;
    const auto& [start, end, third] = beam.points;
    // Takes from the third point what lies across the axis. For a beam along x from 0 to 6000 and
    // a third point at (500, 0, 1000), the 500 along the axis drops out and (0, 0, 1000) remains.
    const Vector_c x = geometry::Normalised(end - start), side = third - start, y = side - x * geometry::Dot(side, x);
    // The third point lies on the axis or nearly so, and there is no telling how the section is
    // turned.
    if (geometry::Length(y) < 0.1) {
        std::printf("  *** error creating beam: '%s'\n", beam.profile.c_str());
        return 0;
    }
    // The beam is given in its own system, from 0 to its length along x, so this one must be in
    // force while qz_beam runs.
    const geometry::SystemScope own(geometry::CoordinateSystem(start, x, geometry::Normalised(y)));
    return qz_beam(attributes, beam.profile, {}, {geometry::Distance(start, end), 0, 0});
}

}  // namespace

int part_text_export(int macro) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string file = qzTextParameter("file", macro);
    if (file.empty()) return qzFail(qzNoFileName);
    Names_s names(macro);
    std::vector<int> parts = mopGetSelectedContent();
    // The selection may hold other objects, and these must go before the test for an empty one.
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    if (parts.empty()) return qzFailWithoutSelection();  // an earlier file stays
    parts = qzWithAttached(parts);
    OutputFile_c out(file);
    out += "* " + qzSenderComment() + '\n';
    bool isWhole = true;
    std::vector<int> uncut;
    for (const int id : parts) {
        db_part_s part;
        if (!qzReadBody(id, part)) continue;
        if (qzIsCutPlate(part)) uncut.push_back(id);
        // A part can give several records, one for each straight piece. A piece without a record
        // clears isWhole, but the others are still written.
        qzEachStraightPiece(part, [&](const db_part_s& piece) {
            const std::string one = record(piece, originOf(macro), names);
            out += one;
            isWhole &= !one.empty();
        });
    }
    // The file is closed before any warning, so that a failure to write is reported instead of the
    // plates.
    if (!out.Close()) return qzFailToWrite(file);
    qzWarnOf("plates that are exported without their cuts", uncut);
    return qzOutcomeOf(isWhole, !uncut.empty());
}

int part_text_import(int macro) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path;
    const std::optional<std::string> text = qz_open_model_file(name, path);
    // An unreadable file gives an empty text, so the reader finds no beams and the branch below
    // reports it.
    Reader_c reader(text ? std::string_view(*text) : std::string_view());
    std::vector<part_text_record_t> beams;
    // The whole file is read before the first part is made, so an error near its end leaves the
    // model as it was.
    for (part_text_record_t beam; reader.Next(beam);) beams.push_back(beam);
    if (beams.empty() || !reader.Why().empty()) {  // nothing of a broken file
        // The order matters: an unreadable file also has no beams. A file of plates alone has no
        // error and ends up as one without beams.
        const std::string why = !text ? "the file cannot be read" : reader.Why().empty() ? "it has no beams" : reader.Why();
        return qzFailToRead(path, why);
    }
    Names_s names(macro);
    const qzPlan_c plan(macro);
    const int made = qzMakeParts(beams, [&](const part_text_record_t& beam) { return create(beam, originOf(macro), names); });
    // Beams that could not be made come before the note on plates. That note is given just when
    // all beams stand and plates were skipped.
    if (!reader.Skipped() || made < std::ssize(beams)) return qzFinishImport(made == std::ssize(beams));
    logPrintf(1, "Warning: %d contour plates of the file are not imported\n", reader.Skipped());
    msgShowTextByMode("info", "plates_not_read", std::to_string(reader.Skipped()), msgPromptAndBell);
    return 0;
}
