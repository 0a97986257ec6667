/*
 * Writes the lines for parts, cut parts, added material and weld cuts, and offers the profile,
 * plan status and top level figures to other reports. io_inquire_part reads the record once and
 * hands it to the helpers, which append to the caller's lines, so the order of the calls is the
 * order of the report. Heading and plan status come first, then place, quantities and profile for
 * types other than DB_PART, and the user attributes last.
 */
#include "reports/inquiry/part_report.h"

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "indexa/profile_manager.h"
#include "plana/drawings.h"
#include "reports/inquiry/attribute_section.h"

namespace {

constexpr int asOrdered = 0;  // of volumes, areas and weights: neither net nor gross

std::string label(const char* key) { return diaGetLabelText(key); }

template <class Record>
bool read(int id, Record& record) {
    // Read is given nothing but the record, so the id has to be in it beforehand. The reader is
    // owned by the temporary unique_ptr and is gone after this one call.
    record.id = id;
    return std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Read(record);
}

std::string valueOf(const pdbProfileParameter_t& parameter, bool trimmed) {
    // Flags, integers and texts have no unit. Any other kind is taken as a quantity, and the kind
    // then tells the formatter which one; trimmed matters only there.
    switch (parameter.kind) {
        case pdbFlag: return label(parameter.AsFlag() ? "albl_Yes" : "albl_No");
        case pdbInteger: return std::to_string(parameter.AsInt());
        case pdbText: return parameter.text;
        default: return untFormatUnitValue(parameter.kind, parameter.value, trimmed);
    }
}

const char* headingOf(int type) {
    return type == DB_ANTIMATERIAL  ? "albl_Anti_material"
           : type == DB_ADDMATERIAL ? "albl_Inquire_added_material"
           : type == DB_WELD_CUT    ? "albl_Weld_cut"
                                    : "albl_Unknown_part_type";
}

Vector_c centreOf(int id) {  // in the work plane, as the points beside it
    solids::Mass_s mass;
    // Without mass properties, or with a volume of 0.1 or less, the answer is a zero vector and no
    // conversion takes place. Otherwise a moment of (500, 0, 1000) and a volume of 100 give (5, 0,
    // 10), which is then made local.
    if (!models().GetMassProperties(id, mass) || mass.volume <= 0.1) return {};
    Vector_c centre{mass.moment.x / mass.volume, mass.moment.y / mass.volume, mass.moment.z / mass.volume};
    geo_transform_points_to_local(1, &centre);
    return centre;
}

void addPlace(const db_part_s& part, io_inquire_lines_t& lines) {
    for (const auto& [key, id] : {std::pair("albl_Start_point", part.start), {"albl_End_point", part.end}}) {
        db_point_s point;
        read(id, point);
        // The id of the point is part of the label, so a start point 17 has "(17)" after its name.
        io_inquire_add_coordinates_line(lines, label(key) + " (" + std::to_string(id) + ")", true, point.p, IO_LABEL_WIDTH, true);
    }
    io_inquire_add_coordinates_line(lines, label("albl_Center_of_gravity"), true, centreOf(part.id), IO_LABEL_WIDTH, true);
    io_inquire_add_empty_line(lines);
}

void addQuantities(const db_part_s& part, io_inquire_lines_t& lines) {
    drawings::Drawings_i& values = *drawings::Drawings_i::Get();
    const int id = part.id;
    const auto add = [&](const char* key, int quantity, double value) { io_inquire_add_quantity_line(lines, key, quantity, value, true); };
    add("albl_Top_level", IO_LENGTH, io_inquire_top_level(id));
    std::string assemblyPosition, partPosition;
    values.GetPositionTexts(id, assemblyPosition, partPosition);
    io_inquire_add_labelled_text(lines, "albl_Part_position", partPosition);
    // The same position text is shown either way; only the label depends on whether the part is in
    // a cast unit.
    io_inquire_add_labelled_text(lines, models().IsInCastUnit(id) ? "albl_Cast_unit_position" : "albl_Assembly_position", assemblyPosition);
    add("albl_Net_length", IO_LENGTH, values.GetNetLength(id));
    add("albl_Gross_length", IO_LENGTH, values.GetGrossLength(id));
    if (models().IsPlate(id)) add("albl_Width", IO_LENGTH, values.GetWidth(id));
    add("albl_Weight", IO_WEIGHT, values.GetWeight(id, asOrdered));
    add("albl_Net_weight", IO_WEIGHT, values.GetNetWeight(id, part.type));
    add("albl_Gross_weight", IO_WEIGHT, values.GetGrossWeight(id, part.type));
    // 1e9 and 1e6 are the factors from cubic and square metres to millimetres: a volume of 0.002
    // is passed on as 2000000.
    add("albl_Volume", IO_VOLUME, values.GetVolume(id, asOrdered) * 1e9);
    add("albl_Area", IO_AREA, values.GetArea(id, asOrdered) * 1e6);
    io_inquire_add_empty_line(lines);
    io_inquire_add_labelled_text(lines, "albl_Name", part.name);
    io_inquire_add_labelled_text(lines, "albl_Material", part.material);
    io_inquire_add_labelled_text(lines, "albl_Finish", part.finish);
}

void addProfile(const std::string& profile, io_inquire_lines_t& lines) {
    // Without a catalog the name is shown as it is stored, and no dimensions follow, since
    // io_inquire_profile_lines then gives no lines.
    io_inquire_add_labelled_text(lines, "albl_Profile", profiles() ? profiles()->ProfileToCurrent(profile) : profile);
    for (std::string& line : io_inquire_profile_lines(profile, IO_LABEL_WIDTH, true)) lines.push_back(std::move(line));
    io_inquire_add_empty_line(lines);
}

}  // namespace

