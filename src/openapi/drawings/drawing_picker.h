#pragma once

// .NET code asks the user for points or objects in the open drawing. It takes two calls: the first one starts the pick command and returns;
// when the command is over the callback is called, and the second call fetches the view. Points are then the client's list of points,
// objects an enumeration.

#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/interaction/synchronization.h"

enum dotGrPickerType_e : int32_t {
    DOT_GR_PICK_POSITION = 1,
    DOT_GR_PICK_TWO_POSITIONS = 2,
    DOT_GR_PICK_THREE_POSITIONS = 3,
    DOT_GR_PICK_N_POSITIONS = 4,
    DOT_GR_PICK_POLYGON = 5,
    DOT_GR_PICK_OBJECT_WITH_TYPES = 6,  // the client's last list of integers: the types it wants; an empty one: any
    DOT_GR_PICK_N_OBJECTS = 7,
};

struct dotGrPickerRecord {
    int32_t type;   // dotGrPickerType_e
    int32_t value;  // how many positions
    int32_t phase;  // 1 starts, else fetches
    int32_t view;   // told, as the next one
    int32_t isInterrupted;
    dotClientId_t client;
    dotSynchronization_t finished;
};
struct dotGrPickerCommandRecord {
    int32_t isInteractive;  // told; 0: the client gets what a script has picked for it
    dotClientId_t client;
};

VG_EXPORT uint32_t dotGrExportPickerHandler(dotGrPickerRecord*);  // 0 done, 1 there is no such pick, 7 the script has not picked that
VG_EXPORT uint32_t dotGrExportPickerCommandHandler(dotGrPickerCommandRecord*);  // 0

// What was picked, for the enumeration that hands it over. Null: nothing.
const dotGrFoundObjects_t* dotGrGetPickedObjects(const dotClientId_t&);
void dotGrRemovePickedObjects(const dotClientId_t&);

// --- For the pick command; all of the client that began the last pick
// ----------------------------------------------------------------------

std::vector<std::string> dotGrPickerPopPrompts();
int dotGrPickerGetValue();                        // how many positions; 0 when nobody asks
bool dotGrPickerBeginPick(const Ids_t& objects);  // false: none of them is wanted
void dotGrPickerSetWorld(int view);
bool dotGrPickerEndPick(const std::vector<Vector_c>& points);
void dotGrPickerClearPoints();  // each time a command begins: nothing is picked yet

// --- Scripted picks, by which a plug-in is inserted without a user ("openapi/drawings/plugins/plugin_operations.h")
// ---------------------------------

bool dotGrIsPluginInputClient(const dotClientId_t&);        // it defines the input of such a plug-in
bool dotGrAnswerPickFromScriptedPicks(dotGrPickerRecord&);  // takes the next one; false: it does not fit
