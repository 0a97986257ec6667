// Small dialogs in which one entry of a list or a tree is chosen.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "misc/interaction/small_dialogs.h"

namespace {

// Lets the user pick a text from a list, a connection from a tree or a shape from the catalogue. A
// string list is shown together with a function to call, which waits in whenChosen until the
// dialog is accepted. The accepting callback reads the choice, deletes the dialog and only then
// calls that function. The connection callbacks copy the selected row into a field, and accepting
// is refused as long as no row is selected.
constexpr int refused = -1;

// --- Any texts

constexpr const char *listField = "StringList", *chosenField = "txtSelectedString";
// Shared by all string lists: showing another one replaces the function, and it stays set until
// diaStringListACB takes it.
std::function<void(const std::string&)> whenChosen;

// Works on the current dialog, so the caller must hold a diaCurrentDialogScope_c.
std::string chosenText() {  // the selected one, else what the field holds
    std::vector<int> items;
    std::vector<std::string> texts;
    if (dad_listgetselecteditems(listField, &items) == FNK_ERROR_OK && !items.empty())
        kit_dad_listitemstostrings(listField, items.data(), 1, &texts);
    std::string text;
    if (texts.empty()) diaFieldGetString(chosenField, text);
    return texts.empty() ? text : texts[0];
}

int diaGetSelectedStringInListCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaFieldSetString(chosenField, chosenText());
    return 0;
}

int diaStringListACB(const char* dialog) {
    std::string text;
    {
        const diaCurrentDialogScope_c scope{dialog};
        if (!scope) return refused;
        text = chosenText();
        diaFieldSetString(chosenField, text);
    }
    // The text has been read by now and the scope is closed, so nothing needs the dialog's fields
    // any more.
    diaDeleteKitDialog(dialog);
    // Emptied before the call, not after it: the function may itself show a string list, and its
    // new whenChosen must survive.
    if (const auto use = std::exchange(whenChosen, nullptr)) use(text);
    return 0;
}

int diaStringListCB(const char* dialog) { return diaStringListACB(dialog); }

// --- Connections

int diaConnectionBrowserACB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    int row = 0;
    // Row 0 counts as nothing selected; the field then keeps its number.
    const bool isSelected = kit_dad_treegetrowselected("connection_tree", nullptr, &row, nullptr, nullptr) == FNK_ERROR_OK && row > 0;
    if (isSelected) diaFieldSetInt("txtSelectedConnection", row);
    return isSelected ? 0 : refused;
}

int diaConnectionBrowserCB(const char* dialog) { return diaConnectionBrowserACB(dialog); }

// Unlike accepting, a mere click without a selected row is no refusal, so the result is dropped.
int diaGetSelectedConnectionCB(const char* dialog) {
    diaConnectionBrowserACB(dialog);
    return 0;
}

int diaBrepPartAttrSelectShapeCB(const char* dialog) {
    diaShowShapeCatalog(dialog);
    return 0;
}

}  // namespace

DA_CALLBACK(diaGetSelectedStringInListCB);
DA_CALLBACK(diaStringListACB);
DA_CALLBACK(diaStringListCB);
DA_CALLBACK(diaConnectionBrowserACB);
DA_CALLBACK(diaConnectionBrowserCB);
DA_CALLBACK(diaGetSelectedConnectionCB);
DA_CALLBACK(diaBrepPartAttrSelectShapeCB);

bool diaShowStringListDialog(const char* dialog, const std::string& title, const std::vector<std::string>& items,
                             const std::string& initial, std::function<void(const std::string&)> chosen) {
    // whenChosen is set only once the dialog is up, so a failed call leaves an earlier function in
    // place.
    if (!chosen || !diaShowKitDialog(dialog, "diaStringList", nullptr)) return false;
    whenChosen = std::move(chosen);
    const diaCurrentDialogScope_c scope{dialog};
    diaSetFrameTitle(dialog, title.c_str());
    diaFieldSetAttribute0(chosenField, false);
    diaFieldSetString(chosenField, initial);
    std::vector<const char*> texts;
    for (const std::string& item : items) texts.push_back(item.c_str());
    kit_dad_listclearitems(listField);
    // An empty list is a success without any insertion.
    return texts.empty() || kit_dad_listinsertitems(listField, texts.data(), nullptr, int(texts.size()), 0) == FNK_ERROR_OK;
}

bool diaShowShapeCatalog(const char* dialog) {
    constexpr const char* catalog = "diaSelectShapeCatalogDialog";
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->ShowDialogByName(catalog)) return false;
    if (dialog) {
        manager->SendCommandValue(catalog, "SET_PARENT_DIALOG_NAME", dialog);
        manager->SendCommand(catalog, "HIGHLIGHT_CURRENT_SHAPE");
    }
    return true;
}