io_inquire_lines_t io_inquire_profile_lines(const std::string& profile, int width, bool trimmed) {
    constexpr int dimensions = 0;
    catalogs::ProfileManager_i* catalog = profiles();
    if (!catalog) return {};
    const auto item = catalog->IsLibraryProfile(profile) ? catalog->GetProfileByName(profile) : nullptr;
    io_inquire_lines_t lines;
    // Sections are counted from 1. A profile that isn't in the library has no item to ask and is
    // tried as a single section.
    for (int section = 1; section <= (item ? item->GetCrossSectionCount() : 1); ++section) {
        std::vector<pdbProfileParameter_t> parameters;
        // A section without properties is passed over, and those after it are still tried.
        if (!catalog->GetProfileProperties(dimensions, profile, section, parameters)) continue;
        // Walks backwards, so parameters given as h, b, t are listed as t, b, h.
        for (auto one = parameters.rbegin(); one != parameters.rend(); ++one) {
            const std::string name = label(one->label.c_str()) + " (" + one->symbol + ")" + io_inquire_unit_suffix(one->kind);
            lines.push_back(io_inquire_pad_label(name, width) + valueOf(*one, trimmed));
        }
    }
    return lines;
}

// The two high bits stand for the whole object and hide the comparisons; with both set, ignored
// wins. Otherwise the lowest four bits compare with the previous plan and the next four with the
// model: 0x21 reads as new against the plan and modified against the model.
io_inquire_lines_t io_inquire_plan_status_lines(unsigned status) {
    constexpr unsigned ignored = 0x100, notExisting = 0x200;
    if (status & (ignored | notExisting))
        return {label("albl_Status_"), "  " + label(status & ignored ? "albl_Ignored" : "albl_Not_existing")};
    const auto compared = [](const char* to, unsigned bits, const char* otherwise) {
        // The lowest bit that is set wins, so 3 reads as new. Only four bits are looked at, which
        // is why the first call can pass the status without masking it.
        const char* state = bits & 1   ? "albl_New"
                            : bits & 2 ? "albl_Modified"
                            : bits & 4 ? "albl_Deleted"
                            : bits & 8 ? "albl_Old"
                                       : otherwise;
        return "  " + label(to) + "  " + label(state);
    };
    return {label("albl_Status_"), compared("albl_Compared_to_previous_plan_", status, "albl_Unknown"),
            compared("albl_Compared_to_model_", status >> 4, "albl_Not_in_model")};
}

void io_inquire_plan_status(int id, io_inquire_lines_t& lines) {
    constexpr int planMode = 3;
    if (models().GetDisplayMode() != planMode) return;
    for (std::string& line : io_inquire_plan_status_lines(models().GetChangeFlags(id))) lines.push_back(std::move(line));
}

double io_inquire_top_level(int id) {
    constexpr int global = 3;
    geometry::Extrema_c box;
    // The highest z of the extents; an object without extents gives 0.
    return models().GetExtrema(id, global, box) ? box.max.z : 0;
}

void io_inquire_part(int id, io_inquire_lines_t& lines) {
    db_part_s part;
    // Set before the read, so Read sees the type along with the id. It also selects the heading
    // and the blocks below.
    part.type = models().dbGetObjectType(id);
    if (!read(id, part)) return;
    // A profile missing from the catalog is only logged, and the report goes on. Items are exempt
    // from the check.
    if (profiles() && !profiles()->IsValidProfileName(part.profile) && !models().IsItem(id))
        logPrintf(1, "Inquiry: the profile %s of part %d is not in the catalog\n", part.profile.c_str(), id);
    const bool isOrdinary = part.type == DB_PART;
    if (!isOrdinary) lines.push_back(label(headingOf(part.type)));
    io_inquire_plan_status(id, lines);
    io_inquire_add_empty_line(lines);
    if (!isOrdinary) {
        addPlace(part, lines);
        // Cut parts and added material have place and profile but no quantities, which leaves
        // these mainly to weld cuts.
        if (part.type != DB_ANTIMATERIAL && part.type != DB_ADDMATERIAL) addQuantities(part, lines);
        addProfile(part.profile, lines);
    }
    io_inquire_add_user_attributes(id, lines, true);
}
