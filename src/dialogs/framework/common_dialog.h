#pragma once

// The base of every dialog that is an object. It stands for one dialog of the kit and turns the commands of its buttons into calls:
//
//     class diaGrid_ci : public diaCommonDialog_ci {
//     public:
//         diaGrid_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(&record); }
//         bool Apply() override;
//         bool Ok() override { return Apply(); }
//     };
//     DIA_FACTORY(diaGrid_ci);  // dialog_factories.h
//
// In its description the buttons name diaOkBCB, diaApplyBCB, diaModifyBCB, diaGetBCB, diaToggleEnablesBCB, diaCancelBCB or diaCloseBCB;
// fields name diaCommonValueChangedCallback or diaCommonActivationCallback (dialog_callbacks.cpp). Every dialog needs a button of CLASS
// CANCEL with diaCancelBCB or diaCloseBCB: the close box presses it. While a command runs, its dialog is the kit's current one.
// Operations answer false for "not handled" and for "failed".

#include <initializer_list>

#include "base/tools/dstring.h"
#include "corpa/records/object.h"

extern int dia_enable_toggle_state;  // what the last "on/off" button of any dialog has set; 1 at first

class diaCommonDialog_ci {
public:
    diaCommonDialog_ci(const DString_c& name, const DString_c& definition);  // displays nothing
    virtual ~diaCommonDialog_ci();                                           // closes, unless m_KeepKitDialog
    diaCommonDialog_ci(const diaCommonDialog_ci&) = delete;
    diaCommonDialog_ci& operator=(const diaCommonDialog_ci&) = delete;

    virtual bool OnTableInput(const DString_c& table, const DString_c& command, const DString_c& typed);
    virtual bool OnCommandData(const DString_c& command, void* data);  // "COMMAND_GET" with the address of an identifier
    virtual bool OnCommandValue(const DString_c& command, const DString_c& value);
    virtual bool OnCommand(const DString_c& command);  // "COMMAND_" + OK, APPLY, MODIFY, GET, CANCEL, TOGGLE_ENABLES, USER_ATTRIBUTES
    virtual bool Display(void* record, bool minMaxButtons = false);  // whether it has ever been displayed
    virtual bool CanModify();                                        // changes the selected objects; Modify closes the undo step
    virtual bool Apply();
    virtual bool Ok();  // true lets the manager close the dialog
    virtual bool GetFromObject(const int* id);
    virtual bool Get();                                 // from the first selected object that GetFromObject accepts
    virtual bool GetObjectDialogName(DString_c& name);  // of its user-defined attributes
    virtual bool ToggleEnables();
    virtual bool SetAllEnables(const int* state);
    virtual int AfterModify();              // closes the undo step; 1 success
    virtual Ids_t ObjectsToModify() const;  // or among which those are: the selected ones

    bool DisplayDirect(bool minMaxButtons = false);                                               // without a record, unheard by the host
    bool DisplayWithArguments(std::initializer_list<void*> records, bool minMaxButtons = false);  // one to five
    bool Close();
    bool Modify();
    bool CallApply() { return Apply(); }
    bool CallOk() { return Ok(); }
    bool CallGet() { return Get(); }
    bool GetAndNote(int id);  // GetFromObject; several selected objects get only what is changed from now on (touched_fields.h)
    DString_c GetName() const { return m_Name; }
    bool IsDisplayed() const;  // at this moment; makes it the kit's current dialog
    bool Raise() const;
    bool UpdateFrameTitle() const;  // from m_Title
    bool GetFrameSize(int* width, int* height) const;
    bool SetFrameSize(int width, int height) const;
    bool SetTextLabelBitmap(const char* textLabel, const char* bitmap) const;

protected:
    DString_c m_Name;  // of the kit's dialog and its frame, and the manager's key
    DString_c m_DefinitionName;
    DString_c m_Title;
    int m_FrameObject = 0;     // the parent for table and tree controls
    bool m_Displayed = false;  // stays true after Close
    bool m_KeepKitDialog = false;
    bool m_OthersKeepTheirs = false;  // while Modify gives several objects what the user has changed, and no more

    template <class Show>
    bool DisplayBy(bool minMaxButtons, Show show);

private:
    friend class diaDialogManager_c;
    void NoteShown(int id);
    void CloseCompanions();
};

// A dialog that is docked to the main frame (dialog_bars.h).
class diaCommonDialogbar_ci : public diaCommonDialog_ci {
public:
    using diaCommonDialog_ci::diaCommonDialog_ci;
    ~diaCommonDialogbar_ci() override;
    bool DisplayBar(void* record);  // docked; Display makes it a window

protected:
    bool m_BarShown = false;  // then it is hidden at the end
};
