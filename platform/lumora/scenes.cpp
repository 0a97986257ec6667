/*
 * Keeps the boxes around a layer's objects and the settings of scene contexts, and tells the views
 * that show them about changes. Boxes are cached for each group and for the whole, and a change
 * clears both levels before Box measures again. Settings belong to a pair of layer and index, and
 * index 0 answers for an index without a value of its own. Setters reach touch directly or through
 * change or light; a new setter must do so too, or the windows concerned are not told.
 */
#include "lumora/scenes.h"

#include <cmath>

#include "lumora/kit.h"

namespace lumora {

// Objects 512 to 767 share group 2, so adding 600 makes only that group be measured again. Nothing
// checks for duplicates: an object added twice is listed twice, and Remove erases both entries.
void Members_c::Add(int object) {
    Group_s& group = groups[groupOf(object)];
    group.objects.push_back(object);
    group.box.reset();
    box.reset();
}

void Members_c::Remove(int object) {
    const auto group = groups.find(groupOf(object));
    if (group == groups.end()) return;
    Moved(object);
    std::erase(group->second.objects, object);
    if (group->second.objects.empty()) groups.erase(group);
}

// Must be called when the extent of an object changes, because Box asks boxOf only for groups
// whose box was cleared.
void Members_c::Moved(int object) {
    if (const auto group = groups.find(groupOf(object)); group != groups.end()) group->second.box.reset();
    box.reset();
}

std::vector<int> Members_c::All() const {
    std::vector<int> all;
    for (const auto& [number, group] : groups) all.insert(all.end(), group.objects.begin(), group.objects.end());
    return all;
}

// With objects 3, 300 and 600, a call after Moved(600) runs boxOf for 600 alone and joins the
// three group boxes.
Box_t Members_c::Box(const std::function<Box_t(int object)>& boxOf) {
    if (box) return *box;
    box.emplace();
    for (auto& [number, group] : groups) {
        if (!group.box) {
            group.box.emplace();
            for (const int object : group.objects) group.box->Add(boxOf(object));
        }
        box->Add(*group.box);
    }
    return *box;
}

void Layer_c::Changed() {
    context.Touch([this](const Window_c& w) { return w.Shows(handle, true) || w.Shows(handle, false); });
}

// The test with false comes first and costs the whole view; only a window that passes with true
// alone can get by with the box. An empty box touches nothing.
void Layer_c::Changed(const Box_t& box, double pixels) {
    if (box.IsEmpty()) return;
    for (const auto& [number, window] : context.windows) {
        const Window_c& w = *window.object;
        View_c* view = context.views.Get(w.view);
        if (!view) continue;
        if (w.Shows(handle, false))
            view->Touch();
        else if (w.Shows(handle, true))
            w.cameras.at(0).fogMode == 1 ? view->Touch() : view->Touch(box, pixels);  // such fog follows the depth of all
    }
}

// On 1 the two points are left unwritten, so callers must check the result first.
int Index_c::GetBox(DxPoint_s* low, DxPoint_s* high) {
    const Box_t box = layer.IndexBox(handle);
    if (box.IsEmpty()) return 1;
    *low = box.min;
    *high = box.max;
    return 0;
}

// A window counts if it uses this context itself or if one of its cameras does.
void SceneContext_c::touch() {
    context.Touch([this](const Window_c& w) {
        const auto isShown = [this](const auto& camera) {
            return context.SceneContext(camera.second.scene, camera.second.sceneContext) == this;
        };
        return context.SceneContext(w.scene, w.sceneContext) == this || std::ranges::any_of(w.cameras, isShown);
    });
}

// The first value set for a pair always touches, even if it equals the default, since an empty
// optional differs from any value. Setting the same value again does not.
template <class T>
int SceneContext_c::change(int layer, int index, std::optional<T> Setting_s::*part, T value) {
    if (!context.layers.Get(layer)) return 1;
    if (std::exchange(settings[{layer, index}].*part, value) != value) touch();
    return 0;
}

// An entry may exist for another setting only, so the part itself is tested too. If index 7 has
// just a visibility, its style still comes from index 0.
template <class T>
std::optional<T> SceneContext_c::find(int layer, int index, std::optional<T> Setting_s::*part) const {
    for (const int i : {index, 0})
        if (const auto found = settings.find({layer, i}); found != settings.end() && found->second.*part) return found->second.*part;
    return {};
}

int SceneContext_c::SetStyle(int layer, int index, int style) { return change(layer, index, &Setting_s::style, style); }

int SceneContext_c::GetStyle(int layer, int index, int* style) {
    const Layer_c* l = context.layers.Get(layer);
    if (!l) return 1;
    *style = find(layer, index, &Setting_s::style).value_or(l->FirstStyle());
    return 0;
}

int SceneContext_c::SetStateSet(int layer, int index, int stateSet) { return change(layer, index, &Setting_s::stateSet, stateSet); }

int SceneContext_c::GetStateSet(int layer, int index, int* stateSet) {
    if (!context.layers.Get(layer)) return 1;
    *stateSet = find(layer, index, &Setting_s::stateSet).value_or(1);
    return 0;
}

int SceneContext_c::SetVisibility(int layer, int index, bool visible) { return change(layer, index, &Setting_s::visible, visible); }

int SceneContext_c::GetVisibility(int layer, int index, bool* visible) {
    if (!context.layers.Get(layer)) return 1;
    *visible = find(layer, index, &Setting_s::visible).value_or(true);
    return 0;
}

int SceneContext_c::GetIndexCount(int layer, int* count) {
    const Layer_c* l = context.layers.Get(layer);
    if (!l) return 1;
    *count = int(l->Indexes().size());
    return 0;
}

int SceneContext_c::GetIndex(int layer, int i, int* index) {
    const Layer_c* l = context.layers.Get(layer);
    // An unknown layer gives an empty list, so the range check below refuses every i.
    const std::vector<int> all = l ? l->Indexes() : std::vector<int>();
    if (i < 0 || size_t(i) >= all.size()) return 1;
    *index = all[i];
    return 0;
}

// Gives the first index of the object that is not hidden, or 0 if there is none; 0 is free for
// this because it stands for the whole layer.
int SceneContext_c::VisibleIndex(Layer_c& layer, int object) {
    for (const int index : layer.IndexesOf(object))
        if (find(layer.handle, index, &Setting_s::visible).value_or(true)) return index;
    return 0;
}

// The counter only goes up, so the handle of a removed light is not given to a later one.
int SceneContext_c::AddLight(int* light) {
    lights[*light = ++lastLight];
    touch();
    return 0;
}

int SceneContext_c::RemoveLight(int l) {
    if (!lights.erase(l)) return 1;
    touch();
    return 0;
}

int SceneContext_c::GetLights(int* out, int room, int* count) {
    *count = int(lights.size());
    for (const auto& [handle, l] : lights)
        if (room-- > 0) *out++ = handle;
    return 0;
}

// Touches on behalf of the setters, before they write and even if the value stays the same. Use it
// only for changes, not for reading.
Light_s* SceneContext_c::light(int l) {
    const auto found = lights.find(l);
    if (found != lights.end()) touch();
    return found == lights.end() ? nullptr : &found->second;
}

int SceneContext_c::SetAmbient(DxColour_s c) {
    ambient = c;
    touch();
    return 0;
}

int SceneContext_c::SetLightKind(int l, int kind) {
    // The kind is checked before the lookup, so a bad one touches no window.
    Light_s* found = kind == 1 || kind == 2 ? light(l) : nullptr;
    if (!found) return 1;
    found->kind = kind;
    return 0;
}

int SceneContext_c::SetLightColour(int l, DxColour_s c) {
    Light_s* found = light(l);
    if (!found) return 1;
    found->colour = c;
    return 0;
}

int SceneContext_c::SetLightPosition(int l, const float p[3]) {
    Light_s* found = light(l);
    if (!found) return 1;
    found->position = {p[0], p[1], p[2]};
    return 0;
}

int SceneContext_c::SetLightDirection(int l, const float d[3]) {
    Light_s* found = light(l);
    if (!found) return 1;
    found->direction = {d[0], d[1], d[2]};
    return 0;
}

int SceneContext_c::SetClipPlanes(DxSpan<const DxPlane_s> planes) {
    if (planes.size() > 6) return 1;
    if (std::ranges::equal(planes, clipPlanes)) return 0;
    // One sum checks all four numbers, as an infinity or NaN in any of them makes it non-finite.
    // This runs before assign, so a refused list leaves the old planes whole.
    for (const DxPlane_s& q : planes)
        if (!std::isfinite(q.a + q.b + q.c + q.d)) return 10;
    clipPlanes.assign(planes.begin(), planes.end());
    touch();
    return 0;
}

}  // namespace lumora
