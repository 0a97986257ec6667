// "diaProfilePropertyDefinitions": which properties profiles have besides their dimensions, by the type of profile.

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_scan.h"
#include "catalogs/materials/property_definitions.h"
#include "catalogs/profiles/profile_types.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

// The dialog shows the catalog's property definitions as table rows and lets the user add, edit,
// delete and sort them. toRow turns a definition into text cells and toDefinition turns them back,
// with the id tying row and definition together. Additions and deletions reach the catalog at
// once, typed cells only when Update runs, which Add and Ok do first. The catalog state stored on
// opening is released on cancel or destruction unless Ok has kept the changes. The sort keys are
// variables of the file because the comparison callback has no access to the dialog.
struct dia_profile_property_definitions_t {  // labels by their keys
    int32_t id;
    char profileType[64], name[256], symbol[32], label[256], quantity[32];
    int32_t orderNumber;
};

namespace {

using Row_t = dia_profile_property_definitions_t;

constexpr char tableName[] = "tablePropertyDefinitions", catalogDialog[] = "diaModifyProfileDialog";
// A new definition starts with everyType; unknownType is what typeOf gives for a label that is not
// in the list of types.
constexpr int everyType = -1, unknownType = 0;

const char* typeLabel(int type) {
    const auto found = std::ranges::find(diaProfileTypes, type, &diaProfileType_s::type);
    return found == std::end(diaProfileTypes) ? "albl_Unknown_profiles" : found->label;
}

// The way back from typeLabel: the cell holds the label key, not the number, so the type is found
// again by comparing keys.
int typeOf(std::string_view label) {
    const auto found = std::ranges::find(diaProfileTypes, label, [](const diaProfileType_s& type) { return std::string_view(type.label); });
    return found == std::end(diaProfileTypes) ? unknownType : found->type;
}

// --- Order of the rows

enum Column_e { Type = 1, Name, Label, Quantity, Order, Symbol };
constexpr std::array<int, 3> firstKeys = {Type, Order, Name};
// The last columns sorted by, newest first. A later key decides only where the earlier ones find
// two rows equal.
std::array<int, 3> keys = firstKeys;
bool isDescending = false;

// The names stand in the order of Column_e, which starts at 1: "colPropertyOrderNumber" has index
// 4 and gives 5, Order. A new column must go to the same place in both. An unknown name sorts by
// Type.
int columnOf(std::string_view name) {
    constexpr std::string_view columns[] = {"colPropertyProfileType",  "colPropertyName",        "colPropertyLabel",
                                            "colPropertyQuantityType", "colPropertyOrderNumber", "colPropertySymbol"};
    const auto found = std::ranges::find(columns, name);
    return found == std::end(columns) ? Type : static_cast<int>(found - columns) + 1;
}

int compareBy(int column, const Row_t& a, const Row_t& b) {
    const auto labels = [](const char* first, const char* second) {
        // The first text is copied before the second is looked up, so the comparison holds even if
        // the lookup reuses its buffer.
        const std::string text = diaGetLabelText(first);
        return tool_strcmp_natural(text.c_str(), diaGetLabelText(second));
    };
    switch (column) {
        case Name: return tool_strcmp_natural(a.name, b.name);
        case Label: return labels(a.label, b.label);
        case Quantity: return labels(a.quantity, b.quantity);
        // Gives -1, 0 or 1 without a subtraction, which could overflow for large numbers of
        // opposite sign.
        case Order: return (a.orderNumber > b.orderNumber) - (a.orderNumber < b.orderNumber);
        case Symbol: return tool_strcmp_natural(a.symbol, b.symbol);
        default: return labels(a.profileType, b.profileType);
    }
}

int compareRows(const void* first, const void* second, int, int) {
    // A missing row comes before a present one in both directions, and two missing ones are equal.
    if (!first || !second) return (first != nullptr) - (second != nullptr);
    const Row_t &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    int result = 0;
    // Name comes last as a tie-breaker, since clicks can push it out of keys. A key that occurs
    // twice does no harm: it is reached again only when it has already compared equal.
    for (const int key : {keys[0], keys[1], keys[2], int(Name)})
        if (!result) result = compareBy(key, a, b);
    // The whole result is turned round, so the tie-breakers run backwards too.
    return isDescending ? -result : result;
}

// --- The dialog

Row_t toRow(const PropertyDefinition& definition) {
    Row_t row{};
    row.id = definition.id;
    row.orderNumber = definition.orderNumber;
    tools::CopyUtf8(row.profileType, typeLabel(definition.profileType));
    tools::CopyUtf8(row.name, definition.name);
    tools::CopyUtf8(row.symbol, definition.symbol);
    tools::CopyUtf8(row.label, definition.label);
    tools::CopyUtf8(row.quantity, diaQuantityLabel(definition.quantityType));
    return row;
}

// The id goes along unchanged, so the catalog can tell which definition the row stands for. A
// quantity is found by its label here; Update puts the old one back where that cell was not
// edited.
PropertyDefinition toDefinition(const Row_t& row) {
    return {row.id, typeOf(row.profileType), row.name, row.symbol, row.label, diaQuantityOfLabel(row.quantity), row.orderNumber};
}

class diaProfilePropertyDefinitions_ci : public diaCommonDialog_ci {
public:
    diaProfilePropertyDefinitions_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        table = std::make_unique<diaCommonTableControl_ci>(tableName, m_FrameObject);
        // The keys outlive the dialog, so each opening resets them, and does so before Load sorts
        // by them.
        keys = firstKeys;
        isDescending = false;
        // Stored before the user can change anything, so that a cancel has a state to return to.
        hasState = profiles() && profiles()->StoreCatalogState();
        Load();
    }
    ~diaProfilePropertyDefinitions_ci() override { Restore(); }

