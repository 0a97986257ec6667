// Column data of a plant-design program: blocks of members, whose ends are told by the points of the compass.

#include <algorithm>
#include <cstdio>

#include "components/commands/catalog_queries.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/text_fields.h"
#include "exchange/blocks/significant_lines.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "misc/name_conversion.h"

namespace {

constexpr int columnDataFormat = 12;  // of the files with names

class Record_c {  // fields follow each other with or without blanks
public:
    explicit Record_c(std::string_view line) : rest(line) {}

    template <class T>
    bool Number(T& value) {
        const std::optional<T> number = TakeNumber<T>(rest);
        if (!number) return false;
        value = *number;
        return true;
    }
    bool Letter(char& letter) {
        Skip();
        if (rest.empty()) return false;
        letter = rest.front();
        rest.remove_prefix(1);
        return true;
    }
    bool Word(std::string& word) {
        Skip();
        word = rest.substr(0, rest.find_first_of(" \t"));
        rest.remove_prefix(word.size());
        return !word.empty();
    }
    // The given letter turns the sign and every other letter leaves it: for x "W 500" is -500 and
    // "E 500" is 500.
    bool Coordinate(char negative, double& value) {  // "W 500"
        char letter = 0;
        if (!Letter(letter) || !Number(value)) return false;
        if (letter == negative) value = -value;
        return true;
    }
    bool Point(Vector_c& p) { return Coordinate('W', p.x) && Coordinate('S', p.y) && Coordinate('D', p.z); }

private:
    void Skip() { rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size())); }
    std::string_view rest;
};

struct Member_s {
    std::string name, prefix, profile;  // the name is that of its block
    double angle = 0;
    Vector_c ends[2];
};

// Dimensions count from 1 here, the values from 0. Types 1, 11 and 15 pass when dimensions 7, 8
// and 10 are 0 or repeat 2, 3 and 5, so a section with two different flanges is not taken for a
// symmetric one.
bool isSymmetric(const component::qz_profile_data_t& data) {
    const auto d = [&](size_t dimension) { return data.Get(data.values[dimension - 1]); };
    const auto isSame = [&](size_t a, size_t b) { return d(b) == 0 || std::abs(d(a) - d(b)) < 0.001; };  // 0: it has no other one
    switch (data.Get(data.type)) {
        case 3:
        case 5:
        case 6:
        case 7:
        case 8:
        case 21:
        case 52: return true;
        case 1:
        case 11:
        case 15: return isSame(2, 7) && isSame(3, 8) && isSame(5, 10);
        default: return false;
    }
}

// Starts from the place of an ordinary beam and changes what the type, the prefix and the column
// block ask for. Types that are neither symmetric nor listed below keep rotation 1 and depth 2.
void setPlace(db_place_s& place, const component::qz_profile_data_t& data, const std::string& prefix, bool isColumn) {
    const int type = data.Get(data.type);
    const double height = data.Get(data.values[1]), width = data.Get(data.values[2]), t = data.Get(data.values[4]);
    const bool isVertical = prefix == "VG", isHorizontal = prefix == "HG";
    place.rotation = 1;
    place.depth = 2;
    if (isSymmetric(data)) {
        if (isColumn) place.rotation = 0;
        if (isColumn || isVertical) place.depth = 0;
        return;
    }
    // The flange is counted without the corner, which belongs to the web, so that no area is
    // counted twice.
    const double flange = (width - t) * t, web = t * height;
    switch (type) {
        case 2:  // lines run through the centre of gravity
            place.depth = 1;
            place.plane = 2;
            // The distance of the centroid from the outer face, as moment over area. A section of
            // 100 by 100 by 10 has a web of 1000 and a flange of 900, which gives (50000 + 4500) /
            // 1900, about 28.7.
            if (isVertical) place.depthOffset = -(web * height / 2 + flange * t / 2) / (web + flange);
            if (isHorizontal) place.planeOffset = -(((width - t) / 2 + t) * flange + web * t / 2) / (web + flange);
            break;
        case 4:
        case 9:
        case 16:
        case 17:
        case 18:
        case 22:
            place.depth = isColumn || isVertical ? 0 : 1;
            place.rotation = 3;
            place.plane = 1;
            // The same with two flanges: 200 by 75 by 10 gives (42.5 * 1300 + 5 * 2000) / 3300,
            // about 19.8.
            if (type == 4 && isHorizontal) place.planeOffset = -(((width - t) / 2 + t) * 2 * flange + web * t / 2) / (2 * flange + web);
            break;
    }
}

