#include "corpa/objects/co_creator.h"

#include <map>

#include "corpa/objects/access.h"
#include "corpa/objects/classes.h"
#include "corpa/objects/rules.h"

namespace model {

using namespace objects;

namespace {

std::map<int, ModelCoCreator_i::Factory_t>& factories() {  // classes of other libraries, by type code
    static std::map<int, ModelCoCreator_i::Factory_t> factories;
    return factories;
}

coCommonObject_c* make(int type, int sub) {
    if (const auto other = factories().find(type); other != factories().end()) return other->second();
    const Class_s* known = ClassOf(type, sub);
    return known ? known->make() : nullptr;
}

template <class C, class... Arguments>
C* open(int id, Arguments... arguments) {  // null when the object is not one of the class
    auto object = std::make_unique<C>(arguments...);
    return object->Select(id) ? object.release() : nullptr;
}

constexpr int LoadGroups = 1001;

}  // namespace

bool ObjectEnumerator_c::Begin() {
    ids = store::Db().Ids(type);
    next = 0;
    return !ids.empty();
}

bool ObjectEnumerator_c::Next(coCommonObject_c*& object) {
    object = nullptr;
    while (!object && next < ids.size())
        if (common(ids[next++])) object = GetCoCreatorInterface()->CreateFromObject(ids[next - 1]);
    return object;
}

coCommonObject_c* ModelCoCreator_i::CreateTypeServer(const std::string& name) { return CreateByName(name); }
grdGrid_c* ModelCoCreator_i::OpenGrid(int id) { return open<grdGrid_c>(id); }
grdGrid_c* ModelCoCreator_i::CreateGrid() { return new grdGrid_c; }
coCommonObject_c* ModelCoCreator_i::CreateAnalysisNode() { return make(DB_ANALYSIS_NODE, 0); }
coCommonObject_c* ModelCoCreator_i::CreateAnalysisNodeLink() { return make(DB_ANALYSIS_NODELINK, 0); }
coCommonObject_c* ModelCoCreator_i::CreateAnalysisPart() { return make(DB_ANALYSIS_PART, 0); }
coCommonObject_c* ModelCoCreator_i::OpenObject(int id) { return CreateFromObject(id); }
coBolt_c* ModelCoCreator_i::CreateBoltGroup() { return new coBolt_c; }
coChamfer_c* ModelCoCreator_i::CreateChamfer() { return new coChamfer_c; }
coChamfer_c* ModelCoCreator_i::OpenChamfer(int id) { return open<coChamfer_c>(id); }
coConstructionCircle_c* ModelCoCreator_i::CreateConstructionCircle() { return new coConstructionCircle_c; }
coConstructionCircle_c* ModelCoCreator_i::OpenConstructionCircle(int id) {
    return typeOf(id) == DB_CIRCLE ? open<coConstructionCircle_c>(id) : nullptr;
}
coConstructionLine_c* ModelCoCreator_i::CreateConstructionLine() { return new coConstructionLine_c; }
coConstructionLine_c* ModelCoCreator_i::OpenConstructionLine(int id) {
    return typeOf(id) == DB_LINE ? open<coConstructionLine_c>(id) : nullptr;
}
coDistance_c* ModelCoCreator_i::CreateDistanceCreator(int kind) { return new coDistance_c(kind); }
coDistance_c* ModelCoCreator_i::OpenDistance(int id) { return open<coDistance_c>(id); }
coHierarchicObject_c* ModelCoCreator_i::CreateHierarchicObject() { return new coHierarchicObject_c; }
coHierarchicObject_c* ModelCoCreator_i::OpenHierarchicObject(int id) { return open<coHierarchicObject_c>(id); }
coCommonObject_c* ModelCoCreator_i::CreateByTypeId(int type) { return type == LoadGroups ? new coLoadGroup_c : make(type, 0); }

coLoad_c* ModelCoCreator_i::CreateLoad(int type) {
    constexpr int types[] = {DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD};
    if (type > 100 && type <= 100 + int(std::size(types))) type = types[type - 101];
    return std::ranges::find(types, type) == std::end(types) ? nullptr : new coLoad_c(type);
}

coParameter_c* ModelCoCreator_i::OpenParameter(int id) { return open<coParameter_c>(id); }
coPlane_c* ModelCoCreator_i::OpenPlane(int id) { return open<coPlane_c>(id); }
coSketch_c* ModelCoCreator_i::CreateSketchCreator() { return new coSketch_c; }
coRebarGroup_c* ModelCoCreator_i::CreateRebarGroup(int kind) {
    return kind == REBAR_GROUP || kind == REBAR_CURVE || kind == REBAR_CIRCLE ? new coRebarGroup_c(kind) : nullptr;
}
coRebarMesh_c* ModelCoCreator_i::CreateRebarMesh(int kind) {
    return kind == 0 || (kind >= REBAR_MESH_RECTANGLE && kind <= REBAR_MESH_BENT) ? new coRebarMesh_c(kind) : nullptr;
}
coRebarMesh_c* ModelCoCreator_i::OpenRebarMesh(int id) { return SubKind(id) >= REBAR_MESH_RECTANGLE ? open<coRebarMesh_c>(id) : nullptr; }
coRebarSplice_c* ModelCoCreator_i::CreateRebarSplice() { return new coRebarSplice_c; }
coRebarSplice_c* ModelCoCreator_i::OpenRebarSplice(int id) { return open<coRebarSplice_c>(id); }
coRebar_c* ModelCoCreator_i::OpenRebar(int id) { return typeOf(id) == DB_REBAR ? static_cast<coRebar_c*>(CreateFromObject(id)) : nullptr; }
coRebarStrand_c* ModelCoCreator_i::CreateRebarStrand() { return new coRebarStrand_c; }
coRebar_c* ModelCoCreator_i::CreateSingleRebar(int kind) { return kind == REBAR_SINGLE ? new coRebar_c : nullptr; }

coCommonObject_c* ModelCoCreator_i::CreateFromObject(int id) {
    const int type = typeOf(id);
    std::unique_ptr<coCommonObject_c> object(type ? make(type, SubKind(id)) : nullptr);
    return object && object->Select(id) ? object.release() : nullptr;
}

coCommonObject_c* ModelCoCreator_i::CreateByName(const std::string& name) {
    const Class_s* known = ClassNamed(name);
    return known ? known->make() : nullptr;
}
ObjectEnumerator_c* ModelCoCreator_i::CreateObjectEnumerator() { return new ObjectEnumerator_c; }
rmReferenceObjectAggregate_c* ModelCoCreator_i::CreateWithMode(int mode) {
    return mode >= REFERENCE_MODEL && mode <= REFERENCE_GROUP ? new rmReferenceObjectAggregate_c(mode) : nullptr;
}
void ModelCoCreator_i::DeleteObject(coCommonObject_c* object) { delete object; }
coPourObject_c* ModelCoCreator_i::OpenPourObject(int id) { return open<coPourObject_c>(id); }
coPourBreak_c* ModelCoCreator_i::CreatePourBreak() { return new coPourBreak_c; }
coPourBreak_c* ModelCoCreator_i::OpenPourBreak(int id) { return open<coPourBreak_c>(id); }

std::shared_ptr<coWeld_c> ModelCoCreator_i::CreateWeld() { return std::make_shared<coWeld_c>(); }
std::shared_ptr<coTask_c> ModelCoCreator_i::CreateTask() { return std::make_shared<coTask_c>(); }
std::unique_ptr<ObjectEnumerator_c> ModelCoCreator_i::CreateObjectCursor(int type) { return std::make_unique<ObjectEnumerator_c>(type); }
void ModelCoCreator_i::RegisterClass(int type, Factory_t factory) { factories()[type] = factory; }

ModelCoCreator_i* GetCoCreatorInterface() {
    Install();
    static ModelCoCreator_i creator;
    return &creator;
}

}  // namespace model