    bool OnCommand(const DString_c& command) override {
        // The handlers below use profiles() without asking again, so a missing catalog has to stop
        // here.
        if (!profiles()) return false;
        if (command == "ADD_PROPERTY_DEFINITION") return Add();
        if (command == "UPDATE_PROPERTY_DEFINITIONS") return Update();
        if (command == "DELETE_PROPERTY_DEFINITION") return Delete();
        if (command == "COMMAND_OK") return Ok();
        return command == "COMMAND_CANCEL" && Restore();
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data) return false;
        if (command == "FORMAT_PROPERTY_DEFINITION_CELL") {
            diaFormatPropertyDefinitionCell(*static_cast<diaCellFormat_s*>(data));
            return true;
        }
        if (command != "SORT_PROPERTY_TABLE") return false;
        // The type behind data depends on the command: a cell request for formatting, the name of
        // the clicked column for sorting.
        const int clicked = columnOf(*static_cast<const std::string*>(data));
        // A second click on the leading column reverses the order, another column starts
        // ascending. This must be worked out before keys changes. From {Type, Order, Name} a click
        // on Label gives {Label, Type, Order}.
        isDescending = clicked == keys[0] && !isDescending;
        if (clicked != keys[0]) keys = {clicked, keys[0], keys[1]};
        return table->Sort(compareRows);
    }

    bool Ok() override {
        // A refused row ends it here, with the stored state still held, so a cancel remains
        // possible.
        if (!Update()) return false;
        const bool isChanged = profiles()->Revision() != first;
        // Clearing the flag keeps the destructor from releasing the state and undoing what is kept
        // here.
        if (std::exchange(hasState, false)) profiles()->KeepCatalogChanges();
        diaDialogManager_c* const manager = diaGetDialogManager();
        if (!isChanged || !manager) return true;
        // Sent only when the revision has moved since opening, so an OK without changes leaves the
        // catalog dialog alone.
        for (const char* tell : {"SET_DATABASE_UPDATED", "SELECT_CURRENT_PROFILE"}) manager->SendCommand(catalogDialog, tell);
        return true;
    }

