/*
 * Turns the selected parts into the text of an SDNF file. sdnf_export_run builds one SdnfWriter_c,
 * writeSelected sorts the parts into packets and collects their records in memory, and save then
 * writes the head, the title and the packets. The file is opened only after that, because its head
 * states how many records each packet has. Plates must be written before holes, as a hole refers
 * to its plate by the number the writer has just given it. The SdnfWriter_c methods here supply
 * what the records share: title, numbers, revisions, marks and converted names.
 */
#include <algorithm>
#include <array>
#include <cstdio>
#include <ranges>
#include <set>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/progress.h"
#include "components/commands/object_queries.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "dialogs/model/project_properties.h"
#include "exchange/api/bodies.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/outcome.h"
#include "exchange/api/output_file.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/sender.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_dates.h"
#include "exchange/sdnf/sdnf_file.h"
#include "exchange/sdnf/sdnf_writer.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "tables/memora.h"

using tools::FormatText;

namespace {

constexpr int forPlantDesign = 6;  // of the two types; 4 is the other

enum Packet_e { NoPacket = 0, Members = 10, Plates = 20, Holes = 22, CurvedMembers = 60 };

// The plate test must come first: a straight part with a flat profile is a plate only while the
// option for it is on, and falls through to Members otherwise. The sign of the radius doesn't
// matter, so -500 is as curved as 500, while 0.05 counts as straight.
Packet_e packetOf(const db_part_s& part) {
    if (sdnfIsWrittenAsPlate(part)) return Plates;
    if (model::objects::isPlate(part) || model::objects::isItem(part) || part.kind % 10 == 3) return NoPacket;
    return std::abs(part.radius) > 0.1 || sdnfIsThreePointArc(part) ? CurvedMembers : Members;
}

struct Section_s {  // of the file
    // selected counts the records that were attempted and written those that came out with text,
    // so their difference is the number of failures. Both count records, not parts: a part split
    // into three straight pieces adds three.
    int selected = 0, written = 0;
    std::vector<std::string> pieces{};  // of the text: one alone would be copied each time it outgrows its memory

