/*
 * Holds the catalog of screws and bolt assemblies in memory and looks it up, edits, exchanges and
 * saves it. An assembly names standards, and a standard is the set of screws that carry its text.
 * Questions go to the main catalog first; some fall back to a second one, which is read on demand
 * from the files of other units and isn't edited. Changes raise the revision and drop the index by
 * standard. The names they touch are remembered, so that saving for all models can merge them with
 * what others wrote to the shared file.
 */
#include "indexa/bolts.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <set>
#include <sstream>
#include <unordered_map>

#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text_order.h"
#include "indexa/catalog_file.h"
#include "indexa/files.h"
#include "indexa/loading.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

const std::string screwFormat = "catalog/bolts", assemblyFormat = "catalog/bolt-assemblies";

// Types 51 to 60 and 61 to 70 lie within the 1 to 100 of isScrew, so studs and countersunk screws
// count as screws too.
bool isStud(const Screw_s& s) { return s.type >= 51 && s.type <= 60; }
bool isCountersunk(const Screw_s& s) { return s.type >= 61 && s.type <= 70; }
bool isScrew(const Screw_s& s) { return s.type >= 1 && s.type <= 100; }

// Rows in the order of the catalog, found by name and by standard.
template <class Row>
class Rows_c {
public:
    // `byName` holds positions in this vector: add and remove rows only through the methods, and
    // change one in place only if its key stays.
    std::vector<Row> rows;
    std::set<std::string> edited;  // names that were added, changed or deleted since the catalog was read or saved for all models

    static std::string Key(const Row& row) {
        // With `if constexpr` only the branch for the row's own type is compiled, so neither type
        // needs the other's member.
        if constexpr (std::is_same_v<Row, Screw_s>)
            return row.name;
        else
            return row.ass_din;
    }
    // The pointer holds until the next Insert or Delete, which may move the rows.
    Row* Find(const std::string& name) {
        const auto found = byName.find(name);
        return found == byName.end() ? nullptr : &rows[found->second];
    }
    // Refuses an empty or known name. The name is registered before the row is appended, while
    // size() is still its position. `edited` stays untouched, since loading comes through here
    // too; who inserts on behalf of a user marks the name.
    bool Insert(const Row& row) {
        if (Key(row).empty() || !byName.emplace(Key(row), rows.size()).second) return false;
        rows.push_back(row);
        return true;
    }
    bool Delete(const std::string& name) {
        const auto found = byName.find(name);
        if (found == byName.end()) return false;
        // Without this mark a save for all models would take the deleted row from the shared file
        // again.
        edited.insert(name);
        rows.erase(rows.begin() + long(found->second));
        // The rows behind the gap have moved up: with A, B and C, deleting A moves B from 1 to 0.
        // So all positions are made anew.
        byName.clear();
        for (size_t i = 0; i < rows.size(); ++i) byName.emplace(Key(rows[i]), i);
        return true;
    }
    // A known row is replaced where it stands and keeps its place in the catalog; a new one goes
    // to the end. Both count as edited.
    void Put(const Row& row) {
        edited.insert(Key(row));
        if (Row* known = Find(Key(row)))
            *known = row;
        else
            Insert(row);
    }

private:
    std::unordered_map<std::string, size_t> byName;
};

struct Catalog_s {
    Rows_c<Screw_s> screws;
    Rows_c<Assembly_s> assemblies;
    // Set once a file was read, not when single rows are put in. They decide whether the searches
    // answer, whether saving is offered and whether the second catalog is consulted.
    bool screwsLoaded = false, assembliesLoaded = false;
    std::unordered_map<std::string, std::vector<Screw_s>> byStandard;  // made at the first question, dropped by each change
};
Catalog_s& catalog() {
    static Catalog_s instance;
    return instance;
}

// Empty means not read yet. DropBolts empties it, so the next question reads the files again.
std::optional<Catalog_s>& catalogOfOtherUnits() {
    static std::optional<Catalog_s> instance;
    return instance;
}
Catalog_s& ofOtherUnits();

const Assembly_s* findAssembly(const std::string& name) {
    const Assembly_s* const known = catalog().assemblies.Find(name);
    // Before the main catalog is loaded a miss is just a miss; the files of other units aren't
    // read for it.
    return known || !catalog().assembliesLoaded ? known : ofOtherUnits().assemblies.Find(name);
}

