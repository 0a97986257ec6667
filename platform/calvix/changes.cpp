/*
 * Remembers on what a calculation was based, and later tells what has changed since. Parts, loads,
 * load groups and settings are boiled down to names and digests, which rememberCalculated writes
 * into one JSON file in the folder of the model. The changed... functions work out the same values
 * anew, with the same helpers, and compare them with that file. The order of the values is a
 * contract: the first that differs chooses the reason that is reported. Any change to how a digest
 * is formed makes objects of earlier calculations look modified.
 */
#include "calvix/changes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <nlohmann/json.hpp>
#include <span>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"

using nlohmann::json;

namespace analysis {

namespace {

// A number for all that a record holds, but for what no calculation asks for
class Digest_c : public model::store::FieldVisitor_i {
public:
    // Visit wants a record that it may change, hence the cast. It holds as long as the overrides
    // below leave the fields as they are.
    void Add(const model::store::Record_s& record) { const_cast<model::store::Record_s&>(record).Visit(*this); }  // reads only
    void Add(const Vector_c& p) {
        for (const double value : {p.x, p.y, p.z}) Length(value);
    }
    void Add(Restraint_s release) { release.Visit(*this); }
    // Both 3000.001 and 3000.004 become 300000 and count as equal, so tiny differences of computed
    // geometry don't make a part look modified.
    void Length(double value) {  // in hundredths: geometry is worked out anew each time
        const auto hundredths = static_cast<int64_t>(std::llround(value * 100));
        Bytes({reinterpret_cast<const char*>(&hundredths), sizeof hundredths});
    }
    void Add(double value) { Number(value); }
    std::string Text() const { return std::to_string(hash); }

private:
    // Fields of these names may change without a new calculation. Lists of real numbers and points
    // don't ask here and count under any name.
    static bool IsOther(std::string_view name) {
        constexpr std::string_view names[]{"assembly", "phase", "lot", "label"};
        return std::ranges::find(names, name) != std::end(names);
    }
    void Bytes(std::string_view bytes) {
        // Each byte is mixed into all before it, so order matters. The cast makes bytes above 127
        // count alike whether char is signed or not.
        for (const char c : bytes) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
    }
    // Rounds relative to the size of the value. For 0.002 frexp gives 0.512 and exponent -8, the
    // digits become 549755814, and ldexp scales them back. Anything below 1e-9 turns into plain 0,
    // so that noise around zero and minus zero give the same bytes.
    void Number(double value) {  // of any unit, a load of 0.002 N/mm² among them: about nine digits
        int exponent = 0;
        const double digits = std::round(std::ldexp(std::frexp(value, &exponent), 30));
        const double rounded = std::abs(value) < 1e-9 ? 0 : std::ldexp(digits, exponent - 30);
        Bytes({reinterpret_cast<const char*>(&rounded), sizeof rounded});
    }
    template <class T>
    void Whole(std::string_view name, T value) {
        // Goes in byte by byte without rounding, so the width of the type counts as well: the same
        // id as 32 or 64 bits gives another digest.
        if (!IsOther(name)) Bytes({reinterpret_cast<const char*>(&value), sizeof value});
    }
    void Value(std::string_view name, bool& value) override { Whole(name, value); }
    void Value(std::string_view name, int32_t& value) override { Whole(name, value); }
    void Value(std::string_view name, uint32_t& value) override { Whole(name, value); }
    void Value(std::string_view name, int64_t& value) override { Whole(name, value); }
    void Value(std::string_view name, std::string& value) override {
        if (!IsOther(name)) {
            Bytes(value);
            // A zero byte closes the text. Without it "ab" followed by "c" would give the same
            // digest as "a" followed by "bc".
            Bytes({"", 1});
        }
    }
    void Numbers(std::string_view, double* values, size_t count) override {
        std::for_each_n(values, count, [&](double v) { Number(v); });
    }
    void NumberList(std::string_view, std::vector<double>& values) override {
        for (const double value : values) Number(value);
    }
    void Reference(std::string_view name, int32_t& id) override { Whole(name, id); }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        for (const int32_t id : ids) Whole(name, id);
    }
    // Positions are rounded to hundredths, directions are not: a load of 0.002 would become 0
    // there and its changes would go unnoticed.
    void Places(std::string_view, Vector_c* points, size_t count, bool areDirections) override {  // loads are among the directions
        std::for_each_n(points, count, [&](const Vector_c& p) {
            if (!areDirections) return Add(p);
            for (const double value : {p.x, p.y, p.z}) Number(value);
        });
    }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        // The length is part of the digest, so a list that gains an entry differs even before its
        // fields are visited.
        Whole(name, size);
        return size;
    }

