/*
 * Runs each operation on a symbol library by looking up its layer from the context and layer
 * handles, asking that for the library interface and calling one method of it through a pointer.
 * Nothing is kept between calls, so the order of use matters only to the objects inside the layer.
 * Colours and modes take their own helpers; the rest goes through one template.
 */
#include "view/kit/dzx_symbols.h"

#include "view/kit/dzx_access.h"

namespace {

using Symbols_t = IDxLayerInterfaceSymbolLibrary;

// The pointer serves a single call and is not stored. A layer of another kind yields no library,
// which the callers turn into DZ_ERROR_NO_LAYER.
Symbols_t* find(int context, int layer) { return dzx::Ask(dzx_getlayer(context, layer), dzx::symbolLibrary); }

// The arguments are copied, so a result can only come back through a pointer, as with symbol or
// instance below.
template <class Operation, class... Arguments>
int call(int context, int layer, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, layer), DZ_ERROR_NO_LAYER, operation, arguments...);
}

}  // namespace

int dzx_symbollibrarysetscale(int context, int layer, double scale) { return call(context, layer, &Symbols_t::SetScale, scale); }

int dzx_symbollibrarycreatesymbol(int context, int layer, int* symbol) { return call(context, layer, &Symbols_t::CreateSymbol, symbol); }

// The instances of the symbol go with it, so a caller has to forget their handles too.
int dzx_symbollibrarydeletesymbol(int context, int layer, int symbol) { return call(context, layer, &Symbols_t::DeleteSymbol, symbol); }

int dzx_symbolsetmaterial(int context, int layer, int symbol, int material) {
    return call(context, layer, &Symbols_t::SetSymbolMaterial, symbol, material);
}

// The result is cleared before the lookup, so it reads 0 when the layer is not found. The pointer
// must not be null.
int dzx_symbolgetmaterial(int context, int layer, int symbol, int* material) {
    *material = 0;
    return call(context, layer, &Symbols_t::GetSymbolMaterial, symbol, material);
}

int dzx_symbolsetlargestpixel(int context, int layer, int symbol, double metres) {
    return call(context, layer, &Symbols_t::SetLargestPixel, symbol, metres);
}

// The array arrives as a bare pointer, so the caller must make count match what it holds.
int dzx_symboladdtriangles(int context, int layer, int symbol, int count, const double* xy6) {
    return call(context, layer, &Symbols_t::AddTriangles, symbol, count, xy6);
}

int dzx_symboladdtexturedtriangles(int context, int layer, int symbol, int count, const double* xyuv12) {
    return call(context, layer, &Symbols_t::AddTexturedTriangles, symbol, count, xyuv12);
}

int dzx_symboladdlines(int context, int layer, int symbol, int count, const double* xy4) {
    return call(context, layer, &Symbols_t::AddLines, symbol, count, xy4);
}

int dzx_symbollibrarycreateinstance(int context, int layer, int symbol, int* instance) {
    return call(context, layer, &Symbols_t::CreateInstance, symbol, instance);
}

int dzx_symbollibrarydeleteinstance(int context, int layer, int instance) {
    return call(context, layer, &Symbols_t::DeleteInstance, instance);
}

// Both handles are plain ints: swapped, they would still compile. The instance comes first.
int dzx_symbolinstancesetsymbol(int context, int layer, int instance, int symbol) {
    return call(context, layer, &Symbols_t::SetInstanceSymbol, instance, symbol);
}

int dzx_symbolinstancegetsymbol(int context, int layer, int instance, int* symbol) {
    *symbol = 0;
    return call(context, layer, &Symbols_t::GetInstanceSymbol, instance, symbol);
}

int dzx_symbolinstancesetposition(int context, int layer, int instance, DxPoint_s point) {
    return call(context, layer, &Symbols_t::SetInstancePosition, instance, point);
}

int dzx_symbolinstancegetposition(int context, int layer, int instance, DxPoint_s* point) {
    *point = {};
    return call(context, layer, &Symbols_t::GetInstancePosition, instance, point);
}

// The place is split into file name and line for the kit. The name of a std::source_location has
// static lifetime, so the pointer stays good after the call.
int dzx_symbollibrarycreatematerial(int context, int layer, int* material, dzxPlace_t place) {
    return call(context, layer, &Symbols_t::CreateMaterial, material, place.file_name(), int(place.line()));
}

int dzx_symbolmaterialsetcolour(int context, int layer, int material, dzxColour_s colour) {
    return call(context, layer, &Symbols_t::SetColour, material, dzx::ToBytes(colour));
}

// Goes round the template above because the bytes of the kit have to become a dzxColour_s on the
// way back.
int dzx_symbolmaterialgetcolour(int context, int layer, int material, dzxColour_s* colour) {
    return dzx::ReadColour(colour, find(context, layer), &Symbols_t::GetColour, material);
}

// The mode travels apart from the material because the helper does not take each number as it is:
// 0 is refused.
int dzx_symbolmaterialsetmode(int context, int layer, int material, int mode) {
    return dzx::SetMode(mode, find(context, layer), &Symbols_t::SetMode, material);
}

int dzx_symbolmaterialsettexture(int context, int layer, int material, int texture) {
    return call(context, layer, &Symbols_t::SetTexture, material, texture);
}

// The four switches share one kit method, and only the letter tells them apart.
int dzx_symbolmaterialsetswitcha(int context, int layer, int material, bool on) {
    return call(context, layer, &Symbols_t::SetSwitch, material, 'A', on);
}

int dzx_symbolmaterialsetswitchb(int context, int layer, int material, bool on) {
    return call(context, layer, &Symbols_t::SetSwitch, material, 'B', on);
}

int dzx_symbolmaterialsetswitchc(int context, int layer, int material, bool on) {
    return call(context, layer, &Symbols_t::SetSwitch, material, 'C', on);
}

int dzx_symbolmaterialsetswitchd(int context, int layer, int material, bool on) {
    return call(context, layer, &Symbols_t::SetSwitch, material, 'D', on);
}
