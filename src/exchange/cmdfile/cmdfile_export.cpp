/*
 * Writes the analysis model as a text command file: joints, incidences, segments, sections,
 * materials, beta angles and eccentricities, in the fixed order of Write. The callback in
 * cmdfile_export may first combine segmented members; the constructor of Writer_c then reads the
 * name tables and groups the pieces of combined members. Apart from the joints, the blocks collect
 * lines in `text` under a title waiting in `head`, and Pass moves both to the output. The members
 * that get no incidence are counted in `left`.
 */
#include <unordered_map>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/profile_data.h"
#include "exchange/api/parameters.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_export_run.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_preparation.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

using tools::FormatText;

namespace {

constexpr int cmdfileFormat = 10;  // of the files with names
constexpr char stars[] = "$**************************************\n";

class Writer_c {
public:
    Writer_c(const fem_database_c& fem, int macro, OutputFile_c& out, int& left) : fem(fem), out(out), left(left) {
        qz_read_conversion_file(macro, cmdfileFormat, profiles, "profile");
        qz_read_conversion_file(macro, cmdfileFormat, materials, "material");
        for (const fem_member_t& member : fem.members)
            if (member.segment) chains[member.number].push_back(&member);
        // Segments and Assigned list the pieces in this order, so the order in fem.members does
        // not matter. The chains hold pointers into fem.members, which therefore must not grow or
        // be reordered while the writer lives.
        for (auto& [number, chain] : chains) std::ranges::sort(chain, {}, &fem_member_t::segment);
    }

    void Write(const std::string& file) {
        out += stars + ("$ START file: " + file + "\n") + stars + fem_project_lines("$") + stars + "ADDITIONS\n$\nUNITS MM N KG DEG\n$\n";
        Joints();
        // Each member belongs to just one of these two passes, so one that cannot be written is
        // counted once. An unknown profile has type 0, is no tube, and so is counted in the beam
        // pass.
        Incidences(true);
        Incidences(false);
        Segments();
        Sections(true);
        Sections(false);
        Assigned("MEMBER PROPERTIES", fem.sections, profiles, &fem_member_t::section);
        Block("MATERIAL PROPERTIES", [&] {
            for (const fem_name_t& material : fem.materials) text += Converted(material.name, materials) + "\n";
        });
        Assigned("MEMBER MATERIALS", fem.materials, materials, &fem_member_t::material);
        Beta();
        Eccentricities();
        out += std::string("\n") + stars + "$ END file: " + file + "\n" + stars;
    }

private:
    template <class Lines>
    void Block(const std::string& title, Lines lines) {  // without lines it has no title either
        // The title only waits here. If `lines` adds nothing, the next Block overwrites it; if it
        // adds much, the first Pass writes the title and later pieces follow without it.
        head = "\n$\n" + title + "\n$\n";
        lines();
        Pass();
    }
    void Pass() {  // piece by piece: fresh memory for all of a large model would cost more than the writing
        // Returning before `head` is cleared keeps the title waiting until there is a line to go
        // under it.
        if (text.empty()) return;
        out += head;
        out += text;
        head.clear();
        text.clear();
    }

    // An entry in the table wins. The catalog conversion is for profiles only, told apart by the
    // address of the table, so a material name with blanks comes back as it is.
    std::string Converted(std::string name, qz_conversion_table_t& table) const {
        const bool isConverted = qz_convert_name(name, table);
        if (isConverted || &table != &profiles || name.find(' ') == name.npos) return name;
        return models().ConvertProfileName(name);  // 12 1/4" has blanks, which end a name here; 311.15 has none
    }

    static bool IsTube(int type) { return type == 7 || type == 21; }
    int TypeOf(const fem_member_t& member) const {  // 0: the catalog does not know its profile
        const fem_name_t* const section = fem.sections.Find(member.section);
        return section ? model::GetProfileSize(section->name).type : 0;
    }

    template <class Line>
    void EachMember(Line line) {  // one that was combined counts once
        constexpr size_t piece = 1 << 16;
        for (const fem_member_t& member : fem.members) {
            // Segment 0 is a member that was not combined, 1 the first piece of a combined one;
            // pieces from 2 on are reached through `chains`.
            if (member.segment <= 1) line(member);
            // Tested after each member, so `text` can exceed 65536 characters by the lines of one
            // member.
            if (text.size() > piece) Pass();
        }
    }

    // Takes the pointer by reference because, for a member without segments, the span points at
    // the caller's own variable. That must outlive the span, hence the named `whole` in Assigned.
    std::span<const fem_member_t* const> PiecesOf(const fem_member_t* const& member) const {
        return member->segment ? std::span(chains.at(member->number)) : std::span(&member, 1);
    }

    void Joints() {
        // Indexed by node number, hence one more than the largest. Nodes that no member uses are
        // not written; with nodes 1, 2 and 5 and a member from 1 to 5, node 2 is dropped.
        std::vector<bool> used(fem.nodes.Largest() + 1);
        for (const fem_member_t& member : fem.members)
            for (const int node : member.nodes) used[node] = true;
        out += "\n$\nJOINT COORDINATES\n$\n";
        for (const auto& [id, p] : fem.nodes)
            if (used[id]) out += FormatText("%d  X %f  Y %f  Z %f\n", id, p.x, p.y, p.z);
    }

