/*
 * Calls a long list of library functions with zeros, null pointers and empty objects, to show that
 * missing arguments do no harm. CallEmpty takes the parameter types from the function's own
 * signature, so an entry is just a name and adapts when parameters change. Functions that return
 * fnk_error must refuse; for the rest it is enough that the call returns. The calls run one after
 * another in a single test, without a dialog being set up first, and a wrong status is reported
 * without stopping those that follow.
 */
#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "kit.h"

namespace {

// Calls the function with 0 and null everywhere. Answers of 0 mean success only for the status type.
template <class R, class... A>
void CallEmpty(const char* name, R (*function)(A...)) {
    // The branch is chosen while compiling and the other one is dropped, which matters because a
    // function returning void could not stand inside EXPECT_EQ. A{} is 0 for numbers, nullptr for
    // pointers and a default object for classes. Default arguments play no part, since a function
    // pointer does not carry them.
    if constexpr (std::is_same_v<R, fnk_error>)
        EXPECT_EQ(function(A{}...), FNK_ERROR_REFUSED) << name;
    else
        function(A{}...);
}
// A macro, because the name is needed both as the function and as text for the failure message. An
// overloaded function could not be passed this way, since its signature would be ambiguous.
#define EMPTY(function) CallEmpty(#function, function)

}  // namespace

