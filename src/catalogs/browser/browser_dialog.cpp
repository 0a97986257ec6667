// The dialog of the model browser. It also shows the edited component, and the sketch of the cross-section editor.

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/browser/assembly_tree.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketches.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/drive.h"
#include "model/components/component_editor.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *modelBrowser = "diaModelBrowser", *sketchBrowser = "diaSketchBrowser", *assemblyBrowser = "diaAssemblyBrowser",
                     *observerName = "SketchBrowserObserver";
// What concerns the browsers in general is sent to each of these in turn, displayed or not.
constexpr const char* browsers[] = {modelBrowser, sketchBrowser, assemblyBrowser};
constexpr int failed = 8;

// False if there is no manager or no dialog name, or if the command was not handled. The callbacks
// below turn that into failed.
bool send(const char* dialog, const char* command, const std::string& value = {}) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && manager->SendCommandValue(dialog, command, DString_c(value));
}

void followSelection() {
    for (const char* dialog : browsers) send(dialog, "ModeItemSelectedInModel");
}

int onChange() {  // also after an undo. Once for all that a command has changed
    static bool isWaiting = false;
    const bool isShown = std::ranges::any_of(browsers, [](const char* dialog) { return diaIsDialogDisplayed(dialog); });
    // The order of the tests matters: the flag is raised only when a browser is displayed, and
    // then a call that lowers it is posted too. Fifty changes before that call runs still post
    // just one.
    if (isShown && !std::exchange(isWaiting, true))
        fenestra::drive::Post([] {
            // Lowered before the browsers follow, so that a change made meanwhile posts another
            // round.
            isWaiting = false;
            for (const char* dialog : browsers) send(dialog, "FollowModel");
        });
    return 0;
}

// Added and removed items need a refill at once: FollowModel compares lists of objects, and for a
// sketch that list is always empty. A changed item takes the collected way through onChange, which
// corrects the texts.
class SketchBrowserObserver_c : public SketchObserver_i {
    std::string GetName() const override { return observerName; }
    void OnItemAdded(coSketchItem_c&) override { send(sketchBrowser, "Refresh"); }
    void OnItemChanged(coSketchItem_c&) override { onChange(); }
    void OnItemRemoved(coSketchItem_c&) override { send(sketchBrowser, "Refresh"); }
};

// Hosts one tree and turns command strings into calls on it. The name of the dialog settles which
// tree it gets and whether it watches the sketch; the commands beginning with FillModelTree choose
// title and contents. The free functions around it reach it through send.
class diaModelBrowserDialog_ci : public diaCommonDialog_ci {
public:
    diaModelBrowserDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // Comes before the tree is made, which takes m_FrameObject as its parent.
        Display(nullptr, true);
        if (name == assemblyBrowser)
            tree = std::make_unique<diaAssemblyBrowserTreeControl_ci>("model_tree", m_FrameObject);
        else
            tree = std::make_unique<diaModelBrowserTreeControl_ci>("model_tree", m_FrameObject,
                                                                   name == sketchBrowser ? diaBrowseSketch : diaBrowseModel);
        // A static local is initialised once, so further browsers don't add the listeners again.
        [[maybe_unused]] static const bool isListening = [] {  // for good: they serve all browsers, any of which may be closed
            models().AddCommitListener(onChange);
            return sel_add_listener(followSelection) != 0;
        }();
        if (name == sketchBrowser) models().Sketches().AddObserver(std::make_shared<SketchBrowserObserver_c>());
    }
    // Takes back what the constructor did for this name alone. The observer is identified by the
    // name that its GetName returns.
    ~diaModelBrowserDialog_ci() override {
        if (m_Name == sketchBrowser) models().Sketches().RemoveObserver(observerName);
    }

    bool OnCommand(const DString_c& command) override { return OnCommandValue(command, {}); }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        const bool isHandled = Run(command, value);
        // Chosen after the command has run, since that may have changed the selected row. The two
        // commands left out put a row into editing and leave the menu as it is.
        if (m_Name != assemblyBrowser && command != "AddEquationForProperty" && command != "AddEquationRow") tree->ChooseMenu();
        return isHandled;
    }

