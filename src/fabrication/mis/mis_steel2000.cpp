// The Steel2000 list: fields between commas. A part's line goes on with its holes and welds; its bolts follow in lines of their own.

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/mis/mis_details.h"
#include "fabrication/mis/mis_values.h"
#include "fabrication/mis/mis_writers.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"
#include "plana/drawings.h"

namespace {

constexpr int steel2000Format = 20;

std::string info(int object, int code) { return drawings::Drawings_i::Get()->GetPartInfoText(object, code); }

// Fills the profile column when QZ_USE_STEEL2000_MATERIAL_TYPES is set. Types without a case of
// their own fall to AP.
const char* MisSteel2000ProfileCode(int profileType) {
    switch (profileType) {
        case NC_I: return "AB";
        case NC_ANGLE: return "AA";
        case NC_CHANNEL:
        case NC_CHANNEL_C: return "AC";
        case NC_PLATE:
        case NC_CONTOUR_PLATE:
        case NC_FOLDED_PLATE: return "AH";
        case NC_ROUND_BAR: return "AG";
        case NC_TUBE:
        case 21: return "AE";
        case NC_BOX: return "AI";
        case NC_T: return "AR";
        default: return "AP";
    }
}

// The texts of one part's line. A size that doesn't apply stays empty and leaves its column blank.
struct steelPart_t {
    std::string profile, size[3], material, camber, name;
    double length = 0;
};

class Steel2000List_c {
public:
    Steel2000List_c(MisList_c& list, std::string& file) : list(list), file(file) {
        qz_read_conversion_file(-1, steel2000Format, profiles, "profile");
        qz_read_conversion_file(-1, steel2000Format, names, "part_name");
        qz_read_conversion_file(-1, steel2000Format, siteBolts, "field_bolt");
        qz_read_conversion_file(-1, steel2000Format, shopBolts, "shop_bolt");
    }

    void Write() {
        MisWalkAssemblies(list, [&](const MisGroup_t& group, misTurn_e turn) {
            // A main part that was written ahead of its secondary parts comes round again at its
            // own place. Writing it then would double the group.
            if (turn != MIS_MAIN_AGAIN) Group(group);
        });
    }

private:
    void Group(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        steelPart_t part;
        // Checked before anything is appended, so a group that is left out leaves no half line
        // behind.
        if (!MisSteel2000PartData(lead.part, part)) return list.LeaveOut(lead, "it has no length");
        // The length is in millimetres in both unit systems and carries its unit. The last empty
        // field is left open: Holes goes on right behind its comma.
        file += MisJoin({lead.assembly, lead.IsMain() ? "" : lead.position, std::to_string(group.count),
                         std::to_string(models().GetPhaseOfObject(lead.part)), part.profile, part.size[0], part.size[1], part.size[2], "",
                         tools::FormatText("%.3f mm", part.length), "", part.material, "", "", "", part.camber, part.name, "", ""});
        Details(group);
    }

    bool MisSteel2000PartData(int id, steelPart_t& out) {
        const db_part_s* part = model::store::Db().Get<db_part_s>(id);
        out.length = MisGetPartLength(id);
        if (!part || out.length <= 0) return false;
        const ncProfileRecord_t size = NcProfileRecord(id);
        const bool isImperial = conversion::getenv_imperial();
        // Split from the unconverted text, since ImperialSizes goes by the prefix and a conversion
        // table may replace the name.
        const misProfileName_t name = MisSplitProfile(NcProfileText(id));
        out.material = part->material;
        out.camber = MisCamberText(id);
        out.name = part->name;
        qz_convert_name(out.name, names);
        out.profile = NcProfileText(id);
        // The profile column holds the fixed code if the option is set, else the name from the
        // conversion table. A plate without an entry there gets AH or BH by the unit system.
        if (optOptions_c::Get().GetBool("QZ_USE_STEEL2000_MATERIAL_TYPES"))
            out.profile = MisSteel2000ProfileCode(size.type);
        else if (!qz_convert_name(out.profile, profiles) && size.IsPlate())
            out.profile = isImperial ? "AH" : "BH";

        // The length from MisGetPlateDimensions replaces the earlier one, because the sides may
        // have been swapped there or a flat bar found. A thickness of 12.7 mm reads 0.500 in
        // inches and 12.700 in metric.
        if (size.IsPlate()) {
            const misPlate_t plate = MisGetPlateDimensions(id);
            const auto text = [&](double mm) { return isImperial ? MisFormatDecimalInches(mm) : tools::FormatText("%.3f", mm); };
            out.size[0] = text(plate.width);
            out.size[1] = text(plate.thickness);
            out.length = plate.length;
        } else if (!isImperial) {
            out.size[0] = info(id, 3);
            out.size[1] = info(id, 11);
            if (size.type == NC_ANGLE) out.size[2] = tools::FormatText("%.3f", size.flangeThickness);
        } else {
            ImperialSizes(id, name, size.type, out);
        }
        return true;
    }

