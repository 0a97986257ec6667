/*
 * Builds the "ST" text of a part and counts the pieces it stands for. NcHeaderBlock takes lengths
 * and profile measures from the part, gets weight and surface by one path for plates and another
 * for bars, then appends one line per value. A value is known by its place alone, so the order of
 * those calls is the format. NcPartQuantity starts from the objects that NcAlike finds at the same
 * position and narrows them by stamp, selection and assembly. Options are read anew at each call,
 * and nothing is kept from one part to the next.
 */
#include "fabrication/nc/nc_header.h"

#include <cmath>
#include <set>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/project_properties.h"
#include "fabrication/nc/hard_stamps.h"
#include "fabrication/nc/nc_names.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "plana/drawings.h"
#include "voluma/queries.h"

namespace {

bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }
drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }

std::string positionOf(int id, int kind) { return theDrawings().GetPositionText(id, kind); }

std::string projectNumber() {
    db_project_c_tag project;
    if (!models().GetProject(project)) diaGetProjectProperties(project);
    std::string number = project.text[0];
    // For a text of blanks the search yields npos, which min brings down to the size: all is
    // erased, and "0" is written instead.
    number.erase(0, std::min(number.find_first_not_of(' '), number.size()));
    return number.empty() ? "0" : number;
}

// "PL20*300" as "PL20", or with the width that the plate really has
std::string plateProfileText(const ncPart_t& part, double width) {
    const std::string whole = NcProfileText(part.id), stored = theDrawings().GetPartInfoText(part.id, 1);
    std::string prefix;
    std::vector<std::string> values, separators;
    // A name that does not split into a prefix and at least one size is passed on whole, as there
    // is nothing to rebuild it from.
    if (!profiles() || !profiles()->SplitProfileName(stored, prefix, values, separators) || values.empty() || prefix.empty()) return whole;
    if (whole != stored)  // in inches, where 3/8 is one size
        for (std::string& value : values) value = NcProfileSizeText(tools::ReadNumber(value).value_or(0), 4);
    // The condition serves as index: 0 takes the first size, 1 the second, and that only if there
    // is one. "PL20*300" gives "PL20", or "PL300" when showsWidth is set.
    std::string text = prefix + values[part.showsWidth && values.size() > 1];
    if (!isSet("QZ_DSTV_PLATE_PROFILE_WITH_WIDTH")) return text;
    // Without the option for real widths only contour plates get their measured width; others keep
    // the full name.
    if (!isSet("QZ_DSTV_REAL_WIDTH_INTO_HEADER_PROFILE_FOR_PLATES") && part.profile.type != NC_CONTOUR_PLATE) return whole;
    const int decimals = std::clamp(optOptions_c::Get().GetInt("QZ_MAX_DECIMALS_IN_PROFILE_NAME"), 0, 6);
    return text + (separators.empty() ? "*" : separators[0]) + NcProfileSizeText(width, decimals);
}

std::string oneLine(std::string text) {  // a text of two lines would push all that follow into the wrong places
    // Compared as unsigned, since bytes above 127 may be negative as char and letters beyond ASCII
    // would be blanked.
    for (char& c : text)
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
    return text;
}

}  // namespace

// An object without a position gives an empty list, and a quantity counted from that is 0.
Ids_t NcAlike(int id) {
    model::Position_s position;
    return models().GetPosition(id, position) ? models().ObjectsAtPosition(position) : Ids_t();
}

bool NcRoundsWidth(const ncPart_t& part) {
    return part.profile.IsPlate() && isSet("QZ_DSTV_USE_EQUAL_ACCURACY_FOR_PLATE_PROFILE_AND_WIDTH");
}

bool NcResolveTextPlaceholder(int part, std::string& text) {
    // Five characters are the least, as in "<<A>>". On false the text is left as it was, so a
    // caller may ignore the result and write it unchanged.
    if (part < 1 || text.size() < 5 || !text.starts_with("<<") || !text.ends_with(">>")) return false;
    std::string value;
    if (!theDrawings().GetReportProperty(text.substr(2, text.size() - 4), part, value)) return false;
    text = value;
    return true;
}

