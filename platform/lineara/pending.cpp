#include "fundora/pending_call.h"
#include "lineara/dwg.h"
#include "lineara/output.h"
#include "lineara/pick.h"
#include "lineara/presenter.h"
#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "lineara/symbols.h"
#include "lineara/text.h"
#include "lineara/worlds.h"

dxkworld_s* dxw_createworld(const char*) { return pendingCall("dxw_createworld"), nullptr; }
int dxw_deleteworld(dxkworld_s*) { return pendingCall("dxw_deleteworld"), 0; }
dxkworld_s* dxw_findworld(const char*) { return pendingCall("dxw_findworld"), nullptr; }
const char* dxw_getworldname(dxkworld_s*) { return pendingCall("dxw_getworldname"), nullptr; }
int dxw_setworldbackground(dxkworld_s*, int) { return pendingCall("dxw_setworldbackground"), 0; }
int dxw_setcurrentworld(dxkworld_s*) { return pendingCall("dxw_setcurrentworld"), 0; }
dxkworld_s* dxw_getcurrentworld() { return pendingCall("dxw_getcurrentworld"), nullptr; }
int ziv_w_clrworld() { return pendingCall("ziv_w_clrworld"), 0; }
int ziv_w_dsegworld() { return pendingCall("ziv_w_dsegworld"), 0; }
int dxs_deletesegment_all(int) { return pendingCall("dxs_deletesegment_all"), 0; }
int dxw_invalidateworld() { return pendingCall("dxw_invalidateworld"), 0; }
int dxw_invalidateworld_area(double, double, double, double) { return pendingCall("dxw_invalidateworld_area"), 0; }
int dxw_invalidateworld_bounding(dxksegment_s*) { return pendingCall("dxw_invalidateworld_bounding"), 0; }
int ziv_w_flush() { return pendingCall("ziv_w_flush"), 0; }
dxkwindow_s* dxw_createwindow(dxkworld_s*, const char*) { return pendingCall("dxw_createwindow"), nullptr; }
int dxw_deletewindow(dxkwindow_s*) { return pendingCall("dxw_deletewindow"), 0; }
int dxw_setwindowsize(dxkwindow_s*, int, int) { return pendingCall("dxw_setwindowsize"), 0; }
int dxw_setwindowarea(dxkwindow_s*, double, double, double, double) { return pendingCall("dxw_setwindowarea"), 0; }
int dxw_setwindoworiginal(dxkwindow_s*, double, double, double, double) { return pendingCall("dxw_setwindoworiginal"), 0; }
int ziv_w_inqwinw(dxkwindow_s*, double*, double*, double*, double*) { return pendingCall("ziv_w_inqwinw"), 0; }
int dxw_invalidatewindow(dxkwindow_s*, double, double, double, double) { return pendingCall("dxw_invalidatewindow"), 0; }
int dxw_validatewindow(dxkwindow_s*) { return pendingCall("dxw_validatewindow"), 0; }
int dxw_redrawwindow(dxkwindow_s*) { return pendingCall("dxw_redrawwindow"), 0; }
int dxw_enablebuffering() { return pendingCall("dxw_enablebuffering"), 0; }
int dxw_disablebuffering() { return pendingCall("dxw_disablebuffering"), 0; }
int dxw_getsegmentbuffersize() { return pendingCall("dxw_getsegmentbuffersize"), 0; }
int dxw_setsegmentbuffersize(int) { return pendingCall("dxw_setsegmentbuffersize"), 0; }
int dxw_getcolor(int, double*, double*, double*) { return pendingCall("dxw_getcolor"), 0; }
int dxw_definecolor_rgb(int, double, double, double) { return pendingCall("dxw_definecolor_rgb"), 0; }
int ziv_w_setdispf(int) { return pendingCall("ziv_w_setdispf"), 0; }
int ziv_g_setxorcol(int) { return pendingCall("ziv_g_setxorcol"), 0; }
pxlmapset_s* dxm_createmapset(const char*, pxlmap_s*) { return pendingCall("dxm_createmapset"), nullptr; }
int dxm_deletemapset(pxlmapset_s*) { return pendingCall("dxm_deletemapset"), 0; }
int dxm_addwindowtomapset(pxlmapset_s*, dxkwindow_s*, double, double) { return pendingCall("dxm_addwindowtomapset"), 0; }
int dxm_removewindowfrommapset(pxlmapset_s*, dxkwindow_s*) { return pendingCall("dxm_removewindowfrommapset"), 0; }
int ziv_b_bell() { return pendingCall("ziv_b_bell"), 0; }
void ziv_free(void*) { pendingCall("ziv_free"); }
dxkgroup_s* dxw_createsegmentgroup(double, double) { return pendingCall("dxw_createsegmentgroup"), nullptr; }
dxkgroup_s* ziv_w_cregroup(dxkworld_s*) { return pendingCall("ziv_w_cregroup"), nullptr; }
dxkgroup_s* dxw_getcurrentsegmentgroup() { return pendingCall("dxw_getcurrentsegmentgroup"), nullptr; }
int dxw_setcurrentsegmentgroup(dxkgroup_s*) { return pendingCall("dxw_setcurrentsegmentgroup"), 0; }
int ziv_w_selectgroup(dxkgroup_s*) { return pendingCall("ziv_w_selectgroup"), 0; }
int dxw_deletesegmentgroup(dxkgroup_s*, int) { return pendingCall("dxw_deletesegmentgroup"), 0; }
int dxw_getsegmentgroup_origin(dxkgroup_s*, double*, double*) { return pendingCall("dxw_getsegmentgroup_origin"), 0; }
int dxw_setsegmentgroup_origin(dxkgroup_s*, double, double) { return pendingCall("dxw_setsegmentgroup_origin"), 0; }
int ziv_w_setgrouporigin(dxkgroup_s*, double, double, double, double) { return pendingCall("ziv_w_setgrouporigin"), 0; }
int dxw_setsegmentgroupvisibility(dxkgroup_s*, int) { return pendingCall("dxw_setsegmentgroupvisibility"), 0; }
int dxw_getsegmentgroupvisibility(dxkgroup_s*) { return pendingCall("dxw_getsegmentgroupvisibility"), 0; }
int dxw_setsegmentgroupispickable(dxkgroup_s*, int) { return pendingCall("dxw_setsegmentgroupispickable"), 0; }
dxkworld_s* ziv_w_inqgroupworld(dxkgroup_s*) { return pendingCall("ziv_w_inqgroupworld"), nullptr; }
int dxw_translategrouptoworld(double, double, double*, double*) { return pendingCall("dxw_translategrouptoworld"), 0; }
int ziv_w_grouptoworld(double, double, double*, double*) { return pendingCall("ziv_w_grouptoworld"), 0; }
int dxw_translateworldtogroup(double, double, double*, double*) { return pendingCall("dxw_translateworldtogroup"), 0; }
dxksegment_s* dxs_beginsegment(int, int, int) { return pendingCall("dxs_beginsegment"), nullptr; }
dxksegment_s* ziv_s_begsegm(int, int) { return pendingCall("ziv_s_begsegm"), nullptr; }
int dxs_endsegment() { return pendingCall("dxs_endsegment"), 0; }
int ziv_s_endsegm() { return pendingCall("ziv_s_endsegm"), 0; }
int dxs_extendsegment(dxksegment_s*) { return pendingCall("dxs_extendsegment"), 0; }
dxksegment_s* dxw_getcurrentsegment() { return pendingCall("dxw_getcurrentsegment"), nullptr; }
int dxs_deletesegment(dxksegment_s*, int) { return pendingCall("dxs_deletesegment"), 0; }
int ziv_s_delsegm(dxksegment_s*) { return pendingCall("ziv_s_delsegm"), 0; }
int dxs_setsegmentvisibility(dxksegment_s*, int, int) { return pendingCall("dxs_setsegmentvisibility"), 0; }
int ziv_s_setvis(dxksegment_s*, int) { return pendingCall("ziv_s_setvis"), 0; }
int dxs_setsegmentdetectability(dxksegment_s*, int) { return pendingCall("dxs_setsegmentdetectability"), 0; }
int dxs_setcurrentsegmentpickid(int) { return pendingCall("dxs_setcurrentsegmentpickid"), 0; }
int dxs_getsegmentpickid(dxksegment_s*) { return pendingCall("dxs_getsegmentpickid"), 0; }
int dxs_getsegmentclass(dxksegment_s*) { return pendingCall("dxs_getsegmentclass"), 0; }
int dxs_getsegmentlayer(dxksegment_s*) { return pendingCall("dxs_getsegmentlayer"), 0; }
int dxs_movesegment(dxksegment_s*, double, double) { return pendingCall("dxs_movesegment"), 0; }
int ziv_s_inqsegmexteme(dxksegment_s*, double*, double*, double*, double*) { return pendingCall("ziv_s_inqsegmexteme"), 0; }
int dxs_getsegmentboundingbox(dxksegment_s*, double*, double*, double*, double*) { return pendingCall("dxs_getsegmentboundingbox"), 0; }
int dxs_getsegmentgeometry(dxksegment_s*, int, double*, double*, double*, double*) { return pendingCall("dxs_getsegmentgeometry"), 0; }
int dxs_setsegmenthilite(dxksegment_s*, int) { return pendingCall("dxs_setsegmenthilite"), 0; }
int ziv_s_sethpar(dxksegment_s*, int, int, int, int, int, int, int, int) { return pendingCall("ziv_s_sethpar"), 0; }
int dxs_getrtextcolor(dxksegment_s*) { return pendingCall("dxs_getrtextcolor"), 0; }
int dxs_setrtextcolor(dxksegment_s*, int) { return pendingCall("dxs_setrtextcolor"), 0; }
int dxg_move(double, double) { return pendingCall("dxg_move"), 0; }
int dxg_line(double, double) { return pendingCall("dxg_line"), 0; }
int dxg_arc(double, double, double) { return pendingCall("dxg_arc"), 0; }
int dxg_point() { return pendingCall("dxg_point"), 0; }
int dxg_circle(double) { return pendingCall("dxg_circle"), 0; }
int ziv_g_circ(double) { return pendingCall("ziv_g_circ"), 0; }
int dxg_fill(int, double*, double*, double*) { return pendingCall("dxg_fill"), 0; }
int dxg_setcolor(int) { return pendingCall("dxg_setcolor"), 0; }
int dxg_setlinewidth(int) { return pendingCall("dxg_setlinewidth"), 0; }
int dxg_setlinetype(int) { return pendingCall("dxg_setlinetype"), 0; }
int ziv_g_setlt(int) { return pendingCall("ziv_g_setlt"), 0; }
int dxg_setfill(int, int) { return pendingCall("dxg_setfill"), 0; }
int ziv_g_setfill(int, int) { return pendingCall("ziv_g_setfill"), 0; }
int dxg_setsoftlinetype(int, double, int, double) { return pendingCall("dxg_setsoftlinetype"), 0; }
int dxg_definesoftlinetype(int, const char*, int, const double*) { return pendingCall("dxg_definesoftlinetype"), 0; }
int dxg_setvisiblerange(double, double) { return pendingCall("dxg_setvisiblerange"), 0; }
int dxg_setsymbollibrary(const char*) { return pendingCall("dxg_setsymbollibrary"), 0; }
int dxg_unsetsymbollibrary(const char*) { return pendingCall("dxg_unsetsymbollibrary"), 0; }
int ziv_g_unsetsymb(const char*) { return pendingCall("ziv_g_unsetsymb"), 0; }
int dxg_existsymbol(int) { return pendingCall("dxg_existsymbol"), 0; }
int dxg_symbol(int, double, double, int, double, double, double, double) { return pendingCall("dxg_symbol"), 0; }
int dxg_bitmap(double, double, int, double, double, char*) { return pendingCall("dxg_bitmap"), 0; }
int dxa_setacquirebitmapcallback(ras_image_s* (*)(const char* name)) { return pendingCall("dxa_setacquirebitmapcallback"), 0; }
int dxa_setreleasebitmapcallback(int (*)(const char* name)) { return pendingCall("dxa_setreleasebitmapcallback"), 0; }
int dxg_settext(const char*, int, int, int, double, double, double) { return pendingCall("dxg_settext"), 0; }
int dxg_text(double, double, double, const char*) { return pendingCall("dxg_text"), 0; }
double dxg_gettextlength(const char*) { return pendingCall("dxg_gettextlength"), 0; }
int dxr_settext(const char*, double, double, int, int) { return pendingCall("dxr_settext"), 0; }
int dxr_settext_font(const char*) { return pendingCall("dxr_settext_font"), 0; }
int dxr_settext_size(double, double) { return pendingCall("dxr_settext_size"), 0; }
int dxr_settext_color(int, int) { return pendingCall("dxr_settext_color"), 0; }
int dxr_text(double, double, double, const char*) { return pendingCall("dxr_text"), 0; }
double dxr_gettextlength(const char*) { return pendingCall("dxr_gettextlength"), 0; }
int ziv_a_settext(int, int, int) { return pendingCall("ziv_a_settext"), 0; }
int dxa_text(double, double, double, const char*) { return pendingCall("dxa_text"), 0; }
dxafont_s* dxa_createdescriptor() { return pendingCall("dxa_createdescriptor"), nullptr; }
int dxa_setdefaults(dxafont_s*) { return pendingCall("dxa_setdefaults"), 0; }
int dxa_setfontfamily(dxafont_s*, const char*) { return pendingCall("dxa_setfontfamily"), 0; }
int dxa_setsize_pixel(dxafont_s*, int) { return pendingCall("dxa_setsize_pixel"), 0; }
int dxa_queryafonts(dxafont_s*, int*, dxafont_s***) { return pendingCall("dxa_queryafonts"), 0; }
dxaglib_s* dxa_createglibdescriptor(dxafont_s*) { return pendingCall("dxa_createglibdescriptor"), nullptr; }
int dxa_loadfont(int, dxaglib_s*) { return pendingCall("dxa_loadfont"), 0; }
int dxa_deleteglibdescriptor(dxaglib_s*) { return pendingCall("dxa_deleteglibdescriptor"), 0; }
int dxa_deletedescriptor(dxafont_s*) { return pendingCall("dxa_deletedescriptor"), 0; }
int dxp_pick_window(dxkwindow_s*, const int*, int, double, double, double) { return pendingCall("dxp_pick_window"), 0; }
int ziv_p_picworld(dxkworld_s*, dxkwindow_s*, double, double, const int*, int, double) { return pendingCall("ziv_p_picworld"), 0; }
int dxp_pickarea_window(dxkwindow_s*, const int*, int, int, double, double, double, double) {
    return pendingCall("dxp_pickarea_window"), 0;
}
int ziv_p_nextpic(int*, int*, dxksegment_s**, double*) { return pendingCall("ziv_p_nextpic"), 0; }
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
namespace lineara {
std::vector<std::string> FontFamilies() { return pendingCall("lineara::FontFamilies"), std::vector<std::string>{}; }
bool IsFont(const std::string&) { return pendingCall("lineara::IsFont"), false; }
bool SymbolLibrary_c::Load(const std::string&) { return pendingCall("lineara::SymbolLibrary_c::Load"), false; }
const std::vector<SymbolRecord_s>* SymbolLibrary_c::Symbol(int) const { return nullptr; }
void Attach(Presenter_i*) { pendingCall("lineara::Attach"); }
void Detach(Presenter_i*) {}
void Paint(dxkwindow_s*, cairo_t*, const Area_s*) { pendingCall("lineara::Paint"); }
ras_image_s* Picture(dxkwindow_s*) { return pendingCall("lineara::Picture"), nullptr; }
std::string Dump(dxkworld_s*) { return pendingCall("lineara::Dump"), ""; }
}  // namespace lineara
