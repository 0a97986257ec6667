// Cards of 80 columns. What stands on them is known by its columns, which count from 1.

#include <algorithm>
#include <cstdio>
#include <map>

#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/api/sections.h"
#include "exchange/api/text_fields.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_parts.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

using geometry::Cross, geometry::Distance, geometry::Normalised;

namespace {

constexpr int sacsFormat = 7;  // of the files with names
// Profile of a segment whose section is not known. Profile() also compares the name it makes for a
// tube with this one, and counts a dummy when the two are equal.
constexpr char thinBar[] = "D9";

struct Units_s {
    std::string_view name;
    double length, size, stress;  // mm, mm, N/mm²
};
// The first row is the default as well, so its place matters. Under "EN" a length of 10 becomes
// 3048 mm and a size of 2 becomes 50.8 mm.
constexpr Units_s unitSystems[] = {{"EN", 304.8, 25.4, 6.895}, {"MN", 1000, 10, 10}, {"ME", 1000, 10, 0.0981}};

class Card_c {
public:
    // The card keeps a view, not a copy, so the text it was cut from must outlive it. The cut lies
    // beyond column 80 because Group() reads a field that ends in column 83.
    explicit Card_c(std::string_view line = {}) : line(line.substr(0, 84)) {}

    // Both ends are included: Columns(14, 15) gives two characters. A line that ends before the
    // field gives an empty view, where substr() alone would throw, and one that ends inside it
    // gives what is there.
    std::string_view Columns(size_t first, size_t last) const {
        return first > line.size() ? std::string_view() : line.substr(first - 1, last - first + 1);
    }
    std::string Word(size_t first, size_t last) const {
        std::string word;
        FieldReader_c(Columns(first, last)).Word(word);
        return word;
    }
    bool Number(size_t first, size_t last, double& value) const {  // false for a blank field, and the value is 0
        const std::string word = Word(first, last);
        value = tools::ReadNumber(word).value_or(0);
        // Values beyond ten million either way become 0, as does a word that is no number. Both
        // still count as given, since the result depends on the word alone; Section() relies on
        // that when it counts sizes.
        if (std::abs(value) > 1e7) value = 0;
        return !word.empty();
    }
    double Number(size_t first, size_t last) const {
        double value;
        Number(first, last, value);
        return value;
    }
    // Each field ends just before the next begins: Vector(12, 19, 26, 32) reads columns 12 to 18,
    // 19 to 25 and 26 to 32.
    Vector_c Vector(size_t x, size_t y, size_t z, size_t last) const { return {Number(x, y - 1), Number(y, z - 1), Number(z, last)}; }
    std::string Joint(size_t first, size_t last) const {  // "0A1" and "A1" are one
        const std::string name = tools::AsciiUpper(Word(first, last));
        // A name of zeros alone becomes empty. Read() stores no joint under an empty name, and
        // Member() takes an empty reference as none.
        return name.substr(std::min(name.find_first_not_of('0'), name.size()));
    }

