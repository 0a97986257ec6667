/*
 * Keeps a group of drawn handles for each attached view and translates the handle numbers that
 * callers hold into the kit's instances in those groups. Bitmaps are stored once as bytes and
 * become a symbol of a group when a handle there first uses them. A view must be attached before a
 * handle can be made in it, and a group that is attached later gets no copies of earlier handles.
 * Points come in local coordinates and go to the kit as global ones.
 */
#include "view/mouse3d/dm_handles.h"

#include <map>
#include <vector>

#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/mouse3d/handle_graphics.h"
#include "view/scene/scene_tables.h"

namespace {

struct Bitmap_s {
    int width, height;
    std::vector<unsigned char> pixels;
};

struct Group_s {
    std::unique_ptr<glHandleGraphics_c> graphics;
    std::map<int, int> symbols{};    // by bitmap
    std::map<int, int> instances{};  // by handle
};

std::map<int, Bitmap_s> bitmaps;
// Both are raised before use: the first bitmap gets 2, as 1 is the default one, and the first
// handle 1, which leaves 0 for failure.
int lastBitmap = GL_DEFAULT_HANDLE_BITMAP, lastHandle = 0;

std::map<int, Group_s>& groups() {  // by view. Never destroyed: the kit may end first
    static auto& all = *new std::map<int, Group_s>;
    return all;
}

int symbolOf(Group_s& group, int bitmap) {
    if (bitmap == GL_DEFAULT_HANDLE_BITMAP) return glGetDefaultHandleSymbol(*group.graphics);
    const auto found = bitmaps.find(bitmap);
    if (found == bitmaps.end()) return 0;
    int& symbol = group.symbols[bitmap];
    // A new entry starts at 0, and a symbol that the kit refused stays 0, so the next handle with
    // this bitmap tries again.
    if (!symbol) symbol = glCreateHandleSymbol(*group.graphics, found->second.width, found->second.height, found->second.pixels);
    return symbol;
}

bool glAddHandleToGroup(int handle, Group_s& group, const Vector_c& point, int bitmap) {
    const int symbol = symbolOf(group, bitmap);
    const int instance = symbol ? glCreateHandleInstance(*group.graphics, point, symbol) : 0;
    return instance && group.instances.emplace(handle, instance).second;
}

}  // namespace

int glCreateDMHandleBitmap(int width, int height, std::span<const uint32_t> pixels) {
    const size_t count = size_t(width) * size_t(height);
    if (width < 0 || height < 0 || pixels.size() < count) return 0;
    Bitmap_s& bitmap = bitmaps[++lastBitmap] = {width, height, {}};
    // Reorders to red, green, blue, alpha: 0x11223344 becomes the bytes 33, 22, 11, 44.
    for (const uint32_t pixel : pixels.first(count))
        for (const int shift : {8, 16, 24, 0}) bitmap.pixels.push_back(static_cast<unsigned char>(pixel >> shift));
    return lastBitmap;
}

int glCreateDMHandle(int view, const Vector_c& local, int bitmap) {
    const int handle = ++lastHandle;
    bool isShown = false;
    for (auto& [number, group] : groups()) {
        if (view >= 1 && number != view) continue;
        // A failure before the first copy gives up at once. After that a view that fails just
        // lacks the handle.
        if (!glAddHandleToGroup(handle, group, geometry::ToGlobal(local), bitmap) && !isShown) return 0;
        isShown = true;
    }
    return isShown ? handle : 0;
}

bool glDeleteDMHandle(int handle) {
    bool isDone = !groups().empty();
    for (auto& [view, group] : groups())
        if (const auto copy = group.instances.extract(handle)) isDone &= glDeleteHandleInstance(*group.graphics, copy.mapped());
    return isDone;
}

bool glSetDMHandleLocation(int handle, const Vector_c& local) {
    bool isDone = !groups().empty();
    for (const auto& [view, group] : groups())
        if (const auto copy = group.instances.find(handle); copy != group.instances.end())
            isDone &= qzAssert(glMoveHandleInstance(*group.graphics, copy->second, geometry::ToGlobal(local)),
                               "BitmapHandleRow with nullptr pHandleSymbol found OR setting position failed");
    return isDone;
}

bool glGetDMHandleLocation(int handle, Vector_c& global) {
    // The copy in the lowest view number whose position can be read answers for all; on false the
    // argument is unchanged.
    for (const auto& [view, group] : groups())
        if (const auto copy = group.instances.find(handle); copy != group.instances.end()) {
            const auto position = glGetHandleInstancePosition(*group.graphics, copy->second);
            if (qzAssert(position.has_value(), "BitmapHandleRow with nullptr pHandleSymbol found")) {
                global = *position;
                return true;
            }
        }
    return false;
}

bool glAttachHandleGroup(const GlWindowRow& window) {
    auto graphics = groups().contains(window.ViewNum) ? nullptr : glCreateHandleGraphics(glGetCurrentGlWorld());
    // The group is entered only when everything has worked; until then its graphics are deleted on
    // return. A view that already has a group is refused.
    if (!graphics || !glAttachHandleGraphics(*graphics, window.GlScene) ||
        !glSetHandleGraphicsPresentation(*graphics, window.GlScene, window.GlSceneContext))
        return false;
    return groups().emplace(window.ViewNum, Group_s{std::move(graphics)}).second;
}

bool glDetachHandleGroup(const GlWindowRow& window) {
    // The extracted node owns the graphics until the return, so the layers are detached from the
    // scene before the destructor deletes them.
    const auto group = groups().extract(window.ViewNum);
    // The counter isn't set back, so a number from before can't mean a later bitmap.
    if (groups().empty()) bitmaps.clear();
    return group && glDetachHandleGraphics(*group.mapped().graphics, window.GlScene);
}
