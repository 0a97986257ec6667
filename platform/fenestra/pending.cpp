/*
 * Gives bodies to a wide set of functions, nearly all of which only hand their own name to
 * pendingCall and return a fixed result. The result follows the return type: FNK_ERROR_REFUSED for
 * fnk_error, nullptr for pointers and 0 for int and bool, with few exceptions. Arguments are
 * ignored except in das_getstring and CDawExternalFrame::GetClientRect. This code keeps no state,
 * so a setter does not change what its getter returns, and the order of calls does not alter a
 * result. What the comments below say about results holds where pendingCall returns to its caller.
 */
#include "fenestra/ail.h"
#include "fenestra/binding.h"
#include "fenestra/builtin.h"
#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "fundora/pending_call.h"

// The comma operator runs pendingCall first, drops whatever it yields and makes 0 the value of the
// return. Swapping the two sides would return the wrong operand, so the call has to stay on the
// left. The argument list is not read, whatever its length.
intptr_t da_call(da_handler_t, da_kind_e, std::initializer_list<intptr_t>) { return pendingCall("da_call"), 0; }
// The table is not walked and nothing is registered, so da_findcallback gives nullptr even for a
// name that was just passed in here.
void da_addcallbacks(const da_userfunc_entry_t*) { pendingCall("da_addcallbacks"); }
// It has to be nullptr and not 0: after a comma, 0 is a plain int expression and no longer a null
// pointer constant, so it would not convert to a pointer. The same goes for the other functions
// here that return pointers.
da_handler_t da_findcallback(const char*) { return pendingCall("da_findcallback"), nullptr; }
// The string repeats the function's name by hand and the compiler does not compare the two.
// Whoever renames or copies a line has to change both, or the call is reported under another name.
int DaInputZoomCB() { return pendingCall("DaInputZoomCB"), 0; }
int DaInputCB() { return pendingCall("DaInputCB"), 0; }
int DaPanDrawerCB() { return pendingCall("DaPanDrawerCB"), 0; }
int DaMagnifierDrawerCB() { return pendingCall("DaMagnifierDrawerCB"), 0; }
// The two are independent of each other: ending without a beginning, or beginning twice, gives the
// same 0 as a proper pair.
int DaBegPick() { return pendingCall("DaBegPick"), 0; }
int DaEndPick() { return pendingCall("DaEndPick"), 0; }
int DaSetContinuous() { return pendingCall("DaSetContinuous"), 0; }
int DaSetContinuousFlag() { return pendingCall("DaSetContinuousFlag"), 0; }
int DaPanInit() { return pendingCall("DaPanInit"), 0; }
int DaZoomInit() { return pendingCall("DaZoomInit"), 0; }
int DaCenter() { return pendingCall("DaCenter"), 0; }
int DaCheckFrameType() { return pendingCall("DaCheckFrameType"), 0; }
int DaHandleZoomAction() { return pendingCall("DaHandleZoomAction"), 0; }
int DaZoomIn() { return pendingCall("DaZoomIn"), 0; }
int DaZoomOut() { return pendingCall("DaZoomOut"), 0; }
int DaCreateZoom() { return pendingCall("DaCreateZoom"), 0; }
int DaMagnifierStartCB() { return pendingCall("DaMagnifierStartCB"), 0; }
int DaMagnifierEndCB() { return pendingCall("DaMagnifierEndCB"), 0; }
// These take no arguments and return the same 0, so the string passed to pendingCall is all that
// tells one from another.
int DaToolCategoryCB() { return pendingCall("DaToolCategoryCB"), 0; }
int DaToolFilterCB() { return pendingCall("DaToolFilterCB"), 0; }
int DaToolFunctionListCB() { return pendingCall("DaToolFunctionListCB"), 0; }
int DaToolFunctionActivateCB() { return pendingCall("DaToolFunctionActivateCB"), 0; }
int DaToolAcceleratorCB() { return pendingCall("DaToolAcceleratorCB"), 0; }
int DaToolAddCB() { return pendingCall("DaToolAddCB"), 0; }
int DaToolRemoveCB() { return pendingCall("DaToolRemoveCB"), 0; }
int DaToolTreeCB() { return pendingCall("DaToolTreeCB"), 0; }
int DaToolTreeActivateCB() { return pendingCall("DaToolTreeActivateCB"), 0; }
int DaToolTreeEditCB() { return pendingCall("DaToolTreeEditCB"), 0; }
int DaToolAddSeparatorCB() { return pendingCall("DaToolAddSeparatorCB"), 0; }
int DaToolUpCB() { return pendingCall("DaToolUpCB"), 0; }
int DaToolDownCB() { return pendingCall("DaToolDownCB"), 0; }
int DaToolNewCB() { return pendingCall("DaToolNewCB"), 0; }
int DaToolDeleteCB() { return pendingCall("DaToolDeleteCB"), 0; }
int DaToolResetCB() { return pendingCall("DaToolResetCB"), 0; }
int DaToolVisibleCB() { return pendingCall("DaToolVisibleCB"), 0; }
int DaToolTipsCB() { return pendingCall("DaToolTipsCB"), 0; }
int DaToolLargeIconsCB() { return pendingCall("DaToolLargeIconsCB"), 0; }
int DaToolCloseCB() { return pendingCall("DaToolCloseCB"), 0; }
// An int result, so 0, whereas dam_enableaction and its like return fnk_error and refuse. A caller
// can't read success or failure from the prefix of a name; the return type decides.
int dam_edittoolbars() { return pendingCall("dam_edittoolbars"), 0; }
int dah_actionhelp() { return pendingCall("dah_actionhelp"), 0; }
// The constant is named here and not written as 0, so that a caller who checks the result takes
// its path for a refused call. The names are not looked at: a null or unknown one gives the same
// answer as a valid one.
fnk_error das_startaction(const char*) { return pendingCall("das_startaction"), FNK_ERROR_REFUSED; }
fnk_error das_startcommand(const char*, const char*) { return pendingCall("das_startcommand"), FNK_ERROR_REFUSED; }
fnk_error das_sendmessage(const char*) { return pendingCall("das_sendmessage"), FNK_ERROR_REFUSED; }
fnk_error das_settransitioncase(const char*) { return pendingCall("das_settransitioncase"), FNK_ERROR_REFUSED; }
// The case given to das_settransitioncase is not remembered, so this stays nullptr after it.
// Callers of this and the other text getters must test the pointer before they build a std::string
// from it or measure its length, since nullptr is not an empty text.
const char* das_gettransitioncase() { return pendingCall("das_gettransitioncase"), nullptr; }
const char* das_getcommandname() { return pendingCall("das_getcommandname"), nullptr; }
const char* das_getcommandparameter() { return pendingCall("das_getcommandparameter"), nullptr; }
const char* das_getsubcommandparameter() { return pendingCall("das_getsubcommandparameter"), nullptr; }
fnk_error das_registercsharpdll(const char*) { return pendingCall("das_registercsharpdll"), FNK_ERROR_REFUSED; }
// The record behind the void pointer is neither read nor written, and its address is not kept. For
// this body it may go out of scope as soon as the call is over.
fnk_error dad_displaydialog(const char*, const char*, void*) { return pendingCall("dad_displaydialog"), FNK_ERROR_REFUSED; }
// The int beside the array of records is not used as a bound, since no element is touched.
fnk_error dad_displaydialogrecords(const char*, const char*, void* const*, int) {
    return pendingCall("dad_displaydialogrecords"), FNK_ERROR_REFUSED;
}
fnk_error dad_displaydialogbar(const char*, const char*, void*) { return pendingCall("dad_displaydialogbar"), FNK_ERROR_REFUSED; }
fnk_error dad_deletedialog(const char*) { return pendingCall("dad_deletedialog"), FNK_ERROR_REFUSED; }
// Gives 0 for every name, including one that was just passed to dad_displaydialog, which refused
// it.
int dad_getdialogstate(const char*) { return pendingCall("dad_getdialogstate"), 0; }
fnk_error dad_setcurrentdialog(const char*) { return pendingCall("dad_setcurrentdialog"), FNK_ERROR_REFUSED; }
const char* dad_getcurrentdialog() { return pendingCall("dad_getcurrentdialog"), nullptr; }
const char* dad_getcurrentfield() { return pendingCall("dad_getcurrentfield"), nullptr; }
// The answer is 0 for every field, so code guarded by if (dad_existfield(name)) is skipped.
int dad_existfield(const char*) { return pendingCall("dad_existfield"), 0; }
int dad_getfieldsize(const char*) { return pendingCall("dad_getfieldsize"), 0; }
// Nothing is written through the pointer. With int n = 5, a call that passes &n returns
// FNK_ERROR_REFUSED and leaves n at 5, so a caller has to start from a defined value or test the
// result before it reads n.
fnk_error dad_getfieldvalue(const char*, void*) { return pendingCall("dad_getfieldvalue"), FNK_ERROR_REFUSED; }
// The value behind the pointer is not copied anywhere, so a dad_getfieldvalue that follows does
// not bring it back.
fnk_error dad_setfieldvalue(const char*, const void*) { return pendingCall("dad_setfieldvalue"), FNK_ERROR_REFUSED; }
fnk_error dad_getfieldvalues() { return pendingCall("dad_getfieldvalues"), FNK_ERROR_REFUSED; }
fnk_error dad_setfieldvalues() { return pendingCall("dad_setfieldvalues"), FNK_ERROR_REFUSED; }
// The void pointer carries no type, and nothing here checks it against the int before it. As with
// dad_getfieldvalue, the target keeps its old content.
fnk_error dad_getfieldattribute(const char*, int, void*) { return pendingCall("dad_getfieldattribute"), FNK_ERROR_REFUSED; }
fnk_error dad_setfieldattribute(const char*, int, const void*) { return pendingCall("dad_setfieldattribute"), FNK_ERROR_REFUSED; }
fnk_error dad_setfieldgroupattribute(const char*, int, const void*) { return pendingCall("dad_setfieldgroupattribute"), FNK_ERROR_REFUSED; }
fnk_error dad_setfieldvisible(const char*, int) { return pendingCall("dad_setfieldvisible"), FNK_ERROR_REFUSED; }
// Stays 0 even right after dad_setfieldvisible was called with 1. Code that toggles by negating
// this result would therefore ask for 1 each time.
int dad_getfieldvisible(const char*) { return pendingCall("dad_getfieldvisible"), 0; }
fnk_error dad_selectfield(const char*) { return pendingCall("dad_selectfield"), FNK_ERROR_REFUSED; }
fnk_error dad_labeltext(const char*, const char*) { return pendingCall("dad_labeltext"), FNK_ERROR_REFUSED; }
fnk_error dad_setdefaultbutton(const char*) { return pendingCall("dad_setdefaultbutton"), FNK_ERROR_REFUSED; }
fnk_error dad_settabbeditem(const char*) { return pendingCall("dad_settabbeditem"), FNK_ERROR_REFUSED; }
const char* dad_gettabbeditem(const char*) { return pendingCall("dad_gettabbeditem"), nullptr; }
// The arrays and the count that closes the list go unread, so lengths that do not match have no
// effect in this body. One that walks them would depend on the caller for that.
fnk_error dad_setoptionmenulistint(const char*, const char* const*, const char* const*, const int*, int) {
    return pendingCall("dad_setoptionmenulistint"), FNK_ERROR_REFUSED;
}
// Differs from dad_setoptionmenulistint only in the third array, which holds strings instead of
// ints. The two have separate names, so the caller picks the kind and no overload is chosen.
fnk_error dad_setoptionmenuliststring(const char*, const char* const*, const char* const*, const char* const*, int) {
    return pendingCall("dad_setoptionmenuliststring"), FNK_ERROR_REFUSED;
}
fnk_error dad_textadd(const char*, const char*) { return pendingCall("dad_textadd"), FNK_ERROR_REFUSED; }
// Neither int is set, not even to an empty range, so the pair means nothing unless the result has
// been tested.
fnk_error dad_textgetselection(const char*, int*, int*) { return pendingCall("dad_textgetselection"), FNK_ERROR_REFUSED; }
fnk_error dad_flush() { return pendingCall("dad_flush"), FNK_ERROR_REFUSED; }
fnk_error dau_setdlgminmaxbutton(int) { return pendingCall("dau_setdlgminmaxbutton"), FNK_ERROR_REFUSED; }
// A null handle. Passing it on to a platform function without a test can mean something else than
// failure there, since many Windows calls accept a null window handle.
void* dau_getdialoghandle(const char*) { return pendingCall("dau_getdialoghandle"), nullptr; }
fnk_error daf_displayhostedmdiframe(const char*) { return pendingCall("daf_displayhostedmdiframe"), FNK_ERROR_REFUSED; }
fnk_error daf_setframetitle(const char*, const char*) { return pendingCall("daf_setframetitle"), FNK_ERROR_REFUSED; }
const char* daf_getframetitle(const char*) { return pendingCall("daf_getframetitle"), nullptr; }
fnk_error daf_setstatusbartext(const char*, const char*, const char*) { return pendingCall("daf_setstatusbartext"), FNK_ERROR_REFUSED; }
const char* daf_getstatusbartext(const char*, const char*) { return pendingCall("daf_getstatusbartext"), nullptr; }
// Both ints stay as the caller left them. A size computed from them without testing the result
// would rest on old or uninitialised values.
fnk_error daf_getframesize(const char*, int*, int*) { return pendingCall("daf_getframesize"), FNK_ERROR_REFUSED; }
fnk_error daf_setframesize(const char*, int, int) { return pendingCall("daf_setframesize"), FNK_ERROR_REFUSED; }
fnk_error daf_getframelocation(const char*, int*, int*) { return pendingCall("daf_getframelocation"), FNK_ERROR_REFUSED; }
fnk_error daf_setframelocation(const char*, int, int) { return pendingCall("daf_setframelocation"), FNK_ERROR_REFUSED; }
// An int and not an fnk_error: the 0 comes back in the same channel as a real state would, so a
// caller has no separate sign that the call was refused.
int daf_getframestate(const char*) { return pendingCall("daf_getframestate"), 0; }
int daf_getframevisibility(const char*) { return pendingCall("daf_getframevisibility"), 0; }
// Showing, hiding, raising or lowering leaves no trace: daf_getframevisibility answers 0 before
// and after.
fnk_error daf_showframe(const char*) { return pendingCall("daf_showframe"), FNK_ERROR_REFUSED; }
fnk_error daf_hideframe(const char*) { return pendingCall("daf_hideframe"), FNK_ERROR_REFUSED; }
fnk_error daf_raiseframe(const char*) { return pendingCall("daf_raiseframe"), FNK_ERROR_REFUSED; }
fnk_error daf_lowerframe(const char*) { return pendingCall("daf_lowerframe"), FNK_ERROR_REFUSED; }
fnk_error daf_refreshframe(const char*) { return pendingCall("daf_refreshframe"), FNK_ERROR_REFUSED; }
fnk_error daf_setframesensitive(const char*, int) { return pendingCall("daf_setframesensitive"), FNK_ERROR_REFUSED; }
fnk_error daf_focusframe(const char*) { return pendingCall("daf_focusframe"), FNK_ERROR_REFUSED; }
fnk_error daf_restoreframe(const char*) { return pendingCall("daf_restoreframe"), FNK_ERROR_REFUSED; }
int daf_isiconic(const char*) { return pendingCall("daf_isiconic"), 0; }
const char* daf_getcurrentframe() { return pendingCall("daf_getcurrentframe"), nullptr; }
// The const on the last pointer marks it as input. Its counterpart below takes a plain void
// pointer as the place for the answer, which is not filled.
fnk_error daf_settooloptionvalue(const char*, const char*, const void*) { return pendingCall("daf_settooloptionvalue"), FNK_ERROR_REFUSED; }
fnk_error daf_gettooloptionvalue(const char*, const char*, void*) { return pendingCall("daf_gettooloptionvalue"), FNK_ERROR_REFUSED; }
void* dau_getframehandle(const char*) { return pendingCall("dau_getframehandle"), nullptr; }
int dau_getdoubleclicktime() { return pendingCall("dau_getdoubleclicktime"), 0; }
fnk_error dau_getscreensize(int*, int*) { return pendingCall("dau_getscreensize"), FNK_ERROR_REFUSED; }
fnk_error dau_getpointer(int*, int*) { return pendingCall("dau_getpointer"), FNK_ERROR_REFUSED; }
fnk_error dau_clickpointer(int) { return pendingCall("dau_clickpointer"), FNK_ERROR_REFUSED; }
// Both arrays belong to the caller and nothing of them is kept. A list filled this way does not
// show up in dad_listgetitems.
fnk_error dad_listsetitems(const char*, const char* const*, const int*, int) { return pendingCall("dad_listsetitems"), FNK_ERROR_REFUSED; }
fnk_error dad_listinsertitems(const char*, const char* const*, const int*, int, int) {
    return pendingCall("dad_listinsertitems"), FNK_ERROR_REFUSED;
}
fnk_error dad_listclearitems(const char*) { return pendingCall("dad_listclearitems"), FNK_ERROR_REFUSED; }
fnk_error dad_listsort(const char*) { return pendingCall("dad_listsort"), FNK_ERROR_REFUSED; }
// The vector is not cleared. One that held {4, 7} before the call still holds {4, 7} after it, so
// a caller who reuses a vector must test the result and not the size.
fnk_error dad_listgetitems(const char*, std::vector<int>*) { return pendingCall("dad_listgetitems"), FNK_ERROR_REFUSED; }
fnk_error dad_listgetselecteditems(const char*, std::vector<int>*) { return pendingCall("dad_listgetselecteditems"), FNK_ERROR_REFUSED; }
fnk_error dad_listgetselectedpos(const char*, std::vector<int>*) { return pendingCall("dad_listgetselectedpos"), FNK_ERROR_REFUSED; }
// The strings are not appended or replaced either, so the output need not have as many entries as
// the count that was passed in.
fnk_error dad_listitemstostrings(const char*, const int*, int, std::vector<std::string>*) {
    return pendingCall("dad_listitemstostrings"), FNK_ERROR_REFUSED;
}
// The int behind the last pointer is left alone, and the refusal is the only sign that no item was
// found for the position.
fnk_error dad_listpostoitem(const char*, int, int*) { return pendingCall("dad_listpostoitem"), FNK_ERROR_REFUSED; }
fnk_error dad_listselectitems(const char*, const int*, int) { return pendingCall("dad_listselectitems"), FNK_ERROR_REFUSED; }
fnk_error dad_listdeselectitems(const char*, const int*, int) { return pendingCall("dad_listdeselectitems"), FNK_ERROR_REFUSED; }
fnk_error dad_listselectpos(const char*, int, int) { return pendingCall("dad_listselectpos"), FNK_ERROR_REFUSED; }
fnk_error dad_tableinsertrow(const char*, int, int, const void*) { return pendingCall("dad_tableinsertrow"), FNK_ERROR_REFUSED; }
// Returns int where dad_tablesetrow returns fnk_error. A loop of the form while
// (dad_tablegetrow(...)) ends before its first round, with the two ints and the row buffer
// unchanged.
int dad_tablegetrow(const char*, int*, int*, void*) { return pendingCall("dad_tablegetrow"), 0; }
int dad_tablegetrowselected(const char*, int*, int*, void*) { return pendingCall("dad_tablegetrowselected"), 0; }
fnk_error dad_tablesetrow(const char*, int, int, const void*) { return pendingCall("dad_tablesetrow"), FNK_ERROR_REFUSED; }
fnk_error dad_tabledeleterow(const char*, int, int, int) { return pendingCall("dad_tabledeleterow"), FNK_ERROR_REFUSED; }
fnk_error dad_tablesetrowselected(const char*, int, int, int, int) { return pendingCall("dad_tablesetrowselected"), FNK_ERROR_REFUSED; }
fnk_error dad_tableshowrow(const char*, int, int) { return pendingCall("dad_tableshowrow"), FNK_ERROR_REFUSED; }
// The comparison function is not called, so nothing is reordered. It takes two positions besides
// the two rows, which means that a comparison written for qsort does not fit this type. The
// parameter names inside the type have no effect for the compiler.
fnk_error dad_tablesort(const char*, int (*)(const void* a, const void* b, int positionA, int positionB)) {
    return pendingCall("dad_tablesort"), FNK_ERROR_REFUSED;
}
fnk_error dad_tablesetsortarrow(const char*, int) { return pendingCall("dad_tablesetsortarrow"), FNK_ERROR_REFUSED; }
// The const char pointer at the end is not copied. The three ints are not checked for range, so a
// negative one is refused in the same way as any other.
fnk_error dad_treeinsertrow(const char*, int, int, int, const char*) { return pendingCall("dad_treeinsertrow"), FNK_ERROR_REFUSED; }
fnk_error dad_treesetrow(const char*, int, int, int, const char*) { return pendingCall("dad_treesetrow"), FNK_ERROR_REFUSED; }
fnk_error dad_treesetrowbitmap(const char*, int, int, int, const char*) { return pendingCall("dad_treesetrowbitmap"), FNK_ERROR_REFUSED; }
fnk_error dad_treesetrowopened(const char*, int, int, int, int) { return pendingCall("dad_treesetrowopened"), FNK_ERROR_REFUSED; }
fnk_error dad_treesetrowselected(const char*, int, int, int, int) { return pendingCall("dad_treesetrowselected"), FNK_ERROR_REFUSED; }
// Takes the state as fnk_treecheckboxstate, while dad_treegetrowchecked hands it out through an
// int pointer. A caller who passes a value from one to the other needs a cast, because an int does
// not convert to an enumeration by itself.
fnk_error dad_treesetrowchecked(const char*, int, int, int, fnk_treecheckboxstate) {
    return pendingCall("dad_treesetrowchecked"), FNK_ERROR_REFUSED;
}
fnk_error dad_treegetrow(const char*, int, int, int, std::string*) { return pendingCall("dad_treegetrow"), FNK_ERROR_REFUSED; }
fnk_error dad_treegetrowopened(const char*, int, int, int, int*) { return pendingCall("dad_treegetrowopened"), FNK_ERROR_REFUSED; }
fnk_error dad_treegetrowchecked(const char*, int, int, int, int*) { return pendingCall("dad_treegetrowchecked"), FNK_ERROR_REFUSED; }
// All four outputs, the three ints and the string, stay unchanged. The string is not emptied, so
// an old text in it is not a sign of a selected row.
fnk_error dad_treegetrowselected(const char*, int*, int*, int*, std::string*) {
    return pendingCall("dad_treegetrowselected"), FNK_ERROR_REFUSED;
}
// Gives the same 0 for every pair of strings, so two different keys can't be told apart by the
// result.
int dad_treefindrow(const char*, const char*) { return pendingCall("dad_treefindrow"), 0; }
fnk_error dad_treedeleterow(const char*, int, int, int, int) { return pendingCall("dad_treedeleterow"), FNK_ERROR_REFUSED; }
// Enabling and disabling both refuse, and dam_isactionenabled answers 0 after either of them.
fnk_error dam_enableaction(const char*) { return pendingCall("dam_enableaction"), FNK_ERROR_REFUSED; }
fnk_error dam_disableaction(const char*) { return pendingCall("dam_disableaction"), FNK_ERROR_REFUSED; }
int dam_isactionenabled(const char*) { return pendingCall("dam_isactionenabled"), 0; }
// The check value travels through the pointer and the return carries only the error. Testing the
// int alone would read whatever the caller put there.
fnk_error dam_getcheckvalue(const char*, int*) { return pendingCall("dam_getcheckvalue"), FNK_ERROR_REFUSED; }
fnk_error dam_setcheckvalue(const char*, int) { return pendingCall("dam_setcheckvalue"), FNK_ERROR_REFUSED; }
fnk_error dam_changemenu(const char*, const char*) { return pendingCall("dam_changemenu"), FNK_ERROR_REFUSED; }
fnk_error dam_settoolbarvisible(const char*, int) { return pendingCall("dam_settoolbarvisible"), FNK_ERROR_REFUSED; }
fnk_error dam_showtoolbars(const char*) { return pendingCall("dam_showtoolbars"), FNK_ERROR_REFUSED; }
fnk_error dam_hidetoolbars(const char*) { return pendingCall("dam_hidetoolbars"), FNK_ERROR_REFUSED; }
fnk_error dam_updatetoolbar(const char*, const char*) { return pendingCall("dam_updatetoolbar"), FNK_ERROR_REFUSED; }
fnk_error dam_attachpopupmenu(const char*, const char*) { return pendingCall("dam_attachpopupmenu"), FNK_ERROR_REFUSED; }
fnk_error dam_detachpopupmenu(const char*) { return pendingCall("dam_detachpopupmenu"), FNK_ERROR_REFUSED; }
// Answers 0 also after dam_attachpopupmenu was called for the same name.
int dam_existpopupmenu(const char*) { return pendingCall("dam_existpopupmenu"), 0; }
fnk_error dau_attachpopupmenu(const char*, const char*) { return pendingCall("dau_attachpopupmenu"), FNK_ERROR_REFUSED; }
fnk_error dau_detachpopupmenu(const char*) { return pendingCall("dau_detachpopupmenu"), FNK_ERROR_REFUSED; }
// Finding and creating both yield 0 here, so the usual sequence of searching first and creating
// when nothing is found ends with 0 as the object as well.
int dao_findobject(int, const char*, const char*, int) { return pendingCall("dao_findobject"), 0; }
// The elements of an initializer_list live only until the end of the caller's full expression. A
// body that wants to keep the attributes has to copy them, not the list.
int dao_createobject(int, const char*, const char*, int, std::initializer_list<da_attr>) { return pendingCall("dao_createobject"), 0; }
fnk_error dao_deleteobject(int) { return pendingCall("dao_deleteobject"), FNK_ERROR_REFUSED; }
fnk_error dao_setattributes(int, std::initializer_list<da_attr>) { return pendingCall("dao_setattributes"), FNK_ERROR_REFUSED; }
fnk_error dao_addattribute(int, const char*, da_value) { return pendingCall("dao_addattribute"), FNK_ERROR_REFUSED; }
// Each da_read in the list is passed over, so no attribute is delivered, not even for the first of
// them. The caller sees a single result for the whole list.
fnk_error dao_getattributes(int, std::initializer_list<da_read>) { return pendingCall("dao_getattributes"), FNK_ERROR_REFUSED; }
fnk_error dao_getobjectname(int, std::string*) { return pendingCall("dao_getobjectname"), FNK_ERROR_REFUSED; }
fnk_error dao_getobjecttype(int, std::string*) { return pendingCall("dao_getobjecttype"), FNK_ERROR_REFUSED; }
// Climbing from parent to parent in a loop that stops at 0 ends after one step.
int dao_getobjectparent(int) { return pendingCall("dao_getobjectparent"), 0; }
fnk_error dao_setobjectparent(int, int, int) { return pendingCall("dao_setobjectparent"), FNK_ERROR_REFUSED; }
// Shows nothing and waits for no one: the 0 comes back at once and does not stand for a button
// that somebody pressed.
int dad_displayquestiondialog(const char*, const char*, const char*, const char*, const char*, const char*, const char*, const char*,
                              const char*, const char*) {
    return pendingCall("dad_displayquestiondialog"), 0;
}
// Here the buttons come as an array with a count instead of separate arguments. The int behind the
// last pointer is not written, so it holds no answer of the user.
int dad_displayquestiondialog_ex(const char*, const char*, const char*, const char*, const char* const*, int, const char*, int*) {
    return pendingCall("dad_displayquestiondialog_ex"), 0;
}
int dad_displayconfirmdialog(const char*, const char*, const char*, const char*, const char*) {
    return pendingCall("dad_displayconfirmdialog"), 0;
}
fnk_error dad_setfileselectionparameters(const char*, const char*, const char*) {
    return pendingCall("dad_setfileselectionparameters"), FNK_ERROR_REFUSED;
}
// The function that would receive the path is not called, so work placed in it does not happen.
// The caller learns this only from the refusal.
fnk_error dad_displayfileselectionbox(const char*, int (*)(const char* path)) {
    return pendingCall("dad_displayfileselectionbox"), FNK_ERROR_REFUSED;
}
// The char buffer gets no terminating zero. A caller who prints it without testing the result
// reads whatever was in it, so it should start out as an empty string.
int dad_directorybrowser(const char*, const char*, char*, int) { return pendingCall("dad_directorybrowser"), 0; }
// As a parameter, uint32_t[16] is just a pointer: the 16 is a note to the reader and the compiler
// does not enforce it. No colour is read from or stored in the array.
int dad_choosecolour(int*, int*, int*, uint32_t[16], int) { return pendingCall("dad_choosecolour"), 0; }
int dad_choosefont(const char*, std::string*, int*, int*, int) { return pendingCall("dad_choosefont"), 0; }
int dad_chooseprinter(const char*, std::string*, std::string*) { return pendingCall("dad_chooseprinter"), 0; }
// No dialog comes up, so dad_setprogresstext and dad_setprogresspos refuse as well, whether or not
// they are called between display and delete.
fnk_error dad_displayprogressdialog(const char*, const char*, const char*, const char*, const char*, int) {
    return pendingCall("dad_displayprogressdialog"), FNK_ERROR_REFUSED;
}
fnk_error dad_displayprogressmarquee(const char*, const char*, const char*) {
    return pendingCall("dad_displayprogressmarquee"), FNK_ERROR_REFUSED;
}
fnk_error dad_deleteprogressdialog() { return pendingCall("dad_deleteprogressdialog"), FNK_ERROR_REFUSED; }
fnk_error dad_setprogresstext(int, const char*) { return pendingCall("dad_setprogresstext"), FNK_ERROR_REFUSED; }
fnk_error dad_setprogresspos(int, int) { return pendingCall("dad_setprogresspos"), FNK_ERROR_REFUSED; }
// Gives the same 0 on each call. A loop that waits for this status to change would not end through
// it.
int dad_getprogressdialogstatus() { return pendingCall("dad_getprogressdialogstatus"), 0; }
// The one text getter that does not return nullptr: it gives the key back, so das_getstring("OK")
// yields "OK" and callers have something to show. It is the caller's own pointer and not a copy,
// valid only as long as the key is. A null key comes back as null.
const char* das_getstring(const char* key) { return pendingCall("das_getstring"), key; }
// The callback is not run for any object, so a caller who counts or collects in it ends with
// nothing.
fnk_error das_readail(const char*, int (*)(int object, const char* name)) { return pendingCall("das_readail"), FNK_ERROR_REFUSED; }
fnk_error das_setcurrentlanguage(const char*, int) { return pendingCall("das_setcurrentlanguage"), FNK_ERROR_REFUSED; }
const char* das_getcurrentlanguage() { return pendingCall("das_getcurrentlanguage"), nullptr; }
// Neither of the two functions is stored, so das_getregistryvalue does not turn to them later.
fnk_error das_initregistry(const char*, int (*)(const char* key, const char* name, int type, void* out, const void* standard),
                           int (*)(const char* key)) {
    return pendingCall("das_initregistry"), FNK_ERROR_REFUSED;
}
// The value behind the last pointer is not copied to the output before it. A caller who needs a
// usable value after a refusal has to set it beforehand.
fnk_error das_getregistryvalue(const char*, const char*, int, void*, const void*) {
    return pendingCall("das_getregistryvalue"), FNK_ERROR_REFUSED;
}
fnk_error das_setregistryvalue(const char*, const char*, int, const void*) {
    return pendingCall("das_setregistryvalue"), FNK_ERROR_REFUSED;
}
const char* das_setregistrybranch(const char*) { return pendingCall("das_setregistrybranch"), nullptr; }
// The text does not reach the clipboard, and das_getclipboardtext returns nullptr and not the text
// that was passed in here.
fnk_error das_setclipboardtext(const char*) { return pendingCall("das_setclipboardtext"), FNK_ERROR_REFUSED; }
const char* das_getclipboardtext() { return pendingCall("das_getclipboardtext"), nullptr; }
fnk_error dau_addresourcedirectory(const char*) { return pendingCall("dau_addresourcedirectory"), FNK_ERROR_REFUSED; }
fnk_error dau_addresourcefile(const char*) { return pendingCall("dau_addresourcefile"), FNK_ERROR_REFUSED; }
int dau_loadbitmap(const char*, const char*) { return pendingCall("dau_loadbitmap"), 0; }
// The pixels are not read, so the two ints are not checked against the length of the array.
int dau_createbitmap(const char*, int, int, const uint32_t*) { return pendingCall("dau_createbitmap"), 0; }
void* dau_gethinstance() { return pendingCall("dau_gethinstance"), nullptr; }
fnk_error das_setidlehandler(void (*)(), int) { return pendingCall("das_setidlehandler"), FNK_ERROR_REFUSED; }
// There is no loop: control comes straight back with 0, and the code after the call runs at once.
// Callers who free things behind the main loop reach that point without any event having been
// handled.
int das_mainloop() { return pendingCall("das_mainloop"), 0; }
int das_processevents(int) { return pendingCall("das_processevents"), 0; }
// Does not end the process by itself. The statements that follow the call are still executed, so a
// caller must not count on it as a point of no return.
int das_exit(int) { return pendingCall("das_exit"), 0; }
// The function and its data pointer are both dropped, so the timer never fires and the data is not
// used later. The 0 is the same for each call and can't tell two timers apart when it is passed to
// das_killtimer.
int das_settimer(int, void (*)(void*), void*) { return pendingCall("das_settimer"), 0; }
fnk_error das_killtimer(int) { return pendingCall("das_killtimer"), FNK_ERROR_REFUSED; }
// This and the other registrations up to das_sethelpcallback forget the function they are given.
// Nothing has to be unregistered, and passing nullptr gives the same refusal as passing a handler.
fnk_error das_seteventcallback(int (*)(fnk_event_t* event)) { return pendingCall("das_seteventcallback"), FNK_ERROR_REFUSED; }
fnk_error das_setscrollhandler(int (*)(const char* workarea, int code)) { return pendingCall("das_setscrollhandler"), FNK_ERROR_REFUSED; }
fnk_error das_setframedeletedcallback(int (*)(const char* frame)) { return pendingCall("das_setframedeletedcallback"), FNK_ERROR_REFUSED; }
fnk_error das_settoolbardisplayedcallback(int (*)(const char* toolbar)) {
    return pendingCall("das_settoolbardisplayedcallback"), FNK_ERROR_REFUSED;
}
fnk_error das_settoolbardeletedcallback(int (*)(const char* toolbar)) {
    return pendingCall("das_settoolbardeletedcallback"), FNK_ERROR_REFUSED;
}
// Inside the function type, point[3] is the same as a pointer to const double. A handler declared
// with a pointer therefore fits too, and the length 3 is not enforced.
fnk_error das_setpickcallback(int (*)(const char* workarea, const double point[3], int button, int keys)) {
    return pendingCall("das_setpickcallback"), FNK_ERROR_REFUSED;
}
fnk_error das_setpopupmenucallback(int (*)(fnk_popup_event_t* event)) { return pendingCall("das_setpopupmenucallback"), FNK_ERROR_REFUSED; }
fnk_error das_setmenuentrycallback(int (*)(const char* menu, const char* entry)) {
    return pendingCall("das_setmenuentrycallback"), FNK_ERROR_REFUSED;
}
// A handler must match all six strings in number and type, though only the types count. The names
// show which argument is which, and that is easy to mix up as they share one type.
fnk_error das_sethelpcallback(int (*)(const char* function, const char* parameter, const char* topic, const char* dialog,
                                      const char* keyword, const char* helpparameter)) {
    return pendingCall("das_sethelpcallback"), FNK_ERROR_REFUSED;
}
fnk_error dah_loadtooltips(const char*) { return pendingCall("dah_loadtooltips"), FNK_ERROR_REFUSED; }
fnk_error dah_showtooltips(int) { return pendingCall("dah_showtooltips"), FNK_ERROR_REFUSED; }
fnk_error das_settolerance(int) { return pendingCall("das_settolerance"), FNK_ERROR_REFUSED; }
fnk_error das_setexposecursor(int) { return pendingCall("das_setexposecursor"), FNK_ERROR_REFUSED; }
fnk_error das_setwaitcursor(int) { return pendingCall("das_setwaitcursor"), FNK_ERROR_REFUSED; }
fnk_error das_clearselection() { return pendingCall("das_clearselection"), FNK_ERROR_REFUSED; }
// dau_getinpan still returns 0 after dau_setinpan(1), so code that saves the flag, sets it and
// restores it later always restores 0.
fnk_error dau_setinpan(int) { return pendingCall("dau_setinpan"), FNK_ERROR_REFUSED; }
int dau_getinpan() { return pendingCall("dau_getinpan"), 0; }
fnk_error dau_setformatcbbehaviour(int) { return pendingCall("dau_setformatcbbehaviour"), FNK_ERROR_REFUSED; }
fnk_error dau_mdizoomparent(int) { return pendingCall("dau_mdizoomparent"), FNK_ERROR_REFUSED; }
// Returns 0 for every name. As the other calls on work areas do not depend on it, they answer in
// the same way whether or not this one came first.
int daw_createworkarea(const char*, const char*, const int[4], const char*, const char*) { return pendingCall("daw_createworkarea"), 0; }
fnk_error daw_displayworkarea(const char*, const double[4]) { return pendingCall("daw_displayworkarea"), FNK_ERROR_REFUSED; }
fnk_error daw_deleteworkarea(const char*) { return pendingCall("daw_deleteworkarea"), FNK_ERROR_REFUSED; }
int daw_getworkareastate(const char*) { return pendingCall("daw_getworkareastate"), 0; }
fnk_error daw_connectworkarea(const char*, const char*, const char*, int) { return pendingCall("daw_connectworkarea"), FNK_ERROR_REFUSED; }
fnk_error daw_setworkarearesizetype(const char*, int) { return pendingCall("daw_setworkarearesizetype"), FNK_ERROR_REFUSED; }
// The four doubles are not written. Callers who read the coordinates, change them and set them
// again need to test this result first, or they pass on undefined numbers.
fnk_error daw_getworkareacoordinates(const char*, double[4]) { return pendingCall("daw_getworkareacoordinates"), FNK_ERROR_REFUSED; }
fnk_error daw_setworkareacoordinates(const char*, const double[4]) { return pendingCall("daw_setworkareacoordinates"), FNK_ERROR_REFUSED; }
fnk_error daw_getoriginal(const char*, double[4]) { return pendingCall("daw_getoriginal"), FNK_ERROR_REFUSED; }
fnk_error daw_setoriginal(const char*, const double[4]) { return pendingCall("daw_setoriginal"), FNK_ERROR_REFUSED; }
// Nothing is stored, so daw_swapprevious has nothing to swap and refuses in either order of the
// two calls.
fnk_error daw_storeprevious(const char*) { return pendingCall("daw_storeprevious"), FNK_ERROR_REFUSED; }
fnk_error daw_swapprevious(const char*) { return pendingCall("daw_swapprevious"), FNK_ERROR_REFUSED; }
fnk_error daw_getworkareasize(const char*, int*, int*) { return pendingCall("daw_getworkareasize"), FNK_ERROR_REFUSED; }
const char* daw_getworkareaworld(const char*) { return pendingCall("daw_getworkareaworld"), nullptr; }
// A null pointer needs only a declaration of the type, so this body does without the definition of
// dxkwindow_s. A caller must test it before reaching through it.
dxkwindow_s* daw_getworkareapointer(const char*) { return pendingCall("daw_getworkareapointer"), nullptr; }
dxkworld_s* daw_getworldpointer(const char*) { return pendingCall("daw_getworldpointer"), nullptr; }
fnk_error daw_setcurrentworld(const char*) { return pendingCall("daw_setcurrentworld"), FNK_ERROR_REFUSED; }
const char* daw_getcurrentworld() { return pendingCall("daw_getcurrentworld"), nullptr; }
fnk_error daw_clearworld(const char*) { return pendingCall("daw_clearworld"), FNK_ERROR_REFUSED; }
fnk_error daw_redrawworld(const char*) { return pendingCall("daw_redrawworld"), FNK_ERROR_REFUSED; }
fnk_error daw_sethorizontalscrollbar(const char*, int, int, int, double) {
    return pendingCall("daw_sethorizontalscrollbar"), FNK_ERROR_REFUSED;
}
// The outputs come in the same order as the inputs of daw_sethorizontalscrollbar, three ints and a
// double, but none of them is filled with what was set.
fnk_error daw_gethorizontalscrollbar(const char*, int*, int*, int*, double*) {
    return pendingCall("daw_gethorizontalscrollbar"), FNK_ERROR_REFUSED;
}
fnk_error daw_setverticalscrollbar(const char*, int, int, int, double) {
    return pendingCall("daw_setverticalscrollbar"), FNK_ERROR_REFUSED;
}
fnk_error daw_getverticalscrollbar(const char*, int*, int*, int*, double*) {
    return pendingCall("daw_getverticalscrollbar"), FNK_ERROR_REFUSED;
}
fnk_error daw_mdi_activate(const char*) { return pendingCall("daw_mdi_activate"), FNK_ERROR_REFUSED; }
fnk_error daw_mdi_cascade() { return pendingCall("daw_mdi_cascade"), FNK_ERROR_REFUSED; }
fnk_error daw_mdi_tile() { return pendingCall("daw_mdi_tile"), FNK_ERROR_REFUSED; }
fnk_error daw_mdi_setmaximized(int) { return pendingCall("daw_mdi_setmaximized"), FNK_ERROR_REFUSED; }
const char* dau_getactiveworkareaname() { return pendingCall("dau_getactiveworkareaname"), nullptr; }
// Gives no frame for any name. dau_getextframeinterface does not look at the frame it is given, so
// chaining the two ends in nullptr without reading through the null pointer.
CDawFrame* dau_getworkareaframeptr(const char*) { return pendingCall("dau_getworkareaframeptr"), nullptr; }
CDawFrame* dau_getsubframeptr(const char*, const char*) { return pendingCall("dau_getsubframeptr"), nullptr; }
CDawExternalFrame* dau_getextframeinterface(CDawFrame*, int) { return pendingCall("dau_getextframeinterface"), nullptr; }
// Every code maps to 0, so different keys become equal after the conversion.
int KitKeyFromVirtual(int) { return pendingCall("KitKeyFromVirtual"), 0; }
namespace fenestra::drive {
// In the functions that return bool, the 0 converts to false. A caller who ignores the result does
// not notice that no button was pressed.
bool PressButton(std::string_view, std::string_view) { return pendingCall("PressButton"), 0; }
bool SetCheck(std::string_view, std::string_view, bool) { return pendingCall("SetCheck"), 0; }
bool Type(std::string_view, std::string_view, std::string_view) { return pendingCall("Type"), 0; }
bool Choose(std::string_view, std::string_view, std::string_view) { return pendingCall("Choose"), 0; }
// The vector is taken by value: a caller's named vector is copied for the call unless it is moved
// in, and in either case its contents are not used.
bool SelectRows(std::string_view, std::string_view, std::vector<int>, int) { return pendingCall("SelectRows"), 0; }
bool ActivateRow(std::string_view, std::string_view, int) { return pendingCall("ActivateRow"), 0; }
bool EditCell(std::string_view, std::string_view, int, std::string_view, std::string_view) { return pendingCall("EditCell"), 0; }
bool PressHeader(std::string_view, std::string_view, std::string_view) { return pendingCall("PressHeader"), 0; }
bool SelectTreeRow(std::string_view, std::string_view, int) { return pendingCall("SelectTreeRow"), 0; }
bool OpenTreeRow(std::string_view, std::string_view, int, bool) { return pendingCall("OpenTreeRow"), 0; }
bool CheckTreeRow(std::string_view, std::string_view, int, bool) { return pendingCall("CheckTreeRow"), 0; }
bool EditTreeRow(std::string_view, std::string_view, int, std::string_view) { return pendingCall("EditTreeRow"), 0; }
bool DragScale(std::string_view, std::string_view, int) { return pendingCall("DragScale"), 0; }
bool ShowTab(std::string_view, std::string_view) { return pendingCall("ShowTab"), 0; }
bool CloseFrame(std::string_view) { return pendingCall("CloseFrame"), 0; }
bool RunAction(std::string_view) { return pendingCall("RunAction"), 0; }
bool PressToolButton(std::string_view, std::string_view) { return pendingCall("PressToolButton"), 0; }
bool DoubleClickToolButton(std::string_view, std::string_view) { return pendingCall("DoubleClickToolButton"), 0; }
bool SetToolOption(std::string_view, std::string_view, std::string_view) { return pendingCall("SetToolOption"), 0; }
bool ChooseMenu(std::string_view, std::string_view) { return pendingCall("ChooseMenu"), 0; }
// The empty vector is written out because 0 after the comma would not convert to one: the
// constructor that takes a size is explicit. An empty list is also what a popup without entries
// would give, so the result alone does not tell the two apart.
std::vector<std::string> OpenPopup(std::string_view, std::string_view) { return pendingCall("OpenPopup"), std::vector<std::string>(); }
bool ChoosePopup(std::string_view) { return pendingCall("ChoosePopup"), 0; }
bool Click(std::string_view, double, double, int, int) { return pendingCall("Click"), 0; }
bool DoubleClick(std::string_view, double, double, int, int) { return pendingCall("DoubleClick"), 0; }
bool Drag(std::string_view, double, double, double, double, int, int) { return pendingCall("Drag"), 0; }
bool Pick(std::string_view, double, double, double, int, int) { return pendingCall("Pick"), 0; }
bool Pointer(std::string_view, const PointerInput_s&) { return pendingCall("Pointer"), 0; }
bool Key(int, bool) { return pendingCall("Key"), 0; }
// No answer is queued for a later dialog. UnusedAnswers therefore returns 0 however many answers
// were given, which is no proof that they were used.
void Answer(std::string_view, int) { pendingCall("Answer"); }
void AnswerFile(std::string_view, std::string) { pendingCall("AnswerFile"); }
void AnswerColour(std::string_view, int, int, int) { pendingCall("AnswerColour"); }
void AnswerFont(std::string_view, std::string, int, bool) { pendingCall("AnswerFont"); }
void AnswerPrinter(std::string_view, std::string) { pendingCall("AnswerPrinter"); }
int UnusedAnswers() { return pendingCall("UnusedAnswers"), 0; }
void Idle(int) { pendingCall("Idle"); }
// The function is taken by value and destroyed without having been run. Whatever it captured is
// released with it, so a caller who waits for its effect would wait in vain.
void Post(std::function<void()>) { pendingCall("Post"); }
// An empty std::string and not a null pointer, so callers may use the result without a test, but
// can't tell a field without text from a call that did nothing.
std::string Text(std::string_view, std::string_view) { return pendingCall("Text"), std::string(); }
std::string Dump(std::string_view) { return pendingCall("Dump"), std::string(); }
// Run_e() is the value-initialised result, which for an enumeration is zero, whatever enumerator
// has that value. Nothing is written through the Value_t pointer.
Run_e Run(const Operation_s&, Value_t*) { return pendingCall("Run"), Run_e(); }
}  // namespace fenestra::drive
namespace fenestra {
// The pointer is not kept, so the observer is not called from here and may end its life without
// Detach. Ownership stays with the caller.
void Attach(Observer_i*) { pendingCall("Attach"); }
void Detach(Observer_i*) { pendingCall("Detach"); }
}  // namespace fenestra
namespace fenestra::drive {
// Reports when the object is made and not when it goes, so each constructed Hurry gives one call
// to pendingCall and not two.
Hurry::Hurry() { pendingCall("Hurry"); }
Hurry::~Hurry() {}
}  // namespace fenestra::drive
// The one member of this class that calls pendingCall, under the class name and not its own. The
// cast to void names workarea without using its value, a common way to keep compilers from warning
// about something unused. The handler is not stored, so no event reaches it.
void CDawExternalFrame::SetEventHandler(IDawEventHandler*) { (void)workarea, pendingCall("CDawExternalFrame"); }
// Returns false without a report. GetWindow gives nullptr before and after it, so the two agree
// that there is no window.
bool CDawExternalFrame::CreateWindow(const char*, unsigned, const char*) { return false; }
void* CDawExternalFrame::GetWindow() { return nullptr; }
void CDawExternalFrame::Show() {}
// Writes all four numbers, unlike most functions here with outputs, so a caller gets an empty
// rectangle and any width or height computed as a difference is 0. The array must have room for
// four ints, and a null pointer is not caught.
void CDawExternalFrame::GetClientRect(int rectangle[4]) { rectangle[0] = rectangle[1] = rectangle[2] = rectangle[3] = 0; }
// Marks nothing for redrawing: Validate and Update are empty too, so no order of these three leads
// to a paint event.
void CDawExternalFrame::Invalidate(const int*) {}
void CDawExternalFrame::Validate(const int*) {}
// Returns 1 and not 0, but leaves both the int and the rectangle unwritten. The same holds for the
// rectangle in GetUpdateRect, which has no result to test.
int CDawExternalFrame::GetUpdateRegion(int*, int[4]) { return 1; }
void CDawExternalFrame::GetUpdateRect(int, int[4]) {}
void CDawExternalFrame::Update() {}
// The same 0 for any argument, and no timer event follows, as the handler from SetEventHandler is
// not kept.
int CDawExternalFrame::SetTimer(int) { return 0; }
void CDawExternalFrame::SetCursor(int) {}
namespace fenestra::ail {
// Finds nothing for any key and does so without a report, so callers must be ready for nullptr
// before they read the string. It matches the Parse below, which produces no objects to search.
const std::string* Object_s::Find(std::string_view) const { return nullptr; }
// Leaves the vector and the string as they were. After false, the string holds no message unless
// the caller put one there, and objects from an earlier call would still be in the vector.
bool Parse(std::string_view, std::vector<Object_s>&, std::string&) { return pendingCall("Parse"), false; }
}  // namespace fenestra::ail