int NcPartQuantity(int part, const ncHeaderRequest_t& request) {
    const bool onlyWritten = !request.allParts && isSet("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION");
    const bool byText = !optOptions_c::Get().GetString("QZ_USE_ASSEMBLY_NUMBER_FOR").empty();
    const bool looksAtThem = onlyWritten || byText;  // in a large model they are many
    // Left empty when neither rule needs it; the tests below look into it only under the same two
    // conditions.
    const std::set<int> written = looksAtThem ? std::set<int>(request.written.begin(), request.written.end()) : std::set<int>();
    const ncStampSettings_t& stamp = request.record.stamp;
    const std::string variant = request.record.hardStampMode ? NcStampVariant(part, stamp) : "";
    const bool hasVariant = !variant.empty() && NcIsStamped(part, request.record.hardStampMode);
    // The filter common to the stamped cases: within the selection if that is asked for, and with
    // the same stamp variant if this part is stamped and has one.
    const auto counts = [&](int id) {
        return (!onlyWritten || written.contains(id)) && (!hasVariant || NcStampVariant(id, stamp) == variant);
    };
    const auto isMain = [](int id) { return models().GetMainPart(models().GetAssemblyOf(id)) == id; };
    const auto count = [&](auto test) {
        const Ids_t candidates = NcAlike(part);
        return int(
            std::ranges::count_if(candidates, [&](int id) { return models().dbGetObjectType(id) == DB_PART && test(id) && counts(id); }));
    };
    const bool stampsAll = isSet("QZ_SECONDARY_PART_HARDSTAMP");
    const int mode = request.record.hardStampMode;
    // Unstamped parts are alike by position. When pieces are named by text, one also has to belong
    // to this run and bear the same text as the header's piece.
    if (mode == NC_STAMP_NONE)
        return count([&](int id) { return !byText || (written.contains(id) && NcPositionText(request.record, id) == request.piece); });
    if (!NcStampsAssembly(mode)) return count([](int) { return true; });
    // Only main parts get the assembly's stamp here, so a secondary part is counted among the
    // secondary ones, whatever their assembly.
    if (!isMain(part) && !stampsAll) return count([&](int id) { return !isMain(id); });

    // The stamp tells the assembly: only parts of equal assemblies are alike.
    const std::string assembly = positionOf(part, 1);
    int found = 0;
    for (const int id : NcAlike(models().GetAssemblyOf(part))) {
        if (models().dbGetObjectType(id) != DB_ASSEMBLY) continue;
        // The part is a main part at this point, as others have returned above, so an assembly
        // adds one at most.
        if (!stampsAll) {
            found += counts(models().GetMainPart(id));
            continue;
        }
        for (const int member : models().GetRelated(models().GetMainPart(id), model::MEMBERS_OF_ASSEMBLY))
            found += models().dbGetObjectType(member) == DB_PART && positionOf(member, 2) == positionOf(part, 2) && counts(member);
    }
    return found;
}

