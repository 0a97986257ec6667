/*
 * Tells the user when objects of the model use catalog entries that were lost, are missing or
 * differ from those saved with the model, and finds who would suffer if a profile's dimensions
 * changed. For the check of the whole model, the names in use are counted first, and then each
 * distinct name is looked up in its catalog. The search for users of a dimension goes through
 * parts, variables, formulas and attributes, in the model as well as in its library of components.
 * Callers get counts or a description back; the warnings are shown from here.
 */
#include "catalogs/components/entries_in_use.h"

#include <algorithm>
#include <functional>
#include <map>
#include <ranges>
#include <set>
#include <sstream>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/element.h"
#include "catalogs/own_files.h"
#include "corpa/model/saved_entries.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "corpa/store/walk.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "indexa/bolts.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"

namespace {

// Counts the objects of one type for which has answers true, and stays silent if there are none.
// Record has to be the record of that type. As has is a plain function pointer, it can't capture,
// so the name is handed to it.
template <class Record>
void tellOf(const std::string& name, int type, bool (*has)(const Record&, const std::string& name), const char* title = "albl__Delete") {
    const auto& model = model::store::Db(model::store::DB_MODEL);
    const auto users = std::ranges::count_if(model.Ids(type), [&](int id) {
        const auto* object = model.Get<Record>(id);
        return object && has(*object, name);
    });
    if (!users) return;
    std::string message = dccLabel("albl_Objects_have_lost_their_catalog_entry");
    StdStringReplaceAll(message, "[NAME]", name);
    StdStringReplaceAll(message, "[VALUE1]", std::to_string(users));
    catalogTell(dccLabel(title), message);
}

using Uses_t = std::unordered_map<std::string_view, int>;  // how many objects have each name

class Counter_c {  // neighbours mostly have the same name
public:
    explicit Counter_c(Uses_t& uses) : uses(uses) {}
    void Add(std::string_view name) {
        // Looks into the map only when the name changes. The pointer stays valid while the map
        // grows, because an unordered_map doesn't move its elements.
        if (!last || last->first != name) last = &*uses.try_emplace(name).first;
        ++last->second;
    }

private:
    Uses_t& uses;
    Uses_t::value_type* last = nullptr;
};

using Missing_t = std::map<std::string, int>;  // "Profile OFI350", and how many objects have it

Missing_t missingOf(const char* kind, const Uses_t& uses, bool (*isKnown)(const std::string& name)) {
    Missing_t missing;
    // Each distinct name is checked once, however many objects have it. The kind in front keeps a
    // profile and a material of the same name apart.
    for (const auto& [name, count] : uses)
        if (!name.empty() && !isKnown(std::string(name))) missing.emplace(dccLabel(kind) + " " + std::string(name), count);
    return missing;
}

Missing_t findMissing() {
    // Without these catalogs every name would seem to be missing, so nothing is reported.
    if (!profiles() || !materials()) return {};
    const auto& model = model::store::Db(model::store::DB_MODEL);
    // The keys are views of the names in the model's records, so the records must not change until
    // the lists of missing entries are made.
    Uses_t usedProfiles, usedMaterials, usedBolts;
    Counter_c profile(usedProfiles), material(usedMaterials);
    for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL})
        model::store::Walk(model, model.Ids(type), [&](int id) {
            const auto* part = model.Get<db_part_s>(id);
            constexpr int item = 5;  // its profile names a shape
            // Only the last digit of kind counts, so 5 and 15 are both passed over. Their material
            // is still checked below.
            if (part && part->kind % 10 != item) profile.Add(part->profile);
            if (part && type != DB_ANTIMATERIAL) material.Add(part->material);
        });
    for (const int id : model.Ids(DB_SCREW))
        if (const auto* bolts = model.Get<db_bolt_s>(id); bolts && !(bolts->structure & 1)) ++usedBolts[bolts->standard];  // 1: holes only

    Missing_t missing =
        missingOf("albl_Profile", usedProfiles, [](const std::string& name) { return profiles()->IsValidProfileName(name); });
    missing.merge(missingOf("albl_Material", usedMaterials, [](const std::string& name) {
        std::string known;
        return materials()->FindMaterialName(name, known);
    }));
    missing.merge(missingOf("albl_Bolt_standard", usedBolts, [](const std::string& name) {
        catalogs::Assembly_s assembly;
        auto& catalog = *catalogs::BoltCatalog_i::Get();
        // A standard for which no assembly is found still counts as known if the catalog has sizes
        // for it.
        return catalog.GetAssembly(assembly, name, false) == 1 || !catalog.GetSizes(name).empty();
    }));
    return missing;
}

