/*
 * Translates names to another program's spelling and back, by pairs read from a text file.
 * qz_read_conversion_file resets the table, has qz_conversion_file_name pick the file and
 * readPairs collect the pairs, so it comes before either conversion. Both conversions keep results
 * in the table: one entry per name on the way out, and an index built on first use on the way
 * back. Pairs changed later don't reach what is already kept there; reading a file again starts
 * afresh.
 */
#include "misc/name_conversion.h"

#include <algorithm>
#include <cctype>
#include <cstdio>

#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/parameters.h"
#include "exchange/api/text_fields.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

// `setting` is the attribute of the source object that may hold a file name; `prefix` begins the
// name of the usual file when it holds none.
struct Kind_s {
    const char *name, *setting, *prefix;
};
constexpr Kind_s kinds[] = {{"profile", "prof_conv_file", "prfexp_"},
                            {"material", "mat_conv_file", "matexp_"},
                            {"field_bolt", "fieldbolt_conv_file", "fboltexp_"},
                            {"shop_bolt", "shopbolt_conv_file", "sboltexp_"},
                            {"part_name", "partname_conv_file", "prodexp_"}};
// The position is the format number, so the order must stay; position 0 also serves numbers out of
// range.
constexpr const char* formats[] = {"pml",  "hli",   "scia",     "calma", "sf",        "lpm",  "spacegass", "sacs",
                                   "dstv", "cis",   "microsas", "sdnf",  "plantv",    "pdms", "kiss",      "mono",
                                   "eje",  "staad", "steelcad", "epc",   "steel2000", "bus",  "stan_3d"};

// The answer points into the static table and is null for an unknown kind.
const Kind_s* findKind(const std::string& name) {
    const auto found = std::ranges::find_if(kinds, [&](const Kind_s& kind) { return name == kind.name; });
    return found == std::end(kinds) ? nullptr : found;
}

// The line PL 10,"PLATE 10" gives PL 10 and PLATE 10 when blanks don't separate. When they do, the
// first name is just PL and the second is all the rest, 10,"PLATE 10".
qz_conversion_table_t::Pair_s splitLine(std::string_view line, bool blanksSeparate) {
    // Without a comma a blank may be the only thing between the names, so it separates them
    // whatever the option says.
    if (line.find(',') == line.npos) blanksSeparate = true;
    const char* const separators = blanksSeparate ? " ,\t" : ",\t";
    // find_first_not_of gives npos for a line of separators alone; min turns that into the whole
    // length, and the program name comes out empty.
    line.remove_prefix(std::min(line.find_first_not_of(separators), line.size()));
    qz_conversion_table_t::Pair_s pair{std::string(line.substr(0, line.find_first_of(separators))), {}};
    line.remove_prefix(pair.program.size());
    line.remove_prefix(std::min(line.find_first_not_of(" ,\t"), line.size()));
    // Text after the closing quote is dropped. A quote that is never closed counts as part of the
    // name.
    if (const size_t closing = line.starts_with('"') ? line.find('"', 1) : line.npos; closing != line.npos) {
        pair.foreign = line.substr(1, closing - 1);
    } else {
        while (!line.empty() && (unsigned char)line.back() <= ' ') line.remove_suffix(1);
        pair.foreign = line;
    }
    // A line with one name maps it to itself.
    if (pair.foreign.empty()) pair.foreign = pair.program;
    return pair;
}

// The search goes on behind the inserted text, so A to AA turns AxA into AAxAA and ends, instead
// of finding its own output again. The piece must not be empty, nor point into the name being
// changed.
void replaceAll(std::string& name, std::string_view piece, const std::string& by) {
    constexpr size_t longest = 1023;
    for (size_t at = 0; (at = name.find(piece, at)) != name.npos && name.size() + by.size() <= longest; at += by.size())
        name.replace(at, piece.size(), by);
}

// `isChosen`: by the user; nobody needs the usual one
void readPairs(const std::string& kind, const std::string& file, bool isChosen, std::vector<qz_conversion_table_t::Pair_s>& pairs) {
    const std::optional<std::string> content = tools::LoadFile(file);
    // "none" is a way to choose no file at all, so it brings no warning.
    if (!content && file != "none" && isChosen) std::puts("Warning: unable to open conversion file.");
    if (!content) return;
    std::printf("Reading %s conversion file...\n", kind.c_str());
    const bool blanksSeparate = !qz_get_option_string("QZ_PROFILE_CONVERSION_DONT_ALLOW_SPACES_IN_BRAMIX_NAME").empty();
    const std::string text = os::ReadAsUtf8(*content, os::AnsiCodePage());
    TextLines_c lines(text, 199);
    // A line whose first name is empty or starts with '!' gives no pair.
    for (std::string_view line; lines.Next(line);)
        if (const auto pair = splitLine(line, blanksSeparate); !pair.program.empty() && !pair.program.starts_with('!'))
            pairs.push_back(pair);
    std::puts(pairs.empty() && isChosen ? "Warning: conversion file is empty." : "...succesfully done.");
}

}  // namespace

