/*
 * Lets an operation on component objects be written as one class instead of a switch over types.
 * The caller hands the visitor to an object's Accept, which calls the matching Visit method with
 * itself and passes its answer back. Objects come as pointers to the common base, so a forward
 * declaration is enough here, and an override that needs more has to cast to the class it was
 * called for.
 */
#pragma once

// One operation for each class of component objects; `coCommonObject_c::Accept` calls the one of the object's class.

class coCommonObject_c;

// Each visit answers false unless overridden, so an operation overrides just the kinds it can
// handle. A false from Accept may thus mean that the kind is not supported or that the override
// itself failed. A new class of objects needs a method here and an Accept that calls it.
class coVisitor_c {
public:
    virtual ~coVisitor_c() = default;
    virtual bool VisitReferenceObject(coCommonObject_c*) { return false; }
    virtual bool VisitGrid(coCommonObject_c*) { return false; }
    virtual bool VisitWelding(coCommonObject_c*) { return false; }
    virtual bool VisitLoadGroup(coCommonObject_c*) { return false; }
    virtual bool VisitUserComponent(coCommonObject_c*) { return false; }
    virtual bool VisitUserSection(coCommonObject_c*) { return false; }
    virtual bool VisitTask(coCommonObject_c*) { return false; }
    virtual bool VisitWorkType(coCommonObject_c*) { return false; }
    virtual bool VisitSurface(coCommonObject_c*) { return false; }
    virtual bool VisitSketch(coCommonObject_c*) { return false; }
    // rmReferenceObjectAggregate_c chooses among this visit and the next two by the kind in its
    // record, so one C++ class reaches three methods.
    virtual bool VisitReferenceModelObject(coCommonObject_c*) { return false; }
    virtual bool VisitReferenceModel(coCommonObject_c*) { return false; }
    virtual bool VisitReferenceAggregate(coCommonObject_c*) { return false; }
    virtual bool VisitRebarStrand(coCommonObject_c*) { return false; }
    virtual bool VisitRebarSplice(coCommonObject_c*) { return false; }
    virtual bool VisitRebarMesh(coCommonObject_c*) { return false; }
    virtual bool VisitRebarGroup(coCommonObject_c*) { return false; }
    virtual bool VisitRebar(coCommonObject_c*) { return false; }
    virtual bool VisitPourObject(coCommonObject_c*) { return false; }
    virtual bool VisitPourBreak(coCommonObject_c*) { return false; }
    virtual bool VisitPoint(coCommonObject_c*) { return false; }
    virtual bool VisitPlane(coCommonObject_c*) { return false; }
    virtual bool VisitPart(coCommonObject_c*) { return false; }
    virtual bool VisitParameter(coCommonObject_c*) { return false; }
    virtual bool VisitLoad(coCommonObject_c*) { return false; }
    virtual bool VisitHierarchicObject(coCommonObject_c*) { return false; }
    virtual bool VisitFitting(coCommonObject_c*) { return false; }
    virtual bool VisitExternalObject(coCommonObject_c*) { return false; }
    virtual bool VisitEquation(coCommonObject_c*) { return false; }
    virtual bool VisitDistance(coCommonObject_c*) { return false; }
    virtual bool VisitComponent(coCommonObject_c*) { return false; }
    virtual bool VisitJoint(coCommonObject_c*) { return false; }
    virtual bool VisitConstructionLine(coCommonObject_c*) { return false; }
    virtual bool VisitConstructionCircle(coCommonObject_c*) { return false; }
    virtual bool VisitChamfer(coCommonObject_c*) { return false; }
    virtual bool VisitBolt(coCommonObject_c*) { return false; }
    virtual bool VisitAssembly(coCommonObject_c*) { return false; }
    virtual bool VisitAnalysisPart(coCommonObject_c*) { return false; }
    virtual bool VisitAnalysisNodeLink(coCommonObject_c*) { return false; }
    virtual bool VisitAnalysisNode(coCommonObject_c*) { return false; }
};
