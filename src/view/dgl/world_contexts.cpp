/*
 * Gathers a view's settings into a context for the drawers, and answers whether points lie in its
 * work area. A context is either one of the shared ones, filled at first use and kept until
 * sharing is switched off, or a new one that belongs to the caller until it is given back.
 */
#include "view/dgl/world_contexts.h"

#include <array>
#include <utility>

#include "base/options/opt_options.h"
#include "geometry/current_system.h"
#include "view/selection/chamfer_handles.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

namespace {

std::array<dglWorldContext_t, 9> shared;  // by world; 0 is never used
int isShared = 0;

void fill(dglWorldContext_t& context, int world, int full) {
    applView_t view;
    if (!wrld_get_view_record(world, view)) return;
    context.isFilled = 1;
    context.world = view.view_number;
    applGetViewFlags(world, context.viewFlags);
    context.visibility = view.visibility;
    context.projection = view.projection;
    const unsigned words[] = {view.flags_a, view.flags_b, view.flags_c, view.flags_d, unsigned(view.joint_text), unsigned(view.point_type)};
    std::copy(std::begin(words), std::end(words), context.display);
    // Clears the fast form and sets the exact forms of parts, bolts, holes and welds: 0x1 becomes
    // 0x12A. The plain flag below still follows the view's own bits.
    if (!full) context.display[2] = (view.flags_c & ~0xD5u) | 0x12A;
    context.scale = view.text_value;
    context.isPlain = !(view.flags_c & 1);
    context.labels = view.flags_d & 1;
    context.firstLine = view.flags_d & 2;
    context.secondLine = view.flags_d & 4;
    context.drawChamfers = sel_chamfer_handle_mode() != 2;
}

bool isSharedContext(const dglWorldContext_t* context) { return context >= shared.data() && context < shared.data() + shared.size(); }

}  // namespace

dglWorldContext_t* dglGetWorldContext(int world, int full) {
    if (world == 0) world = wrld_get_current_world();
    // Worlds 1 to 8 can be shared; others get their own context even then. A shared one that is
    // already filled ignores the value of full.
    dglWorldContext_t* context = isShared && world > 0 && world < 9 ? &shared[world] : new dglWorldContext_t;
    if (!context->isFilled) fill(*context, world, full);
    return context;
}

int dglFreeWorldContext(dglWorldContext_t** context) {
    if (!context || !*context) return 0;
    const dglWorldContext_t* given = std::exchange(*context, nullptr);
    // Decided by address, not by the current mode, so a shared context given back after sharing
    // has ended is not deleted.
    if (isSharedContext(given)) return 1;
    delete given;
    return 0;
}

int dglSetStaticWorldContexts(int on) {
    // Emptying them makes the next period of sharing read the views' settings afresh. Contexts
    // still held from the array lose their contents too.
    if (!on) shared = {};
    return std::exchange(isShared, on);
}

int dglGetDefaultFontSize() {
    const int size = optOptions_c::Get().GetInt("QZ_DEFAULT_FONT_SIZE");
    return size < 1 ? 9 : size;
}
double dglGetWorkAreaExtension() {
    // Read once per run; later changes of the option have no effect.
    static const double extension = optOptions_c::Get().GetDouble("QZ_RENDERED_WORKAREA_EXTENSION");
    return extension;
}

bool dglIsPointInWorkArea(int world, const Vector_c* point) {
    Vector_c min, max;
    if (!point || !applGetViewCamera(world, min, max)) return false;
    const double margin = dglGetWorkAreaExtension();
    // The limits are exclusive: with 0 to 1000 and a margin of 50, -49 is inside and -50 is not.
    const auto isBetween = [=](double low, double value, double high) { return low - margin < value && value < high + margin; };
    return isBetween(min.x, point->x, max.x) && isBetween(min.y, point->y, max.y) && isBetween(min.z, point->z, max.z);
}
bool dglIsLocalOriginInWorkArea(int world) {
    const Vector_c origin = geometry::ToGlobal({});
    return dglIsPointInWorkArea(world, &origin);
}
bool dglIsOriginInWorkArea(int world) {
    const Vector_c origin;
    return dglIsPointInWorkArea(world, &origin);
}
