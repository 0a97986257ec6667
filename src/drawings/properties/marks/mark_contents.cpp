/*
 * Turns the stored text of a mark into a list of elements and back. The library parses and builds
 * the text with its own numbers for the kinds of elements, so a list is renumbered right after
 * parsing and right before building. The functions for plain text and for the block prefix go
 * through these two conversions and so work with the numbers of dialogs only.
 */
#include "drawings/properties/marks/mark_contents.h"

#include <algorithm>
#include <utility>

#include "base/options/opt_options.h"
#include "plana/drawings.h"

namespace {

constexpr int userText = 1, lineBreak = 2, firstMergeBlock = 53, blank = 90;
constexpr int lastDialogKind = 91, lastLibraryKind = 92;

// Read in both directions, and the first match counts: dialog kind 54 becomes 56, and library kind
// 56 becomes 54 again. A kind without a row keeps its number, so one that has no partner needs a
// row with 0 on the other side, as dialog kind 71 has.
constexpr std::pair<int, int> differentKinds[] = {  // dialog, library
    {54, 56}, {55, 54}, {56, 55}, {73, 71}, {74, 72}, {75, 73}, {76, 75}, {77, 74}, {79, 78}, {80, 79}, {81, 80}, {82, 81},
    {83, 82}, {84, 83}, {85, 84}, {86, 85}, {91, 92}, {71, 0},  {72, 0},  {78, 0},  {0, 76},  {0, 77},  {0, 86},  {0, 91}};

int translate(int kind, int last, int std::pair<int, int>::*from, int std::pair<int, int>::*to) {
    // This also keeps 0 from being looked up, which would match the rows without a partner.
    if (kind < 1 || kind > last) return 0;
    const auto found = std::ranges::find(differentKinds, kind, from);
    return found == std::end(differentKinds) ? kind : (*found).*to;
}

}  // namespace

int gr_library_element_kind(int kind) { return translate(kind, lastDialogKind, &std::pair<int, int>::first, &std::pair<int, int>::second); }
int gr_dialog_element_kind(int kind) { return translate(kind, lastLibraryKind, &std::pair<int, int>::second, &std::pair<int, int>::first); }

std::optional<grMarkElements_t> gr_mark_content_to_elements(const std::string& content) {
    grMarkElements_t elements;
    const double lineSpace = optOptions_c::Get().GetDouble("QZ_MARK_LINE_SPACE_FACTOR");
    if (!drawings::Drawings_i::Get()->ParseMarkContent(content, lineSpace, elements)) return std::nullopt;
    for (drMarkElement_s& element : elements) element.kind = gr_dialog_element_kind(element.kind);
    return elements;
}

std::string gr_elements_to_mark_content(grMarkElements_t elements) {
    if (elements.empty()) return {};
    for (drMarkElement_s& element : elements) element.kind = gr_library_element_kind(element.kind);
    return drawings::Drawings_i::Get()->BuildMarkContent(elements);
}

std::string gr_mark_content_without_block_prefix(const std::string& content) {
    std::optional<grMarkElements_t> elements = gr_mark_content_to_elements(content);
    // Erases such elements wherever they stand. If there are none, or the content can't be read,
    // the text goes back as it came and is not built anew.
    if (!elements || !std::erase_if(*elements, [](const auto& element) { return element.kind == firstMergeBlock; })) return content;
    return gr_elements_to_mark_content(std::move(*elements));
}

std::string gr_text_to_mark_content(const std::string& text, const std::string& font, int colour, double height) {
    grMarkElements_t elements;
    const auto add = [&](int kind, std::string piece) {
        drMarkElement_s& element = elements.emplace_back();
        element.text = std::move(piece);
        element.kind = kind;
        element.font = font;
        element.colour = colour;
        element.height = height;
    };
    for (size_t at = 0;;) {
        // Without a further line break, find gives npos, which min turns into the size: the mark
        // of the last line. "a\n b" gives "a", a break and "&nbsp;b"; an empty text still gives
        // one empty element.
        const size_t end = std::min(text.find('\n', at), text.size());
        std::string line = text.substr(at, end - at);
        if (line.starts_with(' ')) line.replace(0, 1, "&nbsp;");
        add(userText, std::move(line));
        if (end == text.size()) break;
        add(lineBreak, {});
        at = end + 1;
    }
    return gr_elements_to_mark_content(std::move(elements));
}

bool gr_mark_content_to_text(const std::string& content, std::string& text) {
    const std::optional<grMarkElements_t> elements = gr_mark_content_to_elements(content);
    // Leaves before the clear, so that the caller keeps its text.
    if (!elements) return false;
    text.clear();
    for (const drMarkElement_s& element : *elements) {
        switch (element.kind) {
            case userText: text += element.text; break;
            case lineBreak: text += '\n'; break;
            case blank: text += ' '; break;
            default: text += element.shown;
        }
    }
    return true;
}
