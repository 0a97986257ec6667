#pragma once

// Components that are not connections: numbered ones of the program, custom parts and macros of the user, and plug-ins. Their names are
// "12" or "S12" (component 1000012), the name of a macro, the name of a plug-in with or without "PLUGIN_" before it.

#include <string>
#include <vector>

#include "corpa/model/definitions.h"
#include "geometry/plain.h"

struct macroInput_t;
struct macroParamList_t;

int macroRunCommand(const char* name);  // begins its input; 0, and the user is told: there is none of that name

// Inserting, from what was picked; without a list with the values of their dialog. The new component, 0 refused. See also
// macroRunPluginOrMacro of component_commands.h.
int macroCreateCommonObject(int number, macroInput_t&, macroParamList_t*, const char* name);
int macroInsertComponent(int number, macroInput_t&, macroParamList_t*, const std::string& plugin, const std::string& name);
bool macroIsBeingInserted(int component);                              // by such a call, and not only run again
int macroRunUserMacroWithPoints(const std::vector<Vector_c>& points);  // the chosen macro
int macroCreateUserMacroAtPoints(const std::vector<Vector_c>& points, const std::string& name, const macroParamList_t*);

// Plug-ins
bool macroIsPluginCommand(const std::string& name);
bool macroPluginIsContinuous(const char* plugin);                                  // it is inserted again and again
int macroStartPluginWithInput(const char* plugin, bool withInput);                 // with the values of its dialog; what it answers
bool macroReadPluginValues(const std::string& plugin, model::PluginArguments_s&);  // of its dialog
int macroRunPluginFromApi(const char* name);
bool macroIsPluginRunning();

// Custom parts as they are defined, in their own coordinate system
bool macroGetCustomPartEdges(const std::string& name, std::vector<model::Segment_s>& edges);
bool macroGetCustomPartExtrema(const std::string& name, Vector_c& min, Vector_c& max);

// Until the view is drawn again; only in 3-D views. 1 drawn
int macroDrawTemporaryGraphics(const std::vector<Vector_c>& line, int colour);
int macroDrawTemporaryGraphicsSized(const std::vector<Vector_c>& polygon, int colour, double size);
int macroDrawTemporaryText(const Vector_c& at, const std::string& text, int colour);