    // Set by cardsOf(). It is empty on the blank card that Read() pairs with a member without
    // offsets; the fields of that card read as 0, so the member is not shifted.
    std::string keyword{};

private:
    std::string_view line;
};

std::vector<Card_c> cardsOf(std::string_view text) {  // that tell about the members
    std::vector<Card_c> cards;
    TextLines_c lines(text);
    for (std::string_view line; lines.Next(line);) {
        std::string word;
        if (!FieldReader_c(line).Word(word)) continue;
        for (const std::string_view keyword : {"OPTIONS", "SECT", "GRUP", "MEMBER", "JOINT"}) {
            const std::string_view rest = line.substr(std::min(line.find(word) + word.size(), line.size()));
            // The start of the word is enough, because the code in column 7 may touch the keyword,
            // as in "MEMBER1". A keyword with nothing but blanks after it is a heading and is
            // dropped. None of the keywords begins another, so a line gives one card at most.
            if (!word.starts_with(keyword) || rest.substr(0, 80).find_first_not_of(' ') == rest.npos) continue;
            // The offsets need a keyword of their own, else Read() would take them for another
            // member.
            cards.emplace_back(line).keyword = line.starts_with("MEMBER OFFSETS") ? "MEMBER OFFSETS" : std::string(keyword);
        }
    }
    return cards;
}

bool hasEnd(std::string_view text) {
    TextLines_c lines(text);
    for (std::string_view line; lines.Next(line);)
        if (std::string word; FieldReader_c(line).Word(word) && word == "END") return true;
    return false;
}

// One stretch of a member. A default one, the thin bar without a material over the whole length,
// serves members whose group is unknown.
struct Segment_s {
    std::string profile = thinBar, material{};
    double length = -1;  // below 0: shares what the others leave
};

// Read() fills the tables of sections, groups and joints and collects the members; Build() then
// puts each member into the fem database, cut into the segments of its group. Build() needs a
// finished Read(), and the counts of NotFound() and Dummies() are complete only after Build().
class Reader_c {
public:
    Reader_c(int macro, fem_database_c& fem) : macro(macro), fem(fem) {
        qz_read_conversion_file(macro, sacsFormat, profiles, "profile");
        qz_read_conversion_file(macro, sacsFormat, materials, "material");
    }

    // The cards are worked off in their order. OPTIONS changes the units of the cards after it,
    // and a GRUP finds just the SECT labels read before it. A false result ends the import, with
    // the reason in `why`.
    bool Read(const std::vector<Card_c>& cards, std::string& why) {
        for (size_t i = 0; i < cards.size(); ++i) {
            const Card_c& card = cards[i];
            if (card.keyword == "OPTIONS") Options(card);
            if (card.keyword == "SECT" && !Section(card, why)) return false;
            if (card.keyword == "GRUP" && !Group(card, why)) return false;
            // A coordinate is the sum of a large and a small unit: under "EN", 10 and 6 give 3048
            // + 152.4 = 3200.4 mm. If a name comes twice, the first card counts.
            if (card.keyword == "JOINT" && !card.Joint(6, 10).empty())
                joints.try_emplace(card.Joint(6, 10),
                                   card.Vector(12, 19, 26, 32) * units.length + card.Vector(33, 40, 47, 53) * units.size);
            // Offsets that belong to a member are passed over by the ++i below, so what arrives
            // here is a stray card. It is reported and ignored.
            if (card.keyword == "MEMBER OFFSETS") std::puts("Warning: MEMBER OFFSETS without a preceeding MEMBER line");
            if (card.keyword != "MEMBER") continue;
            const std::string_view offsets = card.Columns(7, 7);
            const bool hasOffsets = offsets == "1" || offsets == "2";
            // Lines of other kinds between the two cards do no harm, as cardsOf() has left them
            // out.
            if (hasOffsets && (i + 1 == cards.size() || cards[i + 1].keyword != "MEMBER OFFSETS")) {
                why = "Member offset not found!";
                return false;
            }
            members.push_back({card, hasOffsets ? cards[++i] : Card_c()});
        }
        if (!members.empty()) return true;
        why = "it has no members";
        return false;
    }

    void Build() {  // joints may follow the members
        for (const auto& [card, offsets] : members) Member(card, offsets);
    }
    int NotFound() const { return notFound; }
    int Dummies() const { return dummies; }
    bool HasUnits() const { return hasUnits; }  // else they were taken as English ones

private:
    void Options(const Card_c& card) {
        const std::string_view name = card.Columns(14, 15);
        const auto found = std::ranges::find(unitSystems, name, &Units_s::name);
        // It stays false without an OPTIONS card too, and sacs_import() then shows a dialog once
        // the parts are made.
        hasUnits = found != std::end(unitSystems);
        units = hasUnits ? *found : unitSystems[0];
        if (!hasUnits) std::printf("Warning: SACS OPTIONS: Unknown units definition '%s', using 'EN'\n", std::string(name).c_str());
    }

