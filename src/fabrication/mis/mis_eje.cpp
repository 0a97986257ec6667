// The EJE list: fixed columns, which longer texts push on. Sizes are sixteenths of an inch, or millimetres. Bolts are those of all parts in
// the line above.

#include <algorithm>
#include <array>
#include <cmath>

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

// Number of the conversion format whose profile and material names this list reads; both tables in
// the constructor use it.
constexpr int ejeFormat = 16;
// These are the widths of the size and length fields in the format strings below, so they must
// change together. A metric size of 6 characters already counts as too wide, since no blank would
// be left behind it; a length may fill all 5.
constexpr size_t sizeColumn = 6, lengthColumn = 5;

// Texts of one line, ready to print. Sizes that a profile doesn't have stay empty and come out as
// blanks.
struct ejePart_t {
    std::string profile, size[3], length, material;
};

class EjeList_c {
public:
    EjeList_c(MisList_c& list, std::string& file) : list(list), file(file) {
        qz_read_conversion_file(-1, ejeFormat, profiles, "profile");
        qz_read_conversion_file(-1, ejeFormat, materials, "material");
    }

    // MIS_MAIN_AGAIN is passed over, or the group would add its lines and bolts a second time.
    void Write() {
        MisWalkAssemblies(list, [&](const MisGroup_t& group, misTurn_e turn) {
            if (turn != MIS_MAIN_AGAIN) Group(group);
        });
    }

private:
    // A line for each sequence of the group
    void Group(const MisGroup_t& group) {
        const MisPartRecord& lead = list.Lead(group);
        ejePart_t part;
        // The lead speaks for the whole group, so if it has no form, all parts of the group and
        // their bolts stay out.
        if (!MisEjePartData(lead.part, part)) return list.LeaveOut(lead, "the list has no form for its profile");
        const std::vector<MisPartRecord>& records = list.Records();
        // Records of a group are sorted by sequence, so equal ones are neighbours. Sequences A A B
        // B B give two lines, with the counts 2 and 3. The inner loop takes at least record i
        // itself, so the outer one always moves on.
        for (size_t i = group.first, next = i; i < group.first + group.count; i = next) {
            std::vector<MisBoltDetail> bolts;
            for (; next < group.first + group.count && records[next].sequence == records[i].sequence; ++next)
                MisCollectBoltDetails(records[next].part, bolts);
            // Only four characters are printed, but the loop compares whole sequences: two that
            // differ later get a line each.
            std::string sequence = records[i].sequence.substr(0, 4);
            // The fields up to the material fill 45 columns; the empty text of 57 brings the
            // sequence to column 103.
            file += tools::FormatText("%-9s%-5d%-2s %-6s%-6s%-6s%-5s%-5s%-57s%-4s\n", Text(lead.Mark()).c_str(), int(next - i),
                                      Text(part.profile).c_str(), part.size[0].c_str(), part.size[1].c_str(), part.size[2].c_str(),
                                      part.length.c_str(), Text(part.material).c_str(), "", Text(sequence).c_str());
            MisWriteEjeBoltLines(bolts);
        }
    }

    // Fixed columns need no separator, so only line ends and other control characters turn into
    // blanks; commas stay.
    static std::string Text(const std::string& text) { return MisField(text, '\n'); }

