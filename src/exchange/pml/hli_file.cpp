/*
 * Reads and writes straight members as text records, each a group of lines up to a semicolon. On
 * import the reader splits the text into records and fills a list of members, whose names are then
 * converted and from which beams are created one by one. The whole text is read before the first
 * beam, so an illegal record ends the import with nothing created. The export side makes one
 * record at a time and leaves names and origin to its caller. Both directions measure the rotation
 * from the same unturned height, so they must change together.
 */
#include "exchange/pml/hli_file.h"
#include "exchange/api/outcome.h"

#include <algorithm>
#include <cstdio>
#include <numbers>
#include <optional>
#include <ranges>

#include "base/model_library.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/text_fields.h"
#include "exchange/exchange_formats.h"
#include "exchange/sdnf/sdnf_reader.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;
using tools::FormatText;

namespace {

// The export of this format reads its names under the same number, so the two have to stay equal.
constexpr int hliFormat = 1;  // of the files with names

// Takes the difference of the ends in millimetres, not a direction of length one: a member 3000
// high that leans by 0.02 is no column.
bool isColumn(const Vector_c& way) { return std::abs(way.x) < 0.01 && std::abs(way.y) < 0.01; }

// Takes the part of the upward vector that is square to the member and brings it to length one.
// For a way of (3, 0, 4) the result is (-0.8, 0, 0.6). A column has no such part, hence the fixed
// -x for it.
Vector_c unturned(const Vector_c& way) {  // where the height of a section points to without a rotation
    const Vector_c x = Normalised(way), up = isColumn(way) ? Vector_c{-1, 0, 0} : Vector_c{0, 0, 1};
    return Normalised(up - x * Dot(up, x));
}

std::string quoted(std::string text) {
    for (char& c : text)
        if (c == '\'' || c == ';' || (unsigned char)c < ' ') c = ' ';  // they end the text, the record and the line
    return "'" + text + "'\n";
}

// The values that stand here remain when their lines are absent from a short record. Both ends are
// in millimetres once read.
struct Member_s {
    std::string name, profile, material;
    int number = 0, place = 2;  // 1 to the right of its line, 3 to the left
    Vector_c start, end;
    double rotation = 0;
};

class Reader_c {
public:
    explicit Reader_c(std::string_view text) : lines(text) {}

    // Blank lines are skipped before they are counted, so the line numbers in Member hold for
    // files with gaps. Each return of false leaves a reason in why. An empty text is no failure
    // and gives no members.
    bool Read(std::vector<Member_s>& members) {
        std::vector<std::string> record;
        for (std::string_view line; lines.Next(line);) {
            if (line.find_first_not_of(" \t") == line.npos) continue;
            record.emplace_back(line);
            if (line.find(';') == line.npos) continue;
            if (RunsOn(record)) return false;
            const bool isColumn = record[0].find("COLUMN_PROFILE") != std::string::npos;
            if (isColumn || record[0].find("BEAM_PROFILE") != std::string::npos) {
                Member_s member;
                if (!Member(record, isColumn, member)) return false;
                members.push_back(member);
            } else if (record[0].find("HLI_START") != std::string::npos) {
                if (!Head(record)) return false;
                lacksEnd = true;
            } else if (record[0].find("HLI_END") != std::string::npos) {
                lacksEnd = false;
            } else {
                // Reading goes on, but the count later keeps the import from being reported as
                // complete.
                ++others;
                std::printf("Warning: Record %s was not a part.\n", record[0].c_str());
            }
            record.clear();
        }
        if (record.empty()) return true;
        why = "Illegal record, end mark not found.";
        return false;
    }
    const std::string& Why() const { return why; }
    int Others() const { return others; }       // records that are no members
    bool LacksEnd() const { return lacksEnd; }  // though it has a beginning

private:
    // Looks for a second member heading after the first line. Without this check two members would
    // be read as one, and the second would be lost without a word.
    bool RunsOn(const std::vector<std::string>& record) {  // into the next one, whose end mark is lost
        const auto isMember = [](const std::string& line) { return line.find("_PROFILE") != line.npos; };
        if (std::ranges::none_of(record | std::views::drop(1), isMember)) return false;
        why = "a record lacks its end mark: " + record[0];
        return true;
    }

    // The unit is the first quoted text after the brace, and it applies to the members that
    // follow. Without a brace or without quotes the factor is 1; a unit with an unknown name
    // fails, since the sizes would be wrong.
    bool Head(const std::vector<std::string>& record) {  // 'HLI_START', the program, {'mm' 'deg'};
        const size_t last = record.back().find('{');
        const std::string name = last == std::string::npos ? "" : Quoted(record.back().substr(last));
        const std::optional<double> factor = name.empty() || name.starts_with('{') ? 1 : sdnf_unit_factor(name);
        if (!factor) why = "its unit of length isn't known here: " + name;
        unit = factor.value_or(1);
        return factor.has_value();
    }
    static std::string Quoted(const std::string& line) {  // without quotes the whole line
        const size_t first = line.find('\''), last = first == line.npos ? first : line.find('\'', first + 1);
        return last == line.npos ? line : line.substr(first + 1, last - first - 1);
    }

