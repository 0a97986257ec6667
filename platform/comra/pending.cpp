/*
 * Stands in for the functions of comra.h: each reports its own name to pendingCall and returns a
 * fixed result, without keeping any state. It defines functions that comra.cpp defines too, so a
 * program can link only one of the two.
 */
#include "comra/comra.h"
#include "fundora/pending_call.h"

bool cmr_com_init() { return pendingCall("cmr_com_init"), false; }
void cmr_com_uninit() { pendingCall("cmr_com_uninit"); }
void cmr_com_idle() { pendingCall("cmr_com_idle"); }
// The comma operator makes the report first and then yields the result. Registering and
// unregistering claim success, so callers go on.
bool cmr_register(std::string_view, std::vector<cmrClass_s>) { return pendingCall("cmr_register"), true; }
bool cmr_unregister(std::string_view) { return pendingCall("cmr_unregister"), true; }
bool cmr_com_register(std::string_view, std::vector<std::string>) { return pendingCall("cmr_com_register"), true; }
bool cmr_com_unregister(std::string_view) { return pendingCall("cmr_com_unregister"), true; }
bool cmr_com_registerserver(std::string_view) { return pendingCall("cmr_com_registerserver"), false; }
bool cmr_com_unregisterserver(std::string_view) { return pendingCall("cmr_com_unregisterserver"), false; }
cmrClassObject_t cmr_com_getclassobject(std::string_view) { return pendingCall("cmr_com_getclassobject"), nullptr; }
int cmr_com_registerclassobject(cmrClassObject_t) { return pendingCall("cmr_com_registerclassobject"), 0; }
bool cmr_com_revokeclassobject(int) { return pendingCall("cmr_com_revokeclassobject"), false; }
// Null, as from a malloc that fails, so callers must check it.
void* cmr_malloc(size_t) { return pendingCall("cmr_malloc"), nullptr; }
void cmr_free(void*) { pendingCall("cmr_free"); }
char* cmr_strdup(const char*) { return pendingCall("cmr_strdup"), nullptr; }
