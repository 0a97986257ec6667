/*
 * Finds the class for a type code, name or stored object and makes a handle of it.
 * CreateFromObject lets the stored type choose the class, while the Open functions fix the class
 * and leave it to Select to refuse other objects. Both keep the new handle in a unique_ptr until
 * Select succeeds, so a refusal frees it and answers null.
 */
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
    // A registered factory comes before the built-in classes and answers for its type code
    // whatever the subtype.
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

coCommonObject_c* ModelCoCreator_i::CreateTypeServer(const std::string& name) { return CreateByName(name); }
grdGrid_c* ModelCoCreator_i::OpenGrid(int id) { return open<grdGrid_c>(id); }
grdGrid_c* ModelCoCreator_i::CreateGrid() { return new grdGrid_c; }
coDistance_c* ModelCoCreator_i::OpenDistance(int id) { return open<coDistance_c>(id); }

coPlane_c* ModelCoCreator_i::OpenPlane(int id) { return open<coPlane_c>(id); }
coRebarGroup_c* ModelCoCreator_i::CreateRebarGroup(int kind) {
    return kind == REBAR_GROUP || kind == REBAR_CURVE || kind == REBAR_CIRCLE ? new coRebarGroup_c(kind) : nullptr;
}
// The cast relies on the class made for DB_REBAR being a coRebar_c, so a factory registered for
// that type must make one too.
coRebar_c* ModelCoCreator_i::OpenRebar(int id) { return typeOf(id) == DB_REBAR ? static_cast<coRebar_c*>(CreateFromObject(id)) : nullptr; }

coCommonObject_c* ModelCoCreator_i::CreateFromObject(int id) {
    const int type = typeOf(id);
    std::unique_ptr<coCommonObject_c> object(type ? make(type, SubKind(id)) : nullptr);
    return object && object->Select(id) ? object.release() : nullptr;
}

coCommonObject_c* ModelCoCreator_i::CreateByName(const std::string& name) {
    const Class_s* known = ClassNamed(name);
    return known ? known->make() : nullptr;
}
coPourObject_c* ModelCoCreator_i::OpenPourObject(int id) { return open<coPourObject_c>(id); }

std::shared_ptr<coWeld_c> ModelCoCreator_i::CreateWeld() { return std::make_shared<coWeld_c>(); }
// The map is shared by all creators, and a second registration for a type replaces the first.
void ModelCoCreator_i::RegisterClass(int type, Factory_t factory) { factories()[type] = factory; }

ModelCoCreator_i* GetCoCreatorInterface() {
    Install();
    static ModelCoCreator_i creator;
    return &creator;
}

}  // namespace model