// The screws of an assembly, or of a screw standard; by diameter, then length.
const std::vector<Screw_s>& screwsOf(Catalog_s& from, const std::string& standard) {
    // The name is tried as an assembly first, so an assembly hides a screw standard of the same
    // name.
    const Assembly_s* assembly = from.assemblies.Find(standard);
    const std::string name = assembly ? assembly->screw : standard;
    auto& all = from.byStandard;
    // Indexes all standards at once. The lists hold copies of the rows, so an edit shows here only
    // after changed() has dropped them. The sort is stable: screws equal in both sizes keep the
    // order of the catalog.
    if (all.empty()) {
        for (const Screw_s& s : from.screws.rows) all[s.standard].push_back(s);
        for (auto& [key, list] : all)
            std::ranges::stable_sort(
                list, [](const Screw_s& a, const Screw_s& b) { return std::pair(a.diameter, a.length) < std::pair(b.diameter, b.length); });
    }
    // Static, because a reference to it is returned.
    static const std::vector<Screw_s> none;
    const auto found = all.find(name);
    return found == all.end() ? none : found->second;
}

// The reference holds only until the next changed(), and reading the second catalog calls that as
// well. Copy what is needed longer.
const std::vector<Screw_s>& screwsOf(const std::string& standard) {
    const auto& screws = screwsOf(catalog(), standard);
    // The second catalog resolves the name by its own assemblies, not by those of the main one.
    return screws.empty() && catalog().screwsLoaded ? screwsOf(ofOtherUnits(), standard) : screws;
}

uint64_t revision = 0;

// Runs after every successful load, whichever rows it fills, and after deletions that found
// nothing. A new revision therefore means that something may have changed, not that it did.
void changed() {
    ++revision;
    catalog().byStandard.clear();
}

template <size_t size>
void copyText(char (&to)[size], const std::string& from) {
    // The terminator needs a place too: an array of 8 takes 7 characters. A longer text is refused
    // rather than cut, since a cut name could be taken for another.
    if (from.size() >= size) throw std::runtime_error("\"" + from + "\" is too long");
    // Clears the whole array, so nothing of a former text remains behind the new one.
    std::ranges::fill(to, '\0');
    from.copy(to, size - 1);
}

bool standardExists(const char* name) {
    // An empty name passes, because an assembly may go without a second nut or a washer. Only the
    // main catalog is searched.
    return !*name || std::ranges::any_of(catalog().screws.rows, [&](const Screw_s& s) { return !strcmp(s.standard, name); });
}

bool standardsExist(const Assembly_s& a) {
    return std::ranges::all_of(std::initializer_list<const char*>{a.screw, a.nut1, a.nut2, a.washer1, a.washer2, a.washer3},
                               standardExists);
}

Json_t number(float value) {  // 5.3, not 5.300000190734863
    char buffer[32];
    // Without a given precision to_chars writes the shortest text that reads back as the same
    // float. Infinity and NaN would not parse as JSON; isPossible and the check in
    // SetAdditionalDistance keep them out of the rows.
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    return Json_t::parse(buffer, end);
}

// Guards the ways in for screws: catalog files, imports, insertions and updates. Length 0 is
// allowed, as it is what a row without a length gets. NaN fails the comparisons, and infinity
// fails isFinite.
bool isPossible(const Screw_s& s) {
    const auto isFinite = [](float size) { return std::isfinite(size); };
    return s.diameter > 0 && s.length >= 0 && s.type >= 1 && s.type <= 400 &&
           std::ranges::all_of(std::initializer_list<float>{s.diameter, s.length, s.weight, s.p1, s.p2, s.p3, s.p4, s.p5, s.p6}, isFinite);
}

Screw_s screwFrom(const Json_t& json) {
    Screw_s s;
    // Name, standard, type and diameter must be there, as at() throws without them; the rest falls
    // back to 0 or to no values.
    copyText(s.name, json.at("screw"));
    copyText(s.standard, json.at("standard"));
    s.type = json.at("type");
    s.diameter = json.at("diameter");
    s.length = json.value("length", 0.0f);
    s.weight = json.value("weight", 0.0f);
    const std::vector<float> p = json.value("p", std::vector<float>());
    float* const to[] = {&s.p1, &s.p2, &s.p3, &s.p4, &s.p5, &s.p6};
    // Values go by position. A shorter list leaves the remaining members at their defaults, and
    // what follows the sixth is ignored.
    for (size_t i = 0; i < p.size() && i < 6; ++i) *to[i] = p[i];
    if (!isPossible(s)) throw std::runtime_error("impossible sizes");
    return s;
}

Json_t toJson(const Screw_s& s) {
    return {{"screw", s.name},
            {"standard", s.standard},
            {"type", s.type},
            {"diameter", number(s.diameter)},
            {"length", number(s.length)},
            {"weight", number(s.weight)},
            {"p", Json_t::array({number(s.p1), number(s.p2), number(s.p3), number(s.p4), number(s.p5), number(s.p6)})}};
}

