#pragma once

// Dialogs of the custom component editor.

bool diaDisplayCustomComponentSettingsDialog();
int diaDisplayCustomObjectCreateDialog();
int diaDisplayParameterTableDialog();
int diaShowUserPlaneDialog();
