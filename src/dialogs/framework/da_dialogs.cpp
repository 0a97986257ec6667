#include "dialogs/framework/da_dialogs.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>

// To the kit these are its constant tables. Being zero before any code runs, they always end with a null row.
[[gnu::visibility("default")]] constinit da_structsize_t diaRecordRows[512] asm("da_structsizes") = {};
[[gnu::visibility("default")]] constinit da_dialog_t diaDialogRows[512] asm("DaDialogs") = {};
const char* const da_aildump = "";

namespace {

template <class Row>
bool append(std::span<Row> table, const char* Row::*name, const Row& row) {
    const auto free = std::ranges::find(table, nullptr, name);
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