std::string textWith(const char* id, const std::string& names) {
    std::string text = msgGetText("info", id);
    size_t position = 0;
    msgPutArgument(text, position, names);
    return text;
}

// A name in the model or its components with a value for the dimension at this place or for one behind it. "": there is none.
std::string nameWithDimension(const std::string& profile, size_t place) {
    std::string found;
    const auto look = [&](const std::string& text) {
        std::string prefix;
        std::vector<std::string> values, separators;
        if (!found.empty() || text.size() <= profile.size() || !tools::EqualIgnoringCase(text.substr(0, profile.size()), profile)) return;
        // The test above only compares beginnings; here the whole prefix has to be the profile, so
        // "PLT10" isn't taken for "PL". With place 1, a name needs at least two values, as
        // "PL10*200" has if it splits into 10 and 200.
        if (profiles()->SplitProfileName(text, prefix, values, separators) && tools::EqualIgnoringCase(prefix, profile) &&
            values.size() > place)
            found = text;
    };
    const auto lookInFormula = [&](const std::string& formula) {
        std::istringstream pieces(formula);
        bool isQuoted = false;
        // Pieces lie outside and inside quotes in turn, beginning outside. The formula "PL"+h
        // gives an empty piece, then PL, then +h. Here PL is quoted and equals the profile, so the
        // whole formula is returned, as its values can't be read from the text.
        for (std::string piece; std::getline(pieces, piece, '"'); isQuoted = !isQuoted) {
            if (isQuoted) look(piece);
            if (isQuoted && found.empty() && tools::EqualIgnoringCase(piece, profile)) found = formula;  // puts the name together
        }
    };
    for (const int where : {model::store::DB_MODEL, model::store::DB_LIBRARY}) {
        const model::store::Store_c& database = model::store::Db(where);
        for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT})
            for (const int id : database.Ids(type))
                if (const auto* part = database.Get<db_part_s>(id)) look(part->profile);
        for (const int id : database.Ids(DB_PARAMETER)) {
            const auto* variable = database.Get<db_parameter_s>(id);
            if (const auto* text = variable ? std::get_if<std::string>(&variable->value) : nullptr) look(*text);
            if (variable) lookInFormula(variable->formula);
        }
        for (const int id : database.Ids(DB_EQUATION))
            if (const auto* equation = database.Get<db_equation_s>(id)) lookInFormula(equation->formula);
        for (const int type : {DB_JOINT, DB_MACRO})  // what their dialogs say
            for (const int id : database.Ids(type))
                if (const auto& attributes = database.Find(id)->attributes)
                    attributes->Each([&](const std::string&, const model::store::Attributes_t::Held_t& value) {
                        if (const auto* text = std::get_if<std::string_view>(&value)) look(std::string(*text));
                    });
    }
    return found;
}

}  // namespace

void catalogTellOfLostMaterial(const std::string& name) {
    tellOf<db_part_s>(name, DB_PART, [](const db_part_s& part, const std::string& lost) { return part.material == lost; });
}
void catalogTellOfLostBolts(const std::string& standard) {
    tellOf<db_bolt_s>(standard, DB_SCREW, [](const db_bolt_s& bolts, const std::string& lost) { return bolts.standard == lost; });
}
void catalogTellOfLostProfile(const std::string& name) {
    const auto has = [](const db_part_s& part, const std::string& lost) {
        // The lost name may be followed by dimensions, so only the beginning is compared. That
        // also meets other profiles that begin alike; they drop out as long as their names are
        // valid. The catalog must already have been changed when this is asked.
        return part.profile.starts_with(lost) && !profiles()->IsValidProfileName(part.profile);
    };
    tellOf<db_part_s>(name, DB_PART, has, "albl_Modify_profile_catalog");  // it was deleted or renamed
}