    // The conversion table may replace `name`, so the callers go on with the changed one. The
    // catalog is asked only when the table does not know the name.
    bool IsProfile(std::string& name) { return qz_convert_name_back(name, profiles) || qz_is_catalog_profile(name); }

    bool Section(const Card_c& card, std::string& why) {
        const std::string label = card.Word(6, 12), type = card.Word(16, 18);
        if (label.empty()) {
            why = "Illegal section label";
            return false;
        }
        std::string name = label;
        if (!IsProfile(name)) {
            // Columns at which the sizes begin, each field ending before the next entry: d[1] is
            // read from 50 to 55 and d[4] from 67 to 71. d[0] stays unused.
            const size_t ends[] = {50, 56, 61, 67, 72};
            double d[5] = {};
            int given = 0;
            for (int i = 1; i < 5; ++i) {
                given += card.Number(ends[i - 1], ends[i] - 1, d[i]);
                d[i] *= units.size;
            }
            // A blank field is 0, so the larger value is the one that was filled in. For TUB and
            // CON, 300, 200 and a wall of 10 give a name with both diameters, since each exceeds
            // two walls and the wall exceeds 0.5 mm; otherwise d[1] and the wall name a plain
            // tube.
            const double wall = std::max(d[2], d[4]), channelWall = std::max(d[3], d[4]);
            if (type == "WF" || type == "WFC" || type == "PLG")
                name = qz_name_i_profile(d[3], d[1], d[2], d[4]);
            else if (type == "TEE")
                name = qz_name_t_profile(d[1], d[2], d[4], d[3]);
            else if (type == "ANG")
                name = qz_name_l_profile(d[1], d[2], d[3]);
            else if (type == "CHL")
                name = qz_name_u_profile(d[1], d[2], channelWall);
            else if (type == "BOX")
                name = qz_name_box_profile(d[1], d[3], wall);
            else if (type == "PRI")
                name = qz_name_plate_profile(d[1], d[3]);
            else if (type == "TUB" || type == "CON")
                name = d[3] > 2 * wall && d[1] > 2 * wall && wall > 0.5
                           ? tools::FormatText("PD%.1f-%.1f%c%.1f", d[1], d[3], qz_parametric_profile_separator(), wall)
                           : qz_name_tube_profile(d[1], wall);
            else {
                why = "Unknown cross section type '" + type + "'";
                return false;
            }
            // Sizes of 0 count as given; the card is refused when the four fields are all blank. A
            // label that is itself a profile needs no sizes and does not get here.
            if (!given) {
                why = "Section '" + label + "' has no sizes";
                return false;
            }
        }
        sections.try_emplace(label, name);
        return true;
    }

    std::string Profile(const Card_c& card, const std::string& group) {
        const std::string label = card.Word(10, 16);
        if (const auto known = sections.find(label); known != sections.end()) return known->second;
        std::string name = label;
        // Without a label the GRUP card describes a tube itself: under "EN", 12.75 and 0.5 make
        // 323.85 by 12.7 mm. With an option set, a label that nobody knows is handed on as it is
        // and not counted as a dummy.
        if (label.empty()) {
            const double diameter = card.Number(18, 23) * units.size, wall = card.Number(24, 29) * units.size;
            if (diameter > 0)
                if (name = qz_name_tube_profile(diameter, wall); name != thinBar) return name;
        } else if (IsProfile(name) || optOptions_c::Get().GetBool("QZ_SACS_IMPORT_ACCEPT_ALL_PROFILES_IN_GRUP_DATA")) {
            return name;
        } else {
            std::printf("Warning: Section '%s' not found\n", label.c_str());
        }
        std::printf("Warning: Grup '%s' without section information\n", group.c_str());
        ++dummies;
        return thinBar;
    }

