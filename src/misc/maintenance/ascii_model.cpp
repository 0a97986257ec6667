/*
 * Writes the selected parts and surfaces to a text file and builds parts from such a file. Writing
 * gathers the blocks of all objects and saves them together at the end. Reading goes block by
 * block through Reader_c: a block becomes a part, is counted as a plate, or is logged as skipped,
 * and the import goes on. Both directions work in global coordinates. After a complete reading,
 * the new parts are told from those that stood there already.
 */
#include "misc/maintenance/ascii_model.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/progress.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/parts/part_values.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/next_file.h"
#include "exchange/api/text_fields.h"
#include "exchange/detailing/member_line.h"
#include "fundora/cancel.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "misc/construction/construction_objects.h"
#include "model/operations/prompts.h"
#include "model/operations/selected_objects.h"
#include "os/text.h"
#include "plana/drawings.h"

// Both files lie in the model's folder. A part takes eight lines: "number profile kind", six sizes, "prefix name", "material material", 0,
// and the points: start, end, and one that tells how it is turned. A bent part is written as its straight pieces, a plate as its contour,
// which is not read back.

namespace {

constexpr const char *outputFile = "model.asc", *importFile = "import.asc";
// Holds the place of an empty word, so that the words behind it keep their position. The reader
// turns it back into an empty text.
constexpr const char* nothing = "-";
constexpr int bentPlate = 52, contourPlate = 51;

std::string pointLine(const Vector_c& p) { return tools::FormatText("%f %f %f\n", p.x, p.y, p.z); }

// --- Writing

std::string plateBlock(const db_part_s& part, double thickness, const std::string& position) {
    std::string text = tools::FormatText("%d PL%d 0\n%zu\n", part.id, int(thickness), part.contour.size());
    // Runs from the last corner to the first: with four corners i is 3, 2, 1, 0. An empty contour
    // gives no lines.
    for (size_t i = part.contour.size(); i-- > 0;) text += pointLine(part.contour[i].p);
    return text + OneWord(position) + ' ' + part.name + '\n' + OneWord(part.material) + '\n';
}

std::string surfaceBlock(int id) {  // as a plate
    db_surface_s surface;
    // Fewer than three corners enclose no area. The empty text adds nothing to the file.
    if (!models().ReadObjectRecord(id, DB_SURFACING, surface) || surface.contour.size() < 3) return {};
    db_part_s plate;
    plate.id = id;
    plate.name = surface.name;
    plate.material = surface.material;
    plate.contour = surface.contour;
    return plateBlock(plate, surface.thickness, nothing);
}

std::string asc_write_object(int id) {
    if (models().dbGetObjectType(id) == DB_SURFACING) return surfaceBlock(id);
    db_part_s part;
    if (!models().ReadObjectRecord(id, DB_PART, part)) return {};
    const auto [error, geometry] = gdGeometryDataProvider_c(DB_PART, part.kind).GetData(part.profile);
    const auto& size = geometry.data.values;
    std::string position = drawings::Drawings_i::Get()->GetPositionText(id, 4);
    if (geometry.type == bentPlate) return {};
    if (geometry.type == contourPlate) return part.contour.size() > 2 ? plateBlock(part, size[1][0], position) : "";
    if (position.empty()) position = part.partNumber.prefix.empty() ? nothing : part.partNumber.prefix;  // not numbered yet
    // Cut at the last slash: "A/12" gives "A". With the slash in front, as in "/12", nothing would
    // remain, so the dash is written.
    if (const size_t slash = position.rfind('/'); slash != position.npos) position = slash ? position.substr(0, slash) : nothing;

    // Profile, position and material are made single words because the reader splits their lines
    // at spaces. The name may have several words: it is last on its line and is read as the rest.
    const std::string material = OneWord(part.material);
    std::string text = tools::FormatText("%d %s %d\n", id, OneWord(part.profile).c_str(), geometry.type);
    // These sizes set nothing when the file is read back; the part is made from the profile name.
    text += tools::FormatText("%f %f %f %f %f %f\n", size[0][0], size[2][0], size[1][0], size[3][0], size[1][1], size[3][1]);
    text += OneWord(position) + ' ' + (part.name.empty() ? nothing : part.name) + '\n' + material + ' ' + material + "\n0.000000\n";
    std::string all;
    qzEachStraightPiece(part, [&](const db_part_s& piece) {
        // Each piece repeats the same head with its own three points, so a part of three pieces
        // gives three blocks with one number.
        pmlLine_s line;
        if (!qz_square_line(piece, line)) return;
        const auto& [start, end] = line.ends;
        all += text + pointLine(start) + pointLine(end) + pointLine(start + line.up * 1000);
    });
    return all;
}

// --- Reading

struct asc_record_t {
    std::string profile, prefix, name, material;
    Vector_c start, end, orientation;
};

bool readPoint(std::string text, Vector_c& point) {  // commas may stand between the numbers
    // "0,0,3000" and "0 0 3000" read alike. "6000,25 0 0" becomes four numbers and is refused.
    std::ranges::replace(text, ',', ' ');
    FieldReader_c fields(text);
    double further = 0;  // 6000,25 are no two of them
    return fields.Read(point.x, point.y, point.z) && !fields.Read(further);
}

class Reader_c {
public:
    explicit Reader_c(const std::string& content) : lines(content) {}

