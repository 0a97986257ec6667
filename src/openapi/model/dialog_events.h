#pragma once

int dotdiaNotifySetSettings();    // tells the .NET side that settings of dialogs, such as units, have changed; 1
int dotdiaInitDotNetDialogs();    // at the start: settings, then dialogs; 1
int dotdiaReloadDotNetDialogs();  // for another model; 1
