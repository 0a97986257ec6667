#pragma once

// The one road from the model library back into the application. The application derives its callback object from ModelCB_i, registers
// it at start-up and overrides what it serves; each body here is the answer without an application.
//
// Called on the user-interface thread, from inside a call into the library. A callback may ask the model anything and may draw; only the
// operations of components and plug-ins may change the model. No exception may leave it. Where nothing else is said, 1 is done, 0 not.

#include <cstdint>
#include <limits>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/record.h"
#include "geometry/plain.h"
#include "voluma/solid.h"

struct applView_t;
struct db_applwindow_s;
struct db_joint_c_tag;
struct db_macro_c_tag;
struct macroInput_t;
struct macroInputRecord_t;
struct macroParamList_t;

namespace model {

struct GridViewRequest_s;  // "corpa/model/views.h"
struct PluginArguments_s;  // "corpa/model/definitions.h"

struct DrawnObject_s {  // what an object looks like; global millimetres
    struct Line_s {
        Vector_c a, b;
        int lineType = 1;
        int piece = 0;  // for picking: which piece of the object
    };
    struct Text_s {
        Vector_c at;
        double height = 0;
        std::string text;
    };
    struct Symbol_s {
        Vector_c at;
        int number = 0;
    };
    int id = 0, type = 0;
    int world = 0;   // 0: the 2-D view that is being drawn
    int colour = 0;  // 0: the object's own
    std::vector<solids::Solid_t> solids;
    std::vector<Line_s> lines;
    std::vector<Text_s> texts;
    std::vector<Symbol_s> symbols;
};

struct LegacyViewFilter_s {  // the object filter of views in old models: a bit for each criterion, with its text
    unsigned enabled = 0, negated = 0;
    std::map<unsigned, std::string> values;      // by bit
    std::map<unsigned, std::string> attributes;  // names of user attributes, bits 0x2000 to 0x10000
};

struct ClashRecord_s {
    int first = 0, second = 0, firstSub = 0, secondSub = 0, kind = 0;
    double value = 0;
};

class ModelCB_i {
public:
    virtual ~ModelCB_i() = default;

    static bool RegisterModelCB(ModelCB_i*);  // kept for the life of the process, never deleted; false for null
    static bool IsRegistered();

    // Redraw. UnplotObject, then PlotObject, come for every changed record of any type and for what depends on it: lists of phases, lots
    // and grids follow the model through them. FlushRedraw is last, once for each commit. Objects that only got another number are left
    // out while ShowsNumbers says that no view would show it.
    virtual int PlotObject(int /*id*/, int /*type*/, bool /*boxKnown*/, const geometry::Extrema_c*) { return 1; }
    virtual int UnplotObject(int /*id*/, int /*type*/) { return 1; }  // the record of a deleted object is already gone
    virtual int UnplotObjectNow(int /*id*/) { return 1; }             // before an identifier disappears for good
    virtual int FlushRedraw() { return 1; }
    virtual bool ShowsNumbers() { return true; }
    virtual int ExchangeRedrawQueueEnabled(int /*on*/) { return 1; }  // the previous value
    virtual int RedrawObjectsOfRecord(int /*id*/) { return 1; }
    virtual void RedrawObjects() {}
    // Mode 0 undo, 1 redo, 2 an ordinary change; event 1 inserted (only `now`), 2 changed, 3 deleted (only `old`).
    virtual int ViewRowChanged(const applView_t* /*old*/, const applView_t* /*now*/, int /*mode*/, int /*event*/) { return 0; }
    virtual int WindowRowChanged(const db_applwindow_s* /*now*/, const db_applwindow_s* /*old*/) { return 0; }  // the new row first
    virtual void InvalidateViewRecordCache() {}
    virtual int SetComparisonDisplay(int /*on*/) { return 0; }
    virtual int DrawObject(const DrawnObject_s&) { return 0; }  // the one way in which the library draws; 1 drawn

    // Components. What a component made is deleted before it runs, and comes back when the answer is 0 or less.
    virtual int ExecuteJoint(db_joint_c_tag&) { return 0; }
    virtual int RunJointInModel(db_macro_c_tag&) { return 0; }
    virtual int ConstructJoint(db_joint_c_tag&, int /*mode*/) { return 0; }  // fills a fresh record from the dialog values
    virtual int ApplyJointDialogToJoint(db_joint_c_tag&) { return 0; }
    virtual int ApplyEditorValuesToComponent(int /*id*/) { return 0; }
    virtual int ApplyCurrentPartDialog(int /*id*/) { return 0; }
    virtual int JointDialogValueToJoint(db_joint_c_tag&, const std::string& /*name*/, int /*type*/, const store::Value_t&, int /*layer*/) {
        return 1;
    }
    virtual int JointDialogValueToModel(int /*id*/, const std::string& /*name*/, int /*type*/, const store::Value_t&, int /*layer*/) {
        return 1;
    }
    virtual int LoadObjectAttributes(store::Record_s&, const std::string& /*dialogOrFile*/) { return 0; }
    virtual int SelectJointDialogClass(int /*number*/) { return 0; }
    virtual int IsCustomComponentEditorOpen() { return 0; }
    virtual int GetEditedCustomComponent() { return 0; }
    virtual int GetEditedConnectionId() { return 0; }
    virtual int GetConnectionEditState() { return 0; }