    // Nothing at the end of the file. What could not be read, or is a plate, is an empty record.
    std::optional<asc_record_t> NextBlock() {
        asc_record_t record;
        std::string number, ignored;
        if (!NextLine()) return {};
        firstLine = lineNumber;
        FieldReader_c first(line);
        if (!first.Word(number) || !first.Word(record.profile) || !first.Word(ignored)) return Refuse("a number, a profile and a number");
        const bool canBePlate = record.profile.starts_with("PL") && record.profile.find_first_of("*-Xx") == std::string::npos;
        if (!NextLine()) return Refuse("the sizes");
        // "PL12" can be a plate, "PL12*200" cannot. The second line then decides: a plate has one
        // whole number there, such as "4", while a part has six sizes with spaces between them.
        if (int corners = 0; canBePlate && FieldReader_c(line).Read(corners) && corners > 0 &&
                             FieldReader_c(line).Rest().find(' ') == std::string_view::npos) {
            // Passes over the corners and the two lines behind them, six lines for "4". AnyLine
            // takes blank lines as well, so the count stays right if one of them is empty.
            for (int i = 0; i < corners + 2 && AnyLine(); ++i) {
            }
            ++plates;
            return asc_record_t();
        }
        if (!NextLine()) return Refuse("a prefix and a name");
        FieldReader_c names(line);
        names.Word(record.prefix);
        record.name = names.Rest();
        // A single word is the name, though it was read as the prefix. This has to come before the
        // dashes are cleared: in "A -" the name is not yet empty, so "A" stays the prefix.
        if (record.name.empty()) std::swap(record.name, record.prefix);
        for (std::string* const text : {&record.prefix, &record.name})
            if (*text == nothing) text->clear();
        if (!NextLine() || !FieldReader_c(line).Word(record.material)) return Refuse("a material");
        if (!NextLine()) return Refuse("a number");
        for (Vector_c* const point : {&record.start, &record.end, &record.orientation})
            if (!NextLine() || !readPoint(line, *point)) return Refuse("three coordinates");
        return record;
    }

    void Skip(const std::string& why) {  // the block that was read last
        ++skipped;
        logPrintf(1, "%s, line %d: %s\n", importFile, firstLine, why.c_str());
    }

    int skipped = 0, plates = 0;

private:
    // Gives an empty record and not an empty optional, which the caller would take for the end of
    // the file.
    std::optional<asc_record_t> Refuse(const char* wanted) {
        Skip(tools::FormatText("line %d should hold %s", lineNumber, wanted));
        return asc_record_t();
    }
    bool AnyLine() {
        std::string_view next;
        if (!lines.Next(next)) return false;
        line = tools::Trimmed(next);
        ++lineNumber;
        return true;
    }
    // Passes over blank lines and those that begin with *. AnyLine has counted them, so line
    // numbers in the log match the file.
    bool NextLine() {
        while (AnyLine())
            if (!line.empty() && line[0] != '*') return true;
        return false;
    }