    bool Member(const std::vector<std::string>& record, bool isColumn, Member_s& member) {
        constexpr double most = 1e9;
        if (record.size() < 8) {
            why = "a record ends too early: " + record[0];
            return false;
        }
        double number = 0, place = 2;
        // The limit applies after the conversion to millimetres.
        const auto point = [&](const std::string& line, Vector_c& p) {
            const bool isRead = FieldReader_c(line).Read(p.x, p.y, p.z);
            p = p * unit;
            if (isRead && std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) < most) return true;
            why = "this is no point: " + line;
            return false;
        };
        member.name = Quoted(record[3]);
        member.profile = Quoted(record[7]);
        // The range is checked before the rounding, so the result fits an int. A number that can't
        // be used stays 0, and create makes it 1.
        if (FieldReader_c(record[4]).Read(number) && std::abs(number) < most) member.number = int(std::lround(number));
        if (!point(record[5], member.start) || !point(record[6], member.end)) return false;
        const auto field = [&](size_t line) { return line < record.size() ? std::string_view(record[line]) : std::string_view(); };
        FieldReader_c(field(8)).Read(member.rotation);
        if (!isColumn && FieldReader_c(field(9)).Read(place)) member.place = place == 1 ? 1 : place == 3 ? 3 : 2;
        member.material = FieldReader_c(field(isColumn ? 9 : 10)).Rest();
        return true;
    }

    TextLines_c lines;
    std::string why;
    double unit = 1;  // in millimetres
    int others = 0;
    bool lacksEnd = false;
};

// Returns 0 without a part when the ends are less than 1 mm apart, as such a line gives no usable
// direction.
int create(const Member_s& member, const Vector_c& origin) {
    const Vector_c way = member.end - member.start, x = Normalised(way), up = unturned(way);
    if (Length(way) < 1 || Length(up) < 0.5) {
        std::printf("Creation failed: %s\n", member.profile.c_str());
        return 0;
    }
    const double angle = member.rotation * std::numbers::pi / 180;
    qz_part_attributes_t attributes;
    attributes.partSeries = attributes.assemblySeries = std::to_string(std::max(member.number, 1));
    attributes.name = member.name;
    attributes.material = member.material;
    attributes.group = 1;
    // The record of a column gives no place, so it keeps the 2 of Member_s and gets plane 0.
    attributes.place.plane = member.place == 1 ? 2 : member.place == 3 ? 1 : 0;
    // Turns the height about the line by the angle. A beam along x with a rotation of 90 has its
    // height towards -y. The system must last until qz_beam returns, because the beam is given in
    // it, from zero along x.
    const geometry::SystemScope own(
        geometry::CoordinateSystem(member.start + origin, x, up * std::cos(angle) + Cross(x, up) * std::sin(angle)));
    return qz_beam(attributes, member.profile, {}, {Length(way), 0, 0});
}

}  // namespace

std::string hli_member_record(const db_part_s& part, const pmlLine_s& line, const std::string& profile, const std::string& material) {
    const Vector_c way = line.ends[1] - line.ends[0], up = unturned(way);
    // The reverse of the turn in create: the shares of line.up along the two axes give the angle,
    // so a height towards -y on a beam along x is written as 90.
    const double turn = std::atan2(Dot(line.up, Cross(Normalised(way), up)), Dot(line.up, up)) * 180 / std::numbers::pi;
    std::string text = isColumn(way) ? "'COLUMN_PROFILE'\n" : "'BEAM_PROFILE'\n";
    text += FormatText("%d\n1\n", models().GetPhaseOfObject(part.id)) + quoted(part.name) + FormatText("%d\n", part.number.number);
    for (const Vector_c& end : line.ends) text += FormatText("%f %f %f\n", end.x, end.y, end.z);
    text += quoted(profile) + FormatText("%f\n", turn);
    const std::string own = quoted(material);
    // Cuts off both quotes and the line end but keeps the blanks put in for illegal characters:
    // "'S235'" with its line end has 7 characters, of which 4 remain. Member reads this line
    // without looking for quotes.
    const std::string plain = own.substr(1, own.size() - 3) + "\n";
    return text + (isColumn(way) ? plain + "1\n" : "2\n" + plain) + "{};\n";  // 2: the middle of its section
}

// A file that can't be opened goes through the reader as an empty text, so one branch deals with
// it, with an illegal record and with a file without members.
int hli_import(int macro) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path;
    const std::optional<std::string> text = qz_open_model_file(name, path);
    Reader_c reader(text ? std::string_view(*text) : std::string_view());
    std::vector<Member_s> members;
    if (!reader.Read(members) || members.empty()) {
        const std::string why = !text ? "the file cannot be read" : reader.Why().empty() ? "it has no members" : reader.Why();
        return qzFailToRead(path, why);
    }
    qz_conversion_table_t profiles, materials;
    qz_read_conversion_file(macro, hliFormat, profiles, "profile");
    qz_read_conversion_file(macro, hliFormat, materials, "material");
    const Vector_c origin = qzOriginParameter(macro);
    const qzPlan_c plan(macro);
    // The names are converted in the member itself, so create gets those of this program. One
    // failed beam makes the count smaller than the list, and the import is then reported as
    // incomplete.
    const int made = qzMakeParts(members, [&](Member_s& member) {
        qz_convert_name_back(member.profile, profiles);
        qz_convert_name_back(member.material, materials);
        return create(member, origin);
    });
    std::printf("Read %zu records.\n", members.size());
    if (reader.LacksEnd()) qzWarnWithoutEnd();
    return qzFinishImport(made == std::ssize(members) && !reader.Others());
}
