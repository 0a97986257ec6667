#pragma once

#include <string>

struct macroInput_t;
struct macroParamList_t;

// The component that the user has chosen: how it takes its parts, and what it is.
int jointGetUserInputKind();
int jointGetUserComponentType();
std::string cmd_component_cursor_kind();       // of the component that is being created; "" when it wants none of its own
int jointSetComponentDialogClass(int number);  // the connection dialog shows this component; -1 the default one. 1

int macroRunPluginOrMacro(macroInput_t&, const char* name, macroParamList_t*);  // inserts the plug-in, without a name the component
