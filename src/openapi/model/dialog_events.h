#pragma once

int dotdiaNotifySetSettings();  // tells the .NET side that settings of dialogs, such as units, have changed; 1
