// The debug menu: switches and actions of the solid library. Each switch is a check mark of the menu that the model library keeps, too.
// Only the log of pours has an effect there, so the menu that ships has no entry for the others.

#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "commands/menu/menu_callback.h"

using menu::Text_s;

namespace {

int checkValue(const char* entry) {
    int value = 0;
    kit_dam_getcheckvalue(entry, &value);
    return value;
}

template <Text_s Entry, Text_s Switch = Entry>
int passValue() {
    models().GetModelTestInterface()->Set(static_cast<const char*>(Switch), checkValue(Entry));
    return 0;
}

template <Text_s Entry, Text_s Switch = Entry>
int passFlag() {
    models().GetModelTestInterface()->Set(static_cast<const char*>(Switch), checkValue(Entry) != 0);
    return 0;
}

template <auto Action>
int act() {
    (models().GetModelTestInterface()->*Action)();
    return 0;
}

int acmdPrintMessages() {
    models().SetPrintMessages(checkValue("print_messages") != 0);
    return 1;
}

int solSetDrawSolidDebugTypeCB(const char* chosen) {
    constexpr const char* entries[] = {"chkOptWireDrawSolidFaces", "chkOptWireDrawSolidEdges", "chkOptWireDrawSolidCurvedEdges"};
    int type = 0;
    for (int i = 0; i < 3; ++i) {
        kit_dam_setcheckvalue(entries[i], 0);
        if (chosen && std::string_view(chosen) == entries[i]) type = i;
    }
    kit_dam_setcheckvalue(entries[type], 1);
    models().SetSolidDebugType(type);
    return 0;
}

}  // namespace

MENU_BIND(solNoWarpingInNewPolybeamSweepCB, passValue, Text_s("chkOptNoWarpingInNewPolybeamSweep"));
MENU_BIND(solNoCurvingInNewPolybeamSweepCB, passValue, Text_s("chkOptNoCurvingInNewPolybeamSweep"));
MENU_BIND(solConnectInsteadOfGlueInNewPolybeamSweepCB, passValue, Text_s("chkOptConnectInsteadOfGlueInNewPolybeamSweep"));
MENU_BIND(solAllowConnectAsBackupInNewPolybeamSweepCB, passValue, Text_s("chkOptAllowConnectAsBackupInNewPolybeamSweep"));
MENU_BIND(solDynamicUpVectorInNewPolybeamSweepCB, passValue, Text_s("chkOptDynamicUpVectorInNewPolybeamSweep"));
MENU_BIND(solUseOldPolybeamSweepCB, passFlag, Text_s("chkOptUseOldPolybeamSweep"));
MENU_BIND(solAllow3DPolybeamsCB, passFlag, Text_s("chkOptAllow3DPolybeams"));
MENU_BIND(solAllow3DPolybeamUnfoldingCB, passFlag, Text_s("chkOptAllow3DPolybeamUnfolding"), Text_s("chkOptAllow3DPolybeams"));
MENU_BIND(solShowFakeCornersInFoldedPolybeamsCB, passFlag, Text_s("chkOptShowFakeCornersInFoldedPolybeams"));
MENU_BIND(solDebugPrintSolidOperationsTreeCB, passValue, Text_s("chkDebugPrintSolidOperationsTree"));
MENU_BIND(solDebugPrintSolidOperationsXMLTreeCB, passValue, Text_s("chkDebugPrintSolidOperationsXMLTree"));
MENU_BIND(solDebugPrintRawSolidCB, passValue, Text_s("chkDebugPrintRawSolid"));
MENU_BIND(solDebugDrawRawSolidCB, passValue, Text_s("chkDebugDrawRawSolid"));
MENU_BIND(solDebugExportRawSolidCB, passValue, Text_s("chkDebugExportRawSolid"));
MENU_BIND(solDebugShowUnwrappedInUndeformedViewCB, passFlag, Text_s("chkDebugShowUnwrappedInUndeformedView"));
MENU_BIND(solDebugWarpingCB, passValue, Text_s("chkOptDebugWarping"));
MENU_BIND(solDontDeformSolidsCB, passValue, Text_s("chkOptDontDeformSolids"));
MENU_BIND(solDeformingAxisIsCoordsysCB, passValue, Text_s("chkOptDeformingAxisIsCoordsys"));
MENU_BIND(solPrintUnfoldData, passValue, Text_s("unfold_print_data"));
MENU_BIND(solUnfoldDrawGlTestLines, passValue, Text_s("unfold_test_lines"));
MENU_BIND(solDebugCollectCacheStatisticsCB, passValue, Text_s("chkDebugCollectSolidCacheStatistics"));
MENU_BIND(solEnablePourCreationLoggingCB, passFlag, Text_s("chkOptEnablePourCreationLogging"));

MENU_BIND(solDebugPrintCacheStatisticsCB, act, &model::ModelTest_i::PrintCacheStatistics);
MENU_BIND(solDebugDumpCacheStatisticsToFileCB, act, &model::ModelTest_i::DumpCacheStatistics);
MENU_BIND(solDebugClearCacheStatisticsCB, act, &model::ModelTest_i::ClearCacheStatistics);
MENU_BIND(solDebugClearCacheCB, act, &model::ModelTest_i::ClearCache);

DA_CALLBACK(acmdPrintMessages);
DA_CALLBACK(solSetDrawSolidDebugTypeCB);

namespace {
// The parameter is the identifier of a reference model.
int rmReadDiffFilesTestCB(const char* id) {
    models().TestReadDifferences(id ? std::atoi(id) : 0);
    return 0;
}

int rmReadFullFileTestCB(const char* id) {
    models().TestReadFullFile(id ? std::atoi(id) : 0);
    return 0;
}
}  // namespace

DA_CALLBACK(rmReadDiffFilesTestCB);
DA_CALLBACK(rmReadFullFileTestCB);
