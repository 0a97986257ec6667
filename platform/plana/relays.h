/*
 * Gives callers one class with an operation for each number from 01 to 82. Numbers in use are
 * declared one by one with their real types and forwarded to the drawings interface, while the
 * rest come from a macro that makes stubs. The class has no data members, so its objects are
 * interchangeable.
 */
#pragma once

// The operations that the application's callback objects relay by number. Where a number has a name, new code calls the name. Relayed
// objects are raw pointers that the caller deletes. Numbers without a name accept anything and answer 0.

#include <string>
#include <vector>

#include "geometry/plain.h"

// Declarations are enough to pass the pointers around. Code that deletes a returned object has to
// include the full class first, as deleting an incomplete type does not run its destructor
// properly.
class drDrawing_c;
class drObject_c;
class drRebar_c;
class grclaBolt_c;
class grclaChamfer_c;
class grclaDetailMark_c;
class grclaGridLine_c;
class grclaGrid_c;
class grclaMark_c;
class grclaPart_c;
class grclaPourBreak_c;
class grclaReferenceModel_c;
class grclaSectionMark_c;
class grclaSurfacing_c;
class grclaSymbol_c;
class grclaText_c;
class grclaView_c;
class grclaWeldMark_c;
class grclaWeld_c;

namespace drawings {

class DrawingRelays_i {
public:
    std::string DrawingsOp03(const std::string& name, const char* folder, const char* mode);  // FindAttributeFile
    // The unnamed third argument is the number that GetPositionText takes; left out it is 0.
    std::string DrawingsOp07(int object, int kind, int = 0);                                  // GetPositionText
    bool DrawingsOp76(const std::string& name, int object, std::string&);                     // GetReportProperty
    drObject_c* DrawingsOp26(int id, int view = 0);                                           // GetObjectById
    grclaPourBreak_c* DrawingsOp27(int id, int view = 0);
    grclaSectionMark_c* DrawingsOp28(int id, int view = 0);
    grclaBolt_c* DrawingsOp29(int id, int view = 0);
    grclaWeld_c* DrawingsOp30(int id, int view = 0);
    grclaSurfacing_c* DrawingsOp31(int id, int view = 0);
    grclaReferenceModel_c* DrawingsOp32(int id, int view = 0);
    grclaMark_c* DrawingsOp33(int id, int view = 0);
    grclaChamfer_c* DrawingsOp34(int id, int view = 0);
    grclaSymbol_c* DrawingsOp35(int id, int view = 0);
    grclaDetailMark_c* DrawingsOp36(int id, int view = 0);
    grclaWeldMark_c* DrawingsOp37(int id, int view = 0);
    grclaGrid_c* DrawingsOp38(int id, int view = 0);
    drRebar_c* DrawingsOp39(int id, int view = 0);
    grclaText_c* DrawingsOp40(int id, int view = 0);
    // Unlike in its neighbours view has no default here, so it must be given even when
    // attributeFile is left out.
    grclaView_c* DrawingsOp41(int viewId, int view, const char* attributeFile = nullptr);
    // Both arguments can be left out; DrawingsOp42() asks for drawing 0 in view 0.
    drDrawing_c* DrawingsOp42(int id = 0, int view = 0);
    grclaPart_c* DrawingsOp43(int id, int view = 0);
    std::vector<int> DrawingsOp44(int type);  // GetObjectIds
    std::vector<int> DrawingsOp45(int type, int view);
    grclaGridLine_c* DrawingsOp46(int id, int view = 0);
    int DrawingsOp54(int colour, int mode);     // SetPenFill
    std::vector<int> DrawingsOp61(int viewId);  // GetChildViews
    Vector_c DrawingsOp62(const Vector_c&);     // ProjectPoint
    int DrawingsOp72(int colour);               // SetPenColour
    int DrawingsOp73(int type);                 // SetPenLineType

// The stub takes its arguments by forwarding reference, so it matches calls of any number and mix
// of types without copying, and does not touch them: an output argument keeps its old value. The
// result is an int, which does not convert to an object pointer.
#define DRAWINGS_OP(n)          \
    template <class... A>       \
    int DrawingsOp##n(A&&...) { \
        return 0;               \
    }
    // The number is pasted as text, so the leading zero counts: 01 makes DrawingsOp01, and 08 is
    // never read as an octal number. Take a number out of this list when it gets a real
    // declaration above. Otherwise the template stays as an overload and wins calls whose argument
    // types do not match exactly, which then quietly answer 0.
    DRAWINGS_OP(01)
    DRAWINGS_OP(02)
    DRAWINGS_OP(04)
    DRAWINGS_OP(05)
    DRAWINGS_OP(06)
    DRAWINGS_OP(08)
    DRAWINGS_OP(09)
    DRAWINGS_OP(10)
    DRAWINGS_OP(11)
    DRAWINGS_OP(12)
    DRAWINGS_OP(13)
    DRAWINGS_OP(14)
    DRAWINGS_OP(15)
    DRAWINGS_OP(16)
    DRAWINGS_OP(17)
    DRAWINGS_OP(18)
    DRAWINGS_OP(19)
    DRAWINGS_OP(20)
    DRAWINGS_OP(21)
    DRAWINGS_OP(22)
    DRAWINGS_OP(23)
    DRAWINGS_OP(24)
    DRAWINGS_OP(25)
    DRAWINGS_OP(47)
    DRAWINGS_OP(48)
    DRAWINGS_OP(49)
    DRAWINGS_OP(50)
    DRAWINGS_OP(51)
    DRAWINGS_OP(52)
    DRAWINGS_OP(53)
    DRAWINGS_OP(55)
    DRAWINGS_OP(56)
    DRAWINGS_OP(57)
    DRAWINGS_OP(58)
    DRAWINGS_OP(59)
    DRAWINGS_OP(60)
    DRAWINGS_OP(63)
    DRAWINGS_OP(64)
    DRAWINGS_OP(65)
    DRAWINGS_OP(66)
    DRAWINGS_OP(67)
    DRAWINGS_OP(68)
    DRAWINGS_OP(69)
    DRAWINGS_OP(70)
    DRAWINGS_OP(71)
    DRAWINGS_OP(74)
    DRAWINGS_OP(75)
    DRAWINGS_OP(77)
    DRAWINGS_OP(78)
    DRAWINGS_OP(79)
    DRAWINGS_OP(80)
    DRAWINGS_OP(81)
    DRAWINGS_OP(82)
#undef DRAWINGS_OP
};

}  // namespace drawings
