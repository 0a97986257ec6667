/*
 * Builds reinforcing bars and passes their look on to the rebar interface of a layer, with three
 * functions that read from bolts. Each function asks the layer for its interface anew, and a layer
 * without it gives DZ_ERROR_NO_LAYER. Only creating a bar does much work here: it joins start,
 * bends and end into one centre line, checks it and sends it with the radii. Apart from that one,
 * functions that give a number set it to 0 first, so a refused call does not leave an old one.
 */
#include "view/kit/dzx_rebars.h"

#include "geometry/vector_math.h"
#include "view/kit/dzx_access.h"

namespace {

using Bars_t = IDxLayerInterfaceBramixRebar;

Bars_t* find(int context, int layer) { return dzx::Ask(dzx_getlayer(context, layer), dzx::rebars); }

template <class Operation, class... Arguments>
int call(int context, int layer, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, operation, arguments...);
}

using Bolts_t = IDxLayerInterfaceBramixBolt;

Bolts_t* findBolts(int context, int layer) { return dzx::Ask(dzx_getlayer(context, layer), dzx::bolts); }

// The line that is reported for a centre line with a leg of no length, by where that leg is; 0 for a sound one.
int faultOf(const std::vector<DxPoint_s>& points) {
    const auto isEmpty = [&](size_t leg) { return geometry::Length(points[leg + 1] - points[leg]) < 1e-5; };
    // Index of the last leg, not of a point: 4 points have legs 0 to 2. There must be at least two
    // points, or the subtraction wraps around; start and end see to that.
    const size_t last = points.size() - 2;
    // The order decides when more than one leg is empty: first, last, then those between. With
    // start, one bend and end, a bend on the start gives 98 and one on the end 104; a bar without
    // bends whose ends meet gives 90.
    if (isEmpty(0)) return last == 0 ? 90 : 98;
    if (isEmpty(last)) return 104;
    for (size_t leg = 1; leg < last; ++leg)
        if (isEmpty(leg)) return 112;
    return 0;
}

}  // namespace

int dzx_layerrebarobjectcreate(int context, int layer, int barId, DxPoint_s start, DxPoint_s end, double diameter,
                               DxSpan<const dzxBend_s> bends, int* object) {
    Bars_t* bars = find(context, layer);
    if (!bars) return DZ_ERROR_NO_LAYER;
    if (diameter < 0.00001) return DZ_ERROR_FAILED;
    std::vector<DxPoint_s> points{start};
    // Runs beside points, one radius for each; the ends have nothing to round, so they hold 0. One
    // bend of radius 50 gives 0, 50, 0.
    std::vector<double> radii{0};
    for (const auto& [point, radius] : bends) {
        points.push_back(point);
        radii.push_back(radius);
    }
    points.push_back(end);
    radii.push_back(0);
    if (const int line = faultOf(points)) {
        dx3dRuntime().breakpoint("dx3d_library_bramixrebar", line);
        return DZ_ERROR_FAILED;
    }
    // The kit is given half the diameter, so 16 is sent as 8. Only here can object be written; the
    // refusals above leave it as it was.
    return dzx::Result(bars->CreateBar(object, barId, diameter / 2, int(points.size()), points.data(), radii.data()));
}

int dzx_layerrebarobjectdelete(int context, int layer, int object) { return call(context, layer, &Bars_t::DeleteObject, object); }

int dzx_layerrebarobjectsetmaterial(int context, int layer, int object, int material) {
    return call(context, layer, &Bars_t::SetObjectMaterial, object, material);
}

int dzx_layerrebarobjectgetmaterial(int context, int layer, int object, int* material) {
    *material = 0;
    return call(context, layer, &Bars_t::GetObjectMaterial, object, material);
}

// A default argument is worked out where the call stands, so place gives the layer the caller's
// file and line, not those of this function.
int dzx_layerrebarcreatestyle(int context, int layer, int* style, dzxPlace_t place) {
    *style = 0;
    return call(context, layer, &Bars_t::CreateStyle, style, place.file_name(), int(place.line()));
}

int dzx_layerrebardeletestyle(int context, int layer, int style) { return call(context, layer, &Bars_t::DeleteStyle, style); }

int dzx_layerrebarcreatestateset(int context, int layer, int* stateSet) {
    *stateSet = 0;
    return call(context, layer, &Bars_t::CreateStateSet, stateSet);
}

int dzx_layerrebarobjectsetstate(int context, int layer, int stateSet, int object, int state) {
    // The interface sets the state of a list of objects; this sends a list of one, whose address
    // holds only during the call.
    return call(context, layer, &Bars_t::SetObjectStates, stateSet, 1, &object, state);
}

int dzx_layerrebargetobjectstate(int context, int layer, int stateSet, int object, int* state) {
    *state = 0;
    return call(context, layer, &Bars_t::GetObjectState, stateSet, object, state);
}

int dzx_layerrebarcreatematerial(int context, int layer, int* material, dzxPlace_t place) {
    *material = 0;
    return call(context, layer, &Bars_t::CreateMaterial, material, place.file_name(), int(place.line()));
}

int dzx_layerrebarmaterialsetcolor(int context, int layer, int style, int material, int state, dzxColour_s colour) {
    return call(context, layer, &Bars_t::SetColourA, style, material, state, dzx::ToBytes(colour));
}

int dzx_layerrebarmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s* colour) {
    return dzx::ReadColour(colour, find(context, layer), &Bars_t::GetColourA, style, material, state);
}

int dzx_layerboltgetobjectstate(int context, int layer, int stateSet, int object, int* state) {
    *state = 0;
    return dzx::Call(findBolts(context, layer), DZ_ERROR_NO_LAYER, &Bolts_t::GetObjectState, stateSet, object, state);
}

int dzx_layerboltobjectgetmaterial(int context, int layer, int object, int* material) {
    *material = 0;
    return dzx::Call(findBolts(context, layer), DZ_ERROR_NO_LAYER, &Bolts_t::GetObjectMaterial, object, material);
}

int dzx_layerboltmaterialgetcolor(int context, int layer, int style, int material, int state, dzxColour_s* colour) {
    return dzx::ReadColour(colour, findBolts(context, layer), &Bolts_t::GetColourA, style, material, state);
}
