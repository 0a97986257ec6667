// Files of the BUS structural design program: members between the points of a grid, with numbers for their sections and materials.

#include <array>
#include <cstdio>
#include <map>
#include <numbers>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/bus/bus_grid.h"
#include "exchange/exchange_formats.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

using tools::FormatText;
using enum busGrid_c::Axis_e;

namespace {

constexpr int busFormat = 21;  // of the files with names
constexpr int mostSections = 200;
// Holds for each list of members separately.
constexpr size_t mostMembers = 1'000'000;

// The values are indexes into kinds, sections, levelMaterials and isUndefined, and are added to
// usualMaterial. Cantilever has to stay last, because the array members has lists only for the
// three kinds before it.
enum Kind_e { Girder, Column, Brace, Cantilever };
// The prefix begins the names of the parameters of this kind. The name serves for parts without a
// name parameter and for profiles of sections without a shape, and the group applies when there is
// no class parameter.
struct Kind_s {
    const char *prefix, *name;
    int group;
};
constexpr Kind_s kinds[] = {{"Girder", "GIRDER", 1}, {"Column", "COLUMN", 2}, {"Brace", "BRACE", 4}, {"Canti", "CANTILEVER", 5}};
constexpr int usualMaterial = 41;  // its number for girders; those of the other kinds follow

struct Section_s {
    int shape = -1;             // of a column or a brace; of others 0, when they have sizes
    int arrangement = 1;        // of a brace in its panel
    std::array<double, 6> d{};  // sizes
};

struct Member_s {
    int start, end;            // points of the grid; of a brace one diagonal of its panel,
    int otherStart, otherEnd;  // and the other one
    int section, level;
    double angle = 0;
};

// Holds its own end points, since a cantilever ends off the grid. The section points into the map
// of Building_c, whose entries keep their address when others are added.
struct Cantilever_s {
    int number;
    const Section_s* section;
    int level;
    Vector_c start, end;
};

// Keeps members in the order in which they came, with an index by their two ends. Several may lie
// at the same place; try_emplace keeps the first, and only that one is found later. The index
// holds positions because the vector may move its elements when it grows, so a pointer from Find
// is good only until the next Add.
class Members_c {
public:
    void Add(const Member_s& member) {
        places.try_emplace({member.start, member.end}, members.size());
        members.push_back(member);
    }
    Member_s* Find(int start, int end) {  // the first one there
        const auto found = places.find({start, end});
        return found == places.end() ? nullptr : &members[found->second];
    }
    size_t size() const { return members.size(); }
    auto begin() const { return members.begin(); }
    auto end() const { return members.end(); }

private:
    std::vector<Member_s> members;
    std::map<std::pair<int, int>, size_t> places;
};

// Builds the profile name from the shape and the sizes. A section without a shape is called by its
// kind and a number of at least three digits, such as GIRDER007, which the conversion table can
// then translate. %g leaves out trailing zeros, so 400 stays "400" and 12.5 stays "12.5".
std::string profileOf(Kind_e kind, int number, const Section_s& section) {  // empty: there is no such shape
    const auto& d = section.d;
    // Sizes of 400, 200, 8 and 13 give HI400-8-13*200: the second size, the width, goes to the
    // end.
    const auto i = [&] { return FormatText("HI%g-%g-%g*%g", d[0], d[2], d[3], d[1]); };
    if (section.shape == -1) return FormatText("%s%.3d", kinds[kind].name, number);
    if (kind == Girder) return i();
    if (kind == Cantilever) {
        const double width = d[0], h1 = d[1], h2 = d[2], web = d[3], flange = d[4];  // its heights at both ends
        // Equal heights give the short form. Heights of 400 and 300 with a width of 200, a web of
        // 8 and a flange of 13 give HI400-300-8-13*200-13*200.
        if (h1 == h2) return FormatText("HI%g-%g-%g*%g", h1, web, flange, width);
        return FormatText("HI%g-%g-%g-%g*%g-%g*%g", h1, h2, web, flange, width, flange, width);
    }
    const std::string three = FormatText("%g*%g*%g", d[0], d[1], d[2]), two = FormatText("%g*%g", d[0], d[1]);
    if (kind == Column) switch (section.shape) {
            case 1:
            case 2: return i();
            case 3:
            case 4: return "P" + three;
            case 5: return "PD" + two;
            default: return {};
        }
    // Only braces get here, as each branch for the other kinds returns. The same number means
    // another shape than for a column: 5 is C here and PD there.
    switch (section.shape) {
        case 1: return FormatText("D%g", d[0]);
        case 2: return "PL" + two;
        case 3:
        case 4: return "L" + three;
        case 5:
        case 6: return "C" + three;
        case 7:
        case 8: return i();
        case 9: return "PD" + two;
        default: return {};
    }
}

// Meant for braces, whose shapes 4, 6 and 8 have the same profiles as 3, 5 and 7 but are made as
// two parts.
bool isDouble(const Section_s& section) { return section.shape == 4 || section.shape == 6 || section.shape == 8; }

// Read lays out the whole grid and collects the members without making a part; Create then makes
// the parts. Members refer to points and sections by number, so these are looked up only in
// Create. Cantilevers differ: their section and end points are settled while reading.
class Building_c {
public:
    Building_c(int macro, busFile_c& file, qz_conversion_table_t& profiles, const qz_conversion_table_t& materials)
        : macro(macro), beamsBehind(qzIntParameter("BeamsBehind", macro, 1) == 0), file(file), profiles(profiles) {
        // Only foreign names that are numbers from 0 to 40 count, which keeps 41 to 44 free for
        // the materials from the parameters. If a number occurs twice, the first pair wins.
        for (const auto& [program, foreign] : materials.pairs)
            if (const std::optional<int> number = tools::ReadInteger(foreign); number && *number >= 0 && *number < usualMaterial)
                materialNames.try_emplace(*number, program);
        for (int kind = 0; kind < 4; ++kind) {
            const std::string name = qzTextParameter(Parameter(kind, "Material"), macro);
            materialNames[usualMaterial + kind] = name.empty() ? "SS400" : name;
        }
        // Until a BMS record says otherwise, each level uses the material parameters, with the
        // numbers 41 to 44 in the order of the kinds.
        for (auto& level : levelMaterials) level = {usualMaterial, usualMaterial + 1, usualMaterial + 2, usualMaterial + 3};
    }