template <class Function>
void forEachText(Function f) {  // the texts of an assembly behind its name, by their column
    f("din", &Assembly_s::din);
    f("screw", &Assembly_s::screw);
    f("nut1", &Assembly_s::nut1);
    f("nut2", &Assembly_s::nut2);
    f("washer1", &Assembly_s::washer1);
    f("washer2", &Assembly_s::washer2);
    f("washer3", &Assembly_s::washer3);
    f("material", &Assembly_s::material);
    f("surf_finish", &Assembly_s::surf_finish);
    f("grade", &Assembly_s::grade);
    f("short_name", &Assembly_s::short_name);
    f("prod_grade", &Assembly_s::prod_grade);
}

Assembly_s assemblyFrom(const Json_t& json) {
    Assembly_s a;
    copyText(a.ass_din, json.at("assembly"));
    // A missing column reads as an empty text, which matches toJson leaving empty ones out.
    forEachText([&](const char* column, auto member) { copyText(a.*member, json.value(column, "")); });
    return a;
}

Json_t toJson(const Assembly_s& a) {
    Json_t json{{"assembly", a.ass_din}};
    forEachText([&](const char* column, auto member) {
        if (*(a.*member)) json[column] = a.*member;
    });
    return json;
}

template <class Row>
bool load(const std::string& path, const std::string& format, Rows_c<Row>& target, Row (*from)(const Json_t&)) {
    // Rows are collected aside, so a file that can't be read leaves the target as it was. After a
    // success `edited` starts empty, since the target now equals the file.
    Rows_c<Row> rows;
    const bool readable = ReadCatalogFile(
        path, format,
        [&](const Json_t& json) {
            // Insert also refuses an empty name. Of two rows with one name the first is kept.
            if (!rows.Insert(from(json))) throw std::runtime_error("the name exists twice");
        },
        LogBrokenLines(path));
    if (readable) {
        target = std::move(rows);
        changed();
    }
    return readable;
}

Catalog_s& ofOtherUnits() {
    auto& read = catalogOfOtherUnits();
    if (!read) {
        // Filled before reading, so files that are missing or unreadable are tried once and not
        // again at each question.
        read.emplace();
        const std::string screws = CatalogOfOtherUnits("screwdb.db"), assemblies = CatalogOfOtherUnits("assdb.db");
        if (!screws.empty()) load(screws, screwFormat, read->screws, screwFrom);
        if (!assemblies.empty()) load(assemblies, assemblyFormat, read->assemblies, assemblyFrom);
    }
    return *read;
}

// What all models share. Somebody else may have changed the file meanwhile: it gets what was changed here, and from a model with a file of
// its own also what all others lack. None: it can't be read, so that what others need would be lost.
template <class Row>
std::optional<Rows_c<Row>> joined(const std::string& path, const std::string& format, const Rows_c<Row>& mine, bool isOwnFile,
                                  Row (*from)(const Json_t&)) {
    Rows_c<Row> theirs, all;
    // With no shared file yet, everything that is here becomes its content.
    if (!tool_exist_file(path)) return mine;
    if (!load(path, format, theirs, from)) return {};
    // Say the shared file holds A, B and C, and here B was changed and C deleted. This loop takes
    // only A, the next adds our B, and C stays out because its name is in `edited`.
    for (const Row& row : theirs.rows)
        if (!mine.edited.contains(Rows_c<Row>::Key(row))) all.Insert(row);
    for (const Row& row : mine.rows)
        if (isOwnFile || mine.edited.contains(Rows_c<Row>::Key(row))) all.Insert(row);
    return all;
}

// Exchange files are taken whole or not at all.
template <class Row>
std::vector<Row> readExchange(const std::string& path, const std::string& format, Row (*from)(const Json_t&)) {
    std::vector<Row> rows;
    int line = -1;
    std::string reason;
    ReadCatalogFile(
        path, format, [&](const Json_t& json) { rows.push_back(from(json)); },
        [&](int at, const std::string& text) {
            if (line < 0) {
                line = at;
                reason = text;
            }
        });
    if (!line) throw model::catalogs::bad_file(path);
    if (line > 0) throw model::catalogs::file_format_error(path + ", line " + std::to_string(line) + ": " + reason);
    return rows;
}

void writeExchange(const std::string& path, const std::string& format, const std::vector<Json_t>& entries) {
    if (!tools::SaveFile(path, CatalogText(format, entries))) throw model::catalogs::bad_file(path);
}

template <class Row>
std::string allText(const std::string& format, const Rows_c<Row>& rows) {
    std::vector<Json_t> entries;
    for (const Row& row : rows.rows) entries.push_back(toJson(row));
    return CatalogText(format, entries);
}

