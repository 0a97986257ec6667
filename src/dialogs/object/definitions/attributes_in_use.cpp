/*
 * Finds attributes that objects of the model have though no declaration was collected for them,
 * and tells the user their names with the number of objects. The names come from the conflict
 * collection, so the declarations must have been added before, or declared attributes would be
 * reported too.
 */
#include "dialogs/object/definitions/attributes_in_use.h"

#include <map>
#include <string>
#include <vector>

#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "base/messages/told_once.h"
#include "corpa/store/store.h"
#include "corpa/store/walk.h"
#include "dialogs/object/definitions/conflicts.h"

namespace {

std::vector<std::string> findUndeclared() {  // "BOILER_NO (2)", as two objects have it
    const diaObjectDialogConflicts_c* all = diaGetObjectDialogConflicts();
    std::map<std::string, int, std::less<>> uses;
    // Every candidate starts at 0, and the walk counts just these. Without candidates the model is
    // not walked at all.
    for (const std::string& name : all ? all->GetUndeclaredNames() : std::vector<std::string>()) uses.emplace(name, 0);
    std::vector<std::string> found;
    if (uses.empty()) return found;
    const model::store::Store_c& model = model::store::Db(model::store::DB_MODEL);
    model::store::Walk(model, model.Ids(), [&](int id) {
        const model::store::Object_s* object = model.Find(id);
        if (!object || !object->attributes) return;
        object->attributes->Each([&](const std::string& name, const auto&) {
            if (const auto use = uses.find(name); use != uses.end()) ++use->second;
        });
    });
    // Names that no object uses are dropped. The map is sorted, so the same findings give the same
    // text.
    for (const auto& [name, count] : uses)
        if (count) found.push_back(name + " (" + std::to_string(count) + ")");
    return found;
}

}  // namespace

void diaTellOfUndeclaredAttributes() {
    const std::string names = msgShortList(findUndeclared());
    if (msgIsNewsOfModel("UndeclaredAttributes", names))
        msgShowMessageDialogWithArgument("Undeclared attributes dialog", "info", "attributes_undeclared", names, msgCaution);
}