    // False: the grid or the heights of its stories are incomplete.
    bool Read() {
        // Each of the first records is known by its letters only when the one before it was complete, all others when the heights are.
        bool byLetters = true;
        // Records under letters come before those under the number. Once the former are used up,
        // the latter follow, so a file may contain both.
        const auto take = [&](const char* letters, const char* number, bool repeats = false) {
            std::optional<busFields_c> fields;
            if (byLetters) fields = file.Take(letters, repeats);
            return fields ? fields : file.Take(number, repeats);
        };
        // Takes a single record and expands its repeats. The answer is false both when there is
        // none and when its content is not sound.
        const auto first = [&](const char* letters, const char* number, auto read) {
            const std::optional<busFields_c> fields = take(letters, number, true);
            return fields && read(*fields);
        };
        const auto all = [&](const char* letters, const char* number, bool repeats, auto read) {
            while (const std::optional<busFields_c> fields = take(letters, number, repeats)) read(*fields);
        };
        using Fields_t = const busFields_c&;

        if (!first("BLD", "2", [&](Fields_t f) { return grid.SetCounts(f); })) return false;
        // Each of these three assignments replaces the one before. If BLX is incomplete, the Y
        // spans are looked for only under "5", but sound ones there turn the letters on again for
        // BLZ.
        byLetters = first("BLX", "4", [&](Fields_t f) { return grid.SetSpans(X, f); });
        byLetters = first("BLY", "5", [&](Fields_t f) { return grid.SetSpans(Y, f); });
        byLetters = first("BLZ", "6", [&](Fields_t f) { return grid.SetHeights(f); });
        first("BLH", "7", [&](Fields_t f) {
            grid.SetOtherHeights(f);
            return true;
        });
        first("BLG", "17", [&](Fields_t f) {
            grid.SetAddedHeights(f);
            return true;
        });
        // Needs the spans and all three kinds of heights, and must precede the records that shift
        // points, as it sets z anew and copies the grid.
        grid.ComputeLevels(beamsBehind);
        const auto name = [&](const char* letters, const char* number, busGrid_c::Axis_e axis) {
            if (const std::optional<busFields_c> fields = take(letters, number)) grid.SetNames(axis, *fields);
        };
        // Names have to be known before the records below refer to lines and levels by them.
        name("BNX", "11", X);
        name("BNY", "12", Y);
        name("BNZ", "13", Levels);
        if (const std::optional<busFields_c> fields = take("BLA", "8")) grid.MoveCorners(*fields);
        all("BLF", "9", false, [&](Fields_t f) { grid.MoveLines(f); });
        // Offsets of moved lines add up only among themselves; the inclined lines start again from
        // the regular grid.
        grid.EndMovedLines();
        all("BLS", "10", false, [&](Fields_t f) { grid.InclineLine(f); });
        all("BLR", "14", false, [&](Fields_t f) { grid.RaiseLine(f); });

        all("BMS", "23", false, [&](Fields_t f) { SetMaterials(f); });
        // The numbers are the field of the shape, the first size, the count of sizes and how many
        // of them are required. A girder has no shape field and needs all four sizes, from field 1
        // on.
        all("SSG", "47", false, [&](Fields_t f) { SetSection(Girder, f, 0, 1, 4, 4); });
        all("PG1", "42", true, [&](Fields_t f) { PlaceRange(Girder, f); });
        // Follows the ranges, so that a single girder can replace the section of one that a range
        // has placed. The same holds for columns and braces.
        all("PG2", "43", false, [&](Fields_t f) { PlaceSingle(Girder, f); });
        all("SSC", "48", false, [&](Fields_t f) { SetSection(Column, f, 1, 2, 5, 2); });
        all("PC1", "45", true, [&](Fields_t f) { PlaceRange(Column, f); });
        all("PC2", "46", false, [&](Fields_t f) { PlaceSingle(Column, f); });
        // Must come after both kinds of column records, because it turns only columns that are
        // already there.
        all("FSA", "118", false, [&](Fields_t f) { TurnColumns(f); });
        all("SBW", "55", false, [&](Fields_t f) { SetSection(Brace, f, 4, 5, 6, 0); });
        all("PW1", "52", true, [&](Fields_t f) { PlaceRange(Brace, f); });
        all("PW2", "53", false, [&](Fields_t f) { PlaceSingle(Brace, f); });
        all("CSG", "75", false, [&](Fields_t f) { SetSection(Cantilever, f, 0, 1, 6, 6); });
        // Must come after the CSG records, since a cantilever takes its length from its section at
        // once.
        all("PCG", "72", false, [&](Fields_t f) { PlaceCantilevers(f); });
        // Still the result for the heights of the stories, the last one assigned.
        return byLetters;
    }