int qz_read_conversion_file(int source, int format, qz_conversion_table_t& table, const std::string& kind) {
    table = {};
    table.inCatalog = kind == "profile" ? qz_catalog_profile : kind == "material" ? qz_catalog_material : nullptr;
    const Kind_s* const known = findKind(kind);
    // Judged by the attribute as it was typed, before path variables are expanded.
    const bool isChosen = known && source != -1 && !qzTextParameter(known->setting, source).empty();
    if (known) readPairs(kind, qz_conversion_file_name(source, format, kind), isChosen, table.pairs);
    // Profiles and materials can still be converted by the catalog, so without pairs they bring a
    // warning only if the user chose a file or the format is 0.
    if (table.pairs.empty() && (isChosen || !table.inCatalog || format == 0))
        std::puts(kind == "profile" && format == 0 ? "Warning: All profiles will be converted to plates."
                                                   : "Warning: No profile names will be converted.");
    return int(table.pairs.size());
}

std::string qz_conversion_file_name(int source, int format, const std::string& kindName) {
    const Kind_s* const kind = findKind(kindName);
    if (!kind) return {};
    std::string name = source == -1 ? "" : qz_expand_path_variables(qzTextParameter(kind->setting, source));
    // Also reached when the chosen name expands to nothing. With no source, format 8, kind profile
    // and QZ_PROFDB set to db, the name is db/prfexp_dstv.cnv.
    if (name.empty()) {
        name = qz_get_option_string("QZ_PROFDB");
        // An empty folder gets no slash, which would make the name start at the root.
        if (!name.empty() && !name.ends_with('/') && !name.ends_with('\\')) name += '/';
        name += std::string(kind->prefix) + formats[format > 0 && format < std::ssize(formats) ? format : 0] + ".cnv";
    }
    std::printf("Conversion file: '%s'\n", name.c_str());
    return name;
}

std::string qz_expand_path_variables(const std::string& name) {
    if (name.starts_with(".\\") || name.starts_with("./")) return db_get_jobname().folder + "/" + name.substr(2);
    // The variable has to open the name and be followed by a slash; otherwise the name comes back
    // as it was.
    for (const std::string variable : {"%QZ_PROJECT%", "%QZ_FIRM%", "%QZ_PROFDB%"})
        if (name.starts_with(variable + "\\") || name.starts_with(variable + "/"))
            return toolExpandVariables(name, "%", "%",
                                       [](const std::string& option) { return std::optional(qz_get_option_string(option)); });
    return name;
}

int qz_convert_name(std::string& name, qz_conversion_table_t& table) {
    // A name seen before skips the pairs and takes the stored result, so its conversion is printed
    // just once.
    const auto [known, isNew] = table.converted.try_emplace(name, name);
    if (isNew) {
        std::string& result = known->second;
        // Each pair works on the result of those before it: with A to B and then B to C, A ends as
        // C. The length test keeps a bare pair of quotes from becoming an empty piece in
        // replaceAll.
        for (const auto& [program, foreign] : table.pairs) {
            if (result == program)
                result = foreign;
            else if (program.size() > 2 && program.starts_with('"') && program.ends_with('"'))
                replaceAll(result, std::string_view(program).substr(1, program.size() - 2), foreign);
        }
        if (result != name) std::printf("Convert name %s to %s\n", name.c_str(), result.c_str());
    }
    return std::exchange(name, known->second) != known->second;
}

int qz_convert_name_back(std::string& name, qz_conversion_table_t& table) {
    if (table.convertedBack.empty()) {
        // The exact spellings of all pairs go in before the upper-case ones, and try_emplace keeps
        // the first. With pairs A,he and B,HE the name HE therefore gives B; a single loop would
        // give A.
        for (const auto& [program, foreign] : table.pairs) table.convertedBack.try_emplace(foreign, program);
        for (const auto& [program, foreign] : table.pairs) table.convertedBack.try_emplace(tools::AsciiUpper(foreign), program);
    }
    auto found = table.convertedBack.find(name);
    if (found == table.convertedBack.end()) found = table.convertedBack.find(tools::AsciiUpper(name));
    // An answer from the catalog is stored under the name as given, so the next lookup finds it at
    // once. A name the catalog leaves unchanged is not stored.
    if (found == table.convertedBack.end() && table.inCatalog)
        if (std::string known = table.inCatalog(name); known != name) found = table.convertedBack.try_emplace(name, std::move(known)).first;
    if (found == table.convertedBack.end()) return 0;
    name = found->second;
    return 1;
}
