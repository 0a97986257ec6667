#include "components/commands/rebar_commands.h"

#include "components/commands/rebar_transfer.h"
#include "components/rpc/command.h"
#include "fundora/log.h"

using namespace component;

namespace {

bool CheckSizeAndGrade(const std::string& size, const std::string& grade) {
    if (!size.empty() && size != "0" && !grade.empty() && grade != "0") return true;
    logPrintf(1, "Error, single rebar size or grade not defined.\n");
    return false;
}

bool neitherIsZero(const std::string& size, const std::string& grade) { return size != "0" && grade != "0"; }

int meshKind(const ucmdRebarMesh_t& record) {
    const int type = record.Get(record.type);
    return type == 1 ? REBAR_MESH_RECTANGLE : type == 2 ? REBAR_MESH_BENT : REBAR_MESH_POLYGON;
}

int familyOf(int kind) {  // kinds that share a record
    return kind >= REBAR_MESH_RECTANGLE ? REBAR_MESH_RECTANGLE : kind == REBAR_CURVE || kind == REBAR_CIRCLE ? REBAR_GROUP : kind;
}

bool openStored(coRebar_c& object, int id) {
    const int family = familyOf(object.GetKind());
    return id > 0 && object.Select(id) && familyOf(object.GetKind()) == family;
}

template <class Object, class R>
int create(Object object, R& record, bool (*fill)(Object&, const R&)) {
    if (CheckSizeAndGrade(record.Get(R::common.size), record.Get(R::common.grade)) && fill(object, record))
        record.Set(R::id, object.Insert() ? object.GetId() : 0);
    return record.Get(R::id);
}

template <class Object, class R>
int modify(Object object, const R& record, bool (*fill)(Object&, const R&), decltype(&CheckSizeAndGrade) test = CheckSizeAndGrade) {
    if (!openStored(object, record.Get(R::id))) return 0;
    if (!test(record.Get(R::common.size), record.Get(R::common.grade))) return object.Delete();
    return fill(object, record) && object.Modify();
}

template <class Object, class R>
int readBack(Object object, R& record, bool (*read)(const Object&, R&)) {
    return openStored(object, record.Get(R::id)) && read(object, record);
}

}  // namespace

int ucmdRebar_ci::CreateSingleRebar(ucmdSingleRebar_t& record) { return create(coRebar_c(REBAR_SINGLE), record, FillSingleRebar); }
int ucmdRebar_ci::ModifySingleRebar(const ucmdSingleRebar_t& record) { return modify(coRebar_c(REBAR_SINGLE), record, FillSingleRebar); }
int ucmdRebar_ci::SelectSingleRebar(ucmdSingleRebar_t& record) { return readBack(coRebar_c(REBAR_SINGLE), record, ReadSingleRebar); }

int ucmdRebar_ci::CreateRebarGroup(ucmdRebarGroup_t& record) { return create(coRebarGroup_c(REBAR_GROUP), record, FillRebarGroup); }
int ucmdRebar_ci::ModifyRebarGroup(const ucmdRebarGroup_t& record) { return modify(coRebarGroup_c(REBAR_GROUP), record, FillRebarGroup); }
int ucmdRebar_ci::SelectRebarGroup(ucmdRebarGroup_t& record) { return readBack(coRebarGroup_c(REBAR_GROUP), record, ReadRebarGroup); }

int ucmdRebar_ci::CreateCurvedRebarGroup(ucmdRebarGroup_t& record) { return create(coRebarGroup_c(REBAR_CURVE), record, FillRebarGroup); }
int ucmdRebar_ci::ModifyCurvedRebarGroup(const ucmdRebarGroup_t& record) {
    return modify(coRebarGroup_c(REBAR_CURVE), record, FillRebarGroup, neitherIsZero);
}
int ucmdRebar_ci::SelectCurvedRebarGroup(ucmdRebarGroup_t& record) { return readBack(coRebarGroup_c(REBAR_CURVE), record, ReadRebarGroup); }

