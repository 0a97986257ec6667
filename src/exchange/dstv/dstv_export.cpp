/*
 * Writes an analysis model as a DSTV file, a text of numbered entities that refer to each other by
 * "#" and number. dstv_export() checks the version and gives fem_run_export() a callback, in which
 * a Writer_c appends header, nodes, materials, sections and elements in turn. What comes from the
 * model is numbered by its id there plus `base`, which Vertices() raises from version 2 on and
 * which must be settled before such an entity is written. Members that lack an end node are left
 * out, and their count goes back to the caller.
 */
#include <algorithm>
#include <cstdio>
#include <set>

#include "base/model_library.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/service_records.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/dstv/dstv_file.h"
#include "exchange/exchange_formats.h"
#include "exchange/fem/fem_dates.h"
#include "exchange/fem/fem_export_run.h"
#include "exchange/fem/fem_geometry.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "intakor/step.h"
#include "misc/name_conversion.h"

using tools::FormatText;

namespace {

std::string reference(int id) { return "#" + std::to_string(id); }
// Each unset attribute brings its own comma, so this follows a value directly: nothing(3) is
// ",$,$,$" and nothing(0) is empty.
std::string nothing(int count) {
    std::string text;
    while (count-- > 0) text += ",$";
    return text;
}
std::string numbers(const Vector_c& v) { return FormatText("%f,%f,%f", v.x, v.y, v.z); }

// Type 4 gives "U"; 0, negative types and those beyond the table fall back on "SO".
std::string_view sectionType(const std::string& profile) {
    constexpr std::string_view words[] = {"SO", "I", "L", "Z", "U", "B", "RU", "RO", "M", "C", "T"};
    const int type = model::GetProfileSize(profile).type;
    return words[type > 0 && type < std::ssize(words) ? type : 0];
}

// Reads dstvPositions backwards: depth 1 with plane 2 is "PYPZ". A pair that is not in the table
// becomes "M".
std::string_view positionWord(const fem_member_t& member) {
    for (const auto& [word, depth, plane] : dstvPositions)
        if (depth == member.depth && plane == member.plane) return word;
    return "M";
}

// Good for one file: `base`, `running` and the count of left out members change while it writes,
// so Write() is to be called once. The model and the output are held by reference and must outlive
// it.
class Writer_c {
public:
    Writer_c(const fem_database_c& fem, int macro, std::string file, int version, OutputFile_c& text)
        : fem(fem), file(std::move(file)), version(version), isLocated(qzIntParameter("element_reference", macro, 0) != 0), text(text) {
        qz_read_conversion_file(macro, dstvFormat, profiles, "profile");
        qz_read_conversion_file(macro, dstvFormat, materials, "material");
        hasProject = models().GetProject(project);
    }

    void Write() {
        text += version ? "ISO-10303-21;\n\n" : "STEPSTEEL-START;\n\n";
        version < 2 ? ShortHeader() : FileHeader();
        text += "DATA;\n";
        if (version >= 2) {
            Project();
            Substructure();
            Vertices();
        }
        Nodes();
        Materials();
        CrossSections();
        Elements();
        if (version == 1) {
            // `base` is 0 in this version, and `running` starts at 1 and rises with each entity
            // begun: after 20 entities this line is #21.
            const int id = running + base;
            text += FormatText("#%d=!HIGHEST_IDENTIFIER(%d,'%s',%d);\n", id, id, date.c_str(), id);
        }
        text += version ? "ENDSEC;\n\nEND-ISO-10303-21;\n" : "ENDSEC;\n\nSTEPSTEEL-END;\n";
    }
    int NotTransferred() const { return notTransferred; }

private:
    std::string Quoted(std::string text) const {
        // The cast keeps umlauts: where char is signed they are negative, and would be blanked
        // along with the control characters.
        std::ranges::replace_if(
            text, [](char c) { return (unsigned char)c < ' '; }, ' ');
        if (version) return "'" + step::EncodeText(text) + "'";
        std::string result = "'";  // the first version is no STEP file: it has no signs for umlauts
        // Quotes and backslashes are doubled, so that a quote inside does not end the text: 5'6
        // becomes 5''6.
        for (const char c : text) result.append(c == '\'' || c == '\\' ? 2 : 1, c);
        return result + "'";
    }
    std::string Text(int number) const { return hasProject ? project.text[number - 1] : ""; }