std::string NcHeaderBlock(const ncPart_t& part, const ncHeaderRequest_t& request) {
    const db_part_s* record = model::store::Db().Get<db_part_s>(part.id);
    const ncProfileRecord_t& profile = part.profile;
    // Decides which measures are written below: an unwrapped tube counts as a plate, and a flat
    // profile does unless the old data are asked for.
    const bool isPlate = part.isUnwrapped || profile.type == NC_CONTOUR_PLATE ||
                         (profile.type == NC_PLATE && !isSet("QZ_NC_USE_OLD_DATA_FOR_PROFILE_PLATES"));
    // Rounded once and used for both the profile text and the height line, so that the two agree.
    const double width = isPlate && NcRoundsWidth(part) ? NcRound(part.Width(), 0) : part.Width(),
                 through = part.box.max.z - part.box.min.z;

    // The saw cuts this length, and the outline begins and ends there: cuts that shorten a bar count, whatever the lists order for it.
    const double net = part.Length();
    // Never less than net, even if the lists give a shorter length; plates and unfolded parts have
    // no separate gross length.
    const double gross = isPlate || part.isUnfolded ? net : std::max(net, theDrawings().GetGrossLength(part.id));

    double height = profile.height, flangeWidth = profile.width, flange = profile.flangeThickness;
    double web = profile.type == NC_BOX ? profile.flangeThickness : profile.webThickness, weight = 0, surface = 0;
    double angles[4];
    std::ranges::copy(part.angles, angles);
    if (isPlate) {
        if (isSet("QZ_DSTV_NO_SAWING_ANGLES_FOR_PLATES_NEEDED")) std::ranges::fill(angles, 0);
        height = width;
        flange = web = profile.width;
        // Takes the extent across the plate's plane if it differs from the nominal thickness, as
        // on a bent plate; smaller differences than 0.0001 are noise.
        flangeWidth = std::abs(through - profile.width) < 0.0001 ? profile.width : through;
        const solids::Mass_s mass = solids::GetMass(part.solid);
        // Per square metre: thickness 20 at density 7850 gives 20 * 7850 / 1000 = 157.
        weight = profile.width * catalogs::MaterialCatalog_i::Get()->GetDensity(record->material, true) / 1000;
        // Whole surface per area of the plate, edges included: 1000 x 1000 x 20 has area 2080000
        // and volume 20000000, which gives 2.08. A solid without volume leaves 0 and avoids the
        // division.
        if (mass.volume > 0) surface = profile.width * mass.area / mass.volume;
    } else {
        if (profile.type == NC_T) std::swap(height, flangeWidth);
        // Has to follow the swap for NC_T, as measured values replace both and must not be
        // exchanged.
        if (part.isTapered || isSet("QZ_DSTV_USE_REAL_DIMENSIONS_IN_HEADER")) {
            height = part.Width();
            flangeWidth = through;
        }
        catalogs::ProfileData_s data;
        const double density = catalogs::MaterialCatalog_i::Get()->GetDensity(record->material, false);
        if (profiles() && profiles()->GetProfileData(record->profile, data)) {  // weighed in steel
            // Scaled from steel to the real material: density 2700 gives a factor of about 0.34.
            // An unknown density leaves the catalogue's weight.
            weight = data.v[13] * (density > 0 ? density / 7850 : 1);
            surface = data.v[12];
        }
        // A tapered bar has no single section, so totals are spread over the length: weight 120
        // over 6000 gives 20. A property that can't be read keeps the catalogue's value.
        double length = 0, all = 0;
        if (part.isTapered && theDrawings().GetReportProperty("LENGTH", part.id, length) && length > 0) {  // on an average
            if (theDrawings().GetReportProperty("WEIGHT", part.id, all)) weight = all / length * 1000;
            if (theDrawings().GetReportProperty("AREA", part.id, all)) surface = all / length / 1000;
        }
    }

    const int told = request.told ? request.told : part.id;
    const std::string piece = request.piece, phase = std::to_string(models().GetPhaseOfObject(told));
    // Swaps the second and third lines only; the piece is written once more after them in either
    // order.
    const bool isOldOrder = isSet("QZ_NC_DISABLE_PIECE_IDENTIFICATION_FIX");
    std::string text = "ST\n** " + oneLine(request.fileName) + "\n";
    const auto add = [&](const std::string& value) { text += "  " + oneLine(value) + "\n"; };
    // Tiny values become a plain 0, or rounding could print "-0.000" for an angle.
    const auto number = [&](const char* format, double value) {
        text += tools::FormatText(format, std::abs(value) < 0.0005 ? 0.0 : value);
    };
    add(projectNumber());
    add(isOldOrder ? phase : piece);
    add(isOldOrder ? piece : phase);
    add(piece);
    add(record->material);
    add(std::to_string(NcPartQuantity(part.id, request)));
    add(isPlate && !part.isUnwrapped ? plateProfileText(part, width) : NcProfileText(part.id));
    add(part.isUnwrapped && !isSet("QZ_TUBE_UNWRAP_USE_PLATE_PROFILE_TYPE_IN_NC") ? NcPartProfileCode(part.id) : part.code);
    if (isSet("QZ_DSTV_PRINT_NET_AND_GROSS_LENGTH"))
        text += tools::FormatText("  %9.2f, %.2f\n", net, gross);
    else
        number("  %9.2f\n", net);
    // Order and decimals are fixed: five measures with two decimals, then weight, surface and four
    // angles with three.
    for (const double value : {height, flangeWidth, flange, web, profile.radius}) number("  %9.2f\n", value);
    for (const double value : {weight, surface, angles[0], angles[1], angles[2], angles[3]}) number("  %9.3f\n", value);
    // Each line is a copy, so the settings keep their placeholders for the next part. One that
    // can't be resolved is written as it stands.
    for (std::string line : NcHeaderSettings().texts) {
        NcResolveTextPlaceholder(told, line);
        add(line);
    }
    return text;
}