    // Saved digests rest on this start value and on the multiplier above; with others, everything
    // remembered would seem changed.
    uint64_t hash = 1469598103934665603u;
};

// What the catalogs tell of a profile or material, each worked out once
class CatalogValues_c {
public:
    // The reference stays valid while further profiles are added, since a std::map doesn't move
    // its entries.
    const std::string& OfProfile(const std::string& name) {
        const auto [known, isNew] = profiles.try_emplace(name);
        if (isNew) {
            CrossSection_s s;
            sectionAt(name, 0, s);
            known->second = digestOf({s.area, s.Ix, s.Iy, s.Iz, s.Wy, s.Wz, s.height, s.width, areaOf(name)});
        }
        return known->second;
    }
    const std::string& OfMaterial(const std::string& name) {
        const auto [known, isNew] = materials.try_emplace(name);
        if (isNew) {
            catalogs::MaterialCatalog_i& catalog = *catalogs::MaterialCatalog_i::Get();
            const auto read = [&](const char* property) {
                // Starts at 0, so a property for which the catalog sets nothing still has a
                // defined value in the digest.
                double value = 0;
                catalog.GetProperty(name, property, value);
                return value;
            };
            // Order and number of these values shape the digest: one more property here changes it
            // for each material.
            known->second = digestOf({catalog.GetDensity(name), read("MODULUS_OF_ELASTICITY"), read("POISSONS_RATIO"),
                                      read("THERMAL_DILATATION"), read("FY"), read("FCK"), read("FMK")});
        }
        return known->second;
    }

private:
    static std::string digestOf(std::initializer_list<double> values) {
        Digest_c digest;
        for (const double value : values) digest.Add(value);
        return digest.Text();
    }
    std::map<std::string, std::string> profiles, materials;
};

// Of each object the values that have a reason of their own, and a digest of the rest. What was added later stands at the end.

json partsOf(const db_analysis_model_s& model, const Frame_s& frame) {
    std::map<int, Digest_c> digests;
    std::map<int, const db_analysis_part_s*> records;
    // The first call for a part starts its digest with the fields of its record, if there is one,
    // and notes the record for later. Further bars or areas of the same part go on with that
    // digest, in the order of the frame.
    const auto digest = [&](int part, int analysisPart) -> Digest_c& {
        const auto [found, isNew] = digests.try_emplace(part);
        if (const auto* record = isNew ? db().Get<db_analysis_part_s>(analysisPart) : nullptr) found->second.Add(*(records[part] = record));
        return found->second;
    };
    // The up direction has a length of about one and would keep two decimals only. Times 100 it
    // keeps four: 0.7071 counts as 7071 hundredths.
    for (const Bar_s& bar : frame.bars)
        for (const Vector_c& p : {bar.a, bar.b, bar.up * 100}) digest(bar.part, bar.analysisPart).Add(p);
    for (const Area_s& area : frame.areas) {
        Digest_c& of = digest(area.part, area.analysisPart);
        of.Length(area.thickness);
        for (const Vector_c& p : area.corners) of.Add(p);
    }
    // Has to follow the loops above, as it only adds to digests that exist. Ends with default
    // releases are passed over, so a part with such an entry equals a part without one.
    for (const auto& [part, ends] : frame.jointReleases)
        if (const auto of = digests.find(part); of != digests.end() && ends != std::array<Restraint_s, 2>())
            for (const Restraint_s& end : ends) of->second.Add(end);
    json parts = json::object();
    CatalogValues_c catalogs;
    for (const int id : model.parts) {
        // Parts that are gone from the database get no entry, by which compare finds them missing.
        if (!db().Find(id)) continue;
        // Null for a part that the frame doesn't hold: its names are then empty and its digest is
        // that of nothing.
        const db_analysis_part_s* const record = records[id];
        const std::string profile = record ? profileOf(*record) : "", material = record ? materialOf(*record) : "";
        // Five values, in the order of the reasons in changedParts. A new one belongs at the end,
        // where compare ignores it for files that don't have it yet.
        parts[std::to_string(id)] = {profile, material, digests[id].Text(), catalogs.OfProfile(profile), catalogs.OfMaterial(material)};
    }
    return parts;
}