    bool IsTooLarge() const { return isTooLarge; }

    void Create() {
        qzMakeParts(cantilevers, [&](const Cantilever_s& beam) {
            CreatePart(Cantilever, beam.number, *beam.section, beam.level, beam.start, beam.end);
            return 1;
        });
        for (const Kind_e kind : {Girder, Column, Brace})
            qzMakeParts(members[kind], [&](const Member_s& member) {
                CreateMember(kind, member);
                return 1;
            });
        // One message for each kind, however many of its sections are missing.
        for (const Kind_e kind : {Girder, Column, Brace, Cantilever})
            if (isUndefined[kind]) qz_joint_message(900000 + kind, msgPromptAndBell);
    }
    int Failed() const { return failed; }

private:
    static std::string Parameter(int kind, const char* suffix) { return std::string(kinds[kind].prefix) + suffix; }

    // Null if the number was never defined. This marks the kind for the message in Create but
    // doesn't count as a failed part.
    const Section_s* FindSection(Kind_e kind, int number) {
        const auto found = sections[kind].find(number);
        if (found != sections[kind].end()) return &found->second;
        isUndefined[kind] = true;
        return nullptr;
    }

    void SetMaterials(const busFields_c& fields) {
        const int lower = grid.Find(Levels, fields.Text(1)), upper = grid.Find(Levels, fields.Text(2));
        if (lower < 0 || upper < 0) return;
        // The fields of the material numbers, by kind. Girders and cantilevers share field 3; if
        // it is blank, they fall back to 41 and 44.
        constexpr size_t places[] = {3, 7, 9, 3};
        for (int level = lower; level <= upper; ++level)
            for (int kind = 0; kind < 4; ++kind) levelMaterials[level][kind] = fields.Integer(places[kind]).value_or(usualMaterial + kind);
    }

