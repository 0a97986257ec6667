/*
 * Shows the catalog of bars as a tree of grade, size and bending radius, and hands the chosen bar
 * to the dialog that asked for it. The bar is first offered to that parent as commands; if it
 * refuses one, the values are written into fields of the parent whose names were sent before.
 * Parent, field names and usage therefore have to arrive before a bar is applied or looked up from
 * the parent's fields. The keys of the tree are indexes into rows, so the two are filled together.
 */
#include "dialogs/reinforcement/rebar_selection.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/touched_fields.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/tree_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "dialogs/reinforcement/opener_fields.h"
#include "fundora/text.h"
#include "indexa/reinforcement.h"

namespace {

constexpr const char* dialogName = "diaRebarSelection";
// AnyUsage has to stay 0, because a usage of 0 is tested as "no filter". The other two are
// compared with the usage in the catalog.
enum Usage_e { AnyUsage, Main, Stirrup };
// Index of words, fields, text and values alike, which must all keep this order.
enum Field_e { Grade, Size, Radius, UsageField, FieldCount };

class diaRebarSelection_ci : public diaCommonDialog_ci {
public:
    diaRebarSelection_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        tree.emplace("treeRebars", m_FrameObject);
        Fill();
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "TREE_ROW_SELECTED") {
            Allow(Selected() != nullptr);
            return true;
        }
        if (command == "SELECT_TREE_BRANCH") return SelectFromFields();
        if (command == "COMMAND_OK" || command == "COMMAND_APPLY") return Apply();
        return diaCommonDialog_ci::OnCommand(command);
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (command != "SELECT_TREE_BRANCH" || !data) return false;
        const auto& wanted = *static_cast<const diaRebarBranch_t*>(data);
        catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog();
        const catalogs::Rebar_s* const bar = catalog ? catalog->Find(wanted.grade, wanted.size, usage, wanted.radius) : nullptr;
        return bar && Select(wanted.grade, wanted.size, bar->usage);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "SET_PARENT_DIALOG_NAME") {
            parent = value.String();
            return true;
        }
        // Has to be tested before the prefix below, which this command also starts with; its value
        // would be taken for the name of a field.
        if (command == "SET_DIALOG_REBAR_TYPE") {
            usage = value == "Main" ? Main : value == "Stirrup" ? Stirrup : AnyUsage;
            Fill();
            return true;
        }
        return command.String().starts_with("SET_DIALOG_REBAR_") && TakeField(value.String());
    }

    bool Apply() override {
        const catalogs::Rebar_s* const bar = Selected();
        return bar && (OfferToParent(*bar) || WriteFields(*bar));
    }