    // A piece takes records until it has grown past 65536 bytes, and the next record then opens a
    // new one. As 81920 bytes are reserved, the record that crosses the limit fits without moving
    // the text if it has no more than 16384. An empty record, the sign of a failure, adds nothing
    // and is not counted as written.
    void Add(const std::string& record) {
        constexpr size_t piece = 1 << 16;
        if (pieces.empty() || pieces.back().size() > piece) pieces.emplace_back().reserve(piece + (piece >> 2));
        pieces.back() += record;
        written += !record.empty();
    }
};

struct Contents_s {
    Section_s members, curved, plates, holes;
    size_t shapes = 0;                  // parts with a shape of their own: no packet can hold them
    std::vector<int> flattened, uncut;  // plates with corners at different heights, as each has one thickness; that lose cuts or corners
    // Holes are left out on purpose of this test: a hole that fails puts its plate into uncut,
    // which sdnf_export_run hands to qzOutcomeOf separately.
    bool IsWhole() const {
        return !shapes && std::ranges::all_of(std::array{&members, &curved, &plates},
                                              [](const Section_s* section) { return section->written == section->selected; });
    }
};

// Makes one pass over the same list of identifiers for each packet. A pass removes what it has
// dealt with, so whatever remains after the last one belongs to no packet. Bodies are read again
// in each pass instead of being kept.
Contents_s writeSelected(SdnfWriter_c& writer, Progress_c& progress) {
    Contents_s file;
    std::vector<int> waiting = qzWithAttached(mopGetSelectedContent());  // their records would need much memory
    // A part can be both selected and attached to another selected one. Sorting brings such
    // duplicates together for unique, which removes only neighbours; without this the part would
    // be exported twice.
    std::ranges::sort(waiting);
    waiting.erase(std::ranges::unique(waiting).begin(), waiting.end());
    progress.Begin(waiting.size());
    const auto write = [&](Packet_e packet, Section_s& section, auto record) {
        // Returning true takes the identifier off the list. A part whose body can't be read goes
        // too, without being counted. Progress advances only after the packet matches, so a part
        // moves it once although several passes look at it.
        std::erase_if(waiting, [&](int id) {
            db_part_s part;
            if (!qzReadBody(id, part)) return true;
            if (packetOf(part) != packet) return false;
            if (!progress.Next()) return true;
            const auto add = [&](const db_part_s& piece) {
                ++section.selected;
                section.Add(record(piece));
            };
            // Only straight members are split. Each piece gets a record and a count of its own.
            packet == Members ? qzEachStraightPiece(part, add) : add(part);
            return true;
        });
    };
    write(Members, file.members, [&](const db_part_s& part) { return writer.Member(part); });
    write(CurvedMembers, file.curved, [&](const db_part_s& part) { return writer.CurvedMember(part); });

    std::vector<std::pair<db_part_s, int>> holes;  // each with the number of its plate
    write(Plates, file.plates, [&](const db_part_s& plate) {
        const std::string record = writer.Plate(plate);
        // A plate without a record gets no holes and no warning about its cuts, since there is
        // nothing in the file they could belong to. It still counts as a failure through
        // Section_s.
        if (record.empty()) return record;
        if (std::ranges::any_of(plate.contour, [](const db_corner_s& corner) { return corner.dz1 != 0 || corner.dz2 != 0; }))
            file.flattened.push_back(plate.id);
        const bool isPlain = !writer.IsVersion3();  // each plate a polygon with sharp corners
        if (qzIsCutPlate(plate, isPlain) || (isPlain && std::ranges::any_of(plate.contour, &db_corner_s::chamfer)))
            file.uncut.push_back(plate.id);
        // Without version 3 there is no packet 22, so the cuts of such a plate are only reported
        // through uncut.
        if (isPlain) return record;
        // LastNumber is the number of the plate just written, so it has to be stored with the hole
        // now. By the time the holes are written, later plates have changed it.
        for (const int id : models().GetChildren(plate.id, DB_ANTIMATERIAL))
            if (db_part_s hole; models().ReadObjectRecord(id, DB_ANTIMATERIAL, hole)) holes.emplace_back(hole, writer.LastNumber());
        for (const db_part_s& hole : sdnfBoltHoles(plate)) holes.emplace_back(hole, writer.LastNumber());
        return record;
    });
    file.holes.selected = int(holes.size());
    for (const auto& [hole, plate] : holes | std::views::reverse) {
        const std::string record = writer.Hole(hole, plate);
        if (record.empty()) file.uncut.push_back(hole.part);
        file.holes.Add(record);
    }
    // A plate is entered once for its own cuts and again for each of its holes that failed, yet
    // the warning should name it once.
    std::ranges::sort(file.uncut);
    file.uncut.erase(std::ranges::unique(file.uncut).begin(), file.uncut.end());
    // packetOf gave these NoPacket; each other value had its pass above.
    file.shapes = waiting.size();
    return file;
}

// The lines with # at the top are comments in the format, but packetsOfTable reads them on import
// to notice a packet that is missing. With 12 members and 3 plates they begin "#10 12" and "#20
// 3". A count of 0 is written as well, and the import ignores it.
bool save(const std::string& path, const std::string& title, const Contents_s& file, bool isVersion3) {
    OutputFile_c text(path);
    text += "# " + path + " start\n# " + qzSenderComment() + "\n#STARTTABLE PACKET\n";
    text += FormatText("#10 %d\n#20 %d\n", file.members.written, file.plates.written);
    if (isVersion3) text += FormatText("#22 %d\n", file.holes.written);
    text += FormatText("#60 %d\n#ENDTABLE\nPacket 00\n", file.curved.written) + title;
    // A packet without records gets no head at all. Members have one unit, for lengths; plates and
    // holes have a second one for the thickness, and the count follows: "millimeters"
    // "millimeters" 3.
    const auto add = [&](Packet_e packet, const Section_s& section, const char* units) {
        if (section.written) text += FormatText("Packet %d\n%s %d\n", int(packet), units, section.written);
        for (const std::string& piece : section.pieces) text += piece;
    };
    add(Members, file.members, "\"millimeters\"");
    add(CurvedMembers, file.curved, "\"millimeters\"");
    add(Plates, file.plates, "\"millimeters\" \"millimeters\"");
    add(Holes, file.holes, "\"millimeters\" \"millimeters\"");
    text += "# " + path + " end\n";
    return text.Close();
}

void tellCounts(const Contents_s& file) {
    const auto tell = [](const char* what, const Section_s& section) {
        std::printf(" %d %s succesfully exported \n %d %s failed \n", section.written, what, section.selected - section.written, what);
    };
    tell("beams", file.members);
    tell("plates", file.plates);
    tell("curved beams", file.curved);
    tell("holes", file.holes);
    if (file.shapes) std::printf(" %zu parts with a shape of their own left out \n", file.shapes);
    qzWarnOf("plates with corners at different heights that are exported flat", file.flattened);
    qzWarnOf("plates that are exported without some of their cuts or corners", file.uncut);
}

// If end doesn't occur, find gives npos and the whole name is returned. Up to ".", "hall.v2"
// becomes "hall".
std::string nameUpTo(const std::string& name, const char* end) { return name.substr(0, name.find(end)); }

}  // namespace