    void ShortHeader() {
        // "frame.stp" is written as "frame". A name that is nothing but the ending stays whole,
        // and so does any name if there is no project.
        const bool isStep = hasProject && file.size() > 4 && (file.ends_with(".stp") || file.ends_with(".STP"));
        text += "HEADER;\nDATE('" + date + "');\n";
        if (hasProject) text += "AUTHOR(" + Quoted(Text(6)) + ");\nORGNZ(" + Quoted(Text(3)) + ");\n";
        text += "SYSTEM('VorskGirdex " + unx_get_version_text() + "');\nFNAME(" + Quoted(isStep ? file.substr(0, file.size() - 4) : file) +
                ");\n";
        if (hasProject) {
            // Three texts share one pair of quotes, so each is encoded by itself and stripped of
            // its own quotes before they are joined.
            const auto inner = [&](int number) { return Quoted(Text(number)).substr(1, Quoted(Text(number)).size() - 2); };
            text += "BUILDING_SITE(" + Quoted(Text(5)) + ");\n";
            text += "SPECIFICATION(\n'" + inner(1) + "\\N\n" + inner(2) + "\\N\n" + inner(4) + "');\n";
        }
        text += "ENDSEC;\n\n";
    }

    void FileHeader() {
        // Index 0 belongs to version 2; the range check in dstv_export() keeps the index within
        // the array.
        constexpr const char* schemas[] = {"'DATA_SECTION_SCHEMA_10_98'", "('DATA_SECTION_SCHEMA_1_99')", "('DATA_SECTION_SCHEMA_3_99')"};
        const std::string system = Quoted("VorskGirdex " + unx_get_version_text());
        text += "HEADER;\nFILE_DESCRIPTION(('VorskGirdex DSTV-PSS Data Exhange'),'1(IN)/1(OUT)/3(IN)/3(OUT)');\n";
        text += "FILE_NAME(" + Quoted(file) + ",'" + moment + "',(" + Quoted(Text(6)) + "),(" + Quoted(Text(3)) + ")," + system + "," +
                system + "," + Quoted(Text(6)) + ");\nFILE_SCHEMA(" + schemas[version - 2] + ");\nENDSEC;\n\n";
    }

    void Project() {
        // Without a project a dash stands in, so #1 to #4 are written in any case.
        const auto value = [&](const std::string& known) { return Quoted(hasProject ? known : "-"); };
        text += "#1=OWNER(" + value(Text(2)) + ");\n#2=BUILDING_SITE(" + value(Text(5)) + ");\n#3=ARCHITECT(" + value(Text(6)) + ");\n";
        text += "#4=SPECIFICATION(" + value("Nr=" + Text(1) + ",Info1=" + Text(4) + ",Info2=" + Text(9)) + ");\n";
    }

    void Vertex(int id, const Vector_c& p) { text += reference(id) + "=VERTEX($," + numbers(p) + ",$);\n"; }

    void Substructure() {  // the plane that all coordinates are in
        Vertex(5, {});
        Vertex(6, {1, 0, 0});
        Vertex(7, {0, 1, 0});
        // The 8 must agree with the constant `substructure`: nodes refer to it, and the vertices
        // are numbered on from it.
        text += "#8=SUBSTRUCTURE(1,.THREE_DIM.,'',#5,#6,#7);\n";
    }

