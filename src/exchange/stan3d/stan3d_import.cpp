// Files of STAN3D: blocks of nodes, sections, members and trusses, their fields separated by commas.

#include <cstdio>
#include <unordered_map>
#include <unordered_set>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "exchange/api/text_fields.h"
#include "exchange/exchange_formats.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "misc/name_conversion.h"

namespace {

constexpr int stan3dFormat = 22;  // of the files with names

// The fields are views into the line given to the constructor, so that text has to outlive the
// object. The readers of File_c copy the names they keep into strings.
class Fields_c {  // of a line; those behind its end are empty
public:
    // For a line that is empty or all blanks the search gives npos, with which substr would throw;
    // min turns it into the line's length and leaves an empty text.
    explicit Fields_c(std::string_view line) : fields(SplitFields(line.substr(std::min(line.find_first_not_of(' '), line.size())), ',')) {}

    std::string_view operator[](size_t i) const { return i < fields.size() ? fields[i] : std::string_view(); }
    double Number(size_t i) const { return Leading<double>((*this)[i]); }
    int Integer(size_t i) const { return Leading<int>((*this)[i]); }
    Vector_c Vector(size_t i) const { return {Number(i), Number(i + 1), Number(i + 2)}; }

private:
    template <class T>
    static T Leading(std::string_view field) {
        // A field without a number counts as 0, so a short line gives zeros instead of an error.
        return TakeNumber<T>(field).value_or(0);
    }
    std::vector<std::string_view> fields;
};

struct Section_s {
    std::string name, profile;
    int group = 0, type = 0;
};

struct Member_s {
    std::string section;
    int start = 0, end = 0;
    int kind = 0;  // 0: turned by an angle, the first of the values; else towards a point: 1 2 a node, 3 4 a place, 5 6 from the start
    Vector_c orientation;  // these values
};

// Read fills the tables and lists, the Find methods then resolve the names and numbers the members
// hold. A member may refer to a node or section that does not exist; this shows when it is looked
// up, not while reading.
class File_c {
public:
    explicit File_c(double scale) : scale(scale) {}

    // The outer loop takes the current line as a keyword, the inner one hands the lines after it
    // to the block's reader until one is refused. The refused line stays in place and is looked at
    // next as a possible keyword.
    bool Read(std::string_view content) {  // false: it ends without the word STOP
        TextLines_c lines(content);
        std::string_view line, block;
        for (bool isRead = lines.Next(line); isRead;) {
            if (!line.empty()) block = line.substr(0, 4);  // behind an empty line the block goes on
            if (block == "STOP") return true;
            const auto reader = block == "NODE"   ? &File_c::Node
                                : block == "SECT" ? &File_c::Section
                                : block == "MEMB" ? &File_c::Member
                                : block == "TRUS" ? &File_c::Truss
                                                  : nullptr;
            // Next has to come first in this condition: it steps past the keyword line, and in a
            // block without a reader it still moves on by one line, without which the outer loop
            // would not end.
            while ((isRead = lines.Next(line)) && reader && (this->*reader)(line)) {
            }
        }
        return false;
    }

    const Section_s* FindSection(const std::string& name) const {
        const auto found = sections.find(name);
        return found == sections.end() ? nullptr : &found->second;
    }
    const Vector_c* FindNode(int number) const {
        const auto found = nodes.find(number);
        // A number that was left out reads as 0 and so finds no node, even if a record stored one
        // under 0.
        return number < 1 || found == nodes.end() ? nullptr : &found->second;
    }