int ucmdRebar_ci::CreateCircularRebarGroup(ucmdRebarGroup_t& record) {
    return create(coRebarGroup_c(REBAR_CIRCLE), record, FillRebarGroup);
}
int ucmdRebar_ci::ModifyCircularRebarGroup(const ucmdRebarGroup_t& record) {
    return modify(coRebarGroup_c(REBAR_CIRCLE), record, FillRebarGroup);
}
int ucmdRebar_ci::SelectCircularRebarGroup(ucmdRebarGroup_t& record) {
    return readBack(coRebarGroup_c(REBAR_CIRCLE), record, ReadRebarGroup);
}

int ucmdRebar_ci::CreateRebarMesh(ucmdRebarMesh_t& record) { return create(coRebarMesh_c(meshKind(record)), record, FillRebarMesh); }
int ucmdRebar_ci::ModifyRebarMesh(const ucmdRebarMesh_t& record) { return modify(coRebarMesh_c(meshKind(record)), record, FillRebarMesh); }
int ucmdRebar_ci::SelectRebarMesh(ucmdRebarMesh_t& record) { return readBack(coRebarMesh_c(meshKind(record)), record, ReadRebarMesh); }

int ucmdRebar_ci::CreateStrandGroup(ucmdStrandGroup_t& record) { return create(coRebarStrand_c(), record, FillStrandGroup); }
int ucmdRebar_ci::ModifyStrandGroup(const ucmdStrandGroup_t& record) { return modify(coRebarStrand_c(), record, FillStrandGroup); }
int ucmdRebar_ci::SelectStrandGroup(ucmdStrandGroup_t& record) { return readBack(coRebarStrand_c(), record, ReadStrandGroup); }

int ucmdGetRebarGeometry(int id, int index, ucmdRebarGeometry_t& out) {
    coRebar_c object;
    if (!object.Select(id)) return 0;
    const std::vector<BarLine_s> bars = object.GetBarPolylines(4);
    if (index < 0 || index >= std::ssize(bars)) return 0;
    ReadRebarGeometry(bars[index], out);
    return 1;
}

RPC_COMMAND_AS(ucmdCreateSingleRebar, ucmdRebar_ci::CreateSingleRebar);
RPC_COMMAND_AS(ucmdModifySingleRebar, ucmdRebar_ci::ModifySingleRebar);
RPC_COMMAND_AS(ucmdSelectSingleRebar, ucmdRebar_ci::SelectSingleRebar);
RPC_COMMAND_AS(ucmdCreateRebarGroup, ucmdRebar_ci::CreateRebarGroup);
RPC_COMMAND_AS(ucmdModifyRebarGroup, ucmdRebar_ci::ModifyRebarGroup);
RPC_COMMAND_AS(ucmdSelectRebarGroup, ucmdRebar_ci::SelectRebarGroup);
RPC_COMMAND_AS(ucmdCreateCurvedRebarGroup, ucmdRebar_ci::CreateCurvedRebarGroup);
RPC_COMMAND_AS(ucmdModifyCurvedRebarGroup, ucmdRebar_ci::ModifyCurvedRebarGroup);
RPC_COMMAND_AS(ucmdSelectCurvedRebarGroup, ucmdRebar_ci::SelectCurvedRebarGroup);
RPC_COMMAND_AS(ucmdCreateCircularRebarGroup, ucmdRebar_ci::CreateCircularRebarGroup);
RPC_COMMAND_AS(ucmdModifyCircularRebarGroup, ucmdRebar_ci::ModifyCircularRebarGroup);
RPC_COMMAND_AS(ucmdSelectCircularRebarGroup, ucmdRebar_ci::SelectCircularRebarGroup);
RPC_COMMAND_AS(ucmdCreateRebarMesh, ucmdRebar_ci::CreateRebarMesh);
RPC_COMMAND_AS(ucmdModifyRebarMesh, ucmdRebar_ci::ModifyRebarMesh);
RPC_COMMAND_AS(ucmdSelectRebarMesh, ucmdRebar_ci::SelectRebarMesh);
RPC_COMMAND_AS(ucmdCreateStrandGroup, ucmdRebar_ci::CreateStrandGroup);
RPC_COMMAND_AS(ucmdModifyStrandGroup, ucmdRebar_ci::ModifyStrandGroup);
RPC_COMMAND_AS(ucmdSelectStrandGroup, ucmdRebar_ci::SelectStrandGroup);
RPC_COMMAND(ucmdGetRebarGeometry);
