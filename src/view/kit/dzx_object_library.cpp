/*
 * Forwards calls on shared geometry, its instances, its styles and materials, and on textures to
 * the interfaces of the kit. Callers hold only numbers; each call finds the layer or resource
 * manager anew, asks it for the right interface and turns the outcome into an error code. Layer
 * calls run through one helper and texture calls through another, since textures belong to a
 * resource manager of the context and not to a layer. Nothing is kept here between calls.
 */
#include "view/kit/dzx_object_library.h"

#include "view/kit/dzx_access.h"

namespace {

using Library_t = IDxLayerInterfaceObjectLibrary;

// Asks the layer for its object library, which a layer of another kind does not have; the callers
// below then report DZ_ERROR_NO_LAYER.
Library_t* find(int context, int layer) { return dzx::Ask(dzx_getlayer(context, layer), dzx::objectLibrary); }

// Takes its arguments by value, so pointers to results pass through unchanged and the kit writes
// straight into the caller's variables.
template <class Operation, class... Arguments>
int call(int context, int layer, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, operation, arguments...);
}

// The count is checked before the layer is looked up, so a count of 0 gives DZ_ERROR_FAILED even
// where the layer is missing. The array has to hold enough numbers for the count, as its length
// cannot be seen from here. One signature fits all three kinds of geometry.
int append(int context, int layer, int (Library_t::*operation)(int, int, const float*), int object, int count, const float* numbers) {
    return count < 1 ? DZ_ERROR_FAILED : call(context, layer, operation, object, count, numbers);
}

using Textures_t = IDxResourceManagerExternalManagement;

// Fails in steps: DZ_ERROR_NO_CONTEXT without the context, DZ_ERROR_FAILED when the manager does
// not offer textures, and past that the outcome of the operation, with refused as the code given
// to dzx::Result. So the caller of this helper picks how a refusal reads.
template <class Operation, class... Arguments>
int callManager(int context, int manager, int refused, Operation operation, Arguments... arguments) {
    IDxContext* found = dzx_getcontext(context);
    if (!found) return DZ_ERROR_NO_CONTEXT;
    Textures_t* textures = dzx::Ask(found->GetResourceManager(manager), dzx::textures);
    return textures ? dzx::Result((textures->*operation)(arguments...), refused) : DZ_ERROR_FAILED;
}

}  // namespace

// The object number is not cleared first, unlike in the getters, so read it only after success.
int dzx_layerobjlibobjectcreate(int context, int layer, int* object) { return call(context, layer, &Library_t::CreateObject, object); }

int dzx_layerobjlibobjectdelete(int context, int layer, int object) { return call(context, layer, &Library_t::DeleteObject, object); }

int dzx_layerobjlibobjectsetmaterial(int context, int layer, int object, int material) {
    return call(context, layer, &Library_t::SetObjectMaterial, object, material);
}

int dzx_layerobjlibobjectgetmaterial(int context, int layer, int object, int* material) {
    *material = 0;
    // Cleared beforehand, so a caller that ignores the result sees 0 and not a leftover value.
    return call(context, layer, &Library_t::GetObjectMaterial, object, material);
}

int dzx_layerobjlibobjectsettriangles(int context, int layer, int object, int count, const float* xyz9) {
    return append(context, layer, &Library_t::SetTriangles, object, count, xyz9);
}

int dzx_layerobjlibobjectsettexturedtriangles(int context, int layer, int object, int count, const float* xyzuv15) {
    return append(context, layer, &Library_t::SetTexturedTriangles, object, count, xyzuv15);
}

int dzx_layerobjlibobjectsetlines(int context, int layer, int object, int count, const float* xyz6) {
    return append(context, layer, &Library_t::SetLines, object, count, xyz6);
}

int dzx_layerobjlibinstancecreate(int context, int layer, int object, int* instance) {
    return call(context, layer, &Library_t::CreateInstance, object, instance);
}

int dzx_layerobjlibinstancedelete(int context, int layer, int instance) {
    return call(context, layer, &Library_t::DeleteInstance, instance);
}

int dzx_layerobjlibinstancesetobject(int context, int layer, int instance, int object) {
    return call(context, layer, &Library_t::SetInstanceObject, instance, object);
}

int dzx_layerobjlibinstancegetobject(int context, int layer, int instance, int* object) {
    *object = 0;
    return call(context, layer, &Library_t::GetInstanceObject, instance, object);
}

int dzx_layerobjlibinstancesetposition(int context, int layer, int instance, DxPoint_s point) {
    return call(context, layer, &Library_t::SetInstancePosition, instance, point);
}