private:
    struct Row_s {
        int above = 0;
        std::string text;
        catalogs::Rebar_s bar;  // without a size: a heading
    };

    // Row 0 is a placeholder, so that keys start at 1 and 0 can mean the top level or no heading
    // yet. A first bar makes key 1 for its grade, 2 for its size and 3 for its radius; another
    // radius of that size gets 4, under 2. A heading is reused just for bars that follow each
    // other, so the catalog's order decides the grouping.
    void Fill() {
        tree->Clear();
        rows.assign(1, {});
        Allow(false);
        if (!catalogs::GetRebarCatalog()) return;
        int grade = 0, size = 0;
        for (const catalogs::Rebar_s& bar : catalogs::GetRebarCatalog()->All()) {
            if (usage && bar.usage != usage) continue;
            if (!grade || rows[grade].text != bar.grade) {
                grade = Add({0, bar.grade, {}});
                // The same size under another grade needs a heading of its own.
                size = 0;
            }
            if (!size || rows[size].text != bar.size) size = Add({grade, bar.size, {}});
            const char* const use = diaGetLabelText(bar.usage == Stirrup ? "albl_Stirrup" : "albl_Main_bar");
            Add({size, tools::FormatText("%.10g", bar.bendingRadius) + "  " + use, bar});
        }
    }
    // The key is the index that the row gets by push_back, so nothing may be added to rows in
    // between.
    int Add(const Row_s& row) {
        const int key = int(rows.size());
        tree->InsertRow(row.above, key, 0, row.text.c_str(), "");
        rows.push_back(row);
        return key;
    }

    // The pointer leads into rows and is good until the next Fill.
    const catalogs::Rebar_s* Selected() const {  // null unless a bending radius is
        int row = 0;
        DString_c text;
        if (!tree->GetSelectedRow(nullptr, &row, nullptr, text) || row < 1 || row >= int(rows.size())) return nullptr;
        return rows[row].bar.size.empty() ? nullptr : &rows[row].bar;
    }

    void Allow(bool isBar) {
        const diaCurrentDialogScope_c scope{m_Name};
        for (const char* button : {"butOk", "butApply"}) diaFieldSetAttribute0(button, isBar);
    }

    bool Select(const std::string& grade, const std::string& size, int wantedUsage) {
        const auto found = std::ranges::find_if(
            rows, [&](const Row_s& row) { return row.bar.grade == grade && row.bar.size == size && row.bar.usage == wantedUsage; });
        if (found == rows.end()) return false;
        // Opens the branch from the top: for a bar with key 3 under size 2 and grade 1, first 1
        // and then 2.
        tree->ExpandRow(rows[found->above].above);
        tree->ExpandRow(found->above);
        if (!tree->SelectRow(int(found - rows.begin()))) return false;
        Allow(true);
        return true;
    }

    // The word must have something before it: "mainbar_size" is taken as the size field, a bare
    // "size" is refused. Words are tried in the order of Field_e, so a name with both grade and
    // size counts as the grade.
    bool TakeField(const std::string& name) {  // what a field is for is told by its name, whichever command brought it
        constexpr const char* words[FieldCount][3] = {
            {"grade", "Grade", "GRADE"}, {"size", "Size", "SIZE"}, {"radius", "Radius", "RADIUS"}, {"usage", "Usage", "USAGE"}};
        for (int field = 0; field < FieldCount; ++field)
            for (const char* word : words[field])
                if (const size_t at = name.find(word); at != name.npos && at > 0) {
                    fields[field] = name;
                    return true;
                }
        return false;
    }

    bool SelectFromFields() {
        std::string text[FieldCount];
        {
            // The parent is current just while its fields are read. The scope ends before Select,
            // which works on this dialog's own tree.
            const diaCurrentDialogScope_c scope{parent.c_str()};
            if (!scope) return false;
            for (int field = 0; field < FieldCount; ++field) text[field] = diaReadFieldAsText(fields[field]);
        }
        // Text without a number gives 0, and then the usage set for this dialog is searched
        // instead.
        const int read = std::atoi(text[UsageField].c_str());
        const catalogs::Rebar_s* bar = nullptr;
        if (catalogs::RebarCatalog_i* const catalog = catalogs::GetRebarCatalog())
            bar = catalog->Find(text[Grade], text[Size], read ? read : usage, std::atof(text[Radius].c_str()));
        return bar && Select(bar->grade, bar->size, bar->usage);
    }

    // The radius goes last, since the parent remembers grade and size from its fields when it
    // comes. The answers about hooks are ignored: a parent without hooks refuses them, and has its
    // bar all the same.
    bool OfferToParent(const catalogs::Rebar_s& bar) const {
        diaDialogManager_c& manager = *diaGetDialogManager();
        const DString_c dialog(parent);
        if (!manager.SendCommandValue(dialog, "SET_GRADE", bar.grade.c_str()) ||
            !manager.SendCommandValue(dialog, "SET_SIZE", bar.size.c_str()) ||
            !manager.SendCommandValue(dialog, "SET_RADIUS", tools::FormatText("%.10g", bar.bendingRadius).c_str()))
            return false;
        const diaNotByUser_c hooksFollow;  // each selected bar keeps its own
        manager.SendCommandValue(dialog, "HOOK_CHANGED", "Start");
        manager.SendCommandValue(dialog, "HOOK_CHANGED", "End");
        return true;
    }

    bool WriteFields(const catalogs::Rebar_s& bar) const {
        const diaCurrentDialogScope_c scope{parent.c_str()};
        if (!scope) return false;
        const std::string values[FieldCount] = {bar.grade, bar.size, DString_c(bar.bendingRadius, "%.3f").String(),
                                                std::to_string(bar.usage)};
        for (int field = 0; field < FieldCount; ++field) {
            // The check box is ticked just when its field was written; for "mainbar_size" it is
            // "mainbar_size_en".
            if (diaWriteFieldFromText(fields[field], values[field]))
                diaEnableOnCB(parent.c_str(), nullptr, (fields[field] + "_en").c_str());
        }
        return true;
    }

    std::optional<diaCommonTreeControl_ci> tree;
    std::vector<Row_s> rows;  // by their keys
    int usage = AnyUsage;
    std::string parent, fields[FieldCount];
};