int sdnf_export_run(int macro) {
    // It needs a name to last until the function returns; an unnamed temporary would end with this
    // statement, before any part is read.
    const geometry::SystemScope global{geoTransformation_t()};
    std::string path = qzTextParameter("file", macro), folder, name;
    // For a model named "hall.v2" the default is "sdnf_hall.dat". If the model folder can't be
    // found the path stays empty, and the next test ends the export.
    if (path.empty() && qz_get_model_folder(folder, name)) path = "sdnf_" + nameUpTo(name, ".") + ".dat";
    if (path.empty()) {
        msgBell();
        std::puts("Illegal filename. Nothing exported.");
        return 0;
    }

    SdnfWriter_c writer(macro);
    const std::string title = writer.Title();
    Progress_c progress("albl_Exporting_parts");
    const Contents_s file = writeSelected(writer, progress);
    // Nothing has been opened yet, so a cancelled export leaves an existing file as it was.
    // Numbers that AssignNumber has stored on parts by then are not taken back.
    if (progress.IsCancelled()) {
        msgShowCancelled();
        return 0;
    }
    if (!file.members.selected && !file.curved.selected && !file.plates.selected) return qzFailWithoutSelection();  // an earlier file stays
    const bool isSaved = save(path, title, file, writer.IsVersion3());
    if (isSaved) tellCounts(file);
    const bool isWhole = isSaved && file.IsWhole();
    std::puts(isWhole ? " Parts exported OK" : "Warning: parts not transferred");
    if (!isSaved) return qzFailToWrite(path);
    // Flattened or uncut plates don't make the export incomplete, as they do have records; they
    // are passed on as a lesser reservation.
    return qzOutcomeOf(isWhole, !file.flattened.empty() || !file.uncut.empty());
}

// A part that is no plate in the model qualifies only if it is straight, has no contour and has
// the flat profile type. The option is asked before the profile is looked up, so the lookup is
// saved while it is off.
bool sdnfIsWrittenAsPlate(const db_part_s& part) {
    if (model::objects::isPlate(part)) return true;
    constexpr int plateProfile = 5;
    return part.contour.empty() && std::abs(part.radius) <= 0.1 && !model::objects::isItem(part) &&
           optOptions_c::Get().GetBool("QZ_SDNF_CONVERT_PL_PROFILE_TO_PLATE") && model::GetProfileSize(part.profile).type == plateProfile;
}

bool sdnfIsThreePointArc(const db_part_s& part) {
    constexpr int arcPoint = 4;
    if (!model::objects::isPolybeam(part) || part.contour.size() != 3 || part.contour[1].chamfer != arcPoint) return false;
    const Vector_c chord = part.contour[2].p - part.contour[0].p, to = part.contour[1].p - part.contour[0].p;
    // The length of the cross product is the chord's length times the distance of the middle point
    // from the chord, so this asks whether that distance exceeds 0.01. With a chord of 1000 and a
    // point 5 away, 5000 is compared with 10. If both ends coincide, 0 > 0 fails and the part is
    // no arc.
    return geometry::Length(geometry::Cross(chord, to)) > 0.01 * geometry::Length(chord);  // else it is straight
}

