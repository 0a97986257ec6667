/*
 * Fills two linked tables: one row for each attribute that has differing variants, and the
 * variants of the one attribute that is selected. Row keys are places in the lists of the shared
 * conflicts object, so the tables' selection is the state that the handlers work from. Selecting
 * an attribute rebuilds its variants, and the buttons hide, show or accept the selected ones and
 * then rebuild them from the changed data. The entry function opens the dialog, fills it and then
 * reports in messages what the tables can't show.
 */
#include "dialogs/object/definitions/conflicts_dialog.h"

#include <algorithm>
#include <cstring>
#include <ranges>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/object/engine/definition_check.h"
#include "dialogs/object/engine/value_types.h"
#include "dialogs/questions/questions.h"

// The key of a row is the place of its conflict or variant, from 1.

namespace {

constexpr char dialogName[] = "diaObjectDialogConflicts", attributes[] = "table_attributes", differences[] = "table_differences";
constexpr char title[] = "albl_diagnose_attribute_definitions";

struct diaConflictRow_t {
    char label[256], name[256];
};
struct diaDifferenceRow_t {
    char objectTypes[256], reference[256], declared[256];
    int32_t isHidden;
};
// Both tables share this list: the record type in an entry tells whose column it is, and the empty
// entry ends it.
constexpr da_field_t fields[] = {DA_FIELD(diaConflictRow_t, "column_label", label),
                                 DA_FIELD(diaConflictRow_t, "column_name", name),
                                 DA_FIELD(diaDifferenceRow_t, "column_object_types", objectTypes),
                                 DA_FIELD(diaDifferenceRow_t, "column_model", reference),
                                 DA_FIELD(diaDifferenceRow_t, "column_declared", declared),
                                 DA_FIELD(diaDifferenceRow_t, "column_hidden", isHidden),
                                 {}};

// Cuts to 255, so that strcpy has room for the closing zero in a cell of 256.
void put(char (&cell)[256], const std::string& text) { std::strcpy(cell, od_cut_text(text, sizeof cell - 1).c_str()); }
void tell(const char* message) { diaAskWithButtonSet(title, message, diaButtonsOk, nullptr, "win_message"); }

// Null unless exactly one attribute is selected and its key lies within the list; key 1 is
// Conflicts()[0]. The pointer goes into that list, so don't keep it past a change of the
// conflicts.
const diaObjectAttributeConflict_c* selectedConflict() {
    const std::vector<int> rows = diaListGetSelectedItemVector(attributes);
    const diaObjectDialogConflicts_c* all = diaGetObjectDialogConflicts();
    return all && rows.size() == 1 && rows[0] <= std::ssize(all->Conflicts()) ? &all->Conflicts()[rows[0] - 1] : nullptr;
}

std::vector<diaObjectUIAttribute_c> selectedDeclarations() {  // one for each object type
    std::vector<diaObjectUIAttribute_c> declarations;
    const diaObjectAttributeConflict_c* conflict = selectedConflict();
    // A variant holds one definition for several object types, while hiding goes by object type.
    // Two selected rows with two types and one type thus give three declarations. They are copies,
    // so the conflicts may change while a caller uses them.
    for (const int row : diaListGetSelectedItemVector(differences)) {
        if (!conflict || row > std::ssize(conflict->variants)) continue;
        const auto& [definition, objectTypes] = conflict->variants[row - 1];
        for (const std::string& objectType : objectTypes) declarations.emplace_back(definition).objectType = objectType;
    }
    return declarations;
}

// Both texts come from the same lines in the same order: a property p that is 1 in the model and 2
// in the variant reads "p=1 " in one column and "p=2 " in the other.
diaDifferenceRow_t rowOf(const diaObjectDBAttribute_c& reference, const diaObjectAttributeVariant_s& variant) {
    std::vector<diaObjectAttributeDifference_s> lines;
    reference.GetDifferences(variant.definition, lines);
    std::string types, own, declared;
    for (const std::string& type : variant.objectTypes) types += type + ' ';
    for (const auto& line : lines) {
        own += line.property + '=' + line.reference + ' ';
        declared += line.property + '=' + line.other + ' ';
    }
    diaDifferenceRow_t row{};
    put(row.objectTypes, types);
    put(row.reference, own);
    put(row.declared, declared);
    // One object type for which the difference isn't hidden is enough to keep the whole row
    // visible.
    row.isHidden =
        std::ranges::all_of(variant.objectTypes, [&](const auto& type) { return diaIsAttributeDifferenceHidden(reference.name, type); });
    return row;
}

// Accepting needs exactly one variant, hiding and showing at least one. Call it after the rows or
// the selection change, since it reads the selection afresh.
void updateButtons() {
    const size_t count = diaListGetSelectedItemVector(differences).size();
    diaSetFieldAttributeFlag("pb_accept_inp", diaFieldSensitive, count == 1);
    for (const char* button : {"pb_hide_diff", "pb_show_diff"}) diaSetFieldAttributeFlag(button, diaFieldSensitive, count > 0);
}

void fillDifferences(bool keepsSelection) {
    diaSetCurrentDialog(dialogName);
    // Has to be read before the rows are deleted, as their selection goes with them.
    const std::vector<int> selected = keepsSelection ? diaListGetSelectedItemVector(differences) : std::vector<int>();
    diaTableDeleteAllRows(differences);
    if (const diaObjectAttributeConflict_c* conflict = selectedConflict()) {
        for (int key = 0; const diaObjectAttributeVariant_s& variant : conflict->variants) {
            const diaDifferenceRow_t row = rowOf(conflict->reference, variant);
            // The key counts hidden variants too, so it stays the place in the list: of three
            // variants with the second hidden, the rows get keys 1 and 3.
            if (++key; row.isHidden && !diaIsCheckBoxOn("cb_show_all_diff")) continue;
            diaTableInsertRowAt(differences, key, &row);
            if (std::ranges::count(selected, key)) diaTableSelectRow(differences, key, FNK_BY_KEY, 0, true);
        }
        // Without variants the attribute no longer belongs in its table. selectedConflict() has
        // made sure that this is the one selected row.
        if (conflict->variants.empty()) diaTableDeleteSelectedRows(attributes);
    }
    updateButtons();
}

bool fillAttributes(const std::vector<diaObjectAttributeConflict_c>& conflicts) {
    diaTableDeleteAllRows(attributes);
    diaTableDeleteAllRows(differences);
    bool hasAny = false;
    for (int key = 0; const auto& [reference, agreeing, variants] : conflicts) {
        // An attribute without variants gets no row but still uses up a key, which
        // selectedConflict() relies on.
        if (++key; variants.empty()) continue;
        diaConflictRow_t row{};
        put(row.label, msgGetTextOrDefault("j_d", reference.label, reference.label));
        put(row.name, reference.name);
        // The insertion runs for each row because |= evaluates its right side regardless; with ||
        // the rows after the first would be left out.
        hasAny |= diaTableInsertRowAt(attributes, key, &row);
    }
    updateButtons();
    return hasAny;
}

void hideSelected(bool hides) {
    for (const diaObjectUIAttribute_c& declared : selectedDeclarations())
        hides ? diaHideAttributeDifference(declared) : diaUnhideAttributeDifference(declared.name, declared.objectType);
    // Keeps the selection, so that the user can undo the step at once while cb_show_all_diff is
    // on; otherwise rows just hidden drop out.
    fillDifferences(true);
}

void acceptSelected() {
    const std::vector<diaObjectUIAttribute_c> declarations = selectedDeclarations();
    // Counts rows as well as declarations: one row with two object types gives two declarations
    // and is still a single choice.
    if (declarations.empty() || diaListGetSelectedItemVector(differences).size() != 1) return;
    if (diaAskWithButtonSet(title, "albl_ConfirmModifyAttributeDefinition", diaButtonsYesNo, nullptr, "win_question") != diaAnswerYes)
        return;
    // The first object type is enough to name the variant, as its object types share one
    // definition. The conflicts are fetched again because the question came in between.
    if (diaObjectDialogConflicts_c* all = diaGetObjectDialogConflicts())
        all->AcceptVariant(declarations[0].name, declarations[0].objectType);
    fillDifferences(false);
}

int diaObjectDialogConflictsCB(const char*, const char* pressed) {
    // A null name becomes an empty one, which matches no button.
    const std::string_view button = pressed ? pressed : "";
    if (button == "pb_accept_inp") acceptSelected();
    if (button == "pb_hide_diff" || button == "pb_show_diff") hideSelected(button == "pb_hide_diff");
    return 0;
}

// Another attribute brings other variants, to which the old keys don't apply, so no selection is
// kept. Other tables, or a null name, just update the buttons.
int diaObjectDialogConflictsTableCB(const char*, const char* table) {
    if (table && table == std::string_view(attributes))
        fillDifferences(false);
    else
        updateButtons();
    return 0;
}

// hideSelected() works on the selection and not on the key, so the edited row must be the only
// selected one. What the table now holds for the row is then applied: 1 hides, 0 shows.
int diaObjectDialogConflictsTableEditCB(const char*, const char*, int key) {
    if (diaDifferenceRow_t row{};
        diaListGetSelectedItemVector(differences) == std::vector{key} && diaTableGetRowSelector(differences, key, &row))
        hideSelected(row.isHidden);
    return 0;
}

int diaObjectDialogConflictsVCB() {
    fillDifferences(true);
    return 0;
}

}  // namespace

