/*
 * Fills the tables from which the kit learns the records and fields of the dialogs, and reads them
 * back while objects are modified. Both export functions append through one template. Later
 * diaKeptFields picks the fields of a definition that an object is to keep, and diaPutOwnValues
 * copies just those from the object's own record.
 */
#include "dialogs/framework/da_dialogs.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string_view>

#include "base/kit/touched_fields.h"

// To the kit these are its constant tables. Being zero before any code runs, they always end with a null row.
[[gnu::visibility("default")]] constinit da_structsize_t diaRecordRows[512] asm("da_structsizes") = {};
[[gnu::visibility("default")]] constinit da_dialog_t diaDialogRows[512] asm("DaDialogs") = {};
const char* const da_aildump = "";

namespace {

template <class Row>
bool append(std::span<Row> table, const char* Row::*name, const Row& row) {
    const auto free = std::ranges::find(table, nullptr, name);
    // The last row must stay null as the end mark, so 511 of 512 rows can be used and one more
    // aborts.
    if (table.end() - free < 2) {
        std::fprintf(stderr, "No room to export %s to the dialog kit\n", row.*name);
        std::abort();
    }
    *free = row;
    return true;
}

}  // namespace

bool diaExportRecord(da_structsize_t record) { return append<da_structsize_t>(diaRecordRows, &da_structsize_t::name, record); }
bool diaExportDialog(da_dialog_t dialog) { return append<da_dialog_t>(diaDialogRows, &da_dialog_t::dialog, dialog); }

std::vector<da_field_t> diaKeptFields(const char* dialog, const char* definition) {
    std::vector<da_field_t> kept;
    // Unused rows hold a null name, which must not reach the comparison with a string_view.
    const auto isOfIt = [=](const da_dialog_t& row) { return row.dialog && row.dialog == std::string_view(definition); };
    const auto row = std::ranges::find_if(diaDialogRows, isOfIt);
    if (row == std::end(diaDialogRows)) return kept;
    // Relies on the closing {} of each field list, whose null name ends the loop.
    for (const da_field_t* field = row->fields; field->name; ++field)
        if (diaIsKept(dialog, field->name)) kept.push_back(*field);
    return kept;
}

// Both pointers must be to records of the type that the fields were described for, as only offsets
// and sizes are used.
void diaPutOwnValues(std::span<const da_field_t> kept, void* given, const void* own) {
    for (const da_field_t& field : kept)
        std::memcpy(static_cast<char*>(given) + field.offset, static_cast<const char*>(own) + field.offset, field.size);
}
