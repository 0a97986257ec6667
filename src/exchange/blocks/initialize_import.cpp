// Files of named blocks, INITIALIZE the first of them, whose records have fixed columns. Columns count from 1.

#include <cstdio>
#include <numbers>

#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/text_fields.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

namespace {

constexpr int initializeFormat = 4;  // of the files with names

// A blank field leaves 0, which refers to nothing, and create refuses such a member.
struct Member_s {
    int start = 0, end = 0, property = 0, material = 0, group = 0;  // numbers from 1
    double beta = 0;                                                // radians
};

// The first S, E or asterisk of a line decides. "END JOINT" meets its E first and "* START" its
// asterisk, so neither opens a block. An S word with nothing behind it is passed over as well.
bool nextBlock(TextLines_c& lines, std::string& name) {  // "START JOINT"; lines with END and remarks are passed over
    for (std::string_view line; lines.Next(line);) {
        const size_t first = line.find_first_of("SE*");
        if (first == line.npos || line[first] != 'S') continue;
        FieldReader_c fields(line.substr(first));
        if (std::string start; fields.Word(start) && fields.Word(name)) return true;
    }
    return false;
}

// The number is read as a whole one, so "* Release 1.3" gives 1. A mark without a number, or with
// 0, doesn't end the search; 0 is the answer when the file has no other.
int releaseOf(TextLines_c& lines) {  // and goes on behind its line
    constexpr std::string_view mark = "* Release ";
    for (std::string_view line; lines.Next(line);) {
        if (!line.starts_with(mark)) continue;
        line.remove_prefix(mark.size());
        if (const int release = TakeNumber<int>(line).value_or(0)) return release;
    }
    return 0;
}

// Reads the blocks into tables whose records refer to each other by number. isSound falls at the
// first unreadable field or missing line and ends the reading, and Read then answers false
// whatever the tables hold.
class File_c {
public:
    explicit File_c(qz_conversion_table_t& profiles) : profileNames(profiles) {}

    bool Read(const std::string& content) {
        std::string block;
        TextLines_c lines(content);
        if (!nextBlock(lines, block) || block != "INITIALIZE") return false;
        // Starts again from the top, because the remark with the release may stand before the
        // first block. Reading goes on behind that remark, so the header has to follow it, or the
        // counts stay 0 and no members are found.
        lines = TextLines_c(content);
        const int release = releaseOf(lines);
        // Release 1 has narrower columns than the later ones, so this must be known before any
        // record is read.
        isShort = release == 1;
        while (release && isSound && nextBlock(lines, block)) {
            if (block == "INITIALIZE") Header(lines);
            if (block == "JOINT") Records(lines, joints, jointCount, &File_c::Joint);
            if (block == "MEMBER") Records(lines, members, memberCount, &File_c::Member);
            if (block == "PROPERTY") Records(lines, profiles, propertyCount, &File_c::Profile);
            if (block == "MATERIAL") {
                Records(lines, materials, materialCount, &File_c::Material);
                // Nothing behind the materials is read; the joints, members and properties have to
                // come before them.
                break;
            }
        }
        return release && isSound && !members.empty();
    }

    std::vector<Vector_c> joints{};
    std::vector<Member_s> members{};
    std::vector<std::string> profiles{}, materials{};

private:
    // A blank field counts as 0, but one that holds something other than a number makes the whole
    // file unsound.
    template <class T>
    T Number(std::string_view line, size_t first, size_t last) {
        std::string_view field = tools::Trimmed(Columns(line, first, last));
        if (field.empty()) return 0;
        const std::optional<T> value = TakeNumber<T>(field);
        isSound &= value.has_value();
        return value.value_or(0);
    }
    // Both ends are included: 6 to 10 is substr(5, 5). The test keeps substr from throwing on a
    // line that ends before the field, and a line that ends within it gives what there is.
    static std::string_view Columns(std::string_view line, size_t first, size_t last) {
        return first > line.size() ? std::string_view() : line.substr(first - 1, last - first + 1);
    }

    // Reads as many lines as the header has announced, without looking for an END. A second block
    // of the same name replaces the first. When the lines run out, one more record is added from
    // the last line, which does no harm as Read then fails.
    template <class T>
    void Records(TextLines_c& lines, std::vector<T>& records, int count, T (File_c::*read)(std::string_view)) {
        records.clear();
        for (std::string_view line; int(records.size()) < count && isSound; records.push_back((this->*read)(line)))
            if (!lines.Next(line)) isSound = false;  // the file is cut off
    }