json loadsOf(const db_analysis_model_s& model) {
    json loads = json::object();
    for (const int id : model.loads)
        if (const auto* load = db().Get<db_load_s>(id)) {
            Digest_c digest;
            digest.Add(*load);
            // Kept apart from the record: a load whose filter now passes other parts counts as
            // modified although the load itself is the same. For loads without such a filter this
            // stays the digest of nothing.
            Digest_c carriers;  // by what the filter says today
            const bool isByFilter = load->filterMode >= 2 && !load->filter.empty() && state().callbacks.passesFilter;
            for (const int part : isByFilter ? model.parts : Ids_t())
                if (state().callbacks.passesFilter(load->filter, part)) carriers.Add(part);
            loads[std::to_string(id)] = {digest.Text(), carriers.Text()};
        }
    return loads;
}

json groupsOf(const Ids_t& ids) {
    json groups = json::object();
    for (const int id : ids)
        if (const auto* group = db().Get<db_loadgroup_s>(id))
            groups[std::to_string(id)] = {group->name, group->kind, group->direction, {group->compatible, group->incompatible}};
    return groups;
}

// Works on its own copy, so clearing leaves the caller's model alone. What is cleared doesn't
// count as a setting; parts and loads are compared on their own.
std::string settingsOf(db_analysis_model_s model) {
    for (std::string* text : {&model.name, &model.folder, &model.calculated}) text->clear();
    for (Ids_t* ids : {&model.parts, &model.loads}) ids->clear();
    model.currentLoadGroup = model.currentCombination = 0;
    model.resultsFrozen = false;
    Digest_c digest;
    digest.Add(model);
    return digest.Text();
}

std::string pathIn(const std::string& folder) { return folder + "/calculated.json"; }

json remembered(const std::string& folder, const char* what) {  // null: nothing
    const json all = tools::TryReadJson(pathIn(folder));
    return all.is_object() && all.contains(what) ? all[what] : json();
}

std::vector<StatusEntry_s> compare(const json& before, const json& now, std::span<const int> reasons, int gone) {
    std::vector<StatusEntry_s> entries;
    // Without anything remembered there is nothing to compare, and no object is reported, not even
    // as not calculated.
    if (!before.is_object()) return entries;
    for (const auto& [id, values] : now.items()) {
        const auto known = before.find(id);
        if (known == before.end()) entries.push_back({std::atoi(id.c_str()), NOT_CALCULATED, 0});
        if (known == before.end() || !known->is_array()) continue;
        const size_t count = std::min(known->size(), values.size());  // a program of before has remembered less
        size_t differs = 0;
        while (differs < count && (*known)[differs] == values[differs]) ++differs;
        // If the third and the fifth value differ, differs is 2 and the third reason is given.
        // Values beyond the list of reasons take the last: a load has two values but one reason.
        if (differs < count) entries.push_back({std::atoi(id.c_str()), MODIFIED, reasons[std::min(differs, reasons.size() - 1)]});
    }
    // The other direction: objects that were calculated but aren't among those of today. Those
    // still in the database have merely left the model and get reason 0.
    for (const auto& [id, values] : before.items())
        if (const int object = std::atoi(id.c_str()); !now.contains(id)) {
            const bool isThere = db().Find(object);
            entries.push_back({object, isThere ? NOT_INCLUDED : NOT_EXISTING, isThere ? 0 : gone});
        }
    // JSON keys are ordered as text, "10" before "9", so the entries are put in order of their
    // numbers here.
    std::ranges::sort(entries, {}, &StatusEntry_s::id);
    return entries;
}

}  // namespace

