/*
 * Forwards calls on model objects, their indexes, styles, states and materials to the model
 * interface of a layer. Each call finds the layer by number, asks for that interface and reports
 * an error code; nothing is stored here. Geometry is added to an object piece by piece and then
 * compiled, or a finished mesh is handed over in one call. Some results are adjusted on the way
 * out, so functions that look alike can report a refusal differently.
 */
#include "view/kit/dzx_objects.h"

#include "view/kit/dzx_access.h"

namespace {

using Objects_t = IDxLayerInterfaceBramixObjects;

// Only layers that hold model objects answer this; for others the calls below end in
// DZ_ERROR_NO_LAYER.
Objects_t* find(int context, int layer) { return dzx::Ask(dzx_getlayer(context, layer), dzx::modelObjects); }

// Arguments are taken by value. That is right for numbers, points and pointers, but a large
// structure given here is copied on its way.
template <class Operation, class... Arguments>
int call(int context, int layer, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, operation, arguments...);
}

// Used where callers expect DZ_ERROR_NO_LAYER as the failure of the operation as well, not just of
// the lookup. Taking it away from a function changes the code that its callers see.
int orNoLayer(int result) { return dzx::Result(result, DZ_ERROR_NO_LAYER); }

// Turns only DZ_ERROR_FAILED into success. A missing layer still comes through as an error, so a
// caller adding many edges stops for that but not for a single edge that is refused.
int ignoringRefusal(int result) { return result == DZ_ERROR_FAILED ? DZ_ERROR_OK : result; }

}  // namespace

int dzx_layercreateindex(int context, int layer, int* index) { return call(context, layer, &Objects_t::CreateIndex, index); }

int dzx_layerdeleteindex(int context, int layer, int index) { return call(context, layer, &Objects_t::DeleteIndex, index); }

// Ties an existing object to an existing index; both numbers must come from this same layer.
int dzx_layerindexattachobject(int context, int layer, int index, int object) {
    return call(context, layer, &Objects_t::AttachObject, index, object);
}

int dzx_layerindexdetachobject(int context, int layer, int index, int object) {
    return call(context, layer, &Objects_t::DetachObject, index, object);
}

int dzx_layercreateobject(int context, int layer, int* object) { return call(context, layer, &Objects_t::CreateObject, object); }

int dzx_layerdeleteobject(int context, int layer, int object) { return call(context, layer, &Objects_t::DeleteObject, object); }

int dzx_layerobjectsetmaterial(int context, int layer, int object, int material) {
    return orNoLayer(call(context, layer, &Objects_t::SetObjectMaterial, object, material));
}

int dzx_layerobjectgetmaterial(int context, int layer, int object, int* material) {
    *material = 0;
    return orNoLayer(call(context, layer, &Objects_t::GetObjectMaterial, object, material));
}

// Both arrays must hold three entries, one for each corner; the 3 in the declaration is not
// enforced by the language. Unlike for edges and lines, a refused triangle is reported.
int dzx_layeraddtriangle(int context, int layer, int object, const DxPoint_s points[3], const DxPoint_s normals[3]) {
    return call(context, layer, &Objects_t::AddTriangle, object, points, normals);
}

// The three shape functions cover an edge, a crease edge and a plain line, in this order. The
// first two take two normals and the line takes none. None of them tells the caller of a refusal.
int dzx_layeraddshapea(int context, int layer, int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1, DxPoint_s normal2) {
    return ignoringRefusal(call(context, layer, &Objects_t::AddEdge, object, a, b, normal1, normal2));
}

int dzx_layeraddshapeb(int context, int layer, int object, DxPoint_s a, DxPoint_s b, DxPoint_s normal1, DxPoint_s normal2) {
    return ignoringRefusal(call(context, layer, &Objects_t::AddCreaseEdge, object, a, b, normal1, normal2));
}

int dzx_layeraddshapec(int context, int layer, int object, DxPoint_s a, DxPoint_s b) {
    return ignoringRefusal(call(context, layer, &Objects_t::AddLine, object, a, b));
}

int dzx_layeraddtubes(int context, int layer, int object, DxSpan<const dzxSegment_s> segments, double radius) {
    // Only a report for whoever debugs: once the breakpoint call returns, the tubes are added with
    // the radius as given. 0.0005 is reported, exactly 0.001 is not.
    if (radius < 0.001) {
        dx3dRuntime().printf("**Error: invalid radius %lf\n", radius);
        dx3dRuntime().breakpoint("dzx_objects", 1350);
    }
    // Kept in a variable because both its size and its data are needed, and it has to outlive the
    // call. The count passed on is that of the points, not of the segments.
    const std::vector<DxPoint_s> points = dzx::ToPoints(segments);
    return call(context, layer, &Objects_t::AddTubes, object, int(points.size()), points.data(), radius);
}

int dzx_layercompileobject(int context, int layer, int object) { return call(context, layer, &Objects_t::Compile, object); }

