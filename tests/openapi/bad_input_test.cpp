// What no caller should say: lists of two billion entries, negative places, texts without an end, no record, no model. Calls refuse it or
// take what fits, and the model stays as it is. Under a sanitizer this also finds a step over the end of a record.

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>

#include "corpa/store/store.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/catalogs/catalog_lists.h"
#include "openapi/catalogs/shape_exports.h"
#include "openapi/interaction/manipulation_exports.h"
#include "openapi/interaction/manipulation_tools.h"
#include "openapi/interaction/picking.h"
#include "openapi/interaction/view_exports.h"
#include "openapi/model/assembly_exports.h"
#include "openapi/model/attached_exports.h"
#include "openapi/model/attribute_definitions.h"
#include "openapi/model/bolt_exports.h"
#include "openapi/model/component_exports.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/enumeration.h"
#include "openapi/model/grid_exports.h"
#include "openapi/model/hierarchy_exports.h"
#include "openapi/model/list_handlers.h"
#include "openapi/model/load_exports.h"
#include "openapi/model/object_services.h"
#include "openapi/model/part_exports.h"
#include "openapi/model/phase_exports.h"
#include "openapi/model/pour_exports.h"
#include "openapi/model/properties_by_name.h"
#include "openapi/model/rebar_exports.h"
#include "openapi/model/rebar_mesh_exports.h"
#include "openapi/model/reference_exports.h"
#include "openapi/model/solid_records.h"
#include "openapi/model/task_exports.h"
#include "openapi/model/weld_exports.h"
#include "openapi/plugins/design_exports.h"
#include "openapi/plugins/dialog_bridge.h"
#include "openapi/plugins/plugin_exports.h"
#include "support/system.h"

VG_EXPORT int dotExportGetAdvancedOption(dotAdvancedOptionRecord_s*);
VG_EXPORT int dotExportGetDotType(dotTypeRecord_s*);
VG_EXPORT int dotExportGetIdentifierByGUID(dotIdentifierByGuidRecord_s*);
VG_EXPORT int dotExportGetIntersectionPoints(dotIntersectionPointsRecord_s*);
VG_EXPORT int dotExportGetIntersectionSolid(dotIntersectionSolidRecord_s*);
VG_EXPORT int dotExportGetPartMark(dotPartMarkRecord_s*);
VG_EXPORT int dotExportGetSetModstamp(dotModstampRecord_s*);
VG_EXPORT int dotExportGetSolid(dotSolidRecord_s*);
VG_EXPORT int dotExportSetTransformationPlane(dotTransformationPlaneRecord_s*);
VG_EXPORT int dotExportGetTransformationPlane(dotTransformationPlaneRecord_s*);
VG_EXPORT int dotExportProgressBarOperation(dotProgressBarRecord_s*);
VG_EXPORT int dotExportSaveOperation(dotSaveOperationRecord_s*);
VG_EXPORT int dotExportDeleteObject(dotIdentifier_t*);

