/*
 * Keeps reinforcing bars and meshes in sorted lists, one pair for the current catalog and one for
 * other units, and moves them between memory and catalog files. Rows pass from JSON through
 * rebarFrom or meshFrom into put, which replaces or inserts by key, and go back out through
 * toJson. A load replaces a whole list and logs broken lines, whereas a merge adds to the list and
 * throws on the first complaint. Lookups search the current lists and fall back to those of other
 * units, which are read on first need. Found rows are pointers into the lists, so they must not be
 * kept across a load, merge or drop.
 */
#include "indexa/reinforcement.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text_order.h"
#include "indexa/catalog_file.h"
#include "indexa/files.h"
#include "indexa/loading.h"

namespace catalogs {

namespace {

const std::string rebarFormat = "catalog/rebars", meshFormat = "catalog/meshes";

struct Bars_s {
    // Each flag holds the outcome of the last LoadRebars or LoadMeshes. Merging adds rows without
    // touching it.
    bool rebarsLoaded = false, meshesLoaded = false;
    std::vector<Rebar_s> rebars;  // by grade, natural size, usage, radius
    std::vector<Mesh_s> meshes;   // by grade, natural name
};
Bars_s& bars() {
    static Bars_s instance;
    return instance;
}
// An empty optional means that the files were not looked for yet. DropReinforcement resets it, so
// that the next lookup reads them again.
std::optional<Bars_s>& barsOfOtherUnits() {
    static std::optional<Bars_s> instance;
    return instance;
}

// One step of a comparison by several keys: differing texts decide, equal ones pass the decision
// to the next key. With equal grades and sizes and usages 1 and 2, the nested calls hand through 1
// < 2 and give true.
bool before(const std::string& a, const std::string& b, bool otherwise) { return a != b ? tools::NaturalLess(a, b) : otherwise; }

// The key is grade, size and usage. A row with a known key overwrites the old one in place, which
// keeps the order because only key fields are compared, so the last of several duplicates wins.
void put(std::vector<Rebar_s>& list, const Rebar_s& bar) {
    const auto same = [&](const Rebar_s& b) { return b.grade == bar.grade && b.size == bar.size && b.usage == bar.usage; };
    if (const auto known = std::ranges::find_if(list, same); known != list.end()) {
        *known = bar;
        return;
    }
    // The binary search needs a list already sorted by this same comparison. That holds as long as
    // rows enter the kept lists through put alone.
    const auto place = std::ranges::upper_bound(
        list, bar, [](const Rebar_s& a, const Rebar_s& b) { return before(a.grade, b.grade, before(a.size, b.size, a.usage < b.usage)); });
    list.insert(place, bar);
}

void put(std::vector<Mesh_s>& list, const Mesh_s& mesh) {
    const auto same = [&](const Mesh_s& m) { return m.grade == mesh.grade && m.name == mesh.name; };
    if (const auto known = std::ranges::find_if(list, same); known != list.end()) {
        *known = mesh;
        return;
    }
    // Grade and name are the whole key, so the comparison ends in false: a mesh must not count as
    // less than its equal.
    const auto place = std::ranges::upper_bound(
        list, mesh, [](const Mesh_s& a, const Mesh_s& b) { return before(a.grade, b.grade, before(a.name, b.name, false)); });
    list.insert(place, mesh);
}

// Whole numbers are written as integers: 12.0 becomes 12, while 12.5 stays a double. The bound of
// 1e15 keeps the cast to int64_t in range and exact, and leaves infinity a double.
Json_t number(double value) { return value == std::floor(value) && std::fabs(value) < 1e15 ? Json_t(int64_t(value)) : Json_t(value); }

// Counterpart of toJson, so both must use the same keys. Fields read with at() are required and
// throw when absent.
Rebar_s rebarFrom(const Json_t& json) {
    Rebar_s bar;
    bar.size = json.at("size");
    bar.grade = json.at("grade");
    bar.usage = json.at("usage");
    bar.nominalDiameter = json.at("diameter");
    // Must follow the nominal diameter, which stands in when the entry has no "actual".
    bar.actualDiameter = json.value("actual", bar.nominalDiameter);
    bar.weightPerMetre = json.at("weight");
    bar.area = json.at("area");
    bar.bendingRadius = json.at("radius");
    const Json_t& hooks = json.at("hooks");
    // Each hook is an array of angle, radius and length, in the order that toJson writes. Fewer
    // than three hooks throw, further ones are ignored.
    for (size_t i = 0; i < 3; ++i) bar.hook[i] = {hooks.at(i).at(0), hooks.at(i).at(1), hooks.at(i).at(2)};
    // Written as !(x > 0) rather than x <= 0, so that a NaN is refused as well.
    if (bar.size.empty() || bar.grade.empty() || !(bar.nominalDiameter > 0)) throw std::runtime_error("a bar without size or grade");
    return bar;
}

Json_t toJson(const Rebar_s& bar) {
    Json_t json{{"grade", bar.grade},
                {"size", bar.size},
                {"usage", bar.usage},
                {"diameter", number(bar.nominalDiameter)},
                {"actual", number(bar.actualDiameter)},
                {"weight", number(bar.weightPerMetre)},
                {"area", number(bar.area)},
                {"radius", number(bar.bendingRadius)},
                {"hooks", Json_t::array()}};
    for (const Rebar_s::Hook_s& hook : bar.hook)
        json["hooks"].push_back(Json_t::array({number(hook.angle), number(hook.radius), number(hook.length)}));
    return json;
}

// The single table of mesh keys and fields, walked by both meshFrom and toJson, so that reading
// and writing cannot drift apart. A new number needs its field and a line here.
template <class Function>
void forEachNumber(Function f) {
    f("longDiameter", &Mesh_s::longDiameter);
    f("length", &Mesh_s::length);
    f("l1", &Mesh_s::l1);
    f("l2", &Mesh_s::l2);
    f("longLeft", &Mesh_s::longLeft);
    f("longRight", &Mesh_s::longRight);
    f("crossDiameter", &Mesh_s::crossDiameter);
    f("width", &Mesh_s::width);
    f("w1", &Mesh_s::w1);
    f("w2", &Mesh_s::w2);
    f("crossLeft", &Mesh_s::crossLeft);
    f("crossRight", &Mesh_s::crossRight);
}

Mesh_s meshFrom(const Json_t& json) {
    Mesh_s mesh;
    mesh.name = json.at("mesh");
    mesh.grade = json.at("grade");
    mesh.longPitches = json.at("longPitches");
    mesh.crossPitches = json.at("crossPitches");
    // An absent number reads as 0, which matches toJson leaving zeros out.
    forEachNumber([&](const char* key, double Mesh_s::*member) { mesh.*member = json.value(key, 0.0); });
    // Only the name and the two diameters are checked, since a zero in another number may just
    // mean that its key was left out.
    if (mesh.name.empty() || !(mesh.longDiameter > 0) || !(mesh.crossDiameter > 0))
        throw std::runtime_error("a mesh without name or diameter");
    return mesh;
}

Json_t toJson(const Mesh_s& mesh) {
    Json_t json{{"mesh", mesh.name}, {"grade", mesh.grade}, {"longPitches", mesh.longPitches}, {"crossPitches", mesh.crossPitches}};
    forEachNumber([&](const char* key, double Mesh_s::*member) {
        if (mesh.*member) json[key] = number(mesh.*member);
    });
    return json;
}

// Rows gather in a list of their own and replace the old ones only after a successful read, so a
// failed read leaves `rows` as it was. Going through put sorts them and settles duplicates.
template <class Row>
bool load(const std::string& path, const std::string& format, std::vector<Row>& rows, Row (*from)(const Json_t&)) {
    std::vector<Row> read;
    if (!ReadCatalogFile(
            path, format, [&](const Json_t& json) { put(read, from(json)); }, LogBrokenLines(path)))
        return false;
    rows = std::move(read);
    return true;
}

// All or nothing: the whole file is read before the first row is put, so a file with a complaint
// leaves `rows` unchanged. The rows wait in file order, and a later duplicate wins.
template <class Row>
void merge(const std::string& path, const std::string& format, std::vector<Row>& rows, Row (*from)(const Json_t&)) {
    std::vector<Row> read;
    // -1 means no complaint so far, 0 a complaint about the file as a whole, and a positive value
    // the number of the broken line. Only the first complaint is kept, as the test for a negative
    // value fails afterwards.
    int line = -1;
    std::string reason;
    ReadCatalogFile(
        path, format, [&](const Json_t& json) { read.push_back(from(json)); },
        [&](int at, const std::string& text) {
            if (line < 0) {
                line = at;
                reason = text;
            }
        });
    if (!line) throw model::catalogs::bad_file(path);
    if (line > 0) throw model::catalogs::file_format_error(path + ", line " + std::to_string(line) + ": " + reason);
    for (const Row& row : read) put(rows, row);
}

// Callers have to name Row, because it cannot be deduced when a vector is passed for the span. Row
// also selects the toJson overload.
template <class Row>
void write(const std::string& path, const std::string& format, std::span<const Row> rows) {
    std::vector<Json_t> entries;
    for (const Row& row : rows) entries.push_back(toJson(row));
    if (!SaveCatalogFile(path, CatalogText(format, entries))) throw model::catalogs::bad_file(path);
}

}  // namespace

// When the load fails, the old rows stay in the list, but the cleared flag makes GetRebarCatalog
// return null.
bool LoadRebars(const std::string& path) { return bars().rebarsLoaded = load(path, rebarFormat, bars().rebars, rebarFrom); }
bool LoadMeshes(const std::string& path) { return bars().meshesLoaded = load(path, meshFormat, bars().meshes, meshFrom); }
void DropReinforcement() {
    bars() = {};
    barsOfOtherUnits().reset();
}

// The optional is filled before the files are read, and the results of load are ignored. A missing
// or unreadable file thus leaves an empty list instead of being tried again at each lookup.
static const Bars_s& ofOtherUnits() {
    auto& read = barsOfOtherUnits();
    if (!read) {
        read.emplace();
        const std::string rebars = CatalogOfOtherUnits("rebar_database.inp"), meshes = CatalogOfOtherUnits("mesh_database.inp");
        if (!rebars.empty()) load(rebars, rebarFormat, read->rebars, rebarFrom);
        if (!meshes.empty()) load(meshes, meshFormat, read->meshes, meshFrom);
    }
    return *read;
}

// The returned object has no data of its own and works on the shared lists. The flag is tested at
// each call, so the answer can change after a load or a drop.
RebarCatalog_i* GetRebarCatalog() {
    static RebarCatalog_i instance;
    return bars().rebarsLoaded ? &instance : nullptr;
}

MeshCatalog_i* GetMeshCatalog() {
    static MeshCatalog_i instance;
    return bars().meshesLoaded ? &instance : nullptr;
}

const std::vector<Rebar_s>& RebarCatalog_i::All() { return bars().rebars; }

static const Rebar_s* findBar(const std::vector<Rebar_s>& all, const std::string& grade, const std::string& size, int usage,
                              double bendingRadius) {
    const Rebar_s* best = nullptr;
    for (const Rebar_s& bar : all) {
        if (bar.grade != grade || bar.size != size || (usage && bar.usage != usage)) continue;
        // The first match is taken, and a later one replaces it only if its radius is strictly
        // nearer. For a wanted radius of 30 and bars with 20, 32 and 50, the distances 10, 2 and
        // 20 select 32. Without a wanted radius the first match stays.
        if (!best || (bendingRadius > 0 && std::fabs(bar.bendingRadius - bendingRadius) < std::fabs(best->bendingRadius - bendingRadius)))
            best = &bar;
    }
    return best;
}

// Bars of other units count only when the current list has no match at all. A poorly fitting
// radius here still wins over an exact one there.
const Rebar_s* RebarCatalog_i::Find(const std::string& grade, const std::string& size, int usage, double bendingRadius) {
    const Rebar_s* const known = findBar(bars().rebars, grade, size, usage, bendingRadius);
    return known ? known : findBar(ofOtherUnits().rebars, grade, size, usage, bendingRadius);
}

bool RebarCatalog_i::GetHookValues(int shape, const Rebar_s& bar, double (&values)[3]) {
    // Shapes count from 1 and the array from 0. For another shape `values` is left untouched.
    if (shape < 1 || shape > 3) return false;
    const Rebar_s::Hook_s& hook = bar.hook[shape - 1];
    values[0] = hook.angle;
    values[1] = hook.radius;
    values[2] = hook.length;
    return true;
}

const std::vector<Mesh_s>& MeshCatalog_i::All() { return bars().meshes; }

const Mesh_s* MeshCatalog_i::Find(const std::string& grade, const std::string& name) {
    // The current list comes first, so its mesh wins over one of the same name from other units.
    // Building this list calls ofOtherUnits, so the first search reads those files even if the
    // mesh is found here.
    for (const Bars_s* catalog : std::initializer_list<const Bars_s*>{&bars(), &ofOtherUnits()})
        for (const Mesh_s& mesh : catalog->meshes)
            if (mesh.grade == grade && mesh.name == name) return &mesh;
    return nullptr;
}

}  // namespace catalogs