// The same steps as in Digest_c, but with no closing zero byte, so the two don't give equal
// results for the same text.
std::string digestOf(std::string_view text) {
    uint64_t hash = 1469598103934665603u;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return std::to_string(hash);
}

void rememberCalculated(const std::string& folder, const db_analysis_model_s& model, const Frame_s& frame, const Ids_t& loadGroups,
                        const std::string& combinations) {
    // Pairs of id and number, from which calculatedNumbers can tell later how objects were
    // numbered in this calculation.
    json numbers = json::array();
    const auto add = [&numbers](const auto& objects) {
        for (const auto& object : objects) numbers.push_back({object.id, object.number});
    };
    add(frame.nodes);
    add(frame.members);
    add(frame.bars);
    add(frame.areas);
    const json state{{"parts", partsOf(model, frame)}, {"loads", loadsOf(model)},      {"groups", groupsOf(loadGroups)},
                     {"settings", settingsOf(model)},  {"combinations", combinations}, {"numbers", std::move(numbers)}};
    // Replaces the whole state at once, so all its entries belong to the same calculation.
    tools::SaveFile(pathIn(folder), state.dump());
}

std::map<int, int> calculatedNumbers(const std::string& folder) {
    std::map<int, int> numbers;
    // A missing list is null and the loop does nothing. Entries of another shape and numbers below
    // 1 are passed over; if an id occurs twice, the later pair wins.
    for (const json& one : remembered(folder, "numbers"))
        if (one.is_array() && one.size() == 2 && one[0].is_number_integer() && one[1].is_number_integer() && one[1] > 0)
            numbers[one[0]] = one[1];
    return numbers;
}

std::vector<StatusEntry_s> changedParts(const std::string& folder, const db_analysis_model_s& model, const Frame_s& frame) {
    constexpr int profile = 24, material = 23, other = 16, gone = 12;
    // One reason for each value of partsOf: changed catalog values of a profile count as other,
    // those of a material as a change of material.
    return compare(remembered(folder, "parts"), partsOf(model, frame), std::array{profile, material, other, other, material}, gone);
}

std::vector<StatusEntry_s> changedLoads(const std::string& folder, const db_analysis_model_s& model) {
    constexpr int other = 17, gone = 13;
    return compare(remembered(folder, "loads"), loadsOf(model), std::array{other}, gone);
}

std::vector<StatusEntry_s> changedLoadGroups(const std::string& folder, const Ids_t& loadGroups) {
    constexpr int name = 20, type = 21, direction = 22, other = 18, gone = 14;
    return compare(remembered(folder, "groups"), groupsOf(loadGroups), std::array{name, type, direction, other}, gone);
}

bool areSettingsChanged(const std::string& folder, const db_analysis_model_s& model) {
    const json before = remembered(folder, "settings");
    // With nothing remembered the answer is false: unknown doesn't count as changed.
    return before.is_string() && before != settingsOf(model);
}

bool areCombinationsChanged(const std::string& folder, const std::string& combinations) {
    const json before = remembered(folder, "combinations");
    // The text is compared as it was handed over, so both calls must form it in the same way.
    return before.is_string() && before != combinations;
}

}  // namespace analysis
