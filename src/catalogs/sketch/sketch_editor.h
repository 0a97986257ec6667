#pragma once

#include <memory>

class coSketch_c;

bool edobSketchToolbarCommand(const char* command);  // "SketchClose", "SketchSave", "SketchSaveAs"; false for others
bool edobIsCrossSectionEditorActive();
bool edobIsEditorViewName(const char* name);  // the view in which it draws
bool edobCloseCrossSectionEditor();           // asks about saving; ask edobIsCrossSectionEditorActive whether it is closed
void edobReleaseCurrentSketch();              // the editor stays open without one
bool edobSetCurrentSketch(std::unique_ptr<coSketch_c>);
void edobShowSketchParameterTable();
void crossSectionEditorModelClosed();  // releases what it and the model browser keep of the model
