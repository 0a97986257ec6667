// The values of one rule of the profile tree, and the question whether to save the catalog.

#include <algorithm>
#include <iterator>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_status.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_tree.h"
#include "catalogs/profiles/profile_types.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

// Two dialogs: one edits the values of a rule in the profile tree, the other saves the catalog and
// closes the dialog that asked for it. The rule dialog gets its values as text and the path of the
// rule by separate commands, and needs both before OK. Show spreads the values over the fields and
// the table of profile types; Accept gathers them and sends them back to the dialog named in the
// values. Before sending, it selects the rule by its path, so the values land on the right one.
struct dia_profile_type_table_t {
    int ticked, type;
    char picture[32], name[32];
};
DA_RECORD(dia_profile_type_table_t);

struct dia_profile_rules_t {
    // The condition is a number kept as text: Show writes it with to_string and Accept reads it
    // with ToInt.
    char name[32], filter[256], attributeName[256], attributeValue[256], condition[256];
};
DA_RECORD(dia_profile_rules_t);

namespace {

using Record_t = dia_profile_rules_t;
using Row_t = dia_profile_type_table_t;

// One list serves two records: the fields of the rule and the columns of the type table.
constexpr da_field_t kitFields[] = {DA_FIELD(Record_t, "txtFldRuleName", name),
                                    DA_FIELD(Record_t, "txtFldNameFilterString", filter),
                                    DA_FIELD(Record_t, "optMnuUserAttributeName", attributeName),
                                    DA_FIELD(Record_t, "txtFldUserAttributeValue", attributeValue),
                                    DA_FIELD(Record_t, "optMnuUserAttributeCondition", condition),
                                    DA_FIELD(Row_t, "CheckBox", ticked),
                                    DA_FIELD(Row_t, "columnProfileTypePicture", picture),
                                    DA_FIELD(Row_t, "columnProfileTypeName", name),
                                    {}};
DA_DIALOG(diaProfileManagerRules, kitFields);

constexpr char table[] = "tableProfileType";

class diaProfileRules_ci : public diaCommonDialog_ci {
public:
    // The fields are tied to record, so Show fills it before setting them and Accept reads it
    // after getting them.
    diaProfileRules_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(&record); }

    bool OnCommand(const DString_c& command) override {
        // The tree's dialog is told, so that a rule which was only just added can go again.
        if (command == "COMMAND_CANCEL") return diaSendCommandToDialog(values.dialog.c_str(), "DROP_NEW_RULE", "") != 0;
        return command == "COMMAND_OK" && Accept();
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        return command == "SET_RULE_VALUES" && Show(value.String());
    }
    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data || command != "SET_PATH_LABELS") return false;
        // Copied, because Accept needs the path long after this command has returned.
        path = *static_cast<diaProfileTreeControl_ci::Path_t*>(data);
        return true;
    }

private:
    bool Show(const std::string& text);
    bool Accept();

    Record_t record{};
    diaProfileRuleValues_t values;
    diaProfileTreeControl_ci::Path_t path;
};

bool diaProfileRules_ci::Show(const std::string& text) {
    // Text that cannot be read leaves the fields and the table as they are.
    if (!values.Read(text)) return false;
    std::istringstream stream(values.types);
    // The types are numbers with spaces between them; reading stops at the first thing that is not
    // a number.
    std::vector<int> chosen(std::istream_iterator<int>(stream), {});
    // Whatever follows a -1 is dropped: "-1 3 4" leaves only -1, so only its row is ticked.
    if (const auto all = std::ranges::find(chosen, -1); all != chosen.end()) chosen.erase(all + 1, chosen.end());
    diaTableDeleteAllRows(table);
    // The rows follow the order of diaProfileTypes. Accept finds the type of a row by its
    // position, so this order must not change.
    for (int position = 0; const auto& [type, label] : diaProfileTypes) {
        Row_t row{std::ranges::find(chosen, type) != chosen.end(), type, {}, {}};
        // A negative type is no single type of profile and gets no picture.
        if (type >= 0) tools::CopyUtf8(row.picture, catalogs::ProfileTypeBitmap(type));
        tools::CopyUtf8(row.name, diaGetLabelText(label));
        ++position;
        diaTableInsertRow(table, position, position, &row);
    }

    // The blank entry stands for no attribute. Accept trims it to an empty name.
    std::vector<std::string> names{" "};
    if (auto* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager())
        for (const PropertyDefinition& definition : catalog->GetPropertyDefinitions()) names.push_back(definition.name);
    diaSetOptionMenuTexts("optMnuUserAttributeName", names);

    tools::CopyUtf8(record.name, diaGetLabelText(values.name.c_str()));
    tools::CopyUtf8(record.filter, values.filter);
    // An empty name has to become the blank entry, or it would match no text of the menu.
    tools::CopyUtf8(record.attributeName, values.attributeName.empty() ? " " : values.attributeName);
    tools::CopyUtf8(record.attributeValue, values.attributeValue);
    tools::CopyUtf8(record.condition, std::to_string(values.attributeCondition));
    return diaFieldSetValues();
}

