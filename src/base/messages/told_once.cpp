/*
 * Decides whether a text is news by comparing its hash with the one stored in the registry for
 * this subject and the guid of the open model.
 */
#include "base/messages/told_once.h"

#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"

bool msgIsNewsOfModel(const char* what, const std::string& text) {
    const std::string model = models().GetModelGuid(), digest = text.empty() ? "" : std::to_string(std::hash<std::string>()(text));
    if (diaGetRegistryText(what, nullptr, model.c_str()) == digest) return false;
    // An empty text is stored too, so that an earlier text counts as news again when it returns.
    diaSetRegistryString(what, nullptr, model.c_str(), digest.c_str());
    return !text.empty();
}