namespace {

constexpr uint32_t lessThanNothing = 0xFFFFFFFF, twoBillions = 0x78787878;  // -1, no number; "xxxx", a very large number

template <class Record>
struct Filled_s {
    Filled_s(uint32_t word, int id) : record(static_cast<Record*>(std::malloc(sizeof(Record))), std::free) {
        const auto bytes = reinterpret_cast<unsigned char*>(record.get());
        std::fill_n(bytes, sizeof(Record), static_cast<unsigned char>(word));
        if (id && sizeof(Record) >= sizeof(id)) std::memcpy(bytes, &id, sizeof(id));
    }
    std::unique_ptr<Record, void (*)(void*)> record;
};

struct Call_s {
    template <class... Records>
    Call_s(const char* name, int (*call)(Records*...))
        : name(name),
          with([call](uint32_t word, int id) { return call(Filled_s<Records>(word, id).record.get()...); }),
          withNothing([call] { return call(static_cast<Records*>(nullptr)...); }) {}
    const char* name;
    std::function<int(uint32_t word, int id)> with;
    std::function<int()> withNothing;
};
#define CALL(name) \
    { #name, name }

const Call_s calls[] = {
    CALL(dotExportSelectAssembly),
    CALL(dotExportModifyAssembly),
    CALL(dotExportCreateBooleanPart),
    CALL(dotExportModifyBooleanPart),
    CALL(dotExportSelectBooleanPart),
    CALL(dotExportCreateFittingOrCutPlane),
    CALL(dotExportModifyFittingOrCutPlane),
    CALL(dotExportSelectFittingOrCutPlane),
    CALL(dotExportCreateEdgeChamfer),
    CALL(dotExportModifyEdgeChamfer),
    CALL(dotExportSelectEdgeChamfer),
    CALL(dotExportCreateSurfaceTreatment),
    CALL(dotExportModifySurfaceTreatment),
    CALL(dotExportSelectSurfaceTreatment),
    CALL(dotcatExportEnumerateUserProperties),
    CALL(dotcatExportSelectUserPropertyItem),
    CALL(dotcatExportInsertUserPropertyItem),
    CALL(dotcatExportModifyUserPropertyItem),
    CALL(dotcatExportSelectUserPropertyItemObjectTypes),
    CALL(dotcatExportUserPropertyItemObjectTypeOperation),
    CALL(dotExportCreateBoltGroup),
    CALL(dotExportModifyBoltGroup),
    CALL(dotExportSelectBoltGroup),
    CALL(dotcatExportEnumerateComponents),
    CALL(dotcatExportEnumerateBolts),
    CALL(dotcatExportBoltAssemblyToFile),
    CALL(dotcatExportEnumeratePrinters),
    CALL(dotcatExportInitializeImportProfilesFromFolder),
    CALL(dotcatExportFinalizeImportProfilesFromFolder),
    CALL(dotcatExportEnumerateProfiles),
    CALL(dotcatExportSelectProfileItem),
    CALL(dotcatExportGetParametricProfilePrefixFromSubtype),
    CALL(dotcatExportEnumerateMaterials),
    CALL(dotcatExportSelectMaterialItem),
    CALL(dotcatExportInsertMaterialItem),
    CALL(dotcatExportModifyMaterialItem),
    CALL(dotcatExportDeleteMaterialItem),
    CALL(dotcatExportMaterialExists),
    CALL(dotExportAddComponentAttributeToStack),
    CALL(dotExportAddComponentInputToStack),
    CALL(dotExportLoadComponentAttributes),
    CALL(dotExportCreateComponent),
    CALL(dotExportModifyComponent),
    CALL(dotExportSelectComponent),
    CALL(dotExportGetComponentAttribute),
    CALL(dotExportGetComponentInput),
    CALL(dotExportDisplayComponentHelp),
    CALL(dotExportDisplayZoveVurazorUettings),
    CALL(dotExportGetJointStructure),
    CALL(dotExportGetJointPrimaryFramingCondition),
    CALL(dotExportExcelQueryAnalysisResult),
    CALL(dotdiaAddAttribute),
    CALL(dotdiaGetSettings),
    CALL(dotExportEnumerateObjects),
    CALL(dotExportCreateGrid),
    CALL(dotExportModifyGrid),
    CALL(dotExportSelectGrid),
    CALL(dotExportCreateGridPlane),
    CALL(dotExportModifyGridPlane),
    CALL(dotExportSelectGridPlane),
    CALL(dotExportCreateControlPlane),
    CALL(dotExportModifyControlPlane),
    CALL(dotExportSelectControlPlane),
    CALL(dotExportHierarchicDefinition),
    CALL(dotExportHierarchicObject),
    CALL(dotExportHierarchicObjectChildrenOperation),
    CALL(dotExportIntListHandler),
    CALL(dotExportDoubleListHandler),
    CALL(dotExportPointListHandler),
    CALL(dotImportIntListHandler),
    CALL(dotImportDoubleListHandler),
    CALL(dotImportPointListHandler),
    CALL(dotImportStringListHandler),
    CALL(dotExportCreateLoad),
    CALL(dotExportModifyLoad),
    CALL(dotExportSelectLoad),
    CALL(dotExportModifyLoadGroup),
    CALL(dotExportSelectLoadGroup),
    CALL(dotExportGetCommandName),
    CALL(dotExportGetEndCommandName),
    CALL(dotExportGetPickerCommand),
    CALL(dotExportGetDMPlugin),
    CALL(dotExportGetPickedObjects),
    CALL(dotExportGetNumericInputValues),
    CALL(dotExportGetHandleCursorData),
    CALL(dotExportGetHandleTolerationData),
    CALL(dotExportGetTolerationData),
    CALL(dotExportGetToleratedPickedPoint),
    CALL(dotExportSetToleratedPickedPoint),
    CALL(dotExportRegisterToleration),
    CALL(dotExportCreateDMHandle),
    CALL(dotExportCreateDMHandleBitmap),
    CALL(dotExportGetDMHandleLocation),
    CALL(dotExportSetDMHandleLocation),
    CALL(dotExportDMDrawTemporaryLines),
    CALL(dotExportDMDrawTemporaryPolyLine),
    CALL(dotExportDMDrawTemporaryPolygonSurface),
    CALL(dotExportDMDrawTemporaryText),
    CALL(dotExportGetSnapStep),
    CALL(dotExportSnapByZoomLevel),
    CALL(dotExportManipulateObject),
    CALL(dotExportShadowArea),
    CALL(dotExportShadowAreaComplement),
    CALL(dotExportGetNumberingUpToDate),
    CALL(dotExportCreatePart),
    CALL(dotExportModifyPart),
    CALL(dotExportSelectPart),
    CALL(dotExportGetPartLine),
    CALL(dotExportGetObjectPhase),
    CALL(dotExportSetObjectPhase),
    CALL(dotExportGetPhaseNumbers),
    CALL(dotExportSetGetPhaseProperty),
    CALL(dotExportGetSetComponentOptions),
    CALL(dotExportUIObjectSelect),
    CALL(dotExportGetPluginIntAttributes),
    CALL(dotExportGetPluginDoubleAttributes),
    CALL(dotExportGetPluginStringAttributes),
    CALL(dotExportGetInput),
    CALL(dotExportSetInput),
    CALL(dotExportGetConnectionCode),
    CALL(dotExportSetConnectionCode),
    CALL(dotExportCreatePourBreak),
    CALL(dotExportModifyPourBreak),
    CALL(dotExportSelectPourBreak),
    CALL(dotExportSelectPourObject),
    CALL(dotExportGetProperties),
    CALL(dotExportSetProperty),
    CALL(dotExportCreateSingleRebar),
    CALL(dotExportModifySingleRebar),
    CALL(dotExportSelectSingleRebar),
    CALL(dotExportSelectSingleRebarApliedAttributes),
    CALL(dotExportCreateRebarGroup),
    CALL(dotExportModifyRebarGroup),
    CALL(dotExportSelectRebarGroup),
    CALL(dotExportCreateRebarStrand),
    CALL(dotExportModifyRebarStrand),
    CALL(dotExportSelectRebarStrand),
    CALL(dotExportCreateRebarSplice),
    CALL(dotExportModifyRebarSplice),
    CALL(dotExportSelectRebarSplice),
    CALL(dotExportCreateRebarMesh),
    CALL(dotExportModifyRebarMesh),
    CALL(dotExportSelectRebarMesh),
    CALL(dotExportSelectRebarGeometries),
    CALL(dotExportCreateReferenceModel),
    CALL(dotExportModifyReferenceModel),
    CALL(dotExportSelectReferenceModel),
    CALL(dotExportRefreshReferenceModel),
    CALL(dotExportSelectReferenceModelObject),
    CALL(dotExportCreateReferenceModelObjectAttributeEnumerator),
    CALL(dotExportCreateReferenceModelObjectAttribute),
    CALL(dotcatEnumerateShapes),
    CALL(dotcatSelectShape),
    CALL(dotcatImportShape),
    CALL(dotcatExportRebarToFile),
    CALL(dotcatExportMeshToFile),
    CALL(dotExportCreateTask),
    CALL(dotExportModifyTask),
    CALL(dotExportSelectTask),
    CALL(dotExportCreateTaskDependency),
    CALL(dotExportModifyTaskDependency),
    CALL(dotExportSelectTaskDependency),
    CALL(dotExportModifyTaskWorktype),
    CALL(dotExportSelectTaskWorktype),
    CALL(dotExportTaskObjectAttach),
    CALL(dotExportGetViews),
    CALL(dotExportSelectView),
    CALL(dotExportInsertView),
    CALL(dotExportModifyView),
    CALL(dotExportGetViewCamera),
    CALL(dotExportSetViewCamera),
    CALL(dotExportCreateClipPlane),
    CALL(dotExportModifyClipPlane),
    CALL(dotExportGetClipPlanes),
    CALL(dotExportSetTemporaryState),
    CALL(dotExportSetTemporaryStates),
    CALL(dotExportClearTemporaryState),
    CALL(dotExportDrawTemporaryPolyLine),
    CALL(dotExportDrawTemporaryPolygonSurface),
    CALL(dotExportDrawTemporaryText),
    CALL(dotExportDrawTemporaryPolyLineWithId),
    CALL(dotExportRemoveTemporaryGraphicsObjects),
    CALL(dotExportCreateWeld),
    CALL(dotExportModifyWeld),
    CALL(dotExportSelectWeld),
    CALL(dotExportGetWeldGeometry),
    CALL(dotExportGetAdvancedOption),
    CALL(dotExportGetDotType),
    CALL(dotExportGetIdentifierByGUID),
    CALL(dotExportGetIntersectionPoints),
    CALL(dotExportGetIntersectionSolid),
    CALL(dotExportGetPartMark),
    CALL(dotExportGetSetModstamp),
    CALL(dotExportGetSolid),
    CALL(dotExportSetTransformationPlane),
    CALL(dotExportGetTransformationPlane),
    CALL(dotExportProgressBarOperation),
    CALL(dotExportSaveOperation),
    CALL(dotExportDeleteObject),
};

}  // namespace

TEST(NetCalls, SurviveWhatNoCallerShouldSay) {
    System system;
    system.NewModel();
    dotContour_t line{};
    dotPart_t beam{};
    beam.head.type = DOT_BEAM;
    dotWrite(beam.profile, "HEA300");
    dotWrite(beam.material, "S235JR");
    line.nPoints = dotWritePoints(std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 0}}, line.points);
    ASSERT_EQ(dotExportCreatePart(&line, &beam), 1);
    const auto revision = [] { return model::store::Db(model::store::DB_MODEL).Revision(); };
    for (const Call_s& call : calls) {
        SCOPED_TRACE(call.name);
        const uint64_t before = revision();
        EXPECT_EQ(call.withNothing(), 0);
        for (const uint32_t word : {lessThanNothing, twoBillions}) call.with(word, 0);
        EXPECT_EQ(revision(), before);
    }
    for (const Call_s& call : calls)  // of an object that is there
        for (const int type : {DB_PART, DB_RASTER, DB_ASSEMBLY})
            for (const int id : model::store::Db().Ids(type))
                for (const uint32_t word : {lessThanNothing, twoBillions}) call.with(word, id);
    system.CloseModel();
    for (const Call_s& call : calls) call.with(twoBillions, 0);
}