std::vector<Json_t> entriesOf(const std::vector<std::string>& assemblies, bool withScrews) {
    std::vector<Json_t> entries;
    // Shared by all the assemblies: when two name the same nut standard, its rows are written
    // once. Screws come before the assembly that uses them.
    std::set<std::string> written;
    for (const std::string& name : assemblies) {
        const Assembly_s* a = catalog().assemblies.Find(name);
        // Thrown while the entries are still being collected, so an unknown name leaves no
        // half-written file.
        if (!a) throw model::catalogs::not_found(name);
        if (withScrews)
            for (const char* standard : {a->screw, a->nut1, a->nut2, a->washer1, a->washer2, a->washer3})
                if (*standard && written.insert(standard).second)
                    for (const Screw_s& s : catalog().screws.rows)
                        if (!strcmp(s.standard, standard)) entries.push_back(toJson(s));
        entries.push_back(toJson(*a));
    }
    return entries;
}

std::vector<double> distinct(std::vector<double> values) {
    // unique removes only equal neighbours, hence the sort. Exact comparison is enough because the
    // callers round with plain() first.
    std::ranges::sort(values);
    values.erase(std::unique(values.begin(), values.end()), values.end());
    return values;
}

// As a double 5.3f is 5.30000019; times 10000 it rounds to 53000, and divided again gives 5.3.
double plain(float value) { return std::round(double(value) * 10000) / 10000; }  // 5.3f as 5.3

}  // namespace

bool LoadScrews(const std::string& path) {
    // After a failed reload the former rows and the flag stay, so the catalog remains usable.
    if (!load(path, screwFormat, catalog().screws, screwFrom)) return false;
    return catalog().screwsLoaded = true;
}

bool LoadAssemblies(const std::string& path) {
    if (!load(path, assemblyFormat, catalog().assemblies, assemblyFrom)) return false;
    return catalog().assembliesLoaded = true;
}

// Brings in bolts that the catalog lacks from a pair of other files. `names` goes in as what is
// needed and comes out as what was really taken: known names are removed first, and then those
// that the files don't have.
void TakeMissingBolts(const std::string& screws, const std::string& assemblies, std::set<std::string>& names) {
    std::erase_if(names, [](const std::string& name) { return findAssembly(name) || !screwsOf(name).empty(); });
    Rows_c<Screw_s> theirScrews;
    Rows_c<Assembly_s> theirs;
    const bool isRead =
        !names.empty() && load(screws, screwFormat, theirScrews, screwFrom) && load(assemblies, assemblyFormat, theirs, assemblyFrom);
    std::erase_if(names, [&](const std::string& name) {
        const Assembly_s* const bolts = isRead ? theirs.Find(name) : nullptr;
        if (!bolts) return true;
        // Put marks the row as edited, so a later save for all models passes it on to the shared
        // file.
        catalog().assemblies.Put(*bolts);
        for (const char* const standard : {bolts->screw, bolts->nut1, bolts->nut2, bolts->washer1, bolts->washer2, bolts->washer3})
            if (screwsOf(standard).empty())
                for (const Screw_s& screw : theirScrews.rows)
                    if (!strcmp(screw.standard, standard)) catalog().screws.Put(screw);
        // Within the loop, so that the index is made anew and the next assembly sees the standards
        // that this one brought along.
        changed();
        return false;
    });
}

void DropBolts() {
    // Clears the loaded flags too, so saving isn't offered until files are read again. The
    // revision lives outside the catalog and goes on counting, so an old number doesn't come back.
    catalog() = {};
    catalogOfOtherUnits().reset();
    changed();
}

BoltCatalog_i* BoltCatalog_i::Get() {
    static BoltCatalog_i instance;
    return &instance;
}

uint64_t BoltCatalog_i::Revision() { return revision; }

// Kind 2 gives all assemblies, 1 those with studs, and other values those without. An assembly
// whose screws aren't found counts as one without studs. The caller's order is applied stably;
// otherwise names are sorted naturally.
std::vector<std::string> BoltCatalog_i::GetStandards(int kind, const Compare_t& before) {
    std::vector<std::string> names;
    for (const Assembly_s& a : catalog().assemblies.rows)
        if (kind == 2 || IsStudStandard(a.ass_din) == (kind == 1)) names.push_back(a.ass_din);
    if (before)
        std::ranges::stable_sort(names, before);
    else
        std::ranges::sort(names, tools::NaturalOrder_s());
    return names;
}

std::vector<double> BoltCatalog_i::GetSizes(const std::string& standard) {
    std::vector<double> sizes;
    for (const Screw_s& s : screwsOf(standard)) sizes.push_back(plain(s.diameter));
    return distinct(std::move(sizes));
}