int diaRebarTreeRowSelectedCB(const char* dialog) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand(dialog, "TREE_ROW_SELECTED") ? 0 : FNK_ERROR_REFUSED;
}

// Keeps the spelling of the word it replaces: "MAINBAR_SIZE" becomes "MAINBAR_GRADE". The three
// words for size have 4 letters each. A name without one comes back unchanged, which the caller
// uses as a test.
std::string withWord(std::string field, const char* const (&words)[3]) {  // "mainbar_size": "mainbar_grade"
    constexpr std::string_view sizes[] = {"size", "Size", "SIZE"};
    for (int i = 0; i < 3; ++i)
        if (const size_t at = field.find(sizes[i]); at != field.npos) return field.replace(at, 4, words[i]);
    return field;
}

}  // namespace

DIA_FACTORY(diaRebarSelection_ci);
DA_CALLBACK(diaRebarTreeRowSelectedCB);
DA_CALLBACK_AS(diaTreeRowSelectedCB, diaRebarTreeRowSelectedCB);

int diaSelectRebarForTextField(const char* parentDialog, const char* description) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!parentDialog || !description || !manager || !manager->ShowDialogByName(dialogName)) return 0;
    const std::string size = diaButtonParameter(description, "TextField");
    const auto send = [&](const char* command, const std::string& value) {
        return manager->SendCommandValue(dialogName, command, value.c_str());
    };
    // A field whose name doesn't tell what it is for is left out; the others still get their values.
    const bool hasSize = send("SET_DIALOG_REBAR_SIZE_FIELD_NAME", size);
    // An unchanged name has no word for size in it, so no names of other fields can be made from
    // it.
    if (const std::string other = withWord(size, {"grade", "Grade", "GRADE"}); other != size) {
        send("SET_DIALOG_REBAR_GRADE_FIELD_NAME", other);
        send("SET_DIALOG_REBAR_RADIUS_FIELD_NAME", withWord(size, {"radius", "Radius", "RADIUS"}));
        send("SET_DIALOG_REBAR_USAGE_FIELD_NAME", withWord(size, {"usage", "Usage", "USAGE"}));
    }
    if (!hasSize || !send("SET_DIALOG_REBAR_TYPE", diaButtonParameter(description, "RebarType")) ||
        !send("SET_PARENT_DIALOG_NAME", parentDialog))
        return 0;
    // Comes last, because it reads the parent's fields by the names just sent, and setting the
    // type has filled the tree anew. A bar that isn't found still counts as success.
    manager->SendCommand(dialogName, "SELECT_TREE_BRANCH");
    return 1;
}

int dia_select_rebar_cb(const char* dialog, const char*, const char* parameter) {
    diaSelectRebarForTextField(dialog, parameter);
    return 0;
}