    // The one input buffer and parameter list of component commands.
    virtual macroInput_t& MacroInputBuffer();
    virtual macroInput_t& MacroInputClear();
    virtual int MacroInputCount(const macroInput_t&) { return 0; }
    virtual int MacroInputGet(const macroInput_t&, int /*i, from 1*/, macroInputRecord_t&) { return 0; }
    virtual int MacroInputAddPoint(const Vector_c&) { return 0; }
    virtual int MacroInputAddPoints(int /*n*/, const Vector_c*) { return 0; }
    virtual int MacroInputRecordSet(macroInput_t&, int /*n*/, const int* /*first*/, const int* /*second*/, int /*kind*/) { return 0; }
    virtual macroParamList_t& MacroParamListFree();  // emptied
    virtual int MacroParamListCount(const macroParamList_t*) { return 0; }
    virtual const char* MacroParamName(const macroParamList_t*, int /*i*/) { return nullptr; }
    virtual const char* MacroParamString(const macroParamList_t*, int /*i*/) { return nullptr; }
    virtual double MacroParamDouble(const macroParamList_t*, int /*i*/) { return -2147483648.0; }
    virtual int MacroParamInteger(const macroParamList_t*, int /*i*/) { return std::numeric_limits<int>::min(); }
    virtual int MacroParamType(const macroParamList_t*, int /*i*/) { return -1; }
    virtual int MacroParamSetString(macroParamList_t&, const std::string& /*name*/, const std::string& /*text*/) { return 0; }
    virtual int MacroParamSetDouble(macroParamList_t&, const std::string& /*name*/, double) { return 0; }
    virtual int MacroParamSetInteger(macroParamList_t&, const std::string& /*name*/, int) { return 0; }

    // Plug-ins
    virtual int StartPlugin(const std::string& /*name*/, const PluginArguments_s&) { return 0; }  // what the plug-in reports
    virtual int StartPendingPlugin() { return 0; }
    virtual int RestoreCurrentPlugin() { return 0; }
    virtual bool ClearCurrentPlugin() { return true; }
    virtual int RunPluginOrMacro(int, const std::string& /*name*/, int) { return 0; }
    virtual bool IsPluginName(const std::string&) { return false; }
    virtual int GetPluginFlag(const std::string& /*name*/) { return 0; }
    virtual bool GetObjectPluginName(int /*id*/, std::string&) { return false; }
    virtual bool IsSimplePluginObject(int /*id*/) { return false; }
    virtual int LoadPluginAttributeFile(const std::string& /*dialog*/, const std::string& /*file*/, int) { return 0; }
    virtual int AddStateFlags(unsigned) { return 1; }  // the status word of a component: cleared before it runs, read after it
    virtual int ClearStateFlags() { return 1; }
    virtual unsigned GetStateFlags() { return 0; }
    virtual std::string GetStateReason() { return {}; }                    // what it has told the user about its warning or failure
    virtual int AddStateWarning(const std::string& /*key*/) { return 0; }  // of the group "joint"
    virtual int RunDesignLink(int /*component*/, const std::string& /*assembly*/, const std::string& /*method*/, bool /*force*/) {
        return 3;
    }
    virtual int RunDesignLinkQuery(int /*object*/, const std::string& /*assembly*/, const std::string& /*method*/, bool /*force*/) {
        return 1;
    }