private:
    // The exchange lets the release happen once, even though both the cancel command and the
    // destructor come here. With no state held it counts as success.
    bool Restore() { return !std::exchange(hasState, false) || (profiles() && profiles()->ReleaseCatalogState()); }

    bool Load() {
        table->Clear();
        bool isDone = true;
        for (const PropertyDefinition& definition : profiles() ? profiles()->GetPropertyDefinitions() : std::vector<PropertyDefinition>()) {
            const Row_t row = toRow(definition);
            // A refused row does not stop the others; it only makes the result false.
            isDone &= table->InsertRow(row.id, 0, &row);
        }
        table->Sort(compareRows);
        return isDone;
    }

    bool Add() {
        if (!Update()) return false;  // what was typed stays
        PropertyDefinition definition{
            0,       everyType, diaGetLabelText("albl_PROPERTY_NAME"), diaGetLabelText("albl_Symbol"), diaGetLabelText("albl_String"),
            pdbText, 0};
        const std::string base = definition.name;
        // Tries the plain name, then "_2", "_3" and so on up to "_1000", and gives up after that.
        // Each suffix is put on base, so they do not pile up.
        for (int i = 2; !profiles()->AddPropertyDefinition(definition); ++i) {
            if (i > 1000) return false;
            definition.name = base + "_" + std::to_string(i);
        }
        // Made after the loop, so the row shows the name that the catalog accepted.
        const Row_t row = toRow(definition);
        if (!table->InsertRow(row.id, 0, &row)) return false;
        table->DeselectAll();
        return table->SelectRow(row.id, true);
    }

    bool Delete() {
        int row = 0, count = 0;
        Row_t selected;
        // The catalog goes first: if it refuses, the row stays in the table.
        return table->GetSelectedRows(&row, &count, &selected) && profiles()->DeletePropertyDefinition(selected.id) &&
               table->DeleteRows(selected.id, FNK_BY_KEY);
    }

    bool Update() {
        // Read once before the loop, so each row is compared with the catalog as it was before
        // this run.
        const std::vector<PropertyDefinition> known = profiles()->GetPropertyDefinitions();
        Row_t row;
        for (int position = 1; diaTableGetRowAt(tableName, position, &row); ++position) {
            const auto before = std::ranges::find(known, row.id, &PropertyDefinition::id);
            // The old definition passes through toRow as well, so only a difference that shows in
            // the cells counts as an edit. A row with an unknown id is compared with an empty one.
            const Row_t old = before == known.end() ? Row_t{} : toRow(*before);
            const auto text = [](const Row_t& r) {
                return std::array<std::string_view, 5>{r.profileType, r.name, r.symbol, r.label, r.quantity};
            };
            if (text(row) == text(old) && row.orderNumber == old.orderNumber) continue;
            PropertyDefinition changed = toDefinition(row);
            if (before != known.end() && text(row)[4] == text(old)[4]) changed.quantityType = before->quantityType;  // not all have a label
            if (profiles()->OverwritePropertyDefinition(changed)) continue;
            msgShowInfoRaw(std::string(diaGetLabelText("albl_There_is_another_property_of_this_name")) + ": " + row.name);
            // Stops at the first refused row. Rows above it are already written and will compare
            // as unchanged next time.
            return false;
        }
        return true;
    }

    std::unique_ptr<diaCommonTableControl_ci> table;
    bool hasState = false;  // to which a cancel goes back
    // Set before the constructor's body runs, so it is the revision from before any change made
    // here.
    const uint64_t first = profiles() ? profiles()->Revision() : 0;
};

// Ties the columns to the members of the row. The column names are the ones that columnOf knows.
constexpr da_field_t fields[] = {DA_FIELD(Row_t, "colPropertyProfileType", profileType),
                                 DA_FIELD(Row_t, "colPropertyName", name),
                                 DA_FIELD(Row_t, "colPropertySymbol", symbol),
                                 DA_FIELD(Row_t, "colPropertyLabel", label),
                                 DA_FIELD(Row_t, "colPropertyQuantityType", quantity),
                                 DA_FIELD(Row_t, "colPropertyOrderNumber", orderNumber),
                                 {}};

}  // namespace

DA_RECORD(dia_profile_property_definitions_t);
DA_DIALOG(diaProfilePropertyDefinitions, fields);
DIA_FACTORY(diaProfilePropertyDefinitions_ci);
