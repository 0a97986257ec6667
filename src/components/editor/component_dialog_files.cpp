/*
 * Both functions have componentDefineDialog make a dialog, for a definition given by number or
 * found by name.
 */
#include "components/editor/component_dialog_files.h"

#include "base/model_library.h"
#include "dialogs/object/component_dialog_file.h"

void diaRefreshCustomComponentDialog(int definition) { componentDefineDialog(definition); }
bool diaReloadCustomComponentDialog(const std::string& name) { return componentDefineDialog(models().FindDefinition(name)); }