namespace model::catalogs {

using namespace ::catalogs;

void LoadRebarDatabaseFromFile(const std::string& path) { merge(path, rebarFormat, bars().rebars, rebarFrom); }
void LoadMeshDatabaseFromFile(const std::string& path) { merge(path, meshFormat, bars().meshes, meshFrom); }
void WriteRebarDatabaseToFile(const std::string& path) { write<Rebar_s>(path, rebarFormat, bars().rebars); }
void WriteMeshDatabaseToFile(const std::string& path) { write<::catalogs::Mesh_s>(path, meshFormat, bars().meshes); }

std::string ContentOfRebar(const std::string& size, const std::string& grade) {
    std::vector<Json_t> entries;
    for (const Rebar_s& bar : bars().rebars)
        if (bar.size == size && bar.grade == grade) entries.push_back(toJson(bar));
    return entries.empty() ? "" : CatalogText(rebarFormat, entries);
}

// Keys start with the usage, as in "1 diameter" or "2 hook 90", so that main bars and ties of one
// size do not overwrite each other. A hook's value is its length plus twice its radius: length 100
// and radius 20 give 140.
std::map<std::string, double> ValuesOfRebar(const std::string& size, const std::string& grade) {
    std::map<std::string, double> values;
    for (const Rebar_s& bar : bars().rebars) {
        if (bar.size != size || bar.grade != grade) continue;
        const std::string usage = std::to_string(bar.usage) + ' ';
        values[usage + "diameter"] = bar.actualDiameter;
        values[usage + "weight"] = bar.weightPerMetre;
        values[usage + "radius"] = bar.bendingRadius;
        for (const Rebar_s::Hook_s& hook : bar.hook)
            values[usage + "hook " + std::to_string(std::lround(hook.angle))] = hook.length + 2 * hook.radius;
    }
    return values;
}

void WriteRebarDataItemToFile(const std::string& size, const std::string& grade, int usage, const std::string& path) {
    std::vector<Rebar_s> rows;
    // Usage 0 takes the rows of each usage. Without a match the function throws before writing, so
    // no file without rows is made.
    for (const Rebar_s& bar : bars().rebars)
        if (bar.size == size && bar.grade == grade && (!usage || bar.usage == usage)) rows.push_back(bar);
    if (rows.empty()) throw not_found(grade + " " + size);
    write<Rebar_s>(path, rebarFormat, rows);
}

void WriteRebarDataItemsToFile(std::span<const ::catalogs::Rebar_s> bars, const std::string& path) {
    write<::catalogs::Rebar_s>(path, rebarFormat, bars);
}

void WriteRebarDefinitionToFolder(const std::string& size, const std::string& grade, const std::string& folder) {
    std::string name = grade + "_" + size + ".rexp";
    // Characters that Windows forbids in file names become underscores: grade "A/B" and size "12"
    // give "A_B_12.rexp". This happens before the folder is joined on, whose separators must
    // survive.
    for (char& c : name)
        if (std::string("\\/:*?\"<>|").find(c) != std::string::npos) c = '_';
    WriteRebarDataItemToFile(size, grade, 0, tool_create_full_filename(folder, name));
}

// Compares the serialised list before and after, so reading definitions that are already there
// leaves `changed` false. If a file throws, the files before it stay merged and `changed` is not
// set.
void AppendRebarDefinitionsFromFolder(const std::string& folder, bool& changed) {
    const std::string before = CatalogText("", [] {
        std::vector<Json_t> all;
        for (const Rebar_s& bar : bars().rebars) all.push_back(toJson(bar));
        return all;
    }());
    for (const std::string& name : tool_get_files_from_dir(folder, "*.rexp"))
        LoadRebarDatabaseFromFile(tool_create_full_filename(folder, name));
    std::vector<Json_t> now;
    for (const Rebar_s& bar : bars().rebars) now.push_back(toJson(bar));
    changed = CatalogText("", now) != before;
}

void WriteMeshDataItemsToFile(std::span<const ::catalogs::Mesh_s> meshes, const std::string& path) {
    write<::catalogs::Mesh_s>(path, meshFormat, meshes);
}

}  // namespace model::catalogs