std::vector<double> BoltCatalog_i::GetLengths(const std::string& standard, double diameter) {
    std::vector<double> lengths;
    for (const Screw_s& s : screwsOf(standard))
        if (std::fabs(s.diameter - diameter) < 0.01) lengths.push_back(plain(s.length));
    return distinct(std::move(lengths));
}

bool BoltCatalog_i::IsStudStandard(const std::string& standard) {
    const auto& screws = screwsOf(standard);
    // The first screw, the smallest by diameter, stands for the whole standard. One without screws
    // is neither a stud nor a countersunk standard.
    return !screws.empty() && isStud(screws[0]);
}

bool BoltCatalog_i::IsCountersunkStandard(const std::string& standard) {
    const auto& screws = screwsOf(standard);
    return !screws.empty() && isCountersunk(screws[0]);
}

// Picks the first of GetStandards for any kind, not only for studs. With no match `standard` keeps
// its value and the result is false.
bool BoltCatalog_i::GetStudStandard(std::string& standard, int kind, const Compare_t& before) {
    const std::vector<std::string> names = GetStandards(kind, before);
    if (!names.empty()) standard = names[0];
    return !names.empty();
}

bool BoltCatalog_i::GetStudSize(const std::string& standard, double& size) {
    const std::vector<double> sizes = GetSizes(standard);
    // distinct() sorts upwards, so this is the smallest size, and in GetStudLength the shortest
    // length.
    if (!sizes.empty()) size = sizes[0];
    return !sizes.empty();
}

bool BoltCatalog_i::GetStudLength(const std::string& standard, double size, double& length) {
    const std::vector<double> lengths = GetLengths(standard, size);
    if (!lengths.empty()) length = lengths[0];
    return !lengths.empty();
}

int BoltCatalog_i::GetAssemblyByName(Assembly_s& row) {
    // The name may fill its array to the last character without a terminator; strnlen keeps the
    // read within it. 0 means found here and 1 not found.
    const Assembly_s* found = findAssembly({row.ass_din, strnlen(row.ass_din, sizeof row.ass_din)});
    if (found) row = *found;
    return found ? 0 : 1;
}

// Returns 0 without a name, 1 when found and 2 when unknown, unlike GetAssemblyByName, where 0 is
// success. With `current` the name is taken from the row itself, which is then filled.
int BoltCatalog_i::GetAssembly(Assembly_s& row, const std::string& name, bool current) {
    const std::string wanted = current ? std::string(row.ass_din, strnlen(row.ass_din, sizeof row.ass_din)) : name;
    if (wanted.empty()) return 0;
    const Assembly_s* found = findAssembly(wanted);
    if (found) row = *found;
    return found ? 1 : 2;
}

bool BoltCatalog_i::FindScrew(Screw_s& row, double size, const std::string& standard, double length) {
    for (const Screw_s& s : screwsOf(standard))
        if (std::fabs(s.diameter - size) < 0.01 && (length <= 0 || s.length >= length - 0.01)) {
            row = s;
            return true;
        }
    return false;
}

bool BoltCatalog_i::GetScrew(const std::string& name, Screw_s& row) {
    // Looks only in the main catalog; a screw of the second one isn't found by its name.
    const Screw_s* found = catalog().screws.Find(name);
    if (found) row = *found;
    return found != nullptr;
}

bool BoltCatalog_i::GetScrewOfStandard(Screw_s& row, int which) {
    const auto& screws = screwsOf({row.standard, strnlen(row.standard, sizeof row.standard)});
    // `which` counts from 1, by diameter and then length. It must be checked before the conversion
    // below, where 0 or a negative number would become a huge index.
    if (which < 1 || which > int(screws.size())) return false;
    row = screws[size_t(which) - 1];
    return true;
}

int BoltCatalog_i::FindScrews(std::vector<std::string>& names, const std::string& nameFilter, const std::string& standardFilter,
                              common::MessageFeedback_i&) {
    names.clear();
    // -1 tells a catalog that isn't loaded from a search without hits, which gives 0. The names
    // are emptied in both cases.
    if (!catalog().screwsLoaded) return -1;
    for (const Screw_s& s : catalog().screws.rows)
        if ((nameFilter.empty() || tools::MatchesPattern(s.name, nameFilter)) &&
            (standardFilter.empty() || tools::MatchesPattern(s.standard, standardFilter)))
            names.emplace_back(s.name);
    std::ranges::sort(names, tools::NaturalOrder_s());
    return int(names.size());
}

