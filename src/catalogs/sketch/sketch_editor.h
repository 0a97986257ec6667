#pragma once

// The editor of cross sections: the user draws one in a view of its own and stores it as a profile. There is one editor; without an open
// sketch its operations answer false.

#include <memory>
#include <string>

class coSketch_c;
class coSketchItem_c;

bool edobStartNewCrossSectionSketch();
bool edobEditCrossSectionSketch(const char* name);   // a stored one
bool edobSketchToolbarCommand(const char* command);  // "SketchClose", "SketchSave", "SketchSaveAs"; false for others
bool edobIsCrossSectionEditorActive();
bool edobCloseCrossSectionEditor();  // asks about saving; ask edobIsCrossSectionEditorActive whether it is closed

enum edobCloseState_e {
    edobCloseUndecided,  // the editor stays open
    edobCloseSaved,
    edobCloseAfterNaming,  // the dialog that asks for a name is open
    edobCloseDiscarded
};
int edobGetCloseState();
void edobSetCloseState(int);
void edobNoteSketchSaved();  // closing asks nothing until something changes

coSketch_c* edobGetCurrentSketch();  // null: none
void edobReleaseCurrentSketch();     // the editor stays open without one
bool edobSetCurrentSketch(std::unique_ptr<coSketch_c>);
void edobDropCurrentSketch();  // also out of the model

bool edobShowSketchParameterTable();
const char* edobFaultOfVariableName(const std::string&, const coSketchItem_c&);   // a message; null: formulas may call it so
const char* edobFaultOfFormula(const std::string&, const std::string& variable);  // in the current sketch; null: it can be calculated
bool edobIsVariableUsed(const std::string& name);                                 // by a formula of the current sketch
void edobRemoveParameterObserver();
void edobRefreshSketchPanels();        // the variables and the browser, after Undo
void crossSectionEditorModelClosed();  // releases what it and the model browser keep of the model
