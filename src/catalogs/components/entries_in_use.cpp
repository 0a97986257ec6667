#include "catalogs/components/entries_in_use.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/element.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

namespace {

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

// A name in the model or its components with a value for the dimension at this place or for one behind it. "": there is none.
std::string nameWithDimension(const std::string& profile, size_t place) {
    std::string found;
    const auto look = [&](const std::string& text) {
        std::string prefix;
        std::vector<std::string> values, separators;
        if (!found.empty() || text.size() <= profile.size() || !tools::EqualIgnoringCase(text.substr(0, profile.size()), profile)) return;
        if (profiles()->SplitProfileName(text, prefix, values, separators) && tools::EqualIgnoringCase(prefix, profile) &&
            values.size() > place)
            found = text;
    };
    const auto lookInFormula = [&](const std::string& formula) {
        std::istringstream pieces(formula);
        bool isQuoted = false;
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
        return part.profile.starts_with(lost) && !profiles()->IsValidProfileName(part.profile);
    };
    tellOf<db_part_s>(name, DB_PART, has, "albl_Modify_profile_catalog");  // it was deleted or renamed
}

std::optional<catalogSizeChange_s> catalogFindSizeChange(const std::string& profile, const std::vector<std::string>& before,
                                                         const std::vector<std::string>& now) {
    const auto place = static_cast<size_t>(std::ranges::mismatch(before, now).in1 - before.begin());
    if (place == before.size()) return {};
    std::string user = nameWithDimension(profile, place);
    if (user.empty() && models().IsShared()) user = dccLabel("albl_perhaps_a_part_of_others_who_share_the_model");
    if (user.empty()) return {};
    return catalogSizeChange_s{place, std::move(user)};
}

bool catalogAreNamesAlike(const std::vector<std::string>& there, const std::vector<std::string>& here) {
    return std::ranges::mismatch(there, here).in1 == there.end();  // names may lack the last ones
}

std::string catalogTextOf(const catalogSizeChange_s& change, const std::vector<std::string>& before) {
    return "its names would have other dimensions from " + before[change.place] + " on, and " + change.user + " has values for them";
}
