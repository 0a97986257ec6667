#include "base/kit/callback.h"
#include "components/editor/catalog_picker.h"
#include "components/editor/component_dialog_files.h"
#include "components/editor/component_names.h"
#include "components/editor/component_versions.h"
#include "components/editor/creation_settings.h"
#include "components/editor/custom_object_wizard.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/save_component.h"
#include "fundora/pending_call.h"

// Others
PENDING_CALLBACK(help_CB);

