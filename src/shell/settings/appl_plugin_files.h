#pragma once

void applWritePluginInputFiles();  // the input definitions of the plug-ins, as files for the component dialogs