int BoltCatalog_i::FindAssemblies(std::vector<std::string>& names, const std::string& filter, common::MessageFeedback_i&) {
    names.clear();
    if (!catalog().assembliesLoaded) return -1;
    for (const Assembly_s& a : catalog().assemblies.rows)
        if (filter.empty() || tools::MatchesPattern(a.ass_din, filter)) names.emplace_back(a.ass_din);
    std::ranges::sort(names, tools::NaturalOrder_s());
    return int(names.size());
}

StandardLists_s BoltCatalog_i::GetStandardLists() {
    // Many screws share a standard; the sets keep each once and in natural order. Types above 300
    // go into none of the three lists.
    std::set<std::string, tools::NaturalOrder_s> screws, nuts, washers;
    for (const Screw_s& s : catalog().screws.rows) {
        if (isScrew(s)) screws.insert(s.standard);
        if (s.type > 100 && s.type <= 200) nuts.insert(s.standard);
        if (s.type > 200 && s.type <= 300) washers.insert(s.standard);
    }
    return {{screws.begin(), screws.end()}, {nuts.begin(), nuts.end()}, {washers.begin(), washers.end()}};
}

bool BoltCatalog_i::HasNoNutsOrWashers(const std::string& screwStandard) { return IsStudStandard(screwStandard); }

bool BoltCatalog_i::InsertScrew(const Screw_s& row) {
    // On an impossible size, an empty name or a known one nothing changes, not even the revision.
    if (!isPossible(row) || !catalog().screws.Insert(row)) return false;
    catalog().screws.edited.insert(row.name);
    changed();
    return true;
}

bool BoltCatalog_i::InsertAssembly(const Assembly_s& row) {
    // The standards that an assembly names must be in the main catalog already, so insert their
    // screws first.
    if (!standardsExist(row) || !catalog().assemblies.Insert(row)) return false;
    catalog().assemblies.edited.insert(row.ass_din);
    changed();
    return true;
}

// `table` alone tells what `row` points to: a Screw_s or an Assembly_s, with terminated texts. The
// row must exist under its name, so nothing can be added or renamed this way.
bool BoltCatalog_i::UpdateRecord(int table, const void* row) {
    if (!row) return false;
    if (table == ScrewTable) {
        const auto& screw = *static_cast<const Screw_s*>(row);
        if (!isPossible(screw) || !catalog().screws.Find(screw.name)) return false;
        catalog().screws.Put(screw);
        changed();
        return true;
    }
    if (table != AssemblyTable) return false;
    const auto& assembly = *static_cast<const Assembly_s*>(row);
    if (!catalog().assemblies.Find(assembly.ass_din) || !standardsExist(assembly)) return false;
    catalog().assemblies.Put(assembly);
    changed();
    return true;
}

bool BoltCatalog_i::DeleteRecord(int table, const std::string& name) {
    // Any other table fails the comparison, gives false and leaves the rows alone.
    const bool deleted = table == ScrewTable ? catalog().screws.Delete(name) : table == AssemblyTable && catalog().assemblies.Delete(name);
    changed();
    return deleted;
}

bool BoltCatalog_i::SetAdditionalDistance(const std::string& standard, double lower, double upper, int type, double value, int& updated,
                                          int& failed) {
    updated = failed = 0;
    // `standard` may also be an assembly; the first screw then tells the real screw standard. If
    // none is found the name is used as it came.
    const std::string screws = screwsOf(standard).empty() ? standard : screwsOf(standard)[0].standard;
    for (Screw_s& s : catalog().screws.rows) {
        if (s.standard != screws || s.diameter < lower - 0.01 || s.diameter > upper + 0.01) continue;
        // Type 1 takes a multiple of the diameter, type 2 the value itself: 1.5 on a diameter of
        // 20 gives 30 or 1.5.
        const double distance = type == 1 ? value * s.diameter : value;
        // Tested as a float, because a large double can become infinite when narrowed. Nuts and
        // washers that carry the standard count as failed.
        if ((type == 1 || type == 2) && std::isfinite(float(distance)) && isScrew(s)) {
            s.p6 = float(distance);
            ++updated;
            // The row is changed in place, not through Put, so its name has to be marked by hand.
            catalog().screws.edited.insert(s.name);
        } else {
            ++failed;
        }
    }
    changed();
    // True as soon as a screw lay in the range, even if every one failed; the counts tell the
    // difference.
    return updated > 0 || failed > 0;
}

void BoltCatalog_i::ExportScrews(const std::vector<std::string>& names, const std::string& path) {
    std::vector<Json_t> entries;
    for (const std::string& name : names) {
        const Screw_s* screw = catalog().screws.Find(name);
        // Thrown before the file is touched.
        if (!screw) throw model::catalogs::not_found(name);
        entries.push_back(toJson(*screw));
    }
    writeExchange(path, screwFormat, entries);
}