    void Vertices() {
        int id = substructure;
        // Indexed by node id, hence one longer than the largest id.
        vertices.resize(fem.nodes.Largest() + 1);
        for (const fem_node_t& node : fem.nodes) Vertex(vertices[node.id] = ++id, node.p);
        // With 3 nodes the vertices are #9 to #11 and `base` is 11, so the node with id 1 becomes
        // #12.
        base = id;
    }

    // "#12=!NODE(1,'05.03.2024'": up to its version's leading fields
    std::string Begin(int id, const char* name, int number) {
        std::string start = reference(id + base) + (version < 2 ? "=!" : "=") + name + "(";
        // Version 1 has one count over all entities, whereas `number` starts again for each kind.
        if (version == 1) start += std::to_string(running++) + ",";
        return start + std::to_string(number) + (version < 2 ? ",'" + date + "'" : "");
    }
    std::string BeginNamed(int id, const char* name, const char* shortName, int number) {
        if (version < 2) return Begin(id, name, number);
        return FormatText("#%d=%s('VorskGirdex_%s_%s%d',%d,'%s'", id + base, name, moment.c_str(), shortName, number, number,
                          moment.c_str());
    }

    void Nodes() {
        std::set<int> held;  // by members: the others only tell how these are turned, for which later versions have the vertices
        for (const fem_member_t& member : fem.members) held.insert(std::begin(member.nodes), std::end(member.nodes));
        int number = 0;
        for (const fem_node_t& node : fem.nodes) {
            if (version >= 2 && !held.contains(node.id)) continue;
            // `number` counts the nodes written and has no gaps; the entity number follows the id,
            // so a skipped node leaves its number unused.
            text += BeginNamed(node.id, "NODE", "NODE", ++number);
            text += version < 2 ? ",$,(" + numbers(node.p) + "));\n"
                                : "," + reference(substructure) + "," + reference(vertices[node.id]) + ");\n";
        }
    }

    void Materials() {
        int number = 0;
        for (const fem_name_t& material : fem.materials) {
            std::string name = material.name;
            qz_convert_name(name, materials);
            text += Begin(material.id, "MATERIAL", ++number) + "," + Quoted(name) + nothing(8) + ");\n";
        }
    }

    void CrossSections() {
        int number = 0;
        for (const fem_name_t& section : fem.sections) {
            std::string name = section.name;
            qz_convert_name(name, profiles);
            // The type is looked up by the section's own name, not by the converted one, which is
            // meant for the receiving program.
            text += Begin(section.id, "CROSS_SECTION", ++number) + ",." + std::string(sectionType(section.name)) + ".,$," + Quoted(name) +
                    nothing(version ? 46 : 45) + ");\n";
        }
    }

    void Elements() {
        int number = 0, eccentricities = 0;
        // Nodes, members, sections and materials share one range of ids, so additional entities
        // start above the largest of them.
        int free = std::max({fem.nodes.Largest(), fem.members.Largest(), fem.sections.Largest(), fem.materials.Largest()}) + 1;
        std::string shifts;  // they follow all elements
        for (const fem_member_t& member : fem.members) {
            if (!fem_member_end_node(fem, member, 0) || !fem_member_end_node(fem, member, 1)) {
                ++notTransferred;
                continue;
            }
            ++number;
            const std::string section = reference(member.section + base), material = reference(member.material + base);
            int location = 0, orientation = 0;
            // Below version 2, or if the macro asks for it, the member and its location become
            // entities of their own and the element points to the location. Otherwise the element
            // itself names section, material and orientation.
            if (version < 2 || isLocated) {
                Member(free, number, member, section, material);
                // Member() uses two numbers, the member's and then the location's: with `free` 40
                // and `base` 11 they are #51 and #52, and `free` goes on at 42.
                location = free + 1 + base;
                free += 2;
            } else if (const fem_node_t* node = fem.nodes.Find(member.orientationNode)) {
                Vertex(orientation = free++ + base, node->p);
            }
            text += BeginNamed(member.id, "ELEMENT", "EL", number) + ",.BEAM.,(" + reference(member.nodes[0] + base) + "," +
                    reference(member.nodes[1] + base) + ")";
            // The location already holds the offsets, so no eccentricities follow for such an
            // element.
            if (location) {
                text += ",$,$," + reference(location) + nothing(version ? 3 : 17) + ");\n";
                continue;
            }
            text += "," + (orientation ? reference(orientation) : "$") + ",$,$," + section + "," + section + "," + material + ");\n";
            const std::array<Vector_c, 2> shift = fem_member_eccentricities(fem, member);
            // Ends shifted by no more than 0.0001 along each axis get no entity. The lines are
            // kept without a number, because `free` may still rise with the members to come.
            for (const int end : {0, 1})
                if (std::max({std::abs(shift[end].x), std::abs(shift[end].y), std::abs(shift[end].z)}) > 0.0001)
                    shifts += FormatText("=ELEMENT_ECCENTRICITY(%d,.WCS.,#%d,#%d,", ++eccentricities, member.id + base,
                                         member.nodes[end] + base) +
                              numbers(shift[end]) + ");\n";
        }
        TextLines(shifts, free);
    }

