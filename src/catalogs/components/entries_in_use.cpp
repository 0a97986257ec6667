#include "catalogs/components/entries_in_use.h"

#include <algorithm>

#include "base/catalog_library.h"
#include "base/tools/dstring.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/element.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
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
