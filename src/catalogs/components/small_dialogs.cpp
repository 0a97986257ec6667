// The small dialogs of the component catalog: keywords, collections, and a component of the model as a new entry. They send their answers
// as a command to the dialog that has opened them.

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/catalog_controls.h"
#include "catalogs/components/catalog_dialog.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/element_manager.h"
#include "components/master/component_numbers.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/component_sets.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "model/components/dialog_values.h"

namespace {

class Answering_c : public diaCommonDialog_ci {
public:
    Answering_c(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(nullptr); }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "COMMAND_SET_CALLBACK_INSTANCE") {
            if (!value.HasText()) return false;
            asker = value;
            return true;
        }
        if (command == "COMMAND_SET_CALLBACK_COMMAND") {
            if (!value.HasText()) return false;
            answerCommand = value;
            return true;
        }
        return false;
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return Ok();
        return command == "COMMAND_CANCEL" && CloseMe();
    }

protected:
    bool Answer(const std::string& value) {
        const diaCurrentDialogScope_c scope{asker};
        diaDialogManager_c* const manager = diaGetDialogManager();
        diaCommonDialog_ci* const dialog = manager ? manager->FindDialog(asker) : nullptr;  // the catalog may be hidden meanwhile
        return dialog && dialog->OnCommandValue(answerCommand, value);
    }
    bool CloseMe() { return diaCloseDialogByName(m_Name); }
    static std::string Text(const char* field) {
        std::string text;
        diaFieldGetString(field, text);
        return text;
    }

private:
    DString_c asker, answerCommand;
};

// --- Keywords

class diaElementAddKeyword_ci : public Answering_c {  // stays open for the next one
public:
    using Answering_c::Answering_c;
    bool OnCommand(const DString_c& command) override {
        if (command != "COMMAND_ADD_NEW_KEYWORD") return Answering_c::OnCommand(command);
        const std::string keyword = Text("txtFldAddKeyword");
        return !keyword.empty() && Answer(dcc::QuoteName(keyword));
    }
    bool Ok() override { return CloseMe(); }
};

class diaElementEditKeywords_ci : public Answering_c {
public:
    using Answering_c::Answering_c;

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "COMMAND_SET_KEYWORDS") {
            dcc::MergeNames(keywords, dcc::SplitNames(value.String()));
            return Show();
        }
        if (command != "COMMAND_ADD_NEW_KEYWORD" && command != "COMMAND_DELETE_SELECTED_KEYWORD")
            return Answering_c::OnCommandValue(command, value);
        return (value == "DELETE_SELECTED_KEYWORDS" ? dcc::RemoveNames(list.GetSelectedNames(), keywords) : Add()) && Show();
    }
    bool OnCommand(const DString_c& command) override {
        if (!Answering_c::OnCommand(command)) return false;
        diaDisplayCollectionCB(catalogDialogName);
        return true;
    }
    bool Ok() override {
        Answer(dcc::JoinNames(keywords));
        return CloseMe();
    }

private:
    bool Show() { return list.Fill(keywords); }
    bool Add() {
        const std::string keyword = Text("textFldCurrentKeyword");
        if (keyword.empty()) return false;
        if (keyword != dccLabel("albl_Custom") && dcc::MergeNames(keywords, {keyword}))
            return diaSetFieldValue("textFldCurrentKeyword", "");
        logPrintf(1, "New keyword '%s' can not be added, keyword is reserved for collection or collection or keyword already exists!\n",
                  keyword.c_str());
        return false;
    }

    diaCollectionsListControl_ci list{"listElementsKeywords"};
    std::vector<std::string> keywords;
};

// --- Collections

class diaAddElementToCollection_ci : public Answering_c {
public:
    using Answering_c::Answering_c;

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "COMMAND_SET_COLLECTIONS") {
            dcc::MergeNames(collections, dcc::SplitNames(value.String()));
            return !collections.empty() && list.Fill(collections);
        }
        return command == "COMMAND_STORE_NEW_COLLECTION" ? Create(value.String()) : Answering_c::OnCommandValue(command, value);
    }
    bool OnCommand(const DString_c& command) override {
        if (command != "COMMAND_CREATE_NEW_COLLECTION") return Answering_c::OnCommand(command);
        diaDialogManager_c* const manager = diaGetDialogManager();
        return manager && manager->ShowDialogByName("StoreElementCollection") &&
               manager->SendCommandValue("StoreElementCollection", "COMMAND_SET_CALLBACK_INSTANCE", m_Name) &&
               manager->SendCommandValue("StoreElementCollection", "COMMAND_SET_CALLBACK_COMMAND", "COMMAND_STORE_NEW_COLLECTION");
    }
    bool Ok() override {
        const std::vector<std::string> selected = list.GetSelectedNames();
        if (selected.size() != 1) return false;
        Answer(selected[0]);
        return CloseMe();
    }

private:
    bool Create(const std::string& name) {
        if (std::ranges::find(collections, name) != collections.end()) {
            catalogTell(dccLabel("albl_Store_Search_result") + " - " + name, dccLabel("albl_A_Search_results_already_has_this_name___"));
            return false;
        }
        diaDialogManager_c* const manager = diaGetDialogManager();
        return manager && manager->SendCommandValue(catalogDialogName, "COMMAND_STORE_NEW_EMPTY_COLLECTION", name) &&
               list.AddAndSelect(name);
    }

    diaCollectionsListControl_ci list{"listAddToCollection"};
    std::vector<std::string> collections;
};

