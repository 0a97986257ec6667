/*
 * Fetches a typed interface from one of the kit's objects and turns the outcome of its operations
 * into the client layer's error codes. A constant per interface carries the number to ask for, and
 * Ask gives a typed pointer or null. Call accepts that null and answers with the code its caller
 * chose for a missing interface, so callers can chain the two without a test between. The
 * remaining helpers convert colours, points and line widths on the way.
 */
#pragma once

// How the client layer reaches the kit's interfaces. For the sources of this folder only.

#include <array>
#include <vector>

#include "lumora/root.h"
#include "view/kit/dx3d_runtime.h"
#include "view/kit/dzx_context.h"

namespace dzx {

// Interface is not stored but fixes the type that Ask returns. The numbers are not unique: 3
// stands for both windowCamera and viewEvents. A constant must therefore be used on the right sort
// of object, since the version check cannot tell the two apart.
template <class Interface>
struct Asked_t {
    int kind;  // and the version that it must have
    const char* header;
    int line;  // both for the report of another version
};

inline constexpr Asked_t<IDxWindowInterfaceEventHandler> windowEvents{1, "IDxWindowInterfaceEventHandler", 12};
inline constexpr Asked_t<IDxWindowInterfaceCamera> windowCamera{3, "IDxWindowInterfaceCamera", 19};
inline constexpr Asked_t<IDxViewInterfaceScreen> viewScreen{1, "IDxViewInterfaceScreen", 21};
inline constexpr Asked_t<IDxViewInterfaceExternalInit> viewInit{2, "IDxViewInterfaceExternalInit", 19};
inline constexpr Asked_t<IDxViewEventHandler> viewEvents{3, "IDxViewEventHandler", 16};
inline constexpr Asked_t<IDxViewInterfaceBitmapWin32> viewBitmap{6, "IDxViewInterfaceBitmapWin32", 18};
inline constexpr Asked_t<IDxRenderingInterfaceCamera> rendererCamera{2, "IDxRenderingInterfaceCamera", 17};
inline constexpr Asked_t<IDxRenderingInterfacePicker> rendererPicker{5, "IDxRenderingInterfacePicker", 15};
inline constexpr Asked_t<IDxRenderingInterfaceFrame> rendererFrame{7, "IDxRenderingInterfaceFrame", 16};
inline constexpr Asked_t<IDxRenderingInterfaceOpenGLSettings> rendererSettings{8, "IDxRenderingInterfaceOpenGLSettings", 23};
inline constexpr Asked_t<IDxSceneInterfacePresentation> presentation{1, "IDxSceneInterfacePresentation", 15};
inline constexpr Asked_t<IDxIndexInterfaceOctree> indexOctree{1, "IDxIndexInterfaceOctree", 31};
inline constexpr Asked_t<IDxInteractorParameterInterface> interactorParameters{2, "IDxInteractorParameterInterface", 16};
inline constexpr Asked_t<IDxLayerInterfaceObjectLibrary> objectLibrary{2, "IDxLayerInterfaceObjectLibrary", 14};
inline constexpr Asked_t<IDxLayerInterfaceSymbolLibrary> symbolLibrary{3, "IDxLayerInterfaceSymbolLibrary", 14};
inline constexpr Asked_t<IDxLayerInterfaceBramixObjects> modelObjects{4, "IDxLayerInterfaceBramixObjects", 16};
inline constexpr Asked_t<IDxLayerInterfaceBramixRebar> rebars{5, "IDxLayerInterfaceBramixRebar", 17};
inline constexpr Asked_t<IDxLayerInterfaceBramixBolt> bolts{7, "IDxLayerInterfaceBramixBolt", 27};
inline constexpr Asked_t<IDxResourceManagerExternalManagement> textures{2, "IDxResourceManagerExternalManagement", 16};

template <class Interface>
Interface* Ask(IDxObject* object, const Asked_t<Interface>& asked) {  // null without an object, the interface or the right version
    IDxInterface* found = object ? object->GetInterface(asked.kind) : nullptr;
    // The same number serves as kind and as expected version, so windowCamera asks for 3 and
    // accepts version 3. A missing interface returns null silently; another version is reported as
    // "IDxWindowInterfaceCamera(19)" and gives null as well.
    if (!found || found->Version() == asked.kind) return static_cast<Interface*>(found);
    dx3dRuntime().breakpoint(asked.header, asked.line);
    return nullptr;
}

// The kit answers 0 for success; any other value is replaced by refused, so the kit's own number
// is lost.
inline int Result(int ofKit, int refused = DZ_ERROR_FAILED) { return ofKit == 0 ? DZ_ERROR_OK : refused; }

// One operation of an interface that may be missing.
template <class Interface, class Operation, class... Arguments>
int Call(Interface* interface, int missing, Operation operation, Arguments... arguments) {
    // arguments are passed by value, so an operation that returns something needs a pointer among
    // them, as ReadColour does.
    return interface ? Result((interface->*operation)(arguments...)) : missing;
}

inline DxColour_s ToBytes(dzxColour_s c) {
    return {dzx_colourtobyte(c.red), dzx_colourtobyte(c.green), dzx_colourtobyte(c.blue), dzx_colourtobyte(c.alpha)};
}

inline DxColour_s ToOpaqueBytes(dzxColour_s c) { return ToBytes({c.red, c.green, c.blue, 1}); }

// An operation of a layer whose last argument receives a colour; zeros when it fails.
template <class Interface, class Operation, class... Arguments>
int ReadColour(dzxColour_s* colour, Interface* layer, Operation operation, Arguments... arguments) {
    // Starts at zero because c is converted and stored below even when the layer is missing and
    // the operation never ran.
    DxColour_s c{0, 0, 0, 0};
    const int result = Call(layer, DZ_ERROR_NO_LAYER, operation, arguments..., &c);
    *colour = {dzx_bytetocolour(c.red), dzx_bytetocolour(c.green), dzx_bytetocolour(c.blue), dzx_bytetocolour(c.alpha)};
    return result;
}

// An operation of a layer whose last argument is a line width.
template <class Interface, class Operation, class... Arguments>
int SetMode(int mode, Interface* layer, Operation operation, Arguments... arguments) {
    // A width of 0 is refused only when there is a layer; without one the answer is
    // DZ_ERROR_NO_LAYER for any mode.
    if (layer && mode == 0) return DZ_ERROR_FAILED;
    // Widths 2, 4 and 8 pass as they are and the rest become 1, so 3 is drawn as 1 and not rounded
    // to a neighbour.
    return Call(layer, DZ_ERROR_NO_LAYER, operation, arguments..., mode == 2 || mode == 4 || mode == 8 ? mode : 1);
}

inline std::array<float, 3> ToFloats(DxPoint_s p) { return {float(p.x), float(p.y), float(p.z)}; }

inline std::vector<DxPoint_s> ToPoints(DxSpan<const dzxSegment_s> segments) {
    std::vector<DxPoint_s> points;
    // Two points per segment in order, so segment i lies at 2i and 2i + 1: three segments give six
    // points.
    for (const auto& [start, end] : segments) points.insert(points.end(), {start, end});
    return points;
}

}  // namespace dzx
