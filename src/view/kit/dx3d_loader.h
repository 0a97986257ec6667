#pragma once

// Loads the library of the rendering kit and gives it its services. Without the library the user is told and the program goes on.

struct IDxCRT;
struct IDxRoot;
struct IDxTabraDb;
struct IMemoryHandler;

int dx3dStartRendering(bool checksMemory, bool hasTimers, IMemoryHandler*);  // 0 loaded; after 1 the services stay until the stop
void dx3dStopRendering();

int dx3dLoadRenderer(IDxRoot** root, IDxCRT*, IDxTabraDb*, const char* library = "lumora-200.dll");  // 0 or 1
int dx3dUnloadRenderer(IDxRoot*);                                                                    // the library itself stays

IDxRoot* dx3dRoot();                     // null while the kit is not loaded
void* dx3dFindExport(const char* name);  // of the kit's library