void BoltCatalog_i::ExportAssemblies(const std::vector<std::string>& names, const std::string& path, bool withScrews) {
    writeExchange(path, assemblyFormat, entriesOf(names, withScrews));
}

void BoltCatalog_i::ImportScrews(const std::string& path) {
    // The whole file is read before the first Put, so a bad line throws and leaves the catalog as
    // it was. Rows with known names are replaced.
    for (const Screw_s& row : readExchange(path, screwFormat, screwFrom)) catalog().screws.Put(row);
    changed();
}

void BoltCatalog_i::ImportAssemblies(const std::string& path) {
    struct Row_s {
        // Set when the line was a screw; otherwise `assembly` counts. Exports with screws mix both
        // in one file.
        std::optional<Screw_s> screw;
        Assembly_s assembly;
    };
    // The row type has to be spelled out: a lambda converts to the function pointer only once that
    // type is known. The key "assembly", which toJson writes for assemblies alone, decides the
    // kind.
    const auto rows = readExchange<Row_s>(path, assemblyFormat, [](const Json_t& json) {
        return json.contains("assembly") ? Row_s{{}, assemblyFrom(json)} : Row_s{screwFrom(json), {}};
    });
    for (const Row_s& row : rows)
        if (row.screw)
            catalog().screws.Put(*row.screw);
        else
            catalog().assemblies.Put(row.assembly);
    changed();
}

// The list: a line of headings, then one row a line, tab-separated.

int BoltCatalog_i::ListScrewsToFile(const std::string& name) {
    std::ostringstream text;
    text << "name\tstandard\ttype\tdiameter\tlength\tweight\tp1\tp2\tp3\tp4\tp5\tp6\n";
    for (const Screw_s& s : catalog().screws.rows) {
        text << s.name << '\t' << s.standard << '\t' << s.type;
        for (const float value : {s.diameter, s.length, s.weight, s.p1, s.p2, s.p3, s.p4, s.p5, s.p6}) text << '\t' << number(value).dump();
        text << '\n';
    }
    const std::string folder = db_get_project_directory_name();
    // Without a project folder or with an invalid name nothing is written. 1 is success and 2
    // failure.
    return !folder.empty() && tool_is_valid_filename(name) && tools::SaveFile(tool_create_full_filename(folder, name), text.str()) ? 1 : 2;
}

// Takes a list as ListScrewsToFile writes it. Returns 0 on success and 1 otherwise, with `count`
// the number of rows that were new or different.
int BoltCatalog_i::ImportScrewsFromList(const std::string& name, int& count, common::MessageFeedback_i& feedback) {
    count = 0;
    const std::string folder = db_get_project_directory_name();
    const auto content =
        !folder.empty() && tool_is_valid_filename(name) ? tools::LoadFile(tool_create_full_filename(folder, name)) : std::nullopt;
    if (!content) return 1;
    std::istringstream stream(*content);
    int lineNumber = 0;
    constexpr size_t needed = 6;  // by every bolt
    size_t columns = needed;
    bool isWhole = true;
    std::vector<Screw_s> read;
    for (std::string line; std::getline(stream, line);) {
        ++lineNumber;
        if (!line.empty() && line.back() == '\r') line.pop_back();
        // A heading raises what the lines after it must have: the full one has 11 tabs, so 12
        // cells. Without a heading six are enough.
        if (line.starts_with("name\t")) columns = std::max(needed, size_t(std::ranges::count(line, '\t')) + 1);
        if (line.empty() || line.starts_with("name\t")) continue;
        // Starts with one cell and opens another at each tab, so empty cells keep their place and
        // the columns don't shift.
        std::vector<std::string> cells(1);
        for (const char c : line)
            if (c == '\t')
                cells.emplace_back();
            else
                cells.back() += c;
        try {
            if (cells.size() < columns) throw std::runtime_error("too few columns");
            // Numbers are parsed as JSON, so an empty cell or 5,3 throws and is reported with its
            // line. Going through screwFrom applies the same checks as for catalog files.
            Json_t json{{"screw", cells[0]},
                        {"standard", cells[1]},
                        {"type", Json_t::parse(cells[2])},
                        {"diameter", Json_t::parse(cells[3])},
                        {"length", Json_t::parse(cells[4])},
                        {"weight", Json_t::parse(cells[5])},
                        {"p", Json_t::array()}};
            for (size_t i = 6; i < cells.size(); ++i) json["p"].push_back(Json_t::parse(cells[i]));
            read.push_back(screwFrom(json));
        } catch (const std::exception& e) {
            feedback.Message(name + ", line " + std::to_string(lineNumber) + ": " + e.what());
            // Reading goes on, so that one run reports all the bad lines.
            isWhole = false;
        }
    }
    if (!isWhole) return 1;  // the catalog stays as it is
    for (const Screw_s& screw : read) {
        const Screw_s* const known = catalog().screws.Find(screw.name);
        // Compared in the form that is written to files. An unchanged row is neither counted nor
        // marked as edited, so it won't replace somebody else's version in the shared file.
        if (known && toJson(*known) == toJson(screw)) continue;
        catalog().screws.Put(screw);
        ++count;
    }
    changed();
    return 0;
}