    // Where the record has the shape (0: the kind has none) and its sizes. Without the first `needed` of them the section has none.
    void SetSection(Kind_e kind, const busFields_c& fields, size_t shapeAt, size_t sizesAt, size_t sizes, size_t needed) {
        const int number = fields.Integer(0).value_or(-1);
        if (number < 0 || number >= mostSections) return;
        Section_s section;
        section.shape = shapeAt ? fields.Integer(shapeAt).value_or(-1) : 0;
        if (kind == Brace) section.arrangement = fields.Integer(1).value_or(1);
        for (size_t i = 0; i < sizes; ++i) {
            const std::optional<double> size = fields.Number(sizesAt + i);
            section.d[i] = size.value_or(0);
            // One missing required size is enough to name the profile by kind and number. The
            // sizes that were given are kept all the same.
            if (!size && i < needed) section.shape = -1;
        }
        // A later record with the same number replaces the earlier one.
        sections[kind][number] = section;
    }

    // The member at the crossing of two lines: girders and braces go on to the next crossing of this line, columns and braces to the next
    // level.
    void Place(Kind_e kind, busGrid_c::Axis_e axis, int line, int other, int level, int section, bool isSingle) {
        // From crossing 2 on level 1, a girder goes to crossing 3 on level 1, a column to crossing
        // 2 on level 2 and a brace to crossing 3 on level 2. Members that would leave the grid are
        // dropped without being counted.
        const int far = other + (kind != Column), above = level + (kind != Girder);
        if (far > grid.Last(busGrid_c::Across(axis)) || above > grid.Last(Levels)) return;
        const Member_s member{grid.PointAt(axis, line, other, level),
                              grid.PointAt(axis, line, far, above),
                              grid.PointAt(axis, line, other, above),
                              grid.PointAt(axis, line, far, level),
                              section,
                              level};
        // Only single records look for a member with the same ends and change its section. Ranges
        // add theirs even where one exists.
        Member_s* const there = isSingle ? members[kind].Find(member.start, member.end) : nullptr;
        if (there)
            there->section = section;
        else if (HasRoom(members[kind]))
            members[kind].Add(member);
    }

    template <class List>
    bool HasRoom(const List& list) {  // each record may name a whole building
        // Once set, this stays set and stops additions to all lists, so that Read ends soon and
        // bus_import can refuse the file.
        isTooLarge |= list.size() >= mostMembers;
        return !isTooLarge;
    }

    // Fields 0 and 1 name the levels and 2 and 3 the lines; from field 4 on there is a section
    // number for each crossing line. A blank one leaves its crossing empty.
    void PlaceRange(Kind_e kind, const busFields_c& fields) {
        const int lower = grid.Find(Levels, fields.Text(0)), upper = grid.Find(Levels, fields.Text(1));
        const busGrid_c::Axis_e axis = grid.Find(X, fields.Text(2)) >= 0 ? X : Y;
        const int first = grid.Find(axis, fields.Text(2)), last = grid.Find(axis, fields.Text(3));
        if (lower < 0 || upper < 0 || first < 0) {
            // Counted once for the record, and only if it has fields for section numbers.
            failed += fields.Count() > 4;  // on lines that the grid doesn't have
            return;
        }
        for (int level = lower; level <= upper; ++level)
            for (int other = 0; other <= grid.Last(busGrid_c::Across(axis)); ++other)
                if (const std::optional<int> section = fields.Integer(4 + other))
                    for (int line = first; line <= last; ++line) Place(kind, axis, line, other, level, *section, false);
    }

