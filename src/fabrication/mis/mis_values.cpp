/*
 * Works out part lengths, plate sides and section sizes from the drawings, the NC profile data and
 * the options, and turns millimetres into the texts of the lists. Values stay in millimetres until
 * a format function converts them. MisGetPlateDimensions sorts the sides first and then lets
 * findFlat look for a flat bar. MisSplitProfile and MisParseInches go the other way, from a
 * profile's name to numbers.
 */
#include "fabrication/mis/mis_values.h"

#include <algorithm>
#include <cmath>

#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/likeness.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/nc/nc_part.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fundora/conversion.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& theDrawings() { return *drawings::Drawings_i::Get(); }
bool isSet(const char* option) { return optOptions_c::Get().GetBool(option); }

// A flat bar of the shop in place of the plate
void findFlat(int part, misPlate_t& plate) {
    const db_part_s* record = model::store::Db().Get<db_part_s>(part);
    std::string profile;
    double thickness = plate.thickness, narrow = std::min(plate.width, plate.length), wide = std::max(plate.width, plate.length);
    if (!record) return;
    // The narrow side is tried first as the bar's width, the longer one after it and just by
    // option. Without a hit the plate keeps its sides and an empty profile.
    if (theDrawings().FindFlatBar(record->material, thickness, narrow, profile)) {
        plate = {narrow, thickness, wide, theDrawings().GetFlatName()};
    } else if (isSet("QZ_CHECK_FLAT_LENGTH_ALSO") && theDrawings().FindFlatBar(record->material, thickness, wide, profile)) {
        plate = {wide, thickness, narrow, theDrawings().GetFlatName()};
    }
}

}  // namespace

double MisGetPartLength(int part) {
    const int piece = model::PieceOfMark(part);
    return isSet("QZ_DSTV_NET_LENGTH") ? theDrawings().GetNetLength(piece) : theDrawings().GetGrossLength(piece);
}

misPlate_t MisGetPlateDimensions(int part) {
    misPlate_t plate{theDrawings().GetHeight(part), theDrawings().GetWidth(part), MisGetPartLength(part), ""};
    const bool isBar = !theDrawings().IsPlateTurned(part);  // called by either side first: FL60*10, PL10*60
    // A bar given as 10 wide and 60 thick comes out 60 wide and 10 thick. Other plates have width
    // and length sorted instead: width 300 with length 200 becomes 200 and 300.
    if (isBar && plate.width < plate.thickness) std::swap(plate.width, plate.thickness);
    if (!isBar && plate.length < plate.width) std::swap(plate.length, plate.width);
    if (NcUseFlatDesignation() && plate.length > 0) findFlat(part, plate);
    return plate;
}

std::array<double, 3> MisLegsAndWall(int part) {
    const ncProfileRecord_t size = NcProfileRecord(part);
    // The web thickness steps in where the record has no flange thickness.
    return {size.height, size.width, size.flangeThickness > 0 ? size.flangeThickness : size.webThickness};
}

std::string MisFormatMillimetres(double mm) { return tool_ftoa_trimmed(0, 3, mm); }
std::string MisFormatSixteenths(double mm) {
    // 12.7 mm is 12.7 * 16 / 25.4 = 8 sixteenths.
    return conversion::getenv_imperial() ? tools::FormatText("%.0f", mm * 16 / 25.4) : MisFormatMillimetres(mm);
}
std::string MisFormatLengthText(double mm) { return conversion::getenv_imperial() ? MisFormatFeetInchText(mm) : MisFormatMillimetres(mm); }
std::string MisFormatDecimalInches(double mm) { return tools::FormatText("%.3f", mm / 25.4); }

std::string MisFormatFeetInchText(double mm) {
    int feet = 0, inches = 0, numerator = 0, denominator = 1;
    conversion::split_imperial(mm, feet, inches, numerator, denominator);
    // Feet are folded into the inches: 374.65 mm is 1 foot, 2 inches and 3/4, written as 14-3/4.
    // Below one inch the whole number is dropped, so 12.7 mm is 1/2, while 0 is still written as
    // 0.
    const int whole = feet * 12 + inches;
    if (!numerator) return std::to_string(whole);
    return (whole ? std::to_string(whole) + "-" : "") + std::to_string(numerator) + "/" + std::to_string(denominator);
}

misProfileName_t MisSplitProfile(const std::string& profile) {
    // A name without digits becomes prefix as a whole, with no rest and no numbers.
    const size_t digit = std::min(profile.find_first_of("0123456789"), profile.size());
    misProfileName_t name{std::string(tools::Trimmed(profile.substr(0, digit))), profile.substr(digit), {}};
    for (size_t at = 0; at < name.rest.size();) {
        const size_t end = std::min(name.rest.find_first_of("xX*", at), name.rest.size());
        name.numbers.push_back(std::string(tools::Trimmed(name.rest.substr(at, end - at))));
        at = end + 1;
    }
    return name;
}

std::optional<double> MisParseInches(const std::string& number) {
    // The inch sign makes a bare number count as inches. One that has the sign already gets no
    // second.
    return conversion::ParseLength(number.ends_with('"') ? number : number + '"');
}

std::string MisCompactProfileName(std::string name) {
    std::string compact;
    // A blank is dropped when x, X or * comes next, so "L 4 x 4" is "L 4x 4" after this loop.
    for (size_t i = 0; i < name.size(); ++i)
        if (name[i] != ' ' || i + 1 == name.size() || std::string_view("xX*").find(name[i + 1]) == std::string_view::npos)
            compact += name[i];
    // Blanks at the end must go before the replacement, or they would turn into hyphens. A name of
    // blanks alone ends up empty, because npos + 1 is 0.
    compact.erase(compact.find_last_not_of(' ') + 1);
    std::ranges::replace(compact, ' ', '-');
    return compact;
}
