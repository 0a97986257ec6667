// The KISS list: lines of fields between commas. An assembly begins with "*" and its main part.

#include <ctime>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/mis/mis_details.h"
#include "fabrication/mis/mis_values.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_names.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "plana/drawings.h"

namespace {

constexpr int kissFormat = 14;

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }

// Writes the header, then the groups in the order of the walk. The conversion tables are read
// once, before any group needs them.
class KissList_c {
public:
    KissList_c(MisList_c& list, std::string& file) : list(list), file(file) {
        qz_read_conversion_file(-1, kissFormat, profiles, "profile");
        qz_read_conversion_file(-1, kissFormat, materials, "material");
    }

    void Write() {
        Header();
        MisWalkAssemblies(list, [&](const MisGroup_t& group, misTurn_e turn) {
            if (turn != MIS_MAIN_AGAIN) Group(group);
            // Sequences follow a main group in both of its turns, though its parts are written
            // only in the first. Each part has a line with the quantity 1: sequences 1, 1 and 2
            // give three lines, and a part without one gives none.
            if (turn == MIS_MAIN || turn == MIS_MAIN_AGAIN)
                for (size_t i = group.first; i < group.first + group.count; ++i)
                    if (const std::string& sequence = list.Records()[i].sequence; !sequence.empty()) Line({"S", Cut(sequence, 10), "1"});
        });
    }

private:
    void Line(std::initializer_list<std::string> fields) { file += MisJoin(fields) + "\n"; }
    // The buffer has one byte more than size, for the closing zero that the returned string is
    // read up to.
    static std::string Cut(const std::string& text, size_t size) {
        std::vector<char> field(size + 1);
        tools::CopyUtf8(field, text);
        return field.data();
    }

    void Header() {
        const std::time_t now = std::time(nullptr);
        std::tm at{};
        localtime_r(&now, &at);
        Line({"KISS", "1.0", "Vorsk Girdex"});
        // tm_mon counts from 0, hence the 1 added, and tm_year from 1900, so 131 gives "31". The
        // time is local.
        Line({"H", MisGetProjectText(1), MisGetProjectText(2), list.Settings().customer,
              tools::FormatText("%02d/%02d/%02d", at.tm_mon + 1, at.tm_mday, at.tm_year % 100),
              tools::FormatText("%02d:%02d", at.tm_hour, at.tm_min), conversion::getenv_imperial() ? "F" : "T"});
    }

    // Writes the line of the parts, then their details. The lead gives all values but the count,
    // since the parts of a group share their marks and number.
    void Group(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        const db_part_s* part = model::store::Db().Get<db_part_s>(lead.part);
        const ncProfileRecord_t size = NcProfileRecord(lead.part);
        double length = MisGetPartLength(lead.part);
        // Must stand before the first use of part, which may be null. A group that ends here gets
        // neither a line nor details.
        if (!part || length <= 0) return list.LeaveOut(lead, "it has no length");

        // Without a drawing the assembly mark takes its place and the revision stays empty. With
        // one, its title steps in if its mark is empty.
        std::string drawing = lead.assembly, revision, profile = NcProfileText(lead.part), grade = part->material;
        if (const int id = theDrawings().GetDrawingOfObject(lead.part)) {
            drawing = theDrawings().GetDrawingMark(theDrawings().GetDrawingNameOfObject(lead.part));
            if (drawing.empty()) drawing = theDrawings().GetDrawingTitle(id);
            revision = Cut(NcRevisionText(lead.part), 5);
        }
        // Angles are brought into the compact form first, so the conversion table is searched for
        // that form. The split comes last and works on the converted name.
        if (size.type == NC_ANGLE) profile = MisCompactProfileName(profile);
        qz_convert_name(profile, profiles);
        qz_convert_name(grade, materials);
        misProfileName_t name = MisSplitProfile(profile);
        if (size.IsPlate()) {
            // Plates are described by their dimensions, not by their name: the rest becomes
            // thickness, "X" and width, and the length is replaced to match. The converted prefix
            // stays if the dimensions bring no profile name.
            const misPlate_t plate = MisGetPlateDimensions(lead.part);
            if (!plate.profile.empty()) name.prefix = plate.profile;
            name.rest = MisFormatLengthText(plate.thickness) + "X" + MisFormatLengthText(plate.width);
            length = plate.length;
        }
        // This line opens an assembly, so it must come just before its main part.
        if (lead.IsMain()) Line({"*"});
        // For a main part Mark() is the assembly mark, so that field appears twice.
        Line({"D", drawing, revision, lead.assembly, lead.Mark(), std::to_string(group.count), name.prefix, name.rest, grade,
              tools::FormatText("%.2f", length), part->finish, part->name});
        Details(group, size.type == NC_PLATE, drawing, revision);
    }

    void Details(const MisGroup_t& group, bool isSawn, const std::string& drawing, const std::string& revision) {
        const MisPartRecord& lead = list.Lead(group);
        const bool isWhole = list.Settings().kiss_type != 0;
        // Bolts and welds are gathered over all parts and written after the loop, while camber and
        // preliminary marks are written within it, part by part.
        std::vector<MisBoltDetail> bolts;
        std::vector<MisWeldEntry> welds;
        for (size_t i = group.first; i < group.first + group.count; ++i) {
            const int part = list.Records()[i].part;
            MisCollectBoltDetails(part, bolts);
            if (isWhole) {
                MisCollectWeldsKiss(part, welds);
                if (const std::string camber = MisCamberText(part); !camber.empty()) Line({"L", "Camber", "1", camber, "", ""});
                if (const std::string mark = MisTextAttribute(part, "PRELIM_MARK"); !mark.empty()) Line({"A", Cut(mark, 16)});
            }
            if (isSawn && i == group.first) Line({"L", "Cuts", std::to_string(2 * group.count), "0", "0", ""});
        }
        const auto number = [](double value) { return tools::FormatText("%.2f", value); };
        // Holes are collected from the lead alone, with the size of the group handed over, unlike
        // welds and bolts, which are collected from each part.
        if (isWhole)
            for (const MisHoleEntry& hole : MisCollectHoles(lead.part, int(group.count)))
                Line({"L", "Holes", std::to_string(hole.count), number(hole.diameter), number(hole.depth), hole.kind});
        // Without kiss_type nothing was collected, so this writes no line.
        for (const MisWeldEntry& weld : welds)
            Line({"L", "Weld", std::to_string(weld.count), number(weld.size), number(weld.value), weld.text});
        // Bolts have the same kind of line as parts, with the drawing and assembly of their group,
        // but an empty mark. They are listed whatever kiss_type says.
        for (const MisBoltDetail& bolt : bolts)
            Line({"D", drawing, revision, lead.assembly, "", std::to_string(bolt.count), bolt.type, bolt.size, bolt.grade,
                  number(bolt.length), "", bolt.Kind()});
    }

    MisList_c& list;
    std::string& file;
    qz_conversion_table_t profiles, materials;
};

}  // namespace

// True in any case, as the header is written even for an empty list.
bool MisWriteKissList(MisList_c& list, std::string& file) {
    KissList_c(list, file).Write();
    return true;
}