    std::string Material(double yieldStress) {
        // The stress with one decimal is the key of the conversion table: 36 under "EN" is 248.22
        // N/mm² and is looked up as "248.2". Without an entry the limit decides between two
        // materials, and a stress equal to the limit gets the strong one.
        std::string name = tools::FormatText("%.1f", yieldStress);
        if (qz_convert_name_back(name, materials)) return name;
        return qzTextParameter(qzDoubleParameter("yield_stress_limit", macro, 0) > yieldStress ? "weak_material" : "strong_material",
                               macro);
    }

    bool Group(const Card_c& card, std::string& why) {
        constexpr size_t most = 10;
        const std::string label = card.Word(6, 9);
        std::vector<Segment_s>& group = groups[label];
        // Cards with the same label add segments to one group, in the order in which they follow
        // each other from the start of a member. The eleventh stops the import.
        if (group.size() == most) {
            why = "Grup '" + label + "' has too many segments";
            return false;
        }
        const double length = card.Number(77, 83);
        // The comparison with 0.1 is made in the units of the file, before conversion. A blank or
        // tiny length becomes -1, which makes the segment share the rest.
        group.push_back({Profile(card, label), Material(card.Number(41, 45) * units.stress), length > 0.1 ? length * units.length : -1});
        return true;
    }

    const Vector_c* Joint(const std::string& name) {
        if (const auto found = joints.find(name); found != joints.end()) return &found->second;
        std::printf("Error: Node number %s not found\n", name.c_str());
        return nullptr;
    }

    void Member(const Card_c& card, const Card_c& offsets) {
        // Both joints are looked up before the test, so each missing one is printed, while the
        // member counts once.
        const Vector_c *from = Joint(card.Joint(8, 11)), *to = Joint(card.Joint(12, 15));
        if (!from || !to) return void(++notFound);
        Vector_c start = *from, end = *to;
        Vector_c d1 = offsets.Vector(36, 42, 48, 53) * units.size, d2 = offsets.Vector(54, 60, 66, 71) * units.size;
        const bool areLocal = card.Columns(7, 7) == "2";
        // Global offsets go first, because the axes below have to follow the shifted line. Local
        // ones must wait until those axes exist, and are then measured along the line between the
        // joints.
        if (!areLocal) {
            start += d1;
            end += d2;
        }

        const double beta = card.Number(36, 41) * std::numbers::pi / 180;
        const std::string reference = card.Joint(42, 45);
        Vector_c height = fem_height_direction(start, end, beta);
        const Vector_c x = Normalised(end - start);
        // The height turns towards the reference joint, as far as that is square to the member,
        // and then by beta about it. For a member along x with the joint above it, `up` is z, and
        // a beta of 90 degrees gives -y. A joint unknown or within 0.1 mm of the axis leaves the
        // height as it was.
        if (const Vector_c* towards = reference.empty() ? nullptr : Joint(reference)) {
            const Vector_c side = *towards - start, across = side - x * geometry::Dot(side, x);
            if (const Vector_c up = Normalised(across); geometry::Length(across) > 0.1)
                height = up * std::cos(beta) + Cross(x, up) * std::sin(beta);
        }
        const auto toGlobal = [&](const Vector_c& v) { return x * v.x + Cross(height, x) * v.y + height * v.z; };
        if (areLocal) {
            start += toGlobal(d1);
            end += toGlobal(d2);
        }

        const std::string name = card.Word(17, 19);
        const auto group = groups.find(name);
        if (group == groups.end()) {
            std::printf("Warning: member with dummy grup '%s'\n", name.c_str());
            ++dummies;
        }
        Segments(group == groups.end() ? std::vector<Segment_s>(1) : group->second, name, start, end, height);
    }

