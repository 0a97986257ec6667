// Files of the three sections KNOTEN, QUERSCHNITTE and ELEMENTE, in any order: nodes, cross sections and elements.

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
#include "exchange/fem/fem_database.h"
#include "misc/name_conversion.h"

namespace {

constexpr int knotenFormat = 15;  // of the files with names

// Gathers nodes and cross sections in tables, then tries to make a beam for each element that
// refers to them. Read does the whole work in one call, so the counters and flags behind the small
// getters have their final values only after it.
class Reader_c {
public:
    explicit Reader_c(int macro) {
        qz_read_conversion_file(macro, knotenFormat, profiles, "profile");
        qz_read_conversion_file(macro, knotenFormat, materials, "material");
    }

    bool Read(std::string_view content) {  // false: there are no elements, or the file could not be read to its end
        SignificantLines_c lines(content);
        // Element lines wait here until the whole file has been read, because they may stand
        // before the nodes and sections that they name. The views point into content, which must
        // therefore outlive the call.
        std::vector<std::string_view> elements;
        std::string section;
        for (std::string_view line; lines.Next(line);) {
            const std::string_view word = line.substr(0, line.find_first_of(" \t"));
            if (word == "KNOTEN;" || word == "QUERSCHNITTE;" || word == "ELEMENTE;" || word == "ENDE;") {
                // Behind ENDE; the section matches none of the three tests below, so lines there
                // are passed over unless another heading follows. A heading counts only with its
                // semicolon directly behind the word.
                section = word;
                hasElements |= word == "ELEMENTE;";
                hasEnd |= word == "ENDE;";
                continue;
            }
            if (section == "KNOTEN;") Node(line);
            if (section == "QUERSCHNITTE;") Section(line);
            if (section == "ELEMENTE;") elements.push_back(line);
        }
        // This also runs when a line was too long: the elements gathered before that line are
        // still handed over, and only then does the result tell that the file was cut.
        qzMakeParts(elements, [&](std::string_view line) { return Element(line); });
        return hasElements && !lines.IsCut();
    }
    bool IsWhole() const { return refused == 0 && notFound == 0; }
    int NotFound() const { return notFound; }
    bool HasElements() const { return hasElements; }
    bool HasEnd() const { return hasEnd; }

private:
    void Node(std::string_view line) {
        // SignificantLines_c gives out no empty line, so substr(1) stays in range. "K12" gives the
        // number 12; a line without a number there is passed over and not counted.
        FieldReader_c fields(line.substr(1));  // a letter stands in front of the number
        fem_node_t node;
        if (!fields.Read(node.id)) return;
        if (!fields.Read(node.p.x, node.p.y, node.p.z)) return Refuse("point", node.id);
        nodes.Insert(node);
    }
    void Section(std::string_view line) {
        FieldReader_c fields(line);
        fem_name_t section;
        std::string other, another;
        if (!fields.Read(section.id)) return;
        // The last two words are read only to make sure that the line has them.
        if (!fields.Word(section.name) || !fields.Word(section.foreignName) || !fields.Word(other) || !fields.Word(another))
            return Refuse("section", section.id);
        qz_convert_name_back(section.name, profiles);
        sections.Insert(section);
    }
    // Gives the new part, or 0 if there is none. A line that doesn't begin with a number is passed
    // over silently, while one with a number but faulty fields is refused and counted. The three
    // fields read into word are not used further.
    int Element(std::string_view line) {
        FieldReader_c fields(line);
        int id = 0, start = 0, end = 0, third = 0, section = 0, unused = 0;
        double angle = 0, depth = 0, plane = 0;
        std::string word, material, position;
        if (!fields.Read(id)) return 0;
        if (!fields.Word(word) || !fields.Word(material) || !fields.Word(word) || !fields.Read(start, end, third, section, angle, unused) ||
            !fields.Word(position) || !fields.Word(word) || !fields.Read(depth, plane)) {
            Refuse("Element", id);
            return 0;
        }
        qz_convert_name_back(material, materials);
        qz_part_attributes_t attributes;
        attributes.partSeries = "M\\1";
        attributes.material = material;
        attributes.group = 1;
        attributes.place.rotation = 2;
        attributes.place.rotationOffset = angle;
        // One letter sets both plane and depth: "V" gives plane 1 and depth 2, "H" 2 and 2, "M" 0
        // and 0, "O" 0 and 1. Any other text gives 0 and 2.
        attributes.place.plane = position == "V" ? 1 : position == "H" ? 2 : 0;
        attributes.place.depth = position == "M" ? 0 : position == "O" ? 1 : 2;
        attributes.place.planeOffset = plane;
        attributes.place.depthOffset = depth;
        const int part = Create(attributes, sections.Find(section), nodes.Find(start), nodes.Find(end), nodes.Find(third));
        if (!part) std::printf("Warning: Element  %d not inserted to fem_database.\n", id);
        return part;
    }
    // The pointers are null where a table has no such number. Missing nodes, sections and profiles
    // raise notFound, whereas a beam that could not be made raises refused; either one makes
    // IsWhole false.
    int Create(const qz_part_attributes_t& attributes, const fem_name_t* section, const fem_node_t* start, const fem_node_t* end,
               const fem_node_t* third) {
        component::qz_profile_data_t data;
        if (!section || !start || !end || !third) {
            ++notFound;
            return 0;
        }
        if (!ucmdGetProfileData(section->name.c_str(), data)) {
            qz_count_unknown_names(section->name, attributes.material);
            ++notFound;
            return 0;
        }
        const qz_point_c a = start->p, b = end->p, towards = third->p;
        const geometry::SystemScope own(geometry::Current());
        // The third node only helps to set the plane, and the beam runs from a to b. The plane has
        // to be set before qz_beam is called.
        qz_set_plane(a, b, towards);
        const int part = qz_beam(attributes, section->name, a, b);
        refused += !part;
        return part;
    }
    void Refuse(const char* what, int id) {
        std::printf("Warning: %s %d not correct in import file.\n", what, id);
        ++refused;
    }

    qz_conversion_table_t profiles, materials;
    fem_table_c<fem_node_t> nodes;
    fem_table_c<fem_name_t> sections;
    int refused = 0, notFound = 0;
    bool hasElements = false, hasEnd = false;
};

}  // namespace

int monorail_import(int macro) {
    const std::string name = qzTextParameter("filename", macro);
    std::string path;
    const std::optional<std::string> content = qz_open_model_file(name, path);
    if (!content) {
        std::puts("Illegal file or file not found. Nothing imported.");
        return qzFail(name.empty() ? qzGiveFileName : qzFileNotRead);
    }
    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    Reader_c reader(macro);
    if (!reader.Read(*content)) {
        std::puts("Warning: parts not transferred");
        // Read answers false for two reasons, and HasElements tells them apart: with a section
        // ELEMENTE the file was cut at a line that was too long.
        return reader.HasElements() ? qzFail(qzPartsLeftOut) : qzFailToRead(path, "it has no section ELEMENTE");
    }
    // A missing ENDE; is only worth a warning; the parts are kept and the result doesn't depend on
    // it.
    if (!reader.HasEnd()) qzWarnWithoutEnd();
    std::puts(" Database created OK");
    if (reader.NotFound()) std::printf(" , but %d profiles not not found\n", reader.NotFound());
    return reader.IsWhole() || qzFail(qzProfilesNotFound);
}
