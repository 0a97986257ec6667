#include "sharing/other_model.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "ambra/attributes.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "components/inp/input_definitions.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/packets.h"
#include "corpa/store/store.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/definitions/conflicts.h"
#include "exchange/api/catalog_names.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace fs = std::filesystem;
namespace store = model::store;

namespace {

std::map<int, int64_t> definitions() {
    std::map<int, int64_t> all;
    for (const auto& definition : models().GetDefinitions())
        all[definition.id] = store::Db(store::DB_LIBRARY).Find(definition.id)->modified;
    return all;
}

struct Attributes_c : environment::envAttributes_c {  // as the other model defines them
    explicit Attributes_c(const std::string& folder) { LoadFile(folder, "environment.db"); }
};

diaObjectDBAttribute_c optionsOf(const environment::ObjectIntAttribute_c& attribute) {
    diaObjectDBAttribute_c options;
    options.integerOptions = attribute.options;
    options.optionLabels = attribute.optionLabels;
    return options;
}

}  // namespace

shrOtherModel_c::shrOtherModel_c(std::string folder) : folder(std::move(folder)), before(definitions()) { model::TakeConflicts(); }

void shrOtherModel_c::TakeOptions() const {
    environment::envAttributes_c* const own = environment::Attributes();
    const Attributes_c theirs(folder);
    const auto isNamed = [](const auto& attribute) {
        return !attribute.options.empty() && attribute.options.size() == attribute.optionLabels.size();
    };
    for (const std::string& name : own ? theirs.IntNames() : std::vector<std::string>()) {
        environment::ObjectIntAttribute_c known = own->SelectInt(name);
        const environment::ObjectIntAttribute_c there = theirs.SelectInt(name);
        if (!isNamed(known) || !isNamed(there)) continue;
        diaObjectDBAttribute_c here = optionsOf(there);
        const bool isTranslated = std::ranges::none_of(there.optionLabels, [&](const std::string& label) {
            return !label.empty() && std::ranges::count(known.optionLabels, label) != 0;
        });
        here.TakeOptionNumbersOf(optionsOf(known), isTranslated);
        const auto isKnown = [&](int option) { return std::ranges::count(known.options, option) != 0; };
        if (here.integerOptions == there.options && std::ranges::all_of(there.options, isKnown)) continue;

        bool learns = false;
        for (const int id : model::Arrivals()) {
            store::Store_c& database = store::Db(store::Db(store::DB_MODEL).Find(id) ? store::DB_MODEL : store::DB_LIBRARY);
            const store::Object_s* object = database.Find(id);
            const store::Value_t* value = object ? object->Attribute(name) : nullptr;
            const int* const option = value ? std::get_if<int>(value) : nullptr;
            const size_t place = option ? std::ranges::find(there.options, *option) - there.options.begin() : there.options.size();
            if (place == there.options.size()) continue;
            const int number = here.integerOptions[place];
            if (number >= 0 && !isKnown(number)) {
                known.options.push_back(number);
                known.optionLabels.push_back(there.optionLabels[place]);
                learns = true;
            }
            if (number != *option) database.SetAttribute(id, name, number);
        }
        if (learns && own->Modify(known)) diaAttributeDefinitionChangedCB(name, environment::Changed);
    }
}

void shrOtherModel_c::Finish(const std::vector<int>& objects) const {
    const std::map<int, int64_t> now = definitions();
    for (const auto& definition : models().GetDefinitions()) {
        if (const auto old = before.find(definition.id); old != before.end() && old->second == now.at(definition.id)) continue;
        if (!tool_is_valid_filename(definition.name)) continue;  // the other model may come from anywhere
        const auto former = model::FormerNames().find(definition.id);
        const std::string& nameThere = former == model::FormerNames().end() ? definition.name : former->second;
        componentTakeSavedSettings(folder, nameThere, definition.name);
        componentTakeDialogFile(definition.name, fs::path(folder) / "CustomComponentDialogFiles" / (nameThere + ".inp"));
    }
    if (now != before) appl_refresh_product_components();

    std::string kept;
    for (const model::Conflict_s& conflict : model::TakeConflicts()) kept += '\n' + conflict.object;
    std::string text = msgGetText("info", "import_kept_sections");
    size_t position = 0;
    msgPutArgument(text, position, kept);
    if (!kept.empty()) msgShowDialogText("Kept sections dialog", text, msgWarning);
    qz_tell_names_without_entry(objects);
}