    std::vector<Member_s> members{}, trusses{};

private:
    // Each answers whether the line belongs to its block.
    static bool IsRecord(std::string_view line) {
        const size_t first = line.find_first_not_of(' ');
        return first != line.npos && line[first] >= '0' && line[first] <= '9';
    }
    bool Node(std::string_view line) {
        const Fields_c fields(line);
        if (!IsRecord(line)) return false;
        // With a scale of 1000 the line "7,1.5,0,3" stores node 7 at (1500, 0, 3000).
        nodes.try_emplace(fields.Integer(0), fields.Vector(1) * scale);
        return true;
    }
    bool Section(std::string_view line) {
        const Fields_c fields(line);
        if (fields[0].starts_with("MEMBER") || line.empty()) return false;
        // Sections begin with a name, so IsRecord can't tell them from headings. A line without a
        // comma is passed over as part of the block unless it opens another one.
        if (line.find(',') == line.npos) return !line.starts_with("TRUS") && !line.starts_with("STOP") && !line.starts_with("NODE");
        Section_s section{std::string(fields[0]), {}, fields.Integer(2), fields.Integer(3)};
        if (!fields[18].empty()) {
            // The text is taken from field 18 to the end of the line, because a quoted profile may
            // itself contain commas: "PL10,200" was split in two and is whole again here. The
            // offset is right only as long as the fields point into this same line.
            std::string_view quoted = tools::Trimmed(line.substr(fields[18].data() - line.data()));
            if (quoted.starts_with('"')) quoted.remove_prefix(1);
            if (quoted.ends_with('"')) quoted.remove_suffix(1);
            section.profile = quoted;
        }
        if (tools::Trimmed(section.profile).empty()) section.profile = section.name;
        sections.try_emplace(section.name, section);
        return true;
    }
    bool Member(std::string_view line) {
        const Fields_c fields(line);
        if (!IsRecord(line)) return false;
        members.push_back({std::string(fields[9]), fields.Integer(1), fields.Integer(2), fields.Integer(11), fields.Vector(12)});
        return true;
    }
    bool Truss(std::string_view line) {
        const Fields_c fields(line);
        if (!IsRecord(line)) return false;
        // Kind 0 with zero values is an angle of 0, so trusses can be created the same way as
        // members.
        trusses.push_back({std::string(fields[3]), fields.Integer(1), fields.Integer(2), 0, {}});
        return true;
    }

    const double scale;
    std::unordered_map<int, Vector_c> nodes;  // of several with one number or name the first counts
    std::unordered_map<std::string, Section_s> sections;
};

// The direction's sign doesn't matter, and a way of no length counts as upright. Type 7, for
// example, gives 2 when upright and 1 otherwise, type 4 gives 1 and 0.
int rotationCode(int type, const Vector_c& way) {  // 0 front, 1 top, 2 back
    const bool isUpright = std::abs(way.x) < 0.001 && std::abs(way.y) < 0.001;
    if (isUpright) return type == 4 || type == 6 ? 1 : type == 7 ? 2 : 0;
    return type == 5 || type == 7 || type == 8 ? 1 : 0;
}

// Keeps references to the file and the conversion table, so both must outlive it. One object
// serves members and trusses, which makes its count and its list of profiles cover both.
class Creator_c {
public:
    Creator_c(int macro, const File_c& file, qz_conversion_table_t& profiles) : file(file), profiles(profiles) {
        const auto series = [&](const char* prefix, const char* start, const char* usual) {
            const std::string text = qz_get_numbering_text(prefix, start, macro);
            // A text of one or two characters, such as "\1" with no prefix, gives way to the usual
            // series.
            return text.size() <= 2 ? usual : text;
        };
        attributes.partSeries = series("prefix_pos1", "startno_pos1", "P\\1");
        attributes.assemblySeries = series("prefix_pos2", "startno_pos2", "A\\1");
        attributes.material = qzTextParameter("stan_3d_material", macro);
        if (attributes.material.empty()) attributes.material = qz_get_option_string("QZ_PART_MATERIAL");
        if (attributes.material.empty()) attributes.material = "SS400";
    }

    int Create(const Member_s& member) {
        const Section_s* const section = file.FindSection(member.section);
        const Vector_c *const start = file.FindNode(member.start), *const end = file.FindNode(member.end);
        std::string profile = section ? section->profile : "";
        // A profile missing from the conversion table is still accepted if the catalog knows it.
        // One found in neither is listed under its name in the file and not added to the failed
        // count, so the two reports don't overlap.
        if (section && !qz_convert_name_back(profile, profiles) && !qz_is_catalog_profile(profile)) {
            Miss(section->profile);
            return 0;
        }
        const int part = section && start && end ? Create(member, *section, profile, *start, *end) : 0;
        if (part) qz_set_attribute_string("PRELIM_MARK", part, section->name);
        failed += !part;
        return part;
    }