int catalogTellOfMissingEntries(bool isOpening) {
    const std::string damaged = msgShortList(catalogs::DamagedCatalogs());
    if (!damaged.empty())  // at each opening, as weights are wrong as long as it is so
        msgShowMessageDialogWithArgument("Damaged catalogs dialog", "info", "catalogs_damaged", damaged, msgWarning);

    const Missing_t missing = findMissing();
    std::string text, names;
    constexpr size_t most = 20, longest = 60;
    for (const auto& [name, count] : missing) {
        logPrintf(1, "Warning: not in the catalogs: %s (%d)\n", name.c_str(), count);
        // The names without their counts are what is remembered below, so another object with the
        // same missing entry doesn't count as news. The map keeps them in a fixed order.
        names += name + '\n';
    }
    for (const auto& [name, count] : missing | std::views::take(most))
        text += "\n" + tools::CutUtf8(name, longest) + " (" + std::to_string(count) + ")";
    if (missing.size() > most) text += "\n...";
    if (!damaged.empty()) return static_cast<int>(missing.size());  // the whole file may have them

    if (isOpening) {
        const std::string model = models().GetModelGuid();
        const int told = names.empty() ? 0 : static_cast<int>(std::hash<std::string>()(names));
        int toldBefore = 0;
        diaGetRegistryInt("MissingCatalogEntries", "", model.c_str(), &toldBefore);
        // Stored even when nothing is missing, as 0. So entries that come back and later go
        // missing again are told anew.
        diaSetRegistryInt("MissingCatalogEntries", "", model.c_str(), told);
        // Lists lack the weight of unknown profiles and nuts, today as yesterday. That of materials is near enough for who knows.
        const std::string material = dccLabel("albl_Material") + std::string(" ");
        const bool isWeighed = std::ranges::all_of(missing, [&](const auto& entry) { return entry.first.starts_with(material); });
        if (told == toldBefore && isWeighed) text.clear();
    }
    if (!text.empty()) text = textWith("catalog_entries_missing", text);
    const model::OtherEntries_s others = model::EntriesOtherThanSaved();
    std::string otherNames = catalogListSizes(others.sizes);
    for (const std::string& name : others.names | std::views::take(most)) otherNames += "\n" + tools::CutUtf8(name, longest);
    if (!otherNames.empty()) text += (text.empty() ? "" : "\n\n") + textWith("catalog_entries_differ", otherNames);
    if (!text.empty()) msgShowDialogText("Missing entries dialog", text, msgWarning);
    std::set<std::string> resized;
    for (const catalogs::OtherSize_s& size : others.sizes) resized.insert(size.profile);
    model::FollowProfiles(resized);
    // Emptied after the profiles were followed, so that undo starts from the adjusted model.
    if (isOpening && !resized.empty()) models().ClearUndoLog();
    return static_cast<int>(missing.size() + others.sizes.size() + others.names.size());
}

std::optional<catalogSizeChange_s> catalogFindSizeChange(const std::string& profile, const std::vector<std::string>& before,
                                                         const std::vector<std::string>& now) {
    // The first dimension that differs. From h, b, t to h, t it is place 1. From h, b to h, b, t
    // all old ones keep their places, so place equals the size and there is no change to report.
    const auto place = static_cast<size_t>(std::ranges::mismatch(before, now).in1 - before.begin());
    if (place == before.size()) return {};
    std::string user = nameWithDimension(profile, place);
    // Parts of others can't be looked through here, so in a shared model a user is assumed.
    if (user.empty() && models().IsShared()) user = dccLabel("albl_perhaps_a_part_of_others_who_share_the_model");
    if (user.empty()) return {};
    return catalogSizeChange_s{place, std::move(user)};
}

bool catalogAreNamesAlike(const std::vector<std::string>& there, const std::vector<std::string>& here) {
    return std::ranges::mismatch(there, here).in1 == there.end();  // names may lack the last ones
}

std::string catalogTextOf(const catalogSizeChange_s& change, const std::vector<std::string>& before) {
    // Needs the same list that catalogFindSizeChange got as before; only then is place sure to lie
    // within it.
    return "its names would have other dimensions from " + before[change.place] + " on, and " + change.user + " has values for them";
}
