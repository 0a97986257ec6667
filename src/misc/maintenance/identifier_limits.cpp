/*
 * Finds the ID in use that lies nearest to a typed limit, below or above it. The dialog and both
 * searches share one record, which each search refreshes from the dialog before it asks the model.
 * Results go to the log and the status line.
 */
#include "misc/maintenance/identifier_limits.h"

#include <cstdint>
#include <limits>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/log.h"

namespace {

constexpr const char* dialogName = "dia_min_max_ids";

struct dia_min_max_ids_t {
    int32_t inLibrary = 0, limit = 0;  // of the definitions of components, else of the model's objects
} record;
DA_RECORD(dia_min_max_ids_t);
constexpr da_field_t fields[] = {DA_FIELD(dia_min_max_ids_t, "id_kind", inLibrary), DA_FIELD(dia_min_max_ids_t, "id_limit", limit), {}};
DA_DIALOG(dia_min_max_ids, fields);

// If the dialog can't be made current, the record keeps its earlier values.
void readDialog() {
    if (const diaCurrentDialogScope_c scope{dialogName}) diaGetFieldValues();
}

void tell(const std::string& text) {
    logText(1, text + "\n");
    diaPrintStatusMessage(text.c_str(), nullptr);
}

}  // namespace

void idLimitShowDialog() { diaShowKitDialog(dialogName, dialogName, &record); }

void idLimitFindLargestBelow() {
    readDialog();
    const int id = models().FindLargestIdBelow(record.limit, record.inLibrary == 1);
    tell(id ? "The largest ID below the limit is " + std::to_string(id) : "No ID's found below the limit");
}

void idLimitFindSmallestAbove() {
    readDialog();
    const auto isAnyBelow = [&](int end) { return models().FindLargestIdBelow(end, record.inLibrary == 1) > record.limit; };
    constexpr int highest = std::numeric_limits<int>::max();
    if (record.limit == highest || !isAnyBelow(highest)) return tell("No ID's found above the limit");
    // Halving needs only the downward search: with IDs 50 and 105 and limit 100, end 106 finds 105
    // but end 105 only 50, so `with` stops at 106 and the answer is 105.
    int without = record.limit, with = highest;  // the first end that has one below it
    // In 64 bits, because `without` + `with` overflows an int from a limit of 1 on.
    while (with - int64_t{without} > 1) {
        const int middle = int((int64_t{without} + with) / 2);
        (isAnyBelow(middle) ? with : without) = middle;
    }
    tell("The smallest ID above the limit is " + std::to_string(with - 1));
}
