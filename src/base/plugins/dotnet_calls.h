#pragma once

// Calls from the system into its .NET assemblies. A method is a static one without parameters, named "Method", or "Class.Method" when it
// gets a parameter. With QZ_DISABLE_DOTNET_FEATURES nothing is called, and every call counts as done.

#define DOT_KEY "PublicKeyToken=6e1a93c07d5b28f4, Custom=null"
#define DOT_ASSEMBLY(name) "Vorsk.Girdex" name ", Version=21.0.0.0, Culture=neutral, " DOT_KEY
inline constexpr char dotBaseAssembly[] = DOT_ASSEMBLY("");
inline constexpr char dotModelAssembly[] = DOT_ASSEMBLY(".Model");
inline constexpr char dotCatalogsAssembly[] = DOT_ASSEMBLY(".Catalogs");
inline constexpr char dotDrawingAssembly[] = DOT_ASSEMBLY(".Drawing");
inline constexpr char dotAnalysisAssembly[] = DOT_ASSEMBLY(".Analysis");
inline constexpr char dotDialogAssembly[] = DOT_ASSEMBLY(".Dialog");
inline constexpr char dotPluginsAssembly[] = DOT_ASSEMBLY(".Plugins");
inline constexpr char dotDirectManipulationAssembly[] = DOT_ASSEMBLY(".DirectManipulation");
inline constexpr char dotSiteManagerAssembly[] = "Vorsk.Girdex.SiteManager, Culture=neutral, " DOT_KEY;

// False, and a log line, when the method failed. An assembly that can't be loaded is logged, and counts as done.
bool CallDotNetStaticMethod(const char* assembly, const char* method);
bool RunDotNetMethodWithParameter(const char* assembly, const char* method, const char* parameter);

// Tells the .NET side of an event: "OnModelLoad", "OnDMSelectionChanged" … Nobody has to listen.
bool dotRaiseEvent(const char* event);

bool dotIsInstalled(const char* plugin);    // by its file
bool RunChangeManager(const char* method);  // false when it is not installed
void ReloadSiteTaskManager();               // the same