// Collects the members of all blocks before it makes the first part. So the progress knows their
// number, and a block that is missing doesn't cost those that were read before it.
class Reader_c {
public:
    Reader_c(int macro, std::string_view content) : lines(content), material(qzTextParameter("material", macro)) {
        qz_read_conversion_file(macro, columnDataFormat, profiles, "profile");
        qz_read_conversion_file(macro, columnDataFormat, materials, "material");
        // Set before the conversion, so that the usual material is translated by the user's table
        // as well.
        if (material.empty()) material = "FE360B";
        qz_convert_name_back(material, materials);
    }

    bool Read() {  // false: blocks are missing. What the others hold is made all the same
        // Stops at the first block that is missing, as the search for it has used up the rest of
        // the lines.
        const bool isWhole = std::ranges::all_of(blocks, [&](const char* block) { return Block(block); });
        qzMakeParts(members, [&](const Member_s& member) { return Create(member); });
        return isWhole && !lines.IsCut();
    }
    int NotFound() const { return notFound; }
    bool HasMembers() const { return !members.empty(); }
    bool IsWhole() const { return notFound == 0 && refused == 0; }
    bool HasEnd() const { return hasEnd; }

private:
    // The order matters: each search goes on where the block before has ended, and the lines are
    // not read twice.
    static constexpr const char* blocks[] = {"UNIT", "COLUMN DATA", "BEAM DATA", "HBRA DATA", "VBRA DATA"};

    // Looks for the heading by its first two words, then reads members up to a line that begins
    // with a dash. Lines of fewer than two words can't be a heading and are passed over.
    bool Block(const std::string& name) {
        std::string_view line;
        for (std::string first, second; first.empty();) {
            if (!lines.Next(line)) return false;
            FieldReader_c words(line);
            if (!words.Word(first) || !words.Word(second)) {
                first.clear();
                continue;
            }
            // This line is the whole block, so no members are read after it. The factor leads to
            // millimetres: 3.5 becomes 3500 from metres and 1066.8 from feet.
            if (name == "UNIT" && (first == "METERS" || first == "FEET")) {
                unit = first == "METERS" ? 1000 : 304.8;
                return true;
            }
            if ((name == "UNIT" ? first : first + " " + second) != name) first.clear();
        }
        // The end of the file closes a block too, but then hasEnd stays false and the import warns
        // the user.
        for (hasEnd = false; !hasEnd && lines.Next(line);) {
            hasEnd = line.starts_with('-');
            // The first word, such as COLUMN, becomes the name of the parts, and Create tells
            // columns by it.
            if (!hasEnd) Member(name.substr(0, name.find(' ')), line);
        }
        return true;
    }

    void Member(const std::string& block, std::string_view line) {
        Record_c record(line);
        int number = 0, second = 0;
        char letter = 0;
        double value = 0;
        std::string word, name;
        Member_s member;
        member.name = block;
        // A line that doesn't begin with a number is a title or the like and is dropped without a
        // word. Once a number has been read, whatever is wrong counts as a refused part.
        if (!record.Number(number)) return;
        // The single letters between the fields are read to get past them; their values are not
        // used.
        if (!record.Number(second) || !record.Letter(letter) || !record.Word(name) || !record.Letter(letter) ||
            !record.Number(member.angle) || !record.Word(word) || !record.Letter(letter) || !record.Number(value) ||
            !record.Letter(letter) || !record.Point(member.ends[0]) || !record.Letter(letter) || !record.Point(member.ends[1])) {
            std::printf("Warning: part  %d %d  not correct in conversion file.\n", number, second);
            ++refused;
            return;
        }
        const size_t dash = name.find('-');
        if (dash != name.npos) member.prefix = name.substr(0, dash);
        // Without a dash, npos + 1 wraps round to 0 and the whole name is the profile. "VG-L100"
        // gives the prefix VG and the profile L100.
        member.profile = name.substr(dash + 1);
        for (Vector_c& end : member.ends) end = end * unit;
        members.push_back(member);
    }