    // Those with a length begin at both ends; the others share the rest.
    void Segments(const std::vector<Segment_s>& group, const std::string& name, Vector_c start, Vector_c end, const Vector_c& height) {
        const Vector_c x = Normalised(end - start);
        // A member without a length has no direction to lay segments along, so it counts among
        // those not found.
        if (Distance(start, end) < 0.01) return void(++notFound);
        size_t first = 0, last = group.size();
        for (; first < last && group[first].length > 0; ++first) {
            const Vector_c next = start + x * group[first].length;
            Insert(group[first], name, start, next, height);
            start = next;
        }
        for (; last > first && group[last - 1].length > 0; --last) {
            const Vector_c next = end - x * group[last - 1].length;
            Insert(group[last - 1], name, next, end, height);
            end = next;
        }
        // With lengths of 1000, none, none and 500 on a member of 6000, the loops above take 1000
        // at the start and 500 at the end, and the two others get 2250 each. The maximum keeps the
        // divisor above 0 when no segment is left.
        const Vector_c share = (end - start) / double(std::max<size_t>(last - first, 1));
        for (; first < last; ++first, start += share) Insert(group[first], name, start, start + share, height);
    }

    void Insert(const Segment_s& segment, const std::string& name, const Vector_c& start, const Vector_c& end, const Vector_c& height) {
        fem_member_t member;
        member.section = fem.SectionOf(segment.profile);
        if (!segment.material.empty()) member.material = fem.MaterialOf(segment.material);
        member.nodes = {fem.NodeAt(start), fem.NodeAt(end)};
        // Each segment gets a node of its own for its orientation, set off from its start along
        // the height.
        member.orientationNode = fem.nodes.Insert({fem.NextFreeId(), start + height * 1000}).id;
        member.name = name;
        member.id = member.number = fem.NextFreeId();
        fem.members.Insert(std::move(member));
    }

    const int macro;
    fem_database_c& fem;
    Units_s units = unitSystems[0];
    qz_conversion_table_t profiles, materials;
    std::map<std::string, std::string> sections;  // label → profile
    std::map<std::string, std::vector<Segment_s>> groups;
    std::map<std::string, Vector_c> joints;
    std::vector<std::pair<Card_c, Card_c>> members;  // each with its offsets
    // notFound counts members with a missing joint or no length. dummies counts GRUP cards without
    // a section once, however many members use them, and also each member of an unknown group.
    int notFound = 0, dummies = 0;
    bool hasUnits = false;
};

}  // namespace

int sacs_import(int macro) {
    const std::string name = qzTextParameter("filename", macro);
    if (name.empty()) return qzFail(qzNoFileName);
    std::string path, why = "the file cannot be read";
    // The cards of the reader look into this text, so it has to stay until Build() is done.
    const std::optional<std::string> text = qz_open_model_file(name, path);
    fem_database_c fem;
    Reader_c reader(macro, fem);
    if (!text || !reader.Read(cardsOf(*text), why)) return qzFailToRead(path, why);

    // Holds to the end of the function, so the parts are created in the plane at the chosen
    // origin.
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    reader.Build();
    int failed = 0;
    const int made = fem_create_parts(macro, fem, failed);
    // Members that never reached the fem database are unknown to fem_create_parts() and are added
    // here.
    failed += reader.NotFound();
    if (!made) return qzFailToRead(path, "none of its members has a section and both joints");
    if (!hasEnd(*text)) qzWarnWithoutEnd();
    if (!reader.HasUnits()) msgShowMessageDialog("dialog_err", "file_without_unit_in_feet");
    if (failed) {
        // Missing parts outweigh dummy sections: if there are both, only the first is returned. A
        // missing END or missing units give a warning and leave the result alone.
        std::printf("Warning: %d parts not transferred\n", failed);
        return qzFail(qzPartsMissing);
    }
    std::puts(" Database created OK");
    if (!reader.Dummies()) return 1;
    std::printf(" , but %d dummy sections used\n", reader.Dummies());
    return qzFail(qzDummySections);
}