// A line break would split a record, as the format is read line by line. The text 6" pipe becomes
// "6' pipe".
std::string sdnfQuoted(std::string text) {
    for (char& c : text)
        if (c == '"' || c == '\n' || c == '\r') c = c == '"' ? '\'' : ' ';  // nothing can be escaped
    return "\"" + text + "\"";
}

std::string sdnfNumbers(std::initializer_list<double> values, int decimals) {
    std::string text;
    for (const double value : values) {
        // A tiny negative value is rounded to "-0.00", which holds nothing but the characters -, 0
        // and the point; its sign is then dropped. At two decimals -0.001 gives "0.00", while -0.5
        // stays "-0.50".
        const std::string one = FormatText("%.*f", decimals, value);
        text += (text.empty() ? "" : " ") + (one.find_first_not_of("-0.") == one.npos && one[0] == '-' ? one.substr(1) : one);
    }
    return text;
}

// --- What every record has

SdnfWriter_c::SdnfWriter_c(int macro)
    : macro(macro),
      type(qzIntParameter("type", macro, 4)),
      phaseOffset(qzIntParameter("pdms_phase_offset", macro, 0)),
      markKind(qzIntParameter("pos_number_type", macro, 0)),
      isVersion3(qzIntParameter("sdnf_version_number", macro, 0) == 1),
      considersOffsets(qzIntParameter("consider_offsets", macro, 1) != 0),
      includesCuts(qzIntParameter("include_cuts", macro, 0) != 0),
      origin(qzOriginParameter(macro)) {
    const std::string rounding = qz_get_option_string("QZ_SDNF_ROUNDING_DECIMALS");
    // Text that is no integer becomes -1 and so ends, like 20 or -3, at the usual 6 decimals.
    decimals = tools::ReadInteger(rounding).value_or(-1);
    if (decimals < 0 || decimals > 15) decimals = 6;
    qz_read_conversion_file(macro, sdnfFormat, profiles, "profile");
    qz_read_conversion_file(macro, sdnfFormat, materials, "material");
}

// Gives eight lines, or nine with the version line. SdnfReader_c::HasVersion counts them to
// recognise the version and ReadTitle expects this order, so a line added here would break both.
std::string SdnfWriter_c::Title() {
    // An empty value still gives a pair of quotes, so its line never vanishes from the title.
    const auto text = [&](const char* parameter, const std::string& otherwise = {}) {
        const std::string value = qzTextParameter(parameter, macro);
        return sdnfQuoted(value.empty() ? otherwise : value);
    };
    db_project_c_tag project;
    if (!models().GetProject(project)) diaGetProjectProperties(project);
    std::string title = isVersion3 ? "\"SDNF Version 3.0\"\n" : "";
    title += text("engineering_firm") + "\n" + text("client") + "\n";
    title += text("structure_id", nameUpTo(db_get_jobname().name, ".db1")) + "\n" + text("Project_id", project.text[1]) + "\n";
    title += sdnfQuoted(fem_date_text()) + " " + sdnfQuoted(fem_time_text()) + "\n";
    title += std::to_string(qzIntParameter("revision_number", macro, 0)) + " ";
    title += (type == forPlantDesign ? sdnfQuoted("VorskGirdex") : text("issue_code")) + "\n";
    return title + text("design_code") + "\n0\n";
}

// Chooses the number for a record and makes sure that no other record of this file has it. Without
// version 3 and without the option for identifiers it is simply the running counter, and nothing
// is noted.
int SdnfWriter_c::MemberNumber(int part) {
    const int stored = qzIntParameter("SDNF_MEMBER_NUMBER", part, component::UnsetInteger);
    const bool hasStored = stored != component::UnsetInteger, isShared = dbv::ModelSharingInterface_c::s_RuntimeIdEnabled;
    const auto isOn = [](const char* option) { return optOptions_c::Get().GetBool(option); };
    if (!isVersion3 && !isOn("QZ_SDNF_EXPORT_INCLUDE_GLOBAL_ID")) return counter;
    // A number stored on the part comes first. Part 4711 without one gets -4711 before version 3,
    // which the last line turns into 4711. In version 3 a shared model assigns a lasting number,
    // and another model uses the negative counter.
    int number = hasStored ? stored : !isVersion3 ? -part : isShared ? AssignNumber(part) : -counter;
    // Each piece of a polybeam asks for the number of the whole. A sign tells no two parts apart.
    auto first = writtenNumbers.find(number);
    if (first == writtenNumbers.end()) first = writtenNumbers.find(-number);
    // In a shared model of version 3, a number that another part holds is replaced by one that is
    // stored on this part. In the other cases, such as a further piece of the same part, the
    // replacement serves this export only.
    if (first != writtenNumbers.end())
        number = isVersion3 && isShared && first->second != part ? AssignNumber(part) : FreeNumber();
    else if (!hasStored && number > 0 && isVersion3 && !isShared && StoredNumbers().contains(number))
        number = FreeNumber();  // it belongs to a part that may come later
    // Kept before the sign is turned. That does no harm, as the search above tries both signs.
    writtenNumbers[number] = part;
    return !isVersion3 || isOn("QZ_SDNF_CHANGE_MEMBER_NUMBER_SIGN") ? -number : number;
}