    // Answers 0 when the catalogs don't know the profile or the beam is refused. Each case has its
    // own counter, and the remaining members are still made.
    int Create(const Member_s& member) {
        std::string profile = member.profile;
        qz_convert_name_back(profile, profiles);
        component::qz_profile_data_t data;
        if (!ucmdGetProfileData(profile.c_str(), data)) {
            std::printf("Warning: profile  %s not found in conversion file.\n", member.profile.c_str());
            qz_count_unknown_names(profile, material);
            ++notFound;
            return 0;
        }
        qz_part_attributes_t attributes;
        attributes.partSeries = "M\\1";
        attributes.name = member.name;
        attributes.material = material;
        attributes.group = 1;
        setPlace(attributes.place, data, member.prefix, member.name == "COLUMN");
        attributes.place.rotationOffset = member.angle;

        // Members of type 2 run from the second end to the first; the flag serves as the index of
        // both ends.
        const bool isAngle = data.Get(data.type) == 2;
        const Vector_c &from = member.ends[isAngle], &to = member.ends[!isAngle];
        // These keep their places in space, since the plane changes below and the beam must get
        // its points in the new one. The scope brings the old plane back on every way out.
        const qz_point_c start = from, end = to;
        const geometry::SystemScope own(geometry::Current());
        // Ends that coincide have no direction to normalise, so the plane stays as it is for them.
        if (geometry::Distance(from, to) >= 0.0001) {
            // The angle is 0 here because the member's own angle already goes into the rotation
            // offset; given in both places it would count twice.
            const Vector_c side = geometry::Cross(fem_height_direction(from, to, 0), geometry::Normalised(to - from));
            const qz_point_c beside = from + side * 1000;
            qz_set_plane(start, end, beside);
        }
        const int part = qz_beam(attributes, profile, start, end);
        refused += !part;
        return part;
    }

    SignificantLines_c lines;
    std::string material;
    std::vector<Member_s> members;
    qz_conversion_table_t profiles, materials;
    double unit = 1;
    int notFound = 0, refused = 0;
    bool hasEnd = false;  // of the last block
};

}  // namespace

int column_data_import(int macro) {
    const std::string name = qzTextParameter("file", macro);
    std::string path;
    const std::optional<std::string> content = qz_open_model_file(name, path);
    if (!content) {
        std::puts("\aIllegal file or file not found. Nothing imported.");
        return qzFail(name.empty() ? qzGiveFileName : qzFileNotRead);
    }
    // The members are made inside Read, so the plane at the import's origin and the plan must be
    // there before it and live until it has returned.
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    Reader_c reader(macro, *content);
    const bool isRead = reader.Read();
    std::puts(isRead ? " Database created OK" : "Warning: parts not transferred");
    if (reader.NotFound()) std::printf(" , but %d profiles not not found\n", reader.NotFound());
    if (isRead && !reader.HasEnd()) qzWarnWithoutEnd();
    if (isRead && reader.IsWhole()) return 1;
    // Without a single member the file is reported as unreadable. If some were found before a
    // block was missing, their parts stay and the user learns that others were left out.
    if (!isRead && !reader.HasMembers()) return qzFailToRead(path, "it has no blocks of columns, beams and braces");
    return qzFail(isRead ? qzProfilesNotFound : qzPartsLeftOut);
}
