#include "lumora/scenes.h"

#include "lumora/kit.h"

namespace lumora {

void Layer_c::Changed(int object) {
    ++lookChanges;
    if (object && isUploaded) changedObjects.push_back(object);
    context.Touch();
}

int Index_c::GetBox(DxPoint_s* low, DxPoint_s* high) {
    const Box_t box = layer.IndexBox(handle);
    if (box.IsEmpty()) return 1;
    *low = box.min, *high = box.max;
    return 0;
}

template <class Change>
int SceneContext_c::change(int layer, Change&& apply) {
    if (!context.layers.Get(layer)) return 1;
    apply();
    ++changes;
    context.Touch();
    return 0;
}

template <class T>
std::optional<T> SceneContext_c::find(int layer, int index, std::optional<T> Setting_s::*part) const {
    for (const int i : {index, 0})
        if (const auto found = settings.find({layer, i}); found != settings.end() && found->second.*part) return found->second.*part;
    return {};
}

int SceneContext_c::SetStyle(int layer, int index, int style) {
    return change(layer, [&] { settings[{layer, index}].style = style; });
}

int SceneContext_c::GetStyle(int layer, int index, int* style) {
    const Layer_c* l = context.layers.Get(layer);
    if (!l) return 1;
    *style = find(layer, index, &Setting_s::style).value_or(l->FirstStyle());
    return 0;
}

int SceneContext_c::SetStateSet(int layer, int index, int stateSet) {
    return change(layer, [&] { settings[{layer, index}].stateSet = stateSet; });
}

int SceneContext_c::GetStateSet(int layer, int index, int* stateSet) {
    if (!context.layers.Get(layer)) return 1;
    *stateSet = find(layer, index, &Setting_s::stateSet).value_or(1);
    return 0;
}

int SceneContext_c::SetVisibility(int layer, int index, bool visible) {
    return change(layer, [&] { settings[{layer, index}].visible = visible; });
}

int SceneContext_c::GetVisibility(int layer, int index, bool* visible) {
    if (!context.layers.Get(layer)) return 1;
    *visible = find(layer, index, &Setting_s::visible).value_or(true);
    return 0;
}

int SceneContext_c::GetIndexCount(int layer, int* count) {
    const Layer_c* l = context.layers.Get(layer);
    return l ? *count = int(l->Indexes().size()), 0 : 1;
}

int SceneContext_c::GetIndex(int layer, int i, int* index) {
    const Layer_c* l = context.layers.Get(layer);
    const std::vector<int> all = l ? l->Indexes() : std::vector<int>();
    return i >= 0 && size_t(i) < all.size() ? *index = all[i], 0 : 1;
}

int SceneContext_c::VisibleIndex(Layer_c& layer, int object) {
    for (const int index : layer.IndexesOf(object))
        if (find(layer.handle, index, &Setting_s::visible).value_or(true)) return index;
    return 0;
}

int SceneContext_c::AddLight(int* light) {
    lights[*light = ++lastLight];
    ++changes;
    return 0;
}

int SceneContext_c::RemoveLight(int l) {
    if (!lights.erase(l)) return 1;
    context.Touch();
    return 0;
}

int SceneContext_c::GetLights(int* out, int room, int* count) {
    *count = int(lights.size());
    for (const auto& [handle, l] : lights)
        if (room-- > 0) *out++ = handle;
    return 0;
}

Light_s* SceneContext_c::light(int l) {
    const auto found = lights.find(l);
    if (found != lights.end()) context.Touch();
    return found == lights.end() ? nullptr : &found->second;
}

int SceneContext_c::SetAmbient(DxColour_s c) {
    ambient = c;
    context.Touch();
    return 0;
}

int SceneContext_c::SetLightKind(int l, int kind) {
    Light_s* found = kind == 1 || kind == 2 ? light(l) : nullptr;
    return found ? found->kind = kind, 0 : 1;
}

int SceneContext_c::SetLightColour(int l, DxColour_s c) {
    Light_s* found = light(l);
    return found ? found->colour = c, 0 : 1;
}

int SceneContext_c::SetLightPosition(int l, const float p[3]) {
    Light_s* found = light(l);
    return found ? found->position = {p[0], p[1], p[2]}, 0 : 1;
}

int SceneContext_c::SetLightDirection(int l, const float d[3]) {
    Light_s* found = light(l);
    return found ? found->direction = {d[0], d[1], d[2]}, 0 : 1;
}

int SceneContext_c::SetClipPlanes(DxSpan<const DxPlane_s> planes) {
    if (planes.size() > 6) return 1;
    clipPlanes.assign(planes.begin(), planes.end());
    context.Touch();
    return 0;
}

}  // namespace lumora