int dzx_layercreatecompiledobject(int context, int layer, int object, const DxMesh_s& mesh) {
    // The mesh is already complete, so this stands in for adding pieces and compiling them.
    return call(context, layer, &Objects_t::CreateCompiledObject, object, mesh);
}

int dzx_layernameshape(int context, int layer, int object, const DxShape_s& shape) {
    // Calls dzx::Call directly, since the local helper would take the shape by value and so make a
    // copy of it. The same holds for taking over a shape.
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, &Objects_t::NameShape, object, shape);
}

int dzx_layertakeovershape(int context, int layer, int object, const DxShape_s& shape) {
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, &Objects_t::TakeOverShape, object, shape);
}

int dzx_layercreatestyle(int context, int layer, int* style, dzxPlace_t place) {
    // The file and line of the caller go to the kit with the request. A refused style gets
    // DZ_ERROR_NO_LAYER through orNoLayer, whereas a refused material, further down, does not pass
    // through it.
    return orNoLayer(call(context, layer, &Objects_t::CreateStyle, style, place.file_name(), int(place.line())));
}

int dzx_layerdeletestyle(int context, int layer, int style) { return orNoLayer(call(context, layer, &Objects_t::DeleteStyle, style)); }

int dzx_layercreatestateset(int context, int layer, int* stateSet) {
    return orNoLayer(call(context, layer, &Objects_t::CreateStateSet, stateSet));
}

int dzx_layersetobjectstate(int context, int layer, int stateSet, int object, int state) {
    // The kit sets states for a list of objects. A single one goes as a list of length 1 that
    // points at the parameter itself, so the address is good only until this function returns.
    return orNoLayer(call(context, layer, &Objects_t::SetObjectStates, stateSet, 1, &object, state));
}

int dzx_layergetobjectstate(int context, int layer, int stateSet, int object, int* state) {
    *state = 0;
    // The 0 set before the call is what remains when the layer is missing, so only the result
    // tells a real state 0 from a failure.
    return orNoLayer(call(context, layer, &Objects_t::GetObjectState, stateSet, object, state));
}

int dzx_layercreatematerial(int context, int layer, int* material, dzxPlace_t place) {
    // Does not clear the number first, unlike the object library's function of the same purpose;
    // use it only after success.
    return call(context, layer, &Objects_t::CreateMaterial, material, place.file_name(), int(place.line()));
}

int dzx_layermaterialsetcoloura(int context, int layer, int style, int material, int state, dzxColour_s colour) {
    // A material has two colours for each style and state, A and B, with a setter and a getter for
    // each. Both setters convert to bytes in the same way.
    return call(context, layer, &Objects_t::SetColourA, style, material, state, dzx::ToBytes(colour));
}

int dzx_layermaterialsetcolourb(int context, int layer, int style, int material, int state, dzxColour_s colour) {
    return call(context, layer, &Objects_t::SetColourB, style, material, state, dzx::ToBytes(colour));
}

int dzx_layermaterialgetcoloura(int context, int layer, int style, int material, int state, dzxColour_s* colour) {
    // The reader needs the interface and the getter separately, to convert the bytes after the
    // call. The B getter must name GetColourB, as nothing else tells the two apart.
    return dzx::ReadColour(colour, find(context, layer), &Objects_t::GetColourA, style, material, state);
}

int dzx_layermaterialgetcolourb(int context, int layer, int style, int material, int state, dzxColour_s* colour) {
    return dzx::ReadColour(colour, find(context, layer), &Objects_t::GetColourB, style, material, state);
}

int dzx_layermaterialsetmode(int context, int layer, int style, int material, int state, int mode) {
    // Shares dzx::SetMode with the object libraries, so a change there alters both kinds of layer.
    return dzx::SetMode(mode, find(context, layer), &Objects_t::SetMode, style, material, state);
}

int dzx_layermaterialsetswitcha(int context, int layer, int style, int material, int state, bool on) {
    // Eight switches, A to H, go through one kit method that tells them apart by the letter; the
    // object libraries offer just A to E. Style, material and state pick the entry, so a switch
    // set for one state leaves the choice for other states to calls of their own.
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'A', on);
}

int dzx_layermaterialsetswitchb(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'B', on);
}

int dzx_layermaterialsetswitchc(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'C', on);
}

int dzx_layermaterialsetswitchd(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'D', on);
}

int dzx_layermaterialsetswitche(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'E', on);
}

int dzx_layermaterialsetswitchf(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'F', on);
}

int dzx_layermaterialsetswitchg(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'G', on);
}

int dzx_layermaterialsetswitchh(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Objects_t::SetSwitch, style, material, state, 'H', on);
}

int dzx_layermaterialgetflag(int context, int layer, int style, int material, int state, int* flag) {
    *flag = 0;
    // The flag is cleared first and so reads as 0 when the layer is missing.
    return call(context, layer, &Objects_t::GetMaterialFlag, style, material, state, flag);
}
