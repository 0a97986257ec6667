#pragma once

#include "fenestra/binding.h"

// Interactive commands: state machines from the description files, and the actions that menus, tool buttons and keys start.
//   command, subcommand   TRANSIENT, STRUCT, BEGINCALLBACK, ENDCALLBACK, ENDCALLBACKPARAMETER; its states
//   state NAME            INPUT, INPUTPARAMETER, PROMPT (in place of the input's, "" = none) | CALLBACK | SUBCOMMAND;
//                         NEXT (without one the state below it follows), `case NAME NEXT state`
//   input NAME            PROMPT, CURSORCALLBACK; `on EVENT CALLBACK … CASE …`, that case unless the callback sets or refuses one

struct fnk_event_t {
    int type;  // FNK_EVENT_…
    const char* workarea;
    const char* world;
    int object;
    int count;  // points in x and y
    int delta;  // wheel
    int button;
    int keys;   // 4 Shift, 8 Ctrl
    double* x;  // world units
    double* y;
};

enum fnk_event_e : int {
    FNK_EVENT_NONE = 0,
    FNK_EVENT_DOWN1 = 1,
    FNK_EVENT_DOWN2 = 2,
    FNK_EVENT_DRAG1 = 3,
    FNK_EVENT_DRAG2 = 4,
    FNK_EVENT_UP1 = 5,
    FNK_EVENT_UP2 = 6,
    FNK_EVENT_CLICK1 = 7,
    FNK_EVENT_CLICK2 = 8,
    FNK_EVENT_EXPOSE = 10,
    FNK_EVENT_CANCEL = 11,
    FNK_EVENT_SELECT = 12,
    FNK_EVENT_EXTEND = 13,
    FNK_EVENT_TOGGLE = 14,
    FNK_EVENT_QUERYMOVE = 15,
    FNK_EVENT_MULTISELECT = 16,
    FNK_EVENT_QUERYRESIZE = 17,
    FNK_EVENT_MULTIEXTEND = 18,
    FNK_EVENT_QUERYROTATE = 19,
    FNK_EVENT_MULTITOGGLE = 20,
    FNK_EVENT_ACTIVATE = 21,
    FNK_EVENT_MIDDLEDOUBLE = 22,
    FNK_EVENT_STARTMOVE = 28,
    FNK_EVENT_INMOVE = 29,
    FNK_EVENT_MOVE = 30,
    FNK_EVENT_STARTRESIZE = 31,
    FNK_EVENT_INRESIZE = 32,
    FNK_EVENT_RESIZE = 33,
    FNK_EVENT_STARTROTATE = 34,
    FNK_EVENT_INROTATE = 35,
    FNK_EVENT_ROTATE = 36,
    FNK_EVENT_POLYEND = 37,
    FNK_EVENT_HIDE = 38,
    FNK_EVENT_SHOW = 39,
    FNK_EVENT_MOTION = 43,
    FNK_EVENT_POPUP = 47,
    FNK_EVENT_WHEEL = 49,
    FNK_EVENT_ROLLOVER = 55,
};

fnk_error das_startaction(const char* name);                          // an unknown name is offered to the .NET hosting as a method
fnk_error das_startcommand(const char* name, const char* parameter);  // null parameter = ""
fnk_error das_sendmessage(const char* message);                       // 0 when a command took it; "INTERRUPT" ends every running command
fnk_error das_settransitioncase(const char* name);                    // in a callback: which way the state goes on; null = the default way
const char* das_gettransitioncase();                                  // the case that led into the present state
const char* das_getcommandname();                                     // innermost command; null when none runs
const char* das_getcommandparameter();
const char* das_getsubcommandparameter();
fnk_error das_registercsharpdll(const char* assembly);