    void PlaceSingle(Kind_e kind, const busFields_c& fields) {
        const int level = grid.Find(Levels, fields.Text(0));
        failed += level < 0 && fields.Count() > 3;
        // Behind the level come groups of three: two lines and a section. Seven fields hold two
        // groups, at 1 and 4; an incomplete group at the end is not read.
        for (size_t i = 1; level >= 0 && i + 2 < fields.Count(); i += 3) {
            // A girder crosses the line that is named first: it runs along the second one.
            const busGrid_c::Axis_e axis = grid.Find(X, fields.Text(i)) >= 0 ? Y : X;
            const int other = grid.Find(busGrid_c::Across(axis), fields.Text(i)), line = grid.Find(axis, fields.Text(i + 1));
            const std::optional<int> section = fields.Integer(i + 2);
            failed += section && (line < 0 || other < 0);
            // The first group that can't be used ends the record, but members placed before it
            // remain. A blank section ends it without counting as a failure.
            if (line < 0 || other < 0 || !section) return;
            Place(kind, axis, line, other, level, *section, true);
        }
    }

    void TurnColumns(const busFields_c& fields) {
        const busGrid_c::Axis_e axis = grid.Find(X, fields.Text(0)) >= 0 ? X : Y;
        const int line = grid.Find(axis, fields.Text(0)), other = grid.Find(busGrid_c::Across(axis), fields.Text(3));
        const int lower = grid.Find(Levels, fields.Text(1)), upper = grid.Find(Levels, fields.Text(2));
        if (std::min({line, other, lower, upper}) < 0) return;
        // A column is found by its lower and upper points, so the topmost level, where none can
        // start, is left out.
        for (int level = lower; level <= upper && level < grid.Last(Levels); ++level)
            if (Member_s* const column =
                    members[Column].Find(grid.PointAt(axis, line, other, level), grid.PointAt(axis, line, other, level + 1)))
                column->angle = fields.Number(5).value_or(0);
    }

    void CreateMember(Kind_e kind, const Member_s& member) {
        const Section_s* const section = FindSection(kind, member.section);
        if (!section) return;
        const Vector_c &a = grid[member.start], &b = grid[member.end];
        if (kind != Brace) return CreatePart(kind, member.section, *section, member.level, a, b, member.angle);
        const auto diagonal = [&](const Vector_c& from, const Vector_c& to) {
            CreatePart(kind, member.section, *section, member.level, from, to);
            // The second part has its ends swapped, so that the two lie on opposite sides of the
            // diagonal.
            if (isDouble(*section)) CreatePart(kind, member.section, *section, member.level, to, from);
        };
        // 1 and 4 make both diagonals, 2 only the first and 3 only the other one; any other value
        // makes none. Together with a double shape, 1 gives four parts.
        const int arrangement = section->arrangement;
        if (arrangement == 1 || arrangement == 2 || arrangement == 4) diagonal(a, b);
        if (arrangement == 1 || arrangement == 3 || arrangement == 4) diagonal(grid[member.otherStart], grid[member.otherEnd]);
    }

    void PlaceCantilevers(const busFields_c& fields) {
        const int lower = grid.Find(Levels, fields.Text(0)), upper = grid.Find(Levels, fields.Text(1));
        const busGrid_c::Axis_e axis = grid.Find(X, fields.Text(2)) >= 0 ? X : Y;
        const int first = grid.Find(axis, fields.Text(2)), last = grid.Find(axis, fields.Text(3)),
                  other = grid.Find(busGrid_c::Across(axis), fields.Text(4));
        if (std::min({lower, upper, first, last, other}) < 0) return;
        // Field 5 is the section of a cantilever that points backwards. Only if it is blank or 0
        // does field 6 count, for one that points forwards.
        const int back = fields.Integer(5).value_or(0), number = back ? back : fields.Integer(6).value_or(0);
        const Section_s* const section = FindSection(Cantilever, number);
        if (!section) return;
        const double length = section->d[5] * 10, angle = fields.Number(7).value_or(0) * std::numbers::pi / 180;
        // A length of 150 at 30 degrees goes about 1299 along the line and 750 up. Pointing
        // backwards reverses only the part along the line.
        const double along = (back ? -length : length) * std::cos(angle);
        const Vector_c way{axis == X ? 0 : along, axis == X ? along : 0, length * std::sin(angle)};
        for (int level = lower; level <= upper; ++level)
            for (int line = first; line <= last; ++line) {
                const Vector_c& start = grid[grid.PointAt(axis, line, other, level)];
                if (HasRoom(cantilevers)) cantilevers.push_back({number, section, level, start, start + way});
            }
    }