    // Questions
    virtual bool AskRebarConversion() { return false; }  // bars of an older form; false: leave them
    virtual int CheckUserAttributeChange(int /*id*/, const std::string& /*name*/) { return 1; }
    virtual int QueryEnvironmentAttribute(const std::string& /*name*/) { return 0; }  // does it count in numbering?
    virtual bool Get4DToolValue(int64_t& /*seconds*/) { return false; }               // false: the date is now
    virtual int GetObjectAttribute(const std::string& /*name*/, int /*id*/, std::string& /*text*/, int& /*integer*/, double& /*real*/,
                                   int& /*type*/) {
        return 0;
    }
    virtual bool GetReferenceObjectAttributes(int /*id*/, int /*sub*/, std::map<std::string, std::string>* /*labels*/, bool /*units*/) {
        return false;
    }
    virtual bool GetViewFilterText(const LegacyViewFilter_s&, std::string&) { return false; }
    virtual bool SplitFilterValues(const std::string&, std::vector<std::string>&, int /*removeQuotes*/) { return false; }
    virtual int GetObjectSelectType(int /*id*/) { return 0; }
    virtual int IsObjectSelected(int /*id*/, int /*sub*/, int) { return 0; }
    virtual int GetSelectionArrays(std::vector<int>& /*ids*/, std::vector<int>& /*subs*/, std::vector<int>& /*types*/) {
        return 0;
    }  // by identifier
    virtual int SelectObject(int /*mode*/, int /*id*/, int /*sub*/, int /*type*/) { return 0; }
    virtual int HighlightObjects(std::span<const int>, int /*on*/) { return 0; }
    virtual double GetSelectionVersion() { return 0; }  // the pick tolerance, in spite of the name
    virtual int GetLastPickPoint(Vector_c&) { return 0; }
    virtual int GetCurrentWorld() { return 0; }
    virtual int GetViewRecord(int /*world*/, applView_t&) { return 0; }
    virtual int GetViewTransformation(int /*world*/, geoTransformation_t&) { return 0; }
    virtual std::vector<int> GetOpenViewIds() { return {}; }
    virtual int CreateGridPlaneViews(int /*direction: 'x', 'y', 'z'*/, int /*grid*/, const GridViewRequest_s&) { return 0; }
    virtual int GetPlotFileName(int /*drawing*/, const std::string& /*name*/, std::string&, bool /*folder*/) { return 0; }
    virtual int CollectClashObjects(std::span<const int>, int /*solidOptions*/, bool /*progress*/, bool /*allPairs*/,
                                    std::vector<ClashRecord_s>&) {
        return 0;
    }
    virtual int CollectObjectsForOperation(int /*n*/, const int*, int /*solidOptions*/, bool /*progress*/) {
        return 0;
    }  // number of clashes
    virtual int AutoSaveModel() { return 0; }
    virtual int SetNumberingNotUpToDate() { return 1; }
    virtual int LoadPlotDevices() { return 1; }
    virtual int CreateReport(int, const std::string& /*template*/, const std::string& /*file*/, const std::string& /*scope*/,
                             const std::string& /*title1*/, const std::string& /*title2*/, const std::string& /*title3*/, bool /*quiet*/) {
        return 0;
    }
    virtual int ShowReportInListDialog(const std::string& /*file*/) { return 0; }
    virtual std::string FindAttributeFile(const std::string& /*name*/, const std::string& /*folder*/, int /*mode*/) { return {}; }

    // Texts and messages
    virtual std::string GetLabelText(const std::string& key) { return key; }
    virtual int GetMessageText(const std::string& /*group*/, const std::string& key, std::string& text) {
        text = key;
        return 0;
    }
    virtual int ShowInfo(const std::string& /*group*/, const std::string& /*key*/) { return 0; }
    virtual int ShowInfoText(const std::string& /*group*/, const std::string& /*key*/, const std::string& /*argument*/) { return 0; }
    virtual int ShowPromptText(const std::string& /*group*/, const std::string& /*key*/, const std::string& /*argument*/) { return 0; }
    virtual int ShowNumberedPrompt(int /*number*/) { return 0; }
    virtual int ShowNumberedMessage(int /*number*/, int /*mode*/) { return 0; }
    virtual int ShowTextByMode(const std::string& /*group*/, const std::string& /*key*/, const std::string& /*argument*/, int /*mode*/) {
        return 0;
    }
    virtual int ShowMessageByKey(const std::string& /*group*/, const std::string& /*key*/, int /*prompt*/) { return 0; }
    virtual int PrintStatusMessage(const char* /*prompt*/, const char* /*info*/) { return 0; }
    virtual int ShowMessageDialog(const std::string& /*group*/, const std::string& /*key*/) { return 0; }
    virtual int ShowMessage2Dialog(const std::string& /*group*/, const std::string& /*key*/, const std::string& /*a*/,
                                   const std::string& /*b*/, int /*kind*/) {
        return 0;
    }
    virtual int DisplayWarning(const std::string& /*frame*/, const std::string& /*group*/, const std::string& /*key*/,
                               const std::string& /*a*/, const std::string& /*b*/, int /*mode*/) {
        return 0;
    }
};

ModelCB_i& callbacks();  // the registered object, else a neutral one

}  // namespace model