private:
    // False means that the command is unknown or that the tree has refused it.
    bool Run(const DString_c& command, const DString_c& value) {
        if (command == "FillModelTreeAll") return Show("albl_Model_Browser", diaBrowseModel);
        if (command == "FillModelTreeConnection") return Show("albl_CustomComponent_Browser", diaBrowseComponent);
        if (command == "FillModelTreeSketch") return Show("albl_Sketch_Browser", diaBrowseSketch);
        if (command == "FillModelTreeAssembly") return Show("albl_Assembly_Browser", diaBrowseModel);
        if (command == "Refresh") {
            tree->Refill();
            return true;
        }
        if (command == "FollowModel") {
            tree->FollowModel();
            return true;
        }
        if (command == "ModelTreeRowOpened") return tree->OpenRow(value.ToInt());
        if (command == "ModelTreeItemSelected") return tree->SelectInModel();
        if (command == "ModeItemSelectedInModel") return tree->SelectFromModel();
        // Not committed here, because diaModelBrowserECB does so when this returns true.
        if (command == "ModelTreeRowEdited") return tree->ApplyEditedRow();
        if (command == "AddEquationForProperty") return tree->BeginFormula();
        if (command == "AddEquationRow") return tree->AddEquationRow();
        if (command == "InsertEquation") {
            // A refused equation returns before the commit.
            if (!tree->InsertEquation()) return false;
            models().CommitChanges();
            return true;
        }
        if (command == "DeleteEquation") {
            if (!tree->DeleteFormula()) return false;
            models().CommitChanges();
            return true;
        }
        if (command == "CopyValue") return Copy(tree->ValueOfSelected());
        if (command == "CopyName") return Copy(tree->NameOfSelected());
        if (command == "CopyReference") return Copy(tree->ReferenceToSelected());
        // DeleteSelected commits by itself.
        return command == "albl_Delete" && tree->DeleteSelected();
    }

    static bool Copy(const std::string& text) {
        kit_das_setclipboardtext(text.c_str());
        return true;
    }
    // Counts as handled even if Fill finds nothing to show.
    bool Show(const char* title, diaBrowserFill_e fill) {
        m_Title = diaGetLabelText(title);
        UpdateFrameTitle();
        tree->Fill(fill);
        return true;
    }
    // Holds either kind of tree through the base class, so that Run needs no cases for the
    // assembly browser.
    std::unique_ptr<diaModelBrowserTreeControl_ci> tree;
};

int diaGetSelectedModelObjectCB(const char* dialog) { return send(dialog, "ModelTreeItemSelected") ? 0 : failed; }

// Commands carry text, so the row key travels as digits and Run turns it back with ToInt.
int diaModelBrowserOCB(const char* dialog, const char*, int row) {
    return send(dialog, "ModelTreeRowOpened", std::to_string(row)) ? 0 : failed;
}

int diaModelBrowserACB(const char* dialog) { return diaGetSelectedModelObjectCB(dialog); }

// A null command is sent as an empty one, which Run doesn't know, so the result is failed.
int diaModelBrowserBCB(const char* dialog, const char*, int, const char* command) {
    return send(dialog, command ? command : "") ? 0 : failed;
}

int diaCopyModelObjectPropertyCB(const char* dialog, const char*, const char* command) {  // an entry of the tree's menu
    return send(dialog, command ? command : "") ? 0 : failed;
}

int diaModelBrowserECB(const char* dialog) {  // one step to undo
    if (!send(dialog, "ModelTreeRowEdited")) return failed;
    models().CommitChanges();
    return 0;
}

}  // namespace

DIA_FACTORY(diaModelBrowserDialog_ci);
DA_CALLBACK(diaGetSelectedModelObjectCB);
DA_CALLBACK(diaModelBrowserACB);
DA_CALLBACK(diaModelBrowserECB);
DA_CALLBACK(diaModelBrowserOCB);
DA_CALLBACK(diaModelBrowserBCB);
DA_CALLBACK(diaCopyModelObjectPropertyCB);

int diaShowModelBrowserForView(const char* viewKind) {
    // A given view kind wins. Without one the open editor decides, the component editor before the
    // cross-section editor, and with neither open the whole model is listed.
    const std::string kind = viewKind && *viewKind                ? viewKind
                             : jointIsCustomComponentEditorOpen() ? "ConnectionEditorView"
                             : edobIsCrossSectionEditorActive()   ? "CrossSectionEditorView"
                                                                  : "";
    // ConnectionEditorView shares the dialog of the model browser. The command sent below is what
    // makes it list the component instead of the model.
    const char* const dialog = kind == "CrossSectionEditorView" ? sketchBrowser : kind == "AssemblyView" ? assemblyBrowser : modelBrowser;
    if (!diaShowDialogByName(dialog)) return 0;
    send(dialog, kind == "ConnectionEditorView"     ? "FillModelTreeConnection"
                 : kind == "CrossSectionEditorView" ? "FillModelTreeSketch"
                 : kind == "AssemblyView"           ? "FillModelTreeAssembly"
                                                    : "FillModelTreeAll");
    return 0;
}
