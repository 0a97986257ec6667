#pragma once

// What the custom component editor shows, and the dialog definition that it writes for a component.

#include <optional>
#include <string>
#include <vector>

#include "corpa/model/definitions.h"

class coCommonObject_c;

bool editorOpenViews(int instance);
int editorCloseViews();
void editorForgetViews();  // those that were saved with a model while the editor was open
void editorClosePanels();

bool editorConfirmSave(coCommonObject_c&);                                        // false: the user was told why not
bool editorWarnCycle(const std::string& text);                                    // values that depend on each other
void editorBackupInpFile(const std::string& component, const std::string& next);  // unless the text that comes is the same
bool editorWriteInpFile(const std::vector<model::ParameterRecord_s>& parameters, const std::string& component, int objectType,
                        bool isDetail);

std::optional<int> editorPositionTypeGet();  // how the component is placed, as the toolbar showed it when the editor opened
void editorPositionTypeSet(std::optional<int>);

int componentPasswordAsk(const std::string& component);  // the right password opens the editor; 1 shown
