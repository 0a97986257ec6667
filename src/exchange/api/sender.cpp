/*
 * Writes into outgoing files which model they come from, and reads the same words back from
 * incoming ones. What is read gathers in one shared sender. qzNoteSendingModel empties it first,
 * so the name from a head has to be noted after that call, and qzTakeSender hands it over and
 * leaves it empty for the next file.
 */
#include "exchange/api/sender.h"

#include <algorithm>
#include <utility>

#include "base/model_library.h"
#include "corpa/model/unsaved_changes.h"
#include "corpa/store/guid.h"
#include "exchange/next_file/words.h"
#include "fundora/text.h"

namespace {

constexpr char stamp[] = "SENT_FROM";                                      // kept when the model is saved under another name
constexpr std::string_view words = "Sent from model ", ofOrigin = " of ";  // the latter is the same in all copies of a model

qzSender_s sender;

void setStamp(const std::string& guid) {
    const model::NoUnsavedChangesScope_c isNoWork;
    models().SetStamp(stamp, guid);
}

}  // namespace

std::string qzSenderComment() {
    if (models().GetStamp(stamp).empty()) setStamp(models().GetModelGuid());
    return std::string(words) + models().GetStamp(stamp) + std::string(ofOrigin) + models().GetModelGuid();
}

void qzRenewSender() { setStamp(model::store::Guid_s::Make().Text()); }

void qzNoteSendingModel(std::string_view file) {
    constexpr size_t head = 2000;
    sender = {};
    // The hash covers the whole file, so it is taken before the text is cut to its head.
    sender.content = tools::FormatText("%016llx", (unsigned long long)next_file::hashOf(file));
    file = file.substr(0, head);
    const size_t at = file.find(words);
    if (at == file.npos) return;
    file.remove_prefix(at + words.size());
    sender.model = file.substr(0, file.find_first_of(" \r\n"));
    file.remove_prefix(sender.model.size());
    // Without these words the model is still known, and origin stays empty.
    if (!file.starts_with(ofOrigin)) return;
    file.remove_prefix(ofOrigin.size());
    const std::string_view origin = file.substr(0, file.find_first_of(" \r\n"));
    if (origin == models().GetModelGuid())
        sender.parted = std::max(sender.model, models().GetStamp(stamp));  // a copy got its own when it was opened first
    else
        sender.origin = origin;
}

void qzNoteSenderOfHead(const std::string& head) { sender.head = head; }
qzSender_s qzTakeSender() { return std::exchange(sender, {}); }