    int Failed() const { return failed; }
    const std::vector<std::string>& Missing() const { return missing; }  // profiles

private:
    int Create(const Member_s& member, const Section_s& section, const std::string& profile, const Vector_c& start, const Vector_c& end) {
        const int kind = member.kind, type = section.type;
        attributes.name = profile;
        attributes.group = section.group;
        // The attributes are shared by successive calls; without this reset the rotation of the
        // previous member would carry over.
        attributes.place = {};
        if (kind == 0) {
            attributes.place.rotation = rotationCode(type, end - start);
            attributes.place.rotationOffset = member.orientation.x;
            return qz_beam(attributes, profile, start, end);
        }
        const Vector_c* const node = kind <= 2 ? file.FindNode(int(member.orientation.x)) : &member.orientation;
        if (kind < 0 || kind > 6 || !node) return 0;
        const qz_point_c from = start, to = end, towards = kind >= 5 ? start + *node : *node;
        // Odd and even kinds turn different types: type 5 gets 90 with kind 1 but 0 with kind 2,
        // type 6 the reverse.
        const bool isTurned = kind % 2 ? type == 4 || type == 5 || type == 7 : type == 6;
        attributes.place.rotationOffset = isTurned ? 90 : 0;
        const geometry::SystemScope own(geometry::Current());
        return qz_set_plane(from, to, towards) ? qz_beam(attributes, profile, from, to) : 0;
    }

    void Miss(const std::string& profile) {
        // The set keeps out repeats, the vector keeps the order in which the profiles first turned
        // up.
        if (known.insert(profile).second) missing.push_back(profile);
    }

    const File_c& file;
    qz_conversion_table_t& profiles;
    qz_part_attributes_t attributes;
    std::unordered_set<std::string> known;
    std::vector<std::string> missing;
    int failed = 0;
};

int refuse(const char* why, const char* message) {
    logPrintf(1, "Error: %s\n", why);
    msgShowMessageDialog("info", message);
    return 0;
}

}  // namespace

int stan3d_import(int macro) {
    qz_conversion_table_t profiles;
    if (!qz_read_conversion_file(macro, stan3dFormat, profiles, "profile"))
        return refuse("The profile conversion file could not be read!", "stan_3d_no_profile_conversion_file");

    const std::string name = qzTextParameter("filename", macro);
    std::string path;
    std::optional<std::string> content =
        qz_open_model_file(name.substr(name.find_last_of("\\/") + 1), path);  // in the model's folder first
    if (!content) content = qz_open_model_file(name, path);
    if (!content) return refuse("The stan data file was not found!", "stan_3d_no_data_file");

    const double scale = qzDoubleParameter("scale", macro, 0);
    // A scale that is absent, zero or negative becomes 1000.
    File_c file(scale < 0.0001 ? 1000 : scale);
    // Reading is complete before the first part is made, so a file cut off before STOP creates
    // nothing.
    if (!file.Read(*content)) return refuse("The keyword STOP was not found in the end of the file!", "stan_3d_no_stop_keyword");

    Creator_c creator(macro, file, profiles);
    {
        const qzPlan_c plan(macro);
        for (const auto* members : {&file.members, &file.trusses})
            qzMakeParts(*members, [&](const Member_s& member) { return creator.Create(member); });
    }
    // The plan's block has been left by now; a cancelled import returns 0 without the reports
    // below.
    if (Progress_c::IsCancelled()) return 0;
    if (creator.Failed()) {
        logPrintf(1, "Warning: %d members of the stan data file were not created.\n", creator.Failed());
        qzFail(qzPartsMissing);
    }
    // Parts that failed or lack a profile are reported, yet the result is still 1; 0 stands for a
    // refused or cancelled import.
    if (creator.Missing().empty()) return 1;
    logPrintf(1, "Warning: These Stan profiles were not found in the conversion file:\n");
    for (const std::string& profile : creator.Missing()) logPrintf(1, "%s\n", profile.c_str());
    logPrintf(1, "All members not created!\n");
    msgShowMessage1Dialog("info", "stan_3d_some_profiles_not_found", "\n" + msgShortList(creator.Missing()), msgWarning);
    return 1;
}
