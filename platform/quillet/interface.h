#pragma once

// The reader of CAD drawings: libquillet-105.so beside the program, found by name, with the exports createInterface and deleteInterface.
// It reads text DXF whatever the file's extension, and binary DWG through the program that the environment variable
// LINEARA_DWG_CONVERTER names (arguments: drawing, DXF file to write).
//
// Callbacks come in file order: entity begin, colour index, colour, geometry, entity end. One that answers 0 ends its entity, not the file.
// Points stay in the entity's own system: the caller applies the normal. One reading at a time. None is called
// for a file that is refused.

#include <cstdint>

using dwgCallback_t = void*;  // a plain function; null takes it back

constexpr int dwgDrawsTooMuch = 2, dwgReadInPart = 3;  // results of Read; the other: without its solids, surfaces and other drawings

struct dwgReadOptions_s {
    int32_t version;  // 13
    int32_t modeRead;
};

class dwgImportInterface_i {  // the holder calls these by number
public:
    virtual bool Slot0() = 0;                        // unnamed ones answer false
    virtual bool SetEntityBegin(dwgCallback_t) = 0;  //  1  int(int type, int* outType)
    virtual bool SetEntityEnd(dwgCallback_t) = 0;    //  2  int(int type, int* outType)
    virtual bool SetColourIndex(dwgCallback_t) = 0;  //  3  int(int index)
    virtual bool Slot4() = 0;
    virtual bool SetSkip(dwgCallback_t) = 0;    //  5  bool(int type): true leaves the entity out
    virtual bool SetColour(dwgCallback_t) = 0;  //  6  int(double red, double green, double blue), 0 to 1
    virtual bool SetFont(dwgCallback_t) = 0;    //  7  int(const char* name, char result[256])
    virtual bool SetFlatPolyline(
        dwgCallback_t) = 0;  //  8  int(int count, const double* xy): all there is when modeRead is not 0, from above
    virtual bool Slot9() = 0;
    virtual bool Slot10() = 0;
    virtual bool Slot11() = 0;
    virtual bool Slot12() = 0;
    virtual bool SetFace(dwgCallback_t) = 0;      // 13  int(int count, const double* xyz, const int16_t edges[4])
    virtual bool SetSolid(dwgCallback_t) = 0;     // 14  int(int count, const double* xyz, double thickness, const double normal[3])
    virtual bool SetPolyline(dwgCallback_t) = 0;  // 15  the same
    virtual bool SetPoint(dwgCallback_t) = 0;     // 16  int(const double xyz[3])
    virtual bool Slot17() = 0;
    virtual bool Slot18() = 0;
    virtual bool Slot19() = 0;
    virtual bool Slot20() = 0;
    virtual bool Slot21() = 0;
    virtual bool SetOption(int) = 0;          // 22  0 before reading
    virtual bool SetUnit(dwgCallback_t) = 0;  // 23  void(double millimetres): what one of the file's units stands for; before all entities
    virtual bool Slot24() = 0;
    virtual bool IsReady() = 0;                                                                         // 25
    virtual int Read(void* holder, const char* file, int mode, int flag, const dwgReadOptions_s*) = 0;  // 26  1: read; or those above

protected:
    ~dwgImportInterface_i() = default;
};

// Exports, to be found by name
extern "C" {
using createInterface_t = dwgImportInterface_i*();
using deleteInterface_t = bool(dwgImportInterface_i*);
}
