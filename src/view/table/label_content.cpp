/*
 * Keeps an object's label as a text in the model and that text's identifier in an attribute of the
 * object; an unchanged label is found first and writes neither.
 */
#include "view/table/label_content.h"

#include "base/model_library.h"

namespace {

const char* const attribute = "__LabelContentId";

}  // namespace

int applGetLabelText(int textId, std::string& text) {
    text = textId ? models().GetText(textId, 50) : "";
    return !text.empty();
}

int applIsLabelContentObject(int object, std::string& text) {
    int id = 0;
    // An attribute that leads to an empty text counts as no label.
    return models().GetAttribute(object, attribute, id) && applGetLabelText(id, text);
}

int applHasLabelContent(int object, const std::string& text) {
    std::string present;
    return applIsLabelContentObject(object, present) && present == text;
}

int applSetLabelContent(int object, const std::string& text) {
    if (applHasLabelContent(object, text)) return 0;
    const int id = models().StoreText(text);
    return id ? models().SetAttribute(object, attribute, id) : 0;
}