// A few rows can be present without a loaded file, and written to the model's folder they would
// take the place of the whole catalog.
bool BoltCatalog_i::ScrewsSavable() { return catalog().screwsLoaded; }
bool BoltCatalog_i::AssembliesSavable() { return catalog().assembliesLoaded; }

bool BoltCatalog_i::SaveDatabase(const std::string& folderOption, const std::string& fileName, int table, int choice,
                                 common::MessageFeedback_i& feedback) {
    // Choice 0 saves nothing and counts as success, 1 saves for all models, and any other value
    // only in the model's folder.
    if (!choice) return true;
    const std::string model = db_get_project_directory_name(), shared = choice == 1 ? OptionText(folderOption.c_str()) : "";
    const auto write = [&](const std::string& folder, const std::string& text) {
        return !folder.empty() && SaveCatalogFile(tool_create_full_filename(folder, fileName), text);
    };
    const auto save = [&](auto& rows, const std::string& format, auto from) {
        // `edited` is kept here, because the shared file still lacks these changes; a later save
        // for all models takes them along.
        if (choice != 1) return write(model, allText(format, rows));
        const bool hasOwnFile = !model.empty() && tool_exist_file_in_directory(model, fileName);  // which is found first
        const auto all = joined(tool_create_full_filename(shared, fileName), format, rows, hasOwnFile, from);
        // The order matters: an unreadable shared file stops everything before a write. A model
        // with its own file gets that rewritten too, with its own rows and not the joined ones, or
        // the old file would go on hiding the changes.
        if (!all || !write(shared, allText(format, *all)) || (hasOwnFile && !write(model, allText(format, rows)))) return false;
        // Only after all writes succeeded; after a failure the names stay marked and the next
        // attempt merges them again.
        rows.edited.clear();
        return true;
    };
    const bool saved = table == ScrewTable ? save(catalog().screws, screwFormat, screwFrom)
                                           : table == AssemblyTable && save(catalog().assemblies, assemblyFormat, assemblyFrom);
    if (!saved) feedback.Message("openfail");
    return saved;
}

}  // namespace catalogs

std::string model::catalogs::ContentOfBolts(const std::string& assembly) {
    // Asked first because entriesOf throws for an unknown name, while here it gives an empty text.
    return catalog().assemblies.Find(assembly) ? CatalogText(assemblyFormat, entriesOf({assembly}, true)) : "";
}

// Condenses an assembly at one diameter into named numbers, so that two states can be compared
// value by value. An unknown assembly gives an empty map.
std::map<std::string, double> model::catalogs::ValuesOfBolts(const std::string& assembly, double diameter) {
    std::map<std::string, double> values;
    const Assembly_s* const a = catalog().assemblies.Find(assembly);
    if (!a) return values;
    const auto addText = [&](const char* name, std::string_view text) {
        // FNV-1a, in 32 bits so that a double holds the result exactly. The cast to uint8_t makes
        // it the same whether char is signed or not. An empty text gives the starting value.
        uint32_t sum = 2166136261;
        for (const char c : text) sum = (sum ^ uint8_t(c)) * 16777619;
        values[name] = sum;
    };
    addText("grade", a->grade);
    const std::pair<const char*, const char*> standards[] = {{"screw", a->screw},      {"nut 1", a->nut1},       {"nut 2", a->nut2},
                                                             {"washer 1", a->washer1}, {"washer 2", a->washer2}, {"washer 3", a->washer3}};
    for (const auto& [name, standard] : standards) {
        addText(name, standard);
        for (const Screw_s& s : catalog().screws.rows)
            if (*standard && !strcmp(s.standard, standard) && std::fabs(s.diameter - diameter) < 0.01) {
                values[std::string(s.name) + " weight"] = plain(s.weight);
                // Different factors make the sum notice an exchange of two sizes: 10 and 20 for p1
                // and p2 give 50, swapped they give 40.
                values[std::string(s.name) + " sizes"] = plain(s.p1 + 2 * s.p2 + 3 * s.p4 + 5 * s.p5);
            }
    }
    return values;
}
