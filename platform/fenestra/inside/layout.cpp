/*
 * Estimates how much room a frame's content needs from its labels and controls alone.
 * MeasureContent stacks the children of the frame; Stack and Overlay ask Measure about those they
 * count, and Measure takes the sizes that are set and asks Natural for the rest. Natural goes back
 * to Stack or Overlay for containers, so the recursion runs down the tree until it meets controls
 * with a size of their own. No result is kept between calls.
 */
#include <algorithm>

#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/services.h"

// Sizes come from the number of characters, until a screen tells the real ones (drive::PlaceFrame).

namespace fenestra {
namespace {

constexpr int letterWidth = 7, lineHeight = 16, gap = 6;

// Counts characters, not bytes: UTF-8 continuation bytes are passed over. "ab\ncde" gives a width
// of 3 * 7 = 21 and a height of 2 * 16 = 32; an empty text still has the height of one line.
Size_s TextSize(const std::string& text) {
    Size_s size{0, lineHeight};
    int letters = 0;
    for (const char c : text) {
        if (c == '\n') {
            letters = 0;
            size.height += lineHeight;
        } else if ((c & 0xC0) != 0x80) {
            size.width = std::max(size.width, ++letters * letterWidth);
        }
    }
    return size;
}

Size_s WidestItem(const Object_s& menu) {
    Size_s widest{40, lineHeight};
    for (const Object_s* item : menu.children) widest.width = std::max(widest.width, TextSize(ShownLabel(item->Text("LABEL"))).width);
    return widest;
}

Size_s Measure(const Object_s& object);

Size_s Stack(const Object_s& object, bool sideBySide) {
    Size_s size;
    for (const Object_s* child : object.children) {
        if (!child->Switch("MANAGED", true) || !child->Switch("VISIBLE", true)) continue;
        const Size_s part = Measure(*child);
        auto& along = sideBySide ? size.width : size.height;
        auto& across = sideBySide ? size.height : size.width;
        // The gap stands only between parts: heights 25 and 20 give 25 + 6 + 20 = 51, and none is
        // added while the sum is still 0.
        along += (along ? gap : 0) + (sideBySide ? part.width : part.height);
        across = std::max(across, sideBySide ? part.height : part.width);
    }
    return size;
}

Size_s Overlay(const Object_s& object) {  // each child at its own place, or all at the same
    Size_s size;
    for (const Object_s* child : object.children) {
        // Invisible children count here, unlike in Stack, so a page that is hidden for now keeps
        // its room.
        if (!child->Switch("MANAGED", true)) continue;
        const Size_s part = Measure(*child);
        size.width = std::max(size.width, child->Number("X") + part.width);
        size.height = std::max(size.height, child->Number("Y") + part.height);
    }
    return size;
}

Size_s Natural(const Object_s& object) {
    const Size_s label = TextSize(ShownLabel(object.Text("LABEL")));
    const int lead = object.Find("LABEL") ? label.width + gap : 0;
    if (object.Is("textlabel")) return {label.width + 4, label.height + 2};
    if (object.Is("pushbutton")) return {std::max(label.width + 24, 75), 25};
    if (object.Is("checkbutton")) return {label.width + 22, 20};
    if (object.Is("text")) return {lead + std::clamp(TextLimit(object), 5, 25) * letterWidth + 10, 22};
    if (object.Is("optionmenu")) return {lead + WidestItem(object).width + 30, 24};
    if (object.Is("scale")) return {lead + 150, 24};
    if (object.Is("separator")) return {4, 4};
    if (object.Is("table")) return {std::clamp(static_cast<int>(object.children.size()) * 90, 200, 900), 180};
    if (object.Is("list") || object.Is("treecontrol")) return {200, 180};
    if (object.Is("workarea") || object.Is("subframe")) return {300, 200};
    if (object.Is("row")) return Stack(object, true);
    if (object.Is("bulletinboard")) return Overlay(object);
    if (object.Is("tabbedwindow")) {
        const Size_s pages = Overlay(object);
        return {pages.width + 8, pages.height + 28};
    }
    return Stack(object, false);
}

Size_s Measure(const Object_s& object) {
    const int width = object.Number("WIDTH"), height = object.Number("HEIGHT");
    // Natural is spared when both sizes are set; with one set, only the other comes from it.
    if (width > 0 && height > 0) return {width, height};
    const Size_s natural = Natural(object);
    return {width > 0 ? width : natural.width, height > 0 ? height : natural.height};
}

}  // namespace

std::string ShownLabel(std::string_view label) {
    std::string text = das_getstring(std::string(label).c_str());
    // After the erase the next character stands at this place and ++at steps over it, so "A && &B"
    // becomes "A & B".
    for (size_t at = 0; (at = text.find('&', at)) != std::string::npos; ++at) text.erase(at, 1);  // && is a plain one
    return text;
}

Size_s MeasureContent(const Object_s& frame) {
    // Stack is called directly, so a WIDTH or HEIGHT set on the frame itself has no say here.
    const Size_s content = Stack(frame, false);
    return {content.width + 16, content.height + 38};  // border and title
}

}  // namespace fenestra
