/*
 * Expands one list twice, first into declarations of the factory functions and then into their
 * registrations, so both stay in step with the list.
 */
#include "dialogs/framework/dialog_factories.h"

#include "dialogs/framework/dialog_manager.h"

#define DIALOG(name, class) diaCommonDialog_ci* dia_factory_##class(const std::string&, const DString_c&);
#include "dialogs/framework/dialog_factories.inc"
#undef DIALOG

void diaRegisterDialogFactories(diaDialogManager_c* manager) {
    if (!manager) return;
#define DIALOG(name, class) manager->RegisterFactory(name, dia_factory_##class);
#include "dialogs/framework/dialog_factories.inc"
#undef DIALOG
}