std::set<int>& SdnfWriter_c::StoredNumbers() {  // of all parts of the model
    // A negative largestNumber means that the model hasn't been searched yet. The search reads an
    // attribute of each part, so it is done once, and only when a number is really needed.
    if (largestNumber < 0) {
        for (const int type : {DB_PART, DB_ADDMATERIAL})
            for (const int id : productmodel::Structural().ObjectIds(type))
                if (const int number = qzIntParameter("SDNF_MEMBER_NUMBER", id, component::UnsetInteger); number != component::UnsetInteger)
                    takenNumbers.insert(number);
        // Never below 0, so that new numbers are positive: with -3 and 40 stored it is 40, with -3
        // alone it is 0.
        largestNumber = takenNumbers.empty() ? 0 : std::max(*takenNumbers.rbegin(), 0);
    }
    return takenNumbers;
}

// Counts up from the largest stored number and skips those this file uses under either sign. If 40
// is the largest and -41 has been written, the result is 42. The part itself isn't changed.
int SdnfWriter_c::FreeNumber() {
    std::set<int>& taken = StoredNumbers();
    do ++largestNumber;
    while (writtenNumbers.contains(largestNumber) || writtenNumbers.contains(-largestNumber));
    taken.insert(largestNumber);
    return largestNumber;
}

int SdnfWriter_c::AssignNumber(int part) {  // its identifier, unless another part has that for its number. It keeps it for later exports
    // The call of StoredNumbers also fills takenNumbers and largestNumber, which the next two
    // lines use directly.
    const int number = StoredNumbers().contains(part) ? FreeNumber() : part;
    takenNumbers.insert(number);
    largestNumber = std::max(largestNumber, number);
    qz_set_attribute_string("SDNF_MEMBER_NUMBER", part, std::to_string(number));
    return number;
}

// The part's own attribute wins, then the revision of the export, then 1.
int SdnfWriter_c::Revision(const char* attribute, int part) const {
    return qzIntParameter(attribute, part, qzIntParameter("revision_number", macro, 1));
}

// A group that doesn't begin with a number gives 0.
int SdnfWriter_c::Class(const db_part_s& part) const { return std::atoi(part.group.c_str()); }

// For kind 2 a part without a UNIVERSAL_ID is marked by its identifier, as in "QZ-815". Otherwise
// the buffer starts as zeros, so it reads as an empty mark if nothing is put into it.
std::string SdnfWriter_c::PieceMark(int part) const {
    if (markKind == 2) {
        const std::string own = qzTextParameter("UNIVERSAL_ID", part);
        return own.empty() ? "QZ-" + std::to_string(part) : own;
    }
    std::array<char, 256> text{};
    ucmd_get_object_position_number(part, markKind == 1 ? 1 : 2, 0, text);
    return text.data();
}

std::string SdnfWriter_c::Converted(std::string name, qz_conversion_table_t& table) const {
    qz_convert_name(name, table);
    return sdnfQuoted(name);
}

// Nine fields, in the order in which SdnfReader_c::Identifiers reads them; only the first carries
// information.
std::string SdnfWriter_c::Identifiers(const db_part_s& part, int number) const {
    return std::to_string(dbv::ModelSharingInterface_c::s_RuntimeIdEnabled ? number : part.id) + " \"\" 0 \"\" \"\" \"\" \"\" 0 0\n";
}
