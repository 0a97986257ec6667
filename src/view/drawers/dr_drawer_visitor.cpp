/*
 * Turns a visit into a drawing: an object that accepts the visitor calls the Visit method of its
 * kind, which passes the matching Create method of the factory to draw(), and draw() gets the
 * drawer and runs it at once. The Visit methods differ only in that member pointer. The one piece
 * of state is the borrowed factory, so SetFactory has to come before the first visit.
 */
#include "view/drawers/dr_drawer_visitor.h"

#include <utility>

namespace {

class drDrawerVisitor_ci : public drDrawerVisitor_c {
public:
    // Counts from the next visit on. Null is allowed and makes each later visit answer false.
    // Nothing here deletes the factory, so it has to live as long as it is set.
    void SetFactory(drDrawerFactory_c* next) override { factory = next; }

    bool VisitReferenceObject(coCommonObject_c* o) override { return draw(&Factory_t::CreateReferenceObjectDrawer, o); }
    bool VisitGrid(coCommonObject_c* o) override { return draw(&Factory_t::CreateGridDrawer, o); }
    bool VisitWelding(coCommonObject_c* o) override { return draw(&Factory_t::CreateWeldingDrawer, o); }
    bool VisitUserComponent(coCommonObject_c* o) override { return draw(&Factory_t::CreateUserComponentDrawer, o); }
    bool VisitSurface(coCommonObject_c* o) override { return draw(&Factory_t::CreateSurfaceDrawer, o); }
    bool VisitReferenceModelObject(coCommonObject_c* o) override { return draw(&Factory_t::CreateReferenceModelObjectDrawer, o); }
    bool VisitReferenceModel(coCommonObject_c* o) override { return draw(&Factory_t::CreateReferenceModelDrawer, o); }
    bool VisitRebarStrand(coCommonObject_c* o) override { return draw(&Factory_t::CreateRebarStrandDrawer, o); }
    bool VisitRebarSplice(coCommonObject_c* o) override { return draw(&Factory_t::CreateRebarSpliceDrawer, o); }
    bool VisitRebarMesh(coCommonObject_c* o) override { return draw(&Factory_t::CreateRebarMeshDrawer, o); }
    bool VisitRebarGroup(coCommonObject_c* o) override { return draw(&Factory_t::CreateRebarGroupDrawer, o); }
    bool VisitRebar(coCommonObject_c* o) override { return draw(&Factory_t::CreateRebarDrawer, o); }
    bool VisitPourObject(coCommonObject_c* o) override { return draw(&Factory_t::CreatePourObjectDrawer, o); }
    bool VisitPourBreak(coCommonObject_c* o) override { return draw(&Factory_t::CreatePourBreakDrawer, o); }
    bool VisitPlane(coCommonObject_c* o) override { return draw(&Factory_t::CreatePlaneDrawer, o); }
    bool VisitLoad(coCommonObject_c* o) override { return draw(&Factory_t::CreateLoadDrawer, o); }
    bool VisitExternalObject(coCommonObject_c* o) override { return draw(&Factory_t::CreateExternalObjectDrawer, o); }
    bool VisitConstructionLine(coCommonObject_c* o) override { return draw(&Factory_t::CreateConstructionLineDrawer, o); }
    bool VisitConstructionCircle(coCommonObject_c* o) override { return draw(&Factory_t::CreateConstructionCircleDrawer, o); }
    bool VisitChamfer(coCommonObject_c* o) override { return draw(&Factory_t::CreateChamferDrawer, o); }
    bool VisitAnalysisPart(coCommonObject_c* o) override { return draw(&Factory_t::CreateAnalysisPartDrawer, o); }
    bool VisitAnalysisNodeLink(coCommonObject_c* o) override { return draw(&Factory_t::CreateAnalysisNodeLinkDrawer, o); }
    bool VisitAnalysisNode(coCommonObject_c* o) override { return draw(&Factory_t::CreateAnalysisNodeDrawer, o); }

private:
    using Factory_t = drDrawerFactory_c;

    // The pointer names a virtual method, so the call reaches the override of whichever factory is
    // set, and the same Visit methods serve 2-D and 3-D views.
    bool draw(drDrawer_c* (Factory_t::*create)(coCommonObject_c*), coCommonObject_c* object) const {
        drDrawer_c* drawer = factory ? (factory->*create)(object) : nullptr;
        // False covers three cases that the caller can't tell apart: no factory, no drawer for
        // this kind, and a Draw that failed.
        return drawer && drawer->Draw();
    }

    Factory_t* factory = nullptr;
};

}  // namespace

drDrawerVisitor_c* CreateDrawerVisitor() { return new drDrawerVisitor_ci; }

// Takes the address of the caller's pointer, which is nulled before the object is deleted. A
// second call then deletes null, which does nothing, and a null address is accepted too.
bool DeleteDrawerVisitor(drDrawerVisitor_c** visitor) {
    if (visitor) delete std::exchange(*visitor, nullptr);
    return true;
}
