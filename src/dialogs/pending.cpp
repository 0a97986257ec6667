#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_log.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/hooks.h"
#include "corpa/model/model.h"
#include "corpa/records/component.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/frame/startup_dialog.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/object/assembly_dialogs.h"
#include "dialogs/object/attribute_texts.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/class_dump.h"
#include "dialogs/object/class_symbol.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connector_dialogs.h"
#include "dialogs/object/current_dialog_object.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/distances.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/numbering_dialogs.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/object/rebar_warnings.h"
#include "dialogs/object/reference_objects.h"
#include "dialogs/object/user_attribute_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/options/model_settings.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/parts/plane_setting.h"
#include "dialogs/questions/error_dialogs.h"
#include "dialogs/questions/questions.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "fenestra/binding.h"
#include "fenestra/menus.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fundora/pending_call.h"
#include "view/snapping/snap_toolbar.h"

// Dialog classes

// Others
PENDING_CALLBACK(dia_named_view_cancel_cb);

// Property dialogs filled from their objects
int dia_set_dialog_from_point(int) { return pendingCall("dia_set_dialog_from_point"), 0; }

// Snap toolbar and snap settings
PENDING_CALLBACK(qz_pick_types_okCB);

int diaShowPickTypesDialog() { return pendingCall("diaShowPickTypesDialog"), 0; }

int dia_select_component_cb(const char*, const char*, const char*) { return pendingCall("dia_select_component_cb"), 0; }