    void Header(TextLines_c& lines) {
        std::string_view line;
        isSound = lines.Next(line);
        // Takes a count from the columns of the release at hand. In the short form "  2  4" means
        // 2 members and 4 joints.
        const auto count = [&](int& to, size_t first, size_t last, size_t firstShort, size_t lastShort) {
            to = isShort ? Number<int>(line, firstShort, lastShort) : Number<int>(line, first, last);
        };
        count(memberCount, 1, 5, 1, 3);
        count(jointCount, 6, 10, 4, 6);
        count(propertyCount, 15, 17, 10, 11);
        count(materialCount, 18, 19, 12, 13);
        // Three lines of titles stand between the counts and the unit, and have to be passed to
        // reach it.
        for (int title = 0; title < 3; ++title) lines.Next(line);
        isSound &= lines.Next(line);
        // Factor to millimetres: metres when the line begins with M, otherwise feet.
        unit = line.starts_with('M') ? 1000 : 304.8;
    }
    Vector_c Joint(std::string_view line) {
        // Three fields of equal width follow each other, so y stands in columns 12 to 22 of the
        // short form and 17 to 32 of the long one.
        const size_t width = isShort ? 11 : 16;
        return Vector_c{Number<double>(line, 1, width), Number<double>(line, width + 1, 2 * width),
                        Number<double>(line, 2 * width + 1, 3 * width)} *
               unit;
    }
    // Both forms have the same fields in the same order. The angle is turned from degrees into
    // radians here, so 90 becomes about 1.571.
    Member_s Member(std::string_view line) {
        const auto number = [&](size_t first, size_t last) { return Number<int>(line, first, last); };
        constexpr double degree = std::numbers::pi / 180;
        if (isShort)
            return {number(1, 3), number(4, 6), number(7, 8), number(9, 10), number(11, 12), Number<double>(line, 19, 24) * degree};
        return {number(1, 5), number(6, 10), number(11, 13), number(14, 15), number(16, 17), Number<double>(line, 24, 29) * degree};
    }
    // A name that the conversion file doesn't know isn't an error yet: it is rearranged if it has
    // blanks, and the attempt to make the beam shows whether it will do.
    std::string Profile(std::string_view line) {
        std::string name(tools::Trimmed(Columns(line, 109, 135)));
        if (qz_convert_name_back(name, profileNames)) {
            std::printf("Profile Name = '%s'\n", name.c_str());
            return name;
        }
        std::printf("Warning: Profile %s not found in conversion file.\n", name.c_str());
        if (const size_t blank = name.rfind(' '); blank != name.npos) {  // "200 10 PL" is PL200*10
            name = name.substr(blank + 1) + name.substr(0, blank);
            std::ranges::replace(name, ' ', '*');
        }
        return name;
    }
    // A yield stress of 275 gives "43" and 355 gives "50". A blank field reads as 0 and so gives
    // "43" too.
    std::string Material(std::string_view line) { return Number<double>(line, 37, 45) < 300 ? "43" : "50"; }  // by its yield stress

    qz_conversion_table_t& profileNames;
    bool isShort = false, isSound = true;
    int memberCount = 0, jointCount = 0, propertyCount = 0, materialCount = 0;
    double unit = 1;
};

// Turns a number of the file into a record, or nullptr when it is out of range. The pointers hold
// as long as the tables don't change, which they don't after Read.
template <class T>
const T* at(const std::vector<T>& records, int number) {
    return number >= 1 && number <= std::ssize(records) ? &records[number - 1] : nullptr;
}

int create(const File_c& file, const Member_s& member) {
    const Vector_c *const start = at(file.joints, member.start), *const end = at(file.joints, member.end);
    const std::string *const profile = at(file.profiles, member.property), *const material = at(file.materials, member.material);
    if (!start || !end || !profile || !material) return 0;
    qz_part_attributes_t attributes;
    attributes.partSeries = "M\\1";
    attributes.name = "MEMBER";
    attributes.material = *material;
    attributes.group = member.group;
    attributes.place.rotation = 1;
    // Must come before the directions are computed, as a member without length has none.
    if (geometry::Distance(*start, *end) < 0.0001) return 0;
    // The angle counts about the way from the lower joint number to the higher one.
    const Vector_c height =
        member.start < member.end ? fem_height_direction(*start, *end, member.beta) : fem_height_direction(*end, *start, member.beta);
    // All three are fixed in space while the plane of the import is still the current one; after
    // qz_set_plane they convert themselves into the member's plane. The angle has turned the
    // height direction already, so no rotation offset is set.
    const qz_point_c a = *start, b = *end, side = *start + geometry::Cross(height, geometry::Normalised(*end - *start)) * 1000;
    const geometry::SystemScope own(geometry::Current());
    qz_set_plane(a, b, side);
    return qz_beam(attributes, *profile, a, b);
}

}  // namespace

int initialize_import(int macro) {
    const std::string name = qzTextParameter("filename", macro);
    if (name.empty()) return qzFail(qzGiveFileName);
    qz_conversion_table_t profiles;
    qz_read_conversion_file(macro, initializeFormat, profiles, "profile");
    std::string path;
    const std::optional<std::string> content = qz_open_model_file(name, path);
    File_c file(profiles);
    if (!content) return qzFail(qzFileNotRead);
    if (!file.Read(*content)) return qzFailToRead(path, "its blocks of joints and members are missing or incomplete");

    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    // The file has been read as a whole by now, so one that is incomplete leaves no parts behind.
    const int made = qzMakeParts(file.members, [&](const Member_s& member) { return create(file, member); });
    // After a cancel the members that were not reached count here as well.
    const int failed = int(file.members.size()) - made;
    if (failed) {
        std::printf("Warning: %d parts not transferred\n", failed);
        return qzFail(qzPartsLeftOut);
    }
    std::puts(" Database created OK");
    // At least 1, since Read refuses a file without members; 0 would mean failure.
    return made;
}
