#pragma once

// Objects of this program for other programs: analysis engines, test drivers. Tables tell classes, methods and parameters; other
// processes of the same user reach them through a local socket, $XDG_RUNTIME_DIR/vorskgirdex/<pid>.sock, with one JSON-RPC 2.0 message a
// line:
//
//   create {"class":"TestingApiVG210"}                                           answers the object's number
//   call {"object":1,"method":"OpenModel","arguments":["/models/a/a.db1"]}       answers {"status":0,"out":[…]}, and what was told
//                                                                                meanwhile as "message"
//   destroy {"object":1}                                                         and describe {}: classes, methods, parameters
//
// Arguments are the in parameters in order, or an object of them by name; "out" holds the others; the element count before an array isn't
// sent, it is the array's length. User-interface thread only: calls are read and answered in cmr_com_idle.

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

using cmrValue_t = std::variant<int32_t, double, std::string, std::vector<int32_t>>;  // the last for arrays

struct cmrParameter_s {
    const char* name;
    int type;  // 0 int32, 2 double, 3 text
    bool out;
    int arrayCount;  // 0: plain. Else minus the parameter's place in the list, from 0: an int32 array, whose element count stands just
                     // before it
};
struct cmrMethod_s {
    const char* name;
    std::vector<cmrParameter_s> parameters;
    std::function<int(void* object, std::span<cmrValue_t> values)> function;  // a value for each parameter, of its type. Status, 0 success
};
struct cmrInterface_s {
    const char* name;
    std::vector<cmrMethod_s> methods;
};
struct cmrClass_s {
    const char* name;
    std::vector<cmrInterface_s> interfaces;
    std::function<void*()> create;  // null: refused
    std::function<void(void*)> destroy;
};

// Opens the socket; false when it can't be opened: the program goes on without. wake is called by another thread when there are calls to
// answer, and lets cmr_com_idle come soon.
bool cmr_com_init(std::function<void()> wake);
void cmr_com_uninit();   // closes it and destroys all objects
void cmr_com_idle();     // for the idle table: answers calls for at most 5 ms
void cmr_com_decline();  // while a question waits for the user: tells the callers, and does nothing for them

void cmr_tell(std::string_view message);  // by a method that runs, for its answer

bool cmr_register(std::string_view module, std::vector<cmrClass_s> classes);  // false when the module is registered
bool cmr_unregister(std::string_view module);                                 // destroys its objects

// The record of a library that clients can start: its classes. "Server" writes and removes $XDG_DATA_HOME/vorskgirdex/<library>.json with
// the program's path, so that a client can start it with "-Embedding".
bool cmr_com_register(std::string_view library, std::vector<std::string> classes);
bool cmr_com_unregister(std::string_view library);
bool cmr_com_registerserver(std::string_view library);
bool cmr_com_unregisterserver(std::string_view library);

// A class can be created from outside only while its class object is registered.
using cmrClassObject_t = const cmrClass_s*;
cmrClassObject_t cmr_com_getclassobject(std::string_view className);  // null when unknown; valid until its module is unregistered
int cmr_com_registerclassobject(cmrClassObject_t);                    // a cookie above 0; 0 for null
bool cmr_com_revokeclassobject(int cookie);

void* cmr_malloc(size_t size);
void cmr_free(void* memory);