    void CreatePart(Kind_e kind, int number, const Section_s& section, int level, const Vector_c& start, const Vector_c& end,
                    double angle = 0) {
        std::string profile = profileOf(kind, number, section);
        qz_convert_name_back(profile, profiles);
        qz_part_attributes_t attributes;
        // Joins prefix and first number with a backslash: without parameters, parts get P\1 and
        // assemblies A\1.
        const auto series = [&](const char* prefix, const char* start, const char* usual) {
            const std::string text = qzTextParameter(Parameter(kind, prefix), macro);
            return (text.empty() ? usual : text) + "\\" + std::to_string(qzIntParameter(Parameter(kind, start), macro, 1));
        };
        attributes.partSeries = series("PartPrefix", "PartStart", "P");
        attributes.assemblySeries = series("APrefix", "AStart", "A");
        attributes.name = qzTextParameter(Parameter(kind, "Name"), macro);
        if (attributes.name.empty()) attributes.name = kinds[kind].name;
        attributes.group = qzIntParameter(Parameter(kind, "Class"), macro, kinds[kind].group);
        // Found in two steps: the level and the kind give a number, and this gives the name.
        attributes.material = materialNames[levelMaterials[level][kind]];
        db_place_s& place = attributes.place;
        // Columns get 0, except for those of shape 1, which get 1 like all other kinds.
        place.rotation = kind == Column && section.shape != 1 ? 0 : 1;
        place.rotationOffset = angle;
        if (kind == Brace && isDouble(section)) place.plane = 2;  // back to back
        if ((kind == Girder || kind == Cantilever) && beamsBehind) place.depth = 2;
        // An empty profile is counted as failed without qz_beam being called.
        failed += profile.empty() || !qz_beam(attributes, profile, start, end);
    }

    const int macro;
    const bool beamsBehind;  // girders lie below their lines
    busFile_c& file;
    qz_conversion_table_t& profiles;
    busGrid_c grid;
    std::map<int, std::string> materialNames;
    // Level indexes stay below 50 because SetCounts limits them with mostLines; the two sizes have
    // to change together.
    std::array<std::array<int, 4>, 50> levelMaterials;  // numbers, by kind
    std::array<std::map<int, Section_s>, 4> sections;
    std::array<Members_c, 3> members;
    std::vector<Cantilever_s> cantilevers;
    bool isTooLarge = false;
    std::array<bool, 4> isUndefined{};  // a section that a member has
    int failed = 0;
};

// Always gives 0, so that bus_import can end with the message and its result in one statement.
int refuse(const char* why, const char* message) {
    logPrintf(1, "%s\n", why);
    msgShowMessageDialog("info", message);
    return 0;
}

}  // namespace

int bus_import(int macro) {
    std::string path;
    const std::optional<std::string> content = qz_open_model_file(qzTextParameter("filename", macro), path);
    if (!content) return refuse("Error opening Bus import file", "error_opening_bus_import_file");
    qz_conversion_table_t profiles, materials;
    if (!qz_read_conversion_file(macro, busFormat, materials, "material"))
        return refuse("Error reading material conversion file", "error_reading_mat_conv_file");
    if (!qz_read_conversion_file(macro, busFormat, profiles, "profile"))
        return refuse("Error reading profile conversion file", "error_reading_prof_conv_file");

    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    busFile_c file(*content);
    // The building keeps references to file and profiles, so both are declared before it.
    Building_c building(macro, file, profiles, materials);
    const qzPlan_c plan(macro);
    if (!building.Read()) {
        logPrintf(1, "Error: The numbers of spans and stories or the heights of the stories are incomplete\n");
        return qzFailToRead(path, "its numbers of spans and storeys, or the heights of the storeys, are incomplete");
    }
    // Checked before Create, so a file that is too large leaves no members behind.
    if (building.IsTooLarge()) return qzFailToRead(path, "it has more members than a model can hold");
    building.Create();
    // Parts that failed don't undo the others: the import reports their number and still returns
    // 1.
    if (building.Failed()) {
        std::printf("Warning: %d parts not transferred\n", building.Failed());
        qzFail(qzPartsMissing);
    }
    return 1;
}
