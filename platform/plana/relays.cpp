/*
 * Passes numbered calls on to the object that Drawings_i::Get returns, whose methods do the work
 * under readable names. Arguments and plain results go through as they are. Objects come back in
 * owning pointers, and the relay releases these to hand out raw ones. The relays keep nothing
 * between calls.
 */
#include "plana/relays.h"

#include "plana/drawings.h"

namespace drawings {

namespace {

// Drawings_i::Get has to have an instance by the time a relay is called, since its pointer is
// dereferenced as it comes. It is asked again at every call and not stored here.
Drawings_i& all() { return *Drawings_i::Get(); }

}  // namespace

std::string DrawingRelays_i::DrawingsOp03(const std::string& name, const char* folder, const char* mode) {
    return all().FindAttributeFile(name, folder, mode);
}
std::string DrawingRelays_i::DrawingsOp07(int object, int kind, int number) { return all().GetPositionText(object, kind, number); }
// The caller's string is handed on by reference, so whatever GetReportProperty writes lands there
// directly.
bool DrawingRelays_i::DrawingsOp76(const std::string& name, int object, std::string& text) {
    return all().GetReportProperty(name, object, text);
}
// Without release() the temporary owner would delete the object at the end of this statement and
// the caller would get a dangling pointer. The same holds for the other relays that return
// objects.
drObject_c* DrawingRelays_i::DrawingsOp26(int id, int view) { return all().GetObjectById(id, view).release(); }
grclaPourBreak_c* DrawingRelays_i::DrawingsOp27(int id, int view) { return all().GetPourBreak(id, view).release(); }
grclaSectionMark_c* DrawingRelays_i::DrawingsOp28(int id, int view) { return all().GetSectionMark(id, view).release(); }
grclaBolt_c* DrawingRelays_i::DrawingsOp29(int id, int view) { return all().GetBolt(id, view).release(); }
grclaWeld_c* DrawingRelays_i::DrawingsOp30(int id, int view) { return all().GetWeldObject(id, view).release(); }
grclaSurfacing_c* DrawingRelays_i::DrawingsOp31(int id, int view) { return all().GetSurfacing(id, view).release(); }
grclaReferenceModel_c* DrawingRelays_i::DrawingsOp32(int id, int view) { return all().GetReferenceModel(id, view).release(); }
grclaMark_c* DrawingRelays_i::DrawingsOp33(int id, int view) { return all().GetMark(id, view).release(); }
grclaChamfer_c* DrawingRelays_i::DrawingsOp34(int id, int view) { return all().GetChamfer(id, view).release(); }
grclaSymbol_c* DrawingRelays_i::DrawingsOp35(int id, int view) { return all().GetSymbol(id, view).release(); }
grclaDetailMark_c* DrawingRelays_i::DrawingsOp36(int id, int view) { return all().GetDetailMark(id, view).release(); }
grclaWeldMark_c* DrawingRelays_i::DrawingsOp37(int id, int view) { return all().GetWeldMark(id, view).release(); }
grclaGrid_c* DrawingRelays_i::DrawingsOp38(int id, int view) { return all().GetGrid(id, view).release(); }
drRebar_c* DrawingRelays_i::DrawingsOp39(int id, int view) { return all().GetRebar(id, view).release(); }
grclaText_c* DrawingRelays_i::DrawingsOp40(int id, int view) { return all().GetText(id, view).release(); }
// A caller that leaves out attributeFile sends a null pointer on to GetViewObject, not an empty
// string.
grclaView_c* DrawingRelays_i::DrawingsOp41(int viewId, int view, const char* attributeFile) {
    return all().GetViewObject(viewId, view, attributeFile).release();
}
drDrawing_c* DrawingRelays_i::DrawingsOp42(int id, int view) { return all().GetDrawing(id, view).release(); }
grclaPart_c* DrawingRelays_i::DrawingsOp43(int id, int view) { return all().GetPart(id, view).release(); }
// This is a different overload from the one that DrawingsOp45 uses, so leaving out the view is not
// the same call as passing view 0.
std::vector<int> DrawingRelays_i::DrawingsOp44(int type) { return all().GetObjectIds(type); }
std::vector<int> DrawingRelays_i::DrawingsOp45(int type, int view) { return all().GetObjectIds(type, view); }
grclaGridLine_c* DrawingRelays_i::DrawingsOp46(int id, int view) { return all().GetGridLine(id, view).release(); }
int DrawingRelays_i::DrawingsOp54(int colour, int mode) { return all().SetPenFill(colour, mode); }
std::vector<int> DrawingRelays_i::DrawingsOp61(int viewId) { return all().GetChildViews(viewId); }
Vector_c DrawingRelays_i::DrawingsOp62(const Vector_c& p) { return all().ProjectPoint(p); }
int DrawingRelays_i::DrawingsOp72(int colour) { return all().SetPenColour(colour); }
int DrawingRelays_i::DrawingsOp73(int type) { return all().SetPenLineType(type); }

}  // namespace drawings