    // Fills the texts from the model and the converted names. False means that the part has no
    // record, no length or no form here, and out may then be half filled.
    bool MisEjePartData(int id, ejePart_t& out) {
        const db_part_s* part = model::store::Db().Get<db_part_s>(id);
        double length = MisGetPartLength(id);
        if (!part || length <= 0) return false;
        std::string profile = NcProfileText(id);
        out.material = part->material;
        // The name is converted before it is split, so the table decides on the prefix and the
        // numbers that follow from it.
        qz_convert_name(profile, profiles);
        qz_convert_name(out.material, materials);
        const misProfileName_t name = MisSplitProfile(profile);
        const ncProfileRecord_t size = NcProfileRecord(id);
        out.profile = name.prefix;
        if (size.IsPlate()) {
            const misPlate_t plate = MisGetPlateDimensions(id);
            if (conversion::getenv_imperial()) out.profile = "PL";
            out.size[0] = MisFormatSixteenths(plate.thickness);
            out.size[1] = MisFormatSixteenths(plate.width);
            // For plates the length of the part gives way to that of the plate's dimensions, which
            // belongs with this thickness and width.
            length = plate.length;
        } else if (!conversion::getenv_imperial()) {
            const auto isWide = [](const std::string& size) { return size.size() >= sizeColumn; };
            // The count is tested first because the copy below writes into just three texts.
            // CC200*70*20*2 has four numbers, so its rest goes into the first field and the other
            // two stay empty.
            if (name.numbers.size() > std::size(out.size) || std::ranges::any_of(name.numbers, isWide))
                out.size[0] = name.rest;  // HI300-8-12*200, CC200*70*20*2: in one piece
            else
                std::ranges::copy(name.numbers, out.size);
        } else if (!ImperialSizes(id, name, size.type, out)) {
            return false;
        }
        out.length = MisFormatSixteenths(length);
        // A text over 5 characters is made again from the rounded length, which drops the
        // fraction. If it is still too long, it pushes the material on.
        if (out.length.size() > lengthColumn) out.length = MisFormatSixteenths(std::round(length));
        return !out.profile.empty();
    }

    // Angles and boxes take their sizes from the model, other profiles from the numbers in their
    // name. False leaves the group out, for an unreadable number or a prefix not named here.
    static bool ImperialSizes(int id, const misProfileName_t& name, int type, ejePart_t& out) {
        if (type == NC_ANGLE || type == NC_BOX) {
            out.profile = type == NC_ANGLE ? "L" : "TS";
            std::ranges::transform(MisLegsAndWall(id), out.size, MisFormatSixteenths);
            return true;
        }
        // Numbers that the name lacks stay 0 and are printed as "0"; those after the third are
        // ignored.
        std::array<double, 3> inches{};
        for (size_t i = 0; i < std::min<size_t>(name.numbers.size(), 3); ++i) {
            const std::optional<double> size = MisParseInches(name.numbers[i]);
            if (!size) return false;
            inches[i] = std::round(*size / 25.4 * 1e6) / 1e6;  // 12, not 11.9999999
        }
        const auto is = [&](std::initializer_list<const char*> prefixes) {
            return std::ranges::find(prefixes, name.prefix) != prefixes.end();
        };
        const auto whole = [](double value) { return tools::FormatText("%.0f", value); };
        if (is({"W", "S", "M", "HP", "WT", "ST", "MT", "C", "MC"})) {  // depth and weight, as the profile is named
            // Up to a hundredth over a whole number is dropped: 12 gives "12", 8.5 gives "8.50".
            // Without the rounding above, 11.9999999 would have a remainder of nearly 1 and come
            // out as "12.00".
            for (size_t i = 0; i < 2; ++i)
                out.size[i] = inches[i] - std::trunc(inches[i]) <= 0.01 ? whole(inches[i]) : tools::FormatText("%.2f", inches[i]);
        } else if (is({"P", "B"})) {
            // Here sizes are whole sixteenths: 0.5 gives "8". The second number is multiplied only
            // for B, so 6 gives "96" there and "6" for P.
            out.size[0] = whole(inches[0] * 16);
            out.size[1] = whole(name.prefix == "B" ? inches[1] * 16 : inches[1]);
        } else {
            return false;
        }
        return true;
    }

    // Uses the same columns as the line of the parts, so the count, first size, length and grade
    // stand below theirs. The mark stays empty.
    void MisWriteEjeBoltLines(const std::vector<MisBoltDetail>& bolts) {
        for (const MisBoltDetail& bolt : bolts) {
            std::string grade = drawings::Drawings_i::Get()->GetPartInfoText(bolt.bolt, 9);
            qz_convert_name(grade, materials);
            file +=
                tools::FormatText("%-9s%-5d%-2s %-6s%-6s%-6s%-5s%-5s\n", "", bolt.count, "SB", MisFormatSixteenths(bolt.diameter).c_str(),
                                  "", "", MisFormatSixteenths(bolt.length).c_str(), Text(grade).c_str());
        }
    }

    MisList_c& list;
    std::string& file;
    qz_conversion_table_t profiles, materials;
};

}  // namespace

// The text may already hold something, so success is measured by growth: false if no group could
// be written.
bool MisWriteEjeList(MisList_c& list, std::string& file) {
    const size_t before = file.size();
    EjeList_c(list, file).Write();
    return file.size() > before;
}
