#pragma once

// The library of presentation plug-ins, which change how drawing objects look. It is optional.

void grprLoadPresentationPluginManager();    // once it is loaded, a further call does nothing
void grprUnloadPresentationPluginManager();  // the library's own presentations remain
