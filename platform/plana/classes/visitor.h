/*
 * Lets code act on a drawing object by its class without casts. The caller hands a visitor to the
 * object's Accept, which calls Visit with its own type, and the overload for that type runs. The
 * answer of Visit comes back through Accept, so a visitor can report whether it dealt with the
 * object.
 */
#pragma once

// Names alone are enough, as Visit takes only pointers. Including the class headers instead would
// tie them in a circle, since their Accept methods need this visitor.
class drAngleDimension_c;
class grclaArc_c;
class grclaBolt_c;
class grclaCircle_c;
class grclaCloud_c;
class drCurvedDimensionOrthogonal_c;
class drCurvedDimensionRadial_c;
class grclaCurvedDimensionSetOrthogonal_c;
class grclaCurvedDimensionSetRadial_c;
class grclaAngleDimensionSet_c;
class grclaRadiusDimensionSet_c;
class grclaDimensionLink_c;
class grclaDetailMark_c;
class drDrawing_c;
class grclaDrawingLink_c;
class grclaEmbeddedObject_c;
class grclaChamfer_c;
class grclaFilter_c;
class grclaGrid_c;
class grclaGridLine_c;
class grclaJoint_c;
class drLeaderLine_c;
class drLine_c;
class grclaLink_c;
class grclaMark_c;
class grclaNoteGroup_c;
class grclaPart_c;
class grclaPlugin_c;
class drPolygon_c;
class drPolyline_c;
class drRadiusDimension_c;
class drRebar_c;
class grclaReferenceModel_c;
class drRectangle_c;
class grclaRevisionMark_c;
class grclaPourBreak_c;
class grclaSectionMark_c;
class grclaSymbol_c;
class drStraightDimension_c;
class grclaStraightDimensionSet_c;
class grclaTextMark_c;
class grclaText_c;
class grclaTextFile_c;
class grclaView_c;
class grclaWeldMark_c;
class grclaSurfacing_c;

// A visitor overrides just the overloads it cares for. In a derived class these hide the remaining
// ones by name, so call Visit through a reference to this base, as Accept does, or bring the
// others in with a using declaration.
class grclaObjectVisitor_c {  // told the class of an object by drObject_c::Accept, which answers what Visit does
public:
    virtual ~grclaObjectVisitor_c() = default;
    // False is the answer for a class that the visitor does not handle, so an override should
    // return true once it has done its work.
    virtual bool Visit(drAngleDimension_c*) { return false; }
    virtual bool Visit(grclaArc_c*) { return false; }
    virtual bool Visit(grclaBolt_c*) { return false; }
    virtual bool Visit(grclaCircle_c*) { return false; }
    virtual bool Visit(grclaCloud_c*) { return false; }
    virtual bool Visit(drCurvedDimensionOrthogonal_c*) { return false; }
    virtual bool Visit(drCurvedDimensionRadial_c*) { return false; }
    virtual bool Visit(grclaCurvedDimensionSetOrthogonal_c*) { return false; }
    virtual bool Visit(grclaCurvedDimensionSetRadial_c*) { return false; }
    virtual bool Visit(grclaAngleDimensionSet_c*) { return false; }
    virtual bool Visit(grclaRadiusDimensionSet_c*) { return false; }
    virtual bool Visit(grclaDimensionLink_c*) { return false; }
    virtual bool Visit(grclaDetailMark_c*) { return false; }
    virtual bool Visit(drDrawing_c*) { return false; }
    virtual bool Visit(grclaDrawingLink_c*) { return false; }
    virtual bool Visit(grclaEmbeddedObject_c*) { return false; }
    virtual bool Visit(grclaChamfer_c*) { return false; }
    virtual bool Visit(grclaFilter_c*) { return false; }
    virtual bool Visit(grclaGrid_c*) { return false; }
    virtual bool Visit(grclaGridLine_c*) { return false; }
    virtual bool Visit(grclaJoint_c*) { return false; }
    virtual bool Visit(drLeaderLine_c*) { return false; }
    virtual bool Visit(drLine_c*) { return false; }
    virtual bool Visit(grclaLink_c*) { return false; }
    virtual bool Visit(grclaMark_c*) { return false; }
    virtual bool Visit(grclaNoteGroup_c*) { return false; }
    virtual bool Visit(grclaPart_c*) { return false; }
    virtual bool Visit(grclaPlugin_c*) { return false; }
    virtual bool Visit(drPolygon_c*) { return false; }
    virtual bool Visit(drPolyline_c*) { return false; }
    virtual bool Visit(drRadiusDimension_c*) { return false; }
    virtual bool Visit(drRebar_c*) { return false; }
    virtual bool Visit(grclaReferenceModel_c*) { return false; }
    virtual bool Visit(drRectangle_c*) { return false; }
    virtual bool Visit(grclaRevisionMark_c*) { return false; }
    virtual bool Visit(grclaPourBreak_c*) { return false; }
    virtual bool Visit(grclaSectionMark_c*) { return false; }
    virtual bool Visit(grclaSymbol_c*) { return false; }
    virtual bool Visit(drStraightDimension_c*) { return false; }
    virtual bool Visit(grclaStraightDimensionSet_c*) { return false; }
    virtual bool Visit(grclaTextMark_c*) { return false; }
    // Not reached by the classes derived from grclaText_c that have their own overload. A visitor
    // that overrides only this one gets false for a grclaSymbol_c or a grclaRevisionMark_c, and
    // must override those as well to handle them.
    virtual bool Visit(grclaText_c*) { return false; }
    virtual bool Visit(grclaTextFile_c*) { return false; }
    virtual bool Visit(grclaView_c*) { return false; }
    virtual bool Visit(grclaWeldMark_c*) { return false; }
    // A new class needs its name declared above, an overload here and an Accept of its own.
    // Without the overload, a class derived from grclaText_c would quietly be visited as a plain
    // text.
    virtual bool Visit(grclaSurfacing_c*) { return false; }
};