bool diaProfileRules_ci::Accept() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !diaFieldGetValues()) return false;
    // The field shows the translated text, while values.name may hold a label key. The key is
    // replaced only if the user typed something else, so an untouched name stays translatable.
    if (record.name != std::string_view(diaGetLabelText(values.name.c_str()))) values.name = record.name;  // else its key stays
    values.filter = record.filter;
    values.types.clear();
    Row_t row;
    // Positions start at 1, the array at 0. Ticked types 3 and 7 give "3 7".
    for (int position = 1; diaTableGetRowAt(table, position, &row); ++position)
        if (row.ticked) values.types += (values.types.empty() ? "" : " ") + std::to_string(diaProfileTypes[position - 1].type);
    // The list of types does not go back empty: with nothing ticked it becomes "-1".
    if (values.types.empty()) values.types = "-1";
    values.attributeName = tools::Trimmed(record.attributeName);
    // A value without an attribute would have nothing to be compared with, so it is dropped.
    values.attributeValue = values.attributeName.empty() ? "" : record.attributeValue;
    values.attributeCondition = DString_c(record.condition).ToInt();
    PropertyDefinition definition;
    auto* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // The type comes from the catalog's definition of the attribute, not from the user. It is 0
    // when there is no catalog or no such definition.
    values.attributeType = catalog && catalog->FindPropertyDefinition(values.attributeName, definition) ? definition.quantityType : 0;
    const DString_c dialog = values.dialog;
    if (!manager->SendCommandData(dialog, "SELECT_PATH", &path)) {  // the tree may have changed meanwhile
        msgShowInfo("info", "profile_rule_is_gone");
        return false;
    }
    // The last label of the path is the rule's own name. After a change from "Beams" to "Columns"
    // the old path would no longer find it, so it is adjusted before the second selection. The
    // member keeps the new path, which a further OK needs.
    if (!path.empty()) path.back() = diaGetLabelText(values.name.c_str());
    return manager->SendCommandValue(dialog, "SET_RULE_VALUES", values.Text()) && manager->SendCommandData(dialog, "SELECT_PATH", &path);
}

// Expects SET_PARENT_DIALOG_NAME before the save command, since that name decides which dialog
// closes.
class diaProfileSaveConfirmation_ci : public diaCommonDialog_ci {
public:
    diaProfileSaveConfirmation_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command != "SET_PARENT_DIALOG_NAME") return false;
        parent = value;
        return true;
    }
    bool OnCommand(const DString_c& command) override {
        // If saving fails, the parent stays open and the cached tree is kept.
        if (command != "SAVE_PROFILE_DATABASE" || !diaSaveProfilesToModelFolder()) return false;
        diaCloseDialogByName(parent);
        // Drops the cached rule tree once the catalog is saved, so it cannot be shown again as it
        // was.
        diaProfileRuleTreeCache().root.reset();
        return true;
    }

private:
    DString_c parent;
};

}  // namespace

DIA_FACTORY(diaProfileRules_ci);
DIA_FACTORY(diaProfileSaveConfirmation_ci);