class diaStoreCollection_ci : public Answering_c {
public:
    using Answering_c::Answering_c;
    bool Ok() override {
        const std::string name = Text("txtFldNewCollection");
        return !name.empty() && Answer(name) && CloseMe();  // a refused name can be mended
    }
};

// --- Publishing the selected component of the model

class diaPublishComponentInCatalog_ci : public Answering_c {
public:
    diaPublishComponentInCatalog_ci(const DString_c& name, const DString_c& definition);
    bool Ok() override;

private:
    bool IsCustom() const { return component.number < 0; }
    bool IsMacro() const { return !IsCustom() && models().GetComponentNumber(component.number) > FirstMacro; }
    std::string SettingsFile(const std::string& name) const {
        return name + (IsCustom() ? ".p_" + component.name : (IsMacro() ? ".m" : ".j") + std::to_string(component.number));
    }
    bool SaveSettings(const std::string& file) const;

    diaCollectionsListControl_ci list{"listCollections"};
    dccElementManager_c manager;
    dccElement_s component;
};

diaPublishComponentInCatalog_ci::diaPublishComponentInCatalog_ci(const DString_c& name, const DString_c& definition)
    : Answering_c(name, definition) {
    std::vector<std::string> collections, modelCollections;
    dccElements_t elements, modelElements;
    manager.InitializePaths();
    manager.LoadCatalog(dccAllCollections, collections, elements);
    manager.ReadModelCatalog(modelCollections, modelElements);
    dcc::MergeNames(collections, modelCollections);
    list.Fill(collections);

    int number = 0, count = 1;
    std::string componentName;
    if (dccElementManager_c::GetSelectedComponent(number, componentName)) {
        const int found = number < 0 ? dcc::FindByName(modelElements, componentName) : -1;
        if (found >= 0)
            component = modelElements[size_t(found)];
        else
            dccElementManager_c::FindByNumber(number, elements, component);
    }
    for (const dccElement_s& element : modelElements)
        count += component.number > 0 ? element.number == component.number : !component.name.empty() && element.name == component.name;
    diaSetFieldValue("txtFldComponentName", (component.name + '_' + std::to_string(count)).c_str());
}

bool diaPublishComponentInCatalog_ci::SaveSettings(const std::string& file) const {
    const jointDialogScope_c restoring;
    const bool isSelected =
        IsCustom() ? jointSelectDialogClass(component.name, 1)
                   : jointSelectDialogClass(IsMacro() ? "macro" : "joint", IsMacro() && models().HasMacroOffset(component.number)
                                                                               ? component.number - FirstMacro
                                                                               : component.number);
    const std::string kitDialog = IsCustom() ? component.name + "_1" : (IsMacro() ? "macro_" : "joint_") + std::to_string(component.number);
    return isSelected && od_save_selected_component_attributes(kitDialog.c_str(), file);
}

bool diaPublishComponentInCatalog_ci::Ok() {
    const std::string name = Text("txtFldComponentName"), title = dccLabel("albl_Publish_in_catalog") + " - " + name;
    if (name.empty() || component.name.empty()) return false;
    if (name == component.name) {
        catalogTell(title, dccLabel("albl_A_component_already_has_this_name___"));
        return false;
    }
    if (!dccIsFileText(name) || name.find_first_of("/\\") != name.npos) {
        catalogTell(title, dccLabel("albl_The_name_has_characters_that_file_names_cannot_have"));
        return false;
    }
    const std::string file = SettingsFile(name);
    if (tool_exist_file(applJoinPath(applJoinPath(sysSystemDirectories_c::GetModelDirectory(), "attributes"), file)) &&
        !catalogAskYesNo(title, dccLabel("albl_Components_attribute_file___already_exists___")))
        return false;

    dccElement_s published = component;
    published.groups = {dccLabel("albl_All_")};
    if (IsCustom()) published.AddGroup(dccLabel("albl_Custom"));
    for (const std::string& collection : list.GetSelectedNames()) published.AddGroup(collection);
    published.ClearKeywords();
    published.attributeFile = name;
    std::vector<std::string> modelCollections;  // as they are now: the catalog can be changed while this dialog is open
    dccElements_t modelElements;
    manager.ReadModelCatalog(modelCollections, modelElements);
    dcc::MergeOne(modelElements, published, true);
    if (!SaveSettings(file) || !manager.SaveModelCatalog(modelCollections, modelElements)) {
        catalogTell(title, dccLabel("albl_The_component_could_not_be_published"));
        return false;
    }
    const bool isClosed = CloseMe();
    catalogRefreshComponentCatalog();
    return isClosed;
}

}  // namespace

DIA_FACTORY(diaElementAddKeyword_ci);
DIA_FACTORY(diaElementEditKeywords_ci);
DIA_FACTORY(diaAddElementToCollection_ci);
DIA_FACTORY(diaStoreCollection_ci);
DIA_FACTORY(diaPublishComponentInCatalog_ci);

void catalogShowPublishInCatalogDialog() {
    diaCloseDialogByName("PublishInCatalogDialog");  // it has what was selected when it opened
    int number = 0;
    std::string name;
    if (dccElementManager_c::GetSelectedComponent(number, name))
        diaShowDialogByName("PublishInCatalogDialog");
    else
        catalogShowWarning("albl_Publish_in_catalog", "albl_Select_the_component_to_publish");
}