    static void ImperialSizes(int id, const misProfileName_t& name, int type, steelPart_t& out) {
        if (type == NC_ANGLE || type == NC_BOX) {
            std::ranges::transform(MisLegsAndWall(id), out.size, MisFormatDecimalInches);
            return;
        }
        // With these prefixes the first two numbers of the name fill the sizes: W12X26 gives
        // 12.000 and 26.000. Other prefixes leave the columns empty.
        constexpr std::string_view known[] = {"W", "S", "M", "HP", "WT", "ST", "MT", "C", "MC", "P", "B", "PX", "D"};
        const size_t count = std::ranges::count(known, name.prefix) ? 2 : 0;
        // A name with fewer than two numbers fills what it has. A number that can't be parsed goes
        // out as it stands.
        for (size_t i = 0; i < std::min(count, name.numbers.size()); ++i) {
            const std::optional<double> mm = MisParseInches(name.numbers[i]);
            out.size[i] = mm ? MisFormatDecimalInches(*mm) : name.numbers[i];
        }
    }

    void Details(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        std::vector<MisBoltDetail> bolts;
        std::vector<MisWeldEntry> welds;
        // Bolts are gathered from every part of the group, while holes and welds are those of the
        // lead part alone.
        for (size_t i = group.first; i < group.first + group.count; ++i) MisCollectBoltDetails(list.Records()[i].part, bolts);
        MisCollectWeldsSteel2000(lead.part, welds);
        Holes(MisCollectHoles(lead.part, 1));
        Welds(welds);
        // These lines have to wait until Welds has ended the part's line.
        if (lead.IsMain() && optOptions_c::Get().GetBool("QZ_EXPORT_STEEL2000_PRIMARY_IDS"))
            for (size_t i = group.first; i < group.first + group.count; ++i) file += "ID," + std::to_string(list.Records()[i].part) + "\n";
        for (const MisBoltDetail& bolt : bolts) {
            if (!bolt.isShop && list.Settings().exclude_site_bolts) continue;
            std::string name = info(bolt.bolt, 13);
            qz_convert_name(name, bolt.isShop ? shopBolts : siteBolts);
            // A diameter of 19.05 mm is written as 0.75 with imperial units and as 19.05 without.
            const double unit = conversion::getenv_imperial() ? 25.4 : 1;
            file += MisJoin({lead.assembly, name, std::to_string(bolt.count), "", "AK", tools::FormatText("%.2f", bolt.diameter / unit),
                             tools::FormatText("%.2f", bolt.length / unit), "", "", "", "", bolt.grade, "BLT"}) +
                    std::string(47, ',') + "\n";
        }
    }

    void Holes(const std::vector<MisHoleEntry>& holes) {
        int count[2] = {};
        // The face must be 1 or 2, as it picks one of the two counts.
        for (const MisHoleEntry& hole : holes) count[hole.face - 1] += hole.count;
        // Both forms have six commas, so the weld columns start at the same place with or without
        // holes. Four holes on face 1 and two on face 2 begin the text with 4,2.
        file += holes.empty() ? ",,,,,," : tools::FormatText("%d,%d,,,,,", count[0], count[1]);
    }

    void Welds(const std::vector<MisWeldEntry>& welds) {  // in millimetres, as the columns say
        const MisWeldEntry sum = MisMergeWeldsSteel2000(welds);
        // Each branch writes 35 commas: 35 at once, 2 + 22 + 1 + 10, or 2 + 33. A code1 of 0 means
        // that there is no weld to write.
        if (!sum.code1)
            file += std::string(35, ',');
        else if (sum.code2)
            file += tools::FormatText("%.2f mm,,%d", sum.size, sum.code1) + std::string(22, ',') +
                    tools::FormatText("%.2f mm,%d", sum.value, sum.code2) + std::string(10, ',');
        else
            file += tools::FormatText("%.2f mm,,%d", sum.size, sum.code1) + std::string(33, ',');
        file += '\n';
    }

    // List and text belong to the caller and must outlive this object.
    MisList_c& list;
    std::string& file;
    qz_conversion_table_t profiles, names, siteBolts, shopBolts;
};

}  // namespace

bool MisWriteSteel2000List(MisList_c& list, std::string& file) {
    // The text may already hold something, so its growth is what counts. If every group was left
    // out, the size is unchanged and the answer is false.
    const size_t before = file.size();
    Steel2000List_c(list, file).Write();
    return file.size() > before;
}
