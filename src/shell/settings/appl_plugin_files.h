#pragma once

// The input definitions of plug-ins with a dialog, as files below the user's data folder, where the component dialogs find them. A file
// that somebody has edited stays with QZ_DO_NOT_OVERWRITE_PLUGIN_INP_FILE.

#include <span>

struct plgPluginPage_s;

void applWritePluginInputFiles();  // of all plug-ins
void applWritePluginFiles(std::span<const plgPluginPage_s> plugins);