    TextLines_c lines;
    std::string line;
    int lineNumber = 0, firstLine = 0;
};

int asc_create_part(const asc_record_t& record) {
    // With this option a record becomes a line from start to end, and its profile, material and
    // names are not used.
    if (optOptions_c::Get().GetBool("QZ_ASCII_IMPORT_CREATES_CONSTRUCTION_LINES"))
        return cnst_create_construction_line(record.start, record.end);
    db_part_s part;
    if (!dia_new_part_from_object_name("", part)) return 0;
    part.profile = record.profile;
    part.material = record.material;
    part.partNumber.prefix = record.prefix;
    part.name = record.name;
    part.place = {};  // the points tell all

    const geometry::SystemScope own(geometry::Current());
    // The three points set the part's own system, so ToLocal has to come after it. The scope
    // confines that system to this part; the next record's points are global again.
    geo_set_transformation_by_three_points_only(record.start, record.end, record.orientation);
    return models().CreateBeam(part, geometry::ToLocal(record.start), geometry::ToLocal(record.end));
}

}  // namespace

int asc_create_ascii_output() {
    const geometry::SystemScope global{geoTransformation_t()};
    std::string text;
    const Ids_t selected = mopGetSelectedContent();
    {
        Progress_c progress("albl_Exporting_parts", selected.size());
        for (const int id : selected) {
            // Cancelled: the text is saved after the loop, so an existing file stays as it was.
            if (!progress.Next()) return 1;
            if (const int type = models().dbGetObjectType(id); type == DB_PART || type == DB_SURFACING) text += asc_write_object(id);
        }
    }
    if (text.empty()) {
        ShowPrompt("No_parts_selected");
        return 1;
    }
    if (tools::SaveFile(outputFile, text))
        ShowPrompt("Ascii_output_written");
    else
        msgShowByMode("prompt", "Ascii_output_failure", msgPromptAndBell);
    return 1;
}

int asc_read_ascii_output() {
    const std::optional<std::string> content = tools::LoadFile(importFile);
    if (!content) {
        msgShowByMode("prompt", "Read_ascii_output_failure", msgPromptAndBell);
        return 1;
    }
    const geometry::SystemScope global{geoTransformation_t()};
    // Done before the lines are split, so that the reader meets UTF-8 alone.
    const std::string text = os::ReadAsUtf8(*content, os::AnsiCodePage());
    Reader_c reader(text);
    qzNextFile_c parts;
    parts.HasAxesAlone();
    int created = 0;
    cncl_display_cancel_dialog(2000);
    while (!cncl_cancel_pressed()) {
        const std::optional<asc_record_t> record = reader.NextBlock();
        if (!record) break;
        // The reader has already counted this block as skipped or as a plate.
        if (record->profile.empty()) continue;
        if (asc_create_part(*record))
            ++created;
        else
            reader.Skip("no part could be made of the profile " + record->profile);
    }
    // Asked before the dialog is deleted and kept for the steps below. After a cancel there is no
    // comparison, and created stays the count of the loop.
    const bool isCancelled = cncl_cancel_pressed();
    cncl_delete_cancel_dialog();
    const std::string ofEarlier = isCancelled ? "" : parts.Compare();
    if (!isCancelled) created = int(parts.GetNewParts().size());  // the others stood there already
    // Refused blocks and plates are reported as one number: 3 skipped and 2 plates give 5.
    if (reader.skipped || reader.plates)
        msgShowMessage2Dialog("message", "ascii_import_incomplete", std::to_string(created), std::to_string(reader.skipped + reader.plates),
                              msgWarning);
    ShowPrompt(isCancelled ? "Read_ascii_output_cancelled" : "Read_ascii_output_success");
    if (!ofEarlier.empty()) msgShowInfoRaw(msgGetText("prompt", "Read_ascii_output_success") + (' ' + ofEarlier));
    return 1;
}
