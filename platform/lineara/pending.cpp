/*
 * Hands the name of the called function to pendingCall and then returns a fixed value: a null
 * pointer from the two functions that create something, 0 from all the others. The parameters have
 * no names because nothing reads them. So no state passes from one call to the next, no order of
 * calls is needed here, and a null handle does as well as any other. Whatever else a caller
 * notices is decided in pendingCall.
 */
#include "fundora/pending_call.h"
#include "lineara/dwg.h"

// The comma operator runs pendingCall first, drops its result and yields the value to its right.
// That fits the report and the return into one statement, whatever pendingCall returns. A caller
// that goes on gets null as its output handle.
dwgoutput_s* dwgdirect_createoutput(const char*) { return pendingCall("dwgdirect_createoutput"), nullptr; }
// The null handle from dwgdirect_createoutput may be passed here, as the pointer is never
// followed.
int dwgdirect_deleteoutput(dwgoutput_s*) { return pendingCall("dwgdirect_deleteoutput"), 0; }
int dwgdirect_setversion(dwgoutput_s*, int) { return pendingCall("dwgdirect_setversion"), 0; }
int dwgdirect_setformat(dwgoutput_s*, int) { return pendingCall("dwgdirect_setformat"), 0; }
int dwgdirect_startdocument(dwgoutput_s*) { return pendingCall("dwgdirect_startdocument"), 0; }
int dwgdirect_startpage(dwgoutput_s*) { return pendingCall("dwgdirect_startpage"), 0; }
int dwgdirect_endpage(dwgoutput_s*) { return pendingCall("dwgdirect_endpage"), 0; }
int dwgdirect_enddocument(dwgoutput_s*) { return pendingCall("dwgdirect_enddocument"), 0; }
// Neither the output nor the four numbers are checked, so even an empty or reversed area gives the
// same null.
dwgwindow_s* dwgdirect_createwindow(dwgoutput_s*, const char*, double, double, double, double) {
    return pendingCall("dwgdirect_createwindow"), nullptr;
}
int dwgdirect_deletewindow(dwgwindow_s*) { return pendingCall("dwgdirect_deletewindow"), 0; }
// The world is not touched and no link to it is kept, so its lifetime doesn't depend on this call.
int dwgdirect_connectworldarea(dwgwindow_s*, dxkworld_s*, double, double, double, double) {
    return pendingCall("dwgdirect_connectworldarea"), 0;
}
int dwgdirect_drawwindow(dwgwindow_s*) { return pendingCall("dwgdirect_drawwindow"), 0; }
// The text is typed by hand and nothing ties it to the function's name: rename both together, or
// pendingCall is told the wrong one.
int dwgdirect_definelayer(dwgoutput_s*, const char*, int, int, const char*) { return pendingCall("dwgdirect_definelayer"), 0; }
// The count is not compared with the array and the array is not read, so it may be null whatever
// the count.
int dwgdirect_definelinetype(dwgoutput_s*, const char*, const char*, double, int, const double*) {
    return pendingCall("dwgdirect_definelinetype"), 0;
}
int dwgdirect_definetextstyle(dwgoutput_s*, const char*, const char*) { return pendingCall("dwgdirect_definetextstyle"), 0; }
int dwgdirect_definerasterimage(dwgoutput_s*, const char*, const char*, int, int) { return pendingCall("dwgdirect_definerasterimage"), 0; }
int dwgdirect_setlinetypescale(dwgoutput_s*, double) { return pendingCall("dwgdirect_setlinetypescale"), 0; }
int dwgdirect_setsoftlinetypemode(dwgoutput_s*, int) { return pendingCall("dwgdirect_setsoftlinetypemode"), 0; }
int dwgdirect_setinsunits(dwgoutput_s*, int) { return pendingCall("dwgdirect_setinsunits"), 0; }
int dwgdirect_setmeasurement(dwgoutput_s*, int) { return pendingCall("dwgdirect_setmeasurement"), 0; }
int dwgdirect_setcodepage(dwgoutput_s*, int) { return pendingCall("dwgdirect_setcodepage"), 0; }
int dwgdirect_setcolor_index(dwgoutput_s*, int, int, int) { return pendingCall("dwgdirect_setcolor_index"), 0; }
int dwgdirect_setcolor_visibility(dwgoutput_s*, int, int, int) { return pendingCall("dwgdirect_setcolor_visibility"), 0; }
int dwgdirect_setfillmode(dwgoutput_s*, int) { return pendingCall("dwgdirect_setfillmode"), 0; }
int dwgdirect_setblockusage(dwgoutput_s*, int) { return pendingCall("dwgdirect_setblockusage"), 0; }
int dwgdirect_setdefaulttextstyle(dwgoutput_s*, const char*) { return pendingCall("dwgdirect_setdefaulttextstyle"), 0; }
int dwgdirect_settextsizefactor_height(dwgoutput_s*, double) { return pendingCall("dwgdirect_settextsizefactor_height"), 0; }
int dwgdirect_settextsizefactor_width(dwgoutput_s*, double) { return pendingCall("dwgdirect_settextsizefactor_width"), 0; }
// The function pointer is neither stored nor called, here and in the other callback setters below.
// The caller's function never runs because of them.
int dwgdirect_setlayernamecallback(dwgoutput_s*, dwgLayerName_t*) { return pendingCall("dwgdirect_setlayernamecallback"), 0; }
int dwgdirect_setlinetypecallback(dwgoutput_s*, dwgLineType_t*) { return pendingCall("dwgdirect_setlinetypecallback"), 0; }
int dwgdirect_setsoftlinetypecallback(dwgoutput_s*, dwgSoftLineType_t*) { return pendingCall("dwgdirect_setsoftlinetypecallback"), 0; }
int dwgdirect_settextstylecallback(dwgoutput_s*, dwgTextStyle_t*) { return pendingCall("dwgdirect_settextstylecallback"), 0; }
int dwgdirect_setlineweightcallback(dwgoutput_s*, dwgLineWeight_t*) { return pendingCall("dwgdirect_setlineweightcallback"), 0; }
int dwgdirect_setcolorcallback(dwgoutput_s*, dwgColour_t*) { return pendingCall("dwgdirect_setcolorcallback"), 0; }
int dwgdirect_setrasterimageidcb(dwgoutput_s*, dwgRasterImage_t*) { return pendingCall("dwgdirect_setrasterimageidcb"), 0; }
// Nothing is written through the last two pointers: the caller's variables keep the values they
// had, so they need a value before the call.
int dwgdirect_addlayout(dwgoutput_s*, const char*, double, double, double*, double*) { return pendingCall("dwgdirect_addlayout"), 0; }
int dwgdirect_activatelayout(dwgoutput_s*, const char*) { return pendingCall("dwgdirect_activatelayout"), 0; }
int dwgdirect_activatemodelspace(dwgoutput_s*) { return pendingCall("dwgdirect_activatemodelspace"), 0; }
int dwgdirect_addviewport(dwgoutput_s*, double, double, double, double, double, double, double, double) {
    return pendingCall("dwgdirect_addviewport"), 0;
}