DA_RECORD(diaConflictRow_t);
DA_RECORD(diaDifferenceRow_t);
DA_DIALOG(diaObjectDialogConflicts, fields);
DA_CALLBACK(diaObjectDialogConflictsCB);
DA_CALLBACK(diaObjectDialogConflictsTableCB);
DA_CALLBACK(diaObjectDialogConflictsTableEditCB);
DA_CALLBACK(diaObjectDialogConflictsVCB);

int diaDiagnoseAttributeDefinitions() {
    const diaObjectDialogConflicts_c* all = diaGetObjectDialogConflicts();
    if (!all) {
        tell("albl_Reopen_model_for_diagnostics");
        return 0;
    }
    const bool isAnyFileFaulty = od_tell_definition_faults();
    // The dialog has to be there before its tables can be filled.
    diaShowKitDialog(dialogName, dialogName, nullptr);
    const bool areAllSame = !fillAttributes(all->Conflicts());
    if (const std::vector<std::string> undeclared = all->GetUndeclaredNames(); !undeclared.empty()) {
        // With 23 undeclared names the message lists 20 and ends in "+ 3".
        constexpr size_t most = 20;
        std::string text = diaGetLabelText("albl_UndeclaredAttributes");
        for (const std::string& name : std::views::take(undeclared, most)) text += '\n' + name;
        if (undeclared.size() > most) text += "\n+ " + std::to_string(undeclared.size() - most);
        tell(text.c_str());
    } else if (areAllSame && !isAnyFileFaulty) {
        // Said only when no attribute got a row, no name is undeclared and no definition file is
        // faulty.
        tell("albl_NoConflicts");
    }
    return 1;
}