    // Every line must end with a line break: without one, find() gives npos, adding 1 wraps to 0,
    // and the loop starts over.
    void TextLines(const std::string& lines, int id) {
        for (size_t begin = 0, end; begin < lines.size(); begin = end) {
            end = lines.find('\n', begin) + 1;
            text += reference(id++ + base) + lines.substr(begin, end - begin);
        }
    }

    void Member(int id, int number, const fem_member_t& member, const std::string& section, const std::string& material) {
        text +=
            Begin(id, "MEMBER", number) + "," + section + "," + material + ",$," + Quoted(member.partSeries) + "," + Quoted(member.name);
        text += version < 2 ? nothing(4) + ");\n" : FormatText(",LAENGEN_TYP(%f)", member.length) + nothing(3) + ");\n";

        const auto [start, end] = fem_member_local_offsets(fem, member);
        // Node 0 means none and is written as "$". Versions below 2 point to the node entity,
        // later ones to its vertex.
        const auto place = [&](int node) { return !node ? "$" : reference(version < 2 ? node + base : vertices[node]); };
        text += BeginNamed(id + 1, "MEMBER_LOCATION", "ML", number) + "," + reference(id + base) + nothing(version ? 3 : 1);
        for (const int node : {member.nodes[0], member.nodes[1], member.orientationNode}) text += "," + place(node);
        text += ",." + std::string(positionWord(member)) + ".,0.0,";
        // From version 1 on come both x offsets, then y and z of the start: (10,0,-50) and
        // (-20,0,-50) give 10, -20, 0, -50. Version 0 has the start alone.
        text += version ? FormatText("%f,%f,%f,%f,$);\n", start.x, end.x, start.y, start.z) : numbers(start) + ");\n";
    }

    static constexpr int substructure = 8;
    const fem_database_c& fem;
    // Taken once, so that all time stamps in a file agree. `moment` is built from `date` and has
    // to stay declared after it.
    const std::string file, date = fem_date_text(), moment = date + "T" + fem_time_text();
    const int version;
    const bool isLocated;
    bool hasProject = false;
    db_project_c_tag project;
    qz_conversion_table_t profiles, materials;
    std::vector<int> vertices;  // of nodes
    int base = 0, running = 1, notTransferred = 0;
    OutputFile_c& text;
};

}  // namespace

int dstv_export(int macro) {
    // A macro without this parameter writes version 0.
    const int version = qzIntParameter("version", macro, 0);
    if (version < 0 || version > lastDstvVersion) {
        std::puts("\aIllegal file. Nothing exported.");
        return qzFail(qzNoFileName);
    }
    return fem_run_export(macro, [macro, version](const fem_database_c& fem, const std::string& file, OutputFile_c& out, int& left) {
        Writer_c writer(fem, macro, file, version, out);
        writer.Write();
        left = writer.NotTransferred();
        return true;
    });
}