int dzx_layerobjlibinstancesetrotation(int context, int layer, int instance, DxPoint_s axis, double degrees) {
    // The floats made from the axis are a temporary that lives until this statement ends, so the
    // pointer is good during the call only. The angle stays in degrees and loses precision from
    // double to float.
    return call(context, layer, &Library_t::SetInstanceRotation, instance, dzx::ToFloats(axis).data(), float(degrees));
}

int dzx_layerobjlibinstancesetscale(int context, int layer, int instance, DxPoint_s factors) {
    // Same lifetime as for the axis: the three factors are gone once the call returns.
    return call(context, layer, &Library_t::SetInstanceScale, instance, dzx::ToFloats(factors).data());
}

int dzx_layerobjlibgetinstancestate(int context, int layer, int stateSet, int instance, int* state) {
    *state = 0;
    // The outcome passes through dzx::Result once more with DZ_ERROR_NO_LAYER, which the other
    // getters of this library do not do, so do not expect the same codes from them.
    return dzx::Result(call(context, layer, &Library_t::GetObjectState, stateSet, instance, state), DZ_ERROR_NO_LAYER);
}

int dzx_layerobjlibcreatestyle(int context, int layer, int* style, dzxPlace_t place) {
    // The kit is told the file and line of the place that asked for the style, not of this
    // function.
    return call(context, layer, &Library_t::CreateStyle, style, place.file_name(), int(place.line()));
}

int dzx_layerobjlibdeletestyle(int context, int layer, int style) { return call(context, layer, &Library_t::DeleteStyle, style); }

int dzx_layerobjlibcreatematerial(int context, int layer, int* material, dzxPlace_t place) {
    *material = 0;
    return call(context, layer, &Library_t::CreateMaterial, material, place.file_name(), int(place.line()));
}

int dzx_layerobjlibmaterialsetcolor(int context, int layer, int style, int material, int state, dzxColour_s colour) {
    // The kit takes colours as bytes, so the colour is converted on the way in.
    return call(context, layer, &Library_t::SetColourA, style, material, state, dzx::ToBytes(colour));
}

int dzx_layerobjlibmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s* colour) {
    // Does not use the local helper: the colour has to be converted on its way back, so
    // dzx::ReadColour gets the interface and the getter and makes the call itself.
    return dzx::ReadColour(colour, find(context, layer), &Library_t::GetColourA, style, material, state);
}

int dzx_layerobjlibmaterialsetmode(int context, int layer, int style, int material, int state, int mode) {
    // The mode also goes by a shared function instead of the local helper, so its checks and codes
    // are those of dzx::SetMode.
    return dzx::SetMode(mode, find(context, layer), &Library_t::SetMode, style, material, state);
}

int dzx_layerobjlibmaterialsetvalue(int context, int layer, int style, int material, int state, int texture) {
    return call(context, layer, &Library_t::SetTexture, style, material, state, texture);
}

int dzx_layerobjlibmaterialsetswitcha(int context, int layer, int style, int material, int state, bool on) {
    // The five switch functions share one kit method and differ only in the letter, which must
    // match the last letter of the function name.
    return call(context, layer, &Library_t::SetSwitch, style, material, state, 'A', on);
}

int dzx_layerobjlibmaterialsetswitchb(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Library_t::SetSwitch, style, material, state, 'B', on);
}

int dzx_layerobjlibmaterialsetswitchc(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Library_t::SetSwitch, style, material, state, 'C', on);
}

int dzx_layerobjlibmaterialsetswitchd(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Library_t::SetSwitch, style, material, state, 'D', on);
}

int dzx_layerobjlibmaterialsetswitche(int context, int layer, int style, int material, int state, bool on) {
    return call(context, layer, &Library_t::SetSwitch, style, material, state, 'E', on);
}

int dzx_resourceget(int context, int manager, const char* file, int* texture) {
    // Getting and creating a texture report a refusal as DZ_ERROR_RESOURCE, while deleting and
    // setting the mode use DZ_ERROR_FAILED.
    return callManager(context, manager, DZ_ERROR_RESOURCE, &Textures_t::GetTexture, file, texture);
}

int dzx_resourcecreatetexture(int context, int manager, int format, int width, int height, const void* pixels, int* texture) {
    // The pixels must cover the full width and height in the given format; neither their size nor
    // the format is checked on this side.
    return callManager(context, manager, DZ_ERROR_RESOURCE, &Textures_t::CreateTexture, format, width, height, pixels, texture);
}

int dzx_resourcedelete(int context, int manager, int texture) {
    return callManager(context, manager, DZ_ERROR_FAILED, &Textures_t::DeleteTexture, texture);
}

int dzx_resourcesetmode(int context, int manager, int texture, int mode) {
    return callManager(context, manager, DZ_ERROR_FAILED, &Textures_t::SetTextureMode, texture, mode);
}
