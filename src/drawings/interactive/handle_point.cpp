/*
 * Shows the points a user can pull and passes each pull on to the owner. A handle is drawn in a
 * segment named by the id of the owner's drawing object and its own identifier, which is also how
 * it is erased. MoveTo stores the point, lets the restrictor correct it and then tells the owner.
 * The owner is kept as a plain pointer and used in drawing, erasing and moving, so it must outlive
 * its handles.
 */
#include "drawings/interactive/handle_point.h"

#include "base/kit/groups.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// 0 when the owner has no drawing object.
int keyOf(gruiUpdateable_c* owner) {  // of the segments of its handles: what a pick answers
    auto* object = dynamic_cast<gruiObject_c*>(owner);
    drObject_c* drawn = object ? object->GetDrawingObject() : nullptr;
    return drawn ? drawn->GetId() : 0;
}

}  // namespace

std::unique_ptr<gruiHandlePoint_ci> gruiHandlePoint_ci::Create(gruiDrawable_c* drawable, int identifier, int tag, int world,
                                                               std::unique_ptr<gruiHandleRestrictor_c> restrictor, int style) {
    auto* owner = dynamic_cast<gruiUpdateable_c*>(drawable);
    if (!owner) return nullptr;
    std::unique_ptr<gruiHandlePoint_ci> handle(new gruiHandlePoint_ci);
    handle->owner = owner;
    handle->identifier = identifier;
    handle->tag = tag;
    handle->world = world;
    handle->style = style;
    handle->restrictor = std::move(restrictor);
    // Has to come last: the owner reads the identifier from the handle to tell which point is
    // meant.
    owner->GetHandlePosition(handle->point, *handle);
    return handle;
}

bool gruiHandlePoint_ci::Draw() {
    Erase();
    const drawings::ViewScope scope(world);
    const int key = keyOf(owner);
    // Symbol 36 is for a selected handle and 37 for others; style 1 adds 2, which makes them 38
    // and 39.
    const int symbol = (grseIsItemSelected({key, identifier, plana().GetObjectType(key)}) ? 36 : 37) + (style == 1 ? 2 : 0);
    plana().BeginTemporaryGraphics(1000);
    // Also true when no segment could be opened; the handle is then just not shown.
    if (!plana().OpenSegment(key, identifier)) return true;
    plana().SetPen(152, 1, 1);
    constexpr double size = 4;
    const Vector_c at = plana().GroupToSheet(plana().ProjectPoint(point));
    if (kit_calls::dxg_setsymbollibrary("bramix") == 0) kit_dxg_symbol(symbol, at.x, at.y, 1, size, size, 0, 0);
    plana().CloseSegment();
    return true;
}

bool gruiHandlePoint_ci::Erase() {
    const drawings::ViewScope scope(world);
    plana().DeleteSegment(keyOf(owner), identifier);
    return true;
}

bool gruiHandlePoint_ci::MoveTo(const Vector_c& to) {
    point = to;
    if (restrictor) {
        Vector_c allowed;
        // The restrictor is given the handle itself, so the wanted point must be stored before it
        // is asked.
        point = restrictor->Restrict(allowed, *this);
    }
    return owner->UpdateFromHandle(*this);
}

bool gruiHandlePoint_ci::MoveBy(const Vector_c& displacement) {
    const drawings::ViewScope scope(world);
    // MoveTo takes a point of the view, so the displacement is added on paper and the sum taken
    // back.
    return MoveTo(plana().UnprojectPoint(plana().ProjectPoint(point) + displacement));
}
