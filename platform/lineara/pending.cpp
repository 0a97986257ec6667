#include "fundora/pending_call.h"
#include "lineara/dwg.h"
#include "lineara/output.h"

ripoutput_s* rip_createoutput(double, double, double, int, int, int) { return pendingCall("rip_createoutput"), nullptr; }
ntoutput_s* rip_getntoutput(ripoutput_s*) { return pendingCall("rip_getntoutput"), nullptr; }
ras_image_s* rip_getrasimage(ripoutput_s*) { return pendingCall("rip_getrasimage"), nullptr; }
int rip_deleteoutput(ripoutput_s*) { return pendingCall("rip_deleteoutput"), 0; }
ntoutput_s* nt_createoutput(NtDevice_s*) { return pendingCall("nt_createoutput"), nullptr; }
int nt_deleteoutput(ntoutput_s*) { return pendingCall("nt_deleteoutput"), 0; }
int nt_setdocumentname(ntoutput_s*, const char*) { return pendingCall("nt_setdocumentname"), 0; }
int nt_setoutputfilename(ntoutput_s*, const char*) { return pendingCall("nt_setoutputfilename"), 0; }
int nt_startdocument(ntoutput_s*) { return pendingCall("nt_startdocument"), 0; }
int nt_startpage(ntoutput_s*) { return pendingCall("nt_startpage"), 0; }
int nt_endpage(ntoutput_s*) { return pendingCall("nt_endpage"), 0; }
int nt_enddocument(ntoutput_s*) { return pendingCall("nt_enddocument"), 0; }
ntwindow_s* nt_createwindow(ntoutput_s*, const char*, double, double, double, double) { return pendingCall("nt_createwindow"), nullptr; }
int nt_deletewindow(ntwindow_s*) { return pendingCall("nt_deletewindow"), 0; }
int nt_connectworldarea(ntwindow_s*, dxkworld_s*, double, double, double, double) { return pendingCall("nt_connectworldarea"), 0; }
int nt_setpixelscale_window(ntwindow_s*, double) { return pendingCall("nt_setpixelscale_window"), 0; }
int nt_drawwindow(ntwindow_s*) { return pendingCall("nt_drawwindow"), 0; }
int nt_setlinewidthscale(ntoutput_s*, double) { return pendingCall("nt_setlinewidthscale"), 0; }
int nt_setcolor_rgb(ntoutput_s*, int, int, double, double, double) { return pendingCall("nt_setcolor_rgb"), 0; }
int nt_setcolor_index(ntoutput_s*, int, int, int) { return pendingCall("nt_setcolor_index"), 0; }
int nt_setcolor_visibility(ntoutput_s*, int, int, int) { return pendingCall("nt_setcolor_visibility"), 0; }
int nt_setcolor_linewidthfactor(ntoutput_s*, int, int, double) { return pendingCall("nt_setcolor_linewidthfactor"), 0; }
int ziv_out_setuserlineclip(int (*)(double* x0, double* y0, double* x1, double* y1, dxksegment_s*)) {
    return pendingCall("ziv_out_setuserlineclip"), 0;
}
dwgoutput_s* dwgdirect_createoutput(const char*) { return pendingCall("dwgdirect_createoutput"), nullptr; }
int dwgdirect_deleteoutput(dwgoutput_s*) { return pendingCall("dwgdirect_deleteoutput"), 0; }
int dwgdirect_setversion(dwgoutput_s*, int) { return pendingCall("dwgdirect_setversion"), 0; }
int dwgdirect_setformat(dwgoutput_s*, int) { return pendingCall("dwgdirect_setformat"), 0; }
int dwgdirect_startdocument(dwgoutput_s*) { return pendingCall("dwgdirect_startdocument"), 0; }
int dwgdirect_startpage(dwgoutput_s*) { return pendingCall("dwgdirect_startpage"), 0; }
int dwgdirect_endpage(dwgoutput_s*) { return pendingCall("dwgdirect_endpage"), 0; }
int dwgdirect_enddocument(dwgoutput_s*) { return pendingCall("dwgdirect_enddocument"), 0; }
dwgwindow_s* dwgdirect_createwindow(dwgoutput_s*, const char*, double, double, double, double) {
    return pendingCall("dwgdirect_createwindow"), nullptr;
}
int dwgdirect_deletewindow(dwgwindow_s*) { return pendingCall("dwgdirect_deletewindow"), 0; }
int dwgdirect_connectworldarea(dwgwindow_s*, dxkworld_s*, double, double, double, double) {
    return pendingCall("dwgdirect_connectworldarea"), 0;
}
int dwgdirect_drawwindow(dwgwindow_s*) { return pendingCall("dwgdirect_drawwindow"), 0; }
int dwgdirect_definelayer(dwgoutput_s*, const char*, int, int, const char*) { return pendingCall("dwgdirect_definelayer"), 0; }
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
int dwgdirect_setlayernamecallback(dwgoutput_s*, dwgLayerName_t*) { return pendingCall("dwgdirect_setlayernamecallback"), 0; }
int dwgdirect_setlinetypecallback(dwgoutput_s*, dwgLineType_t*) { return pendingCall("dwgdirect_setlinetypecallback"), 0; }
int dwgdirect_setsoftlinetypecallback(dwgoutput_s*, dwgSoftLineType_t*) { return pendingCall("dwgdirect_setsoftlinetypecallback"), 0; }
int dwgdirect_settextstylecallback(dwgoutput_s*, dwgTextStyle_t*) { return pendingCall("dwgdirect_settextstylecallback"), 0; }
int dwgdirect_setlineweightcallback(dwgoutput_s*, dwgLineWeight_t*) { return pendingCall("dwgdirect_setlineweightcallback"), 0; }
int dwgdirect_setcolorcallback(dwgoutput_s*, dwgColour_t*) { return pendingCall("dwgdirect_setcolorcallback"), 0; }
int dwgdirect_setrasterimageidcb(dwgoutput_s*, dwgRasterImage_t*) { return pendingCall("dwgdirect_setrasterimageidcb"), 0; }
int dwgdirect_addlayout(dwgoutput_s*, const char*, double, double, double*, double*) { return pendingCall("dwgdirect_addlayout"), 0; }
int dwgdirect_activatelayout(dwgoutput_s*, const char*) { return pendingCall("dwgdirect_activatelayout"), 0; }
int dwgdirect_activatemodelspace(dwgoutput_s*) { return pendingCall("dwgdirect_activatemodelspace"), 0; }
int dwgdirect_addviewport(dwgoutput_s*, double, double, double, double, double, double, double, double) {
    return pendingCall("dwgdirect_addviewport"), 0;
}