TEST_F(Kit, NothingFallsOverMissingNames) {
    EMPTY(dao_findobject);
    EMPTY(dao_deleteobject);
    EMPTY(dao_getobjectname);
    EMPTY(dao_getobjecttype);
    EMPTY(dao_getobjectparent);
    EMPTY(dao_setobjectparent);
    EMPTY(dad_displaydialog);
    EMPTY(dad_displaydialogrecords);
    EMPTY(dad_displaydialogbar);
    EMPTY(dad_deletedialog);
    EMPTY(dad_getdialogstate);
    EMPTY(dad_setcurrentdialog);
    // Takes no parameters, so the pack is empty and this is a plain call. Its answer is a text and
    // goes unchecked.
    EMPTY(dad_getcurrentdialog);
    EMPTY(dad_getcurrentfield);
    EMPTY(dad_existfield);
    EMPTY(dad_getfieldsize);
    EMPTY(dad_getfieldvalue);
    EMPTY(dad_setfieldvalue);
    EMPTY(dad_getfieldvalues);
    EMPTY(dad_setfieldvalues);
    EMPTY(dad_getfieldattribute);
    EMPTY(dad_setfieldattribute);
    EMPTY(dad_setfieldgroupattribute);
    EMPTY(dad_setfieldvisible);
    EMPTY(dad_getfieldvisible);
    EMPTY(dad_selectfield);
    EMPTY(dad_labeltext);
    EMPTY(dad_setdefaultbutton);
    EMPTY(dad_settabbeditem);
    EMPTY(dad_gettabbeditem);
    EMPTY(dad_setoptionmenulistint);
    EMPTY(dad_setoptionmenuliststring);
    EMPTY(dad_textadd);
    EMPTY(dad_textgetselection);
    EMPTY(dau_getdialoghandle);
    EMPTY(dad_listsetitems);
    EMPTY(dad_listinsertitems);
    EMPTY(dad_listclearitems);
    EMPTY(dad_listsort);
    EMPTY(dad_listgetitems);
    EMPTY(dad_listgetselecteditems);
    EMPTY(dad_listgetselectedpos);
    EMPTY(dad_listitemstostrings);
    EMPTY(dad_listpostoitem);
    EMPTY(dad_listselectitems);
    EMPTY(dad_listdeselectitems);
    EMPTY(dad_listselectpos);
    // Key 0 and position 0 are ordinary values here, a free key at the end of the table, so what
    // has to be caught is the missing field name or row.
    EMPTY(dad_tableinsertrow);
    EMPTY(dad_tablegetrow);
    EMPTY(dad_tablegetrowselected);
    EMPTY(dad_tablesetrow);
    EMPTY(dad_tabledeleterow);
    EMPTY(dad_tablesetrowselected);
    EMPTY(dad_tableshowrow);
    // The comparison function is null here as well.
    EMPTY(dad_tablesort);
    EMPTY(dad_tablesetsortarrow);
    EMPTY(dad_treeinsertrow);
    EMPTY(dad_treesetrow);
    EMPTY(dad_treesetrowbitmap);
    EMPTY(dad_treesetrowopened);
    EMPTY(dad_treesetrowselected);
    EMPTY(dad_treesetrowchecked);
    EMPTY(dad_treegetrow);
    EMPTY(dad_treegetrowopened);
    EMPTY(dad_treegetrowchecked);
    EMPTY(dad_treegetrowselected);
    EMPTY(dad_treefindrow);
    EMPTY(dad_treedeleterow);
    EMPTY(daf_displayhostedmdiframe);
    EMPTY(daf_setframetitle);
    EMPTY(daf_getframetitle);
    EMPTY(daf_setstatusbartext);
    EMPTY(daf_getstatusbartext);
    EMPTY(daf_getframesize);
    EMPTY(daf_setframesize);
    EMPTY(daf_getframelocation);
    EMPTY(daf_setframelocation);
    EMPTY(daf_getframestate);
    EMPTY(daf_showframe);
    EMPTY(daf_hideframe);
    EMPTY(daf_raiseframe);
    EMPTY(daf_lowerframe);
    EMPTY(daf_refreshframe);
    EMPTY(daf_focusframe);
    EMPTY(daf_restoreframe);
    EMPTY(daf_isiconic);
    EMPTY(daf_settooloptionvalue);
    EMPTY(daf_gettooloptionvalue);
    EMPTY(dau_getframehandle);
    EMPTY(dau_getscreensize);
    EMPTY(dau_clickpointer);
    EMPTY(dam_enableaction);
    EMPTY(dam_disableaction);
    EMPTY(dam_isactionenabled);
    EMPTY(dam_getcheckvalue);
    EMPTY(dam_setcheckvalue);
    EMPTY(dam_changemenu);
    EMPTY(dam_settoolbarvisible);
    EMPTY(dam_showtoolbars);
    EMPTY(dam_hidetoolbars);
    EMPTY(dam_updatetoolbar);
    EMPTY(dam_attachpopupmenu);
    EMPTY(dam_detachpopupmenu);
    EMPTY(dam_existpopupmenu);
    EMPTY(daw_createworkarea);
    EMPTY(daw_displayworkarea);
    EMPTY(daw_deleteworkarea);
    EMPTY(daw_getworkareastate);
    EMPTY(daw_connectworkarea);
    EMPTY(daw_setworkarearesizetype);
    EMPTY(daw_getworkareacoordinates);
    EMPTY(daw_setworkareacoordinates);
    EMPTY(daw_getoriginal);
    EMPTY(daw_setoriginal);
    EMPTY(daw_storeprevious);
    EMPTY(daw_swapprevious);
    EMPTY(daw_getworkareasize);
    EMPTY(daw_getworkareaworld);
    EMPTY(daw_getworkareapointer);
    EMPTY(daw_getworldpointer);
    EMPTY(daw_setcurrentworld);
    EMPTY(daw_clearworld);
    EMPTY(daw_redrawworld);
    EMPTY(daw_sethorizontalscrollbar);
    EMPTY(daw_gethorizontalscrollbar);
    EMPTY(daw_mdi_activate);
    EMPTY(dau_getworkareaframeptr);
    EMPTY(dau_getsubframeptr);
    EMPTY(dau_getextframeinterface);
    EMPTY(das_startaction);
    EMPTY(das_startcommand);
    EMPTY(das_sendmessage);
    EMPTY(das_settransitioncase);
    EMPTY(das_registercsharpdll);
    EMPTY(das_getstring);
    EMPTY(das_readail);
    EMPTY(das_setcurrentlanguage);
    EMPTY(das_getregistryvalue);
    EMPTY(das_setregistryvalue);
    EMPTY(das_setclipboardtext);
    EMPTY(dau_addresourcedirectory);
    EMPTY(dau_addresourcefile);
    EMPTY(dau_loadbitmap);
    EMPTY(dau_createbitmap);
    // The function to call is null here, and the next entry names timer 0.
    EMPTY(das_settimer);
    EMPTY(das_killtimer);
    EMPTY(dah_loadtooltips);
}