    void Incidences(bool areTubes) {
        Block(areTubes ? "MEMBER INCIDENCES TYPE TUBE" : "MEMBER INCIDENCES TYPE BEAM", [&] {
            EachMember([&](const fem_member_t& member) {
                const int type = TypeOf(member);
                if (IsTube(type) != areTubes) return;
                // Needs a known profile and a node at both ends; anything else adds to the count
                // of members left out.
                if (type && fem_member_end_node(fem, member, 0) && fem_member_end_node(fem, member, 1))
                    text += FormatText("%d %d %d\n", member.number, member.nodes[0], member.nodes[1]);
                else
                    ++left;
            });
        });
    }

    void Segments() {
        Block("MEMBER SEGMENT", [&] {
            EachMember([&](const fem_member_t& member) {
                if (!member.segment) return;
                text += std::to_string(member.number) + "  SEGMENT";
                // One line holds all pieces as pairs of number and length. Piece 2 gets the length
                // 0 whatever its own is: lengths of 500, 3000 and 700 are written as 500, 0 and
                // 700.
                for (const fem_member_t* piece : chains.at(member.number))
                    text += FormatText("  %d %f", piece->segment, piece->segment == 2 ? 0 : piece->length);
                text += "\n";
            });
        });
    }

    void Sections(bool areTubes) {
        Block(areTubes ? "SECTION PROPERTIES TYPE TUBE" : "SECTION PROPERTIES TYPE BEAM", [&] {
            for (const fem_name_t& section : fem.sections) {
                const int type = model::GetProfileSize(section.name).type;
                // Unknown profiles are skipped here as their members are in Incidences.
                if (!type || IsTube(type) != areTubes) continue;
                text += Converted(section.name, profiles);
                if (areTubes) {
                    const auto& values = gdGeometryDataProvider_c(0, 0).GetData(section.name).geometry.data.values;
                    const auto [start, end] = values[0];
                    const double wall = values[2][0];
                    // An end diameter of 0 means that there is no second one. 500 and 300 give a
                    // tapered tube, while 500 and 0, or 500 and 500.005, give a plain one. Both
                    // ends of a tapered tube get the same wall.
                    const bool isTapered = end > 0 && std::abs(end - start) >= 0.01;
                    text += isTapered ? FormatText("  OD1 %f  T1 %f  OD2 %f  T2 %f", start, wall, end, wall)
                                      : FormatText("  OD %f  T %f", start, wall);
                }
                text += "\n";
            }
        });
    }

    // The pointer to a field chooses whether sections or materials are assigned, so `names` and
    // `table` must be of the same kind as that field.
    void Assigned(const char* title, const fem_table_c<fem_name_t>& names, qz_conversion_table_t& table, int fem_member_t::*name) {
        Block(title, [&] {
            EachMember([&](const fem_member_t& member) {
                const fem_member_t* const whole = &member;
                for (const fem_member_t* piece : PiecesOf(whole))
                    if (const fem_name_t* row = names.Find(piece->*name)) {
                        const std::string converted = Converted(row->name, table);
                        // Only the part up to the first blank is the name: a table entry "P300 X
                        // Y" is assigned as "P300", though Sections writes it whole. Without a
                        // blank, find gives npos and substr keeps everything.
                        text += converted.substr(0, converted.find(' ')) + "  " + std::to_string(member.number);
                        text += piece->segment ? "  SEGMENT " + std::to_string(piece->segment) + "\n" : "\n";
                    }
            });
        });
    }

    void Beta() {
        Block("MEMBER BETA", [&] {
            EachMember([&](const fem_member_t& member) {
                // The angle comes in radians, but the file declares DEG. Angles within 0.01
                // degrees of zero get no line.
                const double degrees = fem_member_beta_angle(fem, member) * 180 / std::numbers::pi;
                if (std::abs(degrees) > 0.01) text += FormatText("%f  %d\n", degrees, member.number);
            });
        });
    }

    void Eccentricities() {
        Block("MEMBER ECCENTRICITIES", [&] {
            EachMember([&](const fem_member_t& member) {
                // For a combined member these fields are read from its first piece only, as
                // EachMember passes no other.
                if (!member.offsetKind && !member.depth && !member.plane) return;
                const auto [a, b] = fem_member_eccentricities(fem, member);
                text += FormatText("%d  BEGIN %f %f %f  END %f %f %f\n", member.number, a.x, a.y, a.z, b.x, b.y, b.z);
            });
        });
    }

    const fem_database_c& fem;
    OutputFile_c& out;
    int& left;
    qz_conversion_table_t profiles, materials;
    std::unordered_map<int, std::vector<const fem_member_t*>> chains;  // of combined members: by number, their pieces in order
    std::string head, text;                                            // what is not written yet
};

}  // namespace

int cmdfile_export(int macro) {
    return fem_run_export(macro, [macro](fem_database_c& fem, const std::string& file, OutputFile_c& out, int& left) {
        // Must come before the writer is built, since its constructor reads the segment numbers
        // and keeps pointers to the members.
        if (qzIntParameter("combine_segmented", macro, 0)) fem_combine_segmented_members(fem, true);
        Writer_c(fem, macro, out, left).Write(file);
        return true;
    });
}
